#pragma once

#include "platform/Metafile.h"
#include "platform/metafile/EmfWriter.h"

#include <QBrush>
#include <QList>
#include <QPaintEngine>
#include <QPainterPath>
#include <QPen>
#include <QTransform>

// Writes what a painter draws as records of an enhanced metafile. Lines, areas and texts stay what they are;
// only areas filled with a gradient or a texture hold a picture, within their own outline.
class RecordingEngine : public QPaintEngine
{
public:
    RecordingEngine() : QPaintEngine(AllFeatures & ~(PorterDuff | BlendModes | RasterOpModes)) {}

    bool begin(QPaintDevice *device) override;
    bool end() override { return true; }
    Type type() const override { return User; }
    void updateState(const QPaintEngineState &state) override;

    using QPaintEngine::drawPolygon;
    void drawPath(const QPainterPath &path) override;
    void drawPolygon(const QPointF *points, int count, PolygonDrawMode mode) override;
    void drawPixmap(const QRectF &target, const QPixmap &pixmap, const QRectF &source) override;
    void drawImage(const QRectF &target, const QImage &image, const QRectF &source, Qt::ImageConversionFlags) override;
    void drawTextItem(const QPointF &at, const QTextItem &item) override;
    // The ends of the characters count from the start of the text.
    void addText(const QFont &font, QPointF at, const QString &text, const QList<double> &ends);

    void tell(const MetaSheet &sheet); // before anything is drawn
    QByteArray finish(QSizeF frame) { return m_emf.finish(QRectF(QPointF(), frame), 10, FontHandle); }

private:
    void fill(const QPainterPath &outline);
    void fillWithPicture(const QPainterPath &outline);
    void stroke(const QPainterPath &path);
    double penWidth() const;
    void picture(const QRectF &target, const QImage &image);

    // Pen, brush and font stay selected for the next figure. An empty record stands for none.
    enum Handle { PenHandle = 1, BrushHandle = 2, FontHandle = 3, TransparentHandle = 4 };
    void use(Handle handle, const QByteArray &object);
    void figure(const QPainterPath &outline, Emr paint, const QByteArray &pen, const QByteArray &brush);
    void setFillRule(Qt::FillRule rule);
    // Something half transparent: a comment for our own player, and for all others an area in one colour.
    void transparent(double opacity, const QColor &color, const QPainterPath &outline, const EmfWriter &drawing);
    void applyClip();

    EmfWriter m_emf;
    QByteArray m_used[FontHandle + 1]; // how the selected objects were made
    Qt::FillRule m_fillRule = Qt::OddEvenFill;
    QColor m_textColor;

    QTransform m_transform;
    QPen m_pen;
    QBrush m_brush;
    QPointF m_brushOrigin;
    double m_opacity = 1;
    QList<QPainterPath> m_clips; // in the drawing
    bool m_clipEnabled = true, m_clipChanged = false;
};
