/*
 * Drives the program through its commands and judges the outcome mostly by the bytes a saved file
 * would hold. Some tests demand that an image counts as modified just when those bytes differ;
 * another records a command, plays it back on the image and in a batch, and wants the same result
 * as by hand. These share a fixture with a saved file, which is opened anew, or undone to its
 * start, between cases. The last test mixes commands, mouse strokes, damaged files and absurd
 * values at random and asks that the first image survives.
 */
#include "common/Messages.h"
#include "common/commands/CommandRegistry.h"
#include "imaging/engine/ImageFile.h"
#include "platform/WriteFile.h"
#include "retouch/app/FOTENZAApp.h"
#include "retouch/app/MainFrame.h"
#include "retouch/canvas/FOTENZAView.h"
#include "retouch/commands/Cmd.h"
#include "retouch/commands/ImageCommands.h"
#include "retouch/commands/Keywords.h"

#include <QApplication>
#include <QDialog>
#include <QDir>
#include <QMouseEvent>
#include <QRandomGenerator>
#include <QTemporaryDir>
#include <QTimer>

#include <gtest/gtest.h>

using namespace Qt::StringLiterals;
using namespace engine;

namespace retouch {

namespace {

// They open windows that wait for somebody, or end the program.
bool waits(int id)
{
    constexpr int waiting[] = {Cmd::New,          Cmd::Open,       Cmd::SaveAs,           Cmd::Save,
                               Cmd::Exit,         Cmd::Customise,  Cmd::ChangeAppOption,  Cmd::PrinterSetup,
                               Cmd::PrintPreview, Cmd::NewAction,  Cmd::ChangePaintColor, Cmd::ChangeBackColor,
                               Cmd::Windows,      Cmd::InsertStop, Cmd::CloseAll,         Cmd::Close,
                               Cmd::CloseTab};
    // The range compares ids as numbers and so depends on the order of Cmd. A command that waits
    // for a person has to be caught here, or a test that has no timer to answer it hangs.
    return std::find(std::begin(waiting), std::end(waiting), id) != std::end(waiting) || id > 57660 ||
           (id >= Cmd::Batch && id <= Cmd::DeleteActionItem) || id == Cmd::SystemInformation;
}

// Values that no dialog gives, but a recorded action from elsewhere may have.
void runWildly(CFOTENZAApp &app, const CFOTENZAView &view, int id, QRandomGenerator &random)
{
    Engine &engine = app.GetEngine();
    // Starts from the defaults and replaces about half the values. About one in eight of those
    // becomes a text whatever its type, so that numbers meet words too; a text parameter gets
    // nothing but texts.
    const auto wild = [&random](const QList<ParamSpec> &specs) {
        constexpr double numbers[] = {0, 1, -1, 2, 3, 255, 256, 65001, -1e9, 2147483647, 1e300, -1e300, NAN, INFINITY};
        const QString texts[] = {{}, u"/"_s, u"0,0 300,-5"_s, u"nan 1e999 x"_s, QString(3000, u'あ')};
        ParamSet params = defaultsOf(specs);
        for (Param &param : params.params)
            if (param.name == u"Create a copy")
                param.value = 1; // an image whose last page leaves it goes
            else if (random.bounded(2))
                param.value = random.bounded(8) == 0 || param.type == ParamType::Text
                                  ? QVariant(texts[random.bounded(int(std::size(texts)))])
                                  : QVariant(numbers[random.bounded(int(std::size(numbers)))]);
        return params;
    };
    // Plugin commands other than tools are run directly with the values, except two that write
    // files. The remaining image commands get theirs through the window's signal, provided they
    // have parameters to ask for and wish for no file.
    if (const auto command = engine.events.GetCommandInfo(id); command && command->kind != PluginKind::Tool) {
        const bool writesFiles = command->name == u"qxCSplitSave" || command->name == u"qxCAlbumInsert";
        if (const auto element = engine.plugins.QueryPluginElInfo(command->kind, command->name, command->element);
            element && !writesFiles)
            (void)engine.plugins.Run(command->kind, command->name, command->element, view.GetImage(),
                                     ParamSource::Given, wild(element->params));
        return;
    }
    for (const ImageCommand &command : imageCommands())
        if (command.id == id && command.ask && command.files.kind == FileWish::None)
            emit app.MainFrame().commandWished(id, wild(command.ask(ContextOf(engine, view.GetImage()), {})), false);
}

// What no command may leave on a page: edits would go where nobody sees them.
QString faultOf(const CQXImageManager &images, PageId page)
{
    // The result is the first fault found, or an empty text. Mask 0 is the selection and is looked
    // at by itself below, so the loop starts at 1.
    for (int i = 1; i < images.GetMaskCount(page); ++i)
        if (const MaskInfo mask = images.GetMaskInfo(images.GetMask(page, i));
            mask.kind == MaskKind::Layer && mask.layer == 0)
            return u"a mask without its layer"_s;
    const QRect selection = images.GetLayerInfo(images.GetMask(page, 0)).placement;
    // While something floats or the page body is not loaded, the selection may lie elsewhere;
    // otherwise it has to cover the page exactly.
    const bool settled = !images.IsFloatEnable(page) && images.GetPageInfo(page).bodyLoaded;
    return settled && selection != QRect(QPoint(), images.GetPageInfo(page).size) ? u"a selection beside its page"_s
                                                                                  : QString();
}

// A picture file with bytes that nobody wrote, or without its end.
void openDamaged(CFOTENZAApp &app, const QString &folder, QRandomGenerator &random)
{
    const QString kinds[] = {u"kvc"_s, u"png"_s, u"tif"_s, u"bmp"_s, u"jpg"_s, u"gif"_s};
    const QString path = folder + u"/b."_s + kinds[random.bounded(int(std::size(kinds)))];
    CQXImageManager &images = app.GetEngine().images;
    // A format that cannot take the image ends the try quietly.
    if (!images.SaveImage(images.GetActiveImage(), path))
        return;
    QFile file(path);
    if (!file.open(QIODevice::ReadWrite) || file.size() == 0)
        return;
    // One to eight spots get one to four bytes each. About half of the spots lie in the first 200
    // bytes, where file headers stand, and at least half of the values are 255, which makes huge
    // lengths and sizes likely.
    for (int i = random.bounded(8); i >= 0; --i) {
        file.seek(random.bounded(random.bounded(2) ? std::min<qint64>(file.size(), 200) : file.size()));
        file.write(QByteArray(1 + random.bounded(4), char(random.bounded(2) ? 255 : random.bounded(256))));
    }
    if (random.bounded(4) == 0)
        file.resize(random.bounded(file.size()));
    // Closed first, so that the changes are written before the file is opened. Whether opening
    // succeeds does not matter here, just that the program lives through it.
    file.close();
    (void)app.Files().Open({path});
}

// A file with layers, a guide and a selection, and what a file of an image would hold.
class SavedImage : public testing::Test
{
protected:
    void SetUp() override
    {
        QImage picture(120, 80, QImage::Format_RGB32);
        picture.fill(QColor(200, 120, 40));
        ASSERT_TRUE(picture.save(folder.filePath(u"a.png"_s)));
        ASSERT_TRUE(app.Files().Open({folder.filePath(u"a.png"_s)}));
        const ImageId image = images.GetActiveImage();
        const PageId page = images.GetActivePage(image);
        // Later tests rely on what is made from here on: they hide and unlink layer 2 and move
        // guide 0.
        for (int i = 0; i < 2; ++i)
            ASSERT_TRUE(app.Commands().execute(Cmd::NewLayer));
        ASSERT_TRUE(images.SetLayerLink(images.GetLayer(page, 2)));
        ASSERT_TRUE(images.AddGuide(page, {Qt::Vertical, 30, Qt::red}));
        ASSERT_TRUE(images.SaveImage(image, path));
    }

