/*
 * Runs the dialog commands on a new board and checks what they leave on the page, in the defaults
 * and in the undo history. What is to be done in a dialog is arranged before the command runs,
 * because the call returns only after the dialog has closed. Fields are found by their labels, so
 * the texts here must match those of the dialogs. Positions on the page count tenths of a
 * millimetre, while the position fields take millimetres. After an undo the tests fetch objects
 * from the page again and do not use earlier pointers.
 */
#include "common/ColorButton.h"
#include "common/Look.h"
#include "common/Messages.h"
#include "common/NumEdit.h"
#include "common/PictureBox.h"
#include "dxfmeta/DxfFixture.h"
#include "editor/commands/Cmd.h"
#include "editor/dialogs/DialogCommandFixture.h"
#include "editor/dialogs/ObjActionDlg.h"
#include "editor/dialogs/page/PageDialogs.h"
#include "editor/dialogs/properties/ObjPositionPage.h"
#include "editor/dialogs/text/FontSizeCombo.h"
#include "editor/dialogs/text/FrameTextDialogs.h"
#include "editor/dialogs/text/GlyphEdit.h"
#include "editor/document/PageRenderer.h"
#include "editor/document/ProfileInfo.h"
#include "editor/drawobj/DrawRect.h"
#include "editor/image/DrawImage.h"
#include "editor/show/HyperLinkBtnObj.h"
#include "editor/text/DrawEdit.h"
#include "editor/text/DrawGlyph.h"
#include "editor/view/InsertObjects.h"
#include "imaging/KvcFile.h"
#include "imaging/effects/Effects.h"
#include "platform/DropInfo.h"
#include "platform/Folders.h"
#include "platform/WriteFile.h"

#include <QCheckBox>
#include <QComboBox>
#include <QPushButton>
#include <QTemporaryDir>

using namespace Qt::StringLiterals;

namespace {

// Starts each test with two selected rectangles, each 200 wide and 100 high, at x 100 and x 500.
// The first one supplies the values that the dialogs show.
class DialogCommandsTest : public DialogTest
{
protected:
    DialogCommandsTest()
    {
        for (const int x : {100, 500}) {
            auto box = std::make_unique<CDrawRect>(Rect{x, 100, x + 200, 200}, view.GetDocument());
            box->SetKind(ObjectKind::Rectangle);
            boxes += view.PutIntoPage(std::move(box), {x, 100});
        }
        view.Select(boxes);
    }

    // Places the sample picture as a scale image. EXPECT_TRUE is used because the ASSERT macros
    // need a function that returns void.
    CDrawImage *PutPlan(QPoint at, bool linked = false)
    {
        auto *plan = Put<CDrawImage>();
        plan->SetScaleImage(true);
        EXPECT_TRUE(plan->PlacePictureFile(Folders::data(u"rooms/day.jpg"_s), at, linked));
        return plan;
    }

    // The page owns these objects; the list only points to them, in the order in which they were
    // placed.
    CDrawObjList boxes;
};

} // namespace

// An entry of 30 moves both tops to 300 and keeps the heights, so the bottoms come to 400. A
// single undo has to bring both boxes back to 100.
TEST_F(DialogCommandsTest, PropertiesOfSeveralObjectsAreOneUndoStep)
{
    Run(Cmd::Properties, [](QDialog &dialog) { Field<CNumEdit>(dialog, u"縦(&Y):"_s)->SetValue(30); });
    EXPECT_EQ(view.GetSelection()[0]->GetPositionRef(), Rect(100, 300, 300, 400));
    EXPECT_EQ(view.GetSelection()[1]->GetPositionRef(), Rect(500, 300, 700, 400));
    commands.execute(Cmd::Undo);
    for (const CDrawObj *box : view.GetDocument()->GetObjects())
        EXPECT_EQ(box->GetPositionRef().top, 100);
}

