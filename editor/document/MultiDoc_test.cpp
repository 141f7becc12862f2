/*
 * Exercises whole boards through their public calls: pages are added, moved, deleted and undone,
 * boards are written to temporary folders and opened again, and the outcome is compared by page
 * names, page pointers or file bytes. Most cases start from a board that has a master page at
 * index 0 and an ordinary page at index 1, so the plain indexes in them count from there and shift
 * as soon as a page is inserted in front. Undo steps are driven by hand: Begin, the change, then
 * End, whose answer tells whether a step was made. Files live in a QTemporaryDir, which removes
 * them when it goes out of scope.
 */
#include "editor/document/BoardFixture.h"
#include "editor/document/BoardPreview.h"
#include "editor/document/PageRenderer.h"
#include "editor/document/ProfileInfo.h"
#include "editor/document/TemplateDesign.h"
#include "editor/drawobj/DrawObjList.h"
#include "editor/drawobj/DrawRect.h"
#include "editor/image/DrawImage.h"
#include "editor/show/MMediaObj.h"
#include "editor/text/DrawEdit.h"
#include "imaging/Picture.h"
#include "imaging/kvc/Document.h"
#include "platform/Cp932.h"
#include "platform/WriteFile.h"
#include "tests/FullDisk.h"

#include <QDir>
#include <QFile>
#include <QRandomGenerator>
#include <QTemporaryDir>

#include <gtest/gtest.h>

using namespace Qt::StringLiterals;

namespace {

// Names of the pages of all kinds in board order, master pages included, so one comparison checks
// order, number and naming together.
QStringList names(const CMultiDoc &board)
{
    QStringList names;
    for (CDrawDoc *page : board.GetPages())
        names.append(page->GetName());
    return names;
}

} // namespace

TEST(MultiDoc, NewBoardHasAMasterPageBehindItsFirstPage)
{
    NewBoard board;
    EXPECT_EQ(names(board), QStringList({u"ページ 1"_s, u"1ページ"_s}));
    EXPECT_EQ(board.GetAppliedMasterPage(board.GetPage(1)), board.GetPage(0));
    EXPECT_FALSE(board.IsModified());
}

TEST(MultiDoc, PagesKeepTheOrderOfTheirKinds)
{
    NewBoard board;
    CDrawDoc *cover = board.AddPage(u"表紙"_s);
    board.MakeCoverPage(cover);
    CDrawDoc *master = board.AddPage(u"台紙"_s);
    // The cover page went from index 2 to 1 above. This page is added at index 3 and moves to 1,
    // behind the master page that was there first, which pushes the cover page to 2.
    board.MakeMasterPage(master);
    EXPECT_EQ(names(board), QStringList({u"ページ 1"_s, u"台紙"_s, u"表紙"_s, u"1ページ"_s}));
    EXPECT_TRUE(board.IsModified());
}

TEST(MultiDoc, PagesFollowTheirMasterPage)
{
    NewBoard board;
    CDrawDoc *second = board.AddPage(u"台紙"_s);
    board.MakeMasterPage(second);
    CDrawDoc *user = board.AddPage(u"2ページ"_s);
    PageSettings settings = user->Settings();
    settings.masterPage = second->GetId();
    user->SetSettings(settings);

    // Every index drops by one: the second master page is now at 0, the first ordinary page at 1
    // and user at 2. A page names its master page by id, so user still finds its own, while the
    // page at 1 does not slip onto the one that moved up.
    ASSERT_TRUE(board.DeletePage(board.GetPage(0)));
    EXPECT_EQ(board.GetAppliedMasterPage(user), second);
    EXPECT_EQ(board.GetAppliedMasterPage(board.GetPage(1)), nullptr); // its own is gone
}

