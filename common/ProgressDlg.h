#pragma once

#include "common/LongWork.h"
#include "platform/Progress.h"

#include <QDialog>

#include <memory>

class QLabel;
class QProgressBar;
class QPushButton;

// The progress window of long work: a title, a bar, its percentage and, when the work can stop, a button for that.
// While it is open nothing else in the program can be used.
//     CProgressDlg progress(window, "データを保存中");
//     progress.Start();
//     for (int i = 0; i < pages && progress(i, pages); ++i) ...
class CProgressDlg : public QDialog
{
    Q_OBJECT

public:
    CProgressDlg(QWidget *owner, const QString &title, bool cancelable = true);
    ~CProgressDlg() override;

    void Start();                                                    // shows the window
    void Finish();                                                   // hides it; the destructor does so too
    bool operator()(int done, int total, const QString &doing = {}); // false: the user wants to stop
    bool IsCancelled() const { return m_work && m_work->IsCancelled(); }

    void reject() override {} // neither Esc nor Enter closes the window
    void accept() override {}

private:
    QProgressBar *m_bar;
    QLabel *m_percent;
    QPushButton *m_cancel;
    std::unique_ptr<LongWork> m_work;
    const bool m_cancelable;
};

// For work that tells its Progress: the window is there as long as it takes. Answers what the work does.
//     const Result<> done = WithProgress(window, "印刷中", [&](const Progress &step) { return Print(pages, step); });
template <class Work>
auto WithProgress(QWidget *owner, const QString &title, Work work)
{
    CProgressDlg progress(owner, title);
    progress.Start();
    return work(Progress(std::ref(progress)));
}
