/*
 * Checks the bitmap code in both directions. Pictures from toDib go back through fromDib, and Qt's
 * own BMP reader and writer serve as an independent measure. Forms that toDib does not write are
 * spelled out as bytes with the helper numbers. The rest feeds in cut, oversized or foreign data
 * and expects an error instead of a picture.
 */
#include "platform/Dib.h"

#include <QBuffer>
#include <QtEndian>

#include <gtest/gtest.h>

namespace {

QImage sample()
{
    // With 13 pixels, rows of 1, 8 and 24 bits all need padding. The row y = 2 is fully
    // transparent, to show what each depth does with alpha.
    QImage image(13, 5, QImage::Format_ARGB32);
    for (int y = 0; y < 5; ++y) {
        for (int x = 0; x < 13; ++x)
            image.setPixel(x, y, qRgba(x * 19, y * 50, 255 - x * 10, y == 2 ? 0 : 255));
    }
    image.setDotsPerMeterX(11811);
    image.setDotsPerMeterY(11811);
    return image;
}

// Strings the values together as little-endian 32-bit numbers. Two 16-bit fields share one value,
// the first in the low half: 1 | 24 << 16.
QByteArray numbers(std::initializer_list<quint32> values)
{
    QByteArray bytes;
    for (const quint32 value : values) {
        const quint32 stored = qToLittleEndian(value);
        bytes.append(reinterpret_cast<const char *>(&stored), 4);
    }
    return bytes;
}

} // namespace

TEST(Dib, IsABmpFileWithoutItsFirst14Bytes)
{
    const QImage flat = sample().convertToFormat(QImage::Format_RGB32);
    QBuffer file;
    file.open(QIODevice::WriteOnly);
    flat.save(&file, "BMP");
    const Result<QImage> read = fromDib(file.data().mid(14));
    ASSERT_TRUE(read);
    EXPECT_EQ(read->convertToFormat(QImage::Format_RGB32), flat);

    // Builds the 14 bytes of a file header by hand: 2 letters, 8 zeros and the offset 54, which is
    // 14 + 40 as 24 bits need no palette.
    QByteArray ours = QByteArray("BM") + QByteArray(8, '\0') + numbers({54}) + toDib(flat);
    EXPECT_EQ(QImage::fromData(ours, "BMP").convertToFormat(QImage::Format_RGB32), flat);
    EXPECT_EQ(fromDib(ours)->dotsPerMeterX(), 11811);
}

TEST(Dib, EveryDepthKeepsWhatItCanHold)
{
    EXPECT_EQ(fromDib(toDib(sample(), 32)).value_or({}), sample());
    EXPECT_EQ(fromDib(toDib(sample(), 24))->pixel(3, 2), qRgb(255, 255, 255)); // transparent lies on white
    // At 9 pixels the last one falls into the second byte of its row.
    QImage two(9, 3, QImage::Format_Mono);
    two.setColorTable({qRgb(10, 20, 30), qRgb(200, 100, 0)});
    two.fill(0);
    two.setPixel(8, 1, 1);
    EXPECT_EQ(fromDib(toDib(two, 1))->pixel(8, 1), qRgb(200, 100, 0));
    EXPECT_EQ(fromDib(toDib(two, 8))->pixel(7, 1), qRgb(10, 20, 30));
}

TEST(Dib, ReadsTheOldAndThePackedForms)
{
    struct Case
    {
        const char *name;
        QByteArray dib;
        QRgb topLeft, bottomRight;
    };
    const QRgb red = qRgb(255, 0, 0), green = qRgb(0, 255, 0);
    const QByteArray colors = numbers({0xFF0000, 0x00FF00});
    // Stored rows run from the bottom up except in the last case, so the first bytes describe the
    // bottom row. In the 8-bit runs, three plain pixels meet a row of two: the third is dropped
    // and a padding byte follows.
    const Case cases[] = {
        {"12-byte header",
         numbers({12, 2 | 2 << 16, 1 | 1 << 16}) + QByteArray("\0\0\xFF\0\xFF\0", 6) +
             QByteArray("\x40\0\0\0\0\0\0\0", 8),
         red, green},
        {"run lengths of 8 bits",
         numbers({40, 2, 2, 1 | 8 << 16, 1, 0, 0, 0, 2, 0}) + colors +
             QByteArray("\x02\x01\0\0\0\x03\0\x01\0\0\0\x01", 12),
         red, green},
        {"run lengths of 4 bits",
         numbers({40, 2, 2, 1 | 4 << 16, 2, 0, 0, 0, 2, 0}) + colors + QByteArray("\x02\x01\0\0\x02\0\0\x01", 8), red,
         green},
        {"16 bits, 5-6-5, top row first",
         numbers({40, 1, quint32(-2), 1 | 16 << 16, 3, 0, 0, 0, 0, 0, 0xF800, 0x7E0, 0x1F}) + numbers({0xF800, 0x7E0}),
         red, green},
    };
    for (const Case &c : cases) {
        const Result<QImage> image = fromDib(c.dib);
        ASSERT_TRUE(image) << c.name;
        EXPECT_EQ(image->pixel(0, 0), c.topLeft) << c.name;
        EXPECT_EQ(image->pixel(image->width() - 1, image->height() - 1), c.bottomRight) << c.name;
    }
}

TEST(Dib, DamagedOnesGiveAnError)
{
    for (const int bits : {1, 8, 24, 32}) {
        // At 16 pixels only the 1-bit rows have padding, 2 bytes of 4. Without those last 2 bytes
        // the picture is still complete, hence the exception below.
        const QByteArray whole = toDib(sample().scaled(16, 5), bits);
        for (qsizetype size = 0; size < whole.size(); ++size) {
            if (bits == 1 && size > whole.size() - 3)
                continue; // only padding is missing
            EXPECT_FALSE(fromDib(whole.first(size))) << bits << " bits, " << size;
        }
    }
    const quint32 most = 0x7FFFFFFF;
    EXPECT_FALSE(fromDib(numbers({40, most, most, 1 | 24 << 16, 0, 0, 0, 0, 0, 0})));
    // 900 million pixels pass the general limit, so the check in readRuns must catch this. The
    // palette takes 1024 of the 1100 bytes, and the 76 left allow at most 78 * 256 = 19968 pixels.
    EXPECT_FALSE(fromDib(numbers({40, 30000, 30000, 1 | 8 << 16, 1, 0, 0, 0, most, 0}) + QByteArray(1100, '\x01')));
    // As a signed number this height is -2147483648, whose sign must go without overflow before
    // the size is refused.
    EXPECT_FALSE(fromDib(numbers({40, 1, 0x80000000, 1 | 24 << 16, 0, 0, 0, 0, 0, 0, 0})));
}

// Some formats can have other files read, or run scripts.
TEST(Dib, OnlyPlainPicturesStandInPlaceOfPixels)
{
    QImage green(8, 8, QImage::Format_RGB32);
    green.fill(Qt::green);
    // BMP goes back through fromDib, while the other two reach QImageReader.
    for (const char *format : {"PNG", "JPEG", "BMP"}) {
        QBuffer file;
        file.open(QIODevice::WriteOnly);
        ASSERT_TRUE(green.save(&file, format));
        EXPECT_TRUE(decodePacked(file.data())) << format;
    }
    // The list of known formats refuses this even where Qt has a plugin that reads SVG.
    EXPECT_FALSE(decodePacked("<svg xmlns='http://www.w3.org/2000/svg' width='8' height='8'/>"));
}
