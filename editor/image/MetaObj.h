#pragma once

#include "dxfmeta/kvDxtoMe.h"
#include "editor/frames/ImageBalloon.h"
#include "platform/metafile/ColoredMetafile.h"

#include <functional>

// A vector drawing on a page: a metafile, or a CAD drawing that became one. It is cropped in parts of its width and
// height, and sized in millimetres.
class CMetaObj : public CImageBalloon
{
public:
    CMetaObj() : CMetaObj(Rect(), nullptr) {}
    CMetaObj(const Rect &position, CDrawDoc *document);

    // ---- As every object
    const char *ClassName() const override { return "CMetaObj"; }
    void Serialize(CArchive &ar) override;
    void ConvertOldUnits(double dpi) override;
    void CopyAttributesTo(CDrawObj &target) const override;
    ObjectClasses GetClasses() const override { return CImageBalloon::GetClasses() | ObjectClass::Metafile; }
    void Draw(DrawContext &context) const override;
    // Lines along its edge reach beyond it, and would be missing in other programs.
    Rect GetBoundRect(const EditHost *view = nullptr) const override
    {
        return CImageBalloon::GetBoundRect(view).grown(1);
    }
    int GetPageMask() const override;
    void GetPropData(PROPINFO &info) const override;
    void SetPropData(const PROPINFO &info) override;

    // ---- The drawing
    bool IsLoaded() const override { return m_drawing.HasPicture(); }
    const Metafile &GetDrawing() const { return m_drawing.metafile(); }
    const CMetaColorList &GetColors() const { return m_drawing.Colors(); }
    // One that was read already, in its natural size. From the clipboard it has no path.
    void PlaceDrawing(const Metafile &drawing, const QString &path, bool linked, const DxfOptions &options = {});
    // Its colours stay replaced.
    Result<> LoadPictureFile(const QString &path, bool linked) override;
    void ResetToDefaults() override;
    bool IsAcceptedFile(const QString &path) const override;
    bool EmbedFile() override;
    Result<> CopyFileToFolder(const QString &folder) override;
    // Figures and pictures that look the same take its place, as a group when there are several.
    Result<CDrawObj *> ConvertToShapes(EditHost *view);

    std::optional<double> GetPlanScale() const override;
    QPainterPath GetExactOutline() const;
    std::optional<QPointF> GetLineEndNear(QPointF at, double reach) const; // of a line in the drawing, on the page
    CImageFile GetEffectSource() const override; // a picture of the drawing, as see-through as that

    // ---- The product that it shows. Its captions are made when it lies on a page: LayoutCaptions does it.
    void SetProduct(const CImageGuideInfo &info);
    void SetFromGuideInfo(const CImageGuideInfo &info) override;

protected:
    QString GetSourceName() const override;
    quint32 GetShownMask() const override;
    QList<Rect> CalcCaptionPlaces(const Rect &picture, const QList<CaptionLine> &lines) const override;
    void StoreExtraData(CSerializeDataList &list) const override;
    void LoadExtraData(const CSerializeDataList &list) override;
    QSize GetPictureSize() const override
    {
        const bool isKnown = IsLoaded() || !m_linkedSheet.size.isEmpty() || !m_data.cropFrame.isEmpty();
        return isKnown ? QSize(parts, parts) : QSize();
    }
    QSize NativeSize(QSize crop) const override;
    PictureSheet GetSheet() const override;
    QList<QLineF> GetLines() const override;
    QRectF GetExactPlace() const override;
    QStringList GetFileFilters() const override;

private:
    static constexpr int parts = 10000, unitsPerMm = 10;

    Result<Metafile> Read(const QString &path) const;
    double GetDrawnScale() const;   // of a CAD drawing on its own sheet; 0: nobody knows
    Metafile RecordDrawing() const; // all of it in its colours, with its shadow, as large as here; not turned
    void PlaceContent(QPainter &painter) const; // turn, crop and mirrors
    void DrawContent(DrawContext &context) const;
    void DrawContentShadow(DrawContext &context) const;
    bool DrawScreenPicture(DrawContext &context) const;
    struct ScreenPicture
    {
        QSize size;
        quint64 look = 0;          // tells pictures of one drawing apart
        QTransform place = {};     // of the drawing, where only a part of it is shown
        bool canBeCoarser = false; // for a moment
    };
    QImage GetScreenPicture(const ScreenPicture &wanted, const std::function<void(QPainter &)> &paint) const;
    void OpenLink(CArchive &ar);

    struct Raster
    {
        quint64 drawing = 0;
        CMetaColorList colors;
        CImageFile file;
    };

    CMetaFile m_drawing;
    mutable Raster m_raster; // made when an effect needs it
    struct Lines
    {
        quint64 drawing = 0;
        QList<QLineF> places; // in parts
    };
    const QList<QLineF> &FindLines() const;
    mutable Lines m_lines;      // found when somebody measures it, or another version comes
    DxfOptions m_options;       // of a CAD drawing, for the next time that its file is read
    PictureSheet m_linkedSheet; // of a linked drawing when the board was saved
    bool m_captionMigrated = false;
};