// Only a button with a content object offers content properties. A new one shows its sign and has
// none; dropping a quick text on it gives it one, whose font size can then change without moving
// the button.
TEST_F(DialogCommandsTest, TheTextOfAButtonHasItsOwnProperties)
{
    auto made = std::make_unique<CHyperLinkImgBtn>(Rect(1000, 1000, 1600, 1300), view.GetDocument());
    made->InitDefaults(board.DefaultAttributes());
    auto *button = static_cast<CHyperLinkImgBtn *>(view.PutIntoPage(std::move(made), {1000, 1000}));
    view.Select(button);
    // Brings the state of the actions up to date with the new selection before it is read.
    commands.refresh();
    EXPECT_FALSE(commands.action(Cmd::ButtonContentProperties)->isEnabled()) << "it shows its sign";
    CDropInfo text;
    text.AddItem(u"クイックテキスト"_s, u"次へ"_s);
    ASSERT_TRUE(button->AcceptDrop(text, &view));
    // Looks the button up through the selection at each call, so it also works after the undo,
    // once the button on the page has been selected again.
    const auto size = [&] {
        PROPINFO info;
        dynamic_cast<CHyperLinkImgBtn &>(*view.GetSingleSelection()).GetContentObject()->GetPropData(info);
        return info.pointSize;
    };
    const auto before = size();
    Run(Cmd::ButtonContentProperties,
        [](QDialog &dialog) { dialog.findChild<FontSizeCombo *>()->setCurrentText(u"31"_s); });
    EXPECT_EQ(size(), 31);
    EXPECT_EQ(button->GetPositionRef(), Rect(1000, 1000, 1600, 1300));
    commands.execute(Cmd::Undo);
    view.Select(view.GetDocument()->GetObjects().last());
    EXPECT_EQ(size(), before);
}

// 45 degrees to the left are stored as fmod(720 - 45, 360) = 315. The second box keeps its
// rectangle, which it would not if the selection were turned about a common centre.
TEST_F(DialogCommandsTest, AnAngleTurnsEachObjectAboutItself)
{
    Run(Cmd::EnterAngle, [](QDialog &dialog) { Field<CNumEdit>(dialog, u"角度:"_s)->SetValue(45); });
    for (const CDrawObj *box : view.GetSelection())
        EXPECT_EQ(box->GetAngle(), 315);
    EXPECT_EQ(view.GetSelection()[1]->GetPositionRef(), Rect(500, 100, 700, 200));
}

TEST_F(DialogCommandsTest, WhatIsOnlyConfirmedLeavesNoStep)
{
    // Clears the steps left by the set-up, so that CanUndo tells only of the commands that follow.
    board.Undo().Clear();
    for (const int command : {Cmd::EnterAngle, Cmd::EnterSlant, Cmd::Properties})
        Run(command, [](QDialog &) {});
    EXPECT_FALSE(board.Undo().CanUndo());
    boxes.last()->SetAngle(30); // now the value shown is that of the first one only
    // The dialog shows 0, the angle of the first box. Since the boxes differ, a mere OK counts as
    // an entry and sets the second one from 30 to 0.
    Run(Cmd::EnterAngle, [](QDialog &) {});
    EXPECT_EQ(view.GetSelection().last()->GetAngle(), 0);
}

// The object stores a slope and not an angle: 45 degrees come back as -1, the tangent with its
// sign turned. The Y slant was not touched and stays 0.
TEST_F(DialogCommandsTest, SlantsAreEnteredInDegrees)
{
    Run(Cmd::EnterSlant, [](QDialog &dialog) { Field<CNumEdit>(dialog, u"X方向:"_s)->SetValue(45); });
    EXPECT_NEAR(view.GetSelection().first()->GetSlantX(), -1, 1e-9);
    EXPECT_EQ(view.GetSelection().first()->GetSlantY(), 0);
}

// Going to 1/200 halves the width, as the plan starts at 1/100; the tolerance of 1 allows for
// rounding.
TEST_F(DialogCommandsTest, AScalePictureShrinksByItsScale)
{
    CDrawImage *plan = PutPlan({100, 200});
    const int width = plan->GetPositionRef().width();
    view.Select(plan);
    Run(Cmd::EnterPictureScale, [](QDialog &dialog) { Field<CNumEdit>(dialog, u"1/"_s)->SetValue(200); });
    EXPECT_NEAR(plan->GetPositionRef().width(), width / 2, 1);
}

