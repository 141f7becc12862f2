/*
 * Fills a thumbnail list with an optional choice of no picture, the pictures of a folder and its
 * groups, and a last place that asks for more files. m_entries holds the pictures in list order,
 * so a list index minus First() is an index into it. m_path is the choice and may name a file that
 * isn't listed. Fill rebuilds the entries and the list and ends in SetPath, which selects the
 * place for m_path; m_filling keeps selections made by code from being reported. chosen is emitted
 * after a selection by the user, an addition or a deletion.
 */
#include "filterdlg/PictureStrip.h"

#include "common/DialogParts.h"
#include "common/FileDialog.h"
#include "common/LongWork.h"
#include "common/Look.h"
#include "common/Messages.h"
#include "common/ThumbnailCtrl.h"
#include "imaging/Picture.h"
#include "imaging/ThumbnailLoader.h"
#include "platform/Folders.h"
#include "platform/Language.h"

#include <QAction>
#include <QFileInfo>
#include <QMimeData>
#include <QPainter>
#include <QScrollBar>
#include <QShortcut>
#include <QUrl>

using namespace Qt::StringLiterals;

namespace {

// Prefix of the list keys that go to the maker set in the constructor. Fill builds its keys with
// it, so both must use the same word.
const QString kind = u"look"_s;

// Shared by the drop test and the file dialog, so that both ways of adding accept the same kinds.
const QList<PictureKind> &taken()
{
    static const QList<PictureKind> kinds = {PictureKind::Bmp, PictureKind::Jpeg, PictureKind::Tiff,
                                             PictureKind::Png, PictureKind::Gif,  PictureKind::Kvc};
    return kinds;
}

// Sized in device pixels but drawn in logical ones: a 74 x 74 cell at ratio 2 gives a 148 x 148
// image, with the 20 x 20 icon at (27, 27). The inset of half a pixel keeps the frame, 1 wide,
// wholly inside the image.
QImage openPicture(QSize size, double ratio)
{
    QImage image(size * ratio, QImage::Format_ARGB32_Premultiplied);
    image.setDevicePixelRatio(ratio);
    image.fill(Qt::transparent);
    QPainter p(&image);
    p.setRenderHint(QPainter::Antialiasing);
    p.setPen(QPen(lookColours().softText, 1, Qt::DashLine));
    p.drawRoundedRect(QRectF(QPointF(), QSizeF(size)).adjusted(0.5, 0.5, -0.5, -0.5), 3, 3);
    const QSize icon(20, 20);
    const QPoint middle(size.width() / 2 - 10, size.height() / 2 - 10);
    Icon(u"open"_s).paint(&p, QRect(middle, icon));
    return image;
}

// Group and file, which are the same wherever the program is installed.
QString placeInLibrary(const QString &path)
{
    // The last two parts: "C:/New/Sky/a.jpg" and "D:/Old/Sky/a.jpg" both give "Sky/a.jpg".
    return path.section(u'/', -2);
}

QStringList filesOf(const QMimeData &data)
{
    QStringList paths;
    for (const QUrl &url : data.urls())
        if (taken().contains(picture::kindByExtension(url.toLocalFile())))
            paths += url.toLocalFile();
    return paths;
}

} // namespace

PictureStrip::PictureStrip(const Options &options, QWidget *parent)
    : QWidget(parent), m_options(options), m_list(new CThumbnailCtrl),
      m_delete(new QAction(InLanguage(u"削除(&D)", u"&Delete"), this)),
      m_loader(new ThumbnailLoader(std::max(options.cell.width(), options.cell.height()) * 2, this))
{
    // The maker holds its own copy of the function and nothing of the widget, as the function may
    // run on another thread.
    if (m_options.look)
        m_loader->setMaker(kind, [look = m_options.look](const QString &key, int side) -> Result<QImage> {
            // Takes all after the first colon, so that colons in the path survive: "look:C:/a.bmp"
            // gives "C:/a.bmp".
            const QImage image = look(key.section(u':', 1), side); // "look:/path"
            return image.isNull() ? Result<QImage>(ErrorCode::CannotDecode) : image;
        });
    m_list->SetLoader(m_loader);
    m_list->SetCellSize(m_options.cell);
    m_list->SetOutlines(false);
    if (m_options.inRow) {
        m_list->setWrapping(false);
        m_list->setVerticalScrollBarPolicy(Qt::ScrollBarAlwaysOff);
        m_list->setHorizontalScrollBarPolicy(Qt::ScrollBarAsNeeded);
        m_list->setFixedHeight(m_options.cell.height() + 56);
    }
    InColumn(this, {m_list});

    connect(m_list, &CThumbnailCtrl::itemSelected, this, [this](int index) {
        // With a choice of no picture and 5 pictures, index 0 gives entry -1 and an empty path, 1
        // to 5 give entries 0 to 4, and 6, the last place, gives 5 and is ignored. Selecting the
        // present path again is not reported.
        const int entry = index - First();
        const QString path = entry >= 0 && entry < m_entries.size() ? m_entries[entry].path : QString();
        if (m_filling || index < 0 || entry >= m_entries.size() || path == m_path)
            return;
        m_path = path;
        emit chosen(m_path);
    });
    // The last place acts on a click, not on being selected, so reaching it with the arrow keys
    // opens no dialog.
    connect(m_list, &QAbstractItemView::clicked, this, [this](const QModelIndex &index) {
        if (index.row() == m_entries.size() + First())
            Open();
    });
    m_delete->setShortcut(Qt::Key_Delete);
    // The key works only while the list itself has the focus.
    m_delete->setShortcutContext(Qt::WidgetShortcut);
    connect(m_delete, &QAction::triggered, this, &PictureStrip::DeleteOwn);
    m_list->addAction(m_delete);
    m_list->setContextMenuPolicy(Qt::ActionsContextMenu);
    connect(m_list->selectionModel(), &QItemSelectionModel::selectionChanged, this,
            [this] { m_delete->setEnabled(SelectedOwn()); });
    connect(new QShortcut(Qt::ALT | Qt::Key_O, this), &QShortcut::activated, this, &PictureStrip::Open);
    // A drop is accepted when at least one of its files is of a kind in taken(); the others are
    // left out. Where in the list it lands makes no difference.
    m_list->SetDrops({[](const QDropEvent &event) {
                          return filesOf(*event.mimeData()).isEmpty() ? Qt::IgnoreAction : Qt::CopyAction;
                      },
                      [this](const QDropEvent &event, int) { Add(filesOf(*event.mimeData())); }});
}

