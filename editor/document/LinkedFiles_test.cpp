#include "editor/document/LinkedFiles.h"
#include "editor/document/ProfileInfo.h"
#include "editor/drawobj/DrawObjList.h"
#include "editor/image/DrawImage.h"
#include "editor/text/DrawEdit.h"

#include <QDir>
#include <QTemporaryDir>

#include <gtest/gtest.h>

using namespace Qt::StringLiterals;

namespace {

// A board with a picture and a text that lie in a folder of their own.
class LinkedFiles : public testing::Test
{
protected:
    void SetUp() override
    {
        QDir(m_folder.path()).mkdir(u"old"_s);
        QImage picture(40, 20, QImage::Format_RGB32);
        picture.fill(Qt::red);
        ASSERT_TRUE(picture.save(Path(u"old/house.png"_s)));
        QFile text(Path(u"old/note.txt"_s));
        ASSERT_TRUE(text.open(QIODevice::WriteOnly) && text.write("note") == 4);
        text.close();
        m_board.OnNewDocument();
        CDrawDoc *page = m_board.GetPage(1);
        auto image = std::make_unique<CDrawImage>(Rect(0, 0, 10, 10), page);
        ASSERT_TRUE(image->PlacePictureFile(Path(u"old/house.png"_s), {}, true));
        page->Add(std::move(image));
        auto note = std::make_unique<CDrawEdit>(Rect(0, 0, 700, 100), page);
        ASSERT_TRUE(note->LinkTextFile(Path(u"old/note.txt"_s)));
        page->Add(std::move(note));
    }
    QString Path(const QString &name) const { return m_folder.filePath(name); }
    static CDrawObj *Object(const CMultiDoc &board, int index) { return board.GetPage(1)->GetObjects()[index]; }

    QTemporaryDir m_folder;
    CMultiDoc m_board;
};

} // namespace

TEST_F(LinkedFiles, APackNeedsNoOtherFile)
{
    const QString pack = Path(u"show.dms"_s);
    const Result<QStringList> missing = SavePack(m_board, pack);
    ASSERT_TRUE(missing);
    EXPECT_TRUE(missing->isEmpty());
    EXPECT_TRUE(Object(m_board, 0)->IsLinked()) << "the open board keeps its links";
    QDir(Path(u"old"_s)).removeRecursively();

    CMultiDoc opened;
    ASSERT_TRUE(opened.OnOpenDocument(pack));
    EXPECT_FALSE(opened.DefaultAttributes().embedAll);
    EXPECT_TRUE(Object(opened, 0)->IsLoaded());
    EXPECT_FALSE(Object(opened, 0)->IsLinked());
    EXPECT_FALSE(Object(opened, 1)->IsLinked());
}

TEST_F(LinkedFiles, APackTellsWhatIsMissing)
{
    QFile::remove(Path(u"old/house.png"_s));
    const Result<QStringList> missing = SavePack(m_board, Path(u"show.dms"_s));
    ASSERT_TRUE(missing);
    EXPECT_EQ(missing->size(), 1);
}

TEST_F(LinkedFiles, FollowTheMappingOnceTheyMoved)
{
    CUnitMap map;
    map.mode = CUnitMap::ExistingPathFirst;
    map.pairs[0] = {Path(u"old"_s), Path(u"new"_s)};
    EXPECT_EQ(MapLinkedFiles(m_board, map), 0) << "they are where the board says";

    ASSERT_TRUE(QDir(m_folder.path()).rename(u"old"_s, u"new"_s));
    EXPECT_EQ(MapLinkedFiles(m_board, map), 2);
    EXPECT_EQ(Object(m_board, 0)->GetWorkingFilePath(), Path(u"new/house.png"_s));
    EXPECT_EQ(Object(m_board, 1)->GetWorkingFilePath(), Path(u"new/note.txt"_s));
}

TEST_F(LinkedFiles, TheProgramsMappingHoldsForEveryBoard)
{
    ASSERT_TRUE(m_board.OnSaveDocument(Path(u"board.dmt"_s)));
    ASSERT_TRUE(QDir(m_folder.path()).rename(u"old"_s, u"new"_s));
    CUnitMap map;
    map.mode = CUnitMap::ExistingPathFirst;
    map.pairs[0] = {Path(u"old"_s), Path(u"new"_s)};
    CMultiDoc opened;
    opened.SetProgramMap(&map);
    ASSERT_TRUE(opened.OnOpenDocument(Path(u"board.dmt"_s)));
    EXPECT_TRUE(Object(opened, 0)->IsLoaded());
}

TEST_F(LinkedFiles, StayLinksWhenSavingThemIntoTheBoardFails)
{
    m_board.DefaultAttributes().embedAll = true;
    EXPECT_FALSE(m_board.OnSaveDocument(Path(u"no such folder/board.dmt"_s)));
    EXPECT_TRUE(Object(m_board, 0)->IsLinked());
    ASSERT_TRUE(m_board.OnSaveDocument(Path(u"board.dmt"_s)));
    EXPECT_FALSE(Object(m_board, 0)->IsLinked());
}
