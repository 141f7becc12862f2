/*
 * Tests metafiles by the pixels they paint, the shapes they break into and the records they hold.
 * Drawings come from stored files, from records written by hand, or from a painter working on a
 * MetafileRecorder. Most tests then paint them with painted() and look at single pixels or compare
 * whole images with difference(). The helpers for recorded pages share drawPage(), whose positions
 * and colours several tests rely on.
 */
#include "platform/FontSubstitution.h"
#include "platform/Metafile.h"
#include "platform/metafile/EmfWriter.h"
#include "platform/metafile/GdiCharsets.h"
#include "tests/SourceFile.h"

#include <QFile>
#include <QPainter>
#include <QPdfWriter>
#include <QTemporaryDir>

#include <gtest/gtest.h>

using namespace Qt::StringLiterals;

namespace {

// Hand-written and recorded drawings count in 0.01 mm, so ten of their units make a pixel: what is
// drawn at 1000 is looked for at pixel 100.
constexpr int pixelsPerMm = 10;

QString data(const char *name)
{
    return SourceFile("platform/testdata/") + QLatin1StringView(name);
}

QByteArray bytesOf(const char *name)
{
    QFile file(data(name));
    EXPECT_TRUE(file.open(QIODevice::ReadOnly)) << name;
    return file.readAll();
}

// A size given here changes the image but not the scale: the drawing still gets ten pixels for
// each of its millimetres. So an expected picture that is a pixel larger or smaller through
// rounding is not compared with a stretched drawing.
QImage painted(const Metafile &metafile, const ColorMap *colors = nullptr, QSize size = {})
{
    const QSizeF mm = metafile.sizeMm() * pixelsPerMm;
    QImage image(size.isEmpty() ? mm.toSize() : size, QImage::Format_RGB32);
    image.fill(Qt::white);
    QPainter painter(&image);
    metafile.paint(painter, QRectF(QPointF(), mm), colors);
    return image;
}

// Mean difference of all channels, in percent.
double difference(const QImage &a, const QImage &b)
{
    EXPECT_EQ(a.size(), b.size());
    double sum = 0;
    for (int y = 0; y < a.height(); ++y) {
        for (int x = 0; x < a.width(); ++x) {
            const QRgb p = a.pixel(x, y), q = b.pixel(x, y);
            sum += std::abs(qRed(p) - qRed(q)) + std::abs(qGreen(p) - qGreen(q)) + std::abs(qBlue(p) - qBlue(q));
        }
    }
    // Black against white everywhere gives 100; a single channel that is wholly different in 3 %
    // of the pixels gives 1.
    return sum / (3.0 * 255 * a.width() * a.height()) * 100;
}

// A small drawing: the records between a header of 100 × 50 mm and the end, in units of 0.01 mm.
Metafile drawing(const std::function<void(EmfWriter &)> &records)
{
    EmfWriter emf;
    // Mode 8 is the one in which both extents that follow set the scale freely, ten units of the
    // drawing to one of the device.
    emf.record(Emr::SetMapMode, {8});
    emf.record(Emr::SetWindowExt, {10, 10});
    emf.record(Emr::SetViewportExt, {1, 1});
    records(emf);
    // Records that cannot be read give an empty metafile here, so a mistake in them shows up
    // later, as a failed expectation of the test.
    return Metafile::fromEmf(emf.finish(QRectF(0, 0, 10000, 5000), 10, 9)).value_or({});
}

void rectangle(EmfWriter &emf, int left = 1000, int top = 1000, int right = 2000, int bottom = 2000)
{
    emf.record(Emr::Rectangle, {quint32(left), quint32(top), quint32(right), quint32(bottom)});
}

// What a page draws: every kind of thing that must keep its nature.
void drawPage(QPainter &painter)
{
    painter.setRenderHints(QPainter::Antialiasing | QPainter::SmoothPixmapTransform);
    painter.setPen(QPen(Qt::black, 50));
    // ReplacedColoursLeaveNoPixelBehind reads pixel (100, 100) in this rectangle, which covers
    // pixels 50 to 250 across and 50 to 200 down.
    painter.setBrush(QColor(255, 128, 64));
    painter.drawRect(500, 500, 2000, 1500);
    painter.setPen(QPen(Qt::blue, 30, Qt::DashLine));
    painter.setBrush(Qt::NoBrush);
    painter.drawEllipse(3000, 500, 2500, 1500);
    QLinearGradient gradient(6000, 500, 8500, 2000);
    gradient.setColorAt(0, Qt::yellow);
    gradient.setColorAt(1, Qt::darkBlue);
    painter.setPen(QPen(Qt::black, 20));
    painter.setBrush(gradient);
    painter.drawRoundedRect(6000, 500, 2500, 1500, 300, 300);
    painter.setPen(Qt::NoPen);
    // The same test reads pixel (90, 280) in this ellipse, where the second one, starting at pixel
    // 130, does not reach.
    painter.setBrush(QColor(255, 0, 0, 128));
    painter.drawEllipse(500, 2500, 1500, 1500);
    painter.setBrush(QColor(0, 0, 255, 128));
    painter.drawEllipse(1300, 2800, 1500, 1500);

    // The turn and the shift are for the text alone; without restore() the clip and the picture
    // below would be turned as well.
    painter.save();
    painter.translate(5000, 4500);
    painter.rotate(-30);
    painter.setPen(QColor(0, 100, 0));
    painter.setFont(substitutedFont(u"ＭＳ 明朝"_s, 500));
    painter.drawText(0, 0, u"回転した文字"_s);
    painter.restore();

    QPainterPath clip;
    clip.addEllipse(6500, 2500, 2000, 1500);
    painter.setClipPath(clip);
    painter.fillRect(6500, 2500, 1000, 1500, Qt::green);
    QImage picture(40, 30, QImage::Format_ARGB32);
    for (int y = 0; y < 30; ++y) {
        // Red and opacity rise together from left to right, up to 39 · 6 = 234, and green goes
        // down to 29 · 8 = 232, so no channel overflows its byte.
        for (int x = 0; x < 40; ++x)
            picture.setPixel(x, y, qRgba(x * 6, y * 8, 128, x * 6));
    }
    // The clip is still in force: the green area fills the left half of the ellipse and this
    // picture the right half.
    painter.drawImage(QRectF(7500, 2500, 1000, 1500), picture);
}

Metafile recordedPage()
{
    MetafileRecorder recorder(QSizeF(90, 50));
    QPainter painter(&recorder);
    drawPage(painter);
    painter.end();
    return recorder.finish();
}

} // namespace

