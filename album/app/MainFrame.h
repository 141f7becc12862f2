#pragma once

#include "common/commands/ProgramFrame.h"

class StatusProgress;
class ToolBars;

namespace album {

class CChildFrame;
class CKdRibbonStatusBar;
class CWorkSpaceBar;
struct AlbumOptions;

// The main window: menus, bars, status bar, and a tab for each open cabinet.
class CMainFrame : public ProgramFrame
{
    Q_OBJECT
public:
    explicit CMainFrame(CommandRegistry &commands);
    ~CMainFrame() override;

    void AddCabinet(CChildFrame *cabinet);
    QList<CChildFrame *> GetCabinets() const; // in order of opening
    CChildFrame *GetActiveCabinet() const;    // null without one
    void ActivateCabinet(CChildFrame *cabinet);
    void CloseCabinet(CChildFrame *cabinet); // asks about changes

    CKdRibbonStatusBar &StatusBar() const { return *m_statusBar; }
    CWorkSpaceBar &Sources() const { return *m_sources; }
    StatusProgress &Progress() const { return *m_progress; }

    void Restore(const AlbumOptions &options); // as it was left
    void Remember(AlbumOptions &options) const;

signals:
    void cabinetActivated();

protected:
    QMenu *createPopupMenu() override;
    void resizeEvent(QResizeEvent *event) override;
    bool eventFilter(QObject *watched, QEvent *event) override;
    void dragEnterEvent(QDragEnterEvent *event) override;

private:
    void ShowTabs(); // of the cabinets, as wide as their names
    void ShowTitles();
    void BindWindowCommands();
    void ShowWords(); // beside the commands of the main road, where there is room

    ToolBars *m_toolBars;
    CKdRibbonStatusBar *m_statusBar;
    StatusProgress *m_progress;
    CWorkSpaceBar *m_sources;
};

} // namespace album
