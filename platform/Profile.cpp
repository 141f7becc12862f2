/*
 * Reads, changes and writes settings as text: sections in brackets, each followed by lines of key
 * and value. Load passes a file's bytes to FromText, which fills m_sections; Save writes what
 * ToText makes of them. The typed getters go through GetString and the typed setters through
 * AddItem, so the rules for empty values and line breaks hold for all of them. Order and repeated
 * names survive, but lookups see the first of a name.
 */
#include "platform/Profile.h"

#include "platform/Cp932.h"
#include "platform/Text.h"
#include "platform/WriteFile.h"

#include <QFile>

#include <algorithm>

using namespace Qt::StringLiterals;

namespace {

// Decides the encoding in FromText: bytes that begin with it are UTF-8, others code page 932.
const QByteArray utf8Mark = "\xEF\xBB\xBF";

// Serves sections and items, constant or not. Names must match exactly, case included, and an
// empty name finds nothing. The pointer leads into the list itself: writing through it changes the
// profile, and it should not be held once the list changes.
template <class List, class Member>
auto *firstNamed(List &list, Member member, const QString &name)
{
    const auto found = std::ranges::find(list, name, member);
    return name.isEmpty() || found == list.end() ? nullptr : &*found;
}

// Only the blanks of code page 932's single bytes: a full-width blank belongs to the value.
QStringView trimmedLine(QStringView line)
{
    // The range from tab to carriage return also takes the "\r" that splitting at "\n" leaves at
    // the end of Windows lines.
    const auto isBlank = [](QChar c) { return c == u' ' || (c >= u'\t' && c <= u'\r'); };
    while (!line.isEmpty() && isBlank(line.front()))
        line = line.mid(1);
    while (!line.isEmpty() && isBlank(line.back()))
        line.chop(1);
    return line;
}

QString sectionName(QStringView line)
{
    // Takes off every bracket at both ends: "[[a]]" and an unclosed "[a" both give "a".
    while (line.startsWith(u'['))
        line = line.mid(1);
    while (line.endsWith(u']'))
        line.chop(1);
    return line.toString();
}

CProfileItem itemOfLine(QStringView line)
{
    // Only the first "=" divides: "a=b=c" is key "a" with value "b=c". Blanks beside it stay part
    // of key and value. A line without "=", or beginning with it, becomes a key with an empty
    // value.
    const qsizetype equals = line.indexOf(u'=');
    if (equals <= 0)
        return {line.toString(), {}};
    return {line.left(equals).toString(), line.mid(equals + 1).toString()};
}

QString FormatRGBText(const QColor &color)
{
    return u"%1,%2,%3"_s.arg(color.red()).arg(color.green()).arg(color.blue());
}

// Numbers that are missing count as 0.
QColor ParseRGBText(const QString &text)
{
    // Keeps the lowest 8 bits, so that QColor gets 0 to 255 whatever the text says: 256 becomes 0,
    // -1 becomes 255.
    const auto channel = [&text](int index) { return ParseInt(text.section(u',', index, index)) & 0xFF; };
    return {channel(0), channel(1), channel(2)};
}

} // namespace

CProfileItem *CProfileSection::FindItem(const QString &key)
{
    return firstNamed(items, &CProfileItem::key, key);
}

bool CProfile::Load(const QString &path)
{
    QFile file(path);
    // A file that cannot be opened leaves the profile as it was; one that opens replaces it.
    return file.open(QIODevice::ReadOnly) && FromText(file.readAll());
}

bool CProfile::FromText(const QByteArray &bytes)
{
    const QString text = bytes.startsWith(utf8Mark) ? QString::fromUtf8(bytes.mid(utf8Mark.size()))
                                                    : Cp932::decode(bytes);
    // The old sections go even when the new text has none and the answer is false.
    m_sections.clear();
    // Lines before the first section have no place to go and are skipped, as are blank ones.
    for (QStringView line : QStringView(text).split(u'\n')) {
        line = trimmedLine(line);
        if (line.startsWith(u'['))
            m_sections.push_back({sectionName(line), {}});
        else if (!line.isEmpty() && !m_sections.empty())
            m_sections.back().items.push_back(itemOfLine(line));
    }
    return !m_sections.empty();
}

