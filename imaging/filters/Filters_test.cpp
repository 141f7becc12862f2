/*
 * Holds the filters against results found in another way: ImageMagick run as a process, Qt's own
 * transforms and colours, or formulas worked out in the tests. Others compare a filter with
 * itself, on a part and the whole, in 8 and 16 bits, with one thread and with many. photo() builds
 * its pictures from arithmetic and detail::random alone, so every run sees the same ones.
 * difference() gives the largest gap between two pictures as seen. Where a test allows a gap, it
 * is in levels of 255.
 */
#include "imaging/filters/Adjust.h"
#include "imaging/filters/Blur.h"
#include "imaging/filters/Detail.h"
#include "imaging/filters/Morphology.h"
#include "imaging/filters/Quantize.h"
#include "imaging/filters/Resample.h"
#include "imaging/filters/Sketch.h"
#include "imaging/filters/Underlay.h"

#include <QProcess>
#include <QStandardPaths>
#include <QTemporaryDir>
#include <QThreadPool>

#include <gtest/gtest.h>

using namespace Qt::StringLiterals;

namespace {

// Soft shapes, hard edges and some noise, with and without transparency.
QImage photo(QSize size, bool transparent = false)
{
    QImage image(size, QImage::Format_RGBA8888);
    for (int y = 0; y < size.height(); ++y) {
        uchar *p = image.scanLine(y);
        for (int x = 0; x < size.width(); ++x, p += 4) {
            const double wave = 0.5 + 0.5 * std::sin(x * 0.05) * std::cos(y * 0.07);
            p[0] = uchar(wave * 230);
            // Fields of 17 × 23 pixels give hard edges that don't fall on round places.
            p[1] = uchar((x / 17 + y / 23) % 2 ? 200 : 40);
            p[2] = uchar(std::clamp(128 + 60 * detail::random(3, x, y), 0.f, 255.f));
            // Every second stripe of 31 pixels is transparent at the top and gets more solid
            // towards the bottom. So both wholly unseen and half-seen pixels occur.
            p[3] = transparent && (x / 31) % 2 ? uchar(255 * y / size.height()) : 255;
        }
    }
    return image;
}

// The same work done by another program.
QImage byMagick(const QImage &image, const QStringList &work)
{
    // The folder and both files go when this leaves the function, so the result has to be read
    // before that.
    QTemporaryDir folder;
    const QString from = folder.filePath(u"a.png"_s), to = folder.filePath(u"b.png"_s);
    image.save(from);
    // A failed run gives an empty picture. Its size differs from ours, so difference() answers 999
    // and the case fails.
    if (QProcess::execute(u"convert"_s, QStringList{from} + work + QStringList{u"PNG32:"_s + to}) != 0)
        return {};
    return QImage(to).convertToFormat(QImage::Format_RGBA8888);
}

// As it is seen: colours count as much as their opacity.
int difference(const QImage &first, const QImage &second)
{
    // Multiplied by the opacity, pixels that can't be seen are all zero, whatever colour lies
    // beneath.
    const QImage a = first.convertToFormat(QImage::Format_RGBA8888_Premultiplied),
                 b = second.convertToFormat(QImage::Format_RGBA8888_Premultiplied);
    // 999 is more than any two samples can differ by, and stands for pictures of different sizes.
    int largest = a.size() == b.size() ? 0 : 999;
    for (int y = 0; largest < 999 && y < a.height(); ++y)
        for (int x = 0; x < a.width() * 4; ++x)
            largest = std::max(largest, std::abs(a.constScanLine(y)[x] - b.constScanLine(y)[x]));
    return largest;
}

QTransform about(QPointF middle, double degrees)
{
    // Qt applies the step added last to a point first: the middle is moved to the origin, then
    // turned, then moved back.
    return QTransform().translate(middle.x(), middle.y()).rotate(degrees).translate(-middle.x(), -middle.y());
}

} // namespace

