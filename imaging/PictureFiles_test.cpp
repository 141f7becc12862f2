/*
 * Tests reading, writing, probing and turning of picture files, mostly by round trips through
 * memory or a temporary folder. Shared helpers draw a sample, measure the mean difference of two
 * pictures and run other programs, whose results serve as an independent yardstick. Lossless kinds
 * must give equal pixels, while lossy ones must stay below a limit in levels per channel. Other
 * tests feed files that are cut, altered or claim giant sizes. The programs convert, identify and
 * pdftoppm must be installed for the tests that call them.
 */
#include "imaging/Picture.h"
#include "imaging/codecs/Inks.h"
#include "imaging/codecs/JpegHeader.h"

#include <QPainter>
#include <QPdfWriter>
#include <QProcess>
#include <QTemporaryDir>
#include <QTransform>
#include <QtEndian>

#include <gtest/gtest.h>
#include <lcms2.h>
#include <random>

using namespace Qt::StringLiterals;

namespace {

// Areas, edges and noise, with a corner that shows which way is up.
QImage sample(QSize size = {120, 80}, QImage::Format format = QImage::Format_RGB32)
{
    // Drawn in 32 bits and converted at the end, since QPainter cannot paint on every format
    // wanted here, such as Indexed8.
    QImage image(size, QImage::Format_ARGB32);
    image.fill(Qt::white);
    QPainter painter(&image);
    QLinearGradient gradient(0, 0, size.width(), size.height());
    gradient.setColorAt(0, QColor(20, 60, 120));
    gradient.setColorAt(1, QColor(250, 220, 90));
    painter.fillRect(image.rect(), gradient);
    painter.fillRect(QRect(0, 0, size.width() / 4, size.height() / 4), Qt::red);
    painter.end();
    // A single pixel of the format tells whether it has alpha. If so, the right half of the second
    // row becomes partly transparent: at a width of 120, alpha climbs from 127 to 252.
    const bool holes = QImage(1, 1, format).hasAlphaChannel();
    for (int x = size.width() / 2; holes && x < size.width(); ++x)
        image.setPixel(x, 1, qRgba(10, 200, 30, x * 255 / size.width()));
    QImage result = image.convertToFormat(format);
    // 11811 pixels per metre are 300 per inch, 300 / 0.0254.
    result.setDotsPerMeterX(11811);
    result.setDotsPerMeterY(11811);
    return result;
}

double meanError(const QImage &a, const QImage &b)
{
    // Another size gives an error above every limit used here, and the loops below never read
    // outside the smaller picture.
    if (a.size() != b.size())
        return 1e9;
    // RGB32 drops alpha, so pictures that differ only in transparency count as equal here.
    const QImage one = a.convertToFormat(QImage::Format_RGB32), other = b.convertToFormat(QImage::Format_RGB32);
    double sum = 0;
    for (int y = 0; y < one.height(); ++y)
        for (int x = 0; x < one.width(); ++x) {
            const QRgb p = one.pixel(x, y), q = other.pixel(x, y);
            sum += std::abs(qRed(p) - qRed(q)) + std::abs(qGreen(p) - qGreen(q)) + std::abs(qBlue(p) - qBlue(q));
        }
    // The mean over three channels: 0 for equal pictures, 255 for black against white.
    return sum / 3 / one.width() / one.height();
}

QString run(const QString &program, const QStringList &arguments)
{
    QProcess process;
    process.setProcessChannelMode(QProcess::MergedChannels);
    process.start(program, arguments);
    // Waits 30 seconds at most, Qt's default. A program that does not start is not reported here;
    // the caller notices by the output or files it lacks.
    process.waitForFinished();
    return QString::fromUtf8(process.readAll()).trimmed();
}

// The notes of a camera that was held in another way.
QByteArray exifWith(int orientation)
{
    QByteArray exif = QByteArray::fromHex("49492a0008000000"
                                          "0100"
                                          "1201030001000000"
                                          "00000000"
                                          "00000000");
    // Byte 18 is the first of the fourth piece above, as 8 + 2 + 8 bytes come before it. One byte
    // is enough for orientations 1 to 8.
    exif[18] = char(orientation);
    return exif;
}

constexpr QImage::Format allFormats[] = {QImage::Format_Mono,   QImage::Format_Indexed8, QImage::Format_Grayscale8,
                                         QImage::Format_RGB32,  QImage::Format_ARGB32,   QImage::Format_Grayscale16,
                                         QImage::Format_RGBX64, QImage::Format_RGBA64};

QImage sampleIn(QImage::Format format)
{
    // 97 is no multiple of 8, so a row of one-bit pixels ends inside a byte: 12 full ones and a
    // single bit.
    return format == QImage::Format_Indexed8 ? sample({40, 30}).convertToFormat(format, Qt::ThresholdDither)
                                             : sample({97, 41}, format);
}

void writePdf(const QString &path, const QList<std::pair<QImage, QSizeF>> &pages) // in mm
{
    QPdfWriter writer(path);
    writer.setPageMargins({});
    // Declared after the writer and so destroyed before it, which ends the document while the
    // writer still exists.
    QPainter painter;
    for (const auto &[image, mm] : pages) {
        // Set before the page begins, or it would hold only for the next one. ExactMatch keeps Qt
        // from taking a standard paper of nearly this size.
        writer.setPageSize(QPageSize(mm, QPageSize::Millimeter, {}, QPageSize::ExactMatch));
        // Painting opens the first page by itself; newPage is for the second and later ones, else
        // the document would begin with an empty page.
        painter.isActive() ? writer.newPage() : painter.begin(&writer);
        painter.drawImage(QRectF(0, 0, writer.width(), writer.height()), image);
    }
}

} // namespace

