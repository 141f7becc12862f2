/*
 * Inserts art texts and date frames through the commands and checks the objects that come of them.
 * Run executes a command and hands its dialog to a callback that fills it in; Selected then takes
 * the result out of the view's selection, so the tests rely on commands leaving their object
 * selected. The steps of a test share one page and one undo history, and each test takes back as
 * many steps as it has made.
 */
#include "editor/commands/Cmd.h"
#include "editor/dialogs/DialogCommandFixture.h"
#include "editor/dialogs/text/FontSizeCombo.h"
#include "editor/dialogs/text/GlyphEdit.h"
#include "editor/text/DrawEdit.h"
#include "editor/text/DrawGlyph.h"

#include <QListWidget>
#include <QPushButton>
#include <QRadioButton>

using namespace Qt::StringLiterals;

namespace {

constexpr int insertArtText = Cmd::ArtText, chooseStyle = Cmd::ArtTextStyle, convert = Cmd::ConvertToShapes,
              bold = Cmd::Bold;
constexpr int insertDate = Cmd::InsertDate, dateFormat = Cmd::DateFormat, undo = Cmd::Undo;

class InsertTexts : public DialogTest
{
protected:
    template <class Class>
    Class *Selected() const
    {
        // Null also when the selected object is of another class, so asserting the pointer checks
        // the kind as well.
        return dynamic_cast<Class *>(view.GetSingleSelection());
    }
};

} // namespace

TEST_F(InsertTexts, ArtTextIsWrittenStyledAndBrokenApart)
{
    // The dialog runs its own event loop inside execute, so the rejection has to be queued before
    // the command starts.
    QTimer::singleShot(0, &view, [] { qobject_cast<QDialog *>(QApplication::activeModalWidget())->reject(); });
    commands.execute(insertArtText);
    EXPECT_TRUE(Objects().isEmpty());
    EXPECT_FALSE(board.Undo().CanUndo());

    // Asked for before the insertion, because the free middle moves on once the text lies there.
    const QPoint middle = view.FreeMiddle();
    Run(insertArtText, [](QDialog &dialog) {
        dialog.findChild<GlyphEdit *>()->insertPlainText(u"モデルルーム"_s);
        Field<FontSizeCombo>(dialog, u"サイズ(&S):"_s)->setEditText(u"40"_s);
    });
    const auto *text = Selected<CDrawGlyph>();
    ASSERT_TRUE(text);
    EXPECT_EQ(text->GetText(), u"モデルルーム"_s);
    EXPECT_EQ(text->GetFontSize(), 40);
    EXPECT_LE((text->GetPositionRef().center() - middle).manhattanLength(), 2);
    EXPECT_NE(view.FreeMiddle(), middle) << "the next one does not cover it";
    EXPECT_FALSE(commands.execute(bold));

    Run(chooseStyle, [](QDialog &dialog) {
        // The caption is tested in the loop condition, so other buttons get no click and this one
        // gets three.
        for (QPushButton *button : dialog.findChildren<QPushButton *>()) {
            for (int i = 0; button->text() == u"進む(&N)"_s && i < 3; ++i)
                button->click();
        }
    });
    EXPECT_EQ(text->GetLayoutShape(), 4) << "3 is passed over";

    Run(Cmd::ArtTextOptions, [](QDialog &dialog) {
        for (QRadioButton *effect : dialog.findChildren<QRadioButton *>())
            if (effect->text() == u"影文字"_s)
                effect->click();
    });
    const GlyphStyle style = text->GetGlyphData().style;
    EXPECT_EQ(style.effect, GlyphStyle::Shadow);
    EXPECT_GT(style.offsetX, 0) << "seen at once";
    // Takes back the effect alone; the layout shape from the step before stays.
    commands.execute(undo);

    EXPECT_TRUE(commands.execute(convert));
    // Six characters were typed; the seventh object is the group that holds them.
    EXPECT_EQ(Objects().size(), 7);
    ASSERT_TRUE(view.GetSingleSelection() && view.GetSingleSelection()->IsGroup());
    // Insertion, style, options and conversion made four steps: the options are already undone,
    // and the three undos from here take back the rest.
    commands.execute(undo);
    ASSERT_TRUE(Selected<CDrawGlyph>());
    commands.execute(undo);
    commands.execute(undo);
    EXPECT_TRUE(Objects().isEmpty());
}

TEST_F(InsertTexts, ATextBoxBecomesArtTextThatReadsTheSameWay)
{
    // Each pass undoes both of its steps, so the second one starts from an empty page too and can
    // expect a single object.
    for (const auto direction : {TextDirection::Horizontal, TextDirection::VerticalRightToLeft}) {
        auto made = std::make_unique<CDrawEdit>(Rect(500, 500, 900, 900), view.GetDocument());
        made->SetDirection(direction);
        made->SetText(u"住まい\n提案"_s);
        view.PutIntoPage(std::move(made), {500, 500});
        Run(insertArtText, [](QDialog &) {});
        const auto *text = Selected<CDrawGlyph>();
        ASSERT_TRUE(text);
        EXPECT_EQ(text->GetText(), u"住まい 提案"_s);
        const QRectF bounds = text->GetOutlineBounds();
        // The line break has become a space, so there is one line of text: wide when horizontal,
        // high when vertical.
        EXPECT_EQ(bounds.width() > bounds.height(), direction == TextDirection::Horizontal);
        EXPECT_EQ(Objects().size(), 1);
        commands.execute(undo);
        EXPECT_TRUE(Selected<CDrawEdit>());
        commands.execute(undo);
    }
}

TEST_F(InsertTexts, DateFramesShowTheDateInTheChosenFormat)
{
    Run(insertDate, [](QDialog &dialog) { dialog.findChild<QListWidget *>()->setCurrentRow(7); });
    const auto *box = Selected<CDrawEdit>();
    ASSERT_TRUE(box && box->IsDateFrame());
    EXPECT_EQ(box->GetText(), QDate::currentDate().toString(u"yyyy/MM/dd"_s));
    const int width = box->GetPositionRef().width();
    // Row numbers are format numbers: row 5 must give what CTimeSetting(5) writes. The box is
    // changed in place, so the pointer from above still holds.
    Run(dateFormat, [](QDialog &dialog) { dialog.findChild<QListWidget *>()->setCurrentRow(5); });
    EXPECT_EQ(box->GetText(), CTimeSetting(5).Format());
    EXPECT_LT(box->GetPositionRef().width(), width);
    commands.execute(undo);
    commands.execute(undo);
    EXPECT_TRUE(Objects().isEmpty());
}
