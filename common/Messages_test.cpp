/*
 * Runs AppMessageBox under a MessageAnswers, so that no box opens and the shortened texts can be
 * measured.
 */
#include "common/Messages.h"

#include <gtest/gtest.h>

using namespace Qt::StringLiterals;

TEST(Messages, WithManyFilesKeepTheirQuestionOnTheScreen)
{
    const MessageAnswers boxes;
    const QStringList files(100, u"photo.jpg"_s);
    AppMessageBox(nullptr, u"次のファイルがありません。\n\n%1\n\n続けますか？"_s.arg(files.join(u'\n')));
    const QStringList lines = boxes.texts.value(0).split(u'\n');
    EXPECT_LT(lines.size(), 25);
    EXPECT_TRUE(lines.contains(u"ほか85件"_s));
    EXPECT_EQ(lines.last(), u"続けますか？"_s);

    const QStringList longNames(15, QString(60, u'居')); // of several rows each
    AppMessageBox(nullptr, u"次のファイルがありません。\n\n%1\n\n続けますか？"_s.arg(longNames.join(u'\n')));
    // Such a name takes at least two rows: seven make 14, and an eighth would go past the limit of
    // 15.
    EXPECT_LE(boxes.texts.value(1).count(u'居'), 60 * 7);
    EXPECT_TRUE(boxes.texts.value(1).contains(u"\nほか"_s));
}
