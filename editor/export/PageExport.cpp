/*
 * Writes pages as PDF, as metafiles or as pictures, and holds the dialog that starts this.
 * ExportWithDialog gathers pages and options and picks one of three ways: ExportPdf paints the
 * pages one after the other into one file, while ExportImage and ExportPagesAsImages share
 * exportImages, which runs encodePage on several threads through OnAllCores. Progress answers
 * false to cancel, and this comes back as a Result with Cancelled. A PDF replaces its target only
 * in CommitFile, and several pictures are moved to theirs only when all are made.
 */
#include "editor/export/PageExport.h"

#include "common/Messages.h"
#include "common/NumEdit.h"
#include "common/ProgressDlg.h"
#include "common/SaveError.h"
#include "editor/dialogs/page/OutputDialogs.h"
#include "editor/document/MultiDoc.h"
#include "editor/document/PageRenderer.h"
#include "editor/document/PicturesAhead.h"
#include "editor/document/ProgramSettings.h"
#include "editor/export/PdfPictures.h"
#include "editor/text/DrawEdit.h"
#include "imaging/Picture.h"
#include "imaging/engine/Attended.h"
#include "platform/CompareKey.h"
#include "platform/Folders.h"
#include "platform/Metafile.h"
#include "platform/Paths.h"
#include "platform/WriteFile.h"

#include <QDateTime>
#include <QDir>
#include <QFormLayout>
#include <QLineEdit>
#include <QPainter>
#include <QPdfWriter>
#include <QRadioButton>
#include <QSaveFile>
#include <QSemaphore>
#include <QTemporaryFile>
#include <QThreadPool>

#include <algorithm>
#include <atomic>
#include <mutex>

using namespace Qt::StringLiterals;

namespace {

constexpr int pdfDpi = 1200;

QByteArray recordPage(const CDrawDoc &page)
{
    // Extents count in 0.1 mm: a width of 2100 makes a recorder 210 mm wide, and the scale of 10
    // turns each unit into ten of its steps.
    MetafileRecorder recorder(QSizeF(page.GetExtent()) / 10);
    QPainter painter(&recorder);
    painter.scale(10, 10); // the recorder counts in 0.01 mm
    PageOptions options;
    options.purpose = DrawContext::Purpose::Export;
    paintPage(painter, page, options);
    painter.end();
    return recorder.finish().emf();
}

} // namespace

UnfinishedFolder::UnfinishedFolder(const QString &place) : QTemporaryDir(place + u"/.tavlo-XXXXXX"_s)
{
    // Folders left by a run that broke off are cleared here. One younger than a day may belong to
    // an export that is still running.
    const QDateTime yesterday = QDateTime::currentDateTime().addDays(-1);
    for (const QFileInfo &left :
         QDir(place).entryInfoList({u".tavlo-*"_s}, QDir::Dirs | QDir::Hidden | QDir::NoSymLinks))
        if (left.lastModified() < yesterday)
            RemoveFolder(left.filePath());
}

