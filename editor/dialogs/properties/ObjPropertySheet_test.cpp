/*
 * Checks the property sheet from outside: objects give their attributes to a record, a sheet opens
 * on it, tests type into fields found by their labels, and GetChanges must tell just what was
 * altered. Sheet opens pages by a mask, and ObjectSheet takes the mask from the object. Several
 * tests put the changes back into objects to see that the rest is kept. Records merged from two
 * objects stand for a selection whose attributes differ.
 */
#include "common/Combos.h"
#include "common/Messages.h"
#include "common/NumEdit.h"
#include "common/PictureBox.h"
#include "editor/dialogs/DialogFixture.h"
#include "editor/dialogs/properties/ObjPropertySheet.h"
#include "editor/drawobj/ConnectObj.h"
#include "editor/drawobj/DrawRect.h"
#include "editor/drawobj/ObjectFixture.h"
#include "editor/frames/TextGuideBox.h"
#include "editor/text/DrawBalloon.h"

#include <QRadioButton>
#include <QTabWidget>
#include <QTest>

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
    explicit Sheet(const PROPINFO &info, int mask = allPages, const ObjPageOptions &options = {})
        : CObjPropertySheet(u"オブジェクトのプロパティ"_s)
    {
        AddPages(mask, info, options);
        show();
    }
    void Type(const QString &label, double value)
    {
        auto *edit = Field<CNumEdit>(*this, label);
        edit->SetValue(value);
        // Emitted by hand because the position page recomputes dependent fields, such as a locked
        // width, on this signal.
        emit edit->valueCommitted(value);
    }
};

// As boards with equipment plans hold it.
struct EquipmentFrame : CImageGuideBox
{
    EquipmentFrame()
    {
        m_frame.kind = FrameKind::Equipment;
        m_frame.equipment.markNumber = 306;
        SetAnchor({900, 900});
    }
};

// Opens the pages that the object itself asks for, and makes ShowProperties callable so that a
// test can load another record into the same sheet.
struct ObjectSheet : Sheet
{
    explicit ObjectSheet(const CDrawObj &object) : Sheet(propertiesOf(object), object.GetPageMask()) {}
    using CObjPropertySheet::ShowProperties;
};

} // namespace

TEST(ObjPropertySheet, TellsNothingWhenNothingWasChanged)
{
    auto shape = makeBox({105, 200, 1000, 733});
    // Values that controls may round or replace when they show them; being displayed must not turn
    // them into changes.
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
    // The last two records have gaps: one is merged from objects that differ, the other has
    // nothing set at all.
    for (const PROPINFO &info : {propertiesOf(*shape), propertiesOf(text), both, PROPINFO()})
        EXPECT_FALSE(Sheet(info).GetChanges());
}

// Each number alone, on every page of every kind of object: the object, a file and the sheet that opens next agree.
TEST(ObjPropertySheet, EveryNumberComesBackFromAFile)
{
    struct Case
    {
        const char *className; // null: a frame of equipment
        ObjectKind kind = ObjectKind::None;
    };
    for (const Case &c : {Case{"CDrawRect", ObjectKind::Rectangle}, Case{"CDrawRect", ObjectKind::Line},
                          Case{"CDrawRect", ObjectKind::RegularPolygon}, Case{"CDrawRect", ObjectKind::CornerLine},
                          Case{"CDrawPoly"}, Case{"CMeasurePoly"}, Case{"CMeasureLine"}, Case{"CConnectObj"},
                          Case{"CDrawEdit"}, Case{"CDrawImage"}, Case{"CMetaObj"}, Case{"CImageGroup"},
                          Case{"CTotalTable"}, Case{"CDrawOleObj"}, Case{"CSoundObj"}, Case{nullptr}}) {
        const std::unique_ptr<CDrawObj> object(
            c.className ? static_cast<CDrawObj *>(ArchiveRegistry::Make(c.className).release()) : new EquipmentFrame);
        if (c.kind != ObjectKind::None)
            object->SetKind(c.kind);
        object->SetPosition({100, 200, 600, 500});
        if (auto *connector = dynamic_cast<CConnectObj *>(object.get()))
            connector->SetEnds({100, 200}, {600, 500});
        object->SetLineOn(true);
        object->SetShadowStyle(ShadowKind::Drop);
        ObjectSheet sheet(*object);
        EXPECT_FALSE(sheet.GetChanges()) << object->ClassName();
        for (const QLabel *label : sheet.findChildren<QLabel *>()) {
            auto *edit = qobject_cast<CNumEdit *>(label->buddy());
            const bool sizePercent = label->text() == u"高さ(&E):"_s || label->text() == u"幅(&D):"_s; // 100 again
            // Asks isHidden and not isVisible, because fields on the tabs behind are not visible
            // either and still have to be tested.
            if (!edit || !edit->isEnabled() || edit->isHidden() || edit->IsEmpty() || sizePercent)
                continue;
            double least = 0, most = 0;
            edit->GetRange(least, most);
            // Moves by 7 and stays within the range: 60 becomes 67, or 53 where the limit is 64.
            const double value = edit->GetValue() + 7 <= most ? edit->GetValue() + 7 : edit->GetValue() - 7;
            // Unlike Type, this leaves out valueCommitted, so the change is not carried on to
            // fields that depend on this one.
            edit->SetValue(value);
            const std::optional<PROPINFO> changes = sheet.GetChanges();
            ASSERT_TRUE(changes) << object->ClassName();
            object->SetPropData(*changes);
            const ReadBack file = readBack(stored({object.get()}));
            ASSERT_EQ(file.objects.size(), 1u);
            // Loads what the file holds and makes it the new starting point, so the next field is
            // compared with this state and not with the first one.
            sheet.ShowProperties(propertiesOf(*file.objects.front()));
            // Allows for half a tenth lost in rounding, and a little for floating point.
            EXPECT_NEAR(edit->GetValue(), value, 0.051) << object->ClassName() << ' ' << qPrintable(label->text());
        }
    }
}

