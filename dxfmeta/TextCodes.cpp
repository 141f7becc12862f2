/*
 * Translates the codes in drawing texts. ReplaceSpecialCodes() handles the %% signs alone.
 * ParagraphsOf() runs a FormatReader over the string, which yields lines of pieces with their
 * formats and replaces the %% signs as it finishes a piece. StripFormatCodes() builds on both and
 * keeps the bare text. ToFullWidth() and WidenEmptyBrackets() stand apart and know no codes.
 */
#include "dxfmeta/TextCodes.h"

#include "dxfmeta/DrawingFile.h"
#include "platform/Text.h"

#include <algorithm>

using namespace Qt::StringLiterals;

namespace dxf {

namespace {

// Reads the codes once from front to back. Characters gather in m_text under the current m_format,
// so a code that changes the format must call endPiece() first, or the text before it would take
// the new format too. The string is held by reference and has to outlive the reader.
class FormatReader
{
public:
    FormatReader(const QString &codes, double height)
        : m_codes(codes), m_height(height), m_lastValueEnd(codes.lastIndexOf(u';'))
    {}

    QList<TextLine> read()
    {
        while (m_at < m_codes.size()) {
            const QChar c = m_codes[m_at++];
            // A backslash or caret at the very end has no letter after it and stays as text.
            if (c == u'\\' && m_at < m_codes.size()) {
                code(m_codes[m_at++]);
            } else if (c == u'{') {
                // The text gathered so far goes on in the same piece, as the format has not
                // changed yet.
                m_outer << m_format;
            } else if (c == u'}') {
                endPiece();
                if (!m_outer.isEmpty())
                    m_format = m_outer.takeLast();
            } else if (c == u'^' && m_at < m_codes.size()) {
                control(m_codes[m_at++]);
            } else {
                m_text += c;
                continue;
            }
        }
        // Adds a line even for an empty string, so callers get at least one.
        endLine();
        return m_lines;
    }

private:
    void code(QChar c)
    {
        switch (c.unicode()) {
        case u'P':
        case u'N': // the next column
        case u'X':
            endLine();
            break;
        case u'~':
            m_text += QChar::Nbsp;
            break;
        case u'L':
        case u'l':
            endPiece();
            m_format.isUnderlined = c == u'L';
            break;
        case u'O':
        case u'o':
        case u'K':
        case u'k':
            break;
        case u'S':
            stack();
            break;
        case u'f':
        case u'F':
        case u'H':
        case u'W':
        case u'Q':
        case u'C':
        case u'c':
        case u'T':
        case u'A':
        case u'p':
            format(c);
            break;
        default:
            m_text += c; // \\, \{ and \}
        }
    }

    void control(QChar c)
    {
        if (c == u'J')
            endLine();
        else if (c == u'I' || c == u' ')
            m_text += c == u'I' ? u' ' : u'^';
        else if (c != u'M')
            m_text += QString(u'^') + c;
    }

    // Up to the semicolon; without one, the text is no format.
    std::optional<QString> value()
    {
        // Past the last semicolon there is nothing to find. This keeps indexOf() below from
        // returning -1 and spares a search through the rest of the text for each code.
        if (m_at > m_lastValueEnd)
            return std::nullopt;
        const qsizetype end = m_codes.indexOf(u';', m_at);
        const QString found = m_codes.mid(m_at, end - m_at);
        m_at = end + 1;
        return found;
    }

    void format(QChar kind)
    {
        const std::optional<QString> stated = value();
        if (!stated)
            return;
        endPiece();
        const double number = ParseDouble(*stated);
        if (kind == u'f') {
            const QStringList parts = stated->split(u'|');
            m_format.face = parts[0];
            m_format.isBold = parts.contains(u"b1"_s);
            m_format.isItalic = parts.contains(u"i1"_s);
        } else if (kind == u'H' && number > 0) {
            // With "2x" the current size is doubled, so a second "2x" inside the first gives 4;
            // with "5" and a height of 2.5 the size becomes 2.
            m_format.size = stated->endsWith(u'x', Qt::CaseInsensitive) ? m_format.size * number
                            : m_height > 0                              ? number / m_height
                                                                        : 1;
        } else if (kind == u'W' && number > 0) {
            m_format.width = number;
        } else if (kind == u'Q') {
            m_format.isItalic = int(number) != 0;
        } else if (kind == u'p') { // "i2,l4,qc": indents, then the alignment
            // In "i2,l4,qc" the q is at 6, so the c at 7 is looked up in "lcr" and gives 1. A
            // letter that is not in there gives -1, which leaves the alignment to the whole text.
            if (const qsizetype at = stated->indexOf(u'q') + 1; at > 0 && at < stated->size())
                m_format.alignment = int(u"lcr"_s.indexOf(stated->at(at)));
        } else if (kind == u'C') {
            m_format.color = number == 0 || number == 256 ? -1 : ColorIndexOf(std::clamp(int(number), 0, 255));
        } else if (kind == u'c') { // 0xBBGGRR
            const quint32 color = quint32(number);
            // The outer bytes change places: 255 is red here and becomes 0xFF0000.
            m_format.color = ColorIndexOfRgb((color & 255) << 16 | (color & 0xFF00) | (color >> 16 & 255));
        }
    }

