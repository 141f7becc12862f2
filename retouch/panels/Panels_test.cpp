/*
 * Runs a whole application with one small white image open, drives its panels with synthetic mouse
 * and key events, and reads the result back mostly from the engine, not from the widgets. A
 * fixture test usually prepares layers or pages by commands, gets a panel's list through listOf,
 * clicks at points from rowAt and lets the event loop settle before it looks. The recording tests
 * choose an action, run Record, some steps and Stop, then Play, and wait until Record is enabled
 * again. Language and double-click interval outlive a single application object, so tests that
 * change them put them back. The plain TEST cases check helper functions and need no application.
 */
#include "common/Messages.h"
#include "common/NumEdit.h"
#include "common/commands/CommandRegistry.h"
#include "retouch/app/FOTENZAApp.h"
#include "retouch/app/MainFrame.h"
#include "retouch/canvas/FOTENZAView.h"
#include "retouch/commands/Cmd.h"
#include "retouch/panels/ActionWindow.h"
#include "retouch/panels/BrushPickers.h"
#include "retouch/panels/HistogramPaint.h"
#include "retouch/panels/ImagePanels.h"
#include "retouch/panels/InfoBars.h"
#include "retouch/panels/Navigator.h"

#include <QApplication>
#include <QComboBox>
#include <QDialog>
#include <QLineEdit>
#include <QPainter>
#include <QSlider>
#include <QTemporaryDir>
#include <QTest>
#include <QTimer>
#include <QToolButton>
#include <QTreeWidget>

#include <gtest/gtest.h>

using namespace Qt::StringLiterals;
using namespace engine;

namespace retouch {

namespace {

// The members are constructed before the constructor's body runs and destroyed in reverse order,
// so the application is gone before its folder of images is deleted.
class Panels : public testing::Test
{
protected:
    // Checks with EXPECT, because gtest's ASSERT macros return from the function and cannot be
    // used in a constructor.
    Panels()
    {
        QImage white(300, 200, QImage::Format_RGB32);
        white.fill(Qt::white);
        const QString path = folder.filePath(u"a.png"_s);
        EXPECT_TRUE(white.save(path));
        app.MainFrame().resize(1200, 800);
        // listOf asks isVisible, which is false for any child of a window that is not shown.
        app.MainFrame().show();
        (void)app.Files().Open({path});
    }
    CQXImageManager &images() { return app.GetEngine().images; }
    // Asked anew at each call, so page() follows the view in front: once a second file is opened,
    // both helpers mean that one. An image must be open, since the view is used without a check.
    ImageId image() { return app.MainFrame().GetActiveView()->GetImage(); }
    PageId page() { return images().GetActivePage(image()); }
    // Several short waits instead of one let work that is posted during one round run in the next.
    static void settle() // panels catch up when nothing else is to be done
    {
        for (int i = 0; i < 5; ++i)
            QTest::qWait(5);
    }
    // The command runs only if the panel is not visible yet, so a panel that is already open is
    // left as it is. The panel must exist in the main window even while hidden, because it is
    // looked up first.
    template <class Panel>
    RowList &listOf(int command)
    {
        auto *panel = app.MainFrame().findChild<Panel *>();
        if (!panel->isVisible()) {
            EXPECT_TRUE(app.Commands().execute(command));
        }
        settle();
        return *panel->template findChild<RowList *>();
    }
    // Gives a point in viewport coordinates at half the row's height. The x picks the part of the
    // row: in the layer list 15 hits the visibility switch, 40 the link mark and 130 the name.
    static QPoint rowAt(RowList &list, int row, int x = 100)
    {
        return {x, list.visualRect(list.model()->index(row, 0)).center().y()};
    }
    // Press, one move and release, all sent to the viewport, which is where an item view receives
    // its mouse events.
    static void drag(RowList &list, QPoint from, QPoint to)
    {
        QTest::mousePress(list.viewport(), Qt::LeftButton, {}, from);
        // Built by hand so that the left button counts as held during the move; the button that
        // caused the event is none, as for every mouse move.
        QMouseEvent move(QEvent::MouseMove, to, list.viewport()->mapToGlobal(to), Qt::NoButton, Qt::LeftButton, {});
        QCoreApplication::sendEvent(list.viewport(), &move);
        QTest::mouseRelease(list.viewport(), Qt::LeftButton, {}, to);
        settle();
    }
    // Goes from the background, layer 1, up to the top. The list shows the reverse: with four
    // layers, row 0 is layer 4 and row 3 the background.
    QStringList layerNames()
    {
        QStringList names;
        for (int i = 1; i <= images().GetPageInfo(page()).layerCount; ++i)
            names += images().GetLayerInfo(images().GetLayer(page(), i)).name;
        return names;
    }

