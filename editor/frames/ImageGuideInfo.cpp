/*
 * Keeps product data as two parallel text lists, where value i belongs to key i, beside a few
 * fixed fields on its origin. A drop record is written over it key by key, an archive is read
 * field by field, and prices pass through it as text. Look-ups go through FindKey, so spelling
 * variants of a name reach the same value. Set the keys before the values, because SetValues cuts
 * or fills its list to the number of keys.
 */
#include "editor/frames/ImageGuideInfo.h"

#include "platform/Archive.h"
#include "platform/DropInfo.h"
#include "platform/Text.h"

#include <cmath>

using namespace Qt::StringLiterals;

namespace {

void serializeTexts(CArchive &ar, QStringList &texts)
{
    ar.Length(texts, 1);
    for (QString &text : texts)
        ar.Field(text);
}

// Compatibility normalization merges full-width and half-width forms before the case is folded.
// The loop then shifts hiragana by the fixed distance to katakana, so ぁ becomes ァ. Both sides of a
// comparison have to pass through here.
QString folded(QStringView name)
{
    QString text = name.toString().normalized(QString::NormalizationForm_KC).toCaseFolded();
    for (QChar &c : text)
        if (c >= u'ぁ' && c <= u'ゖ')
            c = QChar(c.unicode() + (u'ァ' - u'ぁ'));
    return text;
}

// Whole yen, unless somebody typed what several pieces cost.
QString toText(const std::optional<double> &yen)
{
    constexpr int digits = 6; // enough for a thousand pieces
    // 1200 becomes "1200" and a third of 1000 becomes "333.333333", which times three rounds to
    // 1000 again. Without a price the text is empty.
    return yen ? QString::number(*yen, 'f', *yen == std::floor(*yen) ? 0 : digits) : QString();
}

} // namespace

CImageGuideInfo::CImageGuideInfo(const QString &keyText, const QString &valueText)
{
    SetKeys(keyText);
    SetValues(valueText);
}

// An exact match saves folding the whole list. Otherwise the first key that folds to the same text
// wins, and -1 makes GetValue answer a null string.
int CImageGuideInfo::FindKey(QStringView key) const
{
    if (const qsizetype same = keys.indexOf(key); same >= 0) // nearly always
        return int(same);
    const QString wanted = folded(key);
    const auto found = std::ranges::find_if(keys, [&](const QString &k) { return folded(k) == wanted; });
    return found == keys.end() ? -1 : int(found - keys.begin());
}

int CImageGuideInfo::GetIntValue(QStringView key) const
{
    const QString value = GetValue(key);
    return value.isEmpty() ? -1 : ParseInt(value);
}

void CImageGuideInfo::SetValue(QStringView key, const QString &value)
{
    qsizetype index = FindKey(key);
    if (index < 0) {
        index = keys.size();
        keys.append(key.toString());
    }
    // Keys may outnumber the values, for instance after SetKeys alone, so the gap is filled before
    // the index is used.
    while (values.size() < keys.size())
        values.append(QString());
    values[index] = value;
}

bool CImageGuideInfo::SetKeys(const QString &text)
{
    if (text.isNull())
        return false;
    keys = SplitString(text, u',');
    return !keys.isEmpty();
}

bool CImageGuideInfo::SetValues(const QString &text)
{
    if (text.isNull())
        return false;
    values = SplitString(text, u',');
    // Surplus values are dropped here and missing ones become null strings.
    values.resize(keys.size());
    return !values.isEmpty();
}

QString CImageGuideInfo::GetText() const
{
    return GetValue(ProductKey::Room).replace(u"_\\"_s, u"\n"_s);
}

Price CImageGuideInfo::GetPrice() const
{
    return Price::Read(GetValue(ProductKey::Price), GetValue(ProductKey::NetPrice));
}

void CImageGuideInfo::SetPrice(const Price &price)
{
    // Words take the place of the amount with tax under this key. The net price is written in
    // either case, empty when there is none.
    SetValue(ProductKey::Price, price.words.isEmpty() ? toText(price.withTax) : price.words);
    SetValue(ProductKey::NetPrice, toText(price.withoutTax));
}

int CImageGuideInfo::GetAttribute() const
{
    // A value under the key wins over the field of the same meaning.
    return FindKey(ProductKey::Attribute) < 0 ? attribute : ParseInt(GetValue(ProductKey::Attribute));
}

void CImageGuideInfo::SetFromDropItem(const CDropInfo &drop)
{
    // Null is stored as an empty text, so that a tag the record lacks still overwrites the former
    // product's value.
    const auto take = [&](QStringView key, const QString &value) { SetValue(key, value.isNull() ? u""_s : value); };
    kind = drop.GetKind();
    albumInfo = drop.GetValue(u"アルバム情報"_s);
    number = drop.GetValue(u"No"_s);
    albumPath = drop.GetValue(u"アルバムパス"_s);
    discInfo = drop.GetValue(u"CD情報"_s);
    attribute = drop.GetKindLessFive();
    keyId = drop.GetInt(u"KeyID"_s);
    searchType = drop.GetInt(u"SearchType"_s);
    for (const QStringView key : {ProductKey::Maker, ProductKey::PartNumber, ProductKey::Name, ProductKey::Spec})
        take(key, drop.GetValue(key.toString()));

    // Albums from before prices had a tax know only one. 0 means that it is open.
    const auto priceOf = [&drop](const QString &tag) {
        const QString price = drop.GetValue(tag);
        return price == "0"_L1 ? OpenPrice.toString() : price;
    };
    QString price = priceOf(u"税込価格"_s), net = priceOf(u"税抜価格"_s);
    if (price.isEmpty())
        price = priceOf(u"価格"_s);
    // Without a net price, a price marked as being without tax moves over to net. With one, a net
    // text that holds no amount moves to the empty price, where SetPrice keeps words.
    if (net.isEmpty() ? IsWithoutTax(price) : price.isEmpty() && !HasAmount(net))
        price.swap(net);
    SetPrice(Price::Read(price, net));
    take(ProductKey::SetModel, drop.GetValue(u"セット形名"_s));
    take(ProductKey::Quantity, drop.GetValue(u"数量"_s));
    take(ProductKey::Room, drop.GetValue(u"部屋名"_s));
    take(ProductKey::Comment, drop.GetCommentText());
    using namespace ProductKey;
    for (const QStringView key : {Role, RelatedPicture, SetOrder, ShowsProduct, Kind2, Kind, RelatedModel, Category,
                                  Drawing, SortItem, FileKey})
        take(key, drop.GetValue(key.toString()));
}

void CImageGuideInfo::Serialize(CArchive &ar)
{
    // Storing writes the newest layout, while loading skips what an older archive does not hold.
    // The order of the blocks is the file format.
    const auto since = [&](int first) { return ar.IsStoring() || ar.Version() >= first; };
    if (since(517))
        ar.Field<qint32>(kind).Field(albumInfo).Field(albumPath).Field(discInfo);
    if (since(519))
        ar.Field(label);
    if (since(525))
        ar.Field<qint32>(attribute).Field<qint32>(keyId).Field<qint32>(searchType);
    serializeTexts(ar, values);
    if (ar.IsLoading())
        for (QString &value : values)
            value.remove(QChar(7)); // the mark before brackets in drop records
    // Before 522 no keys are read, so the values belong by position to the keys that the object
    // already has.
    if (since(522))
        serializeTexts(ar, keys);
    if (since(524))
        serializeTexts(ar, extra);
}
