#pragma once

#include <QStringList>

class QComboBox;

// Texts that the user has entered before, the newest first, kept for the next run. Each kind has a name.
class CRecentStrings
{
public:
    explicit CRecentStrings(const QString &name);

    const QStringList &Strings() const { return m_strings; }
    // To the head of the list; one that is there already, in whatever case, moves there.
    void AddRecentString(const QString &text);

private:
    QString m_file;
    QStringList m_strings;
};

// A field that offers them, and the question for a file that goes into it.
QComboBox *MakeRecentCombo(const QString &name, const QString &text);
void BrowseForFile(QComboBox *field, const QString &filters);
