/*
 * Decodes 8-bit text by the font's character set and tells how long a character is from its first
 * byte. Both functions use the same table, and a set that is not in it counts as Japanese in both,
 * so splitting a text and decoding it agree.
 */
#include "platform/metafile/GdiCharsets.h"

#include "platform/Cp932.h"

#include <QStringDecoder>

namespace GdiCharset {

namespace {

constexpr int Korean = 129, SimplifiedChinese = 134, TraditionalChinese = 136;

struct Page
{
    int charset;
    const char *name;
};
constexpr Page pages[] = {
    {Western, "windows-1252"}, {Korean, "windows-949"}, {SimplifiedChinese, "GBK"}, {TraditionalChinese, "Big5"},
    {161, "windows-1253"},     {162, "windows-1254"},   {163, "windows-1258"},      {177, "windows-1255"},
    {178, "windows-1256"},     {186, "windows-1257"},   {204, "windows-1251"},      {222, "windows-874"},
    {238, "windows-1250"},
};

} // namespace

QString decode(QByteArrayView bytes, int charset)
{
    const auto page = std::find_if(std::begin(pages), std::end(pages), [=](Page p) { return p.charset == charset; });
    if (page == std::end(pages))
        return Cp932::decode(bytes);
    // Plain ASCII needs no decoder. Latin-1 also steps in below when Qt has no codec of that name.
    if (std::ranges::all_of(bytes, [](char c) { return uchar(c) < 0x80; }))
        return QString::fromLatin1(bytes);
    QStringDecoder decoder(page->name);
    return decoder.isValid() ? QString(decoder.decode(bytes)) : QString::fromLatin1(bytes);
}

int bytesOf(uchar first, int charset)
{
    const auto within = [first](int low, int high) { return first >= low && first <= high; };
    switch (charset) {
    case Korean:
    case SimplifiedChinese:
    case TraditionalChinese:
        return within(0x81, 0xFE) ? 2 : 1;
    default:
        break;
    }
    // Other listed sets take one byte. 0xB1 is thus a whole character in a Japanese text, but the
    // first of two in a Korean one.
    const bool oneByte = std::any_of(std::begin(pages), std::end(pages), [=](Page p) { return p.charset == charset; });
    return !oneByte && (within(0x81, 0x9F) || within(0xE0, 0xFC)) ? 2 : 1;
}

} // namespace GdiCharset
