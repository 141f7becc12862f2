/*
 * Builds compound files byte by byte, puts them into OLE objects by way of an archive, and checks
 * what is drawn, cropped, saved and named. The helpers build on one another: numbers become
 * entries, entries and a picture stream become a file, and the file becomes an object on a page.
 * The last test feeds the compound file reader with shortened and altered files.
 */
#include "editor/document/MultiDoc.h"
#include "editor/document/PageRenderer.h"
#include "editor/drawobj/StoredValues.h"
#include "editor/image/DrawOleObj.h"
#include "platform/CompoundFile.h"
#include "platform/Dib.h"

#include <QBuffer>
#include <QPainter>
#include <QTemporaryDir>

#include <gtest/gtest.h>

using namespace Qt::StringLiterals;

namespace {

QByteArray words(std::initializer_list<quint32> numbers)
{
    QByteArray bytes;
    for (const quint32 number : numbers)
        bytes.append(reinterpret_cast<const char *>(&number), 4);
    return bytes;
}

void put(QByteArray &bytes, qsizetype at, const QByteArray &part)
{
    bytes.replace(at, part.size(), part);
}

// A directory entry of 128 bytes. Byte 64 holds the length of the name in bytes with its closing
// zero: 4 characters give 10. The left neighbour is set to none.
QByteArray entry(const QString &name, char type, quint32 right, quint32 child, quint32 sector, qsizetype size)
{
    QByteArray bytes(128, '\0');
    put(bytes, 0, QByteArray(reinterpret_cast<const char *>(name.utf16()), name.size() * 2));
    bytes[64] = char(name.size() * 2 + 2);
    bytes[66] = type;
    put(bytes, 68, words({0xFFFFFFFF, right, child}));
    put(bytes, 116, words({sector, quint32(size)}));
    return bytes;
}

// A document with a small stream, which lies among the small sectors, and a large one in sectors of its own.
QByteArray compound(const QByteArray &ole, const QByteArray &presentation)
{
    constexpr quint32 end = 0xFFFFFFFE, table = 0xFFFFFFFD, none = 0xFFFFFFFF;
    const quint32 sectors = quint32(presentation.size() + 511) / 512;
    // The head and sectors 0 to 3, so sector n begins at 512 * (n + 1). The table is one sector of
    // 128 numbers, which leaves 124 sectors, 63488 bytes, for the presentation.
    QByteArray file(512 * 5, '\0');
    put(file, 0, "\xD0\xCF\x11\xE0\xA1\xB1\x1A\xE1");
    put(file, 24, QByteArray::fromHex("3e000300feff09000600"));
    // One table sector, entries from sector 1, streams under 4096 bytes among the small sectors,
    // whose table is one sector, number 2. The last 0 is the number of the table's own sector.
    put(file, 44, words({1, 1, 0, 4096, 2, 1, end, 0, 0}));
    put(file, 80, QByteArray(108 * 4, '\xFF'));
    QByteArray chains = words(
        {table, end, end, end}); // sectors 0 to 3: this table, entries, small table, small sectors
    // The chain of the large stream starts at sector 4: number 4 in the table holds 5, number 5
    // holds 6, and the last one holds the end mark.
    for (quint32 i = 1; i <= sectors; ++i)
        chains += words({i == sectors ? end : 4 + i});
    put(file, 512, chains.leftJustified(512, '\xFF'));
    // The root's child is entry 1, whose right neighbour is entry 2. The root's own stream, 64
    // bytes from sector 3, holds the small sectors, so ole must fit into one of them.
    put(file, 1024,
        entry(u"Root Entry"_s, 5, none, 1, 3, 64) + entry(u"\1Ole"_s, 2, 2, none, 0, ole.size()) +
            entry(u"\2OlePres000"_s, 2, none, none, 4, presentation.size()) + QByteArray(128, '\0'));
    put(file, 1536, words({end}).leftJustified(512, '\xFF'));
    put(file, 2048, ole);
    return file + presentation.leftJustified(qsizetype(sectors) * 512, '\0');
}

// 40 x 40 pixels: red on the left, blue on the right.
QByteArray redAndBlue(quint32 format)
{
    QImage image(40, 40, QImage::Format_RGB32);
    image.fill(Qt::red);
    QPainter(&image).fillRect(20, 0, 20, 40, Qt::blue);
    QByteArray data = toDib(image);
    if (format != 8) {
        MetafileRecorder recorder({20, 20});
        QPainter painter(&recorder);
        painter.fillRect(0, 0, 1000, 2000, Qt::red);
        painter.fillRect(1000, 0, 1000, 2000, Qt::blue);
        painter.end();
        data = recorder.finish().emf();
    }
    // The size is that of the data without the zeros after it. They lift the stream above 4096
    // bytes, so that it is looked for in large sectors, where compound puts it.
    return words({0xFFFFFFFF, format, 4, 1, 0xFFFFFFFF, 2, 0, 2000, 2000, quint32(data.size())}) + data +
           QByteArray(4096, '\0');
}

// As it stands in an old board: the whole picture is twice as wide as the part that shows.
CDrawObj *addOle(CDrawDoc &page, const QByteArray &document)
{
    CDrawItem item;
    item.bytes = words({1, 0, 1, quint32(document.size())}) + document;
    QBuffer buffer;
    buffer.open(QIODevice::WriteOnly);
    CArchive out(&buffer);
    // The base part is written from a plain object and the rest by hand, in the order in which
    // CDrawOleObj::Serialize reads it.
    CDrawOleObj plain;
    plain.SetPosition({100, 100, 500, 500});
    plain.SetLineOn(false);
    plain.CDrawObj::Serialize(out);
    QSize extent(2000, 2000);
    Rect whole(100, 100, 900, 500);
    SerializePlace(out, extent);
    out.WriteObject(&item);
    SerializePlace(out, whole);
    EXPECT_TRUE(out.Close());
    CArchive in(buffer.data());
    auto object = std::make_unique<CDrawOleObj>();
    object->Serialize(in);
    EXPECT_TRUE(in.ok());
    return page.Add(std::move(object));
}

QColor at(const CDrawDoc &page, int x, int y) // 0.1 mm
{
    // 254 dots per inch are 10 per millimetre, so one pixel is one unit of the page.
    return renderPage(page, 254)->pixelColor(x, y);
}

} // namespace

