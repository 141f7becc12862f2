/*
 * Brings a picture onto the screen bit by bit, in one of several ways picked by number. A table
 * gives each number its name, a function that reveals, and flags for that function. DrawFrame
 * turns a tick into a Frame, and the function works out from the elapsed time alone what has to be
 * there by now. It then copies rectangles through Blit, or recolours the whole picture through
 * Map. Between frames an effect remembers only the last step it drew, to skip frames that would
 * change nothing.
 */
#include "editor/show/DibEffect.h"

#include <QPolygon>
#include <QRegion>

#include <array>
#include <cmath>
#include <cstring>

namespace {

constexpr int band = 20; // pixels: slats, teeth and cells

// Single bits, so that two can be joined for a diagonal: Left | Down is 18.
enum Direction { Right = 1, Left = 2, Down = 16, Up = 32 };

// A moment of a transition: copies what is there by now from the picture to the screen.
struct Frame
{
    QImage &screen;
    QPoint at;
    const QImage &picture;
    int flags;
    int elapsed, duration; // ms

    int Width() const { return picture.width(); }
    int Height() const { return picture.height(); }
    QPoint Middle() const { return {Width() / 2, Height() / 2}; }
    // How much of a length is there by now.
    double GetPart(double length) const { return length / duration * elapsed; }
    // Rounded down: of 200 pixels, 800 of 1600 ms give 100. The duration must not be 0 here, which
    // DrawFrame sees to.
    int OpenWidth() const { return int(GetPart(Width())); }
    int OpenHeight() const { return int(GetPart(Height())); }

