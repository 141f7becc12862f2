/*
 * Checks linked files with real files in a temporary folder, which the tests rename, cut short,
 * replace or delete between two steps. The fixture gives each test an unsaved board whose page 1
 * holds a linked picture as object 0 and a linked text as object 1. A usual test changes the files
 * or saves the board, then asks RenewLinkedFiles, MapLinkedFiles or SavePack, or opens the result
 * as a second board and looks at the objects there. Deleting the sources before that opening is
 * what proves that the data came from the board.
 */
#include "editor/document/BoardFixture.h"
#include "editor/document/InsertClones.h"
#include "editor/document/LinkedFiles.h"
#include "editor/document/ObjectFile.h"
#include "editor/document/ProfileInfo.h"
#include "editor/document/TemplateDesign.h"
#include "editor/drawobj/DrawObjList.h"
#include "editor/image/FrameImage.h"
#include "editor/text/DrawEdit.h"
#include "imaging/PictureLibrary.h"
#include "imaging/effects/Effects.h"
#include "platform/Folders.h"
#include "platform/WriteFile.h"

#include <QDir>
#include <QPainter>
#include <QTemporaryDir>

#include <gtest/gtest.h>
#ifdef Q_OS_UNIX
#include <sys/stat.h>
#include <unistd.h>
#endif

using namespace Qt::StringLiterals;

