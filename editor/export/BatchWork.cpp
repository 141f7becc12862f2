/*
 * Runs one step over many files and gathers what each of them answers, and holds the steps
 * themselves. A step opens a board of its own, refuses it when it is damaged, and only then
 * changes, draws or saves it, so no state passes from one file to the next. Its answer is an
 * error, a text worth knowing or an empty text; the loop sorts these into failures, notices and
 * plain successes, and the report shows them at the end.
 */
#include "editor/export/BatchWork.h"

#include "common/Messages.h"
#include "common/ProgressDlg.h"
#include "editor/dialogs/page/OutputDialogs.h"
#include "editor/document/LinkedFiles.h"
#include "editor/document/PageRenderer.h"
#include "editor/equipment/placing/FramesAroundPlan.h"
#include "editor/export/PageExport.h"
#include "editor/export/Printing.h"
#include "editor/text/DrawEdit.h"
#include "imaging/Picture.h"
#include "platform/CompareKey.h"
#include "platform/Paths.h"

#include <QDir>

#include <algorithm>

using namespace Qt::StringLiterals;

namespace {

constexpr QSize thumbnailSize(320, 320);
constexpr double fullDpi = 254, paperDpi = 300;

// A damaged board counts as one that cannot be read: saving it would lose the rest.
Result<> openWhole(CMultiDoc &board, const QString &path)
{
    const Result<OpenReport> report = board.OnOpenDocument(path);
    if (!report)
        return report.error();
    // The board did open, but with a warning; passing it on as an error stops every step before it
    // writes.
    if (!report->warning.isEmpty())
        return Error(ErrorCode::CannotDecode, report->warning);
    KeepFramesClear(board);
    return {};
}

QString withSlash(const QString &folder)
{
    // With the slash at the end, "plans/" is no beginning of "plans2/house.png", and two spellings
    // of a folder, with and without it, compare as equal.
    return QDir(folder).absolutePath() + u'/';
}

bool makeFolderOf(const QString &path)
{
    return QDir().mkpath(QFileInfo(path).path());
}

Result<> noFolder()
{
    return Error(ErrorCode::CannotWrite, u"フォルダを作成できません。"_s);
}

// Nobody is there to be asked: what is missing is told afterwards.
Result<QString> withNotice(const Result<> &made, const QStringList &missing)
{
    if (!made)
        return made.error();
    return missing.isEmpty() ? QString()
                             : u"次のリンク先のファイルが見つからないまま出力しました。 "_s + missing.join(u", "_s);
}

} // namespace

QString ReasonOf(const Error &error)
{
    // A full disk gets the program's own message even when the error brings a text. In both cases
    // only the first line is kept, since the report has one line for a reason.
    const bool told = !error.text.isEmpty() && !error.is(ErrorCode::DiskFull); // the system's words may be foreign
    const QString text = told ? error.text : GetMessageByCode(error.code).value_or(AppMessage()).text;
    return text.section(u'\n', 0, 0);
}

BatchReport RunBatch(QWidget *parent, const QString &title, const QStringList &files, const BatchStep &step)
{
    BatchReport report;
    CProgressDlg progress(parent, title);
    progress.Start();
    const int count = int(files.size());
    // Progress is asked before each file, so a cancel takes effect between two files and the one
    // at work is finished.
    for (int i = 0; i < count && progress(i, count, QFileInfo(files[i]).fileName()); ++i) {
        const Result<QString> result = step(files[i]);
        // A file with a notice is done as well: it counts here and is listed below.
        report.done += bool(result);
        if (const QString told = result ? *result : ReasonOf(result.error()); !told.isEmpty())
            (result ? report.notices : report.failed) += files[i] + u"\n    "_s + told;
    }
    report.cancelled = progress.IsCancelled();
    return report;
}

void ShowBatchReport(QWidget *parent, const QString &title, const BatchReport &report)
{
    const QString done = (report.cancelled ? u"キャンセルしました。%1個のファイルは処理済みです。"_s
                                           : u"%1個のファイルを処理しました。"_s)
                             .arg(report.done);
    QString text = done;
    // Only the number goes through arg. The paths are appended afterwards, so a "%1" in a file
    // name stays as it is.
    for (const auto &[files, what] : {std::pair{report.failed, u"次の%1個のファイルは処理できませんでした。"_s},
                                      {report.notices, u"次の%1個のファイルは、処理の結果を確かめてください。"_s}})
        if (!files.isEmpty())
            text += u"\n\n"_s + what.arg(files.size()) + u'\n' + files.join(u'\n');
    if (text == done)
        AppMessageBox(parent, done);
    else
        CTextPrevDlg(text, title, parent).exec();
}

