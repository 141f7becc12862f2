/*
 * Opens the dialogs of the commands one by one, with an image loaded, and expects FaultsOf to find
 * nothing in them or in the main window. Commands that would close the image or end the program
 * are left out, since the later dialogs need both.
 */
#include "common/Look.h"
#include "retouch/app/FOTENZAApp.h"
#include "retouch/app/MainFrame.h"
#include "retouch/commands/Cmd.h"
#include "tests/EveryDialog.h"

#include <QTemporaryDir>

using namespace Qt::StringLiterals;

namespace retouch {

TEST(EveryDialog, ListsNumbersAndSlidersDoWhatPeopleExpect)
{
    QTemporaryDir folder;
    const QString path = folder.filePath(u"a.png"_s);
    QImage picture(300, 200, QImage::Format_RGB32);
    picture.fill(QColor(200, 120, 40));
    ASSERT_TRUE(picture.save(path));
    applyLook();
    // Stores default options, which the constructor of the application then loads, so that earlier
    // settings don't change the result.
    AppOptions().Save();
    const MessageAnswers messages;
    CFOTENZAApp app;
    app.MainFrame().resize(1000, 700);
    app.MainFrame().show();
    ASSERT_TRUE(app.Files().Open({path}));

    app.ShowDialogs(true);
    // The id of a plugin command is looked up by kind, number and name, not fixed in Cmd.
    const int startsAlbum = app.GetEngine().events.FindCommandID({engine::PluginKind::Command, 1, u"qxCAlbumInsert"_s});
    EXPECT_EQ(FaultsOf(app.MainFrame()), "");
    const auto leavesImage = [&](int id) {
        return id == Cmd::Exit || id == Cmd::Close || id == Cmd::CloseTab || id == Cmd::CloseAll || id == startsAlbum;
    };
    const int seen = ForEveryDialog(app.Commands(), leavesImage, [](QDialog &dialog, const std::string &name) {
        EXPECT_EQ(FaultsOf(dialog), "") << name;
    });
    // Without this the test would also pass if hardly any dialog had opened.
    EXPECT_GT(seen, 50);
    app.GetEngine().undo.NotifyModifiedStateUpdate(app.GetEngine().images.GetActiveImage(), true);
}

} // namespace retouch
