/*
 * Checks how a catalogue is split into pages and laid out, and what reaches the printer. The plain
 * tests build albums in memory and read the grid or paint into images. The CataloguePdf test goes
 * the whole way, from files in a cabinet through CollectItems and PrintPages to a PDF whose text
 * is read back. The last test drives the print dialog with trial printers and looks at the paper
 * of the job.
 */
#include "album/app/AlbumFixture.h"
#include "album/cabinet/AlbumOptions.h"
#include "album/print/PrintDialogs.h"
#include "albumdb/CabinetFixture.h"
#include "platform/WriteFile.h"
#include "tests/TrialPrinters.h"

#include <QApplication>
#include <QPdfDocument>
#include <QPrinter>
#include <QTimer>
#include <QToolButton>

using namespace Qt::StringLiterals;
using namespace album;

namespace {

std::vector<CatalogueAlbum> albumOf(int items)
{
    return {{u"照明"_s, std::vector<CatalogueItem>(size_t(items))}};
}

QString textOf(const QPdfDocument &pdf, int page)
{
    return const_cast<QPdfDocument &>(pdf).getAllText(page).text();
}

} // namespace

TEST(Catalogue, EachAlbumBeginsAPageAndOneItemCanFillIt)
{
    // Twelve cells a page: the 13 items take two pages, and the album of one item begins a third
    // instead of filling the room left on the second.
    std::vector<CatalogueAlbum> albums = albumOf(13);
    albums.push_back(albumOf(1).front());
    PrinterItemSetting setting;
    setting.rows = 4;
    setting.columns = 3;
    Catalogue catalogue(albums, setting, {});
    EXPECT_EQ(catalogue.GetPageCount(), 3);

    // Three items repeated over 4 by 3 cells ask for a picture twelve times. The image is far
    // smaller than the 2100 by 2970 units of the page, as only the calls count.
    Catalogue one(albumOf(3), setting, {});
    one.SetRepeat(true);
    EXPECT_EQ(one.GetPageCount(), 1);
    QImage page(210, 297, QImage::Format_RGB32);
    QPainter painter(&page);
    int drawn = 0;
    one.DrawPage(painter, 0, [&](const CatalogueItem &, QSizeF) {
        ++drawn;
        return QImage();
    });
    EXPECT_EQ(drawn, 12);
}

TEST(Catalogue, CellsOfAGivenSizeStayInsideTheMargins)
{
    PrinterItemSetting setting;
    setting.bySize = true;
    setting.width = 50;
    setting.height = 40;
    setting.positionAlbum = setting.marginTop = 0; // the printer does not reach that far
    const Catalogue catalogue(albumOf(40), setting, {{2100, 2970}, {42, 42, 42, 42}});
    const Catalogue::Grid grid = catalogue.GetGrid();
    // Between side margins of 18 mm lie 1740 units: three cells of 500 fit, four would need 2000.
    EXPECT_EQ(grid.columns, 3);
    EXPECT_GE(grid.first.top(), 80);
    EXPECT_LE(grid.first.right() + (grid.columns - 1) * grid.across, 2100 - 180 + 0.1);
    EXPECT_LE(grid.first.bottom() + (grid.rows - 1) * grid.down, 2970 - 180 + 0.1);
}

// A small picture would be blurred by the room that its cell has.
TEST(Catalogue, PicturesAreNeverLargerThanTheyAre)
{
    struct Case
    {
        QSizeF largest, shown; // 0.1 mm
    };
    // One pixel is one unit here, and the cell is 1600 wide. A picture sharp up to 200 by 100
    // stays that size; one good for 9000 by 4500 is limited by the cell to 1600 by 800.
    for (const Case &c : {Case{{200, 100}, {200, 100}}, Case{{9000, 4500}, {1600, 800}}}) {
        std::vector<CatalogueAlbum> albums = albumOf(1);
        albums.front().items.front().largest = c.largest;
        PrinterItemSetting setting;
        // Text would be black too and widen the rectangle measured below.
        setting.header.select = setting.footer.select = setting.filename.select = false;
        setting.bySize = true;
        setting.width = setting.height = 160;
        QImage page(2100, 2970, QImage::Format_RGB32);
        page.fill(Qt::white);
        QPainter painter(&page);
        Catalogue(albums, setting, {}).DrawPage(painter, 0, [](const CatalogueItem &, QSizeF) {
            QImage image(40, 20, QImage::Format_RGB32);
            image.fill(Qt::black);
            return image;
        });
        painter.end();
        const QRect dark =
            QRegion(QBitmap::fromImage(page.createMaskFromColor(qRgb(0, 0, 0), Qt::MaskOutColor))).boundingRect();
        EXPECT_NEAR(dark.width(), c.shown.width(), 3);
        EXPECT_NEAR(dark.height(), c.shown.height(), 3);
    }
}

