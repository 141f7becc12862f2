/*
 * Fits box and text to each other, and draws, moves, scales, mirrors and hit-tests the box. After
 * a change of text, TextChanged lets a hugging box take the length of its lines, then grows it
 * where text still does not fit, and last applies the fit mode in Layout. New sizes end in
 * SetFittedSize, which chooses the side that stays in place; m_dragHandle and m_movedSides steer
 * it while a handle is dragged or the box is resized. Measuring and drawing share GetTextFrame, so
 * both see the same lines.
 */
#include "editor/document/DrawDoc.h"
#include "editor/drawobj/DrawContext.h"
#include "editor/drawobj/EditHost.h"
#include "editor/drawobj/StoredValues.h"
#include "editor/text/DrawEdit.h"
#include "editor/text/TextStyle.h"
#include "imaging/text/CharMetrics.h"

#include <QScopedValueRollback>

namespace {

constexpr int Inset = 7;     // between the margins and the text
constexpr int Allowance = 3; // lines may be that much longer than their room
constexpr int LeastSide = 10;
constexpr int Endless = 1'000'000;

} // namespace

// How much the box may still grow along its lines: to the edge of the page.
int CDrawEdit::GetRoomOnPage() const
{
    const CDrawDoc *page = GetDocument();
    if (!page)
        return Endless;
    const Rect r = GetPositionRef().normalized();
    const bool vertical = m_direction != TextDirection::Horizontal;
    const int start = vertical ? r.top : r.left, end = vertical ? r.bottom : r.right;
    const int edge = vertical ? page->GetExtent().height() : page->GetExtent().width();
    // A box from 300 to 800 on a page 2100 wide has 1300 behind it and 300 before it. One that
    // starts beyond the edge is not limited.
    const int behind = start < edge ? std::max(0, edge - end) : Endless, before = std::max(0, start);
    if (vertical || m_hAlign == HAlign::Left)
        return behind;
    // A centred text grows to both sides, so the nearer edge counts twice: 2 * 300 = 600 in that
    // example.
    return m_hAlign == HAlign::Right ? before : 2 * std::min(before, behind);
}

bool CDrawEdit::HugsText() const
{
    if (!m_wrap || m_fitMode == TextFit::TextShrinks)
        return false;
    // Holds as long as the box still has the size that TextChanged last gave it.
    if (m_typing) // a line that just reaches the end of a given width must wrap there
        return m_typedSize == GetPositionRef().size();
    if (m_isDateFrame || IsUnsized())
        return true;
    const QSize needed = m_vectText.Layout(GetTextFrame()).bounds.size() + RoomAroundText();
    const QSize spare = GetTextBox().normalized().size() - needed;
    // Up to 3 units to spare along the lines still count as hugging; with 4 the length was given
    // on purpose.
    return !m_vectText.IsEmpty() && !HasWrappedLines() &&
           (m_direction == TextDirection::Horizontal ? spare.width() : spare.height()) <= Allowance;
}

bool CDrawEdit::HasWrappedLines() const
{
    // The layout has more lines than the text itself as soon as one of them wraps. A shrinking
    // text counts as wrapped without being measured.
    return m_fitMode == TextFit::TextShrinks ||
           m_vectText.Layout(GetTextFrame()).lines.size() != m_vectText.Lines().size();
}

TextBoxFormat CDrawEdit::GetBoxFormat() const
{
    TextBoxFormat format;
    format.margins = m_margins;
    format.inset = GetPadding(Inset);
    // A box from an old board may use the room of both insets as well: with a padding of 1 that is
    // 3 + 2 * 7 = 17.
    if (m_direction == TextDirection::Horizontal)
        format.allowance = m_resized ? Allowance : Allowance + 2 * GetPadding(Inset);
    format.emptyHeight = heightOfPoints(m_textStyle.pointSize);
    format.hAlign = m_hAlign;
    format.vAlign = m_vAlign;
    format.direction = m_direction;
    format.uprightHalfWidth = IsHalfWidthUpright();
    format.wrap = m_wrap;
    return format;
}

TextFrame CDrawEdit::GetTextFrame() const
{
    return frameInBox(m_vectText, GetTextBox(), GetBoxFormat());
}

QSize CDrawEdit::RoomAroundText() const
{
    // Margins are in mm, the box in tenths. The usual 2.5 on both sides give 25 + 25 + 14 = 64.
    // Each margin is cut to whole units by itself.
    const auto units = [this](double a, double b) { return int(a * 10) + int(b * 10) + 2 * GetPadding(Inset); };
    return {units(m_margins.left(), m_margins.right()), units(m_margins.top(), m_margins.bottom())};
}

QSize CDrawEdit::CalcFitSize() const
{
    const QSize size = GetTextBox().normalized().size(), room = RoomAroundText();
    const int height = heightOfPoints(m_textStyle.pointSize);
    // An empty box never shrinks here, but holds at least one line.
    if (m_vectText.IsEmpty())
        return size.expandedTo(QSize(height, height) + room);
    const TextLayout &layout = m_vectText.Layout(GetTextFrame());
    const QSize needed = layout.bounds.size() + room;
    // Lines that do not wrap make the box longer. One character always has room.
    const int least = layout.lines.front().thickness;
    const auto along = [&](int now, int natural, int around) {
        return std::max(now, m_wrap ? least + around : natural);
    };
    if (m_direction == TextDirection::Horizontal)
        return {along(size.width(), needed.width(), room.width()), needed.height()};
    return {needed.width(), along(size.height(), needed.height(), room.height())};
}