TEST(Metafile, LooksAsTheProgramShowsItThatWroteIt)
{
    struct Case
    {
        const char *drawing, *picture;
        double most; // percent; letters of other programs are fitted to the pixels
    };
    const Case cases[] = {{"fills.emf", "fills-emf.png", 0.2}, {"lines.emf", "lines-emf.png", 1},
                          {"turned.emf", "turned-emf.png", 1}, {"effects.emf", "effects-emf.png", 1},
                          {"texts.emf", "texts-emf.png", 1.4}, {"lines.wmf", "lines-wmf.png", 1},
                          {"fills.wmf", "fills-wmf.png", 1}};
    for (const Case &c : cases) {
        const Result<Metafile> metafile = Metafile::load(data(c.drawing));
        ASSERT_TRUE(metafile) << c.drawing;
        const QImage stored(data(c.picture));
        QImage expected(stored.size(), QImage::Format_RGB32);
        expected.fill(Qt::white);
        // A stored picture may have transparent places. On white they compare with painted(),
        // which starts from white too. The temporary painter ends with this statement, before the
        // image is read.
        QPainter(&expected).drawImage(0, 0, stored);
        EXPECT_LT(difference(painted(*metafile, nullptr, expected.size()), expected), c.most) << c.drawing;
        // The drawings share one width, while the height follows from the stored picture at ten
        // pixels a millimetre.
        EXPECT_NEAR(metafile->sizeMm().width(), 120, 1) << c.drawing;
        EXPECT_NEAR(metafile->sizeMm().height(), expected.height() / 10, 0.1) << c.drawing;
    }
}

