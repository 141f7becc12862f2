/*
 * Rewrites a finished PDF so that equal pictures lie in it once and photographs have the wanted
 * JPEG quality. readPdf() cuts the file into its objects with the help of the table at its end.
 * PackPdfPictures() then copies them in the order of their places, leaves out repeated pictures,
 * directs later references to the first one, and writes a new table. Objects keep their numbers
 * throughout. A file with another layout is passed on unchanged.
 */
#include "editor/export/PdfPictures.h"

#include "imaging/Picture.h"
#include "platform/WriteFile.h"

#include <QCryptographicHash>
#include <QIODevice>
#include <QRegularExpression>

#include <map>

using namespace Qt::StringLiterals;

namespace {

constexpr int writersQuality = 94; // that the toolkit gives photographs; more cannot be had from them

// A PDF as the toolkit writes it: numbered objects, and at the end a table of their places.
struct PdfParts
{
    // The views point into the array given to readPdf(), which must stay alive and unchanged as
    // long as the parts are used.
    QByteArrayView start, trailer;
    qsizetype count = 0;                // rows of the table
    std::map<qsizetype, int> places;    // numbers by place
    QHash<int, QByteArrayView> objects; // by number
};

std::optional<PdfParts> readPdf(QByteArrayView pdf)
{
    const auto line = [pdf](qsizetype from) {
        const qsizetype end = from < 0 ? -1 : pdf.indexOf('\n', from);
        return end < 0 ? QByteArrayView() : pdf.sliced(from, end - from);
    };
    const qsizetype last = pdf.lastIndexOf("startxref\n");
    // The number after "startxref", 10 characters with its line end, is the place of the table.
    // Text that is no number gives 0 and is refused below.
    const qsizetype table = last < 0 ? -1 : line(last + 10).trimmed().toLongLong();
    if (table <= 0 || table >= last || line(table) != "xref")
        return {};
    PdfParts parts;
    const QByteArrayView range = line(table + 5); // "0 34"
    parts.count = range.sliced(range.indexOf(' ') + 1).trimmed().toLongLong();
    constexpr qsizetype row = 20;
    // The rows follow "xref", the line with the range, and their two line ends.
    const qsizetype rows = table + 5 + range.size() + 1;
    // Dividing the room that is left, rather than multiplying the count, keeps a huge count from
    // overflowing.
    if (parts.count < 1 || parts.count > (last - rows) / row)
        return {};
    for (int i = 0; i < parts.count; ++i) {
        const QByteArrayView text = pdf.sliced(rows + i * row, row);
        const qsizetype place = text.first(10).toLongLong();
        // A row is ten digits, a space, five digits, a space and at 17 the letter: "n" for an
        // object in use, "f" for a free number. The row's index is the object's number.
        if (text[17] == 'n' && place > 0 && place < table)
            parts.places.emplace(place, i);
    }
    for (auto it = parts.places.begin(); it != parts.places.end(); ++it) {
        const auto next = std::next(it);
        // The table tells only where objects start. Sorted by place, an object ends where the next
        // one begins, and the last one at the table.
        const qsizetype end = next == parts.places.end() ? table : next->first;
        parts.objects.insert(it->second, pdf.sliced(it->first, end - it->first));
    }
    if (parts.places.empty())
        return {};
    parts.start = pdf.first(parts.places.begin()->first);
    parts.trailer = pdf.sliced(rows + parts.count * row, last - rows - parts.count * row);
    return parts;
}

// What an object says about itself, without its number and its stream.
QByteArray descriptionOf(QByteArrayView object)
{
    const qsizetype from = object.indexOf("obj\n") + 4, stream = object.indexOf("stream\n");
    return object.sliced(from, (stream < 0 ? object.size() : stream) - from).toByteArray();
}

void replaceReferences(QByteArray &text, const QHash<int, int> &others)
{
    // Takes whole numbers only: with 7 to be replaced by 4, "7 0 R" becomes "4 0 R" while "17 0 R"
    // stays.
    static const QRegularExpression reference(u"\\b(\\d+) 0 R\\b"_s);
    const QString before = QString::fromLatin1(text);
    QString after;
    qsizetype copied = 0;
    for (auto it = reference.globalMatch(before); it.hasNext();) {
        const QRegularExpressionMatch match = it.next();
        if (const auto other = others.constFind(match.captured(1).toInt()); other != others.cend()) {
            after += before.mid(copied, match.capturedStart() - copied) + QString::number(*other);
            // Copying goes on right behind the number, which leaves " 0 R" as it was.
            copied = match.capturedEnd(1);
        }
    }
    if (copied > 0)
        text = (after + before.mid(copied)).toLatin1();
}

struct Picture
{
    QByteArray description, stream;
};

// Nothing for objects that are no picture.
std::optional<Picture> pictureIn(QByteArrayView object, const PdfParts &parts)
{
    // The length stands in an object of its own: "/Length 12 0 R" means that object 12 holds the
    // number of bytes.
    static const QRegularExpression length(u"/Length (\\d+) 0 R"_s);
    Picture picture{descriptionOf(object), {}};
    if (!picture.description.contains("/Subtype /Image"))
        return {};
    const QRegularExpressionMatch match = length.match(QString::fromLatin1(picture.description));
    const qsizetype from = object.indexOf("stream\n") + 7;
    const qsizetype size =
        descriptionOf(parts.objects.value(match.captured(1).toInt())).trimmed().split('\n').value(0).toLongLong();
    if (!match.hasMatch() || size <= 0 || size > object.size() - from)
        return {};
    // Equal pictures have different length objects, and their numbers would make the descriptions
    // differ. With "#" in their place the pictures can be compared; the real length is put in on
    // writing.
    picture.description.replace(match.capturedStart(), match.capturedLength(), "/Length #");
    picture.stream = object.sliced(from, size).toByteArray();
    return picture;
}

void encodeAgain(Picture &picture, int quality)
{
    // At 93 and above there is nothing to gain, and a picture that is not stored as JPEG stays
    // lossless.
    if (quality >= writersQuality - 1 || !picture.description.contains("/DCTDecode"))
        return;
    const Result<QImage> image = picture::decode(picture.stream);
    const Result<QByteArray> smaller = image ? picture::encode(*image, PictureKind::Jpeg,
                                                               {.quality = quality, .smallest = true})
                                             : image.error();
    // When decoding or encoding fails, or the result is no smaller, the old stream stays. The
    // description fits either way, as both are JPEG.
    if (smaller && smaller->size() < picture.stream.size())
        picture.stream = *smaller;
}

} // namespace

