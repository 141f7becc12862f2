/*
 * Holds the dialogs around recorded actions: import and export through a file prompt, the name and
 * shortcut of an action, and two ways to gain new steps. CActionInsertMenuDlg diverts the next
 * command from the registry and emits it as a step, while CInsertPlayActionDlg loads the other
 * actions up front and offers them by name with their steps. The callers supply the check of name
 * and key and the function that words a step.
 */
#include "retouch/panels/ActionDialogs.h"

#include "common/DialogParts.h"
#include "common/Edits.h"
#include "common/FileDialog.h"
#include "common/Look.h"
#include "common/Messages.h"
#include "common/commands/CommandRegistry.h"
#include "imaging/engine/Texts.h"
#include "platform/Paths.h"

#include <QDialogButtonBox>
#include <QDockWidget>
#include <QFormLayout>
#include <QLabel>
#include <QListWidget>
#include <QMainWindow>
#include <QMdiArea>
#include <QMdiSubWindow>
#include <QMenu>
#include <QPushButton>
#include <QStandardPaths>

using namespace Qt::StringLiterals;
using namespace engine;

namespace retouch {

static QString chooseFile(QWidget *owner, int title, bool save, const QString &name = {})
{
    const TextTable &texts = TextTable::shared();
    return PromptFileName(owner, {.save = save,
                                  .title = texts.text(title),
                                  .folder = QStandardPaths::writableLocation(QStandardPaths::DocumentsLocation),
                                  .name = name,
                                  .filters = texts.text(318) + u'|'});
}

// An empty path means that no file was chosen and ends quietly. The name is dereferenced only
// after ShowFailure has reported no failure.
QString ImportActionFile(Engine &engine, QWidget *owner)
{
    const QString path = chooseFile(owner, 320, false);
    if (path.isEmpty())
        return {};
    const auto name = engine.actions.ImportAction(path);
    return ShowFailure(owner, name, path) ? QString() : *name;
}

void ExportActionFile(Engine &engine, const QString &name, QWidget *owner)
{
    const QString path = chooseFile(owner, 319, true, AsFileName(name));
    if (!path.isEmpty())
        ShowFailure(owner, engine.actions.ExportAction(path, name), path);
}

CActionOptionDlg::CActionOptionDlg(const QString &title, const QString &name, const QKeySequence &key, Check check,
                                   QWidget *owner)
    : QDialog(owner), m_check(std::move(check)), m_name(new CQXCharEdit), m_key(new KeyEdit(key))
{
    setWindowTitle(title);
    m_name->setMaxLength(engine::CQXActionManager::TypedNameLimit);
    m_name->setText(name);
    m_name->selectAll();
    m_name->setMinimumWidth(260);
    auto *form = new QFormLayout(this);
    form->addRow(InLanguage(u"アクション名(&N):", u"&Name:"), m_name);
    form->addRow(InLanguage(u"ショートカット(&S):", u"&Shortcut:"), m_key);
    form->addRow(MakeOkCancel(this));
}

QString CActionOptionDlg::GetName() const
{
    return m_name->GetNormalizedText();
}

QKeySequence CActionOptionDlg::GetKey() const
{
    return m_key->keySequence();
}

// Closes the dialog only when the name is valid and m_check has returned an empty text. Otherwise
// it stays open with what was typed, so the user can correct it.
void CActionOptionDlg::accept()
{
    if (!m_name->Validate())
        return;
    if (const QString fault = m_check(GetName(), GetKey()); !fault.isEmpty()) {
        AppMessageBox(this, fault, QMessageBox::Warning);
        return;
    }
    QDialog::accept();
}

namespace {

// The titles of the menus down to the command; false when it is not below.
bool findPath(const QList<QAction *> &entries, const QAction *command, QStringList &path)
{
    // Searches depth first. A title is added before going into its menu and removed when the
    // command is not there, so on success path holds just the titles from the outermost menu
    // inwards.
    for (const QAction *entry : entries) {
        if (entry == command)
            return true;
        if (!entry->menu())
            continue;
        path += CommandRegistry::PlainCaption(entry->text());
        if (findPath(entry->menu()->actions(), command, path))
            return true;
        path.removeLast();
    }
    return false;
}

} // namespace

QString MenuItemName(const QWidget &mainWindow, const QAction *command)
{
    const auto *window = qobject_cast<const QMainWindow *>(&mainWindow);
    QStringList path;
    if (!window || !findPath(window->menuWidget()->actions(), command, path))
        return {};
    // The last %s of the text takes the menus and the first one the command. Menus "View" and
    // "Panels" are joined as "View-Panels"; a command that lies directly in the menu bar leaves
    // that part empty.
    QString name = NumberedText(310);
    name.replace(name.lastIndexOf(u"%s"_s), 2, path.join(u'-'));
    return name.replace(name.indexOf(u"%s"_s), 2, CommandRegistry::PlainCaption(command->text()));
}

CActionInsertMenuDlg::CActionInsertMenuDlg(CommandRegistry &commands, QWidget *mainWindow)
    : QDialog(mainWindow), m_commands(commands), m_window(mainWindow)
{
    setAttribute(Qt::WA_DeleteOnClose);
    setWindowTitle(NumberedText(311));
    auto *icon = new QLabel;
    icon->setPixmap(Icon(u"select"_s).pixmap(24, 24));
    auto *row = InRow({icon,
                       {new QLabel(InLanguage(u"挿入するメニュー項目をマウスでクリックしてください。",
                                              u"Click the menu command to insert with the mouse.")),
                        1}},
                      Space::around);
    auto *buttons = new QDialogButtonBox;
    QPushButton *cancel = buttons->addButton(InLanguage(u"キャンセル", u"Cancel"), QDialogButtonBox::RejectRole);
    cancel->setAutoDefault(false); // Enter chooses nothing
    connect(buttons, &QDialogButtonBox::rejected, this, &QDialog::reject);
    MakeColumn(this, {row, buttons});

    // The panels and all images but the current one are locked while the dialog waits; the current
    // image stays usable.
    for (QDockWidget *panel : m_window->findChildren<QDockWidget *>())
        m_locked += panel;
    if (const auto *area = m_window->findChild<QMdiArea *>())
        for (QMdiSubWindow *image : area->subWindowList())
            if (image != area->currentSubWindow())
                m_locked += image;
    // Parts that were disabled already are dropped from the list, or End would enable them.
    m_locked.removeIf([](const QPointer<QWidget> &part) { return !part->isEnabled(); });
    for (const QPointer<QWidget> &part : m_locked)
        part->setEnabled(false);
    // From here on the registry holds a callback to this dialog, which End or the destructor must
    // take back.
    m_commands.Pick([this](int id) { OnMenuCommandPicked(id); });
    connect(this, &QDialog::finished, this, &CActionInsertMenuDlg::End);
}

// Without a finished signal End has not run, and the registry would keep a callback to a destroyed
// dialog.
CActionInsertMenuDlg::~CActionInsertMenuDlg()
{
    if (m_picking) // the program ends
        m_commands.Pick({});
}

// Runs for accept and reject alike. The list is emptied as it is read, and a part destroyed in the
// meantime is a null QPointer and is skipped.
void CActionInsertMenuDlg::End()
{
    m_picking = false;
    m_commands.Pick({});
    for (const QPointer<QWidget> &part : std::exchange(m_locked, {}))
        if (part)
            part->setEnabled(true);
}

void CActionInsertMenuDlg::OnMenuCommandPicked(int id)
{
    ActionItem item;
    item.kind = ActionItem::MenuCommand;
    item.commandId = id;
    item.name = MenuItemName(*m_window, m_commands.action(id)).left(CQXActionManager::NameLimit);
    // accept() emits finished, so End has released the registry and the locked parts before
    // receivers of picked run. The dialog is deleted later, not inside this call. A command found
    // in no menu closes the dialog without a step.
    accept();
    if (!item.name.isEmpty())
        emit picked(item);
}

CInsertPlayActionDlg::CInsertPlayActionDlg(CQXActionManager &actions, Mode mode, const QString &edited,
                                           std::function<QString(const ActionItem &)> shownName, QWidget *owner)
    : QDialog(owner), m_mode(mode), m_shownName(std::move(shownName)), m_names(new QComboBox), m_items(new QListWidget)
{
    setWindowTitle(mode == Mode::TakeItems ? NumberedText(772)
                                           : InLanguage(u"アクションの再生を挿入", u"Insert Action"));
    for (const QString &name : actions.QueryActions()) {
        // The edited action is left out, whatever the case of its letters, so it cannot become a
        // step of itself.
        if (name.compare(edited, Qt::CaseInsensitive) == 0)
            continue;
        const auto action = actions.LoadAction(name);
        if (!action)
            continue; // told when somebody chooses it in the panel
        QList<ActionItem> items;
        // Items are numbered from 1 to itemCount inclusive.
        for (int i = 1; i <= actions.GetActionInfo(*action).itemCount; ++i)
            items += *actions.GetActionItemInfo(*action, i);
        (void)actions.DeleteAction(*action, false);
        // Actions without steps are not offered, which is what lets HasActions go by m_steps
        // alone.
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
    // Connected after the names are filled in, because ShowItems uses m_ok, which is set just
    // above. The first list is therefore filled by the direct call below.
    connect(m_names, &QComboBox::currentIndexChanged, this, &CInsertPlayActionDlg::ShowItems);
    connect(m_items, &QListWidget::itemSelectionChanged, this,
            [this] { m_ok->setEnabled(m_mode == Mode::PlayAction || !m_items->selectedItems().isEmpty()); });
    ShowItems();
    resize(360, 380);
}

// Rows are added in the order of m_steps, and GetSelectedItems relies on row i being step i. The
// new list has no selection, so OK starts disabled when steps are to be taken.
void CInsertPlayActionDlg::ShowItems()
{
    m_items->clear();
    for (const ActionItem &item : m_steps.value(m_names->currentText()))
        m_items->addItem(m_shownName(item));
    m_ok->setEnabled(m_mode == Mode::PlayAction);
}

// The steps come in the order of their action, not in that of the clicks. In PlayAction mode
// nothing can be selected and the list is empty.
QList<ActionItem> CInsertPlayActionDlg::GetSelectedItems() const
{
    QList<ActionItem> chosen;
    const QList<ActionItem> items = m_steps.value(GetActionName());
    for (int i = 0; i < items.size(); ++i)
        if (m_items->item(i)->isSelected())
            chosen += items[i];
    return chosen;
}

} // namespace retouch