// The scale is only recorded on insertion and must not alter the size. At 254 units to the inch,
// 3000 pixels are 3000 * 254 / dpi wide, for 1/50 as well as for 1/100, and the centre lies where
// the file was inserted.
TEST_F(DialogCommandsTest, APlanKeepsItsScaleHoweverLargeItIs)
{
    const QTemporaryDir folder;
    const QString path = folder.filePath(u"plan.png"_s);
    ASSERT_TRUE(QImage(3000, 300, QImage::Format_RGB32).save(path));
    for (const int scale : {50, 100}) {
        InsertFiles(view, {path}, {1000, 1000}, scale);
        const auto *plan = dynamic_cast<const CDrawImage *>(view.GetSingleSelection());
        ASSERT_TRUE(plan && plan->IsScaleImage());
        EXPECT_NEAR(plan->GetPositionRef().width(), 3000 * 254 / plan->GetImageDpi(), 1);
        EXPECT_EQ(plan->GetScaleDenominator(), scale);
        EXPECT_EQ(plan->GetPositionRef().center(), QPoint(1000, 1000));
    }
}

// The file has one plain page and a second page with added layers, so it offers a choice of both.
// The first run changes the selected picture alone; the second spreads the same choice to the
// other picture.
TEST_F(DialogCommandsTest, APictureShowsAnotherLayerOfItsFile)
{
    EXPECT_FALSE(commands.execute(Cmd::ChoosePictureLayer)); // boxes have no layers
    const QTemporaryDir folder;
    const QString path = folder.filePath(u"plan.kvc"_s);
    KvcWriter writer;
    QImage picture(40, 20, QImage::Format_ARGB32);
    picture.fill(Qt::white);
    ASSERT_TRUE(writer.addPage({.name = u"1階"_s}, picture));
    const int second = *writer.addPage({.size = {40, 20}, .name = u"2階"_s});
    for (int i = 0; i < 2; ++i)
        ASSERT_TRUE(writer.addLayer(second, {}, picture));
    ASSERT_TRUE(writer.save(path));
    QList<const CDrawImage *> plans;
    for (const int x : {100, 900}) {
        auto *plan = static_cast<CDrawImage *>(
            view.PutIntoPage(std::make_unique<CDrawImage>(Rect(), view.GetDocument()), {x, 200}));
        ASSERT_TRUE(plan->PlacePictureFile(path, {x, 200}, false));
        plans += plan;
    }
    // The page is chosen first, since the layer index refers to the layers of that page.
    const auto choose = [](QDialog &dialog) {
        Field<QComboBox>(dialog, u"ページ:"_s)->setCurrentIndex(1);
        Field<QComboBox>(dialog, u"レイヤ:"_s)->setCurrentIndex(2);
    };
    Run(Cmd::ChoosePictureLayer, choose); // the last one placed is selected
    EXPECT_EQ(plans[1]->GetPage(), 1);
    EXPECT_EQ(plans[1]->GetLayer(), 2);
    EXPECT_EQ(plans[0]->GetPage(), 0);
    // The dialog opens with page 1 and layer 2 of the selected picture, so ticking the box is
    // enough. That picture shows them already and is skipped; only the other one changes.
    Run(Cmd::ChoosePictureLayer, [](QDialog &dialog) { dialog.findChild<QCheckBox *>()->setChecked(true); });
    EXPECT_EQ(plans[0]->GetLayer(), 2);
}

