/*
 * Clicks the radio button captioned 上下, accepts the dialog and checks that the choice arrives as 1
 * in autoLayoutRange of the options.
 */
#include "editor/dialogs/program/ProfileDlg.h"

#include <QRadioButton>

#include <gtest/gtest.h>

using namespace Qt::StringLiterals;

TEST(ProfileDlg, FramesOfAPlanCanBeKeptAboveAndBelowIt)
{
    CProfileDlg dialog(CProfileInfo{}, nullptr);
    for (QRadioButton *choice : dialog.findChildren<QRadioButton *>())
        if (choice->text() == u"上下"_s)
            choice->click();
    dialog.accept();
    EXPECT_EQ(dialog.GetOptions().autoLayoutRange, 1);
}
