#pragma once

#include <QDate>
#include <QString>
#include <QStringList>

// Numbers and lists in texts that programs and users write.

// The number at the beginning of a text, as stored settings and records are read: "12mm" is 12, "mm" is 0.
int ParseInt(QStringView text);
double ParseDouble(QStringView text);

QString FormatIntWithCommas(qint64 number); // -1234567 becomes "-1,234,567"
// Whether a user typed a number: digits, one point, a minus in front, commas at every third digit if at all.
bool IsValidNumberText(QStringView text);

// Full-width digits, signs and points made half-width; all else stays.
QString NormalizeDigits(QString text);

// A day as people write it: 2027/1/5, 2027-01-05, 2027.1.5, 2027年1月5日 or 20270105. Invalid where it is none.
QDate ReadDate(const QString &text);

// The parts between the separators without blanks around them. A last part that is empty counts as none.
QStringList SplitString(QStringView text, QChar separator);
