/*
 * Builds small boards in memory, turns their products into files and compares the result with
 * expected texts, with the sums of other lists and with the cells of the unzipped workbook.
 * boardWith supplies the products and linesOf the decoded lines; the test of plan texts works
 * without them and follows one text object through changes of the plan, saving and reopening. The
 * estimate tests read the form from the data folder, so they also depend on the cells of that
 * form.
 */
#include "editor/document/BoardFixture.h"
#include "editor/document/Derived.h"
#include "editor/document/LinkedFiles.h"
#include "editor/equipment/lists/ProductFiles.h"
#include "editor/equipment/placing/ProductPlacement.h"
#include "editor/frames/EquipMarks.h"
#include "editor/frames/ImageGuideBox.h"
#include "editor/text/DrawEdit.h"
#include "editor/text/PartsTables.h"
#include "imaging/FileThumbnail.h"
#include "platform/Cp932.h"
#include "platform/Folders.h"
#include "platform/UnzipFixture.h"

#include <QTemporaryDir>
#include <QXmlStreamReader>

#include <gtest/gtest.h>

using namespace Qt::StringLiterals;

namespace {

// Prices are text as a user may type it, with yen signs, commas or words, and an empty one is
// unknown. netPrice ends up in the part's unit field.
struct Product
{
    QString number, name, price, netPrice;
};

CMultiDoc &boardWith(CMultiDoc &board, const QList<Product> &products)
{
    board.OnNewDocument();
    CDrawDoc &page = *board.GetPage(1);
    for (const Product &product : products) {
        auto frame = std::make_unique<CImageGuideBox>(Rect(0, 0, 100, 100), &page);
        CDrawPart::PartData data;
        data.maker = u"工房"_s;
        data.partNumber = product.number;
        data.name = product.name;
        data.price = product.price;
        data.unit = product.netPrice;
        frame->SetPartData(data);
        page.Add(std::move(frame));
    }
    return board;
}

// The file's last CRLF leaves an empty string at the end of the list. Decoding as CP932 suits the
// CSV as long as its characters exist there; with others it is UTF-8, as
// KeepCharactersOfOtherLanguages expects.
QStringList linesOf(const QByteArray &file)
{
    return Cp932::decode(file).split(u"\r\n"_s);
}

} // namespace

TEST(ProductFiles, HoldALineForEachProduct)
{
    CMultiDoc board;
    boardWith(board, {{u"AB-1"_s, u"和風\n照明 6\""_s, u"12000"_s, u"11000"_s}, // inches
                      {u"AB-2"_s, u"机, 大"_s, u"オープン価格"_s, u"900"_s},
                      {{}, u"写真"_s, {}, {}}});
    const QStringList lines = linesOf(MakeProductCsv(ListProducts(board)));
    // The header, two products and the empty rest after the last CRLF make four: the photo has
    // neither number nor price and gets no line.
    ASSERT_EQ(lines.size(), 4);
    EXPECT_TRUE(lines[0].startsWith(u"部品ID,区分,"_s));
    EXPECT_EQ(lines[1], u"\"1\",\"1\",\"工房\",\"AB-1\",\"和風照明 6\"\"\",\"\",\"1\",\"12,000\",\"11,000\","
                        u"\"12,000\",\"11,000\""_s);
    // A price in words stands for all four amounts, and the net price of 900 is not shown.
    EXPECT_TRUE(lines[2].endsWith(u"\"オープン価格\",\"オープン価格\",\"オープン価格\",\"オープン価格\""_s));
}

TEST(ProductFiles, KeepCharactersOfOtherLanguages)
{
    CMultiDoc board;
    boardWith(board, {{u"Ø-1"_s, u"Château® 椅子"_s, u"12000"_s, u"11000"_s}});
    const QByteArray file = MakeProductCsv(ListProducts(board));
    EXPECT_TRUE(file.startsWith("\xEF\xBB\xBF")); // by which spreadsheets know
    EXPECT_TRUE(DecodeText(file).contains(u"\"Ø-1\",\"Château® 椅子\""_s));
}