Result<> ExportPdf(const QList<const CDrawDoc *> &pages, const QString &path, const ExportOptions &options,
                   const Progress &progress)
{
    // QSaveFile leaves path as it was until CommitFile, so an early return keeps an older PDF
    // intact. The pages first go to a second, temporary file, because PackPdfPictures takes the
    // whole PDF as its input.
    QSaveFile file(path);
    if (!file.open(QIODevice::WriteOnly))
        return WriteFailure(file);
    QTemporaryFile unpacked(Folders::temporary() + u"/XXXXXX"_s);
    if (!unpacked.open())
        return WriteFailure(unpacked);
    {
        // The block ends the writer before the file is measured and mapped below. painter is
        // declared after it and so is destroyed before it, also on an early return.
        QPdfWriter writer(&unpacked);
        writer.setResolution(pdfDpi);
        writer.setCreator(u"TAVLO"_s);
        QPainter painter;
        constexpr double perUnit = pdfDpi / 254.0;
        PicturesAhead ahead;
        PageOptions how;
        how.purpose = DrawContext::Purpose::Print;
        // At 300 dpi the fineness is 300 / 1200 = 0.25; from 1200 dpi on it stays at 1. ahead gets
        // the matching scale, 1200 / 254 * 0.25, about 1.18 dots for a unit of 0.1 mm.
        how.pictureFineness = std::min(options.dpi / pdfDpi, 1.0);
        how.ahead = &ahead;
        for (const CDrawDoc *page : pages)
            ahead.Add(*page, perUnit * how.pictureFineness);
        int done = 0;
        for (const CDrawDoc *page : pages) {
            if (!progress(done++, int(pages.size())))
                return Error(ErrorCode::Cancelled); // the unfinished file vanishes
            RenewFields(*page);
            const QSizeF mm = QSizeF(page->GetExtent()) / 10;
            // Size and margins have to be set before begin or newPage, as they hold for the page
            // started next. begin opens the first page itself, so newPage is only for the later
            // ones.
            writer.setPageSize(QPageSize(mm, QPageSize::Millimeter, {}, QPageSize::ExactMatch));
            writer.setPageMargins({});
            if (page == pages.first() ? !painter.begin(&writer) : !writer.newPage())
                return WriteFailure(unpacked);
            painter.setRenderHint(QPainter::LosslessImageRendering, options.lossless);
            // scale multiplies what is already set, so without save and restore the second page
            // would be painted about 4.7 times too large.
            painter.save();
            painter.scale(perUnit, perUnit);
            paintPage(painter, *page, how);
            painter.restore();
        }
        painter.end();
    }
    const qint64 size = unpacked.flush() ? unpacked.size() : 0;
    uchar *bytes = size > 0 ? unpacked.map(0, size) : nullptr;
    if (!bytes || unpacked.error() != QFileDevice::NoError)
        return WriteFailure(unpacked);
    // The array only points at the mapped bytes, so unpacked has to stay open until the packing is
    // done.
    const QByteArray pdf = QByteArray::fromRawData(reinterpret_cast<const char *>(bytes), size);
    if (const Result<> packed = PackPdfPictures(pdf, options.lossless ? 100 : options.quality, file,
                                                [&] { return progress(int(pages.size()), int(pages.size())); });
        !packed)
        return packed;
    return CommitFile(file);
}

// Titles are unique within the list without regard to case, since some file systems take Plan and
// plan for one name; the later one gets a number. The limit of 120 bytes holds for the name alone,
// before prefix and number.
QStringList PageTitles(const QList<const CDrawDoc *> &pages)
{
    constexpr int longest = 120; // the name of the board stands in front of it
    QStringList titles;
    for (const CDrawDoc *page : pages) {
        const QString prefix = page->IsCoverPage() ? u"表紙_"_s : page->IsMasterPage() ? u"マスター_"_s : QString();
        const QString base = prefix + CutToBytes(AsFileName(page->GetName()), longest);
        titles += FreeName(base, [&](const QString &title) { return titles.contains(title, Qt::CaseInsensitive); },
                           {u"%1_%2"_s});
    }
    return titles;
}

QStringList PageFileNames(const QList<const CDrawDoc *> &pages, const QString &path)
{
    const QFileInfo info(path);
    QStringList names = PageTitles(pages);
    // Numbers come in front only if the titles would not sort into page order. With 12 pages the
    // third gets 03_, so board.png and the title Plan make board_03_Plan.png; the zero keeps 10
    // behind 09.
    if (!std::ranges::is_sorted(names, ComesBefore)) {
        const int digits = int(QString::number(names.size()).size());
        for (qsizetype i = 0; i < names.size(); ++i)
            names[i].prepend(u"%1_"_s.arg(int(i + 1), digits, 10, QChar(u'0')));
    }
    for (QString &name : names)
        name = u"%1/%2_%3.%4"_s.arg(info.path(), info.completeBaseName(), name, info.suffix());
    return names;
}

