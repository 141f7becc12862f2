/*
 * Tests the export of a board's pages by making real files and reading them again: their names,
 * pixels, bytes and text. The fixture gives a test its own board with three pages and a temporary
 * folder that goes away with it. Where a page needs content, the test adds it first and then
 * exports. Cancelling is tried with progress callbacks that answer false at a chosen point, after
 * which the folder has to look as it did before.
 */
#include "common/NumEdit.h"
#include "editor/document/BoardFixture.h"
#include "editor/document/ProgramSettings.h"
#include "editor/export/PageExport.h"
#include "editor/image/DrawImage.h"
#include "editor/text/DrawEdit.h"

#include <QApplication>
#include <QDialogButtonBox>
#include <QDir>
#include <QFileDialog>
#include <QLineEdit>
#include <QPdfDocument>
#include <QPushButton>
#include <QRadioButton>
#include <QRandomGenerator>
#include <QTemporaryDir>
#include <QTest>
#include <QTimer>

#include <gtest/gtest.h>

using namespace Qt::StringLiterals;

namespace {

class PageExport : public testing::Test
{
protected:
    void SetUp() override
    {
        m_board.OnNewDocument();
        // This name and the next differ in one character, "/" or ":", and both characters become
        // "_" in a file name. So the two pages compete for one name.
        m_board.AddPage(u"平面図 1/2"_s);
        m_board.AddPage(u"平面図 1:2"_s);
        // Counting starts with 1, which leaves three pages: that of the new document and the two
        // added ones.
        for (int i = 1; i < m_board.GetPageCount(); ++i)
            m_pages += m_board.GetPage(i);
    }
    QString Path(const QString &name) const { return m_folder.filePath(name); }

    QTemporaryDir m_folder;
    CMultiDoc m_board;
    QList<const CDrawDoc *> m_pages;
};

} // namespace

TEST_F(PageExport, EveryPageBecomesAFileOfItsName)
{
    for (const QString &kind : {u"png"_s, u"emf"_s}) {
        ASSERT_TRUE(ExportPagesAsImages(m_pages, Path(u"家."_s + kind), {.dpi = 50}));
        // The second 平面図 1_2 gets another _2, or it would overwrite the first. No page numbers are
        // put in, since sorting by name already gives the order of the pages.
        EXPECT_EQ(QDir(m_folder.path()).entryList({u"*."_s + kind}, QDir::Files, QDir::Name),
                  QStringList({u"家_1ページ."_s + kind, u"家_平面図 1_2."_s + kind, u"家_平面図 1_2_2."_s + kind}));
    }
    // The page is 4200 by 2970 units of 0.1 mm, and 4200 / 254 * 50 = 826.8 and 2970 / 254 * 50 =
    // 584.6 pixels.
    EXPECT_EQ(QImage(Path(u"家_1ページ.png"_s)).size(), QSize(827, 585));
    // With the pages swapped, sorting by name would turn their order round, so _1_ and _2_ go
    // before the names.
    EXPECT_EQ(PageFileNames({m_pages[1], m_pages[0]}, u"/a/家.png"_s),
              QStringList({u"/a/家_1_平面図 1_2.png"_s, u"/a/家_2_1ページ.png"_s}));
    // 200 of these characters are 600 bytes in UTF-8, while common file systems allow 255 bytes
    // for a name. So the limit has to be kept in bytes, not in characters.
    const CDrawDoc *talkative = m_board.AddPage(QString(200, u'長'));
    EXPECT_LT(PageFileNames({talkative}, u"/a/家.png"_s).value(0).toUtf8().size(), 255);
}

TEST_F(PageExport, PagesThatNobodyLookedAtShowTheDateOfToday)
{
    CDrawDoc *page = m_board.GetPage(m_board.GetPageCount() - 1);
    auto &date = *AddTo<CDrawEdit>(*page, {0, 0, 900, 100});
    date.MakeDateFrame(CTimeSetting(1));
    // Both functions have the same signature and fit into one list. Called through a pointer they
    // have no default arguments, hence the explicit {} for the progress.
    for (const auto &run : {&ExportPdf, &ExportPagesAsImages}) {
        date.SetTextAndStyle(u"2020年 1月 1日"_s, date.GetTextStyle()); // as the board was saved
        ASSERT_TRUE(run(m_pages, Path(run == &ExportPdf ? u"家.pdf"_s : u"家.png"_s), {.dpi = 20}, {}));
        // Looks at the object on the board itself: the export has to bring the date up to date
        // there, not just in a copy that it paints.
        EXPECT_EQ(date.GetText(), CTimeSetting(1).Format());
    }
}

