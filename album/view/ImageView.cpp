/*
 * Shows a file on the page that suits its kind: canvas, text, media player or message. ShowFile
 * reads on a worker thread, and a QFutureWatcher brings the Content back to the thread of the
 * view, where the page is chosen. The counter m_asked ties a result to its request, so that only
 * the latest one is shown.
 */
#include "album/view/ImageView.h"

#include "album/cabinet/FileKinds.h"
#include "album/cabinet/MissingFiles.h"
#include "album/view/MediaPlayer.h"
#include "common/Look.h"
#include "dxfmeta/kvDxtoMe.h"
#include "imaging/BoardHead.h"
#include "imaging/Picture.h"
#include "platform/Cp932.h"
#include "platform/Paths.h"

#include <QFutureWatcher>
#include <QLabel>
#include <QPlainTextEdit>
#include <QtConcurrentRun>

using namespace Qt::StringLiterals;

namespace album {

namespace {

constexpr qint64 longestText = 4 << 20; // bytes
constexpr int previewSide = 2000, iconSide = 96;

// One of these, or none when the file cannot be shown so.
struct Content
{
    bool missing = false;
    std::shared_ptr<const PictureLevels> picture = {};
    std::optional<Metafile> drawing = {};
    std::optional<QString> text = {};
};

// Runs on the worker thread, so it must not touch widgets. Kinds without a case, such as movies
// and sounds, give an empty Content and are told apart by kind in ShowFile.
Content read(const QString &path, FileKind kind)
{
    if (!QFileInfo::exists(path))
        return {.missing = true};
    const auto ofPicture = [](Result<QImage> image) {
        // The levels are built here to keep that work off the thread of the view.
        return image ? Content{.picture = std::make_shared<PictureLevels>(*std::move(image))} : Content();
    };
    const auto ofDrawing = [](const Result<Metafile> &drawing) {
        return drawing ? Content{.drawing = *drawing} : Content();
    };
    switch (kind) {
    case FileKind::Picture:
        return ofPicture(picture::decode(path));
    case FileKind::Metafile:
        return ofDrawing(Metafile::load(path));
    case FileKind::Drawing:
        return ofDrawing(kvMetaMake(path));
    case FileKind::Board:
        return ofPicture(ReadBoardPicture(path, previewSide));
    case FileKind::ObjectFile:
        return ofPicture(ReadObjectFilePicture(path));
    case FileKind::Text: {
        QFile file(path);
        // Text beyond the first 4 << 20 = 4194304 bytes is not shown.
        return OpenToRead(file) ? Content{.text = DecodeText(file.read(longestText))} : Content();
    }
    default:
        return {};
    }
}

} // namespace

CImageView::CImageView(QWidget *parent)
    : QStackedWidget(parent), m_canvas(new PictureCanvas), m_text(new QPlainTextEdit), m_message(new QLabel)
{
    m_text->setReadOnly(true);
    m_message->setAlignment(Qt::AlignCenter);
    m_message->setWordWrap(true);
    m_message->setForegroundRole(QPalette::PlaceholderText);
    addWidget(m_canvas);
    addWidget(m_text);
    addWidget(m_message);
}

void CImageView::SetDpi(int ofMetafiles, int ofDrawings)
{
    // Counts from the next drawing shown; the present one keeps its size.
    m_metafileDpi = ofMetafiles;
    m_drawingDpi = ofDrawings;
}

void CImageView::Stop()
{
    ++m_asked; // what is still being read does not begin to play
    if (m_media)
        m_media->Stop();
}

void CImageView::ShowMessage(const QString &text)
{
    // Does not end a read under way, whose result will replace the message. Call Stop() first if
    // it must stay.
    m_message->setText(text);
    setCurrentWidget(m_message);
}

void CImageView::ShowFile(const QString &path)
{
    Stop();
    // Taken after Stop() has counted up. If A gets 5 and B then gets 6, the result of A finds 5 !=
    // 6 and is dropped, even when it arrives last.
    const int asked = m_asked;
    const std::optional<FileKind> kind = KindOf(path);
    auto *watcher = new QFutureWatcher<Content>(this);
    connect(watcher, &QFutureWatcherBase::finished, this, [this, watcher, asked, path, kind] {
        // Comes before the check so that the watcher of a dropped result goes, too. Deletion waits
        // for the event loop, so result() can still be called below.
        watcher->deleteLater();
        if (asked != m_asked)
            return; // another file was wanted meanwhile
        const Content content = watcher->result();
        constexpr double millimetresPerInch = 25.4;
        if (content.missing) {
            ShowMessage(MissingText(path));
        } else if (kind == FileKind::Movie || kind == FileKind::Sound) {
            // The player is made for the first movie or sound; until then m_media is null, which
            // Stop() allows for.
            if (!m_media) {
                m_media = new MediaPlayer;
                addWidget(m_media);
            }
            setCurrentWidget(m_media);
            m_media->Play(path, kind == FileKind::Movie);
        } else if (kind == FileKind::Unreadable) {
            // The label holds either a pixmap or text: setting one clears the other.
            m_message->setPixmap(Icon(KindIcon(path)).pixmap(iconSide));
            setCurrentWidget(m_message);
        } else if (content.picture) {
            setCurrentWidget(m_canvas);
            m_canvas->SetPicture(content.picture);
        } else if (content.drawing) {
            const int dpi = kind == FileKind::Drawing ? m_drawingDpi : m_metafileDpi;
            setCurrentWidget(m_canvas);
            // Millimetres become pixels: 254 mm at 100 dpi give 254 * 100 / 25.4 = 1000.
            m_canvas->SetDrawing(*content.drawing, (content.drawing->sizeMm() * dpi / millimetresPerInch).toSize());
        } else if (content.text) {
            setCurrentWidget(m_text);
            m_text->setPlainText(*content.text);
        } else {
            ShowMessage(u"ファイルを表示できません。"_s);
        }
        // Also sent after a message or an icon, but not for a dropped result.
        emit shown();
    });
    // Set after the connection, or a quick read could finish unnoticed. A path of no known kind is
    // not read and ends in the message above.
    watcher->setFuture(QtConcurrent::run([path, kind] { return kind ? read(path, *kind) : Content(); }));
}

} // namespace album
