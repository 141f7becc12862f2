#pragma once

#include "platform/metafile/MetaSink.h"

class QPainter;

// Hands every figure, text and picture on as a shape in the target, with pen and brush resolved.
class ShapeSink : public MetaSink
{
public:
    explicit ShapeSink(const std::function<void(const MetaShape &)> &shape) : m_shape(shape) {}

    void figure(const QPainterPath &path, MetaShape::Type type, const GdiState &state, bool fixedForm) override;
    void text(const MetaText &text, const GdiState &state) override;
    void picture(const MetaPicture &picture, const GdiState &state) override;

private:
    void pattern(MetaShape shape, const GdiState &state);
    double opacityIn(const GdiState &state) const;
    const std::function<void(const MetaShape &)> &m_shape;
};

// Paints a metafile, inside whatever transform, clip and opacity the painter has. Lines, texts and areas
// stay what they are, so that print and PDF get a vector drawing.
class PainterSink : public MetaSink
{
public:
    explicit PainterSink(QPainter &painter, double thinnestLine = 0);
    ~PainterSink() override;

    void figure(const QPainterPath &path, MetaShape::Type type, const GdiState &state, bool fixedForm) override;
    void text(const MetaText &text, const GdiState &state) override;
    void picture(const MetaPicture &picture, const GdiState &state) override;

private:
    void beginFrame();
    void apply(const GdiState &state);
    void applyClip(const GdiState &state);
    void setStyle(MetaShape::Type type, const GdiState &state);
    QPen penFor(const GdiState &state) const;
    void fillPattern(const QPainterPath &path, const GdiState &state);

    QPainter &m_painter;
    QTransform m_base;
    double m_baseOpacity, m_opacity = 1;
    double m_hairline, m_thinnestLine; // pixels
    bool m_isScreen;
    int m_type = -1; // of the last figure: pen and brush are set for it
    QPen m_pen;
    QBrush m_brush;
};
