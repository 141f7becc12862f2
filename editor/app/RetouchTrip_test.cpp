/*
 * Sends pictures from a board to a retouching program and takes the results back, without starting
 * any other program. Trip keeps the arguments that would have been passed on; a test paints over
 * the file named there, writes a RetouchAnswer for it and calls TakeBack. That order matters, as
 * the path of the file is known only after Send. What then counts is the colour of the picture on
 * the board, the bytes of the linked file and the number of messages shown.
 */
#include "common/Messages.h"
#include "common/commands/CommandRegistry.h"
#include "editor/app/DrawApp.h"
#include "editor/app/RetouchTrip.h"
#include "editor/commands/Cmd.h"
#include "editor/document/BoardFixture.h"
#include "editor/drawobj/Transaction.h"
#include "editor/frame/MainFrame.h"
#include "editor/frame/MultiSplitFrm.h"
#include "editor/image/DrawImage.h"
#include "editor/view/DrawView.h"
#include "imaging/Picture.h"
#include "platform/Folders.h"
#include "platform/RetouchAnswer.h"

#include <QApplication>
#include <QDialog>
#include <QTemporaryDir>

#include <gtest/gtest.h>

using namespace Qt::StringLiterals;

namespace editor {

namespace {

// Reports every start as successful and keeps the arguments, so that Send goes on as if the other
// program ran. The tests read value(0) as /f or /b, value(1) as the path of the file that is away,
// and value(2) as the page.
class Trip : public RetouchTrip
{
public:
    using RetouchTrip::RetouchTrip;
    QStringList started;

protected:
    bool Start(const QString &, const QStringList &arguments) override
    {
        // Overwritten by each start, so value(1) names the file of the latest Send only.
        started = arguments;
        return true;
    }
};

// One flat colour in a lossless format, so the pixel at (5, 5) comes back exactly and stands for
// the whole picture. The ASSERT leaves only this helper when it fails; the calling test goes on.
void paint(const QString &path, const QColor &color)
{
    QImage image(40, 30, QImage::Format_RGB32);
    image.fill(color);
    ASSERT_TRUE(image.save(path, "PNG"));
}

// Plays the part of the retouching program when it has finished. With taken false the edited file
// is to be dropped, and the picture keeps its old content.
void answer(const QString &away, bool taken)
{
    ASSERT_TRUE(RetouchAnswer({away, taken}).Write());
}

// A board with one picture, which is selected.
CMultiSplitFrm &boardWith(CDrawApp &app, const QString &file, bool linked)
{
    CMultiSplitFrm &board = *app.AddNewBoard({}, u"board"_s);
    CDrawDoc *page = board.GetView().GetDocument();
    auto picture = std::make_unique<CDrawImage>(Rect(), page);
    EXPECT_TRUE(picture->PlacePictureFile(file, {100, 100}, linked));
    Transaction change(board.GetView());
    CDrawObj *placed = page->Add(std::move(picture));
    change.commit();
    // The test that removes the picture from its board finds it again by GetSingleSelection, and
    // so relies on this.
    board.GetView().Select(placed);
    return board;
}

// A picture that cannot be decoded becomes a null QImage, whose pixelColor is an invalid colour.
// That equals none of the expected ones, so the comparison fails instead of the test crashing.
QColor colorOf(const CDrawImage &picture)
{
    return picture.GetImageFile().Decode().value_or(QImage()).pixelColor(5, 5);
}

} // namespace

// Goes through the four cases of linked or embedded, taken or refused. A second board is opened
// before the answer comes, so the result must find the board it was sent from and not the one in
// front.
TEST(RetouchTrip, TheRightPictureChangesWhateverIsInFront)
{
    for (const bool linked : {true, false})
        for (const bool taken : {true, false}) {
            SCOPED_TRACE(testing::Message() << "linked " << linked << ", taken " << taken);
            QTemporaryDir folder;
            const QString file = folder.filePath(u"Photo.png"_s), other = folder.filePath(u"other.png"_s);
            paint(file, Qt::red);
            paint(other, Qt::red);
            CDrawApp app;
            Trip trip(app.MainFrame());
            CMultiSplitFrm &board = boardWith(app, file, linked);
            // Read before Send, so that a change made by Send itself would be noticed too.
            const QByteArray before = BytesOf(file);
            trip.Send(board, {});
            ASSERT_EQ(trip.started.value(0), linked ? u"/f"_s : u"/b"_s);
            const QString away = trip.started.value(1);
            // What goes away is a copy under another path, which exists as soon as Send returns.
            // It keeps the base name Photo.
            ASSERT_TRUE(QFileInfo::exists(away));
            EXPECT_NE(away, file);
            EXPECT_EQ(QFileInfo(away).completeBaseName(), u"Photo"_s);

            const CMultiSplitFrm &front = boardWith(app, other, linked); // the user goes on elsewhere
            paint(away, Qt::blue);
            answer(away, taken);
            trip.TakeBack();
            trip.TakeBack(); // told twice, done once

            CDrawImage &picture = *RetouchTrip::PictureOf(board);
            EXPECT_EQ(colorOf(picture), taken ? QColor(Qt::blue) : QColor(Qt::red));
            EXPECT_EQ(picture.GetTagText(), file);
            EXPECT_EQ(picture.IsLinked(), linked);
            EXPECT_EQ(colorOf(*RetouchTrip::PictureOf(front)), QColor(Qt::red));
            // Only linked and taken together may write to the user's file. An embedded picture
            // that is taken changes on the board alone, and one that is refused changes nowhere.
            EXPECT_EQ(BytesOf(file) != before, linked && taken);
            // The copy goes in all four cases, also when its content was refused.
            EXPECT_FALSE(QFileInfo::exists(away));
        }
}

// A file with two pages is placed and its second page chosen on the board. Index 1 in SelectPage
// becomes /page=2 for the other program, which counts from one.
TEST(RetouchTrip, OfSeveralPagesTheOneOnTheBoardIsMeant)
{
    for (const bool linked : {true, false}) {
        const QTemporaryDir folder;
        const QString file = folder.filePath(u"plans.tif"_s);
        QImage first(40, 30, QImage::Format_RGB32), second = first;
        first.fill(Qt::red);
        second.fill(Qt::green);
        ASSERT_TRUE(picture::savePages({first, second}, file));
        CDrawApp app;
        Trip trip(app.MainFrame());
        CMultiSplitFrm &board = boardWith(app, file, linked);
        CDrawImage &shown = *RetouchTrip::PictureOf(board);
        ASSERT_TRUE(shown.SelectPage(1, 0));
        ASSERT_EQ(colorOf(shown), QColor(Qt::green));
        trip.Send(board, {});
        const QString away = trip.started.value(1);
        // Counted before the file is overwritten below, because the count decides what has to be
        // written back.
        const int pages = int(picture::probe(away)->pages.size());
        EXPECT_EQ(trip.started.value(2), u"/page=2"_s);
        second.fill(Qt::blue);
        // The copy may hold the whole document or just the page that is meant, and the answer
        // keeps that form: red and blue for two pages, blue alone for one. Either way the board
        // must show blue afterwards.
        ASSERT_TRUE(picture::savePages(pages > 1 ? QList{first, second} : QList{second}, away));
        answer(away, true);
        trip.TakeBack();
        EXPECT_EQ(colorOf(*RetouchTrip::PictureOf(board)), QColor(Qt::blue)) << linked;
    }
}

// Covers results that have no place to return to: the picture was removed, the file belongs to no
// trip of this run, or the picture or its file was changed in the meantime. HOME points to a
// temporary folder for the test, so that Folders::pictures() leads there and not to the real
// pictures.
TEST(RetouchTrip, WhatNoBoardTakesAnyMoreStaysWithTheUser)
{
    const QTemporaryDir home;
    const QByteArray before = qgetenv("HOME");
    qputenv("HOME", home.path().toUtf8());
    ASSERT_TRUE(QDir(home.path()).mkdir(u"Pictures"_s));
    const QString file = home.filePath(u"Photo.png"_s);
    paint(file, Qt::red);
    CDrawApp app;
    Trip trip(app.MainFrame());
    const MessageAnswers said;
    // The second round finds Photo.png of the first one in the folder and must take Photo(2).png,
    // so nothing kept earlier is overwritten.
    for (const char16_t *kept : {u"Photo.png", u"Photo(2).png"}) {
        CMultiSplitFrm &board = boardWith(app, file, true);
        trip.Send(board, {});
        CDrawView &view = board.GetView();
        // Without its picture the board can no longer take the result, which then has to be kept
        // in the folder for pictures.
        view.GetDocument()->Remove(view.GetSingleSelection());
        paint(trip.started.value(1), Qt::blue);
        answer(trip.started.value(1), true);
        trip.TakeBack();
        EXPECT_EQ(QImage(Folders::pictures() + u'/' + QString::fromUtf16(kept)).pixelColor(5, 5), QColor(Qt::blue));
        // The message for the user comes from the event loop. Each round adds one, which makes the
        // two that are counted further down.
        QApplication::processEvents();
    }
    ASSERT_TRUE(QDir(home.path()).rename(u"Pictures"_s, u"Moved"_s)); // no folder for documents either
    const QString earlier = home.filePath(u"earlier.png"_s);          // of a run that has crashed
    paint(earlier, Qt::green);
    answer(earlier, true);
    {
        // While a modal dialog is open the file is already brought to its place, but the message
        // has to wait: the count stays at 2 even after the events are processed.
        QDialog busy;
        busy.setModal(true);
        busy.show();
        trip.TakeBack();
        EXPECT_EQ(QImage(Folders::pictures() + u"/earlier.png"_s).pixelColor(5, 5), QColor(Qt::green));
        QApplication::processEvents();
        EXPECT_EQ(said.texts.size(), 2);
    }
    // With the dialog gone the third message may appear. The loop sleeps until events arrive.
    while (said.texts.size() < 3)
        QApplication::processEvents(QEventLoop::WaitForMoreEvents);
    // The user chose another picture meanwhile, or somebody worked on the same file.
    const QString other = home.filePath(u"Other.png"_s);
    // An exchanged picture brings one box and is left as it is. If only the file has changed, the
    // user is asked: No brings a second box, Yes replaces the file after the question alone.
    const struct
    {
        bool linked, exchanged;
        QMessageBox::StandardButton answer; // whether to replace the file
        int boxes;
    } cases[] = {{true, true, QMessageBox::Ok, 1},
                 {false, true, QMessageBox::Ok, 1},
                 {true, false, QMessageBox::No, 2},
                 {true, false, QMessageBox::Yes, 1}};
    for (const auto &[linked, exchanged, choice, boxes] : cases) {
        const MessageAnswers told({choice});
        paint(file, Qt::red);
        paint(other, Qt::green);
        CMultiSplitFrm &board = boardWith(app, file, linked);
        trip.Send(board, {});
        const QString away = trip.started.value(1);
        if (exchanged)
            ASSERT_TRUE(RetouchTrip::PictureOf(board)->LoadPictureFile(other, linked));
        else
            paint(file, Qt::yellow);
        // Taken after the exchange or the yellow paint, so it is the state that TakeBack finds,
        // not the red one at the start.
        const QByteArray was = BytesOf(file);
        paint(away, Qt::blue);
        answer(away, true);
        trip.TakeBack();
        // Ok merely closes a box, so of the four cases only the last one turns the file and the
        // picture blue.
        const bool taken = choice == QMessageBox::Yes;
        EXPECT_EQ(BytesOf(file) != was, taken);
        EXPECT_EQ(QImage(other).pixelColor(5, 5), QColor(Qt::green));
        EXPECT_EQ(colorOf(*RetouchTrip::PictureOf(board)) == QColor(Qt::blue), taken);
        QApplication::processEvents();
        EXPECT_EQ(told.texts.size(), boxes) << told.texts.join(u' ').toStdString();
    }
    qputenv("HOME", before);
}

TEST(RetouchTrip, UndoAndRedoTakeTheLinkedFileAlongUnlessItWasChangedMeanwhile)
{
    const QTemporaryDir folder;
    const QString file = folder.filePath(u"Photo.png"_s);
    paint(file, Qt::red);
    const QByteArray red = BytesOf(file);
    CDrawApp app;
    Trip trip(app.MainFrame());
    CMultiSplitFrm &board = boardWith(app, file, true);
    // One complete trip; gives the bytes of the linked file after it, to compare with later.
    const auto retouch = [&](const QColor &color) {
        trip.Send(board, {});
        paint(trip.started.value(1), color);
        answer(trip.started.value(1), true);
        trip.TakeBack();
        return BytesOf(file);
    };
    const auto shown = [&] { return colorOf(*RetouchTrip::PictureOf(board)); };
    // Initialised from left to right, so blue is the first trip and green the second. Two undos
    // therefore lead from green over blue to red, and two redos back to green.
    const QByteArray blue = retouch(Qt::blue), green = retouch(Qt::green);

    CDrawView &view = board.GetView();
    view.OnEditUndo();
    EXPECT_EQ(BytesOf(file), blue);
    EXPECT_EQ(shown(), QColor(Qt::blue));
    view.OnEditUndo();
    EXPECT_EQ(BytesOf(file), red);
    EXPECT_EQ(shown(), QColor(Qt::red));
    view.OnEditRedo();
    view.OnEditRedo();
    EXPECT_EQ(BytesOf(file), green);
    EXPECT_EQ(shown(), QColor(Qt::green));

    // Answers No to the question about saving and gives the board up. The board object itself
    // remains, which lets the test go on with it after each close.
    const auto close = [&] { // without saving
        const MessageAnswers no({QMessageBox::No});
        EXPECT_TRUE(app.MayClose(board));
        app.GiveUp(board.GetBoard());
        return BytesOf(file);
    };
    // Nothing has been saved yet, so the file returns to its state before the first trip.
    EXPECT_EQ(close(), red);
    retouch(Qt::green);
    ASSERT_TRUE(board.GetBoard().OnSaveDocument(folder.filePath(u"board.dmt"_s)));
    view.OnEditUndo();
    // Undo has put red into the file, but the board was saved with green. Closing without saving
    // must go back to the saved state and not stay at the undone one.
    EXPECT_EQ(BytesOf(file), red);
    EXPECT_EQ(close(), green) << "as it was saved";

    retouch(Qt::blue);
    paint(file, Qt::yellow);
    // The time is moved one second ahead, so that the foreign change shows in it even if both
    // writes fall into the same tick of the clock.
    if (QFile later(file); later.open(QIODevice::ReadWrite)) // clocks of files may stand for some milliseconds
        later.setFileTime(QDateTime::currentDateTime().addSecs(1), QFileDevice::FileModificationTime);
    const QByteArray yellow = BytesOf(file);
    EXPECT_EQ(close(), yellow) << "somebody else has been there";
    const MessageAnswers said;
    // Undo may not overwrite the foreign yellow and says so once. The redo after it adds no second
    // message, and the file stays as it is.
    view.OnEditUndo();
    EXPECT_EQ(said.texts.size(), 1);
    view.OnEditRedo();
    EXPECT_EQ(said.texts.size(), 1);
    EXPECT_EQ(BytesOf(file), yellow);
}

// Two boards link the same file, and the second is saved after the first has retouched it. Putting
// the old file back for the first board would then spoil the second, so blue must stay in the file
// and in the picture, whether the first is closed or undone.
TEST(RetouchTrip, WhatAnotherBoardWasSavedWithStays)
{
    for (const bool closes : {true, false}) {
        SCOPED_TRACE(closes ? "closed without saving" : "undone");
        const QTemporaryDir folder;
        const QString file = folder.filePath(u"Photo.png"_s);
        paint(file, Qt::red);
        CDrawApp app;
        Trip trip(app.MainFrame());
        CMultiSplitFrm &board = boardWith(app, file, true), &other = boardWith(app, file, true);
        ASSERT_TRUE(other.GetBoard().OnSaveDocument(folder.filePath(u"other.dmt"_s)));
        trip.Send(board, {});
        paint(trip.started.value(1), Qt::blue);
        answer(trip.started.value(1), true);
        trip.TakeBack();
        const QByteArray blue = BytesOf(file);
        ASSERT_TRUE(app.SaveBoard(other));

        const MessageAnswers said({QMessageBox::No});
        if (closes) {
            EXPECT_TRUE(app.MayClose(board));
            app.GiveUp(board.GetBoard());
        } else {
            board.GetView().OnEditUndo();
        }
        // One box in either case; when closing, it takes the No from above.
        EXPECT_EQ(said.texts.size(), 1);
        EXPECT_EQ(BytesOf(file), blue);
        EXPECT_EQ(colorOf(*RetouchTrip::PictureOf(board)), QColor(Qt::blue));
    }
}

} // namespace editor
