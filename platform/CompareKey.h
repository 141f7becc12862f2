#pragma once

#include <QString>

// How texts are compared wherever the suite names things: without width, without case, without
// blanks at the end. "ＡＢＣ ", "ABC" and "abc" are one name; "①" is not "1", hiragana not katakana.
QString CompareKey(const QString &text);

inline bool SameText(const QString &a, const QString &b)
{
    return a == b || CompareKey(a) == CompareKey(b);
}

// For sorting names as people count: "IMG_2" before "IMG_10". Keys of texts that begin alike, up to a sign that is no
// digit, begin alike too.
QString OrderKey(const QString &text);
// Whether a stands before b where people count. Different texts are never equal.
bool ComesBefore(const QString &a, const QString &b);

// What a search value finds inside a text, as a pattern for GLOB over CompareKey(text): "*" stands for any
// text, "?" for one character, "#" for a digit, every other sign for itself.
QString ComparePattern(const QString &value);
