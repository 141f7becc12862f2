#include "retouch/app/FOTENZAApp.h"
#include "retouch/app/MainFrame.h"

#include <gtest/gtest.h>

using namespace Qt::StringLiterals;

namespace retouch {

TEST(Services, AnswerByNumberAndSayWhatIsWrong)
{
    CFOTENZAApp app;
    QVariant answer;
    EXPECT_EQ(app.DispatchPluginAPI(20, {}, &answer), 100) << "nobody has that number";
    EXPECT_EQ(app.DispatchPluginAPI(12, {1, 2.0}, &answer), 2) << "too few values";
    EXPECT_EQ(app.DispatchPluginAPI(818, {QPointF()}, &answer), 801) << "there is no image";

    EXPECT_EQ(app.DispatchPluginAPI(1, {QColor(1, 2, 3, 0)}, &answer), 0);
    EXPECT_EQ(app.DispatchPluginAPI(4, {}, &answer), 0);
    EXPECT_EQ(answer.value<QColor>(), QColor(1, 2, 3)) << "painting colours are opaque";
    EXPECT_EQ(app.DispatchPluginAPI(12, {3, 1.0, 5905.511811023625, 2}, &answer), 0);
    EXPECT_NEAR(answer.toDouble(), 25.4, 1e-9);
    EXPECT_EQ(app.DispatchPluginAPI(850, {u"qxTBrush"_s, 1}, &answer), 0);
    EXPECT_EQ(app.DispatchPluginAPI(908, {}, &answer), 0);
    EXPECT_EQ(answer.toList().value(0).toString(), u"qxTBrush"_s);
}

} // namespace retouch
