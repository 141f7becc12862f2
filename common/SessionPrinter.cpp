/*
 * Keeps one printer and paper for the session and applies them to print jobs, dialogs and the
 * printable area. Prepare picks the printer, Papers the paper of a page, and SetSheet puts that on
 * the QPrinter. Ask runs Prepare, shows the dialog and then sets the sheet again, because printer
 * and paper may have changed there. Choose, Select and the guard from KeepChoice write the shared
 * choice; Ask only returns what was picked and leaves the shared choice alone.
 */
#include "common/SessionPrinter.h"

#include "common/DialogParts.h"
#include "platform/Language.h"
#include "platform/PaperTable.h"
#include "platform/Paths.h"

#include <QChildEvent>
#include <QComboBox>
#include <QFormLayout>
#include <QGridLayout>
#include <QLabel>
#include <QLineEdit>
#include <QPrintDialog>
#include <QPrinter>
#include <QPrinterInfo>
#include <QSpinBox>

using namespace Qt::StringLiterals;

namespace {

// What the user chose for this session. Empty: as the document says.
struct PrinterChoice
{
    QString printer;
    QPageSize paper;
};
// Hands out a reference to the one shared value, so callers change the session's choice by
// assigning to it.
PrinterChoice &chosen()
{
    static PrinterChoice choice;
    return choice;
}

// QPageSize describes sheets upright, so a landscape page is turned first: 2970 × 2100 becomes 297
// × 210 mm, then 210 × 297, which the fuzzy match recognizes as A4. A size near no known paper
// stays Custom.
QPageSize paperOf(QSize tenths)
{
    const QSizeF mm = QSizeF(tenths) / 10;
    return QPageSize(mm.width() > mm.height() ? mm.transposed() : mm, QPageSize::Millimeter, {}, QPageSize::FuzzyMatch);
}

QString nameOf(const QPageSize &paper)
{
    if (paper.id() != QPageSize::Custom)
        return paper.name();
    // Rounded to whole millimetres for display only; the paper itself keeps its exact size.
    const QSize mm = paper.size(QPageSize::Millimeter).toSize();
    return QStringLiteral("%1 × %2 mm").arg(mm.width()).arg(mm.height());
}

// The papers that sheets can have there; a PDF takes any.
void showPapers(QComboBox &list, const QString &printer, const QPageSize &wanted, const QString &none)
{
    // Empty for the name "", which stands for a PDF; then the built-in papers are offered, without
    // the user-defined ones.
    QList<QPageSize> papers = QPrinterInfo::printerInfo(printer).supportedPageSizes();
    if (papers.isEmpty()) {
        for (const Paper &paper : CPaperTable::BuiltIn())
            if (!CPaperTable::IsUserDefinedPaper(paper.name))
                papers += paperOf(paper.size);
    }
    list.clear();
    // The first entry carries an invalid QPageSize, which means "nothing chosen" wherever a paper
    // is read from the list. It stays current when the wanted paper is not found below.
    list.addItem(none, QVariant::fromValue(QPageSize()));
    for (const QPageSize &paper : std::as_const(papers)) {
        list.addItem(nameOf(paper), QVariant::fromValue(paper));
        if (wanted.isValid() && paper.isEquivalentTo(wanted))
            list.setCurrentIndex(list.count() - 1);
    }
}

// How large a page comes out there, at most as it is.
double scaleOn(QSizeF mm, const QPageSize &page)
{
    // A sheet up to 1 mm too small still counts as full size.
    constexpr double rounding = 1; // of papers
    const QSizeF wanted = page.size(QPageSize::Millimeter);
    // The tighter direction decides. An A3 page on A4 gives min(211 / 297, 298 / 420), about 0.71;
    // an A4 page on A3 is held at 1.
    return std::min({(mm.width() + rounding) / wanted.width(), (mm.height() + rounding) / wanted.height(), 1.0});
}

QString asThePage()
{
    return InLanguage(u"ページと同じ", u"As the page");
}

// The toolkit's dialog puts the printer's usual paper in place of any other one. Ours stands in the front of the
// dialog, with what comes of it, and the toolkit's own fields for it are not shown.
class PrintDialog : public QPrintDialog
{
public:
    // The dialog keeps a reference to the question, which therefore has to outlive it. The
    // toolkit's widgets can already be looked up in the initializers, since the base class is
    // built first.
    PrintDialog(QPrinter &printer, const SessionPrinter::Job &job, const SessionPrinter::Question &question,
                QWidget *parent)
        : QPrintDialog(&printer, parent), m_question(question), m_printers(Part<QComboBox>(u"printers"_s)),
          m_papers(new QComboBox), m_result(new QLabel),
          m_none(job.hasPaper ? asThePage() : InLanguage(u"プリンタの標準", u"Printer's default"))
    {
        setOption(PrintCurrentPage, question.presentPage);
        setOption(PrintPageRange); // else the printer counts, and knows only sheets
        // A question with 0 pages still gets the valid range 1 to 1. maxPage() below and in
        // GetChoice gives this upper end.
        setMinMax(1, std::max(question.pages, 1));
        if (question.options)
            setOptionTabs({question.options});
        for (const QString &second : {u"pagesRadioButton"_s, u"pagesLineEdit"_s}) // another way to give the range
            Part<QWidget>(second)->hide();
        auto *pages = Part<QComboBox>(u"pageSetCombo"_s);
        for (int i = 0; i < pages->count(); ++i)
            pages->setItemData(i, QVariant()); // else the printer chooses among the sheets of each job
        // The proposals of the toolkit are the first page alone, and a PDF in the user's home.
        setFromTo(1, maxPage());
        setPrintRange(AllPages);
        if (!question.document.isEmpty())
            Part<QLineEdit>(u"filename"_s)->setText(ChangeFileExtension(question.document, u".pdf"_s));
        auto *rows = qobject_cast<QGridLayout *>(Part<QWidget>(u"printerGroup"_s)->layout());
        m_papers->setObjectName(u"papers"_s);
        m_result->setObjectName(u"result"_s);
        // rowCount() opens a new row here; in the next line rowCount() - 1 is that same row. So
        // the label has to be added before its field.
        rows->addWidget(MakeLabel(InLanguage(u"用紙(&A):", u"P&aper:"), m_papers), rows->rowCount(), 0);
        rows->addWidget(m_papers, rows->rowCount() - 1, 1);
        rows->addWidget(new QLabel(InLanguage(u"仕上がり:", u"Result:")), rows->rowCount(), 0);
        rows->addWidget(m_result, rows->rowCount() - 1, 1, 1, 2);
        connect(m_printers, &QComboBox::currentIndexChanged, this, &PrintDialog::ShowPapers);
        // activated comes from the user alone, so ShowPapers can refill the list without calling
        // ShowResult for every entry.
        connect(m_papers, &QComboBox::activated, this, &PrintDialog::ShowResult);
        connect(pages, &QComboBox::currentIndexChanged, this, &PrintDialog::ShowResult);
        for (const QString &range : {u"printAll"_s, u"printRange"_s, u"printCurrentPage"_s})
            connect(Part<QAbstractButton>(range), &QAbstractButton::clicked, this, &PrintDialog::ShowResult);
        for (const QString &end : {u"from"_s, u"to"_s})
            connect(Part<QSpinBox>(end), &QSpinBox::valueChanged, this, &PrintDialog::ShowResult);
        if (question.options)
            connect(question.options, &PrintOptions::changed, this, &PrintDialog::ShowResult);
        // Selected when showEvent first fills the list; from then on ShowPapers takes over what
        // the list shows.
        m_wanted = SessionPrinter::ChosenPaper();
    }