TEST(Catalogue, PicturesOfAGivenSizeFitThePaper)
{
    PrinterItemSetting setting;
    setting.bySize = true;
    setting.width = setting.height = 280;
    const Catalogue catalogue(albumOf(1), setting, {});
    // The 280 mm asked for exceed the 174 mm between the side margins and the 261 mm between top
    // and bottom, so the cell has to shrink.
    EXPECT_LE(catalogue.GetGrid().first.right(), 2100 - 180);
    EXPECT_LE(catalogue.GetGrid().first.bottom(), 2970 - 180);
}

using CataloguePdf = CabinetTest;

// Thirteen items at 3 by 4, one of them damaged: two pages with captions, album name and page numbers.
TEST_F(CataloguePdf, ADamagedFileLeavesACrossNotAnEmptyCatalogue)
{
    const FolderId lamps = album(u"R\\照明"_s);
    for (int i = 1; i <= 13; ++i) {
        const QString file = folder.filePath(u"lamp%1.png"_s.arg(i));
        QImage image(80, 60, QImage::Format_RGB32);
        image.fill(QColor::fromHsv(i * 20, 200, 200));
        ASSERT_TRUE(image.save(file));
        add(lamps, file);
    }
    // Cut only after it was added, so the cabinet knows the item. Forty bytes hold the PNG
    // signature and header but no whole picture, and reading gives a null image.
    ASSERT_TRUE(QFile::resize(folder.filePath(u"lamp5.png"_s), 40));
    const QString text = folder.filePath(u"説明.txt"_s);
    ASSERT_TRUE(WriteFile(text, QByteArray("lamp")));
    add(lamps, text); // nothing is stored for it
    const auto albums = CollectItems(db, *DB2_getvFolderID(db, u"R"_s).value_or({}), {}, u"品名"_s);
    ASSERT_TRUE(albums);
    PrinterItemSetting setting;
    const Catalogue catalogue(*albums, setting, {});

    QPrinter printer(QPrinter::HighResolution);
    const QString path = folder.filePath(u"catalogue.pdf"_s);
    printer.setOutputFileName(path);
    printer.setPageSize(QPageSize(QPageSize::A4));
    printer.setFullPage(true);
    const Result<QStringList> unreadable = PrintPages(catalogue, printer, db, {0, 1});
    ASSERT_TRUE(unreadable);
    EXPECT_EQ(*unreadable, QStringList(folder.filePath(u"lamp5.png"_s)));
    QPdfDocument pdf;
    ASSERT_EQ(pdf.load(path), QPdfDocument::Error::None);
    ASSERT_EQ(pdf.pageCount(), 2);
    EXPECT_TRUE(textOf(pdf, 0).contains(u"照明"_s));
    EXPECT_TRUE(textOf(pdf, 0).contains(u"lamp12.png"_s));
    EXPECT_TRUE(textOf(pdf, 1).contains(u"lamp13.png"_s));
    EXPECT_TRUE(textOf(pdf, 1).contains(u"2/2ページ"_s)) << textOf(pdf, 1).toStdString();
}

TEST_F(AlbumTest, ACatalogueComesOnTheA4PaperThatItsPreviewShowed)
{
    TrialPrinters printers("Big"); // would rather take A3
    CKdPrintDlg dialog(app.NewCabinet()->GetCabinet(), u"照明"_s, albumOf(1), {}, false);
    // The click below runs modal dialogs that block this test. The timer still fires in their
    // event loops and accepts whichever is open.
    QTimer user;
    QObject::connect(&user, &QTimer::timeout, [] {
        if (auto *any = qobject_cast<QDialog *>(QApplication::activeModalWidget()))
            any->accept();
    });
    user.start(5);
    for (QToolButton *button : dialog.findChildren<QToolButton *>())
        if (button->text() == u"印刷"_s)
            button->click();
    const QList<TrialPrinters::Job> jobs = printers.TakeJobs();
    ASSERT_EQ(jobs.size(), 1);
    EXPECT_EQ(jobs[0].media, "A4");
}