// The two pages have different shapes, so the proportions show which one came in: 20 by 60 makes
// the height three times the width.
TEST_F(DialogCommandsTest, AFileOfSeveralPagesAsksWhichOneIsWanted)
{
    const QTemporaryDir folder;
    const QString path = folder.filePath(u"plan.kvc"_s);
    KvcWriter writer;
    for (const QSize size : {QSize(40, 20), QSize(20, 60)}) {
        QImage page(size, QImage::Format_RGB32);
        page.fill(Qt::white);
        ASSERT_TRUE(writer.addPage({}, page));
    }
    ASSERT_TRUE(writer.save(path));
    const qsizetype before = Objects().size();
    AnswerNextDialog([](QDialog &dialog) { dialog.findChild<QComboBox *>()->setCurrentIndex(1); });
    InsertFiles(view, {path}, {1000, 1000});
    ASSERT_EQ(Objects().size(), before + 1);
    const auto &picture = dynamic_cast<const CDrawImage &>(*Objects().last());
    EXPECT_EQ(picture.GetPage(), 1);
    EXPECT_NEAR(picture.GetPositionRef().height(), 3 * picture.GetPositionRef().width(), 2);

    const MessageAnswers messages;
    // The timer fires inside the dialog's own event loop and cancels it. Cancelling must add no
    // object and show no message.
    QTimer::singleShot(0, [] { qobject_cast<QDialog *>(QApplication::activeModalWidget())->reject(); });
    InsertFiles(view, {path}, {1000, 1000});
    EXPECT_EQ(Objects().size(), before + 1);
    EXPECT_TRUE(messages.texts.isEmpty());
}

// The line in the drawing spans 2000 by 900, and the plan under the insertion point is at 1/50.
// 2000 / 50 = 40 mm and 900 / 50 = 18 mm, so the object must measure 400 by 180.
TEST_F(DialogCommandsTest, FurnitureComesInAsLargeAsItsPlan)
{
    const QTemporaryDir folder;
    const QString path = folder.filePath(u"sofa.dxf"_s);
    ASSERT_TRUE(WriteFile(path, dxf({.entities = "0 LINE|8 0|10 0|20 0|11 2000|21 900"})));
    PutPlan({100, 600})->SetScaleDenominator(50);
    AnswerNextDialog([](QDialog &) {});
    InsertFiles(view, {path}, {150, 650});
    EXPECT_EQ(Objects().last()->GetPositionRef().size(), QSize(400, 180));
}

// The box from (100, 100) to (300, 200) leads with its centre (200, 150). The first command moves
// only the plan's y to 150, the second its x to 200. The plan keeps its size and the box does not
// move.
TEST_F(DialogCommandsTest, PlansAlignByTheirAnchors)
{
    CDrawImage *plan = PutPlan({100, 600});
    const Rect before = plan->GetPositionRef();
    view.Select({plan, boxes.first()}); // the last one leads
    EXPECT_TRUE(commands.execute(Cmd::AlignAnchorsHorizontal));
    EXPECT_EQ(plan->GetAnchorPoint().y(), 150);
    EXPECT_TRUE(commands.execute(Cmd::AlignAnchorsVertical));
    EXPECT_EQ(plan->GetAnchorPoint(), QPoint(200, 150));
    EXPECT_EQ(plan->GetPositionRef().size(), before.size());
    EXPECT_EQ(boxes.first()->GetPositionRef(), Rect(100, 100, 300, 200));
}

// With one text selected the dialog edits its words: the insertion lands in front of the existing
// text. With a group it sets the format of each member and leaves the words alone.
TEST_F(DialogCommandsTest, TheTextDialogWritesOneTextAndFormatsSeveral)
{
    CDrawObjList texts;
    for (const QString &text : {u"居間"_s, u"台所"_s}) {
        auto box = std::make_unique<CDrawEdit>(Rect{100, 500, 900, 700}, view.GetDocument());
        box->SetText(text);
        texts += view.PutIntoPage(std::move(box), {100, 500});
    }
    view.Select(texts.first());
    Run(Cmd::EditTexts, [](QDialog &dialog) { dialog.findChild<GlyphEdit *>()->insertPlainText(u"広い"_s); });
    EXPECT_EQ(texts[0]->GetText(), u"広い居間"_s);

    view.Select(texts);
    EXPECT_TRUE(commands.execute(Cmd::Group));
    Run(Cmd::EditTexts, [](QDialog &dialog) { Field<FontSizeCombo>(dialog, u"サイズ(&S):"_s)->setEditText(u"30"_s); });
    for (const CDrawObj *text : texts)
        EXPECT_EQ(text->GetFontSize(), 30);
    EXPECT_EQ(texts[1]->GetText(), u"台所"_s);
    // The first undo takes back the font size and the second the grouping. The edit of the first
    // text is an older step and must survive; that text is at index 2, behind the two boxes.
    for (int i = 0; i < 2; ++i) // the group, too
        commands.execute(Cmd::Undo);
    EXPECT_NE(view.GetDocument()->GetObjects().last()->GetFontSize(), 30);
    EXPECT_EQ(view.GetDocument()->GetObjects()[2]->GetText(), u"広い居間"_s);
}

