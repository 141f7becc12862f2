#pragma once

#include "dxfmeta/Canvas.h"
#include "dxfmeta/Curves.h"
#include "dxfmeta/DrawingFile.h"
#include "dxfmeta/FaceWidths.h"
#include "dxfmeta/TextWriter.h"

#include <QSet>

namespace dxf {

// Reads entities one after the other and draws each on a canvas; one row of its table for each kind.
class EntityDrawer
{
public:
    EntityDrawer(const DrawingFile &file, const DxfOptions &options, Canvas &canvas);

    void DrawEntitiesSection(bool isPaperSpace = false);
    bool hasDrawnAll() const { return m_left > 0; } // of the blocks that are inserted
    // Layers that entities name and no table lists.
    const QStringList &unlistedLayers() const { return m_unlistedLayers; }

private:
    // What an insertion hands down to the entities of its block.
    struct Insertion
    {
        QTransform place;                         // from the block to the drawing
        QByteArrayView layerName;                 // entities on layer "0" lie on this one
        LinePen pen;                              // for what is drawn "by block"
        QList<const DrawingFile::Block *> blocks; // it is in: none may insert itself
    };

    // Only what is seen is drawn, lines with their types. Some entities find out themselves: parts of them lie
    // elsewhere.
    enum class Pen { Lines, Plain, Itself };
    struct Handler
    {
        void (EntityDrawer::*draw)(const DxfEntity &);
        int cost = 0; // lines that could be drawn meanwhile
        Pen pen = Pen::Lines;
    };
    static const QHash<QByteArrayView, Handler> &handlers();

    void drawEntities(qsizetype at);
    void draw(const DxfEntity &entity);

    // Sets pen and layer of the entity. False: the user does not want to see it.
    bool resolve(const DxfEntity &entity, bool hasLineType = true);
    struct KnownLayer
    {
        const Layer *layer = nullptr;
        bool isHidden = false;
    };
    const KnownLayer &layerOf(QByteArrayView name);

    QTransform placeOf(const DxfEntity &entity) const; // with the side from which the entity is seen
    void DrawBlockContents(const DrawingFile::Block *block, const QTransform &place);
    void insertCopies(const DxfEntity &entity, const DrawingFile::Block *block);
    void drawAttributes(bool isSeen);

    void DrawLineEntity(const DxfEntity &entity);
    void DrawPointEntity(const DxfEntity &entity);
    void DrawSolidEntity(const DxfEntity &entity);
    void DrawFaceEntity(const DxfEntity &entity);
    void DrawArcEntity(const DxfEntity &entity);
    void DrawCircleEntity(const DxfEntity &entity);
    void DrawEllipseEntity(const DxfEntity &entity);
    void DrawSplineEntity(const DxfEntity &entity);
    void DrawPolylineEntity(const DxfEntity &entity);
    void DrawLwPolylineEntity(const DxfEntity &entity);
    void DrawInsertEntity(const DxfEntity &entity);
    void DrawTableEntity(const DxfEntity &entity);
    void DrawDimensionEntity(const DxfEntity &entity);
    void DrawLeaderEntity(const DxfEntity &entity);
    void DrawMultiLeaderEntity(const DxfEntity &entity);
    void DrawMLineEntity(const DxfEntity &entity);
    void DrawHatchEntity(const DxfEntity &entity);
    void DrawTextEntity(const DxfEntity &entity);
    void DrawAttribEntity(const DxfEntity &entity);
    void DrawMTextEntity(const DxfEntity &entity);
    void DrawToleranceEntity(const DxfEntity &entity);

    void drawVertices(const QList<WideVertex> &vertices, bool isClosed, const QTransform &place);
    void drawFaces(const QList<WideVertex> &vertices, const QList<std::array<int, 4>> &faces);
    void drawMesh(const QList<WideVertex> &vertices, int rows, int columns, int flags);
    void drawTextLine(const DxfEntity &entity, int verticalCode);
    void drawVertically(const TextRun &run);
    void drawPlainDimension(const DxfEntity &entity);
    void drawArrow(const DimStyle &style, QPointF tip, QPointF behind);
    double DrawToleranceSymbol(QChar code, const QTransform &cell);
    double drawToleranceText(const QString &text, const QTransform &place);
    void strokePath(const QPainterPath &path, const QTransform &place);

    const DrawingFile &m_file;
    const DxfOptions &m_options;
    Canvas &m_canvas;
    TextWriter m_texts;
    FaceWidths m_widths;
    GroupReader m_reader; // behind the entity that is drawn; some are followed by more of their own

    QHash<qsizetype, QList<qsizetype>> m_orders; // of the entities that begin there
    QSet<QString> m_hiddenLayers;                // as the user chose them
    QHash<QByteArrayView, KnownLayer> m_layers;
    QStringList m_unlistedLayers;
    QSet<QString> m_unlistedNames; // the same, folded

    Insertion m_insertion;
    LinePen m_pen; // of the current entity
    QByteArrayView m_layerName;
    qint64 m_left; // entities, with those of blocks
    bool m_isPaperSpace = false;
};

} // namespace dxf