// Albums come from others, too: whoever opens the table runs nothing that they wrote.
TEST(ProductFiles, HoldNoFormulas)
{
    CMultiDoc board;
    boardWith(board, {{u"=HYPERLINK(\"http://x\")"_s, u"\n=1+1"_s, u"-5,000"_s, u"-4,500"_s}});
    const QStringList lines = linesOf(MakeProductCsv(ListProducts(board)));
    // Text that begins with an equals sign gets an apostrophe, also when a line feed stood before
    // it. Negative prices stay as they are, although a minus sign can start a formula as well.
    EXPECT_EQ(lines[1], u"\"1\",\"1\",\"工房\",\"'=HYPERLINK(\"\"http://x\"\")\",\"'=1+1\",\"\",\"1\",\"-5,000\","
                        u"\"-4,500\",\"-5,000\",\"-4,500\""_s);
}

TEST(ProductFiles, ForThePartnerBeginWithThePlan)
{
    CMultiDoc board;
    boardWith(board, {{u"AB-1"_s, u"照明"_s, u"1,980"_s, u"1800"_s}});
    EQUIPPLANINFO plan;
    plan.texts = QStringList(EQUIPPLANINFO::TextCount);
    plan.texts[EQUIPPLANINFO::Date] = u"2027/1/15"_s;
    plan.texts[EQUIPPLANINFO::Salesperson] = u"高橋"_s;
    const QByteArray file = MakeVm5File(plan, ListProducts(board));
    EXPECT_TRUE(file.startsWith("\"TESSARO-KT4\x81\xA8Vm5\",\"1.00.00\"\r\n"));
    const QStringList lines = linesOf(file);
    EXPECT_EQ(lines[1], u"\"2027/1/15\",\"\",\"\",\"\",\"\",\"\",\"高橋\""_s);
    EXPECT_TRUE(lines[2].endsWith(u"\"1\",\"1,980\",\"1,800\",\"1,980\",\"1,800\""_s));
    // A plan without texts still fills its line with seven empty fields, so the rows keep their
    // place.
    EXPECT_EQ(linesOf(MakeVm5File({}, {}))[1], u"\"\",\"\",\"\",\"\",\"\",\"\",\"\""_s);
}

// The window of products, the files, the table on the page and the plan's sheet show the same sums.
TEST(ProductFiles, AgreeWithEveryOtherList)
{
    CMultiDoc board;
    boardWith(board, {{u"A"_s, u"扉"_s, u"￥1,980円"_s, u"1,800"_s},
                      {u"B"_s, u"窓"_s, u"オープン価格"_s, u"500"_s},
                      {u"A"_s, u"扉"_s, u"￥1,980円"_s, u"1,800"_s}});
    CDrawDoc *cover = board.AddPage(u"表紙"_s);
    // A copy on the cover counts like the other frames: three doors and one window make 4 pieces,
    // 3 × 1980 = 5940 with tax and 3 × 1800 = 5400 without. The window adds nothing to the sums,
    // even though it has a net price of 500.
    cover->Add(board.GetPage(board.FindNormalPage(0))->GetObjects().first()->Clone(cover));
    board.MakeCoverPage(cover);
    const QList<ListedProduct> rows = ListProducts(board);
    const ProductTotals totals = AddUp(rows);
    EXPECT_EQ(totals, (ProductTotals{4, 5940, 5400}));

    qint64 inFile = 0;
    // Splitting at the quotes together with the comma keeps 1,980 in one piece. Field 9 is the
    // amount with tax; words and the empty last line count as 0.
    for (const QString &line : linesOf(MakeProductCsv(rows)).mid(1))
        inFile += line.split(u"\",\""_s).value(9).remove(u',').toLongLong();
    EXPECT_EQ(inFile, totals.withTax);

    CEquipInfo mark;
    mark.markNumber = EquipMark::GetMarkIndex(0, 0);
    // Placed after the rows were listed, so the table and the plan below have to pass over it by
    // themselves.
    PlaceMarkAlone(*board.GetPage(board.FindNormalPage(0)), {.at = {500, 500}, .equipment = mark});
    CTotalTable table({0, 0, 10, 10}, nullptr);
    ASSERT_TRUE(FillPartsTotals(table, board));
    EXPECT_EQ(table.GetItemText(1, 5), u"¥5,940"_s);
    EXPECT_EQ(table.GetItemText(2, 5), u"オープン価格"_s);
    EXPECT_EQ(table.GetRowHeight(3), -1); // a mark alone is no product

    EQUIPPLANINFO plan;
    plan.ComputeTotals(board);
    EXPECT_EQ(plan.categories[0].amountWithTax, totals.withTax);
    EXPECT_EQ(plan.categories[0].amountWithoutTax, totals.withoutTax);
}

