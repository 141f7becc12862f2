/*
 * Places a text in a box and finds the change of size at which it fits. frameInBox takes the room
 * from innerRect, lengthens it when lines are not wrapped, lays the text out to learn its size and
 * shifts the frame by the room left over. sizeDeltaToFit only measures in a given frame; changing
 * the sizes is left to the caller.
 */
#include "imaging/text/TextBox.h"

namespace {

constexpr int LeastRoom = 10;

} // namespace

Rect innerRect(const Rect &box, const TextBoxFormat &format)
{
    const QMarginsF &m = format.margins;
    // Millimetres become 0.1 mm. The box is normalized first, or the margins of one drawn
    // backwards would point outwards.
    Rect inner = box.normalized().adjusted(int(m.left() * 10), int(m.top() * 10), -int(m.right() * 10),
                                           -int(m.bottom() * 10));
    inner = inner.grown(-format.inset);
    inner.right = std::max(inner.right, inner.left + LeastRoom);
    inner.bottom = std::max(inner.bottom, inner.top + LeastRoom);
    return inner;
}

TextFrame frameInBox(const CVectText &text, const Rect &box, const TextBoxFormat &format)
{
    TextFrame frame{innerRect(box, format), format.direction, true, format.uprightHalfWidth};
    Rect &rect = frame.rect;
    (frame.isVertical() ? rect.bottom : rect.right) += format.allowance;
    const int room = frame.isVertical() ? rect.height() : rect.width();
    if (!format.wrap) {
        const QSize natural = text.GetTextBounds(format.direction, format.uprightHalfWidth);
        const int needed = frame.isVertical() ? natural.height() : natural.width();
        (frame.isVertical() ? rect.bottom : rect.right) += std::max(0, needed - room);
    }
    QSize size = text.Layout(frame).bounds.size();
    if (text.IsEmpty())
        size = frame.isVertical() ? QSize(format.emptyHeight, 0) : QSize(0, format.emptyHeight);
    // Step 0, 1 or 2 moves by none, half or all of the free room; text that is too large is not
    // moved.
    const auto moved = [](int free, int step) { return free > 0 ? free * step / 2 : 0; };
    const int down = moved(rect.height() - size.height(), int(format.vAlign));
    if (!frame.isVertical()) { // its lines are aligned one by one
        rect.top += down;
        return frame;
    }
    rect.top += down;
    rect.bottom += down;
    const int free = rect.width() - size.width();
    // Narrowed to the lines themselves, so that the first one starts at the edge of the block and
    // not of the box.
    if (free > 0) {
        rect.left += moved(free, int(format.hAlign));
        rect.right = rect.left + size.width();
    }
    return frame;
}

int sizeDeltaToFit(const CVectText &text, const TextFrame &frame, int takenOff)
{
    const auto fits = [&](int delta) {
        const std::optional<Rect> bounds = text.MeasureWithSizeDelta(frame, delta);
        return bounds && bounds->width() <= frame.rect.width() && bounds->height() <= frame.rect.height();
    };
    double least = 0; // sizes go down to the smallest that is allowed
    for (const CCharData &c : text.Chars())
        if (!c.IsLineBreak())
            least = least ? std::min(least, c.m_size) : c.m_size;
    // A smallest size of 12 gives 5 - 12 = -7 as the lower bound. A text already below MinSize
    // gives 0, as does one without characters.
    int low = std::min(0, int(CGlyphText::MinSize - least)), high = std::max(0, takenOff);
    while (low < high) {
        // Rounded up: with low -1 and high 0 a middle of -1 could set low to -1 again and never
        // end.
        const int middle = low + (high - low + 1) / 2;
        if (fits(middle))
            low = middle;
        else
            high = middle - 1;
    }
    // Also the answer when nothing fits, since the lower bound itself is not tried.
    return low;
}
