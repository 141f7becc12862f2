#pragma once

#include "platform/Result.h"

#include <QBrush>
#include <QByteArray>
#include <QImage>
#include <QList>
#include <QPaintDevice>
#include <QPainterPath>
#include <QPen>
#include <QRectF>

#include <functional>
#include <memory>
#include <optional>

class QPainter;

// A colour that a metafile uses, and the kind of record that uses it. Colours are 0x00BBGGRR, as files hold them.
struct MetaColor
{
    quint32 color = 0;
    int recordType = 0;
    bool operator==(const MetaColor &) const = default;
};

// Which colours to draw as others.
struct ColorMap
{
    struct Entry
    {
        quint32 source = 0, replacement = 0;
        int recordType = 0;
    };
    QList<Entry> entries;
};

// One figure, text or picture of a metafile, placed in the target rectangle.
struct MetaShape
{
    enum Type { FillAndLine, LineOnly, FillOnly };
    QPainterPath path;
    Type type = FillAndLine;
    QPen pen;
    QBrush brush;
    double opacity = 1;
    QImage image; // not null: the picture is drawn into the path's bounding rectangle
    QRectF imageSource;
};

// Where a drawing lies before whoever drew it, so that a later version can be laid over it.
struct MetaSheet
{
    QPointF corner;   // mm: the upper left one of the frame
    double scale = 0; // of CAD drawings: lengths of the house on one of the paper; 0: nobody says
};

// A vector drawing: EMF bytes, shared and never changed. WMF becomes EMF when it is loaded.
class Metafile
{
public:
    Metafile();
    static Result<Metafile> load(const QString &path); // EMF, WMF plain or placeable, told apart by content
    static Result<Metafile> fromEmf(const QByteArray &bytes);
    static Result<Metafile> fromWmf(const QByteArray &bytes, QSizeF frameMm = {});

    bool isNull() const { return m_emf.isEmpty(); }
    QByteArray emf() const { return m_emf; }
    quint64 id() const { return m_id; } // the same for every copy
    QSizeF sizeMm() const;              // the frame of the header
    MetaSheet sheet() const;

    QList<MetaColor> usedColors() const;
    // No line is thinner than that many pixels.
    void paint(QPainter &painter, const QRectF &target, const ColorMap *colors = nullptr,
               double thinnestLine = 0) const;
    void visit(const QRectF &target, const ColorMap *colors, const std::function<void(const MetaShape &)> &shape) const;

private:
    explicit Metafile(QByteArray emf);
    friend class MetafileRecorder;
    QByteArray m_emf;
    quint64 m_id = 0;
};

// Records what an ordinary QPainter draws. Units are 0.01 mm: the painter's window is (0, 0, width, height) × 100.
class MetafileRecorder : public QPaintDevice
{
public:
    explicit MetafileRecorder(QSizeF frameMm, const std::optional<MetaSheet> &sheet = {});
    ~MetafileRecorder() override;
    Metafile finish(); // after the painter has ended

    // Text with the painter's font and pen whose characters have room of their own: painters alone cannot say that
    // and keep it a text. The ends of the characters, one for each QChar, count from the start.
    void drawText(QPainter &painter, QPointF baseline, const QString &text, const QList<double> &ends);

    QPaintEngine *paintEngine() const override;

protected:
    int metric(PaintDeviceMetric metric) const override;

private:
    struct Private;
    std::unique_ptr<Private> d;
};
