/*
 * Drives slide show objects through a whole board: buttons take drops and clicks, boards are saved
 * and reopened, and the checks look at pixels, object lists or file contents. The fixture gives
 * each test a new board, whose page 1 is the one to draw on, and a temporary folder for its files.
 * Opening a board replaces its objects, so tests fetch them again afterwards instead of keeping
 * pointers. Positions are in tenths of a millimetre, and pages are drawn reduced, so sampled
 * points and areas have to be converted.
 */
#include "editor/document/BoardFixture.h"
#include "editor/document/ObjectFile.h"
#include "editor/document/PageRenderer.h"
#include "editor/document/ProfileInfo.h"
#include "editor/drawobj/DrawObjList.h"
#include "editor/drawobj/DrawRect.h"
#include "editor/frames/ImageGroup.h"
#include "editor/image/MetaObj.h"
#include "editor/show/HyperLinkBtnObj.h"
#include "editor/show/MMediaObj.h"
#include "editor/show/SlidePrint.h"
#include "editor/show/SoundMng.h"
#include "editor/text/DrawEdit.h"
#include "platform/DropInfo.h"

#include <QTemporaryDir>

#include <gtest/gtest.h>

using namespace Qt::StringLiterals;

namespace {

class Slides : public testing::Test
{
protected:
    Slides() { board.OnNewDocument(); }

    CDrawDoc &Page() { return *board.GetPage(1); }
    // Returns the full path. The file is closed on return, so whoever reads it next finds the
    // whole content.
    QString MakeFile(const QString &name, const QByteArray &content)
    {
        QFile file(folder.filePath(name));
        EXPECT_TRUE(file.open(QIODevice::WriteOnly) && file.write(content) == content.size());
        return file.fileName();
    }
    // The red picture is written once per test and shared by the buttons. Each place is 350 units
    // further right: place 0 covers x 100 to 400, place 1 covers 450 to 750. The page owns the
    // button, so the pointer ends with the page's objects.
    CHyperLinkImgBtn *AddSwitch(CDrawDoc &page, int place)
    {
        if (picture.isEmpty()) {
            picture = folder.filePath(u"red.png"_s);
            QImage red(40, 20, QImage::Format_RGB32);
            red.fill(Qt::red);
            EXPECT_TRUE(red.save(picture));
        }
        auto button = std::make_unique<CHyperLinkImgBtn>(Rect(100 + 350 * place, 100, 400 + 350 * place, 300), &page);
        CDropInfo drop;
        drop.AddItem(u"ファイル名"_s, picture);
        EXPECT_TRUE(button->AcceptDrop(drop, nullptr));
        button->SetSwitch(true);
        return static_cast<CHyperLinkImgBtn *>(page.Add(std::move(button)));
    }
    // The page is drawn at half size, so the point is halved as well: {120, 120} on the page is
    // pixel (60, 60).
    QColor ShownAt(QPoint at)
    {
        return renderPageInto(Page(), Page().GetExtent() / 2, DrawContext::Purpose::Show)->pixelColor(at / 2);
    }

    QTemporaryDir folder;
    QString picture;
    CMultiDoc board;
};

// As other programs write it: what it shows is a group, whose members lie on the page.
struct ButtonWithGroup : CHyperLinkImgBtn
{
    using CHyperLinkImgBtn::CHyperLinkImgBtn;
    static constexpr quint16 group = 900;
    // The order of the parts is the format. Picture, drawing and text are left empty, and the
    // group goes last with the id that its members on the page carry.
    void Serialize(CArchive &ar) override
    {
        SerializeForm(ar);
        ar << QString() << quint32(1); // a switch
        CDrawImage().Serialize(ar);
        CMetaObj().Serialize(ar);
        CDrawEdit().Serialize(ar);
        CImageGroup shown;
        shown.SetId(group);
        shown.Serialize(ar);
    }
};

} // namespace

TEST_F(Slides, SwitchesOfAGroupTurnEachOtherOff)
{
    const QList<CHyperLinkImgBtn *> buttons{AddSwitch(Page(), 0), AddSwitch(Page(), 1), AddSwitch(Page(), 2)};
    PageSettings settings = Page().Settings();
    // Buttons 0 and 1 exclude each other. Button 2 is in no group, so its clicks simply toggle it.
    settings.exclusiveButtons = {{buttons[0]->GetId(), buttons[1]->GetId()}};
    Page().SetSettings(settings);
    // The rest of the group is released first and refreshed, so that those buttons are drawn as
    // the log now has them; then the click itself takes effect.
    const auto click = [&](int i) {
        for (CDrawObj *other : board.ReleaseExclusiveGroup(*buttons[i]))
            static_cast<CHyperLinkImgBtn *>(other)->Refresh();
        buttons[i]->OnShowRelease(nullptr, {});
    };
    const auto isOn = [&](int i) { return board.SlideLog().HasButtonEntry(*buttons[i]); };
    click(0);
    click(2);
    EXPECT_TRUE(isOn(0) && !isOn(1) && isOn(2));
    // In proportion, the 40 by 20 picture takes 300 by 150 of the 300 by 200 button, from y 125 to
    // 275. The point at y 120 is thus on the button but beside the picture.
    EXPECT_EQ(ShownAt({120, 120}), Qt::white) << "around the picture";
    click(1);
    EXPECT_TRUE(!isOn(0) && isOn(1) && isOn(2));
    // Button 0 went off when button 1 was clicked, and the same point is now dark.
    EXPECT_LT(ShownAt({120, 120}).lightness(), 80);
    click(1);
    EXPECT_TRUE(isOn(1)) << "one of a group stays on";
    click(2);
    EXPECT_FALSE(isOn(2));
}

