/*
 * Connects the commands that concern whole cabinets and their display with the registry, and keeps
 * options, views and status bar in step. The Bind overloads wrap what they get and end in the one
 * without a cabinet, which adds a rule that is answered from a fresh GetState(). The size commands
 * only set the status bar; options and views change in SetThumbnailSize, which runs on the bar's
 * signal. Changes of size and caption go to the views of all open cabinets, not only to the one in
 * front.
 */
#include "album/app/KORDIAApp.h"
#include "album/app/MainFrame.h"
#include "album/app/StatusBar.h"
#include "album/browse/ChildFrame.h"
#include "album/cabinet/FileKinds.h"
#include "album/cabinet/PictureFiller.h"
#include "album/commands/Cmd.h"
#include "album/commands/EnableRules.h"
#include "album/dialogs/AboutBoxDlg.h"
#include "album/sources/WorkSpaceBar.h"
#include "albumdb/Information.h"
#include "common/FileDialog.h"
#include "common/Help.h"
#include "common/SystemInfoDlg.h"
#include "common/commands/CommandRegistry.h"
#include "common/commands/Menus.h"
#include "platform/DroppedFiles.h"
#include "platform/Folders.h"

#include <QMimeData>

using namespace Qt::StringLiterals;

// The commands for cabinets as a whole and for how they are shown.

