/*
 * Works a ParamPage through the widgets a user touches, then reads the outcome from GetValues or
 * from the texts of the fields. The specs come from the engine's plugins, or in one test from a
 * number made on the spot. The curve test is one chain: each drag starts from the points that the
 * last one left.
 */
#include "common/CurveBox.h"
#include "common/NumEdit.h"
#include "common/ParamPage.h"
#include "imaging/engine/Engine.h"
#include "imaging/engine/ParamSpecs.h"

#include <QCheckBox>
#include <QLineEdit>
#include <QTest>

#include <gtest/gtest.h>

using namespace Qt::StringLiterals;
using namespace engine;

TEST(CurveBox, PointsComeMoveAndGoUnderTheMouse)
{
    Engine engine;
    ParamPage page(engine.plugins.filter(u"qxEToneCurve"_s)->params);
    EXPECT_TRUE(page.IsDefault());
    auto *view = page.findChild<CurveView *>();
    page.resize(page.sizeHint());
    // Value 0,0 lies at pixel 16,260 and 255,255 at 271,5, because pixels count downwards.
    const auto at = [](int in, int out) { return QPoint(16 + in, 260 - out); }; // one pixel a value
    const auto drag = [&](QPoint from, QPoint to) {
        QTest::mousePress(view, Qt::LeftButton, {}, from);
        // Built by hand so that the move carries the left button as held.
        QMouseEvent move(QEvent::MouseMove, to, view->mapToGlobal(to), Qt::NoButton, Qt::LeftButton, {});
        QCoreApplication::sendEvent(view, &move);
        QTest::mouseRelease(view, Qt::LeftButton, {}, to);
    };
    const auto text = [&] { return page.GetValues().params.first().value.toString(); };
    // The press hits the straight line between the ends and adds a point, which the move lifts to
    // 160.
    drag(at(128, 128), at(128, 160));
    EXPECT_EQ(text(), u"0,0;128,160;255,255"_s);
    EXPECT_FALSE(page.IsDefault());
    // 270 is beyond the right end at 255, so the point stops one short of it, at 254.
    drag(at(128, 160), at(270, 160));
    EXPECT_EQ(text(), u"0,0;254,160;255,255"_s) << "points keep their order";
    drag(at(254, 160), at(254, -80));
    EXPECT_EQ(text(), u"0,0;255,255"_s) << "out of the frame, and gone";
    drag(at(0, 0), at(0, -80));
    EXPECT_EQ(text(), u"0,0;255,255"_s) << "the ends stay";
}

TEST(ParamPage, TypedSizesKeepTheirProportion)
{
    Engine engine;
    const QList<ParamSpec> params =
        (*engine.plugins.QueryPluginElInfo(PluginKind::Command, u"qxCResizeResolution"_s, 1)).params;
    ParamPage page(params); // 1024 × 768
    const QList<CNumEdit *> fields = page.findChildren<CNumEdit *>();
    QLineEdit *width = fields[0]->findChild<QLineEdit *>(), *height = fields[1]->findChild<QLineEdit *>();
    // 1024 × 768 is 4 to 3: 512 × 3 / 4 = 384, and further down 1536 × 4 / 3 = 2048.
    width->setText(u"512"_s);
    EXPECT_EQ(height->text(), u"384"_s);
    height->clear(); // on the way to another number
    EXPECT_EQ(height->text(), u""_s);
    height->setText(u"1536"_s);
    EXPECT_EQ(width->text(), u"2048"_s);
    QCheckBox *keeps = page.findChild<QCheckBox *>();
    keeps->setChecked(false);
    width->setText(u"100"_s);
    EXPECT_EQ(height->text(), u"1536"_s);
    // The height follows the width by the first proportion, 100 × 3 / 4 = 75, not by the 100 to
    // 1536 typed meanwhile.
    keeps->setChecked(true);
    EXPECT_EQ(height->text(), u"75"_s);
}

TEST(ParamPage, ANumberThatNobodyTouchesKeepsTheDigitsThatAreNotShown)
{
    ParamPage page({spec::number(u"Position", u"位置", u"Position", 1.23456, 0, 100, u"mm", 2)});
    // Untouched, the value comes back whole; once text is typed, the text counts.
    EXPECT_EQ(page.GetValues().value(u"Position"_s).toDouble(), 1.23456);
    page.findChild<QLineEdit *>()->setText(u"1.24"_s);
    EXPECT_EQ(page.GetValues().value(u"Position"_s).toDouble(), 1.24);
}

TEST(ParamPage, AMatrixIsAGridOfNumbers)
{
    Engine engine;
    const QList<ParamSpec> &params = engine.plugins.filter(u"qxECustom"_s)->params;
    ParamPage page(params);
    EXPECT_TRUE(page.IsDefault());
    EXPECT_EQ(page.GetValues().params.first().value, params.first().value);
}