TEST(MultiDoc, LinksAndTheShowKeepTheirPagesWhateverHappensToOthers)
{
    NewBoard board;
    board.GetPage(1)->SetName(u"A"_s);
    for (const QString &name : {u"B"_s, u"C"_s, u"D"_s, u"E"_s})
        board.AddPage(name);
    // At the start of every case A to E are at indexes 1 to 5. The pointers outlast the cases that
    // delete or move these pages, because the undo steps share the pages and the undo at the end
    // of a case puts the same ones back.
    CDrawDoc *a = board.GetPage(1), *c = board.GetPage(3), *d = board.GetPage(4);
    AddTo<CDrawRect>(*a, {0, 0, 9, 9})->SetHyperLink(std::make_unique<CPageLink>(d->GetId()));
    board.SlideSettings().range = {c->GetId(), d->GetId()};
    // Name of the page that the first object of a page links to. It is empty when there is no
    // object, no page link, or no page with that id on the given board, so a dead link compares
    // equal to an empty name.
    const auto leadsTo = [](const CMultiDoc &board, const CDrawDoc &page) {
        const CDrawObj *object = page.GetObjects().value(0);
        const auto *link = object ? dynamic_cast<const CPageLink *>(object->GetHyperLink()) : nullptr;
        const CDrawDoc *target = link ? board.FindPage(link->GetPage()) : nullptr;
        return target ? target->GetName() : QString();
    };
    // First and last page of the show as one string: "CD" is a show from C to D, "DD" one that
    // consists of D alone.
    const auto show = [&] {
        return board.GetPage(board.GetFirstSlidePage())->GetName() + board.GetPage(board.GetLastSlidePage())->GetName();
    };
    struct Case
    {
        const char *what;
        std::function<void()> change;
        QString link, show;
    };
    // Changes elsewhere leave the link on D and the show from C to D. If the first page of the
    // show is moved or deleted, the show begins with the next one: without C it is "DD". If the
    // last one is deleted, it ends with the one before: without D it is "CC", and the link leads
    // nowhere.
    for (const auto &[what, change, link, shown] :
         {Case{"insert", [&] { board.InsertPage(1, u"F"_s); }, u"D"_s, u"CD"_s},
          {"cover", [&] { board.MakeCoverPage(board.GetPage(2)); }, u"D"_s, u"CD"_s},
          {"master", [&] { board.MakeMasterPage(board.AddPage(u"M"_s)); }, u"D"_s, u"CD"_s},
          {"move another", [&] { board.MovePage(a, 5); }, u"D"_s, u"CD"_s},
          {"move the first", [&] { board.MovePage(c, 1); }, u"D"_s, u"DD"_s},
          {"delete another", [&] { board.DeletePage(board.GetPage(2)); }, u"D"_s, u"CD"_s},
          {"delete the first", [&] { board.DeletePage(c); }, u"D"_s, u"DD"_s},
          {"delete the last", [&] { board.DeletePage(d); }, {}, u"CC"_s},
          {"copy", [&] { board.InsertPageObject(1, CMultiDoc::CopyPage(*a)); }, u"D"_s, u"CD"_s}}) {
        SCOPED_TRACE(what);
        board.Undo().Begin({a, {}}, UndoScope::Board);
        change();
        board.Undo().End(TransactionEnd::Keep, 20);
        // Looks at whichever pages have objects, since in the copy case the duplicate of A carries
        // the link as well as A itself. Pages without objects, such as the new master page M, are
        // passed over.
        for (int i = 1; i < board.GetPageCount(); ++i)
            if (!board.GetPage(i)->GetObjects().isEmpty()) {
                EXPECT_EQ(leadsTo(board, *board.GetPage(i)), link);
            }
        EXPECT_EQ(show(), shown);
        const QTemporaryDir folder;
        CMultiDoc opened;
        ASSERT_TRUE(board.SaveCopy(folder.filePath(u"a.dmt"_s)));
        ASSERT_TRUE(opened.OnOpenDocument(folder.filePath(u"a.dmt"_s)));
        // A is looked up by position, because the opened board has page objects of its own. The
        // position has to come from the changed board: after the insertion at 1, for example, A is
        // at index 2.
        EXPECT_EQ(leadsTo(opened, *opened.GetPage(board.GetPageIndex(a))), link);
        // Takes the change back so that the next case starts from the same order, link and show.
        ASSERT_TRUE(board.Undo().UndoRedo({a, {}}, false));
        EXPECT_EQ(leadsTo(board, *a), u"D"_s);
        EXPECT_EQ(show(), u"CD"_s);
    }

    // Elsewhere it leads to no other page, until its own comes along.
    NewBoard other;
    // Nine pages give this board a page at every index that the first board uses, so a link
    // followed by position would hit a wrong page here instead of finding none.
    while (other.GetPageCount() < 9)
        other.AddPage(u"他"_s);
    const CDrawDoc &copy = *other.InsertPageObject(1, CMultiDoc::CopyPage(*a));
    EXPECT_EQ(leadsTo(other, copy), QString());
    EXPECT_EQ(other.GetAppliedMasterPage(&copy), nullptr);
    // Goes in front of the copy of A, which moves to index 2. The reference stays good, since the
    // board holds its pages by shared pointers and only the order changes.
    other.InsertPageObject(1, CMultiDoc::CopyPage(*d));
    EXPECT_EQ(leadsTo(other, copy), u"D"_s);

    // Also when both boards were closed meanwhile, whichever came first.
    const QTemporaryDir folder;
    const QString from = folder.filePath(u"from.dmt"_s), to = folder.filePath(u"to.dmt"_s);
    for (const bool linkFirst : {true, false}) {
        ASSERT_TRUE(board.SaveCopy(from));
        NewBoard target;
        target.InsertPageObject(1, CMultiDoc::CopyPage(linkFirst ? *a : *d));
        ASSERT_TRUE(target.SaveCopy(to));
        CMultiDoc source, reopened;
        // The target is opened, saved and opened once more before the second page arrives, so
        // whatever joins link and page must survive being read and written again, not just the
        // first save.
        ASSERT_TRUE(source.OnOpenDocument(from) && reopened.OnOpenDocument(to) && reopened.SaveCopy(to) &&
                    reopened.OnOpenDocument(to));
        // Inserting at 1 pushes the earlier page to 2. The page with the link is therefore at 2
        // when it came first, and at 1 when it came after D.
        reopened.InsertPageObject(1, CMultiDoc::CopyPage(*source.GetPage(board.GetPageIndex(linkFirst ? d : a))));
        EXPECT_EQ(leadsTo(reopened, *reopened.GetPage(linkFirst ? 2 : 1)), u"D"_s) << linkFirst;
    }
}

TEST(MultiDoc, WhatIsDrawnAgainOnAMasterPageIsOnItsPagesToo)
{
    NewBoard board;
    PageSettings without = board.AddPage(u"2ページ"_s)->Settings();
    without.masterPage = PageId::None;
    board.GetPage(2)->SetSettings(without);
    QList<int> told;
    for (int i = 0; i < 3; ++i)
        QObject::connect(board.GetPage(i), &CDrawDoc::areaChanged, [&told, i] { told += i; });
    board.GetPage(0)->InvalidateArea({0, 0, 10, 10});
    // The master page reports the area itself and passes it on to page 1, which lies on it. Page 2
    // was taken off its master page and stays silent.
    EXPECT_EQ(told, QList<int>({0, 1}));
}

