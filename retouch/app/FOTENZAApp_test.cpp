#include "common/Messages.h"
#include "common/commands/CommandRegistry.h"
#include "retouch/app/FOTENZAApp.h"
#include "retouch/app/MainFrame.h"
#include "retouch/canvas/FOTENZAView.h"
#include "retouch/commands/Cmd.h"

#include <QMouseEvent>
#include <QTemporaryDir>

#include <gtest/gtest.h>

using namespace Qt::StringLiterals;

namespace retouch {

namespace {

class RetouchApp : public testing::Test
{
protected:
    RetouchApp()
    {
        QImage white(300, 200, QImage::Format_RGB32);
        white.fill(Qt::white);
        EXPECT_TRUE(white.save(path()));
        app.MainFrame().resize(1200, 800);
        app.MainFrame().show();
        app.OpenFiles({path()});
    }
    QString path() const { return folder.filePath(u"a.png"_s); }
    CFOTENZAView &view() const { return *app.MainFrame().GetActiveView(); }

    void drag(QPoint from, QPoint to)
    {
        const auto send = [&](QEvent::Type type, QPoint at, Qt::MouseButtons held) {
            const QPointF client = view().ImageToClientPointFp(at);
            QMouseEvent event(type, client, view().viewport()->mapToGlobal(client),
                              type == QEvent::MouseMove ? Qt::NoButton : Qt::LeftButton, held, Qt::NoModifier);
            QCoreApplication::sendEvent(view().viewport(), &event);
        };
        send(QEvent::MouseButtonPress, from, Qt::LeftButton);
        send(QEvent::MouseMove, to, Qt::LeftButton);
        send(QEvent::MouseButtonRelease, to, Qt::NoButton);
    }
    bool choose(const QString &plugin)
    {
        return app.Commands().execute(app.GetEngine().events.FindCommandID({engine::PluginKind::Tool, 1, plugin}));
    }

    QTemporaryDir folder;
    CFOTENZAApp app;
};

} // namespace

TEST_F(RetouchApp, PaintsUndoesAndSaves)
{
    ASSERT_TRUE(choose(u"qxTBrush"_s));
    EXPECT_FALSE(app.Commands().isEnabled(Cmd::Undo));
    drag({50, 100}, {250, 100});
    ASSERT_TRUE(app.Commands().execute(Cmd::Save));
    EXPECT_LT(QImage(path()).pixelColor(150, 100).lightness(), 60);
    EXPECT_EQ(QImage(path()).pixelColor(150, 20), QColor(Qt::white));

    ASSERT_TRUE(app.Commands().execute(Cmd::Undo));
    EXPECT_TRUE(app.GetEngine().undo.IsModified(view().GetImage())) << "the file holds the line";
    const MessageAnswers answers({QMessageBox::Yes});
    EXPECT_TRUE(app.MayClose(view()));
    EXPECT_EQ(answers.texts.size(), 1);
    EXPECT_EQ(QImage(path()).pixelColor(150, 100), QColor(Qt::white));
}

TEST_F(RetouchApp, APlaceStaysUnderThePointerWhileZooming)
{
    view().SetZoom(8 * engine::FullSize); // larger than the window
    const QPointF client(400, 300), place = view().ClientToImagePointFp(client);
    for (int i = 0; i < 3; ++i)
        view().SetZoomAt(view().NextZoom(1), client);
    EXPECT_NEAR(view().ClientToImagePointFp(client).x(), place.x(), 1);
    EXPECT_NEAR(view().ClientToImagePointFp(client).y(), place.y(), 1);
}

} // namespace retouch
