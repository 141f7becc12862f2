#pragma once

#include "editor/drawobj/DrawObj.h"

class CConnectObj;

// Connectors and the objects that they join know each other only by place: an end lies on a connection point, and the
// object remembers which of its points are used.

struct ConnectionPoint
{
    CDrawObj *object = nullptr;
    int index = 0;
    QPoint at;
};

// The nearest connection point around a place; no object when there is none. A connector does not join itself.
ConnectionPoint FindConnectionPoint(const CDrawDoc &page, QPoint near, const CDrawObj *exclude = nullptr);
// Where an end that is dropped there comes to lie.
QPoint SnapToConnectionPoint(const CDrawDoc &page, QPoint near, const CDrawObj &connector);
// From now on the connector follows the object at its end. True: it was not registered before.
bool RegisterConnection(const CDrawDoc &page, QPoint end, const CDrawObj &connector);

// Takes the connectors of an object along while it moves, turns or changes its size.
class ConnectorsFollow
{
public:
    explicit ConnectorsFollow(CDrawObj &object, EditHost *view = nullptr);
    ~ConnectorsFollow();
    ConnectorsFollow(const ConnectorsFollow &) = delete;
    ConnectorsFollow &operator=(const ConnectorsFollow &) = delete;

private:
    struct End
    {
        CConnectObj *connector;
        bool start;
        int point;
        bool selected; // together with the object
    };
    CDrawObj &m_object;
    EditHost *m_view;
    QSize m_size;
    double m_angle;
    std::vector<End> m_ends;
};