// The side where the text goes on moves, the one where it begins stays on the page, also when the box is turned.
void CDrawEdit::SetFittedSize(QSize size)
{
    if (size == GetPositionRef().normalized().size())
        return;
    const bool leftMoves = m_direction == TextDirection::VerticalRightToLeft && m_hAlign != HAlign::Left;
    const bool isAligned = m_direction == TextDirection::Horizontal && !m_dragHandle;
    const bool dragsTop = m_dragHandle >= Handle::TopLeft && m_dragHandle <= Handle::TopRight;
    const bool topMoves = m_direction == TextDirection::Horizontal &&
                          (m_dragHandle ? dragsTop : m_vAlign == VAlign::Bottom);
    // -1 moves the right or lower side, 1 the left or upper one, 0 both. Sides noted by MoveTo go
    // first; else the alignment codes 0, 1 and 2 become -1, 0 and 1.
    FitSize(size, {m_movedSides.x() ? m_movedSides.x()
                   : isAligned      ? int(m_hAlign) - 1
                   : leftMoves      ? 1
                                    : -1,
                   m_movedSides.y() ? m_movedSides.y()
                   : topMoves       ? 1
                                    : -1});
}

void CDrawEdit::FitFont()
{
    const TextFrame room{innerRect(GetTextBox(), GetBoxFormat()), m_direction, true, IsHalfWidthUpright()};
    const int delta = sizeDeltaToFit(m_vectText, room, qRound(m_fontShrink));
    // If the text does not take the change, style and record stay as they are, so that the three
    // keep in step.
    if (!delta || !m_vectText.ChangeAllSizes(delta))
        return;
    m_textStyle.pointSize += delta;
    m_textStyle.font.SetPointSize(m_textStyle.pointSize);
    // Going from 12 to 10 points is a delta of -2 and records 2; growing back by 2 brings the
    // record to 0.
    m_fontShrink -= delta;
}

void CDrawEdit::Layout()
{
    if (m_fitMode == TextFit::TextShrinks)
        FitFont();
    if (m_fitMode == TextFit::BoxFollowsText && !m_vectText.IsEmpty())
        FitToText(false);
    // Comes last, since the session needs the frame that the fitted font and box result in.
    if (m_typing)
        m_typing->Place(GetTextFrame(), GetTransform());
}

void CDrawEdit::FitToText(bool onlyGrow)
{
    // When it may only grow, the present size is the lower limit; otherwise the box also gets
    // smaller across its lines.
    SetFittedSize(CalcFitSize().expandedTo(onlyGrow ? GetPositionRef().normalized().size() : QSize()));
}

// The box becomes as long as its lines, as far as there is room.
void CDrawEdit::HugText(int room)
{
    Invalidate();
    if (m_vectText.IsEmpty())
        return SetFittedSize(EmptySize());
    QSize size = GetPositionRef().normalized().size();
    const QSize natural = m_vectText.GetTextBounds(m_direction, IsHalfWidthUpright()) + RoomAroundText();
    const auto follow = [&](int &length, int needed) {
        // With a length of 300 and room for 100, a need of 450 gives 400 and a need of 150 gives
        // 150. A date frame would stay at 300 in the second case.
        length = std::min(std::max(needed, m_isDateFrame ? length : 0), length + room);
    };
    if (m_direction == TextDirection::Horizontal)
        follow(size.rwidth(), natural.width());
    else
        follow(size.rheight(), natural.height());
    SetFittedSize(size);
}

void CDrawEdit::GrowToText()
{
    // Here the letters give way, not the box.
    if (m_fitMode == TextFit::TextShrinks)
        return;
    Invalidate();
    FitToText(true);
}

void CDrawEdit::TextChanged(bool hugged)
{
    if (hugged)
        HugText(GetRoomOnPage());
    GrowToText();
    Layout();
    // Remembered so that HugsText still says yes at the next typed character.
    if (hugged)
        m_typedSize = GetPositionRef().size();
}

// ---- Drawing

void CDrawEdit::Draw(DrawContext &context) const
{
    if (!IsShown())
        return;
    CDrawLayout::Draw(context);
    DrawText(context);
}

