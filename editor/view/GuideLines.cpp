/*
 * Keeps the selection of guide lines and turns mouse positions into changes of the page's
 * settings. The selection is a list of indexes into the page's guides, so whatever removes lines
 * has to renew it as well. A drag starts with BeginDrag or BeginFromRuler, goes on through Drag
 * and ends with EndDrag, which commits the one transaction that covers the whole movement. Changes
 * work on a copy of the list and reach the page through Store, which also repaints the view.
 */
#include "editor/view/GuideLines.h"

#include "editor/document/MultiDoc.h"
#include "editor/view/DrawView.h"

#include <algorithm>

namespace {

constexpr int reach = 20;        // board units
constexpr double leastReach = 4; // pixels, on pages that are seen small
const QColor freeColour(255, 0, 0), lockedColour(0, 0, 255), selectedColour(0, 0, 0);

int &across(GuideLine &line)
{
    return line.vertical ? line.position.rx() : line.position.ry();
}

} // namespace

const QList<GuideLine> &CGuideLineMng::Lines() const
{
    return m_view.GetDocument()->Settings().guides;
}

void CGuideLineMng::Store(const QList<GuideLine> &lines)
{
    m_view.GetDocument()->ChangeSettings([&](PageSettings &settings) { settings.guides = lines; });
    m_view.viewport()->update();
}

int CGuideLineMng::HitTest(QPoint at) const
{
    if (!m_view.GetDocument()->Settings().guidesShown)
        return -1;
    const QList<GuideLine> &lines = Lines();
    // The larger of the two reaches counts: at 2 units per pixel, 4 pixels make 8 units and 20
    // wins; at 10 units per pixel it is 40. Where lines lie close together, the first in the list
    // is hit.
    const int reach = std::max(::reach, int(leastReach * m_view.UnitsPerPixel()));
    for (int i = 0; i < lines.size(); ++i) {
        const int distance = lines[i].vertical ? at.x() - lines[i].position.x() : at.y() - lines[i].position.y();
        if (distance >= -reach && distance < reach)
            return i;
    }
    return -1;
}

bool CGuideLineMng::SelectAt(QPoint at, bool extend)
{
    const int hit = HitTest(at);
    if (hit < 0)
        return false;
    if (!extend) {
        // A line that is already selected leaves the selection as it is, so that several selected
        // lines can be dragged by one of them.
        if (!m_selected.contains(hit))
            m_selected = {hit};
    } else {
        // Locked and free lines are not mixed when extending; a line of the other sort is refused
        // and the selection stays unchanged.
        for (const int i : m_selected)
            if (Lines()[i].locked != Lines()[hit].locked)
                return false;
        if (!m_selected.contains(hit))
            m_selected += hit;
    }
    m_view.viewport()->update();
    emit m_view.selectionChanged();
    return true;
}

void CGuideLineMng::DeselectAll()
{
    if (m_selected.isEmpty())
        return;
    m_selected.clear();
    m_view.viewport()->update();
    emit m_view.selectionChanged();
}

bool CGuideLineMng::BeginFromRuler(bool vertical, QPoint at)
{
    if (!m_view.GetDocument() || !m_view.GetDocument()->Settings().guidesShown)
        return false;
    m_view.EndTyping(); // a placement goes on beside the new line
    m_view.Points().End();
    m_view.ClearSelection();
    // The transaction opens before the line is stored, so adding the line and dragging it are
    // committed together in EndDrag.
    m_change.emplace(m_view);
    Store(Lines() + QList{GuideLine{.vertical = vertical, .position = at}});
    m_selected = {int(Lines().size()) - 1};
    m_last = at;
    // With m_changed already true, Drag does not open a second transaction over the one begun
    // here.
    m_dragging = m_changed = m_new = true;
    return true;
}

bool CGuideLineMng::BeginDrag(QPoint at, bool extend)
{
    m_changed = m_new = false;
    m_dragging = SelectAt(at, extend);
    m_last = at;
    if (m_dragging)
        m_view.ClearSelection();
    return m_dragging;
}