TEST(PictureFiles, LosslessKindsGiveBackEveryPixel)
{
    for (PictureKind kind : {PictureKind::Png, PictureKind::Tiff, PictureKind::Kvc})
        for (QImage::Format format : allFormats) {
            const QImage image = sampleIn(format);
            const Result<QByteArray> bytes = picture::encode(image, kind, {.lossless = true});
            ASSERT_TRUE(bytes) << int(kind) << ' ' << format;
            // Without deep, Grayscale16 would come back as Grayscale8 and the comparison of
            // formats would fail.
            const Result<QImage> back = picture::decode(*bytes, {.deep = true});
            ASSERT_TRUE(back) << int(kind) << ' ' << format;
            EXPECT_EQ(back->format(), format) << int(kind);
            EXPECT_EQ(*back, image) << int(kind) << ' ' << format;
            EXPECT_EQ(back->dotsPerMeterX(), 11811) << int(kind);
            const Result<picture::Info> info = picture::probe(*bytes);
            ASSERT_TRUE(info);
            EXPECT_EQ(info->kind, kind);
            EXPECT_EQ(info->pages[0].size, image.size());
            EXPECT_NEAR(info->pages[0].perMetre, 11811, 1);
        }
}

TEST(PictureFiles, OtherProgramsSeeTheSamePixels)
{
    const QTemporaryDir folder;
    QStringList files;
    QList<QImage> images;
    for (const char *suffix : {"png", "tif"})
        for (QImage::Format format : allFormats) {
            files.append(folder.filePath(u"%1.%2"_s.arg(format).arg(suffix)));
            images.append(sampleIn(format));
            ASSERT_TRUE(picture::save(images.last(), files.last()));
        }
    // With +adjoin each input gets a file of its own, copy-0.png, copy-1.png and so on in the
    // order of the list, so that number i below belongs to images[i].
    run(u"convert"_s, files + QStringList{u"+adjoin"_s, folder.filePath(u"copy-%d.png"_s)});
    for (int i = 0; i < files.size(); ++i) {
        const Result<QImage> back = picture::decode(folder.filePath(u"copy-%1.png"_s.arg(i)), {.deep = true});
        ASSERT_TRUE(back) << i;
        // The other program may store a picture in a smaller format than it was given. In RGBA64
        // both sides are comparable, and none of the sample formats loses anything.
        EXPECT_EQ(back->convertToFormat(QImage::Format_RGBA64), images[i].convertToFormat(QImage::Format_RGBA64)) << i;
    }
    // The last file is a TIFF, whose 11811 per metre must reach others as 300 per inch.
    EXPECT_EQ(run(u"identify"_s, {u"-format"_s, u"%x %U"_s, files.last()}), u"300 PixelsPerInch"_s);
}

