/*
 * Holds sounds and films on a page, either as a path in the tag text or as bytes kept in the
 * board, and loads, stores, copies and draws them. LoadMedia decides between the two forms, and
 * GetPlaySource is where the other methods learn which one applies. A movie first has a still made
 * from the file, which proves that it can be decoded and gives its size. Whatever cannot be found
 * is drawn as a frame with the file's name.
 */
#include "editor/show/MMediaObj.h"

#include "editor/document/DrawDoc.h"
#include "editor/drawobj/BoardContext.h"
#include "editor/drawobj/DrawContext.h"
#include "editor/drawobj/EditHost.h"
#include "editor/drawobj/StoredTags.h"
#include "editor/image/DrawImage.h"
#include "editor/show/ButtonSigns.h"
#include "editor/show/HyperLink.h"
#include "imaging/MovieStill.h"
#include "platform/DropInfo.h"
#include "platform/Paths.h"
#include "platform/WriteFile.h"

#include <QFile>
#include <QFileInfo>

using namespace Qt::StringLiterals;

namespace {
const ArchiveClass<CMMediaObj> mediaRegistration("CMMediaObj");
const ArchiveClass<CSoundObj> soundRegistration("CSoundObj");
const ArchiveClass<CMovieObj> movieRegistration("CMovieObj");

constexpr int stillAt = 300;                                       // milliseconds
constexpr int largestStill = 1280;                                 // pixels, in boards
constexpr qint64 largestHeld = std::numeric_limits<qint32>::max(); // bytes: a longer film stays a file of its own

// A centred square, measured by the shorter side so that it fits boxes of any proportion. In a box
// of 256 by 256, a part of 0.56 gives a side of 143.36.
QRectF SignArea(const QRectF &box, double part)
{
    const double side = std::min(box.width(), box.height()) * part;
    return {box.center() - QPointF(side, side) / 2, QSizeF(side, side)};
}
} // namespace

void CMMediaObj::Serialize(CArchive &ar)
{
    CDrawObj::Serialize(ar);
    // Storing writes all fields, loading asks for the version of the board. The order of the
    // fields is the format itself and has to stay.
    const auto since = [&](int first) { return ar.IsStoring() || ar.Version() >= first; };
    QString oldFileName;
    ar.Field(oldFileName);
    // When storing, this field is still empty and goes out as an empty string. A board that has a
    // name here gets it moved to the tag text.
    if (!oldFileName.isEmpty())
        SetTagText(oldFileName);
    MediaData &m = m_media;
    if (since(537))
        ar.Field<qint32>(m.playMode).Field<qint32>(m.repeat).Field<qint32>(m.linked).Field(m.albumItemText);
    // Boards of versions 537 to 539 have no bytes, so the check after loading makes their media
    // linked whatever their flag says.
    if (since(540))
        ar.Blob(m.bytes);
    if (!ar.IsLoading())
        return;
    m.linked |= m.bytes.isEmpty(); // a board that lost them still knows the file
    // Only a linked file needs a path that leads somewhere. For an embedded one the tag text
    // serves as a name.
    if (m.linked)
        SetTagText(BoardContext::ReadPath(ar, GetTagText()));
}

void CMMediaObj::CopyAttributesTo(CDrawObj &target) const
{
    CDrawObj::CopyAttributesTo(target);
    // Any media object can receive these values, a sound's also a movie; other targets get only
    // the common attributes. The path is not among them, as it is the tag text.
    if (auto *media = dynamic_cast<CMMediaObj *>(&target))
        media->m_media = m_media;
}

QString CMMediaObj::GetInfoText() const
{
    const QString path = GetWorkingFilePath();
    // The field of a template comes first, even if it also counts as linked. For embedded media
    // the full path is shown only while that file still exists, else just its name.
    const QString info = IsTemplatePlaceholder() ? u" テンプレート枠 / "_s + GetTemplateInfo().GetCaption()
                         : IsLinked()            ? u" リンク / "_s + path
                                      : u" 埋め込み / "_s + (QFile::exists(path) ? path : GetFileName(path));
    const QString more = CDrawObj::GetInfoText();
    return more.isEmpty() ? info : info + u'\t' + more;
}

void CMMediaObj::SetOptions(int playMode, bool repeat)
{
    m_media.playMode = playMode;
    m_media.repeat = repeat;
}

// ---- The file

Result<> CMMediaObj::LoadMedia(const QString &path, bool linked)
{
    QFile file(path);
    // The file is opened before any member changes, so a failure here leaves the object as it was.
    if (!OpenToRead(file))
        return Error(ErrorCode::CannotOpen,
                     u"ファイルを開けません。移動または削除されていないか、確かめてください。 [%1]"_s.arg(path));
    // Size overrules the wish to embed: a file of 3 GB is linked even when the caller passes
    // false.
    m_media.linked = linked || file.size() > largestHeld;
    m_media.bytes = m_media.linked ? QByteArray() : file.readAll();
    // Set for embedded media too, since the caption and the name of a collected copy come from it.
    SetTagText(path);
    return {};
}

