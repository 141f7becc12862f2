/*
 * Drives a slide show with real Qt events and reads the result from the page index, signals and
 * grabbed pixels. A shared fixture builds a small board, a view on it and a spy on its end; a test
 * then changes pages or adds objects, starts the show and sends keys, wheel turns or clicks.
 * Positions are given in page units and turned into window pixels for the page now shown, so a
 * show must have started before the helpers are used. Colours under such points tell what was
 * painted without looking into the view.
 */
#include "editor/document/BoardFixture.h"
#include "editor/document/ProfileInfo.h"
#include "editor/drawobj/DrawObjList.h"
#include "editor/drawobj/DrawRect.h"
#include "editor/show/HyperLinkBtnObj.h"
#include "editor/show/MMediaObj.h"
#include "editor/view/SlideShowView.h"

#include <QApplication>
#include <QLabel>
#include <QSignalSpy>
#include <QTest>
#include <QWheelEvent>

#include <gtest/gtest.h>

using namespace Qt::StringLiterals;

namespace {

// A board with the master page at index 0 and pages 1 to 5, of which page 3 takes no part: a show
// runs 1, 2, 4, 5. The view is built before the constructor's body fills the board, so it must
// take up the pages no sooner than Start.
class Show : public testing::Test
{
protected:
    Show()
    {
        board.OnNewDocument();
        // The new document already has its first page, so i = 1 adds the second one and i = 4 the
        // fifth.
        for (int i = 1; i < 5; ++i)
            board.AddPage(u"%1ページ"_s.arg(i + 1));
        Change(3, [](CSlideShowInfo &slide) { slide.slidePage = false; });
        // Building the board counts as a change; cleared here, the flag later tells whether the
        // show itself touched the board.
        board.SetModifiedFlag(false);
        view.resize(800, 600);
    }
    // Works on a copy of the settings and writes it back whole, so what the callback leaves alone
    // keeps its value.
    void Change(int page, const std::function<void(CSlideShowInfo &)> &change)
    {
        PageSettings settings = board.GetPage(page)->Settings();
        change(settings.slide);
        board.GetPage(page)->SetSettings(settings);
    }
    // The index in the board, master page included, not the place in the show: after page 2 comes
    // 4.
    int Shown() const { return board.GetPageIndex(view.GetDocument()); }
    // Page units to window pixels, with the page fitted into the view and centred. A page of 4200
    // by 2970 in 800 by 600 gets the scale 0.19 and is about 566 high, with 17 free above it;
    // (1000, 1000) then lands on (190, 207). It reads the size and page of the moment, so a point
    // must be worked out anew after either changes.
    QPoint OnScreen(QPoint at) const
    {
        const QSizeF page = view.GetDocument()->GetExtent(), shown = page.scaled(view.size(), Qt::KeepAspectRatio);
        const double scale = shown.width() / page.width();
        return QPoint(int(at.x() * scale + (view.width() - shown.width()) / 2),
                      int(at.y() * scale + (view.height() - shown.height()) / 2));
    }
    void Click(QPoint at) { QTest::mouseClick(&view, Qt::LeftButton, {}, OnScreen(at)); }

    // The order matters: the view refers to the board and the spy to the view, so they are built
    // in this order and destroyed in reverse.
    CMultiDoc board;
    CSlideShowView view{board, nullptr};
    QSignalSpy ended{&view, &CSlideShowView::ended};
};

} // namespace

