/*
 * Handles the commands that create, rename, delete, copy, paste, save and restore albums, and
 * those that empty the dustbin. BindAlbumCommands hands the handlers to the app, which calls them
 * later with the cabinet they are to work on. They take the album from that cabinet's tree and its
 * database from GetCabinet().Db(), so no handler keeps state of its own between calls. Results of
 * the database work end in ShowFailure, and long tasks hold a TaskProgress for as long as they
 * run.
 */
#include "album/app/Commands.h"
#include "album/app/KORDIAApp.h"
#include "album/app/MainFrame.h"
#include "album/browse/ChildFrame.h"
#include "album/cabinet/FileKinds.h"
#include "album/cabinet/TaskProgress.h"
#include "album/cabinet/Transfers.h"
#include "album/commands/Cmd.h"
#include "album/dialogs/Notice.h"
#include "albumdb/Albums.h"
#include "albumdb/Copy.h"
#include "albumdb/Dustbin.h"
#include "albumdb/Information.h"
#include "albumdb/Items.h"
#include "common/FileDialog.h"
#include "common/Messages.h"
#include "platform/Each.h"

using namespace Qt::StringLiterals;

namespace album {

namespace {

// The tree's target decides, not the place of the view, which is what sorting and scanning use.
FolderId targetOf(const CChildFrame &cabinet)
{
    return cabinet.GetTree().GetTarget().album;
}

// Need leaves by an exception when the query fails, so call this only inside Change, as RestoreAll
// does.
ItemIds dustbinOf(CKdDatabase &db)
{
    return Each<ItemIds>(Need(DB2_DustbinData(db)), &ItemRecord::itemID);
}

void saveAsCabinet(CKORDIAApp &app, CChildFrame &cabinet)
{
    AlbumOptions &options = app.GetOptions();
    CKdDatabase &db = cabinet.GetCabinet().Db();
    const FolderId album = targetOf(cabinet);
    const QString name = LastAlbumName(DB2_GetFNameFromvFolderID(db, album).value_or({}));
    FileDialogRequest request;
    request.save = true;
    request.title = u"キャビネットとして保存"_s;
    // The folder of the last save wins; until there is one, the folder of the cabinets is
    // proposed.
    request.folder = options.saveFolder.isEmpty() ? options.cabinetFolder : options.saveFolder;
    request.name = name + u".mms"_s;
    request.filters = cabinetFilter;
    // An empty text accepts the path. Any other text is the reason for refusing it, so a cabinet
    // that is open here cannot be chosen as the destination.
    request.refuse = [&app](const QString &path) {
        return app.FindOpenCabinet(path)
                   ? u"'%1' は使用中です。別のファイル名を指定するか、別の場所に保存してください。"_s.arg(
                         QFileInfo(path).fileName())
                   : QString();
    };
    const QString path = PromptFileName(&app.MainFrame(), request);
    if (path.isEmpty())
        return;
    options.saveFolder = options.cabinetFolder = QFileInfo(path).path(); // where it will be opened
    // Declared outside the block so that the progress ends before a message is shown, while the
    // result outlives it.
    Result<> saved;
    {
        TaskProgress progress(app.MainFrame().Progress(), u"キャビネットを保存中..."_s);
        saved = SaveAlbumAsCabinet(db, album, path, progress);
    }
    if (saved)
        ShowNotice(&app.MainFrame(), u"%1 に保存しました。"_s.arg(QDir::toNativeSeparators(path)));
    else
        ShowFailure(&app.MainFrame(), saved);
}

} // namespace

void BindAlbumCommands(CKORDIAApp &app)
{
    app.Bind(Cmd::NewAlbum, [](CChildFrame &cabinet) {
        cabinet.ShowAlbums();
        cabinet.GetTree().CreateChildAlbum(targetOf(cabinet));
    });
    app.Bind(Cmd::RenameAlbum, [](CChildFrame &cabinet) {
        cabinet.ShowAlbums();
        cabinet.GetTree().StartRename(targetOf(cabinet));
    });
    app.Bind(Cmd::DeleteAlbum, [&app](CChildFrame &cabinet) {
        CKdDatabase &db = cabinet.GetCabinet().Db();
        const FolderId album = targetOf(cabinet);
        // The totals include what already lies in the dustbin. With a count of 12 and a
        // dustbinCount of 5 the question speaks of 7 files; with 5 and 5 nothing is asked and the
        // album is flagged at once.
        const SizeTotals all = DB2_GetAllFIleSize8(db, album).value_or({});
        const int files = all.count - all.dustbinCount;
        if (files &&
            AskYesNo(&app.MainFrame(), u"アルバム「%1」を、中の%2個のファイルと一緒にゴミ箱へ移しますか？"_s
                                           .arg(LastAlbumName(DB2_GetFNameFromvFolderID(db, album).value_or({})))
                                           .arg(files)) != Reply::Yes)
            return;
        ShowFailure(&app.MainFrame(), DB2_SelectFlagAlbum(db, album, true));
    });
    app.Bind(Cmd::CopyAlbum, [&app](CChildFrame &cabinet) {
        TaskProgress progress(app.MainFrame().Progress(), u"アルバムのコピー中..."_s);
        ShowFailure(&app.MainFrame(),
                    app.GetClipboard().PutAlbum(cabinet.GetCabinet().Db(), targetOf(cabinet), progress));
    });
    app.Bind(Cmd::PasteAlbum, [&app](CChildFrame &cabinet) {
        cabinet.ShowAlbums();
        TaskProgress progress(app.MainFrame().Progress(), u"アルバムの貼り付け中..."_s);
        const Result<FolderId> pasted = TransferAlbum(
            {app.GetClipboard().Album(), {}, cabinet.GetCabinet().Db(), targetOf(cabinet), true}, progress);
        ShowFailure(&app.MainFrame(), pasted);
    });
    app.Bind(Cmd::SaveAlbumAsCabinet, saveAsCabinet);
    // DeleteAlbum only sets a flag, but this removes the data for good, so the question comes
    // before the progress and the database work.
    app.Bind(Cmd::EmptyDustbin, [&app](CChildFrame &cabinet) {
        if (AskYesNo(&app.MainFrame(), u"ゴミ箱の中のデータを完全に削除しますか？\n削除したデータは元に戻せません。"_s,
                     Reply::No) != Reply::Yes)
            return;
        CKdDatabase &db = cabinet.GetCabinet().Db();
        TaskProgress progress(app.MainFrame().Progress(), u"ゴミ箱を空にしています..."_s);
        ShowFailure(&app.MainFrame(), EmptyDustbin(db, progress));
    });
    app.Bind(Cmd::RestoreAll, [&app](CChildFrame &cabinet) {
        CKdDatabase &db = cabinet.GetCabinet().Db();
        // Finding the items and clearing their flags happen in one Change, so a failure in either
        // step comes back as its result and reaches ShowFailure.
        ShowFailure(&app.MainFrame(), Change(db, [&] { Need(DB2_DeleteSelectFlag(db, dustbinOf(db))); }));
    });
}

} // namespace album
