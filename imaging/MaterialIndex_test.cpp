/*
 * Puts two one-colour pictures into an index, saves it and loads it again, checks lookup by a part
 * of the title, then cuts an entry and the file to see what survives.
 */
#include "imaging/MaterialIndex.h"

#include <QFile>
#include <QTemporaryDir>

#include <gtest/gtest.h>

using namespace Qt::StringLiterals;

TEST(MaterialIndex, FindsSmallPicturesByTitle)
{
    const QTemporaryDir folder;
    const QString path = folder.filePath(u"texture.bin"_s);
    MaterialIndex index;
    QImage small(20, 10, QImage::Format_RGB32);
    for (const auto &[name, color] :
         {std::pair{u"テクスチャ\\木目2.kvc"_s, Qt::red}, {u"テクスチャ\\木目.kvc"_s, Qt::blue}}) {
        small.fill(color);
        ASSERT_TRUE(index.add(name, small));
    }
    ASSERT_TRUE(index.save(path));
    const MaterialIndex back = *MaterialIndex::load(path);
    ASSERT_EQ(back.entries().size(), 2);
    // Both names contain this text and the red one was added first, so taking the first partial
    // match would fail here.
    EXPECT_EQ(back.find(u"木目"_s)->image().pixelColor(0, 0), QColor(Qt::blue));
    EXPECT_EQ(back.find(u"目2"_s)->image().pixelColor(0, 0), QColor(Qt::red));
    EXPECT_EQ(back.find(u"石"_s), nullptr);

    // An entry without the last 40 bytes loses its top row only.
    MaterialIndex::Entry cut = back.entries()[0];
    // A row of 20 pixels takes 40 bytes here, two a pixel, and BMP rows run from the bottom up, so
    // the top row comes last.
    cut.bmp.chop(40);
    EXPECT_EQ(cut.image().size(), QSize(20, 9));
    cut.bmp.truncate(30);
    EXPECT_TRUE(cut.image().isNull());

    QFile file(path);
    // The cut reaches only the last entry; loading drops that one and keeps the other.
    file.resize(file.size() - 100);
    EXPECT_EQ(MaterialIndex::load(path)->entries().size(), 1);
}
