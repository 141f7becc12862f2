/*
 * Writes an archive with Add and AddFile, stored and deflated, and reads it back with Unzip to
 * compare names and contents.
 */
#include "platform/UnzipFixture.h"
#include "platform/WriteFile.h"
#include "platform/ZipWriter.h"

#include <QBuffer>
#include <QTemporaryDir>

#include <gtest/gtest.h>

using namespace Qt::StringLiterals;

TEST(ZipWriter, KeepsWhatWasAddedInEveryWay)
{
    const QTemporaryDir folder;
    // Three pieces for AddFile, which reads 1 MiB at a time.
    const QByteArray film(3'000'000, 'f');
    ASSERT_TRUE(WriteFile(folder.filePath(u"film"_s), film));
    QBuffer buffer;
    buffer.open(QIODevice::ReadWrite);
    ZipWriter zip(buffer);
    ASSERT_TRUE(zip.Add(u"空.txt"_s, {}));
    ASSERT_TRUE(zip.Add(u"a/文.xml"_s, QByteArray(100'000, 'x')));
    ASSERT_TRUE(zip.AddFile(u"film.mp4"_s, folder.filePath(u"film"_s)));
    EXPECT_FALSE(zip.AddFile(u"none"_s, folder.filePath(u"none"_s)));
    ASSERT_TRUE(zip.Add(u"photo.jpg"_s, "photo", ZipWriter::Store));
    ASSERT_TRUE(zip.Finish());
    // The film is stored as it is, so the 100'000 letters must have been packed to less than 2000
    // bytes.
    EXPECT_LT(buffer.size(), film.size() + 2000);
    const QMap<QString, QByteArray> expected{
        {u"空.txt"_s, {}}, {u"a/文.xml"_s, QByteArray(100'000, 'x')}, {u"film.mp4"_s, film}, {u"photo.jpg"_s, "photo"}};
    EXPECT_EQ(Unzip(buffer.data()), expected);
}
