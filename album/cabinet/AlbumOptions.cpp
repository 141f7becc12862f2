/*
 * Loads and saves the program's options through one list, eachField, which pairs each storage key
 * with its field. Load and Save walk that list with a visitor that gets or sets, so a field added
 * there is both read and written. Shortcuts are a map of any size and are therefore handled apart,
 * in a group of their own.
 */
#include "album/cabinet/AlbumOptions.h"

#include "common/commands/Menus.h"
#include "platform/Settings.h"

#include <QKeySequence>

using namespace Qt::StringLiterals;

namespace album {

namespace {

const QString product = u"Belcor/DRAVO_A/10.00"_s;
const QString shortcutGroup = u"GUISettings/Shortcuts"_s;

// Calls visit(key, field) for each field. Options may be const.
template <class Options, class Visit>
void eachField(Options &o, Visit visit)
{
    // The key is what ties a stored value to its field: with another spelling, the value stored
    // under the old one is no longer found.
    visit("APPLICATION/start option", o.showFirstOperation);
    visit("APPLICATION/Pattern Check", o.askPattern);
    visit("APPLICATION/Pattern Combo", o.pattern);
    visit("APPLICATION/Thumb Size", o.thumbnailSize);
    visit("APPLICATION/Thumb View Name", o.caption);
    visit("APPLICATION/Slide Mode", o.slideMode);
    visit("APPLICATION/Slide Count", o.slideSeconds);
    visit("APPLICATION/Slide Repeat", o.slideRepeats);
    visit("APPLICATION/Slide View Type", o.slideViewType);
    visit("APPLICATION/Slide BackColor", o.slideGround);
    visit("APPLICATION/WmfEmfDpi", o.metafileDpi);
    visit("APPLICATION/DXFONLY Draw DPI", o.drawingDpi);
    visit("APPLICATION/Regist Home Folder", o.homeFolder);
    visit("APPLICATION/Preview", o.previewsLarge);
    visit("APPLICATION/Preview Pixel", o.largestPreview);
    visit("APPLICATION/regist Folder Name", o.registerFolder);
    visit("APPLICATION/album Folder", o.cabinetFolder);
    visit("APPLICATION/save album Folder", o.saveFolder);
    visit("APPLICATION/expCab Folder", o.exportFolder);
    visit("APPLICATION/CSV Folder", o.csvFolder);
    visit("APPLICATION/File Copy Folder", o.copyFolder);
    visit("APPLICATION/TWAIN save Folder", o.scanFolder);
    visit("APPLICATION/TWAIN", o.scanFormat);
    visit("APPLICATION/Scanner", o.scanner);
    visit("GUISettings/WindowPlacement", o.windowPlace);
    visit("GUISettings/WindowState", o.windowState);
    visit("GUISettings/AlbumWidth", o.albumWidth);
    visit("GUISettings/InfoWidth", o.infoWidth);
    visit("GUISettings/ApplicationLook", o.look);
    visit("GUISettings/ToolBars", o.toolBars);
    visit("GUISettings/RecentFiles", o.recentFiles);
    visit("GUISettings/OpenCabinets", o.openCabinets);
}

} // namespace

void AlbumOptions::Load()
{
    Settings settings(product);
    eachField(*this, [&settings](const char *key, auto &field) { settings.Get(QString::fromLatin1(key), field); });
    // Stored values may lie outside what the program can use: 400 becomes 300 and 20 becomes 75.
    thumbnailSize = std::clamp(thumbnailSize, smallest, largest);
    slideSeconds = std::max(1, slideSeconds);
    settings.beginGroup(shortcutGroup);
    // Keys are command numbers as text. The sequences are kept as PortableText, which does not
    // depend on the language of the system.
    for (const QString &command : settings.childKeys())
        shortcuts.insert(command.toInt(), QKeySequence(settings.value(command).toString(), QKeySequence::PortableText));
}

Result<> AlbumOptions::Save() const
{
    Settings settings(product);
    eachField(*this,
              [&settings](const char *key, const auto &field) { settings.Set(QString::fromLatin1(key), field); });
    // Emptied first, so that a shortcut taken from the map does not come back at the next Load.
    // This must precede beginGroup, after which the name would count as relative to the group.
    settings.remove(shortcutGroup);
    settings.beginGroup(shortcutGroup);
    for (auto it = shortcuts.cbegin(); it != shortcuts.cend(); ++it)
        settings.setValue(QString::number(it.key()), it->toString(QKeySequence::PortableText));
    // Writing may be put off until sync, so the status tells of a failure only after it.
    settings.sync();
    if (settings.status() != QSettings::NoError)
        return Error(ErrorCode::CannotWrite, u"設定を保存できませんでした。"_s);
    return {};
}

void AlbumOptions::AddRecentFile(const QString &path)
{
    ::RememberFile(recentFiles, path, mostRecent);
}

} // namespace album
