#include "common/Messages.h"
#include "common/commands/CommandRegistry.h"
#include "retouch/app/FOTENZAApp.h"
#include "retouch/app/MainFrame.h"
#include "retouch/canvas/FOTENZAView.h"
#include "retouch/commands/Cmd.h"
#include "retouch/commands/ImageCommands.h"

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

TEST_F(RetouchApp, EveryImageCommandIsUndoneAndDoneAgain)
{
    engine::CQXImageManager &images = app.GetEngine().images;
    const MessageAnswers answers; // no command may fail
    const engine::ImageId image = view().GetImage();
    const auto content = [&] {
        QStringList words;
        QList<QImage> pictures;
        const engine::PageId page = view().GetPage();
        for (int i = 1; i <= images.GetPageInfo(page).layerCount; ++i) {
            const engine::LayerId layer = images.GetLayer(page, i);
            words += images.GetLayerInfo(layer).name;
            pictures += images.GetLayerBitmap(layer, {0, 0, 300, 200});
        }
        for (int i = 0; i < images.GetMaskCount(page); ++i)
            pictures += images.GetLayerBitmap(images.GetMask(page, i), {0, 0, 300, 200});
        words += images.IsSelectionEnable(page) ? u"selected"_s : QString();
        return std::pair(words, pictures);
    };
    // A picture of two layers, the upper one with a mask, and a part of it selected.
    ASSERT_TRUE(choose(u"qxTBrush"_s));
    for (const int id : {Cmd::NewLayer, Cmd::AddLayerMask})
        ASSERT_TRUE(app.Commands().execute(id)) << id;
    drag({50, 100}, {250, 100});
    ASSERT_TRUE(choose(u"qxTSelect"_s));
    drag({20, 20}, {200, 150});
    int changes = 0;
    for (const ImageCommand &command : imageCommands()) {
        if (!app.Commands().isEnabled(command.id))
            continue;
        const auto before = content();
        const qsizetype steps = app.GetEngine().undo.StepNames(image).size();
        ASSERT_TRUE(app.Commands().execute(command.id)) << command.id;
        const auto after = content();
        if (app.GetEngine().undo.StepNames(image).size() == steps) {
            EXPECT_EQ(after, before) << command.id << " changes without an undo step";
            continue;
        }
        ++changes;
        EXPECT_FALSE(app.GetEngine().undo.StepNames(image).first().isEmpty()) << command.id;
        ASSERT_TRUE(app.Commands().execute(Cmd::Undo));
        EXPECT_EQ(content(), before) << command.id;
        ASSERT_TRUE(app.Commands().execute(Cmd::Redo));
        EXPECT_EQ(content(), after) << command.id;
        ASSERT_TRUE(app.Commands().execute(Cmd::Undo));
    }
    EXPECT_TRUE(answers.texts.isEmpty()) << answers.texts.join(u'|').toStdString();
    EXPECT_GT(changes, 10);
    app.GetEngine().undo.NotifyModifiedStateUpdate(image, true);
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
