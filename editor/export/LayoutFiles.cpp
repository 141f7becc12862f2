/*
 * Copies the files that the objects of a board use into a new folder, with a subfolder for each
 * page. SaveLayoutWithDialog asks for the place and then runs SaveLayoutFiles, which goes through
 * the pages and brings in each file by way of a temporary folder. The first failure or a cancel
 * travels back as the Result, and SaveLayoutFiles then removes what it has made. Missing files are
 * passed over and do not count as failures.
 */
#include "editor/export/LayoutFiles.h"

#include "common/FileDialog.h"
#include "common/Messages.h"
#include "common/ProgressDlg.h"
#include "editor/document/LinkedFiles.h"
#include "editor/drawobj/DrawObjList.h"
#include "editor/export/BatchWork.h"
#include "editor/export/BoardExport.h"
#include "imaging/Picture.h"
#include "platform/Dib.h"
#include "platform/Folders.h"
#include "platform/Paths.h"
#include "platform/WriteFile.h"

#include <QDir>
#include <QTemporaryDir>

using namespace Qt::StringLiterals;

namespace {

// Unequal sizes settle it without reading. A file that cannot be opened counts as different, so
// the new one gets a number and is not dropped as a duplicate.
bool haveSameBytes(const QString &first, const QString &second)
{
    QFile a(first), b(second);
    return a.size() == b.size() && a.open(QIODevice::ReadOnly) && b.open(QIODevice::ReadOnly) &&
           a.readAll() == b.readAll();
}

// A file that several objects show is there once; different ones of the same name get a number.
Result<> saveFile(const QString &folder, const std::function<Result<>(const QString &folder)> &copyTo)
{
    // copyTo picks the file name itself, so it works in an empty folder of its own, where it
    // cannot meet files saved before. This lies inside the target folder, which keeps the rename
    // below on one volume, and it vanishes on return with whatever was not moved.
    const QTemporaryDir own(folder + u"/XXXXXX"_s);
    if (!own.isValid())
        return Error(ErrorCode::CannotWrite, own.errorString());
    if (const Result<> copied = copyTo(own.path()); !copied)
        return copied;
    for (const QFileInfo &file : QDir(own.path()).entryInfoList(QDir::Files | QDir::Hidden)) {
        const auto isAnother = [&](const QString &path) {
            return QFile::exists(path) && !haveSameBytes(file.filePath(), path);
        };
        const QString target = FreePath(folder + u'/' + file.fileName(), isAnother, {u"%1_%2"_s});
        // An existing target has the same bytes, as isAnother refuses others, and then nothing is
        // moved. If a logo.png of other content is there, the target is a numbered name that is
        // still free.
        if (!QFile::exists(target) && !QFile::rename(file.filePath(), target))
            return ErrorCode::CannotWrite;
    }
    return {};
}

// Boards hold bitmaps without the head of their files.
Result<> writeHeld(const QByteArray &held, const QString &target)
{
    // Bytes that probe knows are written unchanged. Others are tried as a bare bitmap, and if that
    // fails too they are still written just as the board holds them.
    const Result<picture::Info> known = picture::probe(held);
    const QImage bitmap = known ? QImage() : fromDib(held).value_or(QImage());
    return bitmap.isNull() ? WriteFile(target, held) : picture::save(bitmap, target);
}

// What objects show, also where the board holds it, and all else that the page uses.
Result<> savePage(CDrawDoc &page, const QString &folder, const std::function<bool()> &goOn)
{
    Result<> result;
    // Once result holds an error, later calls do nothing, since neither the loop nor the visit
    // below ends early. goOn is asked before each file.
    const auto save = [&](const std::function<Result<>(const QString &folder)> &copyTo) {
        if (!result)
            return;
        result = goOn() ? saveFile(folder, copyTo) : Result<>(ErrorCode::Cancelled);
        if (!result && result.error().is(ErrorCode::NoSuchFile)) // the user knows which are missing
            result = {};
    };
    for (CDrawObj *object : page.GetObjects())
        if (object->CanCollectFile())
            save([object](const QString &to) { return object->CopyFileToFolder(to); });
    VisitFiles(page, [&](const UsedFile &file, const CDrawObj *) {
        const QString path = page.ResolvePath(file.path);
        // Uses marked Content are left out, as in HasLayoutFiles. For the others, held bytes win
        // over the file on disk, whose path then only lends the name.
        if (file.use == UsedFile::Content || (file.held.isEmpty() && !QFileInfo(path).isFile()))
            return;
        save([&](const QString &to) {
            const QString target = to + u'/' + AsFileName(GetFileName(path));
            return file.held.isEmpty() ? CopyFileOrFail(path, target, true) : writeHeld(file.held, target);
        });
    });
    return result;
}

Result<> savePages(const CMultiDoc &board, const QString &folder, const Progress &progress)
{
    QList<const CDrawDoc *> pages;
    for (CDrawDoc *page : board.GetPages())
        pages += page;
    const QStringList titles = PageTitles(pages);
    for (int i = 0; i < pages.size(); ++i) {
        const QString place = folder + u'/' + titles[i];
        if (!QDir().mkpath(place))
            return ErrorCode::CannotWrite;
        const auto goOn = [&] { return progress(i, int(pages.size())); };
        if (const Result<> saved = savePage(*board.GetPage(i), place, goOn); !saved)
            return saved;
        QDir().rmdir(place); // only where nothing came into it
    }
    return {};
}

} // namespace

