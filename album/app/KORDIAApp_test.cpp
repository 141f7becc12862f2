/*
 * Runs the album program as a whole, from dropped files to saved cabinets, crashes and orders of
 * other programs, and checks windows, databases and files on disk. The tests work on the fixture's
 * app with files in a temporary place. Registering, thumbnails, the grid and the release of locks
 * go on after a call returns, so the tests wait with until() before they look or go on.
 * MessageAnswers answers message boxes in place of the user and keeps their texts, so the number
 * of questions can be checked too. Many tests clear the modified flag at the end, because a
 * changed cabinet asks before it closes.
 */
#include "album/app/AlbumFixture.h"
#include "album/app/Commands.h"
#include "album/cabinet/DropRecords.h"
#include "album/cabinet/FileChanges.h"
#include "album/cabinet/PictureFiller.h"
#include "album/cabinet/Registration.h"
#include "album/commands/Cmd.h"
#include "album/dialogs/FileDialogs.h"
#include "album/sources/WorkSpaceBar.h"
#include "common/ThumbnailCtrl.h"
#include "platform/DropInfo.h"
#include "platform/Folders.h"
#include "platform/ProgramChannel.h"
#include "tests/CommandFaults.h"

#include <QDesktopServices>
#include <QMimeData>
#include <QSettings>
#include <QTextBrowser>

#include <thread>

using namespace Qt::StringLiterals;
using album::CChildFrame;

namespace {

using AlbumApp = AlbumTest;

} // namespace

TEST_F(AlbumApp, CommandsHaveRowsIconsKeysAndMenusThatFit)
{
    // Both helpers return what they find as text. Empty means nothing was found, and a failure
    // prints the list.
    EXPECT_EQ(FaultsOf(app.Commands()), "");
    EXPECT_EQ(SharedAccessKeys(*app.MainFrame().menuBar()), "");
}

// Pictures dropped, saved, closed, opened again: they are there with their thumbnails, folders as albums.
TEST_F(AlbumApp, KeepsWhatWasDropped)
{
    // The numbers 10 and 2 check the order further down: IMG_2 has to come before IMG_10, which a
    // plain comparison of characters would turn round.
    picture(u"house/IMG_10.png"_s);
    picture(u"house/IMG_2.png"_s);
    picture(u"house/kitchen/sink.png"_s);
    const QString single = picture(u"single.png"_s);
    CChildFrame *cabinet = app.NewCabinet();
    ASSERT_TRUE(cabinet);
    EXPECT_FALSE(cabinet->GetCabinet().IsModified());
    const MessageAnswers answers;
    app.Register(*cabinet, shownAlbum(*cabinet), {single, path(u"house"_s)});
    // Only the single file appears in the album shown, as the folder house becomes an album of its
    // own below it.
    EXPECT_TRUE(until([&] { return shown(*cabinet) == u"single.png"_s; }));
    // Waits for the last thumbnail, so that the saved file holds all of them and the reopened
    // cabinet has nothing to add.
    EXPECT_TRUE(until([&] { return cabinet->GetCabinet().Pictures().GetLeft() == 0; }));
    EXPECT_TRUE(cabinet->GetCabinet().IsModified());
    QCoreApplication::processEvents();

    const QString file = path(u"写真.mms"_s);
    ASSERT_TRUE(cabinet->GetCabinet().DoSave(file, false));
    EXPECT_FALSE(cabinet->GetCabinet().IsModified());
    app.MainFrame().CloseCabinet(cabinet);
    // The lock goes some time after the window. Opened before that, the file would still count as
    // in use.
    EXPECT_TRUE(until([&] { return !CKdDatabase::IsLocked(file); }));

    cabinet = app.OpenDocumentFile(file);
    ASSERT_TRUE(cabinet);
    EXPECT_EQ(answers.texts, QStringList());
    CKdDatabase &db = cabinet->GetCabinet().Db();
    QStringList albums;
    for (const AlbumRecord &album : *DB2_TreeFromDB(db))
        albums += album.FolderName;
    // The top album bears the name of the file, 写真, and the folders keep their nesting below the
    // album they were dropped into. Index 2 is house, which is selected next.
    EXPECT_EQ(albums, QStringList({u"写真\\"_s, u"写真\\新しいアルバム1\\"_s, u"写真\\新しいアルバム1\\house\\"_s,
                                   u"写真\\新しいアルバム1\\house\\kitchen\\"_s}));
    cabinet->GetTree().SelectAlbum(**DB2_getvFolderID(db, albums[2]));
    EXPECT_TRUE(until([&] { return shown(*cabinet) == u"IMG_2.png IMG_10.png"_s; })) << shown(*cabinet).toStdString();
    // The outer value tells whether the query worked, the inner one whether there is a thumbnail.
    // A missing one becomes an empty record, whose width fails the check.
    for (const ItemId item : cabinet->GetView().GetAllItemIDs())
        EXPECT_TRUE(DB2_DBSearchThumb(db, item)->value_or(ThumbnailRecord()).ThumbSizeW > 0);
    EXPECT_FALSE(cabinet->GetCabinet().IsModified()) << "looking changes nothing";
}

// Album paths have an end, folders hardly. Nothing stays outside for it, also under a long file name.
TEST_F(AlbumApp, TakesFoldersOfAnyDepth)
{
    QString deep = u"deep"_s;
    // Each round adds a slash and 40 letters, so the path inside the test folder ends at 4 + 8 *
    // 41 = 332 characters.
    for (int i = 0; i < 8; ++i)
        deep += u'/' + QString(40, QChar(u'a' + i));
    picture(deep + u"/a.png"_s);
    CChildFrame *cabinet = app.NewCabinet();
    const MessageAnswers answers;
    ASSERT_TRUE(app.Register(*cabinet, shownAlbum(*cabinet), {path(u"deep"_s)}));
    ASSERT_TRUE(until([&] { return cabinet->GetCabinet().Pictures().GetLeft() == 0; }));
    // The top album is named after the file. With 70 characters in place of 60, each album path in
    // the copy has to grow by 10 when it is opened, though the paths were long already.
    const QString file = path(QString(60, u'長') + u".mms"_s), copy = path(u"copy/"_s + QString(70, u'短') + u".mms"_s);
    ASSERT_TRUE(cabinet->GetCabinet().DoSave(file, false));
    ASSERT_TRUE(QDir().mkpath(QFileInfo(copy).path()) && QFile::copy(file, copy));
    CChildFrame *opened = app.OpenDocumentFile(copy);
    ASSERT_TRUE(opened) << answers.texts.join(u' ').toStdString();
    // The single picture must still be there, whatever became of the names of its albums.
    EXPECT_EQ(AllFileItems(opened->GetCabinet().Db())->size(), 1u);
}

TEST_F(AlbumApp, AFolderNamedLikeTheAlbumOfRelationsCanBeSeen)
{
    picture(u"関連付け/chairs/a.png"_s);
    CChildFrame *cabinet = app.NewCabinet();
    CKdDatabase &db = cabinet->GetCabinet().Db();
    const AlbumRecord root = *RootAlbum(db);
    // Registered into the top album itself, because only there does the folder meet the album of
    // relations.
    ASSERT_TRUE(app.Register(*cabinet, root.vFolderID, {path(u"関連付け"_s)}));
    // The folder gets a number instead of being mixed with the album of that name, and what lies
    // below it comes along under the new name.
    EXPECT_TRUE(DB2_getvFolderID(db, root.FolderName + u"関連付け(2)\\chairs\\"_s)->has_value());
}

// Some of them are shown already, the others are still on their way into the grid.
TEST_F(AlbumApp, WhatWasRegisteredIsSelectedAsAWhole)
{
    CChildFrame *cabinet = app.NewCabinet();
    album::CKORDIAView &view = cabinet->GetView();
    CKdDatabase &db = cabinet->GetCabinet().Db();
    const auto add = [&](const QString &name) {
        // Goes round app.Register, so that nothing but the SelectItems call below selects
        // anything.
        return album::RegisterFiles(db, shownAlbum(*cabinet), album::CollectFiles({picture(name)}), {}, {})->items;
    };
    add(u"a.png"_s);
    const ItemId known = add(u"b.png"_s).front();
    ASSERT_TRUE(until([&] { return shown(*cabinet) == u"a.png b.png"_s; }));
    const ItemId fresh = add(u"c.png"_s).front();
    // Tells the view about the new item at once, but the grid need not have it yet when the
    // selection is asked for.
    cabinet->GetCabinet().Work().TellNow();
    view.SelectItems({fresh, known});
    // Asked for as fresh, known; the answer comes in the order of the grid.
    EXPECT_TRUE(until([&] { return view.GetSelectedItemIDs() == ItemIds{known, fresh}; }));
    // The rows are a.png 0, b.png 1 and c.png 2, so the current item is the fresh one, which stood
    // first in the request.
    EXPECT_EQ(view.currentIndex().row(), 2);
}

