#pragma once

#include "editor/drawobj/DrawObjList.h"

// Members of a group keep their places in its frame as 1/10000 of the frame's size.

// A frame with all that lays it on the page. Its corners and sides are told by two numbers: -1 for left and top, 0 for
// the middle, 1 for right and bottom.
struct GroupFrame
{
    QRectF rect;
    double angle = 0, slantX = 0, slantY = 0;

    QTransform GetTransform() const;
    QPoint GetFirstCorner() const;                     // which one lies furthest to the left and up on the page
    QRectF Resized(QSizeF size, QPoint staying) const; // that point keeps its place on the page
};

// Where a member lies in the frame, counted from its top left corner; and back.
QRectF StoreMemberRatios(const GroupFrame &frame, const QRectF &member);
QRectF CalcMemberRect(const GroupFrame &frame, const QRectF &ratio);
// What a frame does to all within when it gets another size in the same proportions.
QTransform ResizingOf(const GroupFrame &before, const GroupFrame &after);
// What stays in its place when a plan gets another scale: its upper left corner, or that of what the page shows of it.
inline QPoint StayingCorner(const Rect &plan)
{
    return {std::max(plan.left, 0), std::max(plan.top, 0)};
}

// The box around both. Unlike an area, the place of a line counts without width or height; a null one does not.
inline Rect UnionOfPlaces(const Rect &a, const Rect &b)
{
    if (a.isNull() || b.isNull())
        return a.isNull() ? b : a;
    return {std::min(a.left, b.left), std::min(a.top, b.top), std::max(a.right, b.right), std::max(a.bottom, b.bottom)};
}

// As part of a picture that is mirrored about its middle.
void FlipAbout(QPointF middle, CDrawObj &object, Mirror mirror, EditHost *view);
// Moves, turns and slants an object so that it looks as if its picture had been transformed. Objects that cannot slant
// only move and turn.
void TransformObject(CDrawObj &object, const QTransform &transform);
void TransformBox(CDrawObj &object, const QTransform &transform); // the same for its box alone, without its points
