/*
 * Shows folders in a tree whose file system model lives only from showEvent() to hideEvent(). The
 * chosen folder and the expanded ones outlast it in m_folder and m_open, from which the next
 * showEvent() restores them. Choices made in the tree and those made through SetFolder() meet in
 * Choose(), which emits the signal only for a real change.
 */
#include "common/FolderTree.h"

#include "common/FileDialog.h"
#include "platform/CompareKey.h"

#include <QDir>
#include <QFileIconProvider>
#include <QFileSystemModel>

#include <algorithm>

CFolderTree::CFolderTree(QWidget *parent) : QTreeView(parent)
{
    setHeaderHidden(true);
}

void CFolderTree::showEvent(QShowEvent *event)
{
    QTreeView::showEvent(event);
    if (m_folders)
        return;
    m_folders = new QFileSystemModel(this);
    m_folders->setFilter(QDir::Dirs | QDir::NoDotAndDotDot);
    m_folders->setIconProvider(&KindsOfFiles());
    m_folders->setRootPath(QDir::rootPath());
    setModel(m_folders);
    for (int column = 1; column < m_folders->columnCount(); ++column)
        hideColumn(column);
    // The tree learns about folders in the background and sorts them later still: only then is the place of the chosen
    // one known.
    connect(m_folders, &QFileSystemModel::layoutChanged, this, [this] {
        if (m_revealing)
            scrollTo(currentIndex(), PositionAtCenter);
    });
    // The exchange empties m_open, so the next hideEvent() does not add to an old list.
    for (const QString &folder : std::exchange(m_open, {}))
        expand(m_folders->index(folder));
    if (!m_folder.isEmpty())
        SetFolder(m_folder);
}

void CFolderTree::hideEvent(QHideEvent *event)
{
    QTreeView::hideEvent(event);
    if (!m_folders)
        return;
    // indexBelow() walks the rows as they stand in the tree, so an open folder inside a closed one
    // is not remembered.
    for (QModelIndex i = m_folders->index(0, 0); i.isValid(); i = indexBelow(i))
        if (isExpanded(i))
            m_open += m_folders->filePath(i);
    setModel(nullptr);
    delete std::exchange(m_folders, nullptr);
}

void CFolderTree::currentChanged(const QModelIndex &current, const QModelIndex &previous)
{
    QTreeView::currentChanged(current, previous);
    if (current.isValid())
        Choose(m_folders->filePath(current));
}

void CFolderTree::Choose(const QString &folder)
{
    // m_folder is new before the signal goes out, so a slot can already call GetFiles(). In
    // SetFolder() the change of the current row may have brought the same path here; the second
    // call then stays silent.
    if (std::exchange(m_folder, folder) != folder)
        emit folderChanged(folder);
}

void CFolderTree::SetFolder(const QString &folder)
{
    const QString there = QDir(QFileInfo(folder).isDir() ? folder : QDir::homePath()).absolutePath();
    // While the tree is hidden there is no model: the path is only kept, and showEvent() hands it
    // over again.
    if (m_folders) {
        const QModelIndex index = m_folders->index(there);
        setCurrentIndex(index);
        expand(index);
        m_revealing = true;
    }
    Choose(there);
}

bool CFolderTree::viewportEvent(QEvent *event)
{
    // Once the user clicks or turns the wheel, folders that arrive late must not scroll the tree
    // back.
    if (event->type() == QEvent::MouseButtonPress || event->type() == QEvent::Wheel)
        m_revealing = false;
    return QTreeView::viewportEvent(event);
}

QStringList CFolderTree::GetFiles(const QStringList &patterns) const
{
    QStringList names = QDir(GetFolder()).entryList(patterns, QDir::Files | QDir::Readable); // letters of any case
    std::ranges::sort(names, ComesBefore);
    return names;
}
