/*
 * Paints small pictures with each kind of gradation and checks grey values at chosen pixels, then
 * checks the PDF output and the stored record. The helpers run black to white, so a pixel's grey
 * value tells directly how far along the course it lies. Drawing goes through CGradation::Prepare,
 * while the record is checked by reading bytes into a CGradationInfo and writing it out again.
 */
#include "imaging/Gradation.h"
#include "platform/Archive.h"

#include <QBuffer>
#include <QImage>
#include <QPainter>
#include <QPdfWriter>

#include <gtest/gtest.h>

namespace {

QImage painted(const CGradationInfo &info, QSize size = {100, 60})
{
    QImage image(size, QImage::Format_RGB32);
    // Blue has a qGray of 39, which fits neither the dark nor the light limit, so a pixel that
    // Prepare leaves unpainted fails the test.
    image.fill(Qt::blue);
    QPainter painter(&image);
    CGradation::Prepare(painter, QRectF({}, QSizeF(size)), info);
    return image;
}

CGradationInfo blackToWhite(GradationKind kind, int midPoint = 50)
{
    return {.kind = kind, .color1 = Qt::black, .color2 = Qt::white, .midPoint = midPoint};
}

} // namespace

TEST(Gradation, EveryKindRunsItsWay)
{
    struct Case
    {
        GradationKind kind;
        QPoint dark, light;
    };
    // The circle reaches colour 2 in the corners, the square rings already at the edges, and the
    // fan opposite the side where it starts.
    for (const auto &[kind, dark, light] : {Case{GradationKind::LeftToRight, {0, 30}, {99, 30}},
                                            {GradationKind::RightToLeft, {99, 30}, {0, 30}},
                                            {GradationKind::TopToBottom, {50, 0}, {50, 59}},
                                            {GradationKind::BottomToTop, {50, 59}, {50, 0}},
                                            {GradationKind::FromTopLeft, {0, 0}, {99, 59}},
                                            {GradationKind::FromTopLeftOld, {0, 0}, {99, 59}},
                                            {GradationKind::FromTopRight, {99, 0}, {0, 59}},
                                            {GradationKind::FromBottomLeft, {0, 59}, {99, 0}},
                                            {GradationKind::FromBottomRight, {99, 59}, {0, 0}},
                                            {GradationKind::SquareRings, {50, 30}, {0, 30}},
                                            {GradationKind::Circle, {50, 30}, {0, 0}},
                                            {GradationKind::Fan, {99, 30}, {0, 30}}}) {
        const QImage image = painted(blackToWhite(kind));
        EXPECT_LE(qGray(image.pixel(dark)), 8) << int(kind);
        EXPECT_NEAR(qGray(image.pixel(light)), 252, 6) << int(kind); // 99 % of the way
    }
}

// With m = 0.8 on a width of 100, the pixel at x = 20 should have 0.8 of 255, which is 204.
TEST(Gradation, MidPointBendsTheCourse)
{
    // At 1 - m of the way, m of colour 2 is reached.
    EXPECT_NEAR(qGray(painted(blackToWhite(GradationKind::LeftToRight, 80)).pixel(20, 30)), 204, 5);
    EXPECT_EQ(painted(blackToWhite(GradationKind::LeftToRight, 0)),
              painted(blackToWhite(GradationKind::LeftToRight, 1)));
}

TEST(Gradation, StaysVectorInPdf)
{
    for (int kind = 0; kind <= 11; ++kind) {
        QBuffer file;
        file.open(QIODevice::WriteOnly);
        QPdfWriter writer(&file);
        QPainter painter(&writer);
        CGradation::Prepare(painter, {0, 0, 1000, 800}, blackToWhite(GradationKind(kind)));
        // The PDF is complete in the buffer only after the painter has ended.
        painter.end();
        EXPECT_FALSE(file.data().contains("/Subtype /Image")) << kind;
    }
}

TEST(Gradation, RecordOf14Bytes)
{
    // The last byte, aa, belongs to colour 2 but is no part of the colour: it comes back as 00
    // below.
    const QByteArray stored = QByteArray::fromHex("0000030001000099cc00010203aa"); // colour 1, then colour 2
    CArchive in(stored);
    CGradationInfo info;
    info.Serialize(in);
    EXPECT_EQ(info.kind, GradationKind::FromTopLeftOld);
    EXPECT_EQ(info.color1, QColor(0x00, 0x99, 0xcc));
    QBuffer out;
    out.open(QIODevice::WriteOnly);
    CArchive archive(&out);
    info.Serialize(archive);
    // Closing comes before the comparison, so that all that was written has reached the buffer.
    EXPECT_TRUE(archive.Close());
    EXPECT_EQ(out.data(), QByteArray::fromHex("0000030001000099cc0001020300"));
}
