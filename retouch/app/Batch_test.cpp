/*
 * Runs actions as batches in a real CFOTENZAApp and checks the written files, the report, the
 * messages and the images left open. An action gets its steps either by executing commands between
 * Cmd::Record and Cmd::Stop or directly through RecordActionItem. The batch then starts through
 * ExecuteBatchProcess with a filled BatchOptions, or through Cmd::Batch, whose modal dialog a
 * timer has to answer. Pictures on disk live in a QTemporaryDir of the test, so tests do not see
 * each other's files. Apart from the test of the dialog alone, default AppOptions are saved before
 * the app is constructed.
 */
#include "common/Messages.h"
#include "common/commands/CommandRegistry.h"
#include "platform/Folders.h"
#include "retouch/app/FOTENZAApp.h"
#include "retouch/app/MainFrame.h"
#include "retouch/canvas/FOTENZAView.h"
#include "retouch/commands/Cmd.h"
#include "retouch/commands/Keywords.h"
#include "retouch/dialogs/BatchProcessDlg.h"
#include "retouch/panels/ActionWindow.h"

#include <QApplication>
#include <QCheckBox>
#include <QComboBox>
#include <QDialog>
#include <QDir>
#include <QTemporaryDir>
#include <QTimer>

#include <gtest/gtest.h>

using namespace Qt::StringLiterals;
using namespace engine;