    // The dialog took the options widget as a child and would delete it in the base destructor,
    // which runs after this body.
    ~PrintDialog() override
    {
        if (m_question.options)
            m_question.options->setParent(nullptr); // it is the caller's
    }

    // Reads the widgets as they stand, so it serves both the running description and the final
    // answer. Unless a range is asked for, it spans 1 to maxPage().
    SessionPrinter::Choice GetChoice() const
    {
        SessionPrinter::Choice choice;
        choice.paper = GetPaper();
        choice.presentPage = Part<QAbstractButton>(u"printCurrentPage"_s)->isChecked();
        choice.last = maxPage();
        if (Part<QAbstractButton>(u"printRange"_s)->isChecked()) {
            choice.first = Part<QSpinBox>(u"from"_s)->value();
            // A range that ends before it begins shrinks to its first page: from 5 to 3 gives 5 to
            // 5.
            choice.last = std::max(choice.first, Part<QSpinBox>(u"to"_s)->value());
        }
        // The index is cast directly, so the order of the enum has to match the entries of this
        // list. While the list is disabled, All stays.
        if (const auto *pages = Part<QComboBox>(u"pageSetCombo"_s); pages->isEnabled())
            choice.pages = SessionPrinter::Choice::Pages(pages->currentIndex());
        // Indexed by the position in the toolkit's list: its fourth entry, index 3, means 6 pages.
        // Without that list, or while it is disabled, 1 stays.
        constexpr int together[] = {1, 2, 4, 6, 9, 16};
        if (const auto *list = Part<QComboBox>(u"pagesPerSheetCombo"_s); list && list->isEnabled())
            choice.pagesTogether = together[list->currentIndex()];
        return choice;
    }

protected:
    void showEvent(QShowEvent *event) override
    {
        QPrintDialog::showEvent(event);
        ShowPapers();
    }
    void childEvent(QChildEvent *event) override
    {
        // A child is announced before its own constructor has finished, so it is only put under
        // watch here. Its contents are searched later, at Polish.
        if (event->added() && event->child()->isWidgetType())
            event->child()->installEventFilter(this); // maybe the sheet of properties
        QPrintDialog::childEvent(event);
    }
    bool eventFilter(QObject *watched, QEvent *event) override
    {
        // Polish comes once the window is built and before it is first seen, so the parts exist
        // and can vanish unnoticed.
        if (event->type() == QEvent::Polish)
            LeaveOutPaper(*watched);
        // A dialog that closes inside this one may have changed the pages per sheet, so the
        // description is made anew.
        if (event->type() == QEvent::Hide && qobject_cast<QDialog *>(watched))
            ShowResult();
        return QPrintDialog::eventFilter(watched, event);
    }

private:
    // Looks up by object name at any depth, which ties this class to the names inside Qt's print
    // dialog. Null when nothing has that name and type.
    template <class T>
    T *Part(const QString &name) const // of the toolkit's dialog
    {
        return findChild<T *>(name);
    }
    QPageSize GetPaper() const { return m_papers->currentData().value<QPageSize>(); }
    QString GetPrinterName() const // "" for a PDF
    {
        // Entries that are no printers, such as the one for a file, are missing from the available
        // names.
        const QString name = m_printers->currentText();
        return QPrinterInfo::availablePrinterNames().contains(name) ? name : QString();
    }
    void ShowPapers()
    {
        // Carries the selected paper over to another printer. If that one lacks it, the first
        // entry becomes current, and the next change of printer starts from there.
        if (m_papers->count() > 0)
            m_wanted = GetPaper();
        showPapers(*m_papers, GetPrinterName(), m_wanted, m_none);
        ShowResult();
    }
    void ShowResult()
    {
        // describe may set sheets on the printer it gets, so it works on a scratch one and the
        // job's printer stays untouched.
        QPrinter trial(QPrinter::HighResolution);
        const QString name = GetPrinterName();
        if (name.isEmpty())
            trial.setOutputFormat(QPrinter::PdfFormat);
        else
            trial.setPrinterName(name);
        m_result->setText(m_question.describe(trial, GetChoice()));
    }
    // The sheet of properties keeps what else it offers: trays, pages a sheet, options of the printer.
    static void LeaveOutPaper(const QObject &window)
    {
        // The filter sees other children too; the ones without this part are left alone.
        const auto *page = window.findChild<QWidget *>(u"pageSetup"_s);
        if (!page)
            return;
        for (const QString &part :
             {u"unitCombo"_s, u"preview"_s, u"pageSizeLabel"_s, u"pageSizeCombo"_s, u"widthLabel"_s, u"pageWidth"_s,
              u"heightLabel"_s, u"pageHeight"_s, u"pageSizeWarningLabel"_s, u"groupBox_3"_s, u"groupBox"_s}) {
            if (auto *found = page->findChild<QWidget *>(part))
                found->hide();
        }
        const auto *tray = page->findChild<QWidget *>(u"paperSource"_s);
        // isHidden() tells an explicit hide. isVisible() would be false for everything here, as
        // the window is not shown yet.
        if (tray && tray->isHidden())
            tray->parentWidget()->hide();
    }

