/*
 * Aligns, distributes and resizes the selected objects through one common view of them as items.
 * The constructor chooses a method object for each selected object, which knows how to measure,
 * move and resize its items, and records where each item lies at that moment. The commands compute
 * their targets from these recorded places and pass the changes to the method objects. An
 * Arrangement is therefore good for one command: after it the recorded places are out of date.
 */
#include "editor/view/Arrangement.h"

#include "editor/frames/ImageGroup.h"
#include "editor/image/DrawImage.h"
#include "editor/view/DrawView.h"
#include "editor/view/InsertObjects.h"
#include "platform/Each.h"

#include <numeric>

namespace {

using Edge = Arrangement::Edge;

bool isHorizontal(Edge edge)
{
    return edge == Edge::Left || edge == Edge::CentreX || edge == Edge::Right;
}

// Both edges of a pair are read from the same rectangle, so it should be normalized; otherwise
// left and right may be exchanged.
int coordinate(const Rect &rect, Edge edge)
{
    switch (edge) {
    case Edge::Left:
        return rect.left;
    case Edge::CentreX:
        return rect.center().x();
    case Edge::Right:
        return rect.right;
    case Edge::Top:
        return rect.top;
    case Edge::CentreY:
        return rect.center().y();
    case Edge::Bottom:
        return rect.bottom;
    }
    return 0;
}

// True if all places lie on the paper and no two overlap. Each is compared only with those before
// it, which meets every pair once.
bool lieApart(const QList<Rect> &places, const Rect &paper)
{
    for (qsizetype i = 0; i < places.size(); ++i) {
        const auto covers = [&](const Rect &other) { return other.intersects(places[i]); };
        if (!paper.contains(places[i]) || std::any_of(places.begin(), places.begin() + i, covers))
            return false;
    }
    return true;
}

} // namespace

QPoint CArrangementMethod::GetItemPoint(int index) const
{
    const auto *picture = dynamic_cast<const CDrawImage *>(&m_object);
    return picture && picture->IsScaleImage() ? picture->GetAnchorPoint() : GetItemRect(index).normalized().center();
}

bool CArrangementMethod::CropTo(QSize shape)
{
    auto *picture = dynamic_cast<CDrawImage *>(&m_object);
    return picture && picture->CropToShape(shape);
}

bool CArrangementMethod::IsPhotograph() const
{
    const auto *picture = dynamic_cast<const CDrawImage *>(&m_object);
    return picture && !picture->IsImageGuideBox() && !picture->IsMetafile() && !picture->ServesAsPlan() &&
           !picture->IsRotated();
}

// The margin of the group is multiplied by ten to get board units, so 2.5 becomes 25.
CArrangementMethodIG::CArrangementMethodIG(CImageGroup &group)
    : CArrangementMethod(group), m_margin(qRound(group.GetMargin() * 10))
{}

Rect CArrangementMethodIG::GetItemRect(int index) const
{
    return CArrangementMethod::GetItemRect(index).grown(-m_margin);
}

Rect CArrangementMethodIG::GetSeenRect(int index) const
{
    return CArrangementMethod::GetSeenRect(index).grown(-m_margin);
}

// The counterpart of GetItemRect: the size asked for is that without the margin, which is added
// again on all sides. With a margin of 25, a wanted 400 by 300 makes the group 450 by 350.
void CArrangementMethodIG::ResizeItem(int index, QSize size, EditHost *view)
{
    CArrangementMethod::ResizeItem(index, size.grownBy({m_margin, m_margin, m_margin, m_margin}), view);
}

CArrangementMethodMarks::CArrangementMethodMarks(CImageGuideBox &frame) : CArrangementMethod(frame), m_frame(frame)
{
    // Keeps the numbers of the marks that take part, so an item index must go through this list to
    // reach its mark. Marks without an object are left out, because measuring and resizing use
    // that object unchecked.
    for (int i = 0; i < frame.GetMarkCount(); ++i)
        if ((frame.GetMarkSelected(i) || frame.IsMarkOnlyFrame()) && frame.GetMarkObject(i))
            m_marks.append(i);
}

Rect CArrangementMethodMarks::GetItemRect(int index) const
{
    const int mark = m_marks.value(index);
    const CEquipInfo &look = m_frame.GetMarkObject(mark)->GetEquipInfo();
    // The position of a mark is its middle. The halves are whole numbers, so a width of 25 reaches
    // 12 units to either side.
    const QPoint at = m_frame.GetMarkPosition(mark), half(look.markWidth / 2, look.markHeight / 2);
    return Rect(at.x() - half.x(), at.y() - half.y(), at.x() + half.x(), at.y() + half.y());
}

