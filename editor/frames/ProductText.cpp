#include "editor/frames/ProductText.h"

#include "editor/document/ProfileInfo.h"
#include "editor/frames/ImageGuideBox.h"
#include "platform/Text.h"

#include <QRegularExpression>

#include <cmath>
#include <optional>

using namespace Qt::StringLiterals;

namespace {

struct WrittenAmount
{
    QString digits; // and all behind them
    bool negative = false, withoutTax = false;
    QStringList discounts = {}; // "268,000円 ▲18,000円"
};

// The price itself in a text such as "10%引き 241,200円", "268,000円 → 241,200円" or "定価 36,000円（1脚）": the last
// one with tax, else the last one in yen, else the last number that counts nothing. Brackets explain it, discounts are
// none.
std::optional<WrittenAmount> findAmount(const QString &text)
{
    constexpr int longest = 1000; // a whole page of numbers or spaces would take minutes
    const QString price = text.simplified().left(longest);
    static const QRegularExpression number(
        u"(?:税([込抜別])[みき]?(?:価格)?[\\s:：]*)?"
        u"([▲△]|(?<![\\d円])[-−－](?!\\s))?\\s*([¥￥\\\\])?\\s*([-−－▲△])?(\\d[\\d,，.万千]*+)(円)?"
        u"(\\s?[%％]|お?(?:値?引|割|得)|掛|\\s?(?:OFF|オフ))?"
        u"(?:[\\s（(]*税([込抜別])[みき]?(?=[）)]|$)|[+＋](税)|(\\p{L}))?"_s,
        QRegularExpression::UseUnicodePropertiesOption | QRegularExpression::CaseInsensitiveOption);
    static const QRegularExpression reduces(u"(?<![\\d%％円])値引き?[\\s:：]*$"_s);
    enum Part { TaxBefore = 1, Sign, YenSign, SecondSign, Digits, Yen, Discount, TaxBehind, TaxToCome, Unit };
    enum Rank { Aside, Counted, Number, InYen, WithTax } best = Aside;
    std::optional<WrittenAmount> amount;
    for (const QRegularExpressionMatch &found : number.globalMatch(price)) {
        const auto has = [&](Part part) { return found.hasCaptured(part); };
        const QString tax = found.captured(TaxBefore) + found.captured(TaxBehind) + found.captured(TaxToCome);
        const QString before = price.left(found.capturedStart()).replace(u'（', u'(').replace(u'）', u')');
        const Rank rank = tax.startsWith(u'込')                     ? WithTax
                          : before.count(u'(') > before.count(u')') ? Aside
                          : has(YenSign) || has(Yen)                ? InYen
                          : has(Unit)                               ? Counted
                                                                    : Number;
        if (has(Discount))
            continue;
        const bool isLess = has(Sign) || has(SecondSign) || reduces.match(before).hasMatch();
        if (amount && !amount->negative && isLess && rank != Aside && rank != Counted) {
            amount->discounts += price.mid(found.capturedStart(Digits));
            continue;
        }
        if (rank < best)
            continue;
        best = rank;
        amount = {price.mid(found.capturedStart(Digits)), has(Sign) || has(SecondSign),
                  !tax.isEmpty() && rank < WithTax};
    }
    static const QRegularExpression free(u"^(?:無料|無償|サービス)"_s); // brackets tell what it costs others
    return best == Aside && free.match(price).hasMatch() ? std::nullopt : amount;
}

qint64 countYen(const QString &digits, int pieces)
{
    qint64 amount = 0, counted = 0; // "128万円", "12万8,000円", "9万8千円"
    double part = 0, place = 0;     // behind the point
    for (const QChar c : digits) {
        const int digit = c.digitValue();
        if (c == u'.' && place == 0) {
            place = 1;
            continue;
        }
        if (const int unit = c == u'万' ? 10'000 : c == u'千' ? 1'000 : 0) {
            counted = std::min(counted + amount * unit + qRound64(part * unit), mostYen);
            amount = 0;
            part = place = 0;
            continue;
        }
        if (c == u',' || c == u'，')
            continue;
        if (digit < 0)
            break;
        if (place > 0)
            part += digit * (place /= 10);
        else
            amount = std::min(amount * 10 + digit, mostYen);
    }
    amount = std::min(amount + counted, mostYen);
    return amount > mostYen / std::max(pieces, 1) ? mostYen : amount * pieces + qRound64(part * pieces);
}

} // namespace

qint64 AmountOf(const QString &price, int pieces)
{
    const std::optional<WrittenAmount> written = findAmount(price);
    if (!written)
        return 0;
    qint64 amount = countYen(written->digits, pieces);
    for (const QString &discount : written->discounts)
        amount -= countYen(discount, pieces);
    return written->negative ? -amount : amount;
}

