#pragma once

#include "editor/frames/ImageGuideBox.h"
#include "editor/text/DrawEdit.h"

// A frame with a leader that holds a text instead of a picture.
class CTextGuideBox : public CImageGuideBox
{
public:
    CTextGuideBox() : m_box(std::make_unique<CDrawEdit>()) {}

    const char *ClassName() const override { return "CTextGuideBox"; }
    void Serialize(CArchive &ar) override;
    void ConvertOldUnits(double dpi) override;
    bool CopyAttributesTo(CDrawObj &target, AttachedObjects *attached = nullptr) const override;
    void SetDocument(CDrawDoc *document) override;
    ObjectClasses GetClasses() const override
    {
        return ObjectClass::ImageGuideBox | ObjectClass::ImageBalloon | ObjectClass::TextGuideBox | ObjectClass::Text;
    }
    void Draw(DrawContext &context) const override;
    QString GetText() const override { return m_box->GetText(); }

private:
    std::unique_ptr<CDrawObj> m_box; // a text box
};