namespace {

// A board with a picture and a text that lie in a folder of their own.
class LinkedFiles : public testing::Test
{
protected:
    // The order of the two objects matters, since the tests reach them by index. A failed
    // assertion here keeps the body of the test from running.
    void SetUp() override
    {
        QDir(m_folder.path()).mkdir(u"old"_s);
        // Twice as wide as high, which the test about the proportions of a frame builds on.
        QImage picture(40, 20, QImage::Format_RGB32);
        picture.fill(Qt::red);
        ASSERT_TRUE(picture.save(Path(u"old/house.png"_s)));
        ASSERT_TRUE(WriteFile(Path(u"old/note.txt"_s), "note"_ba));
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
    // Page 0 is the master page that OnNewDocument makes, so page 1 is the first one with content.
    static CDrawObj *Object(const CMultiDoc &board, int index) { return board.GetPage(1)->GetObjects()[index]; }

    QTemporaryDir m_folder;
    CMultiDoc m_board;
};

} // namespace

#ifdef Q_OS_UNIX
// Goes through who may open the board and who may enter the folder of the pictures. The link
// target price.txt is asked for separately from the picture and the text, so the two answers are 2
// files and 1 file in the case where something is hidden.
TEST_F(LinkedFiles, ThoseThatOthersCannotReadAreNamedOnceOthersCanOpenTheBoard)
{
    constexpr QFile::Permissions own = QFile::ReadOwner | QFile::WriteOwner | QFile::ExeOwner;
    constexpr QFile::Permissions everybody = own | QFile::ReadGroup | QFile::ExeGroup | QFile::ReadOther |
                                             QFile::ExeOther;
    const QString board = Path(u"shared.dmt"_s), pictures = Path(u"old"_s), price = Path(u"old/price.txt"_s);
    ASSERT_TRUE(WriteFile(price, QByteArray("1")));
    auto link = std::make_unique<CAppLink>();
    link->SetTarget(price);
    Object(m_board, 0)->SetHyperLink(std::move(link));
    // QTemporaryDir makes its folder for the owner alone. Without opening it first, others could
    // not reach the board in any of the cases.
    ASSERT_TRUE(QFile::setPermissions(m_folder.path(), everybody) && m_board.OnSaveDocument(board));
    struct Case
    {
        QFile::Permissions board, pictures;
        qsizetype hidden;
    };
    // In the last case others cannot open the board itself, so nothing counts as hidden, although
    // the folder is closed to them.
    for (const auto &[mayOpen, maySee, hidden] :
         {Case{everybody, everybody, 0}, Case{everybody, own, 2}, Case{own, own, 0}}) {
        ASSERT_TRUE(QFile::setPermissions(board, mayOpen) && QFile::setPermissions(pictures, maySee));
        EXPECT_EQ(FindHiddenFromOthers(m_board, false).size(), hidden);
        EXPECT_EQ(FindHiddenFromOthers(m_board, true), hidden > 0 ? QStringList(price) : QStringList());
    }
    if (::geteuid() != 0)
        GTEST_SKIP() << "only administrators can give a folder to a group that they are not in";
    constexpr gid_t users = 100;
    // The owner stays, others lose access and the group gets it. Both calls answer 0 or -1, so the
    // sum is 0 only if both succeeded.
    ASSERT_EQ(::chown(qPrintable(m_folder.path()), uid_t(-1), users) + ::chmod(qPrintable(m_folder.path()), 0770), 0);
    // The folder of the pictures is still closed from the last case above, so the picture and the
    // text are hidden from the group.
    ASSERT_TRUE(QFile::setPermissions(board, everybody));
    EXPECT_EQ(FindHiddenFromOthers(m_board, false).size(), 2) << "colleagues come in by the group of the folder";
}
#endif

// The folder with the sources is removed before the pack is opened, so whatever loads must lie in
// the pack.
TEST_F(LinkedFiles, APackNeedsNoOtherFile)
{
    const QString pack = Path(u"show.dms"_s);
    const Result<QStringList> missing = SavePack(m_board, pack);
    ASSERT_TRUE(missing);
    EXPECT_TRUE(missing->isEmpty());
    EXPECT_TRUE(Object(m_board, 0)->IsLinked()) << "the open board keeps its links";
    RemoveFolder(Path(u"old"_s));

    CMultiDoc opened;
    ASSERT_TRUE(opened.OnOpenDocument(pack));
    // Taking the files in for a pack does not switch on the setting that embeds at every save.
    EXPECT_FALSE(opened.DefaultAttributes().embedAll);
    EXPECT_TRUE(Object(opened, 0)->IsLoaded());
    EXPECT_FALSE(Object(opened, 0)->IsLinked());
    EXPECT_FALSE(Object(opened, 1)->IsLinked());
}

// A framed picture lies inside a group, so embedding has to reach the member and not just the
// object on the page.
TEST_F(LinkedFiles, APackHoldsPicturesInFrames)
{
    QImage drawing(80, 60, QImage::Format_RGB32);
    drawing.fill(Qt::white);
    // The painter is a temporary and ends with this statement, so the image is free again when it
    // is saved. The black area leaves 20 pixels at the sides and 15 above and below.
    QPainter(&drawing).fillRect(20, 15, 40, 30, Qt::black);
    ASSERT_TRUE(drawing.save(Path(u"frame.png"_s)));
    ASSERT_TRUE(PutIntoFrame(static_cast<CDrawImage &>(*Object(m_board, 0)), Path(u"frame.png"_s)));
    ASSERT_TRUE(SavePack(m_board, Path(u"show.dms"_s)));
    EXPECT_TRUE(PictureIn(Object(m_board, 0))->IsLinked());
    RemoveFolder(Path(u"old"_s));
    // The picture and the text. The frame lies outside the removed folder and is not among them.
    EXPECT_EQ(RenewLinkedFiles(m_board).missing.size(), 2);

    CMultiDoc opened;
    ASSERT_TRUE(opened.OnOpenDocument(Path(u"show.dms"_s)));
    const CDrawImage *picture = PictureIn(Object(opened, 0));
    // Object 0 is still the group, and PictureIn finds the picture within it.
    EXPECT_NE(picture, Object(opened, 0));
    EXPECT_TRUE(picture->IsLoaded());
    EXPECT_FALSE(picture->IsLinked());
}

// Effects name files in the user's library, which a colleague does not have. The saved board must
// bring them along and must still do so after it was opened and saved elsewhere.
TEST_F(LinkedFiles, WhatEffectsTakeFromOnesOwnLibraryGoesAlong)
{
    // Adds the house to the given library and answers its entry there, or an empty string if that
    // failed. An empty one would show up as a wrong count below.
    const auto own = [&](const QString &library) {
        return library::add(Path(u"old/house.png"_s), library, library::Keep::Colors).value_or(QString());
    };
    effects::CEffectList list;
    // Takes the file as a pointer to a member, so that one lambda fits effects that share no
    // field. The list gets a clone, as the parameter ends with the call.
    const auto add = [&]<class Effect>(Effect effect, QString Effect::*file, const QString &library) {
        effect.*file = own(library);
        list.AddTail(effect.Clone());
    };
    effects::CPhotoFrame frame;
    frame.fillType = 16;
    // This effect uses two files, the texture here and the frame that add sets below.
    frame.textureFile = own(u"テクスチャ"_s);
    add(frame, &effects::CPhotoFrame::frameFile, u"photo/solid"_s);
    add(effects::CDim(), &effects::CDim::file, u"ぼかし枠"_s);
    add(effects::CUnderlay(), &effects::CUnderlay::file, u"ぼかし枠"_s);
    add(effects::CUnderlay(), &effects::CUnderlay::file, u"アンダーレイ"_s);
    add(effects::CPictorial(), &effects::CPictorial::file, u"picture"_s);
    add(effects::CComlay(), &effects::CComlay::file, u"ext/front/植栽"_s);
    const QString sent = Path(u"sent.dmt"_s);
    static_cast<CDrawImage *>(Object(m_board, 0))->SetEffects(list);
    // Saved while the library still exists, since this is when the files can be read.
    ASSERT_TRUE(m_board.OnSaveDocument(sent));
    const auto isComplete = [](const CMultiDoc &board) {
        const effects::CEffectList &effects = static_cast<CDrawImage *>(Object(board, 0))->GetEffectList();
        return effects.GetCount() == 6 &&
               std::all_of(effects.begin(), effects.end(), [](const auto &one) { return bool(one->Check()); });
    };
    RemoveFolder(Folders::user(u"effects"_s));
    EXPECT_FALSE(isComplete(m_board));
    // Six effects with seven files, because the photo frame has two. The house and the text are
    // still in their folder and don't count.
    EXPECT_EQ(RenewLinkedFiles(m_board).missing.size(), 7);
    // The second round opens what the first one saved. As the temporary folder is removed in
    // between, the files must have been written into the board again.
    for (int colleague = 0; colleague < 2; ++colleague) {
        CMultiDoc opened;
        ASSERT_TRUE(opened.OnOpenDocument(sent));
        EXPECT_TRUE(isComplete(opened));
        EXPECT_TRUE(RenewLinkedFiles(opened).missing.isEmpty());
        ASSERT_TRUE(opened.OnSaveDocument(sent));
        RemoveFolder(Folders::temporary());
    }
}

// The picture changes from 2:1 to a square behind an 800 by 400 frame. The group keeps its height
// and becomes narrower.
TEST_F(LinkedFiles, AFrameTakesTheProportionsOfAPictureThatChanged)
{
    QImage drawing(80, 60, QImage::Format_RGB32);
    drawing.fill(Qt::white);
    QPainter(&drawing).fillRect(20, 15, 40, 30, Qt::black);
    ASSERT_TRUE(drawing.save(Path(u"frame.png"_s)));
    ASSERT_TRUE(PutIntoFrame(static_cast<CDrawImage &>(*Object(m_board, 0)), Path(u"frame.png"_s)));
    Object(m_board, 0)->SetPosition({0, 0, 800, 400});
    QImage square(60, 60, QImage::Format_RGB32);
    square.fill(Qt::blue);
    ASSERT_TRUE(square.save(Path(u"old/house.png"_s)));
    EXPECT_EQ(RenewLinkedFiles(m_board).renewed.size(), 1);
    const Rect frame = Object(m_board, 0)->GetPositionRef();
    EXPECT_LT(frame.width(), 600);
    EXPECT_EQ(frame.height(), 400);
    // A second look finds nothing new and must not fit the frame again, or it would change its
    // size with every check.
    EXPECT_TRUE(RenewLinkedFiles(m_board).renewed.isEmpty());
    EXPECT_EQ(Object(m_board, 0)->GetPositionRef(), frame);
}

// A linked text is read again like a picture, and its box grows from a height of 100 to hold ten
// lines.
TEST_F(LinkedFiles, ATextThatSomebodyChangedIsShownAnew)
{
    const auto write = [&](const QByteArray &text) {
        QFile file(Path(u"old/note.txt"_s));
        return file.open(QIODevice::WriteOnly) && file.write(text) == text.size();
    };
    auto &note = static_cast<CDrawEdit &>(*Object(m_board, 1));
    ASSERT_TRUE(write("ten lines\n2\n3\n4\n5\n6\n7\n8\n9\n10"));
    EXPECT_EQ(RenewLinkedFiles(m_board).renewed, QStringList(Path(u"old/note.txt"_s)));
    EXPECT_TRUE(note.GetText().startsWith(u"ten lines"_s));
    EXPECT_GT(note.GetPositionRef().height(), 100);
    EXPECT_TRUE(RenewLinkedFiles(m_board).renewed.isEmpty());
}

// A missing file does not stop the pack. It is written all the same, and the answer names the one
// link that stays.
TEST_F(LinkedFiles, APackTellsWhatIsMissing)
{
    QFile::remove(Path(u"old/house.png"_s));
    const Result<QStringList> missing = SavePack(m_board, Path(u"show.dms"_s));
    ASSERT_TRUE(missing);
    EXPECT_EQ(missing->size(), 1);
}

// A target is not embedded, so the pack names it for whoever sends the files. Once it lies in the
// folder of the pack, opening finds it there, although the link was made for another folder.
TEST_F(LinkedFiles, ATargetThatIsHandedOnWithAPackLiesBesideIt)
{
    ASSERT_TRUE(WriteFile(Path(u"old/catalogue.pdf"_s), QByteArray("%PDF")));
    auto link = std::make_unique<CAppLink>();
    link->SetTarget(Path(u"old/catalogue.pdf"_s));
    Object(m_board, 0)->SetHyperLink(std::move(link));
    ASSERT_TRUE(QDir(m_folder.path()).mkdir(u"mail"_s));
    EXPECT_EQ(SavePack(m_board, Path(u"mail/show.dms"_s)).value_or(QStringList()),
              QStringList(Path(u"old/catalogue.pdf"_s)));
    ASSERT_TRUE(QFile::rename(Path(u"old/catalogue.pdf"_s), Path(u"mail/catalogue.pdf"_s)));
    CMultiDoc opened;
    ASSERT_TRUE(opened.OnOpenDocument(Path(u"mail/show.dms"_s)));
    EXPECT_EQ(Object(opened, 0)->GetHyperLink()->GetTarget(), Path(u"mail/catalogue.pdf"_s));
}

// With ExistingPathFirst the map counts only for files that are not at their own path. The same
// call therefore answers 0 before the folder is renamed and 2 after it, one for the picture and
// one for the text.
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

// Here the links in the board stay as they are and only the mapping of the program finds the
// files. SavePack has to hand that mapping to its copy, or the pack would lack both.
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
    const Result<QStringList> missing = SavePack(opened, Path(u"show.dms"_s));
    ASSERT_TRUE(missing);
    EXPECT_TRUE(missing->isEmpty()) << "customers don't have the files";
}

