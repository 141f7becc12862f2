/*
 * Builds layered files in memory, writes and reads them, and compares what comes back with what
 * went in. Most tests start from rich(), change a field or some bytes, and then look at single
 * pixels, positions or the damage flag. One test fixes the bytes of the format itself, and the
 * last one feeds in thousands of altered files. No test touches the disk, as the readers take a
 * QByteArray as well as a path.
 */
#include "imaging/KvcFile.h"
#include "imaging/kvc/Turn.h"

#include <QPainter>
#include <QtEndian>

#include <gtest/gtest.h>
#include <random>
#include <zlib.h>

using namespace Qt::StringLiterals;

namespace {

QImage filled(QSize size, const QColor &color, QImage::Format format = QImage::Format_ARGB32)
{
    QImage image(size, format);
    image.fill(color);
    return image;
}

// Two pages: one with three layers, a mask and all that a page can hold; one plain.
kvc::Document rich()
{
    KvcWriter writer;
    picture::PageInfo info{
        .size = {400, 300}, .perMetre = 5906, .name = u"平面図"_s, .anchor = {12, 34}, .trim = {10, 20, 300, 200}};
    const int page = *writer.addPage(info);
    // The same variable serves for all three layers. The third one changes only its visibility, so
    // it shares name, place and opacity with the second.
    kvc::Layer layer;
    layer.name = u"背景"_s;
    layer.background = true;
    EXPECT_TRUE(writer.addLayer(page, layer, filled({400, 300}, Qt::white, QImage::Format_RGB32)));
    layer = {};
    layer.name = u"家具"_s;
    layer.at = {50, 60};
    layer.opacity = 128;
    layer.parameters = {{u"形"_s, {{u"半径"_s, 3, "12"}}}};
    EXPECT_TRUE(writer.addLayer(page, layer, filled({100, 80}, Qt::red)));
    layer.visible = false;
    EXPECT_TRUE(writer.addLayer(page, layer, filled({10, 10}, Qt::green)));
    EXPECT_TRUE(
        writer.addLayout(page, kvc::LayoutKind::EquipmentFrames, u"1階"_s, u"名前,X座標,Y座標,a,b\n机,10,20,1,2\n"_s));
    EXPECT_TRUE(writer.addPage({.name = u"二"_s}, filled({30, 20}, Qt::blue, QImage::Format_RGB32)));
    // The writer has no calls for the fields set below, so they are put into the document that was
    // read back from its bytes.
    kvc::Document document = *kvc::read(*writer.bytes());
    document.unknown = {{"XTRA", "later"}};
    document.pages[0].unknown = {{"more", "things"}};
    document.pages[0].guides = {{true, Qt::magenta, 40.5}};
    document.pages[0].channels = {{true, false}, {false, true}};
    kvc::Mask mask;
    mask.number = 2;
    mask.size = {400, 300};
    mask.name = u"選択"_s;
    mask.picture = *kvc::Plane::fromImage(filled({400, 300}, Qt::white, QImage::Format_Grayscale8), kvc::Plane::Png, -1,
                                          64);
    // An empty tile is allowed and stands for a transparent area, so the sample file holds one.
    mask.picture.tiles[0] = {};
    document.pages[0].masks = {mask};
    return document;
}

} // namespace

// The layout of the file is fixed: other programs read it.
TEST(KvcFile, LayoutOfTheFile)
{
    kvc::Document document;
    kvc::Page page;
    page.size = {2, 1};
    page.perMetre = 5905.511811;
    page.activeLayer = 1;
    page.name = u"表紙_1"_s;
    kvc::Layer layer;
    layer.size = page.size;
    layer.name = u"背景"_s;
    // These bytes are no real PNG. Writing the file does not decode them, and fixed bytes keep the
    // expected result independent of the PNG library.
    layer.picture.colors = kvc::Plane::fromFile(QByteArray(0x46, 'p'), kvc::Plane::Png, page.size);
    page.layers = {layer};
    document.pages = {page};
    // 0xce is 206: 32 bytes before the index and 174 of index. The comparison thus ends just
    // before the 0x46 bytes of picture data.
    EXPECT_EQ(kvc::toBytes(document)->first(0xce).toHex().toStdString(),
              "4b56431a0d0a000320000000ae000000b6cae543010000001401000000000000"
              "50414745a600000068656164340000000200000001000000bcb20b068311b740"
              "0500000000000000000000000000000000000000000000000000000001000000"
              "ffffffff6e616d6508000000e8a1a8e7b4995f314c4159525200000068656164"
              "18000000000100ff00000000000000000000000002000000010000006e616d65"
              "06000000e8838ce699af706963741c0000000100000002000000010000000100"
              "0000ce0000000000000046000000");
}

