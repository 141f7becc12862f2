/*
 * Reads prices out of free Japanese text and works out what a number of pieces costs with and
 * without tax. findAmount picks the number that is the price and notes its sign, its tax and its
 * discounts; countYen turns digits into yen, and ReadYen joins the two for the functions below it
 * and for Price. Price keeps the yen of one piece, fractions included, and rounds only what it
 * returns for all pieces.
 */
#include "editor/frames/Price.h"

#include "editor/frames/ProductKeys.h"
#include "platform/Text.h"

#include <QRegularExpression>
#include <QStringList>

#include <cmath>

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
    // A tax mark behind a number counts only before a closing bracket or the end of the text. In
    // "35,000円（税込 38,500円）" it therefore goes to 38,500 and not to 35,000.
    static const QRegularExpression number(
        u"(?:税([込抜別])[みき]?(?:価格)?[\\s:：]*)?"
        u"([▲△]|(?<![\\d円])[-−－](?!\\s))?\\s*([¥￥\\\\])?\\s*([-−－▲△])?(\\d[\\d,，.万千]*+)(円)?"
        u"(\\s?[%％]|お?(?:値?引|割|得)|掛|\\s?(?:OFF|オフ))?"
        u"(?:[\\s（(]*税([込抜別])[みき]?(?=[）)]|$)|[+＋](税)|(\\p{L}))?"_s,
        QRegularExpression::UseUnicodePropertiesOption | QRegularExpression::CaseInsensitiveOption);
    // 値引 right behind a figure belongs to that figure: "15,000円 10%値引 13,500円" gives 13,500 as the
    // price, while in "15,000円 値引 1,500円" the 1,500 comes off.
    static const QRegularExpression reduces(u"(?<![\\d%％円])値引き?[\\s:：]*$"_s);
    // The numbers of the groups in the pattern above, in their order: a group added there moves
    // all behind it.
    enum Part { TaxBefore = 1, Sign, YenSign, SecondSign, Digits, Yen, Discount, TaxBehind, TaxToCome, Unit };
    // From weakest to strongest, because the loop compares them with <.
    enum Rank { Aside, Counted, Number, InYen, WithTax } best = Aside;
    std::optional<WrittenAmount> amount;
    for (const QRegularExpressionMatch &found : number.globalMatch(price)) {
        const auto has = [&](Part part) { return found.hasCaptured(part); };
        const QString tax = found.captured(TaxBefore) + found.captured(TaxBehind) + found.captured(TaxToCome);
        const QString before = price.left(found.capturedStart()).replace(u'（', u'(').replace(u'）', u')');
        // 税込 is asked first so that it wins inside an open bracket, too.
        const Rank rank = tax.startsWith(u'込')                     ? WithTax
                          : before.count(u'(') > before.count(u')') ? Aside
                          : has(YenSign) || has(Yen)                ? InYen
                          : has(Unit)                               ? Counted
                                                                    : Number;
        if (has(Discount))
            continue;
        const bool isLess = has(Sign) || has(SecondSign) || reduces.match(before).hasMatch();
        // A reduction joins the amount found so far and does not replace it. With no amount ahead
        // of it, a signed number is itself the price, below zero.
        if (amount && !amount->negative && isLess && rank != Aside && rank != Counted) {
            amount->discounts += price.mid(found.capturedStart(Digits));
            continue;
        }
        // Equal ranks pass, so the last one wins. It starts without the discounts of the one it
        // replaces.
        if (rank < best)
            continue;
        best = rank;
        amount = {price.mid(found.capturedStart(Digits)), has(Sign) || has(SecondSign),
                  !tax.isEmpty() && rank < WithTax};
    }
    static const QRegularExpression free(u"^(?:無料|無償|サービス)"_s); // brackets tell what it costs others
    return best == Aside && free.match(price).hasMatch() ? std::nullopt : amount;
}

// 万 and 千 multiply what has gathered since the last unit: "12万8,000円" is 12 × 10,000 + 8,000 =
// 128,000, and "1.5万" is 15,000. Any other character that is no digit, comma or first point ends
// the number.
double countYen(const QString &digits)
{
    double amount = 0, counted = 0; // "128万円", "12万8,000円", "9万8千円"
    double part = 0, place = 0;     // behind the point
    for (const QChar c : digits) {
        const int digit = c.digitValue();
        if (c == u'.' && place == 0) {
            place = 1;
            continue;
        }
        if (const int unit = c == u'万' ? 10'000 : c == u'千' ? 1'000 : 0) {
            counted += (amount + part) * unit;
            amount = part = place = 0;
            continue;
        }
        if (c == u',' || c == u'，')
            continue;
        if (digit < 0)
            break;
        if (place > 0)
            part += digit * (place /= 10);
        else
            amount = amount * 10 + digit;
    }
    // Hundreds of digits can reach infinity in a double; the limit brings them back.
    return std::min(amount + counted + part, double(mostYen));
}

