/*
 * Turns the text of drop records into tag and value pairs and back, and answers questions about
 * them. Parse() or AddItem() fills the list, GetValue() looks a tag up, and GetInt(), GetScale()
 * and the yes-or-no questions build on that. Since GetValue() is virtual, they see the values as
 * CDropInfoEx has shortened them. The last three functions carry the text through QMimeData as
 * UTF-8 under one format name.
 */
#include "platform/DropInfo.h"

#include "platform/Text.h"

#include <QMimeData>

using namespace Qt::StringLiterals;

namespace {

const QString recordType = u"application/x-board-items"_s;
constexpr QChar bracketMark = u'\a'; // makes the bracket after it an ordinary character

bool isBracket(QChar c)
{
    return c == u'<' || c == u'>';
}

bool sameTag(const QString &a, const QString &b)
{
    return a.compare(b, Qt::CaseInsensitive) == 0;
}

QString escaped(const QString &value)
{
    QString text;
    for (const QChar c : value) {
        if (isBracket(c))
            text += bracketMark;
        text += c;
    }
    return text;
}

// Specifications and information fields begin with the number of their kind: "0,白" is "白".
QString withoutPrefix(const QString &value)
{
    // The second character alone decides, so "12,5" stays whole. A null text stays null, which
    // keeps an absent tag recognizable.
    return value.size() > 1 && value[1] == u',' ? value.mid(2) : value;
}

} // namespace

bool CDropInfo::Parse(const QString &text)
{
    RemoveAll();
    enum { Outside, Tag, Value } place = Outside;
    QString piece;
    const auto closeValue = [&] {
        // Text before the first tag and a tag that is never closed are dropped here: "<a<b>" gives
        // the one tag "b".
        if (place == Value)
            m_items.back().value = piece;
        piece.clear();
    };
    for (qsizetype i = 0; i < text.size(); ++i) {
        const QChar c = text[i];
        // Asked before the plain brackets, or a marked one would open or close a tag.
        if (c == bracketMark && i + 1 < text.size() && isBracket(text[i + 1])) {
            piece += text[++i];
        } else if (c == u'<') {
            closeValue();
            place = Tag;
        } else if (c == u'>' && place == Tag) {
            m_items.push_back({piece, {}});
            piece.clear();
            place = Value;
        } else if (c != bracketMark && c != u'\x01') {
            piece += c;
        }
    }
    closeValue();
    return !m_items.empty();
}

void CDropInfo::AddItem(const QString &tag, const QString &value)
{
    QString clean = value;
    // GetText() sets the marks anew, so a stored value has none.
    clean.remove(bracketMark).remove(u'\x01');
    m_items.push_back({tag, clean});
}

QString CDropInfo::GetValue(const QString &tag) const
{
    const auto found = std::ranges::find_if(m_items, [&](const CDropItem &item) { return sameTag(item.tag, tag); });
    if (found == m_items.end())
        return {};
    // A tag that is there without a value gives an empty text that is not null; GetInt() tells it
    // from an absent one by that.
    return found->value.isNull() ? u""_s : found->value;
}

QString CDropInfoEx::GetValue(const QString &tag) const
{
    return withoutPrefix(CDropInfo::GetValue(tag));
}

int CDropInfo::GetInt(const QString &tag) const
{
    const QString value = GetValue(tag);
    return value.isNull() ? -1 : ParseInt(value);
}

bool CDropInfo::IsLinked() const
{
    return sameTag(GetValue(u"リンクフラグ"_s), u"TRUE"_s);
}

bool CDropInfo::IsFitToPaperResolution() const
{
    return sameTag(GetValue(u"用紙解像度に合わせる"_s), u"TRUE"_s);
}

double CDropInfo::GetScale() const
{
    const QString value = GetValue(u"縮尺"_s);
    // Leaves out the first two characters, "1/" of "1/50", and reads 50.
    return value.size() > 2 ? ParseDouble(QStringView(value).mid(2)) : -1;
}

bool CDropInfo::HasScale() const
{
    return !GetValue(u"縮尺"_s).isEmpty();
}

QString CDropInfo::GetText() const
{
    QString text;
    for (const CDropItem &item : m_items)
        text += u'<' + escaped(item.tag) + u'>' + escaped(item.value);
    return text;
}

QString CDropInfo::GetCommentText() const
{
    const QString value = GetValue(u"Comment"_s);
    QString text;
    bool quoted = false;
    for (qsizetype i = 0; i < value.size(); ++i) {
        if (value[i] != u'"') {
            text += value[i];
            continue;
        }
        // A closing quote breaks the line unless it is the last character; an opening one adds
        // nothing. "one"two"three" becomes one, a line break and twothree.
        quoted = !quoted;
        if (!quoted && i + 1 < value.size())
            text += "\r\n"_L1;
    }
    return text;
}

bool HasDropText(const QMimeData &data)
{
    return data.hasFormat(recordType);
}

QString DropTextOf(const QMimeData &data)
{
    return QString::fromUtf8(data.data(recordType));
}

void SetDropText(QMimeData &data, const QString &records)
{
    data.setData(recordType, records.toUtf8());
}
