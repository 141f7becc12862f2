/*
 * Paints the viewport: desk, page shadow, page, and on top the marks that help while editing. For
 * a drag, BeginDrag sorts the page's objects from bottom to top into layers, each a picture of
 * what rests and a list of what moves above it; paintEvent puts them together again, so that what
 * is in a picture need not be drawn for every move. The layers in m_drag fit only the transform
 * they were made with, and after a scroll or zoom the page is drawn directly. FollowInDrag and
 * ForgetInDrag change a drag under way; EndDrag drops it and asks for the repaint.
 */
#include "common/Look.h"
#include "common/SessionPrinter.h"
#include "editor/document/MultiDoc.h"
#include "editor/document/PageRenderer.h"
#include "editor/document/ProfileInfo.h"
#include "editor/view/DisplaySwitches.h"
#include "editor/view/DragLayers.h"

#include <QPaintEvent>
#include <QPainter>

// Painting the page, and keeping what rests as pictures while something follows the pointer.

namespace {

constexpr size_t mostPictures = 4; // above so many, everything is painted anew

bool isOfPlan(const CDrawObj &object)
{
    return object.GetKind() == ObjectKind::Wall || object.GetKind() == ObjectKind::Fitting;
}

// The chosen objects with all that goes along: members, the groups around them, captions, connectors. Walls look
// different where another part of the plan comes or goes.
QSet<const CDrawObj *> movingWith(const CDrawDoc &page, const CDrawObjList &chosen)
{
    QSet<const CDrawObj *> moving(chosen.begin(), chosen.end());
    bool joined = false, builds = false;
    for (const CDrawObj *object : chosen) {
        if (const CDrawObj *group = object->GetTopGroup())
            moving.insert(group);
        // One chosen object with points to connect is enough to count every connectable object of
        // the page as moving; which of them really hang on it is not asked.
        joined |= !object->GetConnectInfo().points.isEmpty();
        builds |= isOfPlan(*object);
    }
    for (const CDrawObj *object : page.GetObjects()) {
        const bool member = object->IsGroupMember() && moving.contains(object->GetTopGroup());
        const bool caption = object->HasOwner() && moving.contains(object->GetRelatedObject());
        if (member || caption || (joined && object->IsConnectable()))
            moving.insert(object);
        builds |= member && isOfPlan(*object);
    }
    // A pass of its own, because a wall inside a moving group may set builds only at the end of
    // the loop above, when other walls have already been passed by.
    for (const CDrawObj *object : page.GetObjects())
        if (builds && isOfPlan(*object))
            moving.insert(object);
    return moving;
}

// How far all have gone; nothing when some went another way or changed their size, as a line to what rests does.
std::optional<QPoint> commonWay(const QList<Rect> &before, const QList<Rect> &now)
{
    // The sizes must agree before std::equal below, which reads as many entries of now as before
    // has. A layer that has no places yet ends here too, so PaintMoving paints its first picture.
    if (before.isEmpty() || before.size() != now.size())
        return {};
    const QPoint way = now.first().topLeft() - before.first().topLeft();
    const auto near = [](int a, int b) { return std::abs(a - b) <= 1; }; // turned ones are rounded
    // The first object sets the way and the others must follow it within one unit. If the first
    // goes from left 0 to 5, one at left 20 may arrive at 24, 25 or 26; at 27 there is no common
    // way. Right and bottom are compared as well, so a changed size is noticed.
    const bool together = std::equal(before.begin(), before.end(), now.begin(), [&](const Rect &a, const Rect &b) {
        return near(a.left + way.x(), b.left) && near(a.top + way.y(), b.top) && near(a.right + way.x(), b.right) &&
               near(a.bottom + way.y(), b.bottom);
    });
    return together ? std::optional(way) : std::nullopt;
}

} // namespace