TEST_F(Show, KeysTurnItsPages)
{
    view.Start();
    EXPECT_EQ(Shown(), 1) << "the page behind the master pages";
    struct Case
    {
        Qt::Key key;
        int page;
    };
    // Each step starts where the one before ended: Left from 4 goes to 2, over page 3 again, and
    // PageUp on the first page stays there.
    for (const auto &[key, page] : {Case{Qt::Key_Right, 2},
                                    {Qt::Key_Space, 4}, // page 3 takes no part
                                    {Qt::Key_Left, 2},
                                    {Qt::Key_End, 5},
                                    {Qt::Key_Backspace, 4},
                                    {Qt::Key_Home, 1},
                                    {Qt::Key_PageUp, 1},
                                    {Qt::Key_PageDown, 2}}) {
        QTest::keyClick(&view, key);
        EXPECT_EQ(Shown(), page) << key;
    }
    // PageDown has just led from 1 to 2, so the page shown before is 1.
    view.ShowLastShownPage();
    EXPECT_EQ(Shown(), 1);
    // A page left out of the show, the master page, and an index beyond the board: each is refused
    // with a notice, and the page stays.
    for (const int outside : {3, 0, 77}) {
        auto *notice = view.findChild<QLabel *>({}, Qt::FindDirectChildrenOnly);
        // Hidden anew for each index, or the notice of the round before would pass for this one.
        notice->hide();
        view.GoToPage(outside);
        EXPECT_EQ(Shown(), 1);
        EXPECT_TRUE(notice->isVisible()) << outside;
    }
    QTest::keyClick(&view, Qt::Key_Escape);
    EXPECT_EQ(ended.count(), 1);
    EXPECT_FALSE(board.IsModified());
}

TEST_F(Show, TheWheelTurnsPagesButDoesNotEndIt)
{
    view.Start();
    // Qt counts the wheel in eighths of a degree, so 120 is one notch of a common mouse; negative
    // turns go forward.
    const auto turn = [&](int by) {
        const QPointF at(400, 300);
        QWheelEvent event(at, at, {}, {0, by}, Qt::NoButton, Qt::NoModifier, Qt::NoScrollPhase, false);
        QApplication::sendEvent(&view, &event);
    };
    // Half notches add up: the first -60 leaves page 2, the second completes -120 and leads to 4.
    // The last -120 finds page 5 already shown and stays, where ShowNextSlidePage would end the
    // show.
    for (const auto &[by, page] : {std::pair{-120, 2}, {-60, 2}, {-60, 4}, {120, 2}, {-120, 4}, {-120, 5}, {-120, 5}}) {
        turn(by);
        EXPECT_EQ(Shown(), page);
    }
    EXPECT_EQ(ended.count(), 0);
}

TEST_F(Show, EndsAfterItsLastPageOrBeginsAnew)
{
    // The range is kept by page ids, not indices. From 2 to 4 only these two are shown, since 3 is
    // left out.
    board.SlideSettings().range = {board.GetPage(2)->GetId(), board.GetPage(4)->GetId()};
    board.DefaultAttributes().slideRepeat = true;
    view.Start();
    EXPECT_EQ(Shown(), 2);
    view.ShowNextSlidePage();
    EXPECT_EQ(Shown(), 4);
    view.ShowNextSlidePage();
    EXPECT_EQ(Shown(), 2);
    // Changed while the show runs: whether to repeat is decided when the last page is left, not at
    // the start.
    board.DefaultAttributes().slideRepeat = false;
    view.ShowLastSlidePage();
    view.ShowNextSlidePage();
    EXPECT_EQ(ended.count(), 1);
}

TEST_F(Show, ClicksGoOnUnlessTheyMeetSomething)
{
    auto *linked = AddTo<CDrawRect>(*board.GetPage(2), {500, 500, 1500, 1500});
    linked->SetFillColor(Qt::red);
    linked->SetHyperLink(std::make_unique<CPageLink>());
    Change(2, [](CSlideShowInfo &slide) { slide.advanceOnClick = false; });
    QSignalSpy followed(&view, &CSlideShowView::linkClicked);
    view.Start();
    // Page 1 has nothing at this point, so the click goes on to page 2, where the same point lies
    // on the linked rectangle.
    Click({1000, 1000});
    EXPECT_EQ(Shown(), 2);
    Click({100, 100});
    EXPECT_EQ(Shown(), 2) << "this page waits for a key";
    Click({1000, 1000});
    // Counted without waiting: the link of a plain object is reported within the click, unlike
    // that of a button, which is first seen pressed.
    ASSERT_EQ(followed.count(), 1);
    EXPECT_EQ(followed[0][0].value<CDrawObj *>(), linked);
    const QPointF at = OnScreen({1000, 1000});
    // Only the second half of a double click is sent, the double click event and its release; the
    // Click above stands for the first half.
    QMouseEvent again(QEvent::MouseButtonDblClick, at, at, Qt::LeftButton, Qt::LeftButton, {});
    QApplication::sendEvent(&view, &again);
    QTest::mouseRelease(&view, Qt::LeftButton, {}, at.toPoint());
    EXPECT_EQ(followed.count(), 1) << "a double click means it once";
}