int PiecesOf(const QString &quantity)
{
    return int(std::clamp<qint64>(AmountOf(quantity), 1, mostPieces));
}

QString MultiplyPriceText(const QString &price, int n)
{
    return HasAmount(price) ? FormatIntWithCommas(AmountOf(price, n)) : price;
}

QString FormatPrice(const QString &price)
{
    return HasAmount(price) ? u'¥' + FormatIntWithCommas(AmountOf(price)) : price;
}

bool HasAmount(const QString &price)
{
    return findAmount(price).has_value();
}

bool IsWithoutTax(const QString &price)
{
    const std::optional<WrittenAmount> written = findAmount(price);
    return written && written->withoutTax;
}

QString NetPriceOf(const QString &price, const QString &netPrice, double taxRate)
{
    if (HasAmount(netPrice) || !HasAmount(price))
        return netPrice;
    return QString::number(qint64(std::ceil(double(AmountOf(price)) / (1 + std::max(0.0, taxRate) / 100))));
}

QString PriceOf(const CImageGuideInfo &product, double taxRate)
{
    const QString price = product.GetPrice(), net = product.GetValue(ProductKey::NetPrice);
    if (!price.isEmpty() || !HasAmount(net))
        return price;
    return QString::number(qint64(std::floor(double(AmountOf(net)) * (100 + std::max(0.0, taxRate)) / 100)));
}

QString NetPriceText(const CImageGuideInfo &product, double taxRate, int pieces)
{
    if (product.GetPrice() == OpenPrice)
        return {};
    const QString net = NetPriceOf(product.GetPrice(), product.GetValue(ProductKey::NetPrice), taxRate);
    return net.isEmpty() || net == OpenPrice ? net : u"(税抜)"_s + FormatPrice(MultiplyPriceText(net, pieces));
}

// Nothing is known about the price without tax when the other one is open.
QString ProductRow::TotalNetPrice() const
{
    return price == OpenPrice ? price : MultiplyPriceText(netPrice, quantity);
}

QString ProductRow::UnitNetPrice() const
{
    return price == OpenPrice ? price : MultiplyPriceText(netPrice, 1);
}

QString ProductRow::Header()
{
    return u"部品ID,区分,メーカー名,品番,品名,部屋名,数量,税込単価,税抜単価,税込価格,税抜価格"_s;
}

QStringList ProductRow::GetFields() const
{
    return {QString::number(number),   mark,        maker,          partNumber,   name,           room,
            QString::number(quantity), UnitPrice(), UnitNetPrice(), TotalPrice(), TotalNetPrice()};
}

// However they are written.
bool HaveSamePrice(const ProductRow &a, const ProductRow &b)
{
    constexpr int parts = 1000; // of a yen
    return a.UnitPrice() == b.UnitPrice() && AmountOf(a.price, parts) == AmountOf(b.price, parts);
}

ProductRow GetProductRow(const CDrawPart &frame, int number)
{
    ProductRow row;
    row.number = number;
    row.maker = frame.GetMakerName();
    row.partNumber = frame.GetPartNumber();
    row.name = frame.GetProductName();
    row.price = frame.GetPriceText();
    row.netPrice = frame.GetUnit();
    if (const auto *balloon = dynamic_cast<const CImageBalloon *>(&frame)) {
        const auto take = [&](QStringView key, QString &field) {
            if (const QString value = balloon->GetGuideInfo().GetValue(key); !value.isEmpty())
                field = value;
        };
        take(ProductKey::Maker, row.maker);
        take(ProductKey::PartNumber, row.partNumber);
        take(ProductKey::Name, row.name);
        if (const QString price = PriceOf(balloon->GetGuideInfo(), frame.Options().taxRate); !price.isEmpty())
            row.price = price;
        take(ProductKey::NetPrice, row.netPrice);
        if (!balloon->GetGuideInfo().GetPrice().isEmpty()) // its caption only repeats what follows from that
            row.netPrice = balloon->GetGuideInfo().GetValue(ProductKey::NetPrice);
    }
    row.netPrice = NetPriceOf(row.price, row.netPrice, frame.Options().taxRate);
    if (const auto *box = dynamic_cast<const CImageGuideBox *>(&frame)) {
        row.quantity = box->GetQuantity();
        row.room = box->GetRoomName().isEmpty() ? box->GetPartData().inserted : box->GetRoomName();
        row.mark = box->GetMarkNumber() < 0 ? QString() : QString::number(box->GetMarkNumber());
    }
    return row;
}
