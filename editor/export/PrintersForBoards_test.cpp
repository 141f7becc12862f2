/*
 * Prints small boards on trial printers and measures the PDF files that arrive there. Boards carry
 * red squares, whose size tells the scale of a print or, on numbered boards, which page it shows.
 * A Chooser works the modal print dialog from a timer, so it has to exist before PrintWithDialog
 * is called, which blocks until the dialog closes. Afterwards read turns the jobs into papers,
 * sheets and squares to compare.
 */
#include "common/Messages.h"
#include "common/NumEdit.h"
#include "common/SessionPrinter.h"
#include "editor/document/BoardFixture.h"
#include "editor/drawobj/DrawObjList.h"
#include "editor/drawobj/DrawRect.h"
#include "editor/export/Printing.h"
#include "tests/TrialPrinters.h"

#include <QApplication>
#include <QBuffer>
#include <QCheckBox>
#include <QComboBox>
#include <QLabel>
#include <QPdfDocument>
#include <QPrintDialog>
#include <QPrintEngine>
#include <QPrinter>
#include <QSpinBox>
#include <QTimer>

#include <gtest/gtest.h>

using namespace Qt::StringLiterals;

namespace {

// What came out: the paper that the job asks for, and how large the red square of 100 mm is on each sheet.
struct Printed
{
    QString paper;
    QList<QSize> sheets, squares; // mm
};

// Renders the sheets at 4 pixels per mm, so a quarter of a pixel count is a length in mm. Just
// pure red counts, which leaves blended pixels at the edges out. A sheet without red gives a
// square of 0 x 0.
QList<Printed> read(TrialPrinters &printers)
{
    QList<Printed> all;
    for (const TrialPrinters::Job &job : printers.TakeJobs()) {
        QBuffer file;
        file.setData(job.pdf);
        file.open(QIODevice::ReadOnly);
        QPdfDocument pdf;
        pdf.load(&file);
        Printed printed{QString::fromLatin1(job.printer + ' ' + job.media), {}, {}};
        for (int i = 0; i < pdf.pageCount(); ++i) {
            // PDF sizes are in points, 72 to the inch: 595 x 842 becomes 210 x 297 mm after
            // rounding.
            const QSize mm = (pdf.pagePointSize(i) * 25.4 / 72).toSize();
            const QImage page = pdf.render(i, mm * 4).convertToFormat(QImage::Format_RGB32);
            QRect square;
            for (int y = 0; y < page.height(); ++y)
                for (int x = 0; x < page.width(); ++x)
                    if (page.pixelColor(x, y) == QColor(Qt::red))
                        square |= QRect(x, y, 1, 1);
            printed.sheets += mm;
            printed.squares += QSize(qRound(square.width() / 4.), qRound(square.height() / 4.));
        }
        all += printed;
    }
    return all;
}

// A board whose pages have these sizes and a red square of 100 mm each.
std::unique_ptr<CMultiDoc> boardOf(const QList<QSize> &papers)
{
    auto board = std::make_unique<CMultiDoc>();
    board->OnNewDocument();
    for (int i = 0; i < papers.size(); ++i) {
        // A new document has its first page already, so the first size goes to that one and
        // further pages are added for the others.
        CDrawDoc *page = i == 0 ? board->GetFirstShownPage() : board->AddPage(board->GetNewPageName());
        BACKINFO back = page->GetBackInfo();
        back.paper = papers[i];
        back.grid.shown = false;
        page->SetBackInfo(back);
        // Objects are placed by their edges in 0.1 mm, whereas the paper is given in mm: from 500
        // to 1500 makes 100 mm.
        CDrawObj *square = AddTo<CDrawRect>(*page, {500, 500, 1500, 1500});
        // An outline would add its own width or colour to the area that is measured.
        square->SetLineOn(false);
        square->SetFillColor(Qt::red);
    }
    return board;
}

// Here the squares are as wide as the number of their page, in centimetres.
std::unique_ptr<CMultiDoc> numberedBoardOf(const QList<QSize> &papers)
{
    auto board = boardOf(papers);
    // GetPage counts the master pages first. The right edge is at 600 for the first page and 1000
    // for the fifth, which makes squares 10 and 50 mm wide.
    for (int i = 0; i < papers.size(); ++i)
        board->GetPage(board->GetMasterPageCount() + i)
            ->GetObjects()
            .first()
            ->SetPosition({500, 500, 600 + 100 * i, 600});
    return board;
}
using Pages = QList<QList<int>>; // of each job
// Gets page numbers back from the widths, 30 mm giving 3. This holds for prints at 100 % alone,
// since a smaller scale would make other numbers.
Pages numbersOf(const QList<Printed> &jobs)
{
    Pages pages;
    for (const Printed &job : jobs) {
        pages += QList<int>();
        for (const QSize &square : job.squares)
            pages.last() += square.width() / 10;
    }
    return pages;
}

// Chooses things in the print dialog, and keeps what it says.
class Chooser
{
public:
    explicit Chooser(const std::function<void(QPrintDialog &)> &choose)
    {
        // Ticks inside the event loop of the dialog and does nothing until a print dialog is the
        // active modal window. The lambda keeps a copy of choose, as the argument may be gone by
        // then. The result is read after choosing and before the dialog is accepted.
        QObject::connect(&m_timer, &QTimer::timeout, [=, this] {
            auto *dialog = qobject_cast<QPrintDialog *>(QApplication::activeModalWidget());
            if (!dialog)
                return;
            choose(*dialog);
            result = dialog->findChild<QLabel *>(u"result"_s)->text();
            dialog->accept();
        });
        m_timer.start(5);
    }
    // Empty names and 0 columns leave what the dialog proposes.
    explicit Chooser(const QString &printer = {}, const QString &paper = {}, int columns = 0, bool fit = true)
        : Chooser([=](QPrintDialog &dialog) {
              if (!printer.isEmpty())
                  dialog.findChild<QComboBox *>(u"printers"_s)->setCurrentText(printer);
              if (!paper.isEmpty()) {
                  auto *papers = dialog.findChild<QComboBox *>(u"papers"_s);
                  papers->setCurrentText(paper);
                  // Setting the text from code does not emit activated, which stands for a choice
                  // by the user, so it is emitted here.
                  emit papers->activated(papers->currentIndex());
              }
              if (columns > 0) {
                  auto *options = dialog.findChild<PrintOptions *>();
                  options->findChild<QCheckBox *>()->setChecked(fit);
                  options->findChildren<CNumEdit *>()[0]->SetValue(columns);
                  // Tells the dialog of the new values once both are set.
                  emit options->changed();
              }
          })
    {}
    QString result;

private:
    QTimer m_timer;
};

constexpr QSize a3(420, 297), a4(297, 210), a4Upright(210, 297), ownSize(400, 200), a1(841, 594);

} // namespace

