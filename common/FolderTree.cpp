#include "common/FolderTree.h"

#include "common/FileDialog.h"
#include "platform/CompareKey.h"

#include <QDir>
#include <QFileIconProvider>
#include <QFileSystemModel>

#include <algorithm>

CFolderTree::CFolderTree(QWidget *parent) : QTreeView(parent), m_folders(new QFileSystemModel(this))
{
    m_folders->setFilter(QDir::Dirs | QDir::NoDotAndDotDot);
    m_folders->setIconProvider(&KindsOfFiles());
    m_folders->setRootPath(QDir::rootPath());
    setModel(m_folders);
    setHeaderHidden(true);
    for (int column = 1; column < m_folders->columnCount(); ++column)
        hideColumn(column);
    connect(selectionModel(), &QItemSelectionModel::currentChanged, this, [this](const QModelIndex &index) {
        if (index.isValid())
            emit folderChanged(m_folders->filePath(index));
    });
    // The tree learns about folders in the background and sorts them later still: only then is the place of the chosen
    // one known.
    connect(m_folders, &QFileSystemModel::layoutChanged, this, [this] {
        if (m_revealing)
            scrollTo(currentIndex(), PositionAtCenter);
    });
}

void CFolderTree::SetFolder(const QString &folder)
{
    const QModelIndex index = m_folders->index(QFileInfo(folder).isDir() ? folder : QDir::homePath());
    setCurrentIndex(index);
    expand(index);
    m_revealing = true;
}

bool CFolderTree::viewportEvent(QEvent *event)
{
    if (event->type() == QEvent::MouseButtonPress || event->type() == QEvent::Wheel)
        m_revealing = false;
    return QTreeView::viewportEvent(event);
}

QString CFolderTree::GetFolder() const
{
    return m_folders->filePath(currentIndex());
}

QStringList CFolderTree::GetFiles(const QStringList &patterns) const
{
    QStringList names = QDir(GetFolder()).entryList(patterns, QDir::Files | QDir::Readable); // letters of any case
    std::ranges::sort(names, ComesBefore);
    return names;
}
