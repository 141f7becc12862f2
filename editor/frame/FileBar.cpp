#include "editor/frame/FileBar.h"

#include "common/Look.h"
#include "common/ThumbnailCtrl.h"
#include "editor/document/ObjectFile.h"
#include "platform/DropInfo.h"
#include "platform/Paths.h"

#include <QCollator>
#include <QDir>
#include <QFileSystemModel>
#include <QMimeData>
#include <QSplitter>
#include <QTreeView>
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
bool isObjectFile(const QString &path)
{
    return path.endsWith(".pof"_L1, Qt::CaseInsensitive);
}

constexpr ModeInfo modes[] = {
    {u"画像", isPicture},
    {u"縮尺画像", isPicture},
    {u"図面", isDrawing},
    {u"ビデオ", IsMovieFileExt},
    {u"サウンド", IsSoundFileExt},
    {u"オブジェクトファイル", isObjectFile},
    {u"外部テキスト", IsTextFileExt},
    {u"設備画像", isPicture},
};
static_assert(std::size(modes) == size_t(FileBarMode::Count));

Result<QImage> smallPicture(const QString &path, int side)
{
    return isObjectFile(path) ? LoadObjectFilePreview(path) : ThumbnailLoader::ofPicture(path, side);
}

} // namespace

CImViewBar::CImViewBar(QWidget *parent) : QDockWidget(parent), m_loader(160)
{
    setObjectName(u"FileBar"_s);
    setAllowedAreas(Qt::LeftDockWidgetArea | Qt::RightDockWidgetArea);
    m_loader.setMaker(smallPicture);
    m_folders = new QFileSystemModel(this);
    m_folders->setFilter(QDir::Dirs | QDir::NoDotAndDotDot);
    m_folders->setRootPath(QDir::rootPath());
    m_tree = new QTreeView;
    m_tree->setModel(m_folders);
    m_tree->setHeaderHidden(true);
    for (int column = 1; column < m_folders->columnCount(); ++column)
        m_tree->hideColumn(column);
    m_files = new CThumbnailCtrl;
    m_files->SetLoader(&m_loader);
    m_files->SetEmptyText(u"このフォルダには表示できるファイルがありません"_s);

    m_files->SetDragData([this](const QList<int> &) {
        auto *data = new QMimeData;
        const QString path = m_files->GetSelectedPath();
        data->setUrls({QUrl::fromLocalFile(path)});
        if (m_mode == FileBarMode::Plans) {
            CDropInfo record;
            record.AddItem(u"No"_s, u"1"_s);
            record.AddItem(u"ファイル名"_s, path);
            record.AddItem(u"縮尺"_s, u"1/100"_s);
            data->setData(u"application/x-board-items"_s, record.GetText().toUtf8());
        }
        return data;
    });

    auto *parts = new QSplitter(Qt::Vertical);
    parts->addWidget(m_tree);
    parts->addWidget(m_files);
    parts->setStretchFactor(1, 2);
    parts->setMinimumWidth(240);
    setWidget(parts);

    connect(m_tree->selectionModel(), &QItemSelectionModel::currentChanged, this, &CImViewBar::FillFiles);
    connect(m_files, &QAbstractItemView::doubleClicked, this, [this] { emit fileChosen(m_files->GetSelectedPath()); });
}

QString CImViewBar::GetFolder() const
{
    return m_folders->filePath(m_tree->currentIndex());
}

void CImViewBar::Show(FileBarMode mode, const QString &folder)
{
    m_mode = mode;
    setWindowTitle(QString::fromUtf16(modes[size_t(mode)].title));
    const QModelIndex index = m_folders->index(QFileInfo(folder).isDir() ? folder : QDir::homePath());
    m_tree->setCurrentIndex(index);
    m_tree->expand(index);
    m_tree->scrollTo(index);
    FillFiles();
    show();
    raise();
}

void CImViewBar::FillFiles()
{
    m_loader.cancelWaiting();
    m_files->RemoveAllItems();
    const QDir folder(GetFolder());
    QStringList names = folder.entryList(QDir::Files | QDir::Readable);
    QCollator byNumber(QLocale::Japanese);
    byNumber.setNumericMode(true);
    std::sort(names.begin(), names.end(), byNumber);
    for (const QString &name : names) {
        if (modes[size_t(m_mode)].shows(name))
            m_files->AddItem({.path = folder.filePath(name), .caption = name});
    }
}
