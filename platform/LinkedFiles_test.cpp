/*
 * Checks how links to files are followed: the mapping of foreign path prefixes, the search for the
 * file on this computer, temporary files made from embedded bytes, and which paths may be opened
 * at all. The tests work on real files, mostly in folders of their own, since upper and lower
 * case, links and pipes depend on the file system.
 */
#include "platform/Archive.h"
#include "platform/Paths.h"
#include "platform/Profile.h"
#include "platform/TemporaryFile.h"
#include "platform/UnitMap.h"
#include "platform/WriteFile.h"

#include <QDir>
#include <QFile>
#include <QTemporaryDir>

#include <gtest/gtest.h>
#ifdef Q_OS_UNIX
#include <sys/stat.h>
#endif

using namespace Qt::StringLiterals;

namespace {

void write(const QString &path, const QByteArray &bytes)
{
    QDir().mkpath(QFileInfo(path).path());
    QFile file(path);
    ASSERT_TRUE(file.open(QIODevice::WriteOnly));
    file.write(bytes);
}

// The value is not const because the same Serialize() also reads.
template <class T>
QByteArray stored(T &value)
{
    return Archived([&](CArchive &ar) { value.Serialize(ar); });
}

} // namespace

TEST(UnitMap, MapsPrefixes)
{
    CUnitMap map;
    map.mode = CUnitMap::Always;
    // The spaces around a prefix, full width ones too, do not count, nor does its case. Of several
    // targets separated by semicolons the first is used here, where none exists.
    map.pairs[0] = {u"　d:\\PHOTOS"_s, u" E:\\pics;F:\\pics"_s};
    // The star takes any drive that no other pair matches, and "X:" is replaced by the share.
    map.pairs[1] = {u"*"_s, u"\\\\server\\share"_s};
    EXPECT_EQ(map.MapPath(u"D:\\photos\\a.jpg"_s), u"E:\\pics\\a.jpg"_s);
    EXPECT_EQ(map.MapPath(u"X:\\data\\b.jpg"_s), u"\\\\server\\share\\data\\b.jpg"_s);
}

TEST(UnitMap, FindsWindowsLinksOnThisComputer)
{
    QTemporaryDir folder;
    const QString file = folder.filePath(u"Bilder/表/A.jpg"_s);
    write(file, "x");
    CUnitMap board, program;
    program.mode = CUnitMap::MappedFirst;
    program.pairs[0] = {u"D:"_s, u"/missing;"_s + folder.path()};
    // The first target is missing, so the second is used, and "bilder" and "a.JPG" are found
    // despite their different case.
    EXPECT_EQ(board.ResolveLinkedPath(u"D:\\bilder\\表\\a.JPG"_s, {}, &program), file);
    EXPECT_EQ(board.ResolveLinkedPath(u"D:\\none.jpg"_s, {}, &program), u"D:\\none.jpg"_s);
    // No pair helps here: the end of the path, 表\a.jpg, is found in the folder of the board. The
    // board file itself need not exist.
    EXPECT_EQ(board.ResolveLinkedPath(u"X:\\Morrel\\Work\\表\\a.jpg"_s, folder.filePath(u"Bilder/b.dmt"_s)), file);
    // An existing path wins over a pair that matches it.
    program.mode = CUnitMap::ExistingPathFirst;
    program.pairs[0] = {folder.path(), u"/elsewhere"_s};
    EXPECT_EQ(program.MapPath(file), file);
}

TEST(UnitMap, IsStoredInBoardsAndSettings)
{
    CUnitMap map;
    map.mode = CUnitMap::ExistingPathFirst;
    map.multi = 1;
    map.pairs[4] = {u"D:\\写真"_s, u"/home/a"_s};
    const QByteArray bytes = stored(map);

    CArchive ar(bytes);
    CUnitMap again;
    again.Serialize(ar);
    EXPECT_TRUE(ar.ok() && ar.BytesLeft() == 0);
    EXPECT_EQ(again, map);

    ArchiveContext oldest;
    oldest.version = 209;
    // The older form lacks the first two bytes. As "again" still holds multi = 1 from the reading
    // above, the 0 shows that Serialize() resets it.
    CArchive old(bytes.mid(2));
    old.SetContext(&oldest);
    again.Serialize(old);
    EXPECT_EQ(again.multi, 0);
    EXPECT_EQ(again.pairs, map.pairs);

    CArchive tooMany(QByteArray::fromHex("00000000FFFF"));
    again.Serialize(tooMany);
    EXPECT_FALSE(tooMany.ok());

    CProfile profile;
    map.SaveSettings(profile);
    // Emptied first, so that equality cannot come from values left over.
    again = {};
    again.LoadSettings(profile);
    EXPECT_EQ(again, map);
}

TEST(TemporaryFile, LivesAsLongAsItsLastUser)
{
    CTemporaryFile::Ptr first = CTemporaryFile::FromBytes(u"C:\\音\\a.wav"_s, "film"), last = first;
    ASSERT_TRUE(first);
    QFile file(first->Path());
    EXPECT_TRUE(file.fileName().endsWith(u".wav"_s));
    // The second pointer still holds the file, which goes with the last one.
    first.reset();
    ASSERT_TRUE(file.open(QIODevice::ReadOnly));
    EXPECT_EQ(file.readAll(), "film");
    last.reset();
    EXPECT_FALSE(file.exists());

    EXPECT_FALSE(CTemporaryFile::FromBytes(u"a"_s, "x", u"/nowhere"_s));
    // A board cannot choose where its files go.
    const CTemporaryFile::Ptr sly = CTemporaryFile::FromBytes(u"C:\\a.x/../../y"_s, "x");
    // The slashes after the dot must not become part of the path: the file lies in the same folder
    // as the one before.
    EXPECT_EQ(QFileInfo(sly->Path()).path(), QFileInfo(file.fileName()).path());
}

#ifdef Q_OS_UNIX
TEST(OpenToRead, NeitherWaitsForPipesNorReadsDevicesNorWhatIsDisguised)
{
    const QTemporaryDir folder;
    const QString pipe = folder.filePath(u"x.emf"_s), secret = folder.filePath(u"id_rsa"_s);
    const QString disguised = folder.filePath(u"音.wav"_s), plain = folder.filePath(u"a.jpg"_s);
    // An ordinary open for reading would wait here until somebody writes to the pipe.
    ASSERT_EQ(::mkfifo(qPrintable(pipe), 0600), 0);
    ASSERT_TRUE(WriteFile(secret, QByteArray("key")) && WriteFile(folder.filePath(u"b.JPG"_s), QByteArray("x")));
    // A link is judged by the suffix of its target: .jpg and .JPG agree, while a .wav that leads
    // to a file without a suffix is refused.
    ASSERT_TRUE(QFile::link(secret, disguised) && QFile::link(folder.filePath(u"b.JPG"_s), plain));
    QFile linked(plain);
    EXPECT_TRUE(OpenToRead(linked));
    for (const QString &path : {pipe, u"/dev/zero"_s, folder.path(), disguised}) {
        QFile file(path);
        EXPECT_FALSE(OpenToRead(file)) << qPrintable(path);
        EXPECT_FALSE(CopyFileOrFail(path, folder.filePath(u"copy"_s))) << qPrintable(path);
    }
    QFile missing(folder.filePath(u"gone"_s));
    EXPECT_FALSE(OpenToRead(missing));
    // A missing file has to be distinguishable from a refused one.
    EXPECT_EQ(missing.error(), QFile::OpenError) << "it can tell why";
}
#endif
