/*
 * Drives a property bar against a live view and document; the last test also puts one into a
 * program window. The tests place objects on page 1, select them, and then work the bar's fields,
 * its palettes, the command registry or an EditSession. They check the objects, what the bar
 * shows, and the undo list. Places are in tenths of a millimetre while the fields show
 * millimetres, so a left edge of 100 reads as 10.
 */
#include "common/Combos.h"
#include "common/NumEdit.h"
#include "common/commands/CommandRegistry.h"
#include "common/commands/ProgramFrame.h"
#include "editor/commands/Cmd.h"
#include "editor/commands/CommandTable.h"
#include "editor/document/BoardFixture.h"
#include "editor/drawobj/DrawGroup.h"
#include "editor/drawobj/DrawRect.h"
#include "editor/frame/PropertyBar.h"
#include "editor/text/DrawEdit.h"
#include "editor/view/DrawView.h"
#include "editor/view/EditSession.h"

#include <QTest>
#include <QToolButton>

#include <gtest/gtest.h>

using namespace Qt::StringLiterals;

namespace {

class PropertyBarTest : public testing::Test
{
protected:
    // The order counts: the new document supplies page 1, the view takes that page, and the bar is
    // given the view last.
    PropertyBarTest() : view(board, tools), bar(commands)
    {
        board.OnNewDocument();
        view.SetPage(board.GetPage(1));
        bar.SetView(&view);
    }
    // Lines are CDrawRects too, and the kind tells them apart. The place of a line runs from its
    // start to its end, so it may have no width or run upwards.
    CDrawObj *Add(ObjectKind kind, const Rect &place) { return AddTo<CDrawRect>(*view.GetDocument(), place, kind); }
    CNumEdit *Field(const QString &tip)
    {
        for (CNumEdit *edit : bar.findChildren<CNumEdit *>()) {
            if (edit->toolTip() == tip)
                return edit;
        }
        return nullptr;
    }

    // The order of the members matters: view is built from board and tools, bar from commands.
    // They are destroyed in reverse, so the bar goes before the view it was given.
    CommandRegistry commands{EditorCommands()};
    ToolBox tools;
    CMultiDoc board;
    CDrawView view;
    CPropertyBar bar;
};

} // namespace

TEST_F(PropertyBarTest, CommandsCarryOutWhatStandsInTheControls)
{
    EXPECT_FALSE(commands.execute(Cmd::PositionX)) << "nothing is selected";
    CDrawObj *box = Add(ObjectKind::Rectangle, {100, 200, 400, 500});
    view.Select(box);
    ASSERT_EQ(bar.GetKind(), BarKind::Shape);
    CNumEdit *x = Field(u"X位置"_s);
    ASSERT_TRUE(x);
    EXPECT_EQ(x->GetValue(), 10);
    x->SetValue(12.5);
    EXPECT_TRUE(commands.execute(Cmd::PositionX));
    EXPECT_EQ(box->GetPositionRef(), Rect(125, 200, 425, 500));

    Field(u"角度入力"_s)->SetValue(90);
    EXPECT_TRUE(commands.execute(Cmd::ObjectAngle));
    EXPECT_EQ(box->GetAngle(), 270) << "the bar counts against the clock";

    box->SetLock(true);
    view.NotifySelectionChanged();
    EXPECT_FALSE(commands.execute(Cmd::PositionX));
}

TEST_F(PropertyBarTest, UprightLinesHaveAWidthOfNothing)
{
    CDrawObj *line = Add(ObjectKind::Line, {100, 100, 100, 500}), *box = Add(ObjectKind::Rectangle, {0, 0, 300, 300});
    view.Select(line);
    CNumEdit *width = Field(u"幅"_s);
    ASSERT_TRUE(width);
    EXPECT_FALSE(width->IsEmpty());
    EXPECT_EQ(width->GetValue(), 0);
    view.Select(box);
    // Looked up again, so that the test does not rest on the bar keeping its controls from one
    // selection to the next.
    width = Field(u"幅"_s);
    EXPECT_EQ(width->GetValue(), 30);
    EXPECT_NE(width->CheckText(u"0"_s), CNumEdit::Check::Good) << "a box of no width could not be seen";
}

