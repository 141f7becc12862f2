/*
 * Drives the whole application as a user would, with commands, mouse and key events and dialogs,
 * and checks the images, undo steps, windows and files that result. The fixture opens a white
 * picture of 300 by 200 pixels in a shown main window, and the tests go on from there. Commands
 * run through the registry, through RunCommand of the application or straight through
 * RunImageCommand, and the outcome is read back from the engine's managers. Many tests end by
 * setting the modified state of their images to saved, so that no unsaved change is left when the
 * application is taken down.
 */
#include "common/Messages.h"
#include "common/commands/CommandRegistry.h"
#include "retouch/app/FOTENZAApp.h"
#include "retouch/app/MainFrame.h"
#include "retouch/canvas/FOTENZAView.h"
#include "retouch/commands/Cmd.h"
#include "retouch/commands/ImageCommands.h"
#include "retouch/commands/Keywords.h"
#include "tests/CommandFaults.h"

#include <QFileDialog>
#include <QLineEdit>
#include <QMdiArea>
#include <QMdiSubWindow>
#include <QMouseEvent>
#include <QTemporaryDir>
#include <QTest>
#include <QTimer>
#include <QWindow>

#include <gtest/gtest.h>

using namespace Qt::StringLiterals;

namespace retouch {

namespace {

// Holds the folder, the application and the helpers that the tests share. Members are built in the
// order of their declaration, so the folder exists and default options are stored before the
// application starts; they are destroyed in reverse, so the folder outlives the application.
class RetouchApp : public testing::Test
{
protected:
    // Failures are reported with EXPECT, because the ASSERT macros return from the function and
    // cannot be used in a constructor.
    RetouchApp()
    {
        QImage white(300, 200, QImage::Format_RGB32);
        white.fill(Qt::white);
        EXPECT_TRUE(white.save(path()));
        // The fixed size leaves room for the whole picture at full size, which tests of zoom and
        // scrolling count on.
        app.MainFrame().resize(1200, 800);
        app.MainFrame().show();
        (void)app.Files().Open({path()});
    }
    QString path() const { return folder.filePath(u"a.png"_s); }
    // Asks for the active window at each call, so after a command that opens, closes or activates
    // windows it may give another one. Tests that need a certain window keep a reference to it. An
    // image must be open, since the pointer is followed unchecked.
    CFOTENZAView &view() const { return *app.MainFrame().GetActiveView(); }

