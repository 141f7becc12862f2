#pragma once

#include "editor/view/DragOutTool.h"

#include <span>

// Draws boxes, lines, arrows and picture callouts, also those parts of plans that are boxes.
class CRectTool : public CDragOutTool
{
public:
    using CDragOutTool::CDragOutTool;
    static std::span<const ToolId> Served();

    QString GetPrompt() const override;

protected:
    std::unique_ptr<CDrawObj> MakeObject(const CDrawView &view, QPoint at) const override;
    void DragTo(CDrawView &view, CDrawObj &object, QPoint to, bool shift) const override;
    bool Complete(CDrawView &view, CDrawObj &object, QPointF dragged, bool click) const override;
};
