#pragma once

#include "retouch/panels/RowList.h"
#include "retouch/panels/SidePanel.h"

namespace retouch {

// Which colour channels of the page in front are shown, and which take the edits.
class CQXChannelWindow : public SidePanel
{
    Q_OBJECT
public:
    CQXChannelWindow(engine::Engine &engine, CommandRegistry &commands);

signals:
    void channelChosen(int channel); // 0: all of them

protected:
    void Refresh() override;

private:
    void OnClick(int row, RowList::Place place, int mark, Qt::KeyboardModifiers modifiers);

    RowList *m_list;
};

// Which channels are seen and which are edited. Row 0 stands for all of them, 1 to 3 for one; one always stays on.
struct ChannelStates
{
    engine::ChannelFlags shown, active;

    void ToggleShown(int row);
    void Choose(int row, bool alone); // not alone: turns that one
    bool operator==(const ChannelStates &) const = default;
};

} // namespace retouch
