#pragma once

#include "editor/drawobj/DrawObj.h"

#include <optional>

class CDrawRect;

// A figure out of the catalogue of registered shapes, stretched into its rectangle but never drawn below 5 mm.
class CDrawShape : public CDrawObj
{
public:
    struct Glyph
    {
        quint16 code = 0, word = 0; // code: its place in the catalogue
        Rect box;                   // in which the points lie; y grows upwards
        quint16 drawing = 0;        // 1 closed
        QList<QPoint> points;
        QList<QPoint> pairs; // 24 and the number of points; then a kind, 1 lines or 2 curves, and its points each
        bool operator==(const Glyph &) const = default;
    };

    CDrawShape();
    CDrawShape(const Rect &position, CDrawDoc *document);

    const char *ClassName() const override { return "CDrawShape"; }
    void Serialize(CArchive &ar) override;
    void CopyAttributesTo(CDrawObj &target) const override;

    const std::optional<Glyph> &GetGlyph() const { return m_glyph; }
    void SetGlyph(const Glyph &glyph);
    // Direction 0 mirrors the figure top to bottom, 1 left to right, 2 turns it and its box by a quarter.
    bool ApplyTextDirection(int direction, EditHost *view = nullptr);
    bool Flip(Mirror mirror, EditHost *view = nullptr) override;
    bool IsLoaded() const override { return m_glyph.has_value(); }
    bool IsOpenOutline() const override { return m_glyph && !m_glyph->drawing; }
    void Draw(DrawContext &context) const override;
    bool EditContent(EditHost *view, int mode = 0) override; // asks for another figure
    bool AcceptNewContent(EditHost *view, int) override { return EditContent(view); }
    std::unique_ptr<CDrawRect> ConvertToShape(CDrawDoc *document) const override; // null without a glyph
    // The outline of a polygon or shape as a figure of its own. Null for lines of less than two points, and for shapes
    // with a text, which would be lost.
    static std::unique_ptr<CDrawShape> FromObject(const CDrawObj &object, CDrawDoc *document);

    int GetPageMask() const override { return ObjPage::OfAreas; }
    int GetContextMenuIndex() const override { return ObjMenu::RegisteredShape; }

protected:
    CPathDiagram BuildOutlinePath() const override;

private:
    std::optional<Glyph> m_glyph;
};