bool HasLayoutFiles(const CMultiDoc &board)
{
    for (CDrawDoc *page : board.GetPages()) {
        if (std::ranges::any_of(page->GetObjects(), [](const CDrawObj *o) { return o->CanCollectFile(); }))
            return true;
    }
    bool any = false;
    VisitFiles(board, [&](const UsedFile &file, const CDrawObj *) { any |= file.use != UsedFile::Content; });
    return any;
}

Result<QString> SaveLayoutFiles(const CMultiDoc &board, const QString &folder, const Progress &progress)
{
    const QString name = folder + u'/' + AsFileName(QFileInfo(board.GetTitle()).completeBaseName());
    const QString target = FreeName(name, qOverload<const QString &>(&QFileInfo::exists), {u"%1_%2"_s, 1});
    if (!QDir().mkdir(target))
        return ErrorCode::CannotWrite;
    const Result<> saved = savePages(board, target, progress);
    if (saved)
        return target;
    // The folder did not exist before this call, as mkdir fails on one that does, so nothing older
    // is removed with it.
    RemoveFolder(target);
    return saved.error();
}

void SaveLayoutWithDialog(const CMultiDoc &board, QWidget *parent)
{
    const QString own = board.GetPathName();
    const QString folder = BrowseForFolder(parent, own.isEmpty() ? QString() : QFileInfo(own).path());
    if (folder.isEmpty())
        return;
    if (!QFileInfo(folder).isWritable()) {
        AppMessageBox(parent, u"このディレクトリに保存するアクセス許可がありません。"_s, QMessageBox::Warning);
        return;
    }
    QStringList unseen;
    VisitFiles(board, [&](const UsedFile &file, const CDrawObj *) {
        if (file.use != UsedFile::Content && file.held.isEmpty())
            unseen += board.ResolvePath(file.path);
    });
    if (!MayTakeAlong(board, unseen, parent))
        return;
    const Result<QString> saved = WithProgress(parent, u"レイアウトデータ一括保存"_s, [&](const Progress &step) {
        return SaveLayoutFiles(board, folder, step);
    });
    if (saved)
        AppMessageBox(parent, u"レイアウトデータの保存が終了しました"_s);
    else if (!saved.error().is(ErrorCode::Cancelled))
        AppMessageBox(parent, u"レイアウトデータの作成に失敗しました！\n%1"_s.arg(ReasonOf(saved.error())),
                      QMessageBox::Warning);
}
