#pragma once

#include <QTreeView>

class QFileSystemModel;

// The folders of this machine as a tree.
class CFolderTree : public QTreeView
{
    Q_OBJECT

public:
    explicit CFolderTree(QWidget *parent = nullptr);

    void SetFolder(const QString &folder); // the user's own when there is none of that name
    QString GetFolder() const;             // "" when none is chosen
    // The files of the chosen folder in the order in which people count: 2 before 10.
    QStringList GetFiles(const QStringList &patterns = {}) const;

signals:
    void folderChanged(const QString &folder);

protected:
    bool viewportEvent(QEvent *event) override;

private:
    QFileSystemModel *m_folders;
    bool m_revealing = false; // until the user looks around
};
