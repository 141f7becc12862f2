/*
 * Sends Return to the dialog twice, once to a step and once to a recent file, and reads back what
 * was chosen.
 */
#include "common/FirstOperationDlg.h"

#include <QListWidget>
#include <QTest>

#include <gtest/gtest.h>

using namespace Qt::StringLiterals;

TEST(FirstOperationDlg, EnterTakesTheFirstStepOrTheFileThatWasUsedBefore)
{
    const QList<CFirstOperationDlg::Step> steps = {{7, u"new"_s, u"New"_s}, {8, u"open"_s, u"Open"_s}};
    CFirstOperationDlg first(steps, {});
    first.show();
    // Nothing has set the focus from outside: the key goes to the first button, whose choice is 7.
    QTest::keyClick(first.focusWidget(), Qt::Key_Return);
    EXPECT_EQ(first.GetChoice(), 7);
    EXPECT_FALSE(first.isVisible());

    const QStringList files = {u"/sato/plan.dmt"_s, u"/yamada/plan.dmt"_s};
    CFirstOperationDlg second(steps, files);
    second.show();
    auto *list = second.findChild<QListWidget *>();
    list->setFocus();
    list->setCurrentRow(1);
    QTest::keyClick(list, Qt::Key_Return);
    // No step was taken, so the choice stays 0 and row 1 gives files[1].
    EXPECT_EQ(second.GetChoice(), 0);
    EXPECT_EQ(second.GetFiles(), QStringList{files[1]});
}
