#pragma once

#include "editor/show/DibEffect.h"

#include <QElapsedTimer>
#include <QObject>
#include <QTimer>

// Plays a transition on a picture of the screen, and tells whenever that has changed.
class CSlideAnim : public QObject
{
    Q_OBJECT
public:
    explicit CSlideAnim(QObject *parent = nullptr);

    // The new picture comes to its place on the screen. False: there is no such transition, or no time for it.
    bool RunTransition(const QImage &screen, QPoint at, int type, int milliseconds, const QImage &picture);
    bool IsRunning() const { return m_effect != nullptr; }
    void Finish(); // at once
    const QImage &GetScreen() const { return m_screen; }

signals:
    void framed();
    void finished();

private:
    void Step();

    std::unique_ptr<CDibEffect> m_effect;
    QImage m_screen;
    QPoint m_at;
    QElapsedTimer m_since;
    QTimer m_timer{this};
};
