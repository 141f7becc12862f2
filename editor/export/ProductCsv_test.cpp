#include "editor/drawobj/DrawObjList.h"
#include "editor/export/ProductCsv.h"
#include "editor/frames/ImageGuideBox.h"
#include "editor/frames/ProductText.h"
#include "platform/Cp932.h"

#include <gtest/gtest.h>

using namespace Qt::StringLiterals;

TEST(ProductCsv, PricesFollowTheQuantity)
{
    struct Case
    {
        QString price;
        int n;
        QString result;
    };
    for (const Case &c : {Case{u"12600"_s, 3, u"37,800"_s},
                          {u"オープン価格"_s, 3, u"オープン価格"_s},
                          {{}, 3, {}},
                          {u" 500円"_s, 2, u"1,000"_s},
                          {u"￥12,800円"_s, 2, u"25,600"_s},
                          {u"-1,500"_s, 2, u"-3,000"_s}, // a discount
                          {u"要見積"_s, 2, u"0"_s}})
        EXPECT_EQ(MultiplyPriceText(c.price, c.n), c.result) << c.price.toStdString();
}

TEST(ProductCsv, ARowHoldsWhatTheFrameKnows)
{
    CImageGuideBox plain, open;
    CDrawPart::PartData data;
    data.maker = u"工房"_s;
    data.partNumber = u"AB-1"_s;
    data.name = u"和風\n照明 6\""_s; // inches
    data.price = u"12000"_s;
    data.unit = u"11000"_s;
    plain.SetPartData(data);
    data.price = u"オープン価格"_s;
    open.SetPartData(data);
    const CDrawObjList frames{&plain, &open};
    const QStringList lines = Cp932::decode(MakeProductCsv(frames)).split(u"\r\n"_s);
    ASSERT_EQ(lines.size(), 4);
    EXPECT_TRUE(lines[0].startsWith(u"部品ID,区分,"_s));
    EXPECT_EQ(
        lines[1],
        u"\"1\",\"\",\"工房\",\"AB-1\",\"和風照明 6\"\"\",\"\",\"1\",\"12,000\",\"11,000\",\"12,000\",\"11,000\""_s);
    EXPECT_TRUE(lines[2].endsWith(u"\"オープン価格\",\"オープン価格\",\"オープン価格\",\"オープン価格\""_s));
}