TEST_F(Slides, WhatWasChosenIsPrintedEightToASheet)
{
    // Only the part before the slash becomes the heading. The slash here is the full-width one.
    Page().SetName(u"リビング／夜"_s);
    for (int i = 0; i < 9; ++i)
        AddSwitch(Page(), i)->OnShowRelease(nullptr, {});
    AddSwitch(Page(), 9); // stays off
    CDrawDoc *second = board.AddPage(u"寝室"_s);
    AddSwitch(*second, 0)->OnShowRelease(nullptr, {});
    // This button shows a text instead of the picture, which takes the other path through the
    // sheet layout.
    CHyperLinkImgBtn *text = AddSwitch(*second, 1);
    CDropInfo words;
    words.AddItem(u"クイックテキスト"_s, u"床暖房"_s);
    ASSERT_TRUE(text->AcceptDrop(words, nullptr));
    text->OnShowRelease(nullptr, {});
    // Cleared here so that the check below can tell whether building the sheets touched the board.
    board.SetModifiedFlag(false);
    const int pages = board.GetPageCount();

    const std::unique_ptr<CMultiDoc> sheets = BuildSlidePrintPages(board, {});
    // One master page and three sheets: nine buttons of the first page give 8 and 1, the two of
    // the second page get their own sheet.
    ASSERT_EQ(sheets->GetPageCount(), 1 + 3);
    const QList<std::pair<qsizetype, QString>> expected{{8, u"リビング"_s}, {1, u"リビング"_s}, {2, u"寝室"_s}};
    for (int i = 0; i < 3; ++i) {
        const CDrawObjList &objects = sheets->GetPage(1 + i)->GetObjects();
        // The heading comes first on a sheet and counts as one more object.
        EXPECT_EQ(objects.size(), 1 + expected[i].first);
        EXPECT_EQ(objects.first()->GetText(), expected[i].second);
        for (const CDrawObj *object : objects)
            EXPECT_TRUE(Rect({}, board.GetPage(1)->GetExtent()).contains(object->GetPositionRef().center()));
    }
    // Objects are added in the order of the buttons, so the text button ends the last sheet.
    EXPECT_EQ(sheets->GetPage(3)->GetObjects().last()->GetText(), u"床暖房"_s);
    EXPECT_EQ(board.GetPageCount(), pages);
    EXPECT_FALSE(board.IsModified());
    EXPECT_EQ(BuildSlidePrintPages(CMultiDoc(), {}), nullptr) << "nothing chosen";
}

TEST_F(Slides, InkBecomesObjectsThatLookLikeIt)
{
    // Measures the coloured area. At a fifth of the size a pixel is 5 units, or 0.5 mm, on a side
    // and covers 0.25 mm², hence the factor 25 / 100. The saturation limit leaves out white, grey
    // and black.
    const auto coloured = [&] {
        const QImage image = *renderPageInto(Page(), Page().GetExtent() / 5);
        int count = 0;
        for (int y = 0; y < image.height(); ++y)
            for (int x = 0; x < image.width(); ++x)
                count += image.pixelColor(x, y).saturation() > 60;
        return count * 25 / 100.0; // mm²
    };
    struct Case
    {
        InkMode mode;
        double width; // mm
    };
    for (const auto &[mode, width] : {Case{InkMode::Pen, 4}, {InkMode::Highlighter, 8}}) {
        CInkPenStrokeList &ink = Page().GetInkStrokes();
        ink.emplace_back(mode, width * CInkPenStroke::millimetre, QColor(255, 0, 0));
        // A straight line of 1000 units, or 100 mm, so its area in mm² is 100 times its width: 400
        // for the pen, 800 for the highlighter.
        for (int x = 500; x <= 1500; x += 10)
            ink.back().AddPoint(QPointF(x, 1000));
        ink.back().Simplify();
        EXPECT_EQ(ink.FindHit({1000, 1000}, 10), ink.begin());
        // This point is 100 units off the line. Even the highlighter reaches only 40 units to each
        // side, and the tolerance adds 10.
        EXPECT_EQ(ink.FindHit({1000, 1100}, 10), ink.end());
        EXPECT_EQ(coloured(), 0) << "ink is no part of the page";
        EXPECT_TRUE(board.HasInk());
        EXPECT_TRUE(board.ConvertInkToObjects());
        EXPECT_FALSE(board.HasInk());
        ASSERT_EQ(Page().GetObjects().size(), 1);
        EXPECT_TRUE(Page().GetObjects().first()->IsFromInk());
        // A tenth is allowed for line ends and soft edges: 360 to 440 mm² for the pen.
        EXPECT_NEAR(coloured(), 100 * width, 0.1 * 100 * width);
        // Hides objects that came from ink without removing them; switched back on for the next
        // round.
        board.DefaultAttributes().inkShown = false;
        EXPECT_EQ(coloured(), 0);
        board.DefaultAttributes().inkShown = true;
        // Empties the page, since the next round again expects exactly one object.
        Page().TakeObjects();
    }
}

