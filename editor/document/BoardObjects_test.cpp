/*
 * Opens boards from the testdata folder and compares what was read with a JSON list that lies
 * beside each board. The comparison goes down from board to page to object, and runs once on the
 * original and once on a saved copy, so reading and writing are held to the same list. The later
 * tests take damaged, cut or shifted files: these still have to open, but with a warning, and
 * where the path is checked it must be empty. Files that a test makes go to a temporary folder
 * that disappears with it.
 */
#include "editor/document/BoardFixture.h"
#include "editor/document/PageRenderer.h"
#include "editor/drawobj/DrawObjList.h"
#include "tests/SourceFile.h"

#include <QJsonArray>
#include <QJsonDocument>
#include <QJsonObject>
#include <QTemporaryDir>

#include <gtest/gtest.h>

using namespace Qt::StringLiterals;

// Boards that another program wrote, each with what a correct reader shows.

namespace {

QString testData(const QString &name)
{
    return SourceFile("editor/document/testdata/") + name;
}

// The list bears the whole board name plus the ending: board-0599.dmt has board-0599.dmt.json. A
// list that is missing or unreadable gives an empty object, which expects 0 pages, so compareBoard
// stops at its first check.
QJsonObject expectedOf(const QString &board)
{
    return QJsonDocument::fromJson(BytesOf(testData(board + u".json"_s))).object();
}

// Sides stand in the order left, top, right, bottom, and each may differ by 1: an expected 100
// accepts 99 to 101.
bool near(const QJsonArray &rect, const Rect &r)
{
    const int sides[] = {r.left, r.top, r.right, r.bottom};
    for (int i = 0; i < 4; ++i) // members of groups may lie one unit off after their first layout
        if (std::abs(rect[i].toInt() - sides[i]) > 1)
            return false;
    return true;
}

// What a list leaves out is either not checked, as with text, or stands for a default, such as
// group -1 for an object in no group and angle 0.
void compareObject(const CDrawObj &object, const QJsonObject &expected)
{
    EXPECT_EQ(QString::fromLatin1(object.ClassName()), expected["class"_L1].toString());
    EXPECT_EQ(int(object.GetKind()), expected["kind"_L1].toInt());
    EXPECT_EQ(int(object.GetId()), expected["id"_L1].toInt());
    const QJsonValue rect = expected["rect"_L1]; // groups get theirs from their members
    EXPECT_TRUE(rect.isUndefined() || near(rect.toArray(), object.GetPositionRef()))
        << object.GetPositionRef().left << ' ' << object.GetPositionRef().top << ' ' << object.GetPositionRef().right
        << ' ' << object.GetPositionRef().bottom;
    EXPECT_EQ(object.GetGroupId(), expected["group"_L1].toInt(-1));
    EXPECT_EQ(object.GetAngle(), expected["angle"_L1].toDouble(0));
    const QJsonValue line = expected["line"_L1], fill = expected["fill"_L1];
    // A line that is on is listed as width and colour; anything other than an array means that it
    // is off.
    EXPECT_EQ(object.IsLineOn(), line.isArray());
    if (line.isArray()) {
        EXPECT_NEAR(object.GetLineWidth(), line[0].toDouble(), 0.001);
        EXPECT_EQ(object.GetLineColor().name(), line[1].toString());
    }
    // A fill is a colour such as #ff0000, the word gradation, or something else; the last only
    // demands that the object has no gradation.
    if (fill.toString().startsWith(u'#')) {
        EXPECT_EQ(object.GetFillColor().name(), fill.toString());
    } else {
        EXPECT_EQ(object.IsGradationFill(), fill.toString() == u"gradation"_s);
    }
    if (expected.contains("text"_L1)) {
        EXPECT_EQ(object.GetText(), expected["text"_L1].toString());
    }
    if (expected.contains("links"_L1) && object.GetHyperLink()) {
        // The second item of the first link is its target. For a page link it is a number: the
        // action if the link has one, otherwise the index of a page, which is compared by the page
        // found, as ids differ from run to run. Other links compare it as text.
        const QString target = expected["links"_L1][0][1].toString();
        const auto *link = dynamic_cast<const CPageLink *>(object.GetHyperLink());
        const CMultiDoc *board = object.GetDocument()->GetBoard();
        if (!link)
            EXPECT_EQ(object.GetHyperLink()->GetTarget(), target);
        else if (link->GetAction())
            EXPECT_EQ(link->GetAction(), target.toInt());
        else
            EXPECT_EQ(board->FindPage(link->GetPage()), board->GetPage(target.toInt()));
    }
}

void compareBoard(const CMultiDoc &board, const QJsonObject &expected)
{
    // The page and object counts are asserted because the loops below use the list's indexes on
    // the board. A failure leaves only this function; the calling test goes on.
    ASSERT_EQ(board.GetPageCount(), expected["pageCount"_L1].toInt());
    EXPECT_EQ(board.GetPageIndex(board.GetFirstShownPage()), expected["firstShown"_L1].toInt());
    const QJsonArray pages = expected["pages"_L1].toArray();
    for (int i = 0; i < pages.size(); ++i) {
        const QJsonObject page = pages[i].toObject();
        const CDrawDoc &read = *board.GetPage(i);
        SCOPED_TRACE(qPrintable(page["name"_L1].toString()));
        EXPECT_EQ(read.GetName(), page["name"_L1].toString());
        // A page with neither role must answer no to both questions, and a master page must not be
        // a cover as well.
        const QString role = page["role"_L1].toString();
        EXPECT_EQ(read.IsMasterPage(), role == u"master"_s);
        EXPECT_EQ(read.IsCoverPage(), role == u"cover"_s);
        if (page.contains("size"_L1)) {
            EXPECT_EQ(read.GetExtent(), QSize(page["size"_L1][0].toInt(), page["size"_L1][1].toInt()));
            EXPECT_EQ(read.Settings().back.paperName, page["paper"_L1].toString());
            EXPECT_EQ(read.Settings().back.color.name(), page["colour"_L1].toString());
        }
        if (page.contains("master"_L1)) {
            EXPECT_EQ(board.GetPageIndex(board.GetAppliedMasterPage(&read)), page["master"_L1].toInt());
        }
        EXPECT_EQ(read.Settings().guides.size(), page["guides"_L1].toArray().size());
        const QJsonArray objects = page["objects"_L1].toArray();
        ASSERT_EQ(read.GetObjects().size(), objects.size());
        for (int n = 0; n < objects.size(); ++n) {
            SCOPED_TRACE(n);
            // Objects are compared by position, so their order on the page is checked too.
            compareObject(*read.GetObjects()[n], objects[n].toObject());
        }
    }
}

class ForeignBoard : public testing::TestWithParam<const char16_t *>
{};

} // namespace

