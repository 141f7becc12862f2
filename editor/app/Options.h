#pragma once

#include "editor/document/ProgramSettings.h"

#include <QKeySequence>

#include <tuple>

namespace editor {

// What the program remembers between two runs: its settings, the files opened last, and how the
// window looked.
class Options : public ProgramSettings
{
public:
    static constexpr int maxRecent = 4;

    Options(); // reads them; missing files give the defaults
    Result<> Save();
    void SaveChanges(); // quietly, as soon as something differs: a crash takes no setting along

    const QStringList &RecentFiles() const { return m_recent; }
    void AddRecentFile(const QString &path); // templates are not remembered
    void RemoveRecentFile(const QString &path) { m_recent.removeAll(path); }

    // Where a file dialog starts: the folder that the user fixed, else the one that it was in last.
    QString StartFolder(FolderOf folder) const { return StartFolder(folder, folder); }
    QString StartFolder(FolderOf fixed, FolderOf last) const;

    // The looks of the window: bars and docks as the toolkit keeps them, and the command of the colours.
    QByteArray windowState;
    int look = 36403;
    QStringList toolBars;              // what stands on them
    QMap<int, QKeySequence> shortcuts; // that the user changed, by command

private:
    auto State() const { return std::tie(environment, options, toolBars, shortcuts, look, m_recent); }

    QStringList m_recent;
    std::tuple<CEnviron, CProfileInfo, QStringList, QMap<int, QKeySequence>, int, QStringList> m_written;
};

} // namespace editor
