#include "editor/export/Printing.h"

#include "common/DialogParts.h"
#include "common/Messages.h"
#include "common/NumEdit.h"
#include "common/ProgressDlg.h"
#include "common/SaveError.h"
#include "common/SessionPrinter.h"
#include "editor/document/MultiDoc.h"
#include "editor/document/PageRenderer.h"
#include "editor/text/DrawEdit.h"
#include "platform/Paths.h"

#include <QCheckBox>
#include <QComboBox>
#include <QFormLayout>
#include <QLabel>
#include <QLineEdit>
#include <QPainter>
#include <QPrintDialog>
#include <QPrinter>
#include <QPrinterInfo>

using namespace Qt::StringLiterals;

namespace {

constexpr double overlap = 100; // board units that neighbouring sheets share
constexpr double cutMark = 50;
constexpr double finestPictures = 600; // pixels per inch: more can't be seen on paper, but fills files and printers

void drawCutMarks(QPainter &painter, const QSizeF &sheet)
{
    painter.setPen(QPen(Qt::black, 1));
    for (const double x : {overlap, sheet.width() - overlap}) {
        painter.drawLine(QLineF(x, 0, x, cutMark));
        painter.drawLine(QLineF(x, sheet.height() - cutMark, x, sheet.height()));
    }
    for (const double y : {overlap, sheet.height() - overlap}) {
        painter.drawLine(QLineF(0, y, cutMark, y));
        painter.drawLine(QLineF(sheet.width() - cutMark, y, sheet.width(), y));
    }
}

QPageLayout::Orientation orientationOf(const CDrawDoc &page)
{
    return page.GetExtent().width() > page.GetExtent().height() ? QPageLayout::Landscape : QPageLayout::Portrait;
}

bool preparePrinter(QPrinter &printer, const CDrawDoc &page)
{
    return SessionPrinter::Prepare(printer, page.GetExtent(), page.GetBackInfo().printerName);
}

// The extra page of the print dialog.
class LayoutPanel : public QWidget
{
public:
    LayoutPanel()
    {
        setWindowTitle(u"レイアウト"_s);
        auto *form = new QFormLayout(this);
        m_fit = new QCheckBox(u"用紙に合わせて縮小する"_s);
        m_fit->setChecked(true);
        form->addRow(m_fit);
        for (const auto &[edit, caption] : {std::pair{&m_columns, u"分割印刷 横:"_s}, {&m_rows, u"分割印刷 縦:"_s}}) {
            *edit = new CNumEdit;
            (*edit)->SetDecimals(0);
            (*edit)->SetStep(1);
            (*edit)->SetRange(1, 10);
            (*edit)->SetValue(1);
            (*edit)->SetUnit(u"枚"_s);
            form->addRow(caption, *edit);
        }
    }
    PrintLayout GetLayout() const { return {m_fit->isChecked(), m_columns->GetInt(), m_rows->GetInt()}; }

private:
    QCheckBox *m_fit;
    CNumEdit *m_columns = nullptr, *m_rows = nullptr;
};

} // namespace

QList<PrintSheet> MakeSheets(const QPageLayout &printer, const QList<const CDrawDoc *> &pages,
                             const PrintLayout &layout)
{
    const QSizeF paper = printer.pageSize().size(QPageSize::Millimeter) * 10;
    QList<PrintSheet> sheets;
    for (const CDrawDoc *page : pages) {
        const bool landscape = layout.IsSplit() ? printer.orientation() == QPageLayout::Landscape
                                                : orientationOf(*page) == QPageLayout::Landscape;
        const QSizeF own = page->GetExtent();
        const QSizeF size = layout.ownPaper && !layout.IsSplit() ? own : landscape ? paper.transposed() : paper;
        for (int row = 0; row < layout.rows; ++row)
            for (int column = 0; column < layout.columns; ++column)
                sheets.append({page, size, column, row});
    }
    return sheets;
}

