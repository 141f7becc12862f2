#pragma once

#include "editor/view/DrawTool.h"

// Puts a table of the board's products at the clicked point.
class CTableTool : public CDrawTool
{
public:
    using CDrawTool::CDrawTool;

    void OnLButtonDown(CDrawView &, const ToolEvent &) override {}
    void OnMouseMove(CDrawView &, const ToolEvent &) override {}
    void OnLButtonUp(CDrawView &view, const ToolEvent &event) override;
};

// Adds such a table at the end of the board, on a page of its own; a long one goes on on further pages.
void AddTablePages(CDrawView &view, ToolId table);