TEST(Filters, AgreeWithAnotherProgramWithinOneLevel)
{
    if (QStandardPaths::findExecutable(u"convert"_s).isEmpty())
        GTEST_SKIP() << "ImageMagick is not installed";
    const QImage opaque = photo({301, 203});
    // Works on a copy, as apply changes the picture it is given and the other cases need it
    // untouched.
    const auto toned = [&](const adjust::Curve &curve) {
        QImage image = opaque;
        adjust::ToneTable(false, curve).apply(image);
        return image;
    };
    QTransform leaning;
    // The same four pairs of corners stand in the arguments of the perspective case below; change
    // both together.
    QTransform::quadToQuad(QPolygonF({{0, 0}, {301, 0}, {301, 203}, {0, 203}}),
                           QPolygonF({{30, -20}, {280, 9}, {301, 203}, {-9, 190}}), leaning);
    const struct
    {
        const char *name;
        QImage ours;
        // The same work in the other program's terms: the levels 51 and 204, for instance, are 20%
        // and 80% of 255.
        QStringList theirs;
    } cases[] = {
        {"shrink",
         resample(opaque, {120, 81}, Sampling::Fine),
         {u"-filter"_s, u"Lanczos"_s, u"-resize"_s, u"120x81!"_s}},
        {"enlarge",
         resample(opaque, {500, 333}, Sampling::Fine),
         {u"-filter"_s, u"Mitchell"_s, u"-resize"_s, u"500x333!"_s}},
        {"linear",
         resample(opaque, {150, 100}, Sampling::Linear),
         {u"-filter"_s, u"Triangle"_s, u"-resize"_s, u"150x100!"_s}},
        {"blur", blurred(opaque, 2), {u"-gaussian-blur"_s, u"0x2"_s}},
        {"wide blur", blurred(opaque, 7.5), {u"-gaussian-blur"_s, u"0x7.5"_s}},
        {"gamma", toned(adjust::gamma(1.8)), {u"-gamma"_s, u"1.8"_s}},
        {"negative", toned(adjust::negative()), {u"-negate"_s}},
        {"levels", toned(adjust::stretch(51, 204)), {u"-level"_s, u"20%,80%"_s}},
        {"turn",
         warp(opaque, about({150.5, 101.5}, 17), opaque.rect(), Sampling::Linear),
         {u"-virtual-pixel"_s, u"transparent"_s, u"-interpolate"_s, u"bilinear"_s, u"-filter"_s, u"point"_s,
          u"-distort"_s, u"SRT"_s, u"17"_s}},
        {"perspective",
         warp(opaque, leaning, opaque.rect(), Sampling::Linear),
         {u"-virtual-pixel"_s, u"transparent"_s, u"-interpolate"_s, u"bilinear"_s, u"-filter"_s, u"point"_s,
          u"-distort"_s, u"Perspective"_s, u"0,0 30,-20 301,0 280,9 301,203 301,203 0,203 -9,190"_s}},
        {"quarter turn",
         warp(opaque, QTransform(0, 1, -1, 0, 203, 0), {0, 0, 203, 301}, Sampling::Nearest),
         {u"-rotate"_s, u"90"_s}},
        {"median", detail::median(opaque, 1), {u"-statistic"_s, u"Median"_s, u"3x3"_s}},
        {"custom",
         detail::convolved(opaque, {1, 0, 0, 2, 0, 0, 0, 3, 0, 0, 0, 0, 4, 0, 0, 0, 2, 0, 0, 0, 0, 0, 0, 1, 3}, 16, 0),
         {u"-define"_s, u"convolve:scale=!"_s, u"-morphology"_s, u"Correlate"_s,
          u"5x5:1,0,0,2,0,0,0,3,0,0,0,0,4,0,0,0,2,0,0,0,0,0,0,1,3"_s}},
    };
    // One level is left for rounding. The name tells which case failed.
    for (const auto &[name, ours, theirs] : cases)
        EXPECT_LE(difference(ours, byMagick(opaque, theirs)), 1) << name;
}

