/*
 * Checks the three ways to a name with small lists of names in use: numbering, copying and
 * resolving a clash.
 */
#include "retouch/commands/ItemNames.h"

#include <gtest/gtest.h>

using namespace Qt::StringLiterals;

namespace retouch {

TEST(ItemNames, NewThingsAndCopiesGetFreeNames)
{
    const QString layer = u"Layer %d"_s, copy = u" Copy"_s;
    // The gap between 1 and 4 is not filled.
    EXPECT_EQ(NextNameOf(layer, {u"Layer 1"_s, u"sofa"_s, u"Layer 4"_s}), u"Layer 5"_s);
    EXPECT_EQ(NextNameOf(layer, {u"sofa"_s, u"Layer abc"_s}), u"Layer 1"_s);

    const QStringList copies = {u"Layer 1"_s, u"Layer 1 Copy"_s, u"Layer 1 Copy 2"_s};
    EXPECT_EQ(CopyNameOf(u"Layer 1"_s, copies.mid(0, 1), copy), u"Layer 1 Copy"_s);
    EXPECT_EQ(CopyNameOf(u"Layer 1"_s, copies.mid(0, 2), copy), u"Layer 1 Copy 2"_s);
    EXPECT_EQ(CopyNameOf(u"Layer 1 Copy 2"_s, copies, copy), u"Layer 1 Copy 3"_s);
    EXPECT_EQ(CopyNameOf(u"123"_s, {u"123"_s}, copy), u"123 Copy"_s);
    // The limit of 127 less the 5 characters of the suffix leaves 122 of the 130.
    EXPECT_EQ(CopyNameOf(QString(130, u'x'), {}, copy), QString(122, u'x') + copy);

    EXPECT_EQ(UniqueNameOf(u"Page 1"_s, {u"Page 2"_s}), u"Page 1"_s);
    // The number follows the largest, 7, though 2 is free.
    EXPECT_EQ(UniqueNameOf(u"Page 1"_s, {u"page 1"_s, u"Page 1"_s, u"Page 7"_s}), u"Page 8"_s);
}

} // namespace retouch