TEST_F(AlbumApp, GoesOnWithTheCabinetsOfTheLastTime)
{
    const QString file = path(u"展示.mms"_s);
    ASSERT_TRUE(app.NewCabinet()->GetCabinet().DoSave(file, false));
    app.NewCabinet(); // never saved: nothing to go on with
    app.MainFrame().close();
    for (CChildFrame *cabinet : app.MainFrame().GetCabinets()) // which the end of the program does
        app.MainFrame().CloseCabinet(cabinet);
    // The next program could open the file only for reading as long as the lock of this one is
    // there.
    ASSERT_TRUE(until([&] { return !CKdDatabase::IsLocked(file); }));

    // A second program object in the same process reads the options that the first one left.
    // OpenBases has to come before Start.
    album::CKORDIAApp next;
    ASSERT_TRUE(next.OpenBases());
    next.Start({});
    // One cabinet, not two: the one without a file is not remembered. It also has to come without
    // any file being passed to Start.
    ASSERT_EQ(next.MainFrame().GetCabinets().size(), 1);
    EXPECT_EQ(next.MainFrame().GetActiveCabinet()->GetCabinet().GetPathName(), file);
}

TEST_F(AlbumApp, ACabinetIsOpenOnceWhateverPathLeadsToIt)
{
    const QString file = path(u"展示.mms"_s), shortcut = path(u"shortcut.mms"_s);
    CChildFrame *cabinet = app.NewCabinet();
    ASSERT_TRUE(cabinet->GetCabinet().DoSave(file, false));
    ASSERT_TRUE(QFile::link(file, shortcut));
    const MessageAnswers answers;
    // The link is another path to the same file. The window that has it open must come back, as
    // two working copies of one cabinet would overwrite each other's changes.
    EXPECT_EQ(app.OpenDocumentFile(shortcut), cabinet);
    EXPECT_EQ(app.FindOpenCabinet(path(u"other.mms"_s)), nullptr);
}

TEST_F(AlbumApp, FilesFromOtherProgramsWaitForTheDialogThatIsOpen)
{
    CChildFrame *cabinet = app.NewCabinet();
    QDialog dialog(&app.MainFrame());
    dialog.setModal(true);
    dialog.show();
    QStringList answer;
    // The order comes while a modal dialog is open. It must neither be carried out behind the
    // dialog nor be lost.
    app.TakeOrder({.order = ProgramOrder::OpenFiles,
                   .arguments = {picture(u"chair.png"_s)},
                   .reply = [&answer](const ProgramMessage &message) { answer = message.arguments; }});
    // Asked of the database, not of the grid, which would be empty for a moment in any case.
    EXPECT_TRUE(DB2_GetRsobj(cabinet->GetCabinet().Db(), shownAlbum(*cabinet))->empty());
    dialog.close();
    EXPECT_TRUE(until([&] { return shown(*cabinet) == u"chair.png"_s; }));
    // The reply is not given before the files are in the album, so its 1 stands for work done and
    // not for an order received.
    EXPECT_EQ(answer, QStringList(u"1"_s)) << "the other program knows that it has arrived";
    // TakeWaiting hands out what was never carried out; an order that was done must not turn up
    // there again.
    EXPECT_TRUE(app.TakeWaiting().isEmpty());
    // Lets the thumbnail work end before the fixture takes the cabinet down.
    until([&] { return cabinet->GetCabinet().Pictures().GetLeft() == 0; });
}

// The program is killed: nothing closes the cabinet, its lock belongs to nobody. The next start offers the work.
TEST_F(AlbumApp, UnsavedWorkSurvivesACrash)
{
    CChildFrame *cabinet = app.NewCabinet();
    const QString file = path(u"a.mms"_s);
    ASSERT_TRUE(cabinet->GetCabinet().DoSave(file, false));
    // A working copy that is in use must not be offered as the remains of a crash.
    EXPECT_EQ(album::CKORDIADoc::FindLeftBehind().size(), 0u) << "it is open";
    ASSERT_TRUE(DB2_DBRegisterFO(cabinet->GetCabinet().Db(), u"a\\unsaved"_s));

    // The crash is played with copies: the files of the working copy are put aside while the
    // cabinet is open, the cabinet is closed in the normal way, and then the files are put back.
    // No living program holds them then.
    const QString work = cabinet->GetCabinet().Db().GetName(), kept = path(u"kept"_s);
    // All three are needed: the database, its write-ahead log, which can hold changes that are not
    // in the database file yet, and the note with what belongs to the working copy.
    for (const QString &ending : {u""_s, u"-wal"_s, u".ini"_s})
        ASSERT_TRUE(QFile::copy(work + ending, kept + ending));
    // Without this, closing would ask about the album that was added.
    cabinet->GetCabinet().SetModifiedFlag(false);
    app.MainFrame().CloseCabinet(cabinet);
    // Closing removes the working copy. The copies can only take its place when it is gone, as
    // QFile::copy does not overwrite.
    ASSERT_TRUE(until([&] { return !QFileInfo::exists(work); }));
    for (const QString &ending : {u""_s, u"-wal"_s, u".ini"_s})
        ASSERT_TRUE(QFile::copy(kept + ending, work + ending));

    // Ok accepts the offer to go on with the work.
    const MessageAnswers answers({QMessageBox::Ok});
    app.Start({});
    EXPECT_EQ(answers.texts.size(), 1);
    ASSERT_EQ(app.MainFrame().GetCabinets().size(), 1);
    album::CKORDIADoc &recovered = app.MainFrame().GetCabinets().first()->GetCabinet();
    // Recovered work is not in the user's file yet, so it has to count as changed, while the path
    // still leads to that file.
    EXPECT_TRUE(recovered.IsModified());
    EXPECT_EQ(recovered.GetPathName(), file);
    EXPECT_TRUE(*DB2_CheckRegisterFolder(recovered.Db(), u"a\\unsaved\\"_s));
    recovered.SetModifiedFlag(false);
}

TEST_F(AlbumApp, StartsWhateverBecameOfTheSettings)
{
    // The variable holds for the whole process, so it is put back at the end for the tests that
    // follow.
    const QByteArray before = qgetenv("TAVLO_USER_DIR");
    const auto started = [](const QString &folder) {
        qputenv("TAVLO_USER_DIR", folder.toUtf8());
        album::InfoBases bases;
        const Result<QString> told = bases.Open();
        EXPECT_TRUE(told) << told.error().text.toStdString();
        // A dictionary that opens is not enough; it must have its usual items, and a cabinet must
        // be possible with it.
        EXPECT_TRUE(bases.InfoNames().contains(u"品番"_s));
        EXPECT_TRUE(album::CKORDIADoc(bases).OnNewDocument(u"a"_s, {}));
        return told.value_or({});
    };
    const QString settings = path(u"settings"_s);
    // A first start makes the folder and its files without a word.
    EXPECT_EQ(started(settings), u""_s);
    // One dictionary is cut to 3000 bytes and the other removed, so one start has to deal with
    // damage and loss together.
    EXPECT_TRUE(QFile::resize(settings + u"/InfoD.mdb"_s, 3000));
    EXPECT_TRUE(QFile::remove(settings + u"/InfoPC.mdb"_s));
    const QString told = started(settings);
    EXPECT_TRUE(told.contains(u"InfoD.mdb"_s) && told.contains(u"InfoPC.mdb"_s)) << told.toStdString();
    // The damaged file is set aside under another name with its 3000 bytes, not overwritten by the
    // new one.
    EXPECT_EQ(QFileInfo(settings + u"/InfoD.mdb.bad"_s).size(), 3000) << "somebody may still save a part of it";
    // The start before has repaired everything, so the user is not told again.
    EXPECT_EQ(started(settings), u""_s);
    // The settings folder is now a path where a file lies, so no folder can be made. The program
    // still has to start, and the message names the place.
    const QString noFolder = settings + u"/InfoD.mdb"_s;
    EXPECT_TRUE(started(noFolder).contains(noFolder));
    qputenv("TAVLO_USER_DIR", before);
}

// One user works in two sessions: what one program opens is no leftover to the other, and the dictionaries serve both.
TEST_F(AlbumApp, ProgramsThatStartTogetherLeaveEachOtherAlone)
{
    const QString file = path(u"a.mms"_s);
    {
        // The block closes the database before the two sides begin to open the file.
        CKdDatabase db;
        ASSERT_TRUE(DB2_DBCreate(file) && DB2_DBOpen(file, db) && DB2_DBRegisterFO(db, u"a\\house"_s));
    }
    std::atomic<bool> done = false;
    std::atomic<int> failures = 0;
    // Plays the other session: every 5 milliseconds it opens the dictionaries and looks for
    // leftovers, while this thread opens and closes the cabinet. Results are counted in an atomic
    // number, as both threads add to it.
    std::thread other([&] {
        while (!done) {
            album::InfoBases bases;
            failures += !bases.Open();
            (void)album::CKORDIADoc::FindLeftBehind();
            std::this_thread::sleep_for(std::chrono::milliseconds(5));
        }
    });
    for (int i = 0; i < 6; ++i) {
        album::InfoBases bases;
        failures += !bases.Open();
        album::CKORDIADoc cabinet(bases);
        const Result<QString> opened = cabinet.OnOpenDocument(file);
        // EXPECT and not ASSERT, since an early return would destroy a thread that was not joined,
        // and that ends the whole process.
        EXPECT_TRUE(opened) << opened.error().text.toStdString();
        // The working copy must still be on disk. It would be missing if the other side had taken
        // it for a leftover and cleared it away.
        failures += !QFileInfo::exists(cabinet.Db().GetName());
    }
    // Must be set before join(), as the other thread runs until it sees this.
    done = true;
    other.join();
    EXPECT_EQ(failures, 0);
}