TEST_F(PropertyBarTest, LinesThatRunUpwardsHaveAHeightAndKeepTheirWay)
{
    // From (100, 500) up to (400, 300) the height is -200, which the field shows as 20. Committing
    // 30 has to move the end to 500 - 300 = 200; losing the sign would put it at 800.
    CDrawObj *line = Add(ObjectKind::Line, {100, 500, 400, 300});
    view.Select(line);
    CNumEdit *height = Field(u"高さ"_s);
    ASSERT_TRUE(height);
    ASSERT_FALSE(height->IsEmpty());
    EXPECT_EQ(height->GetValue(), 20);
    emit height->valueCommitted(30);
    EXPECT_EQ(line->GetPositionRef(), Rect(100, 500, 400, 200));
}

TEST_F(PropertyBarTest, LineMenusAreCommands)
{
    CDrawObj *line = Add(ObjectKind::Line, {0, 0, 500, 500});
    view.Select(line);
    EXPECT_TRUE(commands.execute(Cmd::LineWidth1)); // 1 mm
    EXPECT_NEAR(line->GetLineWidth() * 0.3514, 1.0, 0.001);
    EXPECT_TRUE(commands.execute(Cmd::DottedLine));
    EXPECT_EQ(line->GetStyle().pen.Dash(), 2);
    EXPECT_TRUE(commands.execute(Cmd::BothArrows3)); // arrows at both ends
    EXPECT_TRUE(line->GetStyle().startEnd.IsDrawn() && line->GetStyle().endEnd.IsDrawn());
    EXPECT_TRUE(commands.execute(Cmd::EndArrow3)); // at the end only
    EXPECT_TRUE(!line->GetStyle().startEnd.IsDrawn() && line->GetStyle().endEnd.IsDrawn());
    // One undo takes back the last arrow choice alone. The object is fetched from the document
    // again, so the check does not rely on the pointer line after an undo.
    view.OnEditUndo();
    EXPECT_TRUE(view.GetDocument()->GetObjects().first()->GetStyle().startEnd.IsDrawn()) << "one step a choice";
}

TEST_F(PropertyBarTest, EachMemberOfAGroupKeepsItsKindOfShadow)
{
    CDrawDoc &page = *view.GetDocument();
    CDrawObj *cast = Add(ObjectKind::Rectangle, {100, 100, 300, 300}),
             *plain = Add(ObjectKind::Ellipse, {400, 100, 600, 300});
    auto *group = AddTo<CDrawGroup>(page);
    cast->SetGroupId(group->GetId());
    plain->SetGroupId(group->GetId());
    group->RecalcBounds();
    cast->SetShadowStyle(ShadowKind::Cast);
    view.Select(group);

    EditSession session(view);
    // Red goes to both members: cast has a shadow and keeps its kind, while plain has none and is
    // first given a Drop one.
    session.Commit(ColorChange(ColourTarget::Shadow, Qt::red));
    EXPECT_EQ(cast->GetShadowStyle(), ShadowKind::Cast);
    EXPECT_EQ(plain->GetShadowStyle(), ShadowKind::Drop);
    session.Commit(NoColorChange(ColourTarget::Shadow));
    EXPECT_FALSE(cast->HasShadow() || plain->HasShadow());
    session.Commit(ColorChange(ColourTarget::Shadow, Qt::blue));
    EXPECT_TRUE(cast->HasShadow() && plain->HasShadow()) << "it comes back after none";
    EXPECT_EQ(plain->GetShadowColor(), QColor(Qt::blue));
}

// With a caret and no marked text, a size is meant for the characters typed next. Until one is
// typed the document is as it was, so there must be nothing to undo and no modified flag.
TEST_F(PropertyBarTest, ASizeForWhatIsTypedNextIsNoStepOfItsOwn)
{
    auto made = std::make_unique<CDrawEdit>(Rect(100, 100, 1100, 400), view.GetDocument());
    made->SetText(u"abc"_s);
    CDrawObj *text = view.GetDocument()->Add(std::move(made));
    view.Select(text);
    ASSERT_TRUE(text->StartInPlaceEdit(&view));
    QTest::keyClick(&view, Qt::Key_End);
    // Clears what the preparation may have left behind, so that the checks below see the effect of
    // Commit alone.
    board.Undo().Clear();
    board.SetModifiedFlag(false);
    PROPINFO larger;
    larger.pointSize = 40;
    EditSession(view).Commit(larger);
    EXPECT_FALSE(board.Undo().CanUndo() || board.IsModified());
    QTest::keyClicks(&view, u"d"_s);
    // The caret now stands behind a d of 40 points, while abc and d together have no common size,
    // hence nullopt.
    EXPECT_TRUE(board.Undo().CanUndo());
    EXPECT_EQ(PropertiesAtCaret(view)->pointSize, 40);
    EXPECT_EQ(SelectionProperties(view)->pointSize, std::nullopt) << "the others keep theirs";
}

