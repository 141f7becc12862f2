#pragma once

#include "retouch/panels/RowList.h"
#include "retouch/panels/SidePanel.h"

namespace retouch {

// The pages of the image in front. Ctrl and Shift mark several for a run over them; dragging moves them together.
class CQXPageWindow : public SidePanel
{
    Q_OBJECT
public:
    CQXPageWindow(engine::Engine &engine, CommandRegistry &commands);

protected:
    void Refresh() override;

private:
    void Edit(bool mask);
    void Mark(int page, Qt::KeyboardModifiers modifiers);

    RowList *m_list;
};

} // namespace retouch