TEST_F(PageExport, TheDialogNamesTheCurrentPageAndKeepsWhatWasChosen)
{
    m_board.SetTitle(u"家.dmt"_s);
    CEnviron remembered;
    remembered.saveAsPicture = m_folder.path();
    QStringList names;
    const auto run = [&](bool pdfOnly, const QString &extension, double expected, double dpi) {
        // The export blocks in the dialog's own event loop, so what the user does is queued before
        // the call and runs once the dialog is open.
        QTimer::singleShot(0, [&, extension, expected, dpi] {
            auto *dialog = qobject_cast<QFileDialog *>(QApplication::activeModalWidget());
            ASSERT_TRUE(dialog);
            auto *name = dialog->findChild<QLineEdit *>(u"fileNameEdit"_s);
            names += name->text();
            for (QRadioButton *button : dialog->findChildren<QRadioButton *>())
                if (button->text() == u"現在のページ")
                    button->click();
            names += name->text();
            name->selectAll();
            // Typed key by key like a user's input. The extension decides which resolution the
            // dialog shows, so it is typed before the value is read.
            QTest::keyClicks(name, u"a"_s + extension);
            CNumEdit *fineness = dialog->findChildren<CNumEdit *>().value(0);
            EXPECT_EQ(fineness->GetValue(), expected);
            fineness->SetValue(dpi);
            dialog->findChild<QDialogButtonBox *>()->button(QDialogButtonBox::Save)->click();
        });
        EXPECT_FALSE(ExportWithDialog(m_board, m_pages[1], pdfOnly, remembered, nullptr).isEmpty());
        // Removing succeeds only if the file was written, and it clears the name for a later run
        // with the same extension.
        EXPECT_TRUE(QFile::remove(Path(u"a"_s + extension)));
    };
    // PDFs and pictures remember their resolutions apart: after 70 for a PDF the first picture
    // still starts with 150, and the PDF of the fourth run finds the 70 again although 30 and 40
    // were chosen for pictures meanwhile.
    run(true, u".pdf"_s, 150, 70);
    EXPECT_EQ(names, QStringList({u"家.pdf"_s, u"家_平面図 1_2.pdf"_s}));
    run(false, u".png"_s, 150, 30);
    run(false, u".png"_s, 30, 40);
    EXPECT_EQ(names.last(), u"家_平面図 1_2.png"_s) << "the kind of file is that of the last time, too";
    run(false, u".pdf"_s, 70, 80);
    run(true, u".pdf"_s, 80, 80);
}

TEST_F(PageExport, WhatIsCancelledLeavesTheOldFile)
{
    const QString path = Path(u"board.pdf"_s);
    ASSERT_TRUE(ExportPdf(m_pages, path, {}));
    for (const int last : {0, 1}) { // between the pages, and when all are painted
        const Result<> cancelled = ExportPdf({m_pages.first(), m_pages.last()}, path, {},
                                             [last](int done) { return done <= last; });
        ASSERT_FALSE(cancelled);
        EXPECT_TRUE(cancelled.error().is(ErrorCode::Cancelled));
    }
    QPdfDocument pdf;
    pdf.load(path);
    // The cancelled exports had two pages, so three pages mean that the first file is still there.
    EXPECT_EQ(pdf.pageCount(), 3);
}

TEST_F(PageExport, PicturesInWorkAreNotWrittenWhenTheUserStops)
{
    int asked = 0;
    // At 900 dpi a page has about 14882 by 10524 pixels, so there is real work to interrupt. The
    // fifth question is answered with a stop.
    const Result<> cancelled = ExportPagesAsImages(m_pages, Path(u"家.png"_s), {.dpi = 900},
                                                   [&](int) { return ++asked < 5; });
    ASSERT_FALSE(cancelled);
    EXPECT_TRUE(cancelled.error().is(ErrorCode::Cancelled));
    EXPECT_TRUE(QDir(m_folder.path()).isEmpty());
}