TEST(PrintersForBoards, SheetsAreAsLargeAsTheirPagesUnlessTheUserWantsAnotherPaper)
{
    struct Case
    {
        // The printer that the system proposes; printer and paper below are what the user picks
        // instead, if anything.
        const char *usual;
        QString printer, paper;
        QSize page;
        QString result, job;
        int square; // mm
    };
    TrialPrinters printers("Office");
    // Pages shrink to fit but are not enlarged: an upright A4 page stays at 100 % on A3. Home
    // reaches 201.6 mm of the short side of A4, so an A3 page of 297 mm gets 201.6 / 297 = 0.679,
    // shown as 68 %. The 400 x 200 page fits on A3 at full size, and Bypass takes it as a paper of
    // its own, named with the short side first.
    for (const Case &c :
         {Case{"Office", {}, {}, a3, u"A3, 100 %"_s, u"Office A3"_s, 100},
          Case{"Big", {}, {}, a4, u"A4, 100 %"_s, u"Big A4"_s, 100},
          Case{"Home", {}, {}, a3, u"A4, 68 %"_s, u"Home A4"_s, 68},
          Case{"Home", u"Office"_s, {}, a3, u"A3, 100 %"_s, u"Office A3"_s, 100},
          Case{"Office", {}, u"A4"_s, a3, u"A4, 68 %"_s, u"Office A4"_s, 68},
          Case{"Office", {}, u"A3"_s, a4Upright, u"A3, 100 %"_s, u"Office A3"_s, 100},
          Case{"Office", {}, {}, ownSize, u"A3, 100 %"_s, u"Office A3"_s, 100},
          Case{"Home", {}, {}, a1, u"A4, 34 %"_s, u"Home A4"_s, 34},
          Case{"Office", {}, {}, a1, u"A3, 49 %"_s, u"Office A3"_s, 49},
          Case{"Bypass", {}, {}, ownSize, u"200 × 400 mm, 100 %"_s, u"Bypass Custom.200x400mm"_s, 100}}) {
        printers.SetUsual(c.usual);
        const auto board = boardOf({c.page});
        Chooser chooser(c.printer, c.paper);
        EXPECT_EQ(PrintWithDialog(*board->GetFirstShownPage(), nullptr), u"1ページを印刷しました。"_s);
        EXPECT_EQ(chooser.result, c.result);
        const QList<Printed> printed = read(printers);
        ASSERT_EQ(printed.size(), 1);
        EXPECT_EQ(printed[0].paper, c.job);
        EXPECT_EQ(printed[0].squares, QList{QSize(c.square, c.square)}) << c.usual;
    }
}

