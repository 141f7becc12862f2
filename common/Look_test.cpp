#include "common/Look.h"

#include <QApplication>
#include <QPushButton>

#include <gtest/gtest.h>

using namespace Qt::StringLiterals;

TEST(Look, ChangesColoursButMovesNothing)
{
    QPushButton button(u"適用"_s);
    applyLook(Look::Blue);
    const QSize size = button.sizeHint();
    for (int i = 0; i < lookCount; ++i) {
        applyLook(Look(i));
        EXPECT_EQ(qApp->palette().color(QPalette::Window), lookColours().window);
        EXPECT_EQ(button.sizeHint(), size) << i;
    }
    applyLook(Look::Blue);
}