void PaintSheet(QPainter &painter, const PrintSheet &sheet, const PrintLayout &layout)
{
    const QSizeF paper(sheet.page->GetExtent()), size = sheet.size;
    PageOptions options;
    options.purpose = DrawContext::Purpose::Print;
    options.pictureFineness = std::min(finestPictures / painter.device()->logicalDpiX(), 1.0);
    painter.save();
    painter.setClipRect(QRectF(QPointF(), size), Qt::IntersectClip);
    if (!layout.IsSplit()) {
        if (layout.fitToPaper) {
            const double scale = std::min({1.0, size.width() / paper.width(), size.height() / paper.height()});
            painter.translate((size.width() - paper.width() * scale) / 2, (size.height() - paper.height() * scale) / 2);
            painter.scale(scale, scale);
        }
        paintPage(painter, *sheet.page, options);
        painter.restore();
        return;
    }
    const int columns = layout.columns, rows = layout.rows;
    const double scale = std::min((columns * size.width() - (columns - 1) * overlap) / paper.width(),
                                  (rows * size.height() - (rows - 1) * overlap) / paper.height());
    painter.save();
    painter.translate(-sheet.column * (size.width() - overlap), -sheet.row * (size.height() - overlap));
    painter.scale(scale, scale);
    paintPage(painter, *sheet.page, options);
    painter.restore();
    drawCutMarks(painter, size);
    painter.restore();
}

Result<> printBoard(QPrinter &printer, const QList<const CDrawDoc *> &pages, const PrintLayout &layout,
                    const ExportProgress &progress)
{
    if (pages.isEmpty())
        return {};
    for (const CDrawDoc *page : pages)
        RenewFields(*page);
    printer.setFullPage(true);
    const auto choosePaper = [&](const PrintSheet &sheet) {
        printer.setPageSize(SessionPrinter::PaperOf(sheet.size.toSize()));
        printer.setPageOrientation(sheet.size.width() > sheet.size.height() ? QPageLayout::Landscape
                                                                            : QPageLayout::Portrait);
    };
    const QList<PrintSheet> sheets = MakeSheets(printer.pageLayout(), pages, layout);
    const QList<int> order = SessionPrinter::SheetOrder(printer, int(sheets.size()));
    choosePaper(sheets[order.first()]);
    QPainter painter;
    if (!painter.begin(&printer))
        return ErrorCode::CannotWrite;
    const double perUnit = printer.resolution() / 254.0;
    for (qsizetype i = 0; i < order.size(); ++i) {
        if (progress && !progress(int(i * 100 / order.size()))) {
            printer.abort();
            return ErrorCode::Cancelled;
        }
        const PrintSheet &sheet = sheets[order[i]];
        if (i > 0) {
            choosePaper(sheet);
            if (!printer.newPage())
                return ErrorCode::CannotWrite;
        }
        painter.save();
        painter.scale(perUnit, perUnit);
        PaintSheet(painter, sheet, layout);
        painter.restore();
    }
    return painter.end() ? Result<>() : ErrorCode::CannotWrite;
}

Result<> PrintIntoFile(QPrinter &printer, const QList<const CDrawDoc *> &pages, const PrintLayout &layout,
                       const ExportProgress &progress)
{
    return SessionPrinter::PrintIntoFile(printer, [&] { return printBoard(printer, pages, layout, progress); });
}

QPageLayout GetPrinterPaper(const CDrawDoc &page, PrintLayout &layout)
{
    QPrinter printer(QPrinter::HighResolution);
    layout.ownPaper = preparePrinter(printer, page);
    return printer.pageLayout();
}

QList<const CDrawDoc *> PrintingPages(const CMultiDoc &board)
{
    QList<const CDrawDoc *> pages;
    for (int i = 0; i < board.GetPageCount(); ++i) {
        const CDrawDoc *page = board.GetPage(i);
        if (!page->IsMasterPage() && page->Settings().printed)
            pages += page;
    }
    return pages;
}