TEST_F(AlbumApp, ACabinetThatAColleagueWorksInCanBeLookedAt)
{
    const QString file = path(u"a.mms"_s);
    {
        CKdDatabase db;
        ASSERT_TRUE(DB2_DBCreate(file) && DB2_DBOpen(file, db) && DB2_DBRegisterFO(db, u"a\\house"_s));
    }
    // The lock lives as long as this object, so it has to stay in scope while the cabinet is
    // opened.
    const auto colleague = CKdDatabase::Lock(file);
    ASSERT_TRUE(colleague);
    album::CKORDIADoc cabinet(app.Bases());
    const Result<QString> opened = cabinet.OnOpenDocument(file);
    ASSERT_TRUE(opened) << opened.error().text.toStdString();
    // Opening succeeds all the same. That the cabinet is read-only comes with the result as a
    // notice, not as an error.
    EXPECT_TRUE(cabinet.IsReadOnly() && opened->contains(u"使用中"_s)) << opened->toStdString();
}

// Thumbnails are made while the user only looks. A power cut then is no reason for a question.
TEST_F(AlbumApp, PicturesAloneAreNoUnsavedWork)
{
    CChildFrame *cabinet = app.NewCabinet();
    album::CKORDIADoc &document = cabinet->GetCabinet();
    app.Register(*cabinet, shownAlbum(*cabinet), {picture(u"a.png"_s), picture(u"b.png"_s)});
    // Stands for a save after registering: from here on only the thumbnails change the database.
    document.SetModifiedFlag(false);
    ASSERT_TRUE(until([&] { return document.Pictures().GetLeft() == 0; }));
    // Changes are told with a delay. Telling them now makes sure that the check below does not
    // come too early.
    document.Work().TellNow();
    EXPECT_FALSE(document.IsModified());

    const QString work = document.Db().GetName(), kept = path(u"kept"_s);
    std::map<QString, QDateTime> times;
    for (const QString &ending : {u""_s, u"-wal"_s, u".ini"_s}) {
        // A copy gets the present as its modification time, which files left by a power cut would
        // not have. The times are noted here and put back below, so that nothing looks as if it
        // had been worked on later.
        times[ending] = QFileInfo(work + ending).lastModified();
        ASSERT_TRUE(QFile::copy(work + ending, kept + ending));
    }
    app.MainFrame().CloseCabinet(cabinet);
    ASSERT_TRUE(until([&] { return !QFileInfo::exists(work); }));
    for (const auto &[ending, time] : times) {
        ASSERT_TRUE(QFile::copy(kept + ending, work + ending));
        QFile file(work + ending);
        ASSERT_TRUE(file.open(QIODevice::ReadWrite) && file.setFileTime(time, QFileDevice::FileModificationTime));
    }
    // The working copy lies there as after a crash, yet there is nothing worth offering.
    EXPECT_EQ(album::CKORDIADoc::FindLeftBehind().size(), 0u);
}

// The file is saved while pictures are still being made. It has them when the cabinet is closed, and a copy of the
// early file gets them when it is opened.
TEST_F(AlbumApp, PicturesMadeAfterSavingReachTheFile)
{
    CChildFrame *cabinet = app.NewCabinet();
    const QString file = path(u"a.mms"_s), early = path(u"early.mms"_s);
    const auto lacking = [](const QString &saved) {
        CKdDatabase db;
        // Counts the items without a picture in a file on disk. The value -1 marks a file that
        // does not open, so it cannot pass for 0.
        return DB2_DBOpen(saved, db) ? int(ItemsWithoutPicture(db)->size()) : -1;
    };
    app.Register(*cabinet, shownAlbum(*cabinet), {picture(u"a.png"_s), picture(u"b.png"_s)});
    // Saved at once after registering, before the thumbnails are done. The copy made next keeps
    // this state, with both pictures lacking.
    ASSERT_TRUE(cabinet->GetCabinet().DoSave(file, false));
    ASSERT_TRUE(QFile::copy(file, early));
    EXPECT_EQ(lacking(early), 2);

    const MessageAnswers answers;
    // In the first round the cabinet is still open, so its own window comes back. In the second,
    // the early copy is opened anew and has to make its pictures again.
    for (const QString &each : {file, early}) {
        cabinet = app.OpenDocumentFile(each);
        ASSERT_TRUE(cabinet);
        CKdDatabase &db = cabinet->GetCabinet().Db();
        ASSERT_TRUE(until([&] { return ItemsWithoutPicture(db)->empty(); }));
        app.MainFrame().CloseCabinet(cabinet);
        ASSERT_TRUE(until([&] { return !CKdDatabase::IsLocked(each); }));
        // Nobody saved. The pictures reach the file through closing alone, and without a question,
        // as the count of messages below shows.
        EXPECT_EQ(lacking(each), 0);
    }
    EXPECT_EQ(answers.texts.size(), 1) << "the copy has another name";
    // The second opening of the copy finds its name already settled, so the count stays at 1.
    app.MainFrame().CloseCabinet(app.OpenDocumentFile(early));
    EXPECT_EQ(answers.texts.size(), 1) << "told once";
}

TEST_F(AlbumApp, ACabinetThatCannotBeSavedStaysOpenAndTheOldFileStays)
{
    const QString file = path(u"cabinets/a.mms"_s);
    QDir().mkpath(QFileInfo(file).path());
    CChildFrame *cabinet = app.NewCabinet();
    ASSERT_TRUE(cabinet->GetCabinet().DoSave(file, false));
    QFile saved(file);
    ASSERT_TRUE(saved.open(QIODevice::ReadOnly));
    const QByteArray before = saved.readAll();
    saved.close();
    ASSERT_TRUE(DB2_DBRegisterFO(cabinet->GetCabinet().Db(), u"a\\more"_s));
    // The new album has to be known as a change before MayClose decides whether to ask.
    cabinet->GetCabinet().Work().TellNow();

    // A folder takes the name under which the new file is written, and the file put into it next
    // keeps that folder from being removed as an empty one. So the save breaks off before the old
    // file is touched.
    ASSERT_TRUE(QDir().mkdir(file + u".new"_s)); // the file that is to take its place cannot grow
    ASSERT_TRUE(QFile(path(u"cabinets/a.mms.new/x"_s)).open(QIODevice::WriteOnly));
    const MessageAnswers answers({QMessageBox::Yes});
    // The user says yes to saving, but as that fails, the answer must be to stay. Closing would
    // lose the album that was added.
    EXPECT_FALSE(app.MayClose(*cabinet));
    EXPECT_EQ(answers.texts.size(), 2) << "the question and the failure";
    EXPECT_TRUE(cabinet->GetCabinet().IsModified());
    ASSERT_TRUE(saved.open(QIODevice::ReadOnly));
    // Compared byte by byte with the contents from before the attempt.
    EXPECT_EQ(saved.readAll(), before);
    cabinet->GetCabinet().SetModifiedFlag(false);
}

TEST_F(AlbumApp, ACabinetCanBeSavedAgainWhenItsDriveIsBack)
{
    const QString file = path(u"stick/a.mms"_s);
    QDir().mkpath(path(u"stick"_s));
    album::CKORDIADoc &document = app.NewCabinet()->GetCabinet();
    ASSERT_TRUE(document.DoSave(file, false));
    // Renaming the folder plays a drive that was pulled out: the path is gone, the file itself is
    // unharmed.
    ASSERT_TRUE(QFile::rename(path(u"stick"_s), path(u"away"_s)));
    EXPECT_FALSE(document.DoSave(file, false));
    ASSERT_TRUE(QFile::rename(path(u"away"_s), path(u"stick"_s)));
    // The failed save in between must not leave the document in a state that blocks the next one.
    EXPECT_TRUE(document.DoSave(file, false));
}