TEST(Metafile, APlainWindowsMetafileIsTranslatedLikeTheDrawingHiddenInIt)
{
    QByteArray wmf = bytesOf("fills.wmf");
    const QImage hidden = painted(*Metafile::fromWmf(wmf));
    // This mark tells the comment records that carry an EMF within a WMF. Overwriting it with as
    // many other bytes leaves every offset valid, but makes the reader translate the plain
    // records.
    wmf.replace("WMFC", "____");
    const Result<Metafile> plain = Metafile::fromWmf(wmf);
    ASSERT_TRUE(plain);
    EXPECT_LT(difference(painted(*plain, nullptr, hidden.size()), hidden), 0.5);

    // Without its first 22 bytes it has no size of its own.
    const Result<Metafile> sizeless = Metafile::fromWmf(wmf.mid(22));
    ASSERT_TRUE(sizeless);
    // Without a size the width becomes 100 mm and the height follows from the proportions of the
    // drawing, here two thirds of it.
    EXPECT_NEAR(sizeless->sizeMm().width(), 100, 0.01);
    EXPECT_NEAR(sizeless->sizeMm().height(), 66.67, 0.1);
    // A size handed in goes before that fallback.
    EXPECT_EQ(Metafile::fromWmf(wmf.mid(22), QSizeF(30, 20))->sizeMm(), QSizeF(30, 20));
}

TEST(Metafile, ARecordedPageLooksAsOnScreen)
{
    const Metafile metafile = recordedPage();
    EXPECT_EQ(metafile.sizeMm(), QSizeF(90, 50));
    EXPECT_TRUE(Metafile::fromEmf(metafile.emf()));
    QImage direct(900, 500, QImage::Format_RGB32);
    direct.fill(Qt::white);
    QPainter painter(&direct);
    // The same step from 0.01 mm to pixels that painted() makes for the metafile, so both images
    // are 900 × 500 pixels for 90 × 50 mm.
    painter.scale(0.1, 0.1);
    drawPage(painter);
    painter.end();
    EXPECT_LT(difference(painted(metafile), direct), 0.6);
}

TEST(Metafile, RecordingKeepsTextsAndLines)
{
    QString texts;
    int pictures = 0;
    const Metafile metafile = recordedPage();
    EmfRecords records(metafile.emf());
    for (EmfRecord r; records.next(r);) {
        if (r.type == Emr::ExtTextOutW) {
            // The record holds the number of characters at byte 44 and the place of the text at
            // byte 48. Each character takes two bytes, so the six of the page take 12; the product
            // is formed in 64 bits, where no 32-bit count can overflow it.
            const QByteArray text = r.data.part(r.data.u32(48), 2 * quint64(r.data.u32(44))).view().toByteArray();
            texts += QString::fromUtf16(reinterpret_cast<const char16_t *>(text.constData()), text.size() / 2);
        }
        pictures += r.type == Emr::StretchDiBits;
    }
    EXPECT_EQ(texts, u"回転した文字"_s);
    EXPECT_EQ(pictures, 1); // the gradient

    // And so does a PDF made of it.
    QTemporaryDir folder;
    // The block below ends the painter and then the writer, in the reverse order of their
    // declaration, so the PDF is complete before it is read.
    const QString path = folder.filePath(u"page.pdf"_s);
    {
        QPdfWriter pdf(path);
        QPainter painter(&pdf);
        Metafile::load(data("lines.emf"))->paint(painter, QRectF(0, 0, 6000, 4000));
    }
    QFile file(path);
    ASSERT_TRUE(file.open(QIODevice::ReadOnly));
    EXPECT_FALSE(file.readAll().contains("/Subtype /Image"));
}

TEST(Metafile, RecordedTextsAndAreasHaveOnlyTheirOwnColours)
{
    MetafileRecorder recorder({50, 20});
    QPainter painter(&recorder);
    QFont font(u"IPAGothic"_s);
    font.setPixelSize(800);
    painter.setFont(font);
    // The area begins at pixel 300. Yellow and white both have full green, so a dark outline along
    // that edge would show as a drop in green, which the loop at the end looks for.
    painter.fillRect(3000, 500, 1000, 1000, Qt::yellow);
    painter.save();
    painter.setPen(Qt::red);
    recorder.drawText(painter, {500, 1000}, u"■"_s, {800});
    painter.restore();
    // Since restore() nothing has gone through the painter. Black is right here because drawText()
    // first draws an empty path, which brings the restored pen to the engine; otherwise the red of
    // the first letter would stay in force.
    recorder.drawText(painter, {500, 1900}, u"■"_s, {800});
    painter.end();
    const QImage image = painted(recorder.finish());
    EXPECT_EQ(image.pixelColor(90, 70), QColor(Qt::red));
    EXPECT_EQ(image.pixelColor(90, 160), QColor(Qt::black));
    for (int x = 297; x < 303; ++x)
        EXPECT_GT(image.pixelColor(x, 100).green(), 200) << "no frame";
}

