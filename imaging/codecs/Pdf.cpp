/*
 * Draws PDF pages as pictures with Qt's PDF module; there is no encoder here. Probing and decoding
 * both go through load and take their default size from pixelSize, so a page is drawn as large as
 * it was listed unless another size is wanted.
 */
#include "imaging/codecs/Codec.h"

#include <QBuffer>
#include <QPainter>
#include <QPdfDocument>

namespace picture {

namespace {

// An inch has 72 points, so a point becomes 300 / 72 pixels: an A4 page of 595 x 842 points gives
// 2479 x 3508.
constexpr double pointsPerMetre = 72 / 0.0254, pixelsPerMetre = 300 / 0.0254;

Result<> load(QPdfDocument &document, QIODevice &file)
{
    document.load(&file);
    if (document.status() == QPdfDocument::Status::Ready && document.pageCount() > 0)
        return {};
    return document.error() == QPdfDocument::Error::IncorrectPassword ? ErrorCode::CannotOpen : ErrorCode::CannotDecode;
}

QSizeF pixelSize(const QPdfDocument &document, int page)
{
    return document.pagePointSize(page) * (pixelsPerMetre / pointsPerMetre);
}

Result<Info> probe(QIODevice &file)
{
    QPdfDocument document;
    Need(load(document, file));
    Info info{PictureKind::Pdf, {}};
    for (int i = 0; i < document.pageCount(); ++i) {
        PageInfo page{.size = pixelSize(document, i).toSize(), .bits = 24, .perMetre = pixelsPerMetre};
        info.pages.append(page);
    }
    return info;
}

// A page on white paper, at 300 dots per inch or the wanted size.
Result<Decoded> decode(const QByteArray &bytes, const Want &want)
{
    // Stands before the document, which reads from it while drawing, and so is destroyed after it.
    QBuffer buffer;
    buffer.setData(bytes);
    buffer.open(QIODevice::ReadOnly);
    QPdfDocument document;
    Need(load(document, buffer));
    const int page = want.page > 0 && want.page < document.pageCount() ? want.page : 0;
    const QSize size = want.size.isEmpty() ? pixelSize(document, page).toSize() : want.size;
    Need(checkSize(size.width(), size.height()));
    const QImage drawn = document.render(page, size);
    QImage image = Need(newImage(size, QImage::Format_RGB32));
    if (drawn.isNull())
        return ErrorCode::CannotDecode;
    // The drawn page is transparent where nothing is printed, so the paper has to be there first.
    image.fill(Qt::white);
    QPainter(&image).drawImage(0, 0, drawn);
    setPerMetre(image, pixelsPerMetre);
    return Decoded{std::move(image)};
}

} // namespace

const Codec pdfCodec{PictureKind::Pdf, probe, decodeAll<decode>, nullptr};

} // namespace picture
