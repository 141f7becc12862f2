/*
 * These tests drive a show button through its public methods and judge it mainly by its picture:
 * it is drawn into a small image, and pixels or whole images are compared. The helpers supply a
 * button of known place and size, a host that answers file questions, and one text form for
 * different kinds of links. Stored buttons are read back and have to look like the ones that were
 * stored. Most calls pass a null host, so those paths of the button have to work without one.
 */
#include "editor/document/ProfileInfo.h"
#include "editor/drawobj/DrawContext.h"
#include "editor/drawobj/EditHost.h"
#include "editor/drawobj/ObjectFixture.h"
#include "editor/drawobj/PropInfo.h"
#include "editor/show/HyperLinkBtnObj.h"
#include "platform/DropInfo.h"

#include <QTemporaryDir>

#include <gtest/gtest.h>

using namespace Qt::StringLiterals;

namespace {

// Answers the question for a file with a preset path and keeps the filters it was asked with and
// the last hint. An empty optional plays the user who chooses nothing.
struct ChoosingHost : EditHost
{
    std::optional<QString> file;
    QStringList filters;
    QString told;
    void ShowHint(const QString &text) override { told = text; }
    std::optional<QString> ChooseFile(const FileQuestion &question) override
    {
        filters = question.filters;
        return file;
    }
};

// The box runs from 100 to 500 across and from 200 to 400 down, with its middle at (300, 300). The
// pixel probes and drag points below are reckoned from these numbers, so another box means other
// probes.
std::unique_ptr<CHyperLinkImgBtn> makeButton(int action = 10000)
{
    auto button = std::make_unique<CHyperLinkImgBtn>(Rect(100, 200, 500, 400), nullptr);
    button->InitDefaults(CProfileInfo());
    button->SetAction(action);
    return button;
}

// On black ground, a black pixel tells where the object drew nothing. The image is 600 on a side
// because the 400 by 200 button reaches from 100 to 500 downwards once it is turned by 90 degrees.
QImage drawn(const CDrawObj &object, DrawContext::Purpose purpose = DrawContext::Purpose::Export)
{
    QImage image(600, 600, QImage::Format_RGB32);
    image.fill(Qt::black);
    QPainter painter(&image);
    DrawContext context(painter, purpose);
    object.Draw(context);
    return image;
}

// A page link gives its action number and other links their own target, so that one table column
// can hold "10000" as well as "/a.mp3".
QString targetOf(const CHyperLink &link)
{
    const auto *page = dynamic_cast<const CPageLink *>(&link);
    return page ? QString::number(page->GetAction()) : link.GetTarget();
}

} // namespace

TEST(LinkButton, AsksForTheFileThatItOpens)
{
    struct Case
    {
        int action;
        std::optional<QString> answer;
        CHyperLink::Kind kind;
        QString target;
    };
    // The first action needs no file, so the answer has to be ignored and the page link stays. The
    // second takes the chosen file and becomes a file link. The third gets no answer and has to
    // keep its page link.
    for (const auto &[action, answer, kind, target] : {Case{10000, u"/a.txt"_s, CHyperLink::Page, u"10000"_s},
                                                       {10009, u"/a.mp3"_s, CHyperLink::File, u"/a.mp3"_s},
                                                       {10009, std::nullopt, CHyperLink::Page, u"10009"_s}}) {
        const auto button = makeButton(action);
        ChoosingHost host;
        host.file = answer;
        button->OnPlaced(&host, {});
        ASSERT_TRUE(button->GetHyperLink());
        EXPECT_EQ(button->GetHyperLink()->GetKind(), kind) << action;
        EXPECT_EQ(targetOf(*button->GetHyperLink()), target);
        // Both sides are false only for 10009 without an answer: that is the case in which the
        // user has to be told something.
        EXPECT_EQ(host.told.isEmpty(), action == 10000 || answer.has_value()) << "it does nothing yet";
        // When no question was asked the list is empty and value(0) gives an empty string, so the
        // check also holds for 10000.
        EXPECT_EQ(host.filters.value(0).contains(u"*.mp3"_s), action == 10009);
    }
}

