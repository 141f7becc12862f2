/*
 * Lists the alpha masks and the quick mask of the page in front, makes the chosen one the target
 * of edits, and binds the commands that set how a mask shows on the image. Refresh() fills the
 * rows and m_numbers together, since other masks are passed over and a row does not tell the mask
 * number by itself. The handlers therefore look the number up in m_numbers and send commands. The
 * display is a setting of the image manager, shared by the three direct commands and the one that
 * steps through them.
 */
#include "common/Look.h"
#include "common/commands/CommandRegistry.h"
#include "retouch/commands/Cmd.h"
#include "retouch/panels/ImagePanels.h"

using namespace Qt::StringLiterals;
using namespace engine;

namespace retouch {

namespace {

const QString quickSign = u"※ "_s; // before the name of the quick mask, which goes with its mode

QString emptyText()
{
    return InLanguage(u"選択範囲は「マスクに保存」でここに残せます。",
                      u"Selections that you save to a mask are kept here.");
}

} // namespace

CQXMaskWindow::CQXMaskWindow(engine::Engine &engine, CommandRegistry &commands)
    : SidePanel(engine, emptyText()), m_list(new RowList(RowList::Shape::Rows))
{
    m_list->SetEmptyText(emptyText());
    m_list->SetMovable(true);
    m_list->SetRenamable(RowList::Names::AsOfFiles);
    m_content->addWidget(m_list, 1);
    AddBar(commands, {Cmd::AddMask, Cmd::DeleteMask, Cmd::DuplicateMask, 0, Cmd::MaskViewStyle});
    ShowMenuOf(m_list, commands, 187);

    BindDisplay(commands);

    // Both chosen and clicked come here. A mask that is already the target is not asked for again,
    // so the second signal for the same row sends nothing once the first has taken effect.
    const auto edit = [this](int row) {
        const int mask = m_numbers.value(row);
        if (m_images.GetPageTargetLayer(Page()).layer != m_images.GetMask(Page(), mask))
            Wish(Cmd::ChangeActiveMask, u"Mask number"_s, mask);
    };
    connect(m_list, &RowList::chosen, this, edit); // the right button, too: its menu is for this mask
    connect(m_list, &RowList::clicked, this, edit);
    connect(m_list, &RowList::opened, this, [this, &commands](int row, RowList::Place place) {
        if (place == RowList::Place::Name && !m_images.IsQuickMask(Page(), m_numbers.value(row)))
            commands.execute(Cmd::MaskOption);
    });
    connect(m_list, &RowList::renamed, this, [this](int row, const QString &name) {
        // MaskOption carries no mask number, so the mask has to be made the active one before it
        // gets its name.
        Wish(Cmd::ChangeActiveMask, u"Mask number"_s, m_numbers.value(row));
        // Refresh() puts the sign before the quick mask's name, so the edited text may still begin
        // with it. It is cut off here, or it would become part of the name and show twice.
        Wish(Cmd::MaskOption, u"Name"_s, name.startsWith(quickSign) ? name.mid(quickSign.size()) : name);
    });
    connect(m_list, &RowList::moved, this,
            [this](int, int to) { Wish(Cmd::MoveMask, u"Mask number"_s, m_numbers.value(to)); });
    RefreshOnChanges();
}

// How a mask shows on the image while it is edited. The button of the panel goes from one way to the next.
void CQXMaskWindow::BindDisplay(CommandRegistry &commands)
{
    const std::pair<int, MaskDisplay> ways[] = {{Cmd::MaskEditStateHide, MaskDisplay::Hide},
                                                {Cmd::MaskEditStateTransparent, MaskDisplay::Color},
                                                {Cmd::MaskEditStateGray, MaskDisplay::Gray}};
    // A reference to the setting itself. The lambdas below keep it after this method has returned,
    // which works only because it is not a local copy; the setting has to outlive the bindings.
    MaskDisplay &now = m_images.settings().maskDisplay;
    const auto showNow = [&commands, &now] {
        // This array and next[] below are indexed by the value of MaskDisplay. Their order has to
        // follow the enum, and a further way needs an entry in both.
        constexpr const char16_t *pictures[] = {u"hide", u"show", u"grayscale"};
        commands.action(Cmd::MaskViewStyle)->setIcon(Icon(QString::fromUtf16(pictures[int(now)])));
    };
    showNow();
    // The setting changes first, because the icon and the states asked for by refresh() are read
    // from it.
    const auto set = [this, &commands, &now, showNow](MaskDisplay way) {
        now = way;
        showNow();
        m_images.NotifyPageUpdate(Page());
        commands.refresh();
    };
    // Each pair of lambdas copies its own way, so the bindings stay valid when the array is gone.
    for (const auto &[id, way] : ways)
        commands.bind(
            id, [set, way = way] { set(way); },
            [&now, way = way] {
                return ::CommandState{true, now == way};
            });
    commands.bind(
        Cmd::MaskViewStyle,
        [&commands, &now] { // as from the menu, so that actions record it
            constexpr int next[] = {Cmd::MaskEditStateTransparent, Cmd::MaskEditStateGray, Cmd::MaskEditStateHide};
            commands.execute(next[int(now)]);
        },
        [this] {
            return ::CommandState{m_images.GetActiveImage() != ImageId::None,
                                  {},
                                  {},
                                  InLanguage(u"画像を開くと使えます。", u"Open an image first.")};
        });
}

void CQXMaskWindow::Refresh()
{
    const PageId page = Page();
    const Target target = m_images.GetPageTargetLayer(page);
    const QSize side = RowList::PictureSize(RowList::Shape::Rows);
    QList<ListRow> rows;
    m_numbers.clear();
    // Stays -1 when no listed mask is the target, for instance while a layer is edited.
    int current = -1;
    // Numbers start at 1 and end below GetMaskCount(). If 1 and 3 are listed and 2 belongs to a
    // layer, m_numbers is {1, 3}, and row 1 stands for mask 3.
    for (int number = 1; number < m_images.GetMaskCount(page); ++number) {
        if (!m_images.IsAlphaMask(page, number) && !m_images.IsQuickMask(page, number))
            continue;
        const LayerId mask = m_images.GetMask(page, number);
        const bool edited = target.layer == mask;
        const QString name = m_images.GetLayerInfo(mask).name;
        ListRow row{m_images.IsQuickMask(page, number) ? quickSign + name : name, {edited ? u"mask"_s : QString()}};
        row.picture = [this, mask, side] { return m_images.GetLayerThumbNail(mask, side); };
        row.edited = edited ? ListRow::Picture : ListRow::Nothing;
        // Taken before the row is added, so the size is the index this row will get.
        if (edited)
            current = int(rows.size());
        rows += row;
        m_numbers += number;
    }
    m_list->SetRows(rows, current);
}

} // namespace retouch