    // The last image goes, and the file is opened anew.
    ImageId Reopened()
    {
        // The window is deleted at once and not later by the event loop, so that the old image is
        // out of the way when the same path is opened again.
        for (CFOTENZAView *view : app.MainFrame().GetViews()) {
            app.GetEngine().undo.NotifyModifiedStateUpdate(view->GetImage(), true);
            QWidget *window = view->parentWidget();
            window->close();
            delete window;
        }
        EXPECT_TRUE(app.Files().Open({path}));
        const ImageId image = images.GetActiveImage();
        EXPECT_TRUE(images.LoadPageBody(images.GetActivePage(image)));
        return image;
    }
    // What a saved file would hold now, read back from a probe file. It is written from the
    // image's state and not by SaveImage: tests compare these bytes with the modified mark in one
    // expression, so asking for them must leave the mark alone.
    QByteArray FileOf(ImageId image)
    {
        const QString probe = folder.filePath(u"probe.kvc"_s);
        EXPECT_TRUE(writeImage(app.GetEngine().plugins.formats(), images.GetImageState(image), 1, probe));
        QFile file(probe);
        EXPECT_TRUE(file.open(QIODevice::ReadOnly));
        return file.readAll();
    }
    bool Counts(ImageId image) const { return app.GetEngine().undo.IsModified(image); }

