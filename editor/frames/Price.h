#pragma once

#include <QString>

#include <optional>

// What one piece of a product costs, in yen. Texts of albums and users are read once, where they come in.
struct Price
{
    // Parts of a yen where somebody typed what several pieces cost.
    std::optional<double> withTax = {}, withoutTax = {};
    QString words; // in the place of numbers: the price is open

    // As albums and records have them. Text without a number leaves the price open.
    static Price Read(const QString &withTax, const QString &withoutTax);
    bool IsKnown() const { return withTax || withoutTax; }

    // Of a number of pieces. Where only one of the two is known, the other follows by the rate, in percent: tax is
    // worked out once, from what all pieces cost. 0 when the price is open.
    qint64 WithTax(int pieces, double taxRate) const;
    qint64 WithoutTax(int pieces, double taxRate) const;

    // Somebody says what all pieces cost. The other number follows, at another rate than usual where the product has
    // one. Text without a number leaves the price open, in these words.
    void Take(const QString &text, int pieces, bool isWithoutTax, double taxRate);

    bool operator==(const Price &) const = default;
};

// What an amount with tax leaves without it.
qint64 AmountWithoutTax(qint64 withTax, double taxRate);

// "￥12,800円" and "10%引き 12,800円" are 12800, "▲5,000" is less than nothing. None in "オープン価格" or "10%引き".
std::optional<double> ReadYen(const QString &text);
qint64 AmountOf(const QString &text); // 0 without one
inline bool HasAmount(const QString &text)
{
    return ReadYen(text).has_value();
}
bool IsWithoutTax(const QString &text); // "35,000円（税抜）"
// Larger amounts stop here: sums of whole boards stay exact.
inline constexpr qint64 mostYen = 99'999'999'999'999;

// As people read it: "38500" becomes "¥38,500". A text without a number stays.
QString FormatPrice(const QString &text);

// A quantity as albums and users write it: "× 1,200" is 1200. At least one.
int PiecesOf(const QString &quantity);
inline constexpr int mostPieces = 9999;