    // Two texts above one another: "1/2", "1#2", "+0.1^ -0.2".
    void stack()
    {
        const std::optional<QString> stated = value();
        if (!stated)
            return;
        endPiece();
        // The first divider splits the text. Without one, all of it goes into the upper half and
        // the piece is Plain.
        const auto *const divider = std::ranges::find_if(*stated,
                                                         [](QChar c) { return c == u'^' || c == u'/' || c == u'#'; });
        const qsizetype at = divider - stated->constBegin();
        TextPiece piece{ReplaceSpecialCodes(stated->left(at)), m_format};
        piece.lower = ReplaceSpecialCodes(stated->mid(at + 1)).trimmed();
        piece.kind = at == stated->size()     ? TextPiece::Plain
                     : stated->at(at) == u'^' ? TextPiece::Deviations
                     : stated->at(at) == u'/' ? TextPiece::Fraction
                                              : TextPiece::Slanted;
        m_line << piece;
    }

    void endPiece()
    {
        if (!m_text.isEmpty())
            m_line << TextPiece{ReplaceSpecialCodes(std::exchange(m_text, {})), m_format};
    }

    void endLine()
    {
        endPiece();
        m_lines << std::exchange(m_line, {});
    }

    const QString &m_codes;
    const double m_height;
    const qsizetype m_lastValueEnd;
    qsizetype m_at = 0;
    TextFormat m_format;
    QList<TextFormat> m_outer;
    QString m_text;
    TextLine m_line;
    QList<TextLine> m_lines;
};

} // namespace

QString ReplaceSpecialCodes(const QString &text)
{
    if (!text.contains(u"%%"))
        return text;
    QString result;
    for (qsizetype i = 0; i < text.size(); ++i) {
        if (!QStringView(text).sliced(i).startsWith(u"%%")) {
            result += text[i];
            continue;
        }
        const QChar code = i + 2 < text.size() ? text[i + 2].toLower() : QChar();
        // Now at the code's letter, which the loop steps over. Letters without a branch, as in
        // %%u, vanish with it.
        i += 2;
        bool isNumber = false;
        if (code == u'c')
            result += u'φ';
        else if (code == u'd')
            result += u'°';
        else if (code == u'p')
            result += u'±';
        else if (code == u'%')
            result += u'%';
        else if (const ushort number = text.mid(i, 3).toUShort(&isNumber); isNumber && number > 31 && number < 256) {
            // In "%%065" the three digits give 65, which is A. Two places more and the loop's own
            // step pass them.
            result += QChar(number);
            i += 2;
        }
    }
    return result;
}

QString ToFullWidth(const QString &text)
{
    constexpr char16_t firstKana = 0xFF61, lastKana = 0xFF9F, toWide = 0xFEE0;
    QString wide;
    for (qsizetype i = 0; i < text.size(); ++i) {
        const char16_t c = text[i].unicode();
        if (c > u' ' && c <= u'~') {
            // A is 0x41 and becomes 0xFF21.
            wide += QChar(char16_t(c + toWide));
        } else if (c >= firstKana && c <= lastKana) { // with the mark that may follow
            qsizetype end = i + 1;
            while (end < text.size() && (text[end] == u'ﾞ' || text[end] == u'ﾟ'))
                ++end;
            // Normalised together, a kana and its sound mark become one character: ｶﾞ gives ガ.
            wide += text.mid(i, end - i).normalized(QString::NormalizationForm_KC);
            i = end - 1;
        } else {
            wide += c == u' ' ? QChar(u'　') : QChar(c);
        }
    }
    return wide;
}

QString WidenEmptyBrackets(const QString &text)
{
    QString rest = text;
    rest.remove(u'　').remove(u' ').remove(u'(').remove(u')');
    return rest == u"（）" ? QString(text).replace(u"（　"_s, u"（　　"_s) : text;
}

QList<TextLine> ParagraphsOf(const QString &codes, double height)
{
    return FormatReader(codes, height).read();
}

QString StripFormatCodes(const QString &text)
{
    const bool hasAlignment = text.startsWith(u"\\A") && text.size() > 3 && text[3] == u';';
    const QString plain = hasAlignment ? text.mid(4) : text;
    // A backslash alone is no proof of formats: "\Sample" stays whole, since no brace stands
    // before the backslash.
    if (!plain.contains(u"{\\"))
        return ReplaceSpecialCodes(plain);
    // The pieces have had their special codes replaced already. Another pass could change the
    // result: six percent signs and a c give %%c here, which would then turn into φ.
    QString result;
    for (const TextLine &line : ParagraphsOf(plain, 1)) {
        for (const TextPiece &piece : line)
            result += piece.text + piece.lower;
    }
    return result;
}

} // namespace dxf