TEST(Filters, WideBlursOnAReducedPictureEqualTheDirectOnes)
{
    // Beyond a radius of 12 the work is done on a smaller picture: there the step at 12 must not show.
    const QImage image = photo({400, 300}, true);
    // Both radii are nearly equal, so a larger gap can only come from the change of method between
    // them.
    EXPECT_LE(difference(blurred(image, 11.99), blurred(image, 12.01)), 2);
    QImage step(600, 20, QImage::Format_Grayscale8);
    for (int y = 0; y < 20; ++y)
        for (int x = 0; x < 600; ++x)
            step.scanLine(y)[x] = x < 300 ? 0 : 255;
    const QImage soft = blurred(step, 40);
    // A blurred step has an exact formula. The edge lies between pixels 299 and 300 and a pixel's
    // middle at x + 0.5, so pixel 300 is expected at about 128.8, just above half.
    for (const int x : {200, 260, 300, 333, 420})
        EXPECT_NEAR(soft.constScanLine(10)[x], 255 * 0.5 * std::erfc(-(x + 0.5 - 300) / (40 * std::sqrt(2.0))), 1.5)
            << x;
}

TEST(Filters, APartFilteredWithMarginsEqualsTheWhole)
{
    const QImage image = photo({300, 200});
    // Leaves at least 48 pixels on every side, so margins up to that size still lie within the
    // picture.
    const QRect part(64, 48, 128, 96);
    const auto check = [&](const char *name, int reach, const std::function<QImage(const QImage &, QPoint)> &filter) {
        const QRect around = part.adjusted(-reach, -reach, reach, reach);
        // Filters the part with its margins, tells the filter where that piece begins, and cuts
        // the margins off again.
        const QImage alone = filter(image.copy(around), around.topLeft()).copy(QRect({reach, reach}, part.size()));
        EXPECT_EQ(alone, filter(image, {}).copy(part)) << name;
    };
    check("blur", blurReach(3), [](const QImage &i, QPoint) { return blurred(i, 3); });
    // No margin is needed here, as a pixel's noise depends on its place alone.
    check("noise", 0, [](const QImage &i, QPoint at) { return detail::noisy(i, 0.3, false, 7, at); });
    // A square cut by the border has another mean. One square's width of margin puts every square
    // that touches the part wholly inside.
    check("mosaic", 10, [](const QImage &i, QPoint at) { return detail::mosaic(i, 10, at); });
    check("median", 3, [](const QImage &i, QPoint) { return detail::median(i, 3); });
    // The height is enough as margin: neither part of the shift is longer than it.
    check("emboss", 4, [](const QImage &i, QPoint) { return detail::embossed(i, 135, 4, false); });
    check("edges", 1, [](const QImage &i, QPoint) { return detail::edged(i, 0.5); });
    check("mesh", 0, [](const QImage &i, QPoint at) { return detail::mesh(i, 16, 2, Qt::red, at); });
}

TEST(Filters, AMosaicHasAsManySquaresOnASmallerCopy)
{
    // Climbs by 2 with each pixel up to 198, so that neighbouring squares never have the same
    // mean.
    QImage slope(100, 4, QImage::Format_Grayscale8);
    for (int i = 0; i < 400; ++i)
        slope.scanLine(i / 100)[i % 100] = uchar(2 * (i % 100));
    const auto squares = [&](const QImage &image) {
        const uchar *row = image.constScanLine(2);
        // Counts the changes along the row, and one more for the first square. It begins at the
        // second pixel, because each is compared with the one before it.
        return 1 + std::count_if(row + 1, row + image.width(), [](const uchar &v) { return v != (&v)[-1]; });
    };
    EXPECT_EQ(squares(detail::mosaic(slope, 10)), 10);
    EXPECT_EQ(squares(detail::mosaic(slope, 2.5)), 40); // of 10 pixels, at a quarter
}

