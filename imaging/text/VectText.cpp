#include "imaging/text/VectText.h"

#include "imaging/text/TextRuns.h"

const TextLayout &CVectText::Layout(const TextFrame &frame) const
{
    if (!m_cache.layout || m_cache.revision != Revision() || m_cache.layout->frame != frame) {
        m_cache.layout = std::make_shared<const TextLayout>(layoutText(*this, frame));
        m_cache.revision = Revision();
        m_cache.runs.reset();
    }
    return *m_cache.layout;
}

void CVectText::Draw(QPainter &painter, const TextFrame &frame) const
{
    const TextLayout &layout = Layout(frame);
    if (!m_cache.runs)
        m_cache.runs = std::make_shared<const TextRuns>(makeRuns(*this, layout));
    drawRuns(painter, *this, layout, *m_cache.runs);
}

std::optional<Rect> CVectText::MeasureWithSizeDelta(const TextFrame &frame, int sizeDelta) const
{
    for (const CCharData &c : Chars())
        if (!c.IsLineBreak() && c.m_size + sizeDelta < MinSize)
            return {};
    return sizeDelta ? layoutText(*this, frame, sizeDelta).bounds : Layout(frame).bounds;
}

QSize CVectText::GetTextBounds(TextDirection direction, bool uprightHalfWidth) const
{
    constexpr int Endless = 10'000'000;
    const TextFrame frame{{0, 0, Endless, Endless}, direction, false, uprightHalfWidth};
    return layoutText(*this, frame).bounds.size();
}
