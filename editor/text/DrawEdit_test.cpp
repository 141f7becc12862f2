/*
 * Tests text boxes from outside: storing, growing and shrinking, typing, linked files, drops, date
 * frames and drawing. The fixture offers one box and a Host that counts steps and collects
 * messages instead of showing them. type() and commit() send what a keyboard and an input method
 * would send, while stored() and load() carry a box through an archive. Expected places are
 * computed from Em, the size of one letter, and 64 units for margins and insets.
 */
#include "editor/document/BoardFixture.h"
#include "editor/drawobj/BoardContext.h"
#include "editor/drawobj/DrawContext.h"
#include "editor/drawobj/EditHost.h"
#include "editor/drawobj/PropInfo.h"
#include "editor/text/DrawEdit.h"
#include "imaging/text/CharMetrics.h"
#include "platform/DropInfo.h"

#include <QImage>
#include <QInputMethodEvent>
#include <QKeyEvent>
#include <QTemporaryDir>

#include <gtest/gtest.h>

using namespace Qt::StringLiterals;

namespace {

// A letter of 12 points in tenths of a millimetre: 12 / 72 * 254 is 42.3.
constexpr int Em = 42;

struct Host : EditHost
{
    void BeginTransaction(UndoScope) override { ++steps; }
    void ShowMessage(const QString &text) override { messages << text; }
    int steps = 0;
    QStringList messages;
};

class TextBoxObject : public testing::Test
{
protected:
    TextBoxObject() { box.SetPosition({100, 100, 100 + 10 * Em, 200}); }
    void type(const QString &text)
    {
        // Sends one key event per character. Return is known by its key code, the others by their
        // text.
        for (const QChar c : text) {
            QKeyEvent key(QEvent::KeyPress, c == u'\n' ? int(Qt::Key_Return) : 0, {}, c);
            box.OnEditEvent(key, &host);
        }
    }
    // Delivers the whole string in one event, as an input method does when a word is confirmed.
    void commit(const QString &text)
    {
        QInputMethodEvent event;
        event.setCommitString(text);
        box.OnEditEvent(event, &host);
    }
    static QByteArray stored(CDrawEdit &object, int version = 1000)
    {
        BoardContext context;
        context.version = version;
        return Archived([&](CArchive &ar) { object.Serialize(ar); }, &context);
    }
    // Bytes left over count as a failure too, since they show that a field was read with a wrong
    // size.
    static bool load(CDrawEdit &object, const QByteArray &bytes, int version = 1000)
    {
        CArchive ar(bytes);
        BoardContext context;
        context.version = version;
        ar.SetContext(&context);
        object.Serialize(ar);
        return ar.ok() && !ar.BytesLeft();
    }
    CDrawEdit box;
    Host host;
};

} // namespace

TEST_F(TextBoxObject, SurvivesStoringFieldByField)
{
    box.SetText(u"「住まい」\n한글 é"_s);
    box.SetHorizontalAlignment(HAlign::Centre);
    box.SetVerticalAlignment(VAlign::Bottom);
    box.SetDirection(TextDirection::VerticalRightToLeft);
    box.SetHalfWidthUpright(true);
    box.SetMargins({1, 2, 3, 4});
    box.SetWrapped(false);
    box.SetFitMode(TextFit::BoxFollowsText);
    box.SetOwnerId(7);
    box.SetLabelFlags(CDrawEdit::Label);
    LogFont font;
    // The name can survive through the extra data, where StoreFixedText puts it.
    font.face = u"그림체"_s; // no code page knows it, no machine here has it
    box.SetLogFont(font);
    const QByteArray bytes = stored(box);

    CDrawEdit copy;
    ASSERT_TRUE(load(copy, bytes));
    // Comparing the bytes of a second storing also covers the fields that have no check of their
    // own below.
    EXPECT_EQ(stored(copy), bytes);
    EXPECT_EQ(copy.GetVectText(), box.GetVectText());
    EXPECT_EQ(copy.GetTextStyle().font.face, u"그림체"_s);
    EXPECT_EQ(copy.GetMargins(), QMarginsF(1, 2, 3, 4));
    EXPECT_EQ(copy.GetDirection(), TextDirection::VerticalRightToLeft);
    EXPECT_TRUE(copy.IsHalfWidthUpright());
    EXPECT_EQ(copy.GetOwnerId(), 7);

    // Cuts the record at every seventh length. A part of it must be reported as broken, not pass
    // for a smaller box.
    for (qsizetype size = 0; size < bytes.size(); size += 7) {
        CDrawEdit broken;
        EXPECT_FALSE(load(broken, bytes.first(size))) << size;
    }
}

