#pragma once

#include "imaging/Gradation.h"
#include "imaging/effects/Effect.h"
#include "imaging/filters/Sketch.h"

// The effects one by one. The fields stand in the order of the files.
namespace effects {

template <class... Fields>
void numbers(CArchive &ar, Fields &...fields)
{
    (ar.Field<qint32>(fields), ...);
}

// What a class needs besides its fields: names, copies, and a place in the stored classes.
template <class Class, class Base = CEffect>
struct Record : Base
{
    const char *ClassName() const override { return Class::className; }
    QString GetName() const override { return QString::fromUtf16(Class::shownName); }
    std::unique_ptr<CEffect> Clone() const override
    {
        return std::make_unique<Class>(static_cast<const Class &>(*this));
    }
};

// ---- Colours. Percents, unless named otherwise.
struct CConvertColor : Record<CConvertColor>
{
    static constexpr char className[] = "CConvertColor";
    static constexpr char16_t shownName[] = u"色数変換";
    int bits = 24;
    void Serialize(CArchive &ar) override { numbers(ar, bits); }
    Result<QImage> Apply(QImage image, const EffectContext &context) const override;
};
struct CGrayscale : Record<CGrayscale>
{
    static constexpr char className[] = "CGrayscale";
    static constexpr char16_t shownName[] = u"グレースケール";
    std::function<void(QImage &)> OfEachPixel(bool deep) const override;
};
struct CBrightnessContrast : Record<CBrightnessContrast>
{
    static constexpr char className[] = "CBrightnessContrast";
    static constexpr char16_t shownName[] = u"明るさ・コントラスト";
    int brightness = 0, contrast = 0;
    void Serialize(CArchive &ar) override;
    std::function<void(QImage &)> OfEachPixel(bool deep) const override;
};
struct CBrightness : Record<CBrightness>
{ // thousandths
    static constexpr char className[] = "CBrightness";
    static constexpr char16_t shownName[] = u"明るさ";
    int brightness = 0;
    void Serialize(CArchive &ar) override { numbers(ar, brightness); }
    std::function<void(QImage &)> OfEachPixel(bool deep) const override;
};
struct CContrast : Record<CContrast>
{ // thousandths
    static constexpr char className[] = "CContrast";
    static constexpr char16_t shownName[] = u"コントラスト";
    int contrast = 0;
    void Serialize(CArchive &ar) override { numbers(ar, contrast); }
    std::function<void(QImage &)> OfEachPixel(bool deep) const override;
};
struct CHsb : Record<CHsb>
{
    static constexpr char className[] = "CHsb";
    static constexpr char16_t shownName[] = u"色相・彩度・輝度";
    int hue = 0; // degrees
    int saturation = 0, brightness = 0;
    void Serialize(CArchive &ar) override;
    std::function<void(QImage &)> OfEachPixel(bool deep) const override;
};
struct CRgb : Record<CRgb>
{
    static constexpr char className[] = "CRgb";
    static constexpr char16_t shownName[] = u"カラーバランス";
    int red = 0, green = 0, blue = 0;
    void Serialize(CArchive &ar) override { numbers(ar, red, green, blue); }
    std::function<void(QImage &)> OfEachPixel(bool deep) const override;
};
struct CSepia : Record<CSepia>
{
    static constexpr char className[] = "CSepia";
    static constexpr char16_t shownName[] = u"セピア";
    int color = 0;
    void Serialize(CArchive &ar) override { numbers(ar, color); }
    std::function<void(QImage &)> OfEachPixel(bool deep) const override;
};
struct CMonotone : Record<CMonotone>
{
    static constexpr char className[] = "CMonotone";
    static constexpr char16_t shownName[] = u"モノトーン";
    int color = 0, hueChoice = 0;
    void Serialize(CArchive &ar) override { numbers(ar, color, hueChoice); }
    std::function<void(QImage &)> OfEachPixel(bool deep) const override;
};

// ---- Surfaces
struct CDim : Record<CDim>
{ // thousandths
    static constexpr char className[] = "CDim";
    static constexpr char16_t shownName[] = u"ぼかし枠";
    int style = 0, level = 1000, size = 1000;
    QString file; // below the program's data
    void Serialize(CArchive &ar) override;
    Result<QImage> Apply(QImage image, const EffectContext &context) const override;
    Result<> Check() const override;
};
struct CUnderlay : Record<CUnderlay>
{
    static constexpr char className[] = "CUnderlay";
    static constexpr char16_t shownName[] = u"テクスチャ";
    int style = 0, level = 100, size = 100;
    QString file;
    QString GetName() const override; // those that are soft frames say so
    void Serialize(CArchive &ar) override;
    Result<QImage> Apply(QImage image, const EffectContext &context) const override;
    Result<> Check() const override;
};
struct CUnderlayOld : Record<CUnderlayOld>
{ // thousandths
    static constexpr char className[] = "CUnderlayOld";
    static constexpr char16_t shownName[] = u"旧アンダーレイ";
    int style = 0, level = 1000, size = 1000;
    QByteArray texture; // a packed DIB or a picture file
    void Serialize(CArchive &ar) override;
    void ReadSized(CArchive &ar, int byteCount); // as the oldest boards hold it
    Result<> Check() const override;
    Result<QImage> Apply(QImage image, const EffectContext &context) const override;
};
struct CRecollect : Record<CRecollect>
{ // thousandths
    static constexpr char className[] = "CRecollect";
    static constexpr char16_t shownName[] = u"回想";
    int level = 100;
    void Serialize(CArchive &ar) override { numbers(ar, level); }
    Result<QImage> Apply(QImage image, const EffectContext &context) const override;
    Result<> Check() const override;
};
struct CPictorial : Record<CPictorial>
{ // thousandths
    static constexpr char className[] = "CPictorial";
    static constexpr char16_t shownName[] = u"絵画調";
    int sharpness = 0, level = 0, brightness = 0, contrast = 0, x = 0, y = 0;
    QString file;
    void Serialize(CArchive &ar) override;
    Result<QImage> Apply(QImage image, const EffectContext &context) const override;
    Result<> Check() const override;
};
struct CNoise : Record<CNoise>
{ // thousandths
    static constexpr char className[] = "CNoise";
    static constexpr char16_t shownName[] = u"ノイズ";
    int amount = 0;
    void Serialize(CArchive &ar) override { numbers(ar, amount); }
    Result<QImage> Apply(QImage image, const EffectContext &context) const override;
};
struct CSharpen : Record<CSharpen>
{
    static constexpr char className[] = "CSharpen";
    static constexpr char16_t shownName[] = u"シャープ";
    int amount = 0;
    void Serialize(CArchive &ar) override { numbers(ar, amount); }
    Result<QImage> Apply(QImage image, const EffectContext &context) const override;
};
struct CEdge : Record<CEdge>
{
    static constexpr char className[] = "CEdge";
    static constexpr char16_t shownName[] = u"エッジ";
    int direction = 0, strength = 0;
    void Serialize(CArchive &ar) override { numbers(ar, direction, strength); }
    Result<QImage> Apply(QImage image, const EffectContext &context) const override;
};

// ---- Pictures over the picture
struct CPhotoFrame : Record<CPhotoFrame>
{
    static constexpr char className[] = "CPhotoFrame";
    static constexpr char16_t shownName[] = u"フォトフレーム";
    QString frameFile;
    int fillType = 1; // 1 none, 2 solid, 4 gradation, 8 pattern, 16 texture
    quint32 fillColor = 0xffffff;
    CGradationInfo gradation;
    QString patternFile;
    quint32 patternColor1 = 0, patternColor2 = 0xffffff;
    QString textureFile;
    int x = 0, y = 0, width = 0, height = 0; // pixels of the source picture
    int transparency = 0;
    void Serialize(CArchive &ar) override;
    Result<QImage> Apply(QImage image, const EffectContext &context) const override;
    Result<> Check() const override;
};
struct CComlay : Record<CComlay>
{
    static constexpr char className[] = "CComlay";
    static constexpr char16_t shownName[] = u"外構合成";
    QString file, secondFile;
    int mirrored = 0;
    std::array<int, 5> values{};
    int red = 255, green = 0, blue = 0;
    void Serialize(CArchive &ar) override;
    Result<QImage> Apply(QImage image, const EffectContext &context) const override;
    Result<> Check() const override;
};

// ---- Drawn looks of photographs
struct DrawnPhoto : CEffect, sketch::Photo
{
    Result<QImage> Apply(QImage image, const EffectContext &context) const override;
};
struct CIllust : Record<CIllust, DrawnPhoto>
{
    CIllust() { look = sketch::PhotoLook::Illustration; }
    static constexpr char className[] = "CIllust";
    static constexpr char16_t shownName[] = u"イラスト";
    void Serialize(CArchive &ar) override;
};
struct CPers : Record<CPers, DrawnPhoto>
{
    static constexpr char className[] = "CPers";
    static constexpr char16_t shownName[] = u"色鉛筆-パース";
    void Serialize(CArchive &ar) override;
};
struct CWPers : Record<CWPers, DrawnPhoto>
{
    CWPers() { look = sketch::PhotoLook::Water; }
    static constexpr char className[] = "CWPers";
    static constexpr char16_t shownName[] = u"水彩-パース";
    void Serialize(CArchive &ar) override;
};

// ---- Drawn looks of plans
struct PlanLines
{
    int overallWobble = 15, wallWobble = 80, crossLevel = 10, crossText = 5, lineColor = 10, evenSides = 1,
        wallSwitch = 1, boldAll = 0, boldWalls = 0;
};
struct CHandWritting : Record<CHandWritting>
{
    static constexpr char className[] = "CHandWritting";
    static constexpr char16_t shownName[] = u"手書き";
    int blur = 0, saturation = 0, spread = 1, antiAlias = 1, rough = 1;
    PlanLines lines;
    int mode = 3; // the transparency of a water colour
    void Serialize(CArchive &ar) override;
    Result<QImage> Apply(QImage image, const EffectContext &context) const override;
};
struct CPlan : Record<CPlan, CHandWritting>
{
    static constexpr char className[] = "CPlan";
    static constexpr char16_t shownName[] = u"色鉛筆-平面図";
};
struct CWPlan : Record<CWPlan, CHandWritting>
{
    static constexpr char className[] = "CWPlan";
    static constexpr char16_t shownName[] = u"水彩-平面図";
    Result<QImage> Apply(QImage image, const EffectContext &context) const override;
};
struct CPlan2 : Record<CPlan2>
{
    static constexpr char className[] = "CPlan2";
    static constexpr char16_t shownName[] = u"色鉛筆-平面図2";
    int strokeLength = 0, accuracy = 0, chroma = 0, contrast = 0, antiAlias = 0;
    PlanLines lines{0, 0, 0, 0, 0, 0, 0, 0, 0};
    void Serialize(CArchive &ar) override;
    Result<QImage> Apply(QImage image, const EffectContext &context) const override;
};
struct CWPlan2 : Record<CWPlan2>
{
    static constexpr char className[] = "CWPlan2";
    static constexpr char16_t shownName[] = u"水彩-平面図2";
    int marginWidth = 0, marginDirection = 0, posterization = 0, saturation = 0, antiAlias = 0;
    PlanLines lines{0, 0, 0, 0, 0, 0, 0, 0, 0};
    void Serialize(CArchive &ar) override;
    Result<QImage> Apply(QImage image, const EffectContext &context) const override;
};

} // namespace effects
