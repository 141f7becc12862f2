/*
 * Drives the retouch program through its public entry points, as a user, a command line or the
 * editor would, and checks what ends up on screen, on disk and in the messages. The fixture gives
 * a test its own temporary folder and application. Modal dialogs are answered by zero-delay timers
 * that are queued before the call that opens the dialog, because that call does not return until
 * the dialog is closed. Message boxes are met by a MessageAnswers object, which supplies the
 * buttons in order and collects the texts. Tests of the link with the editor start a further
 * CFOTENZAApp and read back the picture and the ini file that it leaves. The last tests need no
 * application and check the dialogs' calculations and warnings.
 */
#include "common/Messages.h"
#include "common/commands/CommandRegistry.h"
#include "imaging/Picture.h"
#include "platform/Folders.h"
#include "platform/ProgramChannel.h"
#include "platform/WriteFile.h"
#include "retouch/app/FOTENZAApp.h"
#include "retouch/app/MainFrame.h"
#include "retouch/canvas/FOTENZAView.h"
#include "retouch/commands/Cmd.h"
#include "retouch/commands/ImageCommands.h"
#include "retouch/dialogs/BatchProcessDlg.h"
#include "retouch/dialogs/ImageListDialogs.h"
#include "retouch/dialogs/NewDocDlg.h"
#include "retouch/dialogs/SaveImageDlg.h"

#include <QClipboard>
#include <QComboBox>
#include <QDeadlineTimer>
#include <QDialog>
#include <QFileDialog>
#include <QLabel>
#include <QLineEdit>
#include <QPlainTextEdit>
#include <QPushButton>
#include <QTemporaryDir>
#include <QTest>
#include <QTimer>

#include <gtest/gtest.h>

using namespace Qt::StringLiterals;

namespace retouch {

namespace {

// The members depend on their order: the folder is made first and removed last, so the files of a
// test outlive the application that has them open.
class OpenedFiles : public testing::Test
{
protected:
    // Writes a picture of 60 x 40 in one colour and returns its path. A name used twice overwrites
    // the first file, which some tests use to play another program that saves. The check is an
    // EXPECT because ASSERT cannot be used in a function that returns a value.
    QString picture(const QString &name, const QColor &color = Qt::white)
    {
        QImage image(60, 40, QImage::Format_RGB32);
        image.fill(color);
        EXPECT_TRUE(image.save(folder.filePath(name)));
        return folder.filePath(name);
    }
    // Follows the active view, so its meaning changes with each image that is opened or brought to
    // the front. It dereferences without a check: an image must be open.
    CFOTENZAView &view() const { return *app.MainFrame().GetActiveView(); }
    // Returns what a run left for the editor in kvApp.ini, or nothing if the file cannot be
    // opened. The three bytes skipped are the byte order mark, so the rest can be compared byte
    // for byte.
    static QByteArray handedBack()
    {
        QFile file(Folders::user(u"kvApp.ini"_s));
        return file.open(QIODevice::ReadOnly) ? file.readAll().mid(3) : QByteArray(); // behind the mark of UTF-8
    }

