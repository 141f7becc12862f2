#pragma once

#include "common/PanelDock.h"
#include "imaging/ThumbnailLoader.h"

#include <QFileSystemWatcher>
#include <QTimer>

class CFolderTree;
class CThumbnailCtrl;

// What the file browser shows; the commands that open it count in this order.
enum class FileBarMode { Pictures, Plans, Drawings, Movies, Sounds, Objects, Texts, EquipmentPictures, Count };

// A side bar with the files of one kind: a folder tree, and the files of the chosen folder as small pictures. They are
// put onto the page by a double-click, or dragged.
class CImViewBar : public PanelDock
{
    Q_OBJECT
public:
    explicit CImViewBar(QMainWindow &window);

    void Show(FileBarMode mode, const QString &folder);
    FileBarMode GetMode() const { return m_mode; }
    bool IsFilled() const; // somebody has said what it shows

signals:
    void fileChosen(const QString &path);
    void folderChosen(const QString &folder); // by the user

private:
    void FillFiles();
    QStringList SelectedFiles() const;
    void Renew(); // files came or went

    FileBarMode m_mode = FileBarMode::Pictures;
    ThumbnailLoader m_loader;
    QFileSystemWatcher m_watcher;
    QTimer m_settled;
    CFolderTree *m_tree;
    CThumbnailCtrl *m_files;
};