TEST(PictureFiles, LossyAndSimpleKinds)
{
    struct Case
    {
        // The error is the highest mean difference that passes; a perMetre of 0 says that the kind
        // brings no resolution back.
        PictureKind kind;
        double error;
        int perMetre;
    };
    for (const auto &[kind, error, perMetre] :
         {Case{PictureKind::Jpeg, 2.55, 11811}, {PictureKind::Bmp, 0, 11811}, {PictureKind::Gif, 20, 0}}) {
        const QImage image = sample();
        const Result<QByteArray> bytes = picture::encode(image, kind);
        ASSERT_TRUE(bytes) << int(kind);
        const Result<QImage> back = picture::decode(*bytes);
        ASSERT_TRUE(back) << int(kind);
        // At most, not below: the limit of 0 for BMP asks for equal colours.
        EXPECT_LE(meanError(*back, image), error) << int(kind);
        EXPECT_NEAR(picture::probe(*bytes)->pages[0].perMetre, perMetre, 1) << int(kind);
        EXPECT_EQ(picture::perMetre(*back), perMetre) << int(kind);
    }
    // A PDF can be read but not written, so encoding must fail.
    EXPECT_FALSE(picture::encode(sample(), PictureKind::Pdf));
}

TEST(PictureFiles, NoResolutionStaysNone)
{
    const QImage plain = sample().copy().convertToFormat(QImage::Format_RGB32);
    // An image made from bare pixels was never given a resolution, yet QImage reports that of the
    // screen for it. It only borrows the pixels, so plain has to outlive it.
    QImage unset(plain.constBits(), plain.width(), plain.height(), plain.bytesPerLine(), plain.format());
    for (PictureKind kind :
         {PictureKind::Png, PictureKind::Tiff, PictureKind::Kvc, PictureKind::Jpeg, PictureKind::Bmp}) {
        const Result<QByteArray> bytes = picture::encode(unset, kind);
        EXPECT_EQ(picture::probe(*bytes)->pages[0].perMetre, 0) << int(kind);
        EXPECT_EQ(picture::perMetre(*picture::decode(*bytes)), 0) << int(kind);
    }
    // A true resolution that equals the screen's is not taken for none.
    const Result<QByteArray> at96 = picture::encode(unset, PictureKind::Png, {.perMetre = 96 / 0.0254});
    // 96 / 0.0254 is about 3779.5 per metre, which a file may hold as a whole number; rounding
    // takes up that difference.
    EXPECT_EQ(qRound(picture::perMetre(*picture::decode(*at96)) * 0.0254), 96);
}

