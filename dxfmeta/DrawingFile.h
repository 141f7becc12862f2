#pragma once

#include "dxfmeta/Groups.h"
#include "dxfmeta/kvDxtoMe.h"

#include <QHash>
#include <QPointF>
#include <QRectF>
#include <QSet>

#include <array>

namespace dxf {

// The dashes of a line: how it is drawn, and what the user knows it as.
struct LineType
{
    LineClass lineClass = LineClass::Solid;
    QList<double> dashes; // in units of the drawing: a dash above 0, a gap below, a dot 0
};

// One row of a LAYER table.
struct Layer
{
    QString name;
    bool isOff = false, isFrozen = false;
    int color = 0; // of the eight that pictures have
    QByteArrayView lineTypeName;
    const LineType *lineType = nullptr; // null: solid
    int weight = 0;                     // 0.01 mm on paper; 0 for the thinnest line
};

// How leaders and tolerance frames look. Lengths are units of the drawing.
struct DimStyle
{
    QByteArray arrowBlock;  // a name ...
    QByteArray arrowHandle; // ... or the handle of its record
    double arrowSize = 2.5, textHeight = 2.5;
    double overallScale = 1; // of both
    bool isTextAbove = true; // a leader runs on below its text
};

struct HeaderVariables
{
    std::optional<QRectF> limits, extents; // as stated; may hold nonsense
    double drawingScale = 1, lineTypeScale = 1;
    int unit = 0; // of lengths, by its number; many drawings name that of their template
    int pointMode = 0;
    double pointSize = 0;
    DimStyle dimensions; // of styles that state nothing else
};

// The colours of a picture, as CAD users know them on white paper. Yellow and white become black.
constexpr std::array<quint32, 8> colorTable = {0x000000, 0xFF0000, 0xFFFF00, 0x00FF00,
                                               0x00FFFF, 0x0000FF, 0xFF00FF, 0xFFFFFF};
int ColorIndexOf(int number);       // of a colour number 0 to 255
int ColorIndexOfRgb(quint32 color); // 0xRRGGBB, of those that state it

// A drawing in memory: what its tables say, and where its blocks and entities begin.
class DrawingFile
{
public:
    static Result<std::shared_ptr<const DrawingFile>> read(QByteArray bytes);

    const HeaderVariables &header() const { return m_header; }
    const QList<DxfLayer> &layerList() const { return m_layerList; }
    const Layer *layer(QByteArrayView name) const; // null: not in the table
    const LineType *lineType(QByteArrayView name) const;
    DimStyle dimStyle(const DxfEntity &entity) const; // with what the entity changes in it

    bool isVertical(QByteArrayView textStyle) const; // Japanese characters stand upright below one another

    struct Block
    {
        qsizetype start = 0; // its entities
        QPointF base;
        bool isElsewhere = false; // in another file
    };
    const Block *block(QByteArrayView name) const;
    const Block *blockOfHandle(QByteArrayView handle) const;

    GroupReader reader(qsizetype at) const { return GroupReader(m_bytes, at); }
    // Where the entities from there on begin, what lies lowest first. Empty: as they stand in the file.
    QList<qsizetype> drawOrder(qsizetype at) const;
    qsizetype size() const { return m_bytes.size(); }
    qsizetype entitiesAt() const { return m_entitiesAt; } // -1: none
    QString text(QByteArrayView value) const;             // with \U+ and \M+ codes as characters

private:
    void chooseEncoding(QByteArrayView version, QByteArrayView codePage);
    void ReadHeaderSection(GroupReader &reader);
    void ReadTablesSection(GroupReader &reader);
    void readLineType(const DxfEntity &record);
    void ReadLayerRecord(const DxfEntity &record);
    void readDimStyle(const DxfEntity &record);
    void readTextStyle(const DxfEntity &record);
    void setDimVariable(DimStyle &style, const DxfGroup &variable) const;
    void IndexBlocksSection(GroupReader &reader);
    void readDrawOrder(GroupReader &reader);
    // Names of tables are the same in capitals and small letters.
    QString key(QByteArrayView name) const { return text(name).trimmed().toCaseFolded(); }

    QByteArray m_bytes;
    QByteArray m_encoding; // empty: code page 932
    HeaderVariables m_header;
    QList<DxfLayer> m_layerList;
    QHash<QString, Layer> m_layers;
    QHash<QString, LineType> m_lineTypes;
    QHash<QString, DimStyle> m_dimStyles;
    QSet<QString> m_verticalStyles;
    QHash<QString, Block> m_blocks;
    QHash<QByteArrayView, QString> m_blockOfHandle;
    QHash<quint64, quint64> m_places; // of entities that were put above or below others: both are handles
    qsizetype m_entitiesAt = -1;
};

} // namespace dxf
