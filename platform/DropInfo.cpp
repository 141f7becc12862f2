#include "platform/DropInfo.h"

#include "platform/Text.h"

#include <QMimeData>

#include <algorithm>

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
    return value.size() > 1 && value[1] == u',' ? value.mid(2) : value;
}

// The part of an album path below the folder of the units.
QString belowUnits(const QString &albumPath)
{
    for (const QString &folder : {u"\\ユニット\\部位別\\"_s, u"\\ユニット\\"_s}) {
        const qsizetype at = albumPath.indexOf(folder);
        if (at >= 0)
            return albumPath.mid(at + folder.size());
    }
    return albumPath;
}

} // namespace

bool CDropInfo::Parse(const QString &text)
{
    RemoveAll();
    enum { Outside, Tag, Value } place = Outside;
    QString piece;
    const auto closeValue = [&] {
        if (place == Value)
            m_items.back().value = piece;
        piece.clear();
    };
    for (qsizetype i = 0; i < text.size(); ++i) {
        const QChar c = text[i];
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
    clean.remove(bracketMark).remove(u'\x01');
    m_items.push_back({tag, clean});
}

QString CDropInfo::GetValue(const QString &tag) const
{
    const auto found = std::find_if(m_items.begin(), m_items.end(),
                                    [&](const CDropItem &item) { return sameTag(item.tag, tag); });
    if (found == m_items.end())
        return {};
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
        quoted = !quoted;
        if (!quoted && i + 1 < value.size())
            text += "\r\n"_L1;
    }
    return text;
}

QString CDropInfo::GetLinesAfterPrice() const
{
    auto item = std::find_if(m_items.begin(), m_items.end(),
                             [](const CDropItem &each) { return sameTag(each.tag, u"税抜価格"_s); });
    QStringList lines;
    for (; item != m_items.end() && ++item != m_items.end();) {
        const QString value = withoutPrefix(item->value);
        if (!value.isEmpty())
            lines << value;
    }
    QString text = lines.join("\r\n"_L1);
    while (text.endsWith(u'\n') || text.endsWith(u'\r'))
        text.chop(1);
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

QString SelectAlbumDropRecord(const QString &records, const QString &albumPath)
{
    if (!records.startsWith("<No>"_L1) || !records.contains("\r\n"_L1))
        return records;
    const QString wanted = belowUnits(albumPath);
    for (qsizetype start = 0; start >= 0;) {
        const qsizetype next = records.indexOf("\r\n<No>"_L1, start);
        const QString record = records.mid(start, next < 0 ? -1 : next - start);
        if (sameTag(belowUnits(CDropInfoEx(record).GetValue(u"アルバム情報"_s)), wanted))
            return record;
        start = next < 0 ? -1 : next + 2;
    }
    return records;
}

QString GetTaggedValue(const QString &text, const QString &tag)
{
    const CDropInfo record(text);
    const auto &items = record.Items();
    const auto found = std::find_if(items.begin(), items.end(), [&](const CDropItem &item) { return item.tag == tag; });
    // Only a tag that follows ends a value.
    return found == items.end() || found + 1 == items.end() ? QString() : found->value;
}

DropTextKind ClassifyDropText(const QString &text, QString *cabinetPath)
{
    const CDropInfo record(text);
    const auto &items = record.Items();
    if (items.size() < 3 || !sameTag(items[0].tag, u"No"_s) || !sameTag(items[1].tag, u"itemType"_s))
        return DropTextKind::Other;
    const bool album = items[1].value == "2"_L1;
    if (!album && items[2].value != "2"_L1)
        return DropTextKind::Other;
    if (cabinetPath)
        *cabinetPath = record.GetValue(album ? u"キャビネットパス"_s : u"アルバムパス"_s);
    return album ? DropTextKind::Album : DropTextKind::Items;
}

bool ParseAlbumDropText(const QString &text, QString &cabinetPath, QString &albumPath, QString &comment)
{
    const CDropInfo record(text);
    const QString album = record.GetFile(), remark = record.GetValue(u"Comment"_s);
    if (album.isNull() || remark.isNull())
        return false;
    cabinetPath = record.GetValue(u"キャビネットパス"_s);
    albumPath = album;
    comment = remark;
    return true;
}