    // Belongs to the caller of Ask, who keeps it alive while the dialog runs.
    const SessionPrinter::Question &m_question;
    QComboBox *m_printers, *m_papers;
    QLabel *m_result;
    const QString m_none;
    QPageSize m_wanted;
};

} // namespace

QPageSize SessionPrinter::ChosenPaper()
{
    return chosen().paper;
}

std::shared_ptr<void> SessionPrinter::KeepChoice()
{
    // Copies the choice now. The deleter runs when the last copy of the pointer goes, even though
    // the pointer itself is null, and writes the old value back.
    return {nullptr, [before = chosen()](void *) { chosen() = before; }};
}

SessionPrinter::Papers::Papers(const QPrinter &printer, const QPageSize &chosen) : m_chosen(chosen)
{
    const QPrinterInfo info = QPrinterInfo::printerInfo(printer.printerName());
    m_supported = info.supportedPageSizes();
    // Without a real printer, as for a PDF, the usual paper is A4.
    m_usual = info.isNull() ? QPageSize(QPageSize::A4) : info.defaultPageSize();
    if (info.maximumPhysicalPageSize().isValid()) // the toolkit tells it of all that take any size
        m_largest = info.maximumPhysicalPageSize().size(QPageSize::Millimeter);
}

// Goes from the strongest claim to the weakest: the chosen paper, the printer's usual one for jobs
// without paper, the page's own size, and then the best of the supported ones.
QPageSize SessionPrinter::Papers::For(const Job &job) const
{
    if (m_chosen.isValid())
        return m_chosen;
    if (!job.hasPaper)
        return m_usual;
    const QPageSize own = paperOf(job.page);
    // An empty list means that any size will do. An unset m_largest is -1 × -1, which scaleOn
    // turns into 0, so a printer without free sizes goes on to its list.
    if (m_supported.isEmpty() || scaleOn(m_largest, own) == 1)
        return own;
    // The pairs compare scale first, then the negative area, so the smaller sheet wins a tie. A B5
    // page fits both A4 and A3 at scale 1; -62370 is greater than -124740, so A4 is taken. The
    // list is not empty here.
    return *std::ranges::max_element(m_supported, {}, [&own](const QPageSize &paper) { // may be its own
        const QSizeF mm = paper.size(QPageSize::Millimeter);
        return std::pair(scaleOn(mm, own), -mm.width() * mm.height());
    });
}