// Defaults have no undo step, so the modified flag is what shows that the board needs saving.
TEST_F(DialogCommandsTest, NewShapesTakeTheDefaultsOfTheBoard)
{
    Run(Cmd::ShapeDefaults, [](QDialog &dialog) { Field<CBmpStatic>(dialog, u"塗りつぶしなし(&L):"_s)->click(); });
    EXPECT_FALSE(board.DefaultAttributes().objects[DefaultsOf::Shape].fillOn);
    EXPECT_TRUE(board.IsModified());
}

// The new text is never put on a page; InitDefaults alone must carry the colour over.
TEST_F(DialogCommandsTest, NewArtTextsHaveTheColourOfTheirFont)
{
    Run(Cmd::ArtTextFontDefaults, [](QDialog &dialog) { dialog.findChild<CColorItemButton *>()->SetColor(Qt::red); });
    CDrawGlyph text;
    text.InitDefaults(board.DefaultAttributes());
    EXPECT_EQ(text.GetTextColor(), QColor(Qt::red));
}

TEST_F(DialogCommandsTest, DefaultsThatNoMenuOffersCanBeEdited)
{
    // Placing the boxes may have set the flag, so it is cleared first. Opening these dialogs and
    // pressing OK must then leave it clear; a failure names the command.
    board.SetModifiedFlag(false);
    for (const int command : {Cmd::LinkedFrameDefaults, Cmd::LinkedFrameCaptionFonts, Cmd::LinkedFrameCaptions,
                              Cmd::LinkedFrameCaptionPlaces, Cmd::CurtainFrameCaptionFonts, Cmd::CurtainFrameCaptions,
                              Cmd::CurtainFrameCaptionPlaces, Cmd::DimensionPolygonDefaults, Cmd::DimensionLineDefaults,
                              Cmd::AirVolumeDefaults}) {
        Run(command, [](QDialog &) {});
        EXPECT_FALSE(board.IsModified()) << command;
    }
    // Each arrow kind has its own entry: choosing 中 and typing 70 changes entry 2 and must leave
    // entry 0 alone.
    Run(Cmd::AirFlowArrowDefaults, [](QDialog &dialog) {
        dialog.findChild<QComboBox *>()->setCurrentText(u"中"_s);
        Field<CNumEdit>(dialog, u"高さ(&H):"_s)->SetValue(70);
    });
    const auto &arrows = board.DefaultAttributes().windArrows;
    EXPECT_EQ(arrows.at(2).height, 70);
    EXPECT_NE(arrows.at(0).height, 70);
}