TEST(KvcFile, EverythingSurvivesBeingWritten)
{
    const kvc::Document document = rich();
    const QByteArray bytes = *kvc::toBytes(document);
    const Result<kvc::Document> back = kvc::read(bytes);
    ASSERT_TRUE(back);
    // Writing the document again must give the same bytes, which covers all stored fields, even
    // those not compared one by one below.
    EXPECT_EQ(*kvc::toBytes(*back), bytes);
    EXPECT_EQ(back->unknown, document.unknown);
    const kvc::Page &page = back->pages[0];
    EXPECT_EQ(page.guides, document.pages[0].guides);
    EXPECT_EQ(page.channels, document.pages[0].channels);
    EXPECT_EQ(page.layers[1].parameters, document.pages[0].layers[1].parameters);

    const KvcFile file = *KvcFile::open(bytes);
    EXPECT_EQ(file.page(0).layers, (QStringList{u"（全体）"_s, u"背景"_s, u"家具"_s, u"家具"_s}));
    EXPECT_EQ(file.page(1).layers, (QStringList{u"（全体）"_s}));
    EXPECT_EQ(file.page(0).trim, QRect(10, 20, 300, 200));
    // The layer's opacity is 128 of 255, so green and blue keep 255 - 128 = 127 of the white
    // below.
    EXPECT_EQ(file.merged(0).pixelColor(60, 70), QColor(255, 127, 127)); // red at half opacity on white
    EXPECT_EQ(file.merged(0).pixelColor(5, 5), QColor(Qt::white));
    // The layer itself is 100 by 80, but it is returned on the full area of its page.
    EXPECT_EQ(file.layer(0, 2).size(), QSize(400, 300));
    // A thumbnail is made smaller in proportion, here by 0.8, but a small page such as the second
    // is not enlarged.
    EXPECT_EQ(file.thumbnail(0).size(), QSize(320, 240));
    EXPECT_EQ(file.thumbnail(1).size(), QSize(30, 20));
    EXPECT_EQ(file.layouts(0, kvc::LayoutKind::EquipmentFrames), QStringList{u"1階"_s});
    EXPECT_TRUE(file.layoutCsv(0, kvc::LayoutKind::EquipmentFrames, 0).startsWith(u"名前,"_s));
    // This comes last because the calls above are what would raise the flag.
    EXPECT_FALSE(file.isDamaged());
}

// Boards can show one layer of a picture: furniture that a mask cuts out, for instance.
TEST(KvcFile, LayersLieWithinReachOfTheirPage)
{
    kvc::Document document = rich();
    // Places at the ends of the int range would overflow as soon as a width or offset is added or
    // subtracted, so a layer must come back from the file nearer to its page.
    document.pages[0].layers[1].at = {INT_MIN, 536'870'912};
    const kvc::Document back = *kvc::read(*kvc::toBytes(document));
    // For the page of 400 by 300 this runs from -6000 to 6400 across and to 6300 down. The layer
    // needs only to touch it.
    const QRect near = QRect({}, back.pages[0].size).adjusted(-6000, -6000, 6000, 6000);
    EXPECT_TRUE(near.intersects({back.pages[0].layers[1].at, back.pages[0].layers[1].size}));
    EXPECT_FALSE(kvc::composed(back.pages[0], nullptr).isNull());
}

TEST(KvcFile, ALayerByItselfLacksWhatItsMaskHides)
{
    kvc::Document document = rich();
    kvc::Page &page = document.pages[0];
    QImage left = filled({400, 300}, Qt::black, QImage::Format_Grayscale8);
    // The mask is white for x below 100 and black beyond. The pixels at x = 90 and x = 110 lie on
    // either side of that edge and inside both layers, the second of which covers x from 50 to
    // 149.
    QPainter(&left).fillRect(0, 0, 100, 300, Qt::white);
    page.masks[0].kind = kvc::MaskKind::Layer;
    page.masks[0].picture = *kvc::Plane::fromImage(left, kvc::Plane::Png);
    page.layers[0].mask = page.layers[1].mask = page.masks[0].number;
    for (const bool used : {true, false}) {
        // A mask that is not in use hides nothing, although the layers still refer to it.
        page.masks[0].inUse = used;
        const KvcFile file = *KvcFile::open(*kvc::toBytes(document));
        for (const int layer : {1, 2}) {
            EXPECT_EQ(file.layer(0, layer).pixelColor(90, 100).alpha(), 255) << layer;
            EXPECT_EQ(file.layer(0, layer).pixelColor(110, 100).alpha(), used ? 0 : 255) << layer;
        }
    }
}

TEST(KvcFile, TilesAreReadOneByOne)
{
    QImage image(200, 150, QImage::Format_ARGB32);
    for (int y = 0; y < 150; ++y)
        for (int x = 0; x < 200; ++x)
            image.setPixel(x, y, qRgba(x, y, x ^ y, 255));
    kvc::Plane plane = *kvc::Plane::fromImage(image, kvc::Plane::Png, -1, 64);
    // 200 by 150 in tiles of 64 makes 4 columns and 3 rows, with narrower tiles at the right and
    // lower edges.
    ASSERT_EQ(plane.tiles.size(), 12);
    EXPECT_EQ(plane.image(), image);
    // This part reaches from x = 60 to 129 and y = 60 to 89, so it is put together from six tiles
    // in three columns and two rows.
    EXPECT_EQ(plane.part({60, 60, 70, 30}), image.copy(60, 60, 70, 30));

    plane.tiles[1] = {}; // transparent
    // Tiles are counted row by row, so number 6 is column 2 of row 1. It starts at (128, 64) and
    // holds the pixel (130, 70) checked below.
    plane.tiles[6] = QByteArray("no picture");
    bool damaged = false;
    // A tile that cannot be decoded is left transparent and reported, and the other tiles are
    // still read.
    const QImage holes = plane.image(&damaged);
    EXPECT_TRUE(damaged);
    EXPECT_EQ(qAlpha(holes.pixel(70, 10)), 0);
    EXPECT_EQ(qAlpha(holes.pixel(130, 70)), 0);
    EXPECT_EQ(holes.pixel(10, 10), image.pixel(10, 10));
    damaged = false;
    plane.part({0, 0, 64, 64}, &damaged); // does not meet the broken one
    EXPECT_FALSE(damaged);
}

