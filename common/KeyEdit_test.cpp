/*
 * Sends keys to a shown KeyEdit and checks that it records one stroke at a time and leaves Return
 * out.
 */
#include "common/Edits.h"

#include <QTest>

#include <gtest/gtest.h>

using namespace Qt::StringLiterals;

TEST(KeyEdit, HoldsOneStrokeAndLeavesReturnToTheDialog)
{
    KeyEdit edit;
    edit.show();
    QKeySequence heard;
    QObject::connect(&edit, &QKeySequenceEdit::keySequenceChanged,
                     [&heard](const QKeySequence &keys) { heard = keys; });
    QTest::keyClick(&edit, Qt::Key_K, Qt::ControlModifier);
    EXPECT_EQ(edit.keySequence(), QKeySequence(u"Ctrl+K"_s));
    QTest::keyClick(&edit, Qt::Key_Return);
    EXPECT_EQ(edit.keySequence(), QKeySequence(u"Ctrl+K"_s));
    // F8 has to replace Ctrl+K, not follow it as a second stroke.
    QTest::keyClick(&edit, Qt::Key_F8);
    EXPECT_EQ(edit.keySequence(), QKeySequence(u"F8"_s));
    EXPECT_EQ(heard, QKeySequence(u"F8"_s));
}
