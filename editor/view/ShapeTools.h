#pragma once

#include "editor/commands/Cmd.h"
#include "editor/drawobj/ObjectKinds.h"
#include "editor/view/DrawTool.h"

#include <QSize>

// The tools that draw a shape in one drag, with the commands that choose them. What the shapes are stands in
// editor/drawobj/ShapeTable.cpp.
struct ShapeTool
{
    enum class Gesture { Box, Line };

    ToolId tool;
    int command; // 0: others choose the tool
    ObjectKind kind;
    Gesture gesture = Gesture::Box;
    bool figure = false; // selected figures can become one
    ArrowDirection direction = ArrowDirection::Right;
    double angle = 0;
    QSize clicked = {}; // the size that a plain click makes; none: nothing
};

inline constexpr ShapeTool shapeTools[] = {
    {ToolId::Line, Cmd::Line, ObjectKind::Line, ShapeTool::Gesture::Line},
    {ToolId::LeaderLine, Cmd::LeaderLine, ObjectKind::OldLeaderLine, ShapeTool::Gesture::Line},
    {ToolId::CornerLine, Cmd::CornerLine, ObjectKind::CornerLine, ShapeTool::Gesture::Line},
    {ToolId::Arc, Cmd::Arc, ObjectKind::Arc},
    {ToolId::RegularPolygon, Cmd::RegularPolygon, ObjectKind::RegularPolygon},
    {ToolId::Arrow, 0, ObjectKind::Arrow},
    {ToolId::ImageCallout1, Cmd::PictureCallout1, ObjectKind::ImageCallout1},
    {ToolId::ImageCallout2, Cmd::PictureCallout2, ObjectKind::ImageCallout2},
    {.tool = ToolId::Rectangle, .command = Cmd::Rectangle, .kind = ObjectKind::Rectangle, .figure = true},
    {.tool = ToolId::RoundRect, .command = Cmd::RoundedRectangle, .kind = ObjectKind::RoundRect, .figure = true},
    {.tool = ToolId::Ellipse, .command = Cmd::Ellipse, .kind = ObjectKind::Ellipse, .figure = true},
    {.tool = ToolId::Sector, .command = Cmd::Sector, .kind = ObjectKind::Sector, .figure = true},
    {.tool = ToolId::Star, .command = Cmd::Star, .kind = ObjectKind::Star, .figure = true},
    {.tool = ToolId::Parallelogram, .command = Cmd::Parallelogram, .kind = ObjectKind::Parallelogram, .figure = true},
    {.tool = ToolId::Trapezoid, .command = Cmd::Trapezoid, .kind = ObjectKind::Trapezoid, .figure = true},
    {.tool = ToolId::Diamond, .command = Cmd::Diamond, .kind = ObjectKind::Diamond, .figure = true},
    {.tool = ToolId::Triangle, .command = Cmd::Triangle, .kind = ObjectKind::Triangle, .figure = true},
    {.tool = ToolId::RightTriangle, .command = Cmd::RightTriangle, .kind = ObjectKind::RightTriangle, .figure = true},
    {ToolId::ArrowUp, Cmd::UpArrow, ObjectKind::Arrow, ShapeTool::Gesture::Box, true, ArrowDirection::Up, 270},
    {ToolId::ArrowDown, Cmd::DownArrow, ObjectKind::Arrow, ShapeTool::Gesture::Box, true, ArrowDirection::Down, 90},
    {ToolId::ArrowLeft, Cmd::LeftArrow, ObjectKind::Arrow, ShapeTool::Gesture::Box, true, ArrowDirection::Left, 180},
    {ToolId::ArrowRight, Cmd::RightArrow, ObjectKind::Arrow, ShapeTool::Gesture::Box, true, ArrowDirection::Right, 0},
    {.tool = ToolId::RegisteredShape,
     .command = Cmd::RegisteredShape,
     .kind = ObjectKind::RegisteredShape,
     .clicked = {50, 50}},
    {ToolId::Pillar, 0, ObjectKind::HousingRect},
    {.tool = ToolId::Fitting, .command = 0, .kind = ObjectKind::Fitting, .clicked = {90, 90}},
};
