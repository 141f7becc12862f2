/*
 * Prints the pages of an image, with or without questions, and shows a preview. Sizes go from
 * pixels to millimetres by the resolution of the page, then to the dots of the printer; scaleOf
 * and paint do this for printing and preview alike, so both place a picture by the same rule. They
 * rely on a printer that is not set to full page, because the sheet is measured as the area the
 * printer reaches. The member m_asks decides whether PrintPages may open dialogs, and PrintFile
 * turns it off for its own run.
 */
#include "common/DialogParts.h"
#include "common/Look.h"
#include "common/Messages.h"
#include "common/PrintRun.h"
#include "common/SessionPrinter.h"
#include "common/StatusProgress.h"
#include "common/commands/CommandRegistry.h"
#include "imaging/engine/formats/FormatElement.h"
#include "retouch/app/FOTENZAApp.h"
#include "retouch/app/MainFrame.h"
#include "retouch/canvas/FOTENZAView.h"
#include "retouch/commands/Cmd.h"

#include <QGraphicsView>
#include <QPainter>
#include <QPrintPreviewWidget>
#include <QPrinter>
#include <QToolBar>

using namespace Qt::StringLiterals;
using namespace engine;

namespace retouch {

namespace {

// The defaults are what the preview uses: enlarged or reduced to fill the sheet, and centred.
struct PrintLayout
{
    bool fit = true, centre = true;
};

// A page of 1200 pixels at 2835 per metre is about 423 mm wide. The lower bound of 1 keeps a page
// without a resolution from dividing by zero.
QSizeF millimetres(const PageInfo &page)
{
    return QSizeF(page.size) * 1000 / std::max(1.0, page.pxPerMeter);
}

// How much larger than itself a photograph comes out, on what the printer reaches.
double scaleOf(const QPrinter &printer, QSizeF mm, PrintLayout layout)
{
    const QSizeF sheet = printer.pageRect(QPrinter::Millimeter).size();
    // The smaller ratio wins, so neither side runs over: a picture of 100 by 70 mm on a sheet of
    // 200 by 280 has the ratios 2 and 4 and is doubled.
    return layout.fit ? std::min(sheet.width() / mm.width(), sheet.height() / mm.height()) : 1;
}

// Draws one page on the current sheet. The body is loaded first, since the snapshot drawn below is
// taken from it, and a failure to load ends the work before anything is painted.
Result<> paint(QPainter &painter, const QPrinter &printer, CQXImageManager &images, PageId page, PrintLayout layout)
{
    if (auto loaded = images.LoadPageBody(page); !loaded)
        return loaded;
    const QRectF sheet(QPointF(), printer.pageRect(QPrinter::DevicePixel).size());
    const QSizeF mm = millimetres(images.GetPageInfo(page));
    // Millimetres become dots by way of inches: 254 mm at 600 dots per inch are 6000 dots.
    QRectF place(QPointF(), mm * scaleOf(printer, mm, layout) * printer.resolution() / 25.4);
    if (layout.centre)
        place.moveCenter(sheet.center());
    painter.setRenderHint(QPainter::SmoothPixmapTransform);
    painter.drawImage(place, flatPicture(*images.Snapshot(page), false));
    return {};
}

// Whether the printer reaches all of them in their own size.
bool fit(const QPrinter &printer, const CQXImageManager &images, const QList<PageId> &pages)
{
    // Half a millimetre is allowed for rounding: on a sheet 200 mm wide, a picture of 200.4 mm
    // still fits and one of 200.6 does not.
    const QSizeF sheet = printer.pageRect(QPrinter::Millimeter).size() + QSizeF(0.5, 0.5);
    return std::ranges::all_of(pages, [&](PageId page) {
        const QSizeF size = millimetres(images.GetPageInfo(page));
        // boundedTo takes the smaller value of each side, so the size comes back unchanged only if
        // both sides fit.
        return size == size.boundedTo(sheet);
    });
}

// The job counts in tenths of a millimetre, so 423.3 mm become 4233; whoever needs millimetres
// divides by 10 again. The active page stands for the whole image, even when several pages are
// printed.
SessionPrinter::Job jobOf(const CQXImageManager &images, ImageId image)
{
    const QSizeF mm = millimetres(images.GetPageInfo(images.GetActivePage(image)));
    return {(mm * 10).toSize(), {}, false};
}

} // namespace

// Without parameters it prints the active page, fitted and centred. With "pages" at 1 it takes
// them all, and the user may then leave some out in the dialog.
Result<> CFOTENZAApp::PrintPages(ImageId image, const ParamSet &params)
{
    QList<PageId> pages = {m_engine.images.GetActivePage(image)};
    if (params.value(u"pages"_s).toInt() == 1) {
        pages.clear();
        for (int i = 1; i <= m_engine.images.GetImageInfo(image).pageCount; ++i)
            pages += m_engine.images.GetPage(image, i);
    }
    PrintLayout layout{params.value(u"fit"_s, 1).toInt() == 1, params.value(u"center"_s, 1).toInt() != 0};
    const SessionPrinter::Job job = jobOf(m_engine.images, image);
    const QString title = m_engine.images.GetImageDocTitle(image);
    QPrinter printer(QPrinter::HighResolution);
    if (m_asks) {
        // Runs on a trial printer to describe what a choice would give, and sets sheet and margins
        // there as the real print does, so that the scale told agrees with the result.
        const auto result = [&](QPrinter &trial, const SessionPrinter::Choice &choice) {
            const QPageSize paper = SessionPrinter::Papers(trial, choice.paper).For(job);
            SessionPrinter::SetSheet(trial, paper, job.page.width() > job.page.height());
            trial.setFullPage(false);
            return SessionPrinter::Describe(paper, scaleOf(trial, QSizeF(job.page) / 10, layout), choice.pagesTogether);
        };
        const auto choice = SessionPrinter::Ask(
            printer, job, {title, m_engine.images.GetImageFilePath(image), int(pages.size()), false, nullptr, result},
            m_frame.get());
        if (!choice)
            return ErrorCode::Cancelled;
        // The list is emptied and filled again with the pages taken. The dialog counts pages from
        // 1, the list from 0.
        const QList<PageId> all = std::exchange(pages, {});
        for (int i = 0; i < all.size(); ++i)
            if (choice->Takes(i + 1))
                pages += all[i];
    } else {
        SessionPrinter::Prepare(printer, job);
        printer.setDocName(title);
    }
    printer.setFullPage(false); // its edges lie where the printer reaches
    // A format other than the native one writes to a file; without a file name there is nowhere to
    // print.
    if (printer.outputFormat() != QPrinter::NativeFormat && printer.outputFileName().isEmpty())
        return Error(ErrorCode::Other, InLanguage(u"プリンタがありません。", u"There is no printer."));
    if (m_asks && !layout.fit && !fit(printer, m_engine.images, pages)) {
        const Reply smaller = AskYesNoCancel(
            m_frame.get(), InLanguage(u"実寸では用紙に入らないため、端が切れます。\n用紙に合わせて縮小しますか？",
                                      u"At its actual size the image is larger than the paper and would be cut.\n"
                                      "Reduce it to fit the paper?"));
        if (smaller == Reply::Cancel)
            return ErrorCode::Cancelled;
        // Yes fits the pages to the sheet; No prints at actual size and lets the edges be cut.
        layout.fit = smaller == Reply::Yes;
    }
    return PrintRun(printer, pages.size()).Print([&](QPainter &painter, int sheet) {
        return paint(painter, printer, m_engine.images, pages[sheet], layout);
    });
}

Result<> CFOTENZAApp::PrintFile(const QString &path)
{
    const Result<ImageId> image = m_engine.images.LoadImageA(path);
    if (!image)
        return image.error();
    // PrintPages reads this member, so it is put back right after the call. The result is held
    // until the image that was loaded for printing has been removed again.
    const bool asked = std::exchange(m_asks, false);
    const Result<> printed = PrintPages(*image, {{}, {{u"pages"_s, ParamType::Int32, 1}}});
    m_asks = asked;
    (void)m_engine.images.DeleteImage(*image);
    return printed;
}

void CFOTENZAApp::BindPrinting()
{
    m_commands->bind(Cmd::PrinterSetup, [this] { SessionPrinter::Choose(m_frame.get()); });
    Bind(Cmd::PrintPreview, [this](CFOTENZAView &view) {
        // The preview widget works on this printer without owning it, so the printer is declared
        // before the dialog and outlives it.
        QPrinter printer(QPrinter::HighResolution);
        SessionPrinter::Prepare(printer, jobOf(m_engine.images, view.GetImage()));
        printer.setFullPage(false);
        QDialog dialog(m_frame.get());
        dialog.setWindowTitle(InLanguage(u"印刷プレビュー", u"Print Preview"));
        dialog.resize(m_frame->size() * 0.8);
        auto *preview = new QPrintPreviewWidget(&printer);
        // The page is fixed when the preview opens; each repaint asked for by the widget draws
        // that one again.
        connect(preview, &QPrintPreviewWidget::paintRequested, this, [this, page = view.GetPage()](QPrinter *paper) {
            QPainter painter(paper);
            ShowFailure(m_frame.get(), paint(painter, *paper, m_engine.images, page, {}));
        });
        if (auto *desk = preview->findChild<QGraphicsView *>())
            desk->setBackgroundBrush(lookColours().desk);
        const int printing = m_engine.events.FindCommandID({PluginKind::Command, 1, u"qxCPrint"_s});
        auto *bar = new QToolBar;
        // Buttons borrow icon and caption from the command they resemble, but run their own action
        // on the preview.
        const auto add = [&](int like, auto &&run) {
            bar->addAction(m_commands->action(like)->icon(), m_commands->caption(like), preview, run);
        };
        add(printing, [&dialog] { dialog.accept(); });
        bar->addSeparator();
        add(Cmd::ZoomOut, [preview] { preview->zoomOut(); });
        add(Cmd::ZoomIn, [preview] { preview->zoomIn(); });
        add(Cmd::FitOnWindow, [preview] { preview->fitInView(); });
        InColumn(&dialog, {bar, {preview, 1}}, 0, QMargins());
        // Printing starts after the preview has closed, so its own dialog does not open on top of
        // it.
        if (dialog.exec() == QDialog::Accepted)
            m_commands->execute(printing);
    });
}

} // namespace retouch
