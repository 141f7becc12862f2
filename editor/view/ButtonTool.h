#pragma once

#include "editor/view/DragOutTool.h"

// Makes link buttons, each tool those of one action: a drag gives the size, a click makes one of the usual size.
class CButtonTool : public CDragOutTool
{
public:
    using CDragOutTool::CDragOutTool;

protected:
    std::unique_ptr<CDrawObj> MakeObject(const CDrawView &view, QPoint at) const override;
    void DragTo(CDrawView &view, CDrawObj &button, QPoint to, bool shift) const override;
    bool Complete(CDrawView &view, CDrawObj &button, QPointF dragged, bool click) const override;
};
