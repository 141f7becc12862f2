#pragma once

#include "editor/text/DrawBalloon.h"
#include "editor/view/DragOutTool.h"

// Draws a callout from the upper left to the lower right and starts typing into it. Those with a leader line point at
// the place where the button went down.
class CCalloutTool : public CDragOutTool
{
public:
    CCalloutTool(int id, CalloutKind kind) : CDragOutTool(id), m_kind(kind) {}

    QString GetPrompt() const override;

protected:
    std::unique_ptr<CDrawObj> MakeObject(const CDrawView &view, QPoint at) const override;
    void DragTo(CDrawView &view, CDrawObj &callout, QPoint to, bool shift) const override;
    bool Complete(CDrawView &view, CDrawObj &callout, QPointF dragged, bool click) const override;

private:
    CalloutKind m_kind;
};