TEST(ObjPropertySheet, AMarkTurnsFromWhereItIsAndKeepsItsProportions)
{
    PROPINFO info;
    info.mark = {.number = 306, .width = 200, .height = 100, .lineWidth = 30, .angle = 30, .color = Qt::red};
    Sheet sheet(info, ObjPage::Mark);
    // From 20 to 40 mm is a factor of 2, which the height and the line width follow: 100 becomes
    // 200 and 30 becomes 60.
    sheet.Type(u"幅(&W):"_s, 40);
    for (auto *choice : sheet.findChildren<QRadioButton *>())
        if (choice->text() == u"右90度(&F)"_s)
            choice->click();
    const PROPINFO::MarkFields mark = sheet.GetChanges().value_or(PROPINFO()).mark;
    EXPECT_EQ(mark.width, 400);
    EXPECT_EQ(mark.height, 200);
    EXPECT_EQ(mark.lineWidth, 60);
    // Right by 90 from 30 is -60; a turn from zero would give -90.
    EXPECT_EQ(mark.angle, -60);
    EXPECT_FALSE(mark.number);

    // At 2 to 1, a width of one tenth leaves only half a tenth for the height, so a message comes
    // and the sizes from before stay.
    const MessageAnswers answers;
    sheet.Type(u"幅(&W):"_s, 0.1); // the height would vanish
    EXPECT_EQ(answers.texts.size(), 1);
    EXPECT_FALSE(sheet.GetChanges()->mark.height == 1);
    EXPECT_EQ(sheet.GetChanges()->mark.width, 400);
}

TEST(ObjPropertySheet, TellsOnlyWhatWasChanged)
{
    auto thin = makeBox({0, 0, 100, 100}), thick = makeBox({50, 0, 400, 100});
    thick->SetLineWidth(8);
    thick->SetTransparency(30);
    PROPINFO info = propertiesOf(*thin);
    info.MergeMixed(propertiesOf(*thick));
    Sheet sheet(info, ObjPage::Fill | ObjPage::Line | ObjPage::Size);
    // Widths of 100 and 350 and lines of two thicknesses have no common value, so their fields are
    // empty.
    EXPECT_EQ(Field<CLineWidthCombo>(sheet, u"線幅(&W):"_s)->currentText(), QString());
    EXPECT_TRUE(Field<CNumEdit>(sheet, u"幅(&W):"_s)->IsEmpty());
    // Both tops are 0, and 12.5 mm makes 125. Applied to the thick box this moves its bottom from
    // 100 to 225 and leaves its other attributes alone.
    sheet.Type(u"縦(&Y):"_s, 12.5);

    const std::optional<PROPINFO> changes = sheet.GetChanges();
    ASSERT_TRUE(changes);
    thick->SetPropData(*changes);
    EXPECT_EQ(thick->GetPositionRef(), Rect(50, 125, 400, 225));
    EXPECT_EQ(thick->GetLineWidth(), 8);
    EXPECT_EQ(thick->GetTransparency(), 30);
}

