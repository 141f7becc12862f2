#pragma once

#include "editor/drawobj/DrawObj.h"

#include <optional>

class CDrawRect;

// A figure out of the catalogue of registered shapes, stretched into its rectangle.
class CDrawShape : public CDrawObj
{
public:
    struct Glyph
    {
        quint16 code = 0, word = 0;
        Rect box;            // in which the points lie; y grows upwards
        quint16 drawing = 0; // 1 closed
        QList<QPoint> points, pairs;
        bool operator==(const Glyph &) const = default;
    };

    CDrawShape();
    CDrawShape(const Rect &position, CDrawDoc *document);

    const char *ClassName() const override { return "CDrawShape"; }
    void Serialize(CArchive &ar) override;
    bool CopyAttributesTo(CDrawObj &target, AttachedObjects *attached = nullptr) const override;

    const std::optional<Glyph> &GetGlyph() const { return m_glyph; }
    void SetGlyph(const Glyph &glyph);
    bool IsLoaded() const override { return m_glyph.has_value(); }
    bool IsOpenOutline() const override { return m_glyph && !m_glyph->drawing; }
    void Draw(DrawContext &context) const override;
    std::unique_ptr<CDrawRect> ConvertToShape(CDrawDoc *document) const; // a free outline; null without a glyph

    int GetPageMask() const override { return 11; }

protected:
    CPathDiagram BuildOutlinePath() const override;

private:
    std::optional<Glyph> m_glyph;
};
