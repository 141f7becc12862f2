#pragma once

#include <QLineF>
#include <QPolygonF>

#include <vector>

class CHousingObj;
class CMeasureLine;
class EditHost;

QList<CHousingObj *> OpeningsOf(const CHousingObj &wall); // its doors and windows

// Takes along what belongs to a wall while that is moved or changed: its doors and windows, and the measured points on
// it. What is selected with it, or in the same group, moves by itself.
class WallFollowers
{
public:
    WallFollowers(CHousingObj &wall, const EditHost *view);
    ~WallFollowers();
    Q_DISABLE_COPY_MOVE(WallFollowers)

private:
    struct Opening
    {
        CHousingObj *object;
        qsizetype side;
        QPointF at;
    };
    struct MeasuredPoint
    {
        CMeasureLine *line;
        size_t point;
        qsizetype side;
        QPointF at;
    };
    CHousingObj &m_wall;
    QList<QLineF> m_before;
    std::vector<Opening> m_openings;
    std::vector<MeasuredPoint> m_points;
};