TEST_F(TextBoxObject, ReadsTextBoxesWithOtherDateFormats)
{
    box.SetText(u"あ"_s);
    const QByteArray bytes = stored(box);
    // The four bytes of the date format stand before wrap, alignments, direction, margins and text.
    const QByteArray text = Archived([&](CArchive &ar) { CVectText(box.GetVectText()).Serialize(ar); });
    // Counted from the end: the text, the 44 bytes of box fields, then the date format itself.
    const qsizetype at = bytes.size() - text.size() - 44 - 4;
    // The loader must find the size without being told. With 24 bytes of ones, its first guess of
    // 4 reads wrap as 0x01010101 and is refused, and the search goes on until 24 fits.
    for (const int size : {0, 2, 6, 24}) {
        CDrawEdit copy;
        EXPECT_TRUE(load(copy, QByteArray(bytes).replace(at, 4, QByteArray(size, 1)))) << size;
        EXPECT_EQ(copy.GetText(), u"あ"_s) << size;
    }
}

TEST_F(TextBoxObject, NewBoxWidensThenWrapsAndGrows)
{
    box.InitRectFromFont();
    box.SetNewText(true);
    box.SetEditMode(true);
    type(u"あいうえおかきくけこ"_s);
    // Ten letters make 10 * 42 + 64 = 484 units in width, and one line makes 106 in height.
    EXPECT_EQ(box.GetPositionRef(), Rect(100, 100, 100 + 10 * Em + 64, 100 + Em + 64)) << "text, margins and insets";
    ASSERT_EQ(box.EndEdit(&host), &box);
    EXPECT_TRUE(box.AcceptNewContent(&host));
    box.SetEditMode(true);
    // Counts from here, so that one typed letter must give exactly one step.
    host.steps = 0;
    type(u"さ"_s);
    EXPECT_EQ(host.steps, 1);
    EXPECT_EQ(box.GetPositionRef(), Rect(100, 100, 100 + 11 * Em + 64, 100 + Em + 64)) << "a longer title is one line";
    box.SelectAll();
    box.SetFontSize(24);
    box.EditDelete(&host);
    box.EndEdit(&host);
    box.SetEditMode(true);
    type(u"あいうえおかきくけこさし"_s);
    EXPECT_EQ(box.GetPositionRef().height(), Em + 64) << "also one in place of the old";
    box.EndEdit(&host);

    box.SetPosition({100, 100, 100 + 15 * Em + 64, 100 + Em + 64}); // a width of its own
    box.SetEditMode(true);
    // The box has room for 15 letters and holds 12. Four more make 16, so the width stays and a
    // second line makes it 2 * 42 + 64 = 148 high.
    type(u"さしすせ"_s);
    EXPECT_EQ(box.GetPositionRef(), Rect(100, 100, 100 + 15 * Em + 64, 100 + 2 * Em + 64)) << "a line more";
}

TEST_F(TextBoxObject, ATitleInLargerLettersStaysOneLine)
{
    box.InitRectFromFont();
    box.SetText(u"照明プラン"_s);
    box.SetEditMode(true);
    box.EndEdit(&host);
    const auto height = [this] { return box.GetPositionRef().height(); };
    for (const int points : {40, 16, 64}) // also after it was smaller
        box.SetFontSize(points);
    // Less than two lines of 64 point letters means that the title did not wrap on the way.
    EXPECT_LT(height(), 2 * heightOfPoints(64));

    box.SetPosition({100, 100, 1500, 300}); // a width of its own
    box.SetFontSize(20);
    EXPECT_EQ(box.GetPositionRef().width(), 1400);
    // At 120 points a letter is about 423 units wide, so five of them need more than the 1400
    // given. The width stays and the text wraps to more than one line.
    box.SetFontSize(120);
    EXPECT_EQ(box.GetPositionRef().width(), 1400);
    EXPECT_GT(height(), 2 * 420);
}

