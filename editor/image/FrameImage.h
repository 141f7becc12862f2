#pragma once

#include "editor/image/DrawImage.h"
#include "imaging/filters/Frames.h"

// A picture in a decorative frame. What it is on the page, the frame is: its place, shadow and links. The picture in
// it keeps its file, look and effects, and belongs to the frame, not to the page.
class CFrameImage : public CDrawImage
{
public:
    using CDrawImage::CDrawImage;

    // ---- As every object
    const char *ClassName() const override { return "CFrameImage"; }
    void Serialize(CArchive &ar) override;
    void ConvertOldUnits(double dpi) override;
    bool FixUpAfterLoad() override;
    void CopyAttributesTo(CDrawObj &target) const override;
    void SetDocument(CDrawDoc *document) override;
    void SetPosition(const Rect &position) override; // the picture stays in its window
    void Layout() override { FitInnerImage(); }
    QString GetInfoText() const override;
    // Place and shadow are those of the frame, all else is the picture's.
    void GetPropData(PROPINFO &info) const override;
    void SetPropData(const PROPINFO &info) override;

    // ---- The frame
    Result<> SetFrame(const QString &path);
    const QString &GetFrameFile() const { return GetTagText(); }

    // ---- The picture in it
    CDrawObj *GetInnerImage() const { return m_inner.get(); }
    void SetInnerImage(std::unique_ptr<CDrawObj> image);
    std::unique_ptr<CDrawObj> ReleaseInner();
    using CDrawImage::GetPictureObject;
    CDrawImage *GetPictureObject() override;
    Result<> ReplacePicture(const QString &path) override; // the frame takes the new picture's proportions
    bool CheckLinkUpdate() override;                       // those of a file that changed, too
    bool EmbedFile() override;
    void ResetToDefaults() override;
    bool AcceptDrop(const CDropInfo &drop, EditHost *view) override;
    Result<> CopyFileToFolder(const QString &folder) override;
    QString GetWorkingFilePath() const override;
    std::optional<QPoint> GetPixelAt(QPoint at) const override;
    // The picture is cropped as if it stood alone, and the frame stays around it.
    void BeginTrack(int handle) override;
    void TrackCropHandle(int handle, QPoint to, EditHost *view) override;
    void TrackFinished(int handle) override;

protected:
    void DrawPicture(DrawContext &context) const override;

private:
    void FitInnerImage();
    PictureFrame MakeFrame() const;
    template <class Change>
    auto ChangeUnframed(const Change &change);
    template <class Exchange>
    auto ExchangeUnframed(const Exchange &exchange);

    std::unique_ptr<CDrawObj> m_inner;
    PictureFrame m_frame; // for these sides
    QSize m_sides;
};

// Puts a picture of a page into a frame or into another one; without a file it comes out of its frame. Answers the
// object that now stands in its place, with its id.
Result<CDrawImage *> PutIntoFrame(CDrawImage &picture, const QString &frame);
