/*
 * Implements what drawn objects have in common: place, turning, mirroring, visibility and look.
 * The place is kept as whole numbers in m_position and more finely in m_exactPlace; SetPosition
 * shifts both and resets the rotation centre. Objects with exact points can take a change into
 * those points through TransformPoints, and where that returns false the change is kept in the
 * place or the mirror flags instead. MoveTo wraps SetPosition with repainting and marks the
 * document as modified.
 */
#include "editor/drawobj/DrawObj.h"

#include "editor/document/MultiDoc.h"
#include "editor/document/ProfileInfo.h"
#include "editor/drawobj/DrawObjPrivate.h"
#include "editor/drawobj/EditHost.h"
#include "editor/drawobj/FillImages.h"
#include "editor/drawobj/GroupLayout.h"
#include "editor/drawobj/StoredValues.h"
#include "editor/image/PlanScale.h"
#include "editor/text/DrawGrid.h"
#include "platform/Geometry.h"

CDrawObj::CDrawObj() = default;
CDrawObj::~CDrawObj() = default;

CDrawObj::CDrawObj(const Rect &position, CDrawDoc *document)
    : m_position(position), m_document(document), m_rotationCentre(position.center())
{}

// ---- Place

Rect CDrawObj::GetDisplayRect() const
{
    return IsRotated() || IsSlanted() ? Rect::fromRectF(GetOutlineBounds()) : m_position;
}

void CDrawObj::SetPosition(const Rect &position)
{
    // Whatever a damaged board or a huge text asks for: handles and sums of places still fit.
    constexpr int most = 10 * FarthestPlace;
    const auto held = [](int side) { return std::min(std::max(side, -most), +most); };
    const Rect place(held(position.left), held(position.top), held(position.right), held(position.bottom));
    // Needs the old m_position, so it comes before the assignment. The exact place is shifted by
    // the same step as the top left corner and keeps its fractions and its size.
    m_exactPlace.translate(place.topLeft() - m_position.topLeft());
    m_position = place;
    m_rotationCentre = m_position.center();
}

void CDrawObj::MoveTo(const Rect &position, EditHost *view)
{
    if (position == m_position)
        return;
    // Invalidated twice, since the area left behind and the area newly covered both need painting.
    Invalidate(view);
    SetPosition(position);
    Invalidate(view);
    SetDocModified();
}

void CDrawObj::MoveExactly(const QRectF &place, EditHost *view)
{
    const Rect whole = Rect::fromRectF(place);
    MoveTo(whole, view);
    // Read after the whole-number move, so the way noted below is just the remainder that rounding
    // left.
    const QRectF before = GetExactPlace();
    if (m_position != whole || before == place) // texts and callouts have a size and a place of their own
        return;
    SetExactPlace(place);
    NoteWayFrom(before);
    Invalidate(view);
    SetDocModified();
}

void CDrawObj::FollowPicture(const Rect &before, const Rect &after)
{
    const QPoint middle = m_position.center();
    // An object whose middle lies on the picture goes with that spot of it; one beside the picture
    // takes the way that WayOf gives. The added unit lets the right and bottom edges count as on
    // the picture.
    MoveTo(m_position.translated(before.adjusted(0, 0, 1, 1).contains(middle)
                                     ? SpotAfter(middle, before, after) - middle
                                     : WayOf(before, after)));
}

void CDrawObj::StepAside(const Rect &before, const Rect &after)
{
    constexpr int least = 50; // that lies between them
    struct Side
    {
        int gap, grown;
        QPoint away;
    };
    const Rect at = m_position.normalized();
    // Each entry holds the distance to one side of the old rectangle, how far that side moved
    // outwards, and the direction to give way. The widest gap decides, and if even that is
    // negative the two overlapped and the object stays.
    const Side side = std::ranges::max({Side{before.left - at.right, before.left - after.left, {-1, 0}},
                                        {at.left - before.right, after.right - before.right, {1, 0}},
                                        {before.top - at.bottom, before.top - after.top, {0, -1}},
                                        {at.top - before.bottom, after.bottom - before.bottom, {0, 1}}},
                                       {}, &Side::gap);
    if (side.gap >= 0)
        MoveTo(m_position.translated(side.away * std::max(0, side.grown - std::max(0, side.gap - least))));
}

