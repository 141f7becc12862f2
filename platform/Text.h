#pragma once

#include <QString>
#include <QStringList>

// Numbers and lists in texts that programs and users write.

// The number at the beginning of a text, as stored settings and records are read: "12mm" is 12, "mm" is 0.
int ParseInt(QStringView text);
double ParseDouble(QStringView text);

QString FormatIntWithCommas(qint64 number); // -1234567 becomes "-1,234,567"
inline QString IntToCommaText(qint64 number)
{
    return FormatIntWithCommas(number);
}
// Whether a user typed a number: digits, one point, a minus in front, commas at every third digit if at all.
bool IsValidNumberText(QStringView text);
// The number of a text that IsValidNumberText accepts, commas or not.
double ParseNumberText(const QString &text);

// A decimal number as file and search fields take it: "-", digits and one point, each of them optional.
bool IsDecimalText(QStringView text);
bool IsDecimalTextAnyWidth(QStringView text); // "－１２．５" too
// Full-width digits, signs and points made half-width; all else stays.
QString NormalizeDigits(QString text);
// Without blanks at its ends, the full-width ones included. Nothing else changes.
QString TrimSpaces(const QString &text);

double RoundToPrecision(double value, int digits);

// 16.16 fixed point.
int DoubleToFixed16(double value); // truncates
double Fixed16ToDouble(int value);

// Everything up to the separator goes to token, the rest stays in text. False when text holds only blanks.
bool NextToken(QStringView &text, QChar separator, QString &token);
// The parts between the separators without blanks around them. A last part that is empty counts as none.
QStringList SplitString(QStringView text, QChar separator);