    // From a place of the picture to one where the picture will stand.
    void Blit(int x, int y, int width, int height, int fromX, int fromY) const
    {
        // Nothing outside the picture or the screen.
        const QRect source = QRect(fromX, fromY, width, height) & picture.rect();
        // The shift is taken from the unclipped corner, so a part cut off at the left or top does
        // not move the rest.
        const QRect wanted = source.translated(at.x() + x - fromX, at.y() + y - fromY);
        const QRect target = wanted & screen.rect();
        if (target.isEmpty())
            return;
        // What the screen cut off is skipped in the picture too. With the picture at -5, 0 the
        // target starts at column 0, and copying starts at column 5 of the picture.
        const QPoint from = source.topLeft() + target.topLeft() - wanted.topLeft();
        // Four bytes a pixel on both sides: AttachImage converts the picture, and DrawFrame
        // asserts the depth of the screen.
        for (int row = 0; row < target.height(); ++row)
            std::memcpy(screen.scanLine(target.top() + row) + 4 * target.left(),
                        picture.constScanLine(from.y() + row) + 4 * from.x(), size_t(4 * target.width()));
    }
    void Uncover(int x, int y, int width, int height) const { Blit(x, y, width, height, x, y); }
    void Uncover(const QRegion &region) const
    {
        // The rectangles of a region do not overlap, so each pixel is copied once.
        for (const QRect &r : region)
            Uncover(r.x(), r.y(), r.width(), r.height());
    }
    // Every byte of the picture by a table.
    void Map(const std::array<uchar, 256> &table) const
    {
        const QRect target = picture.rect().translated(at) & screen.rect();
        for (int y = target.top(); y <= target.bottom(); ++y) {
            // Moved back by the place on the screen, so that the same x serves both rows.
            const auto *from = reinterpret_cast<const QRgb *>(picture.constScanLine(y - at.y())) - at.x();
            auto *to = reinterpret_cast<QRgb *>(screen.scanLine(y));
            for (int x = target.left(); x <= target.right(); ++x)
                to[x] = 0xFF000000u | QRgb(table[from[x] >> 16 & 0xFF]) << 16 | QRgb(table[from[x] >> 8 & 0xFF]) << 8 |
                        table[from[x] & 0xFF];
        }
    }
};

// What an edge that moves across the picture has passed.
QRect PassedFromEdge(const Frame &frame)
{
    // A direction that is not asked for counts as fully open. Left alone at half time gives the
    // right half at full height; Left with Down gives a quarter in the top right corner, growing
    // from there.
    const int w = frame.flags & (Right | Left) ? frame.OpenWidth() : frame.Width();
    const int h = frame.flags & (Down | Up) ? frame.OpenHeight() : frame.Height();
    return {frame.flags & Left ? frame.Width() - w : 0, frame.flags & Up ? frame.Height() - h : 0, w, h};
}

void Slide(const Frame &frame)
{
    // The area is the same as for a wipe, but the picture moves along with the edge. Running right
    // at half time, the left half of the screen shows the right half of the picture.
    const QRect passed = PassedFromEdge(frame);
    frame.Blit(passed.x(), passed.y(), passed.width(), passed.height(),
               frame.flags & Right ? frame.Width() - passed.width() : 0,
               frame.flags & Down ? frame.Height() - passed.height() : 0);
}

void Wipe(const Frame &frame)
{
    frame.Uncover(PassedFromEdge(frame));
}

// All but a box in the middle, so far from the edges.
void CloseIn(const Frame &frame, int fromSides, int fromTop)
{
    // Once the insets meet in the middle the inner box is empty and everything is uncovered. An
    // inset of 0 leaves that pair of edges closed, which makes the split variants.
    const QRect all = frame.picture.rect();
    frame.Uncover(QRegion(all) - all.adjusted(fromSides, fromTop, -fromSides, -fromTop));
}

// A box in the middle.
void OpenOut(const Frame &frame, int width, int height)
{
    frame.Uncover((frame.Width() - width) / 2, (frame.Height() - height) / 2, width, height);
}

void BoxWipe(const Frame &frame)
{
    if (frame.flags & 1)
        CloseIn(frame, frame.OpenWidth() / 2, frame.OpenHeight() / 2);
    else
        OpenOut(frame, frame.OpenWidth(), frame.OpenHeight());
}

void SplitWipe(const Frame &frame)
{
    // The flags are variants here, not directions: 1 and 2 work on the width, 4 and 8 on the
    // height.
    switch (frame.flags) {
    case 1:
        return CloseIn(frame, frame.OpenWidth() / 2, 0);
    case 2:
        return OpenOut(frame, frame.OpenWidth(), frame.Height());
    case 4:
        return CloseIn(frame, 0, frame.OpenHeight() / 2);
    case 8:
        return OpenOut(frame, frame.Width(), frame.OpenHeight());
    default:
        return;
    }
}

int CountStairs(const Frame &frame)
{
    // Steps across and down are added before rounding: 200 by 100 pixels at half time give 5 +
    // 2.5, so 7 stairs. At the end there are 15, enough for even the lowest row to span the width.
    // It also serves as the step in the table, so that frames between two stairs are skipped.
    return int(frame.GetPart(frame.Width()) / band + frame.GetPart(frame.Height()) / band);
}

// Stairs that move on from a corner.
void Strip(const Frame &frame)
{
    const int count = CountStairs(frame);
    for (int i = 0; i < count; ++i) {
        // The row at the starting corner is the longest: of 7 stairs the first is 140 pixels wide,
        // the next 120. Rows and widths beyond the picture are cut off in Blit.
        const int width = (count - i) * band;
        frame.Uncover(frame.flags & Left ? frame.Width() - width : 0,
                      frame.flags & Up ? frame.Height() - (i + 1) * band : i * band, width, band);
    }
}

void Blind(const Frame &frame)
{
    const int open = int(frame.GetPart(band));
    if (frame.flags & Down)
        for (int y = 0; y <= frame.Height(); y += band)
            frame.Uncover(0, y, frame.Width(), open);
    else
        for (int x = 0; x <= frame.Width(); x += band)
            frame.Uncover(x, 0, open, frame.Height());
}

// The teeth of a comb slide in from both sides in turn.
void Comb(const Frame &frame)
{
    const int w = frame.OpenWidth(), h = frame.OpenHeight();
    if (frame.flags & 1)
        for (int y = 0; y <= frame.Height(); y += 2 * band) {
            // Each tooth enters with its far end first: the one from the left shows the right end
            // of the picture, its neighbour from the right shows the left end.
            frame.Blit(0, y, w, band, frame.Width() - w, y);
            frame.Blit(frame.Width() - w, y + band, w, band, 0, y + band);
        }
    else
        for (int x = 0; x <= frame.Width(); x += 2 * band) {
            frame.Blit(x, 0, band, h, x, frame.Height() - h);
            frame.Blit(x + band, frame.Height() - h, band, h, x + band, 0);
        }
}

void CheckerWipe(const Frame &frame)
{
    const int open = int(frame.GetPart(band));
    const bool across = frame.flags & Right;
    const int rows = (across ? frame.Height() : frame.Width()) / band;
    const int cells = (across ? frame.Width() : frame.Height()) / band;
    for (int row = 0; row <= rows; ++row)
        for (int cell = 0; cell <= cells; ++cell) {
            // Odd rows start half a cell before the edge, where Blit cuts them off. The loops run
            // one cell past the division, which fills the far end of these rows and any remainder.
            const int along = cell * band - (row % 2 ? band / 2 : 0);
            if (across)
                frame.Uncover(along, row * band, open, band);
            else
                frame.Uncover(row * band, along, band, open);
        }
}

void Rhombus(const Frame &frame)
{
    // The points lie a full open width and height from the middle, not half of them, because only
    // then does the rhombus reach the corners of the picture at the end.
    const QPoint m = frame.Middle(), across(frame.OpenWidth(), 0), down(0, frame.OpenHeight());
    frame.Uncover(QRegion(QPolygon({m - down, m - across, m + down, m + across})));
}

void Ellipse(const Frame &frame)
{
    const int w = frame.OpenWidth(), h = frame.OpenHeight();
    if (w > 0 && h > 0)
        frame.Uncover(QRegion(QRect(frame.Middle() - QPoint(w, h), QSize(2 * w, 2 * h)), QRegion::Ellipse));
}

// A plus that becomes thicker.
void Cross(const Frame &frame)
{
    const int w = int(frame.GetPart(frame.Width()) / 2), h = int(frame.GetPart(frame.Height()) / 2);
    frame.Uncover(0, frame.Middle().y() - h, frame.Width(), 2 * h);
    frame.Uncover(frame.Middle().x() - w, 0, 2 * w, frame.Height());
}

// The hands of a clock.
template <int spokes>
void Spokes(const Frame &frame)
{
    constexpr double pi = 3.14; // as ever: the last sliver comes with the whole picture
    // Angles run clockwise since y grows downwards, and 270 degrees point straight up.
    constexpr int top = 270;
    const int radius = std::max(frame.Width(), frame.Height());
    const QPoint middle = frame.Middle();
    const auto pointAt = [&](int degrees) {
        return QPoint(int(std::cos(degrees * pi / 180) * radius + middle.x()),
                      int(std::sin(degrees * pi / 180) * radius + middle.y()));
    };
    const int sweep = int(frame.GetPart(360) / spokes);
    QRegion swept;
    for (int spoke = 0; spoke < spokes; ++spoke) {
        // Quarter by quarter, so that the triangles reach the corners.
        int from = int(spoke * (360.0 / spokes) + top);
        const int end = from + sweep;
        while (from < end) {
            // Ends at the next multiple of 90 degrees: a sweep from 270 to 470 becomes 270 to 360,
            // 360 to 450 and 450 to 470. A single triangle over half a turn would collapse into a
            // line.
            const int to = std::min(end, (from / 90 + 1) * 90);
            swept += QRegion(QPolygon({middle, pointAt(from), pointAt(to)}));
            from = to;
        }
    }
    frame.Uncover(swept);
}

int GetLight(const Frame &frame)
{
    return int(frame.GetPart(256));
}

// Out of the dark.
void Fade(const Frame &frame)
{
    const double light = frame.GetPart(256);
    std::array<uchar, 256> table;
    // Each colour value is scaled by light / 256: at a quarter of the time light is 64, and 255
    // becomes 63. What the screen showed before plays no part.
    for (size_t v = 0; v < table.size(); ++v)
        table[v] = uchar(std::min(int(light * double(v)) / 256, 255));
    frame.Map(table);
}

struct Transition
{
    const char16_t *name;
    void (*reveal)(const Frame &);
    int flags;
    int (*getStep)(const Frame &) = nullptr; // frames of the same step look the same; without it, each is another one
};

// The position in this table is the number that callers pass, so moving a row changes what
// existing numbers mean. The assertion below checks only the count.
constexpr Transition transitions[] = {
    {u"なし", nullptr, 0},
    {u"スライドイン(下へ)", Slide, Down},
    {u"スライドイン(左へ)", Slide, Left},
    {u"スライドイン(右へ)", Slide, Right},
    {u"スライドイン(上へ)", Slide, Up},
    {u"スライドイン(左下へ)", Slide, Left | Down},
    {u"スライドイン(左上へ)", Slide, Left | Up},
    {u"スライドイン(右下へ)", Slide, Right | Down},
    {u"スライドイン(右上へ)", Slide, Right | Up},
    {u"ストリップ(左下へ)", Strip, Left | Down, CountStairs},
    {u"ストリップ(左上へ)", Strip, Left | Up, CountStairs},
    {u"ストリップ(右下へ)", Strip, Right | Down, CountStairs},
    {u"ストリップ(右上へ)", Strip, Right | Up, CountStairs},
    {u"スムースシェード", Fade, -1, GetLight},
    {u"ブラインド(横)", Blind, Right},
    {u"ブラインド(縦)", Blind, Down},
    {u"ボックスワイプイン", BoxWipe, 1},
    {u"ボックスワイプアウト", BoxWipe, 2},
    {u"チェッカーワイプ(横)", CheckerWipe, Right},
    {u"チェッカーワイプ(縦)", CheckerWipe, Down},
    {u"くし型(横)", Comb, 1},
    {u"くし型(縦)", Comb, 2},
    {u"スプリットワイプイン(縦)", SplitWipe, 4},
    {u"スプリットワイプアウト(縦)", SplitWipe, 8},
    {u"スプリットワイプイン(横)", SplitWipe, 1},
    {u"スプリットワイプアウト(横)", SplitWipe, 2},
    {u"ワイプ(下)", Wipe, Down},
    {u"ワイプ(左)", Wipe, Left},
    {u"ワイプ(右)", Wipe, Right},
    {u"ワイプ(上)", Wipe, Up},
    {u"サークル", Ellipse, 8},
    {u"ひし形", Rhombus, 2},
    {u"プラス", Cross, 2},
    {u"スポーク 1", Spokes<1>, 1},
    {u"スポーク 2", Spokes<2>, 1},
    {u"スポーク 3", Spokes<3>, 1},
    {u"スポーク 4", Spokes<4>, 1},
    {u"スポーク 8", Spokes<8>, 1},
};
static_assert(std::size(transitions) == transitionCount);

bool IsTransition(int type)
{
    return type >= 0 && type < transitionCount;
}

} // namespace