TEST_F(TextBoxObject, ATextThatIsMadeNarrowerWrapsAndIsSeenWhole)
{
    box.InitRectFromFont();
    box.SetText(u"あいうえおかきくけこ"_s); // nobody types into it
    // The new width of 300 leaves 236 for text. Five letters take 210 and a sixth does not fit, so
    // ten letters need two lines.
    box.MoveTo({100, 100, 400, 100 + Em + 64});
    EXPECT_EQ(box.GetPositionRef(), Rect(100, 100, 400, 100 + 2 * Em + 64));
    // Smaller letters would fit into a narrower box, but a width that was set by hand must not
    // follow them.
    for (const int points : {6, 12})
        box.SetFontSize(points);
    EXPECT_EQ(box.GetPositionRef().width(), 300) << "it was given";
}

TEST_F(TextBoxObject, TellsHowTypingGoesOn)
{
    box.SetText(u"照明"_s);
    box.SetEditMode(true);
    box.SetFontSize(32); // from the caret on
    PROPINFO info;
    box.GetPropData(info);
    // The letters already there keep their 12 points; the 32 belong to what is typed next.
    EXPECT_EQ(info.pointSize, 12);
    box.GetTypingFormat(info);
    EXPECT_EQ(info.pointSize, 32);
}

TEST_F(TextBoxObject, FollowsItsTextAtTheSideWhereItGoesOn)
{
    struct Case
    {
        TextDirection direction;
        HAlign h;
        VAlign v;
        Rect expected; // from 100, 100, 500, 500 with two lines of text
    };
    // Two lines of 42 and the 64 around them, 148 units in all.
    const int size = 2 * Em + 64;
    for (const Case &c : {
             // The size changes across the lines: in height for horizontal text, in width for
             // vertical text. The aligned edge stays, so vertical text at the right keeps 500 and
             // its left edge moves to 500 - 148 = 352.
             Case{TextDirection::Horizontal, HAlign::Left, VAlign::Top, {100, 100, 500, 100 + size}},
             Case{TextDirection::Horizontal, HAlign::Left, VAlign::Bottom, {100, 500 - size, 500, 500}},
             Case{TextDirection::VerticalRightToLeft, HAlign::Right, VAlign::Top, {500 - size, 100, 500, 500}},
             Case{TextDirection::VerticalRightToLeft, HAlign::Left, VAlign::Top, {100, 100, 100 + size, 500}},
             Case{TextDirection::VerticalLeftToRight, HAlign::Left, VAlign::Top, {100, 100, 100 + size, 500}},
         }) {
        CDrawEdit b;
        b.SetPosition({100, 100, 500, 500});
        b.SetDirection(c.direction);
        b.SetHorizontalAlignment(c.h);
        b.SetVerticalAlignment(c.v);
        b.SetFitMode(TextFit::BoxFollowsText);
        b.SetText(u"あ\nい"_s);
        EXPECT_EQ(b.GetPositionRef(), c.expected) << int(c.direction) << int(c.h) << int(c.v);
    }
}

TEST_F(TextBoxObject, FontShrinksWithTheBoxAndComesBack)
{
    box.SetFitMode(TextFit::TextShrinks);
    // Just wide enough for the ten letters at 12 points.
    box.SetPosition({0, 0, 10 * Em + 64, Em + 64});
    box.SetText(u"あいうえおかきくけこ"_s);
    EXPECT_EQ(box.GetFontSize(), 12);
    box.MoveTo({0, 0, 5 * Em + 64, Em + 64});
    EXPECT_LT(box.GetFontSize(), 12);
    // Half the width must be made up for by the letters; the box keeps the size it was given.
    EXPECT_EQ(box.GetPositionRef(), Rect(0, 0, 5 * Em + 64, Em + 64));
    box.MoveTo({0, 0, 2000, 2000});
    // The letters return to the size they were set to and do not grow on to fill the larger box.
    EXPECT_EQ(box.GetFontSize(), 12);
}

