/*
 * Shows the pages of a catalogue on screen and sends them to a printer or a PDF. The dialog owns
 * the catalogue and the view refers to it; a change of grid or repeat goes into the catalogue
 * first, then through Rebuild to Turn, which brings the controls and the view to one page. Print
 * works on a copy of the catalogue with the paper chosen for the job. PrintPages queues the
 * pictures of the whole run beforehand, and drawing takes them from the queue one by one, so both
 * have to go through the items in the same order.
 */
#include "album/cabinet/FileKinds.h"
#include "album/cabinet/KORDIADoc.h"
#include "album/dialogs/Notice.h"
#include "album/print/PrintDialogs.h"
#include "albumdb/Thumbnails.h"
#include "common/DialogParts.h"
#include "common/Look.h"
#include "common/Messages.h"
#include "common/NumEdit.h"
#include "common/PrintRun.h"
#include "common/ProgressDlg.h"
#include "common/SaveError.h"
#include "common/SessionPrinter.h"
#include "imaging/FileThumbnail.h"
#include "imaging/Picture.h"

#include <QLabel>
#include <QPrinter>
#include <QThread>
#include <QToolButton>
#include <QWheelEvent>

#include <deque>

using namespace Qt::StringLiterals;

namespace album {

namespace {

constexpr QSize pageSize(2100, 2970); // 0.1 mm, unless the user chose another paper
// Both are in pixels. The first is the side of preview pictures and of text files, the second caps
// what is decoded or drawn for print.
constexpr int pictureSide = 300, longestPicture = 4000;
constexpr int drawingDpi = 600; // lines stay sharp
constexpr double sharpDpi = 300;
constexpr double unitsPerInch = 254;

CataloguePaper paperOf(const QPrinter &printer)
{
    const SessionPrinter::Sheet sheet = SessionPrinter::SheetOf(printer);
    return {sheet.size, sheet.edges};
}

// The picture of a file as it is printed, made on any thread. None where the cabinet has it.
std::optional<QImage> readPicture(const QString &path, QSizeF size, bool thumbnails, double dots)
{
    // There are three outcomes. No value sends the caller to the picture stored in the cabinet, a
    // null image means that the file could not be read and gets a cross, and anything else is
    // printed.
    const std::optional<FileKind> kind = KindOf(path);
    if (!QFileInfo(path).isFile())
        return {};
    if (kind == FileKind::Text) // as it shows
        return ThumbnailLoader::ofPicture(path, pictureSide).value_or(QImage());
    if (thumbnails)
        return {};
    const double longest = std::max(size.width(), size.height());
    if (kind == FileKind::Metafile || kind == FileKind::Drawing) {
        // A place 1000 units long (100 mm) gives 2362 pixels at 600 dpi; the cap takes effect from
        // about 169 mm.
        const int side = std::min(longestPicture, int(longest * drawingDpi / unitsPerInch));
        const Result<FileThumbnail> drawn = MakeFileThumbnail(
            path, {.side = side, .metafileDpi = drawingDpi, .drawingDpi = drawingDpi});
        // An icon only stands for the file and is no drawing of it, so the stored picture is
        // preferred.
        return drawn && !drawn->isIcon ? std::optional(drawn->image) : std::nullopt;
    }
    if (kind != FileKind::Picture)
        return {};
    const Result<picture::Info> info = picture::probe(path);
    // A null image, not an empty optional: a damaged picture is to be reported, not replaced by
    // the stored one.
    if (!info || info->pages.isEmpty())
        return QImage();
    // At 300 dpi a place 600 units long needs 708 pixels. Decoding at that size spares memory and
    // time for large photographs.
    const QSize wanted = picture::fitted(info->pages[0].size, std::min(longestPicture, int(longest * dots)));
    // Transparent parts take the white of the paper.
    return picture::decode(path, {.size = wanted, .over = Qt::white}).value_or(QImage());
}

// Pictures are taken in the order in which they were added. All cores read the next ones meanwhile.
class PicturesAhead
{
public:
    PicturesAhead(bool thumbnails, double dots) : m_thumbnails(thumbnails), m_dots(dots) {}
    void Add(const QString &path, QSizeF size) { m_waiting.emplace_back(path, size); }
    std::optional<QImage> Take()
    {
        // Limits how many decoded pictures wait in memory: with 8 cores, at most 16 are being read
        // or are ready.
        const size_t most = 2 * size_t(QThread::idealThreadCount());
        for (; !m_waiting.empty() && m_reading.size() < most; m_waiting.pop_front()) {
            const auto &[path, size] = m_waiting.front();
            // QtConcurrent::run copies its arguments, so the entry may leave the queue while its
            // file is still being read.
            m_reading.push_back(QtConcurrent::run(readPicture, path, size, m_thumbnails, m_dots));
        }
        // Waits for the oldest read, even if later ones are done, which keeps the order. Needs an
        // Add for each Take: with both queues empty there is no front.
        std::optional<QImage> image = m_reading.front().result();
        m_reading.pop_front();
        return image;
    }

private:
    const bool m_thumbnails;
    const double m_dots;
    std::deque<std::pair<QString, QSizeF>> m_waiting;
    std::deque<QFuture<std::optional<QImage>>> m_reading;
};

} // namespace

CataloguePaper SessionPaper()
{
    QPrinter printer(QPrinter::HighResolution);
    SessionPrinter::Prepare(printer, {pageSize});
    return paperOf(printer);
}

// ---- The page

CKdPrintView::CKdPrintView(const Catalogue &catalogue, ThumbnailLoader &pictures, QWidget *parent)
    : QWidget(parent), m_catalogue(catalogue), m_pictures(pictures)
{
    // The argument-free update() repaints the whole view, and Qt merges several calls into one
    // painting when pictures arrive close together.
    connect(&pictures, &ThumbnailLoader::ready, this, qOverload<>(&QWidget::update));
}

void CKdPrintView::ShowPage(int page)
{
    m_page = page;
    update();
}

void CKdPrintView::paintEvent(QPaintEvent *)
{
    QPainter painter(this);
    painter.fillRect(rect(), lookColours().desk);
    // Also covers a catalogue without pages, where only the desk shows.
    if (m_page >= m_catalogue.GetPageCount())
        return;
    const QSizeF paper = m_catalogue.GetPaper().size;
    const QSizeF room = QSizeF(size()) - QSizeF(2 * Space::around, 2 * Space::around);
    // In a room of 600 by 800 pixels A4 becomes about 566 by 800. The lower bound of 1 keeps the
    // scale positive when the window is smaller than the border.
    const QSizeF shown = paper.scaled(room.expandedTo({1, 1}), Qt::KeepAspectRatio);
    const QRectF page(rect().center() - QPointF(shown.width() / 2, shown.height() / 2), shown);
    painter.fillRect(page.translated(3, 3), QColor(0, 0, 0, 50));
    painter.fillRect(page, Qt::white);
    // The clip is given in pixels of the widget, so it comes before the scaling. After translate
    // and scale one unit is 0.1 mm from the corner of the paper, as DrawPage expects.
    painter.setClipRect(page);
    painter.translate(page.topLeft());
    painter.scale(page.width() / paper.width(), page.height() / paper.height());
    m_catalogue.DrawPage(painter, m_page, [this](const CatalogueItem &item, QSizeF) {
        return m_pictures.thumbnail(WorkCabinet::PictureKey(item.item));
    });
}

void CKdPrintView::wheelEvent(QWheelEvent *event)
{
    // One event turns one page, however far the wheel moved; sideways movement turns none.
    if (event->angleDelta().y())
        emit turned(event->angleDelta().y() > 0 ? -1 : 1);
    event->accept();
}

// ---- The dialog

CKdPrintDlg::CKdPrintDlg(CKORDIADoc &cabinet, const QString &title, std::vector<CatalogueAlbum> albums,
                         const PrinterItemSetting &setting, bool selectedOnly, QWidget *parent)
    : QDialog(parent), m_cabinet(cabinet), m_title(title), m_catalogue(std::move(albums), setting, SessionPaper()),
      m_pictures(pictureSide), m_view(new CKdPrintView(m_catalogue, m_pictures)),
      m_scroll(new QScrollBar(Qt::Vertical)), m_number(new CNumEdit), m_count(new QLabel),
      m_first(MakeToolButton(u"first-page"_s, u"最初のページ"_s)),
      m_back(MakeToolButton(u"previous-page"_s, u"前のページ"_s)),
      m_on(MakeToolButton(u"next-page"_s, u"次のページ"_s)), m_last(MakeToolButton(u"last-page"_s, u"最後のページ"_s)),
      m_repeat(MakeToolButton(u"duplicate"_s, u"リピート印刷するかどうかを指定します。"_s)),
      m_selectedOnly(selectedOnly)
{
    setWindowTitle(u"印刷"_s);
    cabinet.Work().ServePictures(m_pictures);
    QToolButton *print = MakeToolButton(u"print"_s, u"印刷を実行します。"_s);
    print->setText(u"印刷"_s);
    print->setToolButtonStyle(Qt::ToolButtonTextBesideIcon);
    m_repeat->setText(u"リピート"_s);
    m_repeat->setToolButtonStyle(Qt::ToolButtonTextBesideIcon);
    m_repeat->setCheckable(true);

    const auto number = [this](int value, int most, int PrinterItemSetting::*field) {
        auto *edit = new CNumEdit({1, double(most)});
        edit->SetValue(value);
        edit->setFixedWidth(64);
        // Starts from the catalogue's current setting, not the one given to the constructor, so
        // that a change of rows keeps an earlier change of columns.
        connect(edit, &CNumEdit::valueCommitted, this, [this, field](double changed) {
            PrinterItemSetting now = m_catalogue.GetSetting();
            now.*field = int(changed);
            m_catalogue.SetSetting(now);
            Rebuild();
        });
        return edit;
    };
    m_number->SetDecimals(0);
    m_number->SetButtons(false);
    m_number->setFixedWidth(44);
    auto *bar = new QHBoxLayout;
    bar->setContentsMargins(Space::rows, Space::inside, Space::rows, Space::inside);
    bar->setSpacing(Space::inside);
    const auto add = [bar](std::initializer_list<QWidget *> parts) {
        for (QWidget *part : parts)
            bar->addWidget(part);
        bar->addSpacing(Space::around);
    };
    add({print});
    add({m_first, m_back, m_number, m_count, m_on, m_last});
    const QSize largest = m_catalogue.GetLargestSize();
    const PrinterItemSetting &fitting = m_catalogue.GetSetting();
    if (setting.bySize)
        add({new QLabel(u"幅"_s), number(fitting.width, largest.width(), &PrinterItemSetting::width),
             new QLabel(u"mm × 高さ"_s), number(fitting.height, largest.height(), &PrinterItemSetting::height),
             new QLabel(u"mm"_s)});
    else
        add({new QLabel(u"行"_s), number(setting.rows, PrinterItemSetting::mostCells, &PrinterItemSetting::rows),
             new QLabel(u"× 列"_s),
             number(setting.columns, PrinterItemSetting::mostCells, &PrinterItemSetting::columns)});
    add({m_repeat});
    bar->addStretch();

    InColumn(this, {bar, {InRow({{m_view, 1}, m_scroll}, 0), 1}}, 0, QMargins());
    setMinimumSize(640, 480);
    ResizeWithinScreen(*this, {900, 1000});

    connect(print, &QToolButton::clicked, this, &CKdPrintDlg::Print);
    // These handlers may pass a page out of range, such as -1; Turn clamps it.
    connect(m_first, &QToolButton::clicked, this, [this] { Turn(0); });
    connect(m_back, &QToolButton::clicked, this, [this] { Turn(m_page - 1); });
    connect(m_on, &QToolButton::clicked, this, [this] { Turn(m_page + 1); });
    connect(m_last, &QToolButton::clicked, this, [this] { Turn(m_catalogue.GetPageCount() - 1); });
    connect(m_number, &CNumEdit::valueCommitted, this, [this](double page) { Turn(int(page) - 1); });
    connect(m_scroll, &QScrollBar::valueChanged, this, &CKdPrintDlg::Turn);
    connect(m_view, &CKdPrintView::turned, this, [this](int pages) { Turn(m_page + pages); });
    connect(m_repeat, &QToolButton::toggled, this, [this](bool on) {
        m_catalogue.SetRepeat(on);
        Rebuild();
    });
    // Comes after the connections and the making of all controls, since it sets their ranges and
    // turns to the first page.
    Rebuild();
    m_view->setFocus();
}

void CKdPrintDlg::Rebuild()
{
    const int pages = m_catalogue.GetPageCount();
    // When fewer pages remain, the bar moves its value into the new range, and its signal may call
    // Turn already here. The Turn at the end settles all controls again.
    m_scroll->setRange(0, pages - 1);
    m_scroll->setPageStep(1);
    m_scroll->setVisible(pages > 1);
    m_number->SetRange(1, pages);
    m_number->setEnabled(pages > 1);
    m_count->setText(u"/ %1 ページ"_s.arg(pages));
    // Repeating is offered where the items fit one page. While it is on, the button stays, so that
    // it can be switched off whatever the page count has become.
    m_repeat->setVisible(m_selectedOnly && (pages == 1 || m_repeat->isChecked()));
    Turn(m_page);
}

void CKdPrintDlg::Turn(int page)
{
    const int last = m_catalogue.GetPageCount() - 1;
    // Without pages last is -1, and std::clamp needs an upper bound that is not below the lower
    // one.
    m_page = std::clamp(page, 0, std::max(0, last));
    m_first->setEnabled(m_page > 0);
    m_back->setEnabled(m_page > 0);
    m_on->setEnabled(m_page < last);
    m_last->setEnabled(m_page < last);
    // This calls Turn again through valueChanged only if the value differs, so the two do not call
    // each other endlessly.
    m_scroll->setValue(m_page);
    m_number->SetValue(m_page + 1);
    m_view->ShowPage(m_page);
}

void CKdPrintDlg::Print()
{
    QPrinter printer(QPrinter::HighResolution);
    const int count = m_catalogue.GetPageCount();
    const auto result = [](QPrinter &trial, const SessionPrinter::Choice &choice) {
        return SessionPrinter::Describe(SessionPrinter::Papers(trial, choice.paper).For({pageSize}), 1,
                                        choice.pagesTogether);
    };
    const auto choice = SessionPrinter::Ask(printer, {pageSize},
                                            {m_title, m_cabinet.GetPathName(), count, false, nullptr, result}, this);
    if (!choice)
        return;
    QList<int> pages;
    // The choice counts pages from 1, the catalogue from 0.
    for (int page = 0; page < count; ++page)
        if (choice->Takes(page + 1))
            pages += page;
    if (pages.isEmpty())
        return ShowNotice(this, u"印刷するページがありません。"_s);
    // The chosen paper may be another one than that of the preview.
    Catalogue catalogue = m_catalogue;
    // Set on the copy, so the preview keeps its own paper after the job.
    catalogue.SetPaper(paperOf(printer));
    const Result<QStringList> unreadable = WithProgress(this, u"印刷中"_s, [&](const Progress &step) {
        return PrintPages(catalogue, printer, m_cabinet.Db(), pages, step);
    });
    // Empty when the job went to a real printer; it decides between the messages about printing
    // and those about saving.
    const QString file = printer.outputFileName();
    if (!unreadable)
        file.isEmpty() ? ShowError(this, unreadable.error()) : ShowSaveError(this, unreadable.error(), file);
    else if (!unreadable->isEmpty())
        TellOfFiles(this, u"印刷しましたが、次のファイルの画像は読み込めませんでした。"_s, *unreadable);
    else
        ShowNotice(this, file.isEmpty() ? u"%1ページを印刷しました。"_s.arg(pages.size())
                                        : u"%1 に保存しました。"_s.arg(file));
}

Result<QStringList> PrintPages(const Catalogue &catalogue, QPrinter &printer, CKdDatabase &db, const QList<int> &pages,
                               const Progress &progress)
{
    PrintRun run(printer, pages.size());
    // At 600 dpi this is about 2.36 dots for a unit.
    const double dots = printer.logicalDpiX() / unitsPerInch; // for 0.1 mm
    // Photographs are read at no more than 300 dpi, even if the printer is finer.
    PicturesAhead ahead(catalogue.GetSetting().thumbnails, std::min(dots, sharpDpi / unitsPerInch));
    // Queues the pictures page by page in the order of the run, and within a page in the order of
    // drawing. Any other order would put pictures into the wrong cells. The entries of the order
    // are indices into pages, not page numbers.
    for (const int sheet : run.GetOrder()) {
        for (const Catalogue::Spot &spot : catalogue.GetSpots(pages[sheet]))
            ahead.Add(spot.item->path, spot.place.size());
    }
    QStringList unreadable;
    const auto picture = [&](const CatalogueItem &item, QSizeF) {
        // Called once for each item drawn, before anything can branch off; a skipped Take would
        // shift all later pictures by one cell. The size is ignored here, as it went into the
        // queue with the path.
        std::optional<QImage> image = ahead.Take();
        if (!image) { // boards, movies and files that are not there have their stored picture
            const auto stored = DB2_DBSearchThumb(db, item.item);
            // A failed search and an item without a stored picture both end as a null image.
            image = stored && *stored ? picture::decode((*stored)->ThumbBin).value_or(QImage()) : QImage();
        }
        // A file that stands in several cells is named once.
        if (image->isNull() && !unreadable.contains(item.path))
            unreadable += item.path;
        return *image;
    };
    int done = 0;
    bool goesOn = true;
    const auto paint = [&](QPainter &painter, int sheet) -> Result<> {
        // The two directions are scaled apart, as a printer can have different resolutions across
        // and down.
        painter.scale(dots, printer.logicalDpiY() / unitsPerInch);
        // Progress is counted in pages but asked between items, so the user can stop in the middle
        // of a page. DrawPage returns nothing, so goesOn carries the answer out to the result
        // below.
        catalogue.DrawPage(painter, pages[sheet], picture,
                           [&] { return goesOn = progress(done, int(run.GetOrder().size())); });
        ++done;
        return goesOn ? Result<>() : ErrorCode::Cancelled;
    };
    // The list fills while this runs, so it is read only afterwards; when the run fails or is
    // stopped, the error is returned in its place.
    const Result<> printed = run.Print(paint, progress);
    return printed ? Result<QStringList>(unreadable) : printed.error();
}

} // namespace album
