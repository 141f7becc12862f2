/*
 * Makes cabinets from folders, from lists of other programs and for discs, scans pages into a
 * cabinet, and applies changed options. readFolder and ImportPictures differ in how they find
 * their files, but both pass a fill function to makeCabinet, which builds the cabinet, saves it
 * and opens it in a window. The commands ask all their questions before the work begins, and an
 * empty folder from a dialog means that the user gave up. Folders chosen are kept in the app's
 * options, where the next dialog starts from them.
 */
#include "album/app/Commands.h"
#include "album/app/KORDIAApp.h"
#include "album/app/MainFrame.h"
#include "album/app/StatusBar.h"
#include "album/browse/ChildFrame.h"
#include "album/cabinet/FileKinds.h"
#include "album/cabinet/OriginalDisc.h"
#include "album/cabinet/Registration.h"
#include "album/cabinet/TaskProgress.h"
#include "album/commands/Cmd.h"
#include "album/commands/EnableRules.h"
#include "album/dialogs/Notice.h"
#include "album/dialogs/OptionDlg.h"
#include "album/sources/WorkSpaceBar.h"
#include "albumdb/Albums.h"
#include "albumdb/Information.h"
#include "common/FileDialog.h"
#include "common/Messages.h"
#include "common/SaveError.h"
#include "common/ScanDlg.h"
#include "common/commands/CommandRegistry.h"
#include "platform/Cp932.h"
#include "platform/Paths.h"
#include "platform/WriteFile.h"

#include <QDir>

using namespace Qt::StringLiterals;