// A copy of the defaults gets by hand each change that a dialog is meant to make. Comparing the
// whole at the end then also catches a dialog that alters something else.
TEST_F(DialogCommandsTest, DefaultsOfFramesChangeAloneAndTravelWithTheBoard)
{
    CProfileInfo expected = board.DefaultAttributes();
    Run(Cmd::EquipmentFrameDefaults, [](QDialog &dialog) {
        Field<CNumEdit>(*dialog.findChild<CObjPositionPage *>(), u"高さ(&H):"_s)->SetValue(45);
    });
    expected.equipmentFrame.height = 45;
    Run(Cmd::EquipmentFrameCaptions, [](QDialog &dialog) { dialog.findChild<QCheckBox *>()->click(); });
    // Clicking the first check box flips one bit, whichever way it stood before.
    expected.equipmentDisplay ^= 0x80u;
    Run(Cmd::EquipmentFrameCaptionPlaces, [](QDialog &dialog) {
        Field<CNumEdit>(dialog, u"品番"_s)->SetValue(-2.5);
        Field<CNumEdit>(dialog, u"税抜価格"_s)->SetValue(1.5);
    });
    expected.equipmentCaptionGaps[CaptionLine::PartNumber] = -2.5;
    // The field labelled 税抜価格 belongs to CaptionLine::Unit, as 数量 below belongs to
    // CaptionLine::Other.
    expected.equipmentCaptionGaps[CaptionLine::Unit] = 1.5;
    Run(Cmd::EquipmentFrameCaptionFonts, [](QDialog &dialog) {
        dialog.findChild<QComboBox *>()->setCurrentText(u"数量"_s);
        Field<CNumEdit>(dialog, u"文字間(&M):"_s)->SetValue(50);
    });
    const auto &captions = board.DefaultAttributes().equipmentCaptions;
    // The test first makes sure that this caption has changed and then takes over its new value,
    // so the last comparison checks only that the other captions stayed the same.
    EXPECT_FALSE(captions[CaptionLine::Other] == expected.equipmentCaptions[CaptionLine::Other]);
    expected.equipmentCaptions[CaptionLine::Other] = captions[CaptionLine::Other];
    Run(Cmd::GroupFrameDefaults, [](QDialog &dialog) { Field<CNumEdit>(dialog, u"オフセット(&O):"_s)->SetValue(3); });
    expected.groupFrame.margin = 3;
    Run(Cmd::EquipmentMarkDefaults, [](QDialog &dialog) {
        auto *width = Field<CNumEdit>(dialog, u"幅(&W):"_s); // of the first mark
        width->SetValue(9);
        // The signal is sent by hand after SetValue, to stand for the end of typing.
        emit width->valueCommitted(9);
    });
    expected.markSizes.Set(EquipMark::GetMarkIndex(0, 0), {90, 90, 68});
    EXPECT_TRUE(board.DefaultAttributes() == expected);

    // Saves a copy and opens it in a second document, which shows that the values come from the
    // file and not from memory.
    const QTemporaryDir folder;
    ASSERT_TRUE(board.SaveCopy(folder.filePath(u"a.dmt"_s)));
    CMultiDoc opened;
    ASSERT_TRUE(opened.OnOpenDocument(folder.filePath(u"a.dmt"_s)));
    EXPECT_EQ(opened.DefaultAttributes().equipmentFrame.height, 45);
    EXPECT_EQ(opened.DefaultAttributes().equipmentDisplay, expected.equipmentDisplay);
    EXPECT_EQ(opened.DefaultAttributes().equipmentCaptionGaps, expected.equipmentCaptionGaps);
    EXPECT_EQ(opened.DefaultAttributes().groupFrame.margin, 3);
    EXPECT_EQ(opened.DefaultAttributes().markSizes, expected.markSizes);
}

// Without ticking the box for all pages the change is a step of this page, and one undo returns
// the spacing to that of a new PageGrid.
TEST_F(DialogCommandsTest, TheGridChangesOnThisPageOrOnAll)
{
    Run(Cmd::GridDialog, [](QDialog &dialog) { Field<CNumEdit>(dialog, u"横:"_s)->SetValue(25); });
    EXPECT_EQ(view.GetDocument()->Settings().back.grid.spacingX, 25);
    commands.execute(Cmd::Undo);
    EXPECT_EQ(view.GetDocument()->Settings().back.grid.spacingX, PageGrid().spacingX);
}