// A board names files below its folder relative to it. What leaves the board finds them all the same.
TEST_F(LinkedFiles, AreFoundOnTheWayToAnotherBoard)
{
    // A target is never embedded by these ways, so it shows whether a path still leads to the
    // right place.
    auto link = std::make_unique<CAppLink>();
    link->SetTarget(Path(u"old/note.txt"_s));
    Object(m_board, 0)->SetHyperLink(std::move(link));
    ASSERT_TRUE(m_board.OnSaveDocument(Path(u"board.dmt"_s)));
    CMultiDoc source;
    ASSERT_TRUE(source.OnOpenDocument(Path(u"board.dmt"_s)));
    CDrawDoc &page = *source.GetPage(1);
    // The target board lies two folders deeper. A path that stayed relative to the first board
    // would be looked for below other/deep and not be found.
    QDir(m_folder.path()).mkpath(u"other/deep"_s);
    const QString objects = Path(u"other/a.pof"_s);
    ASSERT_TRUE(SaveObjectFile(page, page.GetObjects(), objects));

    // Each way brings the page or its objects into an empty board. An assertion within one of them
    // leaves only that lambda, and the checks in the loop below then fail for it.
    const std::pair<const char *, std::function<void(CMultiDoc &)>> ways[] = {
        {"paste", [&](CMultiDoc &b) { InsertClones(*b.GetPage(1), CloneObjects(page.GetObjects()), {}); }},
        {"page", [&](CMultiDoc &b) { b.InsertPageObject(1, CMultiDoc::CopyPage(page)); }},
        {"object file", [&](CMultiDoc &b) { ASSERT_TRUE(ImportObjectFile(objects, *b.GetPage(1), {})); }},
        {"template", [&](CMultiDoc &b) { TakeTemplateDesign(b, source); }},
    };
    // Covers are sorted before normal pages, so a page that comes over whole lies at index 1,
    // where the checks look.
    source.MakeCoverPage(&page);
    for (const auto &[name, bring] : ways) {
        // Names the way in the message of a failure, as all four run through the same checks.
        SCOPED_TRACE(name);
        CMultiDoc target, opened;
        target.OnNewDocument();
        bring(target);
        const QString path = Path(u"other/deep/b.dmt"_s);
        ASSERT_TRUE(target.OnSaveDocument(path));
        ASSERT_TRUE(opened.OnOpenDocument(path));
        const CDrawObjList &there = opened.GetPage(1)->GetObjects();
        ASSERT_EQ(there.size(), 2);
        EXPECT_TRUE(there[0]->IsLoaded());
        EXPECT_EQ(there[1]->GetText(), u"note"_s);
        EXPECT_EQ(there[0]->GetHyperLink()->GetTarget(), Path(u"old/note.txt"_s));
    }
}

