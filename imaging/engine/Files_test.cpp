/*
 * Sends documents through files and back with a whole engine and compares what returns with what
 * was saved. The fixture builds a three-page document in memory; tests save it through the image
 * manager, open the file under a second id and compare the two page by page. Opening a file reads
 * the body of its first page and leaves the others until they are needed, so the order of opening,
 * LoadPageBody and changes to the file matters in many tests. Further tests hand the reader cut,
 * flipped and wildly numbered bytes, stop work halfway, or save on a second thread. What they ask
 * for is an error or a usable document, with the list of open images and the folder as they were.
 */
#include "imaging/FileNotes.h"
#include "imaging/codecs/JpegHeader.h"
#include "imaging/engine/Engine.h"
#include "imaging/engine/EngineFixture.h"
#include "platform/Metafile.h"

#include <QCoreApplication>
#include <QTemporaryDir>
#include <QtEndian>

#include <thread>
#include <zlib.h>

using namespace Qt::StringLiterals;

namespace engine {

// Documents on their way into files and back, with the whole engine.
struct EngineFiles : testing::Test
{
    Engine engine;
    // Bound to a member of engine, so it has to be declared after it: members are initialised in
    // the order of their declaration.
    CQXImageManager &images = engine.images;
    // Made anew for each test and removed with its contents afterwards, which is why the tests can
    // all use names like a.kvc.
    QTemporaryDir folder;
    QString path(const QString &name) const { return folder.filePath(name); }

