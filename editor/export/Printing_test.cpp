#include "editor/document/BoardFixture.h"
#include "editor/document/MultiDoc.h"
#include "editor/export/PrintPreview.h"
#include "editor/export/Printing.h"
#include "editor/image/DrawImage.h"
#include "platform/WriteFile.h"
#include "tests/FullDisk.h"

#include <QAction>
#include <QFile>
#include <QImage>
#include <QPdfDocument>
#include <QPrinter>
#include <QTemporaryDir>

#include <gtest/gtest.h>

using namespace Qt::StringLiterals;

namespace {

// An A3 landscape page, an A4 upright page that does not print, and another one that does.
class Printing : public testing::Test
{
protected:
    void SetUp() override
    {
        m_pdf.setOutputFormat(QPrinter::PdfFormat);
        m_board.OnNewDocument();
        for (const bool printed : {false, true}) {
            CDrawDoc *page = m_board.AddPage(m_board.GetNewPageName());
            page->SetPaper({297, 210}, 0); // turned upright
            PageSettings settings = page->Settings();
            settings.printed = printed;
            page->SetSettings(settings);
        }
    }
    static QSize Millimetres(const PrintSheet &sheet) { return (sheet.size / 10).toSize(); }

    CMultiDoc m_board;
    QPrinter m_pdf;
};

} // namespace

TEST_F(Printing, EachSheetIsAsLargeAsItsPage)
{
    const QTemporaryDir folder;
    const QString file = folder.filePath(u"out.pdf"_s);
    QPrinter printer(QPrinter::HighResolution);
    printer.setOutputFileName(file);
    ASSERT_TRUE(printBoard(printer, PrintingPages(m_board)));
    QPdfDocument pdf;
    pdf.load(file);
    ASSERT_EQ(pdf.pageCount(), 2);
    const auto mm = [&](int page) { return (pdf.pagePointSize(page) * 25.4 / 72).toSize(); };
    EXPECT_EQ(mm(0), QSize(420, 297));
    EXPECT_EQ(mm(1), QSize(210, 297));
}

TEST_F(Printing, PdfsHoldTheCopiesAndTheOrderThatWereChosen)
{
    const QTemporaryDir folder;
    const QString file = folder.filePath(u"out.pdf"_s);
    const auto widths = [&](bool sets, QPrinter::PageOrder order) {
        QPrinter printer(QPrinter::HighResolution);
        printer.setOutputFileName(file);
        printer.setCopyCount(2);
        printer.setCollateCopies(sets);
        printer.setPageOrder(order);
        EXPECT_TRUE(printBoard(printer, PrintingPages(m_board)));
        QPdfDocument pdf;
        pdf.load(file);
        QList<int> widths;
        for (int i = 0; i < pdf.pageCount(); ++i)
            widths += qRound(pdf.pagePointSize(i).width() * 25.4 / 72);
        return widths;
    };
    EXPECT_EQ(widths(true, QPrinter::FirstPageFirst), QList({420, 210, 420, 210}));
    EXPECT_EQ(widths(true, QPrinter::LastPageFirst), QList({210, 420, 210, 420}));
    EXPECT_EQ(widths(false, QPrinter::FirstPageFirst), QList({420, 420, 210, 210}));
}

TEST_F(Printing, PhotographsAreNoFinerThanPaperShows)
{
    const QTemporaryDir folder;
    const QString file = folder.filePath(u"out.pdf"_s), photo = folder.filePath(u"photo.png"_s);
    QImage image(3000, 2000, QImage::Format_RGB32);
    image.fill(Qt::darkYellow);
    ASSERT_TRUE(image.save(photo));
    CDrawDoc *page = m_board.GetPage(m_board.FindNormalPage(0));
    auto made = std::make_unique<CDrawImage>(Rect(), page);
    ASSERT_TRUE(made->PlacePictureFile(photo, {}, false));
    made->SetPosition({100, 100, 354, 269}); // an inch wide
    page->Add(std::move(made));
    QPrinter printer(QPrinter::HighResolution);
    printer.setOutputFileName(file);
    ASSERT_TRUE(printBoard(printer, {page}));
    EXPECT_TRUE(BytesOf(file).contains("/Width 600"));
}

