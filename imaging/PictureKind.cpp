/*
 * Tells picture formats apart, by a file's first bytes or by its extension, and makes the lists
 * and filters that file dialogs need. Reading goes through open(), which gives the same kind of
 * device for bytes in memory and for a file, so head() and kindByContent() need not care which
 * they have. The names all come from one table: kindByExtension() reads it from suffix to kind,
 * extensionsOf() and extension() from kind to suffix. The two functions at the end add PDF to the
 * photograph kinds.
 */
#include "imaging/Picture.h"
#include "platform/Paths.h"
#include "platform/WriteFile.h"

#include <QBuffer>
#include <QFile>
#include <QFileInfo>

#include <png.h>

using namespace Qt::StringLiterals;

namespace picture {

namespace {

struct Extension
{
    PictureKind kind;
    const char *suffix;
    bool written; // the kind's own extension, in which files are written
};

// The order counts: extensionsOf() lists suffixes as they stand here, and extension() takes the
// first written one of a kind.
constexpr Extension extensions[] = {
    {PictureKind::Bmp, "bmp", true},         {PictureKind::Bmp, "dib", false},  {PictureKind::Jpeg, "jpg", true},
    {PictureKind::Jpeg, "jpeg", false},      {PictureKind::Jpeg, "jpe", false}, {PictureKind::Jpeg, "jfif", false},
    {PictureKind::Kvc, "kvc", true},         {PictureKind::Dxf, "dxf", false},  {PictureKind::Jwc, "jwc", false},
    {PictureKind::Hgl, "hgl", false},        {PictureKind::Tiff, "tif", true},  {PictureKind::Tiff, "tiff", false},
    {PictureKind::Emf, "emf", false},        {PictureKind::Wmf, "wmf", false},  {PictureKind::Png, "png", true},
    {PictureKind::ObjectFile, "pof", false}, {PictureKind::Gif, "gif", true},   {PictureKind::Pdf, "pdf", false},
};

} // namespace

Result<std::unique_ptr<QIODevice>> Source::open() const
{
    // An empty QByteArray is still a valid source of bytes, so the flag decides, not the content.
    if (m_isBytes) {
        auto buffer = std::make_unique<QBuffer>();
        // QBuffer takes new data only while it is closed, so this goes before open().
        buffer->setData(m_bytes);
        buffer->open(QIODevice::ReadOnly);
        return std::unique_ptr<QIODevice>(std::move(buffer));
    }
    if (m_path.isEmpty())
        return ErrorCode::NoSuchFile;
    auto file = std::make_unique<QFile>(m_path);
    // Existence is asked only after opening has failed, to tell a missing file from one that
    // cannot be opened.
    if (!OpenToRead(*file))
        return Error(file->exists() ? ErrorCode::CannotOpen : ErrorCode::NoSuchFile, file->errorString());
    return std::unique_ptr<QIODevice>(std::move(file));
}

Result<QByteArray> Source::bytes() const
{
    if (m_isBytes)
        return m_bytes;
    return ReadFile(m_path);
}

// May give fewer bytes than asked for, and none when opening fails; callers cannot tell a short
// file from an unreadable one.
QByteArray Source::head(qsizetype size) const
{
    const auto file = open();
    return file ? (*file)->read(size) : QByteArray();
}

PictureKind kindByContent(const Source &source)
{
    // Eight bytes are the length of the PNG signature, the longest one compared here.
    const QByteArray head = source.head(8);
    if (head.startsWith("BM"))
        return PictureKind::Bmp;
    if (head.startsWith("KV"))
        return PictureKind::Kvc;
    if (head.startsWith("\xff\xd8"))
        return PictureKind::Jpeg;
    if (head.startsWith("II") || head.startsWith("MM"))
        return PictureKind::Tiff;
    // The size is checked first, as png_sig_cmp would read past the end of a shorter head. It
    // answers 0 for a match.
    if (head.size() == 8 && png_sig_cmp(reinterpret_cast<png_const_bytep>(head.constData()), 0, 8) == 0)
        return PictureKind::Png;
    if (head.startsWith("GIF"))
        return PictureKind::Gif;
    if (head.startsWith("%PDF"))
        return PictureKind::Pdf;
    return PictureKind::Unknown;
}

PictureKind kindByExtension(const QString &path)
{
    // Only what follows the last dot counts: "plan.old.JPG" gives "JPG" and so Jpeg.
    const QString suffix = QFileInfo(path).suffix();
    for (const Extension &entry : extensions)
        if (suffix.compare(QLatin1String(entry.suffix), Qt::CaseInsensitive) == 0)
            return entry.kind;
    return PictureKind::Unknown;
}

QStringList extensionsOf(PictureKind kind)
{
    QStringList found;
    for (const Extension &entry : extensions)
        if (entry.kind == kind)
            found += u'.' + QLatin1String(entry.suffix);
    return found;
}

QString patterns(const QList<PictureKind> &kinds, QLatin1StringView between)
{
    QStringList found;
    // Each extension has just its leading dot, so ".tif" becomes "*.tif" and nothing else in it
    // changes.
    for (const PictureKind kind : kinds)
        found += extensionsOf(kind).replaceInStrings(u"."_s, u"*."_s);
    return found.join(between);
}

// Each entry is a name with its patterns, a bar, the patterns again and a bar. For Tiff alone that
// is "TIFF(*.tif,*.tiff)|*.tif;*.tiff|", after an entry of the same form for all kinds together.
// One more bar ends the list.
QString fileFilters(const QList<PictureKind> &kinds)
{
    const auto nameOf = [](PictureKind kind) {
        switch (kind) {
        case PictureKind::Bmp:
            return u"Windows Bitmap"_s;
        case PictureKind::Kvc:
            return u"Orvane Compress"_s;
        case PictureKind::Jpeg:
            return u"JPEG"_s;
        case PictureKind::Tiff:
            return u"TIFF"_s;
        default:
            return extension(kind).mid(1).toUpper();
        }
    };
    const auto entry = [](const QString &name, const QStringList &patterns) {
        return name + u'(' + patterns.join(u',') + u")|"_s + patterns.join(u';') + u'|';
    };
    QStringList all;
    QString single;
    for (const PictureKind kind : kinds) {
        // The namespace must be named, since the variable declared here already hides the
        // function.
        const QStringList patterns = picture::patterns({kind}).split(u';');
        single += entry(nameOf(kind), patterns);
        all += patterns;
    }
    return entry(u"利用可能なすべての形式"_s, all) + single + u'|';
}

// Empty for kinds without a written entry, such as Dxf or Emf.
QString extension(PictureKind kind)
{
    for (const Extension &entry : extensions)
        if (entry.kind == kind && entry.written)
            return u'.' + QLatin1String(entry.suffix);
    return {};
}

} // namespace picture

bool IsImageFileExt(const QString &path)
{
    const PictureKind kind = picture::kindByExtension(path);
    return kind == PictureKind::Pdf || picture::photographs.contains(kind);
}

QString ImageFilePatterns(QLatin1StringView between)
{
    return picture::patterns(picture::photographs + QList{PictureKind::Pdf}, between);
}
