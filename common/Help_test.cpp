/*
 * Looks up words on a small page of two sections, the second of which runs over several lines.
 */
#include "common/Help.h"

#include <gtest/gtest.h>

using namespace Qt::StringLiterals;

TEST(Help, IsFoundByTitleThenByText)
{
    const QString html = uR"(<section id="start"><h2>Start</h2><p>Draw a <b>mask</b>, or not.</p></section>
<section id="masks">
  <h2>Masks</h2><p>Hide parts.</p></section>)"_s;
    const std::pair<QString, QString> cases[] = {{u"mask"_s, u"masks"_s},   {u" DRAW\u3000mask "_s, u"start"_s},
                                                 {u"parts"_s, u"masks"_s},  {u"section"_s, QString()},
                                                 {u"unheard"_s, QString()}, {u" "_s, QString()}};
    for (const auto &[words, place] : cases)
        EXPECT_EQ(FindInHelp(html, words), place) << words.toStdString();
}