QString GetTransitionName(int type)
{
    return IsTransition(type) ? QString::fromUtf16(transitions[type].name) : QString();
}

int GetTransitionFlags(int type)
{
    return IsTransition(type) ? transitions[type].flags : -1;
}

std::unique_ptr<CDibEffect> CDibEffect::Make(int type)
{
    // The constructor is private, so std::make_unique could not call it.
    return IsTransition(type) && transitions[type].reveal ? std::unique_ptr<CDibEffect>(new CDibEffect(type)) : nullptr;
}

bool CDibEffect::DrawFrame(QImage &screen, QPoint at, int tick)
{
    Q_ASSERT(screen.depth() == 32);
    const Transition &transition = transitions[m_type];
    const Frame frame{screen, at, m_picture, transition.flags, tick * tickMs, m_duration};
    // Checked before anything divides by the duration. The final copy also fills whatever rounding
    // left uncovered.
    if (m_duration <= 0 || IsOver(tick)) {
        frame.Uncover(m_picture.rect());
        return true;
    }
    const int step = transition.getStep ? transition.getStep(frame) : tick;
    // The last step starts at 0, so a frame at step 0 leaves the screen as it is and returns
    // false.
    if (step == m_lastStep)
        return false;
    transition.reveal(frame);
    m_lastStep = step;
    return true;
}