TEST(PictureFiles, CamerasOrientationIsFollowed)
{
    const QTemporaryDir folder;
    const auto file = [&](int orientation, const char *suffix) {
        return folder.filePath(u"%1.%2"_s.arg(orientation).arg(suffix));
    };
    // Number 0 is the original, from which the eight turned files are made.
    ASSERT_TRUE(picture::save(sample(), file(0, "png")));
    const QByteArray jpeg = *picture::encode(sample(), PictureKind::Jpeg);
    // The index is the orientation as cameras count it, from 1, so the first name stays empty.
    constexpr const char *names[] = {"",        "TopLeft",  "TopRight",    "BottomRight", "BottomLeft",
                                     "LeftTop", "RightTop", "RightBottom", "LeftBottom"};
    QStringList commands;
    for (int orientation = 1; orientation <= 8; ++orientation)
        commands << u"("_s << file(0, "png") << u"-orient"_s << names[orientation] << u"-write"_s
                 << file(orientation, "tif") << u"-auto-orient"_s << u"-write"_s << file(orientation, "png") << u")"_s;
    // One call makes all sixteen files; null: takes the pictures left at the end, for which no
    // file is wanted.
    run(u"convert"_s, commands + QStringList{u"null:"_s});
    for (int orientation = 1; orientation <= 8; ++orientation) {
        const QString tiff = file(orientation, "tif");
        const QImage upright = *picture::decode(file(orientation, "png"));
        EXPECT_EQ(*picture::decode(tiff), upright) << orientation;
        EXPECT_EQ(picture::probe(tiff)->pages[0].size, upright.size()) << orientation;
        // With upright off, the stored size comes back even for orientations 5 to 8, which swap
        // the sides.
        EXPECT_EQ(picture::decode(tiff, {.upright = false})->size(), sample().size());
        // Each round adds its note to the same encoded JPEG, so its pixels stay as stored and only
        // the note asks for a turn.
        const QByteArray turned = withExif(jpeg, exifWith(orientation));
        EXPECT_EQ(picture::probe(turned)->pages[0].size, upright.size()) << orientation;
        EXPECT_LT(meanError(*picture::decode(turned), upright), 2.55) << orientation;
    }
}

TEST(PictureFiles, DecodesAtAnExactSize)
{
    for (PictureKind kind : {PictureKind::Jpeg, PictureKind::Png, PictureKind::Tiff, PictureKind::Kvc}) {
        const QImage image = sample({600, 400});
        // 400 / 6 is 66.7, so the wanted size is not quite in proportion; the result must have 67
        // rows all the same.
        const Result<QImage> small = picture::decode(*picture::encode(image, kind), {.size = {100, 67}});
        ASSERT_TRUE(small);
        EXPECT_EQ(small->size(), QSize(100, 67));
        // Compared with the original resized in memory, so a codec that shrinks while decoding
        // must come to nearly the same picture.
        EXPECT_LT(meanError(*small, picture::resized(image, {100, 67})), 2.55) << int(kind);
    }
    for (const QImage::Format format : allFormats) { // black and white become greys
        const QImage image = sample({600, 400}, format);
        // Full colours before the resize give the yardstick room for the mixed tones that arise
        // when ten by ten pixels become one.
        const QImage wanted = picture::resized(image.convertToFormat(QImage::Format_ARGB32), {60, 40});
        for (const PictureKind kind : {PictureKind::Png, PictureKind::Tiff}) {
            const Result<QImage> small = picture::decode(*picture::encode(image, kind), {.size = {60, 40}});
            ASSERT_TRUE(small) << format;
            EXPECT_LT(meanError(*small, wanted), 1) << int(kind) << ' ' << format;
        }
    }
}

TEST(PictureFiles, BmpFromTheTopDown)
{
    const QImage image = sample({30, 20});
    // BMP rows normally run from the bottom up, and a negative height means from the top down.
    // Storing the mirrored picture puts its true top row first; with the height of 20 negated, it
    // must read as upright.
    QByteArray bytes = *picture::encode(image.mirrored(), PictureKind::Bmp);
    // Behind 14 bytes of file header, 4 of header size and 4 of width.
    constexpr int heightAt = 22;
    qToLittleEndian<qint32>(-20, bytes.data() + heightAt);
    const Result<QImage> read = picture::decode(bytes);
    ASSERT_TRUE(read);
    EXPECT_EQ(*read, image);
}