// Each dialog must open with the focus on something other than a push button, and the last stop of
// the Tab key must be the Cancel button.
TEST(Dialogs, OpenWhereTheUserTypesAndEndWithTheirButtons)
{
    applyLook();
    CMasterPageDlg master({u"A"_s, u"B"_s}, 0, nullptr);
    CPageRenameDlg name(u"A"_s, {}, nullptr);
    CMPOptionDlg shown(u"情報"_s, 1);
    CObjActionDlg sound({}, nullptr);
    for (QDialog *dialog : std::initializer_list<QDialog *>{&master, &name, &shown, &sound}) {
        dialog->show();
        // Lets the pending show and focus events arrive; without it focusWidget could still be
        // null.
        QApplication::processEvents();
        ASSERT_TRUE(dialog->focusWidget());
        EXPECT_FALSE(qobject_cast<QPushButton *>(dialog->focusWidget())) << dialog->metaObject()->className();
        // The focus chain is a ring, so the widget before the dialog is its last one. Those that
        // cannot take the focus are passed over.
        const QWidget *last = dialog->previousInFocusChain();
        while (last->focusPolicy() == Qt::NoFocus)
            last = last->previousInFocusChain();
        EXPECT_EQ(last->property("text"), u"キャンセル"_s) << dialog->metaObject()->className();
    }
}

// Optimises a cropped picture with an effect twice: first keeping the trimmed parts, then removing
// them. The pixel width of the file shows what it still holds, and small renderings show whether
// the look has changed.
TEST_F(DialogCommandsTest, OptimisedPicturesLookTheSameAndHoldOnlyWhatShows)
{
    CDrawDoc *page = view.GetDocument();
    auto *picture = AddTo<CDrawImage>(*page);
    ASSERT_TRUE(picture->PlacePictureFile(Folders::data(u"rooms/day.jpg"_s), {1000, 1000}, false));
    const QSize whole = picture->GetImageFile().GetInfo().size();
    picture->SetCrop({0, 0, whole.width() / 2, whole.height()});
    // The crop keeps half the width, so the visible part has the proportions 2 * height / width;
    // the rectangle follows them to avoid distortion.
    picture->SetPosition(Rect({1000, 1000}, QSize(254, 254 * 2 * whole.height() / whole.width()))); // an inch wide
    effects::CEffectList list;
    list.AddTail(std::make_unique<effects::CGrayscale>());
    picture->SetEffects(list);
    // At 100 pixels to the inch the picture starts near pixel 394 (1000 / 254 * 100), so the copy
    // from 395, 90 wide, stays between its left and right edges. Shrinking it to 9 by 9 averages
    // out fine differences from resampling.
    const auto painted = [&] {
        return renderPage(*page, 100)
            .value_or(QImage())
            .copy(395, 395, 90, 90)
            .scaled(9, 9, Qt::IgnoreAspectRatio, Qt::SmoothTransformation);
    };
    const QImage before = painted();
    const QByteArray bytes = picture->GetImageFile().GetFileData();
    view.Select(picture);
    // Makes a dialog action that sets the check boxes with this text and leaves the others as they
    // are.
    const auto check = [](const QString &text, bool on) {
        return [=](QDialog &dialog) {
            for (QCheckBox *box : dialog.findChildren<QCheckBox *>())
                if (box->text() == text)
                    box->setChecked(on);
        };
    };

    Run(Cmd::OptimizePicture, check(u"トリミング部分を削除する"_s, false));
    EXPECT_FALSE(picture->HasEffects());
    EXPECT_TRUE(picture->IsCropped());
    // The visible half is one inch wide, so the whole picture covers two inches and needs twice
    // the page's resolution in pixels.
    EXPECT_NEAR(picture->GetImageFile().GetInfo().width, 2 * page->Settings().back.resolution, 2);
    commands.execute(Cmd::Undo);
    picture = dynamic_cast<CDrawImage *>(page->GetObjects().last());
    EXPECT_EQ(picture->GetImageFile().GetFileData(), bytes);
    EXPECT_TRUE(picture->HasEffects());

    view.Select(picture);
    // The untouched dialog also removes the trimmed parts, which leaves one inch of pixels.
    Run(Cmd::OptimizePicture, [](QDialog &) {});
    EXPECT_FALSE(picture->HasEffects());
    EXPECT_FALSE(picture->IsCropped());
    EXPECT_NEAR(picture->GetImageFile().GetInfo().width, page->Settings().back.resolution, 1);
    const QImage after = painted();
    for (int x = 0; x < 9; ++x)
        EXPECT_NEAR(qGray(after.pixel(x, 4)), qGray(before.pixel(x, 4)), 6);
    Run(Cmd::OptimizePicture, [](QDialog &) {}); // nothing is left to do: no step
    // As the third run made no step, this undo takes back the second one, and the effect must be
    // there again.
    commands.execute(Cmd::Undo);
    EXPECT_TRUE(dynamic_cast<CDrawImage *>(page->GetObjects().last())->HasEffects());
}

