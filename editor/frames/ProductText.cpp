/*
 * Turns the product that a frame holds into text for lists, forms and captions, and into a list of
 * strings by which equal products are recognised. GetProductRow collects the raw values from a
 * frame once; each column then formats its cell from that row without going back to the frame. A
 * price stays a Price until a cell or caption asks for an amount, so pieces and tax enter only at
 * that point.
 */
#include "editor/frames/ProductText.h"

#include "editor/document/ProfileInfo.h"
#include "editor/frames/EquipMarks.h"
#include "editor/frames/ImageGuideBox.h"
#include "editor/frames/ProductFrames.h"
#include "platform/Text.h"

using namespace Qt::StringLiterals;

namespace {

using Row = ProductRow;
// Readers get the columns in this order. An entry that names no kind is Text. The unit price
// columns ask the row for 1 piece, the other price columns for row.quantity, so both come from the
// same two methods.
constexpr ProductColumn columns[] = {
    {u"部品ID", u"番号", 44, [](const Row &row) { return QString::number(row.number); }, ProductColumn::SoftNumber},
    {u"区分", u"区分", 44, [](const Row &row) { return row.mark; }, ProductColumn::Number},
    {u"メーカー名", u"メーカー名", 130, [](const Row &row) { return row.maker; }},
    {u"品番", u"品番", 110, [](const Row &row) { return row.partNumber; }},
    {u"品名", u"品名", 150, [](const Row &row) { return row.name; }},
    {u"部屋名", u"部屋名", 100, [](const Row &row) { return row.room; }},
    {u"数量", u"数量", 52, [](const Row &row) { return QString::number(row.quantity); }, ProductColumn::Number},
    {u"税込単価", u"単価(税込)", 92, [](const Row &row) { return row.PriceOf(1); }, ProductColumn::Number},
    {u"税抜単価", u"単価(税抜)", 92, [](const Row &row) { return row.NetPriceOf(1); }, ProductColumn::SoftNumber},
    {u"税込価格", u"価格(税込)", 100, [](const Row &row) { return row.PriceOf(row.quantity); }, ProductColumn::Number},
    {u"税抜価格", u"価格(税抜)", 100, [](const Row &row) { return row.NetPriceOf(row.quantity); },
     ProductColumn::SoftNumber},
};

} // namespace

// The span points into a constant table that lives as long as the program, so it may be kept.
std::span<const ProductColumn> ProductColumns()
{
    return columns;
}

// A price that is not known gives its words, whatever the number of pieces.
QString ProductRow::PriceOf(int pieces) const
{
    return price.IsKnown() ? FormatIntWithCommas(price.WithTax(pieces, taxRate)) : price.words;
}

QString ProductRow::NetPriceOf(int pieces) const
{
    return price.IsKnown() ? FormatIntWithCommas(price.WithoutTax(pieces, taxRate)) : price.words;
}

ProductRow GetProductRow(const CImageBalloon &frame, int number)
{
    const CImageGuideInfo product = frame.GetProduct();
    ProductRow row{.number = number,
                   .maker = product.GetValue(ProductKey::Maker),
                   .partNumber = product.GetValue(ProductKey::PartNumber),
                   .name = product.GetValue(ProductKey::Name),
                   .price = product.GetPrice(),
                   .taxRate = frame.Options().taxRate};
    // Other kinds of frames keep the defaults of ProductRow: quantity 1, no room and no mark.
    if (const auto *box = dynamic_cast<const CImageGuideBox *>(&frame)) {
        row.quantity = box->GetQuantity();
        row.room = box->GetRoomName().isEmpty() ? box->GetPartData().inserted : box->GetRoomName();
        // A part of a set shows the mark of the set, and a product outside of one shows its own.
        // The cast relies on every set being a CImageGuideBox.
        const auto *set = static_cast<const CImageGuideBox *>(FindSetOf(box));
        row.mark = EquipMark::GetMarkText((set ? set : box)->GetMarkNumber());
    }
    return row;
}

QString PriceCaption(const Price &price, int pieces, double taxRate)
{
    return price.IsKnown() ? u'¥' + FormatIntWithCommas(price.WithTax(pieces, taxRate)) : price.words;
}

QString NetPriceCaption(const Price &price, int pieces, double taxRate)
{
    return price.IsKnown() ? u"(税抜)¥"_s + FormatIntWithCommas(price.WithoutTax(pieces, taxRate)) : QString();
}

QStringList IdentityOf(const CImageBalloon &frame)
{
    CImageGuideInfo product = frame.GetProduct();
    const std::vector<CDropInfo> records = SplitDropRecords(frame.GetAlbumItemText());
    // Only a single product record puts its price in place of the frame's. With several records,
    // or none, it would be open which one counts, and the frame's price stays.
    if (records.size() == 1 && IsProductRecord(records.front())) {
        CImageGuideInfo album;
        album.SetFromDropItem(records.front());
        product.SetPrice(album.GetPrice());
    }
    // A maker alone does not tell products apart, so such a frame adds its tag text as one more
    // element.
    const bool isNamed = !product.GetValue(ProductKey::PartNumber).isEmpty() ||
                         !product.GetValue(ProductKey::RelatedModel).isEmpty() ||
                         !product.GetValue(ProductKey::Name).isEmpty();
    return IdentityOf(product) + (isNamed ? QStringList() : QStringList(frame.GetTagText()));
}

QStringList IdentityOf(const CImageGuideInfo &product)
{
    using namespace ProductKey;
    CImageGuideInfo plain; // however its price is written
    plain.SetPrice(product.GetPrice());
    QStringList identity;
    // Empty values are added too, so each keeps its position: a product with only the name "A"
    // does not equal one with only the number "A".
    for (const QStringView key : {PartNumber, RelatedModel, Name, Maker})
        identity += product.GetValue(key);
    return identity + plain.values;
}
