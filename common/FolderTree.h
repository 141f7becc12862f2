#pragma once

#include <QTreeView>

class QFileSystemModel;

// The folders of this machine as a tree. While it is hidden it watches none of them, and reads them anew afterwards.
class CFolderTree : public QTreeView
{
    Q_OBJECT

public:
    explicit CFolderTree(QWidget *parent = nullptr);

    void SetFolder(const QString &folder);         // the user's own when there is none of that name
    QString GetFolder() const { return m_folder; } // "" when none is chosen
    // The files of the chosen folder in the order in which people count: 2 before 10.
    QStringList GetFiles(const QStringList &patterns = {}) const;

signals:
    void folderChanged(const QString &folder);

protected:
    bool viewportEvent(QEvent *event) override;
    void showEvent(QShowEvent *event) override;
    void hideEvent(QHideEvent *event) override;
    void currentChanged(const QModelIndex &current, const QModelIndex &previous) override;

private:
    void Choose(const QString &folder);

    QFileSystemModel *m_folders = nullptr;
    QString m_folder;
    QStringList m_open;       // while it is hidden
    bool m_revealing = false; // until the user looks around
};
