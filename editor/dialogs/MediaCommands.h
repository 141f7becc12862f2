#pragma once

#include "common/Dialog2.h"

#include <QButtonGroup>
#include <QCheckBox>

class CMMediaObj;
class CommandBinder;
class QPlainTextEdit;
struct WebMovie;

// When a sound or movie starts, and whether it begins anew at its end.
class CMediaDlg : public QDialog
{
    Q_OBJECT
public:
    explicit CMediaDlg(const CMMediaObj &media, QWidget *parent = nullptr);
    int GetPlayMode() const { return m_start->checkedId(); }
    bool GetRepeat() const { return m_repeat->isChecked(); }

private:
    QButtonGroup *m_start;
    QCheckBox *m_repeat;
};

// Asks for the code by which a web service lets others show its movie.
class CWebMovieDlg : public CDialog2
{
    Q_OBJECT
public:
    explicit CWebMovieDlg(QWidget *parent = nullptr);
    WebMovie GetMovie() const;
    void accept() override;

private:
    QPlainTextEdit *m_code;
};

// Sounds and movies on the page.
void BindMediaCommands(const CommandBinder &binder);