    // Shares its name with the namespace picture. Both can be used side by side, even on one line,
    // because a name in front of :: is looked up among namespaces and types and passes over
    // functions.
    static QImage picture(QSize size, int seed = 1) { return EngineFixture::picture(size, seed); }
    // Composes the visible layers over the whole page, from a snapshot instead of a file or a
    // thumbnail. A page without layers is composed as Rgba8.
    QImage shown(PageId id) const
    {
        const PageSnapshot page = engine.images.Snapshot(id);
        return composeImage(visibleStack(*page), page->rect(),
                            page->hasLayers() ? page->pixelType() : PixelType::Rgba8);
    }
    // Appends a page with one image layer. Pages count from 1, so pageCount + 1 is the place after
    // the last one. The layer made here stays number 1 for GetLayer, even after another has been
    // put above it with CreateLayer(page, 0, ...).
    PageId addPage(ImageId image, QSize size, Content content = Content::Color, int depth = 8,
                   Background ground = Background::White)
    {
        // 11811 pixels per metre are 300 per inch: 11811 * 0.0254 = 299.9994.
        PageSpec spec{u"ページ %1"_s.arg(images.GetImageInfo(image).pageCount + 1), size, 11811};
        spec.content = content, spec.depth = depth, spec.background = ground;
        const PageId page = *images.CreatePage(image, spec, images.GetImageInfo(image).pageCount + 1);
        EXPECT_TRUE(images.CreateLayer(page, 1, {LayerKind::Image, u"背景"_s}));
        return page;
    }
    // Three pages with all that a document can hold.
    ImageId document()
    {
        // The pages differ in what they put to the test: the first has layers, masks, a selection
        // and a guide, the second 16-bit grays on a transparent ground, the third palette indexes.
        const ImageId image = *images.CreateImage();
        const PageId photo = addPage(image, {600, 300});
        EXPECT_TRUE(images.OverwriteLayerBitmap(images.GetLayer(photo, 1), {}, picture({600, 300})));
        // Begins 20 pixels left of the page, so a file also has to bring back a placement with a
        // negative coordinate.
        const LayerId upper = *images.CreateLayer(photo, 0, {LayerKind::Image, u"家具"_s, {-20, 40, 300, 100}});
        EXPECT_TRUE(images.OverwriteLayerBitmap(upper, {}, picture({300, 100}, 4)));
        EXPECT_TRUE(images.SetLayerOverlapMethod(upper, Blend::Lighten));
        EXPECT_TRUE(images.SetLayerOpacity(upper, 77));
        const LayerId mask = *images.AddMask(photo, MaskKind::Layer, 2);
        // Covers the left half of the 600 x 300 page. The value 200 is neither 0 nor 255, so a
        // mask that was reduced to on and off would be noticed.
        QImage half(300, 300, QImage::Format_Grayscale8);
        half.fill(200);
        EXPECT_TRUE(images.OverwriteLayerBitmap(mask, {}, half));
        EXPECT_TRUE(images.AddMask(photo, MaskKind::Alpha));
        // The same 300 x 300 mask moved to (30, 30) reaches down to row 329, 30 rows below the
        // page.
        EXPECT_TRUE(images.SetSelection(photo, {30, 30}, half, MaskOp::Replace));
        // Half a pixel in the position shows whether guides are kept as fractions.
        EXPECT_TRUE(images.AddGuide(photo, {Qt::Vertical, 120.5, Qt::blue}));
        const PageId deep = addPage(image, {70, 300}, Content::Gray, 16, Background::Transparent);
        // 200 of the 300 rows are painted; the lowest 100 keep the transparent ground.
        EXPECT_TRUE(images.OverwriteLayerBitmap(images.GetLayer(deep, 1), {}, picture({70, 200})));
        const PageId few = addPage(image, {40, 40}, Content::Indexed);
        EXPECT_TRUE(images.OverwriteLayerBitmap(images.GetLayer(few, 1), {5, 5}, [] {
            // For an indexed page the gray values are palette indexes: 20 x 20 pixels of entry 7,
            // placed at (5, 5) on a page of 40 x 40.
            QImage index(20, 20, QImage::Format_Grayscale8);
            index.fill(7);
            return index;
        }()));
        images.SetImageInfo(image, true);
        return image;
    }
    // Compares two images page by page, by number, since their ids differ. Bodies are loaded for b
    // alone, so a must have its pages in memory already; callers pass the known document first and
    // the newly opened one second. A failed ASSERT ends this helper, not the test that called it.
    void expectEqual(ImageId a, ImageId b)
    {
        ASSERT_EQ(images.GetImageInfo(a).pageCount, images.GetImageInfo(b).pageCount);
        for (int no = 1; no <= images.GetImageInfo(a).pageCount; ++no) {
            // Also called for pages that are loaded already, such as the first, and has to succeed
            // for them too.
            ASSERT_TRUE(images.LoadPageBody(images.GetPage(b, no)));
            const PageSnapshot p = images.Snapshot(images.GetPage(a, no)), q = images.Snapshot(images.GetPage(b, no));
            EXPECT_EQ(shown(p->id), shown(q->id)) << no;
            EXPECT_EQ(p->name, q->name);
            EXPECT_NEAR(p->pxPerMeter, q->pxPerMeter, 0.01);
            EXPECT_EQ(p->guides, q->guides);
            EXPECT_EQ(p->selected, q->selected);
            EXPECT_EQ(p->params, q->params);
            // The counts must agree before the loops below, which use an index of p for q as well.
            ASSERT_EQ(p->layers.size(), q->layers.size());
            ASSERT_EQ(p->masks.size(), q->masks.size());
            for (int i = 0; i < p->layers.size(); ++i) {
                const Layer &x = *p->layers.at(i), &y = *q->layers.at(i);
                EXPECT_TRUE(x.pixels == y.pixels) << no << " layer " << i;
                EXPECT_EQ(x.placement(), y.placement());
                EXPECT_EQ(std::tuple(x.name, x.blend, x.opacity, x.background, x.kind),
                          std::tuple(y.name, y.blend, y.opacity, y.background, y.kind));
                // Layers without text count as an empty TextLayer, so neither pointer is followed
                // when it is null, and text that got lost on one side is still a difference.
                EXPECT_EQ(x.text ? *x.text : TextLayer{}, y.text ? *y.text : TextLayer{});
            }
            for (int i = 0; i < p->masks.size(); ++i) {
                EXPECT_TRUE(p->masks.at(i)->pixels == q->masks.at(i)->pixels) << no << " mask " << i;
                EXPECT_EQ(images.GetMaskInfo(p->masks.at(i)->id).layer, images.GetMaskInfo(q->masks.at(i)->id).layer);
            }
        }
    }
};

TEST_F(EngineFiles, LayeredDocumentsComeBackWhole)
{
    const ImageId image = document();
    // The 1 x 1 placement is a mere start. SetTextLayer lays the words out and replaces it, which
    // the width above 100 confirms below.
    const LayerId text = *images.CreateLayer(images.GetPage(image, 1), 0, {LayerKind::Text, u"文字"_s, {0, 0, 1, 1}});
    TextLayer words;
    words.blocks = {{u"間取り"_s, u"ＭＳ ゴシック"_s, 18, false, Qt::red}};
    // No scaling or turning, just a shift by 50 to the right and 60 down.
    words.matrix = {1, 0, 0, 1, 50, 60};
    ASSERT_TRUE(images.SetTextLayer(text, words));
    EXPECT_GT(images.GetLayerInfo(text).placement.width(), 100);
    const auto saved = images.SaveImage(image, path(u"a.kvc"_s));
    ASSERT_TRUE(saved) << saved.error().code;
    // Same says that the file holds what the image holds. Formats that drop layers answer Copy for
    // this document.
    EXPECT_EQ(*saved, SaveKind::Same);

    const auto again = images.LoadImageA(path(u"a.kvc"_s));
    ASSERT_TRUE(again) << again.error().code;
    // Has to be asked before expectEqual, which loads the body of every page.
    EXPECT_TRUE(images.IsNullPage(images.GetPage(*again, 2))) << "bodies load when they are needed";
    expectEqual(image, *again);
    // Comes after the bodies were loaded on purpose: reading pages later must not mark the image
    // as edited.
    EXPECT_FALSE(images.GetImageInfo(*again).edited);

    // Saved again over itself: unchanged tiles go from file to file, but not those that lost a part.
    ASSERT_TRUE(images.SetLayerName(images.GetLayer(images.GetPage(*again, 1), 1), u"床"_s));
    // Takes 10 columns and 10 rows off a page of 600 x 300, so tiles at the right and lower edges
    // lose a part while those further in stay as they were.
    ASSERT_TRUE(images.CropPage(images.GetPage(*again, 1), {0, 0, 590, 290}));
    // The target is also the file from which this image was opened, so what is still needed from
    // it must be read before it is replaced.
    ASSERT_TRUE(images.SaveImage(*again, path(u"a.kvc"_s)));
    // The comparison is with the changed image, not with the first document: name and crop must be
    // in the file as well as the untouched tiles.
    const auto third = images.LoadImageA(path(u"a.kvc"_s));
    ASSERT_TRUE(third);
    expectEqual(*again, *third);
}

// Copying over a file changes it in place, under an image that has it open.
TEST_F(EngineFiles, AnImageIsSavedWholeAfterItsFileWasWrittenOver)
{
    ASSERT_TRUE(images.SaveImage(document(), path(u"a.kvc"_s)));
    const auto open = images.LoadImageA(path(u"a.kvc"_s));
    ASSERT_TRUE(open);
    // The pages must be in memory before the file is overwritten, as nothing can be read from it
    // afterwards.
    for (int no = 1; no <= images.GetImageInfo(*open).pageCount; ++no)
        ASSERT_TRUE(images.LoadPageBody(images.GetPage(*open, no)));
    QFile file(path(u"a.kvc"_s));
    // ReadWrite does not truncate, so the same file keeps its length and merely its bytes change.
    // A check of size or existence would notice nothing. Copying tiles from a.kvc into b.kvc
    // unseen would carry the x bytes along.
    ASSERT_TRUE(file.open(QIODevice::ReadWrite));
    ASSERT_GT(file.write(QByteArray(file.size(), 'x')), 0);
    file.close();
    ASSERT_TRUE(images.SaveImage(*open, path(u"b.kvc"_s)));
    const auto again = images.LoadImageA(path(u"b.kvc"_s));
    ASSERT_TRUE(again);
    expectEqual(*open, *again);
}

// The mode itself is part of the file: after opening, the page is still in quick mask mode and its
// target is the mask. If just the mask came back, the next stroke would land on a layer.
TEST_F(EngineFiles, AQuickMaskGoesOnBeingEdited)
{
    const ImageId image = document();
    ASSERT_TRUE(images.BeginQuickMaskMode(images.GetPage(image, 1)));
    ASSERT_TRUE(images.SaveImage(image, path(u"a.kvc"_s)));
    const PageId page = images.GetPage(*images.LoadImageA(path(u"a.kvc"_s)), 1);
    EXPECT_TRUE(images.IsQuickMaskModeEnable(page));
    EXPECT_EQ(images.GetPageTargetLayer(page).kind, TargetKind::Mask) << "strokes would go to the picture";
}

TEST_F(EngineFiles, DeepGraysComeBackExactly)
{
    const ImageId image = *images.CreateImage();
    const PageId page = addPage(image, {256, 64}, Content::Gray, 16);
    QImage grays(256, 64, QImage::Format_RGBA64);
    for (int y = 0; y < 64; ++y)
        for (int x = 0; x < 256; ++x) {
            // Runs from 3 at the first pixel to (63 * 256 + 255) * 4 + 3 = 65535 at the last,
            // 16384 different grays in steps of 4. A detour through 8 bits would leave 256 of
            // them.
            const auto value = quint16((y * 256 + x) * 4 + 3);
            reinterpret_cast<QRgba64 *>(grays.scanLine(y))[x] = qRgba64(value, value, value, 65535);
        }
    ASSERT_TRUE(images.OverwriteLayerBitmap(images.GetLayer(page, 1), {}, grays));
    for (const QString &name : {u"gray.kvc"_s, u"gray.png"_s, u"gray.tif"_s}) {
        ASSERT_TRUE(images.SaveImage(image, path(name)));
        const ImageId again = *images.LoadImageA(path(name));
        ASSERT_TRUE(images.LoadPageBody(images.GetPage(again, 1)));
        // Compared exactly and as RGBA64, without a tolerance, for each of the three formats.
        EXPECT_EQ(images.GetLayerBitmap(images.GetLayer(images.GetPage(again, 1), 1), grays.rect()), grays)
            << name.toStdString();
    }
}

TEST_F(EngineFiles, PanelsHearTheFirstChangeOfAnOpenedImage)
{
    ASSERT_TRUE(images.SaveImage(document(), path(u"a.kvc"_s)));
    const PageId page = images.GetPage(*images.LoadImageA(path(u"a.kvc"_s)), 1);
    // Delivers what opening the image has queued, before anything is connected, so that the
    // counter sees the later change alone.
    QCoreApplication::processEvents();
    int heard = 0;
    QObject::connect(&images, &CQXImageManager::channelUpdated, &images, [&heard] { ++heard; });
    ASSERT_TRUE(images.SetChannelShowState(page, {true, false, false}));
    // Sends the collected notices at once; without it the count would depend on when the event
    // loop runs next.
    images.flushNotices();
    EXPECT_EQ(heard, 1);
}

// Albums and other programs sort photographs by the day on which they were taken.
TEST_F(EngineFiles, PhotographsKeepWhatTheCameraNoted)
{
    // A little-endian TIFF block built by hand, whose offsets must fit its lengths. The first
    // directory at 8 has three entries of 12 bytes from 10 on and a link to the next directory at
    // 46. The date fills 50 to 69; its length of 20 is given because the closing zero belongs to
    // it. The second directory at 70 holds width 40 at byte 80 and height 20 at byte 92. The third
    // at 100 points to the 6 bytes at 130, ffd8 and FACE. Inserting a byte anywhere shifts what
    // follows and breaks these offsets.
    const QByteArray exif = QByteArray::fromHex("49492a0008000000"
                                                "0300"
                                                "120103000100000006000000" // held upright
                                                "320102001400000032000000" // taken at 50
                                                "698704000100000046000000" // more at 70
                                                "64000000") +              // the small picture at 100
                            QByteArray("2024:05:06 07:08:09\0", 20) +
                            QByteArray::fromHex("0200"
                                                "02a003000100000028000000"
                                                "03a003000100000014000000"
                                                "00000000"
                                                "0200"
                                                "010204000100000082000000"
                                                "020204000100000006000000"
                                                "00000000"
                                                "ffd8") +
                            "FACE";
    const QByteArray jpeg = *picture::encode(picture({40, 20}), PictureKind::Jpeg);
    for (const bool damaged : {false, true}) {
        QFile file(path(u"camera.jpg"_s));
        ASSERT_TRUE(file.open(QFile::WriteOnly));
        // 30 bytes contain the whole orientation entry (10 to 21) but end inside that of the date
        // (22 to 33). The picture must still open, and it stays 40 x 20: a directory that breaks
        // off does not turn it.
        file.write(withExif(jpeg, damaged ? exif.first(30) : exif));
        file.close();
        // Each round opens what the round before has written, from camera.jpg through a.jpg, b.kvc
        // and so on to f.tif. A note lost by one format is therefore missing in all later ones.
        QString from = file.fileName();
        for (const QString &name : {u"a.jpg"_s, u"b.kvc"_s, u"c.png"_s, u"d.tif"_s, u"e.jpg"_s, u"f.tif"_s}) {
            const auto image = images.LoadImageA(from);
            // from changes inside the call, after the old name was used for loading, and names the
            // new file from here on.
            ASSERT_TRUE(image && images.SaveImage(*image, from = path(name)));
            // Merely a stop on the way. Whether it kept the notes shows in c.png, which is made
            // from it.
            if (name == u"b.kvc")
                continue;
            const picture::PageInfo saved = picture::probe(from)->pages.first();
            EXPECT_EQ(saved.size, damaged ? QSize(40, 20) : QSize(20, 40)) << name.toStdString();
            // The pixels have been turned upright, 40 x 20 becoming 20 x 40, so the note must say
            // 1. With the old 6 a viewer would turn them a second time.
            EXPECT_EQ(saved.orientation, 1);
            EXPECT_TRUE(picture::decode(from));
            const QByteArray noted = FileNotes::of(from).exif;
            EXPECT_EQ(noted.contains("2024:05:06"), !damaged) << name.toStdString();
            EXPECT_FALSE(noted.contains("FACE")) << "it shows what may have been painted over";
            if (!damaged && name == u"a.jpg") {
                // The noted width and height are swapped along with the pixels, at the offsets 80
                // and 92 of the block above. They are looked up in the first file, the one made
                // directly from that block.
                EXPECT_EQ(std::pair(int(noted[80]), int(noted[92])), std::pair(20, 40));
            }
            // Changes the file in place, and the next round starts from the result. The size
            // expected there is the same, so this turn must keep width and height.
            ASSERT_TRUE(picture::turnFile(from, 2));
            EXPECT_EQ(FileNotes::of(from).exif.contains("2024:05:06"), !damaged) << name.toStdString();
        }
    }
}

TEST_F(EngineFiles, NotesThatNameOneValueAThousandTimesTakeNoMoreRoomThanTheirFile)
{
    // One entry of 12 bytes: 40,000 (0x9c40) bytes of data, starting at offset 8.
    const QByteArray described = QByteArray::fromHex("0e010700409c000008000000"); // by 40,000 bytes at 8
    // 0xe803 is the count of 1000 in little-endian order. The file has 10 + 12,000 + 50,000 =
    // 62,010 bytes, so each entry points inside it and is valid taken alone. Copying the value for
    // every entry would need 40,000,000 bytes; the limit below is 124,020.
    const QByteArray tiff = QByteArray::fromHex("49492a0008000000e803") + described.repeated(1000) +
                            QByteArray(50000, ' ');
    EXPECT_LT(FileNotes::of(tiff).exif.size(), 2 * tiff.size());
}

TEST_F(EngineFiles, AJpegKeepsItsQualityIfItWasHigher)
{
    // Pairs of the quality before and after saving. 98 is kept, while 40 rises to 90: saving takes
    // the higher of the old quality and 90, so repeated saving does not lower a good picture.
    for (const auto &[before, after] : {std::pair{98, 98}, {90, 90}, {40, 90}}) {
        const QString file = path(u"a.jpg"_s);
        ASSERT_TRUE(picture::save(picture({40, 20}), file, {.quality = before}));
        EXPECT_EQ(FileNotes::of(file).quality, before);
        const auto image = images.LoadImageA(file);
        ASSERT_TRUE(image && images.SaveImage(*image, file));
        EXPECT_EQ(FileNotes::of(file).quality, after);
    }
}

// Selections, guides and names make an image modified if its format can store them. In a png they
// cannot be saved, so they must not lead to a question about saving; in a kvc they do count.
TEST_F(EngineFiles, AidsChangeOnlyWhatFilesHold)
{
    const ImageId made = *images.CreateImage();
    addPage(made, {20, 20});
    for (const auto &[name, holds] : {std::pair{u"a.png"_s, false}, {u"a.kvc"_s, true}}) {
        ASSERT_TRUE(images.SaveImage(made, path(name)));
        const ImageId image = *images.LoadImageA(path(name));
        const PageId page = images.GetPage(image, 1);
        // Wraps each change in a transaction of its own, so that one ExecuteUNDO takes back
        // exactly one step.
        const auto step = [&](auto &&work) {
            Transaction change(engine.undo, image, u"step"_s);
            EXPECT_TRUE(work());
            EXPECT_TRUE(change.commit());
        };
        const std::function<bool()> aids[] = {
            [&] { return bool(images.SelectAll(page)); },
            [&] {
                return bool(images.AddGuide(page, {Qt::Vertical, 10, Qt::red}));
            },
            [&] { return bool(images.SetPageName(page, u"plan"_s)); },
            [&] { return bool(images.SetLayerName(images.GetLayer(page, 1), u"x"_s)); }};
        for (const auto &aid : aids) {
            // Resets the image to unmodified before each aid, so that every aid is judged by
            // itself and not by those before it.
            engine.undo.NotifyModifiedStateUpdate(image, true);
            step(aid);
            EXPECT_EQ(engine.undo.IsModified(image), holds);
        }
        QImage red(20, 20, QImage::Format_RGBA8888);
        red.fill(Qt::red);
        // Pixels are held by both formats, so this step counts as a change in either case.
        step([&] { return images.OverwriteLayerBitmap(images.GetLayer(page, 1), {}, red); });
        EXPECT_TRUE(engine.undo.IsModified(image));
        ASSERT_TRUE(engine.undo.ExecuteUNDO(image));
        // Undoing the pixels leaves the aids in place. The png is unmodified again; the kvc still
        // has the new layer name, which came after the last reset.
        EXPECT_EQ(engine.undo.IsModified(image), holds);
    }
}

// Formats with one layer per page save a composed copy and answer Copy, so that the caller knows
// the open image holds more than the file. The tif keeps all three pages, the others just the
// first.
TEST_F(EngineFiles, OneLayerFormatsTellWhatTheyLose)
{
    const ImageId image = document();
    const struct
    {
        QString name;
        SaveKind kind;
        int pages, bits;
    } cases[] = {{u"a.png"_s, SaveKind::Copy, 1, 24},
                 {u"a.jpg"_s, SaveKind::Copy, 1, 24},
                 {u"a.bmp"_s, SaveKind::Copy, 1, 24},
                 {u"a.tif"_s, SaveKind::Copy, 3, 24}};
    for (const auto &[name, kind, pages, bits] : cases) {
        const auto saved = images.SaveImage(image, path(name));
        ASSERT_TRUE(saved) << name.toStdString() << saved.error().code;
        EXPECT_EQ(*saved, kind);
        EXPECT_EQ(images.GetImageInfoFromFile(path(name))->pageCount, pages) << name.toStdString();
        const auto info = images.GetPageInfoFromFile(path(name), 1);
        EXPECT_EQ(info->size, QSize(600, 300));
        // Formats that count per inch store 300, which is 11811.02 per metre, so the way back may
        // be slightly off.
        EXPECT_NEAR(info->pxPerMeter, 11811, 2) << name.toStdString();
        EXPECT_EQ(info->bits, bits) << name.toStdString();
    }
    const auto png = images.LoadImageA(path(u"a.png"_s));
    // The png is compared pixel by pixel, since it loses nothing of the composed picture.
    EXPECT_EQ(shown(images.GetPage(*png, 1)), shown(images.GetPage(image, 1)));
    EXPECT_EQ(images.GetPageInfo(images.GetPage(image, 1)).layerCount, 2) << "the open image keeps its layers";

    const ImageId plain = *images.CreateImage();
    addPage(plain, {20, 20});
    // A page with a single plain layer loses nothing in a png, so the same format that answered
    // Copy above answers Same here.
    EXPECT_EQ(*images.SaveImage(plain, path(u"plain.png"_s)), SaveKind::Same);
    EXPECT_EQ(images.SaveImage(plain, path(u"plain.gif"_s)).error().code, 402) << "a palette is needed";
    // A folder that cannot be made, so the failure comes from writing and not from the format.
    EXPECT_EQ(images.SaveImage(plain, u"/proc/none/x.png"_s).error().code, 14);
}

// What was cut out is saved while the photograph below it is hidden, or with the rest of the page masked.
TEST_F(EngineFiles, FilesAreAsTransparentAsThePageLooks)
{
    // Two ways to a half-transparent page: a page mask of 127 over opaque white, or a visible
    // layer of white at 128 above a hidden background. The tolerance of 1 below covers both.
    QImage half(20, 20, QImage::Format_Grayscale8);
    half.fill(127);
    for (const bool masked : {false, true}) {
        const ImageId image = *images.CreateImage();
        const PageId page = addPage(image, {20, 20});
        if (masked) {
            ASSERT_TRUE(images.OverwriteLayerBitmap(*images.AddMask(page, MaskKind::Page), {}, half));
        } else {
            const LayerId cut = *images.CreateLayer(page, 0, {});
            QImage soft(20, 20, QImage::Format_RGBA8888);
            soft.fill(QColor(255, 255, 255, 128));
            ASSERT_TRUE(images.OverwriteLayerBitmap(cut, {}, soft));
            ASSERT_TRUE(images.SetLayerVisible(images.GetLayer(page, 1), false));
        }
        const struct
        {
            QString name;
            // The alpha expected at one pixel: 128 where the format can store it, 255 for jpg,
            // which has no transparency.
            int opacity;
        } cases[] = {{u"cut.png"_s, 128}, {u"cut.tif"_s, 128}, {u"cut.kvc"_s, 128}, {u"cut.jpg"_s, 255}};
        for (const auto &[name, opacity] : cases) {
            ASSERT_TRUE(images.SaveImage(image, path(name)));
            const auto saved = picture::decode(path(name));
            ASSERT_TRUE(saved) << name.toStdString();
            const QColor color = saved->pixelColor(5, 5);
            EXPECT_NEAR(color.alpha(), opacity, 1) << name.toStdString() << masked;
            // pixelColor gives the colour without its alpha factored in, so half-transparent white
            // still has green 255. For the jpg it shows the ground: white over white stays white,
            // over black it would be near 128.
            EXPECT_GT(color.green(), 250) << name.toStdString() << masked;
        }
    }
}

TEST_F(EngineFiles, WorkersWriteAndReadBesideTheUser)
{
    const ImageId image = document();
    // Edits below go to image, so the state at the start needs a copy to compare with.
    const ImageId before = *images.CopyImage(image);
    const FormatRegistry &formats = engine.plugins.formats();
    Result<ImageState> read = ErrorCode::Other;
    // The state is captured by value while the thread is being set up, before the first edit. The
    // worker then writes and reads without touching the manager, which stays with this thread.
    std::thread worker([&, state = images.GetImageState(image)] {
        const auto saved = writeImage(formats, state, 1, path(u"backup.kvc"_s));
        EXPECT_TRUE(saved && *saved == SaveKind::Same);
        read = readImage(formats, path(u"backup.kvc"_s));
    });
    const LayerId layer = images.GetLayer(images.GetPage(image, 1), 1);
    // The patches stay on the page: the last one starts at (490, 49) and ends before (580, 139).
    for (int i = 0; i < 50; ++i)
        ASSERT_TRUE(images.OverwriteLayerBitmap(layer, {i * 10, i}, picture({90, 90}, i)));
    // read is filled by the worker, so it may not be looked at before the join.
    worker.join();
    ASSERT_TRUE(read) << read.error().code;
    // AdoptImage gives the state an id in the manager, which expectEqual needs to ask for its
    // pages.
    expectEqual(before, images.AdoptImage(*read));
}

TEST_F(EngineFiles, PagesOfATiffAreReadWhenNeededAndOutliveTheirFile)
{
    const ImageId image = document();
    ASSERT_TRUE(images.SaveImage(image, path(u"a.tif"_s)));
    const auto again = images.LoadImageA(path(u"a.tif"_s));
    ASSERT_TRUE(again);
    EXPECT_FALSE(images.IsNullPage(images.GetPage(*again, 1)));
    const PageId third = images.GetPage(*again, 3);
    EXPECT_TRUE(images.IsNullPage(third));
    // Made while the body is still missing; kept to compare with the thumbnail made from the
    // loaded page.
    const QImage small = images.GetPageThumbNail(third, {40, 40});
    EXPECT_TRUE(images.IsNullPage(third)) << "thumbnails need no body";
    // The file is gone by name before page 3 is read, so the open image has to hold on to its
    // content by itself.
    ASSERT_TRUE(QFile::remove(path(u"a.tif"_s)));
    ASSERT_TRUE(images.LoadPageBody(third));
    EXPECT_EQ(small, images.GetPageThumbNail(third, {40, 40}));
    // The tif may bring the palette page back in another pixel format, and QImages of different
    // formats are never equal, so both are converted first.
    EXPECT_EQ(shown(images.GetPage(*again, 3)).convertToFormat(QImage::Format_RGB888),
              shown(images.GetPage(image, 3)).convertToFormat(QImage::Format_RGB888));
}

// A long fax with a page that cannot be read.
TEST_F(EngineFiles, OnePageIsSavedWhateverTheOthersAre)
{
    ASSERT_TRUE(images.SaveImage(document(), path(u"a.kvc"_s)));
    const auto open = images.LoadImageA(path(u"a.kvc"_s));
    ASSERT_TRUE(open);
    ASSERT_TRUE(QFile::resize(path(u"a.kvc"_s), 100)); // the other pages are read when they are needed
    // Needs page 1 alone, whose body was read on opening, and so succeeds although pages 2 and 3
    // are lost.
    const auto saved = images.SaveImage(*open, path(u"a.png"_s));
    ASSERT_TRUE(saved) << saved.error().code;
    EXPECT_EQ(*saved, SaveKind::Copy);
    // A kvc needs every page, so here the same damage has to be reported instead of being saved as
    // a document with gaps.
    EXPECT_FALSE(images.SaveImage(*open, path(u"b.kvc"_s)));
}

TEST_F(EngineFiles, ThePageInFrontIsReadHoweverItGotThere)
{
    const ImageId image = document();
    ASSERT_TRUE(images.SaveImage(image, path(u"a.tif"_s)));
    const ImageId again = *images.LoadImageA(path(u"a.tif"_s));
    // Number of the active page, or 0 if its body is missing, so one comparison checks both which
    // page is in front and that it was read.
    const auto front = [&] {
        const PageId page = images.GetActivePage(again);
        return images.IsNullPage(page) ? 0 : images.GetPageNo(page);
    };
    // Inserting page 4 and showing it is one step. Undoing it brings page 3 to the front, which
    // nobody had opened; deleting that does the same for page 2.
    ASSERT_TRUE(engine.undo.BeginTransaction(again, u"insert"_s) && images.CreatePage(again, {u"new"_s, {9, 9}}, 4) &&
                images.SetActivePage(again, 4) && engine.undo.CommitTransaction(again));
    ASSERT_TRUE(engine.undo.ExecuteUNDO(again));
    EXPECT_EQ(front(), 3) << "undone";
    ASSERT_TRUE(images.DeletePage(again, 3));
    EXPECT_EQ(front(), 2) << "deleted";

    // Opened anew, because page 2 of the first image has been read by now.
    const ImageId other = *images.LoadImageA(path(u"a.tif"_s));
    ASSERT_TRUE(images.SetActivePage(other, 2));
    EXPECT_FALSE(images.IsNullPage(images.GetActivePage(other))) << "chosen";
}

TEST_F(EngineFiles, CommandsDoTheSameToPagesThatNobodyHasSeenYet)
{
    ASSERT_TRUE(images.SaveImage(document(), path(u"a.tif"_s)));
    const ImageId seen = *images.LoadImageA(path(u"a.tif"_s)), fresh = *images.LoadImageA(path(u"a.tif"_s));
    // Page 1 is read on opening, so with these two every page of seen is in memory, while pages 2
    // and 3 of fresh are left for the commands to fetch.
    for (const int page : {2, 3})
        ASSERT_TRUE(images.LoadPageBody(images.GetPage(seen, page)));
    const ParamSet size{{}, {{u"width"_s, ParamType::Int32, 31}, {u"keepRatio"_s, ParamType::Int32, 0}}},
        angle{{}, {{u"angle"_s, ParamType::Double, 20.0}}};
    // The rotation works on the result of the resize, so both commands must have reached the
    // unread pages for the images to agree.
    for (const auto &[plugin, element, params] :
         {std::tuple(u"qxCResizeResolution"_s, 1, size), std::tuple(u"qxCPageRotate"_s, 4, angle)})
        for (const ImageId image : {seen, fresh}) {
            ASSERT_TRUE(images.SetMPPSelectPages(image, {1, 2, 3}, MarkMode::Set));
            ASSERT_TRUE(engine.plugins.Run(PluginKind::Command, plugin, element, image, ParamSource::Given, params));
        }
    // seen has to come first, as bodies are loaded for the second argument.
    expectEqual(seen, fresh);
}

TEST_F(EngineFiles, StoppingLeavesNothingBehind)
{
    const ImageId image = *images.CreateImage();
    const PageId page = addPage(image, {3000, 2000});
    ASSERT_TRUE(images.OverwriteLayerBitmap(images.GetLayer(page, 1), {}, picture({3000, 2000})));
    ASSERT_TRUE(images.SaveImage(image, path(u"a.png"_s)));
    const qint64 size = QFileInfo(path(u"a.png"_s)).size();
    const QImage before = shown(page);
    const auto open = images.GetImages();
    // Asks to stop at the first report of progress. Each call that is given it must answer with
    // 16.
    const Progress stop = [](int) { return false; };

    // Makes the open image differ from its file. A stopped save that had replaced the file, or a
    // stopped rotation or filter that had left traces, would show in the checks below.
    ASSERT_TRUE(images.OverwriteLayerBitmap(images.GetLayer(page, 1), {}, picture({1500, 2000}, 3)));
    const QImage changed = shown(page);
    EXPECT_EQ(images.SaveImage(image, path(u"a.png"_s), {}, stop).error().code, 16);
    EXPECT_EQ(images.LoadImageA(path(u"a.png"_s), {}, stop).error().code, 16);
    EXPECT_EQ(images.RotatePage(page, 10, Qt::white, stop).error().code, 16);
    EXPECT_EQ(
        engine.plugins.Run(PluginKind::Filter, u"qxEIllust"_s, 1, image, ParamSource::Defaults, {}, stop).error().code,
        16);
    EXPECT_EQ(images.GetImages(), open);
    EXPECT_EQ(shown(page), changed);
    EXPECT_EQ(QFileInfo(path(u"a.png"_s)).size(), size);
    // No half-written or temporary file may remain beside a.png.
    EXPECT_EQ(QDir(folder.path()).entryList(QDir::Files), QStringList{u"a.png"_s});
    // Makes sure that the edit was visible at all; otherwise an unchanged page would prove
    // nothing.
    EXPECT_NE(before, changed);
}

TEST_F(EngineFiles, MasksTravelInFilesOfTheirOwn)
{
    const ImageId image = document();
    const PageId page = images.GetPage(image, 1);
    // The name is given without an extension and the file is then found as wall.msd2, so saving
    // appends it.
    ASSERT_TRUE(images.SaveMaskToMaskFile(page, 0, path(u"wall"_s)));
    const QImage before = images.GetLayerBitmap(images.GetMask(page, 0), {0, 0, 600, 300});
    ASSERT_TRUE(images.EnableSelection(page, false));
    // The selection was switched off just before, so loading must both restore its pixels and
    // switch it on again.
    ASSERT_TRUE(images.LoadMaskFromMaskFile(page, 0, path(u"wall.msd2"_s), MaskOp::Replace));
    EXPECT_EQ(images.GetLayerBitmap(images.GetMask(page, 0), {0, 0, 600, 300}), before);
    EXPECT_TRUE(images.IsSelectionEnable(page));
}

TEST_F(EngineFiles, APaletteWithSoftEdgesKeepsThem)
{
    // One pixel for each of the four palette entries. Inside this test the name hides the
    // fixture's picture function.
    QImage picture(4, 1, QImage::Format_Indexed8);
    for (int x = 0; x < 4; ++x)
        picture.scanLine(0)[x] = uchar(x);
    // Entry 0 is fully transparent throughout; the second decides. If it is opaque, one
    // transparent entry remains and the page stays Indexed. If it is transparent as well, or half
    // so, the page becomes Rgba to keep the alpha of each entry.
    for (const auto &[second, content] :
         {std::pair(qRgba(0, 255, 0, 255), ColorMode::Indexed), std::pair(qRgba(0, 255, 0, 0), ColorMode::Rgba),
          std::pair(qRgba(0, 255, 0, 128), ColorMode::Rgba)}) {
        picture.setColorTable({qRgba(255, 0, 0, 0), second, qRgb(0, 0, 255), qRgb(9, 9, 9)});
        ASSERT_TRUE(picture.save(path(u"logo.png"_s)));
        const auto image = images.LoadImageA(path(u"logo.png"_s));
        ASSERT_TRUE(image);
        const PageId page = images.GetPage(*image, 1);
        EXPECT_EQ(images.GetPageInfo(page).format.mode, content);
        for (int x = 0; x < 4; ++x)
            EXPECT_EQ(qAlpha(shown(page).pixel(x, 0)), qAlpha(picture.color(x))) << x;
    }
}

TEST_F(EngineFiles, DamagedFilesGiveAnErrorAndLeaveNothingOpen)
{
    const ImageId image = document();
    ASSERT_TRUE(images.SaveImage(image, path(u"a.kvc"_s)));
    QFile file(path(u"a.kvc"_s));
    ASSERT_TRUE(file.open(QIODevice::ReadOnly));
    const QByteArray whole = file.readAll();
    const auto open = images.GetImages().size();
    int refused = 0;
    // The damage is computed, not random, so a failure can be repeated. Rounds 0 to 39 cut the
    // file to i fortieths, beginning with an empty one; the 80 others flip bits.
    for (int i = 0; i < 120; ++i) {
        QByteArray bytes = whole;
        if (i < 40)
            bytes.truncate(bytes.size() * i / 40);
        else
            for (int n = 0; n < 6; ++n)
                bytes[(i * 7919 + n * 104729) % (i % 2 ? 2000 : int(bytes.size()))] ^= char(1 << (i % 8));
        QFile out(path(u"bad.kvc"_s));
        ASSERT_TRUE(out.open(QIODevice::WriteOnly));
        out.write(bytes);
        out.close();
        const auto loaded = images.LoadImageA(path(u"bad.kvc"_s));
        if (!loaded) {
            ++refused;
            continue;
        }
        // Damage in a later page may show up here for the first time. Failing is allowed, so the
        // result is dropped.
        for (int no = 1; no <= images.GetImageInfo(*loaded).pageCount; ++no)
            (void)images.LoadPageBody(images.GetPage(*loaded, no));
        ASSERT_TRUE(images.DeleteImage(*loaded));
    }
    // More than the 40 shortened files: some of those with flipped bits must be refused too.
    EXPECT_GT(refused, 40);
    EXPECT_EQ(images.GetImages().size(), open);
}

// A file whose frame is right and whose numbers are wild.
TEST_F(EngineFiles, WildNumbersGiveAnErrorOrADocumentThatWorks)
{
    const ImageId image = document();
    const PageId page = images.GetPage(image, 1);
    ASSERT_TRUE(images.AddMask(page, MaskKind::Page));
    ASSERT_TRUE(images.SaveImage(image, path(u"a.kvc"_s)));
    QFile file(path(u"a.kvc"_s));
    ASSERT_TRUE(file.open(QIODevice::ReadOnly));
    const QByteArray whole = file.readAll();
    // The numbers to be damaged begin at byte 32. Their length stands at byte 12 and their
    // checksum at byte 16.
    constexpr int header = 32, sumAt = 16;
    const auto length = qFromLittleEndian<quint32>(whole.constData() + 12);
    // Without ENGINE_SEED the seed is 0 and each run tries the same files. ENGINE_FILES can raise
    // the number of tries, but not below 80.
    QRandomGenerator random(quint32(qEnvironmentVariableIntValue("ENGINE_SEED")));
    const int tries = std::max(80, qEnvironmentVariableIntValue("ENGINE_FILES"));
    int opened = 0;
    for (int i = 0; i < tries; ++i) {
        QByteArray bytes = whole;
        // Counts down to 0 inclusive, which makes one to three writes per file.
        for (int n = random.bounded(3); n >= 0; --n) {
            // Limits of the usual integer types and, read as doubles, a NaN and the largest finite
            // number.
            constexpr quint64 wild[] = {
                0, 1, 255, 65535, 1u << 20, 0x7fffffff, 0x80000000, 0xffffffff, 0x7ff8000000000000, 0x7fefffffffffffff};
            const quint64 value = wild[random.bounded(int(std::size(wild)))];
            const int size = 1 << random.bounded(4);
            // Writes 1, 2, 4 or 8 bytes at any offset, aligned or not. The bound keeps the write
            // within length, so the frame itself stays whole.
            std::memcpy(bytes.data() + header + random.bounded(int(length) - size), &value, size);
        }
        // The checksum is made to fit again. Otherwise the files would be refused there, and the
        // wild numbers would never reach the code that reads them.
        qToLittleEndian(quint32(crc32(0, reinterpret_cast<const Bytef *>(bytes.constData()) + header, length)),
                        bytes.data() + sumAt);
        QFile out(path(u"wild.kvc"_s));
        ASSERT_TRUE(out.open(QIODevice::WriteOnly));
        out.write(bytes);
        out.close();
        const auto loaded = images.LoadImageA(path(u"wild.kvc"_s));
        if (!loaded)
            continue;
        ++opened;
        for (int no = 1; no <= images.GetImageInfo(*loaded).pageCount; ++no) {
            const PageId wild = images.GetPage(*loaded, no);
            if (!images.LoadPageBody(wild))
                continue;
            // A page whose body loads must yield a picture. The calls after it may fail, but they
            // have to return.
            EXPECT_FALSE(images.GetPageThumbNail(wild, {50, 50}).isNull());
            (void)images.GetLayerThumbNail(images.GetActiveLayer(wild), {50, 50});
            (void)images.RotatePage(wild, 90, Qt::white);
            (void)images.FlattenLayers(wild);
        }
        (void)images.SaveImage(*loaded, path(u"again.kvc"_s));
        ASSERT_TRUE(images.DeleteImage(*loaded));
    }
    // With 80 tries more than 8 files must open; fewer would mean that the code behind the opening
    // is hardly reached.
    EXPECT_GT(opened, tries / 10) << "the frame is right";
}

// The expected colours come from another program's composition of the same two pictures.
TEST_F(EngineFiles, BlendedExportsAgreeWithAnotherProgramWithinOneLevel)
{
    const QSize size(300, 120);
    const QPoint places[] = {{0, 0}, {17, 5}, {50, 31}, {99, 60}, {128, 77}, {201, 90}, {255, 3}, {299, 119}};
    const struct
    {
        Blend blend;
        int opacity;
        // One colour per place and without alpha, as just red, green and blue are compared.
        QRgb expected[std::size(places)];
    } cases[] = {
        {Blend::Normal, 128, {0x8c001f, 0xbf4533, 0xa16c4c, 0xb5527e, 0x8b59ec, 0x6673b2, 0x89021b, 0x8c847b}},
        {Blend::Add, 255, {0xff003f, 0xff8b67, 0xffda99, 0xffa5fd, 0xffb4ff, 0xcee7ff, 0xff0537, 0xfffff7}},
        {Blend::Subtract, 255, {0x000000, 0x000000, 0x886a00, 0x000000, 0x888000, 0x880000, 0x000300, 0x880000}},
        {Blend::Multiply, 128, {0x47000a, 0x811e17, 0x9d622a, 0x752b57, 0x8554dc, 0x603990, 0x440208, 0x863c54}},
        {Blend::Darken, 128, {0x500012, 0x832c26, 0xa16c3f, 0x793e71, 0x8b59df, 0x6646a5, 0x4d020e, 0x8c446e}},
        {Blend::Lighten, 200, {0xae0027, 0xe1543b, 0xe6a254, 0xd75e86, 0xd09af4, 0xab8dba, 0xab0423, 0xd1a983}}};
    const ImageId image = *images.CreateImage();
    const PageId page = addPage(image, size);
    ASSERT_TRUE(images.OverwriteLayerBitmap(images.GetLayer(page, 1), {}, picture(size, 2)));
    const LayerId layer = *images.CreateLayer(page, 0, {});
    ASSERT_TRUE(images.OverwriteLayerBitmap(layer, {}, picture(size, 5)));
    for (const auto &[blend, opacity, expected] : cases) {
        // Blend and opacity are both set in each round, so nothing carries over from the case
        // before. Saving leaves the layers of the open image in place for the next round.
        ASSERT_TRUE(images.SetLayerOverlapMethod(layer, blend));
        ASSERT_TRUE(images.SetLayerOpacity(layer, quint8(opacity)));
        ASSERT_TRUE(images.SaveImage(image, path(u"ours.png"_s)));
        // Read by Qt itself, so an error in the engine's own reader could not cancel one in its
        // writer.
        const QImage ours(path(u"ours.png"_s));
        for (size_t i = 0; i < std::size(places); ++i) {
            const QRgb now = ours.pixel(places[i]);
            // The largest difference of the three channels. With 0xbf expected, 190 to 192 pass.
            const int away = std::max({std::abs(qRed(now) - qRed(expected[i])),
                                       std::abs(qGreen(now) - qGreen(expected[i])),
                                       std::abs(qBlue(now) - qBlue(expected[i]))});
            EXPECT_LE(away, 1) << "blend " << int(blend) << ", place " << i;
        }
    }
}

TEST_F(EngineFiles, DrawingsOpenAtTheResolutionThatIsAskedFor)
{
    MetafileRecorder drawing(QSizeF(50, 25));
    {
        // The inner block ends the painter before finish() is called on the drawing.
        QPainter painter(&drawing);
        painter.fillRect(QRectF(0, 0, drawing.width() / 2, drawing.height()), Qt::red);
    }
    QFile file(path(u"plan.emf"_s));
    ASSERT_TRUE(file.open(QIODevice::WriteOnly));
    file.write(drawing.finish().emf());
    file.close();
    SaveOptions options;
    // 254 dots per inch are 10 per millimetre, which turns the 50 x 25 drawing into 500 x 250
    // pixels.
    options.values.insert(u"dpi"_s, 254);
    const auto image = images.LoadImageA(file.fileName(), {}, {}, options);
    ASSERT_TRUE(image) << image.error().code;
    const PageId page = images.GetPage(*image, 1);
    EXPECT_EQ(images.GetPageInfo(page).size, QSize(500, 250));
    // Red fills the left half, up to x = 250. The point at 400 was never painted and must stay
    // transparent, not turn white.
    EXPECT_EQ(images.GetPagePixel(page, {100, 100})->color, QColor(Qt::red));
    EXPECT_EQ(images.GetPagePixel(page, {400, 100})->color.alpha(), 0);
}

} // namespace engine
