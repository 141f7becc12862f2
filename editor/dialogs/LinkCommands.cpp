/*
 * Binds the commands for links and click sounds of the selected object, and follows links. A link
 * goes from Follow to FollowFile, to FollowWebPage or to another page of the board, depending on
 * its kind. Boards and sounds are handed to the callbacks in LinkPlayers, while other files and
 * web pages go to the desktop through Open. The handlers use the selection without testing it, so
 * each relies on the condition that is bound beside it.
 */
#include "editor/dialogs/LinkCommands.h"

#include "common/Messages.h"
#include "editor/commands/Cmd.h"
#include "editor/dialogs/HyperLinkDlg.h"
#include "editor/dialogs/ObjActionDlg.h"
#include "editor/document/MultiDoc.h"
#include "editor/drawobj/Transaction.h"
#include "editor/show/SoundMng.h"
#include "editor/view/CommandBinder.h"
#include "editor/view/MediaStage.h"
#include "platform/Paths.h"

#include <QDesktopServices>
#include <QFileInfo>
#include <QUrl>

using namespace Qt::StringLiterals;

namespace {

// Gives the selected object or null; the conditions in BindLinkCommands test for that, the
// handlers do not.
constexpr auto Editable = SelectedAs<CDrawObj>;

void EditLink(CDrawView &view)
{
    CDrawObj *object = Editable(view);
    CHyperLinkDlg dialog(view.GetBoard(), object->GetHyperLink(), &view);
    if (dialog.exec() != QDialog::Accepted)
        return;
    // Serves inserting and editing alike, since MakeLink builds a whole new link that replaces the
    // present one.
    ChangeObject(view, *object, [&] { object->SetHyperLink(dialog.MakeLink()); });
}

void EditSound(CDrawView &view)
{
    CDrawObj *object = Editable(view);
    CObjAction action = object->Action();
    // An object without a sound starts with the action switched on, so choosing a file is enough
    // to hear it.
    if (action.soundFile.isEmpty())
        action.enabled = true;
    CObjActionDlg dialog(action, &view);
    // Compares with the object and not with the local copy, which may have been switched on above.
    if (dialog.exec() != QDialog::Accepted || dialog.GetAction() == object->Action())
        return;
    ChangeObject(view, *object, [&] { object->Action() = dialog.GetAction(); });
    // Loading comes after the change: if it fails, the object keeps the file name and only a
    // message appears.
    if (!view.GetBoard().Sounds().AddSoundFile(object->Action().soundFile))
        view.ShowMessage(u"サウンドファイルを読み込めません。 [%1]"_s.arg(object->Action().soundFile));
}

// ---- Following links

// A board may come from anybody: what would run needs a yes.
bool IsProgram(const QString &path)
{
    // Cuts trailing blanks and dots before the extension is compared: "x.exe. " becomes "x.exe".
    qsizetype length = path.size(); // Windows starts "x.exe. ", too
    while (length > 0 && (path[length - 1] == u' ' || path[length - 1] == u'.'))
        --length;
    // Two ways to be a program: a listed extension, or no extension at all on a file with
    // permission to execute, as is common on Unix. The second test uses the full path, because it
    // asks the file system.
    return MatchFileExtension(path.left(length),
                              u"*.exe;*.com;*.bat;*.cmd;*.msi;*.ps1;*.vbs;*.js;*.lnk;*.scr;*.jar;*.sh;*.py;"
                              u"*.desktop;*.appimage;*.pif;*.hta;*.vbe;*.jse;*.wsf;*.wsh;*.cpl;*.msc;*.reg;"
                              u"*.url;*.jnlp;*.run;*.pl;*.rb;*.command;*.application;*.appref-ms") ||
           (QFileInfo(path).suffix().isEmpty() && QFileInfo(path).isFile() && QFileInfo(path).isExecutable());
}

// Whoever goes on with Enter has not said yes.
bool MayStart(QWidget *owner, const QString &program)
{
    return AskYesNo(owner, u"次のプログラムを起動しますか？\n[%1]"_s.arg(program), Reply::No) == Reply::Yes;
}

void Open(QWidget *owner, const QUrl &url)
{
    if (!QDesktopServices::openUrl(url))
        AppMessageBox(owner, u"ハイパーリンクに関連したアプリケーションの起動に失敗しました！"_s, QMessageBox::Warning);
}

// Outside a show the pages of the show turn in the window.
CDrawDoc *FindTargetPage(const CDrawDoc &current, const CPageLink &link)
{
    const CMultiDoc &board = *current.GetBoard();
    const int here = board.GetPageIndex(&current);
    // Indexes are collected in rising order, which the binary searches below require.
    QList<int> shown;
    for (int i = 0; i < board.GetPageCount(); ++i)
        if (board.GetPage(i)->IsPageShown())
            shown += i;
    switch (link.GetAction()) {
    case PageTarget::Next: {
        // The current page need not be a shown one. With 0, 2 and 5 shown, page 2 and the hidden
        // page 3 both lead to 5; from 5 there is no next page and the view stays.
        const auto next = std::ranges::upper_bound(shown, here);
        return next == shown.end() ? nullptr : board.GetPage(*next);
    }
    case PageTarget::Previous: {
        // Finds the first shown page not before this one and steps back: with 0, 2 and 5 shown,
        // page 2 leads to 0 and the hidden page 3 to 2.
        const auto next = std::ranges::lower_bound(shown, here);
        return next == shown.begin() ? nullptr : board.GetPage(*(next - 1));
    }
    case PageTarget::First:
    case PageTarget::Home:
        // With no page shown this asks for index -1 instead of reading from an empty list.
        return board.GetPage(shown.value(0, -1));
    case PageTarget::Last:
        return board.GetPage(shown.isEmpty() ? -1 : shown.last());
    default:
        // Otherwise the link names its page by id, so it still finds the page after the order has
        // changed.
        return board.FindPage(link.GetPage());
    }
}

void Follow(CDrawView &view, CommandRegistry &commands, const std::function<void(const QString &board)> &showBoard)
{
    // Needs a single selected object with a link, which the condition of Cmd::OpenLink asks for.
    const CHyperLink &link = *view.GetSingleSelection()->GetHyperLink();
    if (link.GetKind() == CHyperLink::File) {
        FollowFile(&view, view.GetDocument()->ResolvePath(link.GetTarget()),
                   {showBoard, [&view](const QString &sound) { view.Stage().PlaySound(sound, GetFileName(sound)); }});
    } else if (link.GetKind() == CHyperLink::Web) {
        FollowWebPage(&view, link.GetTarget());
    } else if (const auto *to = dynamic_cast<const CPageLink *>(&link)) {
        const int action = to->GetAction();
        // Printing goes through the registry, like a choice of that command by the user.
        if (action == PageTarget::Print || action == PageTarget::PrintPreview)
            commands.execute(action == PageTarget::Print ? Cmd::Print : Cmd::PrintPreview);
        else if (CDrawDoc *page = FindTargetPage(*view.GetDocument(), *to))
            view.SetPage(page);
    }
}

} // namespace