    // Declared first so that it is destroyed last, after the application that has its files open.
    QTemporaryDir folder;
    // The comma turns a call into an initialiser, which puts it before the construction of app:
    // default options are stored by the time the application starts.
    bool fresh = (AppOptions().Save(), true); // whatever tests before it have chosen
    CFOTENZAApp app;
};

} // namespace

TEST_F(Panels, LayersAreRenamedDraggedAndLinkedInTheList)
{
    // A new layer becomes the active one, so each name goes to the layer just made. From the top
    // the rows then read c, b, a, background.
    for (const char16_t *name : {u"a", u"b", u"c"}) {
        ASSERT_TRUE(app.Commands().execute(Cmd::NewLayer));
        ASSERT_TRUE(images().SetLayerName(images().GetActiveLayer(page()), QString::fromUtf16(name)));
    }
    RowList &list = listOf<CQXLayerWindow>(Cmd::ShowLayers);
    ASSERT_EQ(list.RowCount(), 4);

    list.setFocus();
    // A rename opens a line edit inside the viewport. It is looked up at each call, since it comes
    // and goes during the test.
    const auto editor = [&] { return list.viewport()->findChild<QLineEdit *>(); };
    // Renaming starts only when a click can no longer be half of a double click, so each check has
    // to outwait that interval.
    const int wait = QApplication::doubleClickInterval() + 50;
    QTest::mouseClick(list.viewport(), Qt::LeftButton, {}, rowAt(list, 1, 130));
    QTest::qWait(wait);
    EXPECT_FALSE(editor()) << "the first click only chooses";
    bool options = false;
    // The double click opens a modal dialog and does not return until it is closed. The timer
    // still fires in the dialog's own event loop, notes that it came up and rejects it, so it must
    // be running beforehand.
    QTimer answer;
    QObject::connect(&answer, &QTimer::timeout, [&] {
        if (auto *dialog = qobject_cast<QDialog *>(QApplication::activeModalWidget())) {
            options = true;
            dialog->reject();
        }
    });
    answer.start(5);
    app.ShowDialogs(true);
    QTest::mouseDClick(list.viewport(), Qt::LeftButton, {}, rowAt(list, 1, 130));
    EXPECT_TRUE(options);
    app.ShowDialogs(false);
    // Waits once more, as the double click must not start a rename afterwards either.
    QTest::qWait(wait);
    EXPECT_FALSE(editor());
    // The dialog had taken the activation, and hasFocus is true only in the active window.
    app.MainFrame().activateWindow();
    settle();
    list.setFocus();
    EXPECT_TRUE(list.hasFocus());
    // The row is already chosen now, so this single click means a rename.
    QTest::mouseClick(list.viewport(), Qt::LeftButton, {}, rowAt(list, 1, 130));
    QTest::qWait(wait);
    ASSERT_TRUE(editor());
    editor()->setText(u"sofa"_s);
    QTest::keyClick(editor(), Qt::Key_Return);
    settle();
    EXPECT_EQ(layerNames().mid(1), QStringList({u"a"_s, u"sofa"_s, u"c"_s}));

    // The rows are c, sofa, a, background. Row 0 is dropped 14 pixels below the middle of row 2,
    // thus under a, which gives c, a, sofa counted from the bottom.
    drag(list, rowAt(list, 0), rowAt(list, 2) + QPoint(0, 14));
    EXPECT_EQ(layerNames().mid(1), QStringList({u"c"_s, u"a"_s, u"sofa"_s}));
    // sofa is dropped in the lower part of the background's row and still lands just above it, as
    // layer 2.
    drag(list, rowAt(list, 0), rowAt(list, 3) + QPoint(0, 17));
    EXPECT_EQ(layerNames().mid(1), QStringList({u"sofa"_s, u"c"_s, u"a"_s})) << "nothing lies below the background";
    ASSERT_TRUE(app.Commands().execute(Cmd::Undo));
    EXPECT_EQ(layerNames().mid(1), QStringList({u"c"_s, u"a"_s, u"sofa"_s}));

    // The rows have to catch up with the undo before they are clicked: sofa, a, c, background.
    settle();
    // Turns a row into a layer number, 4 - row: row 0 is layer 4 and row 2 is layer 2. A link
    // group of 0 means not linked.
    const auto groupAt = [&](int row) { return images().GetLayerInfo(images().GetLayer(page(), 4 - row)).linkGroup; };
    QTest::mouseClick(list.viewport(), Qt::LeftButton, {}, rowAt(list, 0));
    // Links c with the active layer, so both carry the same group, and the active layer stays
    // where it was.
    QTest::mouseClick(list.viewport(), Qt::LeftButton, {}, rowAt(list, 2, 40));
    EXPECT_TRUE(groupAt(0) && groupAt(0) == groupAt(2));
    EXPECT_EQ(images().GetPageInfo(page()).activeLayer, 4) << "a mark chooses nothing";
    // The same mark clicked again takes the layer out of its group.
    QTest::mouseClick(list.viewport(), Qt::LeftButton, {}, rowAt(list, 2, 40));
    EXPECT_EQ(groupAt(2), 0);
}

// In an extended selection Qt clears the marks on a click into empty space and unmarks a marked
// row on a Ctrl click. The list must not follow either habit, because its mark stands for the
// active layer.
TEST_F(Panels, TheActiveLayerStaysMarkedAfterAClickOrDropBesideTheRows)
{
    ASSERT_TRUE(app.Commands().execute(Cmd::NewLayer));
    RowList &list = listOf<CQXLayerWindow>(Cmd::ShowLayers);
    // There are two rows, and 40 pixels below the middle of the last one is empty space.
    const QPoint below = rowAt(list, 1) + QPoint(0, 40);
    const auto marked = [&] { return list.selectionModel()->isRowSelected(0, {}); };
    ASSERT_TRUE(marked());
    QTest::mouseClick(list.viewport(), Qt::LeftButton, {}, below);
    EXPECT_TRUE(marked());
    drag(list, rowAt(list, 0), below);
    EXPECT_TRUE(marked());
    QTest::mouseClick(list.viewport(), Qt::LeftButton, Qt::ControlModifier, rowAt(list, 0));
    EXPECT_TRUE(marked());
}

TEST_F(Panels, ATransparencyIsOneStepHoweverLongItsKeyIsHeld)
{
    ASSERT_TRUE(app.Commands().execute(Cmd::NewLayer));
    settle();
    auto *slider = app.MainFrame().findChild<CQXLayerWindow *>()->findChild<QSlider *>();
    // The last argument is the auto-repeat flag, which tells a held key from one pressed many
    // times.
    const auto send = [slider](QEvent::Type type, bool again) {
        QKeyEvent event(type, Qt::Key_Right, Qt::NoModifier, {}, again);
        QCoreApplication::sendEvent(slider, &event);
    };
    // The first press is a real one and the other 19 are repeats, with a single release at the
    // end, as from one long hold.
    for (int i = 0; i < 20; ++i)
        send(QEvent::KeyPress, i > 0);
    send(QEvent::KeyRelease, false);
    const auto opacity = [&] { return images().GetLayerInfo(images().GetActiveLayer(page())).opacity; };
    // Twenty presses make 20 percent transparency, and 255 * 80 / 100 = 204.
    EXPECT_EQ(opacity(), 204);
    // One undo leads back to 255, so the whole hold has become a single step and not twenty.
    ASSERT_TRUE(app.Commands().execute(Cmd::Undo));
    EXPECT_EQ(opacity(), 255);
}

TEST_F(Panels, TheClickedPictureTakesTheEdits)
{
    ASSERT_TRUE(app.Commands().execute(Cmd::NewLayer));
    ASSERT_TRUE(app.Commands().execute(Cmd::AddLayerMask));
    RowList &list = listOf<CQXLayerWindow>(Cmd::ShowLayers);
    // The mask's picture sits at the right end of the row, so the x is counted from the viewport's
    // right edge.
    QTest::mouseClick(list.viewport(), Qt::LeftButton, {}, rowAt(list, 0, list.viewport()->width() - 20));
    EXPECT_EQ(images().GetPageTargetLayer(page()).kind, TargetKind::Mask);
    const int usual = QApplication::doubleClickInterval();
    // With an interval of 1 ms the short wait in settle is enough for a rename to begin, so its
    // absence in the first round means something.
    QApplication::setDoubleClickInterval(1);
    app.MainFrame().activateWindow();
    list.setFocus();
    // Round one only takes the edits from the mask back to the layer and must open no editor. In
    // round two the layer already has them, and the same click opens one.
    for (const bool renames : {false, true}) { // the click that goes back to the layer means no more than that
        QTest::mouseClick(list.viewport(), Qt::LeftButton, {}, rowAt(list, 0));
        EXPECT_EQ(images().GetPageTargetLayer(page()).kind, TargetKind::Layer);
        settle();
        EXPECT_EQ(list.viewport()->findChild<QLineEdit *>() != nullptr, renames);
    }
    // The interval belongs to the whole process and would change the clicks of later tests.
    QApplication::setDoubleClickInterval(usual);
}

TEST_F(Panels, TheMaskOfAPageIsEditedByAClickOnItsPicture)
{
    ASSERT_TRUE(app.Commands().execute(Cmd::AddPageMask));
    ASSERT_TRUE(images().SetActiveLayer(page(), 1));
    RowList &list = listOf<CQXPageWindow>(Cmd::ShowPages);
    // A fixed size pins down the layout of the row, on which the offsets below depend.
    list.setFixedSize(250, 200);
    settle();
    // The middle of the row lies on the page's own picture; 75 pixels to the right and 15 down
    // lies the picture of its mask.
    const QPoint middle = rowAt(list, 0, list.viewport()->width() / 2);
    const auto edited = [&] { return images().GetPageTargetLayer(page()).kind; };
    QTest::mouseClick(list.viewport(), Qt::LeftButton, {}, middle + QPoint(75, 15));
    EXPECT_EQ(edited(), TargetKind::Mask);
    QTest::mouseClick(list.viewport(), Qt::LeftButton, {}, middle);
    EXPECT_EQ(edited(), TargetKind::Layer);
}

TEST_F(Panels, ADoubleClickOnTheNavigatorShowsTheWholePageOrItsOwnSize)
{
    // A page of 4000 x 3000 does not fit into a window of 1200 x 800, so the fitted zoom is below
    // full size and the two results can be told apart.
    ASSERT_TRUE(images().CreatePage(image(), {u"large"_s, {4000, 3000}}, 2));
    ASSERT_TRUE(images().SetActivePage(image(), 2));
    auto *picture = app.MainFrame().findChild<CQXNavigatorView *>();
    CFOTENZAView &view = *app.MainFrame().GetActiveView();
    // Sends one double click with the given modifiers to the navigator and returns the zoom the
    // main view has afterwards.
    const auto after = [&](Qt::KeyboardModifiers modifiers) {
        const QPointF at(30, 30);
        QMouseEvent event(QEvent::MouseButtonDblClick, at, picture->mapToGlobal(at), Qt::LeftButton, Qt::LeftButton,
                          modifiers);
        QCoreApplication::sendEvent(picture, &event);
        return view.GetZoom();
    };
    view.FitOnWindow();
    const Zoom whole = view.GetZoom();
    EXPECT_LT(whole, FullSize);
    // Four times full size is neither of the expected results, so a double click that did nothing
    // would be noticed.
    view.SetZoom(4 * FullSize);
    EXPECT_EQ(after({}), whole);
    view.SetZoom(4 * FullSize);
    EXPECT_EQ(after(Qt::ShiftModifier), FullSize);
}

// An item view would take a letter for its keyboard search; here it has to get through to the
// choice of tools. A letter without a tool leaves the current one alone.
TEST_F(Panels, ALetterTakesItsToolAfterAClickIntoAList)
{
    ASSERT_TRUE(app.Commands().execute(Cmd::NewLayer));
    RowList &list = listOf<CQXLayerWindow>(Cmd::ShowLayers);
    QTest::mouseClick(list.viewport(), Qt::LeftButton, {}, rowAt(list, 1));
    list.setFocus();
    QTest::keyClick(&list, Qt::Key_E);
    EXPECT_EQ(app.GetEngine().events.CurrentTool()->plugin, u"qxTEraser"_s);
    QTest::keyClick(&list, Qt::Key_Y); // no tool has it
    EXPECT_EQ(app.GetEngine().events.CurrentTool()->plugin, u"qxTEraser"_s);
}

TEST_F(Panels, ANameThatIsBeingTypedStaysWhenItsRowIsRenewed)
{
    // F2 opens the editor on the current row, and the typed text replaces the old name.
    RowList &list = listOf<CQXPageWindow>(Cmd::ShowPages);
    list.setFocus();
    QTest::keyClick(&list, Qt::Key_F2);
    auto *name = list.viewport()->findChild<QLineEdit *>();
    ASSERT_TRUE(name);
    QTest::keyClicks(name, u"plan"_s);
    // Renews the rows while the editor is open. The same editor object is typed into afterwards,
    // so it has to survive with its text: a closed or refilled one would not end as "plan 2".
    images().NotifyImageUpdate(image()); // as when its picture is done
    settle();
    QTest::keyClicks(name, u" 2"_s);
    QTest::keyClick(name, Qt::Key_Return);
    settle();
    EXPECT_EQ(images().GetPageInfo(page()).name, u"plan 2"_s);
}

// On a closed combo box Qt lets the arrow keys, End and letters change the current entry at once,
// and here an entry can be a command.
TEST_F(Panels, KeysOnTheClosedListOfActionsRunNoneOfItsCommands)
{
    auto *list = app.MainFrame().Actions().findChild<QComboBox *>();
    list->setFocus();
    const QString before = list->currentText();
    for (const Qt::Key key : {Qt::Key_Down, Qt::Key_End, Qt::Key_E}) { // else: a dialog to import actions
        QKeyEvent press(QEvent::KeyPress, key, {});
        // Calling event() directly hands the key to the list itself, past event filters and focus.
        static_cast<QObject *>(list)->event(&press);
        // A key may have opened the popup; it is closed so that the next key meets a closed list
        // again.
        list->hidePopup();
    }
    EXPECT_EQ(list->currentText(), before);
}

TEST_F(Panels, MarkedPagesMoveTogether)
{
    // The image already has page 1, so this makes five, named by their numbers. Page rows run
    // downwards from page 1, unlike the layer rows.
    for (int i = 2; i <= 5; ++i)
        ASSERT_TRUE(images().CreatePage(image(), {QString::number(i), {30, 20}}, i));
    ASSERT_TRUE(images().SetPageName(page(), u"1"_s));
    images().NotifyImageUpdate(image());
    RowList &list = listOf<CQXPageWindow>(Cmd::ShowPages);
    // High enough for five rows, since a click at a row outside the viewport would not reach it.
    list.setFixedHeight(600);
    settle();
    // This click sets where the run starts; the Shift click on row 2 then marks pages 1 to 3, and
    // Ctrl on row 1 takes page 2 out again.
    QTest::mouseClick(list.viewport(), Qt::LeftButton, Qt::ControlModifier, rowAt(list, 0));
    QTest::mouseClick(list.viewport(), Qt::LeftButton, Qt::ShiftModifier, rowAt(list, 2));
    EXPECT_EQ(images().GetMPPSelectPages(image()), QList<int>({1, 2, 3}));
    QTest::mouseClick(list.viewport(), Qt::LeftButton, Qt::ControlModifier, rowAt(list, 1));
    EXPECT_EQ(images().GetMPPSelectPages(image()), QList<int>({1, 3}));
    // Row 2 is a marked page, so the drag takes pages 1 and 3 along together. They land behind
    // page 5 in their old order: 2, 4, 5, 1, 3.
    drag(list, rowAt(list, 2), rowAt(list, 4) + QPoint(0, 40));
    QString order;
    for (int i = 1; i <= 5; ++i)
        order += images().GetPageInfo(images().GetPage(image(), i)).name;
    EXPECT_EQ(order, u"24513"_s);
}

TEST_F(Panels, ARecordedActionDoesTheSameToAnotherImage)
{
    CQXActionManager &actions = app.GetEngine().actions;
    CQXActionWindow &panel = app.MainFrame().Actions();
    (void)actions.CreateAction(u"dark"_s);
    panel.SelectActionByName(u"dark"_s);
    const QString second = folder.filePath(u"b.png"_s);
    // Copied while the file is still plain white, so playing starts from the same picture as
    // recording did.
    ASSERT_TRUE(QFile::copy(folder.filePath(u"a.png"_s), second));

    ASSERT_TRUE(app.Commands().execute(Cmd::Record));
    ASSERT_TRUE(app.Commands().execute(Cmd::NewLayer));
    ASSERT_TRUE(app.Commands().execute(Cmd::SelectAll));
    const int negative = app.GetEngine().events.FindCommandID({PluginKind::Filter, 1, u"qxENegative"_s});
    // Without the new layer the filter meets the background, and white turns black.
    ASSERT_TRUE(app.Commands().execute(Cmd::DeleteLayer));
    ASSERT_TRUE(app.Commands().execute(negative));
    ASSERT_TRUE(app.Commands().execute(Cmd::Stop));
    // Asked for at the page's own size of 300 x 200, so that no scaling blurs the comparison.
    const QImage wanted = images().GetPageThumbNail(page(), {300, 200});
    EXPECT_LT(wanted.pixelColor(9, 9).lightness(), 10);

    (void)app.Files().Open({second});
    settle();
    // The images must differ before playing, or the same comparison afterwards would prove
    // nothing.
    EXPECT_NE(images().GetPageThumbNail(page(), {300, 200}), wanted);
    const MessageAnswers answers;
    ASSERT_TRUE(app.Commands().execute(Cmd::Play));
    // Playing may go on after the command has returned; Record being enabled again is taken as its
    // end. qWaitFor gives up after five seconds by default.
    EXPECT_TRUE(QTest::qWaitFor([&] { return app.Commands().isEnabled(Cmd::Record); }));
    EXPECT_EQ(images().GetPageThumbNail(page(), {300, 200}), wanted);
    EXPECT_TRUE(answers.texts.isEmpty()) << answers.texts.join(u' ').toStdString();
}

// Flipping must swap the two colours and not copy one over the other, which would leave both the
// same.
TEST_F(Panels, ExchangingThePaintColorsKeepsBoth)
{
    // A reference, so the checks see the settings as they are after the commands.
    const EngineSettings &settings = images().settings();
    ASSERT_TRUE(app.Commands().execute(Cmd::InitPaintColor));
    ASSERT_TRUE(app.Commands().execute(Cmd::FlipPaintColor));
    EXPECT_EQ(settings.paint, Qt::white);
    EXPECT_EQ(settings.background, Qt::black);
}

// Runs its tests once for each language, so recording in one and playing in the other is tried in
// both directions.
class PanelsInLanguage : public Panels, public testing::WithParamInterface<Language>
{};
INSTANTIATE_TEST_SUITE_P(Each, PanelsInLanguage, testing::Values(Language::Japanese, Language::English));

TEST_P(PanelsInLanguage, WhatIsDoneInPanelsIsPlayedInTheOtherLanguageToo)
{
    SetLanguage(GetParam());
    CQXActionManager &actions = app.GetEngine().actions;
    const QString second = folder.filePath(u"b.png"_s);
    ASSERT_TRUE(QFile::copy(folder.filePath(u"a.png"_s), second));
    (void)actions.CreateAction(u"layers"_s);
    app.MainFrame().Actions().SelectActionByName(u"layers"_s);
    ASSERT_TRUE(app.Commands().execute(Cmd::Record));
    ASSERT_TRUE(app.Commands().execute(Cmd::NewLayer));
    RowList &list = listOf<CQXLayerWindow>(Cmd::ShowLayers);
    const auto run = [&](PluginKind kind, const QString &name) {
        return app.Commands().execute(app.GetEngine().events.FindCommandID({kind, 1, name}));
    };
    // The clicks in the list are recorded too: the filter must blacken the background when played,
    // and the fill must go to the new layer above it.
    QTest::mouseClick(list.viewport(), Qt::LeftButton, {}, rowAt(list, 1)); // the background
    ASSERT_TRUE(run(PluginKind::Filter, u"qxENegative"_s));
    settle();
    QTest::mouseClick(list.viewport(), Qt::LeftButton, {}, rowAt(list, 0));
    ASSERT_TRUE(app.Commands().execute(Cmd::FlipPaintColor));
    ASSERT_TRUE(app.Commands().execute(Cmd::SelectAll));
    ASSERT_TRUE(run(PluginKind::Command, u"qxCSelArea"_s)); // white over black
    auto *percent = app.MainFrame().findChild<CQXLayerWindow *>()->findChild<CNumEdit *>();
    percent->SetValue(50);
    // Emitted by hand, as when the user has finished an entry, so that the panel takes the value
    // over.
    emit percent->valueCommitted(50);
    ASSERT_TRUE(app.Commands().execute(Cmd::Stop));
    // Turns the colours back after recording. The recorded flip then starts from the same pair
    // when played and makes the paint white again; without this it would make it black.
    ASSERT_TRUE(app.Commands().execute(Cmd::FlipPaintColor));
    const QImage wanted = images().GetPageThumbNail(page(), {300, 200});
    // White at 50 percent over black gives 127.5, rounded to 128.
    EXPECT_EQ(wanted.pixelColor(9, 9).red(), 128);

    SetLanguage(GetParam() == Language::Japanese ? Language::English : Language::Japanese);
    (void)app.Files().Open({second});
    settle();
    const MessageAnswers answers;
    ASSERT_TRUE(app.Commands().execute(Cmd::Play));
    EXPECT_TRUE(QTest::qWaitFor([&] { return app.Commands().isEnabled(Cmd::Record); }));
    // The language holds for the whole process, and other tests compare with Japanese names.
    SetLanguage(Language::Japanese);
    EXPECT_EQ(images().GetPageThumbNail(page(), {300, 200}), wanted);
    EXPECT_TRUE(answers.texts.isEmpty()) << answers.texts.join(u' ').toStdString();
    (void)actions.DeleteAction(*actions.LoadAction(u"layers"_s), true);
}

TEST_F(Panels, StepsAreNamedInTheLanguageOfWhoeverReadsThem)
{
    (void)app.GetEngine().actions.CreateAction(u"names"_s);
    CQXActionWindow &panel = app.MainFrame().Actions();
    panel.SelectActionByName(u"names"_s);
    ASSERT_TRUE(app.Commands().execute(Cmd::Record));
    // The tool comes first, so row 0 of the steps is the choice of the tool and row 1 the filter.
    for (const auto &[kind, name] :
         {std::pair{PluginKind::Tool, u"qxTEraser"_s}, {PluginKind::Filter, u"qxENegative"_s}})
        ASSERT_TRUE(app.Commands().execute(app.GetEngine().events.FindCommandID({kind, 1, name})));
    ASSERT_TRUE(app.Commands().execute(Cmd::Stop));
    const auto names = [&panel] {
        const QAbstractItemModel &steps = *panel.findChild<RowList *>()->model();
        return QStringList{steps.index(0, 0).data().toString(), steps.index(1, 0).data().toString()};
    };
    EXPECT_EQ(names(), QStringList({u"ツールを選択 : 消しゴム"_s, u"ネガポジ反転"_s}));
    SetLanguage(Language::English);
    // Selecting the action again fills the list anew, this time with names in the language now
    // set.
    panel.SelectActionByName(u"names"_s);
    EXPECT_EQ(names(), QStringList({u"Select Tool : Eraser"_s, u"Negative"_s}));
    SetLanguage(Language::Japanese);
}

// Records on b and plays on a, so a step that remembered the image, page or layer of the recording
// would change the wrong one.
TEST_F(Panels, ARecordedActionWorksWhereItIsPlayed)
{
    const QString first = folder.filePath(u"a.png"_s), second = folder.filePath(u"b.png"_s);
    ASSERT_TRUE(QFile::copy(first, second));
    app.MainFrame().activateWindow();
    ASSERT_TRUE(QTest::qWaitForWindowActive(&app.MainFrame()));
    const ImageId a = image();
    ASSERT_TRUE(app.Files().Open({second}));
    const ImageId b = image();
    (void)app.GetEngine().actions.CreateAction(u"keep"_s);
    app.MainFrame().Actions().SelectActionByName(u"keep"_s);
    ASSERT_TRUE(app.Commands().execute(Cmd::Record));
    for (const int id : {Cmd::SelectAll, Cmd::SaveSelAreaToMask, Cmd::NewLayer})
        ASSERT_TRUE(app.Commands().execute(id));
    RowList &list = listOf<CQXLayerWindow>(Cmd::ShowLayers);
    QTest::mouseClick(list.viewport(), Qt::LeftButton, {}, rowAt(list, 1));     // the background
    // The switch at x 15 hides layer 2 without choosing it, so the background stays the active
    // layer.
    QTest::mouseClick(list.viewport(), Qt::LeftButton, {}, rowAt(list, 0, 15)); // hides the new one
    ASSERT_TRUE(app.Commands().execute(Cmd::Stop));

    // The file is already open, so no second copy is made: the view in front is a's again.
    ASSERT_TRUE(app.Files().Open({first})); // it comes to the front
    ASSERT_EQ(image(), a);
    const MessageAnswers answers;
    ASSERT_TRUE(app.Commands().execute(Cmd::Play));
    EXPECT_TRUE(QTest::qWaitFor([&] { return app.Commands().isEnabled(Cmd::Record); }));
    EXPECT_TRUE(answers.texts.isEmpty()) << answers.texts.join(u' ').toStdString();
    // b got its state from recording and a from playing, and both must be alike. Had the mask been
    // saved to b again, a would have none and b two.
    for (const ImageId played : {a, b}) {
        const PageId on = images().GetActivePage(played);
        EXPECT_EQ(images().GetAlphaMaskCount(on), 1) << "its own mask";
        EXPECT_EQ(images().GetPageInfo(on).activeLayer, 1);
        EXPECT_FALSE(images().GetLayerInfo(images().GetLayer(on, 2)).visible);
        app.GetEngine().undo.NotifyModifiedStateUpdate(played, true);
    }
}

// The command switches the page mask to and fro. Playing it where the mask is already off must
// leave it off, so the step has to hold the state that was reached and not just the switching.
TEST_F(Panels, ARecordedSwitchKeepsTheWayItWasTurned)
{
    ASSERT_TRUE(app.Commands().execute(Cmd::AddPageMask));
    (void)app.GetEngine().actions.CreateAction(u"off"_s);
    app.MainFrame().Actions().SelectActionByName(u"off"_s);
    ASSERT_TRUE(app.Commands().execute(Cmd::Record));
    ASSERT_TRUE(app.Commands().execute(Cmd::UsePageMask));
    ASSERT_TRUE(app.Commands().execute(Cmd::Stop));
    const ActionId stored = *app.GetEngine().actions.LoadAction(u"off"_s);
    // Steps are counted from 1 here, unlike the rows of the panel's list.
    EXPECT_EQ(app.GetEngine().actions.GetActionItemInfo(stored, 1)->name, u"ページマスクを使用"_s);
    const auto used = [&] { return images().GetMaskInfo(images().GetPageMask(page()).layer).inUse; };
    EXPECT_FALSE(used());
    ASSERT_TRUE(app.Commands().execute(Cmd::Play));
    EXPECT_TRUE(QTest::qWaitFor([&] { return app.Commands().isEnabled(Cmd::Record); }));
    EXPECT_FALSE(used());
}

TEST_F(Panels, PlayingGoesOnBehindAStopAndByItsKey)
{
    CQXActionManager &actions = app.GetEngine().actions;
    const ActionId made = *actions.CreateAction(u"steps"_s);
    ASSERT_TRUE(actions.UpdateAction(made, {0, u"Ctrl+F9"_s}, u"steps"_s));
    CQXActionWindow &panel = app.MainFrame().Actions();
    // The action was changed through the engine, so the panel has to read its list again before
    // the action is chosen.
    panel.Renew();
    panel.SelectActionByName(u"steps"_s);
    // Deselect comes after Stop and is no part of the action. It clears the selection, so that a
    // selection found later must come from playing SelectAll.
    for (const int id : {Cmd::Record, Cmd::NewLayer, Cmd::InsertStop, Cmd::SelectAll, Cmd::Stop, Cmd::Deselect})
        ASSERT_TRUE(app.Commands().execute(id)) << id;
    const auto ended = [&] { return QTest::qWaitFor([&] { return app.Commands().isEnabled(Cmd::Record); }); };
    const auto layers = [&] { return images().GetPageInfo(page()).layerCount; };
    // Recording left two layers. The first run adds the third and halts at the stop, before
    // SelectAll.
    ASSERT_TRUE(app.Commands().execute(Cmd::Play));
    EXPECT_TRUE(ended());
    EXPECT_EQ(layers(), 3);
    EXPECT_FALSE(images().IsSelectionEnable(page()));
    // The second run goes on behind the stop: it selects and adds no layer.
    ASSERT_TRUE(app.Commands().execute(Cmd::Play));
    EXPECT_TRUE(ended());
    EXPECT_EQ(layers(), 3);
    EXPECT_TRUE(images().IsSelectionEnable(page()));

    // Hides the panel and each parent up to the main window, since a shortcut that belongs to a
    // hidden widget would not fire.
    for (QWidget *part = &panel; part != &app.MainFrame(); part = part->parentWidget())
        part->hide();
    app.MainFrame().activateWindow();
    ASSERT_TRUE(QTest::qWaitForWindowActive(&app.MainFrame()));
    // The action's own key starts it from the beginning again, so a fourth layer is added.
    QTest::keyClick(&app.MainFrame(), Qt::Key_F9, Qt::ControlModifier);
    EXPECT_TRUE(ended());
    EXPECT_EQ(layers(), 4) << "also while the panel is closed";
    (void)actions.DeleteAction(*actions.LoadAction(u"steps"_s), true);
}

TEST_F(Panels, ThePageChosenInTheTreeForDevelopersIsShown)
{
    ASSERT_TRUE(images().CreatePage(image(), {u"two"_s, {30, 20}}, 2));
    // Page 1 has to be active, or choosing the second page would change nothing.
    ASSERT_TRUE(images().SetActivePage(image(), 1));
    CWorkSpaceBar bar(app.GetEngine(), CWorkSpaceBar::Content::Image, nullptr);
    // The bar is built here by itself, outside the main window, and is filled by hand.
    bar.Refresh();
    auto &tree = *bar.findChild<QTreeWidget *>();
    // Finds the page entries at any depth by how their text begins, which ties the test to the
    // Japanese names.
    const auto pages = tree.findItems(u"ページハンドル"_s, Qt::MatchStartsWith | Qt::MatchRecursive);
    ASSERT_EQ(pages.size(), 2);
    EXPECT_EQ(pages[0]->checkState(0), Qt::Checked) << "the active one is marked";
    tree.setCurrentItem(pages[1]);
    EXPECT_EQ(images().GetPageNo(page()), 2);
}

TEST_F(Panels, ABrushIsChosenWithItsSize)
{
    CQXEventManager &events = app.GetEngine().events;
    ASSERT_TRUE(events.StartTool(u"qxTBrush"_s, 1));
    const auto tiles = app.MainFrame().findChild<BrushPicker *>()->findChildren<QToolButton *>();
    ASSERT_FALSE(tiles.isEmpty());
    tiles.last()->click();
    // Read only after the click, with the current tool's own parameters: one click has to set both
    // the brush and its size.
    const ParamValues options(events.CurrentTool()->params, events.toolOptions());
    EXPECT_EQ(options.text(u"brush"_s), u"hard-80.png"_s);
    EXPECT_EQ(options.whole(u"size"_s), 80);
    EXPECT_TRUE(tiles.last()->isChecked());
}

TEST(ActionWindow, CopiesGetTheNextFreeName)
{
    const QString copy = copyNameOf(u"A"_s, {u"A"_s});
    EXPECT_EQ(copy, u"A のコピー"_s);
    EXPECT_EQ(copyNameOf(u"A"_s, {u"A"_s, copy}), copy + u" 2"_s);
    // A name that already ends as a numbered copy is counted on and gets no second suffix.
    EXPECT_EQ(copyNameOf(copy + u" 2"_s, {u"A"_s, copy, copy + u" 2"_s}), copy + u" 3"_s);
    // A number without the copy suffix belongs to the name itself and stays.
    EXPECT_EQ(copyNameOf(u"Foo 3"_s, {u"Foo 3"_s}), u"Foo 3 のコピー"_s);
    // Names are cut to 50 characters, even when nothing else has the name.
    EXPECT_EQ(copyNameOf(QString(60, u'x'), {}).size(), 50);
}

// 253 columns are fewer than the 256 levels, so a drawing that took just one level for each column
// would skip some, and a flat colour could vanish. Both ends and the middle are tried.
TEST(HistogramPaint, OneFlatColourIsSeenInANarrowPlace)
{
    for (const int level : {0, 127, 128, 255}) {
        Histogram histogram;
        histogram.channels = 1;
        histogram.levels[0][level] = 1000;
        QImage picture(253, 20, QImage::Format_RGB32);
        QPainter painter(&picture);
        paintHistogram(painter, picture.rect(), histogram, 0, {}, Qt::white);
        painter.end();
        int bars = 0;
        // The only level in use is also the highest bar, so it must reach the top row of pixels.
        for (int x = 0; x < picture.width(); ++x)
            bars += picture.pixelColor(x, 0) != QColor(Qt::white);
        EXPECT_GE(bars, 1) << level;
        // A range from a level to itself includes that level, so it holds all 1000 pixels.
        EXPECT_EQ(figuresOf(histogram, 0, {level, level}).share, u"100.00 %"_s);
    }
}

// A state is the shown channels followed by the edited ones. Row 0 stands for all channels, rows 1
// to 3 for red, green and blue.
TEST(ChannelStates, OneChannelStaysSeenAndEdited)
{
    struct Case
    {
        ChannelStates before;
        enum { Show, Edit, EditAlone } click;
        int row;
        ChannelStates after;
    };
    const ChannelFlags all = AllChannels, red = {true, false, false}, blue = {false, false, true},
                       redAndBlue = {true, false, true}, greenAndBlue = {false, true, true};
    // Taking away the last shown or the last edited channel changes nothing. Editing a further
    // channel shows it as well: red and then row 3 gives red and blue in both. If red is taken
    // from red and blue while only red is seen, blue is both edited and shown.
    for (const Case &c : {Case{{all, all}, Case::Show, 1, {greenAndBlue, all}},
                          {{blue, all}, Case::Show, 3, {blue, all}},
                          {{blue, all}, Case::Show, 0, {all, all}},
                          {{all, all}, Case::EditAlone, 1, {red, red}},
                          {{red, red}, Case::Edit, 1, {red, red}},
                          {{red, red}, Case::Edit, 3, {redAndBlue, redAndBlue}},
                          {{red, redAndBlue}, Case::Edit, 1, {blue, blue}},
                          {{red, red}, Case::EditAlone, 0, {all, all}}}) {
        ChannelStates states = c.before;
        // Only a Show click goes to ToggleShown; the other two differ in whether the row is chosen
        // alone.
        c.click == Case::Show ? states.ToggleShown(c.row) : states.Choose(c.row, c.click == Case::EditAlone);
        EXPECT_EQ(states, c.after) << c.click << ' ' << c.row;
    }
}

TEST_F(Panels, AClickedMenuCommandBecomesAStepAndDoesNotRun)
{
    CQXActionManager &actions = app.GetEngine().actions;
    const ActionId action = *actions.CreateAction(u"steps"_s);
    (void)actions.DeleteAction(action, false);
    // The action is still found by its name after DeleteAction with false, and is loaded anew
    // below.
    app.MainFrame().Actions().SelectActionByName(u"steps"_s);
    ASSERT_TRUE(app.Commands().execute(Cmd::Record));
    ASSERT_TRUE(app.Commands().execute(Cmd::InsertMenuCommand));
    EXPECT_TRUE(app.Commands().action(Cmd::Paste)->isEnabled()) << "whatever is clicked counts";
    // Reports success although the image stays open, because the command has become a step.
    ASSERT_TRUE(app.Commands().execute(Cmd::Close));
    EXPECT_TRUE(app.MainFrame().GetActiveView());
    // Needed again, as the command before holds for one click only.
    ASSERT_TRUE(app.Commands().execute(Cmd::InsertMenuCommand));
    ASSERT_TRUE(app.Commands().execute(Cmd::ShowNavigator));
    ASSERT_TRUE(app.Commands().execute(Cmd::Stop));
    const ActionId stored = *actions.LoadAction(u"steps"_s);
    // Two steps, so InsertMenuCommand does not leave any of its own.
    ASSERT_EQ(actions.GetActionInfo(stored).itemCount, 2);
    EXPECT_EQ(actions.GetActionItemInfo(stored, 1)->name, u"コマンド[閉じる] @ ファイル"_s);
    EXPECT_EQ(actions.GetActionItemInfo(stored, 2)->name, u"コマンド[ナビゲータ] @ 表示-サイドパネル"_s);
    ASSERT_TRUE(app.Commands().execute(Cmd::Close)) << "now it runs again";
    EXPECT_FALSE(app.MainFrame().GetActiveView());
    (void)actions.DeleteAction(stored, true);
}

} // namespace retouch
