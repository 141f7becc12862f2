/*
 * Fills boards with objects of the registered drawing classes through EveryObject and sends them
 * through saving, opening, copying, typing, undo and damage. Boards are compared mostly by the
 * bytes of a saved copy, which dump gives, and by rendered pages. Saving the same state twice must
 * therefore give the same bytes, with no time or hash order in them. A drawing class that is
 * registered later joins the AnyObject tests by itself and has to pass them. The ObjectFile tests
 * use single pages instead and deal with files that hold a few objects.
 */
#include "editor/document/BoardFixture.h"
#include "editor/document/EveryObjectFixture.h"
#include "editor/document/LinkedFiles.h"
#include "editor/document/ObjectFile.h"
#include "editor/document/PageRenderer.h"
#include "editor/document/ProfileInfo.h"
#include "editor/image/DrawImage.h"
#include "editor/show/SoundMng.h"
#include "imaging/BoardHead.h"
#include "platform/WriteFile.h"
#include "tests/SourceFile.h"

#include <QDir>
#include <QFile>
#include <QInputMethodEvent>
#include <QJsonArray>
#include <QJsonDocument>
#include <QJsonObject>
#include <QProcess>
#include <QTemporaryDir>

#include <gtest/gtest.h>
#include <thread>

using namespace Qt::StringLiterals;

namespace {

// Gives no bytes when saving fails. Two failures would compare equal, which the test with the
// thread rules out by checking its first dump.
QByteArray dump(const CMultiDoc &board)
{
    const QTemporaryDir folder;
    const QString path = folder.filePath(u"dump.dmt"_s);
    return board.SaveCopy(path) ? BytesOf(path) : QByteArray();
}

// Without python3, or when the script prints no JSON, the answer is an empty object. Callers
// notice by asking for values that an empty object lacks.
QJsonObject readApart(const QString &path)
{
    QProcess reader;
    reader.start(u"python3"_s, {SourceFile("tools/read_board.py"), path});
    reader.waitForFinished();
    return QJsonDocument::fromJson(reader.readAllStandardOutput()).object();
}

} // namespace

TEST(AnyObject, SurvivesAFileAndLooksTheSame)
{
    CMultiDoc board;
    EveryObject::Fill(board);
    const QTemporaryDir folder;
    const QString first = folder.filePath(u"a.dmt"_s), second = folder.filePath(u"b.dmt"_s);
    ASSERT_TRUE(board.SaveCopy(first));
    CMultiDoc opened;
    const Result<OpenReport> report = opened.OnOpenDocument(first);
    ASSERT_TRUE(report);
    EXPECT_EQ(report->warning, QString());
    ASSERT_TRUE(opened.SaveCopy(second));
    // The second file comes from what was read out of the first, so a field that reading drops or
    // changes shows here even where no picture would tell.
    EXPECT_EQ(BytesOf(first), BytesOf(second));
    for (int p = 0; p < EveryObject::Pages(); ++p)
        EXPECT_EQ(*renderPage(*board.GetPage(p), 30), *renderPage(*opened.GetPage(p), 30)) << p;

    // A reader that shares no code with ours finds the same.
    const QJsonObject apart = readApart(first);
    EXPECT_FALSE(apart.contains("fault"_L1)) << qPrintable(apart["fault"_L1].toString());
    // The default of -1 makes the test fail when the reader did not run at all; its empty answer
    // has no fault in it either.
    EXPECT_EQ(apart["left"_L1].toInt(-1), 0);
    ASSERT_EQ(apart["pages"_L1].toArray().size(), EveryObject::Pages());
    for (int p = 0; p < EveryObject::Pages(); ++p) {
        const QJsonArray objects = apart["pages"_L1][p]["objects"_L1].toArray();
        const QList<QByteArray> classes = EveryObject::OnPage(p);
        ASSERT_EQ(objects.size(), classes.size());
        for (int i = 0; i < classes.size(); ++i) {
            EXPECT_EQ(objects[i]["class"_L1].toString(), QString::fromLatin1(classes[i]));
            // Fill numbers the objects of each page from 1, so the object at index 0 has id 1.
            EXPECT_EQ(objects[i]["id"_L1].toInt(), i + 1);
            const QJsonObject tags = objects[i]["tags"_L1].toObject();
            // A tag that is absent reads as 0 and differs from each of the sizes expected here.
            for (const auto &[tag, size] : {std::pair(u"11"_s, 1), {u"12"_s, 4}, {u"17"_s, 1}})
                EXPECT_EQ(tags[tag].toInt(), size) << classes[i].constData();
        }
    }
}

