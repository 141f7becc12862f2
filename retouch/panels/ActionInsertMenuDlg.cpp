/*
 * Waits for one menu command and reports it as a step of an action. The constructor locks panels
 * and other images and hands the registry a callback; the callback builds the step, closes the
 * dialog and emits picked. End undoes the locking and the callback once the dialog has finished,
 * and the destructor covers the case where it never did.
 */
#include "retouch/panels/ActionInsertMenuDlg.h"

#include "common/DialogParts.h"
#include "common/Look.h"
#include "common/commands/CommandRegistry.h"
#include "imaging/engine/Texts.h"

#include <QDialogButtonBox>
#include <QDockWidget>
#include <QLabel>
#include <QMainWindow>
#include <QMdiArea>
#include <QMdiSubWindow>
#include <QMenu>
#include <QPushButton>

using namespace Qt::StringLiterals;
using namespace engine;

namespace retouch {

namespace {

// The titles of the menus down to the command; false when it is not below.
bool findPath(const QList<QAction *> &entries, const QAction *command, QStringList &path)
{
    // The menus are walked recursively, and the first place where the command occurs decides the
    // path.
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
    // Without a main window, or for a command outside its menus, the name is empty, and
    // OnMenuCommandPicked takes that as nothing to insert.
    if (!window || !findPath(window->menuWidget()->actions(), command, path))
        return {};
    QString name = NumberedText(310);
    name.replace(name.lastIndexOf(u"%s"_s), 2, path.join(u'-'));
    return name.replace(name.indexOf(u"%s"_s), 2, CommandRegistry::PlainCaption(command->text()));
}

CActionInsertMenuDlg::CActionInsertMenuDlg(CommandRegistry &commands, QWidget *mainWindow)
    : QDialog(mainWindow), m_commands(commands), m_window(mainWindow)
{
    // The dialog deletes itself when closed, so a pointer to it must not be kept beyond that.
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

    for (QDockWidget *panel : m_window->findChildren<QDockWidget *>())
        m_locked += panel;
    if (const auto *area = m_window->findChild<QMdiArea *>())
        for (QMdiSubWindow *image : area->subWindowList())
            if (image != area->currentSubWindow())
                m_locked += image;
    // Keeps just what this dialog itself disables, so that End restores the earlier state.
    // QPointer is needed because a window may be destroyed before then.
    m_locked.removeIf([](const QPointer<QWidget> &part) { return !part->isEnabled(); });
    for (const QPointer<QWidget> &part : m_locked)
        part->setEnabled(false);
    m_commands.Pick([this](int id) { OnMenuCommandPicked(id); });
    connect(this, &QDialog::finished, this, &CActionInsertMenuDlg::End);
}

CActionInsertMenuDlg::~CActionInsertMenuDlg()
{
    if (m_picking) // the program ends
        m_commands.Pick({});
}

// Clearing m_picking tells the destructor that the callback is already taken back.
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
    // The name is cut to NameLimit characters, so a deep menu path can lose its end.
    item.name = MenuItemName(*m_window, m_commands.action(id)).left(CQXActionManager::NameLimit);
    // Closing comes first so that the main window is usable again when picked is emitted; item is
    // a local and outlives the call.
    accept();
    if (!item.name.isEmpty())
        emit picked(item);
}

} // namespace retouch
