#pragma once

#include "editor/equipment/placing/FrameRoom.h"
#include "editor/equipment/placing/ProductPlacement.h"
#include "editor/frames/ImageGroup.h"
#include "editor/frames/LineCrossings.h"
#include "editor/frames/ProductFrames.h"

#include <array>

// For tests: how restless a page with a plan and its products looks. Less is calmer.
struct PlanCalm
{
    int crossings = 0; // of lines
    int covered = 0;   // pictures that lie on something or beyond the paper, and those with the line of another behind
    int way = 0;       // 0.1 mm that a line is long, on average
    int edges = 0;     // left and upper edges that are not in common with others
    int gaps = 0;      // in the rows and columns on each side of the plan, at their ends, too
};

inline int CountEdges(QList<int> edges, int same)
{
    std::ranges::sort(edges);
    int count = 0;
    for (qsizetype i = 0; i < edges.size(); ++i)
        count += i == 0 || edges[i] - edges[i - 1] > same;
    return count;
}

inline bool LineRunsThrough(const CImageGuideBox &frame, const Rect &place)
{
    const QList<QPoint> points = frame.GetLeaderLine()->GetPoints();
    for (qsizetype i = 1; i < points.size(); ++i)
        if (Rect(points[i - 1].x(), points[i - 1].y(), points[i].x(), points[i].y())
                .normalized()
                .grown(1)
                .intersects(place))
            return true;
    return false;
}

inline PlanCalm MeasureCalm(const CDrawImage &plan)
{
    const CDrawDoc &page = *plan.GetDocument();
    const LineCrossManager lines(page);
    QList<const CImageGuideBox *> products, pictures;
    for (const CDrawObj *object : GetProductsOnPlan(plan))
        products += static_cast<const CImageGuideBox *>(object);
    for (const CDrawObj *object : page.GetObjects())
        if (PlacedProduct(object))
            pictures += static_cast<const CImageGuideBox *>(object);

    PlanCalm calm;
    const Rect around = GetPlanRect(plan);
    QList<int> lefts, tops;
    std::array<std::pair<QList<int>, QList<int>>, 4> sides;
    for (const CImageGuideBox *picture : pictures) {
        const Rect at = picture->GetPositionRef().normalized();
        lefts += at.left;
        tops += at.top;
        auto &[columns, rows] = sides[at.top >= around.bottom   ? 0
                                      : at.bottom <= around.top ? 1
                                      : at.left >= around.right ? 2
                                                                : 3];
        columns += at.left;
        rows += at.top;
    }
    calm.edges = CountEdges(lefts, 1) + CountEdges(tops, 1);
    const int near = pictures.isEmpty() ? 0 : pictures.first()->GetPositionRef().normalized().width() / 2;
    for (const auto &[columns, rows] : sides)
        calm.gaps += CountEdges(columns, near) * CountEdges(rows, near) - int(columns.size());
    for (const CImageGuideBox *product : products) {
        calm.covered += IsFrameInTheWay(*product, plan);
        const std::optional<LeaderLine> line = product->GetLeaderLine();
        if (!line)
            continue;
        calm.crossings += int(lines.GetCrossings(*product).size());
        const QList<QPoint> points = line->GetPoints();
        const auto runsBehind = [&](const CImageGuideBox *other) {
            if (other != product && other->GetTopGroup() == product)
                return false;
            constexpr int inside = 10; // its own one, where the line ends
            return LineRunsThrough(*product, other == product ? other->GetPositionRef().grown(-inside)
                                                              : other->GetRectWithCaptions());
        };
        calm.covered += int(std::ranges::count_if(pictures, runsBehind));
        for (qsizetype i = 1; i < points.size(); ++i)
            calm.way += (points[i] - points[i - 1]).manhattanLength();
    }
    calm.way /= std::max(int(products.size()), 1);
    return calm;
}
