#pragma once

#include <QObject>

#include <memory>

class CMultiDoc;
class CMultiSplitFrm;
class CommandRegistry;
struct BACKINFO;

namespace editor {

class CMainFrame;

// The editor as a program: its window, the open boards, and what happens to their files.
class CDrawApp : public QObject
{
    Q_OBJECT
public:
    CDrawApp();
    ~CDrawApp() override;

    CMainFrame &MainFrame() const { return *m_frame; }
    CommandRegistry &Commands() const { return *m_commands; }

    CMultiSplitFrm *NewBoard(); // asks for paper and background; null when cancelled
    CMultiSplitFrm *AddNewBoard(const BACKINFO &paper, const QString &title);
    // Opens a board or template, or shows the window that has it open. Null, with a message shown, when it cannot.
    CMultiSplitFrm *OpenBoard(const QString &path);
    bool SaveBoard(CMultiSplitFrm &board);
    bool SaveBoardAs(CMultiSplitFrm &board);
    bool MayClose(CMultiSplitFrm &board); // asks about changes; false: stay

private:
    void BindCommands();

    std::unique_ptr<CommandRegistry> m_commands;
    std::unique_ptr<CMainFrame> m_frame;
    int m_untitled = 0;
    bool m_ending = false; // every board was asked about already
};

} // namespace editor
