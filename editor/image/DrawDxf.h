#pragma once

#include "editor/image/DrawImage.h"
#include "platform/Metafile.h"

// A CAD drawing, with the values by which it was made into a picture.
class CDrawDxf : public CDrawImage
{
public:
    CDrawDxf() { SetKind(ObjectKind::FramedImage); }

    const char *ClassName() const override { return "CDrawDxf"; }
    void Serialize(CArchive &ar) override;
    void CopyAttributesTo(CDrawObj &target) const override;
    int GetContextMenuIndex() const override { return ObjMenu::Drawing; }
    void Draw(DrawContext &context) const override;

private:
    struct Conversion
    {
        qint32 first = 8, second = 360;
        double scale = 100;
        std::array<double, 4> values{};
        quint32 color = 0xFFFFFF;
    };
    Conversion m_conversion; // carried
    Metafile m_drawing;      // of the file that it names, when that is there
};
