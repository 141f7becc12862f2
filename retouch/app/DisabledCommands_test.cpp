/*
 * Checks that disabled menu commands tell in their status tip what they need, in three states: no
 * image, a photograph, and marked pages. The helper collects those that have only a general text,
 * and each check expects an empty list, so that a failure prints the commands in question. In
 * between, a disabled shortcut must show the same tip in the status bar.
 */
#include "common/commands/CommandRegistry.h"
#include "retouch/app/FOTENZAApp.h"
#include "retouch/app/MainFrame.h"
#include "retouch/canvas/FOTENZAView.h"
#include "retouch/commands/Cmd.h"
#include "retouch/commands/CommandTable.h"

#include <QStatusBar>
#include <QTemporaryDir>
#include <QTest>

#include <gtest/gtest.h>

using namespace Qt::StringLiterals;
using namespace engine;

namespace retouch {

// Those of menus; what clicks in lists do has no text there.
static QStringList silentlyDisabled(CFOTENZAApp &app)
{
    const QString menus = RetouchCommands(app.GetEngine()).menuBar;
    // Enabled states and tips are read right below, so they are brought up to date first.
    app.Commands().refreshNow();
    QStringList silent;
    for (const QAction *action : app.Commands().actions())
        if (!action->isEnabled() && action->statusTip().contains(u"今の状態") &&
            menus.contains(action->data().toString()))
            silent += action->text() + u' ' + action->data().toString();
    return silent;
}

TEST(DisabledCommands, SayWhatTheyNeed)
{
    QTemporaryDir folder;
    const QString path = folder.filePath(u"a.png"_s);
    QImage picture(90, 60, QImage::Format_RGB32);
    picture.fill(Qt::darkGreen);
    ASSERT_TRUE(picture.save(path));
    CFOTENZAApp app;
    app.MainFrame().show();
    EXPECT_EQ(silentlyDisabled(app).join(u'\n').toStdString(), "") << "without an image";
    ASSERT_TRUE(app.Files().Open({path}));
    EXPECT_EQ(silentlyDisabled(app).join(u'\n').toStdString(), "") << "with a photograph";
    // Nothing was undone yet, so Redo is disabled and the key can only bring up its tip.
    QTest::keyClick(app.MainFrame().GetActiveView(), Qt::Key_Y, Qt::ControlModifier);
    EXPECT_EQ(app.MainFrame().statusBar()->currentMessage(), app.Commands().action(Cmd::Redo)->statusTip()) << "by key";
    CQXImageManager &images = app.GetEngine().images;
    ASSERT_TRUE(images.SetMPPSelectPages(images.GetActiveImage(), {1}, MarkMode::Set));
    EXPECT_EQ(silentlyDisabled(app).join(u'\n').toStdString(), "") << "with marked pages";
}

} // namespace retouch
