/*
 * Shows a folder tree above a grid of the products in the chosen folder. Fill reads the folder on
 * a worker thread and hands the result to Show on the thread of the pane, which fills the grid and
 * renews the watched paths. A change on disk starts a timer that leads back to Fill. Grid items
 * and m_products share their indexes, and DataOf relies on this for dragging and for
 * productsChosen.
 */
#include "album/sources/WorkSpaceBar.h"

#include "common/FolderTree.h"
#include "common/ThumbnailCtrl.h"
#include "imaging/Picture.h"
#include "platform/Each.h"

#include <QDir>
#include <QFileInfo>
#include <QKeyEvent>
#include <QMimeData>
#include <QSplitter>
#include <QtConcurrentRun>

using namespace Qt::StringLiterals;

namespace album {

namespace {

constexpr int paneWidth = 280, pictureSide = 108;

// The first content called exactly "品名" is taken; without one the file name serves.
QString captionOf(const Product &product)
{
    for (const InfoContent &content : product.contents) {
        if (content.InfoName == u"品名"_s)
            return content.Contents;
    }
    return QFileInfo(product.file).fileName();
}

} // namespace

CWorkSpaceBar::CWorkSpaceBar(QWidget *parent)
    : QDockWidget(u"登録"_s, parent), m_loader(pictureSide * 2), m_tree(new CFolderTree), m_grid(new CThumbnailCtrl)
{
    // QMainWindow saves and restores the place of a dock by this name.
    setObjectName(u"WorkSpaceBar"_s);
    setAllowedAreas(Qt::LeftDockWidgetArea | Qt::RightDockWidgetArea);
    m_tree->setDragEnabled(true); // a folder becomes an album
    m_grid->SetLoader(&m_loader);
    m_grid->SetCellSize({pictureSide, pictureSide});
    m_grid->SetSpread(true);
    m_grid->SetEmptyText(u"このフォルダには登録できるファイルがありません。"_s);
    m_grid->setSelectionMode(QAbstractItemView::ExtendedSelection);
    // The grid gets a raw pointer, so the unique_ptr gives up its ownership here.
    m_grid->SetDragData([this](const QList<int> &items) { return DataOf(items).release(); });
    for (QFrame *part : std::initializer_list<QFrame *>{m_tree, m_grid}) {
        part->setFrameShape(QFrame::NoFrame);
        part->installEventFilter(this);
    }
    auto *parts = new QSplitter(Qt::Vertical);
    parts->addWidget(m_tree);
    parts->addWidget(m_grid);
    parts->setStretchFactor(1, 2);
    parts->setHandleWidth(1);
    parts->setMinimumWidth(paneWidth);
    setWidget(parts);
    constexpr int settledMs = 500;
    // Each change starts the 500 ms anew: files that arrive every 100 ms cause one Fill, half a
    // second after the last.
    m_changed.setSingleShot(true);
    m_changed.setInterval(settledMs);
    connect(&m_changed, &QTimer::timeout, this, &CWorkSpaceBar::Fill);
    connect(&m_watcher, &QFileSystemWatcher::directoryChanged, &m_changed, qOverload<>(&QTimer::start));
    connect(&m_watcher, &QFileSystemWatcher::fileChanged, &m_changed, qOverload<>(&QTimer::start));
    connect(m_tree, &CFolderTree::folderChanged, this, &CWorkSpaceBar::Fill);
    // The data lives only until the emit returns, so a receiver must not keep the reference.
    connect(m_grid, &QAbstractItemView::activated, this,
            [this] { emit productsChosen(*DataOf(m_grid->GetSelectedIndexes())); });
}

void CWorkSpaceBar::SetFolder(const QString &folder)
{
    m_folder = folder;
    // Until the pane is first shown the tree has no folder and the path is only remembered;
    // showEvent passes it on.
    if (!m_tree->GetFolder().isEmpty() && m_tree->GetFolder() != folder)
        m_tree->SetFolder(folder);
}

void CWorkSpaceBar::SetLargestPreview(std::optional<int> pixels)
{
    const QString kind = pixels ? u"upTo%1"_s.arg(*pixels) : QString();
    if (kind == m_previews)
        return;
    m_previews = kind;
    // The kind leads each key, as "upTo2000:" before the path, and mid() cuts it off with its
    // colon. With 2000 as the limit, a first page of 3000 x 1000 is refused and one of 2000 x 1500
    // is shown. If the size cannot be probed, the picture is tried all the same.
    if (pixels)
        m_loader.setMaker(kind, [kind, longest = *pixels](const QString &key, int side) -> Result<QImage> {
            const QString path = key.mid(kind.size() + 1);
            const Result<picture::Info> info = picture::probe(path);
            if (info && !info->pages.isEmpty()) {
                const QSize size = info->pages[0].size;
                if (std::max(size.width(), size.height()) > longest)
                    return Error(ErrorCode::NotSupported);
            }
            return ThumbnailLoader::ofPicture(path, side);
        });
    // Keys are made in Show, so the grid must be filled again. Before the first showing there is
    // nothing to renew.
    if (!m_tree->GetFolder().isEmpty())
        Fill();
}

void CWorkSpaceBar::showEvent(QShowEvent *event)
{
    QDockWidget::showEvent(event);
    if (m_tree->GetFolder().isEmpty()) {
        // Must come before Fill, which takes the folder from the tree.
        m_tree->SetFolder(m_folder);
        Fill();
    }
}

// While the pane has the keyboard, these keys are not for the album beside it.
bool CWorkSpaceBar::eventFilter(QObject *watched, QEvent *event)
{
    // Qt asks with ShortcutOverride before it runs a shortcut. Once accepted, the key goes to the
    // focused tree or grid as an ordinary key press.
    if (event->type() == QEvent::ShortcutOverride) {
        const auto *key = static_cast<QKeyEvent *>(event);
        if (key->matches(QKeySequence::SelectAll) || key->matches(QKeySequence::Delete) ||
            key->matches(QKeySequence::Cut))
            event->accept();
    }
    return QDockWidget::eventFilter(watched, event);
}

// A server may take its time.
void CWorkSpaceBar::Fill()
{
    m_folder = m_tree->GetFolder();
    // The worker gets a copy of the path and does not touch the pane.
    QtConcurrent::run([folder = m_folder] {
        Content content;
        if (folder.isEmpty())
            return content;
        content.products = ProductsIn(folder);
        content.watched += folder; // and its lists, which other programs may write in place
        for (const QFileInfo &list : QDir(folder).entryInfoList({u"*.csv"_s, u"*.tsv"_s}, QDir::Files))
            content.watched += list.filePath();
        return content;
    }).then(this, [this, folder = m_folder](const Content &content) {
        // The user may have gone to another folder during the read; its late result is dropped.
        if (folder == m_folder)
            Show(content);
    });
}

void CWorkSpaceBar::Show(const Content &content)
{
    m_loader.cancelWaiting();
    m_grid->RemoveAllItems();
    // QFileSystemWatcher warns about empty lists, hence both checks. Adding the paths anew also
    // picks up a list that was deleted and written again, which the watcher had let go.
    if (const QStringList former = m_watcher.directories() + m_watcher.files(); !former.isEmpty())
        m_watcher.removePaths(former);
    if (!content.watched.isEmpty())
        m_watcher.addPaths(content.watched);
    // Items are added in the order of m_products, one for each product, to keep the indexes equal.
    m_products = content.products;
    for (const Product &product : m_products)
        m_grid->AddItem({.path = m_previews.isEmpty() ? product.file : m_previews + u':' + product.file,
                         .caption = captionOf(product)});
}

std::unique_ptr<QMimeData> CWorkSpaceBar::DataOf(const QList<int> &items) const
{
    // Indexes are not checked: they must come from the grid as Show last filled it.
    return MakeProductData(Each<std::vector<Product>>(items, [&](const int item) { return m_products[size_t(item)]; }));
}

} // namespace album
