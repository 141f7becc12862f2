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
    enum Choice { Nothing, NewImage, OpenDialog, RecentFile };
    CFirstOperationDlg(const QStringList &recentFiles, bool showsAgain, QWidget *owner);

    Choice GetChoice() const { return m_choice; } // after OK
    QString GetFile() const;
    bool ShowsAgain() const; // also after Cancel

private:
    void Choose(Choice choice);

    Choice m_choice = Nothing;
    QListWidget *m_files;
    QCheckBox *m_again;
};

} // namespace retouch