// A colleague's program without our locks has put another cabinet there. Neither saving nor renaming a picture touches
// it unasked.
TEST_F(AlbumApp, WhatOthersSavedIsNotReplacedUnasked)
{
    const QString file = path(u"a.mms"_s), other = path(u"b.mms"_s);
    CChildFrame *cabinet = app.NewCabinet();
    album::CKORDIADoc &document = cabinet->GetCabinet();
    // Saved first as b.mms and then as a.mms with one more album, so that two different cabinets
    // exist. The first serves below as the foreign one.
    ASSERT_TRUE(document.DoSave(other, false));
    ASSERT_TRUE(DB2_DBRegisterFO(document.Db(), u"b\\more"_s));
    ASSERT_TRUE(document.DoSave(file, false));
    // Set by hand, so that SaveCabinet has something to write.
    document.SetModifiedFlag();
    const MessageAnswers answers({QMessageBox::Cancel});
    EXPECT_TRUE(app.SaveCabinet(*cabinet));
    EXPECT_EQ(answers.texts, QStringList()) << "our own saving is no news";

    const auto contents = [](const QString &path) {
        QFile opened(path);
        return opened.open(QIODevice::ReadOnly) ? opened.readAll() : QByteArray();
    };
    // Removed and copied rather than written over, so a wholly different file stands under the
    // known path, as a program without locks would leave it.
    ASSERT_TRUE(QFile::remove(file) && QFile::copy(other, file));
    document.SetModifiedFlag();
    // This kind of change normally goes into the saved file as well. Here it has to succeed in the
    // working copy, while the foreign file stays as it is.
    EXPECT_TRUE(document.ChangeWithFile([](CKdDatabase &db) { Need(DB2_DBRegisterFO(db, u"a\\new"_s)); },
                                        [] { return Result<>(); }));
    EXPECT_FALSE(app.SaveCabinet(*cabinet));
    // The one question comes from saving; the change before it asked nothing. Cancel leaves the
    // foreign file and the changed cabinet both as they are.
    EXPECT_EQ(answers.texts.size(), 1);
    EXPECT_EQ(contents(file), contents(other));
    EXPECT_TRUE(document.IsModified());
    document.SetModifiedFlag(false);
}

TEST_F(AlbumApp, CabinetsOfOneNameAreToldApart)
{
    QStringList files;
    for (const QString &folder : {u"shop"_s, u"disc"_s}) {
        // The variable of the loop hides the folder of the fixture, hence this->.
        ASSERT_TRUE(QDir(this->folder.path()).mkdir(folder));
        files += path(folder + u"/x.mms"_s);
        album::CKORDIADoc cabinet(app.Bases());
        ASSERT_TRUE(cabinet.OnNewDocument(u"x"_s, {}) && cabinet.DoSave(files.back(), false));
    }
    const CChildFrame *ours = app.OpenDocumentFile(files[0]);
    EXPECT_EQ(ours->GetCaption(), u"x"_s);
    const CChildFrame *theirs = app.OpenDocumentFile(files[1]);
    // Only the second cabinet makes the name ambiguous, so it opens with its folder in brackets.
    EXPECT_EQ(theirs->GetCaption(), u"x (disc)"_s);
    // The first was plain x while it was alone. It has to change too as soon as the other one
    // appears, or it would not be clear which x it is.
    EXPECT_EQ(ours->parentWidget()->windowTitle(), u"x (shop)"_s);
}

// Products come with their data, also for information items that nobody knew before. A drop that is refused leaves
// everything as it was.
TEST_F(AlbumApp, DroppedProductsBringTheirData)
{
    const QString lamp = picture(u"lamp.png"_s);
    const auto data = album::MakeProductData({{lamp, {{u"仕上げ"_s, InfoText, u"真鍮"_s}}, u"LED, 7 W"_s, u"窓側"_s}});
    CChildFrame *cabinet = app.NewCabinet();
    CKdDatabase &db = cabinet->GetCabinet().Db();
    const FolderId album = shownAlbum(*cabinet);
    // Reads through the first item of the album each time, since the item that stands there is
    // another one after the deletion below.
    const auto contents = [&] { return *DB2_GetInfoItemConAll(db, DB2_GetRsobj(db, album)->front().itemID); };
    // Registered without any data first, so that the drop that follows meets a file that is there
    // already.
    app.Register(*cabinet, album, {lamp});
    until([&] { return cabinet->GetCabinet().Pictures().GetLeft() == 0; });

    // The question is modal and holds up app.Register, so a timer has to answer it. It looks every
    // 20 milliseconds and touches nothing but a message box.
    QTimer answer; // to the question about the file that is there
    answer.callOnTimeout([] {
        if (auto *question = qobject_cast<QMessageBox *>(QApplication::activeModalWidget()))
            question->reject();
    });
    answer.start(20);
    app.Register(*cabinet, album, album::ReadFiles(*data));
    answer.stop();
    // The drop was refused, so its data must not have reached the item that was there.
    EXPECT_TRUE(contents().empty());

    // With the item gone, the same drop meets no duplicate and brings the item together with its
    // data.
    ASSERT_TRUE(DB2_DBFileDeleteitemID(db, {DB2_GetRsobj(db, album)->front().itemID}));
    app.Register(*cabinet, album, album::ReadFiles(*data));
    ASSERT_EQ(contents().size(), 1u);
    EXPECT_EQ(contents().front().Contents, u"真鍮"_s);
    // The item 仕上げ was unknown to the program and has to be added to its dictionary, not only to
    // this cabinet.
    EXPECT_TRUE(app.Bases().InfoNames().contains(u"仕上げ"_s));
    EXPECT_EQ(DB2_GetRsobj(db, album)->front().Spec, u"LED, 7 W"_s);
    EXPECT_EQ(DB2_GetRsobj(db, album)->front().Comment, u"窓側"_s);
    until([&] { return cabinet->GetCabinet().Pictures().GetLeft() == 0; });
}

TEST_F(AlbumApp, NewPricesOfAListAreTakenWhenTheUserWantsThem)
{
    const QString lamp = picture(u"lamp.png"_s);
    CChildFrame *cabinet = app.NewCabinet();
    CKdDatabase &db = cabinet->GetCabinet().Db();
    const FolderId album = shownAlbum(*cabinet);
    // Drops a list with the given price for the same lamp and returns the price that the cabinet
    // holds afterwards.
    const auto priceAfter = [&](const QString &listed) {
        const auto data = album::MakeProductData({{lamp, {{u"価格"_s, InfoNumber, listed}}}});
        app.Register(*cabinet, album, album::ReadFiles(*data));
        const ItemId item = DB2_GetRsobj(db, album)->front().itemID;
        // Marks the item as deleted at the end of each round. The next drop then brings it back,
        // and the only question left is the one about the price.
        EXPECT_TRUE(DB2_AddSelectFlag(db, {item})); // it comes back without a question about the file
        return *DB2_GetInfoItemCon(db, item, u"価格"_s);
    };
    // In turn: a new item takes 1,980 as 1980; the same price again is no news; 2,400 is asked
    // about and refused, so 1980 stays; asked about again and accepted, it becomes 2400. The rows
    // build on each other and cannot change places.
    const struct
    {
        QString listed;
        QMessageBox::StandardButton answer;
        int questions;
        QString price;
    } cases[] = {
        {u"1,980"_s, QMessageBox::Yes, 0, u"1980"_s},
        {u"1,980"_s, QMessageBox::Yes, 0, u"1980"_s},
        {u"2,400"_s, QMessageBox::No, 1, u"1980"_s},
        {u"2,400"_s, QMessageBox::Yes, 1, u"2400"_s},
    };
    for (const auto &each : cases) {
        // Made anew for each row, so that the texts of earlier rows do not count.
        const MessageAnswers answers({each.answer});
        EXPECT_EQ(priceAfter(each.listed), each.price);
        EXPECT_EQ(answers.texts.size(), each.questions);
    }
    until([&] { return cabinet->GetCabinet().Pictures().GetLeft() == 0; });
    cabinet->GetCabinet().SetModifiedFlag(false);
}

TEST_F(AlbumApp, NamesDamagedPicturesAndRefusedFiles)
{
    const QString good = picture(u"good.png"_s);
    // Both hold the same plain text. The .doc is refused for its kind, while the .jpg is taken in
    // and only fails when its picture is to be read.
    for (const QString &name : {u"broken.jpg"_s, u"letter.doc"_s}) {
        QFile file(path(name));
        ASSERT_TRUE(file.open(QIODevice::WriteOnly));
        file.write("nothing that shows anything");
    }
    CChildFrame *cabinet = app.NewCabinet();
    const MessageAnswers answers;
    app.Register(*cabinet, shownAlbum(*cabinet), {good, path(u"broken.jpg"_s), path(u"letter.doc"_s)});
    // The refusal is told when registering and the damage when the thumbnail is made, so the
    // second message takes a while and the order is fixed.
    EXPECT_TRUE(until([&] { return answers.texts.size() == 2; }));
    EXPECT_TRUE(answers.texts.value(0).contains(u"letter.doc"_s));
    EXPECT_TRUE(answers.texts.value(1).contains(u"broken.jpg"_s));
    // The damaged picture stays in the album as an item; the refused file does not appear.
    EXPECT_TRUE(until([&] { return shown(*cabinet) == u"broken.jpg good.png"_s; }));
    cabinet->GetCabinet().SetModifiedFlag(false);
}

