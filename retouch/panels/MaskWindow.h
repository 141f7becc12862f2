#pragma once

#include "retouch/panels/RowList.h"
#include "retouch/panels/SidePanel.h"

namespace retouch {

// The masks kept with the page in front. The chosen one takes the edits.
class CQXMaskWindow : public SidePanel
{
    Q_OBJECT
public:
    CQXMaskWindow(engine::Engine &engine, CommandRegistry &commands);

protected:
    void Refresh() override;

private:
    void BindDisplay(CommandRegistry &commands);

    RowList *m_list;
    QList<int> m_numbers; // of the masks, by row
};

} // namespace retouch
