/*
 * Decides between which characters a Japanese line may end, and which characters are half as wide
 * as the others. canBreakBetween looks both neighbours up in fixed tables; to keep words whole it
 * also relies on isHalfWidth, which goes by the length in code page 932.
 */
#include "imaging/text/Kinsoku.h"

#include "platform/Cp932.h"

#include <QSet>

using namespace Qt::StringLiterals;

namespace {

QSet<char32_t> characters(const QString &text)
{
    const auto codes = text.toUcs4();
    return {codes.begin(), codes.end()};
}

// The table holds the ASCII part. Beyond it half-width letters such as é count too, but kanji,
// though letters as well, do not.
bool isWordPart(char32_t code)
{
    return IsInKinsokuTable(KinsokuTable::Word, code) || (code >= 0xC0 && QChar::isLetter(code) && isHalfWidth(code));
}

} // namespace

bool IsInKinsokuTable(KinsokuTable table, char32_t code)
{
    // Behind the +: the same signs as other keyboards enter them.
    static const QSet<char32_t> tables[] = {
        characters(u"、。，．・：；？！゛゜ヽヾゝゞ々ー’”）〕］｝〉》」』】°‰′″℃￠％ぁぃぅぇぉっゃゅょゎァィゥェォッャ"
                   u"ュョヮヵヶ"
                   u"!%),.:;?]}｡｣､･ｧｨｩｪｫｬｭｮｯｰﾞﾟ"_s),
        characters(u"‘“（〔［｛〈《「『【￥＄$([\\{｢￡"_s + u"¥£"_s),
        characters(u"ABCDEFGHIJKLMNOPQRSTUVWXYZabcdefghijklmnopqrstuvwxyz1234567890,.:;<>?\\*-=^~!\"#$%&'@/+￠％"_s),
        characters(u"、。，．､｡,."_s),
    };
    // The sets stand in the order of the enum, whose value is the index.
    return tables[int(table)].contains(code);
}

bool canBreakBetween(char32_t before, char32_t after)
{
    // A blank stays with the character before it, and the break may come behind it. 12,000 stays
    // whole because digits and comma are all word parts.
    return after != ' ' && !IsInKinsokuTable(KinsokuTable::NotAtStart, after) &&
           !IsInKinsokuTable(KinsokuTable::NotAtEnd, before) && !(isWordPart(before) && isWordPart(after));
}

bool isHalfWidth(char32_t code)
{
    if (code < 0x80)
        return true;
    const QString text = QString::fromUcs4(&code, 1);
    if (Cp932::canEncode(text))
        return Cp932::encode(text).size() == 1;
    return code < 0x1100; // from Hangul on, scripts are wide
}
