/*
 * Stores drawings and colour lists in an archive and reads them back, also from damaged bytes, and
 * paints a sample drawing with replaced colours.
 */
#include "platform/Archive.h"
#include "platform/metafile/ColoredMetafile.h"
#include "tests/SourceFile.h"

#include <QPainter>

#include <gtest/gtest.h>

namespace {

// Takes a copy, because Serialize serves both directions and is not const.
template <class T>
QByteArray stored(T value)
{
    return Archived([&](CArchive &ar) { value.Serialize(ar); });
}

CMetaFile lines()
{
    CMetaFile file;
    file.Attach(Metafile::load(SourceFile("platform/testdata/lines.emf")).value_or({}));
    EXPECT_TRUE(file.HasPicture());
    return file;
}

} // namespace

TEST(ColoredMetafile, StoresSizesAndDrawing)
{
    EXPECT_EQ(stored(CMetaFile()).size(), 20); // two sizes and no drawing
    const QByteArray bytes = stored(lines());
    CMetaFile again;
    CArchive ar(bytes);
    again.Serialize(ar);
    EXPECT_TRUE(ar.ok());
    EXPECT_EQ(again.metafile().emf(), lines().metafile().emf());
    EXPECT_EQ(again.GetExtents(), QSizeF(119.99, 79.99));

    // A drawing that cannot be read does not get lost with the next save.
    QByteArray damaged = bytes;
    // 16 bytes of sizes and 4 of length come first, so this is byte 4 of the drawing, in the
    // length of its first record.
    damaged[24] = 'x';
    CArchive from(damaged);
    again.Serialize(from);
    EXPECT_FALSE(again.HasPicture());
    EXPECT_EQ(stored(again), damaged);
}

TEST(ColoredMetafile, RendersWithReplacedColours)
{
    CMetaFile file = lines();
    ASSERT_TRUE(file.CollectColors());
    // 0x0000FF is red, as the lowest byte holds it.
    for (qsizetype i = 0; i < file.Colors().size(); ++i)
        file.Colors()[i].replacement = 0x0000FF;
    QImage image(120, 120, QImage::Format_RGB32);
    image.fill(Qt::white);
    QPainter painter(&image);
    // About one pixel for a millimetre, as the drawing measures 119.99 by 79.99.
    file.Render(painter, QRectF(0, 20, 120, 80));
    painter.end();
    EXPECT_EQ(image.pixelColor(24, 56), QColor(Qt::red)) << "the thickest line";
}

TEST(MetaColorList, StoresItsEntries)
{
    CMetaColorList list;
    list.AddColor(0x0000FF, 38);
    // The same colour in another type of record is an entry of its own.
    list.AddColor(0x0000FF, 39);
    list.AddColor(0x00FF00, 24);
    list[0].replacement = 0x123456;
    list[1].replacement = 0x654321;
    const QByteArray bytes = stored(list);
    EXPECT_EQ(bytes.size(), 4 + 3 * 16);
    CMetaColorList again;
    CArchive ar(bytes);
    again.Serialize(ar);
    EXPECT_EQ(again, list);

    QByteArray damaged = bytes;
    // The highest byte of the count: 3 becomes 0x7F000003.
    damaged[3] = '\x7F'; // far more entries than bytes
    CArchive from(damaged);
    CMetaColorList none;
    none.Serialize(from);
    EXPECT_FALSE(from.ok());
    EXPECT_TRUE(none.isEmpty());
}