// Pages keep what they worked out for painting, so only one thread may paint them: each worker gets copies.
Result<> OnAllCores(const QList<const CDrawDoc *> &pages, const PageWork &work, const Progress &progress)
{
    std::mutex mutex;
    Result<> result;
    std::atomic<bool> stop = false;
    std::atomic<int> finished = 0;
    QThreadPool pool;
    // Lets in only as many pages as there are threads, so the copies of a long board are not all
    // made at once.
    QSemaphore room(pool.maxThreadCount());
    // Runs on the calling thread only, so progress need not be ready for several threads. The
    // waits of 50 ms below see to it that it is asked while all workers are busy.
    const auto cancelled = [&] {
        if (progress(finished, int(pages.size())))
            return false;
        const std::lock_guard lock(mutex);
        result = Error(ErrorCode::Cancelled);
        return stop = true;
    };
    for (int i = 0; i < pages.size() && !stop; ++i) {
        while (!room.tryAcquire(1, 50) && !cancelled()) {
        }
        if (cancelled())
            break;
        // The copy is made here and not in the worker, so that only this thread touches the
        // original. The wanted page is the last one of the copy, and PageCopy gets the board as
        // well, to keep it alive with the page.
        const std::shared_ptr<const CMultiDoc> board = pages[i]->GetBoard()->CopyForDrawing(*pages[i]);
        pool.start([&, i, page = PageCopy(board, board->GetPage(board->GetPageCount() - 1))] {
            if (const Result<> done = work(page, i); !done) {
                const std::lock_guard lock(mutex);
                if (result)
                    result = done;
                stop = true;
            }
            ++finished;
            room.release();
        });
    }
    // The workers refer to locals of this function, so it may not return before the pool is done,
    // even after a stop. From then on result can be read without the lock.
    while (!pool.waitForDone(50))
        cancelled();
    return result;
}

namespace {

Result<QByteArray> encodePage(const CDrawDoc &page, PictureKind kind, const ExportOptions &options,
                              const engine::Attendance &attendance)
{
    if (kind == PictureKind::Emf)
        return recordPage(page);
    const Result<QImage> image = renderPage(page, options.dpi);
    if (!image)
        return image.error();
    if (!attendance.isWanted())
        return ErrorCode::Cancelled;
    picture::Write how;
    how.quality = options.quality;
    how.lossless = options.lossless;
    how.perMetre = std::round(image->dotsPerMeterX());
    return picture::encode(*image, kind, how);
}

// Fine pages take long. Who stops does not wait for those in work, and they are not written any more.
Result<> exportImages(const QList<const CDrawDoc *> &pages, const QStringList &files, const ExportOptions &options,
                      const Progress &progress)
{
    std::atomic<bool> wanted = true;
    return OnAllCores(
        pages,
        [&](const PageCopy &page, int index) -> Result<> {
            const PictureKind kind = picture::kindByExtension(files[index]);
            // The work captures by value: it holds its own page and options and can run on after
            // attended has returned because of a stop.
            const Result<QByteArray> bytes = engine::attended(
                [&](int) { return bool(wanted); },
                [=](const engine::Attendance &attendance) { return encodePage(*page, kind, options, attendance); });
            const Result<> written = WriteFile(files[index], bytes);
            // Blames the metafile only when it was made and then could not be written; a full disk
            // and earlier failures keep their own reason.
            if (bytes && !written && kind == PictureKind::Emf && !written.error().is(ErrorCode::DiskFull))
                return Error(ErrorCode::CannotMakeMetafile,
                             u"メタファイルが上書きできません。別の名前で保存してください。"_s);
            return written;
        },
        [&](int done, int total) {
            // A refusal is final: wanted stays false whatever progress answers later, and the
            // workers read it too.
            if (!progress(done, total))
                wanted = false;
            return bool(wanted);
        });
}

} // namespace

Result<> ExportImage(const CDrawDoc &page, const QString &path, const ExportOptions &options, const Progress &progress)
{
    return exportImages({&page}, {path}, options, progress);
}