// Cut items stay where they are until they are pasted, so that nothing is lost in between.
TEST_F(AlbumApp, CutItemsMoveWhenTheyArePasted)
{
    CChildFrame *cabinet = app.NewCabinet();
    const FolderId from = shownAlbum(*cabinet);
    app.Register(*cabinet, from, {picture(u"a.png"_s), picture(u"b.png"_s)});
    ASSERT_TRUE(until([&] { return shown(*cabinet) == u"a.png b.png"_s; }));
    cabinet->GetView().SelectItems({cabinet->GetView().GetAllItemIDs().front()});
    CKdDatabase &db = cabinet->GetCabinet().Db();
    // Gives the item a text of its own, so that it can be seen later whether the very item moved
    // or only its file was registered again.
    ASSERT_TRUE(DB2_infoUpdate(db, cabinet->GetView().GetAllItemIDs().front(), u"oak"_s, {}));
    ASSERT_TRUE(app.Commands().execute(Cmd::Cut));
    EXPECT_EQ(shown(*cabinet), u"a.png b.png"_s);

    // The path of an album ends with a backslash, so the name of the inner album can follow
    // directly.
    const FolderId to = *DB2_DBRegisterFO(db, *DB2_GetFNameFromvFolderID(db, from) + u"inner"_s);
    // The tree has to know the new album before it can select it.
    cabinet->GetCabinet().Work().TellNow();
    cabinet->GetTree().SelectAlbum(to);
    ASSERT_TRUE(until([&] { return shown(*cabinet).isEmpty(); }));
    ASSERT_TRUE(app.Commands().execute(Cmd::Paste));
    EXPECT_TRUE(until([&] { return shown(*cabinet) == u"a.png"_s; }));
    EXPECT_EQ(DB2_GetRsobj(db, to)->front().Spec, u"oak"_s);
    // One of the two is left: pasting after a cut moves the item and leaves no second one behind.
    EXPECT_EQ(DB2_GetRsobj(db, from)->size(), 1u);
    cabinet->GetCabinet().SetModifiedFlag(false);
}

TEST_F(AlbumApp, CopyingNamesTheFilesThatAreMissing)
{
    CChildFrame *cabinet = app.NewCabinet();
    app.Register(*cabinet, shownAlbum(*cabinet), {picture(u"a.png"_s), picture(u"b.png"_s)});
    ASSERT_TRUE(until([&] { return shown(*cabinet) == u"a.png b.png"_s; }));
    // Removed after the grid shows it, so the item is there but its file is not.
    ASSERT_TRUE(QFile::remove(path(u"b.png"_s)));
    cabinet->GetView().SelectAll(true);
    const MessageAnswers answers;
    // Copying still succeeds with what is left.
    ASSERT_TRUE(app.Commands().execute(Cmd::Copy));
    ASSERT_EQ(answers.texts.size(), 1);
    // The missing file stands on a line of its own at the end of the message.
    EXPECT_TRUE(answers.texts[0].endsWith(u"\n"_s + path(u"b.png"_s)));
    cabinet->GetCabinet().SetModifiedFlag(false);
}

TEST_F(AlbumApp, EveryOpenCabinetFollowsARenamedFile)
{
    const QString old = picture(u"a.png"_s), renamed = path(u"b.png"_s), file = path(u"other.mms"_s);
    CChildFrame *cabinet = app.NewCabinet(), *other = app.NewCabinet();
    for (CChildFrame *each : {cabinet, other})
        app.Register(*each, shownAlbum(*each), {old});
    // Only the second cabinet is saved, and the renaming is done from the first one. So both the
    // open cabinet and its file have to follow from outside.
    ASSERT_TRUE(other->GetCabinet().DoSave(file, false));
    ASSERT_TRUE(album::RenameFiles(cabinet->GetCabinet(), {{old, renamed}}));
    const auto place = [](CKdDatabase &db) { return DB2_getFilenameFromitemID(AllFileItems(db)->front()); };
    EXPECT_EQ(place(other->GetCabinet().Db()), renamed);
    CKdDatabase saved;
    ASSERT_TRUE(DB2_DBOpen(file, saved));
    EXPECT_EQ(place(saved), renamed) << "it may be closed without saving";
    for (CChildFrame *each : {cabinet, other}) {
        until([&] { return each->GetCabinet().Pictures().GetLeft() == 0; });
        // Changed cabinets would ask at the end of the test, and both are changed here.
        each->GetCabinet().SetModifiedFlag(false);
    }
}

// What another program sends: a folder and a list with the number of pictures in front.
TEST_F(AlbumApp, MakesACabinetOfAListOfPictures)
{
    picture(u"虫/a.png"_s);
    picture(u"虫/b.png"_s);
    const auto import = [this](const QByteArray &names) {
        QFile list(path(u"list.txt"_s));
        EXPECT_TRUE(list.open(QIODevice::WriteOnly));
        // The number in front is 3 in both lists, also in the second, which has a single name.
        list.write("3\r\n" + names);
        list.close();
        CChildFrame *cabinet = album::ImportPictures(app, path(u"虫"_s), list.fileName());
        // The list is used up when a cabinet came of it and stays when none did.
        EXPECT_EQ(list.exists(), !cabinet);
        return cabinet;
    };
    CChildFrame *cabinet = import("b.png\r\nmissing.png\r\na.png\r\n");
    ASSERT_TRUE(cabinet);
    // The cabinet lies in the folder of the pictures and takes its name.
    EXPECT_EQ(cabinet->GetCabinet().GetPathName(), path(u"虫/虫.mms"_s));
    // Three names were listed; the one without a file is left out and does not stop the import.
    EXPECT_EQ(AllFileItems(cabinet->GetCabinet().Db())->size(), 2u);
    EXPECT_TRUE(until([&] { return cabinet->GetCabinet().Pictures().GetLeft() == 0; }));
    cabinet->GetCabinet().SetModifiedFlag(false);

    const MessageAnswers answers;
    // Not one picture of this list exists, so no cabinet is made. The one from the first import
    // has the same path and must not be removed for it.
    EXPECT_FALSE(import("missing.png\r\n"));
    EXPECT_TRUE(QFileInfo::exists(path(u"虫/虫.mms"_s))) << "the former cabinet stays";
}

TEST_F(AlbumApp, TurnedPicturesGetNewThumbnails)
{
    CChildFrame *cabinet = app.NewCabinet();
    const MessageAnswers answers;
    app.Register(*cabinet, shownAlbum(*cabinet), {picture(u"a.png"_s)}); // 60 x 40
    album::CKORDIADoc &document = cabinet->GetCabinet();
    const auto width = [&] {
        // Returns 0 as long as thumbnails are being made, so a size from before the turning is not
        // taken for the result.
        return document.Pictures().GetLeft() ? 0 : AllFileItems(document.Db())->front().ImgSizeW;
    };
    EXPECT_TRUE(until([&] { return width() == 60 && shown(*cabinet) == u"a.png"_s; }));
    // A quarter turn swaps the sides, so the width of 60 becomes 40 and then 60 again. Turned so
    // quickly, the file can have the same time twice, which must not keep the old thumbnail.
    for (const int turned : {40, 60}) { // the second within the same moment
        cabinet->GetView().SelectAll(true);
        ASSERT_TRUE(app.Commands().execute(Cmd::RotateRight));
        EXPECT_TRUE(until([&] { return width() == turned; })) << turned;
    }
    EXPECT_EQ(answers.texts, QStringList());
    document.SetModifiedFlag(false);
}

// As after a trip to the retouch program.
TEST_F(AlbumApp, AnItemFollowsItsFileThatAnotherProgramSaved)
{
    CChildFrame *cabinet = app.NewCabinet();
    app.Register(*cabinet, shownAlbum(*cabinet), {picture(u"a.png"_s)}); // 60 x 40
    album::CKORDIADoc &document = cabinet->GetCabinet();
    const auto width = [&] {
        // Painting the view makes it ask for its pictures, also while the window is not shown.
        cabinet->GetView().grab(); // asks for the pictures that it shows
        return document.Pictures().GetLeft() ? 0 : AllFileItems(document.Db())->front().ImgSizeW;
    };
    ASSERT_TRUE(until([&] { return width() == 60 && shown(*cabinet) == u"a.png"_s; }));
    QThreadPool::globalInstance()->waitForDone(); // the first look at the files
    // The condition is never true, so this is a pause of 500 milliseconds in which events go on
    // being handled.
    until([] { return false; }, 500);

    // Stands for the other program: the same file now holds a picture 80 wide in place of 60.
    ASSERT_TRUE(QImage(80, 40, QImage::Format_RGB32).save(path(u"a.png"_s)));
    QFile file(path(u"a.png"_s));
    ASSERT_TRUE(file.open(QIODevice::ReadWrite) &&
                file.setFileTime(QDateTime::currentDateTime().addSecs(60), QFileDevice::FileModificationTime));
    // Emitted by hand, as if the user came back from the other program. This is when the files are
    // looked at again.
    emit qGuiApp->applicationStateChanged(Qt::ApplicationActive);
    EXPECT_TRUE(until([&] { return width() == 80; }));
    document.SetModifiedFlag(false);
}