// Works on a copy of the layout, so the printer keeps its units and mode. The size follows the
// orientation: A4 landscape gives 2970 × 2100.
SessionPrinter::Sheet SessionPrinter::SheetOf(const QPrinter &printer)
{
    QPageLayout layout = printer.pageLayout();
    layout.setUnits(QPageLayout::Millimeter);
    layout.setMode(QPageLayout::FullPageMode);
    return {layout.fullRect().size() * 10, layout.minimumMargins() * 10};
}

// Expects upright paper, as paperOf makes it, and leaves the turning to the orientation. The
// answer is read back from the printer, not computed from the arguments.
SessionPrinter::Sheet SessionPrinter::SetSheet(QPrinter &printer, const QPageSize &paper, bool landscape)
{
    printer.setFullPage(true);
    printer.setPageSize(paper);
    printer.setPageOrientation(landscape ? QPageLayout::Landscape : QPageLayout::Portrait);
    return SheetOf(printer);
}

// The scale is shown for single pages only: 0.7095 becomes "71 %".
QString SessionPrinter::Describe(const QPageSize &paper, double scale, int pagesTogether)
{
    const QString size = pagesTogether == 1 ? u"%1 %"_s.arg(qRound(scale * 100))
                                            : InLanguage(u"1枚に%1ページ", u"%1 pages a sheet").arg(pagesTogether);
    return nameOf(paper) + u", "_s + size;
}