Result<> ExportPagesAsImages(const QList<const CDrawDoc *> &pages, const QString &path, const ExportOptions &options,
                             const Progress &progress)
{
    const QStringList files = PageFileNames(pages, path);
    for (const QString &file : files)
        if (QFileInfo::exists(file) && IsWriteProtected(file))
            return Error(ErrorCode::CannotWrite);
    // The pages are first made in a folder beside the targets. A cancel or failure during this
    // leaves the earlier files as they were, and the destructor removes the unfinished ones.
    const UnfinishedFolder made(QFileInfo(path).absolutePath());
    if (!made.isValid())
        return Error(ErrorCode::CannotWrite, made.errorString());
    QStringList finished;
    for (const QString &file : files)
        finished += made.filePath(QFileInfo(file).fileName());
    if (const Result<> exported = exportImages(pages, finished, options, progress); !exported)
        return exported;
    for (qsizetype i = 0; i < files.size(); ++i)
        if (const Result<> moved = ReplaceFile(finished[i], files[i]); !moved)
            return moved;
    return {};
}

namespace {

// What is offered; the first one is no picture.
constexpr const char16_t *kindsOfFiles[] = {u".pdf", u".kvc", u".bmp", u".jpg", u".png", u".tif", u".emf"};

// Beside the file list: which pages, and how fine.
class ExportPanel : public QWidget
{
public:
    explicit ExportPanel(bool several)
    {
        auto *form = new QFormLayout(this);
        m_all = new QRadioButton(u"すべてのページ"_s);
        auto *current = new QRadioButton(u"現在のページ"_s);
        (several ? m_all : current)->setChecked(true);
        m_all->setEnabled(several);
        form->addRow(m_all);
        form->addRow(current);
        m_dpi = new CNumEdit({10, 1200}, u"dpi"_s);
        m_dpi->SetStep(10);
        m_dpi->SetValueClamped(m_offered.dpi);
        form->addRow(u"解像度:"_s, m_dpi);
        m_quality = new CNumEdit({1, 100}, u"%"_s);
        m_quality->SetValueClamped(m_offered.quality);
        form->addRow(u"品質:"_s, m_quality);
    }
    bool All() const { return m_all->isChecked(); }
    const QRadioButton &AllButton() const { return *m_all; }
    void Offer(const ExportFineness &fineness) // what the user has typed stays
    {
        // A field counts as untouched while it shows what was offered last. With 300 offered, a
        // typed 450 stays when the kind of file changes, while 300 gives way to the new offer.
        if (m_dpi->GetInt() == m_offered.dpi)
            m_dpi->SetValueClamped(fineness.dpi);
        if (m_quality->GetInt() == m_offered.quality)
            m_quality->SetValueClamped(fineness.quality);
        m_offered = fineness;
    }
    ExportOptions Options() const { return {m_dpi->GetValue(), m_quality->GetInt(), m_quality->GetInt() == 100}; }

private:
    QRadioButton *m_all;
    CNumEdit *m_dpi, *m_quality;
    ExportFineness m_offered;
};

// The name in the dialog follows the choice of pages until the user types another one.
void ProposeOtherName(const QFileDialog &dialog, const QString &before, const QString &now)
{
    auto *field = dialog.findChild<QLineEdit *>(u"fileNameEdit"_s);
    const QString text = field ? field->text() : QString(), extension = text.mid(before.size());
    // Only an extension may follow the proposed name. Going from Board to Board_Plan, Board.png
    // becomes Board_Plan.png, but Board2.png stays, as 2.png does not begin with a dot.
    if (text.startsWith(before) && (extension.isEmpty() || extension.startsWith(u'.')))
        field->setText(now + extension);
}

} // namespace

