#include "editor/export/Printing.h"

#include "common/DialogParts.h"
#include "common/Messages.h"
#include "common/NumEdit.h"
#include "common/PrintRun.h"
#include "common/ProgressDlg.h"
#include "common/SaveError.h"
#include "editor/document/MultiDoc.h"
#include "editor/document/PageRenderer.h"
#include "editor/document/PicturesAhead.h"
#include "editor/text/DrawEdit.h"

#include <QCheckBox>
#include <QFormLayout>
#include <QPainter>
#include <QPrinter>

using namespace Qt::StringLiterals;

namespace {

constexpr double overlap = 100; // board units that neighbouring sheets share
constexpr double cutMark = 50;
constexpr double finestPictures = 600; // pixels per inch: more can't be seen on paper, but fills files and printers

void drawCutMarks(QPainter &painter, const QRectF &area, const QRectF &part)
{
    painter.setPen(QPen(Qt::black, 1));
    for (const double x : {part.left(), part.right()}) {
        if (x == area.left() || x == area.right())
            continue;
        painter.drawLine(QLineF(x, area.top(), x, area.top() + cutMark));
        painter.drawLine(QLineF(x, area.bottom() - cutMark, x, area.bottom()));
    }
    for (const double y : {part.top(), part.bottom()}) {
        if (y == area.top() || y == area.bottom())
            continue;
        painter.drawLine(QLineF(area.left(), y, area.left() + cutMark, y));
        painter.drawLine(QLineF(area.right() - cutMark, y, area.right(), y));
    }
}

SessionPrinter::Job jobOf(const CDrawDoc &page)
{
    return {page.GetExtent(), page.GetBackInfo().printerName};
}

// A page on one sheet.
PrintSheet placed(const CDrawDoc &page, const SessionPrinter::Sheet &sheet, bool fit)
{
    PrintSheet made{&page, {}, sheet.size, QRectF(QPointF(), sheet.size), {}, 1, {}, false};
    constexpr double rounding = 10; // of papers
    const QSizeF extent(page.GetExtent());
    const bool larger = extent.width() > sheet.size.width() + rounding ||
                        extent.height() > sheet.size.height() + rounding;
    made.isCut = larger && !fit;
    if (larger && fit) {
        made.shown = sheet.Printable();
        made.scale = std::min(made.shown.width() / extent.width(), made.shown.height() / extent.height());
    }
    if (fit)
        made.origin = made.shown.center() - QPointF(extent.width(), extent.height()) * made.scale / 2;
    made.shown &= QRectF(made.origin, extent * made.scale); // what lies beside the page is no part of it
    return made;
}

// A page on several sheets, which share a strip with their neighbours.
QList<PrintSheet> spread(const CDrawDoc &page, const SessionPrinter::Sheet &sheet, const PrintLayout &layout)
{
    const QRectF area = sheet.Printable();
    const QSizeF extent(page.GetExtent()), step = area.size() - QSizeF(overlap, overlap);
    const double scale = std::min((layout.columns * step.width() + overlap) / extent.width(),
                                  (layout.rows * step.height() + overlap) / extent.height());
    QList<PrintSheet> sheets;
    for (int row = 0; row < layout.rows; ++row) {
        for (int column = 0; column < layout.columns; ++column) {
            const QPointF before(column * step.width(), row * step.height());
            const QRectF part = area.adjusted(column > 0 ? overlap / 2 : 0, row > 0 ? overlap / 2 : 0,
                                              column + 1 < layout.columns ? -overlap / 2 : 0,
                                              row + 1 < layout.rows ? -overlap / 2 : 0);
            sheets.append({&page, {}, sheet.size, area, area.topLeft() - before, scale, part, false});
        }
    }
    return sheets;
}

// "A3, 100 %", for each paper and size that comes out.
QString describe(const QList<PrintSheet> &sheets, int pagesTogether)
{
    QStringList texts;
    for (const PrintSheet &sheet : sheets) {
        const QString text = SessionPrinter::Describe(sheet.paper, sheet.scale, pagesTogether) +
                             (sheet.isCut ? u"（端が切れます）"_s : QString());
        if (!texts.contains(text))
            texts += text;
    }
    return texts.join(u'\n');
}

// The extra page of the print dialog.
class LayoutPanel : public PrintOptions
{
public:
    LayoutPanel()
    {
        setWindowTitle(u"レイアウト"_s);
        auto *form = new QFormLayout(this);
        m_fit = new QCheckBox(u"用紙に合わせて縮小する"_s);
        m_fit->setChecked(true);
        form->addRow(m_fit);
        connect(m_fit, &QCheckBox::toggled, this, &PrintOptions::changed);
        for (const auto &[edit, caption] : {std::pair{&m_columns, u"分割印刷 横:"_s}, {&m_rows, u"分割印刷 縦:"_s}}) {
            *edit = new CNumEdit({1, 10}, u"枚"_s);
            (*edit)->SetValue(1);
            form->addRow(caption, *edit);
            connect(*edit, &CNumEdit::valueCommitted, this, &PrintOptions::changed);
        }
    }
    PrintLayout GetLayout(const QPageSize &paper) const
    {
        return {m_fit->isChecked(), m_columns->GetInt(), m_rows->GetInt(), paper};
    }

private:
    QCheckBox *m_fit;
    CNumEdit *m_columns = nullptr, *m_rows = nullptr;
};

} // namespace

