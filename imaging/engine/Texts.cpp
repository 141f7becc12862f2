/*
 * Reads a tab-separated table of captions and answers from it by number or by wording. The
 * constructor fills three hashes, one by number and one for each direction of translation, and the
 * lookups only read them afterwards.
 */
#include "imaging/engine/Texts.h"

#include "platform/Folders.h"
#include "platform/WriteFile.h"

using namespace Qt::StringLiterals;

namespace engine {

const TextTable &TextTable::shared()
{
    static const TextTable table(Folders::data(u"retouch/texts.tsv"_s));
    return table;
}

// Undoes the escapes of a field: backslash and n become a line break, a doubled backslash a single
// one, and a backslash at the very end stays.
static QString plain(QStringView field)
{
    QString text;
    for (qsizetype i = 0; i < field.size(); ++i) {
        if (field[i] != u'\\' || i + 1 == field.size()) {
            text += field[i];
            continue;
        }
        const QChar next = field[++i];
        text += next == u'n' ? u'\n' : next == u'r' ? u'\r' : next;
    }
    return text;
}

TextTable::TextTable(const QString &path)
{
    // A file that cannot be read leaves the table empty, so translated() hands back what it was
    // given.
    const QString content = QString::fromUtf8(ReadFile(path).value_or({}));
    for (const QStringView line : QStringView(content).split(u'\n').mid(1)) {
        const auto fields = line.split(u'\t');
        if (fields.size() < 3)
            continue;
        const Caption caption{plain(fields[1]), plain(fields[2])};
        // With a repeated number the last line wins, but with a repeated wording the first
        // translation stays.
        m_texts.insert(fields[0].toString(), caption);
        if (!m_toEnglish.contains(caption.japanese))
            m_toEnglish.insert(caption.japanese, caption.english);
        if (!m_toJapanese.contains(caption.english))
            m_toJapanese.insert(caption.english, caption.japanese);
    }
}

QList<int> TextTable::errorCodes() const
{
    QList<int> codes;
    for (auto at = m_texts.keyBegin(); at != m_texts.keyEnd(); ++at)
        if (bool whole = false; at->startsWith(u'E'))
            if (const int code = QStringView(*at).mid(1).toInt(&whole); whole)
                codes += code;
    return codes;
}

QString TextTable::translated(const QString &text, Language from, Language to) const
{
    if (from == to)
        return text;
    return (to == Language::English ? m_toEnglish : m_toJapanese).value(text, text);
}

} // namespace engine
