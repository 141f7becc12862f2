#pragma once

#include <QList>
#include <QPainterPath>

class CDrawDoc;
class CHousingObj;

// The walls of a page as one plan: they run into each other, and doors and windows open them.
class FloorPlan
{
public:
    explicit FloorPlan(const CDrawDoc &page, bool alsoUnprinted = true);

    const CDrawDoc *GetPage() const { return m_page; }
    QPainterPath GetBody(const CHousingObj &wall) const;  // of a wall of this page, with its openings
    QPainterPath GetLines(const CHousingObj &wall) const; // around it, but for those within other walls

private:
    struct Wall
    {
        const CHousingObj *object;
        QPainterPath body;
        QList<QPolygonF> inside; // what lies between its lines
        QRectF bounds;
    };
    const Wall *Find(const CHousingObj &wall) const;

    const CDrawDoc *m_page;
    QList<Wall> m_walls;
};