namespace album {

AlbumState CKORDIAApp::GetState() const
{
    AlbumState state;
    // The cabinet fills its part first; what is set below belongs to the program and holds without
    // a cabinet too.
    if (const CChildFrame *cabinet = m_frame->GetActiveCabinet())
        cabinet->GetState(state);
    static const auto filesCopied = ClipboardQuestion([](const QMimeData &data) { return data.hasUrls(); });
    // Files copied in another program count as well, since they can be pasted like items.
    state.itemsCopied = m_clipboard.HasItems() || filesCopied();
    state.albumCopied = m_clipboard.HasAlbum();
    // m_choosing is a QPointer and empties itself when the window is destroyed, so nobody has to
    // reset it.
    state.free = !m_choosing;
    return state;
}

void CKORDIAApp::SetChoosing(QWidget *window)
{
    m_choosing = window;
    m_frame->Sources().setEnabled(false); // a file from there would be taken for the chosen place
    // Qt clears the QPointers to an object before it emits destroyed(), so the refresh in here
    // already sees a free program. With this as context, the connection ends with the program
    // object.
    connect(window, &QObject::destroyed, this, [this] {
        m_frame->Sources().setEnabled(true);
        m_commands->refresh();
    });
    m_commands->refresh();
}

void CKORDIAApp::Bind(int command, std::function<void()> run)
{
    // The rule is worked out anew each time it is asked, so a command follows the state without
    // being bound again.
    m_commands->bind(command, std::move(run), [this, command] { return RuleOf(command, GetState()); });
}

void CKORDIAApp::Bind(int command, std::function<void(CChildFrame &)> run)
{
    // This lambda takes no parameter and so selects the overload above. The active cabinet is
    // looked up when the command runs, not when it is bound; without one, nothing happens.
    Bind(command, [this, run = std::move(run)] {
        if (CChildFrame *cabinet = m_frame->GetActiveCabinet())
            run(*cabinet);
    });
}

void CKORDIAApp::Bind(int command, void (*run)(CKORDIAApp &, CChildFrame &))
{
    Bind(command, [this, run](CChildFrame &cabinet) { run(*this, cabinet); });
}

void CKORDIAApp::BindDocumentCommands()
{
    Bind(Cmd::NewCabinet, [this] { NewCabinet(); });
    Bind(Cmd::OpenCabinet, [this] {
        CFileDlg dialog(
            m_frame.get(),
            {.several = true, .title = u"開く"_s, .folder = m_options.cabinetFolder, .filters = cabinetFilter});
        if (dialog.exec() != QDialog::Accepted)
            return;
        // No list for messages is passed, so each file reports its own trouble at once.
        for (const QString &path : dialog.GetPathNames())
            OpenDocumentFile(path);
    });
    // All recent files share the rule of the first one.
    BindRecentFiles(
        *m_commands, Cmd::RecentFile1, AlbumOptions::mostRecent, m_options.recentFiles,
        [this](const QString &path) { OpenDocumentFile(path); },
        [this] { return RuleOf(Cmd::RecentFile1, GetState()); });
    Bind(Cmd::CloseCabinet, [this](CChildFrame &cabinet) { m_frame->CloseCabinet(&cabinet); });
    Bind(Cmd::Save, [this](CChildFrame &cabinet) { SaveCabinet(cabinet); });
    Bind(Cmd::SaveAs, [this](CChildFrame &cabinet) { SaveCabinetAs(cabinet); });
    Bind(Cmd::CloseAll, [this](CChildFrame &) {
        for (CChildFrame *cabinet : m_frame->GetCabinets()) {
            // A closed window lives on until its deferred deletion. Sending these events at once
            // destroys it here, so the QPointer tells a closed cabinet from one that the user kept
            // open.
            const QPointer<CChildFrame> still(cabinet);
            m_frame->CloseCabinet(cabinet);
            QCoreApplication::sendPostedEvents(nullptr, QEvent::DeferredDelete);
            if (still)
                return; // the user wants to stay
        }
    });
    // Bound directly and without a rule, so these do not depend on a cabinet or on GetState().
    m_commands->bind(Cmd::Exit, [this] { m_frame->close(); });
    m_commands->bind(Cmd::Help, [this] { OpenHelp(m_frame.get(), u"album.html"_s); });
    m_commands->bind(Cmd::SystemInfo, [this] { CSystemInfoDlg(m_frame.get()).exec(); });
    m_commands->bind(Cmd::About, [this] { CAboutBoxDlg(m_frame.get()).exec(); });
}

void CKORDIAApp::BindDisplayCommands()
{
    for (const auto &[command, size] : {std::pair<int, int>{Cmd::LargeThumbnails, AlbumOptions::largest},
                                        {Cmd::MediumThumbnails, AlbumOptions::medium},
                                        {Cmd::SmallThumbnails, AlbumOptions::smallest}})
        Bind(command, [this, size = size](CChildFrame &) { m_frame->StatusBar().SetThumbnailSize(size); });
    connect(&m_frame->StatusBar(), &CKdRibbonStatusBar::thumbnailSizeChosen, this, &CKORDIAApp::SetThumbnailSize);
    connect(&m_frame->StatusBar(), &CKdRibbonStatusBar::captionItemChosen, this, &CKORDIAApp::SetCaptionItem);
    connect(&m_frame->StatusBar(), &CKdRibbonStatusBar::patternWanted, this,
            [this] { m_commands->execute(Cmd::ChangePattern); });
}

// Whatever ends the program, the next start is as the user left this one.
void CKORDIAApp::KeepOptions()
{
    if (m_ending)
        return; // done, and the cabinets are about to go
    // The options must hold the present state of the window before they are written.
    m_frame->Remember(m_options);
    (void)m_options.Save(); // told when the program ends
}

void CKORDIAApp::SetThumbnailSize(int size)
{
    // Starting a running timer begins its wait anew, so many quick steps do not each count for
    // themselves.
    m_keepOptions.start();
    m_options.thumbnailSize = size;
    for (CChildFrame *cabinet : m_frame->GetCabinets())
        cabinet->GetView().SetThumbnailSize(size);
}

void CKORDIAApp::SetCaptionItem(const QString &name)
{
    m_keepOptions.start();
    m_options.caption = name;
    for (CChildFrame *cabinet : m_frame->GetCabinets())
        cabinet->GetView().SetCaptionItem(name);
    if (const CChildFrame *cabinet = m_frame->GetActiveCabinet())
        cabinet->GetView().setFocus(); // the next keys are for the pictures
}

void CKORDIAApp::ShowInfoNames()
{
    const QStringList names = m_bases.InfoNames();
    m_frame->StatusBar().SetCaptionItems(names);
    // The item of the caption may be gone from the dictionary; then all views go back to the file
    // name. This comes after the new list is in the bar and before the choice is set in it.
    if (m_options.caption != fileNameCaption && !names.contains(m_options.caption))
        SetCaptionItem(fileNameCaption);
    m_frame->StatusBar().SetCaptionItem(m_options.caption);
}

void CKORDIAApp::ShowStatus()
{
    CKdRibbonStatusBar &bar = m_frame->StatusBar();
    CChildFrame *cabinet = m_frame->GetActiveCabinet();
    bar.SetCabinetOpen(cabinet);
    if (!cabinet)
        return;
    CKORDIADoc &shown = cabinet->GetCabinet();
    const int left = shown.Pictures().GetLeft();
    // While thumbnails are made, their number stands in place of the selection: 3 left gives 残り3個.
    bar.ShowSelection(left > 0 ? u"サムネイルを作成中... 残り%1個"_s.arg(left) : cabinet->GetStatusText());
    // A pattern that cannot be read is shown as an empty one. It can be changed only in a writable
    // cabinet and if the command is bound.
    bar.ShowPattern(DB2_GetPattern(shown.Db()).value_or({}),
                    !shown.IsReadOnly() && m_commands->isBound(Cmd::ChangePattern));
}

} // namespace album
