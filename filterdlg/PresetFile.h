#pragma once

#include "filterdlg/FilterKinds.h"
#include "platform/Profile.h"
#include "platform/Result.h"

// The presets of one kind of effect: named sets of values in a file of the user's. Two of them are always there.
class PresetFile
{
public:
    explicit PresetFile(const FilterKind &kind);

    static inline const QString initial = QStringLiteral("default"), last = QStringLiteral("last");
    struct Preset
    {
        QString section, title;
    };
    QList<Preset> GetPresets() const;
    // What is missing has its default.
    QVariantMap Load(const QString &section) const;

    // Each of these answers why the file could not be written; nothing has changed then.
    Result<> Store(const QString &section, const QVariantMap &values);
    Result<> Remove(const QString &section);
    Result<> Rename(const QString &section, const QString &to, const QVariantMap &values);
    // The one with which a dialog opens when the picture brings no values.
    QString GetFirst() const;
    Result<> SetFirst(const QString &section);

    static QString SectionOf(const QString &title) { return u'#' + title; }
    static bool IsValidName(const QString &title);
    static bool IsReserved(const QString &title);
    bool IsNameInUse(const QString &title) const { return IsReserved(title) || Find(SectionOf(title)); }
    bool IsProtected(const QString &section) const { return !section.startsWith(u'#'); }
    QString ProposeName() const;

private:
    const CProfileSection *Find(const QString &section) const;
    static void Write(CProfile &file, const QString &section, const QVariantMap &values);
    Result<> Save(CProfile changed);

    const FilterKind &m_kind;
    QString m_path;
    CProfile m_file;
};