TEST(Metafile, BoldTextsAreBoldInEverySize)
{
    // Adds up the darkness of all pixels, 0 for a white one and 255 for a black one, so thicker
    // strokes give a larger sum.
    const auto ink = [](bool isBold, int size) {
        MetafileRecorder recorder({100, 30});
        QPainter painter(&recorder);
        QFont font(u"IPAGothic"_s); // without a bold cut of its own
        font.setPixelSize(size);
        font.setBold(isBold);
        painter.setFont(font);
        // The ends count from the start of the text, not from letter to letter: at size 200 the
        // first H ends at 100 and the second at 200.
        recorder.drawText(painter, {500, 2500}, u"HH"_s, {size / 2., double(size)});
        painter.end();
        const QImage image = painted(recorder.finish());
        qint64 dark = 0;
        for (int y = 0; y < image.height(); ++y)
            for (int x = 0; x < image.width(); ++x)
                dark += 255 - qGray(image.pixel(x, y));
        return double(dark);
    };
    // At ten units a pixel these are letters of 20, 70 and 240 pixels.
    for (const int size : {200, 700, 2400}) {
        // Bold must add at least 15 % of ink. The upper limit catches letters that were thickened
        // too much, as when small ones are made from a bolder picture.
        EXPECT_GT(ink(true, size), 1.15 * ink(false, size)) << size;
        EXPECT_LT(ink(true, size), 1.8 * ink(false, size)) << size;
    }
}

// The system cannot make pictures of such letters, and a drawing can squeeze its texts as it likes.
TEST(Metafile, LettersMayBePressedFlat)
{
    MetafileRecorder recorder({100, 30});
    QPainter recording(&recorder);
    QFont font(u"IPAGothic"_s);
    font.setPixelSize(60);
    recording.setFont(font);
    recorder.drawText(recording, {0, 0}, u"A"_s, {60});
    recording.end();
    const Metafile flat = recorder.finish();
    // There is nothing to compare: the test passes if painting comes to an end at each size, so
    // the image is not even filled first.
    for (const double size : {1., 1.2, 1.5}) {
        QImage image(300, 300, QImage::Format_RGB32);
        QPainter painter(&image);
        // Both axes fall nearly on one horizontal line: a step of 1 across moves 6 to the right
        // and 0.002 up, a step of 1 down moves 14 to the right and 0.0008 down. The letters become
        // wide but have almost no height.
        painter.setTransform(QTransform(6.01299, -0.00194542, 14.0973, 0.000829793, 150, 10) * size);
        flat.paint(painter, QRectF(0, 0, 10000, 3000));
    }
}

TEST(Metafile, FiguresOfOnePathStayApart)
{
    QPainterPath dashes(QPointF(0, 500));
    dashes.lineTo(1000, 500);
    dashes.moveTo(2000, 500);
    dashes.lineTo(3000, 500);
    MetafileRecorder recorder({30, 10});
    QPainter painter(&recorder);
    painter.setPen(QPen(Qt::black, 100));
    painter.drawPath(dashes);
    painter.end();
    const QImage image = painted(recorder.finish());
    EXPECT_EQ(image.pixelColor(50, 50), Qt::black);
    // The gap lies between 1000 and 2000, so pixel 150 is its middle. It would be black if the
    // second moveTo() were recorded as a line.
    EXPECT_EQ(image.pixelColor(150, 50), Qt::white);
    EXPECT_EQ(image.pixelColor(250, 50), Qt::black);
}