TEST_P(ForeignBoard, ShowsWhatItsListTellsAlsoAfterASave)
{
    const QString name = QString::fromUtf16(GetParam());
    const QJsonObject expected = expectedOf(name);
    CMultiDoc board;
    const Result<OpenReport> opened = board.OnOpenDocument(testData(name));
    ASSERT_TRUE(opened) << qPrintable(opened.error().text);
    EXPECT_EQ(opened->warning, QString());
    compareBoard(board, expected);

    const QTemporaryDir folder;
    // Both copies keep the ending of the original, as in again-template.tmt.
    const QString first = folder.filePath(name), second = folder.filePath(u"again-"_s + name);
    ASSERT_TRUE(board.SaveCopy(first));
    CMultiDoc copy;
    ASSERT_TRUE(copy.OnOpenDocument(first));
    compareBoard(copy, expected);
    ASSERT_TRUE(copy.SaveCopy(second));
    // The first copy is not compared with the original, which another program wrote. Its bytes
    // must come back when it is read and saved again, which shows differences that the list
    // doesn't mention.
    EXPECT_EQ(BytesOf(first), BytesOf(second));
}

INSTANTIATE_TEST_SUITE_P(Boards, ForeignBoard,
                         testing::Values(u"board-0599.dmt", u"board-0801.dmt", u"board-1000.dmt", u"figures-0491.dmt",
                                         u"template.tmt"));

