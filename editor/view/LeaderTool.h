#pragma once

#include "editor/drawobj/Transaction.h"
#include "editor/view/DrawTool.h"

#include <QPointer>

class CImageGuideBox;
class QMessageBox;

// The user clicks what the selected frame tells about; its leader line begins there. He may click again until he
// closes the message that asks for it.
class CLeaderTool : public CDrawTool
{
public:
    CLeaderTool() : CDrawTool(Cmd::AddLeader) {}
    ~CLeaderTool() override;

    void Begin(CDrawView &view);
    void OnLButtonDown(CDrawView &view, const ToolEvent &event) override;
    void OnMouseMove(CDrawView &view, const ToolEvent &event) override;
    void OnLButtonUp(CDrawView &, const ToolEvent &) override;
    void OnCancel(CDrawView &view) override;

private:
    void SetAnchor(CDrawView &view, QPoint at);

    QPointer<QMessageBox> m_message;
    std::optional<Transaction> m_step; // while the button is held
};

// The frame or group that can get one: the only selected object.
CImageGuideBox *GetFrameForLeader(const CDrawView &view);
void AddLeader(CDrawView &view);