TEST(PrintersForBoards, SplitSheetsPrintWhatThePrinterReachesAndLieAsItPrintsLarger)
{
    TrialPrinters printers("Home");
    const auto board = boardOf({a3});
    {
        // Two sheets less the common strip are 2 x 201.6 - 10 = 393.2 mm wide, and 393.2 / 420
        // gives 94 %. The square then lies between 47 and 140 mm, wholly on the first sheet. The
        // block ends this Chooser before the next one starts, or both would work the same dialog.
        Chooser chooser({}, {}, 2); // two upright sheets of 201.6 x 288.6 mm, with a strip of 10 mm in common
        PrintWithDialog(*board->GetFirstShownPage(), nullptr);
        EXPECT_EQ(chooser.result, u"A4, 94 %"_s);
        const QList<Printed> printed = read(printers);
        ASSERT_EQ(printed.size(), 1);
        EXPECT_EQ(printed[0].sheets, QList({a4Upright, a4Upright}));
        EXPECT_EQ(printed[0].squares, QList({QSize(94, 94), QSize(0, 0)}));
    }
    // Without fitting, the scale stays at 100 % and the result warns that the edges are cut off.
    Chooser chooser({}, {}, 2, false);
    PrintWithDialog(*board->GetFirstShownPage(), nullptr);
    EXPECT_EQ(chooser.result, u"A4, 100 %（端が切れます）"_s);
    EXPECT_EQ(read(printers).value(0).squares.value(0), QSize(100, 100));
}

TEST(PrintersForBoards, PrintingWithoutAQuestionTakesTheSystemsPrinterAndEachPagesPaper)
{
    TrialPrinters printers("Home");
    const auto board = boardOf({a3, a4Upright, ownSize});
    printers.SetUsual("Office"); // after the board was made
    ASSERT_TRUE(PrintDirectly(*board));
    const QList<Printed> printed = read(printers);
    ASSERT_EQ(printed.size(), 3);
    for (int i = 0; i < 3; ++i) {
        // The page of 400 x 200 mm goes on A3 as well, but the A4 page between keeps it out of the
        // first job.
        EXPECT_EQ(printed[i].paper, i == 1 ? u"Office A4"_s : u"Office A3"_s);
        EXPECT_EQ(printed[i].squares, QList{QSize(100, 100)});
    }
}