TEST_F(PageExport, PicturesOfAPdfAreAsFineAsWantedAndLieInItOnce)
{
    QImage photo(2400, 1600, QImage::Format_RGB32); // with detail that costs bytes
    QRandomGenerator random(1);
    // Red grows by one in 10 columns and green by one in 7 rows, so a colour tells its place in
    // the photo. The noise in blue keeps the files from shrinking to nothing, and the fixed seed
    // keeps their sizes comparable.
    for (int y = 0; y < photo.height(); ++y)
        for (int x = 0; x < photo.width(); ++x)
            photo.setPixel(x, y, qRgb(x / 10, y / 7, random.bounded(64)));
    for (const CDrawDoc *page : m_pages) {
        auto image = std::make_unique<CDrawImage>(Rect(0, 0, 4200, 2800), const_cast<CDrawDoc *>(page));
        ASSERT_TRUE(image->ImportDib(photo));
        image->SetPosition(Rect(0, 0, 4200, 2800));
        const_cast<CDrawDoc *>(page)->Add(std::move(image));
    }
    const QString path = Path(u"board.pdf"_s);
    const auto sizeOf = [&](const QList<const CDrawDoc *> &pages, const ExportOptions &options) {
        EXPECT_TRUE(ExportPdf(pages, path, options));
        QPdfDocument pdf;
        pdf.load(path);
        EXPECT_EQ(pdf.pageCount(), pages.size());
        // The last page is looked at because there the picture is a repeated one. Pixel (210, 140)
        // is the place (2100, 1400), thus column 1200 and row 800 of the photo: red 120, green
        // 114.
        const QColor middle = pdf.render(int(pages.size()) - 1, {420, 297}).pixelColor(210, 140);
        EXPECT_NEAR(middle.red(), 120, 8);
        EXPECT_NEAR(middle.green(), 114, 8);
        return QFileInfo(path).size();
    };
    const qint64 one = sizeOf({m_pages.first()}, {.dpi = 72});
    EXPECT_LT(sizeOf(m_pages, {.dpi = 72}), one * 1.2) << "the same picture on three pages";
    // Twice the resolution means four times the pixels; three times the bytes leaves room for what
    // does not grow with them.
    EXPECT_LT(one * 3, sizeOf({m_pages.first()}, {.dpi = 144}));
    EXPECT_LT(sizeOf({m_pages.first()}, {.dpi = 72, .quality = 40}) * 2, one);
}

TEST_F(PageExport, TextTakesLittleRoomInAPdfAndIsFoundThere)
{
    const QString text = u"一階の居間、高さ二千四百。日当たりのよい南の玄関に、白い金具と木の戸を入れます。"_s;
    while (m_pages.size() < 50)
        m_pages += m_board.AddPage(m_board.GetNewPageName());
    for (const CDrawDoc *each : m_pages) {
        auto *page = const_cast<CDrawDoc *>(each);
        AddTo<CDrawEdit>(*page, {100, 100, 3800, 400});
        static_cast<CDrawEdit &>(*page->GetObjects().last()).SetText(text);
    }
    const QString path = Path(u"text.pdf"_s);
    ASSERT_TRUE(ExportPdf(m_pages, path, {}));
    // That is less than 2,000 bytes for a page, fonts included.
    EXPECT_LT(QFileInfo(path).size(), 100'000);
    QPdfDocument pdf;
    pdf.load(path);
    // Page 49 is the fiftieth. Line breaks come from wrapping in the frame and are not part of the
    // text.
    EXPECT_EQ(pdf.getAllText(49).text().remove(u'\r').remove(u'\n').toStdString(), text.toStdString());
}

TEST_F(PageExport, TellsAFailureOfAnyPage)
{
    EXPECT_FALSE(ExportPagesAsImages(m_pages, Path(u"no such folder/家.png"_s), {.dpi = 50}));
}
