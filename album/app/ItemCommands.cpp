/*
 * Carries out the commands on selected items: delete and restore, copy, cut and paste, launching
 * and registering files, and drags within or between cabinets. Commands that need the files
 * themselves go through FindSelectedFiles, which sorts the selection into what is on disk and what
 * is missing. Copied items are kept in the application's own clipboard, while the system clipboard
 * carries data that paste recognises as ours. A cut merely notes the cabinet and its items, and
 * the move happens at the first paste. Drops are read at once but carried out through RunWhenFree,
 * when the user is no longer busy.
 */
#include "album/app/Commands.h"
#include "album/app/KORDIAApp.h"
#include "album/app/MainFrame.h"
#include "album/browse/ChildFrame.h"
#include "album/cabinet/DropRecords.h"
#include "album/cabinet/FileKinds.h"
#include "album/cabinet/MissingFiles.h"
#include "album/cabinet/TaskProgress.h"
#include "album/cabinet/Transfers.h"
#include "album/commands/Cmd.h"
#include "album/dialogs/Notice.h"
#include "album/sources/WorkSpaceBar.h"
#include "albumdb/Albums.h"
#include "albumdb/Copy.h"
#include "albumdb/Dustbin.h"
#include "albumdb/Items.h"
#include "common/FileDialog.h"
#include "common/Messages.h"
#include "common/commands/CommandRegistry.h"

#include <QClipboard>
#include <QDesktopServices>
#include <QGuiApplication>
#include <QMimeData>
#include <QProcess>
#include <QUrl>

using namespace Qt::StringLiterals;