TEST(LinkButton, EveryFormShowsAFaceWithASignAndTurnsWithIt)
{
    for (int shape = 0; shape <= CHyperLinkImgBtn::LastShape; ++shape) {
        // Both get the same form and differ only in their action, so a difference between the
        // pictures has to come from the sign.
        const auto button = makeButton(10005), bare = makeButton(10004);
        button->SetShape(shape);
        bare->SetShape(shape);
        const QImage picture = drawn(*button);
        EXPECT_NE(picture, drawn(*bare)) << shape;
        int face = 0, sign = 0;
        for (int y = 200; y < 400; ++y)
            for (int x = 100; x < 500; ++x) {
                // Only exact colours count, so blended pixels at the edges are left out. The face
                // must fill more than a tenth of the box, 8000 of its 80000 pixels, and the sign
                // more than 100.
                face += picture.pixel(x, y) == qRgb(255, 200, 117);
                sign += picture.pixel(x, y) == qRgb(255, 255, 255);
            }
        EXPECT_GT(face, 400 * 200 / 10) << shape;
        EXPECT_GT(sign, 100) << shape;
        button->SetAngle(90);
        // Turned about its middle, the button reaches only from 200 to 400 across. The point (110,
        // 300) lay inside the box before and has to be empty now.
        EXPECT_EQ(drawn(*button).pixel(110, 300), qRgb(0, 0, 0)) << shape;
    }
}

TEST(LinkButton, ItsHandlesShapeIt)
{
    const auto button = makeButton();
    button->SetShape(6);
    // The second pass repeats the drags on a turned button. The points are given in its unturned
    // axes and mapped by its transform, so the same percentages have to come out at both angles.
    for (const double angle : {0.0, 30.0}) {
        button->SetAngle(angle);
        const auto drag = [&](int handle, double x, double y) {
            // Before a drag the handle has to be found at the place it reports, which also checks
            // that it followed the changes of the drags before.
            EXPECT_EQ(button->HitTest(button->GetHandle(handle), nullptr, true), handle);
            const QPoint to = button->GetTransform().map(QPointF(x, y)).toPoint();
            button->TrackHandle(handle, to, nullptr);
            return to;
        };
        // The bevel grows from the left edge at 100 to the middle at 300: 50 of these 200 units
        // make 25 percent. A drag to 450 is past the middle and has to stop at 100.
        drag(11, 150, 300);
        EXPECT_NEAR(button->GetButtonData().bevel, 25, 1);
        drag(11, 450, 300);
        EXPECT_EQ(button->GetButtonData().bevel, 100) << "from the middle on";
        // Otherwise the full bevel would carry over to the next drags and to the pass at 30
        // degrees.
        button->SetBevel(20);
        drag(12, 450, 150);
        EXPECT_NEAR(button->GetButtonData().corner, 25, 1);
        // This point is at half the width and halfway between the middle and the lower edge, hence
        // 50 for both values. The handle may miss the pointer by 2 units, since positions are
        // rounded to whole numbers.
        const QPoint to = drag(13, 300, 350);
        EXPECT_NEAR(button->GetButtonData().arrowHeadWidth, 50, 1);
        EXPECT_NEAR(button->GetButtonData().arrowShaft, 50, 1);
        EXPECT_LE((button->GetHandle(13) - to).manhattanLength(), 2);
    }
}

TEST(LinkButton, ReadsAsItWasStored)
{
    const auto button = makeButton(10007);
    button->SetShape(4);
    // Both values differ from the default of 20, so that a default cannot pass for a value that
    // was read.
    button->SetBevel(33);
    button->SetCorner(44);
    const ReadBack read = readBack(stored({button.get()}));
    ASSERT_TRUE(read.ok && read.objects.size() == 1);
    EXPECT_EQ(drawn(*read.objects.front()), drawn(*button));
    EXPECT_EQ(targetOf(*read.objects.front()->GetHyperLink()), u"10007"_s);
}