TEST_F(Slides, FilesThatABoardHoldsOutliveTheirSource)
{
    // The different ending would show a content that was cut short or filled up.
    const QByteArray content = QByteArray(100'000, 'a') + "end";
    const QString path = MakeFile(u"音.wav"_s, content), saved = folder.filePath(u"a.dmt"_s);
    auto sound = std::make_unique<CSoundObj>(Rect(0, 0, 256, 256), &Page());
    ASSERT_TRUE(sound->LoadMedia(path, false));
    sound->SetOptions(1, true);
    Page().Add(std::move(sound));
    // From here on the bytes can only come from the object and, after the first save, from the
    // board file.
    QFile::remove(path);
    for (int round = 0; round < 2; ++round) { // also when a board is saved that was opened without the source
        ASSERT_TRUE(board.OnSaveDocument(saved));
        ASSERT_TRUE(board.OnOpenDocument(saved));
        // The board was just reopened, so the object is a new one in each round.
        auto *read = dynamic_cast<CSoundObj *>(Page().GetObjects().first());
        ASSERT_TRUE(read);
        EXPECT_FALSE(read->IsMissing());
        EXPECT_EQ(read->GetPlaySource().bytes().value_or({}), content);
        EXPECT_TRUE(read->GetMediaData().repeat && read->GetMediaData().playMode == 1);
        // The copy gets the name of the source and so appears under the old path. It is removed
        // again to leave the next round without a source.
        ASSERT_TRUE(read->CopyFileToFolder(folder.path()));
        EXPECT_EQ(BytesOf(path), content);
        QFile::remove(path);
    }
}

TEST_F(Slides, WildSettingsAreBroughtIntoReach)
{
    // Both ends of the int range, so that values below and above the limits are tried.
    for (const int wild : {std::numeric_limits<int>::min(), std::numeric_limits<int>::max()}) {
        // A range that names no page must not leave the show empty.
        board.SlideSettings().range = {PageId(quint64(wild)), PageId(quint64(wild))}; // of no page
        PageSettings settings = Page().Settings();
        settings.slide.transition = settings.slide.transitionSeconds = settings.slide.secondsUntilAdvance = wild;
        Page().SetSettings(settings);
        ASSERT_TRUE(board.SaveCopy(folder.filePath(u"wild.dmt"_s)));
        ASSERT_TRUE(board.OnOpenDocument(folder.filePath(u"wild.dmt"_s)));
        EXPECT_TRUE(board.HasSlidePage());
        const CSlideShowInfo &slide = Page().Settings().slide;
        // A transition out of range falls back to 0 on both sides, while the times go to the
        // nearest limit: the lowest int gives 1 and 0 seconds, the highest gives 1000 for both.
        EXPECT_EQ(slide.transition, 0);
        EXPECT_EQ(slide.transitionSeconds, wild < 0 ? 1 : CSlideShowInfo::longestWait);
        EXPECT_EQ(slide.secondsUntilAdvance, wild < 0 ? 0 : CSlideShowInfo::longestWait);
    }
}

TEST_F(Slides, MediaThatAreTooLongForABoardStayLinked)
{
    const QString path = MakeFile(u"長い.wav"_s, {});
    // Resizing makes a file of 5 GiB without writing its bytes.
    ASSERT_TRUE(QFile::resize(path, qint64(5) << 30)); // takes no room on the disk
    CSoundObj sound;
    ASSERT_TRUE(sound.LoadMedia(path, false));
    EXPECT_TRUE(sound.IsLinked());
    // A refused embedding must leave the link as it was, so the medium still has its file.
    EXPECT_FALSE(sound.EmbedFile());
    EXPECT_TRUE(sound.IsLinked());
}

TEST_F(Slides, AMediumWhoseContentABoardLostIsALinkAgain)
{
    // An empty file stands for the lost content: the board has no bytes to store for it, only the
    // path.
    const QString path = MakeFile(u"音.wav"_s, {});
    auto sound = std::make_unique<CSoundObj>(Rect(0, 0, 256, 256), &Page());
    ASSERT_TRUE(sound->LoadMedia(path, false));
    Page().Add(std::move(sound));
    ASSERT_TRUE(board.OnSaveDocument(folder.filePath(u"a.dmt"_s)));
    ASSERT_TRUE(board.OnOpenDocument(folder.filePath(u"a.dmt"_s)));
    EXPECT_TRUE(Page().GetObjects().first()->IsLinked());
    EXPECT_EQ(Page().GetObjects().first()->GetWorkingFilePath(), path);
}

TEST_F(Slides, PageSoundsTravelWithTheBoard)
{
    EXPECT_FALSE(board.Sounds().AddSoundFile(u"/dev/null"_s)) << "a device may never end";
    const QString path = MakeFile(u"曲.mp3"_s, "music"), saved = folder.filePath(u"a.dmt"_s);
    PageSettings settings = Page().Settings();
    // The page has to name the sound before the save, because sounds that nothing uses are not
    // written.
    settings.slide.soundFile = path;
    Page().SetSettings(settings);
    ASSERT_TRUE(board.Sounds().AddSoundFile(path));
    ASSERT_TRUE(board.OnSaveDocument(saved) && board.OnOpenDocument(saved));
    // Reads only what the board holds. The file still exists, but is not consulted here.
    EXPECT_EQ(board.Sounds().GetSoundData(Page().Settings().slide.soundFile), "music");
}

TEST_F(Slides, AButtonShowsTheObjectsOfAFileButNoOtherButtons)
{
    const QString shapes = folder.filePath(u"a.pof"_s), buttons = folder.filePath(u"b.pof"_s);
    auto *shape = AddTo<CDrawRect>(Page(), {100, 100, 500, 500});
    shape->SetFillColor(Qt::blue);
    ASSERT_TRUE(SaveObjectFile(Page(), {shape}, shapes));
    ASSERT_TRUE(SaveObjectFile(Page(), {AddSwitch(Page(), 0)}, buttons));
    // Both object files are written; the page is cleared so that only the new button can be drawn
    // below. The shape pointer is dead from here on.
    Page().TakeObjects();
    CHyperLinkImgBtn *button = AddSwitch(Page(), 0);
    // The file of buttons comes first, while the button still shows its picture: the drop is
    // accepted but the kind stays. The other way round, the drawing would already be there.
    for (const auto &[file, kind] :
         {std::pair{buttons, CHyperLinkImgBtn::Content::Picture}, {shapes, CHyperLinkImgBtn::Content::Drawing}}) {
        CDropInfo drop;
        drop.AddItem(u"ファイル名"_s, file);
        EXPECT_TRUE(button->AcceptDrop(drop, nullptr));
        EXPECT_EQ(button->GetContentKind(), kind);
    }
    button->OnShowRelease(nullptr, {});
    // The middle of the button, which covers 100 to 400 by 100 to 300.
    EXPECT_EQ(ShownAt({250, 200}), Qt::blue);
}

TEST_F(Slides, AButtonTakesInTheGroupThatItShowed)
{
    AddTo<ButtonWithGroup>(Page(), {100, 100, 500, 500});
    CDrawObj *member = AddTo<CDrawRect>(Page(), {200, 200, 400, 400});
    member->SetFillColor(Qt::blue);
    // The member lies on the page as an object of its own and is tied to the button by this id
    // alone.
    member->SetGroupId(ButtonWithGroup::group);
    ASSERT_TRUE(board.SaveCopy(folder.filePath(u"old.dmt"_s)));
    ASSERT_TRUE(board.OnOpenDocument(folder.filePath(u"old.dmt"_s)));
    ASSERT_EQ(Page().GetObjects().size(), 1) << "nothing lies between the pointer and the button";
    Page().GetObjects().first()->OnShowRelease(nullptr, {});
    // The middle of the member, which now has to be drawn by the button.
    EXPECT_EQ(ShownAt({300, 300}), Qt::blue);
}

TEST_F(Slides, AFileThatNoCodecReadsIsNoMovie)
{
    CMovieObj movie(Rect(0, 0, 320, 200), &Page());
    const Result<> loaded = movie.LoadMedia(MakeFile(u"a.wmv"_s, "no movie"), true);
    ASSERT_FALSE(loaded);
    EXPECT_TRUE(loaded.error().text.contains(u"a.wmv"_s));
    // A failed load leaves no file name behind on the object.
    EXPECT_TRUE(movie.GetTagText().isEmpty());
}