void PictureStrip::SetFolder(const QString &folder)
{
    m_folder = folder;
    Fill();
}

void PictureStrip::Fill()
{
    // Emptying and refilling the list can change its selection. Without the flag that could
    // overwrite m_path, which is still needed for SetPath at the end.
    m_filling = true;
    m_entries = library::pictures(m_folder);
    for (const QString &group : library::groups(m_folder))
        m_entries += library::pictures(m_folder + u'/' + group);
    m_list->RemoveAllItems();
    if (First()) {
        CThumbnailObj nothing;
        nothing.caption = m_options.none;
        nothing.picture = picture::decode(Folders::data(u"bin/none.bmp"_s)).value_or(QImage());
        m_list->AddItem(nothing);
    }
    for (const library::Entry &entry : std::as_const(m_entries)) {
        CThumbnailObj item{.path = m_options.look ? kind + u':' + entry.path : entry.path, .caption = entry.title};
        m_list->AddItem(item);
    }
    // Must stay the last item: the click handler finds it at m_entries.size() + First().
    CThumbnailObj open;
    open.caption = InLanguage(u"開く(O)...", u"Open...");
    open.picture = openPicture(m_options.cell, devicePixelRatioF());
    m_list->AddItem(open);
    m_filling = false;
    SetPath(m_path);
}

void PictureStrip::SetPath(const QString &path)
{
    const QString found = library::find(path, m_folder);
    // That of another installation is the same picture.
    const auto entry = std::find_if(m_entries.cbegin(), m_entries.cend(), [&](const library::Entry &one) {
        return one.path == found || (!one.own && placeInLibrary(one.path) == placeInLibrary(found));
    });
    // An empty path takes place 0: the choice of no picture or, without that, the first picture,
    // whose path then becomes m_path. Nothing is emitted, so a caller learns of this through
    // GetPath.
    const bool first = path.isEmpty() && (First() || !m_entries.isEmpty());
    const int index = first ? 0 : entry != m_entries.cend() ? int(entry - m_entries.cbegin()) + First() : -1;
    m_path = first && !First() ? m_entries[0].path : !found.isEmpty() ? found : path;
    m_filling = true;
    if (index < 0) {
        m_list->clearSelection();
    } else {
        m_list->SelectItem(index);
        m_list->scrollTo(m_list->model()->index(index, 0));
    }
    m_filling = false;
}

bool PictureStrip::HasPicture() const
{
    // False for an empty path and for a chosen file that is gone.
    return QFileInfo(m_path).isFile();
}

void PictureStrip::Open()
{
    // A click has selected the last place while m_path kept the earlier choice. Selecting that
    // again lets it stand if the dialog is cancelled.
    SetPath(m_path); // the last place is no picture
    const std::unique_ptr<CFileDlg> dialog = CreateFileDlg(
        this, {.several = true, .title = m_options.caption, .filters = picture::fileFilters(taken())});
    if (dialog->exec() == QDialog::Accepted)
        Add(dialog->GetPathNames());
}

void PictureStrip::Add(const QStringList &paths)
{
    // Ends as the last file that was copied: of three where the second fails, the third is chosen
    // and the message still appears.
    QString added;
    bool failed = false;
    LongWork(false).RunBeside([&] {
        for (const QString &path : paths) {
            const Result<QString> copy = library::add(path, m_folder, m_options.keep);
            if (copy)
                added = *copy;
            failed = failed || !copy;
        }
    });
    if (!added.isEmpty()) {
        // Set before Fill, whose SetPath selects it. That selection is silent, hence the emit
        // afterwards.
        m_path = added;
        Fill();
        emit chosen(m_path);
    }
    if (failed)
        AppMessageBox(this, InLanguage(u"背景画像の追加に失敗しました。", u"The picture could not be added."),
                      QMessageBox::Critical);
}

const library::Entry *PictureStrip::SelectedOwn() const
{
    // The choice of no picture gives -1 and the last place m_entries.size(); both return null. The
    // pointer goes into m_entries and is void after the next Fill.
    const int index = m_list->GetSelectedIndex() - First();
    return index >= 0 && index < m_entries.size() && m_entries[index].own ? &m_entries[index] : nullptr;
}

void PictureStrip::DeleteOwn()
{
    const library::Entry *entry = SelectedOwn();
    if (!entry || !AskBeforeLoss(this, InLanguage(u"\"%1\" を削除します。よろしいですか？",
                                                  u"\"%1\" will be deleted. Is that all right?")
                                           .arg(entry->title)))
        return;
    library::remove(entry->path);
    // The empty path makes SetPath fall back to place 0, and chosen reports what that gave. entry
    // must not be used once Fill has run.
    m_path.clear();
    Fill();
    emit chosen(m_path);
}
