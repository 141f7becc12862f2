#pragma once

#include "editor/view/DrawView.h"

#include <QPixmap>
#include <QSet>

// What rests is painted once. Objects that move are painted anew each time, in their place between the others.
struct CDrawView::DragLayers
{
    struct Layer
    {
        QPixmap picture;
        CDrawObjList moving; // above it
    };
    std::vector<Layer> layers;
    CDrawObjList chosen;
    QSet<const CDrawObj *> moving;
    // So many that their frames would only hide them, and that one repaint is cheaper than many.
    bool IsCrowd() const { return moving.size() > 50; }
    bool framesOnly = false; // the objects wait where they are
    bool late = false;       // more objects move than were thought
    ViewTransform transform; // of the pictures; another one makes them stale
};
