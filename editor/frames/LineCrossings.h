#pragma once

#include "editor/frames/GuideLeader.h"

#include <QPolygon>

#include <vector>

class CDrawDoc;
class CImageGuideBox;

// How a line shows that it passes over another one.
enum class CrossingStyle { Gap, Hop, Bars };

QList<QPointF> FindCrossings(const QPolygon &line, const QPolygon &other);

// The leader lines of a page, back to front. Of two that cross, the later one carries the sign.
class LineCrossManager
{
public:
    explicit LineCrossManager(const CDrawDoc &page);

    const CDrawDoc *GetPage() const { return &m_page; }
    // Where the line of a frame passes over earlier ones.
    QList<QPointF> GetCrossings(const CImageGuideBox &frame) const;

private:
    struct Line
    {
        const CImageGuideBox *frame;
        QPolygon points;
        QRect bounds;
    };
    const CDrawDoc &m_page;
    std::vector<Line> m_lines;
};

// Pure: the line with a sign at each of these points of it, as far around them as the radius says. Too near to its ends
// there is none.
QPainterPath MarkCrossings(const QPainterPath &line, const QList<QPointF> &crossings, CrossingStyle style,
                           double radius);
