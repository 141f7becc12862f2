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
//     CProgressDlg progress(window);
//     progress.SetTitle("データを保存中");
//     progress.SetRange(0, pages);
//     progress.Start();
//     for (...) if (progress.SetPos(done); progress.IsCancelled()) break;
class CProgressDlg : public QDialog
{
    Q_OBJECT

public:
    explicit CProgressDlg(QWidget *owner = nullptr, const QString &caption = {}); // "処理中"
    ~CProgressDlg() override;

    void SetTitle(const QString &title);
    void SetRange(int low, int high);
    void SetPos(int position);
    QString GetPercentText() const;

    void SetCancelable(bool cancelable);
    bool IsCancelled() const { return m_work && m_work->IsCancelled(); }

    void Start();  // shows the window
    void Finish(); // hides it; the destructor does so too
    // Does the work on another thread while the bar runs without an end. False when the user asked to stop.
    bool RunBeside(const std::function<void()> &work);
    // For functions that tell their Progress: hand them std::ref(dialog).
    bool operator()(int done, int total, const QString &doing = {});

    void reject() override {} // neither Esc nor Enter closes the window
    void accept() override {}

private:
    QProgressBar *m_bar;
    QLabel *m_percent;
    QPushButton *m_cancel;
    std::unique_ptr<LongWork> m_work;
    int m_low = 0;
    int m_high = 100;
    int m_position = 0;
    bool m_cancelable = false;
};
