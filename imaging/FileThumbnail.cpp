/*
 * Makes the small picture that stands for a file. The extension picks a row of a table, and the
 * function in that row reads or draws the content at a reduced size. If the row has no function,
 * or the function fails, the icon of the row is taken and the error goes along as the reason. The
 * calls share nothing but the reader for CAD drawings, which is atomic because they may run on
 * several threads.
 */
#include "imaging/FileThumbnail.h"

#include "imaging/BoardHead.h"
#include "imaging/MovieStill.h"
#include "imaging/Picture.h"
#include "platform/Cp932.h"
#include "platform/Folders.h"
#include "platform/FontSubstitution.h"
#include "platform/Paths.h"

#include <QFile>
#include <QFileInfo>
#include <QPainter>
#include <QSvgRenderer>

#include <atomic>

using namespace Qt::StringLiterals;

namespace {

constexpr int iconSide = 96;
constexpr double millimetresPerInch = 25.4;
constexpr int pictureBits = 24; // of what is drawn here

// Null until SetDrawingReader is called; until then CAD drawings get their icon.
std::atomic<DrawingReader> readDrawing = nullptr;

// For pictures whose original size is not passed on: the thumbnail's own size counts as that of
// the content. It is taken before the image is moved away, which would leave it empty.
FileThumbnail drawn(QImage image)
{
    const QSize size = image.size();
    return {std::move(image), size, pictureBits, 0, false, {}};
}

// Probing first gives the true size, so that decoding can aim at the small one: 1000 x 400 with a
// side of 300 becomes 300 x 120. Of several pages the first is shown.
Result<FileThumbnail> ofRaster(const QString &path, const ThumbnailSizes &sizes)
{
    const Result<picture::Info> info = picture::probe(path);
    if (!info)
        return info.error();
    if (info->pages.isEmpty())
        return ErrorCode::CannotDecode;
    const picture::PageInfo &page = info->pages.front();
    Result<QImage> image = picture::decode(path, {.size = picture::fitted(page.size, sizes.side)});
    if (!image)
        return image.error();
    // From pixels a metre to pixels an inch: 11811 gives 300.
    return FileThumbnail{*std::move(image), page.size, page.bits, qRound(page.perMetre * 0.0254), false, {}};
}

Result<FileThumbnail> ofDrawing(const Result<Metafile> &drawing, int dpi, int side)
{
    if (!drawing)
        return drawing.error();
    // 254 x 127 mm at 150 dpi count as 1500 x 750 pixels, which is reported, while the image gets
    // 300 x 150 for a side of 300. At least one pixel each way, so that a flat drawing still has
    // an image.
    const QSize whole = (drawing->sizeMm() / millimetresPerInch * dpi).toSize().expandedTo({1, 1});
    QImage image(picture::fitted(whole, side), QImage::Format_RGB32);
    if (image.isNull())
        return ErrorCode::Memory;
    image.fill(Qt::white);
    QPainter painter(&image);
    painter.setRenderHint(QPainter::Antialiasing);
    drawing->paint(painter, image.rect());
    // Ended before the image is handed over, since copying a QImage that is being painted on makes
    // a deep copy.
    painter.end();
    return FileThumbnail{image, whole, pictureBits, dpi, false, {}};
}

Result<FileThumbnail> ofMetafile(const QString &path, const ThumbnailSizes &sizes)
{
    return ofDrawing(Metafile::load(path), sizes.metafileDpi, sizes.side);
}

Result<FileThumbnail> ofCadDrawing(const QString &path, const ThumbnailSizes &sizes)
{
    // Read once, so that the pointer that is checked is also the one that is called, even if
    // another thread sets it in between.
    const DrawingReader reader = readDrawing;
    return reader ? ofDrawing(reader(path), sizes.drawingDpi, sizes.side) : ErrorCode::NotInThisBuild;
}

// Success with a null image counts as a failure, too, so that the icon is shown in place of
// nothing.
Result<FileThumbnail> shrunk(const Result<QImage> &image, int side)
{
    if (!image || image->isNull())
        return image ? Error(ErrorCode::CannotDecode) : image.error();
    return drawn(picture::fitted(*image, side));
}

Result<FileThumbnail> ofMovie(const QString &path, const ThumbnailSizes &sizes)
{
    return shrunk(MovieStill(path), sizes.side);
}

Result<FileThumbnail> ofBoard(const QString &path, const ThumbnailSizes &sizes)
{
    return shrunk(ReadBoardPicture(path, sizes.side), sizes.side);
}

Result<FileThumbnail> ofObjectFile(const QString &path, const ThumbnailSizes &sizes)
{
    return shrunk(ReadObjectFilePicture(path), sizes.side);
}

// The first lines, as much as fits.
Result<FileThumbnail> ofText(const QString &path, const ThumbnailSizes &sizes)
{
    // Far more than the square can show; the rest of a long file is never read.
    constexpr qint64 enough = 1 << 16;
    constexpr int fontSize = 13, margin = 4, longestLine = 200;
    QFile file(path);
    if (!OpenToRead(file))
        return Error(ErrorCode::CannotOpen, file.errorString());
    const QString text = DecodeText(file.read(enough));
    QImage image(sizes.textSide, sizes.textSide, QImage::Format_RGB32);
    if (image.isNull())
        return ErrorCode::BadArgument;
    image.fill(Qt::white);
    QPainter painter(&image);
    painter.setFont(substitutedFont(u"MS UI Gothic"_s, fontSize));
    const int height = painter.fontMetrics().lineSpacing();
    int y = margin;
    for (QStringView line : QStringView(text).split(u'\n')) {
        // A line that begins within the square is still drawn, even if its lower part is cut off.
        if (y >= image.height())
            break;
        if (line.endsWith(u'\r'))
            line.chop(1);
        painter.drawText(QRect(margin, y, image.width(), height), Qt::TextExpandTabs | Qt::TextSingleLine,
                         line.left(longestLine).toString());
        y += height;
    }
    painter.end();
    // A text has no size in pixels, no depth and no resolution.
    return FileThumbnail{image, {}, 0, 0, false, {}};
}

struct Kind
{
    QStringView extensions;
    const char *icon;
    Result<FileThumbnail> (*make)(const QString &path, const ThumbnailSizes &sizes); // null: has no picture
};

// The order matters: the first and the last row are found by their position, not by extensions, so
// new kinds belong between them. Among those the first match wins.
constexpr Kind kinds[] = {
    {u"", "picture", ofRaster}, // whatever IsImageFileExt takes
    {u"*.emf;*.wmf", "drawing", ofMetafile},
    {u"*.dxf", "drawing", ofCadDrawing},
    {u"*.p21;*.sfc", "drawing", nullptr},
    {u"*.mpg;*.mpeg;*.avi;*.wmv;*.mov;*.qt;*.mp4;*.m2t", "video", ofMovie},
    {u"*.txt", "text-file", ofText},
    {u"*.dmt", "file-board", ofBoard},
    {u"*.tmt;*.tmd", "file-template", ofBoard},
    {u"*.dms", "file-slide", ofBoard},
    {u"*.pof", "file-object", ofObjectFile},
    {u"*.wav;*.mp3;*.wma;*.mid;*.rmi;*.aiff", "sound", nullptr},
    {u"", "file", nullptr},
};

const Kind &kindOf(const QString &path)
{
    if (IsImageFileExt(path))
        return kinds[0];
    // The search stops before the last row, and what it returns when nothing matches is just that
    // row, the plain file.
    return *std::find_if(std::begin(kinds) + 1, std::end(kinds) - 1,
                         [&](const Kind &kind) { return MatchFileExtension(path, kind.extensions); });
}

QImage iconNamed(const char *name)
{
    QImage image(iconSide, iconSide, QImage::Format_ARGB32_Premultiplied);
    image.fill(Qt::transparent);
    QPainter painter(&image);
    // If the icon cannot be loaded, nothing is drawn and the image stays transparent.
    QSvgRenderer(Folders::data(u"icons/%1.svg"_s.arg(QLatin1StringView(name)))).render(&painter);
    return image;
}

} // namespace

Result<FileThumbnail> MakeFileThumbnail(const QString &path, const ThumbnailSizes &sizes)
{
    if (!QFileInfo(path).isFile())
        return Error(ErrorCode::NoSuchFile, path);
    const Kind &kind = kindOf(path);
    // Stays without a code for kinds that have no picture, which tells them from those whose
    // content failed.
    Error reason;
    if (kind.make) {
        Result<FileThumbnail> made = kind.make(path, sizes);
        if (made)
            return made;
        reason = made.error();
    }
    return FileThumbnail{iconNamed(kind.icon), {}, 0, 0, true, reason};
}

void SetDrawingReader(DrawingReader reader)
{
    readDrawing = reader;
}