TEST(PictureFiles, InksFollowTheirProfile)
{
    // Inks whose cyan prints as red: white paper, and the colour of cyan, in the profile's own numbers.
    const quint16 white[] = {0xffff, 0x8080, 0x8080}, red[] = {0x8800, 0xd000, 0xc300};
    std::vector<quint16> table;
    // Two grid points for each of four inks make 16 nodes of three values. The first ink is bit 8
    // and changes last, so nodes 0 to 7 are white and 8 to 15 red.
    for (int inks = 0; inks < 16; ++inks) // the last ink changes first
        table.insert(table.end(), inks & 8 ? red : white, (inks & 8 ? red : white) + 3);
    const cmsHPROFILE profile = cmsCreateProfilePlaceholder(nullptr);
    cmsSetDeviceClass(profile, cmsSigOutputClass);
    cmsSetColorSpace(profile, cmsSigCmykData);
    cmsSetPCS(profile, cmsSigLabData);
    cmsPipeline *pipeline = cmsPipelineAlloc(nullptr, 4, 3);
    cmsPipelineInsertStage(pipeline, cmsAT_END, cmsStageAllocCLut16bit(nullptr, 2, 4, 3, table.data()));
    // This tag leads from inks to Lab, so the table alone decides how cyan looks.
    cmsWriteTag(profile, cmsSigAToB0Tag, pipeline);
    cmsUInt32Number size = 0;
    // Without a buffer the call only tells the size; the second one fills the array.
    cmsSaveProfileToMem(profile, nullptr, &size);
    QByteArray icc(size, 0);
    cmsSaveProfileToMem(profile, icc.data(), &size);
    // The profile holds its own copy of the pipeline, so this one is still to be freed here.
    cmsPipelineFree(pipeline);
    cmsCloseProfile(profile);

    for (const bool described : {false, true}) {
        QImage image(16, 16, QImage::Format_ARGB32);
        // On a little-endian machine the bytes lie as blue 255, green 0, red 0, alpha 0, and are
        // taken for the four inks in that order.
        image.fill(qRgba(0, 0, 255, 0)); // in memory: all cyan
        picture::Inks{described ? icc : QByteArray()}.toColors(image);
        const QColor color = image.pixelColor(3, 3);
        // With the profile cyan has to come out red; without one it must keep a high green and a
        // low red.
        EXPECT_EQ(color.red() > 200, described) << color.name().toStdString();
        EXPECT_EQ(color.green() > 200, !described) << color.name().toStdString();
    }
}

TEST(PictureFiles, PagesOfTiffAndLayeredFiles)
{
    const QTemporaryDir folder;
    // The pages differ in size and format, so a mixed-up page cannot pass for the right one.
    const QList<QImage> pages{sample(), sample({30, 50}, QImage::Format_ARGB32), sampleIn(QImage::Format_Mono)};
    for (const char *name : {"pages.tif", "pages.kvc"}) {
        const QString path = folder.filePath(name);
        ASSERT_TRUE(picture::savePages(pages, path, {.lossless = true}));
        ASSERT_EQ(picture::probe(path)->pages.size(), 3) << name;
        for (int i = 0; i < 3; ++i)
            EXPECT_EQ(*picture::decode(path, {.page = i}), pages[i]) << name << i;
        EXPECT_EQ(*picture::decode(path, {.page = 9}), pages[0]) << name; // no such page: the first
    }
    // Three pages do not fit into a PNG and must be refused, not cut to the first.
    EXPECT_FALSE(picture::savePages(pages, folder.filePath(u"pages.png"_s)));
}