void CDrawEdit::DrawText(DrawContext &context) const
{
    if (m_vectText.IsEmpty())
        return;
    const PainterState state(context.painter);
    context.painter.setTransform(GetTransform(), true);
    const TextFrame frame = GetTextFrame();
    // A receiver that takes the text over leaves nothing to paint here.
    if (context.content && context.content->TakeText(context.painter, m_vectText, frame))
        return;
    const TextLayout &layout = m_vectText.Layout(frame);
    const Rect box = GetTextBox().normalized();
    // Only a box with a fixed size cuts its text off. The clip leaves room for the overhang at the
    // end of the lines: to the right, or below when the text is vertical.
    if (m_fitMode == TextFit::None && !box.contains(layout.bounds)) {
        const int hanging = layout.maxOverhang;
        const bool vertical = frame.isVertical();
        context.painter.setClipRect(box.adjusted(0, 0, vertical ? 0 : hanging, vertical ? hanging : 0).toRectF(),
                                    Qt::IntersectClip);
    }
    // Drawn before the letters so that it lies beneath them, and only on screen.
    if (m_typing && context.OnScreen())
        m_typing->DrawSelection(context.painter);
    m_vectText.Draw(context.painter, frame);
}

// ---- Place

void CDrawEdit::MoveTo(const Rect &position, EditHost *view)
{
    const Rect r = position.normalized();
    // A size below 10 units either way is refused as a whole, and the box does not move either.
    if (r.width() < LeastSide || r.height() < LeastSide)
        return;
    const Rect before = GetPositionRef().normalized();
    if (r.width() != before.width())
        m_resized = true;
    CDrawLayout::MoveTo(position, view);
    if (r.size() != before.size()) { // a narrower one has more lines, and grows back where it was made smaller
        // The side that kept its place stays put while the box grows: if only the left one was
        // dragged, x is 1 and the left one moves on. With both moved it is 0 and the usual rule
        // decides.
        const QScopedValueRollback moved(m_movedSides, {r.left == before.left     ? -1
                                                        : r.right == before.right ? 1
                                                                                  : 0,
                                                        r.top == before.top         ? -1
                                                        : r.bottom == before.bottom ? 1
                                                                                    : 0});
        GrowToText();
    }
    Layout();
}

void CDrawEdit::ScaleLook(double factor)
{
    CDrawLayout::ScaleLook(factor);
    m_margins *= factor;
    m_padding *= factor;
    m_fontShrink *= factor;
    ApplyAttributes(m_textStyle, {.size = std::max(1, qRound(m_textStyle.pointSize * factor))});
    m_vectText.ScaleAllSizes(factor);
    // Sizes were rounded separately in style and text; where there is text, its first character
    // settles the style.
    TakeStyleFromText();
}

// Letters have whole heights: what stood in one line still does when they get a little wider than their box.
void CDrawEdit::TakeShare(const QRectF &share, double letters, EditHost *view)
{
    Invalidate(view);
    // Both must be known before the scaling, which changes place and sizes.
    const bool hugged = HugsText(), wrapped = HasWrappedLines();
    SetExactPlace(share);
    ScaleLook(letters);
    // A text that wraps only since the scaling gets a longer box, whatever room the page has.
    if (hugged || (!wrapped && HasWrappedLines()))
        HugText(Endless);
    TextChanged(false);
    Invalidate(view);
}

void CDrawEdit::ScaleBy(double factor)
{
    CDrawLayout::ScaleBy(factor);
    TextChanged(false);
}

bool CDrawEdit::Flip(Mirror mirror, EditHost *view)
{
    // Texts stay readable: only a turned box shows that it was mirrored.
    const double angle = GetAngle();
    const int within = int(angle) % 180;
    // Mirrors the slope of the box: 30 degrees become 150 when flipped vertically, 120 become 240
    // when flipped horizontally.
    double turned = mirror == Mirror::Vertical ? angle + (90 - within) * 2
                    : within < 90              ? angle - 2 * within
                                               : angle + (180 - within) * 2;
    if (turned < 0 || turned > 359)
        turned -= int(turned) / 360 * 360;
    if (turned == angle)
        return false;
    Invalidate(view);
    SetAngle(turned);
    Invalidate(view);
    return true;
}

void CDrawEdit::TrackHandle(int handle, QPoint to, EditHost *view)
{
    // Set before the base class resizes the box, so that fitting moves the side being dragged.
    m_dragHandle = handle;
    CDrawLayout::TrackHandle(handle, to, view);
}

void CDrawEdit::TrackFinished(int handle)
{
    CDrawLayout::TrackFinished(handle);
    Layout();
    // Cleared only after the last Layout, which still has to fit towards the dragged side.
    m_dragHandle = 0;
}

bool CDrawEdit::Intersects(const Rect &area) const
{
    QPainterPath box, other;
    // Tests the outline as it is turned, so an area that touches only its bounding rectangle does
    // not count.
    box.addPolygon(GetTransform().map(QPolygonF(GetPositionRef().normalized().toRectF())));
    other.addRect(area.normalized().toRectF());
    return box.intersects(other);
}

bool CDrawEdit::HitTestText(QPoint at) const
{
    Rect text = m_vectText.IsEmpty() ? Rect() : m_vectText.Layout(GetTextFrame()).bounds;
    if (text.isEmpty())
        text = GetPositionRef().normalized();
    // Taller areas lose 6 units above and below: of 40 units 28 take the hit.
    if (text.height() > 25)
        text = text.adjusted(0, 6, 0, -6);
    // The point is turned back into the upright box, where the text was laid out.
    return text.toRectF().contains(GetTransform().inverted().map(QPointF(at)));
}