TEST(MultiDoc, PagesTellWhenTheirPictureChanges)
{
    NewBoard board;
    board.MakeMasterPage(board.AddPage(u"台紙"_s));
    CDrawDoc &page = *board.GetPage(2);
    CDrawObj *below = board.GetPage(0)->Add(std::make_unique<CDrawRect>(Rect(0, 0, 100, 100), nullptr));
    CDrawObj *object = page.Add(std::make_unique<CDrawRect>(Rect(0, 0, 100, 100), nullptr));
    // Clears the mark that building the board left, so that the check further down sees only what
    // the redrawing does.
    board.SetModifiedFlag(false);
    int told = 0;
    QObject::connect(&page, &CDrawDoc::pictureChanged, [&] { ++told; });

    // Both signs are required: the signal for those who listen, and a higher revision for those
    // who compare later. The counter starts from 0 for each change, so earlier signals do not
    // count.
    const auto changes = [&](const std::function<void()> &change) {
        const auto before = page.GetRevision();
        told = 0;
        change();
        return told > 0 && page.GetRevision() > before;
    };
    EXPECT_TRUE(changes([&] { object->SetFillColor(Qt::red), object->Invalidate(); }));
    // The object is on the master page at index 0; the page under test, at index 2, has to report
    // it because it shows that master page.
    EXPECT_TRUE(changes([&] { below->SetAngle(45), below->Invalidate(); }));
    EXPECT_FALSE(board.IsModified()); // previews go this way too
    EXPECT_TRUE(changes([&] {
        PageSettings settings = page.Settings();
        settings.masterPage = PageId::None;
        page.SetSettings(settings);
    }));
    EXPECT_FALSE(changes([&] { below->Invalidate(); })); // lies behind it no more
}

TEST(MultiDoc, NewPagesGetAFreeName)
{
    NewBoard board;
    board.AddPage(u"2ページ"_s);
    EXPECT_EQ(board.GetNewPageName(), u"3ページ"_s);
    board.GetPage(2)->SetName(u"3ページ目"_s);
    // A name that only begins with 3ページ takes the number 3 as well, and the 2 that the renaming
    // set free is not used again.
    EXPECT_EQ(board.GetNewPageName(), u"4ページ"_s);
}

TEST(MultiDoc, SettingsSurviveAFile)
{
    CMultiDoc board;
    // With a cover page the order is master page 0, cover page 1, first ordinary page 2; the
    // settings below go to the last of these.
    board.OnNewDocument({}, true);
    PageSettings s = board.GetPage(2)->Settings();
    // A hard name for text in code page 932: the second byte of ソ there is that of a backslash,
    // and the house has no code in it at all.
    s.name = u"表紙ソ① 🏠"_s;
    s.back.color = QColor(1, 2, 3);
    s.back.back = {PageBackground::Gradation, true, {GradationKind::Circle, Qt::red, Qt::blue, 30}};
    s.back.grid.spacingX = 5;
    s.guides = {{true, {2100, 0}, true}, {false, {0, 180}, false}};
    s.slide.soundFile = u"c:\\sound\\a.wav"_s;
    s.slide.slidePage = false;
    s.exclusiveButtons = {{3, 4}, {5}};
    s.frameOrder = {3, 1, 2};
    s.gridOffset = {12, 34};
    board.GetPage(2)->SetSettings(s);
    board.PlanInfo().texts = QStringList(19);
    board.PlanInfo().texts[3] = u"\"A\",\"B\","_s;
    board.DefaultAttributes().guides = {{false, {0, 50}, true}};

    const QTemporaryDir folder;
    const QString first = folder.filePath(u"a.dmt"_s), second = folder.filePath(u"b.dmt"_s);
    ASSERT_TRUE(board.OnSaveDocument(first));
    EXPECT_FALSE(board.IsModified());
    EXPECT_TRUE(BytesOf(first).startsWith("Serialize Version Exist\xE8\x03"));

    CMultiDoc copy;
    const Result<OpenReport> opened = copy.OnOpenDocument(first);
    ASSERT_TRUE(opened) << qPrintable(opened.error().text);
    EXPECT_EQ(opened->warning, QString());
    ASSERT_EQ(copy.GetPageCount(), 3);
    // s still holds the master page id of the first board. The opened board is expected to refer
    // to its own page 0, so the id is exchanged before everything else is compared.
    s.masterPage = copy.GetPage(0)->GetId();
    EXPECT_EQ(copy.GetPage(2)->Settings(), s);
    EXPECT_TRUE(copy.GetPage(1)->IsCoverPage());
    EXPECT_EQ(copy.PlanInfo(), board.PlanInfo());
    EXPECT_EQ(copy.DefaultAttributes().guides, board.DefaultAttributes().guides);
    EXPECT_EQ(copy.GetTitle(), u"a.dmt"_s);
    // Saving what was just read must give the same bytes, which also catches values that the
    // comparisons above leave out.
    ASSERT_TRUE(copy.OnSaveDocument(second));
    EXPECT_EQ(BytesOf(first), BytesOf(second));

    // The printer name belongs to the running program only: it can be set on a page but is empty
    // after the file is opened again.
    s.back.printerName = u"the default one of that day"_s;
    copy.GetPage(2)->SetSettings(s);
    ASSERT_TRUE(copy.OnSaveDocument(first));
    ASSERT_TRUE(copy.OnOpenDocument(first));
    EXPECT_EQ(copy.GetPage(2)->GetBackInfo().printerName, QString());
}