TEST(PictureFiles, PagesOfAPdfAreAsLargeAsTheyLook)
{
    const QTemporaryDir folder;
    const QString pdf = folder.filePath(u"pages.pdf"_s);
    const QImage photo = sample({600, 400});
    // The same photo on paper of 42 and of 84 mm: the pixels are equal, so the size of a page can
    // only come from its paper.
    writePdf(pdf, {{photo, {42, 28}}, {photo, {84, 56}}});
    const Result<picture::Info> info = picture::probe(pdf);
    ASSERT_TRUE(info);
    ASSERT_EQ(info->pages.size(), 2);
    run(u"pdftoppm"_s, {u"-r"_s, u"300"_s, u"-png"_s, pdf, folder.filePath(u"page"_s)});
    for (int i = 0; i < 2; ++i) {
        const picture::PageInfo &page = info->pages[i];
        // Pixels divided by pixels per metre, times 1000, are millimetres: 42 for the first page
        // and 84 for the second.
        EXPECT_NEAR(page.size.width() * 1000 / page.perMetre, 42 * (i + 1), 0.5);
        const Result<QImage> ours = picture::decode(pdf, {.page = i});
        // The other program counts pages from 1.
        const Result<QImage> theirs = picture::decode(folder.filePath(u"page-%1.png"_s.arg(i + 1)));
        ASSERT_TRUE(ours && theirs) << i;
        EXPECT_LT(meanError(*ours, picture::resized(*theirs, ours->size())), 2.55) << i;
    }
}

TEST(PictureFiles, TurningFiles)
{
    const QTemporaryDir folder;
    struct Case
    {
        const char *name;
        QSize size;
        double error;
    };
    // 160 and 80 are multiples of 16, the side of a usual large JPEG block, so whole blocks can be
    // turned with hardly a loss. 123 and 77 are not, which gets them a wider limit.
    for (const auto &[name, size, error] : {Case{"a.jpg", {160, 80}, 0.1},
                                            {"b.jpg", {123, 77}, 3},
                                            {"c.png", {40, 30}, 0},
                                            {"d.tif", {40, 30}, 0},
                                            {"e.bmp", {40, 30}, 0},
                                            {"f.kvc", {400, 300}, 0},
                                            {"g.gif", {40, 30}, 0}}) {
        const QString path = folder.filePath(name);
        ASSERT_TRUE(picture::save(sample(size), path)) << name;
        // The yardstick is the file as decoded, not the sample, so losses of the first saving do
        // not count against the turn.
        const QImage before = *picture::decode(path);
        ASSERT_TRUE(picture::turnFile(path, 1)) << name;
        const Result<QImage> after = picture::decode(path);
        ASSERT_TRUE(after) << name;
        EXPECT_LE(meanError(*after, before.transformed(QTransform().rotate(90))), error) << name;
        EXPECT_EQ(picture::perMetre(*after), picture::perMetre(before)) << name;
        // A turn back must lead to the first picture again, within the same limit.
        ASSERT_TRUE(picture::turnFile(path, -1)) << name;
        EXPECT_LE(meanError(*picture::decode(path), before), error) << name;
    }
}