TEST_F(Show, ATransitionEndsWithThePageAndKeysNeedNotWaitForIt)
{
    Change(2, [](CSlideShowInfo &slide) { slide.transition = 28; });
    // Red over page 2 against a white page 1, so a single pixel tells which of the two is seen.
    AddTo<CDrawRect>(*board.GetPage(2), {0, 0, 4200, 2970})->SetFillColor(Qt::red);
    view.Start();
    view.ShowNextSlidePage();
    EXPECT_TRUE(view.IsRunningTransition());
    EXPECT_EQ(view.grab().toImage().pixelColor(700, 300), Qt::white) << "the old page is still there";
    // Waits with the event loop running, as the transition needs it to move on.
    ASSERT_TRUE(QTest::qWaitFor([&] { return !view.IsRunningTransition(); }, 5000));
    EXPECT_EQ(view.grab().toImage().pixelColor(700, 300), Qt::red);
    view.ShowPrevSlidePage();
    view.ShowNextSlidePage();
    EXPECT_TRUE(view.IsRunningTransition());
    // A click during the transition is used up by ending it; the key further down ends it and
    // turns the page as well, from 2 to 4.
    Click({2000, 1000});
    EXPECT_FALSE(view.IsRunningTransition());
    EXPECT_EQ(Shown(), 2) << "the click only ends it";
    view.ShowPrevSlidePage();
    view.ShowNextSlidePage();
    QTest::keyClick(&view, Qt::Key_Right);
    EXPECT_EQ(Shown(), 4);
}

TEST_F(Show, ThePenWritesOnThePageAndTheEraserTakesWhatItTouches)
{
    view.Start();
    view.SetInkPenType(InkMode::Pen);
    // A stroke in page units through its middle, so three positions are reported between press and
    // release.
    const auto write = [&](QPoint from, QPoint to) {
        QTest::mousePress(&view, Qt::LeftButton, {}, OnScreen(from));
        QTest::mouseMove(&view, OnScreen((from + to) / 2));
        QTest::mouseMove(&view, OnScreen(to));
        QTest::mouseRelease(&view, Qt::LeftButton, {}, OnScreen(to));
    };
    write({1000, 1000}, {3000, 1000});
    write({1000, 2000}, {3000, 2000});
    Click({500, 500}); // leaves nothing
    EXPECT_EQ(view.GetDocument()->GetInkStrokes().size(), 2u);
    EXPECT_EQ(view.grab().toImage().pixelColor(OnScreen({2000, 1000})), view.Tool().GetColor());
    view.SetInkPenType(InkMode::Eraser);
    // A touch at one point takes the whole first stroke; the second, 1000 units lower, stays.
    Click({2000, 1000});
    EXPECT_EQ(view.GetDocument()->GetInkStrokes().size(), 1u);
    EXPECT_EQ(view.grab().toImage().pixelColor(OnScreen({2000, 1000})), Qt::white);
    view.SetInkPenType(InkMode::Pen);
    write({1000, 1800}, {3000, 1800});
    view.SetInkPenType(InkMode::Eraser);
    // The mouse is reported at y 1500, 2000 and 2500. The stroke at 1800 falls between two of
    // these, so it is the way between them that has to erase it.
    write({2000, 1500}, {2000, 2500}); // over both lines
    EXPECT_FALSE(view.HasInk());
    // Ink is kept beside the objects: writing and erasing neither mark the board as modified nor
    // add objects to the page.
    EXPECT_FALSE(board.IsModified());
    EXPECT_TRUE(board.GetPage(1)->GetObjects().isEmpty());
}

