#pragma once

#include <QDialog>

class QCheckBox;
class QListWidget;
class QPushButton;

namespace retouch {

// What to begin with: a new image, a file, or one of those used last.
class CFirstOperationDlg : public QDialog
{
    Q_OBJECT
public:
    enum Choice { Nothing, NewImage, OpenDialog, Files };
    CFirstOperationDlg(const QStringList &recentFiles, bool showsAgain, QWidget *owner);

    Choice GetChoice() const { return m_choice; } // after OK
    QStringList GetFiles() const;                 // the one that was used before, or those that were dropped here
    bool ShowsAgain() const;                      // also after Cancel

protected:
    void dragEnterEvent(QDragEnterEvent *event) override;
    void dropEvent(QDropEvent *event) override;

private:
    void Choose(Choice choice);

    Choice m_choice = Nothing;
    QStringList m_dropped;
    QListWidget *m_files;
    QCheckBox *m_again;
};

} // namespace retouch