    // Presses at one point, moves once and releases at the other, in image coordinates. With equal
    // points this is a click.
    void drag(QPoint from, QPoint to)
    {
        // Converts the place at the time of each event, so it stays right if the view scrolls in
        // between. The events are delivered synchronously: their effects are there when the drag
        // returns. A move carries no button of its own but the left one as held, and a release has
        // nothing held any more, as Qt itself reports them.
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
    // Tools are started like other commands: the engine gives the command number for the first
    // entry of the plugin, and the registry executes it.
    bool choose(const QString &plugin)
    {
        return app.Commands().execute(app.GetEngine().events.FindCommandID({engine::PluginKind::Tool, 1, plugin}));
    }

    QTemporaryDir folder;
    // The comma expression stores the default options just for its effect and yields true. It must
    // stand before the application, whose constructor comes next.
    bool fresh = (AppOptions().Save(), true); // whatever tests before it have chosen
    CFOTENZAApp app;
};

} // namespace

TEST_F(RetouchApp, CommandsHaveRowsIconsKeysAndMenusThatFit)
{
    // The faults come as text, so an empty one means there are none and a failure prints what is
    // wrong.
    EXPECT_EQ(FaultsOf(app.Commands()), "");
}

TEST_F(RetouchApp, EntriesOfTheEngineHaveAccessKeysOfTheirOwn)
{
    EXPECT_EQ(SharedAccessKeys(*app.MainFrame().menuBar()), "");
    // Entries of the engine are known by command numbers from 20000 up to 20999. An entry without
    // such data, a separator for instance, gives 0 and is skipped.
    for (const QMenu *menu : app.MainFrame().menuBar()->findChildren<QMenu *>())
        for (const QAction *entry : menu->actions())
            if (const int id = entry->data().toInt(); id >= 20000 && id < 21000) {
                EXPECT_FALSE(QKeySequence::mnemonic(entry->text()).isEmpty()) << entry->text().toStdString();
            }
}

// Two entries with one key, and the key does nothing.
TEST_F(RetouchApp, EachKeyBelongsToOneEntry)
{
    const QList<QAction *> commands = app.Commands().actions(), others = app.MainFrame().findChildren<QAction *>();
    QSet<QKeySequence> taken;
    // Some actions may be in both lists. The union of two sets holds each once, so an action is
    // not taken for a rival of itself.
    for (const QAction *action : QSet<QAction *>(commands.begin(), commands.end()) + QSet(others.begin(), others.end()))
        for (const QKeySequence &key : action->shortcuts()) {
            EXPECT_FALSE(taken.contains(key)) << key.toString().toStdString() << action->text().toStdString();
            taken.insert(key);
        }
    for (const char *key : {"Ctrl+S", "Ctrl+F6", "Ctrl+Shift+Z", "B"}) // of commands, windows and tools
        EXPECT_NE(app.Commands().KeyOwner(QKeySequence(QString::fromLatin1(key))), QString()) << key;
    // The counterpart to the loop above: a key that nobody has gives an empty owner.
    EXPECT_EQ(app.Commands().KeyOwner(QKeySequence(u"Ctrl+Alt+F8"_s)), QString());
}

TEST_F(RetouchApp, PaintsUndoesAndSaves)
{
    ASSERT_TRUE(choose(u"qxTBrush"_s));
    // Choosing a tool is no change to the image, so there is nothing to take back yet.
    EXPECT_FALSE(app.Commands().isEnabled(Cmd::Undo));
    drag({50, 100}, {250, 100});
    ASSERT_TRUE(app.Commands().execute(Cmd::Save));
    // The file is read again from the disk. The line runs along y = 100, so (150, 100) must be
    // dark, and (150, 20) lies far enough away to stay white.
    EXPECT_LT(QImage(path()).pixelColor(150, 100).lightness(), 60);
    EXPECT_EQ(QImage(path()).pixelColor(150, 20), QColor(Qt::white));

    // Being modified is measured against the file, not against the beginning: taking back the line
    // makes the image differ from what was just saved.
    ASSERT_TRUE(app.Commands().execute(Cmd::Undo));
    EXPECT_TRUE(app.GetEngine().undo.IsModified(view().GetImage())) << "the file holds the line";
    // Yes means to save, so the check before closing writes the white picture over the one with
    // the line. One question is expected, no more.
    const MessageAnswers answers({QMessageBox::Yes});
    EXPECT_TRUE(app.Files().MayClose(view()));
    EXPECT_EQ(answers.texts.size(), 1);
    EXPECT_EQ(QImage(path()).pixelColor(150, 100), QColor(Qt::white));
}

// So "open, copy, close, paste" comes back to the picture where it began, by hand as in an action.
TEST_F(RetouchApp, TheImageUsedBeforeComesToTheFrontWhenOneCloses)
{
    // Three more windows of the same image make four views to choose from.
    for (int i = 0; i < 3; ++i)
        ASSERT_TRUE(app.Commands().execute(Cmd::NewWindow));
    const QList<CFOTENZAView *> views = app.MainFrame().GetViews();
    ASSERT_EQ(views.size(), 4);
    // Activated in the order 0, 2, 1, 3, the windows leave number 3 in front. Closing it must
    // bring 1, closing that 2, and then 0: the order of use backwards, not the order of the tabs.
    for (const int used : {0, 2, 1, 3})
        app.MainFrame().findChild<QMdiArea *>()->setActiveSubWindow(
            qobject_cast<QMdiSubWindow *>(views[used]->parentWidget()));
    for (const int next : {1, 2, 0}) {
        ASSERT_TRUE(app.Commands().execute(Cmd::CloseTab));
        EXPECT_EQ(&view(), views[next]);
    }
}

TEST_F(RetouchApp, WhatIsPastedIsInSight)
{
    ASSERT_TRUE(app.Commands().execute(Cmd::SelectAll));
    ASSERT_TRUE(app.Commands().execute(Cmd::Copy));
    // At 30 times its size the picture measures 9000 by 6000 pixels, so with its corner in the
    // middle of the window its own middle is out of sight. Pasting must scroll there, which the
    // ASSERT before it makes sure was needed.
    view().SetZoom(engine::FullSize * 30);
    view().CenterOn({0, 0});
    ASSERT_FALSE(view().VisiblePart().contains(QPoint(150, 100)));
    ASSERT_TRUE(app.Commands().execute(Cmd::Paste));
    EXPECT_TRUE(view().VisiblePart().contains(QPoint(150, 100)));
}

// Drags reach the image, but no tool, and neither do keys.
TEST_F(RetouchApp, AnImageIsMovedUnderTheDialogOfAFilter)
{
    ASSERT_TRUE(choose(u"qxTBrush"_s));
    // Without this the filter would run without its dialog, and there would be nothing to move the
    // image under.
    app.ShowDialogs(true);
    view().SetZoom(engine::FullSize * 10);
    const QRect before = view().VisiblePart();
    // Executing the filter does not return while its dialog is open, so the user's part runs from
    // a timer. It looks every 10 milliseconds until a modal widget is there, then stops itself so
    // that the part runs once.
    QTimer user;
    QObject::connect(&user, &QTimer::timeout, [&] {
        QWidget *dialog = QApplication::activeModalWidget();
        if (!dialog)
            return;
        user.stop();
        // The events go to the native window and not straight to the widget, so they pass through
        // Qt's handling of modal dialogs, which a directly sent event would go around.
        QWindow *window = app.MainFrame().windowHandle();
        const QPoint on = view().viewport()->mapTo(&app.MainFrame(), QPoint(100, 100));
        QTest::mousePress(window, Qt::LeftButton, {}, on);
        QTest::mouseMove(window, on - QPoint(50, 20));
        QTest::mouseRelease(window, Qt::LeftButton, {}, on - QPoint(50, 20));
        QTest::keyClick(window, Qt::Key_E);
        dialog->close();
    });
    user.start(10);
    engine::CQXEventManager &events = app.GetEngine().events;
    ASSERT_TRUE(app.Commands().execute(events.FindCommandID({engine::PluginKind::Filter, 1, u"qxEBlur"_s})));
    // Pulling by (-50, -20) pixels at ten times the size moves the visible part by (5, 2) image
    // pixels. One pixel is allowed for rounding.
    EXPECT_LE((view().VisiblePart().topLeft() - before.topLeft() - QPoint(5, 2)).manhattanLength(), 1);
    // The key E did not change the tool, and the drag left no stroke. Closing the dialog applied
    // no filter either.
    EXPECT_EQ(events.CurrentTool()->plugin, u"qxTBrush"_s);
    EXPECT_FALSE(app.GetEngine().undo.IsModified(view().GetImage()));
}

TEST_F(RetouchApp, AnActionHoldsNoUndoOfWhatItDoesNotHold)
{
    engine::CQXActionManager &actions = app.GetEngine().actions;
    // Results of the managers carry either a value or an error; the tests take the value with a
    // star where failure is not expected.
    const engine::ActionId action = *actions.CreateAction(u"steps"_s);
    ASSERT_TRUE(actions.BeginRecordAction(action));
    ASSERT_TRUE(app.Commands().execute(Cmd::NewLayer));
    ASSERT_TRUE(choose(u"qxTBrush"_s));
    drag({50, 100}, {250, 100});
    // In turn this takes back the line, redoes it, takes it back again, takes back the layer and
    // redoes it. The line is no step of the action, so its undo and redo must not be recorded,
    // while those of the layer must.
    for (const int id : {Cmd::Undo, Cmd::Redo, Cmd::Undo, Cmd::Undo, Cmd::Redo}) // the line thrice, then the layer
        ASSERT_TRUE(app.Commands().execute(id));
    ASSERT_TRUE(actions.StopAction(action));
    QStringList steps;
    // Items are numbered from 1. Choosing the brush is recorded as well but is beside the point
    // here, so it is left out of the list.
    for (int i = 1; i <= actions.GetActionInfo(action).itemCount; ++i)
        if (const auto item = *actions.GetActionItemInfo(action, i); item.kind != engine::ActionItem::SelectTool)
            steps += item.keyword;
    EXPECT_EQ(steps, (QStringList{KeywordOf(Cmd::NewLayer), u"Undo"_s, u"Redo"_s}));

    const auto layers = [&] { return app.GetEngine().images.GetPageInfo(view().GetPage()).layerCount; };
    // The last redo brought the layer back, so there are two. Playing adds one, takes it back and
    // redoes it, which makes three; an undo recorded too often would take back more than the
    // action did.
    ASSERT_EQ(layers(), 2);
    ASSERT_TRUE(actions.PlayOn(action, view().GetImage()));
    EXPECT_EQ(layers(), 3);
    (void)actions.DeleteAction(action, true);
}

TEST_F(RetouchApp, AnActionOpensTheFilesThatItNames)
{
    const MessageAnswers answers;
    engine::ActionItem open;
    open.keyword = KeywordOf(Cmd::Open);
    // The count says three files but one name follows. The file that is named must still open,
    // without a message about the rest.
    open.params.params = {{u"File count"_s, engine::ParamType::Int32, 3},
                          {u"File1"_s, engine::ParamType::Text, path()}};
    EXPECT_TRUE(app.ExecuteActionItem(open, open.params, view().GetImage()));
    EXPECT_EQ(answers.texts, QStringList());
}

TEST_F(RetouchApp, CommandsAreStepsOfTheirOwnWhileATransformationWaits)
{
    // Counts the layers of the page in the active window, and the next helper pictures that page
    // at its full size, so equal images mean an equal look.
    const auto layers = [&] { return app.GetEngine().images.GetPageInfo(view().GetPage()).layerCount; };
    const auto shown = [&] { return app.GetEngine().images.GetPageThumbNail(view().GetPage(), {300, 200}); };
    ASSERT_TRUE(choose(u"qxTBrush"_s));
    drag({50, 100}, {250, 100});
    const QImage line = shown();
    ASSERT_TRUE(choose(u"qxTTransform"_s));
    // The transformation is still pending after the drag: it is seen on the page, but further
    // drags could go on with it.
    drag({100, 100}, {100, 150});
    EXPECT_NE(shown(), line);
    ASSERT_TRUE(app.Commands().execute(Cmd::Undo));
    EXPECT_EQ(shown(), line) << "it takes the transformation back and nothing else";

    drag({100, 100}, {100, 150});
    const QImage moved = shown();
    // The new layer must first settle the waiting transformation as a step of its own. Escape then
    // finds nothing to drop, so the layer count stays at two.
    ASSERT_TRUE(app.Commands().execute(Cmd::NewLayer));
    QKeyEvent escape(QEvent::KeyPress, Qt::Key_Escape, Qt::NoModifier);
    QCoreApplication::sendEvent(&view(), &escape);
    EXPECT_EQ(layers(), 2);
    // Two steps come back one by one: first the layer goes and the moved line stays, then the line
    // returns to its old place.
    ASSERT_TRUE(app.Commands().execute(Cmd::Undo));
    EXPECT_EQ(layers(), 1);
    EXPECT_EQ(shown(), moved);
    ASSERT_TRUE(app.Commands().execute(Cmd::Undo));
    EXPECT_EQ(shown(), line);
}

// When two presses follow quickly, Qt sends the second one as a double click, and this must move
// the page just like a plain press.
TEST_F(RetouchApp, MovingThePageTwiceQuicklyPaintsNothing)
{
    ASSERT_TRUE(choose(u"qxTBrush"_s));
    const QPointF middle = view().viewport()->rect().center();
    // Sends a double click and its release at the middle of the window and tells whether something
    // can be undone, which would mean that the brush has painted.
    const auto again = [&](Qt::MouseButton button) { // the second press of two
        for (const QEvent::Type type : {QEvent::MouseButtonDblClick, QEvent::MouseButtonRelease}) {
            QMouseEvent event(type, middle, view().viewport()->mapToGlobal(middle), button,
                              type == QEvent::MouseButtonRelease ? Qt::NoButton : button, Qt::NoModifier);
            QCoreApplication::sendEvent(view().viewport(), &event);
        }
        return app.Commands().isEnabled(Cmd::Undo);
    };
    EXPECT_FALSE(again(Qt::MiddleButton));
    // No release of the key follows, so the space bar still counts as held when the left button
    // comes. This goes to the view, while mouse events go to its viewport.
    QKeyEvent space(QEvent::KeyPress, Qt::Key_Space, Qt::NoModifier);
    QCoreApplication::sendEvent(&view(), &space);
    EXPECT_FALSE(again(Qt::LeftButton));
}

TEST_F(RetouchApp, EveryImageCommandIsUndoneAndDoneAgain)
{
    const MessageAnswers answers;
    engine::CQXImageManager &images = app.GetEngine().images;
    const engine::ImageId image = view().GetImage();
    // Takes down what a command may change: names, depths, pictures of layers and masks, the
    // presence of a selection and the places of guides. Pages and layers are numbered from 1,
    // masks and guides from 0. Two such records are compared before and after, so whatever is
    // missing here can change unnoticed.
    const auto content = [&] {
        QStringList words;
        QList<QImage> pictures;
        for (int number = 1; number <= images.GetImageInfo(image).pageCount; ++number) {
            const engine::PageId page = images.GetPage(image, number);
            const engine::PageInfo info = images.GetPageInfo(page);
            words += info.name + QString::number(info.format.depth);
            for (int i = 1; i <= info.layerCount; ++i) {
                const engine::LayerId layer = images.GetLayer(page, i);
                words += images.GetLayerInfo(layer).name;
                pictures += images.GetLayerBitmap(layer, {0, 0, 300, 200});
            }
            for (int i = 0; i < images.GetMaskCount(page); ++i) {
                words += images.GetLayerInfo(images.GetMask(page, i)).name;
                pictures += images.GetLayerBitmap(images.GetMask(page, i), {0, 0, 300, 200});
            }
            words += images.IsSelectionEnable(page) ? u"selected"_s : QString();
            for (int i = 0; i < images.GetGuideCount(page); ++i)
                words += QString::number(images.GetGuideInfo(page, i).position);
        }
        return std::pair(words, pictures);
    };
    // Two pages, the first with two layers, the upper one with a mask, a stored mask that is edited, and a selection.
    ASSERT_TRUE(choose(u"qxTBrush"_s));
    // The page number is set directly instead of by its command. It brings the first page back to
    // the front after the insertion, so that the layer and the masks land there.
    for (const int id : {Cmd::InsertNewPage, Cmd::ChangeActivePage, Cmd::NewLayer, Cmd::AddLayerMask, Cmd::AddMask})
        ASSERT_TRUE(id == Cmd::ChangeActivePage ? bool(images.SetActivePage(image, 1)) : app.Commands().execute(id))
            << id;
    // The mask added last is being edited, so the stroke goes onto it and not onto a layer. Its
    // index is kept below as the last one of the page.
    drag({50, 100}, {250, 100});
    ASSERT_TRUE(choose(u"qxTSelect"_s));
    drag({20, 20}, {200, 150});
    const int stored = images.GetMaskCount(view().GetPage()) - 1;
    ASSERT_TRUE(images.AddGuide(view().GetPage(), {Qt::Vertical, 12.5, Qt::red}));

    int changes = 0;
    QStringList never;
    for (const ImageCommand &command : imageCommands()) {
        EXPECT_FALSE(KeywordOf(command.id).isEmpty()) << command.id << " gets lost from recorded actions";
        // These commands work on a mask and need the stored one as target. For the others the
        // upper layer is chosen, anew in each round, as the command before may have changed the
        // target.
        const bool ofMask = command.id == Cmd::DeleteMask || command.id == Cmd::MaskOption ||
                            command.id == Cmd::MoveMask;
        ASSERT_TRUE(images.SetTargetLayer(
            view().GetPage(), ofMask ? engine::TargetKind::Mask : engine::TargetKind::Layer, ofMask ? stored : 2));
        // Commands that are not available in this state are noted and passed over. Their number is
        // limited at the end, so that the test cannot come to skip nearly everything.
        if (!app.Commands().isEnabled(command.id)) {
            never += QString::number(command.id);
            continue;
        }
        const auto before = content();
        const qsizetype steps = app.GetEngine().undo.StepNames(image).size();
        engine::ParamSet params;
        if (command.files.kind != FileWish::None) {
            // Commands with a file get its name as a parameter and so need no dialog. A mask file
            // is written first, so that there is one to load; the rest use the picture of the
            // fixture.
            const bool mask = command.files.kind == FileWish::LoadMask || command.files.kind == FileWish::SaveMask;
            const QString file = mask ? folder.filePath(u"a.msd2"_s) : path();
            ASSERT_TRUE(!mask || images.SaveMaskToMaskFile(view().GetPage(), 0, file));
            params.params += engine::Param{u"file"_s, engine::ParamType::Text, file};
        }
        const Result<> done = RunImageCommand(app.GetEngine(), image, command, params);
        ASSERT_TRUE(done) << command.id << " error " << done.error().code;
        const auto after = content();
        // With no new undo step the content must be as before. Otherwise undo has to restore the
        // old record and redo the new one, and a last undo hands the next command the state that
        // this one found.
        if (app.GetEngine().undo.StepNames(image).size() == steps) {
            EXPECT_EQ(after, before) << command.id << " changes without an undo step";
        } else {
            ++changes;
            EXPECT_FALSE(app.GetEngine().undo.StepNames(image).first().isEmpty()) << command.id;
            ASSERT_TRUE(app.Commands().execute(Cmd::Undo));
            EXPECT_EQ(content(), before) << command.id;
            ASSERT_TRUE(app.Commands().execute(Cmd::Redo));
            EXPECT_EQ(content(), after) << command.id;
            ASSERT_TRUE(app.Commands().execute(Cmd::Undo));
        }
        // Marks and the active page are set back by hand, since neither is part of the compared
        // record.
        ASSERT_TRUE(images.SetMPPSelectPages(image, {}, engine::MarkMode::Set));
        ASSERT_TRUE(images.SetActivePage(image, 1));
    }
    EXPECT_TRUE(answers.texts.isEmpty()) << answers.texts.join(u'|').toStdString();
    // Guards against a loop that passes because hardly any command did anything.
    EXPECT_GT(changes, 30);
    EXPECT_LT(never.size(), 15) << never.join(u' ').toStdString();
    app.GetEngine().undo.NotifyModifiedStateUpdate(image, true);
}

TEST_F(RetouchApp, PagesAndMasksGoToOtherImages)
{
    engine::CQXImageManager &images = app.GetEngine().images;
    const engine::ImageId first = view().GetImage();
    // Runs a command directly on the image in the front window, with whole numbers as parameters.
    // Parameters that are not given are left to the command.
    const auto run = [&](int id, const QList<std::pair<QString, QVariant>> &values) {
        engine::ParamSet params;
        for (const auto &[name, value] : values)
            params.params += engine::Param{name, engine::ParamType::Int32, value};
        const auto &all = imageCommands();
        return RunImageCommand(app.GetEngine(), view().GetImage(),
                               *std::find_if(all.begin(), all.end(), [id](const auto &c) { return c.id == id; }),
                               params);
    };
    const auto names = [&](engine::ImageId image) {
        QStringList list;
        for (int i = 1; i <= images.GetImageInfo(image).pageCount; ++i)
            list += images.GetPageInfo(images.GetPage(image, i)).name;
        return list.join(u' ');
    };
    for (int i = 2; i <= 4; ++i)
        ASSERT_TRUE(app.Commands().execute(Cmd::InsertNewPage));
    for (int i = 1; i <= 4; ++i)
        ASSERT_TRUE(images.SetPageName(images.GetPage(first, i), QString::number(i)));
    // Marks are positions counted from 1, while the page to move before is counted from 0. So 3 is
    // the page at the fourth place, and the order 1 2 3 4 becomes 2 1 3 4.
    ASSERT_TRUE(images.SetMPPSelectPages(first, {1, 3}, engine::MarkMode::Set));
    ASSERT_TRUE(run(Cmd::MoveOrCopyPages, {{u"Page"_s, 3}})); // before the fourth
    EXPECT_EQ(names(first), u"2 1 3 4"_s);
    // Positions 1 and 4 now hold the pages named 2 and 4. Moved before index 1, which is the page
    // named 1, they give 2 4 1 3; the page that was already in front keeps its place.
    ASSERT_TRUE(images.SetMPPSelectPages(first, {1, 4}, engine::MarkMode::Set));
    ASSERT_TRUE(run(Cmd::MoveOrCopyPages, {{u"Page"_s, 1}}));
    EXPECT_EQ(names(first), u"2 4 1 3"_s);

    // To a new image, and from there all of it back: the emptied image goes.
    ASSERT_TRUE(images.SetMPPSelectPages(first, {1, 2}, engine::MarkMode::Set));
    // One image is open, with index 0, so index 1 is one past the last and asks for a new image.
    ASSERT_TRUE(run(Cmd::MoveOrCopyPages, {{u"Image"_s, 1}}));
    EXPECT_EQ(names(first), u"1 3"_s);
    const engine::ImageId second = view().GetImage();
    EXPECT_EQ(names(second), u"2 4"_s);
    ASSERT_TRUE(images.SetMPPSelectPages(second, {1, 2}, engine::MarkMode::Set));
    // Index 2 is one past the two pages left in the first image, so the pages are appended at its
    // end.
    ASSERT_TRUE(run(Cmd::MoveOrCopyPages, {{u"Image"_s, 0}, {u"Page"_s, 2}}));
    EXPECT_EQ(names(first), u"1 3 2 4"_s);
    // Undone in the image that received them, the pages leave it again.
    ASSERT_TRUE(app.GetEngine().undo.ExecuteUNDO(first));
    EXPECT_EQ(names(first), u"1 3"_s);
}

TEST_F(RetouchApp, GuidesComeOutOfTheRulersAndHoldTheSelection)
{
    engine::CQXImageManager &images = app.GetEngine().images;
    const engine::PageId page = view().GetPage();
    // Presses on whichever child lies at the first point and sends the move and the release to
    // that same widget, even where the pointer has left it. This is how Qt treats a widget that
    // holds the mouse.
    const auto pull = [this](QPoint from, QPoint to) { // in the window of the image
        QWidget *ruler = view().childAt(from);
        for (const QEvent::Type type : {QEvent::MouseButtonPress, QEvent::MouseMove, QEvent::MouseButtonRelease}) {
            const QPoint at = view().mapToGlobal(type == QEvent::MouseButtonPress ? from : to);
            QMouseEvent event(type, ruler->mapFromGlobal(at), at,
                              type == QEvent::MouseMove ? Qt::NoButton : Qt::LeftButton,
                              type == QEvent::MouseButtonRelease ? Qt::NoButton : Qt::LeftButton, Qt::NoModifier);
            QCoreApplication::sendEvent(ruler, &event);
        }
    };
    // Rulers shift the viewport within the window of the image, so a place on the page is mapped
    // through the viewport before it can be an end point of a pull.
    const auto placeOf = [this](QPoint onPage) {
        return view().viewport()->mapTo(&view(), view().ImageToClientPointFp(onPage).toPoint());
    };
    ASSERT_TRUE(app.Commands().execute(Cmd::ShowRulers));
    // At full size one pixel of the window is one of the image, so the distances below can be read
    // as either.
    view().SetZoom(engine::FullSize);
    // From the ruler at the top comes a horizontal guide, which keeps the y of the end point, 60.
    // The one at the left gives a vertical guide at x = 70.
    pull({100, 5}, placeOf({50, 60}));
    pull({5, 100}, placeOf({70, 60}));
    ASSERT_EQ(images.GetGuideCount(page), 2);
    EXPECT_EQ(images.GetGuideInfo(page, 0), (engine::Guide{Qt::Horizontal, 60, app.GetOptions().guideColor}));
    EXPECT_EQ(images.GetGuideInfo(page, 1), (engine::Guide{Qt::Vertical, 70, app.GetOptions().guideColor}));

    ASSERT_TRUE(choose(u"qxTSelect"_s));
    // The start snaps to both guides and becomes (70, 60). The end point lies outside the
    // selection, so the last pixel is (199, 149). From (78, 68), eight pixels away, nothing snaps.
    drag({77, 67}, {200, 150}); // seven pixels away
    EXPECT_EQ(images.GetSelectionRect(page), QRect(QPoint(70, 60), QPoint(199, 149)));
    drag({78, 68}, {200, 150});
    EXPECT_EQ(images.GetSelectionRect(page), QRect(QPoint(78, 68), QPoint(199, 149)));

    // Grabbed within the ruler at the place of the guide, the guide itself is moved and no new one
    // is made.
    pull({placeOf({70, 0}).x(), 8}, {placeOf({90, 0}).x(), 8});
    EXPECT_EQ(images.GetGuideInfo(page, 1).position, 90);
    // Let go above the window, the guide is removed, and this is a step that undo takes back.
    pull({placeOf({90, 0}).x(), 8}, {placeOf({90, 0}).x(), -40}); // away from the window
    EXPECT_EQ(images.GetGuideCount(page), 1);
    ASSERT_TRUE(app.Commands().execute(Cmd::Undo));
    EXPECT_EQ(images.GetGuideCount(page), 2);
    app.GetEngine().undo.NotifyModifiedStateUpdate(view().GetImage(), true);
}

TEST_F(RetouchApp, WhatIsCutOutLiesOnALayerOfItsOwn)
{
    engine::CQXImageManager &images = app.GetEngine().images;
    const engine::PageId page = view().GetPage();
    ASSERT_TRUE(choose(u"qxTBrush"_s));
    drag({50, 100}, {250, 100});
    ASSERT_TRUE(choose(u"qxTSelect"_s));
    drag({100, 50}, {200, 150});
    // Cutting out moves pixels to another layer, so the page as a whole must look the same before
    // and after.
    const QImage before = images.GetPageThumbNail(page, {300, 200});
    ASSERT_TRUE(app.Commands().execute(Cmd::CutLayer));
    ASSERT_EQ(images.GetPageInfo(page).layerCount, 2);
    EXPECT_EQ(images.GetPageThumbNail(page, {300, 200}), before);
    // The new layer covers just the selection. Where the line ran below it, the old layer now
    // shows white, so the part was taken out and not merely copied.
    EXPECT_EQ(images.GetLayerInfo(images.GetLayer(page, 2)).placement, QRect(100, 50, 100, 100));
    EXPECT_EQ(images.GetLayerBitmap(images.GetLayer(page, 1), {150, 100, 1, 1}).pixelColor(0, 0), QColor(Qt::white));

    // Half of a sheer layer whose mask hides some of it and is being edited.
    ASSERT_TRUE(images.SetLayerOpacity(images.GetLayer(page, 2), 100));
    ASSERT_TRUE(app.Commands().execute(Cmd::AddLayerMask));
    // A strip 20 pixels wide is written into the layer mask from x = 120 on. The mask is the
    // target of editing since it was added, which is why the target's layer number leads to it.
    QImage hidden(20, 200, QImage::Format_Grayscale8);
    hidden.fill(255);
    ASSERT_TRUE(images.OverwriteLayerBitmap(images.GetPageTargetLayer(page).layer, {120, 0}, hidden));
    // The selecting tool is still chosen. The new selection takes the left half of the cut-out
    // layer and contains the whole strip, so opacity and mask must both carry over for the page to
    // look unchanged.
    drag({100, 50}, {150, 150});
    const QImage sheer = images.GetPageThumbNail(page, {300, 200});
    ASSERT_TRUE(app.Commands().execute(Cmd::CutLayer));
    EXPECT_EQ(images.GetPageInfo(page).layerCount, 3);
    EXPECT_EQ(images.GetPageThumbNail(page, {300, 200}), sheer);
    app.GetEngine().undo.NotifyModifiedStateUpdate(view().GetImage(), true);
}

TEST_F(RetouchApp, TheNextStrokeIsForALayerThatIsSeen)
{
    engine::CQXImageManager &images = app.GetEngine().images;
    const engine::PageId page = view().GetPage();
    // The mask of the new layer is being edited when the layer is deleted. The target must fall
    // back to a layer that exists, or the next stroke would have nowhere to go.
    for (const int id : {Cmd::NewLayer, Cmd::AddLayerMask, Cmd::DeleteLayer})
        ASSERT_TRUE(app.Commands().execute(id));
    EXPECT_EQ(images.GetPageTargetLayer(page).kind, engine::TargetKind::Layer) << "its mask went with it";
    EXPECT_EQ(images.GetMaskCount(page), 1);
    for (const int id : {Cmd::NewLayer, Cmd::NewLayer})
        ASSERT_TRUE(app.Commands().execute(id));
    // The topmost of three layers is hidden, so the two below are merged into one. That one,
    // number 1, must be active afterwards and not the hidden layer above it.
    ASSERT_TRUE(images.SetLayerVisible(images.GetLayer(page, 3), false));
    ASSERT_TRUE(app.Commands().execute(Cmd::MergeVisibleLayers));
    EXPECT_EQ(images.GetPageInfo(page).activeLayer, 1);
    app.GetEngine().undo.NotifyModifiedStateUpdate(view().GetImage(), true);
}

// What was moved lies loose on its layer as long as it is selected.
TEST_F(RetouchApp, AnotherSelectionSettlesWhatWasMoved)
{
    engine::CQXImageManager &images = app.GetEngine().images;
    const engine::PageId page = view().GetPage();
    // Three commands that change the selection in different ways, each starting from a newly moved
    // part. The ASSERT before the command makes sure that something is floating that can be
    // settled.
    for (const int id : {Cmd::Deselect, Cmd::MaskModifyExpand, Cmd::InvertSelection}) {
        ASSERT_TRUE(choose(u"qxTSelect"_s));
        drag({20, 20}, {60, 60});
        ASSERT_TRUE(choose(u"qxTMove"_s));
        drag({40, 40}, {90, 90});
        ASSERT_TRUE(images.IsFloatEnable(page));
        ASSERT_TRUE(app.Commands().execute(id));
        EXPECT_FALSE(images.IsFloatEnable(page)) << id;
    }
    // The rectangle encloses the whole selection. The last command was the inversion, which leaves
    // a selection reaching to the edges of the page.
    EXPECT_EQ(images.GetSelectionRect(page), QRect(0, 0, 300, 200)) << "all but the moved part";
    app.GetEngine().undo.NotifyModifiedStateUpdate(view().GetImage(), true);
}

TEST_F(RetouchApp, AClickOfTheMagnifierBringsThePlaceToTheMiddle)
{
    // Number 2 of this plugin is the magnifier.
    ASSERT_TRUE(app.GetEngine().events.StartTool(u"qxTHand"_s, 2));
    view().SetZoom(8 * engine::FullSize);
    // A drag without distance is a click. At 16 times the size the point lies 960 by 800 pixels
    // from the corner, more than half the window in both directions, so the edge of the image does
    // not keep it from the middle.
    drag({60, 50}, {60, 50});
    EXPECT_EQ(view().GetZoom(), 16 * engine::FullSize);
    // The rectangle is made of floating point numbers first, because the centre of a
    // whole-numbered one would be rounded.
    const QPointF middle = view().ClientToImagePointFp(QRectF(view().viewport()->rect()).center());
    EXPECT_LT((middle - QPointF(60, 50)).manhattanLength(), 1);
}

TEST_F(RetouchApp, EachWindowOfAnImageKeepsItsPageAndChannels)
{
    engine::CQXImageManager &images = app.GetEngine().images;
    ASSERT_TRUE(app.Commands().execute(Cmd::InsertNewPage));
    // This window stays on the inserted page, the second. The reference keeps hold of it while
    // another window is in front.
    CFOTENZAView &first = view();
    const engine::PageId page = first.GetPage();
    ASSERT_TRUE(app.Commands().execute(Cmd::NewWindow));
    const engine::ChannelFlags red{true, false, false};
    // Channels and the active page are set in the engine and reach the window in front. The first
    // window must go on showing what it had, although both belong to the same image.
    ASSERT_TRUE(images.SetChannelShowState(page, red));
    EXPECT_EQ(view().GetShownChannels(), red);
    EXPECT_EQ(first.GetShownChannels(), engine::AllChannels);
    ASSERT_TRUE(images.SetActivePage(first.GetImage(), 1));
    EXPECT_EQ(images.GetPageNo(first.GetPage()), 2);
    EXPECT_EQ(images.GetPageNo(view().GetPage()), 1);
    // The main window must be active before the change of subwindows below can be followed as a
    // user's change of window.
    app.MainFrame().activateWindow();
    ASSERT_TRUE(QTest::qWaitForWindowActive(&app.MainFrame()));
    // Coming to the front, the window hands its own page and channels back to the engine, so
    // commands work on what is seen there.
    app.MainFrame().findChild<QMdiArea *>()->setActiveSubWindow(qobject_cast<QMdiSubWindow *>(first.parentWidget()));
    EXPECT_EQ(images.GetPageNo(images.GetActivePage(first.GetImage())), 2);
    EXPECT_EQ(images.GetChannelShowState(page), engine::AllChannels);
    app.GetEngine().undo.NotifyModifiedStateUpdate(first.GetImage(), true);
}

TEST_F(RetouchApp, AnImageStaysAsLongAsOneOfItsWindows)
{
    ASSERT_TRUE(choose(u"qxTBrush"_s));
    drag({50, 100}, {250, 100});
    ASSERT_TRUE(app.Commands().execute(Cmd::NewWindow));
    // Prepared to answer No, but closing the first of two windows must not ask at all, although
    // the image has an unsaved line.
    const MessageAnswers answers({QMessageBox::No});
    const engine::ImageId image = view().GetImage();
    ASSERT_TRUE(app.Commands().execute(Cmd::Close));
    // Closed windows are deleted later, from posted events. They are delivered by hand here, so
    // the count that follows does not depend on an event loop.
    QCoreApplication::sendPostedEvents(nullptr, QEvent::DeferredDelete);
    EXPECT_TRUE(answers.texts.isEmpty());
    EXPECT_EQ(app.GetOpenImages(), QList{image});
    // This closes the image and not one window, so the question comes now, once, and the answer No
    // lets the line go.
    EXPECT_TRUE(app.CloseImage(image));
    EXPECT_EQ(answers.texts.size(), 1);
    EXPECT_TRUE(app.GetEngine().images.GetImages().isEmpty());
}

TEST_F(RetouchApp, ChannelsComeTogetherAgain)
{
    engine::CQXImageManager &images = app.GetEngine().images;
    ASSERT_TRUE(choose(u"qxTBrush"_s));
    // Three different values, so that a mix-up of channels would show in the colour.
    images.settings().paint = QColor(200, 100, 50);
    drag({50, 100}, {250, 100});
    // What the brush left is read from the page and used for comparison, as the stroke need not be
    // exactly the chosen colour.
    const QColor painted = images.GetPagePixel(view().GetPage(), {150, 100})->color;
    ASSERT_TRUE(app.Commands().execute(Cmd::ChannelSeparate));
    // The picture itself and one for each of three channels. The last one, in front, is the blue
    // one, and its grey value must be the blue of the painted pixel.
    EXPECT_EQ(app.GetOpenImages().size(), 4);
    EXPECT_EQ(images.GetImageDocTitle(view().GetImage()), u"a_B"_s);
    EXPECT_TRUE(app.GetEngine().undo.IsModified(view().GetImage())) << "no file has it";
    EXPECT_EQ(images.GetPagePixel(view().GetPage(), {150, 100})->color.red(), painted.blue());
    ASSERT_TRUE(app.Commands().execute(Cmd::ChannelIntegrate));
    EXPECT_EQ(images.GetPagePixel(view().GetPage(), {150, 100})->color, painted);
    EXPECT_TRUE(app.GetEngine().undo.IsModified(view().GetImage())) << "no file has it";
    // Their names tell which is which, wherever their tabs stand.
    for (const auto &[image, title] : {std::pair{3, u"x"_s}, {1, u"a_B"_s}, {3, u"a_R"_s}})
        images.SetImageFile(app.GetOpenImages()[image], {}, title);
    // The loop above swapped the titles of the images at index 1 and 3, going by way of "x" so
    // that no two had the same name. Put together by title, red and blue now change places, as the
    // expected colour shows.
    ASSERT_TRUE(app.Commands().execute(Cmd::ChannelIntegrate));
    EXPECT_EQ(images.GetPagePixel(view().GetPage(), {150, 100})->color,
              QColor(painted.blue(), painted.green(), painted.red()));
    for (const engine::ImageId image : app.GetOpenImages())
        app.GetEngine().undo.NotifyModifiedStateUpdate(image, true);
}

TEST_F(RetouchApp, WhatADialogProposesChangesNothingAndLeavesNoUndoStep)
{
    engine::Engine &engine = app.GetEngine();
    const engine::ImageId image = view().GetImage();
    // The layer and the page name give the dialogs something to propose. Then the undo steps and
    // the modified state are cleared, so whatever appears later comes from the commands in the
    // loop.
    ASSERT_TRUE(app.Commands().execute(Cmd::NewLayer));
    ASSERT_TRUE(engine.images.SetPageName(view().GetPage(), u"page"_s));
    engine.undo.ClearUNDO(image);
    engine.undo.NotifyModifiedStateUpdate(image, true);
    QList<int> commands = {Cmd::LayerOption, Cmd::PageOption};
    for (const auto &[plugin, number] :
         {std::pair(u"qxCResizeResolution"_s, 1), {u"qxCCanvasSize"_s, 1}, {u"qxCPageRotate"_s, 4}})
        commands += engine.events.FindCommandID({engine::PluginKind::Command, number, plugin});
    for (const int id : commands) {
        const auto &all = imageCommands();
        // Commands of the application tell their rows through ask, and the proposed values are
        // sent back unchanged, as if the dialog had been accepted at once. Those of plugins are
        // not in this list and are executed as they are.
        const auto own = std::find_if(all.begin(), all.end(), [id](const ImageCommand &c) { return c.id == id; });
        engine::ParamSet proposed;
        if (own != all.end())
            for (const engine::ParamSpec &row : own->ask(ContextOf(engine, image), {}))
                proposed.params += engine::Param{row.key, engine::ParamType::Text, row.value};
        ASSERT_TRUE(own != all.end() ? app.RunCommand(*own, proposed) : app.Commands().execute(id));
        // A step that changes nothing would cost the user an undo that seems to do nothing.
        EXPECT_EQ(engine.undo.StepNames(image), QStringList()) << id;
        EXPECT_FALSE(engine.undo.IsModified(image)) << id;
    }
}

TEST_F(RetouchApp, APlaceStaysUnderThePointerWhileZooming)
{
    // At this size the picture is 2400 by 1600 pixels. It exceeds the window in both directions,
    // so the view can scroll to keep the point where it is.
    view().SetZoom(8 * engine::FullSize); // larger than the window
    const QPointF client(400, 300), place = view().ClientToImagePointFp(client);
    // Three steps in a row, so that small errors would add up. One pixel of the image is allowed
    // in the end.
    for (int i = 0; i < 3; ++i)
        view().SetZoomAt(view().NextZoom(1), client);
    EXPECT_NEAR(view().ClientToImagePointFp(client).x(), place.x(), 1);
    EXPECT_NEAR(view().ClientToImagePointFp(client).y(), place.y(), 1);
}

TEST_F(RetouchApp, ASmallImageKeepsItsSizeUntilItIsToFillTheWindow)
{
    EXPECT_EQ(view().GetZoom(), engine::FullSize);
    // The picture is enlarged up to the window but stays in sight as a whole, so the visible part
    // is exactly its own size.
    ASSERT_TRUE(app.Commands().execute(Cmd::FitOnWindow));
    EXPECT_GT(view().GetZoom(), engine::FullSize);
    EXPECT_EQ(view().VisiblePart().size(), QSize(300, 200));
}

TEST_F(RetouchApp, OnlyTheUserZoomsAllWindowsAtOnce)
{
    QImage large(3000, 2000, QImage::Format_RGB32);
    large.fill(Qt::white);
    const QString other = folder.filePath(u"b.png"_s);
    ASSERT_TRUE(large.save(other));
    CFOTENZAView &first = view();
    ASSERT_TRUE(app.Commands().execute(Cmd::ZoomTogether));
    (void)app.Files().Open({other});
    // Opening fits the large picture into its window, and shrinking the main window fits it again.
    // Both change its zoom without the user asking for it, so the other window must not follow.
    app.MainFrame().resize(900, 700);
    EXPECT_EQ(first.GetZoom(), engine::FullSize) << "opened or shrunk, the large one fits itself alone";
    // The factor is passed on and not the zoom itself: the large window doubles from whatever
    // fitted it, and the small one doubles from full size.
    view().SetZoom(view().GetZoom() * 2);
    EXPECT_EQ(first.GetZoom(), 2 * engine::FullSize);
}

TEST_F(RetouchApp, CopiesOfAnImageHaveNamesOfTheirOwn)
{
    CFOTENZAView &first = view();
    QStringList titles;
    for (int i = 0; i < 2; ++i) {
        // Goes back to the original each time. Otherwise the second round would copy the copy,
        // which is in front by then, and the numbering of the titles would not be tested.
        app.MainFrame().findChild<QMdiArea *>()->setActiveSubWindow(
            qobject_cast<QMdiSubWindow *>(first.parentWidget()));
        ASSERT_TRUE(app.Commands().execute(Cmd::DuplicateImage));
        titles += app.GetEngine().images.GetImageDocTitle(app.GetOpenImages().last());
    }
    EXPECT_EQ(titles, QStringList({u"a のコピー"_s, u"a のコピー 2"_s}));
    const engine::ImageId copy = app.GetOpenImages().last();
    EXPECT_TRUE(app.GetEngine().undo.IsModified(copy)) << "no file has it";
    for (const engine::ImageId image : app.GetOpenImages())
        app.GetEngine().undo.NotifyModifiedStateUpdate(image, true);
}

TEST_F(RetouchApp, AnImageThatGivesAwayItsLastPageCloses)
{
    const engine::ImageId first = view().GetImage();
    const auto &all = imageCommands();
    const auto command = std::find_if(all.begin(), all.end(),
                                      [](const ImageCommand &c) { return c.id == Cmd::MoveOrCopyPages; });
    const MessageAnswers answers;
    // The image has a single page, so moving it away empties the image. It closes by itself
    // without a question, as its content lives on in the new image, whose window is now in front.
    ASSERT_TRUE(app.RunCommand(*command, {{}, {{u"Image"_s, engine::ParamType::Int32, 1}}})); // a new one
    QCoreApplication::processEvents();
    ASSERT_EQ(app.GetOpenImages().size(), 1);
    EXPECT_NE(app.GetOpenImages().first(), first);
    EXPECT_EQ(view().GetImage(), app.GetOpenImages().first());
    EXPECT_EQ(app.GetEngine().images.GetImageInfo(view().GetImage()).pageCount, 1);
    EXPECT_TRUE(answers.texts.isEmpty()) << answers.texts.join(u'|').toStdString();
    app.GetEngine().undo.NotifyModifiedStateUpdate(view().GetImage(), true);
}

// The page that left its image is never in none of the two.
TEST_F(RetouchApp, AnImageThatGaveAwayItsLastPageStaysUntilTheOtherOneIsSaved)
{
    engine::CQXImageManager &images = app.GetEngine().images;
    engine::CQXUndoTranManager &undo = app.GetEngine().undo;
    const QString path = folder.filePath(u"photo.kvc"_s);
    // Saved and opened again, the photograph belongs to a file in the application's own format and
    // starts without changes.
    ASSERT_TRUE(images.SaveImage(view().GetImage(), path));
    ASSERT_TRUE(app.CloseImage(view().GetImage()));
    ASSERT_TRUE(app.Files().Open({path}));
    const engine::ImageId photo = view().GetImage();
    const auto &all = imageCommands();
    const auto move = std::find_if(all.begin(), all.end(),
                                   [](const ImageCommand &c) { return c.id == Cmd::MoveOrCopyPages; });
    // Makes a drawing with a stroke and moves its only page to the photograph. The drawing then
    // has no window but is still held by the engine, which is what lets it return. Requires that
    // the photograph is the only open image, so each part of the test must end in that state. A
    // failing ASSERT in here leaves just this helper, not the test.
    const auto giveAway = [&] {
        ASSERT_TRUE(app.MakeImage(u"drawing"_s, {u"p"_s, {60, 40}}));
        const engine::ImageId drawing = view().GetImage();
        ASSERT_TRUE(choose(u"qxTBrush"_s));
        drag({5, 5}, {50, 30});
        const int to = int(app.GetOpenImages().indexOf(photo));
        ASSERT_TRUE(app.RunCommand(*move, {{}, {{u"Image"_s, engine::ParamType::Int32, to}}}));
        ASSERT_EQ(app.GetOpenImages(), QList{photo});
        ASSERT_TRUE(images.GetImages().contains(drawing));
    };
    // True if the drawing is open behind the photograph with its one page, and still counts as
    // unsaved.
    const auto drawingAgain = [&] {
        const QList<engine::ImageId> open = app.GetOpenImages();
        return open.size() == 2 && images.GetImageInfo(open.last()).pageCount == 1 && undo.IsModified(open.last());
    };

    giveAway();
    // Undo runs in the photograph, which stays in front and is as its file has it again. Redo
    // takes the page back and closes the drawing once more, so the page is in one of the two
    // images at each stage.
    ASSERT_TRUE(app.Commands().execute(Cmd::Undo));
    EXPECT_TRUE(drawingAgain());
    EXPECT_EQ(view().GetImage(), photo) << "where the user was";
    EXPECT_FALSE(undo.IsModified(photo));
    ASSERT_TRUE(app.Commands().execute(Cmd::Redo));
    EXPECT_EQ(app.GetOpenImages(), QList{photo}) << "never in both";
    ASSERT_TRUE(app.Commands().execute(Cmd::Undo));
    EXPECT_TRUE(drawingAgain());
    // Declared saved, the drawing can close without a question, and the photograph is alone again
    // for the next part.
    undo.NotifyModifiedStateUpdate(app.GetOpenImages().last(), true);
    ASSERT_TRUE(app.CloseImage(app.GetOpenImages().last()));

    giveAway();
    // Once the photograph is saved with the page in it, the hidden drawing is no longer needed and
    // the engine drops it.
    ASSERT_TRUE(app.Files().Save(view()));
    EXPECT_EQ(images.GetImages(), QList{photo}) << "the file has it";

    giveAway();
    {
        // Not saving the photograph would lose the page, so the drawing comes back and is asked
        // about too. Cancelling there stops the closing, and the drawing stays open.
        const MessageAnswers answers({QMessageBox::No, QMessageBox::Cancel}); // the drawing is asked for as well
        EXPECT_FALSE(app.Files().MayCloseAll());
        EXPECT_EQ(answers.texts.size(), 2);
        EXPECT_TRUE(drawingAgain());
    }
    undo.NotifyModifiedStateUpdate(app.GetOpenImages().last(), true);
    ASSERT_TRUE(app.CloseImage(app.GetOpenImages().last()));

    giveAway();
    {
        const MessageAnswers answers({QMessageBox::No}); // the photograph is not saved
        // Closing the photograph alone without saving also gives the page back. The drawing is
        // left, unsaved and under its old title.
        ASSERT_TRUE(app.CloseImage(photo));
        EXPECT_EQ(answers.texts.size(), 1);
    }
    ASSERT_EQ(app.GetOpenImages().size(), 1);
    EXPECT_EQ(images.GetImageDocTitle(view().GetImage()), u"drawing"_s);
    EXPECT_TRUE(undo.IsModified(view().GetImage()));
    undo.NotifyModifiedStateUpdate(view().GetImage(), true);
}

TEST_F(RetouchApp, APageThatWentToAnotherImageReturnsToTheOthersWhenThatIsUndoneOrThrownAway)
{
    engine::CQXImageManager &images = app.GetEngine().images;
    const engine::ImageId scans = view().GetImage();
    ASSERT_TRUE(app.Commands().execute(Cmd::InsertNewPage));
    const auto pages = [&images](engine::ImageId image) { return images.GetImageInfo(image).pageCount; };
    const auto &all = imageCommands();
    const auto move = std::find_if(all.begin(), all.end(),
                                   [](const ImageCommand &c) { return c.id == Cmd::MoveOrCopyPages; });
    // The first of two pages moves to an image of its own. This one takes no part in what follows
    // and is there so that a page could return to the wrong place.
    ASSERT_TRUE(app.RunCommand(*move, {{}, {{u"Image"_s, engine::ParamType::Int32, 1}}})); // a new one
    const engine::ImageId other = view().GetImage();
    ASSERT_NE(other, scans);
    ASSERT_TRUE(app.MakeImage(u"third"_s, {u"p"_s, {60, 40}}));
    const engine::ImageId third = view().GetImage();
    // Brings the first image to the front again, because the commands below work on the image of
    // the active window. There it gets a second page to give away.
    CFOTENZAApp::Activate(*app.ViewOf(scans));
    ASSERT_TRUE(app.Commands().execute(Cmd::InsertNewPage));
    const int to = int(app.GetOpenImages().indexOf(third));
    ASSERT_TRUE(app.RunCommand(*move, {{}, {{u"Image"_s, engine::ParamType::Int32, to}}}));
    ASSERT_EQ(view().GetImage(), third);
    ASSERT_EQ(std::pair(pages(scans), pages(third)), std::pair(1, 2));
    // Three pages are shared between the two images. With there as the number in the third one,
    // the other must have 3 - there: undo gives (2, 1), redo (1, 2). The window in front does not
    // change meanwhile.
    for (const auto &[command, there] : {std::pair(Cmd::Undo, 1), {Cmd::Redo, 2}, {Cmd::Undo, 1}, {Cmd::Redo, 2}}) {
        ASSERT_TRUE(app.Commands().execute(command));
        EXPECT_EQ(std::pair(pages(scans), pages(third)), std::pair(3 - there, there));
        EXPECT_EQ(view().GetImage(), third);
    }
    const MessageAnswers answers({QMessageBox::No});
    // Thrown away instead of undone, the move is taken back just the same, and the page is with
    // its old image.
    ASSERT_TRUE(app.CloseImage(third));
    EXPECT_EQ(pages(scans), 2);
    for (const engine::ImageId image : {scans, other})
        app.GetEngine().undo.NotifyModifiedStateUpdate(image, true);
}

TEST_F(RetouchApp, AFilterOfEachMarkedPageIsPlayedOnThatPage)
{
    engine::CQXImageManager &images = app.GetEngine().images;
    engine::CQXActionManager &actions = app.GetEngine().actions;
    const engine::ImageId image = view().GetImage();
    ASSERT_TRUE(choose(u"qxTBrush"_s));
    drag({50, 100}, {250, 100});
    const auto &all = imageCommands();
    const auto copy = std::find_if(all.begin(), all.end(),
                                   [](const ImageCommand &c) { return c.id == Cmd::MoveOrCopyPages; });
    // With no target named the copy stays in the same image, which then has two pages that both
    // show the line.
    ASSERT_TRUE(app.RunCommand(*copy, {{}, {{u"Create a copy"_s, engine::ParamType::Int32, 1}}}));
    ASSERT_TRUE(app.Commands().execute(Cmd::MPPSelectAllPage));
    ASSERT_TRUE(app.Commands().execute(Cmd::BatchPages)); // each page for itself
    const engine::ActionId action = *actions.CreateAction(u"each"_s);
    ASSERT_TRUE(actions.BeginRecordAction(action));
    const int blur = app.GetEngine().events.FindCommandID({engine::PluginKind::Filter, 1, u"qxEBlur"_s});
    ASSERT_TRUE(app.Commands().execute(blur));
    ASSERT_TRUE(actions.StopAction(action));
    const auto pictures = [&] {
        return std::pair(images.GetPageThumbNail(images.GetPage(image, 1), {300, 200}),
                         images.GetPageThumbNail(images.GetPage(image, 2), {300, 200}));
    };
    // The result of the recorded run is the measure for the played one. The ASSERT after it and
    // the comparison make sure that undo really changed something before the action is played.
    const auto blurred = pictures();
    ASSERT_TRUE(app.Commands().execute(Cmd::Undo));
    EXPECT_NE(pictures(), blurred);
    ASSERT_TRUE(actions.PlayAction(action));
    // Playing goes on after PlayAction returns, so the test lets events run until the action is
    // idle.
    EXPECT_TRUE(QTest::qWaitFor([&] { return actions.GetActionState(action) == engine::ActionState::Idle; }));
    EXPECT_EQ(pictures(), blurred);
    // Working on one page after the other may move the marks for a while, but they must be back at
    // the end.
    EXPECT_EQ(images.GetMPPSelectPages(image), QList({1, 2})) << "as they were marked";
    app.GetEngine().undo.NotifyModifiedStateUpdate(image, true);
}

TEST_F(RetouchApp, ActionsGiveEachMarkedPageItsOwnFileAndKeepWhatADialogDoesNotShow)
{
    engine::CQXImageManager &images = app.GetEngine().images;
    engine::CQXActionManager &actions = app.GetEngine().actions;
    const engine::ImageId image = view().GetImage();
    QStringList files;
    for (const QColor color : {Qt::green, Qt::blue}) {
        QImage plain(30, 20, QImage::Format_RGB32);
        plain.fill(color);
        // The colour's name without its leading sign makes the file name, such as 00ff00.png. The
        // insertion in the same loop brings the image to three pages.
        files += folder.filePath(color.name().mid(1) + u".png"_s);
        ASSERT_TRUE(plain.save(files.last()));
        ASSERT_TRUE(app.Commands().execute(Cmd::InsertNewPage));
    }
    QTimer answers; // all dialogs are accepted, those for files with the next one
    // The callback has its own copy of the names and uses them up. Both are gone after the
    // recording, so when the action is played the files can come from the recorded step alone.
    QObject::connect(&answers, &QTimer::timeout, [left = files]() mutable {
        if (auto *dialog = qobject_cast<QFileDialog *>(QApplication::activeModalWidget())) {
            dialog->findChild<QLineEdit *>(u"fileNameEdit"_s)->setText(left.isEmpty() ? QString() : left.takeFirst());
            // QFileDialog declares accept as protected, so it is called through its base class,
            // where it is public. If the dialog is still open after that, the name was refused,
            // and it is cancelled to let the waiting command return.
            static_cast<QDialog *>(dialog)->accept();
            if (dialog->isVisible())
                dialog->reject();
        } else if (auto *other = qobject_cast<QDialog *>(QApplication::activeModalWidget())) {
            other->accept();
        }
    });
    answers.start(20);
    const auto colors = [&] {
        QStringList all;
        for (int i = 1; i <= 3; ++i)
            all += images.GetPagePixel(images.GetPage(image, i), {3, 3})->color.name();
        return all;
    };
    const auto play = [&](engine::ActionId action) {
        ASSERT_TRUE(actions.PlayAction(action));
        EXPECT_TRUE(QTest::qWaitFor([&] { return actions.GetActionState(action) == engine::ActionState::Idle; }));
    };
    const engine::ActionId action = *actions.CreateAction(u"files"_s);
    ASSERT_TRUE(actions.BeginRecordAction(action));
    ASSERT_TRUE(app.Commands().execute(Cmd::MPPSelectOddPage));
    // Dialogs are on for this one command, which asks for a file per marked page.
    app.ShowDialogs(true);
    ASSERT_TRUE(app.Commands().execute(Cmd::ReplacePageFromFile));
    app.ShowDialogs(false);
    ASSERT_TRUE(actions.StopAction(action));
    // The odd pages are the first and the third, so they take green and blue in the order in which
    // the files were handed out, and the second stays white.
    const QStringList wanted = {u"#00ff00"_s, u"#ffffff"_s, u"#0000ff"_s};
    EXPECT_EQ(colors(), wanted);
    for (int i = 0; i < 2; ++i)
        ASSERT_TRUE(app.Commands().execute(Cmd::Undo));
    EXPECT_NE(colors(), wanted);
    play(action);
    EXPECT_EQ(colors(), wanted);

    ASSERT_TRUE(app.Commands().execute(Cmd::DeselectPages));
    ASSERT_TRUE(app.Commands().execute(Cmd::NewLayer));
    const engine::LayerId layer = images.GetActiveLayer(view().GetPage());
    const engine::ActionId blending = *actions.CreateAction(u"blending"_s);
    ASSERT_TRUE(actions.BeginRecordAction(blending));
    // The command comes by signal as a panel would send it, with the blending as its one
    // parameter, and is recorded with it.
    emit app.MainFrame().commandWished(Cmd::LayerOption, {{}, {{u"Blending mode"_s, engine::ParamType::Int32, 3}}},
                                       false);
    ASSERT_TRUE(actions.StopAction(blending));
    ASSERT_TRUE(app.Commands().execute(Cmd::Undo));
    // The change is undone first, so that the blending found at the end comes from playing. The
    // first item of the action is then altered to open its dialog, which the timer accepts
    // unchanged.
    engine::ActionItem item = *actions.GetActionItemInfo(blending, 1);
    item.showDialog = true; // it has a name and a transparency, but no blending
    ASSERT_TRUE(actions.UpdateActionItem(blending, 1, item));
    play(blending);
    // The dialog has no row for the blending, so the recorded value must be kept beside the values
    // that the dialog returns.
    EXPECT_EQ(images.GetLayerInfo(layer).blend, engine::Blend::Multiply);
    app.GetEngine().undo.NotifyModifiedStateUpdate(image, true);
}

TEST_F(RetouchApp, TheWindowInFrontCoversNoTitleOfACascade)
{
    auto *area = app.MainFrame().findChild<QMdiArea *>();
    for (int i = 0; i < 2; ++i)
        ASSERT_TRUE(app.MakeImage(QString::number(i), {u"p"_s, {60, 40}}));
    // The window made first is brought to the front, so being in front and being last made are not
    // the same here.
    area->setActiveSubWindow(area->subWindowList().first());
    ASSERT_TRUE(app.Commands().execute(Cmd::Cascade));
    // In a cascade a lower window covers the titles above it only if it is drawn beneath them in
    // the wrong order; with the active window lowest, each title stays visible. The activation
    // itself must not change.
    for (const QMdiSubWindow *window : area->subWindowList())
        EXPECT_LE(window->y(), area->activeSubWindow()->y());
    EXPECT_EQ(area->activeSubWindow(), area->subWindowList().first());
}

TEST_F(RetouchApp, ThePictureBrushFindsItsOwnLayersAgainButNoCopiesOfThem)
{
    engine::CQXImageManager &images = app.GetEngine().images;
    const engine::PageId page = view().GetPage();
    ASSERT_TRUE(choose(u"qxTPicture"_s));
    // The options of the current tool are changed in place, so the tool must be chosen before.
    for (engine::Param &param : app.GetEngine().events.toolOptions().params)
        if (param.name == u"mode"_s)
            param.value = 3; // a layer of its own, and a shadow
    const auto stamp = [&](QPoint at) { drag(at, at); };
    const auto names = [&] {
        QStringList all;
        for (int i = 1; i <= images.GetPageInfo(page).layerCount; ++i)
            all += images.GetLayerInfo(images.GetLayer(page, i)).name;
        return all;
    };
    stamp({80, 80});
    stamp({160, 80});
    // Background, shadows and pictures make three. The second stamp found the layers of the first
    // again, or there would be five.
    ASSERT_EQ(images.GetPageInfo(page).layerCount, 3) << names().join(u'|').toStdString();

    ASSERT_TRUE(images.SetActiveLayer(page, 2));
    EXPECT_FALSE(app.Commands().isEnabled(Cmd::ArrangeLayerToTop)) << "shadows lie below all";
    // The copy of the shadow layer lands at number 3 and pushes the pictures up to 4. It looks
    // like a layer of the brush, but the next stamp must leave it untouched.
    ASSERT_TRUE(images.CopyLayer(page, 2, page, 3));
    const QImage copy = images.GetLayerThumbNail(images.GetLayer(page, 3), {300, 200});
    stamp({240, 80});
    EXPECT_EQ(images.GetLayerThumbNail(images.GetLayer(page, 3), {300, 200}), copy);
    ASSERT_TRUE(images.SetLayerName(images.GetLayer(page, 2), u"mine"_s));
    // A renamed layer is the user's own, so the brush does not go on with it. Four layers and a
    // new one for shadows make five, while the pictures go onto the layer that they had.
    stamp({120, 120});
    EXPECT_EQ(images.GetPageInfo(page).layerCount, 5) << "new shadows have a new layer";
    app.GetEngine().undo.NotifyModifiedStateUpdate(view().GetImage(), true);
}

TEST_F(RetouchApp, MarkingPagesEndsTheQuickMask)
{
    engine::CQXImageManager &images = app.GetEngine().images;
    ASSERT_TRUE(app.Commands().execute(Cmd::InsertNewPage));
    const engine::PageId page = view().GetPage();
    ASSERT_TRUE(app.Commands().execute(Cmd::EditQuickMaskMode));
    ASSERT_TRUE(images.IsQuickMaskModeEnable(page));
    // Undo below must bring back the mode that the marking ended, so that the second way out can
    // be tried from the same state.
    ASSERT_TRUE(app.Commands().execute(Cmd::MPPSelectAllPage));
    EXPECT_FALSE(images.IsQuickMaskModeEnable(page));
    ASSERT_TRUE(app.Commands().execute(Cmd::Undo));
    ASSERT_TRUE(images.IsQuickMaskModeEnable(page));
    EXPECT_TRUE(app.Commands().execute(Cmd::EditNormalMode)) << "there is a way out beside marks, too";
    EXPECT_FALSE(images.IsQuickMaskModeEnable(page));
    app.GetEngine().undo.NotifyModifiedStateUpdate(view().GetImage(), true);
}

TEST_F(RetouchApp, WhatGoesToAnotherImageIsShownThere)
{
    engine::CQXImageManager &images = app.GetEngine().images;
    const engine::ImageId first = view().GetImage();
    ASSERT_TRUE(app.Commands().execute(Cmd::DuplicateImage));
    const engine::ImageId second = view().GetImage();
    // Sends something from the image in front to the other one. The target is given by its index
    // among the open images, worked out at each call, as the order may change when images close.
    const auto send = [&](int id, bool copy) {
        const auto &all = imageCommands();
        const int to = int(app.GetOpenImages().indexOf(view().GetImage() == first ? second : first));
        return app.RunCommand(
            *std::find_if(all.begin(), all.end(), [id](const ImageCommand &c) { return c.id == id; }),
            {{}, {{u"Image"_s, engine::ParamType::Int32, to}, {u"Create a copy"_s, engine::ParamType::Int32, copy}}});
    };
    // The copy leaves the duplicate and arrives in the first image as page 2. The window of that
    // image comes to the front and shows the new page.
    ASSERT_TRUE(send(Cmd::MoveOrCopyPages, true));
    EXPECT_EQ(view().GetImage(), first);
    EXPECT_EQ(images.GetPageNo(view().GetPage()), 2);
    engine::CQXActionManager &actions = app.GetEngine().actions;
    const engine::ActionId action = *actions.CreateAction(u"there and back"_s);
    ASSERT_TRUE(actions.BeginRecordAction(action));
    // Recorded while the first image is in front, this sends a layer to the second one, where it
    // becomes layer 2 and active.
    ASSERT_TRUE(send(Cmd::DuplicateLayer, true));
    EXPECT_EQ(view().GetImage(), second);
    EXPECT_EQ(images.GetPageInfo(view().GetPage()).activeLayer, 2);
    ASSERT_TRUE(actions.StopAction(action));
    // The action must start from the same image as when it was recorded. Played there, it adds
    // another copy, so the active layer of the second image is now number 3.
    app.MainFrame().findChild<QMdiArea *>()->activateNextSubWindow();
    ASSERT_EQ(view().GetImage(), first);
    ASSERT_TRUE(actions.PlayAction(action));
    EXPECT_TRUE(QTest::qWaitFor([&] { return actions.GetActionState(action) == engine::ActionState::Idle; }));
    EXPECT_EQ(view().GetImage(), second);
    EXPECT_EQ(images.GetPageInfo(view().GetPage()).activeLayer, 3);
    const MessageAnswers answers;
    // The duplicate has just one page, so moving it without a copy empties that image. It closes
    // without a question, and the first image is alone.
    ASSERT_TRUE(send(Cmd::MoveOrCopyPages, false)); // its last page
    EXPECT_EQ(view().GetImage(), first);
    EXPECT_EQ(app.GetOpenImages(), QList{first});
    app.GetEngine().undo.NotifyModifiedStateUpdate(first, true);
}

TEST_F(RetouchApp, LayersAndMasksGoToNewPages)
{
    engine::CQXImageManager &images = app.GetEngine().images;
    const engine::ImageId image = view().GetImage();
    const auto run = [&](int id, std::initializer_list<std::pair<QString, int>> values) {
        engine::ParamSet params;
        for (const auto &[name, value] : values)
            params.params += engine::Param{name, engine::ParamType::Int32, value};
        const auto &all = imageCommands();
        return RunImageCommand(
            app.GetEngine(), image,
            *std::find_if(all.begin(), all.end(), [id](const ImageCommand &c) { return c.id == id; }), params);
    };
    ASSERT_TRUE(app.Commands().execute(Cmd::NewLayer));
    // Pages are counted from 0 here. With one page, 1 is one past the last and asks for a new
    // page, which gets the size of the old one and holds the copied layer and nothing else.
    ASSERT_TRUE(run(Cmd::DuplicateLayer, {{u"Page"_s, 1}}));
    ASSERT_EQ(images.GetImageInfo(image).pageCount, 2);
    const engine::PageId made = images.GetPage(image, 2);
    EXPECT_EQ(images.GetPageInfo(made).layerCount, 1);
    EXPECT_EQ(images.GetPageInfo(made).size, QSize(300, 200));
    ASSERT_TRUE(images.SetActivePage(image, 2)); // its only layer leaves it, and nothing stays
    // The single layer of page 2 moves to the first page. That page had two and now has three, and
    // the emptied page disappears. Undo brings the page back in one step, and the next undo
    // removes it again as the copy of the layer is taken back.
    ASSERT_TRUE(run(Cmd::DuplicateLayer, {{u"Page"_s, 0}, {u"Create a copy"_s, 0}}));
    EXPECT_EQ(images.GetImageInfo(image).pageCount, 1);
    EXPECT_EQ(images.GetPageInfo(view().GetPage()).layerCount, 3);
    ASSERT_TRUE(app.Commands().execute(Cmd::Undo));
    EXPECT_EQ(images.GetImageInfo(image).pageCount, 2);
    ASSERT_TRUE(app.Commands().execute(Cmd::Undo));
    EXPECT_EQ(images.GetImageInfo(image).pageCount, 1);

    ASSERT_TRUE(app.Commands().execute(Cmd::SelectAll));
    // The first round makes page 2 for the mask. In the second round index 1 is that page, so both
    // masks meet there and need different names.
    for (int i = 0; i < 2; ++i) // on a page of their own
        ASSERT_TRUE(run(Cmd::SaveSelAreaToMask, {{u"Page"_s, 1}}));
    const engine::PageId masked = images.GetPage(image, 2);
    ASSERT_EQ(images.GetAlphaMaskCount(masked), 2);
    // The two masks stand at index 1 and 2 of the page, not at 0.
    EXPECT_NE(images.GetLayerInfo(images.GetMask(masked, 1)).name, images.GetLayerInfo(images.GetMask(masked, 2)).name);
    ASSERT_TRUE(run(Cmd::SaveSelAreaToMask, {{u"Image"_s, 1}}));
    EXPECT_EQ(app.GetOpenImages().size(), 2);
    EXPECT_EQ(images.GetAlphaMaskCount(images.GetActivePage(app.GetOpenImages().last())), 1);
}

TEST_F(RetouchApp, CommandsChangeWhatTheyAreAskedForAndNoMore)
{
    engine::CQXImageManager &images = app.GetEngine().images;
    const engine::ImageId image = view().GetImage();
    const engine::PageId page = view().GetPage();
    const auto run = [&](int id, const engine::ParamSet &params) {
        const auto &all = imageCommands();
        return app.RunCommand(*std::find_if(all.begin(), all.end(), [id](const ImageCommand &c) { return c.id == id; }),
                              params);
    };
    // The name is the only parameter given. Whatever else the command could set must stay, so the
    // layer is still the background.
    ASSERT_TRUE(run(Cmd::LayerOption, {{}, {{u"Name"_s, engine::ParamType::Text, u"room"_s}}}));
    EXPECT_EQ(images.GetLayerInfo(images.GetLayer(page, 1)).name, u"room"_s);
    EXPECT_TRUE(images.IsBackGroundLayer(images.GetLayer(page, 1)));

    for (int i = 0; i < 3; ++i)
        ASSERT_TRUE(app.Commands().execute(Cmd::AddMask));
    // After each deletion another mask must become the target by itself; otherwise the next call
    // would have nothing to delete.
    for (int left = 2; left >= 0; --left) { // one click after the other
        ASSERT_TRUE(app.Commands().execute(Cmd::DeleteMask));
        EXPECT_EQ(images.GetAlphaMaskCount(page), left);
    }

    const QString file = folder.filePath(u"three.kvc"_s);
    // The pages get sizes of their own, 20 by 10 and 30 by 10, so the one that is inserted can be
    // recognised.
    for (int i = 2; i <= 3; ++i)
        ASSERT_TRUE(images.CreatePage(image, {QString::number(i), {10 * i, 10}}, i));
    ASSERT_TRUE(images.SaveImage(image, file));
    // Position counts from 0 and the page number from 1: the second page of the file goes behind
    // the third page of the image. Just this one is inserted, so there are four pages, and the
    // last measures 20 by 10.
    ASSERT_TRUE(run(Cmd::InsertPageFromFile, {{},
                                              {{u"file"_s, engine::ParamType::Text, file},
                                               {u"Position"_s, engine::ParamType::Int32, 3},
                                               {u"Page number"_s, engine::ParamType::Int32, 2}}}));
    EXPECT_EQ(images.GetImageInfo(image).pageCount, 4);
    EXPECT_EQ(images.GetPageInfo(images.GetPage(image, 4)).size, QSize(20, 10));
    app.GetEngine().undo.NotifyModifiedStateUpdate(image, true);
}

TEST_F(RetouchApp, MarkedPagesAreWorkedOnTogetherOrOneByOne)
{
    engine::CQXImageManager &images = app.GetEngine().images;
    const engine::ImageId image = view().GetImage();
    for (int page = 2; page <= 3; ++page)
        ASSERT_TRUE(images.CopyPage(image, 1, image, page));
    ASSERT_TRUE(images.SetMPPSelectPages(image, {2, 3}, engine::MarkMode::Set));
    // Writes one letter for each of the three pages, w for light and b for dark, from the middle
    // pixel of a small picture of the page. So "www" turns into "wbb" when the marked pages are
    // inverted.
    const auto shades = [&] {
        QString text;
        for (int page = 1; page <= 3; ++page)
            text += images.GetPageThumbNail(images.GetPage(image, page), {9, 9}).pixelColor(4, 4).lightness() > 128
                        ? u'w'
                        : u'b';
        return text;
    };
    const int gamma = app.GetEngine().events.FindCommandID({engine::PluginKind::Filter, 1, u"qxEGamma"_s});
    const int negative = app.GetEngine().events.FindCommandID({engine::PluginKind::Filter, 1, u"qxENegative"_s});
    ASSERT_TRUE(app.Commands().execute(negative));
    EXPECT_EQ(shades(), u"wbb"_s);
    // Page 1 is not marked. The active page must be one that the filter worked on, so that its
    // effect is in sight.
    EXPECT_EQ(images.GetPageNo(images.GetActivePage(image)), 2) << "the one in front is one of them";
    ASSERT_TRUE(app.Commands().execute(Cmd::BatchPages));
    // In the mode for single pages the filter runs once for each marked page, yet the two runs
    // together may add no more than one undo step.
    const int steps = int(app.GetEngine().undo.StepNames(image).size());
    ASSERT_TRUE(app.Commands().execute(gamma));
    EXPECT_LE(int(app.GetEngine().undo.StepNames(image).size()), steps + 1);
    EXPECT_EQ(images.GetMPPSelectPages(image), QList<int>({2, 3})) << "the marks stay";
    // The lowest bit tells that there is a step to undo. Taking back all of them must leave the
    // unmarked first page light, as it was throughout.
    while (app.GetEngine().undo.CanUNDO(image) & 1)
        ASSERT_TRUE(app.Commands().execute(Cmd::Undo));
    EXPECT_EQ(shades().left(1), u"w"_s);
}

} // namespace retouch