TEST(Filters, QuarterTurnsMovePixelsAndLeaveTheRestEmpty)
{
    const QImage image = photo({70, 130}, true), turned = image.transformed(QTransform().rotate(90));
    // Each turn is paired with the same picture made by Qt alone. The last one exchanges x and y,
    // which is a quarter turn mirrored left to right.
    const struct
    {
        QTransform turn;
        QImage wanted;
    } cases[] = {{QTransform().rotate(90), turned},
                 {QTransform().rotate(180), image.mirrored(true, true)},
                 {QTransform().rotate(270), turned.mirrored(true, true)},
                 {QTransform().scale(-1, 1), image.mirrored(true, false)},
                 {QTransform(0, 1, 1, 0, 0, 0), turned.mirrored(true, false)}};
    for (const auto &[turn, wanted] : cases) {
        // The turned picture may lie at negative places, so the target is taken from where it
        // lands. The unequal margins of 3, 5, 7 and 11 would show any mix-up of sides.
        const QRect place = turn.mapRect(image.rect()), around = place.adjusted(-3, -5, 7, 11);
        const QImage all = warp(image, turn, around, Sampling::Linear);
        // Inside the target the picture begins at (3, 5). It must match exactly, as whole pixels
        // only change places and nothing may be blended.
        EXPECT_EQ(all.copy({{3, 5}, place.size()}), wanted) << turn.m11() << turn.m12();
        // Column 2 is still in the left margin and the last pixel in the lower right one; both
        // must be fully transparent.
        EXPECT_EQ(all.pixel(2, 60), 0u);
        EXPECT_EQ(all.pixel(around.width() - 1, around.height() - 1), 0u);
        // Now the target is smaller than the picture: 9 + 5 columns and 4 + 6 rows are cut away,
        // hence the 14 and 10.
        EXPECT_EQ(warp(image, turn, place.adjusted(9, 4, -5, -6), Sampling::Fine),
                  wanted.copy(QRect({9, 4}, place.size() - QSize(14, 10))));
    }
}

TEST(Filters, EvenPicturesStayEvenWhateverTheirSize)
{
    std::array<double, 25> matrix;
    matrix.fill(1);
    const std::function<QImage(const QImage &)> filters[] = {
        [](const QImage &i) { return blurred(i, 3); },
        [](const QImage &i) { return blurred(i, 30); },
        [](const QImage &i) { return detail::sharpened(i, 0.8, 2); },
        [](const QImage &i) { return detail::median(i, 2); },
        [](const QImage &i) { return detail::edged(i, 1); },
        [](const QImage &i) { return detail::embossed(i, 30, 5, true); },
        [&](const QImage &i) { return detail::convolved(i, matrix, 25, 0); },
        [](const QImage &i) { return resample(i, i.size() * 3, Sampling::Fine); },
        [](const QImage &i) {
            return resample(i, {1, 1}, Sampling::Mean);
        },
        [](const QImage &i) { return warp(i, QTransform().rotate(0.001), i.rect(), Sampling::Linear); }};
    // Most of these are smaller than the filters' reach, so the repeated edge has to supply the
    // neighbours. A grey row of 33 samples also needs a second block of 32 in weightedSum, which
    // it hardly fills.
    for (const QSize size : {QSize(1, 1), QSize(2, 1), QSize(1, 5), QSize(33, 3)})
        for (const QImage::Format format : {QImage::Format_RGBA8888, QImage::Format_Grayscale8}) {
            QImage image(size, format);
            image.fill(QColor(90, 90, 90));
            for (size_t i = 0; i < std::size(filters); ++i) {
                const QImage result = filters[i](image);
                for (int y = 0; y < result.height(); ++y)
                    for (int x = 0; x < result.width(); ++x)
                        EXPECT_NEAR(qGray(result.pixel(x, y)), 90, 1) << i << ' ' << size.width() << ' ' << format;
            }
        }
}

TEST(Filters, CutOutsGetNoRim)
{
    QImage image(40, 30, QImage::Format_RGBA8888);
    image.fill(Qt::transparent);
    // One even colour inside, so that a change after filtering can only come from the transparent
    // pixels around it.
    for (int y = 8; y < 22; ++y)
        for (int x = 10; x < 30; ++x)
            image.setPixelColor(x, y, QColor(120, 110, 100));
    std::array<double, 25> mean;
    mean.fill(1);
    const auto seen = [](const QImage &i) { return i.convertToFormat(QImage::Format_RGBA8888_Premultiplied); };
    EXPECT_EQ(seen(detail::sharpened(image, 0.5)), seen(image));
    // If the unseen pixels counted, a corner would have only 9 of its 25 neighbours in colour, and
    // its red would fall from 120 to about 43.
    EXPECT_EQ(seen(detail::convolved(image, mean, 25, 0)), seen(image));
}

