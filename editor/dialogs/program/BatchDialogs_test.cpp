/*
 * Checks that OK in CDmtToBmpDlg follows its fields as they are filled, cleared and disabled.
 */
#include "common/NumEdit.h"
#include "editor/dialogs/program/BatchDialogs.h"

#include <QCheckBox>
#include <QDialogButtonBox>
#include <QLineEdit>
#include <QPushButton>

#include <gtest/gtest.h>

using namespace Qt::StringLiterals;

TEST(BatchDialogs, BitmapsWaitForFoldersAndTheirSize)
{
    CDmtToBmpDlg dialog;
    const QPushButton *ok = dialog.findChild<QDialogButtonBox *>()->button(QDialogButtonBox::Ok);
    auto *resolution = dialog.findChild<CNumEdit *>();
    EXPECT_FALSE(ok->isEnabled());
    // The number field contains a line edit of its own, which must keep its number; just the two
    // folder edits get a path.
    for (QLineEdit *edit : dialog.findChildren<QLineEdit *>())
        if (edit->parent() != resolution)
            edit->setText(u"/boards"_s);
    EXPECT_TRUE(ok->isEnabled());
    resolution->Clear();
    EXPECT_FALSE(ok->isEnabled());
    dialog.findChildren<QCheckBox *>().first()->setChecked(true); // thumbnails have a size of their own
    EXPECT_TRUE(ok->isEnabled());
}
