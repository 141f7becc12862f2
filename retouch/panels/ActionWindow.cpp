/*
 * Lists the stored actions and the steps of the chosen one, and turns the panel's commands into
 * calls of the action manager. Choosing an action releases the one loaded under m_action, loads
 * the new one and rebuilds the steps and their values. Recording and playing are only started
 * here: their progress comes back through OnActionEvent, which renews m_state, and the rules that
 * enable commands read m_state. Rows count from 0 but the manager's items from 1, so calls add 1
 * to a row and events subtract 1 from an item.
 */
#include "retouch/panels/ActionWindow.h"

#include "common/DialogParts.h"
#include "common/Look.h"
#include "common/Messages.h"
#include "common/commands/CommandRegistry.h"
#include "platform/Paths.h"
#include "platform/Settings.h"
#include "retouch/commands/Cmd.h"
#include "retouch/commands/CommandParts.h"
#include "retouch/commands/ItemNames.h"
#include "retouch/commands/Keywords.h"
#include "retouch/panels/SidePanel.h"

#include <QComboBox>
#include <QKeyEvent>
#include <QLabel>
#include <QRegularExpression>
#include <QShortcut>
#include <QSplitter>
#include <QToolBar>
#include <QTreeWidget>

using namespace Qt::StringLiterals;
using namespace engine;