QList<PrintSheet> MakeSheets(QPrinter &printer, const QList<const CDrawDoc *> &pages, const PrintLayout &layout)
{
    const SessionPrinter::Papers papers(printer, layout.paper);
    QList<PrintSheet> sheets;
    for (const CDrawDoc *page : pages) {
        const QPageSize paper = papers.For(jobOf(*page));
        QList<PrintSheet> made;
        if (layout.IsSplit()) {
            for (const bool landscape : {false, true}) { // as it prints larger
                const QList<PrintSheet> parts = spread(*page, SessionPrinter::SetSheet(printer, paper, landscape),
                                                       layout);
                if (made.isEmpty() || parts.first().scale > made.first().scale)
                    made = parts;
            }
            for (PrintSheet &sheet : made) {
                sheet.isCut = !layout.fitToPaper && sheet.scale < 1;
                sheet.scale = layout.fitToPaper ? sheet.scale : 1;
            }
        } else {
            const bool landscape = page->GetExtent().width() > page->GetExtent().height();
            made += placed(*page, SessionPrinter::SetSheet(printer, paper, landscape), layout.fitToPaper);
        }
        for (PrintSheet &sheet : made)
            sheet.paper = paper;
        sheets += made;
    }
    return sheets;
}

static double pictureFineness(const QPaintDevice &device)
{
    return std::min(finestPictures / device.logicalDpiX(), 1.0);
}

void PaintSheet(QPainter &painter, const PrintSheet &sheet, PicturesAhead *ahead)
{
    PageOptions options;
    options.purpose = DrawContext::Purpose::Print;
    options.pictureFineness = pictureFineness(*painter.device());
    options.ahead = ahead;
    painter.save();
    painter.setClipRect(sheet.shown, Qt::IntersectClip);
    painter.save();
    painter.translate(sheet.origin);
    painter.scale(sheet.scale, sheet.scale);
    paintPage(painter, *sheet.page, options);
    painter.restore();
    if (!sheet.part.isNull())
        drawCutMarks(painter, sheet.shown, sheet.part);
    painter.restore();
}

