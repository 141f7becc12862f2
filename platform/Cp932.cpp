/*
 * Converts between UTF-16 text and code page 932, and picks the encoding of whole text files.
 * Decoding looks up lead and trail byte in the table; encoding uses the reverse table, which
 * codes() builds once on first use. Both directions must agree on the bytes that stand alone
 * outside the table, or these would not survive a round trip.
 */
#include "platform/Cp932.h"

#include "platform/Cp932Table.h"

#include <QStringConverter>

#include <array>
#include <vector>

namespace {

constexpr int trailCount = 189;

// The 60 rows of the table: lead bytes 81 to 9F, then E0 to FC.
int rowOf(uchar lead)
{
    if (lead >= 0x81 && lead <= 0x9F)
        return lead - 0x81;
    return lead >= 0xE0 && lead <= 0xFC ? lead - 0xE0 + 31 : -1;
}

int leadOf(int row)
{
    return row < 31 ? row + 0x81 : row - 31 + 0xE0;
}

// From character to code, 0 = none. Where a character has several codes, the vendor rows ED and EE come last.
const std::vector<char16_t> &codes()
{
    static const std::vector<char16_t> table = [] {
        std::vector<char16_t> codes(0x10000);
        for (int pass = 0; pass < 2; ++pass) {
            for (int row = 0; row < 60; ++row) {
                const int lead = leadOf(row);
                if ((lead == 0xED || lead == 0xEE) != (pass == 1))
                    continue;
                for (int i = 0; i < trailCount; ++i) {
                    const char16_t c = cp932Table[row][i];
                    // The first code found stays, so within a pass the lowest lead byte wins.
                    if (c && !codes[c])
                        codes[c] = char16_t(lead << 8 | (i + 0x40));
                }
            }
        }
        for (char16_t c = 1; c <= 0x80; ++c)
            codes[c] = c;
        for (int i = 0xA1; i <= 0xDF; ++i)
            codes[0xFF61 + i - 0xA1] = char16_t(i);
        // A0 and FD to FF have no character of their own; private-use characters U+F8F0 to U+F8F3
        // carry them, as in decode().
        codes[0xF8F0] = 0xA0;
        for (int i = 0xFD; i <= 0xFF; ++i)
            codes[0xF8F1 + i - 0xFD] = char16_t(i);
        // This must follow the filling above, since it copies finished entries: U+2212 gets the
        // code of U+FF0D, 817C.
        for (const auto &[alike, taken] :
             {std::array<char16_t, 2>{0x2212, 0xFF0D}, {0x301C, 0xFF5E}, {0x2014, 0x2015}, {0x2016, 0x2225}})
            codes[alike] = codes[taken];
        return codes;
    }();
    return table;
}

} // namespace

QByteArray Cp932::encode(QStringView text, bool *lost)
{
    return encodeCut(text, std::numeric_limits<int>::max(), lost);
}

QByteArray Cp932::encodeCut(QStringView text, int maxBytes, bool *lost)
{
    if (lost)
        *lost = false;
    const auto &table = codes();
    QByteArray bytes;
    bytes.reserve(std::min<qsizetype>(text.size() * 2, maxBytes));
    for (qsizetype i = 0; i < text.size(); ++i) {
        const char16_t c = text[i].unicode();
        char16_t code = table[c];
        // The null character also has 0 in the table but is valid, and is written as a zero byte.
        if (!code && c) {
            code = '?';
            if (lost)
                *lost = true;
            // Skips the second half of a surrogate pair, so that one character gives one "?".
            if (QChar::isHighSurrogate(c) && i + 1 < text.size() && text[i + 1].isLowSurrogate())
                ++i;
        }
        // Tested before either byte is written, so a two-byte code is not split: a limit of 5
        // takes two such codes and stops at 4 bytes.
        if (bytes.size() + (code > 0xFF ? 2 : 1) > maxBytes)
            break;
        if (code > 0xFF)
            bytes += char(code >> 8);
        bytes += char(code & 0xFF);
    }
    return bytes;
}

bool Cp932::canEncode(QStringView text)
{
    const auto &table = codes();
    return std::ranges::all_of(text, [&](QChar c) { return c.isNull() || table[c.unicode()]; });
}

QString Cp932::decode(QByteArrayView bytes)
{
    // Each turn takes at least one byte and writes one character, so the text cannot outgrow this
    // size.
    QString text(bytes.size(), Qt::Uninitialized);
    QChar *out = text.data();
    const auto *p = reinterpret_cast<const uchar *>(bytes.data());
    const uchar *end = p + bytes.size();
    while (p < end) {
        const uchar lead = *p++;
        char16_t c = lead;
        if (lead >= 0xA1 && lead <= 0xDF)
            c = char16_t(0xFF61 + lead - 0xA1);
        else if (lead == 0xA0)
            c = 0xF8F0;
        else if (lead >= 0xFD)
            c = char16_t(0xF8F1 + lead - 0xFD);
        else if (const int row = rowOf(lead); row >= 0) {
            const int trail = p < end && *p >= 0x40 && *p <= 0xFC ? *p - 0x40 : -1;
            // The trail byte is taken only when the pair is a character. Otherwise it is read
            // again by itself: 82 0A gives U+FFFD and keeps the line break.
            c = trail >= 0 ? cp932Table[row][trail] : 0;
            if (c)
                ++p;
            else
                c = QChar::ReplacementCharacter;
        }
        *out++ = QChar(c);
    }
    text.truncate(out - text.constData());
    return text;
}

QString DecodeText(const QByteArray &bytes)
{
    const auto marked = QStringConverter::encodingForData(bytes);
    QStringDecoder decoder(marked.value_or(QStringConverter::Utf8)); // a character cut at the end is no fault
    const QString text = decoder(bytes);
    // A mark settles the encoding even if the text has faults. Without one, a single UTF-8 fault
    // sends all the bytes to code page 932.
    return marked || !decoder.hasError() ? text : Cp932::decode(bytes);
}

QByteArray EncodeText(const QString &text)
{
    bool lost = false;
    const QByteArray bytes = Cp932::encode(text, &lost);
    // The mark lets DecodeText() recognise UTF-8 at once; code page 932 is written without one.
    return lost ? "\xEF\xBB\xBF" + text.toUtf8() : bytes;
}