TEST(ObjPropertySheet, DashesAndEndsOfLinesChangeEachAlone)
{
    // Two boxes that differ in both dash and ends, so changing one attribute must leave the other
    // as each box had it.
    const auto round = makeBox({0, 0, 100, 100}), flat = makeBox({50, 0, 400, 100});
    round->SetFlatEnds(false);
    flat->SetDash(3);
    PROPINFO both = propertiesOf(*round);
    both.MergeMixed(propertiesOf(*flat));
    Sheet dashes(both, ObjPage::Line);
    Field<CImageComboBox>(dashes, u"線種(&S):"_s)->setCurrentIndex(1);
    for (CDrawRect *box : {round.get(), flat.get()}) {
        box->SetPropData(dashes.GetChanges().value());
        EXPECT_EQ(box->GetStyle().pen.Dash(), 1);
        EXPECT_EQ(box->GetStyle().pen.HasFlatEnds(), box == flat.get());
    }
    // The loop above gave this box dash 1; 3 is set again so that the second half can see it stay.
    flat->SetDash(3);
    Sheet ends(both, ObjPage::Line);
    Field<CImageComboBox>(ends, u"端点タイプ(&T):"_s)->setCurrentIndex(0);
    flat->SetPropData(ends.GetChanges().value());
    EXPECT_FALSE(flat->GetStyle().pen.HasFlatEnds());
    EXPECT_EQ(flat->GetStyle().pen.Dash(), 3);
}

TEST(ObjPropertySheet, SizesKeepTheirProportionsAndFlips)
{
    // The width is 0 - 1000 = -1000 and the height 500. Half the height halves the locked width to
    // 50 mm, stored as -500, and 90 to the left is stored as 270.
    const auto box = makeBox({1000, 100, 0, 600}); // runs backwards
    Sheet sheet(propertiesOf(*box), ObjPage::Size);
    sheet.Type(u"高さ(&E):"_s, 50);
    EXPECT_EQ(Field<CNumEdit>(sheet, u"幅(&W):"_s)->GetValue(), 50);
    EXPECT_EQ(Field<CNumEdit>(sheet, u"幅(&D):"_s)->GetInt(), 50);
    sheet.Type(u"角度(&A):"_s, 90);

    const PROPINFO changes = sheet.GetChanges().value_or(PROPINFO());
    EXPECT_EQ(changes.width, -500);
    EXPECT_EQ(changes.height, 250);
    EXPECT_EQ(changes.angle, 270);
    EXPECT_FALSE(changes.left);
}

TEST(ObjPropertySheet, ATypedLengthStaysWhenTheRoundedPercentageIsLeft)
{
    const auto box = makeBox({100, 100, 440, 380});
    Sheet sheet(propertiesOf(*box), ObjPage::Size);
    // From 34 to 60 mm is 176.47 percent, shown as 176. Recomputing from 176 would give 598
    // instead of 600, and 493 instead of 494 for the height.
    sheet.Type(u"幅(&W):"_s, 60);
    // Commits the other fields with the values they already show, as leaving them does.
    for (const QString &field : {u"幅(&D):"_s, u"高さ(&H):"_s, u"高さ(&E):"_s})
        sheet.Type(field, Field<CNumEdit>(sheet, field)->GetValue());
    const PROPINFO changes = sheet.GetChanges().value_or(PROPINFO());
    EXPECT_EQ(changes.width, 600);
    EXPECT_EQ(changes.height, 494);
}

TEST(ObjPropertySheet, AnotherKindOfFillBringsWhatItsOptionsShow)
{
    const auto box = makeBox({0, 0, 100, 100});
    Sheet sheet(propertiesOf(*box), ObjPage::Fill);
    Field<CBmpStatic>(sheet, u"グラデーション(&G):"_s)->click();
    const PROPINFO changes = sheet.GetChanges().value_or(PROPINFO());
    // The gradation that appears with the new kind is told too, while a fill colour is not.
    EXPECT_EQ(changes.fillKind, FillKind::Gradation);
    EXPECT_EQ(changes.gradation, box->GetGradation());
    EXPECT_FALSE(changes.fillColor);
}

