#pragma once

#include "common/FileDialog.h"

#include <QButtonGroup>
#include <QComboBox>
#include <QDialog>
#include <QStringList>

class CMultiDoc;

// To save what is made of a board: under its name, beside it where no folder is given.
FileDialogRequest MakeOutputRequest(const CMultiDoc &board, const QString &folder, const QString &extension);

// Which pages an export writes.
class CSelectDlg : public QDialog
{
    Q_OBJECT
public:
    enum Choice { SelectedPages, AllPages, ThirdChoice };

    // Other texts than "選択ページ" and "全ページ" may be given, and a third one.
    explicit CSelectDlg(QWidget *parent = nullptr, const QString &caption = {}, const QStringList &texts = {});
    void SetChoice(int choice);
    int GetChoice() const { return m_choices->checkedId(); }

private:
    QButtonGroup *m_choices;
};

// Which of some templates an estimate is written from.
class CEstimateDlg : public QDialog
{
    Q_OBJECT
public:
    explicit CEstimateDlg(const QFileInfoList &templates, QWidget *parent = nullptr);
    QString GetTemplate() const { return m_templates->currentData().toString(); } // its path
    int exec() override; // none is told and counts as cancelled

private:
    QComboBox *m_templates;
};

// Shows a long text, such as a file that was just written.
class CTextPrevDlg : public QDialog
{
    Q_OBJECT
public:
    explicit CTextPrevDlg(const QString &text, const QString &title = {}, QWidget *parent = nullptr);
};
