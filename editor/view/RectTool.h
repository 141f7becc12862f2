#pragma once

#include "editor/view/DragOutTool.h"
#include "editor/view/ShapeTools.h"

// Draws boxes, lines, arrows and picture callouts, also those parts of plans that are boxes.
class CRectTool : public CDragOutTool
{
public:
    explicit CRectTool(const ShapeTool &shape) : CDragOutTool(shape.command), m_shape(shape) {}

    QString GetPrompt() const override;

protected:
    std::unique_ptr<CDrawObj> MakeObject(const CDrawView &view, QPoint at) const override;
    void DragTo(CDrawView &view, CDrawObj &object, QPoint to, bool shift) const override;
    bool Complete(CDrawView &view, CDrawObj &object, QPointF dragged, bool click) const override;

private:
    const ShapeTool &m_shape;
};
