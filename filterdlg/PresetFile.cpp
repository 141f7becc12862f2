/*
 * Keeps the named settings of one filter in an ini file in the user's folder, a section for each,
 * beside an entry that says which one comes first. The file is read once, in the constructor;
 * later reads go to m_file. Each change is made to a copy, which Save writes to disk and only then
 * puts in place of m_file. A section name that begins with '#' marks a setting as the user's own.
 */
#include "filterdlg/PresetFile.h"

#include "platform/Folders.h"

#include <QDir>

using namespace Qt::StringLiterals;

static const QString choice = u"custom"_s, choiceKey = u"section_name"_s;

PresetFile::PresetFile(const FilterKind &kind)
    : m_kind(kind), m_path(Folders::user(u"presets/"_s + kind.stem + u".ini"_s))
{
    m_file.Load(m_path);
}

// Ignores case and returns null when there is no such section. The pointer goes into m_file and is
// void once Save has replaced that.
const CProfileSection *PresetFile::Find(const QString &section) const
{
    for (const CProfileSection &one : m_file.Sections())
        if (one.name.compare(section, Qt::CaseInsensitive) == 0)
            return &one;
    return nullptr;
}

QList<PresetFile::Preset> PresetFile::GetPresets() const
{
    QList<Preset> presets = {{initial, u"初期値"_s}, {last, u"前回値"_s}};
    // mid(own) uses the bool as a count: 0 keeps "Soft" whole, 1 turns "#Soft" into "Soft".
    for (const bool own : {false, true}) // first those that came with the file: nobody changes them here
        for (const CProfileSection &section : m_file.Sections())
            if (section.name.startsWith(u'#') == own && !IsReserved(section.name))
                presets += Preset{section.name, section.name.mid(own)};
    return presets;
}

QVariantMap PresetFile::Load(const QString &section) const
{
    // Stored values only replace defaults, so a section that lacks a key still gives a full map.
    QVariantMap values = DefaultValues(m_kind);
    const CProfileSection *stored = section == initial ? nullptr : Find(section);
    if (!stored)
        return values;
    for (const CProfileItem &item : stored->items) {
        const auto spec = std::ranges::find_if(m_kind.params, [&](const engine::ParamSpec &one) {
            return one.key.compare(item.key, Qt::CaseInsensitive) == 0;
        });
        // With low 0 and high 100 a stored "150" becomes 100, while "abc" leaves the default.
        // Where high is not above low, there is no limit.
        bool isNumber = false;
        const int number = item.value.toInt(&isNumber);
        if (spec == m_kind.params.end())
            values[item.key] = item.value; // what a dialog keeps beside the values of the effect
        else if (spec->type == engine::ParamType::Text)
            values[spec->key] = item.value;
        else if (isNumber)
            values[spec->key] = spec->high > spec->low ? std::clamp(number, int(spec->low), int(spec->high)) : number;
    }
    return values;
}

void PresetFile::Write(CProfile &file, const QString &section, const QVariantMap &values)
{
    for (auto value = values.begin(); value != values.end(); ++value)
        file.AddItem(section, value.key(), value->toString());
}

// m_file changes only after the file is written, so a failed save leaves the settings in memory as
// they were.
Result<> PresetFile::Save(CProfile changed)
{
    QDir().mkpath(QFileInfo(m_path).path());
    if (const Result<> saved = changed.Save(m_path); !saved)
        return Error(saved.error().code, u"設定を保存できません。\n%1"_s.arg(QDir::toNativeSeparators(m_path)));
    m_file = std::move(changed);
    return {};
}

Result<> PresetFile::Store(const QString &section, const QVariantMap &values)
{
    CProfile changed = m_file;
    // A section already there keeps its spelling: storing "#soft" where "#Soft" exists writes to
    // "#Soft".
    const CProfileSection *present = Find(section);
    Write(changed, present ? present->name : section, values);
    return Save(std::move(changed));
}

Result<> PresetFile::Remove(const QString &section)
{
    CProfile changed = m_file;
    changed.RemoveSection(section);
    // GetFirst reads m_file, which still has the section. Without the reset the stored choice
    // would name a section that is gone.
    if (GetFirst() == section)
        changed.SetString(choice, choiceKey, initial);
    changed.SetString(u"internal"_s, u"dlg_extended_display"_s, u"1"_s); // a file without sections is none
    return Save(std::move(changed));
}

Result<> PresetFile::Rename(const QString &section, const QString &to, const QVariantMap &values)
{
    CProfile changed = m_file;
    if (GetFirst() == section)
        changed.SetString(choice, choiceKey, to);
    // Removed before writing: if the new name equals the old one, the reverse order would delete
    // the new values.
    changed.RemoveSection(section);
    Write(changed, to, values);
    return Save(std::move(changed));
}

QString PresetFile::GetFirst() const
{
    // last is accepted without a section, as Load then gives the defaults; another name without
    // one falls back to initial.
    const QString section = m_file.GetString(choice, choiceKey, initial);
    return section == last || Find(section) ? section : initial;
}

Result<> PresetFile::SetFirst(const QString &section)
{
    CProfile changed = m_file;
    changed.SetString(choice, choiceKey, section);
    return Save(std::move(changed));
}

bool PresetFile::IsValidName(const QString &title)
{
    // '#' is the mark of own settings, and brackets enclose section names in an ini file. Reserved
    // names and those in use are tested separately.
    return !title.isEmpty() && !title.contains(u'#') && !title.contains(u'[') && !title.contains(u']');
}

bool PresetFile::IsReserved(const QString &title)
{
    for (const QString &name : {initial, last, choice, u"internal"_s})
        if (title.compare(name, Qt::CaseInsensitive) == 0)
            return true;
    return title == u"初期値" || title == u"前回値" || title == u"既定値";
}

QString PresetFile::ProposeName() const
{
    const QString base = u"新規設定"_s;
    QString name = base;
    // Tries the bare name first, then 新規設定1, 新規設定2 and so on until one is free.
    for (int number = 1; IsNameInUse(name); ++number)
        name = base + QString::number(number);
    return name;
}