TEST(MultiDoc, FailedOrCancelledSaveLeavesTheOldFile)
{
    const QTemporaryDir folder;
    const QString path = folder.filePath(u"a.dmt"_s);
    NewBoard board;
    ASSERT_TRUE(board.OnSaveDocument(path));
    const QByteArray before = BytesOf(path);

    board.AddPage(u"2ページ"_s);
    // Goes on while done is 0 and answers false from 1 on, which cancels the save after it has
    // begun.
    const Result<> cancelled = board.OnSaveDocument(path, [](int done, int) { return done < 1; });
    ASSERT_FALSE(cancelled);
    EXPECT_TRUE(cancelled.error().is(ErrorCode::Cancelled));
    EXPECT_TRUE(board.IsModified());
    EXPECT_EQ(BytesOf(path), before);
    EXPECT_FALSE(board.OnSaveDocument(folder.filePath(u"missing/a.dmt"_s)));
    // Neither the cancelled save nor the one into a folder that does not exist may leave a
    // half-written file beside the board.
    EXPECT_EQ(QDir(folder.path()).entryList(QDir::Files), QStringList(u"a.dmt"_s));
}

#ifdef Q_OS_UNIX
TEST(MultiDoc, ADiskWithoutRoomForTheEndOfABoardIsCalledFull)
{
    const QTemporaryDir folder;
    const QString path = folder.filePath(u"a.dmt"_s);
    NewBoard board;
    QImage noise(300, 300, QImage::Format_RGB32); // what follows the picture waits in memory until the end
    // The fixed seed gives the same picture in every run, and noise hardly compresses. Pixels of
    // this format take 4 bytes and rows need no padding, so 300 * 300 values fill the whole
    // buffer.
    QRandomGenerator(1).fillRange(reinterpret_cast<quint32 *>(noise.bits()), noise.width() * noise.height());
    auto image = std::make_unique<CDrawImage>(Rect(0, 0, 500, 500), board.GetPage(1));
    ASSERT_TRUE(image->ImportDib(noise));
    board.GetPage(1)->Add(std::move(image));
    ASSERT_TRUE(board.SaveCopy(path));
    const QByteArray before = BytesOf(path);
    // The limit holds only inside the lambda, one byte short of what the same board needed a
    // moment ago; it is lifted before the old file is read again.
    const Result<> saved = [&] {
        const FullDisk disk(before.size() - 1);
        return board.SaveCopy(path);
    }();
    EXPECT_TRUE(!saved && saved.error().is(ErrorCode::DiskFull));
    EXPECT_EQ(BytesOf(path), before);
    EXPECT_EQ(QDir(folder.path()).entryList(QDir::Files), QStringList(u"a.dmt"_s));
}
#endif

TEST(MultiDoc, ABoardThatIsOpenedAndSavedStaysTheSameFile)
{
    const QTemporaryDir folder;
    const QString photo = folder.filePath(u"photo.png"_s), path = folder.filePath(u"a.dmt"_s);
    QImage image(900, 900, QImage::Format_RGB32);
    for (int y = 0; y < image.height(); ++y)
        for (int x = 0; x < image.width(); ++x)
            image.setPixel(x, y, qRgb(x * y % 251, x * 7 % 256, y * 5 % 256));
    ASSERT_TRUE(image.save(photo));
    CMultiDoc board;
    board.OnNewDocument({}, true);
    CDrawDoc &page = *board.GetFirstShownPage();
    auto object = std::make_unique<CDrawImage>(Rect(), &page);
    ASSERT_TRUE(object->PlacePictureFile(photo, {100, 100}, false));
    page.Add(std::move(object));
    ASSERT_TRUE(board.OnSaveDocument(path));
    const QByteArray saved = BytesOf(path);

    CMultiDoc opened;
    ASSERT_TRUE(opened.OnOpenDocument(path));
    ASSERT_TRUE(renderPageInto(*opened.GetFirstShownPage(), {450, 450})); // other copies of the photo are at hand now
    const QString copy = folder.filePath(u"b.dmt"_s);
    ASSERT_TRUE(opened.OnSaveDocument(copy));
    // Rendering at 450 by 450 must not let a smaller version of the 900 by 900 photo into the
    // file. As EXPECT_TRUE gets just the outcome, a failure does not print two whole files.
    EXPECT_TRUE(BytesOf(copy) == saved);
    ASSERT_TRUE(opened.OnSaveDocument(path));
    EXPECT_TRUE(BytesOf(path) == saved);
}

TEST(MultiDoc, APhotographBehindAPageIsKeptAsJpegAndShownToOthersAsSmallDib)
{
    const QTemporaryDir folder;
    const QString path = folder.filePath(u"a.dmt"_s);
    QImage image(3000, 2000, QImage::Format_RGB32);
    image.fill(Qt::darkCyan);
    CMultiDoc board;
    board.OnNewDocument({}, true);
    PageSettings settings = board.GetFirstShownPage()->Settings();
    settings.back.back.kind = PageBackground::Image;
    settings.back.image = picture::encode(image, PictureKind::Jpeg).value_or(QByteArray());
    board.GetFirstShownPage()->SetSettings(settings);
    ASSERT_TRUE(board.OnSaveDocument(path));
    QByteArray saved = BytesOf(path);
    // At 3 bytes a pixel, 3000 by 2000 pixels take 18,000,000 bytes, so a file under 3,000,000
    // cannot hold the full picture as a bitmap.
    EXPECT_LT(saved.size(), 3'000'000);
    CMultiDoc opened;
    ASSERT_TRUE(opened.OnOpenDocument(path));
    // The small bitmap is in the file too, but the board opens with the full-size JPEG as long as
    // the two belong together.
    EXPECT_EQ(opened.GetFirstShownPage()->GetBackgroundImage().size(), image.size());
    ASSERT_TRUE(opened.OnSaveDocument(path));
    EXPECT_TRUE(BytesOf(path) == saved);

    // The length is given because the bytes contain zeros, at the first of which a QByteArray made
    // from the bare literal would end.
    const QByteArray dib("\x28\0\0\0\x20\x03\0\0", 8); // 800 pixels wide
    ASSERT_NE(saved.indexOf(dib), -1);
    // Byte 1000 lies well behind the 40 bytes of the bitmap header, so the picture keeps its size
    // and only its pixels differ.
    saved[saved.indexOf(dib) + 1000] = 0; // another program chose another picture
    ASSERT_TRUE(WriteFile(path, saved));
    CMultiDoc changed;
    ASSERT_TRUE(changed.OnOpenDocument(path));
    // A bitmap that no longer matches the JPEG wins, at its own width of 800, so what the other
    // program chose is not covered by the old photograph.
    EXPECT_EQ(changed.GetFirstShownPage()->GetBackgroundImage().width(), 800);
}