TEST_F(PropertyBarTest, TheSizeBoxFollowsTheCaretAndUndo)
{
    auto made = std::make_unique<CDrawEdit>(Rect(100, 100, 1100, 400), view.GetDocument());
    made->SetText(u"abc"_s);
    CDrawObj *text = view.GetDocument()->Add(std::move(made));
    const QString whole = QString::number(text->GetFontSize());
    view.Select(text);
    const auto shown = [&] {
        for (const QComboBox *box : bar.findChildren<QComboBox *>())
            if (box->toolTip() == u"フォントサイズ"_s)
                return box->currentText();
        return QString();
    };
    ASSERT_TRUE(text->StartInPlaceEdit(&view));
    QTest::keyClick(&view, Qt::Key_Home);
    // Marks the a, so that the size goes to this letter and not to what is typed next.
    QTest::keyClick(&view, Qt::Key_Right, Qt::ShiftModifier);
    PROPINFO larger;
    larger.pointSize = 40;
    EditSession(view).Commit(larger);
    view.NotifySelectionChanged();
    EXPECT_EQ(shown(), u"40"_s);
    QTest::keyClick(&view, Qt::Key_End);
    EXPECT_EQ(shown(), whole);
    view.OnEditUndo();
    EXPECT_EQ(shown(), whole);
    EditSession(view).Commit(larger); // for what is typed next
    EXPECT_EQ(shown(), u"40"_s);
    QTest::keyClick(&view, Qt::Key_Escape);
    EXPECT_EQ(shown(), whole) << "nothing was typed in that size";
}

TEST_F(PropertyBarTest, TheShapePaletteChangesFigures)
{
    CDrawObj *box = Add(ObjectKind::Rectangle, {100, 100, 500, 300});
    view.Select(box);
    bar.TryFromPalette(PaletteKind::Shape, Cmd::UpArrow);
    EXPECT_EQ(box->GetKind(), ObjectKind::Arrow);
    bar.TryFromPalette(PaletteKind::Shape, {});
    EXPECT_EQ(box->GetKind(), ObjectKind::Rectangle);
    EXPECT_EQ(box->GetPositionRef(), Rect(100, 100, 500, 300));
    EXPECT_FALSE(board.Undo().CanUndo()) << "looking is no change";

    bar.ChooseFromPalette(PaletteKind::Shape, Cmd::UpArrow); // upwards: the same place, on its side
    EXPECT_EQ(box->GetAngle(), 270);
    EXPECT_EQ(box->GetPositionRef(), Rect(200, 0, 400, 400));
    // The ellipse does not lie on its side, so the place of 200 by 400 turns back into 400 by 200
    // about the same middle, (300, 200).
    bar.ChooseFromPalette(PaletteKind::Shape, Cmd::Ellipse);
    EXPECT_EQ(box->GetPositionRef(), Rect(100, 100, 500, 300));

    bar.ChooseFromPalette(PaletteKind::Shape, Cmd::Sector);
    const ShapeValues &ends = static_cast<CDrawRect *>(box)->GetShapeValues();
    EXPECT_NE(ends.sectorStart, ends.sectorEnd) << "a whole ellipse is no sector";

    CDrawObj *line = Add(ObjectKind::Line, {0, 0, 100, 100});
    view.Select(line);
    EXPECT_FALSE(ChangesShape(view));
    EXPECT_FALSE(CanTakeShape(CDrawObjList{box, line}, Cmd::Ellipse));
    EXPECT_FALSE(CanTakeShape(CDrawObjList{box}, Cmd::Line)) << "a figure does not become a line";
}