// Five pages on two papers, of which the second does not print; the squares are as wide as their number, in
// centimetres.
TEST(PrintersForBoards, PagesOrderAndCopiesAreThoseOfTheWholePrintOnWhateverPapers)
{
    struct Case
    {
        QStringList buttons;
        QString pages; // 対象ページ
        // The value of from goes into both ends of the range, so it picks a single page; 0 leaves
        // the range alone.
        int from, copies;
        QString result;
        Pages jobs;
    };
    TrialPrinters printers("Office");
    const auto board = numberedBoardOf({a4Upright, a3, a4Upright, a3, a4Upright});
    CDrawDoc *second = board->GetPage(board->GetMasterPageCount() + 1);
    // Leaves page 2 out of the whole print and of the even pages, yet it comes out when it is
    // asked for as the current page.
    second->ChangeSettings([](PageSettings &settings) { settings.printed = false; });
    const QString both = u"A4, 100 %\nA3, 100 %"_s;
    // A new job begins where the paper changes: 1 and 3 are neighbours on A4 once 2 is left out,
    // then 4 needs A3 and 5 A4 again. The odd pages share one paper and so one job. Collated
    // copies repeat the whole sequence of jobs, not each job by itself, and the reverse order
    // turns both the jobs and the pages within them.
    for (const Case &c :
         {Case{{}, {}, 0, 1, both, {{1, 3}, {4}, {5}}}, Case{{u"printRange"_s}, {}, 3, 1, u"A4, 100 %"_s, {{3}}},
          Case{{u"printCurrentPage"_s}, {}, 0, 1, u"A3, 100 %"_s, {{2}}},
          Case{{}, u"odd"_s, 0, 1, u"A4, 100 %"_s, {{1, 3, 5}}}, Case{{}, u"even"_s, 0, 1, u"A3, 100 %"_s, {{4}}},
          Case{{u"collate"_s}, {}, 0, 2, both, {{1, 3}, {4}, {5}, {1, 3}, {4}, {5}}},
          Case{{u"reverse"_s}, {}, 0, 1, both, {{5}, {4}, {3, 1}}}}) {
        Chooser chooser([&c](QPrintDialog &dialog) {
            // Both are switched off first, so that a click below switches them on whatever state
            // the dialog opens in.
            for (const QString &button : {u"collate"_s, u"reverse"_s})
                dialog.findChild<QAbstractButton *>(button)->setChecked(false);
            for (const QString &button : c.buttons)
                dialog.findChild<QAbstractButton *>(button)->click();
            if (c.from > 0)
                for (const QString &end : {u"from"_s, u"to"_s})
                    dialog.findChild<QSpinBox *>(end)->setValue(c.from);
            dialog.findChild<QSpinBox *>(u"copies"_s)->setValue(c.copies);
            dialog.findChild<QComboBox *>(u"pageSetCombo"_s)
                ->setCurrentIndex(c.pages.isEmpty()     ? 0
                                  : c.pages == u"odd"_s ? 1
                                                        : 2);
        });
        // The page given here is the one that the dialog takes as current.
        PrintWithDialog(*second, nullptr);
        EXPECT_EQ(chooser.result, c.result);
        EXPECT_EQ(numbersOf(read(printers)), c.jobs);
    }
}

TEST(PrintersForBoards, PagesThatShareASheetStayInTheirOrderWhenThePrintRunsBackwards)
{
    TrialPrinters printers("Office");
    const auto board = numberedBoardOf({a4Upright, a4Upright, a4Upright, a4Upright, a4Upright});
    QPrinter printer(QPrinter::HighResolution);
    constexpr auto options = QPrintEngine::PrintEnginePropertyKey(0xfe00);
    // Names and values take turns in this list: two pages share a sheet.
    printer.printEngine()->setProperty(options, QStringList{u"number-up"_s, u"2"_s});
    printer.setPageOrder(QPrinter::LastPageFirst);
    ASSERT_TRUE(printBoard(printer, PrintingPages(*board)));
    // The sheets hold 1 and 2, 3 and 4, and 5 alone. Backwards the sheets change places but their
    // pages do not. Page 5 needs a job of its own, or page 3 would move up beside it.
    EXPECT_EQ(numbersOf(read(printers)), Pages({{5}, {3, 4, 1, 2}}));
}

TEST(PrintersForBoards, APrinterThatRefusesAndAUserWhoStopsLeaveNothingPrintedAndNoWordOfSuccess)
{
    TrialPrinters printers("Office");
    // The papers alternate, so the print needs several jobs, and stopping late must hold back
    // those for the earlier pages too.
    const auto board = boardOf({a4Upright, a3, a4Upright});
    {
        QPrinter printer(QPrinter::HighResolution);
        // Returns false once done reaches all - 1, so with three steps it goes on at 0 and 1 and
        // stops at 2.
        const auto stopAtTheLast = [](int done, int all) { return done + 1 < all; };
        const Result<> stopped = printBoard(printer, PrintingPages(*board), {}, stopAtTheLast);
        ASSERT_FALSE(stopped);
        EXPECT_TRUE(stopped.error().is(ErrorCode::Cancelled));
        EXPECT_TRUE(printers.TakeJobs().isEmpty());
    }
    printers.Refuse();
    EXPECT_FALSE(PrintDirectly(*board));
    // Set up after the direct print, so that just the message of the print with a dialog is
    // counted.
    const MessageAnswers messages;
    Chooser chooser;
    // An empty text takes the place of the sentence about printed pages, and the user is told of
    // the failure once.
    EXPECT_EQ(PrintWithDialog(*board->GetFirstShownPage(), nullptr), QString());
    EXPECT_EQ(messages.texts.size(), 1);
}
