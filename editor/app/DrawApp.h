#pragma once

#include "editor/app/Options.h"
#include "editor/app/Recovery.h"

#include <QObject>
#include <QTimer>

#include <memory>

class CMultiDoc;
class CMultiSplitFrm;
class CommandRegistry;
class ProgramChannel;
struct BACKINFO;

namespace editor {

class CMainFrame;

// The editor as a program: its window, the open boards and what happens to their files, the options, and what other
// programs ask of it.
class CDrawApp : public QObject
{
    Q_OBJECT
public:
    CDrawApp();
    ~CDrawApp() override;

    CMainFrame &MainFrame() const { return *m_frame; }
    CommandRegistry &Commands() const { return *m_commands; }
    Options &GetOptions() { return m_options; }

    void Show(); // the window, as it was left
    // After the window is there: the files of the command line, else the start dialog; boards left by a crash.
    void Start(const QStringList &arguments);
    // What a start's command line asks for. Existing files win over switches.
    void ProcessCommandLine(const QStringList &arguments);

    CMultiSplitFrm *NewBoard(); // asks for paper and background; null when cancelled
    CMultiSplitFrm *AddNewBoard(const BACKINFO &paper, const QString &title);
    // Opens a board or template, or shows the window that has it open. Null, with a message shown, when it cannot.
    CMultiSplitFrm *OpenDocumentFile(const QString &path);
    // A template as a new board without a name of its own.
    CMultiSplitFrm *ReadTemplate(const QString &path);
    bool SaveBoard(CMultiSplitFrm &board);
    bool SaveBoardAs(CMultiSplitFrm &board, const QString &extension = {});
    bool MayClose(CMultiSplitFrm &board); // asks about changes; false: stay

private:
    void BindCommands();
    void BindFileBar();
    void BindRecentFiles();
    void EditOptions();
    void SaveOptions();
    void StartBackupTimer();
    void ShowStartDialog();
    void RecoverBackups();
    void WriteBackups();
    QList<CMultiDoc *> OpenBoards() const;
    QString AskForBoard(const QString &title, const QString &filters, FolderOf fixed, LastFolderOf last);
    QString AskForTemplate();
    void ChooseTemplateDesign(CMultiSplitFrm &board);
    bool WriteBoard(CMultiSplitFrm &board, const QString &path);

    Options m_options;
    std::unique_ptr<CommandRegistry> m_commands;
    std::unique_ptr<CMainFrame> m_frame;
    Recovery m_recovery;
    QTimer m_backupTimer;
    int m_untitled = 0;
    bool m_ending = false; // every board was asked about already
};

} // namespace editor