TEST(PlanTexts, FollowThePlanOfTheirBoard)
{
    CMultiDoc board, opened;
    board.OnNewDocument();
    CDrawDoc &page = *board.GetPage(1);
    auto *text = AddTo<CDrawEdit>(page, {0, 0, 900, 90});
    text->FollowPlan(u"{得意先} 様　{日付} No. {管理番号}"_s);
    EXPECT_EQ(text->GetText(), u"○○ ○○ 様　○年○月○日 No. ○○○○"_s);
    board.PlanInfo().texts = QStringList(EQUIPPLANINFO::TextCount);
    board.PlanInfo().texts[EQUIPPLANINFO::Owner] = u"佐藤"_s;
    board.PlanInfo().texts[EQUIPPLANINFO::Date] = u"2027/2/3"_s;
    board.PlanInfo().texts[EQUIPPLANINFO::ManagementNumber] = u"7"_s;
    // The texts are a plain list, so a change reaches the page through RenewDerived.
    RenewDerived(board);
    EXPECT_EQ(text->GetText(), u"佐藤 様　2027年2月3日 No. 7"_s);
    // A customer with a title of his own, 様 or 御中, takes the place of the owner and drops the 様
    // that the text would add.
    for (const QString &titled : {u"佐藤様"_s, u"北町ホーム 御中"_s}) {
        board.PlanInfo().texts[EQUIPPLANINFO::Customer1] = titled;
        RenewDerived(board);
        EXPECT_EQ(text->GetText(), titled + u"　2027年2月3日 No. 7"_s);
    }
    board.PlanInfo().texts[EQUIPPLANINFO::Customer1].clear();
    RenewDerived(board);

    const QTemporaryDir folder;
    ASSERT_TRUE(board.SaveCopy(folder.filePath(u"a.dmt"_s)));
    ASSERT_TRUE(opened.OnOpenDocument(folder.filePath(u"a.dmt"_s)));
    // The change after reopening shows that the names in braces were saved, not just the words
    // they stood for.
    opened.PlanInfo().texts[EQUIPPLANINFO::Customer1] = u"鈴木"_s;
    RenewDerived(opened);
    EXPECT_TRUE(opened.GetPage(1)->GetObjects().first()->GetText().startsWith(u"鈴木 様"_s));

    // Others hold no plan. The next customer's board begins with a template, this one's show goes on.
    for (const auto &[name, shown] : {std::pair{u"a.dms"_s, u"佐藤 様"_s}, {u"a.tmt"_s, u"○○ ○○ 様"_s}}) {
        ASSERT_TRUE(SavePack(board, folder.filePath(name)));
        ASSERT_TRUE(opened.OnOpenDocument(folder.filePath(name)));
        EXPECT_TRUE(opened.GetPage(1)->GetObjects().first()->GetText().startsWith(shown));
        // The renewal must not undo what is shown: with no plan in the opened board, the text
        // could fall back to circles.
        RenewDerived(opened);
        EXPECT_TRUE(opened.GetPage(1)->GetObjects().first()->GetText().startsWith(shown));
        opened.ForgetPreview();
        ASSERT_TRUE(opened.SaveCopy(folder.filePath(u"again-"_s + name)));
        EXPECT_EQ(MakeFileThumbnail(folder.filePath(name))->image,
                  MakeFileThumbnail(folder.filePath(u"again-"_s + name))->image);
    }
}