TEST(AnyObject, TakesWhatIsTypedOrLeavesItToTheInputMethodsOfOthers)
{
    CMultiDoc board;
    EveryObject::Fill(board);
    for (int p = 0; p < EveryObject::Pages(); ++p)
        for (CDrawObj *object : board.GetPage(p)->GetObjects()) {
            // Asked before the event is sent, because the event itself may begin the editing and
            // the answer could then be another one.
            const bool takes = object->TakesTyping();
            // The text is passed as preedit text, as an input method sends it while a word is
            // still being composed; nothing is committed yet.
            QInputMethodEvent typed(u"いえ"_s, {});
            object->OnEditEvent(typed, nullptr);
            EXPECT_EQ(object->IsEditing(), takes) << object->ClassName();
        }
}

TEST(AnyObject, ACopyOfTheBoardGivesTheSameFileOnAnotherThread)
{
    CMultiDoc board;
    EveryObject::Fill(board);
    board.SlideSettings().range.first = board.GetPage(2)->GetId();
    board.SlideSettings().sounds.push_back(EveryObject::Make("CSoundObj", Rect(0, 0, 100, 100), 1));
    // Taken before page 1 is emptied below. If the copy shared its objects with the board, they
    // would be missing from what it writes.
    const std::unique_ptr<CMultiDoc> copy = board.CopyForSaving();
    const QByteArray before = dump(board);
    ASSERT_FALSE(before.isEmpty());
    board.GetPage(1)->SetObjects({});
    QByteArray written;
    // Joined at once, so the two threads do not work at the same time. What is tested is that a
    // copy made on this thread can be saved on another one.
    std::thread([&] { written = dump(*copy); }).join();
    EXPECT_EQ(written, before);
}

