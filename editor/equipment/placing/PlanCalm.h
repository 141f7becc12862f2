#pragma once

#include "editor/equipment/placing/FrameRoom.h"
#include "editor/equipment/placing/ProductPlacement.h"
#include "editor/frames/ImageGroup.h"
#include "editor/frames/LineCrossings.h"
#include "editor/frames/ProductFrames.h"

#include <QSet>

// For tests: how restless a page with a plan and its products looks. Less is calmer.
struct PlanCalm
{
    int crossings = 0; // of lines
    int covered = 0;   // pictures that lie on something or beyond the paper, and those with the line of another behind
    int way = 0;       // 0.1 mm that a line is long, on average
    int edges = 0;     // left and upper edges that are not in common with others
};

inline PlanCalm MeasureCalm(const CDrawImage &plan)
{
    const CDrawDoc &page = *plan.GetDocument();
    const LineCrossManager lines(page);
    QList<const CImageGuideBox *> products, pictures;
    for (const CDrawObj *object : GetProductsOnPlan(plan))
        products += static_cast<const CImageGuideBox *>(object);
    for (const CDrawObj *object : page.GetObjects())
        if (IsEquipImageFrame(object) && !IsEquipMarkOnlyFrame(object))
            pictures += static_cast<const CImageGuideBox *>(object);

    PlanCalm calm;
    QList<int> lefts, tops;
    for (const CImageGuideBox *picture : pictures) {
        lefts += picture->GetPositionRef().normalized().left;
        tops += picture->GetPositionRef().normalized().top;
    }
    for (QList<int> *edges : {&lefts, &tops}) {
        constexpr int same = 1;
        std::ranges::sort(*edges);
        for (qsizetype i = 0; i < edges->size(); ++i)
            calm.edges += i == 0 || edges->at(i) - edges->at(i - 1) > same;
    }
    for (const CImageGuideBox *product : products) {
        calm.covered += IsFrameInTheWay(*product, plan);
        const std::optional<LeaderLine> line = product->GetLeaderLine();
        if (!line)
            continue;
        calm.crossings += int(lines.GetCrossings(*product).size());
        const QList<QPoint> points = line->GetPoints();
        const auto runsBehind = [&](const CImageGuideBox *other) {
            if (other == product || other->GetTopGroup() == product)
                return false;
            for (qsizetype i = 1; i < points.size(); ++i)
                if (Rect(points[i - 1].x(), points[i - 1].y(), points[i].x(), points[i].y())
                        .normalized()
                        .grown(1)
                        .intersects(other->GetRectWithCaptions()))
                    return true;
            return false;
        };
        calm.covered += int(std::ranges::count_if(pictures, runsBehind));
        for (qsizetype i = 1; i < points.size(); ++i)
            calm.way += (points[i] - points[i - 1]).manhattanLength();
    }
    calm.way /= std::max(int(products.size()), 1);
    return calm;
}
