#pragma once

#include "editor/view/DrawTool.h"

#include <QPointer>

class CImageGuideBox;
class QMessageBox;

// The user clicks what the selected frame tells about; its leader line begins there. He may click again until he
// closes the message that asks for it.
class CLeaderTool : public CDrawTool
{
public:
    CLeaderTool() : CDrawTool(ToolId::AddLeader) {}
    ~CLeaderTool() override;

    void Begin(CDrawView &view);
    void OnLButtonDown(CDrawView &view, const ToolEvent &event) override;
    void OnMouseMove(CDrawView &view, const ToolEvent &event) override;
    void OnLButtonUp(CDrawView &, const ToolEvent &) override { m_pressed = false; }
    void OnCancel(CDrawView &view) override;

private:
    void SetAnchor(CDrawView &view, QPoint at);

    QPointer<QMessageBox> m_message;
    bool m_pressed = false, m_changed = false;
};

// The frame or group that can get one: the only selected object.
CImageGuideBox *GetFrameForLeader(const CDrawView &view);
void AddLeader(CDrawView &view);