TEST(Filters, SixteenBitsGiveWhatEightBitsGive)
{
    // Both hold the same picture, so the filters' separate ways for 8 and 16 bits can be compared.
    const QImage small = photo({90, 70}, true), deep = small.convertToFormat(QImage::Format_RGBA64);
    // The last two filters change a picture in place; their lambdas take a copy and hand it back.
    const std::function<QImage(const QImage &)> filters[] = {
        [](const QImage &i) { return blurred(i, 1.5); },
        [](const QImage &i) {
            return resample(i, {40, 30}, Sampling::Fine);
        },
        [](const QImage &i) { return detail::median(i, 1); },
        [](const QImage &i) { return detail::sharpened(i, 0.5); },
        [](QImage i) { return adjust::shiftHsl(i, 40, 0.2), i; },
        [](QImage i) { return adjust::ToneTable(i.depth() == 64, adjust::contrast(0.3)).apply(i), i; }};
    for (size_t i = 0; i < std::size(filters); ++i)
        EXPECT_LE(difference(filters[i](small), filters[i](deep).convertToFormat(QImage::Format_RGBA8888)), 1) << i;
}

TEST(Filters, TheMedianOfDeepPicturesIsTheMiddleSample)
{
    QImage image(30, 20, QImage::Format_RGBA64);
    // Places outside are moved to the edge here as the filter does it, so the expected windows are
    // right at the corners too. The values run from 21000 to 39000, far beyond 8 bits.
    const auto sample = [](int x, int y) {
        return quint16(30000 + 9000 * detail::random(1, std::clamp(x, 0, 29), std::clamp(y, 0, 19)));
    };
    for (int y = 0; y < 20; ++y)
        for (int x = 0; x < 30; ++x)
            reinterpret_cast<QRgba64 *>(image.scanLine(y))[x] = QRgba64::fromRgba64(0, sample(x, y), 0, 65535);
    // A radius of 5 takes the way with the sliding window, not the quick one for 3 × 3.
    const QImage smooth = detail::median(image, 5);
    // A corner, a place inside and one at the right edge, where the window reaches beyond the
    // picture.
    for (const QPoint at : {QPoint(0, 0), QPoint(14, 9), QPoint(29, 12)}) {
        std::vector<quint16> window;
        for (int i = 0; i < 121; ++i)
            window.push_back(sample(at.x() + i % 11 - 5, at.y() + i / 11 - 5));
        // Of 11 × 11 = 121 values, number 60 counted from 0 has as many before it as after it.
        std::ranges::nth_element(window, window.begin() + 60);
        EXPECT_EQ(smooth.pixelColor(at).rgba64().green(), window[60]) << at.x();
    }
}

TEST(Filters, HueAndSaturationMoveAsQtCountsThem)
{
    const QImage image = photo({64, 48});
    // Nothing at all, a turn of the hue, a turn backwards with more saturation, and no saturation,
    // which must give greys.
    for (const auto &[degrees, saturation] : {std::pair{0.0, 0.0}, {90.0, 0.0}, {-150.0, 0.4}, {30.0, -1.0}}) {
        QImage ours = image;
        adjust::shiftHsl(ours, degrees, saturation);
        for (const QPoint p : {QPoint(3, 4), QPoint(40, 20), QPoint(63, 47), QPoint(17, 30)}) {
            float h, s, l;
            image.pixelColor(p).getHslF(&h, &s, &l);
            // Adding 1 and taking off the whole part keeps the hue between 0 and 1: 0.1 turned by
            // −150° becomes 0.68.
            const double hue = h + degrees / 360 + 1;
            const QColor wanted = QColor::fromHslF(float(hue - std::floor(hue)),
                                                   std::min(1.f, float(s * (1 + saturation))), l);
            const QColor got = ours.pixelColor(p);
            EXPECT_NEAR(got.red(), wanted.red(), 1) << degrees;
            EXPECT_NEAR(got.green(), wanted.green(), 1) << degrees;
            EXPECT_NEAR(got.blue(), wanted.blue(), 1) << degrees;
        }
    }
}

