/*
 * Shows the files of one kind from a chosen folder, and hands them out by activation or dragging.
 * The tree supplies folder and file names, the table of modes filters them, and FillFiles puts the
 * rest into the thumbnail list. A file system watcher and a short timer lead to Renew, which fills
 * the list again but keeps selection and scroll position.
 */
#include "editor/frame/FileBar.h"

#include "common/FolderTree.h"
#include "common/ThumbnailCtrl.h"
#include "editor/document/ObjectFile.h"
#include "imaging/Picture.h"
#include "platform/DropInfo.h"
#include "platform/Paths.h"

#include <QDir>
#include <QFileInfo>
#include <QMimeData>
#include <QScrollBar>
#include <QSplitter>
#include <QUrl>

using namespace Qt::StringLiterals;

namespace {

struct ModeInfo
{
    const char16_t *title;
    bool (*shows)(const QString &path);
};

bool isPicture(const QString &path)
{
    return IsImageFileExt(path);
}
bool isDrawing(const QString &path)
{
    return IsCadFileExt(path) || IsMetafileExt(path);
}

// Indexed by FileBarMode, so the rows must stand in the order of that enum. The assertion below
// checks their number, not their order.
constexpr ModeInfo modes[] = {
    {u"画像", isPicture},
    {u"縮尺画像", isPicture},
    {u"図面", isDrawing},
    {u"ビデオ", IsMovieFileExt},
    {u"サウンド", IsSoundFileExt},
    {u"オブジェクトファイル", IsObjectFile},
    {u"外部テキスト", IsTextFileExt},
    {u"設備画像", isPicture},
};
static_assert(std::size(modes) == size_t(FileBarMode::Count));

} // namespace

CImViewBar::CImViewBar(QMainWindow &window)
    : PanelDock(window, u"ファイル"_s, u"FileBar"_s, new QSplitter(Qt::Vertical)), m_loader(160)
{
    setAllowedAreas(Qt::LeftDockWidgetArea | Qt::RightDockWidgetArea);
    m_tree = new CFolderTree;
    m_files = new CThumbnailCtrl;
    m_files->SetLoader(&m_loader);
    m_files->SetEmptyText(u"このフォルダには表示できるファイルがありません。"_s);

    m_files->setSelectionMode(QAbstractItemView::ExtendedSelection);
    // Runs for each drag and describes the selected files twice: as URLs, and as records of named
    // items.
    m_files->SetDragData([this](const QList<int> &) {
        auto *data = new QMimeData;
        QList<QUrl> files;
        CDropInfo records;
        for (const QString &path : SelectedFiles()) {
            files += QUrl::fromLocalFile(path);
            // The file has been added already, so the numbers count from 1.
            records.AddItem(u"No"_s, QString::number(files.size()));
            records.AddItem(u"ファイル名"_s, path);
            if (m_mode == FileBarMode::Plans)
                records.AddItem(u"縮尺"_s, u"1/100"_s);
            else // a product of which only the picture is known
                records.AddItem(u"品名"_s, QFileInfo(path).completeBaseName());
        }
        data->setUrls(files);
        // In the other modes the URLs go alone.
        if (m_mode == FileBarMode::Plans || m_mode == FileBarMode::EquipmentPictures)
            SetDropText(*data, records.GetText());
        return data;
    });

    // Relies on PanelDock having made the splitter from the initializer list its widget.
    auto *parts = static_cast<QSplitter *>(widget());
    parts->addWidget(m_tree);
    parts->addWidget(m_files);
    parts->setStretchFactor(1, 2);
    parts->setMinimumWidth(240);

    connect(m_tree, &CFolderTree::folderChanged, this, [this](const QString &folder) {
        FillFiles();
        emit folderChosen(folder);
    });
    connect(m_files, &QAbstractItemView::activated, this, [this] { emit fileChosen(m_files->GetSelectedPath()); });
    constexpr int settleMs = 300; // many files may come at once
    // Each change starts the timer anew, so changes at 0, 100 and 200 ms lead to one renewal at
    // about 500 ms.
    m_settled.setSingleShot(true);
    m_settled.setInterval(settleMs);
    // A bar that is out of sight is not renewed; its visibilityChanged makes up for that later.
    const auto renew = [this] {
        if (IsInFront() && IsFilled())
            Renew();
    };
    connect(&m_settled, &QTimer::timeout, this, renew);
    connect(this, &QDockWidget::visibilityChanged, this, renew); // it may have missed something
    connect(&m_watcher, &QFileSystemWatcher::directoryChanged, &m_settled, qOverload<>(&QTimer::start));
}

void CImViewBar::Show(FileBarMode mode, const QString &folder)
{
    // Set before FillFiles, which picks the filter by it.
    m_mode = mode;
    setWindowTitle(QString::fromUtf16(modes[size_t(mode)].title));
    {
        // Otherwise folderChanged would fill the list once more and report the folder as if the
        // user had chosen it.
        const QSignalBlocker quiet(m_tree);
        m_tree->SetFolder(folder);
    }
    FillFiles();
    SetAllShown(true);
}

bool CImViewBar::IsFilled() const
{
    return !m_tree->GetFolder().isEmpty();
}

QStringList CImViewBar::SelectedFiles() const
{
    QStringList files;
    for (const int index : m_files->GetSelectedIndexes())
        files += m_files->GetItem(index)->path;
    return files;
}

void CImViewBar::Renew()
{
    // Remembered by path, because indexes shift: when a.png comes before b.png, the selected b.png
    // moves from 0 to 1.
    const QStringList selected = SelectedFiles();
    const int scrolled = m_files->verticalScrollBar()->value();
    FillFiles();
    for (int i = 0; i < m_files->GetCount(); ++i)
        if (selected.contains(m_files->GetItem(i)->path))
            m_files->selectionModel()->select(m_files->model()->index(i, 0), QItemSelectionModel::Select);
    // The scroll bar needs its new range first, or it would cut the old value down to a range that
    // is out of date.
    m_files->doItemsLayout();
    m_files->verticalScrollBar()->setValue(scrolled);
}

void CImViewBar::FillFiles()
{
    // Just the shown folder is watched. If it could not be added, the lists stay different and the
    // next fill tries again.
    if (const QStringList shown(m_tree->GetFolder()); m_watcher.directories() != shown) {
        if (!m_watcher.directories().isEmpty())
            m_watcher.removePaths(m_watcher.directories());
        m_watcher.addPaths(shown);
    }
    // Thumbnails still waiting belong to the list that is about to be emptied.
    m_loader.cancelWaiting();
    m_files->RemoveAllItems();
    const QDir folder(m_tree->GetFolder());
    for (const QString &name : m_tree->GetFiles()) {
        // The filter gets the bare name, the item its full path.
        if (modes[size_t(m_mode)].shows(name))
            m_files->AddItem({.path = folder.filePath(name), .caption = name});
    }
}