// The customer's board has other pages, lies in another folder, and the texture is gone there.
TEST(AnyObject, CopiedPageByPageFindsEverythingOnAnotherBoard)
{
    const QTemporaryDir folder;
    for (const QString &sub : {u"old/files"_s, u"old/絵"_s, u"new"_s})
        ASSERT_TRUE(QDir(folder.path()).mkpath(sub));
    const auto file = [&](const QString &name) { return folder.filePath(u"old/files/"_s + name); };
    QImage picture(40, 30, QImage::Format_RGB32);
    picture.fill(Qt::darkGreen);
    // The format is given to save by name, since QImage would otherwise choose it by the ending
    // and could not write a .pdf or .wav. The last name leads out of old/files into the folder
    // beside it.
    for (const QString &name :
         {u"photo.png"_s, u"texture.png"_s, u"catalogue.pdf"_s, u"click.wav"_s, u"../絵/é🏠.png"_s})
        ASSERT_TRUE(picture.save(file(name), "PNG"));

    CMultiDoc first, source, target;
    EveryObject::Fill(first);
    for (CDrawDoc *page : first.GetPages())
        for (CDrawObj *object : page->GetObjects()) {
            // Make gives a tag text to ids divisible by 4, so on a page of eight the images among
            // objects 4 and 8 get the photo and the other images stay without one.
            if (auto *image = dynamic_cast<CDrawImage *>(object); image && !object->GetTagText().isEmpty())
                (void)image->LoadPictureFile(file(u"photo.png"_s), true);
            if (object->CanFill()) {
                object->SetFillOn(true);
                object->SetFillType(FillKind::Texture);
                object->SetTextureFile(file(u"texture.png"_s));
            }
            object->Action() = {true, file(u"click.wav"_s)};
            // Objects 3 and 6 of a page go on and get a link to a file. The others keep the page
            // link from Fill, so both kinds of link are copied.
            if (object->GetId() % 3)
                continue;
            object->SetHyperLink(std::make_unique<CAppLink>());
            object->GetHyperLink()->SetTarget(file(u"catalogue.pdf"_s));
        }
    ASSERT_TRUE(first.Sounds().AddSoundFile(file(u"click.wav"_s)));
    ASSERT_TRUE(first.OnSaveDocument(folder.filePath(u"old/a.dmt"_s)));
    // The pages are copied from a board that was opened, not from the one built above, so the
    // copies start from what reading a file yields.
    ASSERT_TRUE(source.OnOpenDocument(folder.filePath(u"old/a.dmt"_s)));

    target.OnNewDocument();
    // One page more than a new board has, so that the copied pages get other indexes than in the
    // source and a link kept by index would lead astray.
    target.AddPage(u"前"_s);
    QList<const CDrawDoc *> copies;
    for (int p = 0; p < source.GetPageCount(); ++p) {
        copies += target.InsertPageObject(target.GetPageCount(), CMultiDoc::CopyPage(*source.GetPage(p)));
        target.Sounds().TakeFrom(source.Sounds());
    }
    // The indexes are asked only after the last page is in, as a later insertion could still move
    // an earlier copy.
    QList<int> places;
    for (const CDrawDoc *copy : copies)
        places += target.GetPageIndex(copy);
    ASSERT_TRUE(target.OnSaveDocument(folder.filePath(u"new/b.dmt"_s)));
    // From here on the texture and the sound can only come from what the target board saved. The
    // photo and the catalogue stay where they were.
    for (const QString &name : {u"texture.png"_s, u"click.wav"_s})
        ASSERT_TRUE(QFile::remove(file(name)));
    CMultiDoc opened;
    ASSERT_TRUE(opened.OnOpenDocument(folder.filePath(u"new/b.dmt"_s)));
    EXPECT_EQ(RenewLinkedFiles(opened).missing.join(u'\n').toStdString(), "");
    const auto opens = [](const CDrawObj &object) {
        return object.HasHyperLinks() ? object.GetHyperLink()->GetTarget().toStdString() : "nothing";
    };
    // The index of the page that an object leads to, or -1 if it has no page link.
    const auto leadsTo = [](const CMultiDoc &board, const CDrawObj &object) {
        const auto *link = dynamic_cast<const CPageLink *>(object.GetHyperLink());
        return link ? board.GetPageIndex(board.FindPage(link->GetPage())) : -1;
    };
    for (int p = 0; p < source.GetPageCount(); ++p) {
        const CDrawDoc &before = *source.GetPage(p), &after = *opened.GetPage(places[p]);
        SCOPED_TRACE(p);
        EXPECT_EQ(*renderPage(before, 30), *renderPage(after, 30));
        // The list places turns a source index into one of the target, and indexOf goes the other
        // way. If places were 2, 3, 4, the master page at index 3 of the opened board would have
        // to be the one at index 1 of the source.
        EXPECT_EQ(places.indexOf(opened.GetPageIndex(opened.GetAppliedMasterPage(&after))),
                  source.GetPageIndex(source.GetAppliedMasterPage(&before)));
        ASSERT_EQ(after.GetObjects().size(), before.GetObjects().size());
        for (int i = 0; i < before.GetObjects().size(); ++i) {
            const CDrawObj &was = *before.GetObjects()[i], &is = *after.GetObjects()[i];
            SCOPED_TRACE(is.ClassName());
            // For an object without a page link, value(-1, -1) is out of range and gives -1, so
            // its copy must have no page link either.
            EXPECT_EQ(places.value(leadsTo(source, was), -1), leadsTo(opened, is));
            EXPECT_EQ(opens(is), opens(was));
        }
    }
}