TEST(Filters, AreasGrowRoundInBothWaysOfWorking)
{
    QImage dot(60, 60, QImage::Format_Grayscale8);
    dot.fill(0);
    dot.scanLine(30)[30] = 255;
    QImage soft = dot;
    soft.scanLine(5)[5] = 1; // no longer black and white alone
    const QImage a = dilated(dot, 9), b = dilated(soft, 9);
    int count = 0;
    for (int y = 0; y < 60; ++y)
        for (int x = 0; x < 60; ++x) {
            // A disc of radius 9 around the dot: a pixel belongs to it up to a squared distance of
            // 81.
            const bool inside = (x - 30) * (x - 30) + (y - 30) * (y - 30) <= 81;
            count += inside;
            EXPECT_EQ(a.constScanLine(y)[x] == 255, inside) << x << "," << y;
            // The faint pixel grows as well, but only to a value of 1, so asking for 255 leaves
            // its disc out.
            EXPECT_EQ(b.constScanLine(y)[x] == 255, inside) << x << "," << y;
        }
    // Makes sure that the disc was really there to compare; it has 253 pixels.
    EXPECT_GT(count, 200);
    // Only at the middle does a disc of the same radius fit into the grown one, so shrinking
    // leaves the dot alone.
    EXPECT_EQ(eroded(a, 9), dot);
}

TEST(Filters, QuantizedPicturesStayCloseAndUseEveryColorTheyMay)
{
    const QImage image = photo({200, 150});
    const Indexed few = quantized(image, 256, false);
    EXPECT_LE(few.palette.size(), 256);
    double off = 0;
    for (int y = 0; y < 150; ++y)
        for (int x = 0; x < 200; ++x)
            off += std::abs(qRed(few.palette[few.index.constScanLine(y)[x]]) - image.constScanLine(y)[4 * x]);
    // The index picture holds places in the palette. Looked up there, red may be off by less than
    // 8 levels on average, while single pixels may be further off.
    EXPECT_LT(off / (200 * 150), 8);
    QImage three(30, 1, QImage::Format_RGB32);
    // Three colours in turn are far fewer than the 256 allowed, so each must come back exactly.
    for (int x = 0; x < 30; ++x)
        three.setPixel(x, 0, std::array{0xff102030u, 0xffa0b0c0u, 0xffffffffu}[x % 3]);
    const Indexed exact = quantized(three, 256, true);
    for (int x = 0; x < 30; ++x)
        EXPECT_EQ(exact.palette[exact.index.constScanLine(0)[x]], three.pixel(x, 0))
            << "pictures of few colours keep them";
}

TEST(Filters, DrawnLooksAreTheSameEveryTime)
{
    const QImage image = photo({320, 240});
    for (const auto look : {sketch::PhotoLook::Pencil, sketch::PhotoLook::Water, sketch::PhotoLook::Illustration}) {
        sketch::Photo values;
        values.look = look;
        const QImage once = sketch::drawn(image, values);
        // The second drawing runs on one thread: the result must not depend on how the work is
        // split or who finishes first.
        QThreadPool::globalInstance()->setMaxThreadCount(1);
        EXPECT_EQ(sketch::drawn(image, values), once) << int(look);
        // The pool belongs to the whole process, so the tests after this one need its threads
        // back.
        QThreadPool::globalInstance()->setMaxThreadCount(QThread::idealThreadCount());
        // Without this, a filter that returned its input unchanged would pass as well.
        EXPECT_NE(once, image);
    }
    // A callback that says false must lead to an empty picture, not to a half-drawn one.
    EXPECT_TRUE(sketch::drawn(image, sketch::Plan{}, [](int) { return false; }).isNull()) << "stopped";
}

TEST(Filters, LongNarrowPicturesArePaintedLikeOthers)
{
    // Strips only 8 or 9 pixels across, lying and standing: the painting must keep their size and
    // still change something.
    for (const QSize size : {QSize(2000, 9), QSize(9, 2000), QSize(20000, 8)}) {
        const QImage strip = photo(size), made = brushed(strip);
        EXPECT_EQ(made.size(), size);
        EXPECT_NE(made, strip) << size.width();
    }
}

TEST(Filters, ASizeBeyondAllMemoryGivesNoPicture)
{
    // 2²⁹ squared is 2⁵⁸ pixels. The sides still fit an int but the memory can't be had, and the
    // answer must be an empty picture instead of a crash.
    EXPECT_TRUE(resample(photo({2, 2}), {1 << 29, 1 << 29}, Sampling::Nearest).isNull());
}
