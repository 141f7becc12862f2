/*
 * Lists the colour channels of a page and turns clicks on them into commands. Refresh reads the
 * shown and active flags from the image manager and builds the rows from them. A click works the
 * other way: OnClick copies the flags into a ChannelStates, lets that apply the rules, and sends
 * the outcome as a command without touching the list itself. The rows are then built again from
 * the manager, which stays the one source of the state.
 */
#include "retouch/commands/Cmd.h"
#include "retouch/panels/ImagePanels.h"

using namespace Qt::StringLiterals;
using namespace engine;

namespace retouch {

CQXChannelWindow::CQXChannelWindow(engine::Engine &engine, CommandRegistry &commands)
    : SidePanel(engine, InLanguage(u"画像を開くと、ここにチャンネルが並びます。",
                                   u"The channels of an open image stand here.")),
      m_list(new RowList(RowList::Shape::Rows))
{
    m_content->addWidget(m_list, 1);
    AddBar(commands, {Cmd::ChannelSeparate, Cmd::ChannelIntegrate});
    ShowMenuOf(m_list, commands, 557);
    connect(m_list, &QWidget::customContextMenuRequested, this, [this] { Refresh(); }); // it chose no channel
    connect(m_list, &RowList::clicked, this, &CQXChannelWindow::OnClick);
    RefreshOnChanges();
}

void CQXChannelWindow::Refresh()
{
    const PageId page = Page();
    const QSize side = RowList::PictureSize(RowList::Shape::Rows);
    const ChannelFlags shown = m_images.GetChannelShowState(page), active = m_images.GetChannelActiveState(page);
    const bool color = m_images.GetPageInfo(page).format.mode >= ColorMode::Rgba;
    const auto name = [&](int row) {
        const Caption colors[] = {{u"カラー"_s, u"Color"_s},
                                  {u"R（赤）"_s, u"R (red)"_s},
                                  {u"G（緑）"_s, u"G (green)"_s},
                                  {u"B（青）"_s, u"B (blue)"_s}};
        // The mode's own number is the index, so the entries have to keep the order of the modes
        // below Rgba.
        const int others[] = {743, 744, 745, 745};
        return color ? colors[row].in() : NumberedText(others[int(m_images.GetPageInfo(page).format.mode)]);
    };
    QList<ListRow> rows;
    int current = 0;
    for (int row = 0; row < (color ? 4 : 1); ++row) {
        const auto is = [&](const ChannelFlags &flags) {
            // The single row of a page without colour channels counts as on. Row 0 is on only when
            // all three channels are; rows 1 to 3 look at flag row - 1.
            return !color || (row ? flags[row - 1] : flags == AllChannels);
        };
        ListRow line{name(row), {is(shown) ? u"show"_s : QString(), is(active) ? u"brush"_s : QString()}};
        ChannelFlags only = AllChannels;
        if (row)
            only = {row == 1, row == 2, row == 3};
        // The thumbnail is made when the list calls this. The page is captured by value, so the
        // row keeps to the page it was built for.
        line.picture = [this, page, side, only] { return m_images.GetPageThumbNail(page, side, only); };
        // The first active channel becomes the current row, unless all are active: with green and
        // blue active that is row 2, with all three it stays row 0.
        if (row && is(active) && active != AllChannels && !current)
            current = row;
        rows += line;
    }
    rows[current].edited = ListRow::Picture;
    m_list->SetRows(rows, current);
}

void CQXChannelWindow::OnClick(int row, RowList::Place place, int mark, Qt::KeyboardModifiers modifiers)
{
    const PageId page = Page();
    // Fewer than four rows means that there are no separate channels to switch.
    if (m_list->RowCount() < 4)
        return;
    ChannelStates states{m_images.GetChannelShowState(page), m_images.GetChannelActiveState(page)};
    if (place == RowList::Place::Mark && mark == 0)
        states.ToggleShown(row);
    else
        states.Choose(row, place != RowList::Place::Mark && !(modifiers & Qt::ShiftModifier));
    // Red is bit 0, green bit 1 and blue bit 2: red and blue together give 1 + 4 = 5. Either
    // command carries both sets, since choosing a channel can also change what is shown.
    const auto bits = [](const ChannelFlags &flags) { return flags[0] | flags[1] << 1 | flags[2] << 2; };
    emit commandWished(
        mark == 0 ? Cmd::ChangeChannelVisible : Cmd::ChangeActiveChannel,
        {{},
         {{u"View"_s, ParamType::Int32, bits(states.shown)}, {u"Select"_s, ParamType::Int32, bits(states.active)}}});
    if (mark != 0)
        emit channelChosen(row);
    RefreshLater(); // also when the click changed nothing: the row in front is the one that is edited
}

void ChannelStates::ToggleShown(int row)
{
    ChannelFlags wanted = AllChannels;
    if (row) {
        wanted = shown;
        wanted[row - 1] = !wanted[row - 1];
    }
    // Hiding the last visible channel is ignored. Row 0 shows all three and never hides them.
    if (wanted != ChannelFlags{})
        shown = wanted;
}

void ChannelStates::Choose(int row, bool alone)
{
    if (!row) {
        *this = {AllChannels, AllChannels};
        return;
    }
    const int channel = row - 1;
    const bool allBefore = active == AllChannels;
    ChannelFlags wanted = alone ? ChannelFlags{} : active;
    wanted[channel] = alone || !active[channel];
    // Turning off the only active channel is refused before anything has been changed.
    if (wanted == ChannelFlags{})
        return;
    active = wanted;
    if (wanted[channel]) {
        // Two cases leave the chosen channel as the only one shown: leaving the state where all
        // were active, and picking a hidden channel alone. From all on, a click on green shows
        // only green; Shift and blue then shows green and blue. If green alone was active while
        // all were shown, a click on blue keeps all in view.
        if ((shown[channel] && allBefore) || (!shown[channel] && alone))
            shown = {};
        shown[channel] = true;
    } else if (shown[channel]) {
        // A channel that no longer takes edits is hidden too. If it was the only one in view, the
        // highest active one appears: with all active and only red shown, turning red off shows
        // blue.
        shown[channel] = false;
        if (shown == ChannelFlags{}) // the last of those that are edited takes its place
            shown[active[2] ? 2 : active[1] ? 1 : 0] = true;
    }
}

} // namespace retouch
