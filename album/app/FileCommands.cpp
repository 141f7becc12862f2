/*
 * Copies, renames and turns the selected files, finds files that have moved, and changes the order
 * of items in an album. Commands on files start with FindSelectedFiles and stop when it gives
 * nothing, as it has then dealt with the user itself. Work on several files goes on past a file
 * that fails and lists the failures at the end. Where a file on disk changes, the database and the
 * pictures in the views have to follow, which is what renew and LookForFiles are for in turn.
 */
#include "album/app/Commands.h"
#include "album/app/KORDIAApp.h"
#include "album/app/MainFrame.h"
#include "album/browse/ChildFrame.h"
#include "album/cabinet/FileChanges.h"
#include "album/cabinet/MissingFiles.h"
#include "album/cabinet/PictureFiller.h"
#include "album/cabinet/TaskProgress.h"
#include "album/commands/Cmd.h"
#include "album/dialogs/FileDialogs.h"
#include "album/dialogs/Notice.h"
#include "albumdb/Items.h"
#include "albumdb/Thumbnails.h"
#include "common/FileDialog.h"
#include "common/Messages.h"
#include "imaging/Picture.h"
#include "platform/FileLocation.h"
#include "platform/Paths.h"

using namespace Qt::StringLiterals;

namespace album {

namespace {

void copyFiles(CKORDIAApp &app, CChildFrame &cabinet)
{
    QWidget *owner = &app.MainFrame();
    const std::optional<SelectedFiles> selected = FindSelectedFiles(app, cabinet);
    if (!selected)
        return;
    const QStringList &files = selected->files;
    const QString folder = BrowseForFolder(owner, app.GetOptions().copyFolder, u"保存先フォルダを選択してください。"_s);
    if (folder.isEmpty())
        return;
    app.GetOptions().copyFolder = folder;
    // Stays at No when no file is in the way, so the question appears only if there is something
    // to overwrite.
    Reply overwrite = Reply::No;
    if (!FilesInTheWay(files, folder).isEmpty())
        overwrite = AskYesNoCancel(owner,
                                   u"複写先に、同名のファイルを見つけました。\n"
                                   u"同名のファイルが存在する場合、すべて上書きしますか？"_s,
                                   Reply::No);
    if (overwrite == Reply::Cancel)
        return;
    Result<QStringList> failed = QStringList();
    {
        TaskProgress progress(app.MainFrame().Progress(), u"ファイルのコピー中..."_s);
        failed = CopyFiles(files, folder, overwrite == Reply::Yes, progress);
    }
    // Must come before the missing files are added: front() has to be a file that could not be
    // copied, whose size is then compared with the room left. If the room would do, the general
    // message is used.
    const bool full = failed && !failed->isEmpty() && !HasRoomFor(folder, QFileInfo(failed->front()).size());
    // Files that were not there from the start are reported together with those that could not be
    // copied.
    if (failed)
        *failed += selected->missing;
    if (!failed)
        ShowError(owner, failed.error());
    else if (!failed->isEmpty())
        TellOfFiles(owner,
                    full ? u"ディスクの空き容量が不足しているため、次のファイルはコピーできませんでした。"_s
                         : u"次のファイルはコピーできませんでした。"_s,
                    *failed);
    else
        ShowNotice(owner, u"ファイルのコピーを終了しました。"_s);
}

void renameOneByOne(CKORDIAApp &app, CChildFrame &cabinet)
{
    if (const std::optional<SelectedFiles> selected = FindSelectedFiles(app, cabinet))
        CChangeFileNameDlg(cabinet.GetCabinet(), selected->items, 0, app.GetOptions(), &app.MainFrame()).exec();
}

void renameInSeries(CKORDIAApp &app, CChildFrame &cabinet)
{
    const std::optional<SelectedFiles> selected = FindSelectedFiles(app, cabinet);
    if (!selected)
        return;
    const QStringList &files = selected->files;
    CChangeFileNameWithSerialNumberDlg dialog(files, &app.MainFrame());
    if (dialog.exec() != QDialog::Accepted)
        return;
    // The names are worked out for all files before the first is renamed, so the series follows
    // the order of the selection.
    const auto names = NameInSeries(files, dialog.GetName(), dialog.GetFirstNumber());
    TaskProgress progress(app.MainFrame().Progress(), u"ファイルの連番変更実行中･･･"_s, false);
    ShowFailure(&app.MainFrame(), RenameFiles(cabinet.GetCabinet(), *names, progress));
}

void showProperties(CKORDIAApp &app, CChildFrame &cabinet)
{
    if (const std::optional<SelectedFiles> selected = FindSelectedFiles(app, cabinet))
        CFileProperty(selected->files, &app.MainFrame()).exec();
}

// Pictures of a file are made anew with its record, for each item that shows it.
Result<> renew(CKORDIADoc &cabinet, const QString &file)
{
    // Filled inside Change and used after it, once the new sizes are committed.
    ItemIds items;
    const Result<> noted = Change(cabinet.Db(), [&] {
        // One file can be registered in several albums, so there may be several items for it, and
        // each needs its record and picture renewed.
        for (const ItemRecord &item : Need(DB2_GetFullPathRsobj(cabinet.Db(), FileLocation::fromText(file)))) {
            Need(DB2_Editfsize_date(cabinet.Db(), item.itemID, quint64(QFileInfo(file).size()), {}));
            items.push_back(item.itemID);
        }
    });
    if (noted)
        cabinet.Pictures().Add(items); // workers see only what is committed
    return noted;
}

// Quarter turns count clockwise: 1 is right, 2 is half, and 3, which is 270 degrees, comes out as
// left.
void turn(CKORDIAApp &app, CChildFrame &cabinet, int quarterTurns)
{
    QWidget *owner = &app.MainFrame();
    const std::optional<SelectedFiles> selected = FindSelectedFiles(app, cabinet);
    if (!selected)
        return;
    QStringList files = selected->files;
    // removeIf returns how many it took out, which later decides whether to tell the user.
    // Read-only files are counted among those that remain: of 5 files with one text file and one
    // read-only jpg, 3 are turned and both messages appear.
    const auto notTurnable = files.removeIf([](const QString &file) { return !CanTurn(file); });
    const auto readOnly = files.removeIf(
        [](const QString &file) { return !QFileInfo(file).permission(QFile::WriteOwner); });
    // When nothing is left, one message covers both causes, and the separate ones below are
    // skipped.
    if (files.isEmpty()) {
        AppMessageBox(owner, u"選択したファイルは回転処理を実行できないファイル形式、または読み取り専用です。"_s,
                      QMessageBox::Warning);
        return;
    }
    if (notTurnable)
        AppMessageBox(owner, u"bmp, jpg, kvc, png, tif, gif\n上記以外のファイルは回転できません。"_s,
                      QMessageBox::Warning);
    if (readOnly)
        AppMessageBox(owner, u"読み取り専用のファイルが含まれています。\n読み取り専用は、処理できません。"_s,
                      QMessageBox::Warning);
    QStringList failed;
    bool closedFolder = false;
    {
        TaskProgress bar(app.MainFrame().Progress(), u"回転処理実行中"_s);
        const Progress progress = bar;
        // The progress is asked before each file and ends the loop when the user stops it. Files
        // not reached by then are not reported as failed.
        for (qsizetype i = 0; i < files.size() && progress(int(i), int(files.size())); ++i) {
            // The order matters: the record is renewed only if the file was really turned. A
            // failure in either step puts the file on the list.
            if (picture::turnFile(files[i], quarterTurns) && renew(cabinet.GetCabinet(), files[i]))
                continue;
            failed += files[i];
            // Once one failed file lies in a folder that cannot be written to, this stays true and
            // the message names that cause for the whole list.
            closedFolder = closedFolder || !CanCreateFileInFolder(QFileInfo(files[i]).path());
        }
    }
    // All open cabinets are told, not only this one, and also when some files failed, since others
    // may have been turned.
    for (const CChildFrame *other : app.MainFrame().GetCabinets())
        other->GetView().LookForFiles(); // they may show the same files
    if (!failed.isEmpty())
        TellOfFiles(owner,
                    closedFolder ? u"フォルダに書き込めないため、次のファイルは回転できませんでした。"_s
                                 : u"次のファイルは回転できませんでした。"_s,
                    failed);
}

// One drive or share after the other.
void changePaths(CKORDIAApp &app, CChildFrame &cabinet)
{
    QWidget *owner = &app.MainFrame();
    CKdDatabase &db = cabinet.GetCabinet().Db();
    // Makes a new progress for each search. As a temporary it ends with the statement that uses
    // it, so no bar remains while a dialog waits for an answer.
    const auto progress = [&app] { return TaskProgress(app.MainFrame().Progress(), u"ファイルを探しています..."_s); };
    Result<std::vector<MovedFolder>> moved = FindMovedFolders(db, progress());
    if (ShowFailure(owner, moved))
        return;
    // Each round deals with one entry, and the dialog is built anew because the list may have
    // become shorter. The loop ends when the user cancels or no entry is left.
    while (!moved->empty()) {
        CEditChangePath dialog(*moved, owner);
        if (dialog.exec() != QDialog::Accepted)
            return;
        const auto chosen = moved->begin() + dialog.GetChosen();
        const Result<int> found = FindAgain(db, *chosen, dialog.GetFolder(), progress());
        // After a failure the entry is still in the list, so the dialog returns and another folder
        // can be tried.
        if (ShowFailure(owner, found))
            continue;
        // Nothing found leaves the entry in the list as well, with its paths unchanged.
        if (*found == 0) {
            AppMessageBox(owner,
                          u"選択したフォルダには、対象のファイルが見つかりませんでした。\nパスは変更していません。"_s,
                          QMessageBox::Warning);
        } else {
            // With 12 items and 9 found, left is 3 and the message gets its second line; with all
            // 12 found it is omitted.
            const int left = int(chosen->items.size()) - *found;
            AppMessageBox(owner, u"%1個のファイルが見つかりました。"_s.arg(*found) +
                                     (left ? u"\n残りの%1個は、このフォルダにはありません。"_s.arg(left) : QString()));
            // The entry goes even if some of its files were not found. This makes chosen invalid,
            // so it has to be its last use.
            moved->erase(chosen);
        }
    }
}

void sort(CKORDIAApp &app, CChildFrame &cabinet)
{
    CFileSortDlg dialog(&app.MainFrame());
    if (dialog.exec() != QDialog::Accepted)
        return;
    Result<> sorted;
    {
        TaskProgress progress(app.MainFrame().Progress(), u"ソート中..."_s);
        // Sorts the album shown in the view, not the target of the tree. The new order is stored
        // in the database.
        sorted = DB2_SetSort(cabinet.GetCabinet().Db(), cabinet.GetView().GetPlace().album, dialog.GetKeys(), progress);
    }
    ShowFailure(&app.MainFrame(), sorted);
}

void rearrange(CKORDIAApp &app, CChildFrame &cabinet)
{
    // This dialog does not block: the user picks the place in the view while it is open, so it is
    // created on the heap and shown rather than executed.
    auto *dialog = new CFileMove(cabinet.GetCabinet().Db(), cabinet.GetView(), &app.MainFrame());
    app.SetChoosing(dialog);
    cabinet.SetChoosing(true); // the place is one of the album shown
    // Choosing ends when the dialog is destroyed, however that comes about. Naming the cabinet as
    // context drops the connection if the cabinet goes first, so the captured reference is not
    // used after its end.
    QObject::connect(dialog, &QObject::destroyed, &cabinet, [&cabinet] { cabinet.SetChoosing(false); });
    dialog->show();
}

} // namespace

void BindFileCommands(CKORDIAApp &app)
{
    app.Bind(Cmd::CopyFiles, copyFiles);
    app.Bind(Cmd::RenameFiles, renameOneByOne);
    app.Bind(Cmd::RenameInSeries, renameInSeries);
    app.Bind(Cmd::FileProperties, showProperties);
    app.Bind(Cmd::ChangePaths, changePaths);
    app.Bind(Cmd::Sort, sort);
    app.Bind(Cmd::Rearrange, rearrange);
    app.Bind(Cmd::RotateRight, [](CKORDIAApp &a, CChildFrame &cabinet) { turn(a, cabinet, 1); });
    app.Bind(Cmd::RotateHalf, [](CKORDIAApp &a, CChildFrame &cabinet) { turn(a, cabinet, 2); });
    app.Bind(Cmd::RotateLeft, [](CKORDIAApp &a, CChildFrame &cabinet) { turn(a, cabinet, 3); });
}

} // namespace album
