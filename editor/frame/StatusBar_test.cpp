/*
 * Checks the bar from outside, by the texts of its child labels and by its zoom box. A prompt of
 * several lines must not make it taller, and it must follow a view and its page until it is given
 * null.
 */
#include "common/NumEdit.h"
#include "editor/document/MultiDoc.h"
#include "editor/frame/StatusBar.h"
#include "editor/view/DrawView.h"
#include "tests/SourceFile.h"

#include <QLabel>

#include <gtest/gtest.h>

using namespace Qt::StringLiterals;

namespace {

bool shows(const CStatusBarEx &bar, const QString &text)
{
    // Searches all labels, so that no private field has to be opened for the tests.
    const auto labels = bar.findChildren<QLabel *>();
    return std::any_of(labels.begin(), labels.end(), [&](const QLabel *label) { return label->text() == text; });
}

} // namespace

TEST(StatusBar, StaysAsHighAsOneLine)
{
    CStatusBarEx bar;
    bar.ShowText(u"照明"_s);
    const int height = bar.sizeHint().height();
    bar.ShowText(u"照明のご提案\n1階\n2階\n3階"_s);
    EXPECT_EQ(bar.sizeHint().height(), height);
    EXPECT_TRUE(shows(bar, u"照明のご提案 1階 2階 3階"_s));
}

TEST(StatusBar, FollowsTheBoardInFront)
{
    CMultiDoc board;
    ASSERT_TRUE(board.OnOpenDocument(SourceFile("editor/document/testdata/board-1000.dmt")));
    ToolBox tools;
    CDrawView view(board, tools);
    CStatusBarEx bar;
    bar.SetView(&view);
    CDrawDoc *plan = board.GetPage(2); // two lamps at 12,800 yen
    view.SetPage(plan);
    EXPECT_TRUE(shows(bar, u"25,600円"_s));
    EXPECT_TRUE(shows(bar, u"2/4"_s));

    auto *zoom = bar.findChild<CNumEdit *>();
    zoom->SetValue(150);
    // Sent by hand in place of a key press. The bar listens through a queued connection, so the
    // view gets the 150 only while processEvents runs.
    emit zoom->valueCommitted(150);
    QCoreApplication::processEvents();
    EXPECT_DOUBLE_EQ(view.GetZoom(), 150);
    view.SetZoom(75);
    EXPECT_EQ(zoom->GetValue(), 75);
    bar.SetView(nullptr);
    EXPECT_FALSE(shows(bar, u"2/4"_s));
}