namespace retouch {

namespace {

// Entries of the list of actions that do something else.
enum Entry { Name, Options, ImportEntry, ExportEntry };

const QString settingsName = u"Belcor/DRAVO_R/10.00"_s, lastKey = u"Actions/LastSelectAction"_s,
              splitKey = u"Actions/Split"_s;

// ShownName and GoesOnAfter recognise a stop by commandId and not by its name, so a stop recorded
// in another language is still found.
ActionItem stopItem()
{
    ActionItem item;
    item.kind = ActionItem::MenuCommand;
    item.name = item.keyword = NumberedText(297);
    item.commandId = ActionItem::StopCommand;
    return item;
}

QString playName(const QString &action)
{
    return NumberedText(296).replace(u"%s"_s, action);
}

} // namespace

QString copyNameOf(const QString &name, const QStringList &others)
{
    return CopyNameOf(name, others, NumberedText(303), CQXActionManager::TypedNameLimit);
}

// The actions, and below them commands. Keys never run those unseen: they open the list.
class ActionList : public QComboBox
{
protected:
    void keyPressEvent(QKeyEvent *event) override
    {
        const int key = event->key();
        // Home to PageDown are one unbroken run of Qt key codes that also holds End and the four
        // arrows. These and F4 open the list; other keys are ignored and so go on to the parent
        // widget.
        const bool moves = key >= Qt::Key_Home && key <= Qt::Key_PageDown;
        moves || key == Qt::Key_F4 ? showPopup() : event->ignore();
    }
};

CQXActionWindow::CQXActionWindow(engine::Engine &engine, CommandRegistry &commands, QWidget *mainWindow)
    : m_keysOf(mainWindow), m_engine(engine), m_actions(engine.actions), m_commands(commands), m_names(new ActionList),
      m_items(new RowList(RowList::Shape::Steps)), m_params(new QTreeWidget)
{
    // Keeps a long action name from widening the panel, as the box's size hint does not follow its
    // contents.
    m_names->setSizeAdjustPolicy(QComboBox::AdjustToMinimumContentsLengthWithIcon);
    auto *row = InRow({new QLabel(InLanguage(u"アクション:", u"Action:")), {m_names, 1}}, Space::rows);
    row->setContentsMargins(12, 8, 12, 8);
    m_items->SetMovable(true);
    m_params->setHeaderLabels({NumberedText(305), NumberedText(306)});
    m_params->setRootIsDecorated(false);
    m_params->setSelectionMode(QAbstractItemView::NoSelection);
    m_params->setFocusPolicy(Qt::NoFocus);
    m_params->setFrameShape(QFrame::NoFrame);
    m_params->setColumnWidth(0, 120);
    m_params->setMinimumHeight(24);
    auto *splitter = new QSplitter(Qt::Vertical);
    splitter->addWidget(m_items);
    splitter->addWidget(m_params);
    // restoreState() returns false when nothing usable is stored, as at the first start; the steps
    // and the values then share the height 150 to 100.
    if (!splitter->restoreState(Settings(settingsName).value(splitKey).toByteArray()))
        splitter->setSizes({150, 100});
    connect(splitter, &QSplitter::splitterMoved, this,
            [splitter] { Settings(settingsName).setValue(splitKey, splitter->saveState()); });
    QToolBar *bar = MakePanelBar(commands,
                                 {Cmd::NewAction,
                                  Cmd::DeleteAction,
                                  Cmd::CopyAction,
                                  0,
                                  Cmd::Record,
                                  Cmd::Stop,
                                  Cmd::Play,
                                  0,
                                  {Cmd::InsertStop, Cmd::InsertMenuCommand, Cmd::InsertAction, Cmd::InsertActionItem},
                                  Cmd::DeleteActionItem});
    InColumn(this, {row, {splitter, 1}, bar}, 0, QMargins());

    // activated comes only from the user's choice, so the setCurrentIndex calls and the refilling
    // in FillActions do not lead back into OnEntry.
    connect(m_names, &QComboBox::activated, this, &CQXActionWindow::OnEntry);
    // The rule of DeleteActionItem depends on the current row, so a new choice has to refresh the
    // commands too.
    connect(m_items, &RowList::chosen, this, [this] {
        ShowParams();
        m_commands.refresh();
    });
    connect(m_items, &RowList::clicked, this, [this](int item, RowList::Place place, int mark) {
        if (place == RowList::Place::Mark)
            OnClick(item, mark);
    });
    connect(m_items, &RowList::opened, this, [this](int item) { // this step alone
        if (m_state == ActionState::Idle)
            Tell(m_actions.PlayActionItem(m_action, item + 1));
    });
    // The rows are rebuilt from the manager only after the move has succeeded, and the moved step
    // stays current.
    connect(m_items, &RowList::moved, this, [this](int from, int to) {
        if (Tell(m_actions.MoveActionItem(m_action, from + 1, to + 1)))
            ShowItems(to);
    });
    ShowMenuOf(m_items, m_commands, 556);
    connect(&m_actions, &CQXActionManager::failed, this, &CQXActionWindow::failed);
    // Without an image ShowParams cannot ask a command for its specs and leaves m_paramsOf at
    // None. The first refresh with an active image fills the table again; once a step is shown
    // that way, m_paramsOf holds the image and later refreshes leave the table alone.
    connect(&m_commands, &CommandRegistry::refreshed, this, [this] { // commands name their values with an image
        if (m_paramsOf == ImageId::None && m_engine.images.GetActiveImage() != ImageId::None)
            ShowParams();
    });
    // Commands are bound first because FillActions ends in ShowItems, which refreshes them.
    BindCommands();
    FillActions(Settings(settingsName).value(lastKey).toString());
    RenewShortcuts();
}

// Sends a failure out through failed() and returns whether the call succeeded, so that callers can
// renew the view only after a success.
bool CQXActionWindow::Tell(const Result<> &done)
{
    if (!done)
        emit failed(done.error());
    return bool(done);
}

void CQXActionWindow::BindCommands()
{
    // What stands in the way of a command; "" for nothing.
    using Rule = std::function<QString()>;
    // The rule is evaluated whenever the state is asked for. An empty text makes the command
    // available; another one is handed on as the reason why it is not.
    const auto bind = [this](int id, std::function<void()> run, Rule obstacle) {
        m_commands.bind(id, std::move(run), [obstacle = std::move(obstacle)] {
            const QString reason = obstacle();
            return ::CommandState{reason.isEmpty(), {}, {}, reason};
        });
    };
    const Rule busy = [this] {
        return m_state == ActionState::Idle
                   ? QString()
                   : InLanguage(u"記録や再生を停止すると使えます。", u"Stop the action first.");
    };
    // A missing action is named before a busy state. Copy, Delete, Record and Play therefore need
    // both a chosen action and an idle state.
    const Rule unchosen = [this, busy] {
        return m_action == ActionId::None
                   ? InLanguage(u"「新規アクション」でアクションを作ると使えます。", u"Make an action first.")
                   : busy();
    };
    const Rule notRecording = [this] {
        return m_state == ActionState::Recording
                   ? QString()
                   : InLanguage(u"アクションの記録中に使えます。", u"Start recording first.");
    };
    // Counts the stored actions, the current one included, so two are needed before there is
    // another to insert. Recording is required on top of that.
    const Rule alone = [this, notRecording] {
        return m_actions.QueryActions().size() > 1
                   ? notRecording()
                   : InLanguage(u"アクションが2つ以上あると使えます。", u"This takes two actions or more.");
    };
    bind(
        Cmd::NewAction, [this] { NewAction(); }, busy);
    bind(
        Cmd::CopyAction, [this] { CopyAction(); }, unchosen);
    bind(
        Cmd::DeleteAction, [this] { DeleteAction(); }, unchosen);
    bind(
        Cmd::Record, [this] { Tell(m_actions.BeginRecordAction(m_action)); }, unchosen);
    bind(
        Cmd::Stop, [this] { Tell(m_actions.StopAction(m_action)); },
        [this] {
            return m_state != ActionState::Idle ? QString()
                                                : InLanguage(u"記録中か再生中に使えます。", u"No action is running.");
        });
    bind(
        Cmd::Play,
        [this] {
            // Begins at the current step, or at item 1 when no row is current. If that step is an
            // enabled stop with steps behind it, GoesOnAfter adds 1, or playing would halt at the
            // same stop again: a stop in row 2 is item 3, and playing begins at item 4.
            // OnActionEvent uses m_playedFrom to return to this place.
            m_playedFrom = std::max(0, m_items->CurrentRow()) + 1;
            m_playedFrom += GoesOnAfter(m_playedFrom - 1);
            Tell(m_actions.PlayAction(m_action, m_playedFrom));
        },
        [this, unchosen] {
            const QString reason = unchosen();
            return reason.isEmpty() && !m_items->RowCount()
                       ? InLanguage(u"このアクションに操作を記録すると使えます。", u"Record something first.")
                       : reason;
        });
    bind(
        Cmd::InsertStop, [this] { Insert(stopItem()); }, notRecording);
    bind(
        Cmd::InsertMenuCommand, [this] { InsertMenuCommand(); }, notRecording);
    bind(
        Cmd::InsertAction, [this] { InsertOther(CInsertPlayActionDlg::Mode::PlayAction); }, alone);
    bind(
        Cmd::InsertActionItem, [this] { InsertOther(CInsertPlayActionDlg::Mode::TakeItems); }, alone);
    bind(
        Cmd::DeleteActionItem,
        [this] {
            // The rule below asks for a current row, and the dereference of the step's info relies
            // on it.
            const int item = m_items->CurrentRow();
            const QString name = ShownName(*m_actions.GetActionItemInfo(m_action, item + 1));
            // RowCount() still includes the deleted step until ShowItems rebuilds the list, so the
            // last remaining row is RowCount() - 2. Deleting row 4 of 5 makes row 3 current,
            // deleting row 1 keeps row 1, and deleting the only step gives -1, no row.
            if (AskBeforeLoss(window(), InLanguage(u"「%1」を削除しますか？", u"Delete \"%1\"?").arg(name)) &&
                Tell(m_actions.DeleteActionItem(m_action, item + 1)))
                ShowItems(std::min(item, m_items->RowCount() - 2));
        },
        [this, busy] {
            // Steps can be deleted while recording as well; only playing blocks it.
            return m_state == ActionState::Playing ? busy()
                   : m_items->CurrentRow() < 0 ? InLanguage(u"項目を選ぶと使えます。", u"Choose a step first.")
                                               : QString();
        });
}

// ---- The list of actions

void CQXActionWindow::FillActions(const QString &chosen)
{
    // The kind of entry is stored as item data, so OnEntry can tell an action from the other
    // entries whatever the action is called. Options and Export need an action and appear only
    // when there is one.
    const QStringList names = m_actions.QueryActions();
    m_names->clear();
    for (const QString &name : names)
        m_names->addItem(name, Name);
    if (!names.isEmpty()) {
        m_names->insertSeparator(m_names->count());
        m_names->addItem(NumberedText(317), Options);
        m_names->insertSeparator(m_names->count());
    }
    m_names->addItem(NumberedText(316), ImportEntry);
    if (!names.isEmpty())
        m_names->addItem(NumberedText(315), ExportEntry);
    // The name must match whole but not in case: escape() takes its characters literally, and the
    // anchors keep "Blur" from finding "Blur 2". A name that is not found gives -1, which max()
    // turns into the first action. With no actions value() returns an empty name, and nothing is
    // chosen.
    const qsizetype at = names.indexOf(
        QRegularExpression(QRegularExpression::anchoredPattern(QRegularExpression::escape(chosen)),
                           QRegularExpression::CaseInsensitiveOption));
    SelectActionByName(names.value(std::max<qsizetype>(0, at)));
}

void CQXActionWindow::Renew()
{
    // If the chosen action has gone from the store, FillActions falls back to the first one.
    FillActions(GetSelectedActionName());
    RenewShortcuts();
}

void CQXActionWindow::SelectActionByName(const QString &name)
{
    // The loaded action is released even when the same one is chosen again, so its steps are
    // loaded anew. If loading fails, m_action stays None while the name remains chosen in the box
    // and in the settings.
    if (m_action != ActionId::None)
        (void)m_actions.DeleteAction(m_action, false); // the stored one stays
    m_action = ActionId::None;
    m_names->setCurrentIndex(name.isEmpty() ? -1 : m_names->findText(name, Qt::MatchFixedString));
    if (!name.isEmpty()) {
        const auto loaded = m_actions.LoadAction(name);
        if (loaded)
            m_action = *loaded;
        else
            emit failed(loaded.error());
    }
    Settings(settingsName).setValue(lastKey, name);
    m_state = m_actions.GetActionState(m_action); // what was being recorded has ended when it was released
    m_names->setEnabled(m_state == ActionState::Idle);
    ShowItems(0);
}

QString CQXActionWindow::GetSelectedActionName() const
{
    return m_action == ActionId::None ? QString() : m_actions.GetActionName(m_action);
}

void CQXActionWindow::OnEntry(int index)
{
    const auto entry = Entry(m_names->itemData(index).toInt());
    if (entry == Name)
        return SelectActionByName(m_names->itemText(index));
    // Options, Import and Export are not actions, so the box returns to the loaded action before a
    // dialog opens.
    m_names->setCurrentIndex(m_names->findText(GetSelectedActionName()));
    entry == Options       ? EditOptions()
    : entry == ImportEntry ? Import()
                           : ExportActionFile(m_engine, GetSelectedActionName(), window());
}

QString CQXActionWindow::FaultOf(const QString &name, const QKeySequence &key, const QString &old) const
{
    // old is the name of the action being edited, which may keep it or change only its case, as
    // from "blur" to "Blur". NewAction passes an empty old, so a name already taken is reported. A
    // fault of the name is told before one of the key.
    if (name.compare(old, Qt::CaseInsensitive) != 0 && m_actions.QueryActions().contains(name, Qt::CaseInsensitive))
        return InLanguage(u"「%1」という名前のアクションが既にあります。別の名前を入力してください。",
                          u"There is already an action named \"%1\".")
            .arg(name);
    // RenewShortcuts puts the action's name into whatsThis. A key that the edited action already
    // has is recognised by it, and KeyOwner is not asked; nor is it for an empty key.
    const bool keeps = std::ranges::any_of(
        m_shortcuts, [&](const QShortcut *shortcut) { return shortcut->key() == key && shortcut->whatsThis() == old; });
    const QString owner = key.isEmpty() || keeps ? QString() : m_commands.KeyOwner(key);
    return owner.isEmpty() ? owner
                           : InLanguage(u"このキーは「%1」に割り当てられています。別のキーを指定してください。",
                                        u"This key belongs to \"%1\".")
                                 .arg(owner);
}

void CQXActionWindow::RenewShortcuts()
{
    // The shortcuts are built anew as a whole, because each one holds the action's name as it was
    // when the shortcut was made.
    qDeleteAll(m_shortcuts);
    m_shortcuts.clear();
    for (const QString &name : m_actions.QueryActions()) {
        const auto action = m_actions.LoadAction(name);
        if (!action)
            continue; // it is told when somebody chooses it
        const QKeySequence key(m_actions.GetActionInfo(*action).shortcut);
        // The key is stored within the action, so each action is loaded just to read it. The
        // chosen one must not be released here, as m_action still refers to it.
        if (*action != m_action)
            (void)m_actions.DeleteAction(*action, false);
        if (key.isEmpty())
            continue;
        auto *shortcut = new QShortcut(key, m_keysOf); // the panel itself can be closed
        shortcut->setContext(Qt::ApplicationShortcut);
        shortcut->setWhatsThis(name);
        connect(shortcut, &QShortcut::activated, this, [this, name] {
            // While something is recorded or played the key does nothing, since SelectActionByName
            // would release the running action. Otherwise choosing the action makes its first row
            // current, and Play starts from there.
            if (m_state != ActionState::Idle)
                return;
            SelectActionByName(name);
            m_commands.execute(Cmd::Play);
        });
        m_shortcuts += shortcut;
    }
}

void CQXActionWindow::NewAction()
{
    const QString title = CommandRegistry::PlainCaption(m_commands.action(Cmd::NewAction)->text());
    const QStringList names = m_actions.QueryActions();
    // The numbered text has %d where FreeName takes %2. Names are compared without case, as in
    // FaultOf, so the proposed name does not clash with a stored one.
    const QString name = FreeName(NumberedText(313),
                                  [&](const QString &free) { return names.contains(free, Qt::CaseInsensitive); },
                                  {NumberedText(314).replace(u"%d"_s, u"%2"_s)});
    CActionOptionDlg dialog(
        title, name, {}, [this](const QString &name, const QKeySequence &key) { return FaultOf(name, key, {}); },
        window());
    if (dialog.exec() != QDialog::Accepted)
        return;
    const auto made = m_actions.CreateAction(dialog.GetName());
    if (!made)
        return emit failed(made.error());
    // The shortcut is stored in a second step, after the action exists. Then the loaded action is
    // released with its stored one kept, and FillActions loads it again as the chosen one.
    ActionInfo info = m_actions.GetActionInfo(*made);
    info.shortcut = dialog.GetKey().toString();
    Tell(m_actions.UpdateAction(*made, info, dialog.GetName()));
    (void)m_actions.DeleteAction(*made, false);
    FillActions(dialog.GetName());
    RenewShortcuts();
}

void CQXActionWindow::EditOptions()
{
    const QString old = GetSelectedActionName();
    ActionInfo info = m_actions.GetActionInfo(m_action);
    CActionOptionDlg dialog(
        NumberedText(317).remove(u"..."_s), old, QKeySequence(info.shortcut),
        [this, old](const QString &name, const QKeySequence &key) { return FaultOf(name, key, old); }, window());
    if (dialog.exec() != QDialog::Accepted)
        return;
    // Only the shortcut is replaced in the info read above, so its other fields go back unchanged.
    info.shortcut = dialog.GetKey().toString();
    const bool changed = Tell(m_actions.UpdateAction(m_action, info, dialog.GetName()));
    // After a failed update the action is still to be found under its old name.
    FillActions(changed ? dialog.GetName() : old);
    RenewShortcuts();
}

void CQXActionWindow::CopyAction()
{
    const QString name = copyNameOf(GetSelectedActionName(), m_actions.QueryActions());
    const auto made = m_actions.CreateAction(name);
    if (!made)
        return emit failed(made.error());
    // An untouched Result counts as success, which lets the loop start; the first failure ends it.
    // !done then has DeleteAction remove the stored copy too, while after a success only the
    // loaded one is released.
    Result<> done;
    for (int i = 1; done && i <= m_actions.GetActionInfo(m_action).itemCount; ++i)
        done = m_actions.RecordActionItem(*made, 0, *m_actions.GetActionItemInfo(m_action, i));
    (void)m_actions.DeleteAction(*made, !done); // half a copy is none
    // Only the steps are copied and not the shortcut, so the shortcuts need no renewal.
    if (Tell(done))
        FillActions(name);
}

void CQXActionWindow::DeleteAction()
{
    const QString name = GetSelectedActionName();
    if (!AskBeforeLoss(window(), InLanguage(u"「%1」を削除しますか？", u"Delete \"%1\"?").arg(name)))
        return;
    // Taken before the list is refilled. Actions stand first in the box, so the row is also an
    // index into their names: deleting row 2 of 3 chooses row 1, deleting row 0 chooses the one
    // that moves up. With none left the index is -1 and value() gives an empty name.
    const int row = m_names->currentIndex();
    if (!Tell(m_actions.DeleteAction(m_action, true)))
        return;
    // The action is already gone, so SelectActionByName must not release it a second time.
    m_action = ActionId::None;
    const QStringList left = m_actions.QueryActions();
    FillActions(left.value(std::min<qsizetype>(row, left.size() - 1)));
    RenewShortcuts();
}

void CQXActionWindow::Import()
{
    if (const QString name = ImportActionFile(m_engine, window()); !name.isEmpty()) {
        FillActions(name);
        RenewShortcuts();
    }
}

// ---- Steps

void CQXActionWindow::ShowItems(int current)
{
    QList<ListRow> rows;
    for (int i = 1; i <= m_actions.GetActionInfo(m_action).itemCount; ++i) {
        const ActionItem item = *m_actions.GetActionItemInfo(m_action, i);
        // Only a step that has a dialog gets the second mark, which tells whether the dialog is to
        // be shown.
        const QString dialog = !item.hasDialog ? QString() : item.showDialog ? u"properties"_s : u"~properties"_s;
        ListRow row{ShownName(item), {item.enabled ? u"check"_s : QString(), dialog}};
        row.soft = !item.enabled;
        rows += row;
    }
    m_items->SetEmptyText(
        m_action == ActionId::None
            ? InLanguage(u"「新規アクション」で操作を記録できます。", u"Record what you do with New Action.")
        : m_state == ActionState::Recording
            ? InLanguage(u"記録中です。コマンドがここに並びます。ツールでの描画や選択は記録されません。",
                         u"Recording: commands are listed here, strokes of tools are not.")
            : InLanguage(u"「記録」を押すと、続く操作がここに並びます。",
                         u"Press Record, and what you do then is listed here."));
    // current is held to the last row: 5 with five rows becomes 4, and with no rows it is -1.
    // ShowParams reads the current row and the rules of the commands read the rows, so both come
    // after SetRows.
    m_items->SetRows(rows, std::min(current, int(rows.size()) - 1));
    ShowParams();
    m_commands.refresh();
}

bool CQXActionWindow::GoesOnAfter(int row) const
{
    // A stop that is switched off does not count, nor does one in the last row, which has nothing
    // behind it. Of five steps a stop in row 2 qualifies, for 3 < 5, and one in row 4 does not.
    const auto item = m_actions.GetActionItemInfo(m_action, row + 1);
    return item && item->enabled && item->commandId == ActionItem::StopCommand && row + 1 < m_items->RowCount();
}

Result<Element> CQXActionWindow::ElementOf(const ActionItem &item) const
{
    // Tools are looked up only among tools; other steps are tried as a filter and then as a
    // command. Callers take a failure to mean that no plug-in element belongs to the step and do
    // not report it.
    if (item.kind == ActionItem::SelectTool)
        return m_engine.plugins.QueryPluginElInfo(PluginKind::Tool, item.plugin, item.element);
    const auto filter = m_engine.plugins.QueryPluginElInfo(PluginKind::Filter, item.plugin, item.element);
    return filter ? filter : m_engine.plugins.QueryPluginElInfo(PluginKind::Command, item.plugin, item.element);
}

// In the user's language, whichever it was recorded in.
QString CQXActionWindow::ShownName(const ActionItem &item) const
{
    // The rules are tried in turn, and the recorded name is the last resort. An element's name is
    // used only if it matches the recorded one; otherwise the later rules decide.
    if (const auto element = ElementOf(item); element && element->name.is(item.name))
        return item.kind == ActionItem::SelectTool ? NumberedText(716) + u" : "_s + element->name.in()
                                                   : element->name.in();
    if (item.kind == ActionItem::PlayAction)
        return playName(item.keyword);
    if (item.commandId == ActionItem::StopCommand)
        return stopItem().name;
    if (item.kind != ActionItem::Command)
        return item.name;
    if (const QString name = ActionNameOf(item.keyword); !name.isEmpty())
        return name;
    const ImageCommand *command = CommandOf(item.keyword);
    return command ? m_commands.caption(command->id) : item.name;
}

void CQXActionWindow::ShowParams()
{
    m_params->clear();
    const auto item = m_actions.GetActionItemInfo(m_action, m_items->CurrentRow() + 1);
    if (!item)
        return;
    const auto element = ElementOf(*item);
    QList<ParamSpec> specs = element ? element->params : QList<ParamSpec>();
    const ImageId image = m_engine.images.GetActiveImage();
    const ImageCommand *command = element ? nullptr : CommandOf(item->keyword);
    // The command's specs depend on an image, so without one the values are shown with no specs
    // from ask. m_paramsOf is then None, on which the connection made in the constructor fills the
    // table later.
    if (command && command->ask && image != ImageId::None)
        specs = command->ask(ContextOf(m_engine, image), item->params);
    if (command && command->id == Cmd::LayerOption)
        specs += blendRow();
    m_paramsOf = image;
    for (const Param &param : item->params.params) {
        const auto [name, value] = ShownValue(param, specs);
        m_params->addTopLevelItem(new QTreeWidgetItem({name, value}));
    }
}

// The first mark switches a step off, the second lets it show its dialog.
void CQXActionWindow::OnClick(int row, int mark)
{
    // This is a copy, so the change counts only once UpdateActionItem has taken it; after a
    // failure the list keeps the old mark. Marks can be changed while recording, but not while
    // playing.
    auto item = m_actions.GetActionItemInfo(m_action, row + 1);
    if (!item || m_state == ActionState::Playing || (mark == 1 && !item->hasDialog))
        return;
    bool &state = mark == 0 ? item->enabled : item->showDialog;
    state = !state;
    if (Tell(m_actions.UpdateActionItem(m_action, row + 1, *item)))
        ShowItems(m_items->CurrentRow());
}

void CQXActionWindow::Insert(const ActionItem &item)
{
    // The list is not renewed here; that is left to ItemRecorded in OnActionEvent.
    Tell(m_actions.RecordActionItem(m_action, 0, item));
}

void CQXActionWindow::InsertMenuCommand()
{
    auto *picker = new CActionInsertMenuDlg(m_commands, window());
    connect(picker, &CActionInsertMenuDlg::picked, this, &CQXActionWindow::Insert);
    // Shown without exec(), because the command is picked from the main window's own menus and
    // bars, which a modal dialog would block.
    picker->show();
}

void CQXActionWindow::InsertOther(CInsertPlayActionDlg::Mode mode)
{
    CInsertPlayActionDlg dialog(
        m_actions, mode, GetSelectedActionName(), [this](const ActionItem &item) { return ShownName(item); }, window());
    // Asked before exec(), so with nothing to choose from only the warning appears.
    if (!dialog.HasActions())
        return (void)AppMessageBox(window(), NumberedText(749), QMessageBox::Warning);
    if (dialog.exec() != QDialog::Accepted)
        return;
    // PlayAction adds a single step that holds the other action's name in keyword, from which
    // ShownName builds its text. TakeItems instead copies the selected steps one by one, in the
    // order the dialog gives them.
    if (mode == CInsertPlayActionDlg::Mode::PlayAction) {
        ActionItem item;
        item.kind = ActionItem::PlayAction;
        item.name = playName(dialog.GetActionName());
        item.keyword = dialog.GetActionName();
        return Insert(item);
    }
    for (const ActionItem &item : dialog.GetSelectedItems())
        Insert(item);
}

void CQXActionWindow::OnActionEvent(CqxWinApp::ActionEvent event, int item)
{
    using Event = CqxWinApp::ActionEvent;
    // Kept because m_state is renewed before the switch, and Ended must know whether it was
    // playing or recording that ended.
    const ActionState before = m_state;
    m_state = m_actions.GetActionState(m_action);
    m_names->setEnabled(m_state == ActionState::Idle);
    switch (event) {
    case Event::ItemPlaying:
        ShowItems(item - 1);
        break;
    case Event::ItemRecorded:
        // CopyAction also records items, into another action and while idle; such items must not
        // move the current row here.
        if (m_state == ActionState::Recording)
            ShowItems(item - 1);
        break;
    case Event::Ended: // ready to be played again from where it began, or to go on behind a stop
        // After a recording the first row becomes current. After playing, a stop with steps behind
        // it stays current, so the next Play continues there; otherwise the row returns to where
        // playing began, item 3 giving row 2. This relies on ItemPlaying having made the last
        // played step current.
        ShowItems(before != ActionState::Playing       ? 0
                  : GoesOnAfter(m_items->CurrentRow()) ? m_items->CurrentRow()
                                                       : m_playedFrom - 1);
        break;
    case Event::Recording:
        // The row stays, but the rows are set again because the text of an empty list differs
        // while recording.
        ShowItems(m_items->CurrentRow());
        break;
    case Event::Playing:
        m_commands.refresh();
    }
}

} // namespace retouch
