/*
 * Writes a PDF file with one page for each picture. Every picture becomes a Stream, from JPEG
 * bytes or from packed pixels, and then three numbered objects: the picture, the drawing that
 * places it and the page itself. PdfFile notes where each object starts, because the table at the
 * end of the file needs these places. Everything goes through a QSaveFile, so an early return
 * leaves a file already at the path as it was.
 */
#include "imaging/codecs/Codec.h"
#include "imaging/codecs/JpegHeader.h"
#include "platform/WriteFile.h"

#include <QSaveFile>
#include <QTransform>
#include <QtEndian>

#include <zlib.h>

// One picture a page. JPEG files go in as they are; Qt's own writer would decode and encode them again.
namespace picture {

namespace {

// The parts of a PDF file, numbered as they are written.
class PdfFile
{
public:
    // The second line holds bytes above 127, which tell other programs that the file is binary.
    explicit PdfFile(QIODevice &target) : m_target(target) { write("%PDF-1.4\n%\xe2\xe3\xcf\xd3\n"); }

    // Numbers start at 1, as object 0 belongs to the table itself. The place stays 0 until add
    // fills it, so each reserved number must be added before finish.
    int reserve()
    {
        m_places.append(0);
        return int(m_places.size());
    }
    // The place is noted before anything is written. The content must already name the length of
    // the stream; the line break before endstream does not count towards it.
    void add(int number, const QByteArray &content, const QByteArray &stream = {})
    {
        m_places[number - 1] = m_at;
        write(QByteArray::number(number) + " 0 obj\n" + content + '\n');
        if (!stream.isNull()) {
            write("stream\n");
            write(stream);
            write("\nendstream\n");
        }
        write("endobj\n");
    }
    // Each table entry must be exactly 20 bytes long, so a place of 15 is written as 0000000015.
    // The count includes object 0: one page makes five objects and a count of 6.
    bool finish(int root)
    {
        const qint64 table = m_at;
        const QByteArray count = QByteArray::number(m_places.size() + 1);
        write("xref\n0 " + count + "\n0000000000 65535 f \n");
        for (qint64 place : std::as_const(m_places))
            write(QByteArray::number(place).rightJustified(10, '0') + " 00000 n \n");
        write("trailer\n<< /Size " + count + " /Root " + reference(root) + " >>\nstartxref\n" +
              QByteArray::number(table) + "\n%%EOF\n");
        return m_good;
    }
    static QByteArray reference(int number) { return QByteArray::number(number) + " 0 R"; }

private:
    void write(const QByteArray &bytes)
    {
        // After the first failed write nothing more is written. The position still moves on, but
        // finish then reports the failure.
        m_good = m_good && m_target.write(bytes) == bytes.size();
        m_at += bytes.size();
    }
    QIODevice &m_target;
    QList<qint64> m_places;
    qint64 m_at = 0;
    bool m_good = true;
};

// A picture ready to be stored, with what is needed to place it on its page.
struct Stream
{
    QByteArray dictionary, bytes;
    QSize size;
    int orientation = 1;
    double perMetre = 0;
};

QByteArray pictureDictionary(QSize size, int bits, const QByteArray &colors, const QByteArray &filter, qsizetype length)
{
    return "<< /Type /XObject /Subtype /Image /Width " + QByteArray::number(size.width()) + " /Height " +
           QByteArray::number(size.height()) + " /BitsPerComponent " + QByteArray::number(bits) + " /ColorSpace " +
           colors + " /Filter /" + filter + " /Length " + QByteArray::number(length) + " >>";
}

Result<Stream> jpegStream(const QByteArray &jpeg)
{
    const Result<JpegHeader> header = JpegHeader::read(jpeg);
    if (!header)
        return header.error();
    const bool inks = header->components == 4;
    const QByteArray colors = header->components == 1 ? "/DeviceGray" : inks ? "/DeviceCMYK" : "/DeviceRGB";
    // Adobe files store 255 for no ink. The reversed ranges turn that back into 0 without touching
    // the JPEG data.
    const QByteArray inverted = inks && header->adobe ? " /Decode [1 0 1 0 1 0 1 0]" : "";
    return Stream{pictureDictionary(header->size, 8, colors + inverted, "DCTDecode", jpeg.size()), jpeg, header->size,
                  header->orientation, header->perMetre};
}

// Packed rows without padding, compressed; what is transparent lies on white.
Result<Stream> pixelStream(const QImage &source)
{
    const bool blackAndWhite = isBlackAndWhite(source);
    const bool grey = blackAndWhite || (source.isGrayscale() && !source.hasAlphaChannel());
    const int bits = blackAndWhite ? 1 : 8;
    const QImage::Format format = bits == 1 ? QImage::Format_Mono
                                  : grey    ? QImage::Format_Grayscale8
                                            : QImage::Format_RGB888;
    // Transparency has to go first, because none of the three formats can hold it.
    const QImage image = flattened(source, Qt::white).convertToFormat(format);
    if (image.isNull())
        return ErrorCode::Memory;
    // Ten RGB pixels take 30 bytes, though QImage pads the row to 32; ten black and white ones
    // take 2.
    const qsizetype rowSize = (qsizetype(image.width()) * (bits == 1 ? 1 : image.depth()) + 7) / 8;

    z_stream packer{};
    if (deflateInit(&packer, 6) != Z_OK)
        return ErrorCode::Memory;
    QByteArray packed, room(1 << 16, Qt::Uninitialized);
    for (int y = 0; y < image.height(); ++y) {
        packer.next_in = const_cast<uchar *>(image.constScanLine(y));
        packer.avail_in = uint(rowSize);
        // Only the last row ends the stream; before that zlib may hold data back.
        const int flush = y == image.height() - 1 ? Z_FINISH : Z_NO_FLUSH;
        // A full buffer may mean that more output is waiting, so the row is done only when room is
        // left over.
        do {
            packer.next_out = reinterpret_cast<uchar *>(room.data());
            packer.avail_out = uint(room.size());
            deflate(&packer, flush);
            packed.append(room.constData(), room.size() - packer.avail_out);
        } while (!packer.avail_out);
    }
    deflateEnd(&packer);
    QByteArray colors = grey ? "/DeviceGray" : "/DeviceRGB";
    // In PDF a grey bit of 0 is black. If the first table entry is the lighter one, the range is
    // reversed instead of the bits.
    if (bits == 1 && qGray(image.color(0)) > qGray(image.color(1)))
        colors += " /Decode [1 0]";
    return Stream{pictureDictionary(image.size(), bits, colors, "FlateDecode", packed.size()), packed, image.size(), 1,
                  perMetre(source)};
}

// Fixed notation, because PDF numbers know no exponent. The space after each value separates it
// from the next.
QByteArray numbers(std::initializer_list<double> values)
{
    QByteArray text;
    for (double value : values)
        text += QByteArray::number(value, 'f', 4) + ' ';
    return text;
}

// A unit square, upright as the camera held it, on the whole page.
QByteArray placing(int orientation, QSizeF page)
{
    // For each orientation where the unit vectors and the corner of the stored picture go; y runs upwards.
    constexpr double matrices[9][6] = {{1, 0, 0, 1, 0, 0},   {1, 0, 0, 1, 0, 0},  {-1, 0, 0, 1, 1, 0},
                                       {-1, 0, 0, -1, 1, 1}, {1, 0, 0, -1, 0, 1}, {0, -1, -1, 0, 1, 1},
                                       {0, -1, 1, 0, 0, 1},  {0, 1, 1, 0, 0, 0},  {0, 1, -1, 0, 1, 0}};
    // Takes orientations 0 to 8, with 0 treated as 1. Even places scale with the width, odd ones
    // with the height: orientation 6 on a page of 400 x 600 gives 0 -600 400 0 0 600, which brings
    // the stored top left corner to the top right.
    const double *m = matrices[orientation];
    const double w = page.width(), h = page.height();
    return "q " + numbers({m[0] * w, m[1] * h, m[2] * w, m[3] * h, m[4] * w, m[5] * h}) + "cm /P Do Q";
}

// A size in millimetres wins over the density. Otherwise 3000 x 2000 pixels without a density
// count as 150 per inch, which makes 1440 x 960 points.
QSizeF pageSize(const PdfPage &page, const Stream &stream)
{
    constexpr double pointsPerMm = 72 / 25.4, assumedPerMetre = 150 / 0.0254;
    if (!page.mm.isEmpty())
        return page.mm * pointsPerMm;
    const QSize size = swapsSides(stream.orientation) ? stream.size.transposed() : stream.size;
    return QSizeF(size) * 1000 / (stream.perMetre > 0 ? stream.perMetre : assumedPerMetre) * pointsPerMm;
}

} // namespace

Result<> writePdf(const QList<PdfPage> &pages, const QString &path)
{
    if (pages.isEmpty())
        return ErrorCode::BadArgument;
    QSaveFile target(path);
    if (!target.open(QIODevice::WriteOnly))
        return WriteFailure(target);
    PdfFile pdf(target);
    // Pages name the tree as their parent, while the tree lists pages known only after the loop.
    // Hence both numbers are taken first and both objects written last.
    const int root = pdf.reserve(), tree = pdf.reserve();
    QByteArray kids;
    for (const PdfPage &page : pages) {
        const Result<Stream> stream = page.jpeg.isEmpty() ? pixelStream(page.image) : jpegStream(page.jpeg);
        if (!stream)
            return stream.error();
        const int picture = pdf.reserve(), content = pdf.reserve(), leaf = pdf.reserve();
        const QSizeF size = pageSize(page, *stream);
        const QByteArray drawing = placing(stream->orientation, size);
        pdf.add(picture, stream->dictionary, stream->bytes);
        pdf.add(content, "<< /Length " + QByteArray::number(drawing.size()) + " >>", drawing);
        pdf.add(leaf, "<< /Type /Page /Parent " + PdfFile::reference(tree) + " /MediaBox [0 0 " +
                          numbers({size.width(), size.height()}) + "] /Resources << /XObject << /P " +
                          PdfFile::reference(picture) + " >> >> /Contents " + PdfFile::reference(content) + " >>");
        kids += PdfFile::reference(leaf) + ' ';
    }
    pdf.add(tree, "<< /Type /Pages /Count " + QByteArray::number(pages.size()) + " /Kids [" + kids + "] >>");
    pdf.add(root, "<< /Type /Catalog /Pages " + PdfFile::reference(tree) + " >>");
    return pdf.finish(root) ? CommitFile(target) : WriteFailure(target);
}

} // namespace picture