TEST_F(Printing, TellsEachSheetAndStopsWithoutAFile)
{
    const QTemporaryDir folder;
    const QString file = folder.filePath(u"out.pdf"_s);
    QPrinter printer(QPrinter::HighResolution);
    printer.setOutputFileName(file);
    QList<int> told;
    const Result<> stopped = printBoard(printer, PrintingPages(m_board), {}, [&](int percent) {
        told += percent;
        return told.size() < 2;
    });
    EXPECT_EQ(told, QList({0, 50}));
    ASSERT_FALSE(stopped);
    EXPECT_TRUE(stopped.error().is(ErrorCode::Cancelled));
    EXPECT_FALSE(QFile::exists(file));
}

#ifdef Q_OS_UNIX
TEST_F(Printing, APdfThatFindsNoRoomLeavesTheOldOne)
{
    const QTemporaryDir folder;
    const QString path = folder.filePath(u"out.pdf"_s);
    ASSERT_TRUE(WriteFile(path, QByteArray("before")));
    QPrinter printer(QPrinter::HighResolution);
    printer.setOutputFileName(path);
    {
        const FullDisk disk(100);
        EXPECT_FALSE(printBoard(printer, PrintingPages(m_board)));
    }
    EXPECT_EQ(BytesOf(path), "before");
}
#endif

TEST_F(Printing, ThePreviewBeginsWithThePageInViewAndPrintsTheOneThatItShows)
{
    QAction close;
    CPrintPreview preview({}, &close, nullptr);
    const CDrawDoc *printed = nullptr;
    QObject::connect(&preview, &CPrintPreview::printWanted, [&](const CDrawDoc &page) { printed = &page; });
    const auto click = [&](const QString &text) {
        for (QAction *action : preview.findChildren<QAction *>())
            if (action->text() == text)
                action->trigger();
    };
    const QList<const CDrawDoc *> pages = PrintingPages(m_board);
    preview.ShowBoardOf(*pages.last());
    click(u"印刷..."_s);
    EXPECT_EQ(printed, pages.last());
    click(u"前のページ"_s);
    click(u"印刷..."_s);
    EXPECT_EQ(printed, pages.first());
}

TEST_F(Printing, AnotherPaperIsTurnedLikeThePage)
{
    const QList<PrintSheet> sheets = MakeSheets(m_pdf, PrintingPages(m_board), {.paper = QPageSize(QPageSize::A4)});
    ASSERT_EQ(sheets.size(), 2);
    EXPECT_EQ(Millimetres(sheets[0]), QSize(297, 210));
    EXPECT_EQ(Millimetres(sheets[1]), QSize(210, 297));
    const PrintSheet large = MakeSheets(m_pdf, PrintingPages(m_board), {.paper = QPageSize(QPageSize::A3)}).last();
    EXPECT_EQ(Millimetres(large), QSize(297, 420));
    EXPECT_EQ(large.shown.size().toSize(), QSize(2100, 2970)) << "only the page";
}

TEST_F(Printing, SplitSheetsJoinToOneLargePage)
{
    const CDrawDoc *page = PrintingPages(m_board).last();
    const QList<PrintSheet> sheets = MakeSheets(m_pdf, {page}, {.columns = 2, .rows = 2});
    ASSERT_EQ(sheets.size(), 4);
    const auto cut = [&](int sheet) { return sheets[sheet].part.translated(-sheets[sheet].origin); };
    EXPECT_EQ(cut(0).bottomRight(), cut(3).topLeft()) << "cut along their marks, they fit";
    EXPECT_EQ(cut(1).bottomLeft(), cut(2).topRight());
    EXPECT_EQ(sheets[0].part.topLeft(), sheets[0].shown.topLeft()) << "nothing is cut off elsewhere";
    // The page's middle lies in the overlap, so every sheet shows it.
    CDrawDoc &changed = *m_board.GetPage(m_board.GetPageIndex(page));
    BACKINFO back = changed.GetBackInfo();
    back.color = Qt::red;
    back.back.kind = PageBackground::Colour;
    changed.SetBackInfo(back);
    for (int i = 0; i < 4; ++i) {
        QImage image(sheets[i].size.toSize(), QImage::Format_RGB32);
        image.fill(Qt::white);
        QPainter painter(&image);
        PaintSheet(painter, sheets[i]);
        painter.end();
        EXPECT_EQ(image.pixelColor(i % 2 ? 30 : 2070, i / 2 ? 30 : 2940), QColor(Qt::red));
        EXPECT_EQ(image.pixelColor(1050, 1485), QColor(Qt::red));
    }
}