QString PrintWithDialog(CMultiDoc &board, const CDrawDoc *current, QWidget *parent)
{
    const QList<const CDrawDoc *> all = PrintingPages(board);
    QPrinter printer(QPrinter::HighResolution);
    printer.setDocName(board.GetTitle());
    const bool own = preparePrinter(printer, *current);
    const QPageSize proposed = printer.pageLayout().pageSize();
    QPrintDialog dialog(&printer, parent);
    dialog.setOption(QAbstractPrintDialog::PrintCurrentPage);
    dialog.setOption(QAbstractPrintDialog::PrintPageRange);
    dialog.setMinMax(1, std::max<int>(int(all.size()), 1));
    LayoutPanel panel;
    dialog.setOptionTabs({&panel});
    for (const QString &second : {u"pagesRadioButton"_s, u"pagesLineEdit"_s}) { // another way to give the range
        if (auto *part = dialog.findChild<QWidget *>(second))
            part->hide();
    }
    // The proposals of the toolkit are the first page alone, and a PDF in the user's home.
    dialog.setFromTo(1, dialog.maxPage());
    dialog.setPrintRange(QAbstractPrintDialog::AllPages);
    if (auto *file = dialog.findChild<QLineEdit *>(u"filename"_s); file && !board.GetPathName().isEmpty())
        file->setText(QFileInfo(board.GetPathName()).dir().filePath(ChangeFileExtension(board.GetTitle(), u".pdf"_s)));
    if (dialog.exec() != QDialog::Accepted)
        return {};
    QList<const CDrawDoc *> pages = all;
    if (dialog.printRange() == QAbstractPrintDialog::CurrentPage)
        pages = {current};
    else if (dialog.printRange() == QAbstractPrintDialog::PageRange)
        pages = all.mid(dialog.fromPage() - 1, dialog.toPage() - dialog.fromPage() + 1);
    PrintLayout layout = panel.GetLayout();
    layout.ownPaper = own && printer.pageLayout().pageSize().isEquivalentTo(proposed); // no other one was chosen
    const QString file = printer.outputFileName();
    if (pages.isEmpty()) {
        AppMessageBox(parent, u"印刷するページがありません！"_s);
        return {};
    }
    CProgressDlg progress(parent);
    progress.SetTitle(u"印刷中"_s);
    progress.SetCancelable(true);
    progress.Start();
    const ExportProgress step = [&progress](int percent) {
        progress.SetPos(percent);
        return !progress.IsCancelled();
    };
    const Result<> printed = file.isEmpty() ? printBoard(printer, pages, layout, step)
                                            : PrintIntoFile(printer, pages, layout, step);
    progress.Finish();
    if (printed)
        return file.isEmpty() ? u"%1ページを印刷しました。"_s.arg(pages.size()) : u"%1 に保存しました。"_s.arg(file);
    if (!file.isEmpty())
        ShowSaveError(parent, printed.error(), file);
    else if (!printed.error().is(ErrorCode::Cancelled))
        AppMessageBox(parent, u"印刷に失敗しました！"_s, QMessageBox::Warning);
    return {};
}

Result<> PrintDirectly(const CMultiDoc &board)
{
    if (!SessionPrinter::HasPrinter())
        return Error(ErrorCode::Other, u"プリンタがありません。"_s);
    const QList<const CDrawDoc *> pages = PrintingPages(board);
    if (pages.isEmpty())
        return Error(ErrorCode::Other, u"印刷するページがありません！"_s);
    QPrinter printer(QPrinter::HighResolution);
    printer.setDocName(board.GetTitle());
    PrintLayout layout;
    layout.ownPaper = preparePrinter(printer, *pages.first());
    return printBoard(printer, pages, layout) ? Result<>() : Error(ErrorCode::Other, u"印刷に失敗しました！"_s);
}