qint64 wholeYen(double amount)
{
    // Clamped before the cast: converting a double beyond the range of qint64 is undefined.
    return qint64(std::clamp(std::round(amount), -double(mostYen), double(mostYen)));
}

} // namespace

std::optional<double> ReadYen(const QString &text)
{
    const std::optional<WrittenAmount> written = findAmount(text);
    if (!written)
        return {};
    double amount = countYen(written->digits);
    for (const QString &discount : written->discounts)
        amount -= countYen(discount);
    return written->negative ? -amount : amount;
}

qint64 AmountOf(const QString &text)
{
    return wholeYen(ReadYen(text).value_or(0));
}

bool IsWithoutTax(const QString &text)
{
    const std::optional<WrittenAmount> written = findAmount(text);
    return written && written->withoutTax;
}

QString FormatPrice(const QString &text)
{
    const std::optional<double> amount = ReadYen(text);
    return amount ? u'¥' + FormatIntWithCommas(wholeYen(*amount)) : text;
}

int PiecesOf(const QString &quantity)
{
    // Text without a number gives 0 here, and so one piece.
    return int(std::clamp<qint64>(AmountOf(quantity), 1, mostPieces));
}

// Whole percents divide exactly: no yen is lost to a rounded factor.
qint64 AmountWithoutTax(qint64 withTax, double taxRate)
{
    // Rounding up undoes the rounding down in Price::WithTax. At 10 percent, 909 becomes 999.9 and
    // so 999; back again, 999 is 908.18 and so 909.
    return qint64(std::ceil(double(withTax) * 100 / (100 + std::max(0.0, taxRate))));
}

Price Price::Read(const QString &withTax, const QString &withoutTax)
{
    const std::optional<double> yen = ReadYen(withTax);
    // Words in the place of the price with tax leave it open, even if the other text has a number.
    // An empty text does not.
    if (!yen && !withTax.isEmpty())
        return {.words = withTax};
    return {yen, ReadYen(withoutTax), {}};
}

qint64 Price::WithTax(int pieces, double taxRate) const
{
    // Multiplied before rounding: 10,000 typed for three pieces is kept as 3,333.33 each and comes
    // back as 10,000, not 9,999.
    if (withTax)
        return wholeYen(*withTax * pieces);
    return wholeYen(std::floor(double(WithoutTax(pieces, taxRate)) * (100 + std::max(0.0, taxRate)) / 100));
}

qint64 Price::WithoutTax(int pieces, double taxRate) const
{
    // Also taken when neither number is known, which gives 0 and keeps the two methods from
    // calling each other forever.
    if (withoutTax || !withTax)
        return wholeYen(withoutTax.value_or(0) * pieces);
    return AmountWithoutTax(WithTax(pieces, taxRate), taxRate);
}

void Price::Take(const QString &text, int pieces, bool isWithoutTax, double taxRate)
{
    const std::optional<double> typed = ReadYen(text);
    if (!typed) {
        *this = {.words = text.isEmpty() ? OpenPrice.toString() : text};
        return;
    }
    const double usual = 1 + std::max(0.0, taxRate) / 100, before = withTax.value_or(0), net = withoutTax.value_or(0);
    constexpr double rounded = 0.005; // by which whole yen may differ from their rate
    // Worked out before the old numbers are cleared. 1,080 with tax and 1,000 without give 1.08,
    // which is kept where 1.10 is usual. 0 means that the usual rate applies and the other number
    // stays unset.
    const double rate = before * net > 0 && std::abs(before / net - usual) > rounded ? before / net : 0;
    // Pieces must not be 0; PiecesOf gives at least 1.
    const double ofOne = std::round(*typed) / pieces;
    *this = {};
    (isWithoutTax ? withoutTax : withTax) = ofOne;
    if (rate > 0) // its own
        (isWithoutTax ? withTax : withoutTax) = isWithoutTax ? ofOne * rate : ofOne / rate;
}