// An object file takes the contents in, while the objects on the page stay links. Both sources are
// deleted before the import, so the picture and the text can only come from the object file.
TEST_F(LinkedFiles, GoWithObjectsToColleagues)
{
    CDrawDoc &page = *m_board.GetPage(1);
    const QString objects = Path(u"a.pof"_s);
    ASSERT_TRUE(SaveObjectFile(page, page.GetObjects(), objects));
    EXPECT_TRUE(Object(m_board, 0)->IsLinked()) << "here they stay links";
    ASSERT_TRUE(QFile::remove(Path(u"old/house.png"_s)) && QFile::remove(Path(u"old/note.txt"_s)));
    const Result<CDrawObjList> there = ImportObjectFile(objects, page, {});
    ASSERT_TRUE(there);
    EXPECT_TRUE(there->first()->IsLoaded());
    EXPECT_EQ(there->last()->GetText(), u"note"_s);
}

// With embedAll, saving changes the objects of the open board itself, unlike SavePack. What is
// missing is listed and stays a link, and the save still succeeds.
TEST_F(LinkedFiles, AreTakenInWhenTheBoardShallHoldEverything)
{
    m_board.DefaultAttributes().embedAll = true;
    QFile::remove(Path(u"old/house.png"_s));
    QStringList missing;
    ASSERT_TRUE(m_board.OnSaveDocument(Path(u"board.dmt"_s), {}, &missing));
    EXPECT_EQ(missing, QStringList(Path(u"old/house.png"_s)));
    EXPECT_TRUE(Object(m_board, 0)->IsLinked());
    EXPECT_FALSE(Object(m_board, 1)->IsLinked());
}