TEST(MultiDoc, ASaveRemovesWhatAKilledOneLeft)
{
    const QTemporaryDir folder;
    const QStringList others{u"a.dmt.backup"_s, u"a.dmt.saving-2"_s, u"b.dmt.saving-1"_s};
    for (const QString &name : others + QStringList(u"a.dmt.saving-1"_s)) {
        QFile file(folder.filePath(name));
        ASSERT_TRUE(file.open(QIODevice::WriteOnly));
        // Only the name that ends in 2 gets the present time, like that of a save still under way;
        // the others are an hour old. The time can be set only while the file is open.
        const bool running = name.endsWith(u'2');
        ASSERT_TRUE(file.setFileTime(QDateTime::currentDateTime().addSecs(running ? 0 : -3600),
                                     QFileDevice::FileModificationTime));
    }
    NewBoard board;
    ASSERT_TRUE(board.OnSaveDocument(folder.filePath(u"a.dmt"_s)));
    // Just a.dmt.saving-1 goes: it has the name of this board and is old. The backup is no remnant
    // of a save, saving-2 is too fresh, and the third belongs to another board.
    EXPECT_EQ(QDir(folder.path()).entryList(QDir::Files), QStringList(u"a.dmt"_s) + others);
}

TEST(MultiDoc, ABoardMayHaveAsLongANameAsTheDiskTakes)
{
    const QTemporaryDir folder;
    // In UTF-8 each of these characters takes 3 bytes, so the name has 83 * 3 + 4 = 253 of the 255
    // that file systems commonly allow. A temporary name made by adding .saving-1 would no longer
    // fit. The second save also has to replace an existing file.
    const QString path = folder.filePath(QString(83, u'長') + u".dmt"_s);
    NewBoard board;
    for (int save = 0; save < 2; ++save) {
        const Result<> saved = board.OnSaveDocument(path);
        EXPECT_TRUE(saved) << qPrintable(saved.error().text);
    }
}

