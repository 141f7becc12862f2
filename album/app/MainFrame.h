#pragma once

#include "common/Look.h"

#include <QMainWindow>

class CommandRegistry;
class QMdiArea;
class QMdiSubWindow;
class StatusProgress;
class ToolBars;

namespace album {

class CChildFrame;
class CKdRibbonStatusBar;
class CWorkSpaceBar;
struct AlbumOptions;

// The main window: menus, bars, status bar, and a tab for each open cabinet.
class CMainFrame : public QMainWindow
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
    void filesDropped(const QStringList &paths); // beside the cabinets
    void closing(bool &refuse);

protected:
    QMenu *createPopupMenu() override;
    void closeEvent(QCloseEvent *event) override;
    void resizeEvent(QResizeEvent *event) override;
    void dragEnterEvent(QDragEnterEvent *event) override;
    void dropEvent(QDropEvent *event) override;
    bool eventFilter(QObject *watched, QEvent *event) override;

private:
    void BindWindowCommands();
    void Customise();
    void ShowWords(); // beside the commands of the main road, where there is room
    void Part(bool below);

    CommandRegistry &m_commands;
    QMdiArea *m_area;
    ToolBars *m_toolBars;
    CKdRibbonStatusBar *m_statusBar;
    StatusProgress *m_progress;
    CWorkSpaceBar *m_sources;
};

} // namespace album
