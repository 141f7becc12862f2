/*
 * Opens the dialogs that the commands lead to, with two registered pictures selected, and expects
 * FaultsOf to find nothing in them or in the main window.
 */
#include "album/app/AlbumFixture.h"
#include "common/Look.h"
#include "tests/EveryDialog.h"

using namespace Qt::StringLiterals;

TEST_F(AlbumTest, ListsNumbersAndSlidersOfEveryDialogDoWhatPeopleExpect)
{
    applyLook();
    const MessageAnswers messages;
    app.MainFrame().resize(1300, 850);
    app.MainFrame().show();
    album::CChildFrame *frame = app.NewCabinet();
    app.Register(*frame, shownAlbum(*frame), {picture(u"a.png"_s), picture(u"b.png"_s)});
    ASSERT_TRUE(until([&] { return frame->GetView().GetItems().size() == 2; }));
    EXPECT_EQ(FaultsOf(app.MainFrame()), "");
    // Commands for items need a selection, or their dialogs would not open.
    frame->GetView().selectAll();
    QCoreApplication::processEvents();
    const int seen = ForEveryDialog(
        app.Commands(), [](int) { return false; },
        [](QDialog &dialog, const std::string &name) { EXPECT_EQ(FaultsOf(dialog), "") << name; });
    // Keeps the test from passing when hardly any dialog was visited.
    EXPECT_GT(seen, 15);
    frame->GetCabinet().SetModifiedFlag(false);
}