Result<> PackPdfPictures(const QByteArray &pdf, int quality, QIODevice &to, const std::function<bool()> &isWanted)
{
    const std::optional<PdfParts> parts = readPdf(pdf);
    qint64 written = 0;
    // Counts the bytes that the device took, because the places in the new table are measured in
    // what is written.
    const auto write = [&](QByteArrayView text) { written += std::max<qint64>(to.write(text.data(), text.size()), 0); };
    if (!parts) {
        write(pdf); // larger than it could be, and right
        return written == pdf.size() ? Result<>() : WriteFailure(to);
    }
    // 0 stands for a number without an object, as for a picture that was left out.
    std::vector<qint64> places(parts->count, 0);
    QHash<QByteArray, int> known; // pictures by what they are
    QHash<int, int> same;         // pictures that another one stands for
    write(parts->start);
    for (const auto &[place, number] : parts->places) {
        // Asked before each object, so a large file can be stopped midway; what was written until
        // then stays in the device.
        if (!isWanted())
            return ErrorCode::Cancelled;
        const QByteArrayView object = parts->objects.value(number);
        const QByteArray first = QByteArray::number(number) + " 0 obj\n";
        if (std::optional<Picture> picture = pictureIn(object, *parts)) {
            // A picture can refer to another one, such as its mask. With equal masks already
            // brought to one number, the pictures that use them come out equal too.
            replaceReferences(picture->description, same);
            QCryptographicHash hash(QCryptographicHash::Sha1);
            hash.addData(picture->description);
            // The hash is taken before encoding again, so a repeated picture is recognised without
            // that work.
            hash.addData(picture->stream);
            const auto other = known.constFind(hash.result());
            if (other != known.cend()) {
                // Only objects that come later are redirected, so a picture has to stand in the
                // file before whatever uses it.
                same.insert(number, *other);
                continue;
            }
            known.insert(hash.result(), number);
            encodeAgain(*picture, quality);
            picture->description.replace("/Length #", "/Length " + QByteArray::number(picture->stream.size()));
            places[number] = written;
            write(first + picture->description + "stream\n");
            write(picture->stream);
            write("\nendstream\nendobj\n");
            continue;
        }
        places[number] = written;
        QByteArray description = descriptionOf(object);
        // References are replaced in the description alone. The stream is copied as it is, since
        // its bytes could look like a reference by chance.
        const qsizetype rest = object.indexOf("obj\n") + 4 + description.size();
        replaceReferences(description, same);
        write(first + description);
        write(object.sliced(rest));
    }
    const qint64 table = written;
    QByteArray end = "xref\n0 " + QByteArray::number(parts->count) + '\n';
    // Place 1234 gives "0000001234 00000 n " and a line end, 20 bytes as the format demands. A
    // picture that was left out becomes a free row, so the other numbers and the count stay valid.
    for (const qint64 place : places)
        end += QByteArray::number(place).rightJustified(10, '0') + (place > 0 ? " 00000 n \n" : " 65535 f \n");
    // The old trailer still fits because neither the count nor the numbers have changed; only the
    // place of the table is new.
    end += parts->trailer.toByteArray() + "startxref\n" + QByteArray::number(table) + "\n%%EOF\n";
    write(end);
    return written == table + end.size() ? Result<>() : WriteFailure(to);
}