TEST(BoardFile, DamageIsToldAndNeverHidden)
{
    struct Case
    {
        const char16_t *file;
        bool damaged;
        int objects; // that can be saved
    };
    // The first case, for example, must open with a warning and an empty path, and keep 4 objects
    // counted over its pages. The date and table cases must be read without a warning.
    const Case cases[] = {
        {u"count-below-zero.dmt", true, 4}, // the rest is unreadable
        {u"object-lost.dmt", true, 0},          {u"groups-in-a-ring.dmt", true, 5},
        {u"date-format-8-bytes.dmt", false, 3}, {u"date-format-12-bytes.dmt", false, 3},
        {u"table-fixed-columns.dmt", false, 1}, {u"paper-16-million-mm.dmt", true, 1},
    };
    for (const auto &[file, damaged, objects] : cases) {
        SCOPED_TRACE(qPrintable(QString::fromUtf16(file)));
        CMultiDoc board;
        const Result<OpenReport> opened = board.OnOpenDocument(testData(u"damaged/"_s + QString::fromUtf16(file)));
        ASSERT_TRUE(opened);
        EXPECT_EQ(!opened->warning.isEmpty(), damaged);
        EXPECT_EQ(board.GetPathName().isEmpty(), damaged); // a save cannot replace the original
        qsizetype count = 0;
        for (CDrawDoc *page : board.GetPages()) {
            count += page->GetObjects().size();
            // Drawing each page shows that the objects kept from a damaged file can also be used,
            // not just counted.
            EXPECT_TRUE(renderPageInto(*page, {200, 200}, DrawContext::Purpose::Screen));
        }
        EXPECT_EQ(count, objects);
    }
}

TEST(BoardFile, ProductsAreFoundOnAllPages)
{
    CMultiDoc board;
    ASSERT_TRUE(board.OnOpenDocument(testData(u"board-1000.dmt"_s)));
    QList<int> ids;
    for (const CDrawObj *object : board.CollectProductObjects())
        ids.append(object->GetId());
    EXPECT_EQ(ids, QList<int>({40, 50, 250, 260, 400})); // no text frame, drawing or plain product picture
}

TEST(BoardFile, AnOldBoardThatLostAllItsObjectsSaysSo)
{
    const QTemporaryDir folder;
    const QString path = folder.filePath(u"shifted.dmt"_s);
    constexpr qsizetype amongTextStyles = 1349;
    // The inserted bytes shift all that follows them, so the reader meets wrong data from there
    // on.
    ASSERT_TRUE(WriteFile(path, BytesOf(testData(u"figures-0491.dmt"_s)).insert(amongTextStyles, "888888888"_ba)));
    CMultiDoc board;
    const Result<OpenReport> opened = board.OnOpenDocument(path);
    ASSERT_TRUE(opened);
    EXPECT_NE(opened->warning, QString());
}

TEST(BoardFile, DamagedBoardsOpenAsFarAsTheyGo)
{
    const QTemporaryDir folder;
    const QByteArray whole = BytesOf(testData(u"board-1000.dmt"_s));
    const QString path = folder.filePath(u"cut.dmt"_s);
    int damaged = 0;
    // Cuts come at 64, 3968, 7872 bytes and so on, one every 3904.
    for (qsizetype size = 64; size < whole.size(); size += 64 * 61) { // each 64th byte would take a minute
        ASSERT_TRUE(WriteFile(path, whole.left(size)));
        CMultiDoc board;
        const Result<OpenReport> opened = board.OnOpenDocument(path);
        ASSERT_TRUE(opened) << size;
        EXPECT_NE(opened->warning, QString()) << size;
        EXPECT_EQ(board.GetPathName(), QString()); // a save cannot replace the original
        EXPECT_TRUE(board.IsModified());
        ++damaged;
    }
    // Guards against a loop that hardly ran: eleven cuts need a board of more than 39,104 bytes,
    // and a missing file would give none.
    EXPECT_GT(damaged, 10);
}
