#pragma once

#include <QDialog>

class QCheckBox;
class QLineEdit;
class QPlainTextEdit;
class QPushButton;

namespace retouch {

// What becomes of a histogram's report: a picture file, a print, or both, with a comment.
struct HistogramCapture
{
    bool save = true, print = false;
    QString path, comment;
};

class CHistogramCaptureDlg : public QDialog
{
    Q_OBJECT
public:
    CHistogramCaptureDlg(const HistogramCapture &first, QWidget *owner);

    HistogramCapture GetChoice() const;
    void accept() override;

private:
    void Browse();
    void Follow();

    QCheckBox *m_save, *m_print;
    QLineEdit *m_path;
    QPushButton *m_browse, *m_ok;
    QPlainTextEdit *m_comment;
    QString m_browsed; // and asked about, where there was such a file
};

} // namespace retouch