// Found items form a cabinet that can be looked at and copied from, but not changed.
TEST_F(AlbumApp, FoundItemsCanBeCopiedOutOfTheirCabinet)
{
    CChildFrame *cabinet = app.NewCabinet();
    app.Register(*cabinet, shownAlbum(*cabinet), {picture(u"a.png"_s), picture(u"b.png"_s)});
    ASSERT_TRUE(until([&] { return shown(*cabinet) == u"a.png b.png"_s; }));
    // The last item is b.png, so the new cabinet differs from its source by its contents.
    app.ShowFound(*cabinet, {cabinet->GetView().GetAllItemIDs().back()});
    CChildFrame *found = app.MainFrame().GetCabinets().back();
    ASSERT_NE(found, cabinet);
    ASSERT_TRUE(until([&] { return shown(*found) == u"b.png"_s; }));
    // Commands work on the active cabinet, so the found one has to be in front before they are
    // asked.
    app.MainFrame().ActivateCabinet(found);
    found->GetView().SelectAll(true);
    EXPECT_FALSE(app.Commands().isEnabled(Cmd::Delete));
    ASSERT_TRUE(app.Commands().execute(Cmd::Copy));

    // A second album in the source gives an empty place to paste into, so that the picture seen
    // there can only come from the clipboard.
    const FolderId other = *DB2_DBRegisterFO(cabinet->GetCabinet().Db(), u"新しいキャビネット1\\別"_s);
    app.MainFrame().ActivateCabinet(cabinet);
    cabinet->GetCabinet().Work().TellNow();
    cabinet->GetTree().SelectAlbum(other);
    ASSERT_TRUE(until([&] { return shown(*cabinet).isEmpty(); }));
    ASSERT_TRUE(app.Commands().execute(Cmd::Paste));
    EXPECT_TRUE(until([&] { return shown(*cabinet) == u"b.png"_s; }));
    cabinet->GetCabinet().SetModifiedFlag(false);
}

// Boards ask for the other pictures of a product long after it was dragged.
TEST_F(AlbumApp, DraggedProductsNameACabinetThatLasts)
{
    CChildFrame *cabinet = app.NewCabinet();
    app.Register(*cabinet, shownAlbum(*cabinet), {picture(u"a.png"_s)});
    ASSERT_TRUE(until([&] { return shown(*cabinet) == u"a.png"_s; }));
    const auto record = [](CChildFrame &from) {
        // Puts the shown items into the form in which they are dragged and reads it back the way a
        // receiver does.
        return CDropInfo(
            DropTextOf(*album::MakeItemData(from.GetCabinet(), shownAlbum(from), from.GetView().GetAllItemIDs())));
    };
    // Without a file, there is no path that a board could come back to later, so the field stays
    // empty.
    EXPECT_EQ(record(*cabinet).GetValue(u"アルバムパス"_s), u""_s) << "it was never saved";
    const QString file = path(u"家具.mms"_s);
    ASSERT_TRUE(cabinet->GetCabinet().DoSave(file, false));
    app.ShowFound(*cabinet, cabinet->GetView().GetAllItemIDs());
    CChildFrame *found = app.MainFrame().GetCabinets().back();
    ASSERT_TRUE(until([&] { return shown(*found) == u"a.png"_s; }));
    // The cabinet of found items is not one that lasts, so the record names the file that the
    // items came from.
    EXPECT_EQ(record(*found).GetValue(u"アルバムパス"_s), file);
    // The album is also the one in the source, with the top album already renamed after 家具.mms.
    EXPECT_EQ(record(*found).GetValue(u"アルバム情報"_s), u"家具\\新しいアルバム1\\"_s);
}

// Boards prefer a price that says whether it holds the tax.
TEST_F(AlbumApp, APriceTypedInTheSampleCatalogueReachesTheBoard)
{
    CChildFrame *catalogue = app.OpenSampleCatalogue();
    ASSERT_TRUE(catalogue);
    album::CKORDIADoc &document = catalogue->GetCabinet();
    // The catalogue fills its grid after it is opened, and front() needs at least one item.
    ASSERT_TRUE(until([&] { return !catalogue->GetView().GetAllItemIDs().empty(); }));
    const ItemId item = catalogue->GetView().GetAllItemIDs().front();
    ASSERT_TRUE(DB2_SetInfoItemCon(document.Db(), item, u"価格"_s, u"1980"_s));
    const CDropInfo record(DropTextOf(*album::MakeItemData(document, shownAlbum(*catalogue), {item})));
    // The kind of the value stands before the comma and the value after it, so 1980 arrives as
    // 1,1980.
    EXPECT_EQ(record.GetValue(u"価格"_s), u"1,1980"_s); // a number
    // The other two prices stay empty. If they held anything, a board would take it in place of
    // the price that was typed.
    for (const QString &other : {u"税込価格"_s, u"税抜価格"_s})
        EXPECT_EQ(record.GetValue(other), u""_s);
}

TEST_F(AlbumApp, ManyFilesAreStartedOnlyWhenTheUserWantsThat)
{
    QTextBrowser opened; // in place of the system's programs
    // Diverts file addresses to the text browser, whose source then tells what would have been
    // started.
    QDesktopServices::setUrlHandler(u"file"_s, &opened, "setSource");
    QStringList files;
    for (int i = 0; i < 16; ++i)
        files += picture(u"%1.png"_s.arg(i));
    CChildFrame *cabinet = app.NewCabinet();
    app.Register(*cabinet, shownAlbum(*cabinet), album::AsProducts(files));
    ASSERT_TRUE(until([&] { return cabinet->GetView().GetItems().size() == 16; }));
    cabinet->GetView().SelectAll(true);
    // No to the question about 16 files must start none of them, not merely fewer.
    const MessageAnswers answers({QMessageBox::No});
    app.Commands().execute(Cmd::Launch);
    EXPECT_EQ(answers.texts.size(), 1);
    EXPECT_TRUE(opened.source().isEmpty());

    cabinet->GetView().SelectItems({cabinet->GetView().GetItems().front().itemID});
    app.Commands().execute(Cmd::Launch);
    EXPECT_EQ(answers.texts.size(), 1); // not for a single one
    // The first in the grid is 0.png. It comes after the refusal, so it also shows that the
    // earlier files were not started late.
    EXPECT_EQ(opened.source(), QUrl::fromLocalFile(path(u"0.png"_s)));
    // The handler belongs to the whole process and must go before the text browser that it calls.
    QDesktopServices::unsetUrlHandler(u"file"_s);
}

TEST_F(AlbumApp, DeletedItemsLieInTheDustbinUnselected)
{
    CChildFrame *cabinet = app.NewCabinet();
    app.Register(*cabinet, shownAlbum(*cabinet), {picture(u"a.png"_s)});
    ASSERT_TRUE(until([&] { return shown(*cabinet) == u"a.png"_s; }));
    cabinet->GetView().SelectAll(true);
    const MessageAnswers answers({QMessageBox::Yes});
    ASSERT_TRUE(app.Commands().execute(Cmd::Delete));
    ASSERT_TRUE(until([&] { return shown(*cabinet).isEmpty(); }));
    cabinet->GetTree().SelectDustbin();
    ASSERT_TRUE(until([&] { return shown(*cabinet) == u"a.png"_s; }));
    // The item was selected when it was deleted, and that must not come along into the dustbin.
    EXPECT_EQ(cabinet->GetView().GetSelectedCount(), 0);
    cabinet->GetView().SelectAll(true);
    ASSERT_TRUE(app.Commands().execute(Cmd::RestoreSelected));
    // Restoring takes it out of the dustbin, which is still the place that is shown.
    EXPECT_TRUE(until([&] { return shown(*cabinet).isEmpty(); }));
    // The flag that marks a deleted item has to be cleared in the database too.
    EXPECT_EQ(AllFileItems(cabinet->GetCabinet().Db())->front().SelectFlag, false);
    cabinet->GetCabinet().SetModifiedFlag(false);
}

// Empty, cut, foreign: each is refused with one message, and stays as it is.
TEST_F(AlbumApp, FilesThatAreNoCabinetsAreRefusedOnce)
{
    CChildFrame *cabinet = app.NewCabinet();
    const QString good = path(u"good.mms"_s);
    ASSERT_TRUE(cabinet->GetCabinet().DoSave(good, false));
    QFile file(good);
    ASSERT_TRUE(file.open(QIODevice::ReadOnly));
    const QByteArray whole = file.readAll();
    QByteArray torn = whole;
    // Bytes 4096 to 12287 are overwritten. The beginning stays valid, so the file looks like a
    // cabinet until more of it is read.
    torn.replace(4096, 8192, QByteArray(8192, '\x55'));
    int number = 0;
    // The last one has the 16 bytes with which each SQLite file begins, the closing zero included,
    // and then only filler.
    for (const QByteArray &content :
         {QByteArray(), QByteArray("not a cabinet"), whole.left(whole.size() / 2), whole.left(100), torn,
          QByteArray("SQLite format 3\0", 16) + QByteArray(600, 'x')}) {
        const QString name = path(u"bad%1.mms"_s.arg(++number));
        QFile bad(name);
        ASSERT_TRUE(bad.open(QIODevice::ReadWrite));
        bad.write(content);
        // Others read the file while it is still open here, so the contents have to leave the
        // buffer first.
        bad.flush();
        const MessageAnswers answers;
        EXPECT_FALSE(app.OpenDocumentFile(name)) << number;
        EXPECT_EQ(answers.texts.size(), 1) << number;
        bad.seek(0);
        // Opening must not repair or rewrite a file that it refuses.
        EXPECT_EQ(bad.readAll(), content) << number;
    }
    // A refused file must not leave a working copy behind, which the next start would offer as
    // unsaved work.
    EXPECT_EQ(album::CKORDIADoc::FindLeftBehind().size(), 0u);
}

