/*
 * Keeps the title of a dock in step with its place: a title bar when floating, a lone tab when by
 * itself, nothing when it shares tabs. Each change of place, visibility or floating starts the
 * timers of all panels in the window, and UpdateTitle runs when they end, so several signals in a
 * row lead to one update.
 */
#include "common/PanelDock.h"

#include <QApplication>
#include <QHBoxLayout>
#include <QTabBar>

PanelDock::PanelDock(QMainWindow &window, const QString &title, const QString &name, QWidget *panel)
    : QDockWidget(title, &window), m_window(window)
{
    setObjectName(name);
    setWidget(panel);
    UpdateTitle();
    m_later.setSingleShot(true);
    connect(&m_later, &QTimer::timeout, this, &PanelDock::UpdateTitle);
    // A dock behind another tab can count as visible for QWidget; this signal tells whether it is
    // really in front.
    connect(this, &QDockWidget::visibilityChanged, this, [this](bool seen) { m_seen = seen; });
    const auto renew = [this] {
        for (PanelDock *panel : m_window.findChildren<PanelDock *>()) // the others may be alone now
            panel->m_later.start();
    };
    connect(this, &QDockWidget::visibilityChanged, this, renew);
    connect(this, &QDockWidget::dockLocationChanged, this, renew);
    connect(this, &QDockWidget::topLevelChanged, this, renew);
    connect(this, &QWidget::windowTitleChanged, this, [this](const QString &text) {
        if (auto *tab = qobject_cast<QTabBar *>(titleBarWidget()))
            tab->setTabText(0, text);
    });
}

void PanelDock::SetInFront(bool front)
{
    setVisible(front);
    if (front)
        raise();
}

void PanelDock::SetAllShown(bool shown)
{
    for (PanelDock *panel : m_window.findChildren<PanelDock *>(QString(), Qt::FindDirectChildrenOnly))
        panel->setVisible(shown);
    // After all are shown, since a panel shown later could cover this one.
    if (shown)
        raise();
}

void PanelDock::UpdateTitle()
{
    if (QApplication::mouseButtons() != Qt::NoButton) { // it may be on its way to another place
        m_later.start(100);
        return;
    }
    const QList<QDockWidget *> others = m_window.tabifiedDockWidgets(this); // closed ones, too, which have no tab
    // Hidden neighbours do not count, and with no neighbours at all the panel is alone, too.
    const bool alone = std::ranges::all_of(others, [](QDockWidget *other) { return other->isHidden(); });
    const Title wanted = isFloating() ? Title::Floating : alone ? Title::Alone : Title::InTab;
    if (wanted == m_title)
        return;
    m_title = wanted;
    QWidget *old = titleBarWidget();
    if (wanted == Title::Floating) {
        setTitleBarWidget(nullptr);
    } else if (wanted == Title::InTab) {
        setTitleBarWidget(EmptyTitle());
    } else {
        auto *tab = new QTabBar;
        tab->setExpanding(false);
        tab->addTab(windowTitle());
        tab->setAttribute(Qt::WA_TransparentForMouseEvents); // the panel is dragged by it
        setTitleBarWidget(tab);
    }
    // Deleted only once the dock has let go of it; null when the dock had its own title bar.
    delete old;
}

QWidget *EmptyTitle()
{
    auto *title = new QWidget;
    (new QHBoxLayout(title))->setContentsMargins(0, 0, 0, 0); // else it has no size at all, which docks warn of
    return title;
}
