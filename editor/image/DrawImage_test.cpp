/*
 * Checks picture objects on a board from the outside: size, crop, links, replacement, pages,
 * effects, frames, saving and drawing. The fixture makes a new board, a page and a JPEG file for
 * each test, and is itself the EditHost, so the questions, messages and undo steps of an edit land
 * in its fields. Tests change an object and then look at its numbers or at pixels, of the whole
 * page through Rendered or of one object through onScreen. Screen copies come from a single
 * DisplayCopies that outlives a test and arrive through the event loop, so tests that look at them
 * wait first.
 */
#include "editor/document/MultiDoc.h"
#include "editor/document/PageRenderer.h"
#include "editor/document/ProfileInfo.h"
#include "editor/drawobj/DrawRect.h"
#include "editor/drawobj/EditHost.h"
#include "editor/drawobj/ObjectFixture.h"
#include "editor/drawobj/PropInfo.h"
#include "editor/image/DrawImage.h"
#include "editor/image/FrameImage.h"
#include "imaging/DisplayCopies.h"
#include "imaging/KvcFile.h"
#include "imaging/effects/Effects.h"
#include "platform/DropInfo.h"

#include <QCoreApplication>
#include <QDateTime>
#include <QElapsedTimer>
#include <QFile>
#include <QTemporaryDir>

#include <gtest/gtest.h>

using namespace Qt::StringLiterals;

namespace {

// The blue quarter at the top left makes a turned, mirrored or cropped picture tell its
// orientation by a single pixel. With the default size it covers columns 0 to 499 and rows 0 to
// 249.
QImage photo(QSize size = {1000, 500}, const QColor &color = QColor(200, 120, 40))
{
    QImage image(size, QImage::Format_RGB32);
    image.fill(color);
    QPainter(&image).fillRect(0, 0, size.width() / 2, size.height() / 2, Qt::blue);
    return image;
}

// A board with a page, a folder of pictures, and someone who answers questions.
class DrawImage : public testing::Test, protected EditHost
{
protected:
    void SetUp() override
    {
        board.OnNewDocument();
        page = board.GetFirstShownPage();
        jpeg = folder.filePath(u"photo.jpg"_s);
        ASSERT_TRUE(picture::save(photo(), jpeg));
    }
    // The page owns the object, the returned pointer only borrows it. A failed placing is reported
    // but the object is still returned, so a test goes on with an object that has no picture.
    CDrawImage *Place(const QString &path, bool linked)
    {
        auto *image = static_cast<CDrawImage *>(page->Add(std::make_unique<CDrawImage>(Rect(), page)));
        EXPECT_TRUE(image->PlacePictureFile(path, {100, 200}, linked));
        return image;
    }
    // An inch is 254 units, so 50.8 dots per inch give 254 / 50.8 = 5 units a pixel. Probes in
    // units are therefore divided by 5. A failed rendering gives a null image.
    QImage Rendered()
    {
        const QImage image = renderPage(*page, 50.8).value_or(QImage()); // a pixel is 5 units
        return image;
    }
    // Keeps the question for the test to look at and gives the prepared answer, which is empty
    // unless the test has set one.
    std::optional<QString> ChooseFile(const FileQuestion &question) override
    {
        asked = question;
        return answer;
    }
    void ShowMessage(const QString &text) override { messages.append(text); }
    // Only edits that are kept count; a transaction that ends in another way leaves the number as
    // it was.
    void EndTransaction(TransactionEnd how) override { undoSteps += how == TransactionEnd::Keep; }