TEST_F(PropertyBarTest, ColoursThatWereTornOffDoWhatTheirButtonDoes)
{
    CDrawObj *box = Add(ObjectKind::Rectangle, {100, 100, 500, 300});
    view.Select(box);
    bar.ChooseFromPalette(PaletteKind::FillColor, QColor(Qt::red));
    PROPINFO info;
    box->GetPropData(info);
    EXPECT_EQ(PresentChoice(PaletteKind::FillColor, info), QColor(Qt::red));
    // The int 0 stands for no colour. Colours come as a QColor, and the type of the choice tells
    // the two apart.
    bar.ChooseFromPalette(PaletteKind::FillColor, 0); // 塗りつぶしなし
    EXPECT_FALSE(box->IsFillOn());
}

TEST_F(PropertyBarTest, TheShapePaletteLeavesAFigureAloneThatWasJustDrawn)
{
    // The view has to place the figure itself here, since a figure put in through Add would not
    // count as just drawn.
    view.SetUnderConstruction(std::make_unique<CDrawRect>(Rect(100, 100, 500, 300), view.GetDocument()));
    const CDrawObj *drawn = view.PlaceUnderConstruction({100, 100});
    ASSERT_TRUE(drawn);
    EXPECT_FALSE(ChangesShape(view));
    // The click lands in the middle of the figure. The selection stays the same, but the figure no
    // longer counts as just drawn, so the palette acts on it.
    QTest::mouseClick(view.viewport(), Qt::LeftButton, {}, view.DocToClient({300, 200}).toPoint());
    ASSERT_EQ(view.GetSingleSelection(), drawn);
    EXPECT_TRUE(ChangesShape(view));
}

TEST_F(PropertyBarTest, AListThatWasOnlyLookedAtLeavesNothingBehind)
{
    CDrawObj *box = Add(ObjectKind::Rectangle, {100, 200, 400, 500});
    view.Select(box);
    auto *fonts = bar.findChild<CFontCombo *>();
    ASSERT_TRUE(fonts);
    const QString before = box->GetFontFaceName();
    // Hovering tries the font on the object, and an empty name ends the trial and brings the old
    // font back.
    emit fonts->fontHovered(u"ＭＳ 明朝"_s);
    EXPECT_EQ(box->GetFontFaceName(), u"ＭＳ 明朝"_s);
    emit fonts->fontHovered(QString());
    EXPECT_EQ(box->GetFontFaceName(), before);

    // Moves the box without telling the bar. If the trial still held the object's earlier state,
    // the next command would put the left edge back to 100.
    box->Offset(100, 0); // by the mouse
    EXPECT_TRUE(commands.execute(Cmd::LineWidth1));
    EXPECT_EQ(box->GetPositionRef(), Rect(200, 200, 500, 500)) << "the next change brings back an old place";
}

TEST_F(PropertyBarTest, ASideBringsTheOtherAlongWhereProportionsAreKept)
{
    CDrawObj *box = Add(ObjectKind::Rectangle, {0, 0, 600, 400});
    view.Select(box);
    const auto type = [&](int command, const QString &tip, double value) {
        Field(tip)->SetValue(value);
        EXPECT_TRUE(commands.execute(command));
    };
    type(Cmd::ObjectWidth, u"幅"_s, 90);
    EXPECT_EQ(box->GetPositionRef().size(), QSize(900, 400));
    box->SetKeepRatio(true);
    // Makes the present 900 by 400 the ratio to keep. A width of 1800 then brings a height of 800;
    // by the first size, 600 by 400, it would be 1200.
    box->UpdateAspectRatio(-1);
    type(Cmd::ObjectWidth, u"幅"_s, 180);
    EXPECT_EQ(box->GetPositionRef().size(), QSize(1800, 800));
    type(Cmd::ObjectHeight, u"高さ"_s, 40);
    EXPECT_EQ(box->GetPositionRef().size(), QSize(900, 400));
}