void CDrawObj::ResizeWithPlan(const QTransform &change, EditHost *view)
{
    // The length to which a unit step to the right is changed, so that a turn in the transform
    // does not count: m11 = 0 and m12 = 2 give 2.
    const double factor = std::hypot(change.m11(), change.m12());
    QRectF place = GetExactPlace();
    const QPointF middle = change.map(place.center());
    // Texts and tables keep their size and just move with their middle.
    if (!IsTextObject() && !dynamic_cast<const CDrawGrid *>(this))
        place.setSize(place.size() * factor);
    place.moveCenter(middle);
    const bool counts = IsDrawnPlan(this) || GetKind() == ObjectKind::Fitting;
    QList<CSideInfo> sides = m_measure.sides;
    // Lengths are taken from the outline before anything moves and multiplied by the factor;
    // measuring after the change would count it twice.
    const CPathDiagram path = sides.isEmpty() ? CPathDiagram() : GetPathDiagram();
    for (int i = 0; i < std::min(int(sides.size()), path.Count()); ++i)
        sides[i].givenLength = GetLengthOf(i, {path.GetPoint(i), path.GetPoint((i + 1) % path.Count())}) * factor / 10;
    Invalidate(view);
    if (IsGroup())
        SetPosition(Rect::fromRectF(place));
    else if (!HasExactPoints() || !TransformPoints(change))
        MoveTo(Rect::fromRectF(place), view);
    // Set after the move, because SetPosition shifts the exact place by whole steps. The sides
    // likewise replace whatever the move left in them.
    m_exactPlace = place;
    m_measure.sides = sides;
    // The same real length now covers more paper: a plan at 1:100 drawn twice as large is at 1:50.
    if (counts)
        m_scale /= factor;
    OutlineChanged();
    Invalidate(view);
    SetDocModified();
}

// Scales the coordinates themselves, so the object also moves away from the origin: 100 to 300
// becomes 200 to 600 at factor 2.
void CDrawObj::ScaleBy(double factor)
{
    const auto scaled = [&](int v) { return ToWhole(v * factor); };
    MoveTo({scaled(m_position.left), scaled(m_position.top), scaled(m_position.right), scaled(m_position.bottom)});
}

void CDrawObj::SetExactPlace(const QRectF &place)
{
    if (const Rect whole = Rect::fromRectF(place); whole != m_position)
        SetPosition(whole);
    const QRectF from = GetExactPlace();
    const auto ratio = [](double after, double before) { return before > 0 ? after / before : 1; };
    // Maps the present exact place onto the new one. From left 10, width 20 to left 12, width 30,
    // a point at 20 goes to (20 - 10) * 1.5 + 12 = 27. A side without extent keeps the ratio 1,
    // which avoids a division by zero.
    const QTransform change = QTransform::fromTranslate(-from.left(), -from.top()) *
                              QTransform::fromScale(ratio(place.width(), from.width()),
                                                    ratio(place.height(), from.height())) *
                              QTransform::fromTranslate(place.left(), place.top());
    if (!HasExactPoints() || !TransformPoints(change))
        m_exactPlace = place;
}

QTransform CDrawObj::GetTransform() const
{
    return m_angle == 0 && !IsSlanted() ? QTransform() : GetExactFrame().GetTransform();
}

bool CDrawObj::Flip(Mirror mirror, EditHost *view)
{
    const double across = mirror == Mirror::Horizontal ? -1 : 1;
    Invalidate(view);
    // Either the points themselves are mirrored or the flag is toggled, not both, or the two would
    // cancel out. Flipping the same way twice clears the flag again.
    if (!TransformPoints(About(GetExactPlace().center(), QTransform::fromScale(across, -across))))
        m_mirrors ^= mirror;
    MirrorTurn();
    Invalidate(view);
    return true;
}

