/*
 * Remembers entered texts, one per line in a file named after their kind, and offers them in combo
 * boxes. The constructor reads the file and AddRecentString rewrites all of it, so a combo shows
 * what was stored when it was made.
 */
#include "common/RecentStrings.h"

#include "common/Combos.h"
#include "common/FileDialog.h"
#include "platform/Folders.h"
#include "platform/Language.h"
#include "platform/WriteFile.h"

#include <QComboBox>

namespace {
constexpr int most = 100;
}

CRecentStrings::CRecentStrings(const QString &name) : m_file(Folders::user(name + QStringLiteral(".log")))
{
    m_strings = QString::fromUtf8(ReadFile(m_file).value_or({})).split(u'\n', Qt::SkipEmptyParts);
}

void CRecentStrings::AddRecentString(const QString &text)
{
    if (text.isEmpty())
        return;
    // Removed before the new one goes in front, so the newest spelling wins: adding "Plan" to "a,
    // plan" gives "Plan, a".
    m_strings.removeIf([&](const QString &other) { return other.compare(text, Qt::CaseInsensitive) == 0; });
    m_strings.prepend(text);
    m_strings = m_strings.mid(0, most);
    (void)WriteFile(m_file, m_strings.join(u'\n').toUtf8()); // a list that is not kept is no harm
}

QComboBox *MakeRecentCombo(const QString &name, const QString &text)
{
    auto *combo = new CTypedCombo;
    combo->setMinimumWidth(360);
    combo->addItems(CRecentStrings(name).Strings());
    if (!text.isEmpty())
        combo->setEditText(text);
    return combo;
}

void BrowseForFile(QComboBox *field, const QString &filters)
{
    const QString path = PromptFileName(field->window(),
                                        {.title = InLanguage(u"ファイルを選択", u"Select File"), .filters = filters});
    if (!path.isEmpty())
        field->setEditText(path);
}