TEST(Metafile, PaintingObeysThePainter)
{
    // The clip leaves the left half of a red rectangle that covers the whole drawing, so a look at
    // the colour tells where that half went.
    const Metafile metafile = drawing([](EmfWriter &emf) {
        emf.record(Emr::IntersectClipRect, {0, 0, 5000, 5000});
        emf.record(Emr::CreateBrush, {1, 0, 0x0000FF, 0});
        emf.record(Emr::SelectObject, {1});
        rectangle(emf, 0, 0, 10000, 5000);
    });
    QImage image(200, 200, QImage::Format_RGB32);
    image.fill(Qt::white);
    QPainter painter(&image);
    painter.setClipRect(0, 0, 200, 50);
    painter.translate(200, 0);
    painter.rotate(90); // the drawing's left half lies above now
    // The painter maps (x, y) to (200 - y, x). Pixel (150, 20) is thus point (20, 50) of the
    // drawing, within the red half. Pixel (150, 70) is (70, 50), red too but below the painter's
    // clip at 50. Pixel (50, 20) is (20, 150), outside the target of 200 × 100.
    metafile.paint(painter, QRectF(0, 0, 200, 100));
    EXPECT_EQ(image.pixelColor(150, 20), QColor(Qt::red));
    EXPECT_EQ(image.pixelColor(150, 70), QColor(Qt::white)); // outside the painter's clip
    EXPECT_EQ(image.pixelColor(50, 20), QColor(Qt::white));
    painter.resetTransform();
    painter.setClipping(false);
    image.fill(Qt::white);
    // A negative width runs from x = 200 to the left, so the red left half lands between 100 and
    // 200.
    metafile.paint(painter, QRectF(200, 0, -200, 100)); // mirrored
    EXPECT_EQ(image.pixelColor(150, 50), QColor(Qt::red));
    EXPECT_EQ(image.pixelColor(50, 50), QColor(Qt::white));
}

TEST(Metafile, ListsTheColoursThatAreReallyUsed)
{
    // Colours in records have red in the lowest byte, the reverse of Qt's QRgb.
    constexpr quint32 red = 0x0000FF, green = 0x00FF00, blue = 0xFF0000;
    const auto pen = [](EmfWriter &emf, quint32 handle, quint32 color, quint32 style = 0) {
        emf.record(Emr::CreatePen, {handle, style, 1, 0, color});
    };
    struct Case
    {
        const char *name;
        std::function<void(EmfWriter &)> records;
        // The colour and the type number of the record that set it. In these cases 38 comes from
        // pens, 39 from a brush and 25 from the background colour.
        QList<MetaColor> used;
    };
    const Case cases[] = {
        {"the later of two pens",
         [&](EmfWriter &emf) {
             // Neither pen is selected. The later one is expected because a pen counts from its
             // creation on, and the red one is replaced before anything is drawn.
             pen(emf, 1, red);
             pen(emf, 2, blue);
             rectangle(emf);
         },
         {{blue, 38}}},
        {"a pen made early and selected late",
         [&](EmfWriter &emf) {
             // Red is out of use when blue is made, and must still be listed once it is selected
             // again and draws.
             pen(emf, 1, red);
             pen(emf, 2, blue);
             emf.record(Emr::SelectObject, {2});
             rectangle(emf);
             emf.record(Emr::SelectObject, {1});
             rectangle(emf);
         },
         {{blue, 38}, {red, 38}}},
        {"no text, an invisible pen",
         [&](EmfWriter &emf) {
             // Both records are read, but no text uses the first colour and a pen of style 5 draws
             // nothing, so the list stays empty.
             emf.record(Emr::SetTextColor, {red});
             pen(emf, 1, red, 5);
             rectangle(emf);
         },
         {}},
        {"sorted by red, green, blue, one entry a kind",
         [&](EmfWriter &emf) {
             // Brush and pen have the same colour but come from different kinds of record, which
             // gives two entries. The background colour has no red and therefore sorts before
             // them.
             emf.record(Emr::CreateBrush, {2, 0, 0x000010, 0});
             pen(emf, 1, 0x000010);
             emf.record(Emr::SetBkColor, {green | blue});
             rectangle(emf);
         },
         {{green | blue, 25}, {0x000010, 39}, {0x000010, 38}}},
    };
    for (const Case &c : cases) {
        QList<MetaColor> used = drawing(c.records).usedColors();
        // Size and contents are compared apart from the order, since two entries of the same
        // colour may stand either way round.
        EXPECT_EQ(used.size(), c.used.size()) << c.name;
        for (const MetaColor &color : c.used)
            EXPECT_TRUE(used.contains(color)) << c.name << ' ' << color.color;
        // Sorting is checked on QRgb, where red weighs most. The raw numbers of the records would
        // put blue first.
        EXPECT_TRUE(std::ranges::is_sorted(used, {}, [](const MetaColor &m) { return fromColorRef(m.color).rgb(); }))
            << c.name;
    }
}