namespace retouch {

// Images of a batch have no window, and commands that choose among open images must not take those for them.
TEST(Batch, LeavesTheImagesOfTheUserAlone)
{
    QTemporaryDir folder;
    ASSERT_TRUE(QDir(folder.path()).mkpath(u"in"_s));
    QImage picture(90, 60, QImage::Format_RGB32);
    picture.fill(Qt::darkGreen);
    const QString mine = folder.filePath(u"mine.png"_s);
    ASSERT_TRUE(picture.save(mine));
    // The picture of the user lies beside the folder "in", not inside it. The batch reads only
    // "in", which is why exactly one picture is expected as done.
    ASSERT_TRUE(picture.save(folder.filePath(u"in/a.png"_s)));
    AppOptions().Save();
    CFOTENZAApp app;
    app.MainFrame().show();
    ASSERT_TRUE(app.Files().Open({mine}));
    CQXImageManager &images = app.GetEngine().images;
    CQXActionManager &actions = app.GetEngine().actions;
    const ImageId open = images.GetActiveImage();
    const MessageAnswers answers;
    (void)actions.CreateAction(u"places"_s);
    // Cmd::Record takes no action as an argument, so the selection in the panel decides where the
    // steps go.
    app.MainFrame().Actions().SelectActionByName(u"places"_s);
    ASSERT_TRUE(app.Commands().execute(Cmd::Record));
    // These commands are recorded and at the same time carried out on the open image. That image
    // therefore already shows the result that the batch has to reach with its own picture.
    for (const int command : {Cmd::DuplicateLayer, Cmd::SelectAll, Cmd::SaveSelAreaToMask, Cmd::MoveOrCopyPages})
        ASSERT_TRUE(app.Commands().execute(command)) << command;
    ASSERT_TRUE(app.Commands().execute(Cmd::Stop));
    // Measures an image by its pages and by the layers and masks of its active page. The cast
    // gives the array one element type, without which std::array could not deduce it.
    const auto contents = [&images](ImageId image) {
        const PageId page = images.GetActivePage(image);
        return std::array{images.GetImageInfo(image).pageCount, images.GetPageInfo(page).layerCount,
                          int(images.GetAlphaMaskCount(page))};
    };
    const auto wanted = contents(open);
    // One page, two layers because DuplicateLayer doubled the single one, and one mask from
    // SaveSelAreaToMask.
    EXPECT_EQ(wanted, (std::array{1, 2, 1}));

    BatchOptions options;
    options.actionName = u"places"_s;
    options.sourceFolder = folder.filePath(u"in"_s);
    options.afterProcessing = BatchOptions::SaveElsewhere;
    options.destFolder = folder.filePath(u"out"_s);
    options.changeFileType = true;
    // The target format has to keep layers and masks, because the saved file is loaded again below
    // and compared with {1, 2, 1}.
    options.format = app.GetEngine().plugins.formats().idOf(*app.GetEngine().plugins.formats().forSaving(u"a.kvc"_s));
    const auto report = actions.ExecuteBatchProcess(options);
    ASSERT_TRUE(report);
    EXPECT_EQ(report->done, 1);
    // If the batch had replayed DuplicateLayer on the image of the user, the layer count here
    // would be 3 instead of 2.
    EXPECT_EQ(contents(open), wanted);
    const auto made = images.LoadImageA(folder.filePath(u"out/a.kvc"_s), {});
    ASSERT_TRUE(made);
    EXPECT_EQ(contents(*made), wanted);
    // The image was changed but never saved, so its modified state is settled before the app goes
    // out of scope.
    app.GetEngine().undo.NotifyModifiedStateUpdate(open, true);
}

// Answers the dialog of the next batch: the images that are open, and what is done with them afterwards.
static void ChooseOpenImages(CFOTENZAApp &app, int afterwards)
{
    // Must be called before Cmd::Batch is executed, because that call does not return until the
    // dialog is closed. The timer fires in the event loop of the dialog, when it is the active
    // modal widget. The lambda holds a copy of the argument, as this function has returned by
    // then.
    QTimer::singleShot(0, &app, [afterwards] {
        auto *dialog = qobject_cast<QDialog *>(QApplication::activeModalWidget());
        // Entries are found by their text, so it does not matter which list offers which choice. A
        // list that has neither text gets -1 from findText and keeps its selection.
        for (QComboBox *list : dialog->findChildren<QComboBox *>())
            for (const int choice : {751, afterwards})
                if (const int at = list->findText(NumberedText(choice)); at >= 0)
                    list->setCurrentIndex(at);
        for (QCheckBox *box : dialog->findChildren<QCheckBox *>())
            box->setChecked(false); // they stay open
        dialog->accept();
    });
}

TEST(Batch, WhatItHasSavedWasNotChangedByOthers)
{
    QTemporaryDir folder;
    const QString path = folder.filePath(u"a.png"_s);
    QImage picture(90, 60, QImage::Format_RGB32);
    picture.fill(Qt::darkGreen);
    ASSERT_TRUE(picture.save(path));
    AppOptions().Save();
    CFOTENZAApp app;
    app.MainFrame().show();
    ASSERT_TRUE(app.Files().Open({path}));
    (void)app.GetEngine().actions.CreateAction(u"invert"_s);
    app.MainFrame().Actions().SelectActionByName(u"invert"_s);
    // The id of a plug-in command is looked up at run time. It is an int, hence the casts in the
    // list below, whose elements must share one type.
    const int negative = app.GetEngine().events.FindCommandID({PluginKind::Filter, 1, u"qxENegative"_s});
    for (const int command : {int(Cmd::Record), negative, int(Cmd::Stop)})
        ASSERT_TRUE(app.Commands().execute(command)) << command;

    ChooseOpenImages(app, 753); // saved in place
    // Gathers the texts of messages, so that the test can count them after the batch and the save.
    const MessageAnswers answers;
    ASSERT_TRUE(app.Commands().execute(Cmd::Batch));
    // Recording inverted the open image once and the batch inverts it a second time: (0, 128, 0)
    // becomes (255, 127, 255) and then (0, 128, 0) again. The file is therefore dark green
    // although it has been written.
    EXPECT_EQ(QImage(path).pixelColor(5, 5), QColor(Qt::darkGreen));
    ASSERT_TRUE(app.Commands().execute(negative));
    // The file on disk is now newer than when the image was opened, but it was the batch that
    // wrote it. A question about a foreign change would be a second text in answers.
    ASSERT_TRUE(app.Commands().execute(Cmd::Save));
    EXPECT_EQ(answers.texts.size(), 1) << "what the batch has done";
    EXPECT_NE(QImage(path).pixelColor(5, 5), QColor(Qt::darkGreen));

    // The batch saves in place, and a PNG cannot hold the added layer. The file gets the picture,
    // yet the image must still count as modified, or its layers could be lost on closing without a
    // question.
    ASSERT_TRUE(app.Commands().execute(Cmd::NewLayer));
    ChooseOpenImages(app, 753);
    ASSERT_TRUE(app.Commands().execute(Cmd::Batch));
    const ImageId image = app.GetOpenImages().first();
    EXPECT_TRUE(app.GetEngine().undo.IsModified(image)) << "its layers are in no file";
    app.GetEngine().undo.NotifyModifiedStateUpdate(image, true);
}

TEST(Batch, EachFailureSaysWhy)
{
    QTemporaryDir folder;
    QDir(folder.path()).mkdir(u"in"_s);
    // Two sources that fail at different points: this one is a valid picture with 16 bits per
    // channel that is to become a JPEG, the other ends right after the PNG signature and cannot be
    // read.
    QImage deep(30, 20, QImage::Format_RGBA64);
    deep.fill(Qt::darkGreen);
    ASSERT_TRUE(deep.save(folder.filePath(u"in/deep.png"_s)));
    QFile broken(folder.filePath(u"in/broken.png"_s));
    ASSERT_TRUE(broken.open(QIODevice::WriteOnly));
    broken.write("\x89PNG\r\n\x1a\n");
    broken.close();
    AppOptions().Save();
    CFOTENZAApp app;
    app.MainFrame().show();
    CQXActionManager &actions = app.GetEngine().actions;
    // The action has no steps, so the failures can come only from loading and saving.
    const ActionId nothing = *actions.CreateAction(u"nothing"_s);
    BatchOptions options;
    options.actionName = u"nothing"_s;
    options.sourceFolder = folder.filePath(u"in"_s);
    options.afterProcessing = BatchOptions::SaveElsewhere;
    options.destFolder = folder.filePath(u"out"_s);
    options.changeFileType = true;
    options.format = app.GetEngine().plugins.formats().idOf(*app.GetEngine().plugins.formats().forSaving(u"a.jpg"_s));
    options.errorMode = BatchOptions::Log;
    options.logFile = folder.filePath(u"log.txt"_s);
    QFile log(options.logFile);
    ASSERT_TRUE(log.open(QIODevice::WriteOnly));
    // The old line shows whether the log is replaced: with two failures, appending would give
    // three lines instead of the expected two. The file is closed afterwards so that the line is
    // on disk before the batch writes.
    log.write("the user wants to replace this\n");
    log.close();
    // With errors going to the log, the batch itself succeeds even though both of its files fail.
    ASSERT_TRUE(actions.ExecuteBatchProcess(options));
    ASSERT_TRUE(log.open(QIODevice::ReadOnly));
    const QStringList lines = QString::fromUtf8(log.readAll()).split(u'\n', Qt::SkipEmptyParts);
    EXPECT_EQ(lines.size(), 2);
    // Section 3 is everything after the third ", ", so a reason that contains commas stays whole.
    // A line with fewer separators gives an empty string and fails the check.
    for (const QString &line : lines)
        EXPECT_GT(line.section(u", "_s, 3).size(), 10) << line.toStdString();
    (void)actions.DeleteAction(nothing, true);
}

TEST(Batch, TheImageInFrontIsTheActiveOneAfterwards)
{
    AppOptions().Save();
    CFOTENZAApp app;
    app.MainFrame().show();
    ASSERT_TRUE(app.MakeImage(u"mine"_s, {.name = {}, .size = {60, 40}}));
    (void)app.GetEngine().actions.CreateAction(u"twice"_s);
    app.MainFrame().Actions().SelectActionByName(u"twice"_s);
    // DuplicateImage runs while it is recorded, so two images are open before the batch starts.
    for (const int command : {Cmd::Record, Cmd::DuplicateImage}) // nobody has stopped the recording
        ASSERT_TRUE(app.Commands().execute(command)) << command;
    ChooseOpenImages(app, 752); // nothing more
    const MessageAnswers answers;
    ASSERT_TRUE(app.Commands().execute(Cmd::Batch));
    // The batch duplicates each of the two images that were open at its start: 2 + 2 = 4.
    // Duplicates made on the way must not be processed themselves, or the number would grow
    // further.
    EXPECT_EQ(app.GetOpenImages().size(), 4);
    // The engine and the main window each keep their own idea of the current image, and opening
    // duplicates during the batch must not leave them apart.
    EXPECT_EQ(app.GetEngine().images.GetActiveImage(), app.MainFrame().GetActiveView()->GetImage());
    EXPECT_TRUE(app.Commands().isEnabled(Cmd::Record)) << "the recording has ended, another one can begin";
    for (const ImageId image : app.GetOpenImages())
        app.GetEngine().undo.NotifyModifiedStateUpdate(image, true);
}

// Nobody sits beside a batch.
TEST(Batch, AsksNothingAndReportsEachStepThatFails)
{
    QTemporaryDir folder;
    QImage picture(90, 60, QImage::Format_RGB32);
    picture.fill(Qt::darkGreen);
    for (const QString &name : {u"a.png"_s, u"b.png"_s})
        ASSERT_TRUE(picture.save(folder.filePath(name)));
    AppOptions().Save();
    CFOTENZAApp app;
    app.MainFrame().show();
    CQXActionManager &actions = app.GetEngine().actions;
    const MessageAnswers answers;
    // Builds an action from keywords and runs it over both pictures, so a step that fails for
    // every picture gives two failures. Each call needs a new name, because the actions are not
    // deleted.
    const auto run = [&](const QString &name, const QStringList &steps) {
        const auto action = actions.CreateAction(name);
        for (const QString &step : steps) {
            ActionItem item;
            item.name = item.keyword = step;
            // Position 0 adds the step behind the existing ones, so steps run in the order in
            // which they are recorded. UpdateActionItem, in contrast, counts from 1.
            EXPECT_TRUE(actions.RecordActionItem(*action, 0, item));
        }
        BatchOptions options;
        options.actionName = name;
        options.allPages = true; // of pictures that have one
        options.sourceFolder = folder.path();
        options.errorMode = BatchOptions::Log;
        // The log lies among the source pictures. From the second run on it already exists there,
        // and the exact counts hold only if it is not taken for a picture.
        options.logFile = folder.filePath(u"log.txt"_s);
        return actions.ExecuteBatchProcess(options);
    };
    // Flattening layers for a PNG is accepted without asking, so both pictures count as done.
    const auto saved = run(u"layers into a PNG"_s, {u"NewLayer"_s, u"SaveAsImage"_s});
    ASSERT_TRUE(saved);
    EXPECT_EQ(saved->done, 2);
    // Unlike layers, a second page cannot go into a PNG, and the step has to fail instead of
    // writing just one of the pages.
    const auto paged = run(u"pages into a PNG"_s, {u"InsertNewPage"_s, u"SaveAsImage"_s});
    ASSERT_TRUE(paged);
    EXPECT_EQ(paged->failures.size(), 2);
    EXPECT_EQ(QImage(folder.filePath(u"a.png"_s)).pixelColor(5, 5), QColor(Qt::darkGreen)) << "not the empty page";
    // A picture that was just loaded has no history. The step must be reported as failed for each
    // file instead of passing silently.
    const auto undone = run(u"nothing to undo"_s, {u"Undo"_s});
    ASSERT_TRUE(undone);
    EXPECT_EQ(undone->failures.size(), 2);
    EXPECT_TRUE(answers.texts.isEmpty());
}

TEST(Batch, AStepThatSavesReplacesNothingAndDoesNotAsk)
{
    QTemporaryDir folder;
    QImage picture(90, 60, QImage::Format_RGB32), other(10, 10, QImage::Format_RGB32);
    picture.fill(Qt::darkGreen);
    // Another size and colour than the pictures of the batch, so that a replaced file can be
    // recognised by its size alone.
    other.fill(Qt::red);
    for (const QString &name : {u"in"_s, u"out"_s})
        ASSERT_TRUE(QDir(folder.path()).mkdir(name));
    for (const QString &name : {u"in/a.png"_s, u"in/b.png"_s})
        ASSERT_TRUE(picture.save(folder.filePath(name)));
    ASSERT_TRUE(other.save(folder.filePath(u"out/a.png"_s)));
    AppOptions().Save();
    CFOTENZAApp app;
    app.MainFrame().show();
    CQXActionManager &actions = app.GetEngine().actions;
    const ActionId action = *actions.CreateAction(u"saves"_s);
    ActionItem save;
    save.name = save.keyword = KeywordOf(Cmd::SaveAs);
    // The step names a folder and an extension but no file name, so the name comes from the
    // picture: in/b.png goes to out/b.png.
    save.params.params = {{u"Destination to save"_s, ParamType::Text, folder.filePath(u"out"_s)},
                          {u"Extension"_s, ParamType::Text, u".png"_s}};
    ASSERT_TRUE(actions.RecordActionItem(action, 0, save));
    int asked = 0;
    QTimer user;
    // Plays a user who cancels any modal dialog. It counts questions and also keeps an unexpected
    // one from blocking the test forever.
    QObject::connect(&user, &QTimer::timeout, [&asked] {
        if (auto *dialog = qobject_cast<QDialog *>(QApplication::activeModalWidget())) {
            ++asked;
            dialog->reject();
        }
    });
    user.start(10);
    BatchOptions options;
    options.actionName = u"saves"_s;
    options.sourceFolder = folder.filePath(u"in"_s);
    const auto report = actions.ExecuteBatchProcess(options);
    ASSERT_TRUE(report);
    EXPECT_EQ(report->done, 2);
    EXPECT_EQ(asked, 0);
    // out/a.png was taken, so the batch wrote "a (2).png" beside it, while b.png was free. In the
    // sorted list the blank comes before the dot.
    EXPECT_EQ(QDir(folder.filePath(u"out"_s)).entryList(QDir::Files),
              (QStringList{u"a (2).png"_s, u"a.png"_s, u"b.png"_s}));
    EXPECT_EQ(QImage(folder.filePath(u"out/a.png"_s)).size(), other.size());

    // Neither "cleaned" nor "up" exists, so saving has to create both levels of the path.
    const QString gone = folder.filePath(u"cleaned/up"_s);
    save.params.params[0].value = gone;
    ASSERT_TRUE(actions.UpdateActionItem(action, 1, save));
    ASSERT_TRUE(actions.ExecuteBatchProcess(options));
    EXPECT_TRUE(QFile::exists(gone + u"/b.png"_s));

    // Cancel in the dialog of a command from the menu ends the batch.
    ActionItem menu;
    menu.kind = ActionItem::MenuCommand;
    menu.commandId = app.GetEngine().events.FindCommandID({PluginKind::Filter, 1, u"qxEBrightnessContrast"_s});
    ASSERT_TRUE(actions.UpdateActionItem(action, 1, menu));
    // Now the menu command opens its dialog, which the timer above rejects.
    app.ShowDialogs(true);
    const auto cancelled = actions.ExecuteBatchProcess(options);
    // A failing file is listed in the report, but cancelling ends the batch without any report.
    ASSERT_FALSE(cancelled);
    EXPECT_TRUE(cancelled.error().is(ErrorCode::Cancelled));
    // Two pictures were waiting, but only the first one led to a dialog. A second question would
    // mean that the batch went on after Cancel.
    EXPECT_EQ(asked, 1);
    (void)actions.DeleteAction(action, true);
}

// Commands of menus and dialogs belong to the image in front.
TEST(Batch, BringsEachOpenImageToTheFront)
{
    AppOptions().Save();
    CFOTENZAApp app;
    app.MainFrame().show();
    Engine &engine = app.GetEngine();
    const ActionId action = *engine.actions.CreateAction(u"from the menu"_s);
    ActionItem negative;
    negative.kind = ActionItem::MenuCommand;
    negative.commandId = engine.events.FindCommandID({PluginKind::Filter, 1, u"qxENegative"_s});
    ActionItem brighter;
    brighter.keyword = u"Plug-in"_s;
    brighter.plugin = u"qxEBrightnessContrast"_s;
    brighter.hasDialog = brighter.showDialog = true;
    // The two steps take different ways: the first runs as a menu command by its id, the second as
    // a plug-in by its name and with its dialog.
    for (const ActionItem &item : {negative, brighter})
        ASSERT_TRUE(engine.actions.RecordActionItem(action, 0, item));
    for (const QString &name : {u"one"_s, u"two"_s})
        ASSERT_TRUE(app.MakeImage(name, {.name = {}, .size = {60, 40}}));
    QStringList shown;
    QTimer user;
    QObject::connect(&user, &QTimer::timeout, [&] {
        if (auto *dialog = qobject_cast<QDialog *>(QApplication::activeModalWidget())) {
            // Notes which image is in front at the moment the dialog is open, then accepts the
            // dialog as it stands.
            shown += engine.images.GetImageDocTitle(app.MainFrame().GetActiveView()->GetImage());
            dialog->accept();
        }
    });
    user.start(10);
    BatchOptions options;
    options.actionName = u"from the menu"_s;
    options.sourceKind = BatchOptions::OpenImages;
    options.hideSettingDialogs = false;
    ASSERT_TRUE(engine.actions.ExecuteBatchProcess(options));
    // If the batch did not change the image in front, the same title would appear twice.
    EXPECT_EQ(shown, (QStringList{u"one"_s, u"two"_s}));
    for (const ImageId image : app.GetOpenImages()) {
        // Each new image must have been inverted exactly once. Had both runs hit the same image,
        // it would have been inverted twice and the other never, and neither would be black.
        EXPECT_EQ(engine.images.GetPageThumbNail(engine.images.GetActivePage(image), {60, 40}).pixelColor(5, 5),
                  QColor(Qt::black));
        engine.undo.NotifyModifiedStateUpdate(image, true);
    }
    (void)engine.actions.DeleteAction(action, true);
}

TEST(Batch, TheDialogBeginsWithWhatWasChosenLast)
{
    CFOTENZAApp app;
    // The action has to exist when the dialog is built, so that its name can be chosen there.
    const ActionId action = *app.GetEngine().actions.CreateAction(u"again"_s);
    BatchOptions last;
    last.actionName = u"again"_s;
    last.ignoreOpenCommand = last.closeAfterProcessing = false;
    last.sourceFolder = last.destFolder = QDir::tempPath();
    last.includeSubfolders = last.allPages = last.keepFolderHierarchy = last.changeFileType = true;
    last.afterProcessing = BatchOptions::SaveElsewhere;
    last.namingMode = BatchOptions::NumberAndName;
    last.fixedName = u"room"_s;
    // The start is text, not a number: converted to an int and back it would return as "7" and the
    // comparison would fail.
    last.serialStart = u"007"_s;
    last.format = app.GetEngine().plugins.formats().idOf(*app.GetEngine().plugins.formats().forSaving(u"a.png"_s));
    last.errorMode = BatchOptions::Log;
    last.logFile = QDir::tempPath() + u"/log.txt"_s;
    // The constructor puts the options into the controls, and accept() reads them back without the
    // dialog ever being shown. An option that one of the two directions forgets can show up as a
    // difference.
    CBatchProcessDlg dialog(app.GetEngine(), last.actionName, last, nullptr);
    dialog.accept();
    EXPECT_EQ(dialog.GetOptions(), last);
    (void)app.GetEngine().actions.DeleteAction(action, true);
}

// An action that puts a logo on a picture opens the logo, copies it and closes it again. The batch does the same for
// each picture, but leaves out the "open" that brought the recorded one.
TEST(Batch, FetchesALogoForEachPicture)
{
    QTemporaryDir folder;
    QImage picture(90, 60, QImage::Format_RGB32), logo(10, 10, QImage::Format_RGB32);
    picture.fill(Qt::darkGreen);
    logo.fill(Qt::red);
    ASSERT_TRUE(QDir(folder.path()).mkpath(u"in"_s));
    for (const QString &name : {u"in/a.png"_s, u"in/b.png"_s, u"in/c.png"_s, u"mine.png"_s})
        ASSERT_TRUE(picture.save(folder.filePath(name)));
    // Replaces the c.png written by the loop above. The colour table contains red besides the dark
    // green of index 0, so that the pasted logo keeps its exact colour. FlattenLayers has nothing
    // to merge in this picture, and the batch must still count it as done.
    QImage indexed(picture.size(), QImage::Format_Indexed8); // pasting adds no layer there that could be merged
    indexed.setColorTable({QColor(Qt::darkGreen).rgb(), QColor(Qt::red).rgb()});
    indexed.fill(0);
    ASSERT_TRUE(indexed.save(folder.filePath(u"in/c.png"_s)));
    ASSERT_TRUE(logo.save(folder.filePath(u"logo.png"_s)));
    AppOptions().Save();
    // With opensPicture, the first recorded "open" brings the picture and has to be skipped.
    // Without it, the first "open" already fetches the logo and must be carried out. With
    // logoIsOpen, the file of the logo is open before recording begins.
    for (const bool opensPicture : {false, true})
        for (const bool logoIsOpen : {false, true}) {
            SCOPED_TRACE(testing::Message() << opensPicture << logoIsOpen);
            CFOTENZAApp app;
            app.MainFrame().resize(900, 700);
            app.MainFrame().show();
            Engine &engine = app.GetEngine();
            const MessageAnswers answers;
            if (logoIsOpen) {
                ASSERT_TRUE(app.Files().Open({folder.filePath(u"logo.png"_s)}));
            }
            if (!opensPicture) {
                ASSERT_TRUE(app.Files().Open({folder.filePath(u"mine.png"_s)}));
            }
            const ActionId action = *engine.actions.CreateAction(u"logo"_s);
            app.MainFrame().Actions().SelectActionByName(u"logo"_s);
            ASSERT_TRUE(app.Commands().execute(Cmd::Record));
            if (opensPicture) {
                ASSERT_TRUE(app.Files().Open({folder.filePath(u"mine.png"_s)}));
            }
            // Taken before the logo is opened, which then becomes the active image.
            const ImageId mine = engine.images.GetActiveImage();
            ASSERT_TRUE(app.Files().Open({folder.filePath(u"logo.png"_s)}));
            for (const int command : {Cmd::SelectAll, Cmd::Copy, Cmd::Close})
                ASSERT_TRUE(app.Commands().execute(command)) << command;
            // Closing the logo has to bring the picture back to the front, otherwise Paste would
            // be recorded for another image.
            ASSERT_EQ(engine.images.GetActiveImage(), mine);
            for (const int command : {Cmd::Paste, Cmd::FlattenLayers, Cmd::Stop})
                ASSERT_TRUE(app.Commands().execute(command)) << command;
            const auto reds = [](const QImage &image) {
                int count = 0;
                for (int y = 0; y < image.height(); ++y)
                    for (int x = 0; x < image.width(); ++x)
                        count += image.pixelColor(x, y) == QColor(Qt::red);
                return count;
            };
            // Asked for at the full 90 x 60, the thumbnail serves as the expected picture for all
            // three files.
            const QImage byHand = engine.images.GetPageThumbNail(engine.images.GetActivePage(mine), picture.size());
            // The whole logo of 10 x 10 pixels has arrived, unscaled and not cut off.
            ASSERT_EQ(reds(byHand), 100);
            engine.undo.NotifyModifiedStateUpdate(mine, true);
            // Compared after the batch: the logo it opens for each picture must be closed again,
            // and a logo that the user had open must remain.
            const auto open = app.GetOpenImages();

            BatchOptions options;
            options.actionName = u"logo"_s;
            options.ignoreOpenCommand = true;
            options.sourceFolder = folder.filePath(u"in"_s);
            options.afterProcessing = BatchOptions::SaveElsewhere;
            options.destFolder = folder.filePath(u"out"_s);
            options.overwrite = true;
            const auto report = engine.actions.ExecuteBatchProcess(options);
            ASSERT_TRUE(report);
            EXPECT_EQ(report->done, 3) << (report->failures.isEmpty() ? std::string()
                                                                      : report->failures[0].error.text.toStdString());
            // The files may load in different pixel formats, c.png being an indexed one, and
            // QImage compares equal only within the same format.
            for (const QString &name : {u"a.png"_s, u"b.png"_s, u"c.png"_s})
                EXPECT_EQ(QImage(options.destFolder + u'/' + name).convertToFormat(byHand.format()), byHand);
            EXPECT_EQ(app.GetOpenImages(), open);
            EXPECT_TRUE(answers.texts.isEmpty()) << answers.texts.join(u' ').toStdString();
            // Without this, files of one round could pass for the results of the next.
            RemoveFolder(options.destFolder);
            (void)engine.actions.DeleteAction(action, true);
        }
}

// What is done to another image would be missing in the pictures that the batch saves.
TEST(Batch, NamesFileAndStepWhereItCannotGoOn)
{
    QTemporaryDir folder;
    QImage picture(90, 60, QImage::Format_RGB32);
    picture.fill(Qt::darkGreen);
    ASSERT_TRUE(picture.save(folder.filePath(u"a.png"_s)));
    AppOptions().Save();
    CFOTENZAApp app;
    app.MainFrame().show();
    CQXActionManager &actions = app.GetEngine().actions;
    // Runs the steps over the single picture and returns its one failure, or an empty one if the
    // outcome is different. The action is deleted at the end, so each call can use the same name.
    const auto run = [&](const QList<ActionItem> &items) {
        const ActionId action = *actions.CreateAction(u"steps"_s);
        for (const ActionItem &item : items)
            EXPECT_TRUE(actions.RecordActionItem(action, 0, item));
        BatchOptions options;
        options.actionName = u"steps"_s;
        options.sourceFolder = folder.path();
        options.afterProcessing = BatchOptions::SaveElsewhere;
        options.destFolder = folder.filePath(u"out"_s);
        const auto report = actions.ExecuteBatchProcess(options);
        EXPECT_TRUE(report && report->failures.size() == 1 && report->written.isEmpty());
        (void)actions.DeleteAction(action, true);
        return report && !report->failures.isEmpty() ? report->failures[0] : BatchReport::Failure();
    };
    const auto step = [](int command, const ParamSet &params = {}) {
        ActionItem item;
        item.keyword = KeywordOf(command);
        // The recorded name is only a label. The message must name the command in the language of
        // the program, which it can get from the keyword.
        item.name = u"Recorded in another language"_s;
        item.params = params;
        return item;
    };
    // SelectAll works and the second step fails, since gone.png does not exist. The file count
    // claims INT_MAX although just File1 is given, so it must not be trusted as the number of
    // files to go through.
    const BatchReport::Failure gone = run(
        {step(Cmd::SelectAll),
         step(Cmd::Open, {{},
                          {{u"File1"_s, ParamType::Text, folder.filePath(u"gone.png"_s)},
                           {u"File count"_s, ParamType::Int32, INT_MAX}}}), // it names one
         step(Cmd::Close), step(Cmd::SelectAll)});
    EXPECT_TRUE(gone.file.endsWith(u"a.png"_s));
    // The text reads: step 2, "Open". The message has to contain the number of the step, the
    // translated command and the missing file.
    EXPECT_TRUE(gone.error.text.contains(u"手順2「開く」"_s) && gone.error.text.contains(u"gone.png"_s))
        << gone.error.text.toStdString();
    // The second step closes the picture, so the third has nothing to work on. This must be a
    // failure and not a selection in some other image.
    EXPECT_FALSE(run({step(Cmd::SelectAll), step(Cmd::Close), step(Cmd::SelectAll)}).error.text.isEmpty());
}

// Many actions were recorded from opening a picture to closing it.
TEST(Batch, SavesWhatTheActionCloses)
{
    QTemporaryDir folder;
    QImage picture(90, 60, QImage::Format_RGB32);
    picture.fill(Qt::darkGreen);
    ASSERT_TRUE(QDir(folder.path()).mkpath(u"in"_s));
    ASSERT_TRUE(picture.save(folder.filePath(u"in/a.png"_s)));
    AppOptions().Save();
    CFOTENZAApp app;
    app.MainFrame().show();
    CQXActionManager &actions = app.GetEngine().actions;
    const ActionId action = *actions.CreateAction(u"whole job"_s);
    // Gives four steps: duplicate twice, then close twice, each once by keyword and once by menu
    // id. No step follows the last Close, so closing is no failure here, unlike in the test
    // before.
    for (const int command : {Cmd::DuplicateImage, Cmd::Close}) { // recorded, and chosen from the menu
        ActionItem item;
        item.name = item.keyword = KeywordOf(command);
        ASSERT_TRUE(actions.RecordActionItem(action, 0, item));
        item.kind = ActionItem::MenuCommand;
        // A menu step is found by its command id, so the keyword left from the recorded form is
        // removed.
        item.keyword.clear();
        item.commandId = command;
        ASSERT_TRUE(actions.RecordActionItem(action, 0, item));
    }
    BatchOptions options;
    options.actionName = u"whole job"_s;
    options.sourceFolder = folder.filePath(u"in"_s);
    options.afterProcessing = BatchOptions::SaveElsewhere;
    options.destFolder = folder.filePath(u"out"_s);
    const auto report = actions.ExecuteBatchProcess(options);
    ASSERT_TRUE(report);
    EXPECT_EQ(report->done, 1);
    EXPECT_TRUE(QFile::exists(folder.filePath(u"out/a.png"_s)));
    // The picture and its two duplicates make three images, but the action closes only two. The
    // batch has to clear away the remaining one itself.
    EXPECT_TRUE(app.GetOpenImages().isEmpty());
    (void)actions.DeleteAction(action, true);
}

} // namespace retouch
