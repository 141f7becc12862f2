#include "editor/export/Printing.h"

#include "common/Look.h"
#include "common/Messages.h"
#include "common/NumEdit.h"
#include "common/PrinterInfo.h"
#include "editor/dialogs/DialogParts.h"
#include "editor/document/MultiDoc.h"
#include "editor/document/PageRenderer.h"

#include <QCheckBox>
#include <QComboBox>
#include <QFormLayout>
#include <QLabel>
#include <QPainter>
#include <QPrintDialog>
#include <QPrinter>
#include <QPrinterInfo>

using namespace Qt::StringLiterals;

namespace {

constexpr double overlap = 100; // board units that neighbouring sheets share
constexpr double cutMark = 50;

// The sheet of a page, in 0.1 mm: the page's own paper where the printer has it.
void choosePaper(QPrinter &printer, const CDrawDoc &page, const PrintLayout &layout)
{
    if (layout.columns * layout.rows > 1)
        return; // the sheets chosen in the dialog
    const QSizeF mm = QSizeF(page.GetExtent()) / 10;
    const bool landscape = mm.width() > mm.height();
    printer.setPageSize(QPageSize(landscape ? mm.transposed() : mm, QPageSize::Millimeter, {}, QPageSize::FuzzyMatch));
    printer.setPageOrientation(landscape ? QPageLayout::Landscape : QPageLayout::Portrait);
}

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

void printPage(QPainter &painter, QPrinter &printer, const CDrawDoc &page, const PrintLayout &layout)
{
    const double perUnit = printer.resolution() / 254.0;
    const QSizeF sheet = QSizeF(printer.pageLayout().paintRectPixels(printer.resolution()).size()) / perUnit;
    const QSizeF paper(page.GetExtent());
    PageOptions options;
    options.purpose = DrawContext::Purpose::Print;
    if (layout.columns * layout.rows <= 1) {
        double scale = 1;
        QPointF at;
        if (layout.fitToPaper) {
            scale = std::min({1.0, sheet.width() / paper.width(), sheet.height() / paper.height()});
            at = QPointF(sheet.width() - paper.width() * scale, sheet.height() - paper.height() * scale) / 2;
        }
        painter.save();
        painter.scale(perUnit, perUnit);
        painter.translate(at);
        painter.scale(scale, scale);
        paintPage(painter, page, options);
        painter.restore();
        return;
    }
    const double columns = layout.columns, rows = layout.rows;
    const double scale = std::min((columns * sheet.width() - (columns - 1) * overlap) / paper.width(),
                                  (rows * sheet.height() - (rows - 1) * overlap) / paper.height());
    for (int row = 0; row < layout.rows; ++row) {
        for (int column = 0; column < layout.columns; ++column) {
            if (row + column > 0)
                printer.newPage();
            painter.save();
            painter.scale(perUnit, perUnit);
            painter.setClipRect(QRectF(QPointF(), sheet));
            painter.save();
            painter.translate(-column * (sheet.width() - overlap), -row * (sheet.height() - overlap));
            painter.scale(scale, scale);
            paintPage(painter, page, options);
            painter.restore();
            drawCutMarks(painter, sheet);
            painter.restore();
        }
    }
}

// What the user chose for this session. Empty: as the board says.
struct PrinterChoice
{
    QString printer, paper;
    bool landscape = false;
};
PrinterChoice &chosenPrinter()
{
    static PrinterChoice choice;
    return choice;
}

// The chosen printer, else the one that the page names, else the system's.
void preparePrinter(QPrinter &printer, const CDrawDoc *page)
{
    const PrinterChoice &choice = chosenPrinter();
    const QStringList available = QPrinterInfo::availablePrinterNames();
    if (available.isEmpty())
        printer.setOutputFormat(QPrinter::PdfFormat);
    for (const QString &name : {choice.printer, page ? page->GetBackInfo().printerName : QString()}) {
        if (available.contains(name)) {
            printer.setPrinterName(name);
            break;
        }
    }
    const QSize paper = CPrinterInfo::GetPaperSizeByName(choice.printer, choice.paper);
    if (paper.isEmpty())
        return;
    printer.setPageSize(QPageSize(QSizeF(paper) / 10, QPageSize::Millimeter, {}, QPageSize::FuzzyMatch));
    printer.setPageOrientation(choice.landscape ? QPageLayout::Landscape : QPageLayout::Portrait);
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

bool printBoard(QPrinter &printer, const QList<const CDrawDoc *> &pages, const PrintLayout &layout)
{
    if (pages.isEmpty())
        return true;
    printer.setFullPage(true);
    choosePaper(printer, *pages.first(), layout);
    QPainter painter;
    if (!painter.begin(&printer))
        return false;
    for (const CDrawDoc *page : pages) {
        if (page != pages.first()) {
            choosePaper(printer, *page, layout);
            if (!printer.newPage())
                return false;
        }
        printPage(painter, printer, *page, layout);
    }
    return painter.end();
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

Rect PrintableArea(const CDrawDoc &page)
{
    // Asking a printer takes time, and the view asks whenever it paints.
    static QHash<std::pair<QString, QSize>, Rect> known;
    const QString &name = chosenPrinter().printer.isEmpty() ? page.Settings().back.printerName
                                                            : chosenPrinter().printer;
    Rect &area = known[{name, page.GetExtent()}];
    if (area.isEmpty()) {
        QPrinter printer(QPrinter::HighResolution);
        preparePrinter(printer, &page);
        choosePaper(printer, page, {});
        QPageLayout layout = printer.pageLayout();
        layout.setUnits(QPageLayout::Millimeter);
        const QMargins free = (layout.minimumMargins() * 10).toMargins();
        area = Rect({}, page.GetExtent()).adjusted(free.left(), free.top(), -free.right(), -free.bottom());
    }
    return area;
}

void ChoosePrinter(QWidget *parent)
{
    PrinterChoice &choice = chosenPrinter();
    QDialog dialog(parent);
    dialog.setWindowTitle(u"プリンタの設定"_s);
    auto *printer = new QComboBox, *paper = new QComboBox, *orientation = new QComboBox;
    printer->setMinimumWidth(260);
    printer->addItems(CPrinterInfo::EnumPrinterNames());
    printer->setPlaceholderText(u"プリンタがありません"_s);
    printer->setEnabled(printer->count() > 0);
    printer->setCurrentText(choice.printer.isEmpty() ? CPrinterInfo::GetDefaultPrinterName() : choice.printer);
    const auto fillPapers = [printer, paper](const QString &wanted) {
        paper->clear();
        for (const Paper &each : CPrinterInfo::GetPapersOrBuiltIn(printer->currentText())) {
            if (!CPrinterInfo::IsUserDefinedPaper(each.name))
                paper->addItem(each.name);
        }
        paper->setCurrentIndex(std::max(paper->findText(wanted), 0));
    };
    constexpr QSize a4(2100, 2970);
    fillPapers(choice.paper.isEmpty() ? CPrinterInfo::GetPaperName(printer->currentText(), a4) : choice.paper);
    QObject::connect(printer, &QComboBox::currentIndexChanged, &dialog, [=] { fillPapers(paper->currentText()); });
    orientation->addItems({u"縦"_s, u"横"_s});
    orientation->setCurrentIndex(choice.landscape);
    auto *form = new QFormLayout(&dialog);
    form->addRow(u"プリンタ名(&P):"_s, printer);
    form->addRow(u"用紙(&A):"_s, paper);
    form->addRow(u"用紙方向(&O):"_s, orientation);
    form->addRow(MakeOkCancel(&dialog));
    if (dialog.exec() == QDialog::Accepted)
        choice = {printer->currentText(), paper->currentText(), orientation->currentIndex() == 1};
}

void PrintWithDialog(CMultiDoc &board, const CDrawDoc *current, QWidget *parent)
{
    const QList<const CDrawDoc *> all = PrintingPages(board);
    QPrinter printer(QPrinter::HighResolution);
    printer.setDocName(board.GetTitle());
    preparePrinter(printer, current);
    QPrintDialog dialog(&printer, parent);
    dialog.setOption(QAbstractPrintDialog::PrintCurrentPage);
    dialog.setOption(QAbstractPrintDialog::PrintPageRange);
    dialog.setMinMax(1, std::max<int>(int(all.size()), 1));
    LayoutPanel panel;
    dialog.setOptionTabs({&panel});
    if (dialog.exec() != QDialog::Accepted)
        return;
    QList<const CDrawDoc *> pages = all;
    if (dialog.printRange() == QAbstractPrintDialog::CurrentPage)
        pages = {current};
    else if (dialog.printRange() == QAbstractPrintDialog::PageRange)
        pages = all.mid(dialog.fromPage() - 1, dialog.toPage() - dialog.fromPage() + 1);
    if (pages.isEmpty())
        AppMessageBox(parent, u"印刷するページがありません！"_s);
    else if (!printBoard(printer, pages, panel.GetLayout()))
        AppMessageBox(parent, u"印刷に失敗しました！"_s, QMessageBox::Warning);
}

Result<> PrintDirectly(const CMultiDoc &board)
{
    if (!HasPrinter())
        return Error(ErrorCode::Other, u"プリンタがありません。"_s);
    const QList<const CDrawDoc *> pages = PrintingPages(board);
    if (pages.isEmpty())
        return Error(ErrorCode::Other, u"印刷するページがありません！"_s);
    QPrinter printer(QPrinter::HighResolution);
    printer.setDocName(board.GetTitle());
    preparePrinter(printer, pages.first());
    return printBoard(printer, pages) ? Result<>() : Error(ErrorCode::Other, u"印刷に失敗しました！"_s);
}

bool HasPrinter()
{
    return !QPrinterInfo::availablePrinterNames().isEmpty();
}

bool SelectPrinter(const QString &name)
{
    if (!QPrinterInfo::availablePrinterNames().contains(name))
        return false;
    chosenPrinter() = {name, {}, false};
    return true;
}
