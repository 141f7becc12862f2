#pragma once

#include "platform/Language.h"

#include <QHash>

namespace engine {

// The numbered texts of the retouch program, one line each: number, Japanese, English.
// Recorded actions carry wordings of the language that was in use; whoever reads them asks for either.
class TextTable
{
public:
    static const TextTable &shared(); // the installed one
    explicit TextTable(const QString &path);

    Caption caption(const QString &id) const { return m_texts.value(id); }
    Caption caption(int id) const { return caption(QString::number(id)); }
    QString text(int id, Language language = GetLanguage()) const { return caption(id).in(language); }
    QString errorText(int code) const { return caption(QStringLiteral("E%1").arg(code)).in(GetLanguage()); }
    QList<int> errorCodes() const; // that have a text
    // The same wording in the other language; the text itself when the table has none.
    QString translated(const QString &text, Language from, Language to) const;

private:
    QHash<QString, Caption> m_texts;
    QHash<QString, QString> m_toEnglish, m_toJapanese;
};

// For the user of this run.
inline QString NumberedText(int id)
{
    return TextTable::shared().text(id);
}

} // namespace engine