TEST_F(Show, AFilmPlaysBelowWhatLiesOnIt)
{
    CDrawDoc *page = board.GetPage(1);
    auto *film = AddTo<CMovieObj>(*page, {500, 500, 2500, 1500});
    film->SetTagText(u"http://video.example/v/a"_s);
    AddTo<CDrawRect>(*page, {1000, 800, 1500, 1200})->SetFillColor(Qt::green);
    view.Start();
    // Two frames, since the second must replace the first while the green rectangle still covers
    // the film. The point (700, 700) lies on the film alone, (1250, 1000) on both.
    for (const QColor color : {Qt::red, Qt::blue}) {
        QImage frame(64, 32, QImage::Format_RGB32);
        frame.fill(color);
        film->SetFrame(frame);
        view.InvalObj(film);
        const QImage shown = view.grab().toImage();
        EXPECT_EQ(shown.pixelColor(OnScreen({700, 700})), color);
        EXPECT_EQ(shown.pixelColor(OnScreen({1250, 1000})), Qt::green);
    }
}

TEST_F(Show, AFilmThatIsGoneLeavesNothingOfItsLastPicture)
{
    CDrawDoc *page = board.GetPage(1);
    auto *film = AddTo<CMovieObj>(*page, {500, 500, 2500, 1500});
    film->SetTagText(u"/gone.mp4"_s);
    view.Start();
    const QImage before = view.grab().toImage();
    QImage frame(64, 32, QImage::Format_RGB32);
    frame.fill(Qt::red);
    film->SetFrame(frame);
    view.InvalObj(film);
    EXPECT_EQ(view.grab().toImage().pixelColor(OnScreen({700, 700})), Qt::red);
    // An empty frame means there is no picture any more. The change is told by the stage's signal
    // this time, not by InvalObj, and the whole window must be as it was before the first frame.
    film->SetFrame({});
    emit view.Stage().framed(film);
    EXPECT_EQ(view.grab().toImage(), before);
}

TEST_F(Show, TellsThatASoundIsMissing)
{
    QSignalSpy failed(&view.Stage(), &MediaStage::failed);
    view.Stage().PlaySound(u"/nowhere/bell.wav"_s, u"bell.wav"_s);
    // The failure may come during the call or later. The count is looked at first, because wait()
    // only notices a signal that is still to come.
    ASSERT_TRUE(failed.count() > 0 || failed.wait(10000));
    EXPECT_EQ(failed[0][0].toString(), u"「bell.wav」が見つかりません。"_s);
}

TEST_F(Show, WhatStartsItselfOnTheMasterPageDoesSoOnEachOfItsPages)
{
    CDrawDoc *master = board.GetMasterPage(0);
    auto *sound = AddTo<CSoundObj>(*master, {0, 0, 256, 256});
    sound->SetTagText(u"/nowhere/bell.wav"_s);
    sound->SetOptions(1, false);
    // The file does not exist, so each attempt to play it shows up as one failure; two pages with
    // the same master page make two.
    QSignalSpy tried(&view.Stage(), &MediaStage::failed);
    view.Start();
    EXPECT_EQ(tried.count(), 1);
    view.ShowNextSlidePage();
    EXPECT_EQ(tried.count(), 2);
}

