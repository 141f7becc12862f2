/*
 * Checks how a list beside pictures becomes products, from the reading of a folder to what the
 * cabinet stores. The tests write real files into the fixture's folder and then call ProductsIn or
 * CollectFiles, or register the files in a new cabinet. Those that open a cabinet clear its
 * modified flag at the end.
 */
#include "album/app/AlbumFixture.h"
#include "album/cabinet/ProductList.h"
#include "album/cabinet/Registration.h"
#include "platform/WriteFile.h"

#include <QMimeData>

#include <filesystem>
#include <fstream>

using namespace album;
using namespace Qt::StringLiterals;

// A folder with a list: its products go into an album with what the list says about them.
TEST_F(AlbumTest, ProductsOfAListComeWithTheirData)
{
    const QString sofa = picture(u"sofa.png"_s), chair = picture(u"chair.png"_s);
    // Comes first by name, so its place at the end shows that unlisted files follow the listed
    // ones.
    const QString unlisted = picture(u"another.png"_s);
    QFile list(path(u"list.csv"_s));
    ASSERT_TRUE(list.open(QIODevice::WriteOnly));
    // Covers a byte order mark, a comma inside quotes, and a chair row with four cells under five
    // titles. "../out.png" is no name in this folder, so its row makes no product.
    list.write(u"\uFEFFファイル名,商品名,price,張地,スペック\r\nsofa.png,\"ソファ, "
               u"3人掛け\",128000,<布>,撥水\r\n../out.png,x,1,\r\nchair.png,"
               u"椅子,,\r\n"_s.toUtf8());
    list.close();
    const std::vector<Product> products = ProductsIn(folder.path());
    ASSERT_EQ(products.size(), 3u);
    EXPECT_EQ(products.back().file, unlisted);

    CChildFrame *cabinet = app.NewCabinet();
    const FolderId target = shownAlbum(*cabinet);
    app.Register(*cabinet, target, ReadFiles(*MakeProductData(products)));
    CKdDatabase &db = cabinet->GetCabinet().Db();
    const ItemId item = **DB2_CheckRegisterFile(db, FileLocation::fromText(sofa), target);
    // The list said 商品名 and price; both arrive under the dictionary's titles.
    EXPECT_EQ(*DB2_GetInfoItemCon(db, item, u"品名"_s), u"ソファ, 3人掛け"_s);
    EXPECT_EQ(*DB2_GetInfoItemCon(db, item, u"価格"_s), u"128000"_s);
    EXPECT_EQ(*DB2_GetInfoItemCon(db, item, u"張地"_s), u"<布>"_s);
    EXPECT_EQ(DB2_DBGetItem(db, item)->Spec, u"撥水"_s);
    cabinet->GetCabinet().SetModifiedFlag(false);
}

// The whole folder dropped, or all that is in it: its list, which begins with a title, speaks for its two sofas on one
// photograph, too. What came out of an archive with names of another system is told.
TEST_F(AlbumTest, AFolderBringsWhatItsListSays)
{
    picture(u"新作/sofa.png"_s);
    // The title and the empty line have no file column and are cut off, so the third line serves
    // as the header.
    ASSERT_TRUE(
        WriteFile(path(u"新作/list.tsv"_s),
                  u"2027年春 価格表\r\n\r\nファイル名\t品名\t価格\r\nsofa.png\tグレー\t198,000\r\nsofa.png\tブルー\t"
                  u"210,000\r\n"_s.toUtf8()));
    // The bytes 8A D6 are 関 in code page 932 but not valid UTF-8. The message has to show the
    // decoded name.
    const std::string foreign = (path(u"新作"_s).toUtf8() + "/\x8a\xd6.jpg").toStdString();
    std::ofstream(foreign) << "x";

    CChildFrame *cabinet = app.NewCabinet();
    const MessageAnswers answers;
    ASSERT_TRUE(app.Register(*cabinet, shownAlbum(*cabinet), {path(u"新作"_s)}));
    ASSERT_EQ(answers.texts.size(), 1);
    EXPECT_TRUE(answers.texts[0].contains(u"関.jpg"_s)) << answers.texts[0].toStdString();
    CKdDatabase &db = cabinet->GetCabinet().Db();
    QStringList products;
    for (const ItemRecord &item : *DB2_GetRsobj(db, shownAlbum(*cabinet)))
        products += *DB2_GetInfoItemCon(db, item.itemID, u"品名"_s) + *DB2_GetInfoItemCon(db, item.itemID, u"価格"_s);
    EXPECT_EQ(products, QStringList({u"グレー198000"_s, u"ブルー210000"_s}));
    // The two rows take the place of the one photograph, hence 2, and the list itself is not
    // refused. No folder is walked here, so the unreadable name is not reported either.
    const FoundFiles all = CollectFiles({path(u"新作/sofa.png"_s), path(u"新作/list.tsv"_s)});
    EXPECT_EQ(all.count, 2);
    EXPECT_TRUE(all.refused.isEmpty());
    std::filesystem::remove(foreign); // nothing else can
    cabinet->GetCabinet().SetModifiedFlag(false);
}

// Lists are written on other systems and by people.
TEST_F(AlbumTest, ProductsOfAListAreFoundInOtherLettersAndKeepEachColumn)
{
    const QString sofa = picture(u"Sofa.PNG"_s);
    // 品名 is there already, so 商品名 must keep its title; otherwise two columns would have one name.
    ASSERT_TRUE(WriteFile(path(u"list.csv"_s), u"ファイル名,品名,商品名\r\nsofa.png,ソファ,くつろぎ\r\n"_s.toUtf8()));
    const std::vector<Product> products = ProductsIn(folder.path());
    ASSERT_EQ(products.size(), 1u);
    EXPECT_EQ(products[0].file, sofa);
    ASSERT_EQ(products[0].contents.size(), 2u);
    EXPECT_EQ(products[0].contents[0].InfoName, u"品名"_s);
    EXPECT_EQ(products[0].contents[1].InfoName, u"商品名"_s);
}

// export.csv is the newest, but its file column holds a path, which matches no name in the folder.
// The list that is one day old comes next and gives 200, before last year's is looked at.
TEST_F(AlbumTest, OfSeveralListsTheNewestThatNamesItsFilesCounts)
{
    picture(u"sofa.png"_s);
    const struct
    {
        QString name, text;
        int daysOld;
    } lists[] = {{u"2026.csv"_s, u"ファイル名,価格\r\nsofa.png,100\r\n"_s, 365},
                 {u"2027.tsv"_s, u"ファイル名\t価格\r\nsofa.png\t200\r\n"_s, 1},
                 {u"export.csv"_s, u"アルバムパス名,ファイル名,価格(数値)\r\nA\\,/far/sofa.png,300\r\n"_s, 0}};
    for (const auto &list : lists) {
        ASSERT_TRUE(WriteFile(path(list.name), list.text.toUtf8()));
        QFile file(path(list.name));
        // ReadWrite keeps the text just written. The time is set after writing, which would renew
        // it.
        ASSERT_TRUE(file.open(QIODevice::ReadWrite) &&
                    file.setFileTime(QDateTime::currentDateTime().addDays(-list.daysOld), QFile::FileModificationTime));
    }
    const std::vector<Product> products = ProductsIn(folder.path());
    ASSERT_EQ(products.size(), 1u);
    EXPECT_EQ(products[0].contents[0].Contents, u"200"_s);
}
