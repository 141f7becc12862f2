#pragma once

#include <QMainWindow>

class CommandRegistry;
class QLabel;
class QMdiArea;
class StatusProgress;
class ToolBars;

namespace engine {
struct Engine;
}

namespace retouch {

class CFOTENZAView;

// The main window: menus, tool box, images as tabs, panels at the right, status bar.
class CMainFrame : public QMainWindow
{
    Q_OBJECT
public:
    CMainFrame(engine::Engine &engine, CommandRegistry &commands);
    ~CMainFrame() override;

    void AddView(CFOTENZAView *view);
    QList<CFOTENZAView *> GetViews() const;
    CFOTENZAView *GetActiveView() const; // null without an image
    StatusProgress &Progress() const { return *m_progress; }
    void ShowHint(const QString &text);

signals:
    void viewActivated(CFOTENZAView *view);
    void viewClosing(CFOTENZAView *view, bool &refuse);
    void closing(bool &refuse);
    void filesDropped(const QStringList &paths);

protected:
    void closeEvent(QCloseEvent *event) override;
    void dragEnterEvent(QDragEnterEvent *event) override;
    void dropEvent(QDropEvent *event) override;
    bool eventFilter(QObject *watched, QEvent *event) override;

private:
    void BuildToolBox();
    void BuildPanels();
    void BuildStatusBar();
    void ShowTitle(CFOTENZAView &view);
    void ShowPage(const CFOTENZAView *view, QPoint pointer);

    engine::Engine &m_engine;
    CommandRegistry &m_commands;
    QMdiArea *m_area;
    ToolBars *m_toolBars;
    StatusProgress *m_progress;
    QLabel *m_hint, *m_colour, *m_position, *m_size, *m_resolution;
};

} // namespace retouch