namespace album {

namespace {

// proposed is the answer offered as default. Deleting for good passes No, so that a careless Enter
// keeps the data; the way into the dustbin can be undone and offers Yes.
bool mayDelete(CKORDIAApp &app, Reply proposed = Reply::Yes)
{
    return AskYesNo(&app.MainFrame(), u"選択したデータを削除しますか？"_s, proposed) == Reply::Yes;
}

// Into the dustbin.
void discard(CKORDIAApp &app, CChildFrame &cabinet, const ItemIds &items)
{
    // The dustbin is a flag on the items, which stay in the database. restoreSelected takes the
    // same flag away again.
    if (!items.empty() && mayDelete(app))
        ShowFailure(&app.MainFrame(), DB2_AddSelectFlag(cabinet.GetCabinet().Db(), items));
}

void deleteSelected(CKORDIAApp &app, CChildFrame &cabinet)
{
    const ItemIds items = cabinet.GetView().GetSelectedItemIDs();
    // The same command has two meanings: elsewhere it fills the dustbin, inside the dustbin it
    // removes the items from the database.
    if (cabinet.GetView().GetPlace().kind != ShownPlace::Dustbin)
        discard(app, cabinet, items);
    else if (!items.empty() && mayDelete(app, Reply::No)) // for good
        ShowFailure(&app.MainFrame(), DB2_DBFileDeleteitemID(cabinet.GetCabinet().Db(), items));
}

void restoreSelected(CKORDIAApp &app, CChildFrame &cabinet)
{
    CKdDatabase &db = cabinet.GetCabinet().Db();
    ItemIds items = cabinet.GetView().GetSelectedItemIDs();
    // Need leaves the block at the first failure, and Change hands that back for ShowFailure to
    // tell.
    ShowFailure(&app.MainFrame(), Change(db, [&] {
        // The markers of the albums above have to come back together with the items, so they join
        // the same list. A marker may be selected itself, and the search keeps it from being
        // entered twice.
        for (const ItemId marker : Need(AlbumMarkersAbove(db, items))) {
            if (std::ranges::find(items, marker) == items.end())
                items.push_back(marker);
        }
        Need(DB2_DeleteSelectFlag(db, items));
    }));
}

void copy(CKORDIAApp &app, CChildFrame &cabinet, bool cut)
{
    const std::optional<SelectedFiles> selected = FindSelectedFiles(app, cabinet);
    if (!selected)
        return;
    const ItemIds &items = selected->items;
    Clipboard &clipboard = app.GetClipboard();
    // The application's clipboard takes the items from the database now, so that a later paste can
    // work from it when this cabinet has been closed.
    if (ShowFailure(&app.MainFrame(), clipboard.PutItems(cabinet.GetCabinet().Db(), items,
                                                         TaskProgress(app.MainFrame().Progress(), u"コピー中..."_s))))
        return;
    // Nothing is removed from the cabinet yet. Until a paste uses this note, the items stay where
    // they are.
    if (cut)
        clipboard.cut = {cabinet.GetCabinet().GetFileName(), items};
    // Qt's clipboard takes ownership of the data, hence release. The data name the cabinet, album
    // and items, and ReadDragged finds them again in paste.
    QGuiApplication::clipboard()->setMimeData(
        MakeItemData(cabinet.GetCabinet(), cabinet.GetView().GetPlace().album, items).release());
    // Told last, when the files that do exist have already been copied.
    if (!selected->missing.isEmpty())
        TellOfFiles(&app.MainFrame(),
                    cut ? u"次のファイルは見つからないため、切り取りませんでした。"_s
                        : u"次のファイルは見つからないため、コピーしませんでした。"_s,
                    selected->missing);
}

void paste(CKORDIAApp &app, CChildFrame &cabinet)
{
    const FolderId album = cabinet.GetView().GetPlace().album;
    // What another program has copied since then comes first.
    const QMimeData *data = QGuiApplication::clipboard()->mimeData();
    // Data that ReadDragged recognises are our own and go on to the application's clipboard, even
    // if they hold URLs as well. Only foreign data with URLs are registered as files.
    if (data && !ReadDragged(*data) && data->hasUrls()) {
        app.Register(cabinet, album, ReadFiles(*data));
        return;
    }
    Clipboard &clipboard = app.GetClipboard();
    TaskProgress progress(app.MainFrame().Progress(), u"貼り付け中..."_s);
    CKdDatabase &db = cabinet.GetCabinet().Db();
    // Null when the cabinet that was cut from is no longer open. The paste then falls back to the
    // copied items.
    CChildFrame *source = app.FindOpenCabinet(clipboard.cut.cabinet);
    // exchange empties the note while it is being used, so a cut moves its items once. Cut two
    // items and paste twice: the first paste moves them, the second finds the note empty and adds
    // copies from the clipboard. The note is gone even if the transfer fails.
    const Result<ItemIds> pasted = source && !clipboard.cut.items.empty()
                                       ? TransferItems({source->GetCabinet().Db(),
                                                        std::exchange(clipboard.cut, {}).items, db, album},
                                                       progress)
                                       : DB2_Paste(clipboard.Items(), db, album, progress);
    if (ShowFailure(&app.MainFrame(), pasted))
        return;
    // The change is announced before the selection is asked for, because the pasted items are new
    // to the view.
    cabinet.GetCabinet().Work().TellNow();
    cabinet.GetView().SelectItems(*pasted);
}

// A cabinet of unknown origin may name anything. Boards are our own editor's, whatever the system knows of them.
bool startProgramFor(const QString &file)
{
    const std::optional<FileKind> kind = KindOf(file);
    // The editor is expected in the folder of this program. The path goes as an argument of its
    // own, so blanks in it need no quoting.
    if (kind == FileKind::Board)
        return QProcess::startDetached(QCoreApplication::applicationDirPath() + u"/TAVLO_P"_s, {file});
    // A file of unknown kind gives false before the system is asked to open it, and launch lists
    // it among the failed ones.
    return kind && QDesktopServices::openUrl(QUrl::fromLocalFile(file));
}

void launch(CKORDIAApp &app, CChildFrame &cabinet)
{
    // Up to 15 files start without a question, 16 ask first. Files are counted, not items: several
    // items with the same file open one window.
    constexpr qsizetype manyWindows = 15;
    const std::optional<SelectedFiles> selected = FindSelectedFiles(app, cabinet);
    if (!selected ||
        (selected->files.size() > manyWindows &&
         AskYesNo(&app.MainFrame(), u"%1個のファイルをそれぞれのプログラムで開きます。\nよろしいですか？"_s.arg(
                                        selected->files.size())) != Reply::Yes))
        return;
    QStringList failed;
    // One file that does not start does not hold up the others; the failures are told together at
    // the end.
    for (const QString &path : selected->files) {
        if (!startProgramFor(path))
            failed += path;
    }
    if (!failed.isEmpty())
        TellOfFiles(&app.MainFrame(), u"次のファイルを開くプログラムが見つかりません。"_s, failed);
}

void copyPicture(CKORDIAApp &app, CChildFrame &cabinet)
{
    const std::optional<SelectedFiles> selected = FindSelectedFiles(app, cabinet);
    if (!selected)
        return;
    // files has at least one entry here, since FindSelectedFiles returns nothing when no file was
    // found. With several selected, the first file that exists is taken, in the order of the
    // selection.
    const QString &path = selected->files.front();
    const AlbumOptions &options = app.GetOptions();
    // Metafiles have a resolution of their own; for anything else the one for drawings is passed
    // along.
    const int dpi = KindOf(path) == FileKind::Metafile ? options.metafileDpi : options.drawingDpi;
    Result<std::unique_ptr<QMimeData>> data = DB2_CopyClipboard(path, dpi);
    if (!ShowFailure(&app.MainFrame(), data, path))
        QGuiApplication::clipboard()->setMimeData(data->release());
}

void registerFiles(CKORDIAApp &app, CChildFrame &cabinet)
{
    AlbumOptions &options = app.GetOptions();
    // FileFilters comes without the closing bar, which is added here.
    CFileDlg dialog(&app.MainFrame(), {.several = true,
                                       .title = u"ファイルの登録"_s,
                                       .folder = options.registerFolder,
                                       .filters = FileFilters() + u'|'});
    if (dialog.exec() != QDialog::Accepted)
        return;
    // The folder is kept before registering, so it is remembered even when that fails or is
    // cancelled. The source bar moves to the same folder.
    options.registerFolder = QFileInfo(dialog.GetPathName()).path();
    app.MainFrame().Sources().SetFolder(options.registerFolder);
    app.Register(cabinet, cabinet.GetView().GetPlace().album, AsProducts(dialog.GetPathNames()));
}

void take(CKORDIAApp &app, CChildFrame &cabinet, const DraggedItems &dragged, bool copied, FolderId album,
          std::optional<ItemId> before)
{
    // The drag carries the name of its cabinet and not a pointer, because the work is done later
    // and the cabinet may have been closed by then. In that case the drop does nothing.
    CChildFrame *source = app.FindOpenCabinet(dragged.cabinet);
    if (!source)
        return;
    // Moving would have to take something away from the source, which a read-only cabinet does not
    // allow, so the move becomes a copy.
    copied = copied || source->GetCabinet().IsReadOnly();
    CKdDatabase &from = source->GetCabinet().Db(), &to = cabinet.GetCabinet().Db();
    TaskProgress progress(app.MainFrame().Progress(), copied ? u"コピー中..."_s : u"移動中..."_s);
    if (!dragged.items.empty()) {
        // This holds for moves only: copying into the same album goes on and makes duplicates.
        if (source == &cabinet && dragged.album == album && !copied)
            return; // it lies there already
        ShowFailure(&app.MainFrame(), TransferItems({from, dragged.items, to, album, copied, before}, progress));
        return;
    }
    // Without items, the drag was a whole album, and dragged.album is what travels. With items,
    // the same field is the album they were dragged from.
    const Result<FolderId> arrived = TransferAlbum({from, dragged.album, to, album, copied}, progress);
    ShowFailure(&app.MainFrame(), arrived);
}

} // namespace

std::optional<SelectedFiles> FindSelectedFiles(CKORDIAApp &app, CChildFrame &cabinet)
{
    // Items and files are kept in pairs because files loses its duplicates below and could no
    // longer be matched with the items by position.
    std::vector<std::pair<ItemId, QString>> selected;
    SelectedFiles found;
    for (const ItemId item : cabinet.GetView().GetSelectedItemIDs()) {
        selected.emplace_back(item, DB2_getFilenameFromitemIDDbobj(cabinet.GetCabinet().Db(), item).value_or({}));
        found.files += selected.back().second;
    }
    // Items 1 and 2 share a.jpg, item 3 has b.jpg, which is not on disk. The search then asks for
    // two files, and the result is items 1 and 2, files a.jpg, missing b.jpg.
    found.files.removeDuplicates();
    const Result<std::set<QString>> there = ExistingFiles(
        found.files, TaskProgress(app.MainFrame().Progress(), u"ファイルを探しています..."_s));
    if (!there)
        return {};
    const auto isThere = [&there](const QString &file) { return there->contains(file); };
    for (const auto &[item, file] : selected) {
        if (isThere(file))
            found.items.push_back(item);
    }
    // Moves the missing files to the end and keeps the order within both groups. They must be
    // copied into missing before erase cuts them off, as the iterator is of no use afterwards.
    const auto missing = std::stable_partition(found.files.begin(), found.files.end(), isThere);
    found.missing = QStringList(missing, found.files.end());
    found.files.erase(missing, found.files.end());
    // Also true when nothing was selected, so that case gets the same message.
    if (found.items.empty()) {
        TellFilesAreMissing(&app.MainFrame());
        return {};
    }
    return found;
}

Result<ItemIds> SelectedOrAllItems(CChildFrame &cabinet)
{
    const ItemIds selected = cabinet.GetView().GetSelectedItemIDs();
    // Here a single selected item stands alone, unlike in the slide show, where it is only the
    // starting point.
    return selected.empty() ? ItemsFromHereDown(cabinet) : selected;
}

Result<ItemIds> ItemsFromHereDown(CChildFrame &cabinet)
{
    CKdDatabase &db = cabinet.GetCabinet().Db();
    // A failure in one album makes the whole answer a failure; a partial list is not returned.
    return Answer([&] {
        ItemIds found;
        // The albums are limited to the live ones, which leaves out those in the dustbin. Items
        // come album by album.
        for (const AlbumRecord &album :
             Need(DB2_GetFolderPartALL(db, cabinet.GetView().GetPlace().album, AlbumScope::Live))) {
            for (const ItemRecord &item : Need(DB2_GetRsobj(db, album.vFolderID)))
                found.push_back(item.itemID);
        }
        return found;
    });
}

SameFile AskAboutSameFiles(QWidget *owner, const QStringList &files)
{
    const QString question = files.size() == 1
                                 ? u"%1 は、このアルバムに登録されています。"_s.arg(QFileInfo(files.first()).fileName())
                                 : u"%1個のファイルは、このアルバムに登録されています。"_s.arg(files.size());
    // The standard buttons serve as carriers for other meanings and get their own labels: Yes
    // replaces, Ignore registers a second time, No skips. Labels and cases have to be changed
    // together. Enter chooses replacing.
    switch (AppMessageBox(owner, question, QMessageBox::Question,
                          QMessageBox::Yes | QMessageBox::Ignore | QMessageBox::No | QMessageBox::Cancel,
                          QMessageBox::Yes,
                          {{QMessageBox::Yes, u"差し替え(&E)"_s},
                           {QMessageBox::Ignore, u"登録(&R)"_s},
                           {QMessageBox::No, u"登録しない(&S)"_s}})) {
    case QMessageBox::Yes:
        return SameFile::Replace;
    case QMessageBox::Ignore:
        return SameFile::Add;
    case QMessageBox::No:
        return SameFile::Skip;
    // Cancel comes here, as does any other way of leaving the box, so that nothing is registered
    // without a clear answer.
    default:
        return SameFile::Cancel;
    }
}

void BindItemCommands(CKORDIAApp &app)
{
    app.Bind(Cmd::Delete, deleteSelected);
    app.Bind(Cmd::RestoreSelected, restoreSelected);
    // Copy and cut share one function that differs in its last argument, which is why these two
    // need lambdas.
    app.Bind(Cmd::Copy, [](CKORDIAApp &a, CChildFrame &cabinet) { copy(a, cabinet, false); });
    app.Bind(Cmd::Cut, [](CKORDIAApp &a, CChildFrame &cabinet) { copy(a, cabinet, true); });
    app.Bind(Cmd::Paste, paste);
    app.Bind(Cmd::CopyPicture, copyPicture);
    app.Bind(Cmd::Launch, launch);
    app.Bind(Cmd::RegisterFiles, registerFiles);
    app.Bind(Cmd::SelectAll, [](CKORDIAApp &, CChildFrame &cabinet) { cabinet.GetView().SelectAll(true); });
    app.Bind(Cmd::Deselect, [](CKORDIAApp &, CChildFrame &cabinet) { cabinet.GetView().SelectAll(false); });
    app.Bind(Cmd::InvertSelection, [](CKORDIAApp &, CChildFrame &cabinet) { cabinet.GetView().InvertSelection(); });
}

void ConnectTransfers(CKORDIAApp &app, CChildFrame &cabinet)
{
    QObject::connect(&cabinet.GetView(), &CKORDIAView::itemsDropped, &app,
                     [&app, &cabinet](const QMimeData &data, bool copied, std::optional<ItemId> before) {
                         // Read at the moment of the drop. By the time the work runs, the user may
                         // have turned to another album.
                         const FolderId album = cabinet.GetView().GetPlace().album;
                         // The dropped data belong to the drag and may be gone when the work runs,
                         // so their contents are read into the lambda now. The dereference relies
                         // on itemsDropped coming only with data that ReadDragged understands.
                         // cabinet is held by reference and is also the owner given to
                         // RunWhenFree.
                         app.RunWhenFree(&cabinet, [=, &app, &cabinet, dragged = *ReadDragged(data)] {
                             take(app, cabinet, dragged, copied, album, before);
                         });
                     });
    QObject::connect(&cabinet.GetTree(), &CKdAlbumTreeView::itemsDropped, &app,
                     [&app, &cabinet](const QMimeData &data, bool copied, const CKdAlbumTreeView::Target &target) {
                         // The tree has three outcomes. A drop on an album transfers. A drop on
                         // the dustbin flags either a whole album, when no items came along, or
                         // the items, and only the latter asks first.
                         app.RunWhenFree(&cabinet, [=, &app, &cabinet, dragged = *ReadDragged(data)] {
                             if (target.node != CKdAlbumTreeView::Node::Dustbin)
                                 take(app, cabinet, dragged, copied, target.album, {});
                             else if (dragged.items.empty())
                                 ShowFailure(&app.MainFrame(),
                                             DB2_SelectFlagAlbum(cabinet.GetCabinet().Db(), dragged.album, true));
                             else
                                 discard(app, cabinet, dragged.items);
                         });
                     });
}

} // namespace album
