/*
 * Builds a small metafile whose drawing stands only in EMF+ records and checks what comes out when
 * it is painted. Numbers packs the data of one record, record() wraps that in an ordinary comment
 * record, and drawing() strings these into a file of 1000 × 500 pixels. painted() renders onto an
 * image of just that size, so coordinates in the records are also those of the pixels tested. The
 * second test damages the same file one word at a time and needs only to run through.
 */
#include "platform/Metafile.h"
#include "platform/metafile/EmfWriter.h"

#include <QBuffer>
#include <QPainter>

#include <gtest/gtest.h>

using namespace Qt::StringLiterals;

namespace {

enum { Brush = 1, Pen = 2, Path = 3, Image = 5, Font = 6 };

// Numbers behind one another: whole ones of 16 and 32 bits, broken ones, texts.
class Numbers
{
public:
    Numbers &u(std::initializer_list<quint32> values)
    {
        for (const quint32 value : values)
            m_emf.put(value);
        return *this;
    }
    Numbers &f(std::initializer_list<double> values)
    {
        for (const double value : values)
            m_emf.put(float(value));
        return *this;
    }
    Numbers &text(const QString &text)
    {
        for (const QChar c : text)
            m_emf.put(quint16(c.unicode()));
        return *this;
    }
    Numbers &bytes(const QByteArray &bytes)
    {
        m_emf.put(bytes);
        return *this;
    }
    // Pads to a multiple of 4: 10 bytes get 2 zeros, while 12 get none because of the outer
    // remainder.
    QByteArray data() const { return m_emf.records() + QByteArray((4 - m_emf.records().size() % 4) % 4, '\0'); }

private:
    EmfWriter m_emf;
};

void record(EmfWriter &emf, quint16 type, quint16 flags, const QByteArray &data = {})
{
    emf.begin(Emr::Comment);
    // The 16 bytes ahead of the data are the signature (4), type and flags (2 each) and two sizes
    // (4 each). The inner size leaves out the signature, hence 12.
    emf.put(quint32(16 + data.size())).put(QByteArray(emfPlusComment, 4));
    emf.put(type).put(flags).put(quint32(12 + data.size())).put(quint32(data.size())).put(data);
    emf.end();
}

// 100 × 50 mm at 10 pixels a millimetre.
QByteArray drawing()
{
    constexpr quint32 version = 0xDBC01002, red = 0xFFFF0000, blue = 0xFF0000FF, yellow = 0xFFFFFF00;
    constexpr quint16 isColor = 0x8000;
    EmfWriter emf;
    record(emf, 0x4001, 0, Numbers().u({version, 1, 254, 254}).data());
    record(emf, 0x4030, 2, Numbers().f({1}).data()); // pixels
    record(emf, 0x400A, isColor, Numbers().u({0x80FF0000, 1}).f({50, 50, 200, 100}).data());

    const auto solid = [&](quint32 color) { return Numbers().u({version, 0, color}).data(); };
    // The high byte of the flags is the kind of object, the low one its slot: Pen << 8 | 1 is
    // 0x0201. Later records draw with it by that slot.
    record(emf, 0x4008, Pen << 8 | 1, Numbers().u({version, 0, 0, 2}).f({10}).bytes(solid(blue)).data());
    record(emf, 0x400D, 1, Numbers().u({3}).f({50, 250, 150, 200, 250, 250}).data());

    const Numbers gradient = Numbers().u({version, 4, 0, 4}).f({300, 50, 200, 100}).u({yellow, blue, 0, 0});
    record(emf, 0x4008, Brush << 8 | 2, gradient.data());
    // The length has to be given, since the leading zero would end a C string.
    const QByteArray types("\0\1\1\x81", 4);
    record(emf, 0x4008, Path << 8 | 3,
           Numbers().u({version, 4, 0}).f({300, 50, 500, 50, 500, 150, 300, 150}).bytes(types).data());
    record(emf, 0x4014, 3, Numbers().u({2}).data());

    QImage green(8, 8, QImage::Format_RGB32);
    green.fill(Qt::green);
    QBuffer png;
    green.save(&png, "PNG");
    record(emf, 0x4008, Image << 8 | 4, Numbers().u({version, 1, 0, 0, 0, 0, 1}).bytes(png.data()).data());
    record(emf, 0x401A, 4, Numbers().u({0, 2}).f({0, 0, 8, 8, 600, 50, 100, 100}).data());

    const QString face = u"IPAGothic"_s, text = u"文字"_s;
    record(emf, 0x4008, Font << 8 | 5,
           Numbers().u({version}).f({100}).u({2, 0, 0, quint32(face.size())}).text(face).data());
    // 63 is the last of the player's 64 slots; nothing is stored there, so the text refers to an
    // empty object.
    record(emf, 0x401C, isColor | 5,
           Numbers().u({red, 63, quint32(text.size())}).f({300, 250, 400, 150}).text(text).data());
    record(emf, 0x4002, 0);
    return emf.finish(QRectF(0, 0, 10000, 5000), 10, 0);
}

QImage painted(const Metafile &metafile)
{
    QImage image(1000, 500, QImage::Format_RGB32);
    image.fill(Qt::white);
    QPainter painter(&image);
    metafile.paint(painter, image.rect());
    return image;
}

} // namespace

TEST(EmfPlusPlayer, PlaysFilesWithNoOtherRecords)
{
    const Result<Metafile> metafile = Metafile::fromEmf(drawing());
    ASSERT_TRUE(metafile);
    const QImage image = painted(*metafile);
    // Alpha 0x80 is 128 of 255, which lets 127 of the white through in green and blue.
    EXPECT_EQ(image.pixelColor(100, 100), QColor(255, 127, 127)); // half transparent
    EXPECT_EQ(image.pixelColor(100, 225), QColor(Qt::blue));
    // 10 of 200 pixels into the gradient about 95% of the yellow is left, some 242 of red.
    EXPECT_GT(image.pixelColor(310, 100).red(), 230);
    EXPECT_GT(image.pixelColor(490, 100).blue(), 230);
    EXPECT_EQ(image.pixelColor(650, 100), QColor(Qt::green));
    int inked = 0;
    for (int y = 250; y < 350; ++y) {
        for (int x = 300; x < 500; ++x)
            inked += image.pixelColor(x, y) == QColor(Qt::red);
    }
    EXPECT_GT(inked, 1000); // both characters, 100 pixels high
    EXPECT_LT(inked, 6000);
}

TEST(EmfPlusPlayer, ImpossibleNumbersDoNoHarm)
{
    const QByteArray whole = drawing();
    // Starts at the size field of the first record behind the 108-byte header. Words at multiples
    // of 8 become 0x7FFFFFFF, the others 0xFFFFFFFF: the largest integer and -1, and no number at
    // all when read as a float.
    for (qsizetype at = 112; at + 4 <= whole.size(); at += 4) {
        QByteArray damaged = whole;
        damaged.replace(at, 4, at % 8 ? "\xFF\xFF\xFF\xFF" : "\xFF\xFF\xFF\x7F", 4);
        if (const Result<Metafile> metafile = Metafile::fromEmf(damaged))
            painted(*metafile);
    }
}
