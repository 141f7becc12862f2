#include "common/CurveBox.h"
#include "common/ParamPage.h"
#include "imaging/engine/Engine.h"

#include <QTest>

#include <gtest/gtest.h>

using namespace Qt::StringLiterals;
using namespace engine;

TEST(CurveBox, PointsComeMoveAndGoUnderTheMouse)
{
    Engine engine;
    ASSERT_TRUE(engine.plugins.LoadAllPlugins());
    ParamPage page(engine.plugins.filter(u"qxEToneCurve"_s)->params);
    EXPECT_TRUE(page.IsDefault());
    auto *view = page.findChild<CurveView *>();
    page.resize(page.sizeHint());
    const auto at = [](int in, int out) { return QPoint(16 + in, 260 - out); }; // one pixel a value
    const auto drag = [&](QPoint from, QPoint to) {
        QTest::mousePress(view, Qt::LeftButton, {}, from);
        QMouseEvent move(QEvent::MouseMove, to, view->mapToGlobal(to), Qt::NoButton, Qt::LeftButton, {});
        QCoreApplication::sendEvent(view, &move);
        QTest::mouseRelease(view, Qt::LeftButton, {}, to);
    };
    const auto text = [&] { return page.GetValues().params.first().value.toString(); };
    drag(at(128, 128), at(128, 160));
    EXPECT_EQ(text(), u"0,0;128,160;255,255"_s);
    EXPECT_FALSE(page.IsDefault());
    drag(at(128, 160), at(270, 160));
    EXPECT_EQ(text(), u"0,0;254,160;255,255"_s) << "points keep their order";
    drag(at(254, 160), at(254, -80));
    EXPECT_EQ(text(), u"0,0;255,255"_s) << "out of the frame, and gone";
    drag(at(0, 0), at(0, -80));
    EXPECT_EQ(text(), u"0,0;255,255"_s) << "the ends stay";
}

TEST(ParamPage, AMatrixIsAGridOfNumbers)
{
    Engine engine;
    ASSERT_TRUE(engine.plugins.LoadAllPlugins());
    const QList<ParamSpec> &params = engine.plugins.filter(u"qxECustom"_s)->params;
    ParamPage page(params);
    EXPECT_TRUE(page.IsDefault());
    EXPECT_EQ(page.GetValues().params.first().value, params.first().value);
}