void CDrawObj::MirrorTurn()
{
    // Mirroring reverses the sense of a turn: 30 becomes 330, and 0 stays 0 thanks to the
    // remainder.
    SetAngle(std::fmod(360 - m_angle, 360));
    SetSlantX(0 - m_slantX); // never the negative zero
    SetSlantY(0 - m_slantY);
}

bool CDrawObj::RotateStep(int step, EditHost *view)
{
    if (step < 1 || step > 3)
        return false;
    // Steps 1, 2 and 3 turn by -90, 90 and 180. The remainder keeps its sign, so step 1 from 0
    // gives -90, which is lifted to 270.
    const double turned = std::fmod(m_angle + std::array{-90, 90, 180}[step - 1], 360);
    SetAngle(turned < 0 ? turned + 360 : turned);
    Invalidate(view);
    return true;
}

bool CDrawObj::SetScaleDenominator(double scale)
{
    m_scale = scale;
    return true;
}

// ---- Flags

bool CDrawObj::IsShown() const
{
    // The board is looked up for ink objects alone; its ink switch can hide them, but it cannot
    // show one that is itself hidden.
    const CMultiDoc *board = m_fromInk && m_document ? m_document->GetBoard() : nullptr;
    return m_shown && (!board || board->DefaultAttributes().inkShown);
}

void CDrawObj::SetFromInk(bool on, int inkWidth)
{
    m_fromInk = on;
    // The width is kept in seven bits, 0 to 127; 130 would become 2.
    m_inkWidth = quint8(inkWidth & 0x7F);
}

bool CDrawObj::IsTemplatePlaceholder() const
{
    return m_tagText.isEmpty() && m_templateInfo.GetSlot() != -1;
}

// ---- Look

void CDrawObj::SetLineColor(const QColor &color)
{
    m_style.pen.color = toColorRef(color);
    SetLineOn(true);
}

void CDrawObj::SetLineEnds(const LineEnd &start, const LineEnd &end)
{
    m_style.startEnd = start;
    m_style.endEnd = end;
}

void CDrawObj::SetFillOn(bool on)
{
    m_style.fillOn = on;
    // Switching on leaves the kind of fill as it is, so callers set the kind afterwards. Switching
    // off discards it, together with the texture and the pattern file.
    if (on)
        return;
    m_style.fillKind = FillKind::None;
    m_style.texture = {};
    m_style.pattern.file.clear();
}

void CDrawObj::SetFillColor(const QColor &color)
{
    m_style.brush.color = toColorRef(color);
    SetFillOn(true);
    SetFillType(FillKind::Solid);
}

void CDrawObj::SetTextureFile(const QString &file)
{
    m_style.texture.file = file;
    // The content is read at once and kept beside the name, so a later change of the file does not
    // reach the style.
    m_style.texture.content = ReadOwnPicture(file);
}

void CDrawObj::SetPatternColors(const QColor &color1, const QColor &color2)
{
    m_style.pattern.color1 = toColorRef(color1);
    m_style.pattern.color2 = toColorRef(color2);
}

void CDrawObj::SetGradationFill(GradationKind kind)
{
    if (!CanFill())
        return;
    SetFillOn(true);
    SetFillType(FillKind::Gradation);
    m_style.gradation.kind = kind;
}

FillKinds CDrawObj::GetFillKinds() const
{
    return FillKind::None | FillKind::Solid | FillKind::Gradation | FillKind::Pattern | FillKind::Texture;
}

PropertyBarKind CDrawObj::GetPropertyBarKind() const
{
    return IsImage() ? PropertyBarKind::Image : PropertyBarKind::Shape;
}

void CDrawObj::OnDoubleClick(EditHost *view, QPoint)
{
    EditContent(view);
    Invalidate(view);
}

// Uses the bounds as they are at the moment of the call, which is why changes of place need one
// call before and one after. Without a view the document is still told.
void CDrawObj::Invalidate(EditHost *view)
{
    if (m_document)
        m_document->InvalidateArea(GetBoundRect(), this);
    if (view)
        view->InvalObj(this); // with its handles
}