TEST(LinkButton, ShowsAPictureOrATextInPlaceOfItsSign)
{
    const QTemporaryDir folder;
    const QString path = folder.filePath(u"red.png"_s);
    QImage red(40, 20, QImage::Format_RGB32);
    red.fill(Qt::red);
    ASSERT_TRUE(red.save(path));
    const auto button = makeButton();
    // Kept for the end, when the cleared button has to look exactly like this again.
    const QImage withSign = drawn(*button);
    const auto drop = [&](const QString &tag, const QString &value) {
        CDropInfo record;
        record.AddItem(tag, value);
        return button->AcceptDrop(record, nullptr);
    };
    EXPECT_FALSE(drop(u"ファイル名"_s, u"/a.zip"_s));
    ASSERT_TRUE(drop(u"ファイル名"_s, path));
    EXPECT_EQ(drawn(*button).pixel(300, 300), qRgb(255, 0, 0));
    // The image named red is reused for a blue file. The double click has to ask the host and put
    // that file in place of the first picture.
    red.fill(Qt::blue);
    ChoosingHost host;
    host.file = folder.filePath(u"blue.png"_s);
    ASSERT_TRUE(red.save(*host.file));
    button->OnDoubleClick(&host, {});
    EXPECT_EQ(drawn(*button).pixel(300, 300), qRgb(0, 0, 255));
    ASSERT_TRUE(drop(u"クイックテキスト"_s, u"次へ"_s));
    EXPECT_EQ(button->GetContentKind(), CHyperLinkImgBtn::Content::Text);
    const QImage withText = drawn(*button);
    EXPECT_NE(withText, withSign);
    // Same size, 200 units higher: the upper 200 rows now have to equal the rows from 200 to 400
    // of the earlier picture, pixel by pixel.
    button->SetPosition({100, 0, 500, 200});
    EXPECT_EQ(drawn(*button).copy(0, 0, 600, 200), withText.copy(0, 200, 600, 200)) << "the text moves along";

    const ReadBack read = readBack(stored({button.get()}));
    ASSERT_EQ(read.objects.size(), 1u);
    EXPECT_EQ(drawn(*read.objects.front()), drawn(*button));
    button->ClearContent();
    // Back to the first position, or the comparison with the picture of the sign would fail for
    // the place alone.
    button->SetPosition({100, 200, 500, 400});
    EXPECT_EQ(drawn(*button), withSign);
}

// As boards of old hold a button with a sign.
struct OldButton : CHyperLinkImgBtn
{
    const char *ClassName() const override { return "CHyperLinkBtnObj"; }
    // Writes the form alone. SerializeForm is protected, so it takes a derived class to call it
    // from a test.
    void Serialize(CArchive &ar) override { SerializeForm(ar); }
};

TEST(LinkButton, ThoseOfOldBoardsAreLikeNewOnes)
{
    OldButton old;
    old.SetAction(PageTarget::Next);
    old.SetShape(ButtonShape::House);
    const ReadBack back = readBack(stored({&old}));
    ASSERT_TRUE(back.ok && back.left == 0 && back.objects.size() == 1);
    const auto &button = dynamic_cast<const CHyperLinkImgBtn &>(*back.objects[0]);
    EXPECT_STREQ(button.ClassName(), "CHyperLinkImgBtn");
    // The member's initializer is true, so this false has to be set on the way from the stored
    // form to the new object.
    EXPECT_FALSE(button.IsSwitch());
    EXPECT_EQ(button.GetShape(), ButtonShape::House);
}

TEST(LinkButton, ATextCanBeReadWhetherItsSwitchIsOnOrOff)
{
    // With a dark and a light text colour, at least one comes close to the ground unless the
    // button sees to the contrast itself.
    for (const QColor color : {Qt::black, Qt::white}) {
        const auto button = makeButton();
        CDropInfo record;
        record.AddItem(u"クイックテキスト"_s, u"床暖房"_s);
        ASSERT_TRUE(button->AcceptDrop(record, nullptr));
        PROPINFO look;
        look.textColor = color;
        button->SetContentProperties(look);
        for (const bool on : {false, true}) {
            // It is pressed as a plain button, since without a host there is no log to hold a
            // switch that is on. SetSwitch changes only its own flag, so the pressed state stays
            // when the button becomes a switch again.
            button->SetSwitch(false);
            if (on)
                button->OnShowPress(nullptr, {});
            button->SetSwitch(true);
            const QImage shown = drawn(*button, DrawContext::Purpose::Show);
            int darkest = 255, lightest = 0;
            // The outer 50 units on each side are left out, so that the contrast is measured where
            // the text stands and not at the edges.
            for (int x = 150; x < 450; ++x)
                for (int y = 250; y < 350; ++y) {
                    darkest = std::min(darkest, qGray(shown.pixel(x, y)));
                    lightest = std::max(lightest, qGray(shown.pixel(x, y)));
                }
            EXPECT_GT(lightest - darkest, 70) << on << color.name().toStdString();
        }
    }
}
