/*
 * Holds a short text as one outline per character and shows these stretched into the object's
 * rectangle. Changes to text, font, size, spacing or shape made through the setters end in
 * SetGlyphData, which drops the cached outlines and refits the rectangle; colours bypass it, since
 * they leave the outlines alone. Characters() rebuilds the row on demand at its natural size,
 * FromNaturalSize() maps it into the rectangle, and GetTransform() is applied after that. Code
 * that writes m_glyph directly has to call CharactersChanged() or OutlineChanged() itself.
 */
#include "editor/text/DrawGlyph.h"

#include "editor/document/DrawDoc.h"
#include "editor/document/ProfileInfo.h"
#include "editor/drawobj/DrawContext.h"
#include "editor/drawobj/DrawObjList.h"
#include "editor/drawobj/DrawRect.h"
#include "editor/drawobj/EditHost.h"
#include "editor/drawobj/GroupLayout.h"
#include "editor/drawobj/OutlineHit.h"
#include "editor/drawobj/OutlinePainter.h"
#include "editor/drawobj/PropInfo.h"
#include "editor/drawobj/StoredValues.h"
#include "editor/drawobj/UnicodeTexts.h"
#include "editor/frames/ImageGroup.h"
#include "editor/text/DrawGlyphPaths.h"

namespace {
const ArchiveClass<CDrawGlyph> registration("CDrawGlyph");
}

CDrawGlyph::CDrawGlyph(const Rect &position, CDrawDoc *document) : CDrawObj(position, document)
{
    SetKind(ObjectKind::ArtText);
}

void CDrawGlyph::InitDefaults(const CProfileInfo &defaults)
{
    m_style = defaults.objects[DefaultsOf::ArtText];
    m_style.fillKind = m_style.fillOn ? FillKind::Solid : FillKind::None;
    m_style.gradation.color1 = fromColorRef(m_style.brush.color);
    m_style.pattern.color1 = m_style.brush.color;
    // The artText defaults bring a colour with them, so the brush colour has to be put over it
    // afterwards. Draw and GetTextColor read the font's copy.
    m_glyph.font = defaults.artText;
    m_glyph.font.color = m_style.brush.color;
    CharactersChanged();
}

