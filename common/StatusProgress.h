#pragma once

#include "common/LongWork.h"
#include "common/ProgressScale.h"

#include <QString>

#include <memory>
#include <vector>

class QLabel;
class QProgressBar;
class QStatusBar;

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
    struct Level
    {
        QString text; // "": that of the operation around it
        bool cancelable;
    };

    void begin(int lower, int upper, const QString &text, bool cancelable, int steps);
    bool set(int position, const QString &text, int step);
    void end();
    void showTexts();

    QStatusBar *m_bar;
    QProgressBar *m_progress;
    QLabel *m_label;
    std::unique_ptr<LongWork> m_work;
    ProgressScale m_scale;
    std::vector<Level> m_levels;
    int m_steps = 0;
    int m_step = 0;
    int m_stepStart = 0; // first position that was told in this step
    int m_lower = 0;
    int m_upper = 1;
    bool m_enabled = true;
};

// Long work that the status bar shows as long as this exists, however the function is left. It lives on the stack;
// inside running work it is a further level of the same bar.
//     StatusWork work(progress, "登録中", files.size());
//     for (int i = 0; i < files.size() && work.Set(i); ++i) ...
class StatusWork
{
public:
    StatusWork(StatusProgress &shown, const QString &text, int upper = 100, bool cancelable = true, int lower = 0,
               int steps = 0); // how often the range is gone through, as in a batch
    ~StatusWork();
    StatusWork(const StatusWork &) = delete;
    StatusWork &operator=(const StatusWork &) = delete;

    // False when the user wants to stop. Ask after each item.
    bool Set(int position, const QString &text = {}, int step = 0);
    // For functions that tell their progress to a callback: hand them std::ref(work).
    bool operator()(int done, int total = 100);

private:
    StatusProgress &m_shown;
    int m_lower, m_upper;
    bool m_begun; // not while the display is off
};