QString ExportWithDialog(const CMultiDoc &board, const CDrawDoc *current, bool pdfOnly, CEnviron &remembered,
                         QWidget *parent)
{
    QList<const CDrawDoc *> pages;
    for (CDrawDoc *page : board.GetPages())
        if (!page->IsMasterPage())
            pages += page;
    if (pages.isEmpty())
        return {};
    QString &folder = remembered.saveAsPicture;
    auto *panel = new ExportPanel(pages.size() > 1);
    // Filter 0 is the PDF, as in kindsOfFiles, whose order must match that of the filters below.
    const auto finenessOf = [&](int filter) -> ExportFineness & {
        return filter == 0 ? remembered.pdfs : remembered.pictures;
    };
    const QString title = QFileInfo(board.GetTitle()).completeBaseName();
    const QString titleOfPage = title + u'_' + PageTitles({current}).first();
    // With pdfOnly the remembered filter is neither read here nor written below, so the last
    // choice among all kinds survives. The clamp catches a remembered number outside the list.
    const int last = pdfOnly ? 0 : std::clamp(remembered.exportFilter, 0, int(std::size(kindsOfFiles)) - 1);
    const QString extension = QString::fromUtf16(kindsOfFiles[last]); // another kind of file changes it
    FileDialogRequest request = MakeOutputRequest(board, folder, extension);
    request.filter = last;
    request.filterChanged = [&](int filter) { panel->Offer(finenessOf(filter)); };
    request.title = pdfOnly ? u"PDFに保存"_s : u"画像として保存"_s;
    if (!panel->All())
        request.name = titleOfPage + extension;
    request.filters =
        pdfOnly ? u"PDF(*.pdf)|*.pdf||"_s
                : u"PDF(*.pdf)|*.pdf|Orvane Compress(*.kvc)|*.kvc|Windows Bitmap(*.bmp)|*.bmp|JPEG(*.jpg)|*.jpg|"
                  "PNG(*.png)|*.png|TIFF(*.tif)|*.tif|メタファイル(*.emf)|*.emf||"_s;
    request.sidePanel = panel;
    CFileDlg dialog(parent, request);
    QObject::connect(&panel->AllButton(), &QRadioButton::toggled, &dialog,
                     [&](bool all) { ProposeOtherName(dialog, all ? titleOfPage : title, all ? title : titleOfPage); });
    if (dialog.exec() != QDialog::Accepted)
        return {};
    const QString path = dialog.GetPathName();
    folder = QFileInfo(path).path();
    if (!CanCreateFileInFolder(folder)) {
        AppMessageBox(parent, u"このディレクトリに保存するアクセス許可がありません。"_s, QMessageBox::Warning);
        return {};
    }
    const ExportOptions options = panel->Options();
    finenessOf(dialog.GetFilterIndex()) = {int(options.dpi), options.quality};
    if (!pdfOnly)
        remembered.exportFilter = dialog.GetFilterIndex();
    if (!panel->All())
        pages = {current};
    const bool pdf = picture::kindByExtension(path) == PictureKind::Pdf;
    const bool single = pdf || pages.size() == 1;
    if (!single) {
        // The files of several pages have names other than the chosen one, so the question has to
        // be asked here. The export takes its names from PageFileNames too, so both speak of the
        // same files.
        const auto existing = std::ranges::count_if(PageFileNames(pages, path),
                                                    [](const QString &n) { return QFileInfo::exists(n); });
        if (existing && AskYesNo(parent, u"%1個のファイルは既に存在します。\n上書きしますか？"_s.arg(existing),
                                 Reply::No) != Reply::Yes)
            return {};
    }
    const Result<> result = WithProgress(parent, u"データを保存中"_s, [&](const Progress &step) {
        return pdf      ? ExportPdf(pages, path, options, step)
               : single ? ExportImage(*pages.first(), path, options, step)
                        : ExportPagesAsImages(pages, path, options, step);
    });
    // Only a finished export gets as far as a text; the other ways out answer an empty one.
    if (ShowSaveFailure(parent, result, path))
        return {};
    return single ? u"%1 に保存しました。"_s.arg(path)
                  : u"%1ページを %2 に保存しました。"_s.arg(pages.size()).arg(folder);
}
