#pragma once

#include "editor/commands/Cmd.h"
#include "editor/drawobj/DrawRect.h"

#include <QSize>

#include <span>

template <class Object>
std::unique_ptr<CDrawObj> MakeShape(const Rect &place, CDrawDoc *page, ObjectKind kind)
{
    return std::make_unique<Object>(place, page, kind);
}

// A tool that draws a shape in one drag, with the command that chooses it. They stand in ShapeCommands.cpp; what plain
// shapes look like, in editor/drawobj/ShapeTable.cpp.
struct ShapeTool
{
    enum class Gesture { Box, Line };

    int command;
    ObjectKind kind;
    Gesture gesture = Gesture::Box;
    bool figure = false; // selected figures can become one
    ArrowDirection direction = ArrowDirection::Right;
    double angle = 0;
    QSize clicked = {}; // the size that a plain click makes; none: nothing
    std::unique_ptr<CDrawObj> (*make)(const Rect &place, CDrawDoc *page, ObjectKind kind) = MakeShape<CDrawRect>;
};

std::span<const ShapeTool> ShapeTools();

// A new arc is a half, a new sector three quarters of an ellipse: the whole of it would not show what it is, and its
// two handles would lie on each other.
void OpenWholeEllipse(CDrawRect &figure);