// Writes and reads with the same statements, so their order is the archive format. The kind goes
// through a local and is not taken over on loading.
void CDrawGlyph::Serialize(CArchive &ar)
{
    CDrawObj::Serialize(ar);
    GlyphData &g = m_glyph;
    quint16 kind = quint16(GetKind());
    ar.Field<quint16>(kind);
    g.font.font.Serialize(ar);
    ar.Field<qint32>(g.font.pointSize);
    if (ar.IsStoring() || ar.Version() >= 500)
        ar.Field<qint32>(g.font.charSpacing);
    LimitStored(g.font.pointSize, LargestPointSize, 12);
    LimitStored(g.font.charSpacing, 10'000, 100);
    ar.Field<quint32>(g.font.color).Field<quint32>(g.font.background);
    g.style.Serialize(ar);
    ar.Field(g.text);
    SerializePlace(ar, g.naturalRect);
    ar.Field<qint32>(g.layoutShape).Field<qint32>(g.carried);
    if (ar.IsLoading()) {
        // The face kept by StoreExtraData is looked up here, with the one from the font record
        // handed along. It must be in place before outlines are built from it.
        g.font.font.face = LoadFixedText(ExtraData(), FixedText::GlyphFace, g.font.font.face);
        CharactersChanged();
    }
}

void CDrawGlyph::StoreExtraData(CSerializeDataList &list) const
{
    CDrawObj::StoreExtraData(list);
    StoreFixedText(list, FixedText::GlyphFace, m_glyph.font.font.face);
}

void CDrawGlyph::CopyAttributesTo(CDrawObj &target) const
{
    CDrawObj::CopyAttributesTo(target);
    if (auto *glyph = dynamic_cast<CDrawGlyph *>(&target)) {
        glyph->m_glyph = m_glyph;
        // The finished outlines are immutable, so both objects can share them. Calling
        // CharactersChanged() here would throw them away again.
        glyph->m_characters = m_characters;
        glyph->OutlineChanged();
    }
}

// ---- Text and its look

void CDrawGlyph::SetGlyphData(const GlyphData &data)
{
    if (data == m_glyph)
        return;
    const bool anew = data.font.font.face != m_glyph.font.font.face || data.font.pointSize != m_glyph.font.pointSize;
    // The old stretch has to be measured before m_glyph is replaced, because the natural bounds
    // come from it. Characters 200 wide in a box of 400 give a stretch of 2; if the new text is
    // 300 wide, the box becomes 600. Another face or point size, or a text that had no outlines,
    // starts again at 1.
    const QSizeF before = GetNaturalBounds().size();
    const Rect box = GetPositionRef().normalized();
    const double stretchX = anew || before.isEmpty() ? 1 : box.width() / before.width();
    const double stretchY = anew || before.isEmpty() ? 1 : box.height() / before.height();
    m_glyph = data;
    m_glyph.font.font.SetPointSize(m_glyph.font.pointSize);
    CharactersChanged();

    const QSizeF size = GetNaturalBounds().size();
    // A text without outlines leaves the rectangle as it is; the next text with characters then
    // gets its natural size.
    if (size.isEmpty())
        return;
    m_glyph.naturalRect = Rect({}, size.toSize());
    // The corner where the text begins keeps its place on the page.
    FitSize({std::max(1, ToWhole(size.width() * stretchX)), std::max(1, ToWhole(size.height() * stretchY))});
}

void CDrawGlyph::SetText(const QString &text)
{
    GlyphData data = m_glyph;
    data.text = text;
    SetGlyphData(data);
}

// The point size stays as it was: SetGlyphData gives it to the new font again.
void CDrawGlyph::SetLogFont(const LogFont &font)
{
    GlyphData data = m_glyph;
    data.font.font = font;
    SetGlyphData(data);
}

void CDrawGlyph::SetFontSize(double points)
{
    GlyphData data = m_glyph;
    // Sizes are whole points, so 10.5 becomes 11.
    data.font.pointSize = qRound(points);
    SetGlyphData(data);
}

// The colour is held twice, for the base class and for the characters; both must change together.
void CDrawGlyph::SetFillColor(const QColor &color)
{
    CDrawObj::SetFillColor(color);
    m_glyph.font.color = toColorRef(color);
}

void CDrawGlyph::SetTextColor(const QColor &color)
{
    // Compare before SetFillColor runs, because that overwrites the colour GetTextColor() returns.
    if (IsLineOn() && GetLineColor() == GetTextColor())
        SetLineColor(color);
    SetFillColor(color);
}

bool CDrawGlyph::SetLayoutShape(int shape)
{
    if (shape == m_glyph.layoutShape || shape < 0 || shape > LastLayoutShape)
        return false;
    GlyphData data = m_glyph;
    data.layoutShape = shape;
    SetGlyphData(data);
    return true;
}

// Weight, underline, alignments and line spacing mean nothing here.
void CDrawGlyph::SetTextFormat(const PROPINFO &format)
{
    // Everything goes into one copy, so that the stretch is measured once, from the state before
    // the whole change.
    GlyphData data = m_glyph;
    data.text = format.text.value_or(data.text);
    data.font.font.face = format.face.value_or(data.font.font.face);
    data.font.font.italic = format.italic.value_or(data.font.font.italic);
    data.font.pointSize = format.pointSize.value_or(data.font.pointSize);
    data.font.charSpacing = format.charSpacing.value_or(data.font.charSpacing);
    SetGlyphData(data);
    // A line colour named in the format wins: SetTextColor could overwrite it if it happened to
    // equal the old text colour.
    if (format.textColor)
        format.lineColor ? SetFillColor(*format.textColor) : SetTextColor(*format.textColor);
}

bool CDrawGlyph::ApplyTextFormat(const PROPINFO &format, EditHost *view)
{
    // Invalidated before and after, since the new format can change the area the text covers.
    Invalidate(view);
    SetTextFormat(format);
    SetDocModified();
    Invalidate(view);
    return true;
}

void CDrawGlyph::GetPropData(PROPINFO &info) const
{
    CDrawObj::GetPropData(info);
    info.fillColor = info.textColor = GetTextColor();
    info.text = GetText();
    info.face = m_glyph.font.font.face;
    info.italic = m_glyph.font.font.italic;
    info.pointSize = m_glyph.font.pointSize;
    info.charSpacing = m_glyph.font.charSpacing;
}

void CDrawGlyph::SetPropData(const PROPINFO &info)
{
    CDrawObj::SetPropData(info);
    SetTextFormat(info);
}

bool CDrawGlyph::EditContent(EditHost *view, int)
{
    return IsMovable() && view && view->EditText(this);
}

// ---- Outlines

void CDrawGlyph::CharactersChanged()
{
    m_characters.reset();
    OutlineChanged();
}

// Built at the first request after a change and kept until CharactersChanged(). The reference is
// good only until then.
const std::vector<QPainterPath> &CDrawGlyph::Characters() const
{
    if (!m_characters) {
        std::vector<QPainterPath> characters = BuildCharacterPaths(m_glyph.text, m_glyph.font);
        LayoutCharacterPaths(characters, m_glyph.layoutShape);
        m_characters = std::make_shared<const std::vector<QPainterPath>>(std::move(characters));
    }
    return *m_characters;
}

QRectF CDrawGlyph::GetNaturalBounds() const
{
    QRectF bounds;
    for (const QPainterPath &character : Characters())
        bounds |= character.boundingRect();
    return bounds;
}

// Qt applies the last call first: the row moves to the origin, is scaled, then moves to the
// rectangle. With a row from 10 to 210 and a box from 500 to 900, x = 110 becomes 100, then 200,
// then 700. An empty row is not scaled, which avoids dividing by zero.
QTransform CDrawGlyph::FromNaturalSize() const
{
    const QRectF from = GetNaturalBounds(), to = GetPositionRef().normalized().toRectF();
    QTransform transform = QTransform::fromTranslate(to.left(), to.top());
    if (!from.isEmpty())
        transform.scale(to.width() / from.width(), to.height() / from.height());
    return transform.translate(-from.left(), -from.top());
}

CPathDiagram CDrawGlyph::BuildOutlinePath() const
{
    QPainterPath all;
    for (const QPainterPath &character : Characters())
        all.addPath(character);
    return CPathDiagram::FromPainterPath(FromNaturalSize().map(all));
}

void CDrawGlyph::Draw(DrawContext &context) const
{
    if (!IsShown())
        return;
    ObjectStyle style = m_style;
    style.brush.color = m_glyph.font.color;
    QPainterPath outline = GetOutline();
    outline.setFillRule(Qt::WindingFill); // characters may overlap
    const OutlineLook look{style, outline, GetPositionRef(), GetTransform(), false, false};
    if (m_glyph.style.IsPlain())
        return PaintOutline(context, look);

    // The shadow is drawn first, while the style still has its fill and line, then the layers and
    // last the characters, so that each lies over the one before.
    DrawShadow(context, look);
    style.shadow.style = ShadowKind::None;
    style.fillOn = style.fillOn && !m_glyph.style.hollow;
    style.lineOn = style.lineOn && !m_glyph.style.HasBorder();
    {
        const PainterState state(context.painter);
        // Multiplied with the opacity the painter already has: 0.5 there and 0.8 for the text give
        // 0.4.
        context.painter.setOpacity(context.painter.opacity() * OpacityOf(GetTransparency()));
        PaintLayers(context.painter, LayersBehind(outline, m_glyph.style, GetShownPointSize()));
    }
    PaintOutline(context, look);
}

// Only the height counts, not the width. Characters of 20 points that are 70 high, shown in a box
// 210 high, count as 60 points, and the effects behind them grow accordingly.
double CDrawGlyph::GetShownPointSize() const
{
    const double natural = GetNaturalBounds().height();
    return m_glyph.font.pointSize * (natural > 0 ? GetPositionRef().normalized().height() / natural : 1);
}

Rect CDrawGlyph::GetBoundRect(const EditHost *view) const
{
    const Rect area = CDrawObj::GetBoundRect(view);
    return m_glyph.style.IsPlain() ? area : area.grown(int(std::ceil(m_glyph.style.Reach(GetShownPointSize()))));
}

// The gaps between the letters belong to the text.
bool CDrawGlyph::Intersects(const Rect &area) const
{
    QPainterPath box;
    // The corners are mapped one by one, so a turned text is tested by its turned frame and not by
    // the upright box around it.
    box.addPolygon(GetTransform().map(QPolygonF(GetPositionRef().normalized().toRectF())));
    return OutlineMeets(box, area.normalized().toRectF(), true, 0);
}

// ---- Breaking apart

CDrawObj *CDrawGlyph::ConvertToShapes(EditHost *view)
{
    CDrawDoc *page = GetDocument();
    if (!page || Characters().empty())
        return nullptr;
    PROPINFO look;
    GetPropData(look);
    // Place and turn are taken out because each figure gets them through its outline and
    // TransformObject; left in, they would be applied twice.
    look.DropPosition();
    look.angle = look.slantX = look.slantY = {};
    CDrawObjList shapes;
    const auto add = [&](const QPainterPath &outline, const PROPINFO &attributes) {
        auto shape = std::make_unique<CDrawRect>(Rect(), page, ObjectKind::FreeOutline);
        // Figures are filled by another rule than characters: their parts must not overlap.
        shape->SetFreeOutline(CPathDiagram::FromPainterPath(outline.simplified()));
        shape->SetPropData(attributes);
        // Each figure goes directly above the one before, so the order of the add calls is the
        // stacking order.
        shapes.append(page->InsertAfter(shapes.isEmpty() ? this : shapes.last(), std::move(shape)));
    };
    // The layers are made from characters already turned, so that their offsets run along the page
    // and not along the turned text.
    const QTransform onPage = FromNaturalSize() * GetTransform();
    for (const QPainterPath &character : Characters()) {
        for (const GlyphLayer &layer : LayersBehind(onPage.map(character), m_glyph.style, GetShownPointSize())) {
            PROPINFO behind;
            // A layer with a width is a stroke without fill, one without a width is a filled area
            // without line.
            behind.lineOn = layer.lineWidth > 0;
            behind.lineWidth = layer.lineWidth / UnitsPerPoint;
            behind.lineColor = behind.fillColor = layer.color;
            behind.fillKind = layer.lineWidth > 0 ? FillKind::None : FillKind::Solid;
            behind.transparency = GetTransparency();
            add(layer.path, behind);
        }
    }
    if (m_glyph.style.hollow)
        look.fillKind = FillKind::None;
    if (m_glyph.style.HasBorder())
        look.lineOn = false;
    // A second loop, so that the layers of all characters lie below every character; in one loop a
    // letter's layer would cover its left neighbour.
    for (const QPainterPath &character : Characters()) {
        add(FromNaturalSize().map(character), look);
        TransformObject(*shapes.last(), GetTransform());
    }

    // The text gives way to the group here; nothing after this may read its members.
    CDrawObj *result = ReplaceWithParts(*this, shapes);
    if (view)
        view->Select(result);
    return result;
}