TEST(ObjPropertySheet, FramesWithTheSameMarkGetDifferentColours)
{
    PROPINFO info;
    info.mark.number = 3;
    info.mark.color = Qt::red;
    ObjPageOptions options;
    options.markColors = {Qt::red, Qt::green, Qt::blue};
    const auto chosen = [&](const QList<QColor> &taken) {
        // Red taken by mark 4 does not count for mark 3, as the first expectation shows.
        options.takenMarkColors = {{3, taken}, {4, {Qt::red}}};
        const Sheet sheet(info, ObjPage::MarkColor, options);
        // No colour among the changes means that red was kept.
        return sheet.GetChanges().value_or(PROPINFO()).mark.color.value_or(Qt::red);
    };
    EXPECT_EQ(chosen({}), Qt::red);
    EXPECT_EQ(chosen({Qt::red, Qt::green}), Qt::blue);
    EXPECT_EQ(chosen({Qt::red, Qt::green, Qt::blue}), Qt::red) << "none is left";
}

TEST(ObjPropertySheet, APageWithAWrongNumberStays)
{
    const auto box = makeBox({0, 0, 100, 100});
    Sheet sheet(propertiesOf(*box), ObjPage::Line | ObjPage::Size);
    // The test depends on keyboard focus, which a field has only in an active window.
    ASSERT_TRUE(QTest::qWaitForWindowActive(&sheet));
    auto *tabs = sheet.findChild<QTabWidget *>();
    tabs->setCurrentIndex(1);
    auto *width = Field<CNumEdit>(sheet, u"幅(&W):"_s), *height = Field<CNumEdit>(sheet, u"高さ(&H):"_s);
    const auto type = [&](const QString &text) {
        height->setFocus();
        height->selectAll();
        QTest::keyClicks(height, text);
    };
    const MessageAnswers answers;
    // Three ways to leave a wrong number are tried: another tab, accept and another field. Each is
    // refused with this message.
    const QString fault = u"0.1～10000の範囲の値を入力してください！"_s;
    type(u"20000"_s);
    tabs->setCurrentIndex(0);
    EXPECT_EQ(tabs->currentIndex(), 1);
    type(u"0"_s);
    sheet.accept();
    EXPECT_TRUE(sheet.isVisible());
    type(u"0"_s);
    width->setFocus(); // leaving the field
    // Lets pending events run first, so that focus is checked where it comes to rest.
    QCoreApplication::processEvents();
    EXPECT_TRUE(height->hasFocus());
    EXPECT_EQ(answers.texts, QStringList({fault, fault, fault}));
    EXPECT_EQ(height->GetValue(), 0.1) << "the nearest limit, and what follows it";
    EXPECT_EQ(width->GetValue(), 0.1);
    type(u"20"_s);
    sheet.accept();
    EXPECT_FALSE(sheet.isVisible());
    // The locked width has followed the height to 20 mm.
    EXPECT_EQ(sheet.GetChanges().value_or(PROPINFO()).width, 200);
}

TEST(ObjPropertySheet, LeadersOfFramesAndOfCallouts)
{
    CTextGuideBox frame({1000, 1000, 1700, 1790}, nullptr);
    frame.SetAnchor({300, 1200});
    Sheet ofFrame(propertiesOf(frame), ObjPage::Leader);
    EXPECT_FALSE(ofFrame.GetChanges());
    ofFrame.Type(u"間隔(&M):"_s, 3);
    Field<CImageComboBox>(ofFrame, u"タイプ(&T):"_s)->setCurrentIndex(2);
    frame.SetPropData(ofFrame.GetChanges().value());
    // Gaps count differently: 3 stays 3 for a frame, while 12.5 becomes 125 for the callout below.
    EXPECT_EQ(frame.GetLeaderShape().gap, 3);
    EXPECT_EQ(frame.GetLeaderLine()->bends.size(), 2);

    const std::unique_ptr<CDrawBalloon> callout = MakeCallout(CalloutKind::Line2, {500, 500}, nullptr);
    Sheet ofCallout(propertiesOf(*callout), ObjPage::Leader);
    EXPECT_FALSE(ofCallout.GetChanges());
    EXPECT_FALSE(Field<CImageComboBox>(ofCallout, u"タイプ(&T):"_s)->isVisible());
    ofCallout.Type(u"間隔(&M):"_s, 12.5);
    callout->SetPropData(ofCallout.GetChanges().value());
    EXPECT_EQ(callout->GetGap(), 125);
}