    // Declared before the board, so it is destroyed after it and the files outlast the objects
    // that were made from them.
    QTemporaryDir folder;
    CMultiDoc board;
    CDrawDoc *page = nullptr;
    QString jpeg;
    FileQuestion asked;
    std::optional<QString> answer;
    QStringList messages;
    int undoSteps = 0;
};

// Runs the event loop for as long as the condition holds. Events are handled once before the first
// check, so results that are already queued are delivered even if the condition is false from the
// start. After 20 seconds it gives up without a word, and the expectations that follow have to
// notice.
template <typename Condition>
void waitWhile(Condition condition)
{
    QElapsedTimer time;
    time.start();
    do
        QCoreApplication::processEvents(QEventLoop::AllEvents, 5);
    while (condition() && time.elapsed() < 20'000);
}

// The instance is shared by the whole process, so this also waits for copies that an earlier test
// has ordered.
void waitForDisplay()
{
    waitWhile([] { return DisplayCopies::instance().isBusy(); });
}

// An object of 1000 by 500 units.
QImage onScreen(const CDrawImage &image)
{
    // At a scale of 0.2 the 200 by 100 pixels cover units 0 to 1000 and 0 to 500. The object must
    // stand at the origin, or part of it falls outside the image.
    QImage screen(200, 100, QImage::Format_RGB32);
    screen.fill(Qt::white);
    QPainter painter(&screen);
    painter.scale(0.2, 0.2);
    DrawContext context(painter);
    image.Draw(context);
    return screen;
}

// Works on a copy of the list and hands the whole list back, so the object learns of the change
// through SetEffects and keeps the effects it had, with the new one last.
void addEffect(CDrawImage &image, std::unique_ptr<effects::CEffect> effect)
{
    effects::CEffectList list = image.GetEffectList();
    list.AddTail(std::move(effect));
    image.SetEffects(list);
}

} // namespace

TEST_F(DrawImage, SizeFollowsFromPixelsAndResolution)
{
    struct Case
    {
        double perMetre, scale;
        QSize units;
    };
    // At 150 dots per inch 1000 pixels are 1000 / 150 * 254 = 1693.3 units and 500 are 846.7. At
    // 300 dots and a scale of 200 the sides are 423.3 and 211.7, rounded once at the end; halving
    // the rounded 847 would give 423.5 instead.
    for (const auto &[perMetre, scale, units] : {Case{0, 100, {1693, 847}}, // 150 dots per inch are assumed
                                                 {300 / 0.0254, 100, {847, 423}},
                                                 {300 / 0.0254, 200, {423, 212}}}) {
        const QString path = folder.filePath(u"sized.png"_s);
        ASSERT_TRUE(picture::save(photo(), path, {.perMetre = perMetre}));
        CDrawImage *image = Place(path, true);
        EXPECT_TRUE(image->SetScaleDenominator(scale));
        EXPECT_EQ(image->GetPositionRef(), Rect({100, 200}, units)) << perMetre << ' ' << scale;
    }
}

TEST_F(DrawImage, EmbeddedFileKeepsItsBytes)
{
    const QByteArray original = *picture::Source(jpeg).bytes();
    Place(jpeg, false);
    // With the file gone, whatever the board shows and saves must come from the bytes it holds
    // itself.
    ASSERT_TRUE(QFile::remove(jpeg));
    const QString saved = folder.filePath(u"board.dmt"_s), again = folder.filePath(u"again.dmt"_s);
    ASSERT_TRUE(board.OnSaveDocument(saved));
    // The first round opens the saved board and writes it to the second path, the second round
    // opens that one. So the bytes must survive being read and written more than once. The second
    // round also saves over the very file it was opened from.
    for (const QString &path : {saved, again}) {
        CMultiDoc copy;
        ASSERT_TRUE(copy.OnOpenDocument(path));
        const auto *image = dynamic_cast<CDrawImage *>(copy.GetFirstShownPage()->GetObjects().value(0));
        ASSERT_TRUE(image);
        EXPECT_FALSE(image->IsLinked());
        EXPECT_EQ(image->GetImageFile().GetFileData(), original);
        EXPECT_EQ(image->GetPositionRef(), Rect(100, 200, 1793, 1047));
        // The suffix that was asked for is replaced by the one that fits the kind. As the kind is
        // the one already held, the bytes go out unchanged instead of being encoded again.
        const Result<QString> exported = image->ExportPictureAs(folder.filePath(u"out.x"_s), PictureKind::Jpeg);
        ASSERT_TRUE(exported);
        EXPECT_TRUE(exported->endsWith(u"out.jpg"_s));
        EXPECT_EQ(*picture::Source(*exported).bytes(), original);
        ASSERT_TRUE(copy.OnSaveDocument(again));
    }
}

TEST_F(DrawImage, ShowsItsCropTurnedAndMirrored)
{
    CDrawImage *image = Place(jpeg, false);
    image->SetLineOn(false);
    image->SetPosition({200, 200, 1200, 700});
    // Renders the page anew for each probe, so it shows the state at the time of the call. The
    // picture stands at 200, 200 with a unit for each pixel, so blue first covers 200 to 700
    // across and 200 to 450 down.
    const auto at = [&](int x, int y) { return Rendered().pixelColor(x / 5, y / 5); };
    const auto isBlue = [](const QColor &color) { return color.blue() > 200 && color.red() < 60; };
    EXPECT_TRUE(isBlue(at(300, 300)));
    EXPECT_FALSE(isBlue(at(1100, 300)));
    image->Flip(Mirror::Horizontal);
    EXPECT_TRUE(isBlue(at(1100, 300)));
    image->Flip(Mirror::Horizontal);
    // Half a turn moves the blue quarter to 700 to 1200 across and 450 to 700 down.
    image->SetAngle(180); // pure blue areas stay, no colour is taken for a hole
    EXPECT_TRUE(isBlue(at(1100, 600)));
    EXPECT_FALSE(isBlue(at(300, 300)));
    image->SetAngle(0);
    image->SetCrop({500, 0, 1000, 250}); // the half without blue
    EXPECT_FALSE(isBlue(at(300, 300)));
    // A crop is given in picture pixels and fills the unchanged place on the page. Here it is the
    // blue quarter alone, so even the far corner becomes blue.
    image->SetCrop({0, 0, 500, 250});
    EXPECT_TRUE(isBlue(at(1100, 600)));
    // The colour is read from the rendered page before the call, so it is the blue as JPEG has
    // left it. Afterwards the same spot lets the white page through.
    image->SetKeyColor(true, at(700, 450));
    EXPECT_EQ(at(700, 450), QColor(Qt::white));
}

TEST_F(DrawImage, CropFollowsTheHandles)
{
    CDrawImage *image = Place(jpeg, false);
    // A unit for each pixel, so positions and crops below can be compared number by number.
    image->SetPosition({0, 0, 1000, 500});
    // Goes to the target in two steps, as a pointer does. The end must depend on the last point
    // alone: for 250, 100 the first step is at 125, 50, and if the steps added up the crop would
    // start at 375, 150.
    const auto drag = [&](int handle, QPoint to) {
        image->BeginTrack(handle);
        image->TrackCropHandle(handle, to / 2, this);
        image->TrackCropHandle(handle, to, this);
        image->TrackFinished(handle);
    };
    drag(Handle::TopLeft, {250, 100});
    EXPECT_EQ(image->GetPositionRef(), Rect(250, 100, 1000, 500));
    EXPECT_EQ(image->GetCrop(), Rect(250, 100, 1000, 500));
    EXPECT_EQ(image->GetWholeRect(), QRectF(0, 0, 1000, 500));
    drag(Handle::TopLeft, {2000, 2000}); // ten units remain
    EXPECT_EQ(image->GetPositionRef(), Rect(990, 490, 1000, 500));
    drag(Handle::TopLeft, {-100, -100}); // not beyond the picture
    EXPECT_EQ(image->GetPositionRef(), Rect(0, 0, 1000, 500));
    EXPECT_FALSE(image->IsCropped());

    // In the mirrored picture the left edge shows the last columns. Pulling it in by 250 units
    // therefore cuts columns 750 to 1000, and the crop keeps 0 to 750 although the place loses its
    // left part.
    image->Flip(Mirror::Horizontal); // what is seen below the handle goes, the rest stays where it is
    drag(Handle::Left, {250, 0});
    EXPECT_EQ(image->GetPositionRef(), Rect(250, 0, 1000, 500));
    EXPECT_EQ(image->GetCrop(), Rect(0, 0, 750, 500));
    drag(Handle::Left, {0, 0});
    EXPECT_FALSE(image->IsCropped());
}

TEST_F(DrawImage, AnotherPictureTakesItsPlace)
{
    const QString tall = folder.filePath(u"tall.png"_s);
    ASSERT_TRUE(picture::save(photo({500, 1000}), tall));
    struct Case
    {
        int mode, base;
        Rect place;
    };
    // The new picture is 500 by 1000 pixels, the old place 1000 by 500 units. To fit inside, it is
    // halved to 250 by 500; centred, its left edge is at (1000 - 250) / 2 = 375. With equal longer
    // sides it becomes 500 by 1000.
    for (const auto &[mode, base, place] : {Case{0, 0, {0, 0, 250, 500}}, // inside the old one
                                            {0, 1, {375, 0, 625, 500}},   // and in its middle
                                            {1, 0, {0, 0, 500, 1000}}}) { // the longer sides are equal
        board.DefaultAttributes().replaceMode = mode;
        board.DefaultAttributes().replaceBase = base;
        CDrawImage *image = Place(jpeg, true);
        image->SetPosition({0, 0, 1000, 500});
        ASSERT_TRUE(image->ReplacePicture(tall));
        EXPECT_EQ(image->GetPositionRef(), place) << mode << base;
        // A replacement that fails must leave the picture, its path and its loaded state as they
        // were.
        EXPECT_FALSE(image->ReplacePicture(folder.filePath(u"none.jpg"_s)));
        EXPECT_EQ(image->GetTagText(), tall);
        EXPECT_TRUE(image->IsLoaded());
        const QString saved = folder.filePath(u"tried.dmt"_s);
        ASSERT_TRUE(board.OnSaveDocument(saved));
        CMultiDoc opened;
        ASSERT_TRUE(opened.OnOpenDocument(saved));
        // Every round adds an object to the same page, so the one of this round is the last.
        auto *tried = static_cast<CDrawImage *>(opened.GetFirstShownPage()->GetObjects().constLast());
        ASSERT_TRUE(tried->ReplacePicture(jpeg));
        // Fitted into a place of 250 by 500, the wide picture would shrink to 250 by 125. That it
        // gets back 1000 by 500, even after saving and opening, shows that the board keeps the
        // room it once had.
        EXPECT_EQ(tried->GetPositionRef(), Rect(0, 0, 1000, 500)) << "none gets smaller by trying others";
    }
}

TEST_F(DrawImage, MissingLinkIsFoundAgain)
{
    CDrawImage *image = Place(jpeg, true);
    image->SetCrop({100, 100, 600, 400});
    const QString saved = folder.filePath(u"board.dmt"_s), moved = folder.filePath(u"moved.jpg"_s);
    ASSERT_TRUE(board.OnSaveDocument(saved));
    // Renamed after saving and before opening, so the copy looks for a path that no longer exists.
    ASSERT_TRUE(QFile::rename(jpeg, moved));
    CMultiDoc copy;
    ASSERT_TRUE(copy.OnOpenDocument(saved));
    auto *lost = dynamic_cast<CDrawImage *>(copy.GetFirstShownPage()->GetObjects().value(0));
    ASSERT_TRUE(lost);
    EXPECT_TRUE(lost->IsLinkMissing());
    EXPECT_TRUE(lost->GetInfoText().contains(jpeg)) << qPrintable(lost->GetInfoText());

    // The answer names a file that exists but holds a board. The edit gives one message and leaves
    // no undo step.
    answer = folder.filePath(u"board.dmt"_s); // no picture: nothing changes
    EXPECT_FALSE(lost->EditContent(this));
    EXPECT_EQ(messages.size(), 1);
    EXPECT_EQ(undoSteps, 0);
    answer = moved;
    EXPECT_TRUE(lost->EditContent(this));
    EXPECT_EQ(asked.name, u"photo.jpg"_s);
    EXPECT_EQ(undoSteps, 1);
    EXPECT_FALSE(lost->IsLinkMissing());
    // The picture found again has the same size, so the crop still names the same pixels and is
    // kept.
    EXPECT_EQ(lost->GetCrop(), Rect(100, 100, 600, 400));
}

TEST_F(DrawImage, ChangedLinkIsReadAgain)
{
    board.SetDocumentPath(folder.filePath(u"board.dmt"_s));
    CDrawImage *image = Place(jpeg, true);
    image->SetCrop({100, 100, 600, 400});
    EXPECT_FALSE(image->CheckLinkUpdate());
    ASSERT_TRUE(picture::save(photo({1000, 500}, Qt::green), jpeg));
    QFile file(jpeg);
    // Opened for reading and writing because opening for writing alone would empty the file. Qt
    // sets a file time only on an open file.
    ASSERT_TRUE(file.open(QIODevice::ReadWrite));
    // A time well ahead makes the change visible even where both files were written within the
    // same tick of the file system's clock.
    file.setFileTime(QDateTime::currentDateTime().addSecs(100), QFileDevice::FileModificationTime);
    file.close();
    EXPECT_TRUE(image->CheckLinkUpdate());
    // The check has taken note of the new state, so asking again finds nothing to do.
    EXPECT_FALSE(image->CheckLinkUpdate());
    EXPECT_EQ(image->GetCrop(), Rect(100, 100, 600, 400)); // the same size: the user's crop stays
    ASSERT_TRUE(picture::save(photo({300, 150}), jpeg));
    EXPECT_TRUE(image->ReloadPicture());
    // The new picture has 300 of the former 1000 columns, so each crop edge is multiplied by 0.3:
    // 100 becomes 30, 600 becomes 180, 400 becomes 120.
    EXPECT_EQ(image->GetCrop(), Rect(30, 30, 180, 120)); // else the same part of it

    ASSERT_TRUE(QFile::rename(jpeg, jpeg + u'_'));
    // A file that is gone is no update: the result is false, and the loss shows in IsLinkMissing.
    // Renaming back keeps the file's time and bytes, so its return clears the mark without
    // counting as a change.
    EXPECT_FALSE(image->CheckLinkUpdate());
    EXPECT_TRUE(image->IsLinkMissing());
    ASSERT_TRUE(QFile::rename(jpeg + u'_', jpeg));
    EXPECT_FALSE(image->CheckLinkUpdate());
    EXPECT_FALSE(image->IsLinkMissing()) << "it came back as it was";

    EXPECT_TRUE(image->EmbedFile());
    EXPECT_FALSE(image->IsLinked());
    EXPECT_EQ(image->GetImageFile().GetFileData(), *picture::Source(jpeg).bytes());
}

TEST_F(DrawImage, ScreenCopiesAreMadeInTheBackground)
{
    CDrawImage *image = Place(jpeg, false);
    image->SetPosition({0, 0, 1000, 500});
    waitForDisplay(); // of earlier tests
    // Taken once nothing is being made any more, so the difference further down belongs to this
    // test's picture alone.
    const qsizetype others = DisplayCopies::instance().bytes();
    int redrawn = 0;
    QObject::connect(page, &CDrawDoc::areaChanged, page,
                     [&](const Rect &area) { redrawn += area.intersects(image->GetPositionRef()); });
    const auto paint = [&] { return onScreen(*image).pixelColor(150, 75); };
    // The first drawing does not wait for the copy. It puts a light grey in its place, and the
    // copy announces itself later through areaChanged, once.
    EXPECT_EQ(paint(), QColor(240, 240, 240));
    waitForDisplay();
    EXPECT_EQ(redrawn, 1);
    EXPECT_NEAR(paint().red(), 200, 3);
    // Drawn at 200 by 100 pixels the copy needs about 80,000 bytes at four bytes a pixel; the
    // limit is 500,000, a quarter of the full picture.
    const qsizetype bytes = DisplayCopies::instance().bytes() - others;
    EXPECT_LT(bytes, 1000 * 500 * 4 / 4); // as large as it is shown, not as it is
    // A copy of the object shares it.
    const auto snapshot = image->Snapshot();
    // Addresses are compared because a second buffer with equal bytes would also pass a comparison
    // of contents. constData does not detach the shared array, so looking does not split it.
    EXPECT_EQ(dynamic_cast<CDrawImage &>(*snapshot).GetImageFile().GetFileData().constData(),
              image->GetImageFile().GetFileData().constData());
}

TEST_F(DrawImage, PagesAndLayers)
{
    const QString path = folder.filePath(u"plan.kvc"_s);
    KvcWriter writer;
    ASSERT_TRUE(writer.addPage({.name = u"1階"_s}, photo({400, 200})));
    // This page has a size but no picture of its own; what it shows comes from the layers. The
    // index that is returned ties the layers to it.
    const int second = *writer.addPage({.size = {200, 400}, .name = u"2階"_s, .trim = {50, 100, 100, 200}});
    QImage layer(200, 400, QImage::Format_ARGB32);
    for (const QColor &color : {QColor(Qt::red), QColor(Qt::green)}) {
        layer.fill(color);
        ASSERT_TRUE(writer.addLayer(second, {}, layer));
    }
    ASSERT_TRUE(writer.save(path));
    CDrawImage *image = Place(path, false);
    image->SetPosition({0, 0, 1000, 1000});
    // Pages count from 0, so 2 is one beyond the second page. Layer 1 is the first that was added,
    // the red one, and 3 is beyond the two.
    EXPECT_FALSE(image->SelectPage(2, 0));
    EXPECT_FALSE(image->SelectPage(1, 3));
    ASSERT_TRUE(image->SelectPage(1, 1));
    // The trim is a corner and a size: 50, 100 with 100 by 200 gives edges at 150 and 300.
    EXPECT_EQ(image->GetCrop(), Rect(50, 100, 150, 300)); // the part that the file names
    // A part of 100 by 200 pixels fitted into 1000 by 1000 units is 500 by 1000.
    EXPECT_EQ(image->GetPositionRef().size(), QSize(500, 1000));
    EXPECT_EQ(Rendered().pixelColor(20, 20), QColor(Qt::red));
    const ReadBack back = readBack(stored({image}));
    ASSERT_TRUE(back.ok);
    const auto &read = dynamic_cast<CDrawImage &>(*back.objects.at(0));
    EXPECT_EQ(read.GetPage(), 1);
    EXPECT_EQ(read.GetLayer(), 1);
    // Writing what was read gives the same bytes, which also covers stored values that are not
    // asked for one by one.
    EXPECT_EQ(stored(CDrawObjList(back.objects)), stored({image}));
}

TEST_F(DrawImage, EffectsAreAnOrderedListThatBoardsKeep)
{
    CDrawImage *image = Place(jpeg, false);
    addEffect(*image, std::make_unique<effects::CSepia>());
    addEffect(*image, std::make_unique<effects::CGrayscale>());
    const ReadBack back = readBack(stored({image}));
    ASSERT_TRUE(back.ok);
    // The object belongs to the read result, so the reference is good only while that lives.
    auto &read = dynamic_cast<CDrawImage &>(*back.objects.at(0));
    // Count and first entry together show the order: the sepia effect was added first and must
    // still come before the grey one.
    ASSERT_EQ(read.GetEffectList().GetCount(), 2);
    EXPECT_STREQ(read.GetEffectList().GetAt(0)->ClassName(), "CSepia");
}

TEST_F(DrawImage, AnEffectLooksTheSameWhenTheBoardIsOpenedAgain)
{
    CDrawImage *image = Place(jpeg, false);
    image->SetPosition({0, 0, 1000, 500});
    addEffect(*image, std::make_unique<effects::CPers>());
    // The first drawing orders the copy, the second one shows it; the image of the first is thrown
    // away.
    const auto shown = [](const CDrawImage &one) {
        onScreen(one);
        waitForDisplay();
        return onScreen(one);
    };
    const QImage whileChosen = shown(*image);
    bool finished = false;
    // Connected after the drawings above have settled, so their signals cannot be taken for the
    // end of the work, and before that work starts, so its signal is not missed.
    QObject::connect(page, &CDrawDoc::areaChanged, page, [&] { finished = true; });
    image->PrepareFinishedPicture();
    waitWhile([&] { return !finished; });
    const QImage kept = shown(*image);
    // The finished picture differs from the one shown while choosing. The board opened again must
    // look like the finished one.
    EXPECT_NE(kept, whileChosen);
    const ReadBack back = readBack(stored({image}));
    ASSERT_TRUE(back.ok);
    EXPECT_EQ(shown(dynamic_cast<CDrawImage &>(*back.objects.at(0))), kept);
}

TEST_F(DrawImage, WhatLiesOnAPlanGoesWithIt)
{
    CDrawImage *plan = Place(jpeg, false);
    plan->SetPosition({0, 0, 1000, 500});
    plan->SetSerialId(7);
    CDrawObj *mark = page->Add(std::make_unique<CDrawLayout>(Rect(490, 240, 510, 260), page));
    // The mark is bound by carrying the serial number of the plan. The other object has no such
    // number and stays where it is, although the plan covers it.
    mark->SetLinkId(7);
    CDrawObj *other = page->Add(std::make_unique<CDrawLayout>(Rect(0, 0, 10, 10), page));
    plan->MoveTo({100, 100, 1100, 600});
    EXPECT_EQ(mark->GetPositionRef(), Rect(590, 340, 610, 360));
    // The plan doubles in size. The mark was at its centre and goes to the new one, 1100, 600, but
    // keeps its own 20 by 20 units.
    plan->MoveTo({100, 100, 2100, 1100});
    EXPECT_EQ(mark->GetPositionRef(), Rect(1090, 590, 1110, 610));
    EXPECT_EQ(other->GetPositionRef(), Rect(0, 0, 10, 10));
    EXPECT_EQ(plan->CountBoundObjects(BoundObjects::All), 1);
    plan->DeleteBoundObjects(BoundObjects::All);
    // The plan itself and the unbound object remain.
    EXPECT_EQ(page->GetObjects().size(), 2);
}

TEST_F(DrawImage, DropsThatAreNoPicturesChangeNothing)
{
    CDrawImage *image = Place(jpeg, true);
    // Compared as stored bytes, so a refused drop that changed anything the board saves would be
    // noticed, not just a changed path.
    const QByteArray before = stored({image});
    for (const QString &name : {u"none.jpg"_s, u"plan.emf"_s, u"text.txt"_s})
        EXPECT_FALSE(image->AcceptDrop(
            CDropInfo(u"<No>1<ファイル名>"_s + folder.filePath(name) + u"<リンクフラグ>FALSE"_s), this));
    EXPECT_EQ(stored({image}), before);
    EXPECT_EQ(undoSteps, 0);
    // The same file that the object was linked to, now dropped without a link: it becomes
    // embedded, in one undo step.
    EXPECT_TRUE(image->AcceptDrop(CDropInfo(u"<No>1<ファイル名>"_s + jpeg + u"<リンクフラグ>FALSE"_s), this));
    EXPECT_FALSE(image->IsLinked());
    EXPECT_EQ(undoSteps, 1);
}

TEST_F(DrawImage, SmallBoardsHoldOnlyWhatShows)
{
    // Written over the fixture's picture, before the object is placed from it.
    ASSERT_TRUE(picture::save(photo({2000, 1000}), jpeg));
    CDrawImage *image = Place(jpeg, false);
    image->SetCrop({1000, 0, 2000, 1000});
    image->SetPosition({0, 0, 254, 254}); // an inch: as many pixels as the page has dots
    const QImage before = Rendered();
    const QByteArray original = image->GetImageFile().GetFileData();
    board.DefaultAttributes().optimisePictures = true;
    const QString path = folder.filePath(u"small.dmt"_s);
    ASSERT_TRUE(board.OnSaveDocument(path));
    EXPECT_EQ(image->GetImageFile().GetFileData(), original); // the open board keeps all
    EXPECT_EQ(image->GetCrop(), Rect(1000, 0, 2000, 1000));
    CMultiDoc copy;
    ASSERT_TRUE(copy.OnOpenDocument(path));
    // Rendered draws the page that this member points to, so from here on it shows the copy. The
    // copy has to live until the last rendering.
    page = copy.GetFirstShownPage();
    const auto &small = dynamic_cast<CDrawImage &>(*page->GetObjects().value(0));
    EXPECT_EQ(small.GetImageFile().GetInfo().size(),
              QSize(page->Settings().back.resolution, page->Settings().back.resolution));
    // The right half was cut out for good and scaled down, so what had been a crop is now the
    // whole picture, on the same place on the page.
    EXPECT_FALSE(small.IsCropped());
    EXPECT_EQ(small.GetPositionRef(), Rect(0, 0, 254, 254));
    EXPECT_EQ(Rendered().pixelColor(25, 25), before.pixelColor(25, 25));
}

// A picture in a form that this program does not know is shown by the copy that the board holds, and kept.
TEST_F(DrawImage, UnknownPicturesKeepBytesAndShowTheStoredCopy)
{
    CDrawImage *image = Place(jpeg, false);
    const QByteArray bytes = stored({image});
    const QByteArray original = image->GetImageFile().GetFileData();
    // The same length, so that the record stays as it is.
    QByteArray unknown = original;
    // Eight bytes for eight: the start by which the kind is recognised is gone and the length
    // stays.
    unknown.replace(0, 8, "KV\x01\x02 old");
    QByteArray changed = bytes;
    // This relies on the record holding the file's bytes as they are. If they were not found,
    // nothing would be replaced and the comparison below would fail.
    changed.replace(original, unknown);
    const ReadBack back = readBack(changed);
    ASSERT_TRUE(back.ok);
    EXPECT_EQ(dynamic_cast<CDrawImage &>(*back.objects.at(0)).GetImageFile().GetFileData(), unknown);
    EXPECT_EQ(stored(CDrawObjList(back.objects)), changed);
}

TEST_F(DrawImage, AForegroundStaysInPlaceWhenHiddenPartsAreDeleted)
{
    QImage post(10, 100, QImage::Format_ARGB32);
    post.fill(Qt::green);
    const QString file = folder.filePath(u"post.png"_s);
    ASSERT_TRUE(picture::save(post, file));
    CDrawImage *image = Place(jpeg, false);
    image->SetPosition({0, 0, 1000, 500});
    auto composite = std::make_unique<effects::CComlay>();
    composite->file = file;
    composite->values = {20, 0, 0, 800, 600}; // width, two of no meaning here, lower edge, left edge
    addEffect(*image, std::move(composite));
    image->SetCrop({500, 100, 900, 450});
    // The place equals the crop, so a unit on the page is still a pixel of the whole picture.
    image->SetPosition({500, 100, 900, 450});
    const auto isGreen = [&](int x, int y) {
        const QColor color = Rendered().pixelColor(x / 5, y / 5);
        return color.green() > 200 && color.red() < 60;
    };
    EXPECT_TRUE(isGreen(610, 300));
    // Both an error and a false result count as failure here, as the test needs the hidden parts
    // to be really gone.
    ASSERT_TRUE(image->Optimise(false, true).value_or(false));
    EXPECT_FALSE(image->IsCropped());
    // Column 600 of the whole picture is column 100 of what remains. The green strip, 20 wide,
    // must still stand at 600 to 620 on the page, so 610 is inside and 590 and 630 are beside it.
    EXPECT_TRUE(isGreen(610, 300));
    EXPECT_TRUE(isGreen(610, 390));
    EXPECT_FALSE(isGreen(590, 300));
    EXPECT_FALSE(isGreen(630, 300));
}

TEST_F(DrawImage, AFrameStaysAroundWhatTheCropShows)
{
    QImage drawing(100, 100, QImage::Format_RGB32);
    drawing.fill(Qt::white);
    QPainter(&drawing).fillRect(10, 10, 80, 80, Qt::black);
    const QString frameFile = folder.filePath(u"frame.png"_s);
    ASSERT_TRUE(picture::save(drawing, frameFile));
    CDrawImage *image = Place(jpeg, false);
    image->SetPosition({0, 0, 1000, 500});
    const auto drag = [&](CDrawImage *object, int handle, QPoint to) {
        object->BeginTrack(handle);
        object->TrackCropHandle(handle, to / 2, this);
        object->TrackCropHandle(handle, to, this);
        object->TrackFinished(handle);
    };
    // The effect, around all and around a detail.
    addEffect(*image, std::make_unique<effects::CPhotoFrame>());
    // Points into the object's own list, so what is written here is seen by the next drag, and
    // place reads what the drag has changed. It is not used any more once SetEffects empties the
    // list.
    auto *effect = image->GetEffectList().FindByClass<effects::CPhotoFrame>();
    effect->width = 1000;
    effect->height = 500;
    const auto place = [&] { return QRect(effect->x, effect->y, effect->width, effect->height); };
    drag(image, Handle::Right, {800, 0});
    // A frame as large as the shown part follows the crop from 1000 to 800. A small one around a
    // detail keeps its place and size when the crop goes on to 600.
    EXPECT_EQ(place(), QRect(0, 0, 800, 500));
    effect->x = 100;
    effect->width = effect->height = 50;
    drag(image, Handle::Right, {600, 0});
    EXPECT_EQ(place(), QRect(100, 0, 50, 50));

    // A soft frame fades what is seen out into white.
    const auto at = [&](int x, int y) { return Rendered().pixelColor(x / 5, y / 5); };
    image->SetEffects({});
    EXPECT_LT(at(300, 300).red(), 220);
    auto soft = std::make_unique<effects::CUnderlay>();
    soft->file = u"ぼかし枠/四角.kvc"_s;
    soft->style = 1;
    soft->level = soft->size = 100;
    addEffect(*image, std::move(soft));
    // The first probe is 10 units from the right edge, where the orange must have faded towards
    // white; the second is far inside and keeps its colour.
    EXPECT_GT(at(590, 300).red(), 230);
    EXPECT_LT(at(300, 300).red(), 220);
    image->GetEffectList().FindByClass<effects::CUnderlay>()->file = u"ぼかし枠/円.kvc"_s; // in a picture of 600 × 500
    // The picture's middle is at 300, 250. The first probe lies 270 units to its left and is
    // faded, the second 150 above it and is not.
    EXPECT_GT(at(30, 250).red(), 230);
    EXPECT_LT(at(300, 100).red(), 220);
    image->SetEffects({});

    // The frame that the whole picture stands in.
    const Result<CDrawImage *> framed = PutIntoFrame(*image, frameFile);
    ASSERT_TRUE(framed);
    drag(*framed, Handle::Bottom, {0, 250});
    EXPECT_EQ((*framed)->GetPositionRef(), Rect(0, 0, 600, 250));
    EXPECT_EQ((*framed)->GetPictureObject()->GetCrop(), Rect(0, 0, 600, 250));
    drag(*framed, Handle::Bottom, {0, 400}); // the rest is still there
    // The crop grows again from 250 to 400 rows, so the earlier drag has hidden the rows and not
    // deleted them.
    EXPECT_EQ((*framed)->GetPictureObject()->GetCrop(), Rect(0, 0, 600, 400));

    // The pixel under the pointer, also where the frame stands on its head.
    const QPoint spot(150, 100), before = (*framed)->GetPixelAt(spot).value_or(QPoint());
    EXPECT_LT(before.x(), 200);
    (*framed)->SetAngle(180);
    const QPoint turned = (*framed)->GetPixelAt(spot).value_or(QPoint());
    // Half a turn maps column x to 600 - x and row y to 400 - y; two pixels are allowed for
    // rounding. If both lookups failed, both points would be 0, 0 and this would not hold.
    EXPECT_NEAR(turned.x(), 600 - before.x(), 2);
    EXPECT_NEAR(turned.y(), 400 - before.y(), 2);
}

TEST(FramedPicture, LiesInTheBlackWindowOfItsFrame)
{
    QImage frame(100, 50, QImage::Format_RGB32);
    frame.fill(Qt::white);
    QPainter(&frame).fillRect(20, 10, 60, 30, Qt::black);
    CFrameImage object;
    ASSERT_TRUE(object.ImportDib(frame));
    object.SetPosition({0, 0, 1000, 500});
    object.SetInnerImage(std::make_unique<CDrawRect>(Rect(0, 0, 10, 10), nullptr));
    // At 10 units a pixel the black window, columns 20 to 80 and rows 10 to 40, becomes 200 to 800
    // and 100 to 400. The inner object's own rectangle is given up for it.
    EXPECT_EQ(object.GetInnerImage()->GetPositionRef(), Rect(200, 100, 800, 400));
    object.MoveTo({100, 100, 2100, 1100});
    // The frame now has 20 units a pixel and starts at 100, 100, so the window starts at 100 + 20
    // * 20 = 500 and 100 + 10 * 20 = 300.
    EXPECT_EQ(object.GetInnerImage()->GetPositionRef(), Rect(500, 300, 1700, 900));

    PROPINFO look;
    look.left = 0;
    look.transparency = 40;
    look.lineColor = Qt::red;
    look.shadowStyle = ShadowKind::Drop;
    object.SetPropData(look);
    // The left edge goes from 100 to 0 and takes the inner picture 100 units along. Properties
    // that were not set stay, so its top is still 300.
    EXPECT_EQ(object.GetInnerImage()->GetPositionRef(), Rect(400, 300, 1600, 900));
    // The look is shared out: transparency goes to the inner picture and not to the frame, while
    // the shadow stays with the frame and is not drawn a second time inside.
    EXPECT_EQ(object.GetInnerImage()->GetTransparency(), 40);
    EXPECT_EQ(object.GetInnerImage()->GetStyle().shadow.style, ShadowKind::None);
    EXPECT_EQ(object.GetTransparency(), 0);
    PROPINFO shown;
    object.GetPropData(shown);
    EXPECT_EQ(shown.left, 0);
    EXPECT_EQ(shown.lineColor, QColor(Qt::red));
    EXPECT_EQ(shown.shadowStyle, ShadowKind::Drop);
}

TEST_F(DrawImage, AColourIsSeenThroughAlsoInFilesWithAnAlphaChannel)
{
    // PNG keeps colours exactly, so the white is still pure after reading. The first format is
    // written without an alpha channel, the second with one, and in both the white half must
    // become transparent while the red half stays.
    for (const QImage::Format format : {QImage::Format_RGB32, QImage::Format_ARGB32}) {
        const QString path = folder.filePath(u"logo%1.png"_s.arg(format));
        QImage logo(200, 100, format);
        logo.fill(Qt::white);
        QPainter(&logo).fillRect(0, 0, 100, 100, Qt::red);
        ASSERT_TRUE(logo.save(path));
        const std::optional<KeyColour> white = KeyColour{qRgb(255, 255, 255), 0};
        const Result<QImage> seen = Place(path, false)->GetImageFile().Decode({}, PictureLook(white));
        ASSERT_TRUE(seen);
        EXPECT_EQ(qAlpha(seen->pixel(150, 50)), 0) << format;
        EXPECT_EQ(seen->pixelColor(50, 50), QColor(Qt::red)) << format;
    }
}
