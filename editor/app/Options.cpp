/*
 * Reads what the program remembers when Options is built and writes it back on Save(). The
 * settings proper go through the base class; recent files, the window's state, bars and shortcuts
 * lie in a workspace file of their own. A snapshot, m_written, tells SaveChanges() whether
 * anything differs from what was last read or handed to Save().
 */
#include "editor/app/Options.h"

#include "common/commands/Menus.h"
#include "platform/Folders.h"
#include "platform/Paths.h"
#include "platform/Profile.h"

#include <QDir>

using namespace Qt::StringLiterals;

namespace editor {

namespace {

const QString recentSection = u"Recent File List"_s, windowSection = u"Window"_s, barSection = u"ToolBars"_s,
              keySection = u"Shortcuts"_s;

QString workspaceFile()
{
    return Folders::user(u"Workspace.ini"_s);
}

// Keys count from 1: index 0 is File1, index 3 is File4.
QString recentKey(int i)
{
    return u"File%1"_s.arg(i + 1);
}
QString barKey(int i)
{
    return u"Bar%1"_s.arg(i + 1);
}

} // namespace

Options::Options()
{
    LoadEnvironmentSettings();
    LoadProfileSettings();
    // Comes after loading, so that these values replace the defaults, and just as long as no
    // options file exists.
    if (!QFileInfo::exists(OptionsFile())) { // until the user decides otherwise
        options.autoBackup = true;           // lost work is worse than a copy too many
        options.draftDrawing = false;        // objects themselves follow the pointer
        for (const QString &name : ListFilesWithExt(Folders::data(u"templates"_s), u".tmt"_s))
            environment.favourites += Folders::data(u"templates/"_s + name); // at hand when own ones lie elsewhere
    }
    CProfile workspace;
    if (workspace.Load(workspaceFile())) {
        // Empty entries are passed over, so a gap in the file closes up in the list.
        for (int i = 0; i < maxRecent; ++i)
            if (const QString path = workspace.GetString(recentSection, recentKey(i)); !path.isEmpty())
                m_recent += path;
        windowState = QByteArray::fromBase64(workspace.GetString(windowSection, u"State"_s).toLatin1());
        look = workspace.GetInt(windowSection, u"ApplicationLook"_s, look);
        // A bar that is as the program comes is an empty text.
        while (workspace.FindItem(barSection, barKey(int(toolBars.size()))))
            toolBars += workspace.GetString(barSection, barKey(int(toolBars.size())));
        if (const CProfileSection *keys = workspace.FindSection(keySection))
            for (const CProfileItem &item : keys->items)
                shortcuts.insert(item.key.toInt(), QKeySequence(item.value, QKeySequence::PortableText));
    }
    // Taken last, so that what was just read does not count as a change. State() leaves out
    // windowState: a moved dock alone makes SaveChanges() write nothing.
    m_written = State();
}

void Options::SaveChanges()
{
    if (State() != m_written)
        (void)Save(); // a folder that takes nothing is told at the end
}

Result<> Options::Save()
{
    // Set before writing: after a failure SaveChanges() does not try again until something differs
    // anew.
    m_written = State();
    CProfile workspace;
    for (int i = 0; i < m_recent.size(); ++i)
        workspace.SetString(recentSection, recentKey(i), m_recent[i]);
    workspace.SetString(windowSection, u"State"_s, QString::fromLatin1(windowState.toBase64()));
    workspace.SetInt(windowSection, u"ApplicationLook"_s, look);
    // Empty texts are written too, because reading stops at the first key that is missing: without
    // Bar2, Bar3 would be lost.
    for (int i = 0; i < toolBars.size(); ++i)
        workspace.SetString(barSection, barKey(i), toolBars[i]);
    for (auto it = shortcuts.cbegin(); it != shortcuts.cend(); ++it)
        workspace.SetString(keySection, QString::number(it.key()), it.value().toString(QKeySequence::PortableText));
    // All three are written before the results are looked at, so one failure does not keep the
    // others from being saved. The first failure is returned.
    const Result<> results[] = {SaveEnvironmentSettings(), SaveProfileSettings(), workspace.Save(workspaceFile())};
    for (const Result<> &result : results)
        if (!result)
            return result;
    return {};
}

QString Options::StartFolder(FolderOf fixed, FolderOf last) const
{
    const FolderSetting &setting = environment.folders[fixed];
    // The fixed folder counts while mayChange is set. A folder that no longer exists is passed
    // over, and the home folder is the last resort.
    for (const QString &folder : {setting.mayChange ? setting.path : QString(), environment.folders[last].last})
        if (!folder.isEmpty() && QFileInfo(folder).isDir())
            return folder;
    return QDir::homePath();
}

void Options::AddRecentFile(const QString &path)
{
    if (!path.isEmpty() && !IsTemplateFileExt(path))
        RememberFile(m_recent, path, maxRecent);
}

} // namespace editor
