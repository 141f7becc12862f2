#include "editor/equipment/placing/FramePlacement.h"

#include <QPolygon>

#include <numeric>

namespace {

using Sides = std::array<CPointDataList, 4>;

constexpr bool isAcross(PlanSide side) // its frames stand beside each other
{
    return side == PlanSide::Top || side == PlanSide::Bottom;
}
int alongOf(QPoint at, PlanSide side)
{
    return isAcross(side) ? at.x() : at.y();
}
int acrossOf(QPoint at, PlanSide side)
{
    return isAcross(side) ? at.y() : at.x();
}

// The part of the plan whose marks belong to each side, in the order of PlanSide.
std::array<QPolygon, 4> regionsOf(const Rect &r, QPoint p, int sides)
{
    const QPoint tl(r.left, r.top), tr(r.right, r.top), br(r.right, r.bottom), bl(r.left, r.bottom);
    const auto box = [](int left, int top, int right, int bottom) {
        return QPolygon({{left, top}, {right, top}, {right, bottom}, {left, bottom}});
    };
    const QPolygon whole({tl, tr, br, bl});
    switch (sides) {
    case 1:
        return {{{}, {}, {}, whole}};
    case 2:
        return {{whole, {}, {}, {}}};
    case 3:
        return {{QPolygon({tl, tr, br}), {}, {}, QPolygon({tl, br, bl})}};
    case 4:
        return {{{}, whole, {}, {}}};
    case 5:
        return {{{}, box(p.x(), r.top, r.right, r.bottom), {}, box(r.left, r.top, p.x(), r.bottom)}};
    case 6:
        return {{QPolygon({bl, tl, tr}), QPolygon({bl, tr, br}), {}, {}}};
    case 8:
        return {{{}, {}, whole, {}}};
    case 9:
        return {{{}, {}, QPolygon({bl, tr, br}), QPolygon({bl, tl, tr})}};
    case 10:
        return {{box(r.left, r.top, r.right, p.y()), {}, box(r.left, p.y(), r.right, r.bottom), {}}};
    case 12:
        return {{{}, QPolygon({tl, tr, br}), QPolygon({tl, br, bl}), {}}};
    case 7: // three sides: the fourth has no area
        p.setY(r.bottom);
        break;
    case 11:
        p.setX(r.right);
        break;
    case 13:
        p.setY(r.top);
        break;
    case 14:
        p.setX(r.left);
        break;
    }
    return {{QPolygon({p, tl, tr}), QPolygon({p, tr, br}), QPolygon({p, br, bl}), QPolygon({p, bl, tl})}};
}

class Distribution
{
public:
    explicit Distribution(const PlanPlace &place)
        : m_place(place), m_longer(std::max(place.frame.width(), place.frame.height()) / 10.0)
    {}

    Sides Run(const CPointDataList &marks)
    {
        const Rect r = m_place.plan.grown(10);
        Sides sides = Split(marks, r.center());
        bool fits = true;
        for (int i = 0; i < 4 && fits; ++i) {
            const auto side = PlanSide(i);
            fits = sides[i].isEmpty() || LayoutSplit(sides[i], side) || LayoutEven(sides[i], side) ||
                   LayoutSpread(sides[i], side);
        }
        if (!fits) { // about the middle of the marks instead, and in two rows where they are too many
            QPointF sum;
            for (const CPointData &mark : marks)
                sum += mark.at;
            sides = Split(marks, {int(sum.x() / marks.size()), int(sum.y() / marks.size())});
            for (int i = 0; i < 4; ++i) {
                const auto side = PlanSide(i);
                if (!sides[i].isEmpty() && !LayoutEven(sides[i], side) && !LayoutSpread(sides[i], side))
                    LayoutStaggered(sides[i], side);
            }
        }
        return sides;
    }

private:
    Sides Split(const CPointDataList &marks, QPoint centre) const
    {
        const std::array<QPolygon, 4> regions = regionsOf(m_place.plan.grown(10), centre, m_place.sides);
        Sides sides;
        for (CPointData mark : marks) {
            for (int i = 0; i < 4; ++i) {
                if (!regions[i].containsPoint(mark.at, Qt::OddEvenFill))
                    continue;
                mark.side = PlanSide(i);
                sides[i] += mark;
                break;
            }
        }
        for (int i = 0; i < 4; ++i)
            Sort(sides[i], PlanSide(i));
        return sides;
    }

    // Along the side. Of two marks behind each other the one comes first whose line would cross the other's.
    void Sort(CPointDataList &list, PlanSide side) const
    {
        std::stable_sort(list.begin(), list.end(), [side](const CPointData &a, const CPointData &b) {
            return alongOf(a.at, side) < alongOf(b.at, side);
        });
        if (list.size() < 4)
            return;
        const int centre = acrossOf(m_place.plan.center(), side);
        for (int j = 0; j + 1 < list.size(); ++j) {
            if (alongOf(list[j + 1].at, side) - alongOf(list[j].at, side) >= 10)
                continue;
            const int a = std::abs(acrossOf(list[j].at, side) - centre);
            const int b = std::abs(acrossOf(list[j + 1].at, side) - centre);
            if (j < list.size() / 2 ? a > b : a < b)
                list.swapItemsAt(j, j + 1);
        }
    }