TEST_F(TextBoxObject, TakesTheFirstCharacterWhileOnlySelected)
{
    // Five ideographic spaces are what OnEditEvent takes for a placeholder. Edit mode is not
    // switched on here, because the first event has to do that.
    box.SetText(u"　　　　　"_s);
    // The unfinished syllable is replaced by the character that is committed, so one character
    // remains.
    QInputMethodEvent compose(u"に"_s, {});
    box.OnEditEvent(compose, &host);
    commit(u"日"_s);
    EXPECT_EQ(box.GetText(), u"日"_s) << "the placeholder goes with the first character";
    CDrawEdit empty;
    EXPECT_FALSE(empty.AcceptNewContent(&host)) << "a new box without text goes";
}

TEST_F(TextBoxObject, FormatsTheSelectionTheCaretOrEverything)
{
    box.SetText(u"あいう"_s);
    PROPINFO bold;
    bold.bold = true;
    box.SetEditMode(true);
    // Nothing is selected, so bold applies to the letter typed next and the three before it stay
    // as they are.
    box.ApplyTextFormat(bold, &host);
    type(u"え"_s);
    EXPECT_FALSE(box.GetVectText().Chars()[0].m_bold);
    EXPECT_TRUE(box.GetVectText().Chars()[3].m_bold);
    box.EndEdit(&host);

    PROPINFO info;
    box.GetPropData(info);
    // No value means that the letters differ. Handing this back with a new size must therefore
    // change the size and leave bold alone.
    EXPECT_EQ(info.bold, std::nullopt);
    info.pointSize = 20;
    box.SetPropData(info);
    EXPECT_EQ(box.GetCommonSize(), 20);
    EXPECT_EQ(box.GetVectText().GetStyleFlags().bold, std::nullopt) << "what differed still differs";
}

TEST_F(TextBoxObject, MirroringOnlyTurnsTheBox)
{
    struct Case
    {
        Mirror mirror;
        double angle, expected;
    };
    for (const Case &c :
         {Case{Mirror::Vertical, 30, 150}, Case{Mirror::Horizontal, 30, -30}, Case{Mirror::Horizontal, 120, 240}}) {
        box.SetAngle(c.angle);
        EXPECT_TRUE(box.Flip(c.mirror));
        EXPECT_EQ(box.GetAngle(), c.expected);
    }
    box.SetAngle(0);
    // An unturned box looks the same after mirroring, so Flip reports no change.
    EXPECT_FALSE(box.Flip(Mirror::Horizontal));
}

TEST_F(TextBoxObject, LinkedFileFollowsTheEditOrTheBoardKeepsTheText)
{
    QTemporaryDir folder;
    const QString path = folder.filePath(u"a.txt"_s);
    const auto content = [&] { return BytesOf(path); };
    ASSERT_TRUE(WriteFile(path, "abc"_ba));

    ASSERT_TRUE(box.LinkTextFile(path));
    EXPECT_EQ(box.GetText(), u"abc"_s);
    box.SetEditMode(true);
    type(u"d\ne"_s);
    box.EndEdit(&host);
    // The typed line break is written to the file as a carriage return and a line feed.
    EXPECT_EQ(content(), "abcd\r\ne");
    EXPECT_TRUE(box.IsLinked());

    box.SetEditMode(true);
    // Far more than a linked file accepts, so writing back fails: the message appears, the file
    // keeps its content and the box loses its link.
    commit(QString(3000, u'x'));
    box.EndEdit(&host);
    EXPECT_EQ(host.messages, QStringList{u"文字数が制限を超えているため、挿入できません！"_s});
    EXPECT_EQ(content(), "abcd\r\ne");
    CDrawEdit reopened;
    ASSERT_TRUE(load(reopened, stored(box)));
    reopened.Layout();
    // The six characters "abcd", line break and "e", plus 3000. The text comes from the stored
    // box, as it is no longer read from the file.
    EXPECT_EQ(reopened.GetText().size(), 3006) << "nothing is lost";

    // A folder cannot be read as a text, which must come back as an error.
    EXPECT_FALSE(box.LinkTextFile(folder.path()));
    CDropInfo quick;
    quick.AddItem(u"クイックテキスト"_s, u"見出し"_s);
    EXPECT_TRUE(box.AcceptDrop(quick, &host));
    EXPECT_EQ(box.GetText(), u"見出し"_s);
    CDropInfo other;
    // The extension is not that of a text, so the drop is left for others.
    other.AddItem(u"ファイル名"_s, u"/a/b.png"_s);
    EXPECT_FALSE(box.AcceptDrop(other, &host));
}