void CDrawView::BeginDrag(const CDrawObjList &chosen, bool onlyMoves)
{
    if (!m_page)
        return;
    auto drag = std::make_unique<DragLayers>();
    drag->chosen = chosen;
    drag->onlyMoves = onlyMoves;
    drag->transform = m_transform;
    drag->framesOnly = m_board.DefaultAttributes().draftDrawing;
    // With frames only, or with nothing chosen, moving stays empty and the whole page ends up in a
    // single picture.
    if (!chosen.isEmpty() && !drag->framesOnly)
        drag->moving = movingWith(*m_page, chosen);
    CDrawObjList resting;
    // Turns what has been collected in resting into the picture of a new layer and empties the
    // list. The lowest picture is opaque and carries desk, background and master; higher ones are
    // transparent, or they would cover the moving objects painted before them.
    const auto keep = [&] {
        // Sized in device pixels: a viewport of 800 by 600 at a ratio of 2 gives 1600 by 1200. The
        // ratio set on the picture lets it be drawn in viewport coordinates all the same.
        QPixmap picture(viewport()->size() * devicePixelRatioF());
        picture.setDevicePixelRatio(devicePixelRatioF());
        const bool lowest = drag->layers.empty();
        picture.fill(lowest ? lookColours().desk : QColor(Qt::transparent));
        QPainter painter(&picture);
        PageOptions options;
        options.objects = &resting;
        options.background = options.master = lowest;
        PaintPage(painter, viewport()->rect(), options);
        drag->layers.push_back({picture, {}, {}, {}});
        resting.clear();
    };
    for (CDrawObj *object : m_page->GetObjects()) {
        // The list runs from bottom to top. Resting, moving, resting, moving gives two layers of
        // one picture and one moving object each. Once four layers exist, resting objects are no
        // longer collected but join the last layer's list and are drawn at each paint, which keeps
        // the stacking order.
        if (!drag->moving.contains(object) && drag->layers.size() < mostPictures) {
            resting.append(object);
            continue;
        }
        if (drag->layers.empty() || !resting.isEmpty())
            keep();
        drag->layers.back().moving.append(object);
    }
    // What rests above the last moving object still needs a picture, and a page without objects
    // needs one for its background.
    if (drag->layers.empty() || !resting.isEmpty())
        keep();
    m_drag = std::move(drag);
}

void CDrawView::EndDrag()
{
    // Taken out of m_drag first, so that the paint asked for below finds no drag and draws the
    // page itself.
    const std::unique_ptr<DragLayers> drag = std::move(m_drag);
    if (!drag)
        return;
    const bool hasLines = std::ranges::any_of(drag->moving, &CDrawObj::IsImageGuideBox); // which others show to cross
    // Here the places of the chosen objects are not enough. With frames only, the picture has
    // shown them at their old place all the time, and for a crowd PaintOverlay has left out the
    // selection frames.
    if (drag->chosen.isEmpty() || drag->framesOnly || drag->late || drag->IsCrowd() || hasLines)
        return viewport()->update();
    for (const CDrawObj *object : drag->chosen) // all else is on the screen as it is
        InvalObj(object);
}

void CDrawView::RenewDrag()
{
    // The list is copied because BeginDrag replaces m_drag, and with it the list that the
    // reference would point to.
    if (m_drag)
        BeginDrag(CDrawObjList(m_drag->chosen), m_drag->onlyMoves);
}

// Some objects move with others without belonging to them, as those that lie on a plan.
void CDrawView::FollowInDrag(CDrawObj *object)
{
    if (!m_drag || m_drag->framesOnly || m_drag->moving.contains(object) || !m_page->GetObjects().contains(object))
        return;
    m_drag->chosen.append(object);
    m_drag->moving.insert(object);
    // The pictures still show the object as resting. They are made anew by the next paintEvent,
    // once for however many objects have joined until then.
    m_drag->late = true;
}

void CDrawView::ForgetInDrag(CDrawObj *object)
{
    if (!m_drag)
        return;
    m_drag->chosen.removeAll(object);
    m_drag->moving.remove(object);
    // A crowd's layer now has fewer objects than places, so commonWay gives nothing and
    // PaintMoving paints the carried picture again without this object.
    for (DragLayers::Layer &layer : m_drag->layers)
        layer.moving.removeAll(object);
}

void CDrawView::PaintMoving(QPainter &painter, const QRect &area, size_t index)
{
    DragLayers::Layer &layer = m_drag->layers[index];
    PageOptions options;
    options.background = options.master = false;
    options.objects = &layer.moving;
    // Few objects, or ones that change their shape, are drawn directly. A crowd that only moves is
    // painted once into a picture, which is then shifted.
    if (!m_drag->onlyMoves || !m_drag->IsCrowd())
        return PaintPage(painter, area, options);

    QList<Rect> now;
    now.reserve(layer.moving.size());
    for (const CDrawObj *object : layer.moving)
        now += object->GetBoundRect(this).normalized();
    const QRect seen = viewport()->rect();
    // Half a window more on each side leaves room for shifting. For a window 1000 wide the picture
    // spans -500 to 1500, so a shift of 500 pixels still covers the window and one of 501 makes a
    // new picture.
    const QRect pictured = seen.adjusted(-seen.width() / 2, -seen.height() / 2, seen.width() / 2, seen.height() / 2);
    const std::optional<QPoint> way = commonWay(layer.places, now);
    QPoint by = way ? (QPointF(*way) * m_transform.scale).toPoint() : QPoint();
    if (!way || !pictured.translated(by).contains(seen)) {
        layer.carried = QPixmap(pictured.size() * devicePixelRatioF());
        layer.carried.setDevicePixelRatio(devicePixelRatioF());
        layer.carried.fill(Qt::transparent);
        QPainter once(&layer.carried);
        once.translate(-pictured.topLeft());
        PaintPage(once, pictured, options);
        // Set together with the picture, so the way is counted from where the objects were painted
        // and rounding does not add up from move to move.
        layer.places = now;
        by = {};
    }
    painter.drawPixmap(pictured.topLeft() + by, layer.carried);
}