// The last item leads unless a mark carries the leading flag. The value of GetMarkSelected is a
// set of bits, so it is masked and not compared.
int CArrangementMethodMarks::GetLeadingItem() const
{
    int leading = GetItemCount() - 1;
    for (int i = 0; i < GetItemCount(); ++i)
        if (m_frame.GetMarkSelected(m_marks[i]) & CImageGuideBox::LeadingMark)
            leading = i;
    return leading;
}

void CArrangementMethodMarks::MoveItem(int index, QPoint by, EditHost *)
{
    // MoveMark takes the new middle and not a distance, so the step is added to the present one.
    m_frame.MoveMark(m_marks.value(index), GetItemRect(index).center() + by);
    m_frame.SetDocModified();
}

void CArrangementMethodMarks::ResizeItem(int index, QSize size, EditHost *view)
{
    // Must be read before the new size is set. The mark grows around its middle, so the middle is
    // then shifted to keep the top left corner: from left 100 and width 40 to width 60, it goes
    // from 120 to 130.
    const Rect before = GetItemRect(index);
    CImageGuideBox &mark = *m_frame.GetMarkObject(m_marks.value(index));
    CEquipInfo look = mark.GetEquipInfo();
    look.markWidth = size.width();
    look.markHeight = size.height();
    mark.SetEquipInfo(look);
    MoveItem(index, Rect(before.topLeft(), size).center() - before.center(), view);
}

// The methods follow the order of the selection, so the last one belongs to the object that leads.
Arrangement::Arrangement(CDrawView &view) : m_view(view)
{
    for (CDrawObj *object : view.GetSelection()) {
        auto *frame = dynamic_cast<CImageGuideBox *>(object);
        if (frame && frame->HasMark() && (frame->GetMarkSelected(-1) || frame->IsMarkOnlyFrame()))
            m_methods.push_back(std::make_unique<CArrangementMethodMarks>(*frame));
        else if (auto *group = dynamic_cast<CImageGroup *>(object))
            m_methods.push_back(std::make_unique<CArrangementMethodIG>(*group));
        else
            m_methods.push_back(std::make_unique<CArrangementMethod>(*object));
        // Items point to their method, which stays in place when the list of pointers grows. The
        // rectangles are copies, and they still tell the old places after objects have been
        // resized.
        for (int i = 0; i < m_methods.back()->GetItemCount(); ++i)
            m_items.push_back({m_methods.back().get(), i, m_methods.back()->GetItemRect(i).normalized(),
                               m_methods.back()->GetSeenRect(i).normalized()});
    }
}

void Arrangement::Move(const Item &item, QPoint by)
{
    if (!by.isNull())
        item.method->MoveItem(item.index, by, &m_view);
}

void Arrangement::Move(const Item &item, Edge edge, int where)
{
    // Reckoned from the recorded place, so it is right only for an item that has not moved since
    // the Arrangement was built.
    const int by = where - coordinate(item.seen, edge);
    Move(item, isHorizontal(edge) ? QPoint(by, 0) : QPoint(0, by));
}

void Arrangement::Align(Edge edge)
{
    // Needs at least one selected object, which the rule of the command sees to. The target is
    // fixed before anything moves, and the leading item gets a distance of zero and stays.
    const CArrangementMethod &last = *m_methods.back();
    const int where = coordinate(last.GetSeenRect(last.GetLeadingItem()).normalized(), edge);
    for (const Item &item : m_items)
        Move(item, edge, where);
}

void Arrangement::AlignPoints(Qt::Orientation line)
{
    const QPoint where = m_methods.back()->GetItemPoint(0);
    for (const Item &item : m_items) {
        const QPoint by = where - item.method->GetItemPoint(item.index);
        // Points on a horizontal line share their height, so only the vertical part of the
        // distance is used, and the other way round.
        Move(item, line == Qt::Horizontal ? QPoint(0, by.y()) : QPoint(by.x(), 0));
    }
}

void Arrangement::Distribute(Edge edge)
{
    std::vector<Item> sorted = m_items;
    std::ranges::stable_sort(
        sorted, [edge](const Item &a, const Item &b) { return coordinate(a.seen, edge) < coordinate(b.seen, edge); });
    const double first = coordinate(sorted.front().seen, edge);
    // The step stays a fraction and is multiplied anew for each item, so rounding does not add up:
    // four items from 0 to 100 have their edges at 0, 33, 67 and 100. At least two items are
    // needed, or this divides by zero.
    const double step = (coordinate(sorted.back().seen, edge) - first) / double(sorted.size() - 1);
    for (size_t i = 1; i + 1 < sorted.size(); ++i)
        Move(sorted[i], edge, qRound(first + double(i) * step));
}

