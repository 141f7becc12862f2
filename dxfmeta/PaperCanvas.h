#pragma once

#include "dxfmeta/Canvas.h"
#include "dxfmeta/DrawingPaper.h"
#include "dxfmeta/FaceWidths.h"

#include <QPainter>

namespace dxf {

// Records what entities draw as a metafile, in 0.01 mm of the paper.
class PaperCanvas : public Canvas
{
public:
    // Takes more from a larger file: its own entities are always drawn.
    PaperCanvas(const DrawingPaper &paper, const DxfOptions &options, qsizetype fileSize);

    void line(QPointF from, QPointF to, const LinePen &pen) override;
    void stroke(const QPainterPath &path, const LinePen &pen) override;
    void fill(const QPainterPath &area, int color) override;
    void text(const TextRun &run, int color) override;
    void mark(QPointF at, const QPainterPath &shape, int color) override;
    double finest() const override { return 0.02 * m_paper.unitsPerMm; }
    bool isFull() const override { return m_points > m_mostPoints; }

    Metafile finish();

private:
    static constexpr qint64 perFigure = 8; // it takes as much room as some points

    void draw(const QPainterPath &onPaper, const LinePen &pen);
    bool isVisible(const QRectF &onPaper) const;
    void usePen(int color, int width);

    DrawingPaper m_paper;
    QTransform m_toPaper;
    QRectF m_visible; // what lies wholly outside is not recorded
    MetafileRecorder m_recorder;
    QPainter m_painter;
    FaceWidths m_widths;
    int m_color = -1, m_width = -1;
    const qint64 m_mostPoints;
    qint64 m_points = 0;
};

// The dashes of a line, walked along its path. Lengths are units of the path.
QPainterPath DashedPath(const QPainterPath &path, const QList<double> &dashes);

} // namespace dxf