void CGuideLineMng::Drag(QPoint at)
{
    QList<GuideLine> lines = Lines();
    bool moved = false;
    for (const int i : m_selected) {
        // Only movement across the line counts: a vertical line takes the x difference and ignores
        // y. The step is measured from the previous call, so m_last has to advance even when
        // nothing moved.
        const int by = lines[i].vertical ? at.x() - m_last.x() : at.y() - m_last.y();
        if (!lines[i].locked && by) {
            across(lines[i]) += by;
            moved = true;
        }
    }
    m_last = at;
    if (!moved)
        return;
    // The transaction starts with the first real movement, so a mere click on a line leaves none
    // to commit. It has to exist before Store changes the settings.
    if (!std::exchange(m_changed, true))
        m_change.emplace(m_view);
    Store(lines);
}

void CGuideLineMng::EndDrag(bool outside)
{
    // Without a change the lines stay, even if the button is released outside.
    if (std::exchange(m_dragging, false) && outside && m_changed) {
        QList<GuideLine> lines = Lines();
        std::ranges::sort(m_selected, std::greater());
        for (const int i : std::exchange(m_selected, {}))
            if (!lines[i].locked)
                lines.removeAt(i);
        Store(lines); // a new one never came to the page
    }
    if (m_change)
        m_change->commit();
    m_change.reset();
    emit m_view.selectionChanged();
}

void CGuideLineMng::DeleteSelected()
{
    QList<GuideLine> lines = Lines();
    std::ranges::sort(m_selected, std::greater());
    Transaction change(m_view);
    for (const int i : std::exchange(m_selected, {}))
        lines.removeAt(i);
    Store(lines);
    change.commit();
    emit m_view.selectionChanged();
}

void CGuideLineMng::SetLocked(bool locked, bool all)
{
    QList<GuideLine> lines = Lines();
    for (int i = 0; i < lines.size(); ++i)
        if (all || m_selected.contains(i))
            lines[i].locked = locked;
    Transaction change(m_view);
    Store(lines);
    change.commit();
}

bool CGuideLineMng::HasLocked(bool locked, bool all) const
{
    for (int i = 0; i < Lines().size(); ++i)
        if ((all || m_selected.contains(i)) && Lines()[i].locked == locked)
            return true;
    return false;
}

Qt::CursorShape CGuideLineMng::CursorAt(QPoint at) const
{
    const int hit = HitTest(at);
    if (hit < 0)
        return Qt::ArrowCursor;
    return Lines()[hit].locked ? Qt::ForbiddenCursor : Lines()[hit].vertical ? Qt::SizeHorCursor : Qt::SizeVerCursor;
}

void CGuideLineMng::Draw(QPainter &painter) const
{
    const CDrawDoc *page = m_view.GetDocument();
    if (!page->Settings().guidesShown)
        return;
    const QRectF paper(m_view.DocToClient({0, 0}),
                       m_view.DocToClient({double(page->GetExtent().width()), double(page->GetExtent().height())}));
    const auto draw = [&](const GuideLine &line, const QColor &colour) {
        const QPointF at = m_view.DocToClient(line.position);
        // The middle of the pixel, so that a line one pixel wide fills a single row or column:
        // 12.7 becomes 12.5.
        const double x = std::floor(at.x()) + 0.5, y = std::floor(at.y()) + 0.5;
        const QLineF stroke = line.vertical ? QLineF(x, paper.top(), x, paper.bottom())
                                            : QLineF(paper.left(), y, paper.right(), y);
        painter.setPen(QPen(Qt::white, 1)); // stays visible over pictures of any colour
        painter.drawLine(stroke);
        painter.setPen(QPen(colour, 1, Qt::DashLine));
        painter.drawLine(stroke);
    };
    // The master page's lines are drawn first, so the page's own lines lie on top of them. They
    // take the locked colour whatever their own state.
    if (const CDrawDoc *master = m_view.GetBoard().GetAppliedMasterPage(page))
        for (const GuideLine &line : master->Settings().guides)
            draw(line, lockedColour);
    for (int i = 0; i < Lines().size(); ++i)
        draw(Lines()[i], m_selected.contains(i) ? selectedColour : Lines()[i].locked ? lockedColour : freeColour);
}
