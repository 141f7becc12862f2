/*
 * Walks over the entities of a drawing, settles pen and layer and passes each kind it knows to a
 * handler from a table. Insertions go back into the same walk for the entities of their block, and
 * m_insertion tells those their place, layer and pen. m_reader, m_pen, m_layerName and m_insertion
 * are shared by all levels, so going into a block means saving them and putting them back. m_left
 * is counted down over the whole drawing and stops blocks that multiply beyond measure.
 */
#include "dxfmeta/EntityDrawer.h"

#include <algorithm>
#include <cmath>

namespace dxf {

namespace {

constexpr qint64 mostInserted = 1'000'000; // entities of blocks, again and again
constexpr int shortestEntity = 20;         // bytes
constexpr int deepestBlock = 40;

// Gives what is seen from above of the entity's own axes: x at right angles to the direction, y
// from the cross product of both, and a shift by the elevation along the direction. Seen from (0,
// 0, -1), x is mirrored and y is not, so (3, 4) lands on (-3, 4). A direction without length
// changes nothing.
QTransform seenFrom(double x, double y, double z, double elevation)
{
    const double length = std::hypot(x, y, z);
    if (!(length > 0))
        return {};
    x /= length;
    y /= length;
    z /= length;
    // The axes of an entity follow from the direction that it is seen from.
    constexpr double nearlyUpright = 1.0 / 64;
    // Close to the z axis, a cross product with that axis would be almost zero, so the y axis is
    // used there instead. This keeps size away from 0 below.
    const bool isUpright = std::abs(x) < nearlyUpright && std::abs(y) < nearlyUpright;
    double rightX = isUpright ? z : -y, rightY = isUpright ? 0 : x, rightZ = isUpright ? -x : 0;
    const double size = std::hypot(rightX, rightY, rightZ);
    rightX /= size;
    rightY /= size;
    rightZ /= size;
    return QTransform(rightX, rightY, y * rightZ - z * rightY, z * rightX - x * rightZ, x * elevation, y * elevation);
}

} // namespace

// The allowance grows with the file: 2,000,000 bytes add 100,000 entities to the 1,000,000.
EntityDrawer::EntityDrawer(const DrawingFile &file, const DxfOptions &options, Canvas &canvas)
    : m_file(file), m_options(options), m_canvas(canvas), m_texts(canvas, options.monochrome), m_reader(file.reader(0)),
      m_left(mostInserted + file.size() / shortestEntity)
{
    for (const QString &name : options.hiddenLayers)
        m_hiddenLayers.insert(name.toCaseFolded());
}

const QHash<QByteArrayView, EntityDrawer::Handler> &EntityDrawer::handlers()
{
    static const QHash<QByteArrayView, Handler> table = {
        {"LINE", {&EntityDrawer::DrawLineEntity}},
        {"POINT", {&EntityDrawer::DrawPointEntity, 0, Pen::Plain}},
        {"SOLID", {&EntityDrawer::DrawSolidEntity}},
        {"TRACE", {&EntityDrawer::DrawSolidEntity}},
        {"3DFACE", {&EntityDrawer::DrawFaceEntity}},
        {"ARC", {&EntityDrawer::DrawArcEntity}},
        {"CIRCLE", {&EntityDrawer::DrawCircleEntity}},
        {"ELLIPSE", {&EntityDrawer::DrawEllipseEntity, 2}},
        {"SPLINE", {&EntityDrawer::DrawSplineEntity, 2}},
        {"POLYLINE", {&EntityDrawer::DrawPolylineEntity, 0, Pen::Itself}},
        {"LWPOLYLINE", {&EntityDrawer::DrawLwPolylineEntity}},
        {"INSERT", {&EntityDrawer::DrawInsertEntity, 0, Pen::Itself}},
        {"DIMENSION", {&EntityDrawer::DrawDimensionEntity, 5, Pen::Itself}},
        {"ARC_DIMENSION", {&EntityDrawer::DrawDimensionEntity, 5, Pen::Itself}},
        {"LARGE_RADIAL_DIMENSION", {&EntityDrawer::DrawDimensionEntity, 5, Pen::Itself}},
        {"ACAD_TABLE", {&EntityDrawer::DrawTableEntity, 0, Pen::Plain}},
        {"MLINE", {&EntityDrawer::DrawMLineEntity}},
        {"LEADER", {&EntityDrawer::DrawLeaderEntity}},
        {"MULTILEADER", {&EntityDrawer::DrawMultiLeaderEntity, 4}},
        {"HATCH", {&EntityDrawer::DrawHatchEntity, 8, Pen::Plain}},
        {"TEXT", {&EntityDrawer::DrawTextEntity, 3, Pen::Plain}},
        {"ATTRIB", {&EntityDrawer::DrawAttribEntity, 3, Pen::Itself}},
        {"ATTDEF", {&EntityDrawer::DrawAttribEntity, 3, Pen::Itself}},
        {"MTEXT", {&EntityDrawer::DrawMTextEntity, 20, Pen::Plain}},
        {"TOLERANCE", {&EntityDrawer::DrawToleranceEntity, 30, Pen::Plain}},
    };
    return table;
}

void EntityDrawer::DrawEntitiesSection(bool isPaperSpace)
{
    m_isPaperSpace = isPaperSpace;
    if (m_file.entitiesAt() >= 0)
        drawEntities(m_file.entitiesAt());
}

void EntityDrawer::drawEntities(qsizetype at)
{
    // A block may be inserted thousands of times, but its order is found once.
    if (!m_orders.contains(at))
        m_orders.insert(at, m_file.drawOrder(at));
    // A copy, not a reference: blocks inside add to m_orders while this loop runs, and the hash
    // may then move its values.
    const QList<qsizetype> order = m_orders[at];
    // An insertion reads its attributes after its block is drawn, so the reader must come back to
    // where it was.
    const GroupReader outer = std::exchange(m_reader, m_file.reader(at));
    DxfEntity entity;
    const bool isFileItself = m_insertion.blocks.isEmpty(); // drawn to its end, whatever its blocks took
    for (qsizetype i = 0; (isFileItself || m_left > 0) && !m_canvas.isFull() && (order.isEmpty() || i < order.size());
         ++i) {
        if (!order.isEmpty())
            m_reader = m_file.reader(order[i]);
        if (!m_reader.readEntity(entity) || entity.name == "ENDSEC" || entity.name == "ENDBLK" ||
            entity.name == "BLOCK")
            break;
        --m_left;
        draw(entity);
    }
    m_reader = outer;
}

void EntityDrawer::draw(const DxfEntity &entity)
{
    const auto handler = handlers().constFind(entity.name);
    if (handler == handlers().cend())
        return;
    // Group 67 is asked only outside of blocks; what is in a block goes with its insertion.
    if (m_insertion.blocks.isEmpty() && (entity.whole(67) != 0) != m_isPaperSpace)
        return;
    // Long entities use up more: a HATCH with 400 bytes of values takes another 8 * (1 + 8) = 72.
    if (handler->cost > 0 && !m_insertion.blocks.isEmpty()) {
        qsizetype length = 0;
        for (const DxfGroup &group : entity.groups)
            length += group.value.size();
        constexpr qsizetype usual = 50; // bytes
        m_left -= handler->cost * (1 + length / usual);
    }
    // Kinds with Pen::Itself come in without resolve, so m_pen and m_layerName hold older values
    // until their handler sets them.
    if (handler->pen == Pen::Itself || resolve(entity, handler->pen == Pen::Lines))
        (this->*handler->draw)(entity);
}

// The reference points into m_layers and holds until the next new name is added. Spellings that
// differ in case get entries of their own, but are reported once.
const EntityDrawer::KnownLayer &EntityDrawer::layerOf(QByteArrayView name)
{
    const auto known = m_layers.constFind(name);
    if (known != m_layers.cend())
        return *known;
    const Layer *layer = m_file.layer(name);
    const QString text = m_file.text(name), folded = text.toCaseFolded();
    if (!layer && !text.isEmpty() && !m_unlistedNames.contains(folded)) {
        m_unlistedNames.insert(folded);
        m_unlistedLayers << text;
    }
    const bool isHidden = (layer && (layer->isOff || layer->isFrozen)) || m_hiddenLayers.contains(folded);
    return *m_layers.insert(name, {layer, isHidden});
}

// Pen and layer are set in full even when the result is false; DrawInsertEntity counts on that.
bool EntityDrawer::resolve(const DxfEntity &entity, bool hasLineType)
{
    constexpr int byBlock = 0, byLayer = 256;
    QByteArrayView name = entity.text(8);
    if (!m_insertion.layerName.isEmpty() && (name.isEmpty() || name == "0"))
        name = m_insertion.layerName;
    const KnownLayer &known = layerOf(name);
    m_layerName = name;

    const Layer plain;
    const Layer &layer = known.layer ? *known.layer : plain;
    const LinePen &inserted = m_insertion.pen;
    // Group 420 counts only where 62 is missing or 256: with 62 at 5, the 5 wins. A negative index
    // is taken without its sign, -3 as 3.
    const int color = entity.whole(62, byLayer);
    if (color == byLayer && entity.has(420))
        m_pen.color = ColorIndexOfRgb(quint32(entity.whole(420)));
    else
        m_pen.color = color == byBlock   ? inserted.color
                      : color == byLayer ? layer.color
                                         : ColorIndexOf(std::abs(color));
    if (m_options.monochrome)
        m_pen.color = 0;

    enum { WeightByLayer = -1, WeightByBlock = -2 };
    const int weight = entity.whole(370, WeightByLayer);
    m_pen.width = weight == WeightByLayer   ? layer.weight
                  : weight == WeightByBlock ? inserted.width
                                            : std::clamp(weight, 0, 211);

    const QByteArrayView type = entity.text(6);
    m_pen.type = layer.lineType;
    if (type.compare("BYBLOCK", Qt::CaseInsensitive) == 0)
        m_pen.type = inserted.type;
    else if (type.compare("CONTINUOUS", Qt::CaseInsensitive) == 0)
        m_pen.type = nullptr;
    else if (const LineType *own = type.isEmpty() ? nullptr : m_file.lineType(type))
        m_pen.type = own;
    const double ownScale = entity.number(48, 1);
    m_pen.dashScale = m_file.header().lineTypeScale * (ownScale > 0 ? ownScale : 1);

    return !known.isHidden && entity.whole(60) == 0 &&
           !(hasLineType && m_options.hiddenLines.contains(m_pen.type ? m_pen.type->lineClass : LineClass::Solid));
}

// Seen straight from above, an elevation moves nothing, so the place of the insertion is enough.
// Otherwise the left factor, the entity's own axes, is applied first.
QTransform EntityDrawer::placeOf(const DxfEntity &entity) const
{
    const DxfGroup *up = entity.find(230);
    if (!up || (up->number() > 0 && entity.number(210) == 0 && entity.number(220) == 0))
        return m_insertion.place;
    const double elevation = entity.number(entity.has(38) ? 38 : 30);
    return seenFrom(entity.number(210), entity.number(220), up->number(), elevation) * m_insertion.place;
}

void EntityDrawer::strokePath(const QPainterPath &path, const QTransform &place)
{
    m_canvas.stroke(place.type() == QTransform::TxNone ? path : place.map(path), m_pen);
}

// Draws one copy of a block. The list of blocks being drawn keeps one that inserts itself,
// directly or through others, from going on without end.
void EntityDrawer::DrawBlockContents(const DrawingFile::Block *block, const QTransform &place)
{
    // Costs something even when the block is empty: rows and columns multiply.
    if (--m_left <= 0 || !block || m_insertion.blocks.size() >= deepestBlock || m_insertion.blocks.contains(block))
        return;
    const Insertion outer = m_insertion;
    const LinePen pen = m_pen;
    const QByteArrayView layerName = m_layerName;
    // The base point moves to the origin first, so that it lands where place puts the origin.
    m_insertion.place = QTransform::fromTranslate(-block->base.x(), -block->base.y()) * place;
    m_insertion.layerName = layerName;
    m_insertion.pen = pen;
    m_insertion.blocks << block;
    drawEntities(block->start);
    m_insertion = outer;
    // The entities of the block have changed these, but the next copy and the attributes behind
    // the insertion need them again.
    m_pen = pen;
    m_layerName = layerName;
}

void EntityDrawer::DrawInsertEntity(const DxfEntity &entity)
{
    // A hidden layer hides only what lies on it; a frozen one everything that is inserted there.
    resolve(entity, false);
    const Layer *layer = layerOf(m_layerName).layer;
    const bool isSeen = entity.whole(60) == 0 && !(layer && layer->isFrozen);
    const DrawingFile::Block *block = m_file.block(entity.text(2));
    if (isSeen && block)
        insertCopies(entity, block);
    // They are read even when unseen; otherwise a walk in file order would meet them as entities
    // of their own and draw them.
    drawAttributes(isSeen);
}

void EntityDrawer::insertCopies(const DxfEntity &entity, const DrawingFile::Block *block)
{
    const auto factor = [&](int code) {
        const double stated = entity.number(code, 1);
        return stated == 0 ? 1 : stated;
    };
    const QPointF at = entity.point();
    const QTransform turned = QTransform().rotate(entity.number(50)) * QTransform::fromTranslate(at.x(), at.y()) *
                              placeOf(entity);
    // Copies in one place are one, and nobody draws more than these.
    constexpr qint64 mostCopies = 20'000;
    const double columnWidth = entity.number(44), rowHeight = entity.number(45);
    int columns = columnWidth != 0 ? std::max(1, entity.whole(70, 1)) : 1;
    int rows = rowHeight != 0 ? std::max(1, entity.whole(71, 1)) : 1;
    // Multiplied in 64 bits, since 100,000 by 100,000 does not fit an int. 200 by 100 copies are
    // still drawn, 201 by 100 shrink to one.
    if (qint64(columns) * rows > mostCopies)
        columns = rows = 1;
    // Scaling comes before the shift, so the spacing is not scaled: with a factor of 2 and a width
    // of 10, column 3 is moved by 30, not 60. The rotation comes later and turns the whole grid.
    for (int row = 0; row < rows; ++row) {
        for (int column = 0; column < columns; ++column)
            DrawBlockContents(block, QTransform::fromScale(factor(41), factor(42)) *
                                         QTransform::fromTranslate(column * columnWidth, row * rowHeight) * turned);
    }
}

// They stand behind an insertion and take from it what they have "by block" or from layer "0".
void EntityDrawer::drawAttributes(bool isSeen)
{
    // Place and blocks stay as they are: attributes are placed beside the insertion, not within
    // its block.
    const Insertion outer = m_insertion;
    m_insertion.layerName = m_layerName;
    m_insertion.pen = m_pen;
    DxfEntity attribute;
    // A copy of the reader looks ahead. m_reader itself moves only over an ATTRIB, so that the
    // first other entity is left for drawEntities.
    for (GroupReader next = m_reader; next.ReadDxfPair() && next.group().is(0, "ATTRIB"); next = m_reader) {
        m_reader.readEntity(attribute);
        if (isSeen)
            DrawAttribEntity(attribute);
    }
    m_insertion = outer;
}

// Tables bring a block with what they look like.
void EntityDrawer::DrawTableEntity(const DxfEntity &entity)
{
    const QPointF at = entity.point(), along = entity.has(11) ? entity.point(11) : QPointF(1, 0);
    DrawBlockContents(m_file.block(entity.text(2)),
                      QTransform(along.x(), along.y(), -along.y(), along.x(), at.x(), at.y()) * m_insertion.place);
}

} // namespace dxf
