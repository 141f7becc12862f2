#pragma once

#include "common/Dialog2.h"
#include "editor/document/PageSettings.h"

#include <QCheckBox>
#include <QLineEdit>

class BackgroundSettings;
class PaperSettings;

// Name, paper and background of a new board.
class CNewDlg : public CDialog2
{
    Q_OBJECT
public:
    explicit CNewDlg(const QString &name, QWidget *parent = nullptr);
    QString GetFileName() const { return m_name->text(); }
    BACKINFO GetBackInfo() const;
    void accept() override;

private:
    QLineEdit *m_name;
    PaperSettings *m_paper;
    BackgroundSettings *m_background;
};

// The paper of a board's pages.
class CPageSetupDlg : public CDialog2
{
    Q_OBJECT
public:
    explicit CPageSetupDlg(const BACKINFO &page, QWidget *parent = nullptr);
    const PaperSettings &Paper() const { return *m_paper; }

private:
    PaperSettings *m_paper;
};

// The background of one page or of all of its kind.
class CBackgroundDlg : public CDialog2
{
    Q_OBJECT
public:
    CBackgroundDlg(const BACKINFO &page, PageKind kind, QWidget *parent = nullptr);
    const BackgroundSettings &Background() const { return *m_background; }
    bool GetApplyToAll() const { return m_applyToAll->isChecked(); }

private:
    BackgroundSettings *m_background;
    QCheckBox *m_applyToAll;
};
