#include "imaging/text/VectText.h"

#include "imaging/text/TextRuns.h"

const TextLayout &CVectText::Layout(const TextFrame &frame) const
{
    if (!m_layout || m_layoutRevision != Revision() || m_layout->frame != frame) {
        m_layout = std::make_shared<const TextLayout>(layoutText(*this, frame));
        m_layoutRevision = Revision();
        m_runs.reset();
    }
    return *m_layout;
}

void CVectText::Draw(QPainter &painter, const TextFrame &frame) const
{
    const TextLayout &layout = Layout(frame);
    if (!m_runs)
        m_runs = std::make_shared<const TextRuns>(makeRuns(*this, layout));
    drawRuns(painter, *this, layout, *m_runs);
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
