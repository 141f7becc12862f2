#include "album/app/ItemCommands.h"

#include "album/app/KORDIAApp.h"
#include "album/app/MainFrame.h"
#include "album/browse/ChildFrame.h"
#include "album/cabinet/DropRecords.h"
#include "album/cabinet/FileKinds.h"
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
#include "common/ProgramTitle.h"
#include "common/commands/CommandRegistry.h"
#include "platform/DroppedFiles.h"

#include <QClipboard>
#include <QDesktopServices>
#include <QGuiApplication>
#include <QMimeData>
#include <QPushButton>
#include <QUrl>

using namespace Qt::StringLiterals;

namespace album {

namespace {

bool show(CKORDIAApp &app, const Result<> &result)
{
    if (!result)
        ShowError(&app.MainFrame(), result.error());
    return bool(result);
}

bool mayDelete(CKORDIAApp &app)
{
    return AskYesNo(&app.MainFrame(), u"選択したデータを削除しますか？"_s) == Reply::Yes;
}

// Into the dustbin.
void discard(CKORDIAApp &app, CChildFrame &cabinet, const ItemIds &items)
{
    if (!items.empty() && mayDelete(app))
        show(app, DB2_AddSelectFlag(cabinet.GetCabinet().Db(), items));
}

void deleteSelected(CKORDIAApp &app, CChildFrame &cabinet)
{
    const ItemIds items = cabinet.GetView().GetSelectedItemIDs();
    if (cabinet.GetView().GetPlace().kind != ShownPlace::Dustbin)
        discard(app, cabinet, items);
    else if (!items.empty() && mayDelete(app))
        show(app, DB2_DBFileDeleteitemID(cabinet.GetCabinet().Db(), items));
}

void restoreSelected(CKORDIAApp &app, CChildFrame &cabinet)
{
    CKdDatabase &db = cabinet.GetCabinet().Db();
    ItemIds items = cabinet.GetView().GetSelectedItemIDs();
    show(app, Change(db, [&] {
             for (const ItemId marker : Need(AlbumMarkersAbove(db, items))) {
                 if (std::find(items.begin(), items.end(), marker) == items.end())
                     items.push_back(marker);
             }
             Need(DB2_DeleteSelectFlag(db, items));
         }));
}

void copy(CKORDIAApp &app, CChildFrame &cabinet, bool cut)
{
    const ItemIds items = ReachableItems(app, cabinet);
    if (items.empty())
        return;
    Clipboard &clipboard = app.GetClipboard();
    if (!show(app, clipboard.PutItems(cabinet.GetCabinet().Db(), items,
                                      TaskProgress(app.MainFrame().Progress(), u"コピー中..."_s))))
        return;
    if (cut)
        clipboard.cut = {cabinet.GetCabinet().GetFileName(), items};
    QGuiApplication::clipboard()->setMimeData(
        MakeItemData(cabinet.GetCabinet(), cabinet.GetView().GetPlace().album, items).release());
    if (const QStringList missing = MissingFiles(cabinet); !missing.isEmpty())
        TellOfFiles(&app.MainFrame(),
                    cut ? u"次のファイルは見つからないため、切り取りませんでした。"_s
                        : u"次のファイルは見つからないため、コピーしませんでした。"_s,
                    missing);
}

void paste(CKORDIAApp &app, CChildFrame &cabinet)
{
    const FolderId album = cabinet.GetView().GetPlace().album;
    // What another program has copied since then comes first.
    const QMimeData *data = QGuiApplication::clipboard()->mimeData();
    if (data && !ReadDragged(*data) && data->hasUrls()) {
        app.RegisterDropped(cabinet, album, ReadFiles(*data));
        return;
    }
    Clipboard &clipboard = app.GetClipboard();
    TaskProgress progress(app.MainFrame().Progress(), u"貼り付け中..."_s);
    CKdDatabase &db = cabinet.GetCabinet().Db();
    CChildFrame *source = app.FindOpenCabinet(clipboard.cut.cabinet);
    if (source && !clipboard.cut.items.empty()) {
        show(app,
             TransferItems({source->GetCabinet().Db(), std::exchange(clipboard.cut, {}).items, db, album}, progress));
        return;
    }
    const Result<ItemIds> pasted = DB2_Paste(clipboard.Items(), db, album, progress);
    if (!pasted) {
        ShowError(&app.MainFrame(), pasted.error());
        return;
    }
    cabinet.GetCabinet().Work().TellNow();
    cabinet.GetView().SelectItems(*pasted);
}

void launch(CKORDIAApp &app, CChildFrame &cabinet)
{
    constexpr size_t manyWindows = 15;
    const ItemIds items = ReachableItems(app, cabinet);
    if (items.size() > manyWindows &&
        AskYesNo(&app.MainFrame(), u"%1個のファイルをそれぞれのプログラムで開きます。\nよろしいですか？"_s.arg(
                                       items.size())) != Reply::Yes)
        return;
    QStringList failed;
    for (const ItemId item : items) {
        const QString path = DB2_getFilenameFromitemIDDbobj(cabinet.GetCabinet().Db(), item).value_or({});
        // A cabinet of unknown origin may name anything.
        if (!KindOf(path) || !QDesktopServices::openUrl(QUrl::fromLocalFile(path)))
            failed += path;
    }
    if (!failed.isEmpty())
        TellOfFiles(&app.MainFrame(), u"次のファイルを開くプログラムが見つかりません。"_s, failed);
}

void copyPicture(CKORDIAApp &app, CChildFrame &cabinet)
{
    const ItemIds items = ReachableItems(app, cabinet);
    if (items.empty())
        return;
    const QString path = DB2_getFilenameFromitemIDDbobj(cabinet.GetCabinet().Db(), items.front()).value_or({});
    const AlbumOptions &options = app.GetOptions();
    const int dpi = KindOf(path) == FileKind::Metafile ? options.metafileDpi : options.drawingDpi;
    Result<std::unique_ptr<QMimeData>> data = DB2_CopyClipboard(path, dpi);
    if (data)
        QGuiApplication::clipboard()->setMimeData(data->release());
    else
        ShowError(&app.MainFrame(), data.error(), path);
}

void registerFiles(CKORDIAApp &app, CChildFrame &cabinet)
{
    AlbumOptions &options = app.GetOptions();
    FileDialogRequest request;
    request.title = u"ファイルの登録"_s;
    request.several = true;
    request.folder = options.registerFolder;
    request.filters = FileFilters() + u'|';
    CFileDlg dialog(&app.MainFrame(), request);
    if (dialog.exec() != QDialog::Accepted)
        return;
    options.registerFolder = QFileInfo(dialog.GetPathName()).path();
    app.MainFrame().Sources().SetFolder(options.registerFolder);
    app.Register(cabinet, cabinet.GetView().GetPlace().album, dialog.GetPathNames());
}

void take(CKORDIAApp &app, CChildFrame &cabinet, const DraggedItems &dragged, bool copied, FolderId album,
          std::optional<ItemId> before)
{
    CChildFrame *source = app.FindOpenCabinet(dragged.cabinet);
    if (!source)
        return;
    copied = copied || source->GetCabinet().IsReadOnly();
    CKdDatabase &from = source->GetCabinet().Db(), &to = cabinet.GetCabinet().Db();
    TaskProgress progress(app.MainFrame().Progress(), copied ? u"コピー中..."_s : u"移動中..."_s);
    if (!dragged.items.empty()) {
        if (source == &cabinet && dragged.album == album && !copied)
            return; // it lies there already
        show(app, TransferItems({from, dragged.items, to, album, copied, before}, progress));
        return;
    }
    const Result<FolderId> arrived = TransferAlbum({from, dragged.album, to, album, copied}, progress);
    if (!arrived)
        ShowError(&app.MainFrame(), arrived.error());
}

} // namespace

ItemIds ReachableItems(CKORDIAApp &app, CChildFrame &cabinet)
{
    ItemIds items;
    for (const ItemId item : cabinet.GetView().GetSelectedItemIDs()) {
        if (QFileInfo::exists(DB2_getFilenameFromitemIDDbobj(cabinet.GetCabinet().Db(), item).value_or({})))
            items.push_back(item);
    }
    if (items.empty())
        TellFilesAreMissing(&app.MainFrame());
    return items;
}

QStringList MissingFiles(CChildFrame &cabinet)
{
    QStringList files;
    for (const ItemId item : cabinet.GetView().GetSelectedItemIDs())
        files += DB2_getFilenameFromitemIDDbobj(cabinet.GetCabinet().Db(), item).value_or({});
    files.removeDuplicates();
    files.removeIf([](const QString &file) { return QFileInfo::exists(file); });
    return files;
}

Result<ItemIds> SelectedOrAllItems(CChildFrame &cabinet)
{
    const ItemIds selected = cabinet.GetView().GetSelectedItemIDs();
    return selected.empty() ? ItemsFromHereDown(cabinet) : selected;
}

Result<ItemIds> ItemsFromHereDown(CChildFrame &cabinet)
{
    CKdDatabase &db = cabinet.GetCabinet().Db();
    return Answer([&] {
        ItemIds found;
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
    QMessageBox box(QMessageBox::Question, ProgramName(),
                    files.size() == 1
                        ? u"%1 は、このアルバムに登録されています。"_s.arg(QFileInfo(files.first()).fileName())
                        : u"%1個のファイルは、このアルバムに登録されています。"_s.arg(files.size()),
                    QMessageBox::NoButton, owner);
    const QPushButton *replace = box.addButton(u"差し替え(&E)"_s, QMessageBox::AcceptRole);
    const QPushButton *add = box.addButton(u"登録(&R)"_s, QMessageBox::AcceptRole);
    const QPushButton *skip = box.addButton(u"登録しない(&S)"_s, QMessageBox::AcceptRole);
    box.addButton(u"キャンセル"_s, QMessageBox::RejectRole);
    box.exec();
    return box.clickedButton() == replace ? SameFile::Replace
           : box.clickedButton() == add   ? SameFile::Add
           : box.clickedButton() == skip  ? SameFile::Skip
                                          : SameFile::Cancel;
}

void BindItemCommands(CKORDIAApp &app)
{
    const auto bind = [&app](int command, void (*run)(CKORDIAApp &, CChildFrame &)) {
        app.Bind(command, [&app, run](CChildFrame &cabinet) { run(app, cabinet); });
    };
    bind(Cmd::Delete, deleteSelected);
    bind(Cmd::RestoreSelected, restoreSelected);
    bind(Cmd::Copy, [](CKORDIAApp &a, CChildFrame &cabinet) { copy(a, cabinet, false); });
    bind(Cmd::Cut, [](CKORDIAApp &a, CChildFrame &cabinet) { copy(a, cabinet, true); });
    bind(Cmd::Paste, paste);
    bind(Cmd::CopyPicture, copyPicture);
    bind(Cmd::Launch, launch);
    bind(Cmd::RegisterFiles, registerFiles);
    bind(Cmd::SelectAll, [](CKORDIAApp &, CChildFrame &cabinet) { cabinet.GetView().SelectAll(true); });
    bind(Cmd::Deselect, [](CKORDIAApp &, CChildFrame &cabinet) { cabinet.GetView().SelectAll(false); });
    bind(Cmd::InvertSelection, [](CKORDIAApp &, CChildFrame &cabinet) { cabinet.GetView().InvertSelection(); });
}

void ConnectTransfers(CKORDIAApp &app, CChildFrame &cabinet)
{
    QObject::connect(&cabinet.GetView(), &CKORDIAView::itemsDropped, &app,
                     [&app, &cabinet](const QMimeData &data, bool copied, std::optional<ItemId> before) {
                         const FolderId album = cabinet.GetView().GetPlace().album;
                         app.RunWhenFree(&cabinet, [=, &app, &cabinet, dragged = *ReadDragged(data)] {
                             take(app, cabinet, dragged, copied, album, before);
                         });
                     });
    QObject::connect(&cabinet.GetTree(), &CKdAlbumTreeView::itemsDropped, &app,
                     [&app, &cabinet](const QMimeData &data, bool copied, const CKdAlbumTreeView::Target &target) {
                         app.RunWhenFree(&cabinet, [=, &app, &cabinet, dragged = *ReadDragged(data)] {
                             if (target.node != CKdAlbumTreeView::Node::Dustbin)
                                 take(app, cabinet, dragged, copied, target.album, {});
                             else if (dragged.items.empty())
                                 show(app, DB2_SelectFlagAlbum(cabinet.GetCabinet().Db(), dragged.album, true));
                             else
                                 discard(app, cabinet, dragged.items);
                         });
                     });
}

} // namespace album