// Cut at any byte, with counts at their largest, with random bytes changed: an answer every time, and an error
// where the file ends too early.
TEST(PictureFiles, DamagedFilesGiveErrors)
{
    // A fixed seed damages the same bytes in each run, so a failure can be repeated.
    std::mt19937 random(7);
    const QList<QImage> pages{sample({61, 47}), sample({30, 20}, QImage::Format_ARGB32)};
    const QTemporaryDir folder;
    writePdf(folder.filePath(u"a.pdf"_s), {{pages[0], {30, 20}}});
    ASSERT_TRUE(picture::savePages(pages, folder.filePath(u"a.tif"_s)));
    QList<QByteArray> files{*picture::Source(folder.filePath(u"a.pdf"_s)).bytes(),
                            *picture::Source(folder.filePath(u"a.tif"_s)).bytes()};
    for (PictureKind kind : {PictureKind::Bmp, PictureKind::Jpeg, PictureKind::Kvc, PictureKind::Png, PictureKind::Gif})
        files.append(*picture::encode(pages[0], kind));
    for (const QByteArray &file : files) {
        const PictureKind kind = picture::kindByContent(file);
        ASSERT_TRUE(picture::decode(file)) << int(kind);
        // The kinds left out here may still yield a picture when their end is missing; for them
        // the test asks only that decoding returns.
        const bool endMatters = kind != PictureKind::Pdf && kind != PictureKind::Tiff && kind != PictureKind::Gif;
        // The first 200 bytes, and the whole of a Kvc, are cut at each length. Beyond that the
        // step grows with the file: 30000 bytes give steps of 201.
        for (qsizetype length = 0; length < file.size();
             length += length < 200 || kind == PictureKind::Kvc ? 1 : 1 + file.size() / 150) {
            const Result<QImage> cut = picture::decode(file.first(length));
            // A cut that takes 15 bytes or fewer from the end may go unnoticed, so either answer
            // passes there.
            EXPECT_TRUE(!cut || !endMatters || length > file.size() - 16)
                << int(kind) << " cut at " << length << " of " << file.size();
        }
        for (int round = 0; round < 150; ++round) {
            QByteArray broken = file;
            // Odd rounds strike the first 200 bytes, even ones anywhere in the file. The last
            // remainder keeps four bytes free behind the place, as every third round overwrites
            // four with ff.
            const auto place = qsizetype(random() % (round % 2 ? 200 : quint32(file.size()))) % (file.size() - 4);
            if (round % 3)
                broken[place] = char(random());
            else
                std::fill_n(broken.data() + place, 4, '\xff');
            (void)picture::probe(broken);
            (void)picture::decode(broken);
        }
    }
}

TEST(PictureFiles, ThatAreStillBeingWrittenAreKnown)
{
    for (const PictureKind kind : {PictureKind::Jpeg, PictureKind::Png, PictureKind::Bmp, PictureKind::Kvc}) {
        const QByteArray file = *picture::encode(sample({300, 200}), kind);
        EXPECT_TRUE(picture::isWhole(file)) << int(kind);
        // 5000 bytes push the end mark out of the 4096 that isWhole reads, so here the small
        // decode has to give the answer.
        EXPECT_TRUE(kind != PictureKind::Jpeg || picture::isWhole(file + QByteArray(5000, 'x'))) << "a camera's notes";
        EXPECT_FALSE(picture::isWhole(file.first(file.size() / 2))) << int(kind);
    }
    EXPECT_FALSE(picture::isWhole(QByteArray()));
    // Unlike the empty file above, content of unknown kind counts as whole, since no codec could
    // ever confirm it.
    EXPECT_TRUE(picture::isWhole(QByteArray("of another program")));
}

TEST(PictureFiles, OnlyFilesAreRead)
{
    // A device, a folder and a missing file must each give an error, not an empty array.
    for (const char16_t *device : {u"/dev/null", u"/dev", u"/nowhere.png"}) // /dev/zero would fill the memory
        EXPECT_FALSE(picture::Source(QString::fromUtf16(device)).bytes());
}

TEST(PictureFiles, GiantSizesAreRefusedBeforeMemoryIsTaken)
{
    QByteArray png = *picture::encode(sample(), PictureKind::Png);
    const auto claim = [&](const char *width, const char *height) {
        // A PNG holds its width at byte 16 and its height at byte 20, high byte first. Copied by
        // count, since the texts contain zeros.
        std::copy_n(width, 4, png.data() + 16);
        std::copy_n(height, 4, png.data() + 20);
        return picture::decode(png).error().code;
    };
    // 65535 x 65535 pixels of four bytes would need about 17 GB.
    EXPECT_EQ(claim("\x00\x00\xff\xff", "\x00\x00\xff\xff"), int(ErrorCode::Memory));
    // 16384 x 16384 pixels of four bytes are 1 GiB, which must fail for another reason than
    // memory.
    EXPECT_EQ(claim("\x00\x00\x40\x00", "\x00\x00\x40\x00"),
              int(ErrorCode::CannotDecode)); // more than the bytes can hold
}