TEST(MultiDoc, WhatAPageCannotHoldIsFoundWhenItIsOpened)
{
    const QTemporaryDir folder;
    const QString path = folder.filePath(u"a.dmt"_s);
    CMultiDoc board, opened;
    board.OnNewDocument();
    CDrawDoc &page = *board.GetPage(1);
    AddTo<CDrawRect>(page, {0, 0, 100, 100})->SetGroupId(10); // which is not there
    ASSERT_TRUE(board.SaveCopy(path));
    EXPECT_EQ(opened.OnOpenDocument(path)->warning, QString());
    // A group number that leads to no group is dropped on opening, without a warning, as nothing
    // of the page is lost.
    EXPECT_FALSE(opened.GetPage(1)->GetObjects().first()->IsGrouped()) << "else the next object is its group";
    page.SetName(QString(100'000, u'あ'));
    ASSERT_TRUE(board.SaveCopy(path));
    ASSERT_TRUE(opened.OnOpenDocument(path));
    EXPECT_LT(opened.GetPage(1)->GetName().size(), 1000) << "a tab would measure it for minutes";

    PageSettings settings = page.Settings();
    settings.imageOrder = QByteArray("\xFF\xFF\0\0\x09\0CDrawRect",
                                     15); // where a wrong length made the record part of it
    page.SetSettings(settings);
    ASSERT_TRUE(board.SaveCopy(path));
    EXPECT_NE(opened.OnOpenDocument(path)->warning, QString());
    // The opened board now holds only what could be read. Written again it must open without a
    // warning, or users would be told of the same damage each time.
    ASSERT_TRUE(opened.SaveCopy(path));
    EXPECT_EQ(opened.OnOpenDocument(path)->warning, QString()) << "what was rescued is whole";
}

TEST(MultiDoc, LinkedFilesAreFoundAfterASaveElsewhere)
{
    const QTemporaryDir folder;
    QDir(folder.path()).mkpath(u"元/写真"_s);
    QDir(folder.path()).mkpath(u"先"_s);
    const QString file = folder.filePath(u"元/写真/庭.txt"_s);
    // Opening creates the empty file, and the temporary QFile closes it at the end of the
    // statement; the test needs only that it exists.
    ASSERT_TRUE(QFile(file).open(QIODevice::WriteOnly));
    const QString first = folder.filePath(u"元/a.dmt"_s), second = folder.filePath(u"先/a.dmt"_s);
    const auto linked = [](const CMultiDoc &board) { return board.GetPage(1)->GetObjects().first(); };

    NewBoard board;
    board.GetPage(1)->Add(std::make_unique<CSoundObj>())->SetTagText(file);
    ASSERT_TRUE(board.OnSaveDocument(first));
    CMultiDoc moved;
    ASSERT_TRUE(moved.OnOpenDocument(first));
    EXPECT_EQ(linked(moved)->GetWorkingFilePath(), file);
    // The path is stored relative to the folder of the board, with a backslash and in code page
    // 932, so board and files can move together.
    EXPECT_TRUE(BytesOf(first).contains(Cp932::encode(u"写真\\庭.txt"_s)));
    EXPECT_FALSE(BytesOf(first).contains(Cp932::encode(u"元/写真"_s)));
    // The board goes to another folder while the linked file stays. The relative path of the first
    // save would lead into 先/写真 from there, so the link has to be written anew for the new place.
    ASSERT_TRUE(moved.OnSaveDocument(second));
    EXPECT_EQ(linked(moved)->GetWorkingFilePath(), file);
    CMultiDoc again;
    ASSERT_TRUE(again.OnOpenDocument(second));
    EXPECT_EQ(linked(again)->GetWorkingFilePath(), file);
}

TEST(MultiDoc, SlideFilesBringPicturesOfTheirPages)
{
    const QTemporaryDir folder;
    CMultiDoc board, slides, plain;
    board.OnNewDocument();
    // The same board goes out twice, and only the extension decides whether the pages get pictures
    // 1080 pixels high.
    ASSERT_TRUE(board.SaveCopy(folder.filePath(u"a.dms"_s)));
    ASSERT_TRUE(board.SaveCopy(folder.filePath(u"a.dmt"_s)));
    ASSERT_TRUE(slides.OnOpenDocument(folder.filePath(u"a.dms"_s)));
    ASSERT_TRUE(plain.OnOpenDocument(folder.filePath(u"a.dmt"_s)));
    EXPECT_EQ(QImage::fromData(slides.GetPage(1)->Settings().slide.slidePicture).height(), 1080);
    EXPECT_TRUE(plain.GetPage(1)->Settings().slide.slidePicture.isEmpty());
}

TEST(MultiDoc, PreviewNamesThePagesThatItShows)
{
    CMultiDoc board;
    board.OnNewDocument({}, true);
    board.DefaultAttributes().previewAllPages = true;
    const Result<kvc::Document> preview = kvc::read(BuildPreview(board));
    ASSERT_TRUE(preview);
    QStringList shown;
    for (const kvc::Page &page : preview->pages)
        shown.append(page.name);
    // The name of the cover comes twice, first for a square picture of 320 by 320 and then for the
    // page itself, followed by the ordinary page. The master page gets no entry of its own.
    EXPECT_EQ(shown, QStringList({u"表紙_ページ 1"_s, u"表紙_ページ 1"_s, u"1ページ"_s}));
    EXPECT_EQ(preview->pages[0].size, QSize(320, 320));
}

TEST(MultiDoc, TemplateDesignIsACopyWithoutOrdinaryPages)
{
    const QTemporaryDir folder;
    CMultiDoc board;
    board.OnNewDocument({}, true);
    board.AddPage(u"2ページ"_s);
    const QString design = folder.filePath(u"a.tmd"_s);
    ASSERT_TRUE(board.OnSaveDocument(design));
    // A design lacks the ordinary pages, so the board is not saved by it: it stays modified and
    // takes no name. Otherwise it could be closed without a question and 2ページ would be lost.
    EXPECT_TRUE(board.IsModified());
    EXPECT_EQ(board.GetPathName(), QString());
    CMultiDoc opened;
    ASSERT_TRUE(opened.OnOpenDocument(design));
    EXPECT_EQ(opened.GetNormalPageCount(), 0);
    EXPECT_EQ(opened.GetPageCount(), 2);
    opened.GetPage(0)->SetName(u"台紙"_s);
    ASSERT_TRUE(opened.OnSaveDocument(design)); // the design itself is being edited
    EXPECT_FALSE(opened.IsModified());
}

TEST(MultiDoc, ATemplateDesignBringsItsCoverAndMasterPages)
{
    CMultiDoc board, design;
    board.OnNewDocument();
    design.OnNewDocument({}, true);
    design.MakeMasterPage(design.AddPage(u"台紙"_s));
    design.GetCoverPage(0)->SetName(u"表紙"_s);
    const BACKINFO a3 = board.GetPage(1)->GetBackInfo();
    for (CDrawDoc *page : design.GetPages())
        page->SetPaper({210, 297}, 0);
    // Page 1 of the design is its second master page, 台紙; its link to the cover page must be
    // carried over to the copies.
    design.GetPage(1)
        ->Add(std::make_unique<CDrawRect>(Rect(0, 0, 9, 9), design.GetPage(1)))
        ->SetHyperLink(std::make_unique<CPageLink>(design.GetCoverPage(0)->GetId()));
    TakeTemplateDesign(board, design);
    // The link has to name the cover page as it is on the board, not the one that stayed in the
    // design.
    const auto *home = dynamic_cast<CPageLink *>(board.GetPage(1)->GetObjects().value(0)->GetHyperLink());
    EXPECT_EQ(home->GetPage(), board.GetCoverPage(0)->GetId());
    EXPECT_EQ(names(board), QStringList({u"ページ 1"_s, u"台紙"_s, u"表紙"_s, u"1ページ"_s}));
    // The design was set to 210 by 297 above, yet its cover page takes the paper that the board
    // already had.
    EXPECT_EQ(board.GetCoverPage(0)->GetBackInfo().paper, a3.paper);
    EXPECT_EQ(board.GetAppliedMasterPage(board.GetPage(3)), board.GetPage(0));

    // Fewer master pages than the number that a page has, and no cover page.
    PageSettings settings = board.GetPage(3)->Settings();
    settings.masterPage = board.GetPage(1)->GetId();
    board.GetPage(3)->SetSettings(settings);
    NewBoard small;
    TakeTemplateDesign(board, small);
    EXPECT_EQ(names(board), QStringList({u"ページ 1"_s, u"表紙"_s, u"1ページ"_s}));
    // The page used the second master page, and the new design brings only one. It then has none,
    // rather than quietly changing to the first. The cover page of the board stays, as the design
    // has none to put in its place.
    EXPECT_EQ(board.GetPage(2)->Settings().masterPage, PageId::None);
}

TEST(MultiDoc, ATemplateDesignLiesOnThePaperOfTheBoardAsOnItsOwn)
{
    NewBoard design;
    CDrawDoc &sheet = *design.GetPage(0);
    sheet.SetPaper({420, 297}, 1);
    // Positions count ten to a unit of paper width, so this bar of 4200 spans the sheet of 420
    // from edge to edge.
    AddTo<CDrawRect>(sheet, {0, 0, 4200, 80});
    AddTo<CDrawRect>(sheet, {200, 2900, 4000, 2900}, ObjectKind::Line);
    AddTo<CDrawImage>(sheet, {3800, 100, 4000, 200});
    auto *text = AddTo<CDrawEdit>(sheet, {200, 2500, 4000, 2800});
    text->SetText(u"会社 住所"_s);
    CVectText sizes = text->GetVectText();
    sizes.SetSelection({0, 2});
    // Only the first two characters get size 40; the rest keep a smaller one, which shows below
    // whether the sizes are scaled in proportion.
    sizes.SetCharAttributes({.size = 40});
    text->SetVectText(sizes);
    auto *title = AddTo<CDrawEdit>(sheet, {200, 1000, 200, 1000});
    title->SetText(u"リビングのあかり"_s);
    struct Case
    {
        QSize paper;
        QList<Rect> places;
        int largest;
    };
    // At half the width the bar becomes 2100 wide but stays 80 high, and the picture shrinks from
    // 200 by 100 to 100 by 50 around its middle at height 150, hence 125 to 175. At double the
    // width positions spread, but picture and text keep their size: the middle of the picture goes
    // from 3900 to 7800, hence 7700 to 7900. The empty fourth place is not compared.
    for (const Case &c : {Case{{420, 297}, {{0, 0, 4200, 80}, {200, 2900, 4000, 2900}, {3800, 100, 4000, 200}, {}}, 40},
                          {{210, 297}, {{0, 0, 2100, 80}, {100, 2900, 2000, 2900}, {1900, 125, 2000, 175}, {}}, 20},
                          {{840, 297}, {{0, 0, 8400, 80}, {400, 2900, 8000, 2900}, {7700, 100, 7900, 200}, {}}, 40}}) {
        NewBoard board;
        for (CDrawDoc *page : board.GetPages())
            page->SetPaper(c.paper, page->GetBackInfo().orientation);
        TakeTemplateDesign(board, design);
        const CDrawObjList &objects = board.GetPage(0)->GetObjects();
        for (int i = 0; i < 3; ++i)
            EXPECT_EQ(objects[i]->GetPositionRef(), c.places[i]) << c.paper.width() << " " << i;
        const auto &scaled = dynamic_cast<const CDrawEdit &>(*objects[3]);
        EXPECT_EQ(scaled.GetVectText().Chars()[0].m_size, c.largest);
        EXPECT_LT(scaled.GetVectText().Chars()[3].m_size, c.largest);
        EXPECT_TRUE(Rect({}, c.paper * 10).contains(scaled.GetPositionRef()));
        EXPECT_LE(objects[4]->GetPositionRef().height(), title->GetPositionRef().height()) << "still one line";
    }
}

TEST(MultiDoc, UndoBringsBackPagesAndSettings)
{
    NewBoard board;
    CDrawDoc *page = board.GetPage(1);
    const EditPlace place{page, {}};
    for (const std::function<void()> &command :
         {std::function([&] { board.AddPage(u"2ページ"_s); }), std::function([&] { page->SetName(u"新しい名前"_s); }),
          std::function([&] { board.DeletePage(page); })}) {
        board.Undo().Begin(place, UndoScope::Board);
        command();
        EXPECT_EQ(board.Undo().End(TransactionEnd::Keep, 20), CUndoDataPool::Outcome::Step);
    }
    const QStringList last = names(board);

    // The last command deleted page, so the first undo starts from the page now at index 1. Once
    // that page is back, place can be used again.
    ASSERT_TRUE(board.Undo().UndoRedo({board.GetPage(1), {}}, false));
    EXPECT_EQ(names(board), QStringList({u"ページ 1"_s, u"新しい名前"_s, u"2ページ"_s}));
    board.Undo().UndoRedo(place, false);
    EXPECT_EQ(names(board)[1], u"1ページ"_s);
    board.Undo().UndoRedo(place, false);
    EXPECT_EQ(board.GetPageCount(), 2);
    EXPECT_FALSE(board.Undo().UndoRedo(place, false));
    // Redoing all three steps ends with the deletion of page. place still points to it, which
    // holds because the undo steps keep deleted pages alive.
    for (int i = 0; i < 3; ++i)
        EXPECT_TRUE(board.Undo().UndoRedo(place, true));
    EXPECT_EQ(names(board), last);
}

TEST(MultiDoc, UndoShowsAPageThatItChanges)
{
    NewBoard board;
    for (int i = 2; i < 6; ++i)
        board.AddPage(u"%1ページ"_s.arg(i));
    const auto at = [&](int page) { return EditPlace{board.GetPage(page), {}}; };
    struct Case
    {
        QList<int> changed;
        int commandAt, undoneAt, shown;
    };
    // A changed page that is in view stays in view: undone at 4, page 4 is shown. From a page that
    // the step did not touch, the first changed one is shown: from 1 or 2 that is page 3, and in
    // the last case page 1.
    for (const auto &[changed, commandAt, undoneAt, shown] :
         {Case{{3, 4}, 1, 4, 4}, {{3, 4}, 1, 1, 3}, {{3, 4}, 1, 2, 3}, {{1, 4}, 1, 2, 1}}) {
        board.Undo().Begin(at(commandAt), UndoScope::Board);
        for (const int page : changed)
            AddTo<CDrawRect>(*board.GetPage(page), {0, 0, 100, 100});
        board.Undo().End(TransactionEnd::Keep, 20);
        for (const bool redo : {false, true})
            EXPECT_EQ(board.Undo().UndoRedo(at(undoneAt), redo)->page, board.GetPage(shown)) << undoneAt << redo;
    }
}

TEST(MultiDoc, TheChangedMarkFollowsTheSavedState)
{
    NewBoard board;
    CDrawDoc *page = board.GetPage(1);
    const auto rename = [&](const QString &name) {
        board.Undo().Begin({page, {}}, UndoScope::Page);
        // The name contains the position of the letter, so two changes in one run differ and each
        // makes a step.
        page->SetName(name);
        board.Undo().End(TransactionEnd::Keep, 20);
    };
    // u, r: undo, redo; s: saved; c: a change; o: an option, which undo does not bring back. After each: changed or
    // not.
    const auto run = [&](const char *steps) {
        QByteArray changed;
        for (const char *step = steps; *step; ++step) {
            if (*step == 'u' || *step == 'r')
                board.Undo().UndoRedo({page, {}}, *step == 'r');
            else if (*step == 'c')
                rename(u"名前%1"_s.arg(step - steps));
            else
                board.SetModifiedFlag(*step == 'o');
            changed += board.IsModified() ? '*' : '-';
        }
        return changed;
    };
    // The runs build on each other, as board and history carry over. Here the undo returns to the
    // unmodified start, the redo leaves it, and the last undo returns again.
    EXPECT_EQ(run("curu"), "*-*-");
    // The save comes after two changes, so both undos lead away from it, the first redo is still
    // one short, and the second one is back at it.
    EXPECT_EQ(run("ccsuurr"), "**-***-") << "saved in the middle of the history";
    EXPECT_EQ(run("uc"), "**");
    EXPECT_EQ(run("uu"), "**") << "another change took the place of the saved one";
    // The option set by o is not part of the history, so undoing the change leaves the mark on.
    EXPECT_EQ(run("scou"), "-***");
    EXPECT_EQ(run("scxu"), "-*-*");
    board.Undo().Begin({page, {}}, UndoScope::Page); // a command that changes nothing
    EXPECT_EQ(board.Undo().End(TransactionEnd::Keep, 20), CUndoDataPool::Outcome::Nothing);
    EXPECT_TRUE(board.IsModified());
    // The empty command has kept the redo step, and redoing it returns to the state that x marked
    // as saved.
    EXPECT_EQ(run("r"), "-");
}

TEST(MultiDoc, HiddenPagesDoNotStandForTheBoard)
{
    NewBoard board;
    board.AddPage(u"2ページ"_s);
    const auto show = [&](int page, bool shown) {
        PageSettings settings = board.GetPage(page)->Settings();
        settings.slide.slidePage = shown;
        board.GetPage(page)->SetSettings(settings);
    };
    EXPECT_EQ(board.GetFirstShownPage(), board.GetPage(1));
    show(1, false);
    EXPECT_EQ(board.GetFirstShownPage(), board.GetPage(2));
    show(2, false);
    // With every page hidden, the first ordinary page stands in, not the master page at index 0
    // and not nothing.
    EXPECT_EQ(board.GetFirstShownPage(), board.GetPage(1)) << "all are hidden";
}

TEST(MultiDoc, ChangesInsideEachOtherAreOneStep)
{
    using Outcome = CUndoDataPool::Outcome;
    NewBoard board;
    CDrawDoc *page = board.GetPage(1);
    CUndoDataPool &undo = board.Undo();
    const EditPlace place{page, {}};
    undo.Begin(place, UndoScope::Page);
    // The inner change covers the whole board while the outer one covers only a page; the step
    // that results must still bring back the number of pages.
    undo.Begin(place, UndoScope::Board);
    board.AddPage(u"2ページ"_s);
    EXPECT_EQ(undo.End(TransactionEnd::Keep, 20), Outcome::Inner);
    page->SetName(u"新しい名前"_s);
    EXPECT_EQ(undo.End(TransactionEnd::Keep, 20), Outcome::Step);
    // One undo takes back both the new page and the new name, and no further step is left.
    ASSERT_TRUE(undo.UndoRedo(place, false));
    EXPECT_EQ(names(board)[1], u"1ページ"_s);
    EXPECT_EQ(board.GetPageCount(), 2);
    EXPECT_FALSE(undo.CanUndo());

    undo.Begin(place, UndoScope::Page);
    EXPECT_EQ(undo.End(TransactionEnd::Keep, 20), Outcome::Nothing);
    EXPECT_FALSE(undo.CanUndo());
    EXPECT_TRUE(undo.CanRedo()) << "what changes nothing leaves the steps alone";

    // An inner change that is given up takes the whole back, once the outer one ends.
    undo.Begin(place, UndoScope::Page);
    page->SetName(u"外側"_s);
    undo.Begin(place, UndoScope::Page);
    EXPECT_EQ(undo.End(TransactionEnd::Restore, 20), Outcome::Inner);
    // Keep is overruled by the inner Restore. End only reports this; the pages change back when
    // the caller goes on to TakeBackLast.
    EXPECT_EQ(undo.End(TransactionEnd::Keep, 20), Outcome::TakeBack);
    ASSERT_TRUE(undo.TakeBackLast());
    EXPECT_EQ(names(board)[1], u"1ページ"_s);
}