    double Extent(PlanSide side) const { return isAcross(side) ? m_place.plan.width() : m_place.plan.height(); }
    int Start(PlanSide side) const { return alongOf(m_place.plan.topLeft(), side); }
    int Needed() const { return int(m_longer + 4) * 10; }
    bool AllSides() const { return m_place.sides == 0 || m_place.sides == 15; }

    void Put(CPointData &mark, PlanSide side, int along, int further = 0) const
    {
        const int distance = m_place.Distance() + further;
        const Rect &plan = m_place.plan;
        const int across = side == PlanSide::Top      ? plan.top - distance
                           : side == PlanSide::Right  ? plan.right + distance
                           : side == PlanSide::Bottom ? plan.bottom + distance
                                                      : plan.left - distance;
        const QPoint centre = isAcross(side) ? QPoint(along, across) : QPoint(across, along);
        const int w = m_place.frame.width() / 2, h = m_place.frame.height() / 2;
        mark.frame = {centre.x() - w, centre.y() - h, centre.x() + w, centre.y() + h};
    }
    void PutAll(CPointDataList &list, PlanSide side, int start, int step) const
    {
        for (int k = 0; k < list.size(); ++k)
            Put(list[k], side, start + step / 2 + k * step);
    }

    // Two groups, each on its side of the marks' average.
    bool LayoutSplit(CPointDataList &list, PlanSide side) const
    {
        qint64 sum = 0;
        for (const CPointData &mark : list)
            sum += alongOf(mark.at, side);
        const int average = int(sum / list.size()), start = Start(side);
        const int low = int(std::count_if(list.begin(), list.end(),
                                          [&](const CPointData &mark) { return alongOf(mark.at, side) < average; }));
        const int high = int(list.size()) - low;
        const double extent = Extent(side), more = extent * 0.2;
        const int lowStep = low ? int(more + (average - start)) / low : Needed();
        const int highStep = high ? int(more + (start + extent - average)) / high : Needed();
        if (lowStep < Needed() || highStep < Needed())
            return false;
        for (int k = 0; k < list.size(); ++k)
            Put(list[k], side,
                k < low ? int(start - more) + lowStep / 2 + k * lowStep
                        : average + highStep / 2 + (k - low) * highStep);
        return true;
    }
    bool LayoutEven(CPointDataList &list, PlanSide side) const
    {
        const int step = int(Extent(side) * 1.1) / int(list.size());
        if (step < Needed())
            return false;
        PutAll(list, side, int(Start(side) - Extent(side) * 0.05), step);
        return true;
    }
    bool LayoutSpread(CPointDataList &list, PlanSide side) const
    {
        int length, start;
        if (AllSides()) {
            length = isAcross(side) ? int(m_place.plan.width() * 1.2)
                                    : int(m_place.plan.height() - 2 * m_place.frame.height() * 1.2);
            start = int(Start(side) - Extent(side) * 0.1);
        } else {
            const int frame = isAcross(side) ? m_place.frame.width() : m_place.frame.height();
            length = (isAcross(side) ? m_place.page.width() : m_place.page.height()) - frame;
            start = alongOf(m_place.page.topLeft(), side) + frame;
        }
        const int step = length / int(list.size());
        if (step < 20 + 20 * int(m_longer * 0.5))
            return false;
        PutAll(list, side, start, step);
        return true;
    }
    void LayoutStaggered(CPointDataList &list, PlanSide side) const
    {
        const int pageLength = isAcross(side) ? m_place.page.width() : m_place.page.height();
        const int length = AllSides() ? int(Extent(side) * 1.2) : pageLength;
        const int start = AllSides() ? int(Start(side) - Extent(side) * 0.1) : alongOf(m_place.page.topLeft(), side);
        const int step = length / int(list.size()), further = (2 * int(m_longer * 0.5) + 4) * 10;
        for (int k = 0; k < list.size(); ++k)
            Put(list[k], side, start + step / 2 + k * step, k % 2 ? 0 : further);
    }

    const PlanPlace &m_place;
    double m_longer; // side of a frame, mm
};

} // namespace

int PlanPlace::Distance() const
{
    return int(std::max(frame.width(), frame.height()) / 10.0 * 0.5 + 10) * 10;
}

std::array<CPointDataList, 4> PlaceFramesAroundMarks(const CPointDataList &marks, const PlanPlace &place)
{
    return marks.isEmpty() ? Sides() : Distribution(place).Run(marks);
}