QByteArray CProfile::ToText() const
{
    QString text;
    for (const CProfileSection &section : m_sections) {
        text += u'[' + section.name + "]\r\n"_L1;
        for (const CProfileItem &item : section.items)
            text += item.key + u'=' + item.value + "\r\n"_L1;
        text += "\r\n"_L1;
    }
    return EncodeText(text);
}

Result<> CProfile::Save(const QString &path) const
{
    // An empty profile is not written, so it cannot wipe out an existing file.
    if (path.isEmpty() || m_sections.empty())
        return ErrorCode::BadArgument;
    return WriteFile(path, ToText());
}

CProfileSection *CProfile::FindSection(const QString &name)
{
    return firstNamed(m_sections, &CProfileSection::name, name);
}

const CProfileItem *CProfile::FindItem(const QString &section, const QString &key) const
{
    const CProfileSection *found = firstNamed(m_sections, &CProfileSection::name, section);
    return found ? firstNamed(found->items, &CProfileItem::key, key) : nullptr;
}

bool CProfile::AddItem(const QString &section, const QString &key, const QString &value)
{
    // FindSection and FindItem never find an empty name, so such an entry could not be read again.
    if (section.isEmpty() || key.isEmpty())
        return false;
    CProfileSection *place = FindSection(section);
    if (!place)
        place = &m_sections.emplace_back(CProfileSection{section, {}});
    // A line break in the value would start a new item or section when the file is read. "\r\n" is
    // replaced first, to become one blank instead of two. The key is stored as it is and must
    // contain neither "=" nor a line break.
    QString line = value; // one line of the file
    line.replace(u"\r\n"_s, u" "_s).replace(u'\n', u' ').replace(u'\r', u' ');
    if (CProfileItem *item = place->FindItem(key))
        item->value = line;
    else
        place->items.push_back({key, line});
    return true;
}

QString CProfile::GetString(const QString &section, const QString &key, const QString &otherwise) const
{
    const CProfileItem *item = FindItem(section, key);
    // A key with an empty value counts as missing, and the number and colour getters inherit that.
    return item && !item->value.isEmpty() ? item->value : otherwise;
}

int CProfile::GetInt(const QString &section, const QString &key, int otherwise) const
{
    const QString text = GetString(section, key);
    // The fallback is only for missing or empty text; anything else is left to ParseInt.
    return text.isEmpty() ? otherwise : ParseInt(text);
}

double CProfile::GetDouble(const QString &section, const QString &key, double otherwise) const
{
    const QString text = GetString(section, key);
    return text.isEmpty() ? otherwise : ParseDouble(text);
}

QColor CProfile::GetRGB(const QString &section, const QString &key, const QColor &otherwise) const
{
    const QString text = GetString(section, key);
    return text.isEmpty() ? otherwise : ParseRGBText(text);
}

bool CProfile::SetString(const QString &section, const QString &key, const QString &value)
{
    return AddItem(section, key, value);
}

bool CProfile::SetInt(const QString &section, const QString &key, int value)
{
    return AddItem(section, key, QString::number(value));
}

bool CProfile::SetDouble(const QString &section, const QString &key, double value)
{
    // Two decimals and a dot in every locale: 3.14159 is stored as "3.14", 0.001 as "0.00".
    return AddItem(section, key, QString::number(value, 'f', 2));
}

bool CProfile::SetRGB(const QString &section, const QString &key, const QColor &value)
{
    // Stores red, green and blue only; transparency is lost.
    return AddItem(section, key, FormatRGBText(value));
}

bool CProfile::RemoveSection(const QString &name)
{
    const auto found = std::ranges::find(m_sections, name, &CProfileSection::name);
    if (name.isEmpty() || found == m_sections.end())
        return false;
    // Removes the first section of that name with its items. If the file had another one, lookups
    // find that from now on.
    m_sections.erase(found);
    return true;
}