TEST_F(PropertyBarTest, TabBringsTheNextFieldAsTheLastOneLeftIt)
{
    CDrawObj *box = Add(ObjectKind::Rectangle, {0, 0, 600, 400});
    box->SetKeepRatio(true);
    box->UpdateAspectRatio(-1);
    view.Select(box);
    bar.show();
    // Widgets get the focus in an active window, and the test depends on the events of gaining and
    // losing it.
    ASSERT_TRUE(QTest::qWaitForWindowActive(&bar));
    CNumEdit *width = Field(u"幅"_s), *height = Field(u"高さ"_s);
    width->setFocus(Qt::TabFocusReason);
    QTest::keyClicks(width, u"30"_s);
    // Leaving the field commits it: the width halves from 600 to 300, the ratio takes the height
    // from 400 to 200, and the height field has to show that although the focus is moving to it.
    height->setFocus(Qt::TabFocusReason);
    EXPECT_EQ(box->GetPositionRef().size(), QSize(300, 200));
    EXPECT_EQ(height->GetValue(), 20);
    // Return in an untouched field must not add a step. If it did, the single undo below would
    // take back that step and the height would still read 20.
    QTest::keyClick(height, Qt::Key_Return);
    EXPECT_EQ(box->GetPositionRef().size(), QSize(300, 200)) << "a number that nobody typed counts";
    view.OnEditUndo();
    EXPECT_EQ(height->GetValue(), 40) << "Return alone is a step";
}

TEST_F(PropertyBarTest, ShowsTheSmallestOfSeveralSizes)
{
    CDrawObj *a = Add(ObjectKind::Rectangle, {0, 0, 100, 100}), *b = Add(ObjectKind::Rectangle, {200, 0, 300, 100});
    a->SetFontSize(12);
    b->SetFontSize(10);
    view.Select(CDrawObjList{a, b});
    EXPECT_EQ(bar.GetKind(), BarKind::MultiSelection);
    QStringList texts;
    for (const QComboBox *combo : bar.findChildren<QComboBox *>())
        texts += combo->currentText();
    EXPECT_TRUE(texts.contains(u"10+"_s)) << texts.join(u'|').toStdString();
}

TEST_F(PropertyBarTest, ShowsTheAlignmentOfTextsAndWhatIsSelectedNext)
{
    // The entries hold command numbers among other words, for which toInt gives 0. Commands that
    // nothing has bound get an empty handler, and the others keep theirs.
    for (const BarInfo &info : bars())
        for (const QString &word : info.entries.split(u' '))
            if (const int id = word.toInt(); id > 0 && commands.action(id) && !commands.isBound(id))
                commands.bind(id, [] {});
    struct Window : ProgramFrame
    {
        explicit Window(CommandRegistry &commands) : ProgramFrame(commands, {}) {}
    } window(commands);
    auto *wide = new CPropertyBar(commands);
    window.addToolBar(wide);
    window.show();
    window.resize(1440, 300); // larger than the screen of the tests
    wide->SetView(&view);
    CDrawObj *text = AddTo<CDrawEdit>(*view.GetDocument(), {0, 0, 900, 400});
    CDrawObj *box = Add(ObjectKind::Rectangle, {0, 0, 600, 400});
    view.Select(text);
    // Events are processed first so that the layout is up to date. A control counts as shown when
    // it lies wholly inside the bar.
    const auto isShown = [&](int command) {
        QApplication::processEvents();
        const QWidget *control = wide->widgetForAction(commands.action(command));
        return control && control->isVisible() && wide->rect().contains(control->geometry());
    };
    for (const int command : {Cmd::TextLeft, Cmd::TextRight, Cmd::TextBottom, Cmd::RotateLeft, Cmd::FlipVertical})
        EXPECT_TRUE(isShown(command)) << command;

    // Too narrow for all the controls, so the toolbar brings up Qt's extension button, which is
    // found by the name that Qt gives it.
    window.resize(900, 300);
    QApplication::processEvents();
    auto *more = wide->findChild<QToolButton *>(u"qt_toolbar_ext_button"_s);
    ASSERT_TRUE(more && more->isVisible());
    more->click();
    more->click(); // as it goes when the pointer leaves the bar for another object
    // The selection changes right after the bar was opened and closed again; the wait gives that
    // time to finish before the controls are looked at.
    view.Select(CDrawObjList{text, box});
    QTest::qWait(300);
    EXPECT_TRUE(isShown(Cmd::Bold)) << "the bar is empty";
}
