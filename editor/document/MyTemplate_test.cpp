/*
 * Builds a template from a design, two saved templates and a path that does not exist, then opens
 * the result again to check its page order, paper, master and links. The input files are compared
 * byte by byte before and after the build.
 */
#include "editor/document/BoardFixture.h"
#include "editor/document/MyTemplate.h"
#include "editor/drawobj/DrawObjList.h"
#include "editor/drawobj/DrawRect.h"

#include <QTemporaryDir>

#include <gtest/gtest.h>

using namespace Qt::StringLiterals;

namespace {} // namespace

TEST(MyTemplate, TakesThePagesOfSeveralTemplatesAndLeavesThemAsTheyAre)
{
    const QTemporaryDir folder;
    QStringList templates;
    for (int i = 0; i < 2; ++i) {
        CMultiDoc board;
        board.OnNewDocument({}, true); // with a cover page
        CDrawDoc *page = board.GetPage(board.GetPageCount() - 1);
        page->SetName(u"頁%1"_s.arg(i));
        CPageLink next;
        next.SetTargetNumber(PageTarget::Next);
        // The order counts: the checks below find the link to the cover at index 0, the one to the
        // next page at 1 and the one to the page itself at 2.
        for (const CPageLink &link : {CPageLink(board.GetPage(0)->GetId()), next, CPageLink(page->GetId())})
            AddTo<CDrawRect>(*page, {0, 0, 100, 100})->SetHyperLink(link.Clone());
        templates += folder.filePath(u"%1.tmt"_s.arg(i));
        ASSERT_TRUE(board.OnSaveDocument(templates.last()));
    }
    NewBoard master;
    master.GetPage(0)->SetName(u"台紙"_s);
    for (CDrawDoc *page : master.GetPages())
        page->SetPaper({297, 210}, 1);
    const QString design = folder.filePath(u"d.tmd"_s), made = folder.filePath(u"私の.tmt"_s);
    ASSERT_TRUE(master.SaveCopy(design));
    const QList<QByteArray> before{BytesOf(design), BytesOf(templates[0]), BytesOf(templates[1])};

    const QString missing = folder.filePath(u"none.tmt"_s);
    // Reversed order and a repeated template: pages follow the list, not the file names, and a
    // duplicate is added again.
    const Result<QStringList> unread = BuildMyTemplate(made, design,
                                                       {templates[1], missing, templates[0], templates[1]});
    ASSERT_TRUE(unread) << qPrintable(unread.error().text);
    EXPECT_EQ(*unread, QStringList{missing});
    EXPECT_EQ((QList<QByteArray>{BytesOf(design), BytesOf(templates[0]), BytesOf(templates[1])}), before);

    CMultiDoc board;
    ASSERT_TRUE(board.OnOpenDocument(made));
    QStringList names;
    for (CDrawDoc *page : board.GetPages())
        names += page->GetName();
    EXPECT_EQ(names, QStringList({u"台紙"_s, u"頁1"_s, u"頁0"_s, u"頁1"_s}));
    const CDrawDoc &page = *board.GetPage(1);
    EXPECT_EQ(page.GetExtent(), QSize(2970, 2100));
    // A3 is 420 wide and the design 297, so 100 * 297 / 420 = 70.7, rounded to 71.
    EXPECT_EQ(page.GetObjects()[0]->GetPositionRef(), Rect(0, 0, 71, 71)) << "it was made on A3";
    EXPECT_EQ(board.GetAppliedMasterPage(&page), board.GetPage(0));
    EXPECT_FALSE(page.GetObjects()[0]->HasHyperLinks()); // that page is not there
    EXPECT_TRUE(page.GetObjects()[1]->HasHyperLinks());
    // The link to its own page must name the page in the built file.
    EXPECT_EQ(dynamic_cast<CPageLink &>(*page.GetObjects()[2]->GetHyperLink()).GetPage(), page.GetId());
    // With no readable template no page is added, which is an error and not a list of unread
    // files.
    EXPECT_FALSE(BuildMyTemplate(made, design, {missing}));
}
