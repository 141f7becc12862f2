#pragma once

#include "common/LongWork.h"

#include <QStringList>

#include <memory>
#include <vector>

class QLabel;
class QProgressBar;
class QStatusBar;

// Puts the positions of operations that call each other onto one bar. An inner operation moves the bar over half of
// what the outer one has left; the outer one's remaining positions share the other half.
class ProgressScale
{
public:
    void Begin(int length);      // the first one gives that of the bar
    double Set(double position); // of the innermost operation; the bar's position
    void End();

private:
    struct Level
    {
        double length;
        double from, to; // where the positions `origin` and `length` lie on the bar
        double origin = 0, position = 0;
    };
    std::vector<Level> m_levels;
    double m_bar = 0;
};

// The place in a status bar where long work shows itself: a hint about Esc, what is done, and one bar for operations
// that call each other. StatusWork is the way to use it.
class StatusProgress : public QObject
{
    Q_OBJECT

public:
    explicit StatusProgress(QStatusBar *bar);

    // Off: work goes on without being shown, and nothing stops it. Answers what it was.
    bool SetEnabled(bool enabled) { return std::exchange(m_enabled, enabled); }
    bool IsRunning() const { return m_work != nullptr; }

signals:
    void finished(); // the window may show its idle text again

private:
    friend class StatusWork;
    void begin(int upper, const QString &text, bool cancelable);
    bool set(int position, const QString &text);
    void end();
    void showTexts();

    QStatusBar *m_bar;
    QProgressBar *m_progress;
    QLabel *m_label;
    std::unique_ptr<LongWork> m_work;
    ProgressScale m_scale;
    QStringList m_texts; // of the operations inside each other; "": that of the one around it
    bool m_enabled = true, m_cancelable = true;
};

// Long work that the status bar shows as long as this exists, however the function is left. It lives on the stack;
// inside running work it is a further level of the same bar.
//     StatusWork work(progress, "登録中", files.size());
//     for (int i = 0; i < files.size() && work.Set(i); ++i) ...
class StatusWork
{
public:
    StatusWork(StatusProgress &shown, const QString &text, int upper = 100, bool cancelable = true);
    ~StatusWork();
    StatusWork(const StatusWork &) = delete;
    StatusWork &operator=(const StatusWork &) = delete;

    bool Set(int position, const QString &text = {}); // false when the user wants to stop. Ask after each item
    // For functions that tell their progress to a callback: hand them std::ref(work).
    bool operator()(int done, int total = 100);

private:
    StatusProgress &m_shown;
    int m_upper;
    bool m_begun; // not while the display is off
};