TEST(OleObject, ShowsItsLastPictureAndKeepsEveryByte)
{
    for (const quint32 format : {8U, 14U}) {
        const QByteArray document = compound(words({0x02000001, 0}), redAndBlue(format));
        CMultiDoc board;
        board.OnNewDocument();
        CDrawDoc *page = board.GetFirstShownPage();
        auto *object = static_cast<CDrawOleObj *>(addOle(*page, document));
        // The whole runs from 100 to 900 with the colours meeting at 500, just where the place
        // ends.
        EXPECT_EQ(at(*page, 150, 300), QColor(Qt::red)) << format;
        EXPECT_EQ(at(*page, 480, 300), QColor(Qt::red)) << "the blue half is cropped away";
        EXPECT_EQ(at(*page, 600, 300), QColor(Qt::white));
        EXPECT_EQ(object->GetInfoText(), u" 埋め込み / OLE"_s);

        // Wider, by the handle that crops: no further than the picture reaches.
        object->TrackCropHandle(Handle::Right, {5000, 300}, nullptr);
        EXPECT_EQ(object->GetPositionRef(), Rect(100, 100, 900, 500));
        object->TrackCropHandle(Handle::Left, {300, 300}, nullptr);
        // Moved without a change of size, 600 by 400: the whole still reaches 200 units further
        // left than the place and begins at 100.
        object->MoveTo({300, 600, 900, 1000});
        EXPECT_EQ(object->GetFullRect(), QRectF(100, 600, 800, 400));
        EXPECT_EQ(at(*page, 480, 800), QColor(Qt::red));
        EXPECT_EQ(at(*page, 520, 800), QColor(Qt::blue));

        const QTemporaryDir folder;
        const QString path = folder.filePath(u"ole.dmt"_s);
        ASSERT_TRUE(board.SaveCopy(path));
        QFile file(path);
        ASSERT_TRUE(file.open(QIODevice::ReadOnly));
        EXPECT_TRUE(file.readAll().contains(words({1, 0, 1, quint32(document.size())}) + document));
        CMultiDoc opened;
        ASSERT_TRUE(opened.OnOpenDocument(path));
        EXPECT_EQ(*renderPage(*opened.GetFirstShownPage(), 60), *renderPage(*page, 60));
    }
}

TEST(OleObject, ALinkedOneNamesItsFile)
{
    CMultiDoc board;
    board.OnNewDocument();
    CDrawDoc *page = board.GetFirstShownPage();
    CDrawObj *object = addOle(*page, compound(words({0x02000001, 1}), redAndBlue(8)));
    object->SetTagText(u"/home/shop/見積.xls"_s);
    EXPECT_EQ(object->GetInfoText(), u" リンク / OLE / /home/shop/見積.xls"_s);
}

TEST(CompoundFile, DamagedOnesEndAndGiveNothingWrong)
{
    const QByteArray ole = words({0x02000001, 0}), whole = compound(ole, redAndBlue(8));
    EXPECT_EQ(ReadCompoundStream(whole, u"\1Ole"_s), ole);
    EXPECT_EQ(ReadCompoundStream(whole, u"Ole"_s), QByteArray());
    for (qsizetype length = 0; length < whole.size(); length += 97)
        ReadCompoundStream(whole.first(length), u"\2OlePres000"_s);
    for (qsizetype i = 8; i < 2048; ++i) { // every number of the head and the tables, small, large, and in a circle
        // No result is compared here: the 10200 altered files, read twice each, have to come to an
        // end without a crash.
        for (const char wrong : {'\0', '\1', '\4', '\x7F', '\xFF'}) {
            QByteArray damaged = whole;
            damaged[i] = wrong;
            ReadCompoundStream(damaged, u"\1Ole"_s);
            ReadCompoundStream(damaged, u"\2OlePres000"_s);
        }
    }
}