TEST(Metafile, ReplacedColoursLeaveNoPixelBehind)
{
    const Metafile metafile = recordedPage();
    ColorMap colors;
    // Every listed colour is replaced by the same grey. A colour that usedColors() leaves out
    // keeps its hue and is found by the loop below.
    for (const MetaColor &color : metafile.usedColors())
        colors.entries << ColorMap::Entry{color.color, 0x808080, color.recordType};
    const QImage image = painted(metafile, &colors);
    EXPECT_EQ(image.pixelColor(100, 100), QColor(0x80, 0x80, 0x80)); // was orange
    // Half of 0x80 and half of the white ground, (128 + 255) / 2, give about 0xC0.
    EXPECT_EQ(image.pixelColor(90, 280), QColor(0xC0, 0xC0, 0xC0));  // was half transparent
    // In a grey pixel red equals blue, also where edges blend with white. The loop stops at pixel
    // 640, before the clipped area with the picture, which has colours of its own and begins at
    // 650.
    for (int y = 200; y < 500; ++y) {                                // text, ellipses
        for (int x = 0; x < 640; ++x)
            ASSERT_EQ(qRed(image.pixel(x, y)), qBlue(image.pixel(x, y))) << x << ',' << y;
    }
}

TEST(Metafile, BreaksApartIntoShapes)
{
    QList<MetaShape> shapes;
    const Metafile metafile = drawing([](EmfWriter &emf) {
        emf.record(Emr::MoveTo, {0, 0});
        emf.record(Emr::LineTo, {1000, 0});
        emf.record(Emr::LineTo, {1000, 1000});
        emf.record(Emr::SelectObject, {stockObjects + 8}); // no pen
        emf.record(Emr::SelectObject, {stockObjects + 5}); // no brush
        // With neither pen nor brush this triangle must give no shape, while the rectangle after
        // it does.
        emf.record(Emr::Polygon, {0, 0, 0, 0, 3, 0, 0, 100, 0, 100, 100});
        rectangle(emf);
        // A pen of the drawing's own dashes: 5 units wide, red, with 10 units of line and 10 of
        // gap.
        emf.record(Emr::ExtCreatePen, {1, 0, 0, 0, 0, 0x10007, 5, 0, 0x0000FF, 0, 2, 10, 10});
        emf.record(Emr::SelectObject, {1});
        emf.record(Emr::Polyline, {0, 0, 0, 0, 2, 0, 0, 100, 0});
        emf.record(Emr::SetRop2, {9});
        emf.record(Emr::SelectObject, {stockObjects + 4});
        // There is no source picture: the operation fills 500 × 500 units with the selected brush,
        // and so becomes a shape like any other.
        emf.record(Emr::BitBlt, {0, 0, 0, 0, 0, 0, 500, 500, PatCopy, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0});
    });
    // The target is a tenth of the drawing's 10000 × 5000 units. So the rectangle from 1000 to
    // 2000 is expected from 100 to 200, and the pen of 5 units with a width of 0.5.
    metafile.visit(QRectF(0, 0, 1000, 500), nullptr, [&](const MetaShape &shape) { shapes << shape; });
    ASSERT_EQ(shapes.size(), 4);
    EXPECT_EQ(shapes[0].path.elementCount(), 3); // single lines are one figure
    EXPECT_EQ(shapes[0].type, MetaShape::LineOnly);
    EXPECT_EQ(shapes[1].path.boundingRect(), QRectF(100, 100, 100, 100)); // rectangles always count
    EXPECT_EQ(shapes[2].path.elementCount(), 3);
    EXPECT_EQ(shapes[2].pen.style(), Qt::DashLine);
    EXPECT_EQ(shapes[2].pen.color(), QColor(Qt::red));
    EXPECT_NEAR(shapes[2].pen.widthF(), 0.5, 1e-6);
    // Raster mode 9 is shown as half opacity, as PainterSink does it.
    EXPECT_EQ(shapes[3].opacity, 0.5);

    // Drawn again, the shapes give the drawing.
    for (const char *name : {"fills.emf", "turned.emf", "texts.emf"}) {
        const Metafile whole = *Metafile::load(data(name));
        QImage again(1200, 800, QImage::Format_RGB32);
        again.fill(Qt::white);
        QPainter painter(&again);
        painter.setRenderHint(QPainter::Antialiasing);
        // The shapes arrive in the coordinates of the target, pen widths included, so the painter
        // needs no transformation of its own.
        whole.visit(QRectF(QPointF(), whole.sizeMm() * pixelsPerMm), nullptr, [&](const MetaShape &shape) {
            // The type decides what is drawn, whatever pen or brush the shape carries besides.
            painter.setPen(shape.type == MetaShape::FillOnly ? Qt::NoPen : shape.pen);
            painter.setBrush(shape.type == MetaShape::LineOnly ? Qt::NoBrush : shape.brush);
            painter.drawPath(shape.path);
        });
        painter.end();
        EXPECT_LT(difference(again, painted(whole, nullptr, again.size())), 1) << name;
    }
}