void SessionPrinter::Prepare(QPrinter &printer, const Job &job)
{
    const QStringList available = QPrinterInfo::availablePrinterNames();
    if (available.isEmpty())
        printer.setOutputFormat(QPrinter::PdfFormat);
    // The session's printer comes before the document's. Empty or unknown names are not in the
    // list and are passed over; if both are, the QPrinter keeps the one it was made with.
    for (const QString &name : {chosen().printer, job.printer}) {
        if (available.contains(name)) {
            printer.setPrinterName(name);
            break;
        }
    }
    // Has to follow the choice of printer, because Papers asks the printer by its present name.
    SetSheet(printer, Papers(printer).For(job), job.page.width() > job.page.height());
}

std::optional<SessionPrinter::Choice> SessionPrinter::Ask(QPrinter &printer, const Job &job, const Question &question,
                                                          QWidget *parent)
{
    // The dialog starts from the state of the printer, so this comes before it is built.
    Prepare(printer, job);
    printer.setDocName(question.title);
    PrintDialog dialog(printer, job, question, parent);
    if (dialog.exec() != QDialog::Accepted)
        return {};
    const Choice choice = dialog.GetChoice();
    // Papers is built again for the printer picked in the dialog. An invalid choice.paper is
    // passed on as it is, so the page then gets its own paper and not the session's.
    SetSheet(printer, Papers(printer, choice.paper).For(job), job.page.width() > job.page.height());
    return choice;
}

Rect SessionPrinter::PrintableArea(QSize page, const QString &wantedPrinter)
{
    // Asking a printer takes time, and views ask whenever they paint.
    static QHash<std::pair<QString, QSize>, Rect> known;
    Rect &area = known[{chosen().printer.isEmpty() ? wantedPrinter : chosen().printer, page}];
    // An empty area marks an entry that was just created and still has to be worked out.
    if (area.isEmpty()) {
        QPrinter printer(QPrinter::HighResolution);
        Prepare(printer, {page, wantedPrinter});
        const Sheet sheet = SheetOf(printer);
        // The page is taken as centred. An A5 page on A4 has 310 and 435 beside it, so white edges
        // of 42 do not touch it and the whole page remains. An A4 page on A4 loses the full 42 on
        // each side.
        const QSizeF around = ((sheet.size - page) / 2).expandedTo({0, 0}); // of a smaller page on the sheet
        const QMarginsF beside(around.width(), around.height(), around.width(), around.height());
        const QMargins free = (sheet.edges - beside).toMargins();
        area = Rect({}, page).adjusted(std::max(free.left(), 0), std::max(free.top(), 0), -std::max(free.right(), 0),
                                       -std::max(free.bottom(), 0));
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
    printer->addItems(QPrinterInfo::availablePrinterNames());
    printer->setPlaceholderText(InLanguage(u"プリンタがありません", u"No printer"));
    printer->setEnabled(printer->count() > 0);
    printer->setCurrentText(choice.printer.isEmpty() ? QPrinterInfo::defaultPrinterName() : choice.printer);
    showPapers(*paper, printer->currentText(), choice.paper, asThePage());
    // Connected after the first filling, so setting the initial printer does not fill the list
    // twice. The paper in view is selected again if the new printer has it.
    QObject::connect(printer, &QComboBox::currentIndexChanged, &dialog, [=] {
        showPapers(*paper, printer->currentText(), paper->currentData().value<QPageSize>(), asThePage());
    });
    auto *form = new QFormLayout(&dialog);
    form->addRow(InLanguage(u"プリンタ名(&P):", u"&Printer:"), printer);
    form->addRow(InLanguage(u"用紙(&A):", u"P&aper:"), paper);
    form->addRow(MakeOkCancel(&dialog));
    // Cancelling leaves the session as it was. Accepting stores the printer by name, even if it
    // was only the proposed system default.
    if (dialog.exec() == QDialog::Accepted)
        choice = {printer->currentText(), paper->currentData().value<QPageSize>()};
}

bool SessionPrinter::HasPrinter()
{
    return !QPrinterInfo::availablePrinterNames().isEmpty();
}

bool SessionPrinter::Select(const QString &name)
{
    if (!QPrinterInfo::availablePrinterNames().contains(name))
        return false;
    // Also drops the chosen paper, so pages go back to their own. An unknown name has changed
    // nothing.
    chosen() = {name, {}};
    return true;
}