TEST(KvcFile, JpegKeepsTransparencyBesideIt)
{
    QImage image = filled({200, 100}, QColor(200, 100, 50));
    QPainter painter(&image);
    // Clear sets the pixels to transparent whatever the brush, so the black below has no effect.
    painter.setCompositionMode(QPainter::CompositionMode_Clear);
    painter.fillRect(0, 0, 50, 100, Qt::black);
    painter.end();
    const QByteArray bytes = *picture::encode(image, PictureKind::Kvc);
    // JPEG has no alpha channel, so the transparency checked below must have been stored apart
    // from the colours.
    EXPECT_EQ(KvcFile::open(bytes)->document().pages[0].layers[0].picture.colors.codec, kvc::Plane::Jpeg);
    const QImage back = *picture::decode(bytes);
    // Both pixels lie well away from the edge at x = 50, where JPEG could blur the picture.
    EXPECT_EQ(qAlpha(back.pixel(20, 50)), 0);
    EXPECT_EQ(qAlpha(back.pixel(100, 50)), 255);
    EXPECT_TRUE(picture::probe(bytes)->pages[0].alpha);
}

TEST(KvcFile, NotesFollowATurn)
{
    kvc::Document document = rich();
    const QImage before = document.pages[0].image();
    ASSERT_TRUE(kvc::turn(document, 1));
    const kvc::Page &page = document.pages[0];
    EXPECT_EQ(page.size, QSize(300, 400));
    // A quarter turn clockwise takes the point (x, y) of a page 300 high to (300 - y, x), here
    // (12, 34) to (266, 12).
    EXPECT_EQ(page.anchor, QPoint(300 - 34, 12));
    // A rectangle's new left edge comes from its old lower edge: 20 + 200 = 220 gives 80. Width
    // and height change places.
    EXPECT_EQ(page.trim, QRect(300 - 220, 10, 200, 300));
    EXPECT_EQ(page.layers[1].at, QPoint(300 - 140, 50));
    EXPECT_EQ(page.layouts[0].csv.bytes(), u"名前,X座標,Y座標,a,b\n机,280,10,1,2\n"_s.toUtf8());
    // Pixels are counted and not measured, hence the extra 1: row 70 becomes column 229.
    EXPECT_EQ(page.image().pixel(300 - 1 - 70, 60), before.pixel(60, 70));
    EXPECT_FALSE(page.guides[0].vertical);
    // Three more quarters complete the full circle, so everything must be back where it was.
    ASSERT_TRUE(kvc::turn(document, 3));
    EXPECT_EQ(document.pages[0].image(), before);
    EXPECT_EQ(document.pages[0].anchor, QPoint(12, 34));
}

TEST(KvcFile, OlderAndBrokenFilesAreRefused)
{
    const QByteArray old("KV\x01\x02 from an older program");
    // The start of the file is enough to tell its kind, so the refusal comes from decoding.
    EXPECT_EQ(picture::kindByContent(old), PictureKind::Kvc);
    EXPECT_EQ(picture::decode(old).error().code, int(ErrorCode::CannotDecode));

    // Random changes to the index with its checksum made right again reach every reader behind it.
    const QByteArray bytes = *kvc::toBytes(rich());
    const quint32 length = qFromLittleEndian<quint32>(bytes.constData() + 12);
    // The fixed seed makes every run try the same changes, so a failure can be repeated.
    std::mt19937 random(3);
    for (int round = 0; round < 2000; ++round) {
        QByteArray broken = bytes;
        // Each round changes one to three bytes of the index. Odd rounds write 0xff, which makes
        // for very large or negative numbers, and even rounds write random values.
        for (int i = 0; i < 1 + round % 3; ++i)
            broken[32 + qsizetype(random() % length)] = char(round % 2 ? 0xff : random());
        qToLittleEndian(quint32(crc32(0, reinterpret_cast<const Bytef *>(broken.constData() + 32), length)),
                        broken.data() + 16);
        // Either outcome is right here, an error or a file: the test is that no reader crashes or
        // hangs.
        if (const Result<KvcFile> file = KvcFile::open(broken)) {
            for (int page = 0; page < file->pageCount() && round % 20 == 0; ++page)
                if (qint64(file->page(page).size.width()) * file->page(page).size.height() < 10'000'000)
                    file->merged(page);
        }
    }
}