void CDrawView::PaintPage(QPainter &painter, const QRect &area, PageOptions options) const
{
    const QRectF page = m_transform.toClient(Rect({}, m_page->GetExtent()));
    // A soft shadow: the only one there is, so that the page lies on the desk.
    for (int i = 1; options.background && i <= 4; ++i)
        painter.fillRect(page.adjusted(i, i, i, i), QColor(0, 0, 0, 18));
    const DisplaySwitches &display = DisplaySwitches::Get();
    options.purpose = display.cleanCopy ? DrawContext::Purpose::Export : DrawContext::Purpose::Screen;
    options.fullQuality = !m_draft && !display.fast;
    options.oleObjects = display.oleObjects;
    options.clip = Rect::around(m_transform.toDoc(QRectF(area.adjusted(-2, -2, 2, 2))));
    painter.save();
    // Combined with the transform the painter already has: PaintMoving shifts its painter to the
    // corner of the larger picture, and that shift would be lost if this one took its place.
    painter.setTransform(m_transform.matrix(), true);
    paintPage(painter, *m_page, options);
    painter.restore();
}

void CDrawView::paintEvent(QPaintEvent *event)
{
    QPainter painter(viewport());
    const QRect area = event->rect();
    painter.setClipRegion(event->region());
    if (!m_page) {
        painter.fillRect(area, lookColours().desk);
        return;
    }
    // Must come before the layers are drawn, as an object that joined late is still in a resting
    // picture and would be seen twice.
    if (m_drag && m_drag->late)
        RenewDrag();
    // The pictures hold viewport pixels for one origin and scale. While the view is scrolled
    // elsewhere they would show the page displaced; back at the old place they fit again.
    const bool dragging = m_drag && m_drag->transform.origin == m_transform.origin &&
                          m_drag->transform.scale == m_transform.scale;
    if (dragging) {
        for (size_t i = 0; i < m_drag->layers.size(); ++i) {
            painter.drawPixmap(0, 0, m_drag->layers[i].picture);
            if (!m_drag->layers[i].moving.isEmpty())
                PaintMoving(painter, area, i);
        }
    } else {
        painter.fillRect(area, lookColours().desk);
        PaintPage(painter, area, {});
    }
    PaintOverlay(painter, area);
    if (GetEditedObject() && !m_caretTimer.isActive())
        ShowCaret();
}

// What only helps while editing: guide lines, the object being drawn, selection frames with handles, the tool's marks.
void CDrawView::PaintOverlay(QPainter &painter, const QRect &area) const
{
    if (!DisplaySwitches::Get().cleanCopy)
        m_guides.Draw(painter);
    if (DisplaySwitches::Get().printableArea) {
        painter.setPen(QPen(lookColours().softText, 1, Qt::DashLine));
        painter.setBrush(Qt::NoBrush);
        // Mapped to pixels before drawing, so the dashed line stays one pixel wide at every zoom.
        // The page exists here, since paintEvent returns early without one.
        painter.drawRect(m_transform.matrix().mapRect(
            QRectF(SessionPrinter::PrintableArea(m_page->GetExtent(), m_page->GetBackInfo().printerName).toRectF())));
    }
    if (m_construction) {
        painter.save();
        painter.setRenderHint(QPainter::Antialiasing);
        painter.setTransform(m_transform.matrix(), true);
        m_construction->Layout();
        DrawContext context(painter);
        m_construction->Draw(context);
        painter.restore();
    }
    painter.save();
    painter.setTransform(m_transform.matrix(), true);
    const Rect seen = Rect::around(m_transform.toDoc(QRectF(area)));
    // A crowd in the middle of a drag gets no frames; for others, objects whose bounds lie outside
    // the painted area are passed over.
    for (const CDrawObj *object : m_drag && m_drag->IsCrowd() ? CDrawObjList() : m_selection)
        if (object->GetBoundRect(this).normalized().grown(1).intersects(seen))
            object->DrawSelectionFrame(painter, *this);
    if (const CDrawObj *edited = GetEditedObject(); edited && m_caretShown)
        edited->DrawCaret(painter);
    painter.restore();
    if (m_dropTarget) {
        painter.setPen(QPen(lookColours().accent, 2));
        painter.drawRect(m_transform.matrix().mapRect(QRectF(m_dropTarget->GetDisplayRect().normalized().toRectF())));
    }
    if (!m_tools.IsBusyElsewhere(*this))
        m_tools.Current().Paint(painter, *this);
}
