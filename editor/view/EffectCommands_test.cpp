/*
 * Runs the effect commands through their dialogs and checks the page, the effect lists and the
 * undo history afterwards. A test selects its pictures and calls Run, which works in the command's
 * dialog and then accepts or cancels it; selecting has to come first, since the commands act on
 * what is selected. Paintings taken before and after tell whether a change shows and whether
 * cancelling leaves a trace. Several tests also save the board and read it into a second document.
 */
#include "common/Messages.h"
#include "common/ThumbnailCtrl.h"
#include "editor/document/PageRenderer.h"
#include "editor/image/FrameImage.h"
#include "editor/view/EffectCommands.h"
#include "editor/view/ViewFixture.h"
#include "filterdlg/FilterDlg.h"
#include "filterdlg/FilterListDlg.h"
#include "imaging/effects/Effects.h"
#include "platform/Folders.h"

#include <QAbstractButton>
#include <QApplication>
#include <QDialog>
#include <QListWidget>
#include <QSlider>
#include <QTemporaryDir>
#include <QTest>
#include <QTimer>

using namespace Qt::StringLiterals;

namespace {

struct EffectCommands : DrawViewTest
{
    QTemporaryDir folder;

    // Places the picture at 900 × 600, the 3:2 shape of its 1500 × 1000 pixels, so nothing is
    // stretched. Put(100) covers 100 to 1000 across and Put(1100) covers 1100 to 2000, so the two
    // lie side by side.
    CDrawImage *Put(int left)
    {
        CDrawDoc *page = view.GetDocument();
        auto *picture = AddTo<CDrawImage>(*page);
        EXPECT_TRUE(picture->PlacePictureFile(Folders::data(u"rooms/day.jpg"_s), {left, 100}, false));
        picture->SetPosition(Rect({left, 100}, QSize(900, 600)));
        return picture;
    }
    QImage Painted() const { return renderPage(*view.GetDocument(), 72).value_or(QImage()); }
    // execute() doesn't return while the modal dialog is open, so the work is queued first and
    // runs inside the dialog's own event loop. The timer's lambda copies its arguments; what work
    // captures by reference stays alive because the caller is still waiting in execute().
    void Run(int command, bool accept, const std::function<void(QDialog &)> &work)
    {
        QTimer::singleShot(0, qApp, [=] {
            auto *dialog = qobject_cast<QDialog *>(QApplication::activeModalWidget());
            ASSERT_TRUE(dialog);
            work(*dialog);
            if (accept)
                dialog->accept();
            // A dialog that is still open after accept() would keep execute() waiting, so it is
            // closed here. This is also how accept = false cancels.
            if (dialog->isVisible())
                dialog->reject();
        });
        EXPECT_TRUE(commands.execute(command));
    }
    // Compares the accessible name as well as the text, so that buttons showing only an icon can
    // be found. Where several share a name, the first one found is pressed.
    static void PressButton(const QDialog &dialog, const QString &name)
    {
        for (QAbstractButton *button : dialog.findChildren<QAbstractButton *>())
            if (button->accessibleName() == name || button->text() == name)
                return button->click();
        FAIL() << name.toStdString();
    }
};

// From the menu to the file and back, for every effect.
struct EveryEffect : EffectCommands, testing::WithParamInterface<FilterType>
{
    const int command = EffectCommandOf(GetParam());
};

TEST_P(EveryEffect, PreviewsAppliesIsStoredChangedAndRemoved)
{
    CDrawImage *picture = Put(100);
    view.Select(picture);
    const QImage before = Painted();
    // Compared after cancelling, since an undo step that changes nothing visible wouldn't show in
    // the painting.
    const quint64 steps = board.Undo().Revision();

    // Cancelled without a trace.
    Run(command, false, [&](QDialog &) {
        // The preview arrives through the event loop, so the test waits up to three seconds
        // instead of looking once.
        EXPECT_TRUE(QTest::qWaitFor([&] { return picture->HasEffects(); }, 3000)) << "the page shows it, too";
    });
    EXPECT_FALSE(picture->HasEffects());
    EXPECT_EQ(board.Undo().Revision(), steps);
    EXPECT_EQ(Painted(), before);

    QVariantMap values;
    // Visible sliders go to three quarters of their range: −100 to 100 gives −100 + 200 × 3 / 4 =
    // 50. Multiplying comes first, because 3 / 4 alone is 0 in whole numbers.
    Run(command, true, [&](QDialog &dialog) {
        // Some start where they change nothing.
        for (QSlider *slider : dialog.findChildren<QSlider *>())
            if (slider->isVisible())
                slider->setValue(slider->minimum() + (slider->maximum() - slider->minimum()) * 3 / 4);
        values = static_cast<CFilterDlg &>(dialog).GetParams();
    });
    ASSERT_EQ(picture->GetEffectList().GetCount(), 1);
    const QImage changed = Painted();
    EXPECT_NE(changed, before);

    const QString path = folder.filePath(u"board.dmt"_s);
    ASSERT_TRUE(board.OnSaveDocument(path));
    CMultiDoc again;
    ASSERT_TRUE(again.OnOpenDocument(path));
    // Found by its id, which has to be the same in the file as on the board.
    const CDrawObj *object = again.GetPage(again.FindNormalPage(0))->FindObject(picture->GetId());
    const auto *read = dynamic_cast<const CDrawImage *>(object);
    ASSERT_TRUE(read);
    ASSERT_EQ(read->GetEffectList().GetCount(), 1);
    EXPECT_EQ(read->GetEffectList().LookId(), picture->GetEffectList().LookId());

    // The dialog brings the values back, and gives them out as they are.
    const QByteArray look = picture->GetEffectList().LookId();
    Run(command, true, [](QDialog &) {});
    // Running the command again changes the effect that is there; a second entry would raise the
    // count to 2.
    EXPECT_EQ(picture->GetEffectList().GetCount(), 1);
    EXPECT_EQ(picture->GetEffectList().LookId(), look);

    // Emptying the list brings back the first painting only if effects leave the picture's own
    // pixels alone.
    picture->SetEffects({});
    EXPECT_EQ(Painted(), before);
}

TEST_P(EveryEffect, WorksOnATurnedPartOfALinkedPicture)
{
    CDrawDoc *page = view.GetDocument();
    auto *picture = AddTo<CDrawImage>(*page);
    ASSERT_TRUE(picture->PlacePictureFile(Folders::data(u"rooms/day.jpg"_s), {100, 100}, true));
    // Crop and position are left, top, right and bottom: 800 × 700 pixels are shown on 800 × 700
    // units, so the part isn't stretched.
    picture->SetCrop({300, 200, 1100, 900}); // of 1500 × 1000 pixels
    picture->SetPosition({300, 300, 1100, 1000});
    picture->SetAngle(25);
    picture->Flip(Mirror::Horizontal);
    view.Select(picture);
    const QImage before = Painted();
    Run(command, false, [&](QDialog &) { EXPECT_TRUE(QTest::qWaitFor([&] { return picture->HasEffects(); }, 3000)); });
    EXPECT_EQ(Painted(), before);
    Run(command, true, [&](QDialog &dialog) {
        for (QSlider *slider : dialog.findChildren<QSlider *>())
            if (slider->isVisible())
                slider->setValue(slider->minimum() + (slider->maximum() - slider->minimum()) * 3 / 4);
    });
    EXPECT_NE(Painted(), before);
    // A single undo has to take back the whole run of the dialog, however many sliders were moved
    // in it.
    EXPECT_TRUE(commands.execute(undo));
    EXPECT_EQ(Painted(), before);
}

// Leaves out the kinds for which makeEffect gives nothing. The list is needed before the tests
// run, so it can't use the view or the board.
static QList<FilterType> effectsOfBoards()
{
    QList<FilterType> types;
    for (const FilterKind &kind : FilterKinds())
        if (effects::makeEffect(kind.type, {}, {100, 100}))
            types += kind.type;
    return types;
}
INSTANTIATE_TEST_SUITE_P(All, EveryEffect, testing::ValuesIn(effectsOfBoards()));

TEST_F(EffectCommands, ARoundFrameIsRoundAndInTheMiddleOfEveryPicture)
{
    CDrawImage *whole = Put(100), *strip = Put(1100); // of 1500 × 1000 pixels
    strip->SetCrop({900, 0, 1300, 1000});
    view.Select({whole, strip});
    Run(Cmd::PhotoFrame, true, [](QDialog &) {});
    // The expected middles are in pixels of the uncropped picture: 1500 / 2 = 750 for the whole
    // one, (900 + 1300) / 2 = 1100 for the strip. One run of the dialog serves both, yet each gets
    // a frame that fits it.
    for (const auto &[picture, middle] : {std::pair{whole, QPoint(750, 500)}, {strip, QPoint(1100, 500)}}) {
        const auto *frame = picture->GetEffectList().FindByClass<effects::CPhotoFrame>();
        ASSERT_TRUE(frame);
        EXPECT_NEAR(frame->x + frame->width / 2, middle.x(), 2);
        EXPECT_NEAR(frame->y + frame->height / 2, middle.y(), 2);
        EXPECT_NEAR(double(frame->width) / frame->height, 4 / 3., 0.01) << "as the frame is drawn";
    }
}

TEST_F(EffectCommands, APlantStandsAtTheSameSpotOfWhatEachPictureShows)
{
    CDrawImage *whole = Put(100), *part = Put(1100); // of 1500 × 1000 pixels
    part->SetCrop({900, 200, 1300, 800});
    view.Select({whole, part});
    Run(Cmd::ExteriorComposite, true, [](QDialog &dialog) {
        auto *folders = dialog.findChild<QListWidget *>();
        folders->setCurrentItem(folders->findItems(u"植栽"_s, Qt::MatchContains).value(0));
        EXPECT_TRUE(dialog.findChild<CThumbnailCtrl *>()->SelectItem(1));
    });
    struct Place
    {
        CDrawImage *picture;
        int bottom, middle, width;
    };
    // Read from the first picture instead of being written down, so that only the proportion
    // counts. The part shows 800 − 200 = 600 of 1000 pixels in height, so its plant gets 6/10 of
    // this width. Both plants stand on the lower edge of what is shown, at 1000 and 800.
    const int width = whole->GetEffectList().FindByClass<effects::CComlay>()->values[0];
    EXPECT_GT(width, 0);
    for (const auto &[picture, bottom, middle, size] :
         {Place{whole, 1000, 500, width}, {part, 800, 733, width * 6 / 10}}) {
        const auto *plant = picture->GetEffectList().FindByClass<effects::CComlay>();
        ASSERT_TRUE(plant);
        EXPECT_EQ(plant->values[3], bottom);
        EXPECT_NEAR(plant->values[4] + plant->values[0] / 2, middle, 2);
        EXPECT_NEAR(plant->values[0], size, 2);
    }
}

TEST_F(EffectCommands, CarsStartAtASizeThatLeavesTheHouseInSight)
{
    for (const auto &[folder, width] : {std::pair(u"車"_s, 500), {u"フェンス"_s, 0}}) { // 0: all across
        CDrawImage *picture = Put(100);
        view.Select(picture);
        // The initializer gives the lambda its own copy of the name, which hides the fixture's
        // temporary folder in this loop.
        Run(Cmd::ExteriorComposite, true, [folder = folder](QDialog &dialog) {
            auto *folders = dialog.findChild<QListWidget *>();
            folders->setCurrentItem(folders->findItems(folder, Qt::MatchContains).value(0));
            EXPECT_TRUE(dialog.findChild<CThumbnailCtrl *>()->SelectItem(1));
        });
        EXPECT_EQ(picture->GetEffectList().FindByClass<effects::CComlay>()->values[0], width) << folder.toStdString();
    }
}

TEST_F(EffectCommands, ARoundFrameStaysAroundThePictureThatTakesAnothersPlace)
{
    CDrawImage *picture = Put(100);
    view.Select(picture);
    Run(Cmd::PhotoFrame, true, [](QDialog &) {});
    const QString path = folder.filePath(u"upright.png"_s);
    QImage upright(300, 400, QImage::Format_RGB32);
    upright.fill(Qt::gray);
    ASSERT_TRUE(upright.save(path));
    ASSERT_TRUE(picture->ReplacePicture(path));
    const auto *frame = picture->GetEffectList().FindByClass<effects::CPhotoFrame>();
    ASSERT_TRUE(frame);
    // The new picture has 300 × 400 pixels, so its middle is 150, 200. The frame keeps its 4:3
    // shape: 200 × 4 / 3 = 266.7, rounded to 267.
    EXPECT_NEAR(frame->x + frame->width / 2, 150, 2);
    EXPECT_NEAR(frame->y + frame->height / 2, 200, 2);
    EXPECT_NEAR(frame->width, 267, 2);
    EXPECT_NEAR(frame->height, 200, 2);
}

TEST_F(EffectCommands, APictureGoesIntoAFrameAndComesOutAsItWas)
{
    CDrawImage *picture = Put(100);
    picture->SetShadowStyle(ShadowKind::Drop);
    picture->SetAngle(20);
    // The frame is another object, so picture isn't used after the first choose(). The id is kept
    // instead, and the frame has to take it over together with the place.
    const quint16 id = picture->GetId();
    const Rect place = picture->GetPositionRef();
    Put(1100); // lies above and stays there
    view.Select(picture);
    const QImage before = Painted();
    const auto choose = [&](int index) {
        Run(Cmd::PictureFrame, true,
            [=](QDialog &dialog) { EXPECT_TRUE(dialog.findChild<CThumbnailCtrl *>()->SelectItem(index)); });
    };
    choose(1);
    auto *frame = dynamic_cast<CFrameImage *>(view.GetSingleSelection());
    ASSERT_TRUE(frame);
    EXPECT_EQ(frame, Objects().first());
    EXPECT_EQ(frame->GetId(), id);
    EXPECT_EQ(frame->GetPositionRef(), place);
    const QImage framed = Painted();
    EXPECT_NE(framed, before);

    // Effects work on the picture in it, and are taken back there.
    Run(Cmd::Sepia, false, [&](QDialog &) {
        EXPECT_TRUE(QTest::qWaitFor([&] { return frame->GetPictureObject()->HasEffects(); }, 3000));
    });
    EXPECT_EQ(Painted(), framed);
    Run(Cmd::Sepia, true, [](QDialog &) {});
    EXPECT_TRUE(frame->GetPictureObject()->GetEffectList().FindByClass<effects::CSepia>());
    EXPECT_TRUE(commands.execute(undo));
    EXPECT_EQ(Painted(), framed);

    const QString path = folder.filePath(u"board.dmt"_s);
    ASSERT_TRUE(board.OnSaveDocument(path));
    CMultiDoc again;
    ASSERT_TRUE(again.OnOpenDocument(path));
    EXPECT_EQ(renderPage(*again.GetPage(again.FindNormalPage(0)), 72).value_or(QImage()), framed);

    view.Select(view.GetDocument()->FindObject(id));
    choose(3); // another frame, without a frame in the frame
    frame = dynamic_cast<CFrameImage *>(view.GetSingleSelection());
    ASSERT_TRUE(frame);
    EXPECT_STREQ(frame->GetInnerImage()->ClassName(), "CDrawImage");
    choose(0);
    EXPECT_STREQ(view.GetSingleSelection()->ClassName(), "CDrawImage");
    // Shadow and angle were set before the first painting, so an equal one shows that both came
    // through two frames and back.
    EXPECT_EQ(Painted(), before);
}

TEST_F(EffectCommands, TheHistorySwitchesCopiesAndRemoves)
{
    CDrawImage *first = Put(100), *second = Put(1100);
    view.Select(first);
    // Run isn't needed, as no dialog has to be answered here. Grayscale gets index 0 in the list,
    // sepia index 1.
    EXPECT_TRUE(commands.execute(Cmd::Grayscale));
    Run(Cmd::Sepia, true, [](QDialog &) {});
    ASSERT_EQ(first->GetEffectList().GetCount(), 2);
    const QImage both = Painted();

    // Copying comes first, while the last effect is marked, so it is sepia that the second picture
    // gets later. The switch is looked at before the dialog closes, once the waiting events are
    // handled.
    Run(Cmd::FilterHistory, true, [&](QDialog &dialog) {
        PressButton(dialog, u"選択したフィルタをコピー"_s); // the last one is marked
        PressButton(dialog, u"表示しない"_s);               // the first one's eye
        QCoreApplication::processEvents();
        EXPECT_TRUE(first->GetEffectList().GetAt(0)->off) << "on the page at once";
    });
    EXPECT_TRUE(first->GetEffectList().GetAt(0)->off);
    const QString path = folder.filePath(u"board.dmt"_s);
    ASSERT_TRUE(board.OnSaveDocument(path));
    CMultiDoc again;
    ASSERT_TRUE(again.OnOpenDocument(path));
    const auto *read = dynamic_cast<const CDrawImage *>(
        again.GetPage(again.FindNormalPage(0))->FindObject(first->GetId()));
    ASSERT_TRUE(read && read->GetEffectList().GetCount() == 2);
    EXPECT_TRUE(read->GetEffectList().GetAt(0)->off);
    EXPECT_FALSE(read->GetEffectList().GetAt(1)->off);

    // What was copied outlives the dialog it was copied in, and it arrives alone: the count is 1,
    // although the first picture has two effects.
    view.Select(second);
    Run(Cmd::FilterHistory, true, [&](QDialog &dialog) { PressButton(dialog, u"貼り付け"_s); });
    ASSERT_EQ(second->GetEffectList().GetCount(), 1);
    EXPECT_TRUE(second->GetEffectList().FindByClass<effects::CSepia>());

    view.Select(first);
    Run(Cmd::FilterHistory, true, [&](QDialog &dialog) {
        dialog.findChild<QListWidget *>()->setCurrentRow(0);
        PressButton(dialog, u"削除"_s);
    });
    EXPECT_EQ(first->GetEffectList().GetCount(), 1) << "what is switched off can be removed, too";
    Run(Cmd::FilterHistory, false, [&](QDialog &dialog) { PressButton(dialog, u"クリア"_s); });
    EXPECT_EQ(first->GetEffectList().GetCount(), 1) << "cancelled";
    Run(Cmd::FilterHistory, true, [&](QDialog &dialog) { PressButton(dialog, u"クリア"_s); });
    EXPECT_FALSE(first->HasEffects());
    EXPECT_TRUE(commands.execute(undo));
}

TEST_F(EffectCommands, APastedFrameLiesAroundWhatTheOtherPictureShows)
{
    CDrawImage *whole = Put(100), *part = Put(1100); // of 1500 × 1000 pixels
    part->SetCrop({900, 0, 1300, 1000});
    view.Select(whole);
    Run(Cmd::PhotoFrame, true, [](QDialog &) {});
    Run(Cmd::FilterHistory, true, [](QDialog &dialog) { PressButton(dialog, u"選択したフィルタをコピー"_s); });
    view.Select(part);
    Run(Cmd::FilterHistory, true, [](QDialog &dialog) { PressButton(dialog, u"貼り付け"_s); });
    const auto *frame = part->GetEffectList().FindByClass<effects::CPhotoFrame>();
    ASSERT_TRUE(frame);
    // The part shows pixels 900 to 1300, so the middle is 1100 and the diameter 400. With the
    // first picture's numbers the frame would lie around 750 instead.
    EXPECT_NEAR(frame->x + frame->width / 2, 1100, 2);
    EXPECT_NEAR(frame->height, 400, 2) << "the circle is as wide as what is seen";
}

} // namespace