Result<> printBoard(QPrinter &printer, const QList<const CDrawDoc *> &pages, const PrintLayout &layout,
                    const Progress &progress)
{
    for (const CDrawDoc *page : pages)
        RenewFields(*page);
    const QList<PrintSheet> sheets = MakeSheets(printer, pages, layout);
    QList<SheetForm> forms;
    for (const PrintSheet &sheet : sheets)
        forms += {sheet.paper, sheet.size.width() > sheet.size.height()};
    PrintRun run(printer, forms);
    const double perUnit = printer.resolution() / 254.0;
    PicturesAhead ahead;
    for (const int sheet : run.GetOrder())
        ahead.Add(*sheets[sheet].page, perUnit * sheets[sheet].scale * pictureFineness(printer));
    const auto paint = [&](QPainter &painter, int sheet) -> Result<> {
        painter.scale(perUnit, perUnit);
        PaintSheet(painter, sheets[sheet], &ahead);
        return {};
    };
    return run.Print(paint, progress);
}

QList<const CDrawDoc *> PrintingPages(const CMultiDoc &board)
{
    QList<const CDrawDoc *> pages;
    for (const CDrawDoc *page : board.GetPages())
        if (!page->IsMasterPage() && page->Settings().printed)
            pages += page;
    return pages;
}

QString NoPagesText()
{
    return u"印刷するページがありません。\nページタブの右クリックで「印刷」をオンにしてください。"_s;
}

QList<PrintSheet> PreviewSheets(const CMultiDoc &board)
{
    const QList<const CDrawDoc *> pages = PrintingPages(board);
    if (pages.isEmpty())
        return {};
    QPrinter printer(QPrinter::HighResolution);
    SessionPrinter::Prepare(printer, jobOf(*pages.first()));
    return MakeSheets(printer, pages);
}

QString PrintWithDialog(const CDrawDoc &inView, QWidget *parent)
{
    const CMultiDoc &board = *inView.GetBoard();
    const auto chosen = [&](const SessionPrinter::Choice &choice) {
        if (choice.presentPage)
            return QList{&inView};
        QList<const CDrawDoc *> pages = PrintingPages(board);
        pages.removeIf(
            [&](const CDrawDoc *page) { return !choice.Takes(board.GetPageNumber(board.GetPageIndex(page))); });
        return pages;
    };
    LayoutPanel panel;
    const auto result = [&](QPrinter &printer, const SessionPrinter::Choice &choice) {
        const QList<PrintSheet> sheets = MakeSheets(printer, chosen(choice), panel.GetLayout(choice.paper));
        return sheets.isEmpty() ? NoPagesText() : describe(sheets, choice.pagesTogether);
    };
    const int count = board.GetPageCount() - board.GetMasterPageCount();
    const SessionPrinter::Question question{board.GetTitle(), board.GetPathName(), count, true, &panel, result};
    QPrinter printer(QPrinter::HighResolution);
    const std::optional<SessionPrinter::Choice> choice = SessionPrinter::Ask(printer, jobOf(inView), question, parent);
    if (!choice)
        return {};
    const QList<const CDrawDoc *> pages = chosen(*choice);
    if (pages.isEmpty()) {
        AppMessageBox(parent, NoPagesText());
        return {};
    }
    const Result<> printed = WithProgress(parent, u"印刷中"_s, [&](const Progress &step) {
        return printBoard(printer, pages, panel.GetLayout(choice->paper), step);
    });
    const QString file = printer.outputFileName();
    if (printed)
        return file.isEmpty() ? u"%1ページを印刷しました。"_s.arg(pages.size()) : u"%1 に保存しました。"_s.arg(file);
    if (file.isEmpty())
        ShowError(parent, printed.error());
    else
        ShowSaveError(parent, printed.error(), file);
    return {};
}

Result<> PrintDirectly(const CMultiDoc &board)
{
    if (!SessionPrinter::HasPrinter())
        return Error(ErrorCode::Other, u"プリンタがありません。"_s);
    const QList<const CDrawDoc *> pages = PrintingPages(board);
    if (pages.isEmpty())
        return Error(ErrorCode::Other, NoPagesText());
    QPrinter printer(QPrinter::HighResolution);
    printer.setDocName(board.GetTitle());
    SessionPrinter::Prepare(printer, jobOf(*pages.first()));
    return printBoard(printer, pages);
}