// Whoever sends a board can name any file of its reader in it, and gets it back with his corrections.
TEST(AnyObject, FilesThatAreNoPicturesAndSoundsStayOutOfTheBoard)
{
    const QTemporaryDir folder;
    const QString secret = folder.filePath(u"id_rsa"_s), sent = folder.filePath(u"a.dmt"_s);
    ASSERT_TRUE(WriteFile(secret, QByteArray("PRIVATE KEY")));
    CMultiDoc board;
    EveryObject::Fill(board);
    board.DefaultAttributes().embedAll = true;
    for (CDrawDoc *page : board.GetPages()) {
        PageSettings settings = page->Settings();
        settings.slide.soundFile = secret;
        page->SetSettings(settings);
        for (CDrawObj *object : page->GetObjects()) {
            object->SetFillOn(true);
            object->SetFillType(FillKind::Texture);
            object->Action() = {true, secret};
            object->SetTextureFile(secret);
        }
    }
    // Reaches the files that the loops above did not name, whatever kind of object or setting
    // holds them.
    VisitFiles(board, [&](UsedFile &file, const CDrawObj *) { file.path = secret; });
    ASSERT_TRUE(board.SaveCopy(sent));
    CMultiDoc opened;
    ASSERT_TRUE(opened.OnOpenDocument(sent));
    // Saved a second time by the board that was opened, because that is the file which goes back
    // to the sender.
    ASSERT_TRUE(opened.OnSaveDocument(sent));
    EXPECT_FALSE(BytesOf(sent).contains("PRIVATE KEY"));
}

TEST(AnyObject, UndoAllRedoAllGoesThroughTheSameStages)
{
    CMultiDoc board;
    EveryObject::Fill(board);
    CDrawDoc *page = board.GetPage(2);
    const EditPlace place{page, {3}};
    // Each command works on what the ones before it left and takes pages and objects by index only
    // when it runs. The third needs at least six objects on the page; a change of order can make a
    // later index invalid.
    const std::function<void()> commands[] = {
        [&] {
            page->GetObjects()[0]->SetLineColor(Qt::red);
            page->GetObjects()[0]->Invalidate();
        },
        [&] { page->GetObjects()[3]->Offset(100, 50); },
        [&] { page->Remove(page->GetObjects()[5]); },
        [&] { page->MoveObject(page->GetObjects()[0], 4); },
        [&] { board.DeletePage(board.GetPage(3)); },
        [&] { board.MakeCoverPage(board.GetPage(2)); },
        [&] { board.InsertPage(1, u"新"_s); },
        [&] {
            page->SetPaper({297, 210}, 1);
        },
    };
    // Stage 0 is the board before the first command and stage i the board after i commands, so
    // eight commands give nine stages.
    std::vector<QByteArray> stages{dump(board)};
    for (const auto &command : commands) {
        board.Undo().Begin(place, UndoScope::Board);
        command();
        board.Undo().End(TransactionEnd::Keep, 20);
        stages.push_back(dump(board));
        // A command that left the file unchanged would make the comparisons after undo and redo
        // prove nothing.
        EXPECT_NE(stages[stages.size() - 2], stages.back());
    }
    // The index is lowered before the body runs: with nine stages it goes from 7 down to 0, the
    // state that each undo must restore.
    for (size_t i = stages.size() - 1; i-- > 0;) {
        const std::optional<EditPlace> back = board.Undo().UndoRedo({page, {}}, false);
        ASSERT_TRUE(back);
        // The selection passed in is empty, so the one that comes back must be that given to
        // Begin.
        EXPECT_EQ(back->selection, place.selection);
        EXPECT_EQ(dump(board), stages[i]) << i;
    }
    for (size_t i = 1; i < stages.size(); ++i) {
        ASSERT_TRUE(board.Undo().UndoRedo({page, {}}, true));
        EXPECT_EQ(dump(board), stages[i]) << i;
    }
}