TEST_F(TextBoxObject, WhatIsTypedIntoAReopenedBoxTakesThePlaceOfItsSource)
{
    QTemporaryDir folder;
    const QString path = folder.filePath(u"a.txt"_s);
    ASSERT_TRUE(WriteFile(path, "abc"_ba));
    CDrawEdit linked, typed;
    ASSERT_TRUE(linked.LinkTextFile(path));
    box.MakeDateFrame(CTimeSetting(1));
    typed.SetText(u"QQ"_s);
    // The two sources end differently: the linked box stays linked and its file takes the new
    // text, while the date frame loses its field.
    for (CDrawEdit *source : {&linked, &box}) {
        CDrawEdit reopened;
        ASSERT_TRUE(load(reopened, stored(*source)));
        reopened.ReplaceText(typed.GetVectText(), &host);
        reopened.Layout();
        EXPECT_EQ(reopened.GetText(), typed.GetText());
        EXPECT_EQ(reopened.IsLinked(), source == &linked);
        EXPECT_FALSE(reopened.HasFields());
    }
    // Comes from the linked box alone; replacing the date must not touch the file.
    EXPECT_EQ(BytesOf(path), "QQ");
}

TEST_F(TextBoxObject, ALongerTitleStaysInOneLineWhereItIsAligned)
{
    // Gives the coordinate that must stay when the title grows: the aligned edge, or the middle
    // for centred text.
    const auto side = [](const CDrawEdit &title, HAlign align) {
        const Rect place = title.GetPositionRef();
        return align == HAlign::Left ? place.left : align == HAlign::Right ? place.right : place.center().x();
    };
    CDrawEdit longer;
    longer.SetText(u"御見積書"_s);
    for (const HAlign align : {HAlign::Left, HAlign::Centre, HAlign::Right}) {
        CDrawEdit title;
        title.SetPosition({1000, 1000, 1000, 1000});
        title.InitRectFromFont();
        title.SetText(u"見積"_s);
        title.SetEditMode(true);
        title.EndEdit(&host);
        title.SetHorizontalAlignment(align);
        const int before = side(title, align);
        CVectText text = longer.GetVectText();
        // ReplaceText brings the alignment of the new text with it, so it must match that of the
        // title.
        text.SetAllAlignment(ConvertAlignCode(align));
        title.ReplaceText(text, &host);
        // Taking off 60 instead of the full 64 leaves four units to spare against rounding.
        EXPECT_EQ(title.GetVectText().Layout({{0, 0, title.GetPositionRef().width() - 60, 1000}}).lines.size(), 1u);
        // One unit is allowed, since half of an odd width cannot be kept exactly.
        EXPECT_NEAR(side(title, align), before, 1);
    }
}

TEST_F(TextBoxObject, LabelsOfFramesStay)
{
    box.SetOwnerId(5);
    EXPECT_EQ(box.Snapshot()->GetOwnerId(), 5) << "undo keeps its frame";
    EXPECT_EQ(box.Clone(nullptr)->GetOwnerId(), -1) << "a copy has none";
    box.SetLabelFlags(CDrawEdit::Label | CDrawEdit::QuantityLabel);
    EXPECT_FALSE(box.DeleteGuarded(&host));
    EXPECT_EQ(host.messages, QStringList{u"数量は削除できません！"_s});
    // Such a label does not take typing, so the call has no effect.
    box.SetEditMode(true);
    EXPECT_FALSE(box.IsEditing());
}

TEST_F(TextBoxObject, DrawsItsTextTurnedWithTheBox)
{
    // Returns the rectangle around the dark pixels of a painted page, at one pixel per unit.
    const auto ink = [&] {
        QImage page(1000, 1000, QImage::Format_Grayscale8);
        page.fill(Qt::white);
        QPainter painter(&page);
        DrawContext context(painter);
        box.Draw(context);
        // Ends the painting before the pixels are read.
        painter.end();
        QRect found;
        for (int y = 0; y < 1000; ++y)
            for (int x = 0; x < 1000; ++x)
                if (page.constScanLine(y)[x] < 128)
                    found |= QRect(x, y, 1, 1);
        return found;
    };
    box.SetPosition({300, 400, 700, 500});
    box.SetText(u"あいうえおかきく"_s);
    EXPECT_GT(ink().width(), 3 * ink().height());
    box.SetAngle(90);
    EXPECT_GT(ink().height(), 3 * ink().width());
    // Turned about its middle at 500, 450 the box reaches from 450 to 550 across and from 250 to
    // 650 down. The first point lies inside; the second lay in the box before it was turned.
    EXPECT_TRUE(box.HitTestText({500, 300}));
    EXPECT_FALSE(box.HitTestText({350, 450}));
}