TEST(Metafile, CutFilesGiveAnError)
{
    for (const char *name : {"fills.emf", "texts.emf", "lines.wmf", "fills.wmf"}) {
        const QByteArray whole = bytesOf(name);
        // An EMF begins with a record of type 1, lowest byte first. A WMF without the 22 bytes in
        // front begins with 1 as well, so a WMF added to these lists needs them.
        const bool isEmf = whole.startsWith('\1');
        // Cuts at every byte of the first 600 and the last 100, and at every 37th between to save
        // time. As 37 is odd, those cuts fall on all places within a number of two or four bytes.
        for (qsizetype size = 0; size < whole.size(); size += size < 600 || size > whole.size() - 100 ? 1 : 37) {
            const QByteArray cut = whole.first(size);
            ASSERT_FALSE(isEmf ? Metafile::fromEmf(cut) : Metafile::fromWmf(cut)) << name << ' ' << size;
        }
    }
    EXPECT_TRUE(Metafile::load(data("nothing.emf")).error().is(ErrorCode::NoSuchFile));
    // A file that exists but holds something else gives a different error from one that is
    // missing.
    EXPECT_TRUE(Metafile::load(data("fills-emf.png")).error().is(ErrorCode::NoMetafile));
}

TEST(Metafile, ImpossibleNumbersDoNoHarm)
{
    // Every number of every record in turn at its limits: it may draw nonsense, but must come to an end.
    for (const char *name : {"fills.emf", "lines.wmf"}) {
        const QByteArray whole = bytesOf(name);
        const bool isEmf = whole.startsWith('\1');
        // The numbers of an EMF mostly have four bytes, those of a WMF two. The loop starts behind
        // the first number, which tells the two kinds apart.
        const int step = isEmf ? 4 : 2;
        QImage image(30, 20, QImage::Format_RGB32);
        for (qsizetype at = step; at + step <= whole.size(); at += step) {
            QByteArray damaged = whole;
            // Numbers in odd places become -1, those in even places the largest positive value.
            // Adding 4 - step skips to the end of the literal: a WMF takes its last two bytes, FF
            // 7F, which read as 32767.
            damaged.replace(at, step, (at / step % 2 ? "\xFF\xFF\xFF\xFF" : "\xFF\xFF\xFF\x7F") + 4 - step, step);
            // The reader may refuse a damaged file or accept it; both are fine, and what it
            // accepts is painted and searched for colours.
            if (const Result<Metafile> metafile = isEmf ? Metafile::fromEmf(damaged) : Metafile::fromWmf(damaged)) {
                QPainter painter(&image);
                metafile->paint(painter, image.rect());
                metafile->usedColors();
            }
        }
    }
}

TEST(Metafile, TextsMayBeStretchedWithoutLimit)
{
    const Metafile metafile = *Metafile::load(data("texts.emf"));
    QImage image(300, 200, QImage::Format_RGB32);
    for (const double stretch : {1e3, 1e7}) {
        QPainter painter(&image);
        // The two factors cancel in the determinant, so a measure by area would find an ordinary
        // scale of 1. The length of the longer axis shows the stretching.
        painter.scale(stretch, 1 / stretch);
        metafile.paint(painter, image.rect()); // the system's own letters end the program here
    }
}

