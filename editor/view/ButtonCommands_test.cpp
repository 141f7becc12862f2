/*
 * Tests exclusive groups of link buttons through the commands a user would give. The first test
 * forms a group, dissolves it and turns the switches back into buttons, then undoes part of that.
 * The second copies a group by clipboard and by object file, and checks that the copies form a
 * group of their own and bring their sound along.
 */
#include "editor/document/ObjectFile.h"
#include "editor/show/HyperLinkBtnObj.h"
#include "editor/show/SoundMng.h"
#include "editor/view/ViewFixture.h"

#include <QTemporaryDir>

using namespace Qt::StringLiterals;

class Buttons : public DrawViewTest
{};

TEST_F(Buttons, OfAGroupBecomeSwitchesAndStayOnesWithoutIt)
{
    auto *first = dynamic_cast<CHyperLinkImgBtn *>(Draw(Cmd::NextPageButton, {200, 200}, {600, 400}));
    auto *second = dynamic_cast<CHyperLinkImgBtn *>(Draw(Cmd::LastPageButton, {800, 200}, {1200, 400}));
    ASSERT_TRUE(first && second);
    EXPECT_FALSE(first->IsSwitch());
    EXPECT_FALSE(commands.isEnabled(Cmd::ExclusiveGroup)) << "one alone";
    view.Select(CDrawObjList{first, second});
    const auto groups = [&] { return view.GetDocument()->Settings().exclusiveButtons; };
    ASSERT_TRUE(commands.execute(Cmd::ExclusiveGroup));
    // Ids are stored in ascending order, so this also expects the button drawn first to have the
    // lower id.
    EXPECT_EQ(groups(), QList<QList<quint16>>({{first->GetId(), second->GetId()}}));
    EXPECT_TRUE(first->IsSwitch() && second->IsSwitch());
    EXPECT_FALSE(first->HasHyperLinks()) << "a choice of the customer turns no page";
    // The selection is still the whole group, so the same command now dissolves it; the buttons
    // stay switches.
    ASSERT_TRUE(commands.execute(Cmd::ExclusiveGroup));
    EXPECT_TRUE(groups().isEmpty() && first->IsSwitch());
    ASSERT_TRUE(commands.execute(Cmd::ButtonAsSwitch));
    ASSERT_TRUE(first->GetHyperLink());
    // The link removed on grouping is back, made from the action that the button data kept.
    EXPECT_EQ(dynamic_cast<CPageLink &>(*first->GetHyperLink()).GetAction(), PageTarget::Next);
    // Two steps back: the first undo takes back ButtonAsSwitch, the second the dissolving, and the
    // group is there again.
    view.OnEditUndo();
    view.OnEditUndo();
    EXPECT_EQ(groups().size(), 1);
}

TEST_F(Buttons, CopiesOfAGroupAreAGroupOnAnyPage)
{
    view.Select(CDrawObjList{Draw(Cmd::NextPageButton, {200, 200}, {600, 400}),
                             Draw(Cmd::LastPageButton, {800, 200}, {1200, 400})});
    ASSERT_TRUE(commands.execute(Cmd::ExclusiveGroup));
    const QTemporaryDir folder;
    const QString sound = folder.filePath(u"click.wav"_s);
    {
        ASSERT_TRUE(WriteFile(sound, "RIFF"_ba));
    }
    ASSERT_TRUE(board.Sounds().AddSoundFile(sound));
    view.GetSelection().first()->Action() = {true, sound};
    ASSERT_TRUE(commands.execute(Cmd::Copy));
    const QString objects = folder.filePath(u"floors.pof"_s);
    ASSERT_TRUE(SaveObjectFile(*view.GetDocument(), view.GetSelection(), objects));
    // With the sounds released, the bytes checked further down can come only from what was copied.
    board.Sounds().ReleaseAll(); // as in another board
    // The first round pastes beside the original group, the second onto a new page that has no
    // groups yet.
    for (CDrawDoc *page : {view.GetDocument(), board.AddPage(u"2"_s)}) {
        view.SetPage(page);
        ASSERT_TRUE(commands.execute(Cmd::Paste));
        const CDrawObjList &copies = view.GetSelection();
        ASSERT_EQ(copies.size(), 2);
        // The pasted group comes last and names the ids of the copies, not those of the originals.
        EXPECT_EQ(page->Settings().exclusiveButtons.last(), QList({copies[0]->GetId(), copies[1]->GetId()}));
    }
    EXPECT_EQ(board.Sounds().GetSoundData(sound), "RIFF");
    // The view is on the second page now, where the paste brought the only group, so undoing it
    // leaves none.
    view.OnEditUndo();
    EXPECT_TRUE(view.GetDocument()->Settings().exclusiveButtons.isEmpty());

    // Released once more, so that this time the sound has to come out of the object file.
    board.Sounds().ReleaseAll();
    const Result<CDrawObjList> read = ImportObjectFile(objects, *view.GetDocument(), {});
    ASSERT_TRUE(read && read->size() == 2);
    EXPECT_EQ(view.GetDocument()->Settings().exclusiveButtons,
              QList<QList<quint16>>({{read->first()->GetId(), read->last()->GetId()}}));
    EXPECT_EQ(board.Sounds().GetSoundData(sound), "RIFF");
}
