/*
 * Turns the pages of a document by quarter turns, together with what is placed on them. turn()
 * builds one map per page from its old size, moves layers and masks, re-encodes the planes, moves
 * the guides, and leaves the rest to moveNotes(), which sets the new page size last. Pixels are
 * turned without loss where the codec allows it, and otherwise decoded and packed as PNG.
 */
#include "imaging/kvc/Turn.h"

#include "imaging/codecs/Codec.h"
#include "imaging/codecs/Jpeg.h"

#include <QTransform>

namespace kvc {

namespace {

// page is the size before the turn. One turn of a 400 x 300 page takes (x, y) to (300 - y, x), so
// the top left corner lands at the top right.
QTransform quarterTurn(QSize page, int turns)
{
    switch (turns) {
    case 1:
        return QTransform(0, 1, -1, 0, page.height(), 0);
    case 2:
        return QTransform(-1, 0, 0, -1, page.width(), page.height());
    case 3:
        return QTransform(0, -1, 1, 0, 0, page.width());
    default:
        return {};
    }
}

constexpr int orientations[] = {1, 6, 3, 8}; // what a camera notes for such a turn

Result<> turnPlane(Plane &plane, int turns)
{
    if (plane.isNull())
        return {};
    // A JPEG in one piece is turned without decoding. If that fails, the way through pixels below
    // is taken.
    if (plane.codec == Plane::Jpeg && !plane.tileSide) {
        const Result<QByteArray> jpeg = turnJpegLossless(plane.tiles[0].bytes(), 1, turns);
        if (jpeg) {
            plane = Plane::fromFile(*jpeg, Plane::Jpeg, turns % 2 ? plane.size.transposed() : plane.size);
            return {};
        }
    }
    bool damaged = false;
    const QImage image = picture::upright(plane.image(&damaged), orientations[turns]);
    // Unreadable tiles come back empty; storing them would make the loss permanent.
    if (damaged)
        return ErrorCode::CannotDecode;
    if (image.isNull()) { // nothing but empty tiles
        // The list of tiles can stay: 4 x 3 empty tiles become 3 x 4, the same number.
        plane.size = turns % 2 ? plane.size.transposed() : plane.size;
        return {};
    }
    // PNG even for a former JPEG, so that the turn adds no second loss.
    Result<Plane> turned = Plane::fromImage(image, Plane::Png, -1, plane.tileSide);
    if (!turned)
        return turned.error();
    plane = *std::move(turned);
    return {};
}

// On a 400 x 300 page, one turn takes an item at (10, 20) of 100 x 50 to (230, 10) and 50 x 100.
template <class Item>
void turnPlace(Item &item, const QTransform &map)
{
    const QRect place = map.mapRect(QRect(item.at, item.size));
    item.at = place.topLeft();
    item.size = place.size();
}

// A comma-separated table whose first line names the columns.
QByteArray movedPositions(const QByteArray &csv, const QTransform &map)
{
    QStringList lines = QString::fromUtf8(csv).remove(u'\r').split(u'\n');
    const QStringList keys = lines[0].split(u',');
    const auto x = keys.indexOf(QStringLiteral("X座標")), y = keys.indexOf(QStringLiteral("Y座標"));
    if (x < 0 || y < 0)
        return csv;
    for (qsizetype i = 1; i < lines.size(); ++i) {
        QStringList values = lines[i].split(u',');
        // Rows too short to hold both values, such as the empty one after a final line break, stay
        // as they are.
        if (values.size() <= std::max(x, y))
            continue;
        const QPointF place = map.map(QPointF(values[x].toDouble(), values[y].toDouble()));
        const auto text = [](double value) { return QString::number(qRound(value)); };
        values[x] = text(place.x());
        values[y] = text(place.y());
        lines[i] = values.join(u',');
    }
    return lines.join(u'\n').toUtf8();
}

} // namespace

void moveNotes(Page &page, const QTransform &map, QSize newSize)
{
    // An anchor at (0, 0) counts as not set and stays there.
    if (!page.anchor.isNull())
        page.anchor = map.map(page.anchor);
    if (!page.trim.isEmpty())
        page.trim = map.mapRect(page.trim) & QRect({}, newSize);
    for (Layout &layout : page.layouts)
        layout.csv = Stream(movedPositions(layout.csv.bytes(), map));
    page.size = newSize;
}

Result<> turn(Document &document, int quarterTurnsClockwise)
{
    // Works for negative turns too: -1 becomes 3, and 4 becomes 0.
    const int turns = quarterTurnsClockwise & 3;
    for (Page &page : document.pages) {
        const QTransform map = quarterTurn(page.size, turns);
        // The pointers lead into the page's own lists, which must not grow or shrink until the
        // planes are turned.
        QList<Plane *> planes{&page.thumbnail, &page.merged.colors, &page.merged.opacity};
        for (Layer &layer : page.layers) {
            turnPlace(layer, map);
            planes << &layer.picture.colors << &layer.picture.opacity;
        }
        for (Mask &mask : page.masks) {
            turnPlace(mask, map);
            planes << &mask.picture;
        }
        for (Plane *plane : planes)
            if (const Result<> turned = turnPlane(*plane, turns); !turned)
                return turned;
        for (Guide &guide : page.guides) {
            // One point of the guide is enough. On a 400 x 300 page, one turn makes a horizontal
            // guide at 20 a vertical one at 280.
            const QPointF place = map.map(guide.vertical ? QPointF(guide.position, 0) : QPointF(0, guide.position));
            guide.vertical ^= turns % 2 == 1;
            guide.position = guide.vertical ? place.x() : place.y();
        }
        moveNotes(page, map, turns % 2 ? page.size.transposed() : page.size);
    }
    return {};
}

} // namespace kvc