TEST_F(LinkedFiles, AreShownAgainWhenTheyChangeOrComeBack)
{
    // Nothing changed since the fixture loaded the files, so the first look must not report
    // anything.
    EXPECT_TRUE(RenewLinkedFiles(m_board).renewed.isEmpty());
    ASSERT_TRUE(QFile::rename(Path(u"old/house.png"_s), Path(u"old/away.png"_s)));
    ASSERT_TRUE(m_board.OnSaveDocument(Path(u"board.dmt"_s)));
    CMultiDoc opened;
    ASSERT_TRUE(opened.OnOpenDocument(Path(u"board.dmt"_s)));
    // The board was opened without its picture, which has to be noticed again as soon as the file
    // is back.
    EXPECT_EQ(RenewLinkedFiles(opened).missing, QStringList(Path(u"old/house.png"_s)));
    ASSERT_TRUE(QFile::rename(Path(u"old/away.png"_s), Path(u"old/house.png"_s)));
    const LinkedFilesState state = RenewLinkedFiles(opened);
    EXPECT_EQ(state.renewed, QStringList(Path(u"old/house.png"_s)));
    EXPECT_TRUE(state.missing.isEmpty());
    EXPECT_TRUE(Object(opened, 0)->IsLoaded());
}

// The file exists but cannot be shown, as happens while another program still writes it. It counts
// as missing, not as renewed.
TEST_F(LinkedFiles, APictureThatIsOnlyHalfWrittenIsMissing)
{
    const QString path = Path(u"old/house.png"_s);
    const QByteArray whole = BytesOf(path);
    ASSERT_TRUE(WriteFile(path, whole.first(whole.size() / 2)));
    // Twice, because the first look must not take the broken file for the new state and be silent
    // about it afterwards.
    for (int round = 0; round < 2; ++round) {
        const LinkedFilesState state = RenewLinkedFiles(m_board);
        EXPECT_EQ(state.missing, QStringList(path));
        EXPECT_TRUE(state.renewed.isEmpty());
    }
    EXPECT_FALSE(Object(m_board, 0)->EmbedFile()) << "half of it would stay in the board";
    ASSERT_TRUE(WriteFile(path, whole));
    EXPECT_TRUE(RenewLinkedFiles(m_board).missing.isEmpty());
}

// The files are embedded before the board is written. When writing fails, the objects must become
// links again, and the next save that succeeds takes them in.
TEST_F(LinkedFiles, StayLinksWhenSavingThemIntoTheBoardFails)
{
    m_board.DefaultAttributes().embedAll = true;
    EXPECT_FALSE(m_board.OnSaveDocument(Path(u"no such folder/board.dmt"_s)));
    EXPECT_TRUE(Object(m_board, 0)->IsLinked());
    ASSERT_TRUE(m_board.OnSaveDocument(Path(u"board.dmt"_s)));
    EXPECT_FALSE(Object(m_board, 0)->IsLinked());
}
