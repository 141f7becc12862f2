/*
 * Checks the choice of a related product from its record in a test cabinet to the answer of the
 * dialog. The set-up puts products and a relation into the cabinet, record() turns a product into
 * its text, and FindRelatedItems must lead from that text back to the product and its relatives.
 * The dialog test drives kvChangeRel_Execute through a timer, since the call blocks while the
 * dialog is open.
 */
#include "albumdb/CabinetFixture.h"
#include "common/Messages.h"
#include "pickers/RelatedItemPicker.h"
#include "platform/DropInfo.h"

#include <QTimer>

using namespace Qt::StringLiterals;

namespace {

class RelatedProducts : public CabinetTest
{
protected:
    void SetUp() override
    {
        CabinetTest::SetUp();
        white = add(u"R\\照明\\"_s, u"/data/white.jpg"_s);
        blue = add(u"R\\照明\\"_s, u"/data/blue.jpg"_s);
        alone = add(u"R\\照明\\"_s, u"/data/alone.jpg"_s);
        // The angle brackets are there on purpose: records mark their labels as <label>, so a
        // value that holds such signs must still come back whole.
        ASSERT_TRUE(DB2_SetInfoItemConAllQD(
            db, blue, {{u"品名"_s, InfoText, u"青 <丸>"_s}, {u"税込価格"_s, InfoNumber, u"1980"_s}}));
        ASSERT_TRUE(DB2_SetInfoItemConAllQD(db, white, {{u"価格"_s, InfoNumber, u"38500"_s}}));
        // The relation is stored once, from white to blue. The tests expect it to be found from
        // blue as well.
        ASSERT_TRUE(DB2_regRelation(db, white, *DB2_AddCategory(db, u"色違い"_s), blue));
    }
    QString record(ItemId item) { return BuildRelatedItemText(db, path, item).value_or({}); }

    ItemId white{}, blue{}, alone{};
};

TEST_F(RelatedProducts, AreFoundFromEveryOneOfThem)
{
    for (const ItemId source : {white, blue}) {
        const Result<RelatedItems> found = FindRelatedItems(record(source));
        ASSERT_TRUE(found) << found.error().text.toStdString();
        EXPECT_EQ(found->items, ItemIds({white, blue}));
        EXPECT_EQ(found->source, source);
    }
    const Result<RelatedItems> none = FindRelatedItems(record(alone));
    ASSERT_FALSE(none);
    EXPECT_TRUE(none.error().is(ErrorCode::Cancelled));

    // The text now names a picture that the cabinet does not hold, while the rest of the record
    // stays as it was.
    QString gone = record(white);
    gone.replace(u"white.jpg"_s, u"gone.jpg"_s);
    EXPECT_FALSE(FindRelatedItems(gone)); // never another product
    EXPECT_EQ(FindRelatedItems(u"<No>1<アルバム情報>R\\<アルバムパス>/nowhere.mms<ファイル名>a.jpg"_s).error().code,
              20003);
    EXPECT_TRUE(FindRelatedItems({}).error().is(ErrorCode::BadArgument));
}

// Two colours are sold under one photograph, and only one of them has related pictures.
TEST_F(RelatedProducts, BelongToTheProductAndNotToItsPhotograph)
{
    // Both sofas have the same picture path, so the path alone cannot tell them apart; only the
    // second one gets a relation.
    ItemId sofas[2] = {};
    for (const int i : {0, 1}) {
        sofas[i] = add(u"R\\照明\\"_s, u"/data/sofa.jpg"_s);
        ASSERT_TRUE(DB2_SetInfoItemConAllQD(db, sofas[i], {{u"品番"_s, InfoText, u"SF-%1"_s.arg(i)}}));
    }
    ASSERT_TRUE(DB2_regRelation(db, sofas[1], *DB2_AddCategory(db, u"色違い"_s), alone));
    EXPECT_FALSE(FindRelatedItems(record(sofas[0])));
    const QString second = record(sofas[1]);
    const Result<RelatedItems> found = FindRelatedItems(second);
    ASSERT_TRUE(found) << found.error().text.toStdString();
    EXPECT_EQ(found->items, ItemIds({sofas[1], alone}));
    // The first sofa still has the same photograph, so a search by path would find it in place of
    // the deleted one.
    ASSERT_TRUE(DB2_DBFileDeleteitemID(db, {sofas[1]}));
    EXPECT_FALSE(FindRelatedItems(second)) << "never another product";
}

TEST_F(RelatedProducts, BringAllTheirData)
{
    const CDropInfoEx text(record(blue));
    EXPECT_EQ(text.GetValue(u"品名"_s), u"青 <丸>"_s);
    EXPECT_EQ(text.GetValue(u"税込価格"_s), u"1980"_s);
    EXPECT_EQ(text.GetValue(u"アルバムパス"_s), path);
    EXPECT_EQ(text.GetValue(u"ファイル名"_s), u"/data/blue.jpg"_s);
    EXPECT_EQ(text.GetKind(), int(ItemSource::Album));
}

TEST_F(RelatedProducts, TheUserChoosesOne)
{
    ChangeRelParam param{.sourceItemText = record(white), .otherFrames = 2};
    // Must be called before kvChangeRel_Execute: the timer waits until the dialog's own event loop
    // runs, then picks a row and closes the dialog.
    const auto press = [](QDialog::DialogCode how, int row) {
        QTimer::singleShot(0, [how, row] {
            auto *dialog = qobject_cast<CMainDlg *>(QApplication::activeModalWidget());
            ASSERT_TRUE(dialog);
            auto *view = dialog->findChild<CItemsView *>();
            EXPECT_EQ(view->currentRow(), 0);
            // White's price was stored as 38500 under 価格; the row shows it under 税込価格 with a yen
            // sign and a separator.
            EXPECT_EQ(view->item(0)->text(), u"税込価格：¥38,500"_s);
            view->setCurrentRow(row);
            dialog->done(how);
        });
    };
    // Another row is picked, but cancelling must outweigh it.
    press(QDialog::Rejected, 1);
    EXPECT_FALSE(kvChangeRel_Execute(param));
    press(QDialog::Accepted, 0); // it stays what it is
    EXPECT_FALSE(kvChangeRel_Execute(param));
    press(QDialog::Accepted, 1);
    ASSERT_TRUE(kvChangeRel_Execute(param));
    EXPECT_EQ(CDropInfoEx(param.resultItemText).GetValue(u"品名"_s), u"青 <丸>"_s);

    // Stands before the call so that it gathers the message. No press is queued, as a product
    // without relatives opens no dialog.
    MessageAnswers answers;
    param.sourceItemText = record(alone);
    EXPECT_FALSE(kvChangeRel_Execute(param));
    EXPECT_EQ(answers.texts, QStringList(u"変更可能な商品画像がありません。"_s));
}

} // namespace
