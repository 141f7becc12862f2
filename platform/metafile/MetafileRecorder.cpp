/*
 * Turns what a QPainter draws on a paint device into a Metafile. The painter finds the recording
 * engine through paintEngine(), drawText() hands letters to that same engine without going through
 * the painter, and finish() joins the collected records with the frame.
 */
#include "platform/Metafile.h"
#include "platform/metafile/RecordingEngine.h"

#include <QPainter>

#include <cmath>

struct MetafileRecorder::Private
{
    QSizeF frame; // 0.01 mm
    RecordingEngine engine;
};

MetafileRecorder::MetafileRecorder(QSizeF frameMm, const std::optional<MetaSheet> &sheet)
    : d(std::make_unique<Private>())
{
    // Whole units and at least one of them: 90 mm become 9000, and a width of 0 becomes 1, so a
    // frame is not empty.
    d->frame = QSizeF(std::round(std::max(frameMm.width(), 0.01) * 100),
                      std::round(std::max(frameMm.height(), 0.01) * 100));
    if (sheet)
        d->engine.tell(*sheet);
}

MetafileRecorder::~MetafileRecorder() = default;

Metafile MetafileRecorder::finish()
{
    return Metafile(d->engine.finish(d->frame));
}

void MetafileRecorder::drawText(QPainter &painter, QPointF baseline, const QString &text, const QList<double> &ends)
{
    painter.drawPath({}); // hands over the painter's state, so that it knows what to take back later
    d->engine.addText(painter.font(), baseline, text, ends);
}

QPaintEngine *MetafileRecorder::paintEngine() const
{
    return &d->engine;
}

int MetafileRecorder::metric(PaintDeviceMetric metric) const
{
    switch (metric) {
    case PdmWidth:
        return int(d->frame.width());
    case PdmHeight:
        return int(d->frame.height());
    case PdmWidthMM:
        return int(std::lround(d->frame.width() / 100));
    case PdmHeightMM:
        return int(std::lround(d->frame.height() / 100));
    case PdmNumColors:
        return 1 << 24;
    case PdmDepth:
        return 32;
    case PdmDpiX:
    case PdmDpiY:
    case PdmPhysicalDpiX:
    case PdmPhysicalDpiY:
        // 2540 dots per inch are 100 per millimetre, so one painter unit is one unit of the frame.
        return 2540;
    case PdmDevicePixelRatio:
        return 1;
    case PdmDevicePixelRatioScaled:
        return int(devicePixelRatioFScale());
    }
    return 0;
}
