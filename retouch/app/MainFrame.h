#pragma once

#include "common/commands/ProgramFrame.h"

#include <QPointer>

class QDockWidget;
class PanelDock;
class StatusProgress;
class ToolBars;

namespace engine {
struct Engine;
struct ParamSet;
} // namespace engine

namespace retouch {

class CFOTENZAView;
class CQXActionWindow;
class CQXStatusBar;

// The main window: menus, tool box, images as tabs, panels at the right, status bar.
class CMainFrame : public ProgramFrame
{
    Q_OBJECT
public:
    CMainFrame(engine::Engine &engine, CommandRegistry &commands);
    ~CMainFrame() override;

    void AddView(CFOTENZAView *view);
    QList<CFOTENZAView *> GetViews() const;
    CFOTENZAView *GetActiveView() const; // null without an image
    CQXStatusBar &StatusPanes() const { return *m_status; }
    StatusProgress &Progress() const;
    // What one window does the others do as well.
    struct Together
    {
        bool zoom = false, scrolling = false;
    };
    Together &GetTogether() { return m_together; }
    CQXActionWindow &Actions() const { return *m_actions; }

    void ShowTabs();                                // all images in one place, each with its tab
    void ShowWindows();                             // each image in a window of its own
    void AddInfoBar(QDockWidget *bar, int command); // hidden until the command shows it

    // Places and sizes of the window, its panels and its bars, as they were left.
    void Restore();
    void Remember() const;

signals:
    void viewActivated(CFOTENZAView *view);
    void viewClosing(CFOTENZAView *view, bool &refuse);
    void colorChosen(int command, QColor color);
    void imageChosen(int away); // by the user, counted in windows from the one before
    void commandWished(int command, const engine::ParamSet &params, bool ask); // by a list or a ruler

protected:
    void paintEvent(QPaintEvent *event) override;
    void closeEvent(QCloseEvent *event) override;
    void keyPressEvent(QKeyEvent *event) override;
    QMenu *createPopupMenu() override; // of the tool bars
    bool eventFilter(QObject *watched, QEvent *event) override;

private:
    void BuildHelpSearch();
    void BuildToolBox();
    void BuildPanels();
    void ArrangePanels();
    PanelDock *AddPanel(QWidget *panel, const QString &title, const QString &name, int command);
    void ShowTitle(CFOTENZAView &view);
    void Activate(CFOTENZAView *view);
    void FollowSize(const CFOTENZAView &front);
    void BindWindowKeys();
    void FillBarMenu(QMenu &menu) const;
    void ShowHint();

    engine::Engine &m_engine;
    ToolBars *m_toolBars;
    CQXStatusBar *m_status;
    Together m_together;
    QPointer<CFOTENZAView> m_front;
    QList<CFOTENZAView *> m_known; // the windows when it came to the front
    QStringList m_lackRoom;        // panels that a low screen hides
    QList<PanelDock *> m_panels;   // navigator to actions, as ArrangePanels names them
    CQXActionWindow *m_actions;
    QDockWidget *m_toolBox;
};

} // namespace retouch