// A copy that broke off, a bad sector: the cabinet opens with what is left of it, says so, can be saved, and leaves the
// damaged file alone.
TEST_F(AlbumApp, ADamagedCabinetOpensWithWhatIsLeft)
{
    CChildFrame *cabinet = app.NewCabinet();
    QStringList files;
    // Forty pictures make the database large enough for its last pages to hold thumbnails and not
    // the list of items.
    for (int i = 0; i < 40; ++i)
        files += picture(u"%1.png"_s.arg(i));
    app.Register(*cabinet, shownAlbum(*cabinet), album::AsProducts(files));
    ASSERT_TRUE(until([&] { return cabinet->GetCabinet().Pictures().GetLeft() == 0; }));
    const QString good = path(u"good.mms"_s);
    ASSERT_TRUE(cabinet->GetCabinet().DoSave(good, false));
    QFile file(good);
    ASSERT_TRUE(file.open(QIODevice::ReadOnly));
    const QByteArray whole = file.readAll();
    constexpr int page = 4096;
    QByteArray torn = whole; // the last pages hold pictures
    // The last page but one becomes zeros, while the size stays as it was.
    torn.replace(whole.size() - 2 * page, page, QByteArray(page, 0));
    // The second piece lacks 4096 + 100 = 4196 bytes, so it ends within a page, as a copy that
    // broke off does.
    for (const QByteArray &content : {torn, whole.left(whole.size() - page - 100)}) {
        // Each piece keeps the name good.mms and gets a folder named after its size, which differs
        // between the two.
        const QString name = path(u"%1/good.mms"_s.arg(content.size()));
        QDir().mkpath(QFileInfo(name).path());
        QFile bad(name);
        ASSERT_TRUE(bad.open(QIODevice::ReadWrite) && bad.write(content) == content.size() && bad.flush());
        const MessageAnswers answers;
        CChildFrame *opened = app.OpenDocumentFile(name);
        ASSERT_TRUE(opened) << answers.texts.join(u' ').toStdString();
        EXPECT_EQ(answers.texts.size(), 1);
        album::CKORDIADoc &document = opened->GetCabinet();
        // Only pictures were hit, so all 40 items have to be there.
        EXPECT_EQ(AllFileItems(document.Db())->size(), 40u);
        EXPECT_TRUE(document.IsModified());
        // With no path, an ordinary save cannot write over the damaged file, from which more might
        // still be rescued.
        EXPECT_EQ(document.GetPathName(), u""_s) << "it wants another name";
        EXPECT_TRUE(document.DoSave(path(u"%1.mms"_s.arg(content.size())), false));
        bad.seek(0);
        EXPECT_EQ(bad.readAll(), content);
    }
}

namespace {

// So large that it is shown before it is copied.
void makeLarge(const QString &path)
{
    CKdDatabase db;
    ASSERT_TRUE(db.Open(path));
    db.ExecuteScript("CREATE TABLE Large (bytes BLOB); INSERT INTO Large VALUES (zeroblob(80000000))");
}

} // namespace

TEST_F(AlbumApp, ALargeCabinetIsChangedAndSavedAsSoonAsItIsShown)
{
    CChildFrame *cabinet = app.NewCabinet();
    const QString file = path(u"a.mms"_s);
    ASSERT_TRUE(cabinet->GetCabinet().DoSave(file, false));
    app.MainFrame().CloseCabinet(cabinet);
    // Waits for the lock to go, as the file is changed from outside next.
    ASSERT_TRUE(until([&] { return !QFileInfo::exists(file + u".lock"_s); }));
    makeLarge(file);
    cabinet = app.OpenDocumentFile(file);
    ASSERT_TRUE(cabinet);
    album::CKORDIADoc &document = cabinet->GetCabinet();
    // Done right after opening, without waiting for the copy, so changing and copying overlap.
    ASSERT_TRUE(DB2_DBRegisterFO(document.Db(), u"a\\new"_s));
    ASSERT_TRUE(document.DoSave(file, false));
    CKdDatabase saved;
    ASSERT_TRUE(DB2_DBOpen(file, saved));
    EXPECT_TRUE(*DB2_CheckRegisterFolder(saved, u"a\\new\\"_s));
    // The saved file must have the whole block of 80000000 bytes, so saving may not take what was
    // copied up to then for the complete cabinet.
    EXPECT_EQ(FirstValue<int>(saved, "SELECT length(bytes) FROM Large"), 80000000);
}

// The program was killed while it still copied the cabinet.
TEST_F(AlbumApp, WorkOnACabinetThatWasNotCopiedYetSurvivesACrash)
{
    const QString file = path(u"a.mms"_s), work = Folders::user(u"BK"_s) + u"/a.mms"_s, kept = path(u"kept"_s);
    {
        CKdDatabase db;
        ASSERT_TRUE(DB2_DBCreate(file) && DB2_DBOpen(file, db) && DB2_DBRegisterFO(db, u"a\\house"_s));
    }
    makeLarge(file);
    QDir().mkpath(QFileInfo(work).path());
    {
        // Copying starts and the working copy is opened and changed at once. The files are put
        // aside within this block, while it is still under way, which is the state that a killed
        // program leaves.
        const auto copy = FollowingCopy::Begin(file, work);
        WorkCabinet cabinet;
        ASSERT_TRUE(copy && cabinet.Open(work) && DB2_DBRegisterFO(cabinet.db, u"a\\unsaved"_s));
        ASSERT_TRUE(QFile::copy(work, kept) && QFile::copy(work + u"-wal"_s, kept + u"-wal"_s));
    }
    // What the block left is cleared away, so that the earlier state can take its name.
    CKdDatabase::RemoveFile(work);
    ASSERT_TRUE(QFile::rename(kept, work) && QFile::rename(kept + u"-wal"_s, work + u"-wal"_s));
    {
        // The note is written by hand here, as no document was opened that would have done it. It
        // leads to the source and holds its stamp, by which the rest can be fetched from the same,
        // unchanged file.
        QSettings note(work + u".ini"_s, QSettings::IniFormat);
        for (const auto &[key, value] : {std::pair{u"path"_s, file},
                                         {u"source"_s, file},
                                         {u"title"_s, u"a"_s},
                                         {u"saved"_s, u"0"_s},
                                         {u"stamp"_s, FileStamp(file).ToText()}})
            note.setValue(key, value);
    }
    const MessageAnswers answers({QMessageBox::Ok});
    app.Start({});
    ASSERT_EQ(app.MainFrame().GetCabinets().size(), 1) << answers.texts.join(u' ').toStdString();
    album::CKORDIADoc &recovered = app.MainFrame().GetCabinets().first()->GetCabinet();
    // house was in the source file and unsaved only in the working copy. Both have to be there, so
    // the recovery must join the two.
    for (const QString &album : {u"a\\house\\"_s, u"a\\unsaved\\"_s})
        EXPECT_TRUE(*DB2_CheckRegisterFolder(recovered.Db(), album));
    EXPECT_EQ(recovered.GetPathName(), file);
    recovered.SetModifiedFlag(false);
}