TEST_F(Show, AButtonIsSeenPressedBeforeItsLinkIsFollowed)
{
    auto button = std::make_unique<CHyperLinkImgBtn>(Rect(500, 500, 1500, 1000), board.GetPage(1));
    button->InitDefaults(board.DefaultAttributes());
    button->SetAction(PageTarget::Last);
    // The page owns the button from here on; the plain pointer is kept just to compare it with the
    // one in the signal.
    const CDrawObj *added = board.GetPage(1)->Add(std::move(button));
    QSignalSpy followed(&view, &CSlideShowView::linkClicked);
    view.Start();
    // A point 25 units below the button's upper edge, where pressing changes the colour.
    const auto rim = [&] { return view.grab().toImage().pixelColor(OnScreen({1000, 525})); }; // lit from above
    const QColor before = rim();
    Click({1000, 750});
    EXPECT_NE(rim(), before);
    // The link is reported after a delay, which leaves time to see the button pressed. By then it
    // is drawn released again, and as only the spy listens, the page stays the same.
    EXPECT_EQ(followed.count(), 0);
    ASSERT_TRUE(followed.wait(3000));
    EXPECT_EQ(followed[0][0].value<CDrawObj *>(), added);
    EXPECT_EQ(rim(), before);
    Click({1000, 750});
    QTest::keyClick(&view, Qt::Key_Escape);
    EXPECT_EQ(ended.count(), 1) << "nobody has to wait for the button";
}

TEST_F(Show, ASwitchOfTheMasterPageIsOnWhereverItIsSeen)
{
    CDrawDoc *master = board.GetMasterPage(0);
    auto button = std::make_unique<CHyperLinkImgBtn>(Rect(500, 500, 1500, 1000), master);
    button->SetSwitch(true);
    master->Add(std::move(button));
    // A point in the button's corner, away from its middle.
    const auto ground = [&] { return view.grab().toImage().pixelColor(OnScreen({600, 600})); };
    view.Start();
    const QColor off = ground();
    Click({1000, 750});
    const QColor on = ground();
    EXPECT_NE(on, off);
    view.ShowNextSlidePage();
    EXPECT_EQ(ground(), on);
    // Switched off on page 2, it must be off on page 1 too: both show the one object of the master
    // page.
    Click({1000, 750});
    view.ShowPrevSlidePage();
    EXPECT_EQ(ground(), off);
}

TEST_F(Show, SwitchesOfOneProductAreOnTogether)
{
    // Three separate buttons that have just their tag text in common, which is what ties their
    // states together, on one page and across pages.
    const auto add = [this](int page, Rect place) {
        auto button = std::make_unique<CHyperLinkImgBtn>(place, board.GetPage(page));
        button->SetSwitch(true);
        button->SetTagText(u"oak.jpg"_s);
        board.GetPage(page)->Add(std::move(button));
    };
    add(1, {500, 500, 1500, 1000});
    add(1, {2000, 500, 3000, 1000});
    add(2, {500, 500, 1500, 1000});
    const auto ground = [&](QPoint at) { return view.grab().toImage().pixelColor(OnScreen(at)); };
    view.Start();
    const QColor off = ground({600, 600});
    Click({1000, 750});
    const QColor on = ground({600, 600});
    EXPECT_NE(on, off);
    // The same place within the second button as (600, 600) in the first: 100 units in from its
    // left and upper edges.
    EXPECT_EQ(ground({2100, 600}), on);
    view.ShowNextSlidePage();
    EXPECT_EQ(ground({600, 600}), on);
    Click({1000, 750});
    view.ShowPrevSlidePage();
    EXPECT_EQ(ground({600, 600}), off);
}

TEST_F(Show, AButtonLooksTheSameHoweverOftenItWasPressed)
{
    auto button = std::make_unique<CHyperLinkImgBtn>(Rect(500, 500, 1500, 1000), board.GetPage(1));
    button->SetShape(ButtonShape::Ellipse);
    button->SetShadowStyle(ShadowKind::Drop);
    CDrawObj *added = board.GetPage(1)->Add(std::move(button));
    view.Start();
    const QImage before = view.grab().toImage();
    // Calls the button's handlers directly, without mouse or delay. Several rounds make a shift or
    // a shadow that is not fully undone add up, and comparing the whole picture finds it anywhere.
    for (int i = 0; i < 3; ++i) {
        added->OnShowPress(&view, {});
        added->OnShowRelease(&view, {});
    }
    EXPECT_EQ(view.grab().toImage(), before);
}