TEST_F(TextBoxObject, DateFramesShowTodayInTheLookTheyHave)
{
    box.InitRectFromFont();
    box.MakeDateFrame(CTimeSetting(1));
    EXPECT_EQ(box.GetText(), CTimeSetting(1).Format());
    EXPECT_EQ(box.GetVectText().Layout({{0, 0, 10000, 1000}}).lines.size(), 1u);
    // The box must have widened with the date, to more than ten half-width letters of 21 units.
    EXPECT_GT(box.GetPositionRef().width(), 10 * Em / 2);
    box.SetFontSize(20);
    // The date is the same, so nothing is replaced and the new size of the letters survives.
    EXPECT_FALSE(box.RefreshText());
    EXPECT_EQ(box.GetCommonSize(), 20);
    box.SetEditMode(true);
    type(u"!"_s);
    box.EndEdit(&host);
    EXPECT_FALSE(box.IsDateFrame()) << "a text of its own now";
}

TEST_F(TextBoxObject, CaretOfAnEmptyBoxStandsWhereTheTextWillBe)
{
    box.SetPosition({0, 0, 400, 400});
    box.SetHorizontalAlignment(HAlign::Centre);
    box.SetVerticalAlignment(VAlign::Centre);
    box.SetEditMode(true);
    // Asks for the caret the way an input method does, through the same event path as typing.
    QInputMethodQueryEvent query(Qt::ImCursorRectangle);
    box.OnEditEvent(query, &host);
    const QRectF caret = query.value(Qt::ImCursorRectangle).toRectF();
    // The middle of the box is at 200 both ways. The caret has a width of its own, hence the
    // larger tolerance across.
    EXPECT_NEAR(caret.center().x(), 200, 3);
    EXPECT_NEAR(caret.center().y(), 200, 1);
    EXPECT_EQ(caret.height(), Em);
}

TEST_F(TextBoxObject, ATextThatIsReplacedWhileTypingKeepsItsCaret)
{
    box.SetText(u"あいうえお"_s);
    box.SetEditMode(true);
    PROPINFO info;
    info.text = u"か"_s;
    // The new text has one letter, so a caret left at its old place could lie behind the end. The
    // next letter must follow directly.
    box.SetPropData(info);
    type(u"x"_s);
    EXPECT_EQ(box.GetText(), u"かx"_s);
}

TEST_F(TextBoxObject, ABoxThatIsMadeSmallerThanItsTextStaysWhereItIs)
{
    for (const TextDirection direction : {TextDirection::Horizontal, TextDirection::VerticalRightToLeft})
        for (const HAlign across : {HAlign::Left, HAlign::Right})
            for (const VAlign down : {VAlign::Top, VAlign::Bottom}) {
                box.SetDirection(direction);
                box.SetHorizontalAlignment(across);
                box.SetVerticalAlignment(down);
                // The box is shared by all eight combinations, so each starts again from the same
                // large place.
                box.MoveTo({1000, 1000, 2000, 2000}, &host);
                box.SetText(u"一行目\n二行目\n三行目"_s);
                // Taken after the text is set, as setting it may already have changed the box.
                const QPoint corner = box.GetPositionRef().topLeft();
                // The second time shows whether the box drifts when the same size is entered
                // again.
                for (int i = 0; i < 2; ++i)
                    box.MoveTo(Rect(corner, QSize(20, 20)), &host); // as typed
                EXPECT_EQ(box.GetPositionRef().topLeft(), corner);
                // The box grows beyond the 20 units asked for, because its three lines must remain
                // visible.
                EXPECT_GT(box.GetPositionRef().height(), 20);
            }
}