TEST_F(AlbumApp, DamageInALargeCabinetIsFoundWhileItIsShown)
{
    CChildFrame *cabinet = app.NewCabinet();
    app.Register(*cabinet, shownAlbum(*cabinet), {picture(u"a.png"_s)});
    ASSERT_TRUE(until([&] { return cabinet->GetCabinet().Pictures().GetLeft() == 0; }));
    const QString good = path(u"good.mms"_s);
    ASSERT_TRUE(cabinet->GetCabinet().DoSave(good, false));
    app.MainFrame().CloseCabinet(cabinet);
    ASSERT_TRUE(until([&] { return !QFileInfo::exists(good + u".lock"_s); }));
    makeLarge(good);
    QFile file(good);
    // The division drops the remainder, so the offset is the start of a page: 80,000,000 bytes
    // would give 19531 whole pages, page 9765 and offset 39,997,440. The middle of the file lies
    // within the large block.
    ASSERT_TRUE(file.open(QIODevice::ReadWrite) && file.seek(file.size() / 4096 / 2 * 4096));
    file.write(QByteArray(4096, '\xFF'));
    file.close();

    const MessageAnswers answers;
    // Opening succeeds, because the damage lies where nothing has been read yet.
    ASSERT_TRUE(app.OpenDocumentFile(good));
    ASSERT_TRUE(DB2_DBRegisterFO(app.MainFrame().GetCabinets().first()->GetCabinet().Db(), u"good\\new"_s));
    // The whole file has to be read before the damage turns up, hence the minute of patience.
    ASSERT_TRUE(until([&] { return answers.texts.size() == 1; }, 60'000));
    ASSERT_EQ(app.MainFrame().GetCabinets().size(), 1);
    // The window is looked up again instead of being kept from above, so the test does not depend
    // on the same one staying open.
    album::CKORDIADoc &opened = app.MainFrame().GetCabinets().first()->GetCabinet();
    EXPECT_EQ(AllFileItems(opened.Db())->size(), 1u);
    EXPECT_TRUE(*DB2_CheckRegisterFolder(opened.Db(), u"good\\new\\"_s)) << "what was done meanwhile stays";
    EXPECT_TRUE(opened.IsModified());
    EXPECT_EQ(opened.GetPathName(), u""_s) << "it wants another name";
    opened.SetModifiedFlag(false);
}

// A colleague's dictionary knows 価格 as a text. Opening the cabinet here, where it is a number, loses nothing.
TEST_F(AlbumApp, ACabinetKeepsValuesThatTheDictionaryKnowsAsAnotherKind)
{
    const QString file = path(u"a.mms"_s);
    CChildFrame *cabinet = app.NewCabinet();
    CKdDatabase &db = cabinet->GetCabinet().Db();
    app.Register(*cabinet, shownAlbum(*cabinet), {picture(u"a.png"_s)});
    // The item is taken out of this cabinet and put back as a text. The dictionary of the program
    // still knows it as a number, so the two disagree when the file is opened again.
    ASSERT_TRUE(DB2_DellInfoItem(db, {u"価格"_s}));
    ASSERT_TRUE(DB2_SetInfoItem(db, {{{}, u"価格"_s, InfoText}}));
    ASSERT_TRUE(DB2_SetInfoItemCon(db, AllFileItems(db)->front().itemID, u"価格"_s, u"お問い合わせ"_s));
    ASSERT_TRUE(cabinet->GetCabinet().DoSave(file, false));
    cabinet->GetCabinet().SetModifiedFlag(false);
    app.MainFrame().CloseCabinet(cabinet);
    ASSERT_TRUE(until([&] { return !CKdDatabase::IsLocked(file); }));

    const MessageAnswers answers;
    cabinet = app.OpenDocumentFile(file);
    ASSERT_TRUE(cabinet);
    QStringList values;
    for (const InfoContent &content :
         *DB2_GetInfoItemConAll(cabinet->GetCabinet().Db(), AllFileItems(cabinet->GetCabinet().Db())->front().itemID))
        values += content.InfoName + u'=' + content.Contents;
    // The text cannot become a number, so the value moves to an item of its own, 価格(2), with its
    // wording unchanged.
    EXPECT_EQ(values, QStringList(u"価格(2)=お問い合わせ"_s));
    cabinet->GetCabinet().SetModifiedFlag(false);
}

TEST_F(AlbumApp, PricesOfAFormerVersionAreConvertedAsTheUserSays)
{
    CChildFrame *cabinet = app.NewCabinet();
    album::CKORDIADoc &made = cabinet->GetCabinet();
    const QString file = path(u"a.mms"_s), old = path(u"old.mms"_s);
    const FolderId album = shownAlbum(*cabinet);
    ASSERT_TRUE(RegisterFiles(made.Db(), album, album::CollectFiles({picture(u"a.png"_s)}), {}, {}));
    ASSERT_TRUE(DB2_SetInfoItemCon(made.Db(), AllFileItems(made.Db())->front().itemID, u"価格"_s, u"10500"_s));
    ASSERT_TRUE(made.DoSave(file, false));
    ASSERT_TRUE(QFile::copy(file, old));
    {
        // An older version number in the file is enough to make opening ask about its prices.
        CKdDatabase db;
        ASSERT_TRUE(DB2_DBOpen(old, db) && DB2_EditVersion(db, u"old"_s, u"9.0.0000"_s));
    }
    const auto closed = [] { return PriceKind::Unknown; }; // the question; that must not settle any price
    // An open question means that nothing is opened. The file has to stay as it was, or the second
    // attempt below would no longer ask.
    EXPECT_TRUE(album::CKORDIADoc(app.Bases()).OnOpenDocument(old, {}, closed).error().is(ErrorCode::Cancelled));
    album::CKORDIADoc opened(app.Bases());
    const Result<QString> result = opened.OnOpenDocument(old, {}, [] { return PriceKind::WithTax; });
    ASSERT_TRUE(result) << result.error().text.toStdString() << result.error().code;
    const ItemId item = AllFileItems(opened.Db())->front().itemID;
    // 10500 with the tax in it gives 10000 without: 10500 / 1.05.
    EXPECT_EQ(*DB2_GetInfoItemCon(opened.Db(), item, u"税抜価格"_s), u"10000"_s);
    opened.SetModifiedFlag(false);
}

TEST_F(AlbumApp, AnAlbumAloneIsWorthAQuestionAtTheEnd)
{
    CChildFrame *cabinet = app.NewCabinet();
    ASSERT_TRUE(DB2_DBRegisterFO(cabinet->GetCabinet().Db(), u"新しいキャビネット1\\居間"_s));
    // The change is told at once; otherwise MayClose might find an unchanged cabinet and not ask.
    cabinet->GetCabinet().Work().TellNow();
    const MessageAnswers answers({QMessageBox::Cancel});
    EXPECT_FALSE(app.MayClose(*cabinet));
    EXPECT_EQ(answers.texts.size(), 1);
    cabinet->GetCabinet().SetModifiedFlag(false);
}

TEST_F(AlbumApp, TabsAreAsWideAsTheirNamesAlsoAfterCabinetsStoodBesideEachOther)
{
    CChildFrame *cabinet = app.NewCabinet();
    const auto *area = app.MainFrame().findChild<QMdiArea *>();
    // Standing side by side ends the tabs, and maximizing a window brings them back.
    ASSERT_TRUE(app.Commands().execute(Cmd::TileWindowsHorizontally));
    ASSERT_EQ(area->viewMode(), QMdiArea::SubWindowView);
    cabinet->parentWidget()->showMaximized();
    ASSERT_TRUE(until([area] { return area->viewMode() == QMdiArea::TabbedView; }));
    // Qt makes a new tab bar when it returns to tabs, so the setting has to be made again each
    // time and not just at the start.
    EXPECT_FALSE(area->findChild<QTabBar *>()->expanding());
}

TEST_F(AlbumApp, TheCabinetInFrontStaysThereWhenAPaneWithTheKeyboardIsClosed)
{
    album::CMainFrame &frame = app.MainFrame();
    frame.show();
    app.NewCabinet();
    const CChildFrame *front = app.NewCabinet();
    frame.Sources().show();
    // Keyboard focus is only given in an active window, which the wait below relies on.
    frame.activateWindow();
    auto *pane = frame.Sources().findChild<CThumbnailCtrl *>();
    pane->setFocus();
    ASSERT_TRUE(until([pane] { return pane->hasFocus(); }));
    // Hiding the pane takes the focus from it, and Qt looks for another place for it. That must
    // not bring the first cabinet to the front.
    frame.Sources().hide();
    QCoreApplication::processEvents();
    EXPECT_EQ(frame.GetActiveCabinet(), front);
    EXPECT_TRUE(front->isAncestorOf(QApplication::focusWidget()));
}

TEST_F(AlbumApp, WhatWasMovedFarAwayIsSeenWhereItStandsNow)
{
    CChildFrame *cabinet = app.NewCabinet();
    app.MainFrame().show();
    QStringList files;
    for (int i = 0; i < 60; ++i)
        files += picture(u"%1.png"_s.arg(i));
    app.Register(*cabinet, shownAlbum(*cabinet), album::AsProducts(files));
    album::CKORDIAView &view = cabinet->GetView();
    ASSERT_TRUE(until(
        [&] { return view.GetSelectedItemIDs().size() == 60 && cabinet->GetCabinet().Pictures().GetLeft() == 0; }));
    const ItemIds items = view.GetAllItemIDs();
    view.SelectItems({items[0]});
    // The dialog takes the selected item as the one to move. What is selected when it is accepted
    // gives the place.
    auto *dialog = new album::CFileMove(cabinet->GetCabinet().Db(), view, cabinet);
    view.SelectItems({items[59]});
    dialog->accept();
    // Taking out the first item moves the last from 59 to 58. The moved one is put before it, so
    // it stands at 58 and the last is at 59 again.
    ASSERT_TRUE(until([&] { return view.GetAllItemIDs()[58] == items[0]; }));
    EXPECT_EQ(view.GetSelectedItemIDs(), ItemIds{items[0]});
    // From the first row to nearly the last is far beyond one window, so the view has to scroll
    // there.
    EXPECT_TRUE(view.viewport()->rect().intersects(view.visualRect(view.currentIndex())));
    cabinet->GetCabinet().SetModifiedFlag(false);
}

TEST_F(AlbumApp, TheWheelSizesThumbnailsWithCtrl)
{
    album::CKORDIAView &view = app.NewCabinet()->GetView();
    const int before = view.GetCellSize().width();
    // Without Ctrl the wheel scrolls and the width stays; with Ctrl one step of the wheel, which
    // is 120, makes the cells 25 wider.
    for (const auto &[keys, size] : {std::pair{Qt::NoModifier, before}, {Qt::ControlModifier, before + 25}}) {
        QWheelEvent wheel({9, 9}, {9, 9}, {}, {0, 120}, Qt::NoButton, keys, Qt::NoScrollPhase, false);
        QCoreApplication::sendEvent(view.viewport(), &wheel);
        EXPECT_EQ(view.GetCellSize().width(), size);
    }
}