// At 1/1000 the plan is small on the page, so optimising can drop more than half of the file's
// width. Place, anchor and scale must not follow the pixel count, and a later change to 1/500 must
// still double the width about the same anchor.
TEST_F(DialogCommandsTest, OptimisedPlansKeepPlaceAnchorAndScale)
{
    CDrawImage *plan = PutPlan({100, 100});
    plan->SetScaleDenominator(1000);
    const Rect place = plan->GetPositionRef();
    const QPoint anchor = plan->GetAnchorPoint();
    const int width = plan->GetImageFile().GetInfo().width;
    view.Select(plan);
    Run(Cmd::OptimizePicture, [](QDialog &) {});
    EXPECT_LT(plan->GetImageFile().GetInfo().width, width / 2);
    EXPECT_EQ(plan->GetPositionRef(), place);
    EXPECT_EQ(plan->GetAnchorPoint(), anchor);
    EXPECT_EQ(plan->GetScaleDenominator(), 1000);
    plan->SetScaleDenominator(500);
    EXPECT_NEAR(plan->GetPositionRef().width(), 2 * place.width(), 3);
    EXPECT_NEAR(plan->GetAnchorPoint().x(), anchor.x(), 1);
}

// Plays a user who first enters an area too narrow for the plan, gets the warning, and then widens
// it in the same dialog.
TEST_F(DialogCommandsTest, AnAreaThatIsTooSmallForItsPlansCanBeCorrected)
{
    PutPlan({2000, 100}, true);
    const auto placeOfPlan = [this] { return Objects().isEmpty() ? Rect() : Objects().last()->GetPositionRef(); };
    const Rect place = placeOfPlan();
    const MessageAnswers messages;
    int shown = 0;
    QTimer user;
    // The timer keeps firing while dialogs run their event loops, so this function serves both
    // rounds and tells them apart by shown.
    QObject::connect(&user, &QTimer::timeout, &user, [&] {
        auto *dialog = qobject_cast<QDialog *>(QApplication::activeModalWidget());
        if (!dialog)
            return;
        const QList<CNumEdit *> sides = dialog->findChildren<CNumEdit *>();
        if (++shown == 1) {
            dialog->findChild<QComboBox *>()->setCurrentIndex(1);
            // The sides run left, top, right, bottom; from 20 to 20.1 leaves a width of only 0.1
            // mm.
            for (const auto &[side, value] : {std::pair{0, 20.0}, {1, 20.0}, {2, 20.1}, {3, 80.0}})
                sides[side]->SetValue(value);
        } else {
            // The failed attempt must have put the plan back before the dialog appears again.
            EXPECT_EQ(placeOfPlan(), place);
            EXPECT_EQ(sides[3]->GetValue(), 80) << "what was typed is still there";
            sides[2]->SetValue(100);
        }
        dialog->accept();
    });
    user.start();
    EXPECT_TRUE(commands.execute(Cmd::LayoutArea));
    EXPECT_EQ(shown, 2);
    EXPECT_EQ(messages.texts.size(), 1);
    // The right side at 100 mm is 1000 on the page, and the plan must end there or before.
    EXPECT_LE(placeOfPlan().right, 1000);
    EXPECT_EQ(view.GetDocument()->Settings().imageLayout.right, 100);
}
