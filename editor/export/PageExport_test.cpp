#include "editor/document/MultiDoc.h"
#include "editor/export/PageExport.h"

#include <QDir>
#include <QPdfDocument>
#include <QTemporaryDir>

#include <gtest/gtest.h>

using namespace Qt::StringLiterals;

namespace {

class PageExport : public testing::Test
{
protected:
    void SetUp() override
    {
        m_board.OnNewDocument();
        m_board.AddPage(u"平面図 1/2"_s);
        m_board.AddPage(u"平面図 1:2"_s);
        for (int i = 1; i < m_board.GetPageCount(); ++i)
            m_pages += m_board.GetPage(i);
    }
    QString Path(const QString &name) const { return m_folder.filePath(name); }

    QTemporaryDir m_folder;
    CMultiDoc m_board;
    QList<const CDrawDoc *> m_pages;
};

} // namespace

TEST_F(PageExport, EveryPageBecomesAFileOfItsName)
{
    for (const QString &kind : {u"png"_s, u"emf"_s}) {
        ASSERT_TRUE(ExportPagesAsImages(m_pages, Path(u"家."_s + kind), {.dpi = 50}));
        EXPECT_EQ(QDir(m_folder.path()).entryList({u"*."_s + kind}, QDir::Files, QDir::Name),
                  QStringList({u"家_1ページ."_s + kind, u"家_平面図 1_2."_s + kind, u"家_平面図 1_2_2."_s + kind}));
    }
    EXPECT_EQ(QImage(Path(u"家_1ページ.png"_s)).size(), QSize(827, 585));
}

TEST_F(PageExport, WhatIsCancelledLeavesTheOldFile)
{
    const QString path = Path(u"board.pdf"_s);
    ASSERT_TRUE(ExportPdf(m_pages, path, {}));
    const Result<> cancelled = ExportPdf({m_pages.first(), m_pages.last()}, path, {},
                                         [](int done) { return done < 1; });
    ASSERT_FALSE(cancelled);
    EXPECT_TRUE(cancelled.error().is(ErrorCode::Cancelled));
    QPdfDocument pdf;
    pdf.load(path);
    EXPECT_EQ(pdf.pageCount(), 3);
}

TEST_F(PageExport, TellsAFailureOfAnyPage)
{
    EXPECT_FALSE(ExportPagesAsImages(m_pages, Path(u"no such folder/家.png"_s), {.dpi = 50}));
}
