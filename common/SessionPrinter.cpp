#include "common/SessionPrinter.h"

#include "common/DialogParts.h"
#include "common/PrinterInfo.h"
#include "platform/Language.h"
#include "platform/Paths.h"
#include "platform/WriteFile.h"

#include <QComboBox>
#include <QFile>
#include <QFormLayout>
#include <QPrinter>
#include <QPrinterInfo>
#include <QTemporaryDir>

namespace {

// What the user chose for this session. Empty: as the board says.
struct PrinterChoice
{
    QString printer, paper;
};
PrinterChoice &chosen()
{
    static PrinterChoice choice;
    return choice;
}

bool hasPaper(const QPrinter &printer, const QPageSize &paper)
{
    const QList<QPageSize> papers = QPrinterInfo(printer).supportedPageSizes();
    return papers.isEmpty() ||
           std::any_of(papers.begin(), papers.end(), [&](const QPageSize &p) { return p.isEquivalentTo(paper); });
}

} // namespace

QPageSize SessionPrinter::PaperOf(QSize tenths)
{
    const QSizeF mm = QSizeF(tenths) / 10;
    return QPageSize(mm.width() > mm.height() ? mm.transposed() : mm, QPageSize::Millimeter, {}, QPageSize::FuzzyMatch);
}

bool SessionPrinter::Prepare(QPrinter &printer, QSize page, const QString &wantedPrinter)
{
    const PrinterChoice &choice = chosen();
    const QStringList available = QPrinterInfo::availablePrinterNames();
    if (available.isEmpty())
        printer.setOutputFormat(QPrinter::PdfFormat);
    for (const QString &name : {choice.printer, wantedPrinter}) {
        if (available.contains(name)) {
            printer.setPrinterName(name);
            break;
        }
    }
    printer.setFullPage(true);
    printer.setPageOrientation(page.width() > page.height() ? QPageLayout::Landscape : QPageLayout::Portrait);
    const QSize paper = CPrinterInfo::GetPaperSizeByName(choice.printer, choice.paper);
    const QPageSize own = PaperOf(page);
    if (!paper.isEmpty())
        printer.setPageSize(PaperOf(paper));
    else if (hasPaper(printer, own))
        printer.setPageSize(own);
    return printer.pageLayout().pageSize().isEquivalentTo(own);
}

Rect SessionPrinter::PrintableArea(QSize page, const QString &wantedPrinter)
{
    // Asking a printer takes time, and views ask whenever they paint.
    static QHash<std::pair<QString, QSize>, Rect> known;
    Rect &area = known[{chosen().printer.isEmpty() ? wantedPrinter : chosen().printer, page}];
    if (area.isEmpty()) {
        QPrinter printer(QPrinter::HighResolution);
        Prepare(printer, page, wantedPrinter);
        QPageLayout layout = printer.pageLayout();
        layout.setUnits(QPageLayout::Millimeter);
        const QMargins free = (layout.minimumMargins() * 10).toMargins();
        area = Rect({}, page).adjusted(free.left(), free.top(), -free.right(), -free.bottom());
    }
    return area;
}

void SessionPrinter::Choose(QWidget *parent)
{
    PrinterChoice &choice = chosen();
    QDialog dialog(parent);
    dialog.setWindowTitle(InLanguage(u"プリンタの設定", u"Printer Setup"));
    auto *printer = new QComboBox, *paper = new QComboBox;
    printer->setMinimumWidth(260);
    printer->addItems(CPrinterInfo::EnumPrinterNames());
    printer->setPlaceholderText(InLanguage(u"プリンタがありません", u"No printer"));
    printer->setEnabled(printer->count() > 0);
    printer->setCurrentText(choice.printer.isEmpty() ? CPrinterInfo::GetDefaultPrinterName() : choice.printer);
    const auto fillPapers = [printer, paper](const QString &wanted) {
        paper->clear();
        paper->addItem(InLanguage(u"ページと同じ", u"As the page"));
        for (const Paper &each : CPrinterInfo::GetPapersOrBuiltIn(printer->currentText())) {
            if (!CPrinterInfo::IsUserDefinedPaper(each.name))
                paper->addItem(each.name);
        }
        paper->setCurrentIndex(std::max(paper->findText(wanted), 0));
    };
    fillPapers(choice.paper);
    QObject::connect(printer, &QComboBox::currentIndexChanged, &dialog, [=] { fillPapers(paper->currentText()); });
    auto *form = new QFormLayout(&dialog);
    form->addRow(InLanguage(u"プリンタ名(&P):", u"&Printer:"), printer);
    form->addRow(InLanguage(u"用紙(&A):", u"P&aper:"), paper);
    form->addRow(MakeOkCancel(&dialog));
    if (dialog.exec() == QDialog::Accepted)
        choice = {printer->currentText(), paper->currentIndex() > 0 ? paper->currentText() : QString()};
}

QList<int> SessionPrinter::SheetOrder(const QPrinter &printer, int sheets)
{
    const int copies = printer.supportsMultipleCopies() ? 1 : printer.copyCount();
    const bool backwards = printer.pageOrder() == QPrinter::LastPageFirst, sets = printer.collateCopies();
    QList<int> order;
    for (int i = 0; i < sheets * copies; ++i) {
        const int sheet = sets ? i % sheets : i / copies;
        order += backwards ? sheets - 1 - sheet : sheet;
    }
    return order;
}

// The toolkit writes over what is there, and does not notice when its file ends too soon.
Result<> SessionPrinter::PrintIntoFile(QPrinter &printer, const std::function<Result<>()> &print)
{
    constexpr qint64 tail = 64, room = 1 << 16; // bytes
    const QString path = printer.outputFileName();
    const QTemporaryDir folder;
    QFile made(folder.filePath(QStringLiteral("pages.pdf")));
    printer.setOutputFileName(made.fileName());
    const Result<> printed = print();
    printer.setOutputFileName(path);
    if (!printed && printed.error().is(ErrorCode::Cancelled))
        return printed;
    QByteArray bytes;
    if (printed && made.open(QIODevice::ReadOnly))
        bytes = made.readAll();
    if (!bytes.last(std::min(tail, bytes.size())).contains("%%EOF"))
        return HasRoomFor(folder.path(), room) ? ErrorCode::CannotWrite : ErrorCode::DiskFull;
    return WriteFile(path, bytes);
}

bool SessionPrinter::HasPrinter()
{
    return !QPrinterInfo::availablePrinterNames().isEmpty();
}

bool SessionPrinter::Select(const QString &name)
{
    if (!QPrinterInfo::availablePrinterNames().contains(name))
        return false;
    chosen() = {name, {}};
    return true;
}