void FollowFile(QWidget *owner, const QString &path, const LinkPlayers &players)
{
    // The order decides: first what is neither file nor folder is told as missing, then boards and
    // sounds go to the players, and only the rest reaches the desktop. MayStart stands behind the
    // test for a program, so a text file opens without a question.
    if (const QFileInfo file(path); !file.isFile() && !file.isDir()) // a device never ends
        AppMessageBox(owner, u"ハイパーリンクに設定されたファイルが存在しません！[%1]"_s.arg(path),
                      QMessageBox::Warning);
    else if (IsBoardFileExt(path))
        players.openBoard(path);
    else if (IsSoundFileExt(path))
        players.playSound(path);
    else if (!IsProgram(path) || MayStart(owner, path))
        Open(owner, QUrl::fromLocalFile(path));
}

void FollowWebPage(QWidget *owner, const QString &address)
{
    const QUrl url = QUrl::fromUserInput(address);
    if (url.scheme() == u"http" || url.scheme() == u"https")
        Open(owner, url);
    else
        AppMessageBox(
            owner,
            u"Webページのアドレスではありません。\nhttps:// で始まるアドレスを入力してください。 [%1]"_s.arg(address),
            QMessageBox::Warning);
}

void BindLinkCommands(const CommandBinder &binder, const std::function<void(const QString &board)> &showBoard)
{
    // The registry is captured by reference and must outlive the binding; showBoard is copied, as
    // it may end with this call.
    binder.Bind(
        Cmd::OpenLink,
        [&commands = binder.Commands(), showBoard](CDrawView &view) { Follow(view, commands, showBoard); },
        [](CDrawView &view) { return view.GetSingleSelection() && view.GetSingleSelection()->HasHyperLinks(); });
    // The opposite of hasLink below, so an editable object offers either inserting or editing.
    binder.Bind(Cmd::InsertLink, EditLink,
                [](CDrawView &view) { return Editable(view) && !Editable(view)->HasHyperLinks(); });
    const auto hasLink = [](CDrawView &view) { return Editable(view) && Editable(view)->HasHyperLinks(); };
    binder.Bind(Cmd::EditLink, EditLink, hasLink);
    binder.BindChange(
        Cmd::DeleteLink,
        [](CDrawView &view) {
            Editable(view)->RemoveHyperLinks();
            Editable(view)->SetDocModified();
        },
        hasLink);

    // Makes a condition for each case: with wanted true the file name must be set, with false it
    // must be empty.
    const auto hasSound = [](bool wanted) {
        return [wanted](CDrawView &view) {
            return Editable(view) && Editable(view)->Action().soundFile.isEmpty() != wanted;
        };
    };
    binder.Bind(Cmd::InsertClickSound, EditSound, hasSound(false));
    binder.Bind(Cmd::EditClickSound, EditSound, hasSound(true));
    binder.BindChange(
        Cmd::DeleteClickSound,
        [](CDrawView &view) {
            // Resets the whole action, not just the file name, so the next sound starts from the
            // defaults.
            Editable(view)->Action() = {};
            Editable(view)->SetDocModified();
        },
        hasSound(true));
}