    QTemporaryDir folder;
    // The comma expression is there for its side effect: members are initialised in the order of
    // declaration, so the default options are on disk before the constructor of app runs. Below
    // app it would come too late for that.
    bool fresh = (AppOptions().Save(), true); // whatever tests before it have chosen
    CFOTENZAApp app;
};

} // namespace

TEST_F(OpenedFiles, AFolderIsNotToldAsMissing)
{
    const MessageAnswers answers;
    EXPECT_FALSE(app.Files().Open({folder.path()}));
    ASSERT_EQ(answers.texts.size(), 1);
    EXPECT_TRUE(answers.texts.front().contains(u"フォルダは開けません"_s));
}

TEST_F(OpenedFiles, AForeignKindOfPictureIsToldApartFromADamagedOne)
{
    const MessageAnswers answers;
    // Both files hold the same bytes, so the name alone makes the difference: a.webp is a kind
    // that is not supported and the answer lists the kinds that are, while a.jpg promises a JPEG
    // and is told as damaged. The order of the names fixes which text is which below.
    for (const QString &name : {u"a.webp"_s, u"a.jpg"_s}) {
        ASSERT_TRUE(WriteFile(folder.filePath(name), QByteArray("RIFF....WEBP")));
        EXPECT_FALSE(app.Files().Open({folder.filePath(name)}));
    }
    ASSERT_EQ(answers.texts.size(), 2);
    EXPECT_TRUE(answers.texts[0].contains(u"JPEG"_s)) << "what can be opened";
    EXPECT_FALSE(answers.texts[1].contains(u"JPEG"_s));
}

TEST_F(OpenedFiles, ErrorsOfTheEngineAreToldInTheirOwnWords)
{
    const MessageAnswers answers;
    ShowError(nullptr, Error(engine::EngineError::FilterText));
    ASSERT_EQ(answers.texts.size(), 1);
    // Only the beginning is compared, so the message may go on after the engine's own words.
    EXPECT_TRUE(answers.texts[0].startsWith(app.GetErrorText(engine::EngineError::FilterText)));
    ShowError(nullptr, Error(engine::EngineError::NothingVisible));
    EXPECT_EQ(answers.texts.size(), 1) << "nothing to tell";
}

TEST_F(OpenedFiles, WhatAFilterCannotChangeIsToldWithTheWayOut)
{
    // The caption for the depth comes from the command itself, so the message has to name the menu
    // item as the user sees it. The first entry spells out std::pair to give the list its type;
    // the braced ones follow it.
    for (const auto &[code, way] : {std::pair(engine::EngineError::FilterColorMode, u"フルカラー"_s),
                                    {engine::EngineError::FilterDepth, app.Commands().caption(Cmd::EightBits)},
                                    {engine::EngineError::FilterText, u"写真のレイヤを選択"_s}})
        EXPECT_TRUE(app.GetErrorText(code).contains(way)) << code;
}

TEST_F(OpenedFiles, AClickWithTheTextToolWritesALayerAndAnotherOneChangesIt)
{
    (void)app.Files().Open({picture(u"a.png"_s)});
    engine::Engine &engine = app.GetEngine();
    ASSERT_TRUE(engine.events.StartTool(u"qxTText"_s, 1));
    // Clicks at 8, 8 and types the words into the dialog that opens. Returns what the field held
    // before: empty for a new layer, the old text for an existing one, or "no dialog" if none
    // appeared, so the three outcomes cannot be confused.
    const auto write = [&](const QString &words) {
        QString before = u"no dialog"_s;
        // Queued before the click, because the dialog runs its own event loop inside NotifyEvent
        // and the timer fires there.
        QTimer::singleShot(0, [&] {
            if (auto *dialog = qobject_cast<QDialog *>(QApplication::activeModalWidget())) {
                auto *field = dialog->findChild<QPlainTextEdit *>();
                before = field->toPlainText();
                field->setPlainText(words);
                dialog->accept();
            }
        });
        for (const auto kind : {engine::ViewEvent::Press, engine::ViewEvent::Release})
            engine.events.NotifyEvent({kind, view().GetImage(), view().GetPage(), {{8, 8}}});
        return before;
    };
    EXPECT_EQ(write(u"玄関"_s), QString());
    // The photograph and the new text make two layers. The second click hits the text that the
    // first one wrote, so the count must stay at two and the words of layer 2 change.
    EXPECT_EQ(engine.images.GetPageInfo(view().GetPage()).layerCount, 2);
    EXPECT_EQ(write(u"居間"_s), u"玄関"_s);
    EXPECT_EQ(engine.images.GetPageInfo(view().GetPage()).layerCount, 2);
    EXPECT_EQ(engine.images.GetTextLayer(engine.images.GetLayer(view().GetPage(), 2))->blocks.first().text, u"居間"_s);
}

// However a photograph was opened, the next ones lie beside it.
TEST_F(OpenedFiles, DialogsStartInTheFolderOfWhatWasOpened)
{
    (void)app.Files().Open({picture(u"a.png"_s)});
    (void)app.GetEngine().actions.CreateAction(u"a"_s);
    QStringList folders;
    // Notes where the file dialog in front starts and cancels it. The path is canonical because
    // the temporary folder may be reached through a symbolic link, and the two spellings would not
    // compare equal.
    const auto note = [&folders] {
        auto *dialog = qobject_cast<QFileDialog *>(QApplication::activeModalWidget());
        ASSERT_TRUE(dialog);
        folders += dialog->directory().canonicalPath();
        dialog->reject();
    };
    QTimer::singleShot(0, note);
    (void)app.Commands().execute(Cmd::Open);
    // Two dialogs are nested here. The outer timer fires inside the batch dialog and queues the
    // next one before it clicks, since the click does not return until the file dialog is closed.
    // Only then is the batch dialog itself cancelled.
    QTimer::singleShot(0, [&note] {
        auto *batch = qobject_cast<CBatchProcessDlg *>(QApplication::activeModalWidget());
        ASSERT_TRUE(batch);
        QTimer::singleShot(0, note);
        for (QPushButton *button : batch->findChildren<QPushButton *>())
            if (button->text() == u"参照(&U)..."_s)
                button->click();
        batch->reject();
    });
    (void)app.Commands().execute(Cmd::Batch);
    const QString here = QFileInfo(folder.path()).canonicalFilePath();
    // One entry comes from the Open command and one from the button in the batch dialog. A dialog
    // that failed to appear would leave the list short.
    EXPECT_EQ(folders, QStringList({here, here}));
}

// However saving begins.
TEST_F(OpenedFiles, WhatAFileCannotHoldGetsOneThatCan)
{
    engine::Engine &engine = app.GetEngine();
    // Three things that a JPEG cannot hold: a second layer, a hidden layer and a second page. Each
    // is combined with each of the four ways to save below, which makes twelve rounds.
    const std::pair<const char *, std::function<void()>> changes[] = {
        {"layer", [&] { ASSERT_TRUE(app.Commands().execute(Cmd::NewLayer)); }},
        {"hidden",
         [&] { ASSERT_TRUE(engine.images.SetLayerVisible(engine.images.GetActiveLayer(view().GetPage()), false)); }},
        {"page", [&] { ASSERT_TRUE(app.Commands().execute(Cmd::InsertNewPage)); }}};
    const std::pair<const char *, std::function<bool()>> ways[] = {
        {"Ctrl+S", [&] { return app.Files().Save(view()); }},
        {"another name", [&] { return app.Files().SaveAs(view()); }},
        {"closing", [&] { return app.Files().MayClose(view()); }},
        {"all", [&] { return app.CloseAll(); }}};
    for (const auto &[what, change] : changes)
        for (const auto &[how, save] : ways) {
            SCOPED_TRACE(testing::Message() << what << ' ' << how);
            // The file is written anew in each round, so no round depends on what an earlier one
            // did to it.
            const QString path = picture(u"a.jpg"_s, Qt::red);
            ASSERT_TRUE(app.Files().Open({path}));
            change();
            // Read after the change and before the attempt to save, to be compared once the dialog
            // has been cancelled.
            const auto bytes = picture::Source(path).bytes();
            // The Yes is for the ways that first ask whether to save; after it they must arrive at
            // the same save dialog as Ctrl+S.
            const MessageAnswers answers({QMessageBox::Yes});
            QString proposed, named;
            // Both strings stay empty if no save dialog opens, so the checks below also prove that
            // it did. Cancelling it has to make the whole attempt report false.
            QTimer::singleShot(0, [&] {
                if (auto *dialog = qobject_cast<CQXSaveFileDialog *>(QApplication::activeModalWidget())) {
                    proposed = dialog->findChild<QLineEdit *>(u"fileNameEdit"_s)->text();
                    named = dialog->findChild<QLabel *>(u"SaveWarningText"_s)->text();
                    dialog->reject();
                }
            });
            EXPECT_FALSE(save()) << "nothing was saved";
            EXPECT_EQ(proposed, u"a.kvc"_s);
            EXPECT_TRUE(named.contains(u"JPEG"_s)) << named.toStdString();
            EXPECT_EQ(*picture::Source(path).bytes(), *bytes) << "the photograph is as it was";
            // The flag true says that the image is as saved, false that it has changes. Without
            // this the image would still count as changed and CloseImage would have a reason to
            // ask.
            engine.undo.NotifyModifiedStateUpdate(view().GetImage(), true);
            ASSERT_TRUE(app.CloseImage(view().GetImage()));
        }
}

TEST_F(OpenedFiles, ANewImageWithLayersIsOfferedAFileThatHoldsThem)
{
    // The kind of the last saved file is what a new image is offered: "montage" becomes
    // montage.png while it has one layer. The layer added at the end of the first round makes PNG
    // unfit, and the second round expects montage.kvc.
    app.GetOptions().saveName = u"last.png"_s;
    engine::PageSpec page;
    page.size = {8, 8};
    ASSERT_TRUE(app.MakeImage(u"montage"_s, page));
    for (const QString &name : {u"montage.png"_s, u"montage.kvc"_s}) {
        QString proposed;
        QTimer::singleShot(0, [&] {
            if (auto *dialog = qobject_cast<CQXSaveFileDialog *>(QApplication::activeModalWidget())) {
                proposed = dialog->findChild<QLineEdit *>(u"fileNameEdit"_s)->text();
                dialog->reject();
            }
        });
        // An image made with MakeImage has no file yet, so Save has to ask for a name; the
        // cancelled dialog makes it return false.
        EXPECT_FALSE(app.Files().Save(view()));
        EXPECT_EQ(proposed, name);
        ASSERT_TRUE(app.Commands().execute(Cmd::NewLayer));
    }
}

TEST_F(OpenedFiles, TheInksOfAPictureForPrintersAreNotReplacedUnasked)
{
    const QByteArray bytes = QByteArray::fromBase64(
        "/9j/7gAOQWRvYmUAZAAAAAAC/9sAQwBQNzxGPDJQRkFGWlVQX3jIgnhubnj1r7mRyP///////////////////////////////////////////"
        "////////9sAQwFVWlp4aXjrgoLr/////////////////////////////////////////////////////////////////////////8AAFAgAAQ"
        "ABBAEiAAIRAQMRAQQiAP/EABYAAQEBAAAAAAAAAAAAAAAAAAADBP/EABQQAQAAAAAAAAAAAAAAAAAAAAD/xAAVAQEBAAAAAAAAAAAAAAAAAAA"
        "DBP/EABQRAQAAAAAAAAAAAAAAAAAAAAD/2gAOBAEAAhEDEQQAAD8AqARG2gP/2Q==");
    const QString path = folder.filePath(u"catalogue.jpg"_s);
    ASSERT_TRUE(WriteFile(path, bytes));
    ASSERT_TRUE(app.Files().Open({path}));
    {
        // This block ends the first set of answers before the second is made, so the count further
        // down starts from nothing. Cancel must leave the file untouched to the last byte.
        const MessageAnswers answers({QMessageBox::Cancel});
        EXPECT_FALSE(app.Files().Save(view()));
        EXPECT_TRUE(answers.texts.value(0).contains(u"CMYK"_s));
        EXPECT_EQ(*picture::Source(path).bytes(), bytes);
    }
    // One answer for two saves: the first asks and converts, the second finds nothing left to ask
    // about.
    const MessageAnswers answers({QMessageBox::Ok});
    EXPECT_TRUE(app.Files().Save(view()));
    EXPECT_TRUE(app.Files().Save(view()));
    EXPECT_EQ(answers.texts.size(), 1) << "now it is an ordinary one";
}

TEST_F(OpenedFiles, ANameOfAKindThatCannotHoldTheImageIsRefused)
{
    // Sixteen bits a channel is more than the .jpg name chosen below can hold, so the refusal has
    // to come from the name typed into the dialog.
    engine::PageSpec deep;
    deep.size = {8, 8};
    deep.depth = 16;
    ASSERT_TRUE(app.MakeImage(u"a"_s, deep));
    const QString path = folder.filePath(u"b.jpg"_s);
    const MessageAnswers answers;
    QTimer::singleShot(0, [path] {
        if (auto *dialog = qobject_cast<CQXSaveFileDialog *>(QApplication::activeModalWidget())) {
            dialog->findChild<QLineEdit *>(u"fileNameEdit"_s)->setText(path);
            // Called through QDialog, where accept is public. It is virtual, so the dialog's own
            // checks still run.
            static_cast<QDialog *>(dialog)->accept();
            // A refused name leaves the dialog open, and this ends it; otherwise SaveAs would wait
            // for ever.
            dialog->reject();
        }
    });
    EXPECT_FALSE(app.Files().SaveAs(view()));
    ASSERT_EQ(answers.texts.size(), 1);
    EXPECT_TRUE(answers.texts[0].contains(app.Commands().caption(Cmd::EightBits))) << "the way out";
    // The test itself writes nothing into the folder, so an empty folder proves that the refused
    // name left no file behind, not even an empty one.
    EXPECT_TRUE(QDir(folder.path()).isEmpty());
}

TEST_F(OpenedFiles, SeveralChangedImagesAreAskedAboutOnceAtTheEnd)
{
    (void)app.Files().Open({picture(u"a.png"_s), picture(u"b.png"_s)});
    app.MainFrame().show();
    // The false marks both images as changed without editing them, which is enough for closing to
    // ask.
    for (const engine::ImageId image : app.GetOpenImages())
        app.GetEngine().undo.NotifyModifiedStateUpdate(image, false);
    const MessageAnswers answers;
    int lists = 0;
    // The first round cancels the list, and the window must stay open with both images still
    // changed, or the second round would have nothing to ask. The second accepts it and the window
    // closes.
    for (const bool accepted : {false, true}) {
        QTimer::singleShot(0, [&] {
            if (auto *list = qobject_cast<CCloseAllDocDlg *>(QApplication::activeModalWidget())) {
                ++lists;
                accepted ? list->accept() : list->reject();
            }
        });
        EXPECT_EQ(app.MainFrame().close(), accepted);
    }
    // One list for each attempt to close, not one question for each image, and no message box
    // besides.
    EXPECT_EQ(lists, 2);
    EXPECT_TRUE(answers.texts.isEmpty()) << answers.texts.join(u' ').toStdString();
}

TEST_F(OpenedFiles, AnImageThatGetsANameAtTheEndIsInFront)
{
    app.MainFrame().show();
    for (const QString &title : {u"a"_s, u"b"_s}) {
        // After the loop b is the active image, as the last one made. That matters below, where a
        // has to be brought to the front for its dialog.
        ASSERT_TRUE(app.MakeImage(title, {title, {8, 8}}));
        app.GetEngine().undo.NotifyModifiedStateUpdate(view().GetImage(), false);
    }
    const MessageAnswers answers;
    QString inFront;
    // A repeating timer, because two dialogs follow each other within one call to close: the list
    // first, then the save dialog for an image that has no file. A single shot could answer only
    // one of them.
    QTimer user;
    QObject::connect(&user, &QTimer::timeout, [&] {
        if (auto *list = qobject_cast<CCloseAllDocDlg *>(QApplication::activeModalWidget())) {
            list->accept();
        } else if (auto *name = qobject_cast<CQXSaveFileDialog *>(QApplication::activeModalWidget())) {
            inFront = app.GetEngine().images.GetImageDocTitle(view().GetImage());
            // Cancelling the name calls off the whole closing. If it went on to b, the title noted
            // last would be b and not a.
            name->reject();
        }
    });
    user.start(10);
    EXPECT_FALSE(app.MainFrame().close());
    EXPECT_EQ(inFront, u"a"_s);
}

TEST_F(OpenedFiles, AFileThatAnotherProgramSavedIsNotReplacedUnasked)
{
    const QString path = picture(u"a.png"_s);
    (void)app.Files().Open({path});
    // The answers are used up in order: Cancel for the first question and Yes for the second. The
    // two saves before them must not ask, or they would take these answers away.
    MessageAnswers answers({QMessageBox::Cancel, QMessageBox::Yes});
    EXPECT_TRUE(app.Files().Save(view()));
    EXPECT_TRUE(app.Files().Save(view()));
    EXPECT_EQ(answers.texts.size(), 0) << "own saves are no news";
    // Stands for the other program: the same path gets a red picture behind the back of the
    // application, which still shows the white one.
    picture(u"a.png"_s, Qt::red);
    EXPECT_FALSE(app.Files().Save(view()));
    // Red means that Cancel kept the other program's file; white, two lines on, means that Yes
    // replaced it with the image on screen.
    EXPECT_EQ(QImage(path).pixelColor(3, 3), QColor(Qt::red));
    EXPECT_TRUE(app.Files().Save(view()));
    EXPECT_EQ(QImage(path).pixelColor(3, 3), QColor(Qt::white));
    EXPECT_EQ(answers.texts.size(), 2);
}

TEST_F(OpenedFiles, APngThatIsCalledJpgStaysOneAndTwoFilesOfOneNameAreToldApart)
{
    QStringList paths;
    for (const QString &customer : {u"sato"_s, u"yamada"_s}) {
        QDir(folder.path()).mkpath(customer);
        paths += folder.filePath(customer + u"/a.jpg"_s);
        // The alpha of 100 is the witness: a JPEG has no transparency, so the value survives only
        // if the file is written as PNG again in spite of its name.
        QImage clear(20, 20, QImage::Format_ARGB32);
        clear.fill(QColor(200, 120, 40, 100));
        // The format is given because QImage would otherwise choose it by the suffix and write a
        // real JPEG.
        ASSERT_TRUE(clear.save(paths.last(), "PNG"));
    }
    const MessageAnswers answers;
    ASSERT_TRUE(app.Files().Open(paths));
    QStringList titles;
    for (const engine::ImageId image : app.GetOpenImages())
        titles += app.GetEngine().images.GetImageDocTitle(image);
    // The first title stays plain, and the second gets the name of its folder because a.jpg is
    // already taken.
    EXPECT_EQ(titles, QStringList({u"a.jpg"_s, u"a.jpg (yamada)"_s}));
    EXPECT_TRUE(app.Files().Save(view()));
    // The file opened last is in front, so Save wrote the second path.
    EXPECT_EQ(picture::kindByContent(paths[1]), PictureKind::Png);
    EXPECT_EQ(QImage(paths[1], "PNG").pixelColor(3, 3).alpha(), 100);
}

TEST_F(OpenedFiles, OneBrokenFileHoldsUpNoOther)
{
    QFile broken(folder.filePath(u"b.png"_s));
    ASSERT_TRUE(broken.open(QIODevice::WriteOnly) && broken.write("no picture") > 0);
    broken.close();
    const MessageAnswers answers;
    const QString a = picture(u"a.png"_s);
    (void)app.Files().Open({a, broken.fileName(), picture(u"c.png"_s), a});
    EXPECT_EQ(app.GetOpenImages().size(), 2) << "a file that is open comes to the front";
    EXPECT_EQ(answers.texts.size(), 1);
    EXPECT_EQ(app.GetOptions().recentFiles.size(), 2);
}

TEST_F(OpenedFiles, WhatWasCopiedBecomesAnImageThatNobodyLoses)
{
    QImage copied(30, 20, QImage::Format_ARGB32);
    copied.fill(Qt::red);
    QGuiApplication::clipboard()->setImage(copied);
    ASSERT_TRUE(app.Commands().execute(Cmd::PasteNewImage));
    // The new page takes its size from what was copied, here 30 x 20, and not from a default.
    EXPECT_EQ(app.GetEngine().images.GetPageInfo(view().GetPage()).size, copied.size());
    EXPECT_EQ(app.GetEngine().images.GetPagePixel(view().GetPage(), {3, 3})->color, QColor(Qt::red));
    // Changed from the start, although nothing was edited: the picture exists nowhere else, so
    // closing has to ask.
    EXPECT_TRUE(app.GetEngine().undo.IsModified(view().GetImage()));

    // A grey picture on the clipboard must make a grey page; the mode follows the format of what
    // was copied.
    QGuiApplication::clipboard()->setImage(copied.convertToFormat(QImage::Format_Grayscale8));
    ASSERT_TRUE(app.Commands().execute(Cmd::PasteNewImage));
    EXPECT_EQ(app.GetEngine().images.GetPageInfo(view().GetPage()).format.mode, engine::ColorMode::Gray);
}

TEST_F(OpenedFiles, APictureOfABoardGoesBackWhenTheUserSaysSo)
{
    // One start of the program: the switch for the command line, whether the picture is edited,
    // the buttons given at the end, and the renewal value expected in the ini file. The number of
    // buttons is also the number of questions allowed, so the unchanged picture must close without
    // one.
    struct Case
    {
        QString kind;
        bool changed;
        QList<QMessageBox::StandardButton> answers;
        QByteArray renewal;
    };
    const QMessageBox::StandardButton yes = QMessageBox::Yes, no = QMessageBox::No;
    // Plays the editor's end of the channel. It must be listening before the first run closes, as
    // the message is sent while closing.
    ProgramChannel editor(u"editor"_s);
    ASSERT_TRUE(editor.Start({}));
    QStringList told;
    // Collects the arguments of the RetouchDone messages and answers with an empty message. The
    // list is compared with the number of runs so far, so one message with one argument is
    // expected from each.
    editor.Ready([&](const ProgramMessage &message) {
        if (message.order == ProgramOrder::RetouchDone)
            told += message.arguments;
        return ProgramMessage();
    });
    int number = 0;
    for (const auto &[kind, changed, given, renewal] :
         {Case{u"/f"_s, true, {yes}, "1"}, Case{u"/f"_s, true, {no}, "0"}, Case{u"/f"_s, false, {}, "0"},
          Case{u"/b"_s, true, {yes}, "1"}, Case{u"/b"_s, true, {no}, "0"}}) {
        SCOPED_TRACE(kind.toStdString() + std::to_string(number));
        // The Japanese name is deliberate work for the ini file, which has to carry the path in
        // UTF-8.
        QString path = picture(u"写真%1.png"_s.arg(++number));
        if (kind == u"/b") { // as the editor writes what a board holds
            engine::Engine writer;
            // QString::replace changes path itself as well, so the run below is given the .kvc
            // file and not the .png.
            const QString layered = path.replace(u".png"_s, u".kvc"_s);
            ASSERT_TRUE(writer.images.SaveImage(*writer.images.LoadImageA(picture(u"x.png"_s)), layered));
        }
        CFOTENZAApp run; // each start is one of its own
        run.MainFrame().show();
        run.TakeCommandLine({kind, path});
        ASSERT_TRUE(run.MainFrame().GetActiveView());
        // An unchanged picture skips the command; the others get a second layer, which is the
        // change that closing asks about.
        EXPECT_TRUE(!changed || run.Commands().execute(Cmd::NewLayer));
        const MessageAnswers answers(given);
        run.MainFrame().close();
        EXPECT_EQ(answers.texts.size(), given.size());
        // Compared as a whole, with the line ends of Windows. The file is written after No as
        // well: renewal=0 tells the editor to keep its own picture, renewal=1 to take the new one.
        EXPECT_EQ(handedBack(), "[retouch]\r\nrenewal=" + renewal + "\r\nname=" + path.toUtf8() + "\r\n");
        // The message arrives through the event loop, so events are processed until it is there,
        // for five seconds at most. The check after the loop fails if time ran out.
        for (const QDeadlineTimer patience(5000); told.size() < number && !patience.hasExpired();)
            QCoreApplication::processEvents(QEventLoop::AllEvents, 50);
        EXPECT_EQ(told.size(), number);
    }
}

// Whatever was saved, named and closed on the way.
TEST_F(OpenedFiles, TheBoardGetsWhatTheScreenShowed)
{
    // Runs the negative filter, found by its plugin name. Red (255, 0, 0) becomes cyan (0, 255,
    // 255), and a second run brings red back, so the final colour tells how many runs reached the
    // file.
    const auto invert = [](CFOTENZAApp &run) {
        return run.Commands().execute(
            run.GetEngine().events.FindCommandID({engine::PluginKind::Filter, 1, u"qxENegative"_s}));
    };
    // Saves under kept.kvc, a name outside the link with the board, and checks that the folder
    // proposed is not the one the linked picture came from.
    const auto saveAs = [this](CFOTENZAApp &run) {
        QString proposed;
        QTimer::singleShot(0, [&, this] {
            if (auto *dialog = qobject_cast<CQXSaveFileDialog *>(QApplication::activeModalWidget())) {
                proposed = dialog->directory().path();
                dialog->findChild<QLineEdit *>(u"fileNameEdit"_s)->setText(folder.filePath(u"kept.kvc"_s));
                static_cast<QDialog *>(dialog)->accept();
            }
        });
        EXPECT_TRUE(run.Commands().execute(Cmd::SaveAs));
        EXPECT_TRUE(QFile::exists(folder.filePath(u"kept.kvc"_s)));
        EXPECT_FALSE(proposed.startsWith(folder.path())) << "it goes away with the board";
        return true;
    };
    // Closes the window of the picture while the program goes on. The picture must still be handed
    // over when the main window closes later.
    const auto close = [](CFOTENZAApp &run) {
        return run.MainFrame().GetActiveView()->parentWidget()->close() && run.GetOpenImages().isEmpty();
    };
    // Hides the single layer, so the screen shows nothing and the board must get a fully
    // transparent pixel.
    const auto hide = [](CFOTENZAApp &run) {
        engine::CQXImageManager &images = run.GetEngine().images;
        return bool(
            images.SetLayerVisible(images.GetActiveLayer(images.GetActivePage(images.GetActiveImage())), false));
    };
    using Step = std::function<bool(CFOTENZAApp &)>;
    const auto save = [](CFOTENZAApp &run) { return run.Commands().execute(Cmd::Save); };
    // The steps are done in order on a red picture. For example invert, save, invert, invert,
    // close gives cyan, red, cyan: the saved state is not the last word, the last state shown is.
    // With invert, save, saveAs, invert, save the second filter run makes it red again, even
    // though a copy was saved elsewhere in between.
    const struct
    {
        QString kind;
        QList<Step> steps;
        QColor shown;
    } cases[] = {{u"/f"_s, {invert}, Qt::cyan},
                 {u"/f"_s, {invert, save, invert, invert, close}, Qt::cyan},
                 {u"/f"_s, {save, invert, saveAs}, Qt::cyan},
                 {u"/f"_s, {invert, save, saveAs, invert, save}, Qt::red},
                 {u"/b"_s, {invert, close}, Qt::cyan},
                 {u"/b"_s, {invert, save, saveAs, invert, save}, Qt::red},
                 {u"/b"_s, {hide}, QColor(0, 0, 0, 0)}};
    ProgramChannel editor(u"editor"_s);
    ASSERT_TRUE(editor.Start({}));
    // The messages themselves are not examined here; the empty reply is enough for the run to
    // finish handing over.
    editor.Ready([](const ProgramMessage &) { return ProgramMessage(); });
    for (const auto &[kind, steps, shown] : cases) {
        SCOPED_TRACE(testing::Message() << kind.toStdString() << ' ' << steps.size());
        AppOptions().Save(); // no folder was chosen yet
        // Without this a file left by an earlier case would satisfy the check for its existence in
        // saveAs.
        QFile::remove(folder.filePath(u"kept.kvc"_s));
        QString path = picture(u"room.png"_s, Qt::red);
        if (kind == u"/b") {
            engine::Engine writer;
            const auto image = writer.images.LoadImageA(path);
            // The assignment inside the call moves path on to the .kvc file, which the run opens
            // and the checks at the end read. The PNG has been loaded by then and was only its
            // source.
            ASSERT_TRUE(writer.images.SaveImage(*image, path = folder.filePath(u"room.kvc"_s)));
        }
        CFOTENZAApp run;
        run.MainFrame().show();
        run.TakeCommandLine({kind, path});
        // One Yes for the whole run. The count checked after closing shows that none of the steps
        // asked anything and that closing asked once, even where the picture had been saved
        // before.
        const MessageAnswers answers({QMessageBox::Yes});
        for (const Step &step : steps)
            EXPECT_TRUE(step(run));
        EXPECT_TRUE(run.MainFrame().close());
        ASSERT_EQ(answers.texts.size(), 1) << answers.texts.join(u' ').toStdString();
        EXPECT_TRUE(handedBack().contains("renewal=1"));
        EXPECT_EQ(picture::decode(path)->pixelColor(5, 5), shown);
        // The linked file belongs to the board, so it must not turn up among the recent files.
        EXPECT_FALSE(run.GetOptions().recentFiles.contains(path));
    }
}

TEST_F(OpenedFiles, LayersOfALinkedPictureAreNotLostUnasked)
{
    // A JPEG is linked this time, so the added layer cannot go back in the file as it is, and the
    // question has to say so.
    const QString path = picture(u"room.jpg"_s);
    CFOTENZAApp run;
    run.MainFrame().show();
    run.TakeCommandLine({u"/f"_s, path});
    ASSERT_TRUE(run.Commands().execute(Cmd::NewLayer));
    {
        const MessageAnswers answers({QMessageBox::Cancel});
        EXPECT_FALSE(run.MainFrame().close());
        ASSERT_EQ(answers.texts.size(), 1);
        EXPECT_TRUE(answers.texts.last().contains(u"JPEG"_s));
    }
    // Cancel must leave everything in place: the window, the picture and both of its layers.
    ASSERT_TRUE(run.MainFrame().GetActiveView());
    EXPECT_EQ(run.GetEngine().images.GetPageInfo(run.MainFrame().GetActiveView()->GetPage()).layerCount, 2);
    // No is the other way out: the layers are given up knowingly and the window may close.
    const MessageAnswers answers({QMessageBox::No});
    EXPECT_TRUE(run.MainFrame().close());
}

// The editor has ended meanwhile, with or without the files that it handed over.
TEST_F(OpenedFiles, APictureThatNoBoardTakesAnyMoreCanBeSaved)
{
    for (const bool fileIsThere : {true, false})
        for (const bool windowIsThere : {true, false}) {
            SCOPED_TRACE(testing::Message() << "file " << fileIsThere << ", window " << windowIsThere);
            // A folder apart from that of the fixture, so that it can be removed on its own while
            // the program runs, as the editor does with its files when it ends.
            QTemporaryDir away;
            const QString path = away.filePath(u"room.kvc"_s);
            engine::Engine writer;
            ASSERT_TRUE(writer.images.SaveImage(*writer.images.LoadImageA(picture(u"x.png"_s)), path));
            CFOTENZAApp run;
            run.MainFrame().show();
            run.TakeCommandLine({u"/b"_s, path});
            ASSERT_TRUE(run.Commands().execute(Cmd::NewLayer));
            // Here the picture has already been closed by the user and waits, without a window, to
            // be handed over when the program ends.
            if (!windowIsThere)
                run.MainFrame().GetActiveView()->parentWidget()->close();
            if (!fileIsThere)
                away.remove();
            // No channel named editor is started in this test, so the Yes finds nobody to take the
            // picture. Closing has to be refused rather than lose it.
            const MessageAnswers answers({QMessageBox::Yes});
            EXPECT_FALSE(run.MainFrame().close());
            // The picture must be in a window again, even in the rounds where that window had been
            // closed, with its layer and still marked as changed.
            CFOTENZAView *view = run.MainFrame().GetActiveView();
            ASSERT_TRUE(view);
            engine::Engine &engine = run.GetEngine();
            EXPECT_EQ(engine.images.GetPageInfo(view->GetPage()).layerCount, 2);
            EXPECT_TRUE(engine.undo.IsModified(view->GetImage()));
            // Declared as saved, the picture holds up the program no longer and the second attempt
            // to close succeeds.
            engine.undo.NotifyModifiedStateUpdate(view->GetImage(), true);
            EXPECT_TRUE(run.MainFrame().close());
        }
}

TEST_F(OpenedFiles, AFileWithTooManyPagesKeepsThem)
{
    engine::CQXImageManager &images = app.GetEngine().images;
    const QString path = folder.filePath(u"pages.kvc"_s);
    ASSERT_TRUE(app.Files().Open({picture(u"a.png"_s)}));
    for (int i = 0; i < 2; ++i)
        ASSERT_TRUE(app.Commands().execute(Cmd::InsertNewPage));
    // Written through the engine as a separate file of three pages: the one of a.png and two
    // inserted. The limit is lowered only afterwards, so the file has one page more than may be
    // opened.
    ASSERT_TRUE(images.SaveImage(view().GetImage(), path));
    images.settings().pageLimit = 2;
    const MessageAnswers answers;
    ASSERT_TRUE(app.Files().Open({path}));
    EXPECT_EQ(images.GetImageInfo(view().GetImage()).pageCount, 2);
    // An image without a path makes Save ask for a name, so the file with three pages cannot be
    // overwritten by the two that were read.
    EXPECT_EQ(images.GetImageFilePath(view().GetImage()), QString()) << "saving would lose the third page";
    ASSERT_EQ(answers.texts.size(), 1);
    EXPECT_TRUE(answers.texts.first().contains(u"2 ページまで"_s)) << answers.texts.first().toStdString();
    for (const engine::ImageId image : app.GetOpenImages())
        app.GetEngine().undo.NotifyModifiedStateUpdate(image, true);
}

TEST_F(OpenedFiles, LayersAndMasksGoToPagesThatNobodyHasSeenYet)
{
    engine::CQXImageManager &images = app.GetEngine().images;
    ASSERT_TRUE(app.Files().Open({picture(u"a.png"_s)}));
    // The order matters: the inserted page is the active one, so the mask goes to it and page 2 of
    // the saved file has one mask.
    ASSERT_TRUE(app.Commands().execute(Cmd::InsertNewPage) && app.Commands().execute(Cmd::AddMask));
    const MessageAnswers answers;
    for (const int id : {Cmd::DuplicateLayer, Cmd::SaveSelAreaToMask}) {
        const QString path = folder.filePath(u"%1.kvc"_s.arg(id));
        // The first open image stays the source in both rounds. The freshly opened copy comes to
        // the front, and its second page has not been loaded when the command aims at it.
        ASSERT_TRUE(images.SaveImage(app.GetOpenImages().first(), path) && app.Files().Open({path}));
        ASSERT_TRUE(app.Commands().execute(Cmd::SelectAll));
        const engine::ImageId image = view().GetImage();
        // The command is looked up in the table and run with parameters, which avoids its dialog.
        // The parameters count from 0 and the engine's pages from 1, so Page 1 is the page fetched
        // with GetPage(image, 2).
        const auto &all = imageCommands();
        EXPECT_TRUE(app.RunCommand(
            *std::find_if(all.begin(), all.end(), [id](const ImageCommand &c) { return c.id == id; }),
            {{}, {{u"Page"_s, engine::ParamType::Int32, 1}, {u"Mask"_s, engine::ParamType::Int32, 0}}}, false));
        const engine::PageId second = images.GetPage(image, 2);
        // Duplicating brings a second layer to that page; saving the selection adds none and must
        // go into mask 0, which exists, and not into a new one.
        EXPECT_EQ(images.GetPageInfo(second).layerCount, id == Cmd::DuplicateLayer ? 2 : 1);
        EXPECT_EQ(images.GetAlphaMaskCount(second), 1) << "the mask that is there takes the selection";
    }
}

TEST_F(OpenedFiles, MasksComeFromPagesThatNobodyHasSeenYet)
{
    engine::CQXImageManager &images = app.GetEngine().images;
    const MessageAnswers answers;
    ASSERT_TRUE(app.Files().Open({picture(u"a.png"_s)}));
    // The page is inserted first, so the selection is made and kept as a mask on the new page and
    // not on the first.
    for (const int id : {Cmd::InsertNewPage, Cmd::SelectAll, Cmd::SaveSelAreaToMask})
        ASSERT_TRUE(app.Commands().execute(id)) << id;
    const QString path = folder.filePath(u"a.kvc"_s);
    ASSERT_TRUE(images.SaveImage(view().GetImage(), path));
    // The engine wrote the file without the application's Save, so the image is declared as saved
    // here to let it close without a question.
    app.GetEngine().undo.NotifyModifiedStateUpdate(view().GetImage(), true);
    ASSERT_TRUE(app.CloseImage(view().GetImage()) && app.Files().Open({path}));
    ASSERT_TRUE(app.Commands().isEnabled(Cmd::LoadSelAreaFromMask));
    // Checked between isEnabled and execute: the command is offered while the second page is still
    // unread, and only running it may load that page.
    EXPECT_TRUE(images.IsNullPage(images.GetPage(view().GetImage(), 2))) << "menus read no pages";
    ASSERT_TRUE(app.Commands().execute(Cmd::LoadSelAreaFromMask));
    EXPECT_TRUE(images.IsSelectionEnable(view().GetPage()));
}

TEST_F(OpenedFiles, AFilmKeepsItsOtherPictures)
{
    QImage picture(8, 8, QImage::Format_Indexed8);
    picture.setColorTable({qRgb(200, 0, 0), qRgb(0, 0, 200)});
    picture.fill(1);
    const QByteArray one = *picture::encodePages({picture}, PictureKind::Gif);
    // A GIF begins with a header of 6 bytes and a screen descriptor of 7, followed here by 256
    // colours of 3 bytes: 13 + 768 = 781. Behind that lies the picture itself.
    constexpr int head = 13 + 256 * 3; // with the colours
    for (const bool film : {false, true}) {
        const QString path = folder.filePath(film ? u"film.gif"_s : u"picture.gif"_s);
        // Makes a film of two pictures by hand: the file without its last byte, which marks the
        // end of a GIF, and then the picture once more, with that end mark. The colour table is
        // not repeated.
        ASSERT_TRUE(WriteFile(path, film ? one.chopped(1) + one.mid(head) : one));
        const MessageAnswers answers;
        ASSERT_TRUE(app.Files().Open({path}));
        EXPECT_EQ(answers.texts.size(), film);
        // The film is opened without a path, since saving its one visible picture would drop the
        // other. The plain GIF keeps its path.
        EXPECT_EQ(app.GetEngine().images.GetImageFilePath(view().GetImage()), film ? QString() : path);
    }

    engine::CQXActionManager &actions = app.GetEngine().actions;
    const engine::ActionId action = *actions.CreateAction(u"film"_s);
    engine::BatchOptions options;
    options.actionName = u"film"_s;
    options.sourceFolder = folder.path();
    options.errorMode = engine::BatchOptions::Log;
    options.logFile = folder.filePath(u"log.txt"_s);
    options.destFolder = folder.filePath(u"out"_s);
    options.afterProcessing = engine::BatchOptions::SaveElsewhere;
    // The action has no steps yet, so the batch only copies both files to the other folder. That
    // succeeds, as the originals stay, but the film is reported as a loss.
    const auto copied = actions.ExecuteBatchProcess(options);
    ASSERT_TRUE(copied && copied->failures.isEmpty());
    ASSERT_EQ(copied->losses.size(), 1) << "the copy is no film any more";
    EXPECT_EQ(QFileInfo(copied->losses[0].file).fileName(), u"film.gif"_s);

    // A new QFileInfo in each call reads the size from disk again and not a remembered one.
    const auto sizeOfFilm = [this] { return QFileInfo(folder.filePath(u"film.gif"_s)).size(); };
    const qint64 before = sizeOfFilm();
    // Two ways to overwrite the film. In the first round the batch saves in place; in the second
    // the batch saves nothing, but the action has a save step by then. Both must report the film
    // as a failure and leave its size unchanged.
    for (const auto after : {engine::BatchOptions::SaveInPlace, engine::BatchOptions::Nothing}) {
        options.afterProcessing = after;
        const auto report = actions.ExecuteBatchProcess(options);
        ASSERT_TRUE(report);
        EXPECT_EQ(report->failures.size(), 1);
        EXPECT_EQ(sizeOfFilm(), before);
        // Recorded at the end of both rounds, so the action holds two save steps after the loop.
        // That is why one is changed and the other deleted below.
        engine::ActionItem save; // now the action saves, and the batch does not
        save.name = save.keyword = u"SaveAsImage"_s;
        ASSERT_TRUE(actions.RecordActionItem(action, 0, save));
    }
    engine::ActionItem save = *actions.GetActionItemInfo(action, 1);
    // With a folder and an extension of its own the step writes copies and leaves the originals
    // alone, so the film is a loss again and no failure.
    save.params = {{},
                   {{u"Destination to save"_s, engine::ParamType::Text, options.destFolder},
                    {u"Extension"_s, engine::ParamType::Text, u".kvc"_s}}};
    ASSERT_TRUE(actions.UpdateActionItem(action, 1, save));
    ASSERT_TRUE(actions.DeleteActionItem(action, 2));
    const auto saved = actions.ExecuteBatchProcess(options);
    ASSERT_TRUE(saved && saved->failures.isEmpty());
    EXPECT_EQ(saved->losses.size(), 1) << "of the copy that the action made";
    (void)actions.DeleteAction(action, true);

    (void)actions.CreateAction(u"film"_s); // it does nothing, and the pictures stay open
    // The two GIFs in the source folder stay open this time, which accounts for the two images
    // more. None may carry the path of the film, just as when it is opened by hand.
    options.closeAfterProcessing = false;
    const auto shown = app.GetOpenImages();
    ASSERT_TRUE(actions.ExecuteBatchProcess(options));
    EXPECT_EQ(app.GetOpenImages().size(), shown.size() + 2);
    for (const engine::ImageId image : app.GetOpenImages())
        EXPECT_NE(app.GetEngine().images.GetImageFilePath(image), folder.filePath(u"film.gif"_s))
            << "Save would end it";
    (void)actions.DeleteAction(*actions.LoadAction(u"film"_s), true);
}

// The end of a received fax is missing: saving the pages that are left under its name would hide that.
TEST_F(OpenedFiles, ACutTiffTellsHowManyPagesAreLeft)
{
    // Without packing a page takes 200 x 200 x 3 = 120,000 bytes. The 1,000 bytes cut off below
    // therefore damage only the last of the three pages, and two remain readable.
    QImage page(200, 200, QImage::Format_RGB888);
    page.fill(Qt::red);
    const QByteArray whole = *picture::encodePages({page, page, page}, PictureKind::Tiff,
                                                   {.tiff = picture::TiffPacking::None});
    const QString path = folder.filePath(u"fax.tif"_s);
    for (const bool cut : {false, true}) {
        ASSERT_TRUE(WriteFile(path, cut ? whole.chopped(1000) : whole));
        const MessageAnswers answers;
        ASSERT_TRUE(app.Files().Open({path}));
        EXPECT_EQ(app.GetEngine().images.GetImageInfo(view().GetImage()).pageCount, cut ? 2 : 3);
        // Compared with the flag itself, so the whole file must also be opened without this
        // message.
        EXPECT_EQ(answers.texts.join(u' ').contains(u"2 ページまで"_s), cut);
        EXPECT_EQ(app.GetEngine().images.GetImageFilePath(view().GetImage()), cut ? QString() : path);
        ASSERT_TRUE(app.CloseImage(view().GetImage()));
    }
}

TEST_F(OpenedFiles, TheCommandLineNamesAFileThatHasGone)
{
    const MessageAnswers answers;
    // The two unknown switches must be passed over in silence. One message in total, about
    // gone.png, shows that they were not taken for files and that the missing file did not stop
    // a.png.
    app.TakeCommandLine({u"-x"_s, u"/q"_s, QDir::tempPath() + u"/gone.png"_s, picture(u"a.png"_s)});
    EXPECT_EQ(app.GetOpenImages().size(), 1);
    ASSERT_EQ(answers.texts.size(), 1);
    EXPECT_TRUE(answers.texts.first().contains(u"gone.png"_s));
}

TEST_F(OpenedFiles, WhatIsToBePrintedIsNotOpened)
{
    const MessageAnswers answers; // no printer here
    // The result tells the two uses apart: true where files are opened, false where they are only
    // printed. With /pt the printer and its driver follow the file and must not be taken for
    // pictures.
    EXPECT_TRUE(app.TakeCommandLine({picture(u"a.png"_s)}));
    EXPECT_FALSE(app.TakeCommandLine({u"/p"_s, picture(u"b.png"_s)}));
    EXPECT_FALSE(app.TakeCommandLine({u"/pt"_s, picture(u"b.png"_s), u"no such printer"_s, u"driver"_s}));
    EXPECT_EQ(app.GetOpenImages().size(), 1);
    EXPECT_TRUE(answers.texts.last().contains(u"[no such printer]"_s));
}

TEST_F(OpenedFiles, ThePageThatTheBoardShowsIsInFront)
{
    const QString path = folder.filePath(u"plans.tif"_s);
    // The two pages differ in size, and the switch counts them from 1, as GetPageNo does.
    ASSERT_TRUE(picture::savePages({QImage(9, 9, QImage::Format_RGB32), QImage(8, 8, QImage::Format_RGB32)}, path));
    app.TakeCommandLine({u"/f"_s, path, u"/page=2"_s});
    EXPECT_EQ(app.GetEngine().images.GetPageNo(view().GetPage()), 2);
}

TEST_F(OpenedFiles, FilesOfAnotherStartWaitForADialog)
{
    QDialog dialog(&app.MainFrame());
    // Fires inside the dialog's event loop, which is the moment another start hands over its
    // files. They must wait, since a dialog is still open.
    QTimer::singleShot(0, &dialog, [&] {
        app.TakeCommandLine({picture(u"a.png"_s)});
        EXPECT_TRUE(app.GetOpenImages().isEmpty());
        dialog.reject();
    });
    dialog.exec();
    // The waiting files are opened from the event loop some time after the dialog has closed, so
    // the test gives them up to five seconds. Nothing may be left waiting afterwards, or they
    // could be opened twice.
    for (const QDeadlineTimer patience(5000); app.GetOpenImages().isEmpty() && !patience.hasExpired();)
        QCoreApplication::processEvents(QEventLoop::AllEvents, 50);
    EXPECT_EQ(app.GetOpenImages().size(), 1);
    EXPECT_TRUE(app.TakeWaiting().isEmpty());
}

TEST_F(OpenedFiles, FilesOfAnotherStartAreLeftToTheNextOneWhereTheProgramEnds)
{
    QDialog question(&app.MainFrame());
    const QString path = picture(u"a.png"_s);
    QTimer::singleShot(0, &question, [&] {
        app.TakeCommandLine({path});
        question.reject();
    });
    question.exec();
    // TakeWaiting hands over the command lines, here one with a single path, and empties the
    // queue. This must happen before the event loop runs again, or the file would be opened here.
    EXPECT_EQ(app.TakeWaiting(), QList<QStringList>{{path}});
    // Gives an opening that is already scheduled the time to happen, so that the check after it
    // means something.
    QTest::qWait(300);
    EXPECT_TRUE(app.GetOpenImages().isEmpty());
}

TEST_F(OpenedFiles, AnotherLanguageKeepsTheImagesAndTheirHistory)
{
    (void)app.Files().Open({picture(u"a.png"_s), picture(u"b.png"_s)});
    // Gives the front image a step that can be undone; that Undo is still enabled afterwards shows
    // that its history was kept.
    ASSERT_TRUE(app.Commands().execute(Cmd::NewLayer));
    const engine::ImageId front = view().GetImage();
    for (const Language language : {Language::English, Language::Japanese}) {
        AppOptions options = app.GetOptions();
        options.language = language;
        app.ApplyOptions(options);
        // Lets work that the change of language has queued run before the captions and windows are
        // checked.
        QCoreApplication::processEvents();
        EXPECT_EQ(app.Commands().caption(Cmd::Open), language == Language::English ? u"Open"_s : u"開く"_s);
        EXPECT_EQ(app.GetOpenImages().size(), 2);
        EXPECT_EQ(view().GetImage(), front);
        EXPECT_TRUE(app.Commands().isEnabled(Cmd::Undo));
    }
}

TEST(NewImage, SizesFollowPaperAndResolution)
{
    engine::PageSpec first;
    first.name = u"a"_s;
    first.size = {1024, 768};
    CNewDocDlg dialog(first, {}, 65000, nullptr);
    EXPECT_EQ(dialog.GetSpec().size, QSize(1024, 768));
    const auto lists = dialog.findChildren<QComboBox *>();
    // The first list in the dialog is the one for the paper. At 150 dots an inch A4 gives 210 /
    // 25.4 x 150 = 1240 and 297 / 25.4 x 150 = 1754.
    lists[0]->setCurrentIndex(1);
    EXPECT_EQ(dialog.GetSpec().size, QSize(1240, 1754)) << "A4 at 150 dots an inch";
    // A megabyte is 1,048,576 bytes here. Three channels of 2 bytes make 6,000,000 bytes for a
    // million pixels, or 5.72; at one bit a pixel it is 125,000 bytes, or 0.12.
    EXPECT_NEAR(EstimateImageMegabytes({1000, 1000}, engine::Content::Color, 16), 5.72, 0.01);
    EXPECT_NEAR(EstimateImageMegabytes({1000, 1000}, engine::Content::Mono, 1), 0.12, 0.01);
}

TEST(SaveDialog, NamesFormatsThatAreTooSmall)
{
    EXPECT_EQ(FormatByteSize(512), u"512.00B"_s);
    EXPECT_EQ(FormatByteSize(1536), u"1.50KB"_s);
    // Units go up in steps of 1024 and end at TB, so 2 to the power of 50 is written as 1024 TB
    // and not in a larger unit.
    EXPECT_EQ(FormatByteSize(qint64(1) << 50), u"1024.00TB"_s);
    engine::Engine engine;
    const engine::ImageId image = *engine.images.CreateImage();
    ASSERT_TRUE(engine.images.CreatePage(image, {u"a"_s, {100, 100}}, 1));
    EXPECT_TRUE(SizeWarning(engine, image).isEmpty());
    // Raised first to make room for the wide page. JPEG stores width and height in 16 bits, at
    // most 65,535, so 66,000 is too wide for it while 100 x 100 gives no warning.
    engine.images.settings().largest = {70000, 70000};
    const auto wide = engine.images.CreatePage(image, {u"b"_s, {66000, 10}}, 2);
    ASSERT_TRUE(wide && engine.images.SetActivePage(image, 2));
    EXPECT_TRUE(SizeWarning(engine, image).contains(u"JPEG"_s));
}

TEST(SaveDialog, NamesWhatBecomesWhite)
{
    engine::Engine engine;
    const engine::ImageId image = *engine.images.CreateImage();
    engine::PageSpec page;
    page.size = {10, 10};
    page.background = engine::Background::Transparent;
    ASSERT_TRUE(engine.images.CreatePage(image, page, 1));
    const engine::FormatRegistry &formats = engine.plugins.formats();
    // The losses are worked out from the format that belongs to the name and from the image; no
    // file is written. PNG keeps the transparent background, JPEG does not.
    EXPECT_EQ(engine.images.GetLosses(formats.forSaving(u"a.png"_s), image), QStringList());
    EXPECT_TRUE(engine.images.GetLosses(formats.forSaving(u"a.jpg"_s), image).join(u' ').contains(u"透明"_s));
}

} // namespace retouch
