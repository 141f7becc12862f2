#pragma once

#include "platform/metafile/MetaSink.h"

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