TEST(Metafile, EachGradientKeepsItsOutline)
{
    // Gradients come as figures that invert, the outline in black, and the same figures again. The way back to plain
    // drawing may be an older state.
    const Metafile metafile = drawing([](EmfWriter &emf) {
        constexpr quint32 invert = 7, copy = 13;
        emf.record(Emr::CreateBrush, {1, 0, 0x0000FF, 0});
        emf.record(Emr::SelectObject, {stockObjects + 8}); // no pen
        for (const quint32 left : {0, 5000}) {
            emf.record(Emr::SaveDc);
            // The first turn inverts and draws the black ellipse, the second one inverts again and
            // stops. Where two inversions with red meet, white comes back; where black lies
            // between them, red remains.
            for (const bool again : {false, true}) {
                emf.record(Emr::SetRop2, {invert});
                emf.record(Emr::SelectObject, {1});
                rectangle(emf, int(left), 0, int(left) + 5000, 5000);
                if (again)
                    break;
                emf.record(Emr::SetRop2, {copy});
                emf.record(Emr::SelectObject, {stockObjects + 4}); // a black brush
                emf.record(Emr::Ellipse, {left, 0, left + 5000, 5000});
            }
            // -1 goes back to the state saved last. That ends the inverting mode without a SetRop2
            // record.
            emf.record(Emr::RestoreDc, {quint32(-1)});
        }
    });
    const QImage image = painted(metafile);
    // One round for each gradient, 500 pixels wide: the middle lies in the ellipse, the point near
    // the corner outside it.
    for (const int left : {0, 500}) {
        EXPECT_EQ(image.pixelColor(left + 250, 250), QColor(Qt::red)) << left;
        EXPECT_EQ(image.pixelColor(left + 20, 20), QColor(Qt::white)) << left;
    }
}

TEST(Metafile, TextsOfEveryCharacterSet)
{
    // Writes 16-bit numbers with the lowest byte first, as a WMF holds them; negative ones come
    // out in two's complement.
    const auto words = [](std::initializer_list<int> values) {
        QByteArray bytes;
        for (const int value : values)
            bytes.append(char(value)).append(char(value >> 8));
        return bytes;
    };
    const auto record = [&](int function, QByteArray parameters) {
        // Records are measured in 16-bit words, so an odd number of bytes gets a zero behind it.
        // The size counts its own two words and the function too: 4 bytes of parameters make 3 + 2
        // = 5.
        parameters.append(parameters.size() % 2, '\0');
        const int size = 3 + int(parameters.size()) / 2;
        return words({size, 0, function}) + parameters;
    };
    const auto painted = [&](int charset, const QByteArray &text, const QByteArray &room) {
        // The character set is the high byte of its word, hence the shift by 8. The length of 10
        // keeps the zero that ends the name.
        const QByteArray font = words({-300, 0, 0, 0, 400, 0, charset << 8, 0, 0}) + QByteArray("MS Gothic\0", 10);
        // Parameters stand in reverse order, height before width: 1400 × 400 units on 140 × 40 mm.
        // The font is the first object made and so is selected as number 0. The length of the text
        // counts bytes, not characters.
        const QByteArray wmf = words({1, 9, 0x300, 0, 0, 1, 200, 0, 0}) + record(0x20C, words({400, 1400})) +
                               record(0x2FB, font) + record(0x12D, words({0})) +
                               record(0xA32, words({50, 50, int(text.size()), 0}) + text + room) + record(0, {});
        const Result<Metafile> metafile = Metafile::fromWmf(wmf, {140, 40});
        EXPECT_TRUE(metafile) << charset;
        QImage image(280, 80, QImage::Format_RGB32);
        image.fill(Qt::white);
        QPainter painter(&image);
        if (metafile)
            metafile->paint(painter, image.rect());
        return image;
    };
    // The same two characters, a little apart; the room of both bytes stands with the first.
    const QByteArray room = words({400, 0, 400, 0});
    const QImage wanted = painted(128, "\x8a\xbf\x8e\x9a", room);
    // Guards the comparisons that follow: if no letters were painted, all images would be equal
    // and those would pass.
    EXPECT_NE(wanted, painted(128, "\x8a\xbf", room));
    EXPECT_EQ(painted(134, "\x9d\x68\xd7\xd6", room), wanted);
    EXPECT_EQ(painted(136, "\xba\x7e\xa6\x72", room), wanted);
    EXPECT_EQ(GdiCharset::decode("\xcf\xf0\xe8", 204), u"При"_s);
    // The literal is split because a hexadecimal escape takes every hexadecimal digit after it,
    // and the letter a is one.
    EXPECT_EQ(GdiCharset::decode("\x93"
                                 "a\x94",
                                 GdiCharset::Western),
              u"“a”"_s);
}
