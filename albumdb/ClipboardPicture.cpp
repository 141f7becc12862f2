/*
 * Turns a file into data for the clipboard. DB2_CopyClipboard chooses by the extension: board
 * documents and templates give their stored preview, text files their text, metafiles and CAD
 * files a drawing with a picture of it, and images the decoded picture. The helpers pass on an
 * error or build the QMimeData, which the caller then owns.
 */
#include "albumdb/Copy.h"
#include "dxfmeta/kvDxtoMe.h"
#include "imaging/BoardHead.h"
#include "imaging/Picture.h"
#include "platform/Cp932.h"
#include "platform/Metafile.h"
#include "platform/Paths.h"
#include "platform/WriteFile.h"

#include <QMimeData>
#include <QPainter>

using namespace Qt::StringLiterals;

namespace {

constexpr qint64 largestText = 65000; // bytes
constexpr double millimetresPerInch = 25.4;

using Data = std::unique_ptr<QMimeData>;

Result<Data> ofPicture(const Result<QImage> &picture)
{
    if (!picture)
        return picture.error();
    Data data = std::make_unique<QMimeData>();
    data->setImageData(*picture);
    return data;
}

Result<Data> ofText(const QString &path)
{
    const Result<QByteArray> text = ReadFile(path, largestText);
    if (!text)
        return text.error();
    Data data = std::make_unique<QMimeData>();
    data->setText(DecodeText(*text));
    return data;
}

// As a picture for every program, and as the drawing that it is for those that take one.
Result<Data> ofMetafile(const Result<Metafile> &metafile, int dpi)
{
    if (!metafile)
        return ErrorCode::CannotDecode;
    // 254 mm at 96 dpi give 960 pixels. A side that rounds to 0, or a dpi of 0, ends as
    // CannotDecode.
    const QSize size = (metafile->sizeMm() * dpi / millimetresPerInch).toSize();
    if (size.isEmpty())
        return ErrorCode::CannotDecode;
    QImage picture(size, QImage::Format_ARGB32_Premultiplied);
    if (picture.isNull())
        return ErrorCode::Memory;
    // A new QImage has undefined pixels, and the drawing need not cover them all.
    picture.fill(Qt::white);
    QPainter painter(&picture);
    metafile->paint(painter, picture.rect());
    painter.end();
    Data data = std::make_unique<QMimeData>();
    data->setImageData(picture);
    data->setData(u"image/x-emf"_s, metafile->emf());
    return data;
}

Result<Data> ofBoard(const QString &path)
{
    const Result<QByteArray> preview = ReadDocumentThumbnail(path);
    return preview ? ofPicture(picture::decode(*preview)) : preview.error();
}

} // namespace

Result<Data> DB2_CopyClipboard(const QString &filePath, int dpi)
{
    if (IsBoardDocFileExt(filePath) || IsTemplateFileExt(filePath))
        return ofBoard(filePath);
    if (IsTextFileExt(filePath))
        return ofText(filePath);
    if (IsMetafileExt(filePath))
        return ofMetafile(Metafile::load(filePath), dpi);
    if (IsCadFileExt(filePath))
        return ofMetafile(kvMetaMake(filePath), dpi);
    // A PDF is left out here even if it counts as an image file, and ends as NotSupported.
    if (IsImageFileExt(filePath) && !MatchFileExtension(filePath, u"*.pdf"))
        return ofPicture(picture::decode(filePath));
    return ErrorCode::NotSupported;
}