TEST(ProductFiles, FillTheEstimateThatComesAlong)
{
    CMultiDoc board;
    // 007 must stay text, the two characters after the chair are not allowed in XML, and {部屋名} in
    // a product's name must not be taken for a name of the form.
    boardWith(board, {{u"007"_s, u"<机> & 椅子\x07\uFFFF"_s, u"￥1,980円"_s, u"1,800"_s},
                      {u"B"_s, u"=1+1{部屋名}"_s, u"オープン価格"_s, u"500"_s}});
    EQUIPPLANINFO plan;
    plan.texts = QStringList(EQUIPPLANINFO::TextCount);
    plan.texts[EQUIPPLANINFO::Customer1] = u"佐藤"_s;
    const Result<QByteArray> made = MakeEstimate(Folders::data(u"estimates/見積書"_s), plan, ListProducts(board));
    ASSERT_TRUE(made);
    const QMap<QString, QByteArray> parts = Unzip(*made);
    EXPECT_TRUE(parts.contains(u"_rels/.rels"_s));
    QXmlStreamReader reader(parts[u"xl/worksheets/sheet1.xml"_s]);
    // Numeric cells get a prefix, so that 1800 as a number differs from 1800 as text.
    QStringList cells;
    while (!reader.atEnd())
        if (reader.readNext() == QXmlStreamReader::StartElement && (reader.name() == u"t" || reader.name() == u"v"))
            cells += (reader.name() == u"v" ? u"number "_s : QString()) + reader.readElementText();
    EXPECT_FALSE(reader.hasError()) << reader.errorString().toStdString();
    EXPECT_TRUE(cells.contains(u"佐藤 様"_s));
    // The last 16 cells are the two products with 8 cells each, so the sums must stand before
    // them; 180 is the tax, 1980 - 1800.
    for (const QString &sum :
         {u"number 1980"_s, u"number 1800"_s, u"number 180"_s}) // also for those that don't calculate
        EXPECT_TRUE(cells.first(cells.size() - 16).contains(sum));
    EXPECT_EQ(cells.last(16), QStringList({u"number 1"_s,
                                           u"007"_s,
                                           u"<机> & 椅子"_s,
                                           {},
                                           u"number 1"_s,
                                           u"number 1800"_s,
                                           u"number 1800"_s,
                                           u"number 1980"_s,
                                           u"number 2"_s,
                                           u"B"_s,
                                           u"=1+1{部屋名}"_s,
                                           {},
                                           u"number 1"_s,
                                           u"オープン価格"_s,
                                           u"オープン価格"_s,
                                           u"オープン価格"_s}));
}

TEST(ProductFiles, TheLinesOfAnEstimateAddUp)
{
    CMultiDoc board;
    const Product lamp{u"A"_s, u"灯"_s, u"12800"_s, {}}; // its price without tax is not known
    boardWith(board, {lamp, lamp, lamp});
    const Result<QByteArray> made = MakeEstimate(Folders::data(u"estimates/見積書"_s), {}, ListProducts(board));
    ASSERT_TRUE(made);
    const QString sheet = QString::fromUtf8(Unzip(*made)[u"xl/worksheets/sheet1.xml"_s]);
    // At 10 % tax, 12800 is 11636.36 without it, rounded up to 11637; each of the three lines
    // shows it twice, as price and as amount. The sum is 38400 / 1.1 = 34909.09, rounded up to
    // 34910.
    EXPECT_EQ(sheet.count(u"<v>11637</v>"_s), 6);
    EXPECT_TRUE(sheet.contains(u"端数調整"_s) && sheet.contains(u"<v>-1</v>"_s));
    EXPECT_TRUE(sheet.contains(u"<v>%1</v>"_s.arg(3 * 11637 - 1)));
}
