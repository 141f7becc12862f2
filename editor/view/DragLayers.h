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
        // A crowd that only moves is painted once: its picture, and where the objects lay then.
        QPixmap carried;
        QList<Rect> places;
    };
    std::vector<Layer> layers;
    CDrawObjList chosen;
    QSet<const CDrawObj *> moving;
    // So many that their frames would only hide them, and that one repaint is cheaper than many.
    bool IsCrowd() const { return moving.size() > 50; }
    bool onlyMoves = false;  // none is resized or turned
    bool framesOnly = false; // the objects wait where they are
    bool late = false;       // more objects move than were thought
    ViewTransform transform; // of the pictures; another one makes them stale
};
