#pragma once

#include "editor/drawobj/DrawObj.h"

#include <array>

// Art text: characters as outlines in a shape.
class CDrawGlyph : public CDrawObj
{
public:
    CDrawGlyph() { SetKind(ObjectKind::ArtText); }

    const char *ClassName() const override { return "CDrawGlyph"; }
    void Serialize(CArchive &ar) override;
    bool CopyAttributesTo(CDrawObj &target, AttachedObjects *attached = nullptr) const override;
    ObjectClasses GetClasses() const override { return ObjectClass::Text; }
    void Draw(DrawContext &context) const override;
    QString GetText() const override { return m_glyph.text; }

    struct GlyphData
    {
        ShortTextStyle font;
        // Effect, offset x and y, spacing, placement and border index, outline flag and colour.
        std::array<qint32, 8> style{};
        QString text;
        Rect naturalRect{0, 0, 516, 129};
        qint32 layoutShape = 0; // 0 to 15
        qint32 carried = 0;
    };
    const GlyphData &GetGlyphData() const { return m_glyph; }

protected:
    void StoreExtraData(CSerializeDataList &list) const override;

private:
    GlyphData m_glyph;
};