picture::Source CMMediaObj::GetPlaySource() const
{
    // Bytes count only with the linked flag off and at least one byte present. In all other cases
    // the path is used.
    return !m_media.linked && !m_media.bytes.isEmpty() ? picture::Source(m_media.bytes)
                                                       : picture::Source(GetWorkingFilePath());
}

bool CMMediaObj::IsMissing() const
{
    const picture::Source source = GetPlaySource();
    // Embedded bytes need no file and are not missing. For a path, a folder of that name does not
    // count as a file.
    return !source.isBytes() && !QFileInfo(source.path()).isFile();
}

bool CMMediaObj::EmbedFile()
{
    const QString path = GetWorkingFilePath();
    // A path of the wrong kind is turned away before anything is read. On failure neither the
    // bytes nor the link changes.
    const Result<QByteArray> bytes = IsAcceptedFile(path) ? ReadFile(path, largestHeld) : ErrorCode::NotSupported;
    if (!bytes)
        return false;
    m_media.bytes = *bytes;
    m_media.linked = false;
    return true;
}

// False means that the drop is not meant for this object. A file of the right kind that fails to
// load still gives true: the drop is used up and the user has been told, if there is a view.
bool CMMediaObj::AcceptDrop(const CDropInfo &drop, EditHost *view)
{
    const QString path = ResolvePath(drop.GetFile());
    if (!IsAcceptedFile(path))
        return false;
    // Taken before loading, because a movie changes its own size there and the old area has to be
    // repainted as well.
    const Rect before = GetBoundRect(view);
    if (const Result<> loaded = LoadMedia(path, drop.IsLinked()); !loaded) {
        if (view)
            view->ShowMessage(loaded.error().text);
        return true;
    }
    // Only after success, so that a failed drop leaves the old text. A drop without text clears
    // it.
    SetAlbumItemText(drop.GetText());
    if (GetDocument())
        GetDocument()->InvalidateArea(before); // not sooner: the page is painted while a film is read
    Invalidate(view);
    SetDocModified();
    return true;
}

Result<> CMMediaObj::CopyFileToFolder(const QString &folder)
{
    const QString target = folder + u'/' + AsFileName(GetFileName(GetTagText()));
    // Embedded bytes are written out under the name from the tag text. A file that already has
    // this name is left alone and reported as an error.
    if (const picture::Source source = GetPlaySource(); source.isBytes())
        return QFile::exists(target) ? Result<>(ErrorCode::CannotWrite) : WriteFile(target, m_media.bytes);
    const QString path = GetWorkingFilePath();
    return IsAcceptedFile(path) ? CopyFileOrFail(path, target, true) : ErrorCode::NoSuchFile;
}

void CMMediaObj::OnDoubleClick(EditHost *view, QPoint)
{
    if (view)
        view->PlayMedia(*this);
}

void CMMediaObj::Draw(DrawContext &context) const
{
    // Sounds and movies come back to this when their file is missing, so that the page still tells
    // which one it was.
    DrawNamedFrame(context, GetFileName(GetTagText()));
}

// ---- Sound

CSoundObj::CSoundObj(const Rect &position, CDrawDoc *document) : CMMediaObj(position, document)
{
    SetKind(ObjectKind::Sound);
    SetPrintable(false);
}

bool CSoundObj::IsAcceptedFile(const QString &path) const
{
    return IsSoundFileExt(path);
}

void CSoundObj::Draw(DrawContext &context) const
{
    if (!IsShown())
        return;
    // Asked at each drawing, so a linked file that goes or returns changes the look at the next
    // repaint.
    if (IsMissing())
        return CMMediaObj::Draw(context);
    const QRectF box = GetPositionRef().normalized().toRectF();
    // With a shorter side of 256 the corners get a radius of about 42.7.
    const double radius = std::min(box.width(), box.height()) * corner;
    const PainterState state(context.painter);
    context.painter.setRenderHint(QPainter::Antialiasing);
    QPainterPath plate;
    plate.addRoundedRect(box, radius, radius);
    context.painter.fillPath(plate, ground);
    context.painter.fillPath(MakeButtonSign(PageTarget::Sound, SignArea(box, 0.56)), Qt::white);
}

// ---- Movies

CMovieObj::CMovieObj(const Rect &position, CDrawDoc *document) : CMMediaObj(position, document)
{
    SetKind(ObjectKind::Movie);
}

ObjectClasses CMovieObj::GetClasses() const
{
    ObjectClasses classes = ObjectClass::Movie;
    // The address is put in lower case first, so that one beginning with HTTP in capitals counts
    // as well.
    classes.setFlag(ObjectClass::WebVideo, IsHttpUrl(GetTagText().toLower()));
    return classes;
}