QStringList FindBoards(const QString &folder, const QStringList &extensions, bool subFolders)
{
    QStringList found;
    for (const QString &extension : extensions)
        found += ListFilesRecursive(folder, extension, subFolders);
    // Sorted after the last extension, so that boards and templates of a folder stand together and
    // not one kind after the other.
    std::ranges::sort(found, ComesBefore);
    return found;
}

Result<> UpdateMapping(const QString &path, const CUnitMap &map)
{
    CMultiDoc board;
    if (const Result<> opened = openWhole(board, path); !opened)
        return opened;
    // Without a changed link the file is not written at all, and that is a success too.
    return MapLinkedFiles(board, map) > 0 ? board.OnSaveDocument(path) : Result<>();
}

Result<> CopyPlanFile(const QString &path, const QString &source, const QString &destination)
{
    const bool sameFolder = withSlash(source) == withSlash(destination);
    // The path below the source is kept: "plans/a/house.tmt" from "plans" to "customer" gives
    // "customer/a/house.tmt", and as a board "customer/a/house.dmt".
    const QString target = QDir(destination).filePath(QDir(source).relativeFilePath(path));
    if (!IsBoardDocFileExt(path) && !IsTemplateFileExt(path)) {
        // A file that is already there counts as copied, whatever is in it.
        if (QFileInfo::exists(target) || (makeFolderOf(target) && CopyFileOrFail(path, target, true)))
            return {};
        return Error(ErrorCode::CannotWrite, u"ファイルのコピーに失敗しました [%1]->[%2]"_s.arg(path, target));
    }
    const QString board = ChangeFileExtension(target, u".dmt"_s);
    // An existing board is refused, with one exception: within the same folder a board may be
    // saved onto itself. A template there still fails when a board of its name exists.
    if (QFileInfo::exists(board) && !(sameFolder && board == path))
        return Error(ErrorCode::CannotWrite, u"%1は既に存在します。"_s.arg(QFileInfo(board).fileName()));
    CMultiDoc plan;
    if (const Result<> opened = openWhole(plan, path); !opened)
        return opened;
    // In the same folder the links already lead to the right place.
    if (!sameFolder) {
        CUnitMap beside;
        beside.mode = CUnitMap::MappedFirst;
        beside.pairs[0] = {withSlash(source), withSlash(destination)};
        MapLinkedFiles(plan, beside);
    }
    return makeFolderOf(board) ? plan.OnSaveDocument(board) : noFolder();
}

Result<QString> SaveBitmap(const QString &path, const QString &bitmap, const BitmapSize &size)
{
    CMultiDoc board;
    if (const Result<> opened = openWhole(board, path); !opened)
        return opened.error();
    const CDrawDoc *page = board.GetFirstShownPage();
    if (!page)
        return Error(ErrorCode::BadArgument);
    // Links and fields are renewed before drawing, as the picture shows what they hold at that
    // moment.
    const QStringList missing = RenewLinkedFiles(board).missing;
    RenewFields(*page);
    const Result<QImage> image = size.thumbnail ? renderPageInto(*page, thumbnailSize, DrawContext::Purpose::Export)
                                                : renderPage(*page, fullDpi * size.percent / 100);
    if (!image)
        return Error(image.error().code, u"画像の作成に失敗しました！"_s);
    // Only now, so that a page that cannot be drawn leaves no empty folder behind.
    if (!makeFolderOf(bitmap))
        return noFolder().error();
    return withNotice(picture::save(image->convertToFormat(QImage::Format_RGB888), bitmap, {}), missing);
}

Result<QString> PrintFile(const QString &path, const QString &pdfFolder)
{
    CMultiDoc board;
    if (const Result<> opened = openWhole(board, path); !opened)
        return opened.error();
    const QStringList missing = RenewLinkedFiles(board).missing;
    if (pdfFolder.isEmpty())
        return withNotice(PrintDirectly(board), missing);
    const QList<const CDrawDoc *> pages = PrintingPages(board);
    if (pages.isEmpty())
        return Error(ErrorCode::Other, NoPagesText());
    // An older PDF is kept: when house.pdf exists, the next one is house_2.pdf.
    const QString target = FreePath(QDir(pdfFolder).filePath(QFileInfo(path).completeBaseName() + u".pdf"_s), {},
                                    {u"%1_%2"_s});
    return withNotice(ExportPdf(pages, target, {.dpi = paperDpi}), missing);
}
