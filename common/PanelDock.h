#pragma once

#include <QDockWidget>
#include <QMainWindow>
#include <QTimer>

// A panel at the edge of the main window. Its tab is its only title; alone at its place it wears the same tab, floating
// it has a title bar.
class PanelDock : public QDockWidget
{
    Q_OBJECT
public:
    PanelDock(QMainWindow &window, const QString &title, const QString &name, QWidget *panel);

    bool IsInFront() const { return isVisible() && m_seen; }
    void SetInFront(bool front); // false hides it
    // The panels of a window come and go together, this one in front of those at its place.
    void SetAllShown(bool shown);

private:
    enum class Title { None, InTab, Alone, Floating };
    void UpdateTitle();

    QMainWindow &m_window;
    Title m_title = Title::None;
    bool m_seen = false;
    QTimer m_later;
};

QWidget *EmptyTitle(); // for docks without a title bar
