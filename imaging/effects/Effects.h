/*
 * Declares the effects as small value classes whose public fields are what the archive stores and
 * what Apply or OfEachPixel works from. Record supplies the stored name, the shown name and Clone,
 * so a class adds its fields, Serialize and its work on the picture. Most colour effects override
 * OfEachPixel and leave Apply to their base, while the surfaces, overlays and drawn looks have an
 * Apply of their own or inherit one. Related looks share code through the Base argument of Record.
 * Units differ between classes, so a number cannot be carried from one effect to another without a
 * look at both.
 */
#pragma once

#include "imaging/Gradation.h"
#include "imaging/effects/Effect.h"
#include "imaging/filters/Sketch.h"

// The effects one by one. The fields stand in the order of the files.
namespace effects {

// The comma fold runs from left to right, so the arguments stand in the file as they stand in the
// call, four bytes each. The fields are taken by reference because loading writes into them.
template <class... Fields>
void numbers(CArchive &ar, Fields &...fields)
{
    (ar.Field<qint32>(fields), ...);
}

// A text that stands among the arguments of a template.
template <class Char, size_t Length>
struct Text
{
    // Length counts the closing zero of the literal, so letters can be used as a C string. The
    // member has to be public, or the type could not be a template argument.
    Char letters[Length];
    consteval Text(const Char (&text)[Length]) { std::copy_n(text, Length, letters); }
};

// What a class needs besides its fields: its names in files and for users, copies, and a place in the stored classes.
template <class Class, Text Stored, Text Shown, class Base = CEffect>
struct Record : Base
{
    // Stored is a template argument and lives as long as the program, so this pointer stays valid.
    // A className in a derived Record hides that of its base. Changing the text makes effects in
    // existing files unknown.
    static constexpr const char *className = Stored.letters;
    const char *ClassName() const override { return className; }
    QString GetName() const override { return QString::fromUtf16(Shown.letters); }
    std::unique_ptr<CEffect> Clone() const override
    {
        // The copy constructor of Class does the work, so a new field is copied without a change
        // here, as long as its type can be copied.
        return std::make_unique<Class>(static_cast<const Class &>(*this));
    }
};

// ---- Colours. Percents, unless named otherwise.
struct CConvertColor : Record<CConvertColor, "CConvertColor", u"色数変換">
{
    int bits = 24;
    void Serialize(CArchive &ar) override { numbers(ar, bits); }
    Result<QImage> Apply(QImage image, const EffectContext &context) const override;
};
struct CGrayscale : Record<CGrayscale, "CGrayscale", u"グレースケール">
{
    std::function<void(QImage &)> OfEachPixel(bool deep) const override;
};
struct CBrightnessContrast : Record<CBrightnessContrast, "CBrightnessContrast", u"明るさ・コントラスト">
{
    int brightness = 0, contrast = 0;
    void Serialize(CArchive &ar) override;
    std::function<void(QImage &)> OfEachPixel(bool deep) const override;
};
// Counts ten times finer than CBrightnessContrast: 200 here is 20 there.
struct CBrightness : Record<CBrightness, "CBrightness", u"明るさ">
{ // thousandths
    int brightness = 0;
    void Serialize(CArchive &ar) override { numbers(ar, brightness); }
    std::function<void(QImage &)> OfEachPixel(bool deep) const override;
};
struct CContrast : Record<CContrast, "CContrast", u"コントラスト">
{ // thousandths
    int contrast = 0;
    void Serialize(CArchive &ar) override { numbers(ar, contrast); }
    std::function<void(QImage &)> OfEachPixel(bool deep) const override;
};
struct CHsb : Record<CHsb, "CHsb", u"色相・彩度・輝度">
{
    // Files up to version 528 count in half degrees, so a stored 60 is loaded as 30.
    int hue = 0; // degrees
    int saturation = 0, brightness = 0;
    void Serialize(CArchive &ar) override;
    std::function<void(QImage &)> OfEachPixel(bool deep) const override;
};
struct CRgb : Record<CRgb, "CRgb", u"カラーバランス">
{
    int red = 0, green = 0, blue = 0;
    void Serialize(CArchive &ar) override { numbers(ar, red, green, blue); }
    std::function<void(QImage &)> OfEachPixel(bool deep) const override;
};
struct CSepia : Record<CSepia, "CSepia", u"セピア">
{
    int color = 0;
    void Serialize(CArchive &ar) override { numbers(ar, color); }
    std::function<void(QImage &)> OfEachPixel(bool deep) const override;
};
struct CMonotone : Record<CMonotone, "CMonotone", u"モノトーン">
{
    int color = 0, hueChoice = 0;
    void Serialize(CArchive &ar) override { numbers(ar, color, hueChoice); }
    std::function<void(QImage &)> OfEachPixel(bool deep) const override;
};

// ---- Surfaces
struct CDim : Record<CDim, "CDim", u"ぼかし枠">
{ // thousandths
    int style = 0, level = 1000, size = 1000;
    QString file; // below the program's data
    void Serialize(CArchive &ar) override;
    Result<QImage> Apply(QImage image, const EffectContext &context) const override;
    QList<EffectPicture> Pictures() override;
};
struct CUnderlay : Record<CUnderlay, "CUnderlay", u"テクスチャ">
{
    // Percents, where CDim and CUnderlayOld have thousandths: 100 here matches their 1000.
    int style = 0, level = 100, size = 100;
    QString file;
    QString GetName() const override; // those that are soft frames say so
    void Serialize(CArchive &ar) override;
    Result<QImage> Apply(QImage image, const EffectContext &context) const override;
    QList<EffectPicture> Pictures() override;
};
struct CUnderlayOld : Record<CUnderlayOld, "CUnderlayOld", u"旧アンダーレイ">
{ // thousandths
    int style = 0, level = 1000, size = 1000;
    // The picture itself travels in the file, unlike the other surfaces, which only store a file
    // name.
    QByteArray texture; // a packed DIB or a picture file
    void Serialize(CArchive &ar) override;
    // Here the caller has to know the length of the texture, while Serialize takes it from the
    // blob. Both read the three numbers first.
    void ReadSized(CArchive &ar, int byteCount); // as the oldest boards hold it
    Result<> Check() const override;
    Result<QImage> Apply(QImage image, const EffectContext &context) const override;
};
struct CRecollect : Record<CRecollect, "CRecollect", u"回想">
{ // thousandths
    // The default is a tenth of the full scale, not all of it as in CDim.
    int level = 100;
    void Serialize(CArchive &ar) override { numbers(ar, level); }
    Result<QImage> Apply(QImage image, const EffectContext &context) const override;
    Result<> Check() const override;
};
struct CPictorial : Record<CPictorial, "CPictorial", u"絵画調">
{ // thousandths
    int sharpness = 0, level = 0, brightness = 0, contrast = 0, x = 0, y = 0;
    QString file;
    void Serialize(CArchive &ar) override;
    Result<QImage> Apply(QImage image, const EffectContext &context) const override;
    QList<EffectPicture> Pictures() override;
    Result<> Check() const override;
};
struct CNoise : Record<CNoise, "CNoise", u"ノイズ">
{ // thousandths
    int amount = 0;
    void Serialize(CArchive &ar) override { numbers(ar, amount); }
    Result<QImage> Apply(QImage image, const EffectContext &context) const override;
};
struct CSharpen : Record<CSharpen, "CSharpen", u"シャープ">
{
    int amount = 0;
    void Serialize(CArchive &ar) override { numbers(ar, amount); }
    Result<QImage> Apply(QImage image, const EffectContext &context) const override;
};
struct CEdge : Record<CEdge, "CEdge", u"エッジ">
{
    int direction = 0, strength = 0;
    void Serialize(CArchive &ar) override { numbers(ar, direction, strength); }
    Result<QImage> Apply(QImage image, const EffectContext &context) const override;
};

// ---- Pictures over the picture
struct CPhotoFrame : Record<CPhotoFrame, "CPhotoFrame", u"フォトフレーム">
{
    QString frameFile;
    int fillType = 1; // 1 none, 2 solid, 4 gradation, 8 pattern, 16 texture
    // This and the pattern colours are plain numbers and are stored as they are, while the colours
    // of the gradation are QColor and get converted in Serialize.
    quint32 fillColor = 0xffffff;
    CGradationInfo gradation;
    QString patternFile;
    quint32 patternColor1 = 0, patternColor2 = 0xffffff;
    QString textureFile;
    int x = 0, y = 0, width = 0, height = 0; // pixels of the source picture
    int transparency = 0;
    void Serialize(CArchive &ar) override;
    Result<QImage> Apply(QImage image, const EffectContext &context) const override;
    QList<EffectPicture> Pictures() override;
};
struct CComlay : Record<CComlay, "CComlay", u"外構合成">
{
    QString file, secondFile;
    int mirrored = 0;
    // Stored one by one without a count, so another array size would change the file format.
    std::array<int, 5> values{};
    int red = 255, green = 0, blue = 0;
    void Serialize(CArchive &ar) override;
    Result<QImage> Apply(QImage image, const EffectContext &context) const override;
    QList<EffectPicture> Pictures() override;
};

// ---- Drawn looks of photographs
struct DrawnPhoto : CEffect, sketch::Photo
{
    Result<QImage> Apply(QImage image, const EffectContext &context) const override;
};
struct CIllust : Record<CIllust, "CIllust", u"イラスト", DrawnPhoto>
{
    // The look is not stored. It follows from the class, so the constructor has to set it before
    // Apply runs. CPers sets none and keeps the default of sketch::Photo.
    CIllust() { look = sketch::PhotoLook::Illustration; }
    void Serialize(CArchive &ar) override;
};
struct CPers : Record<CPers, "CPers", u"色鉛筆-パース", DrawnPhoto>
{
    void Serialize(CArchive &ar) override;
};
struct CWPers : Record<CWPers, "CWPers", u"水彩-パース", DrawnPhoto>
{
    CWPers() { look = sketch::PhotoLook::Water; }
    void Serialize(CArchive &ar) override;
};

// ---- Drawn looks of plans
struct PlanLines
{
    // These defaults suit CHandWritting and its derived classes. CPlan2 and CWPlan2 replace them
    // by nine zeros in this order, so a field added in between would shift their meaning, and one
    // added at the end would keep its own default there.
    int overallWobble = 15, wallWobble = 80, crossLevel = 10, crossText = 5, lineColor = 10, evenSides = 1,
        wallSwitch = 1, boldAll = 0, boldWalls = 0;
};
// Also the base of CPlan and CWPlan, so a change to its Serialize changes the files of all three.
// The order in the file is that of Serialize, where the lines are mixed with the other fields.
struct CHandWritting : Record<CHandWritting, "CHandWritting", u"手書き">
{
    int blur = 0, saturation = 0, spread = 1, antiAlias = 1, rough = 1;
    PlanLines lines;
    int mode = 3; // the transparency of a water colour
    void Serialize(CArchive &ar) override;
    Result<QImage> Apply(QImage image, const EffectContext &context) const override;
};
struct CPlan : Record<CPlan, "CPlan", u"色鉛筆-平面図", CHandWritting>
{};
struct CWPlan : Record<CWPlan, "CWPlan", u"水彩-平面図", CHandWritting>
{
    // Only the drawing differs from CHandWritting. Fields, defaults and the handling of old
    // versions are inherited.
    Result<QImage> Apply(QImage image, const EffectContext &context) const override;
};
struct CPlan2 : Record<CPlan2, "CPlan2", u"色鉛筆-平面図2">
{
    int strokeLength = 0, accuracy = 0, chroma = 0, contrast = 0, antiAlias = 0;
    // All zeros, so that a new effect starts without the wobble and crossings that PlanLines has
    // by default.
    PlanLines lines{0, 0, 0, 0, 0, 0, 0, 0, 0};
    void Serialize(CArchive &ar) override;
    Result<QImage> Apply(QImage image, const EffectContext &context) const override;
};
struct CWPlan2 : Record<CWPlan2, "CWPlan2", u"水彩-平面図2">
{
    int marginWidth = 0, marginDirection = 0, posterization = 0, saturation = 0, antiAlias = 0;
    PlanLines lines{0, 0, 0, 0, 0, 0, 0, 0, 0};
    void Serialize(CArchive &ar) override;
    Result<QImage> Apply(QImage image, const EffectContext &context) const override;
};

} // namespace effects