namespace album {

namespace {

// Makes a cabinet of files, writes it and opens it. On failure a file that was there stays.
CChildFrame *makeCabinet(CKORDIAApp &app, const QString &file, const QString &pattern,
                         const std::function<ItemIds(CKORDIADoc &, const Progress &)> &fill)
{
    {
        // The document lives only in this block, so it is gone before OpenDocumentFile opens the
        // file it wrote.
        CKORDIADoc cabinet(app.Bases());
        TaskProgress progress(app.MainFrame().Progress(), u"ファイルを登録中..."_s);
        // Need and the throw below leave this function by an exception, which Answer turns into a
        // Result. The first step that fails therefore skips the rest, including the save.
        const Result<> made = Answer([&] {
            Need(cabinet.OnNewDocument(QFileInfo(file).completeBaseName(), pattern));
            // The folders are the albums; the one of every new cabinet is none of them.
            CKdDatabase &db = cabinet.Db();
            if (const auto first = Need(DB2_getvFolderID(db, Need(RootAlbum(db)).FolderName + u"新しいアルバム1"_s)))
                Need(DB2_DBFolderDelete(db, *first));
            // A cabinet without items is treated as a failure, so nothing is written for a folder
            // in which no file could be registered.
            if (fill(cabinet, progress).empty())
                throw CKdException{Error(20002)};
            // Saving comes last: until everything is registered, a file already at this path is
            // not touched.
            Need(cabinet.DoSave(file, false));
        });
        if (ShowSaveFailure(&app.MainFrame(), made, file))
            return nullptr;
    }
    return app.OpenDocumentFile(file);
}

// A folder with everything below it becomes a cabinet: its folders are the albums.
void readFolder(CKORDIAApp &app)
{
    QWidget *owner = &app.MainFrame();
    AlbumOptions &options = app.GetOptions();
    const QString source = BrowseForFolder(owner, options.registerFolder, u"読み込むフォルダを選択してください。"_s);
    if (source.isEmpty())
        return;
    const QString folder = BrowseForFolder(owner, options.saveFolder, u"キャビネットの保存先を選択してください。"_s);
    if (folder.isEmpty())
        return;
    // Remembered only after both folders are chosen; giving up at the second question leaves the
    // options as they were.
    options.registerFolder = source;
    options.saveFolder = folder;
    // Reading /home/anna/Trip into /data gives /data/Trip.mms, and name is Trip.mms.
    const QString file = QDir(folder).filePath(QDir(source).dirName() + u".mms"_s), name = QFileInfo(file).fileName();
    if (app.FindOpenCabinet(file)) {
        AppMessageBox(owner, u"%1 キャビネットはすでに開いています。上書きはできません。"_s.arg(name),
                      QMessageBox::Warning);
        return;
    }
    if (QFileInfo::exists(file) &&
        AskYesNo(owner, u"%1 キャビネットは既に存在します。\n上書きしてもよろしいですか？"_s.arg(name), Reply::No) !=
            Reply::Yes)
        return;

    // FoundFiles is changed below and used again after the cabinet is made, so it has to outlive
    // the fill function, which captures it by reference.
    std::optional<FoundFiles> found = CollectBeside({source});
    if (!found || found->albums.size() < 2) // it is gone
        return;
    // Index 1 exists because of the check above. If its album is "Trip", above is 4 + 1 = 5:
    // "Trip" becomes empty, and an album "Sea" below it loses "Trip" with its separator and stays
    // "Sea".
    const qsizetype above = found->albums[1].album.size() + 1; // the cabinet itself is the album of this folder
    for (FilesForAlbum &each : found->albums)
        each.album.remove(0, above);
    // The question comes at exactly 100 albums; 99 are made without asking.
    constexpr size_t manyAlbums = 100;
    if (found->albums.size() >= manyAlbums &&
        AskYesNo(owner, u"作成するアルバム数が %1個ありますが、続けますか？"_s.arg(found->albums.size())) != Reply::Yes)
        return;
    const CChildFrame *made = makeCabinet(
        app, file, app.GetOptions().pattern, [&](CKORDIADoc &cabinet, const Progress &progress) {
            CKdDatabase &db = cabinet.Db();
            return Need(RegisterFiles(db, Need(RootAlbum(db)).vFolderID, *found, {}, {}, progress)).items;
        });
    // Refused files are listed only when there is a cabinet; otherwise makeCabinet has already
    // told of the failure.
    if (made && !found->refused.isEmpty())
        TellOfFiles(owner, u"以下のファイル、フォルダは、登録することができません。"_s, found->refused);
}

void makeDisc(CKORDIAApp &app, CChildFrame &cabinet)
{
    QWidget *owner = &app.MainFrame();
    OriginalDisc disc;
    disc.folder = BrowseForFolder(owner, app.GetOptions().exportFolder, u"オリジナルCD作成"_s);
    if (disc.folder.isEmpty())
        return;
    // DiscFolder decides the folder, and the cabinet in it takes the same name: a root ending in
    // /Trip gives /Trip/Trip.mms.
    const QString root = DiscFolder(cabinet.GetCabinet(), disc.folder), name = QFileInfo(root).fileName();
    const QString file = root + u'/' + name + u".mms"_s;
    // Checked before the overwrite question, since a cabinet that is open must not be replaced,
    // whatever the answer.
    if (app.FindOpenCabinet(file)) {
        AppMessageBox(owner, u"作成先のキャビネットを指定することはできません。"_s, QMessageBox::Warning);
        return;
    }
    if (QFileInfo::exists(file) &&
        AskYesNo(owner, u"作成先に同名のキャビネットが存在します。\n上書きしてもよろしいですか？"_s, Reply::No) !=
            Reply::Yes)
        return;
    // Read before anything is copied, because the confirmation shows its albums and counts, and
    // sharesFiles decides whether the next question is needed.
    const Result<DiscContent> content = ContentOfDisc(cabinet.GetCabinet().Db());
    if (ShowFailure(owner, content))
        return;
    QStringList albums;
    for (const auto &[album, count] : content->albums)
        albums += u"%1（%2点）"_s.arg(album.isEmpty() ? u"アルバムの外"_s : album).arg(count);
    if (!AskOkCancel(owner,
                     u"キャビネット「%1」の全アルバム、%2個のファイルをコピーします。ゴミ箱の中は含みません。\n\n%3\n\n"
                     u"一部だけを渡すときは、アルバムを「キャビネットとして保存」し、それを開いて作成してください。"_s
                         .arg(cabinet.GetCabinet().GetTitle())
                         .arg(content->items.size())
                         .arg(albums.join(u'\n'))))
        return;
    // Without shared files there is nothing to gather, so disc.gather keeps its initial value and
    // the user is not asked.
    if (content->sharesFiles) {
        const Reply gather = AskYesNoCancel(owner, u"複数のアルバムに登録されているファイルがあります。\n"
                                                   u"共通データを共通フォルダ(ComFolder)の中にまとめますか？\n"
                                                   u"まとめると、必要な容量が少なくなります。"_s);
        if (gather == Reply::Cancel)
            return;
        disc.gather = gather == Reply::Yes;
    }
    disc.askForDisc = [owner](const QString &volume) {
        return AskOkCancel(owner, u"ボリュームラベルが '%1' のCDを入れて下さい。"_s.arg(volume));
    };
    // The TaskProgress is a temporary that lives until the end of this statement, so it is gone
    // before any message appears.
    const Result<MadeDisc> made = MakeOriginalDisc(cabinet.GetCabinet(), disc,
                                                   TaskProgress(app.MainFrame().Progress(), u"コピー中..."_s));
    if (ShowSaveFailure(owner, made, file))
        return;
    // Unlike the folders in readFolder, this one is remembered only when the disc folder was made.
    app.GetOptions().exportFolder = disc.folder;
    QString text =
        u"CDへの書き込みの準備ができました。\n[%1] 以下に作成された\n[%2]フォルダが書き込みの対象となります。"_s.arg(
            disc.folder, name);
    if (!made->failed.isEmpty())
        text += u"\n\n次のファイルはコピーできませんでした。\n"_s + made->failed.join(u'\n');
    if (!made->others.isEmpty())
        text += u"\n\nこのフォルダには、キャビネットにない次のファイルも残っています。\n"
                u"渡さないファイルは、書き込む前に削除してください。\n"_s +
                made->others.join(u'\n');
    // Files that failed or were left over do not undo the result; they only turn the closing
    // message into a warning.
    const bool isClean = made->failed.isEmpty() && made->others.isEmpty();
    AppMessageBox(owner, text, isClean ? QMessageBox::Information : QMessageBox::Warning);
}

// New pages go into the album shown.
void scan(CKORDIAApp &app, CChildFrame &cabinet)
{
    QWidget *owner = &app.MainFrame();
    AlbumOptions &options = app.GetOptions();
    std::optional<ScanRequest> request = AskForScan(owner, app.MainFrame().Progress(), options.scanner);
    if (!request)
        return;
    // Kept even if the user gives up at the choice of the folder, so the scanner need not be
    // picked again.
    options.scanner = request->device;
    request->folder = BrowseForFolder(owner, options.scanFolder, u"読み取った画像の保存先"_s);
    if (request->folder.isEmpty())
        return;
    options.scanFolder = request->folder;
    // TIFF is shortened to tif; other formats only change to small letters, so PNG becomes png.
    request->format = options.scanFormat == u"TIFF"_s ? u"tif"_s : options.scanFormat.toLower();
    QString failure;
    // Trouble comes in two ways: an error in pages ends the command, while a text in failure can
    // come along with pages that were read. Those are registered first, and the text is shown
    // afterwards.
    const Result<QStringList> pages = ScanBeside(app.MainFrame().Progress(), *request, &failure);
    if (ShowFailure(owner, pages))
        return;
    app.Register(cabinet, cabinet.GetView().GetPlace().album, AsProducts(*pages));
    if (!failure.isEmpty())
        AppMessageBox(owner, failure, QMessageBox::Warning);
}

void editOptions(CKORDIAApp &app)
{
    COptionDlg dialog(app.GetOptions(), app.Bases(), &app.MainFrame());
    if (dialog.exec() != QDialog::Accepted)
        return;
    // A copy, not a reference, as the next line replaces the options it comes from.
    const QString formerHome = app.GetOptions().homeFolder;
    app.GetOptions() = dialog.GetOptions();
    // The source bar moves only if the home folder changed and exists. Saving other options thus
    // leaves the folder the user is browsing alone.
    if (const QString &home = app.GetOptions().homeFolder; home != formerHome && QFileInfo(home).isDir())
        app.MainFrame().Sources().SetFolder(home);
    app.MainFrame().StatusBar().SetCaptionItem(dialog.GetOptions().caption);
    app.MainFrame().Sources().SetLargestPreview(dialog.GetOptions().GetPreviewLimit());
    // Open cabinets hold their own copies of these settings, so each has to be told; assigning the
    // app's options does not reach them.
    for (CChildFrame *cabinet : app.MainFrame().GetCabinets()) {
        cabinet->GetView().SetCaptionItem(dialog.GetOptions().caption);
        cabinet->GetCabinet().Work().SetDrawingSizes(dialog.GetOptions().metafileDpi, dialog.GetOptions().drawingDpi);
    }
}

} // namespace

CChildFrame *ImportPictures(CKORDIAApp &app, const QString &folder, const QString &listFile)
{
    const Result<QByteArray> list = ReadFile(listFile);
    if (!QFileInfo(folder).isDir() || !list)
        return nullptr;
    QStringList files;
    // The first line holds the number and is skipped. Trimming also removes the carriage return
    // that a Windows line end leaves behind, without which the path would not match a file.
    for (const QString &line : DecodeText(*list).split(u'\n').mid(1)) {
        const QString path = QDir(folder).filePath(line.trimmed());
        if (!line.trimmed().isEmpty() && QFileInfo(path).isFile())
            files += path;
    }
    const QString file = QDir(folder).filePath(QDir(folder).dirName() + u".mms"_s);
    // A cabinet that is open cannot be replaced. Closing may be declined, and the window goes only
    // when its deferred deletion is delivered, so that is forced before asking again; if the
    // cabinet is still open, the import is given up.
    if (CChildFrame *open = app.FindOpenCabinet(file)) {
        app.MainFrame().CloseCabinet(open); // asks about changes
        QCoreApplication::sendPostedEvents(nullptr, QEvent::DeferredDelete);
        if (app.FindOpenCabinet(file))
            return nullptr;
    }
    QString former; // a cabinet that was there stays beside the new one
    if (QFileInfo::exists(file)) {
        // For Trip.mms the copy is named after Trip.mms_bak, in a form that is still free, so
        // earlier copies are not overwritten.
        former = FreeName(file + u"_bak"_s, qOverload<const QString &>(&QFileInfo::exists), {u"%1%2"_s});
        if (ShowSaveFailure(&app.MainFrame(), CopyFileOrFail(file, former, true), former))
            return nullptr;
    }
    CChildFrame *made = makeCabinet(app, file, u"標準パターン"_s, [&](CKORDIADoc &cabinet, const Progress &progress) {
        CKdDatabase &db = cabinet.Db();
        const FolderId root = Need(RootAlbum(db)).vFolderID;
        FilesForAlbum all;
        for (const QString &path : files) {
            // Files of a kind that KindOf does not know are left out. If none remains, makeCabinet
            // fails because of the empty result.
            if (KindOf(path))
                all.files.emplace_back(path);
        }
        const ItemIds items = Need(RegisterFiles(db, root, {{all}, {}, int(all.files.size())}, {}, {}, progress)).items;
        const QString numbered = u"虫"_s; // of the programs that send insects; other cabinets have no such item
        // Numbers the items from 1 in the order of registration: the first gets the item's name
        // followed by 1, the second followed by 2. The loop does nothing in a cabinet whose
        // pattern lacks this item.
        for (size_t i = 0; i < items.size() && Need(DB2_Seekinfoitem(db, numbered)); ++i)
            Need(DB2_SetInfoItemCon(db, items[i], numbered, numbered + QString::number(i + 1)));
        return items;
    });
    // On success the list goes and the copy of the former cabinet stays. On failure it is the
    // other way round: the list is kept, so the import can be tried again, and the copy is not
    // needed.
    if (made)
        QFile::remove(listFile); // its sender leaves that to us
    else if (!former.isEmpty())
        QFile::remove(former);
    return made;
}

void BindCabinetCommands(CKORDIAApp &app)
{
    app.Bind(Cmd::ReadFolder, [&app] { readFolder(app); });
    app.Bind(Cmd::Options, [&app] { editOptions(app); });
    // Bound through the registry directly because it brings its own rule: without a scanner
    // program the command is disabled with a reason, otherwise the usual rule decides. The action
    // dereferences the active cabinet, so it relies on being disabled when there is none.
    app.Commands().bind(
        Cmd::Scan, [&app] { scan(app, *app.MainFrame().GetActiveCabinet()); },
        [&app] {
            return HasScannerProgram() ? RuleOf(Cmd::Scan, app.GetState())
                                       : CommandState{.enabled = false, .reason = NoScannerProgram()};
        });
    app.Bind(Cmd::MakeOriginalDisc, makeDisc);
}

} // namespace album
