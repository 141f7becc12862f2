/*
 * Offers the actions other than the edited one, with steps, in a box and the steps of the chosen
 * one in a list. The constructor loads each action once and copies its steps into a map by name;
 * after that the dialog works from the map alone. A change of the name refills the list, and
 * GetSelectedItems() reads the selection back by row, so rows and stored steps have to keep the
 * same order.
 */
#include "retouch/panels/InsertPlayActionDlg.h"

#include "common/DialogParts.h"
#include "imaging/engine/Texts.h"

#include <QComboBox>
#include <QListWidget>

using namespace engine;

namespace retouch {

CInsertPlayActionDlg::CInsertPlayActionDlg(CQXActionManager &actions, Mode mode, const QString &edited,
                                           std::function<QString(const ActionItem &)> shownName, QWidget *owner)
    : QDialog(owner), m_mode(mode), m_shownName(std::move(shownName)), m_names(new QComboBox), m_items(new QListWidget)
{
    setWindowTitle(mode == Mode::TakeItems ? NumberedText(772)
                                           : InLanguage(u"アクションの再生を挿入", u"Insert Action"));
    for (const QString &name : actions.QueryActions()) {
        if (name.compare(edited, Qt::CaseInsensitive) == 0)
            continue;
        const auto action = actions.LoadAction(name);
        if (!action)
            continue; // told when somebody chooses it in the panel
        QList<ActionItem> items;
        // Items count from 1, up to and including itemCount.
        for (int i = 1; i <= actions.GetActionInfo(*action).itemCount; ++i)
            items += *actions.GetActionItemInfo(*action, i);
        (void)actions.DeleteAction(*action, false);
        // An action without steps goes into neither the map nor the box, so HasActions() is false
        // when nothing is left to choose.
        if (items.isEmpty())
            continue;
        m_steps.insert(name, items);
        m_names->addItem(name);
    }
    auto *label = MakeLabel(InLanguage(u"アクション(&A):", u"&Action:"), m_names);
    auto *row = InRow({label, {m_names, 1}});
    m_items->setSelectionMode(mode == Mode::TakeItems ? QAbstractItemView::MultiSelection
                                                      : QAbstractItemView::NoSelection);
    if (mode == Mode::PlayAction)
        m_items->setFocusPolicy(Qt::NoFocus);
    QDialogButtonBox *buttons = MakeOkCancel(this);
    m_ok = buttons->button(QDialogButtonBox::Ok);
    MakeColumn(this, {row, {m_items, 1}, buttons});
    // Connected only now because the first addItem() above already changes the current index, and
    // ShowItems() needs m_ok, which is set just before. The first filling is therefore called by
    // hand below.
    connect(m_names, &QComboBox::currentIndexChanged, this, &CInsertPlayActionDlg::ShowItems);
    connect(m_items, &QListWidget::itemSelectionChanged, this,
            [this] { m_ok->setEnabled(m_mode == Mode::PlayAction || !m_items->selectedItems().isEmpty()); });
    ShowItems();
    resize(360, 380);
}

void CInsertPlayActionDlg::ShowItems()
{
    m_items->clear();
    for (const ActionItem &item : m_steps.value(m_names->currentText()))
        m_items->addItem(m_shownName(item));
    // The new rows start unselected, so in TakeItems mode OK stays off until a step is selected.
    m_ok->setEnabled(m_mode == Mode::PlayAction);
}

QList<ActionItem> CInsertPlayActionDlg::GetSelectedItems() const
{
    QList<ActionItem> chosen;
    // Row i of the list shows items[i]. An unknown or empty name gives an empty list, and then no
    // row is asked for.
    const QList<ActionItem> items = m_steps.value(GetActionName());
    for (int i = 0; i < items.size(); ++i)
        if (m_items->item(i)->isSelected())
            chosen += items[i];
    return chosen;
}

} // namespace retouch