void CMovieObj::CopyAttributesTo(CDrawObj &target) const
{
    CMMediaObj::CopyAttributesTo(target);
    if (auto *movie = dynamic_cast<CMovieObj *>(&target)) {
        // The frame of a running film is left out: a copy starts with the still. Both forms of the
        // still go along, so it need not be encoded again.
        movie->m_still = m_still;
        movie->m_stored = m_stored;
    }
}

bool CMovieObj::IsAcceptedFile(const QString &path) const
{
    return IsMovieFileExt(path);
}

Result<QImage> CMovieObj::MakeStill(const picture::Source &movie)
{
    return MovieStill(movie, stillAt);
}

Result<> CMovieObj::LoadMedia(const QString &path, bool linked)
{
    // Decoding comes before everything else. A film that gives no picture is refused while the old
    // path, bytes and still are untouched.
    const Result<QImage> still = MakeStill(path);
    if (!still)
        return Error(ErrorCode::CannotDecode,
                     u"ビデオを再生できません。この形式のコーデックがないか、ファイルが壊れています。 [%1]"_s.arg(
                         GetFileName(path)));
    // Both have to be read before the base class loads, since that sets the tag text and the movie
    // would no longer look like a first one.
    const bool isField = IsTemplatePlaceholder(), isFirst = !isField && GetTagText().isEmpty();
    if (const Result<> loaded = CMMediaObj::LoadMedia(path, linked); !loaded)
        return loaded;
    SetStill(*still);
    constexpr int screenDpi = 96;
    const Rect before = GetPositionRef().normalized();
    // The division is one of whole numbers: 254 dpi gives a factor of 2, so 640 by 360 pixels
    // become 1280 by 720 units. Below 96 it would give 0, hence the lower limit of 1.
    const QSize size = still->size() * std::max(1, GetBoardDpi() / screenDpi);
    // In a field of a template and in place of another one it takes the room that is there.
    SetPosition(isFirst ? Rect(before.topLeft(), size) : CDrawImage::CalcReplacementRect(before, size, isField));
    // Done after the position was reckoned for a field. From here on Draw has to treat it as a
    // movie and not as an empty field.
    if (isField)
        SetTemplateInfo({});
    UpdateAspectRatio(-1);
    return {};
}

// Keeps the still twice: in full size for drawing now, and as a JPEG of at most 1280 pixels a side
// for the board. One of 1920 by 1080 is stored as 1280 by 720, and this smaller one is what a
// reloaded board shows.
void CMovieObj::SetStill(const QImage &still)
{
    const bool large = std::max(still.width(), still.height()) > largestStill;
    const Result<QByteArray> stored = picture::encode(
        large ? still.scaled(largestStill, largestStill, Qt::KeepAspectRatio, Qt::SmoothTransformation) : still,
        PictureKind::Jpeg);
    m_still = still.convertToFormat(QImage::Format_RGB32);
    // If encoding fails, nothing is kept for the board, but the picture in memory is still shown.
    m_stored = stored.value_or(QByteArray());
}

void CMovieObj::SetFrame(const QImage &frame)
{
    m_frame = frame;
    // Only a repaint is asked for. The document is not marked as modified, as playing changes
    // nothing that is stored.
    Invalidate();
}

void CMovieObj::StoreExtraData(CSerializeDataList &list) const
{
    CMMediaObj::StoreExtraData(list);
    list.SetSerializeData(StoredTag::MovieStill, m_stored);
}

void CMovieObj::LoadExtraData(const CSerializeDataList &list)
{
    CMMediaObj::LoadExtraData(list);
    // Without such an entry the still remains as it is. One that cannot be decoded becomes a null
    // image, for which Draw has a sign of its own.
    if (const QByteArray *still = list.FindSerializeData(StoredTag::MovieStill)) {
        m_stored = *still;
        m_still = picture::decode(m_stored).value_or(QImage()).convertToFormat(QImage::Format_RGB32);
    }
}

void CMovieObj::Draw(DrawContext &context) const
{
    if (!IsShown())
        return;
    if (IsTemplatePlaceholder()) {
        // An empty field is an aid for editing. Where aids are off it leaves no trace, not even
        // the frame for a missing file.
        if (context.ShowsAids())
            DrawPlaceholder(context);
        return;
    }
    if (m_frame.isNull() && IsMissing()) // a file that goes while it plays is still open
        return CMMediaObj::Draw(context);
    const QImage &picture = m_frame.isNull() ? m_still : m_frame;
    const QRectF box = GetPositionRef().normalized().toRectF();
    const PainterState state(context.painter);
    if (!picture.isNull()) {
        context.painter.setRenderHint(QPainter::SmoothPixmapTransform);
        // The picture is stretched to the box, so it is the box that has to keep the film's
        // proportions.
        context.painter.drawImage(box, picture);
        return;
    }
    // Reached with neither a frame nor a still, for example when the stored one could not be
    // decoded.
    context.painter.fillRect(box, Qt::black);
    context.painter.setRenderHint(QPainter::Antialiasing);
    context.painter.fillPath(MakeButtonSign(PageTarget::Video, SignArea(box, 0.4)), Qt::white);
}