    // The order counts, as members are built from top to bottom: the path needs the folder, the
    // options are saved before the program starts, and images refers into app.
    QTemporaryDir folder;
    const QString path = folder.filePath(u"a.kvc"_s);
    const bool fresh = (AppOptions().Save(), true);
    const MessageAnswers messages;
    mutable CFOTENZAApp app;
    CQXImageManager &images = app.GetEngine().images;
};

} // namespace

TEST_F(SavedImage, EveryCommandThatChangesItsFileCounts)
{
    int ran = 0;
    for (const QAction *action : app.Commands().actions()) {
        const int id = action->data().toInt();
        if (waits(id))
            continue;
        // Opened anew each time, so that no command inherits changes or the mark from the one
        // before. Whether it is enabled is asked afterwards, since that can depend on the open
        // image.
        const ImageId image = Reopened();
        if (!app.Commands().isEnabled(id))
            continue;
        const QByteArray before = FileOf(image);
        app.Commands().execute(id);
        ++ran;
        // Fails both ways: if the file would change without the mark, and if the mark is set
        // though the file stays the same. Where the command closed the image, there is nothing to
        // compare.
        EXPECT_TRUE(!images.GetImages().contains(image) || Counts(image) == (FileOf(image) != before))
            << id << action->text().toStdString();
    }
    // Keeps the test from passing because nearly everything was skipped.
    EXPECT_GT(ran, 100);
}

// These changes go straight to the image manager, past the commands, and have to set the mark by
// the same rule.
TEST_F(SavedImage, SoDoesWhatPanelsChange)
{
    const struct
    {
        const char *what;
        std::function<void(PageId)> change;
    } cases[] = {
        {"layer hidden", [&](PageId page) { (void)images.SetLayerVisible(images.GetLayer(page, 2), false); }},
        {"channel hidden",
         [&](PageId page) {
             (void)images.SetChannelShowState(page, {true, false, false});
         }},
        {"channel inactive",
         [&](PageId page) {
             (void)images.SetChannelActiveState(page, {true, false, false});
         }},
        {"page marked", [&](PageId page) { images.SetPageMPPSelectState(page, true); }},
        {"layers unlinked", [&](PageId page) { (void)images.DeleteLayerLink(images.GetLayer(page, 2)); }},
        {"page named", [&](PageId page) { (void)images.SetPageName(page, u"neu"_s); }},
        {"guide moved",
         [&](PageId page) {
             (void)images.UpdateGuide(page, 0, {Qt::Vertical, 40, Qt::red});
         }},
    };
    for (const auto &[what, change] : cases) {
        const ImageId image = Reopened();
        const QByteArray before = FileOf(image);
        change(images.GetActivePage(image));
        EXPECT_EQ(Counts(image), FileOf(image) != before) << what;
    }
}

// With the dialogs of its steps, and in a batch; on one page and on several.
TEST_F(SavedImage, EveryRecordedCommandIsPlayedAsByHand)
{
    CQXActionManager &actions = app.GetEngine().actions;
    images.settings().newImage = {96, 64}; // rows of whole bytes: what stands behind them differs
    // With a second page, marking all pages makes a difference. Then page 1 is made active again,
    // everything is selected, and the file from SetUp is overwritten, as both Reopened and the
    // batch start from it.
    ASSERT_TRUE(app.Commands().execute(Cmd::InsertNewPage));
    ASSERT_TRUE(images.SetActivePage(images.GetActiveImage(), 1));
    ASSERT_TRUE(app.Commands().execute(Cmd::SelectAll));
    ASSERT_TRUE(images.SaveImage(images.GetActiveImage(), path));
    BatchOptions batch;
    batch.actionName = u"one"_s;
    batch.sourceFolder = folder.filePath(u"in"_s);
    batch.afterProcessing = BatchOptions::SaveElsewhere;
    batch.destFolder = folder.filePath(u"out"_s);
    batch.overwrite = true;
    ASSERT_TRUE(QDir(folder.path()).mkpath(u"in"_s) && QFile::copy(path, folder.filePath(u"in/a.kvc"_s)));
    // A modal dialog runs an event loop of its own, in which this timer still fires and accepts
    // the dialog with the values it shows.
    QTimer user;
    QObject::connect(&user, &QTimer::timeout, [] {
        if (auto *dialog = qobject_cast<QDialog *>(QApplication::activeModalWidget()))
            dialog->accept(); // as recorded
    });
    user.start(1);

    ImageId image = Reopened();
    const QByteArray start = FileOf(image);
    const auto edited = [&] { // no file says it, and undo leaves it
        const PageId page = images.GetActivePage(image);
        return std::tuple(images.GetPageNo(page), images.GetPageInfo(page).activeLayer,
                          images.GetPageTargetLayer(page).kind, images.GetMPPSelectPages(image));
    };
    const auto first = edited();
    // Brings the image back to its start. Undo is tried first, and marks, page and layer are then
    // set by hand, as undo leaves them. If the open images, the editing state or a single byte
    // still differ, the file is opened anew; image is captured by reference because it may then
    // get another id.
    const auto goBack = [&] {
        while (app.GetEngine().undo.ExecuteUNDO(image))
            ;
        app.GetEngine().undo.ClearUNDO(image); // there is nothing to do again either
        (void)images.SetMPPSelectPages(image, {}, MarkMode::Set);
        (void)images.SetActivePage(image, std::get<0>(first));
        (void)images.SetTargetLayer(images.GetActivePage(image), TargetKind::Layer, std::get<1>(first));
        if (app.GetOpenImages() != QList{image} || edited() != first || FileOf(image) != start)
            image = Reopened();
    };
    int played = 0;
    for (const QAction *command : app.Commands().actions()) {
        const int id = command->data().toInt();
        const auto element = app.GetEngine().events.GetCommandInfo(id);
        // Tried are plugin commands and those with a keyword; the others are passed over.
        if (waits(id) || (!element && KeywordOf(id).isEmpty()) ||
            (element && element->name == u"qxCSplitSave")) // that one replaces no files
            continue;
        // Of the filters just those whose id is divisible by 8 run, unless ANY_COMMANDS is set:
        // 800 does, 801 does not.
        if (element && element->kind == PluginKind::Filter && id % 8 && !qEnvironmentVariableIsSet("ANY_COMMANDS"))
            continue; // they all go the same way
        for (const bool marked : {true, false}) {
            SCOPED_TRACE(testing::Message() << id << ' ' << command->text().toStdString() << ' ' << marked);
            goBack();
            // This belongs to the settings and not to the image, so goBack would not reset what an
            // earlier command changed.
            images.settings().lengthUnit = 0;
            const ActionId action = *actions.CreateAction(u"one"_s);
            // Runs at the end of each round, however it is left, so that the name is free for the
            // next.
            const auto gone = qScopeGuard([&] { (void)actions.DeleteAction(action, true); });
            ASSERT_TRUE(actions.BeginRecordAction(action));
            // Marking the pages is recorded as a step of its own. With marked set, a single step
            // therefore means that the command itself recorded nothing, and the round is passed
            // over.
            const bool done = (!marked || app.Commands().execute(Cmd::MPPSelectAllPage)) &&
                              app.Commands().isEnabled(id) && app.Commands().execute(id);
            ASSERT_TRUE(actions.StopAction(action));
            const int steps = actions.GetActionInfo(action).itemCount;
            if (!done || steps <= int(marked) || !images.GetImages().contains(image))
                continue;
            ++played;
            const QByteArray byHand = FileOf(image);
            for (int i = 1; i <= steps; ++i) {
                ActionItem item = *actions.GetActionItemInfo(action, i);
                // Steps that have a dialog show it during play, and the timer accepts it.
                item.showDialog = item.hasDialog;
                ASSERT_TRUE(actions.UpdateActionItem(action, i, item));
            }
            goBack();
            EXPECT_TRUE(actions.PlayOn(action, image));
            EXPECT_TRUE(FileOf(image) == byHand);
            const auto report = actions.ExecuteBatchProcess(batch);
            ASSERT_TRUE(report && report->done == 1);
            // The batch's file and the bytes made by hand are both loaded and written again in the
            // same way, so that a difference merely in how the batch saves does not count.
            const auto made = images.LoadImageA(folder.filePath(u"out/a.kvc"_s));
            ASSERT_TRUE(made && WriteFile(folder.filePath(u"b.kvc"_s), byHand));
            const auto same = images.LoadImageA(folder.filePath(u"b.kvc"_s));
            ASSERT_TRUE(same);
            EXPECT_TRUE(FileOf(*made) == FileOf(*same)) << "batch";
            for (const ImageId file : {*made, *same})
                (void)images.DeleteImage(file);
            break; // few commands need a single page
        }
    }
    EXPECT_GT(played, 80);
}

// What undo leaves as it is does not come back with the saved state.
TEST_F(SavedImage, ALayerHiddenSinceItWasSavedCountsAfterUndo)
{
    const ImageId image = Reopened();
    const PageId page = images.GetActivePage(image);
    // Undo takes the new layer away but not the hiding. The undo list is then back where it stood
    // at the save, yet the image differs from its file, so the mark must stay.
    ASSERT_TRUE(app.Commands().execute(Cmd::NewLayer));
    ASSERT_TRUE(images.SetLayerVisible(images.GetLayer(page, 2), false));
    ASSERT_TRUE(app.Commands().execute(Cmd::Undo));
    EXPECT_TRUE(Counts(image));
}

// Whatever is chosen in whatever order: nothing falls over, and the image can be seen and taken back to its start.
TEST(AnyCommand, InAnyOrderLeavesAnImage)
{
    // The variables can raise steps and seeds, but not lower them below 150 and 2. ANY_SEED shifts
    // the range: with 11 and two seeds, 12 and 13 are run.
    const int steps = std::max(150, qEnvironmentVariableIntValue("ANY_COMMANDS"));
    const int seeds = std::max(2, qEnvironmentVariableIntValue("ANY_SEEDS"));
    const int before = qEnvironmentVariableIntValue("ANY_SEED"); // those that ran already
    for (int seed = before + 1; seed <= before + seeds; ++seed) {
        QRandomGenerator random(seed);
        QTimer answers; // tools that ask while they are in hand, such as for a text
        QObject::connect(&answers, &QTimer::timeout, [&random] {
            if (auto *asking = qobject_cast<QDialog *>(QApplication::activeModalWidget()))
                asking->done(random.bounded(2));
        });
        answers.start(5);
        const MessageAnswers messages;
        QTemporaryDir folder;
        const QString path = folder.filePath(u"a.png"_s);
        QImage picture(90, 60, QImage::Format_RGB32);
        picture.fill(QColor(200, 120, 40));
        ASSERT_TRUE(picture.save(path));
        AppOptions().Save();
        CFOTENZAApp app;
        app.MainFrame().resize(1000, 700);
        app.MainFrame().show();
        ASSERT_TRUE(app.Files().Open({path}));
        CQXImageManager &images = app.GetEngine().images;
        images.settings().largest = {3000, 3000}; // wild sizes take no time
        const ImageId first = images.GetActiveImage();
        QList<int> ids; // in an order that stays
        for (const QAction *action : app.Commands().actions())
            ids += action->data().toInt();
        // Sorted, so that a random index means the same command in whatever order the actions are
        // listed.
        std::sort(ids.begin(), ids.end());
        QStringList done;
        for (int step = 0; step < steps; ++step) {
            CFOTENZAView *view = app.MainFrame().GetActiveView();
            ASSERT_TRUE(view) << done.join(u' ').toStdString();
            // Windows are closed from the end of the list until one is left. That may delete the
            // active view, so the pointer is fetched again below.
            if (app.MainFrame().GetViews().size() > 6)
                while (app.MainFrame().GetViews().size() > 1) {
                    CFOTENZAView *last = app.MainFrame().GetViews().last();
                    app.GetEngine().undo.NotifyModifiedStateUpdate(last->GetImage(), true);
                    QWidget *window = last->parentWidget();
                    window->close();
                    delete window;
                }
            view = app.MainFrame().GetActiveView();
            if (random.bounded(3) == 0) { // draw with the tool in hand
                for (const QEvent::Type type :
                     {QEvent::MouseButtonPress, QEvent::MouseMove, QEvent::MouseMove, QEvent::MouseButtonRelease}) {
                    // Points reach to (99, 69), so some lie outside the image of 90 by 60.
                    const QPointF at = view->ImageToClientPointFp(
                        {double(random.bounded(100)), double(random.bounded(70))});
                    // As Qt reports them: a move names no button but has the left one held, and a
                    // release names the left one with none held.
                    QMouseEvent event(type, at, view->viewport()->mapToGlobal(at),
                                      type == QEvent::MouseMove ? Qt::NoButton : Qt::LeftButton,
                                      type == QEvent::MouseButtonRelease ? Qt::NoButton : Qt::LeftButton, {});
                    QCoreApplication::sendEvent(view->viewport(), &event);
                }
                done += u"draw"_s;
                continue;
            }
            if (random.bounded(60) == 0) {
                done += u"damaged"_s;
                openDamaged(app, folder.path(), random);
                continue;
            }
            const int id = ids.at(random.bounded(int(ids.size())));
            if (waits(id) || !app.Commands().isEnabled(id))
                continue;
            if (random.bounded(4) == 0) {
                done += u"wild %1"_s.arg(id);
                runWildly(app, *view, id, random);
                continue;
            }
            done += QString::number(id);
            app.Commands().execute(id);
            // Checked after plain commands, on the page that is active now, which may belong to
            // another image than before. A failure prints the seed and the steps up to it.
            ASSERT_EQ(faultOf(images, images.GetActivePage(images.GetActiveImage())), QString())
                << seed << ": " << done.join(u' ').toStdString();
            // Done now and then, so that queued work sometimes runs soon and sometimes waits
            // behind several commands.
            if (random.bounded(8) == 0)
                QCoreApplication::processEvents();
        }
        QCoreApplication::processEvents();
        ASSERT_TRUE(images.GetImages().contains(first)) << seed << ": " << done.join(u' ').toStdString();
        EXPECT_FALSE(images.GetImageThumbNail(first, {60, 60}).isNull());
        for (const ImageId image : app.GetOpenImages())
            app.GetEngine().undo.NotifyModifiedStateUpdate(image, true);
    }
}

} // namespace retouch
