#pragma once

#include "common/LongWork.h"
#include "common/ProgressScale.h"

#include <QString>

#include <memory>

class QLabel;
class QProgressBar;
class QStatusBar;

// The progress of long work in a status bar: a hint about Esc, what is done, and one bar for operations that call
// each other. The work asks after each item whether to go on.
//     progress.BeginProgress(0, files.size(), "登録中");
//     for (int i = 0; i < files.size() && progress.SetProgress(i) == ProgressAnswer::GoOn; ++i) ...
//     progress.EndProgress();
enum class ProgressAnswer { GoOn = 0, Cancelled = 16, NotRunning = 807 };

class StatusProgress : public QObject
{
    Q_OBJECT

public:
    explicit StatusProgress(QStatusBar *bar);

    // Inside running work this opens a further level. steps: how often the range is gone through, as in a batch.
    void BeginProgress(int lower, int upper, const QString &text, bool cancelable = true, int steps = 0);
    ProgressAnswer SetProgress(int position, const QString &text = {}, int step = 0);
    bool EndProgress(); // false when there was nothing to end
    // Off: work goes on without being shown, and always goes on.
    void SetEnabled(bool enabled) { m_enabled = enabled; }
    // On: Esc stops nothing, whatever the work allows.
    void SuppressCancel(bool suppress) { m_suppressed = suppress; }
    bool IsRunning() const { return m_work != nullptr; }

signals:
    void finished(); // the window may show its idle text again

private:
    void showTexts();

    QStatusBar *m_bar;
    QProgressBar *m_progress;
    QLabel *m_label;
    std::unique_ptr<LongWork> m_work;
    ProgressScale m_scale;
    std::vector<bool> m_cancelable;
    QString m_text;
    int m_steps = 0;
    int m_step = 0;
    int m_stepStart = 0; // first position that was told in this step
    int m_lower = 0;
    int m_upper = 1;
    bool m_enabled = true;
    bool m_suppressed = false;
};
