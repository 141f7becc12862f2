/*
 * Tests the property sheet the way a user meets it. Objects are described by a PROPINFO, the sheet
 * is opened on it, fields are found by their labels and changed, and GetChanges is compared with
 * what should follow. The main rule under test is that the sheet reports what the user changed,
 * and not what it merely displays.
 */
#include "common/Combos.h"
#include "common/Messages.h"
#include "common/NumEdit.h"
#include "common/PictureBox.h"
#include "editor/dialogs/DialogFixture.h"
#include "editor/dialogs/ObjPropertySheet.h"
#include "editor/drawobj/DrawRect.h"
#include "editor/text/DrawEdit.h"

using namespace Qt::StringLiterals;

namespace {

constexpr int allPages = 0x1013F;

PROPINFO propertiesOf(const CDrawObj &object)
{
    PROPINFO info;
    object.GetPropData(info);
    return info;
}

std::unique_ptr<CDrawRect> makeBox(const Rect &place)
{
    auto box = std::make_unique<CDrawRect>(place, nullptr);
    box->SetKind(ObjectKind::Rectangle);
    return box;
}

// The sheet as it opens for some objects.
struct Sheet : CObjPropertySheet
{
    explicit Sheet(const PROPINFO &info, int mask = allPages) : CObjPropertySheet(u"オブジェクトのプロパティ"_s)
    {
        AddPages(mask, info, {});
        show();
    }
    // Setting the value alone is not the same as a user's entry, so the signal that reports a
    // committed value is sent as well.
    void Type(const QString &label, double value)
    {
        auto *edit = Field<CNumEdit>(*this, label);
        edit->SetValue(value);
        emit edit->valueCommitted(value);
    }
};

} // namespace

TEST(ObjPropertySheet, TellsNothingWhenNothingWasChanged)
{
    auto shape = makeBox({105, 200, 1000, 733});
    // These values are awkward to display: fractions, a line end beyond the page's range, a font
    // that is not installed. Rounding or limiting them for display must not count as a change.
    shape->SetAngle(33.33);
    shape->SetTransparency(30);
    shape->SetLineWidth(1.234567);
    LineEnd head;
    head.kind = LineEnd::Arrow;
    head.width = head.length = head.centre = 300; // more than the page offers
    shape->SetLineEnds(head, {});
    CDrawEdit text({0, 0, 500, 100}, nullptr);
    text.SetText(u"文字"_s);
    TEXTSTYLEINFO style = text.GetTextStyle();
    style.font.face = u"a font that nobody has"_s;
    text.SetTextAndStyle(u"文字"_s, style);

    PROPINFO both = propertiesOf(*shape);
    both.MergeMixed(propertiesOf(text));
    // Covers one object, the other, a mixture of both, and a PROPINFO in which nothing was filled
    // in.
    for (const PROPINFO &info : {propertiesOf(*shape), propertiesOf(text), both, PROPINFO()})
        EXPECT_FALSE(Sheet(info).GetChanges());
}

TEST(ObjPropertySheet, TellsOnlyWhatWasChanged)
{
    auto thin = makeBox({0, 0, 100, 100}), thick = makeBox({50, 0, 400, 100});
    thick->SetLineWidth(8);
    thick->SetTransparency(30);
    PROPINFO info = propertiesOf(*thin);
    info.MergeMixed(propertiesOf(*thick));
    Sheet sheet(info, ObjPage::Fill | ObjPage::Line | ObjPage::Size);
    // The two boxes differ in line width and in width (100 against 350), so these fields stay
    // blank.
    EXPECT_EQ(Field<CLineWidthCombo>(sheet, u"線幅(&W):"_s)->currentText(), QString());
    EXPECT_TRUE(Field<CNumEdit>(sheet, u"幅(&W):"_s)->IsEmpty());
    sheet.Type(u"縦(&Y):"_s, 12.5);

    const std::optional<PROPINFO> changes = sheet.GetChanges();
    ASSERT_TRUE(changes);
    thick->SetPropData(*changes);
    // 12.5 millimetres are 125 units: the top moves from 0 to 125 and the height of 100 puts the
    // bottom at 225. The left edge, line width and transparency of the thick box survive because
    // the changes do not mention them.
    EXPECT_EQ(thick->GetPositionRef(), Rect(50, 125, 400, 225));
    EXPECT_EQ(thick->GetLineWidth(), 8);
    EXPECT_EQ(thick->GetTransparency(), 30);
}

TEST(ObjPropertySheet, SizesKeepTheirProportionsAndFlips)
{
    const auto box = makeBox({1000, 100, 0, 600}); // runs backwards
    Sheet sheet(propertiesOf(*box), ObjPage::Size);
    // This field takes per cent. Half of the height 500 is 250, and the width follows from -1000
    // to -500, keeping the sign that marks the flip; the width field shows it as 50 millimetres
    // without the sign.
    sheet.Type(u"高さ(&E):"_s, 50);
    EXPECT_EQ(Field<CNumEdit>(sheet, u"幅(&W):"_s)->GetValue(), 50);
    EXPECT_EQ(Field<CNumEdit>(sheet, u"幅(&D):"_s)->GetInt(), 50);
    sheet.Type(u"角度(&A):"_s, 90);

    const PROPINFO changes = sheet.GetChanges().value_or(PROPINFO());
    EXPECT_EQ(changes.width, -500);
    EXPECT_EQ(changes.height, 250);
    // Typed and stored angles run in opposite directions: 360 - 90 = 270.
    EXPECT_EQ(changes.angle, 270);
    EXPECT_FALSE(changes.left);
}

TEST(ObjPropertySheet, AnotherKindOfFillBringsWhatItsOptionsShow)
{
    const auto box = makeBox({0, 0, 100, 100});
    Sheet sheet(propertiesOf(*box), ObjPage::Fill);
    Field<CBmpStatic>(sheet, u"グラデーション(&G):"_s)->click();
    const PROPINFO changes = sheet.GetChanges().value_or(PROPINFO());
    EXPECT_EQ(changes.fillKind, FillKind::Gradation);
    // Nobody touched the gradation's options, yet they must come along with the new kind, or the
    // object would not look as the page shows it. The plain colour belongs to another kind and
    // stays out.
    EXPECT_EQ(changes.gradation, box->GetGradation());
    EXPECT_FALSE(changes.fillColor);
}

TEST(ObjPropertySheet, StaysOpenWithANumberOutsideItsLimits)
{
    const auto box = makeBox({0, 0, 100, 100});
    Sheet sheet(propertiesOf(*box), ObjPage::Size);
    const MessageAnswers answers;
    auto *height = Field<CNumEdit>(sheet, u"高さ(&H):"_s);
    // The text goes straight into the line edit, as a number typed but not yet committed, so
    // accept itself has to notice it.
    height->findChild<QLineEdit *>()->setText(u"-3"_s);
    sheet.accept();
    EXPECT_TRUE(sheet.isVisible());
    EXPECT_EQ(answers.texts.size(), 1);
    height->SetValue(20);
    sheet.accept();
    EXPECT_FALSE(sheet.isVisible());
}