TEST(AnyObject, DamagedFilesGiveAMessageAndNeverACrash)
{
    CMultiDoc board;
    EveryObject::Fill(board);
    const QTemporaryDir folder;
    const QString path = folder.filePath(u"a.dmt"_s);
    QByteArray whole = dump(board);
    // Opening may succeed or be refused; both are fine as long as it returns. A board opened with
    // a warning must have no path name. The ASSERT leaves only this lambda, not the test.
    const auto open = [&](const QByteArray &bytes) {
        ASSERT_TRUE(WriteFile(path, bytes));
        CMultiDoc opened;
        const Result<OpenReport> report = opened.OnOpenDocument(path);
        if (report && !report->warning.isEmpty()) {
            EXPECT_EQ(opened.GetPathName(), QString());
        }
    };
    // Visits offsets 64, 640, 1216 and so on. The bound keeps the four replaced bytes inside the
    // file, so its length stays the same.
    for (qsizetype at = 64; at + 4 < whole.size(); at += 64 * 9) { // counts and lengths without end
        QByteArray inflated = whole;
        // Read as a little-endian 32-bit number these bytes are 2147483647, the largest signed
        // value.
        inflated.replace(at, 4, "\xFF\xFF\xFF\x7F");
        open(inflated);
        open(whole.left(at));
    }
}

TEST(ObjectFile, BringsAGroupToAnotherBoard)
{
    CDrawDoc source, target;
    const auto add = [&](const char *name, const Rect &place, quint16 id, int group) {
        auto object = EveryObject::Make(name, place, id);
        object->SetGroupId(group);
        source.Add(std::move(object));
    };
    // The group with id 3 spans exactly its two members, from 100, 100 to 500, 400. Object 4
    // belongs to no group and must stay behind.
    add("CDrawRect", {100, 100, 300, 200}, 1, 3);
    add("CDrawPoly", {300, 200, 500, 400}, 2, 3);
    add("CImageGroup", {100, 100, 500, 400}, 3, -1);
    add("CDrawRect", {0, 0, 50, 50}, 4, -1);
    const QTemporaryDir folder;
    const QString path = folder.filePath(u"a.pof"_s);
    // Only the group is named, yet three objects are expected in the file: saving has to add the
    // members by itself.
    ASSERT_TRUE(SaveObjectFile(source, {source.FindObject(3)}, path));
    EXPECT_EQ(ReadObjectFilePicture(path)->size(), QSize(150, 150));
    EXPECT_EQ(readApart(path)["objects"_L1].toArray().size(), 3);

    for (int i = 0; i < 3; ++i)
        target.NewObjectId(); // other ids there
    const Result<CDrawObjList> placed = ImportObjectFile(path, target, {1000, 1000});
    ASSERT_TRUE(placed);
    ASSERT_EQ(placed->size(), 1);
    const CDrawObj *group = placed->first();
    EXPECT_TRUE(group->IsImageGroup());
    EXPECT_EQ(target.GetObjects().size(), 3);
    // The members must point to the id that the group got here, not to the 3 that it had in the
    // source.
    for (const CDrawObj *object : target.GetObjects())
        EXPECT_EQ(object->GetGroupId(), object == group ? -1 : group->GetId());
    // The rectangle was first in the source and shares its upper left corner with the group, so a
    // shift by 900, 900 brings it to the point asked for.
    EXPECT_EQ(target.GetObjects()[0]->GetPositionRef().topLeft(), QPoint(1000, 1000));
}

TEST(ObjectFile, OfAnotherProgramIsRead)
{
    CDrawDoc page;
    const QString path = SourceFile("editor/document/testdata/objects-1000.pof");
    const Result<ObjectFile> file = LoadObjectFile(path, page);
    ASSERT_TRUE(file);
    ASSERT_EQ(file->objects.size(), 8u);
    EXPECT_EQ(file->objects[0]->GetText(), u"机"_s);
    EXPECT_FALSE(file->preview.isNull());
    // A file of another kind has to give an error, not an empty list of objects.
    EXPECT_FALSE(LoadObjectFile(SourceFile("README.md"), page));
}
