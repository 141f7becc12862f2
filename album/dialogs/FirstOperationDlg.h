/*
 * Declares the start dialog, whose answer is read after it closes: GetChoice first, then GetPath
 * if that is OpenRecent. A choice of None means that it was dismissed or that files were dropped,
 * which arrive through filesDropped.
 */
#pragma once

#include <QDialog>

class QCheckBox;
class QListWidget;

namespace album {

// "処理の選択": the first steps of a start without files.
class CFirstOperationDlg : public QDialog
{
    Q_OBJECT
public:
    CFirstOperationDlg(const QStringList &recentFiles, QWidget *parent = nullptr);

    enum Choice { None, New, Open, OpenRecent, Sample };
    Choice GetChoice() const { return m_choice; }
    QString GetPath() const; // of OpenRecent
    bool ShowAtStart() const;

protected:
    void keyPressEvent(QKeyEvent *event) override;
    void dragEnterEvent(QDragEnterEvent *event) override;
    void dropEvent(QDropEvent *event) override;

signals:
    void filesDropped(const QStringList &paths);

private:
    void Choose(Choice choice);

    Choice m_choice = None;
    QListWidget *m_recent;
    QCheckBox *m_show;
};

} // namespace album
