#pragma once

#include "editor/image/DrawImage.h"

// A decorative frame with a picture in its window. The picture belongs to the frame, not to the page.
class CFrameImage : public CDrawImage
{
public:
    const char *ClassName() const override { return "CFrameImage"; }
    void Serialize(CArchive &ar) override;
    void ConvertOldUnits(double dpi) override;
    bool CopyAttributesTo(CDrawObj &target, AttachedObjects *attached = nullptr) const override;
    void SetDocument(CDrawDoc *document) override;
    void Draw(DrawContext &context) const override;
    void SetPosition(const Rect &position) override; // the picture stays in its window
    const CDrawImage *GetPictureObject() const override;
    // Place and shadow are those of the frame, all else is the picture's.
    void GetPropData(PROPINFO &info) const override;
    void SetPropData(const PROPINFO &info) override;

    CDrawObj *GetInnerImage() const { return m_inner.get(); }
    void SetInnerImage(std::unique_ptr<CDrawObj> image);

private:
    void FitInnerImage();

    std::unique_ptr<CDrawObj> m_inner;
    std::optional<QRectF> m_window; // in parts of the frame's width and height, once it was looked for
};
