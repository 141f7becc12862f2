#pragma once

#include <QCheckBox>
#include <QDialog>

#include <optional>

class QListWidget;

// What to begin with, asked when a program starts without a file: one of its first steps, or files.
class CFirstOperationDlg : public QDialog
{
    Q_OBJECT
public:
    struct Step
    {
        int choice; // not 0
        QString icon, text;
    };
    // Two steps stand beside each other. Programs that offer no recent files hand over none.
    CFirstOperationDlg(const QList<Step> &steps, const std::optional<QStringList> &recentFiles,
                       QWidget *owner = nullptr);

    int GetChoice() const { return m_choice; }               // 0: none, or files
    const QStringList &GetFiles() const { return m_files; }  // chosen in the list, or dropped here
    bool ShowAtStart() const { return m_show->isChecked(); } // also after Esc

protected:
    void keyPressEvent(QKeyEvent *event) override; // Enter takes the step that has the focus
    void dragEnterEvent(QDragEnterEvent *event) override;
    void dropEvent(QDropEvent *event) override;

private:
    QLayout *makeRecent(const QStringList &files);
    void openChosen();

    int m_choice = 0;
    QStringList m_files;
    QListWidget *m_recent = nullptr;
    QCheckBox *m_show;
};
