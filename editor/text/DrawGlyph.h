#pragma once

#include "editor/drawobj/DrawObj.h"
#include "editor/text/GlyphEffects.h"

// Art text: a short text whose characters are outlines. They fill the object's rectangle, in a row or along one of the
// styles, and are painted like a figure.
class CDrawGlyph : public CDrawObj
{
public:
    CDrawGlyph() : CDrawGlyph(Rect(), nullptr) {}
    CDrawGlyph(const Rect &position, CDrawDoc *document);

    const char *ClassName() const override { return "CDrawGlyph"; }
    void Serialize(CArchive &ar) override;
    void InitDefaults(const CProfileInfo &defaults) override;
    void CopyAttributesTo(CDrawObj &target) const override;
    ObjectClasses GetClasses() const override { return ObjectClass::Text; }
    Abilities GetAbilities() const override { return Abilities(Ability::Default) & ~(Ability::Flip | Ability::Slant); }
    int GetPageMask() const override { return ObjPage::OfAreas | ObjPage::Shadow | ObjPage::Text; }
    int GetContextMenuIndex() const override { return ObjMenu::ArtText; }

    // ---- Text and its look. Another font or size gives the object the size of its characters; other changes keep how
    // far the user stretched it.
    QString GetText() const override { return m_glyph.text; }
    void SetText(const QString &text);
    LogFont GetLogFont() const override { return m_glyph.font.font; }
    void SetLogFont(const LogFont &font) override;
    double GetFontSize() const override { return m_glyph.font.pointSize; }
    void SetFontSize(double points) override;
    QColor GetTextColor() const override { return fromColorRef(m_glyph.font.color); }
    void SetTextColor(const QColor &color) override; // with their line, unless that has a colour of its own
    QColor GetFillColor() const override { return GetTextColor(); }
    void SetFillColor(const QColor &color) override;
    int GetLayoutShape() const { return m_glyph.layoutShape; }
    bool SetLayoutShape(int shape); // 0 to 15; false: it is that one already
    bool ApplyTextFormat(const PROPINFO &format, EditHost *view) override;
    void GetPropData(PROPINFO &info) const override;
    void SetPropData(const PROPINFO &info) override;

    // ---- Place and drawing
    void Draw(DrawContext &context) const override;
    Rect GetBoundRect(const EditHost *view = nullptr) const override;
    bool Intersects(const Rect &area) const override;
    bool EditContent(EditHost *view, int mode = 0) override; // the text dialog
    bool StartInPlaceEdit(EditHost *view, int mode = 0) override { return EditContent(view, mode); }

    // Each character becomes a figure of its own, together a group in the place of the text, which is gone then.
    // Null, and nothing changed, for a text without outlines.
    CDrawObj *ConvertToShapes(EditHost *view);

    struct GlyphData
    {
        ShortTextStyle font;
        GlyphStyle style;
        QString text;
        Rect naturalRect{0, 0, 516, 129}; // the size of the characters when they were last changed
        qint32 layoutShape = 0;
        qint32 carried = 0;
        bool operator==(const GlyphData &) const = default;
    };
    const GlyphData &GetGlyphData() const { return m_glyph; }
    double GetShownPointSize() const; // as far as it is stretched
    void SetGlyphData(const GlyphData &data);

protected:
    CPathDiagram BuildOutlinePath() const override;
    void StoreExtraData(CSerializeDataList &list) const override;

private:
    const std::vector<QPainterPath> &Characters() const;
    QRectF GetNaturalBounds() const;
    QTransform FromNaturalSize() const;
    void SetTextFormat(const PROPINFO &format);
    void CharactersChanged();

    GlyphData m_glyph;
    mutable std::shared_ptr<const std::vector<QPainterPath>> m_characters; // at their own size
};