std::vector<std::vector<Arrangement::Item>> Arrangement::GetRows() const
{
    std::vector<Item> items = m_items;
    std::ranges::stable_sort(items, {}, [](const Item &item) { return item.seen.top; });
    std::vector<std::vector<Item>> rows;
    for (const Item &item : items) {
        // An item opens a new row if its top is not above the middle of the first item in the
        // current row. If that one reaches from 100 to 300, a top at 150 joins it and a top at 200
        // begins the next row.
        if (rows.empty() || item.seen.top >= rows.back().front().seen.center().y())
            rows.emplace_back();
        rows.back().push_back(item);
    }
    for (std::vector<Item> &row : rows)
        std::ranges::stable_sort(row, {}, [](const Item &item) { return item.seen.left; });
    return rows;
}

// Photographs that lay side by side do so with their new size, too, and get smaller where the page has no room.
void Arrangement::KeepSideBySide()
{
    // Called after the resizing: the recorded rectangles show the old layout, while the methods
    // already report the new sizes.
    const CDrawDoc &page = *m_view.GetDocument();
    const std::vector<std::vector<Item>> rows = GetRows();
    std::vector<Item> items;
    QList<Rect> before, now;
    // If every item has a row of its own, nothing lay side by side. Otherwise each gap within a
    // row must match the usual one to within a unit.
    bool areRows = rows.size() < m_items.size(); // as they came
    for (const std::vector<Item> &row : rows)
        for (size_t i = 0; i < row.size(); ++i) {
            areRows &= i == 0 || std::abs(row[i].seen.left - row[i - 1].seen.right - gapInRows) <= 1;
            items.push_back(row[i]);
            before += row[i].seen;
            now += row[i].method->GetSeenRect(row[i].index).normalized();
        }
    const Rect paper({}, page.GetExtent());
    // Photographs that overlapped or left the page before are not rearranged. Those that lay
    // freely are only if their new sizes collide or leave the page.
    if (!lieApart(before, paper) || (!areRows && lieApart(now, paper)))
        return;
    // Rounded up, so five photographs in two rows are laid out three to a row.
    const int inRow = int((items.size() + rows.size() - 1) / rows.size());
    const QPoint middle = std::accumulate(before.begin(), before.end(), Rect(), std::bit_or()).center();
    QList<Rect> places;
    // Tries ever smaller sizes, two percent less each time, until the page has room. If none is
    // found the list stays empty, and the photographs keep the size and place they have.
    for (double scale = 1; places.isEmpty() && scale > 0.02; scale *= 0.98)
        places = PlaceInRows(Each<QList<QSize>>(now, [&](const Rect &place) { return place.size() * scale; }), page,
                             middle, inRow);
    for (qsizetype i = 0; i < places.size(); ++i) {
        const Item &item = items[size_t(i)];
        // Resized first and measured again afterwards, because the distance to move depends on
        // where the item lies with its new size.
        item.method->ResizeItem(item.index, places[i].size(), &m_view);
        Move(item, places[i].topLeft() - item.method->GetSeenRect(item.index).normalized().topLeft());
    }
}

void Arrangement::MakeSameSize(Size size)
{
    const CArrangementMethod &last = *m_methods.back();
    // Copied before the loop, so that all items are measured against the same size even if the
    // leading one is changed too.
    const QSize wanted = last.GetItemRect(last.GetLeadingItem()).normalized().size();
    bool keptRatio = false, arePhotographs = true, isChanged = false;
    for (const Item &item : m_items) {
        const double width = item.rect.width(), height = item.rect.height();
        QSizeF to(size == Size::Height ? width : wanted.width(), size == Size::Width ? height : wanted.height());
        // Cropping alters the picture, so it is tried only when both width and height are wanted;
        // the order of the two conditions matters.
        const bool fits = size == Size::Both && item.method->CropTo(wanted);
        // What keeps its ratio and was not cropped follows the width, or the height if only that
        // is wanted. An item of 200 by 100 that should become 300 by 300 gets 300 by 150, and the
        // difference in height leads to the message at the end.
        if (!fits && item.method->KeepsRatio() && width > 0 && height > 0)
            to = QSizeF(width, height) * (size == Size::Height ? to.height() / height : to.width() / width);
        keptRatio |= size == Size::Both && std::abs(to.height() - wanted.height()) > 1;
        arePhotographs &= item.method->IsPhotograph();
        if (to.toSize() == item.rect.size())
            continue;
        item.method->ResizeItem(item.index, to.toSize(), &m_view);
        isChanged = true;
    }
    // One item that is no photograph is enough to leave the places alone, and so is a call that
    // resized nothing.
    if (arePhotographs && isChanged)
        KeepSideBySide();
    if (keptRatio)
        emit m_view.statusText(QStringLiteral("縦横比を保つものは、幅だけをそろえました。"));
}
