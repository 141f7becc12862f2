/*
 * Draws polylines, face meshes, grid meshes and bundles of parallel lines. Both polyline kinds
 * turn their groups into a list of WideVertex and hand it to drawVertices, which strokes the
 * outline and adds a filled band where there are widths. The vertices of a POLYLINE are entities
 * of their own that follow it, so drawing one also moves the shared m_reader on.
 */
#include "dxfmeta/Curves.h"
#include "dxfmeta/EntityDrawer.h"

#include <algorithm>
#include <utility>

namespace dxf {

// Polylines of both kinds, with the meshes that are stored like them.

namespace {

enum PolylineFlag { Closed = 1, Mesh = 16, ClosedAcross = 32, Faces = 64 };
enum VertexFlag { FrameOfSpline = 16, FaceRecord = 128 };

// The list must not be empty, which drawVertices checks. A bulge belongs to the vertex where its
// segment starts, so the segment to vertex i takes the bulge of i - 1, and the closing one that of
// the last vertex.
QPainterPath outlineOf(const QList<WideVertex> &vertices, bool isClosed)
{
    QPainterPath path(vertices.first().at);
    for (qsizetype i = 1; i < vertices.size(); ++i)
        addSegment(path, vertices[i].at, vertices[i - 1].bulge);
    if (isClosed && vertices.size() > 1) {
        addSegment(path, vertices.first().at, vertices.last().bulge);
        path.closeSubpath();
    }
    return path;
}

} // namespace

void EntityDrawer::drawVertices(const QList<WideVertex> &vertices, bool isClosed, const QTransform &place)
{
    if (vertices.isEmpty())
        return;
    strokePath(outlineOf(vertices, isClosed), place);
    if (std::ranges::any_of(vertices, [](const WideVertex &v) { return v.startWidth > 0 || v.endWidth > 0; }))
        m_canvas.fill(place.map(bandOf(vertices, isClosed)), m_pen.color);
}

void EntityDrawer::DrawLwPolylineEntity(const DxfEntity &entity)
{
    QList<WideVertex> vertices;
    const double width = entity.number(43);
    for (const DxfGroup &group : entity.groups) {
        // Each 10 opens a vertex with the common width, which a later 40 or 41 replaces for that
        // vertex alone. Before the first 10 there is no vertex to change, so such groups are
        // passed over.
        if (group.code == 10)
            vertices << WideVertex{{group.number(), 0}, 0, width, width};
        else if (vertices.isEmpty())
            continue;
        else if (group.code == 20)
            vertices.last().at.setY(group.number());
        else if (group.code == 42)
            vertices.last().bulge = group.number();
        else if (group.code == 40)
            vertices.last().startWidth = group.number();
        else if (group.code == 41)
            vertices.last().endWidth = group.number();
    }
    drawVertices(vertices, entity.whole(70) & Closed, placeOf(entity));
}

void EntityDrawer::DrawPolylineEntity(const DxfEntity &entity)
{
    const int flags = entity.whole(70);
    // An unseen polyline can't return here: its vertices must still be read, or they would be left
    // in the reader.
    const bool isSeen = resolve(entity);
    const double startWidth = entity.number(40), endWidth = entity.number(41);
    QList<WideVertex> vertices;
    QList<std::array<int, 4>> faces;
    DxfEntity vertex;
    for (GroupReader before = m_reader; m_reader.readEntity(vertex); before = m_reader) {
        if (vertex.name != "VERTEX") {
            // Another entity may end the list without a SEQEND. The reader is then set back, so
            // that this entity is read again in its own right.
            if (vertex.name != "SEQEND")
                m_reader = before;
            break;
        }
        const int kind = vertex.whole(70);
        if (kind & FrameOfSpline)
            continue;
        // In a face mesh, a kind of 128 marks a face, while 192, which is 128 + 64, marks a corner
        // point.
        if (flags & Faces && kind & FaceRecord && !(kind & Faces)) {
            faces << std::array{vertex.whole(71), vertex.whole(72), vertex.whole(73), vertex.whole(74)};
            continue;
        }
        vertices << WideVertex{vertex.point(), vertex.number(42), vertex.number(40, startWidth),
                               vertex.number(41, endWidth)};
    }
    if (!isSeen)
        return;
    if (flags & Faces)
        drawFaces(vertices, faces);
    else if (flags & Mesh)
        drawMesh(vertices, entity.whole(71), entity.whole(72), flags);
    else
        drawVertices(vertices, flags & Closed, placeOf(entity));
}

// Edges with a negative first corner are hidden.
void EntityDrawer::drawFaces(const QList<WideVertex> &vertices, const QList<std::array<int, 4>> &faces)
{
    const auto isCorner = [&](int number) { return number != 0 && std::abs(qint64(number)) <= vertices.size(); };
    for (const std::array<int, 4> &face : faces) {
        // The used corners are expected to stand first. {1, -2, 3, 0} has 3 of them: the edges
        // from 1 to 2 and from 3 to 1 are drawn, the one from 2 to 3 is not. Corner numbers count
        // from 1, hence the - 1 below.
        const int corners = int(std::ranges::count_if(face, isCorner));
        for (int i = 0; i < corners; ++i) {
            const int from = face[size_t(i)], to = face[size_t((i + 1) % corners)];
            if (from > 0 && isCorner(from) && isCorner(to))
                m_canvas.line(m_insertion.place.map(vertices[from - 1].at),
                              m_insertion.place.map(vertices[std::abs(to) - 1].at), m_pen);
        }
    }
}

void EntityDrawer::drawMesh(const QList<WideVertex> &vertices, int rows, int columns, int flags)
{
    // The product is made in 64 bits so that large counts can't overflow. The check keeps each
    // index within the list: with 2 rows of 3 columns, the last one is 1 * 3 + 2 = 5.
    if (rows < 1 || columns < 1 || qint64(rows) * columns > vertices.size())
        return;
    QPainterPath net;
    const auto at = [&](int row, int column) { return vertices[qsizetype(row) * columns + column].at; };
    for (int row = 0; row < rows; ++row) {
        net.moveTo(at(row, 0));
        for (int column = 1; column < columns; ++column)
            net.lineTo(at(row, column));
        if (flags & ClosedAcross)
            net.lineTo(at(row, 0));
    }
    for (int column = 0; column < columns; ++column) {
        net.moveTo(at(0, column));
        for (int row = 1; row < rows; ++row)
            net.lineTo(at(row, column));
        if (flags & Closed)
            net.lineTo(at(0, column));
    }
    strokePath(net, m_insertion.place);
}

// Parallel lines: each vertex states where they cross its slanted cut.
void EntityDrawer::DrawMLineEntity(const DxfEntity &entity)
{
    constexpr int closed = 2;
    struct Cut
    {
        QPointF at, way;
        QList<double> places; // of the lines
    };
    QList<Cut> cuts;
    bool isFirst = false; // number of a line; those behind it are its gaps
    for (const DxfGroup &group : entity.groups) {
        if (group.code == 11)
            cuts.emplaceBack();
        if (cuts.isEmpty())
            continue;
        group.read(11, cuts.last().at);
        group.read(13, cuts.last().way);
        // A 74 announces the numbers of one line, and only the first 41 behind it is a place. If
        // 0.5, 0 and 2 follow, 0.5 is kept, and the cleared flag lets the others pass.
        if (group.code == 74)
            isFirst = true;
        else if (group.code == 41 && std::exchange(isFirst, false))
            cuts.last().places << group.number();
    }
    for (qsizetype i = 0; !cuts.isEmpty() && i < cuts.first().places.size(); ++i) {
        QPolygonF line;
        for (const Cut &cut : cuts) {
            if (i < cut.places.size())
                line << cut.at + cut.way * cut.places[i];
        }
        // The first cut sets the number of lines and so always gives a point, which is why line
        // can't be empty here.
        if (entity.whole(71) & closed)
            line << line.first();
        QPainterPath path;
        path.addPolygon(line);
        strokePath(path, m_insertion.place);
    }
}

} // namespace dxf
