#pragma once

#include "imaging/Picture.h"

class QIODevice;

// The file formats behind Picture.h, one entry each. Only imaging/ looks in here.
namespace picture {

struct Decoded
{
    QImage image; // its own resolution set; the colour profile still to be applied
    int orientation = 1;
};

// What fails may be thrown (Need): Picture.h answers for all of them.
struct Codec
{
    PictureKind kind;
    Result<Info> (*probe)(QIODevice &file);
    // The picture as stored. want.size may be used to decode less; the result need not have it.
    Result<Decoded> (*decode)(const Source &source, const Want &want);
    Result<QByteArray> (*encode)(const QList<QImage> &pages, const Write &how);
};

// For codecs that need all bytes at once.
template <Result<Decoded> (*decode)(const QByteArray &bytes, const Want &want)>
Result<Decoded> decodeAll(const Source &source, const Want &want)
{
    const Result<QByteArray> bytes = source.bytes();
    return bytes ? decode(*bytes, want) : bytes.error();
}

extern const Codec bmpCodec, jpegCodec, kvcCodec, tiffCodec, pngCodec, gifCodec, pdfCodec;
const Codec *codecOf(PictureKind kind); // null for kinds that are no pictures

// No picture is larger than a side of 500,000 pixels or a gigapixel in all.
Result<> checkSize(qint64 width, qint64 height);
// An image with room for its pixels, or the error that there is no memory for them.
Result<QImage> newImage(QSize size, QImage::Format format);

// Cameras turn pictures by a number from 1 (upright) to 8.
bool swapsSides(int orientation);
QImage upright(const QImage &image, int orientation);

// Every QImage claims a resolution, the screen's, when none was set: that one counts as none.
void setPerMetre(QImage &image, double perMetre);

// Whole dots per inch where the file's whole dots per metre came from such.
double perInch(double perMetre);
// One bit a pixel and no colours, in either order.
bool isBlackAndWhite(const QImage &image);

// The reading of one page of Qt's own formats. The caller has found its size with checkSize: Qt does not always know
// it.
Result<Decoded> readWithQt(const QByteArray &bytes, const char *format);
Result<QByteArray> writeWithQt(const QImage &image, const char *format, int quality);

} // namespace picture
