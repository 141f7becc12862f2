#include "editor/show/DibEffect.h"

#include <QPolygon>
#include <QRegion>

#include <array>
#include <cmath>
#include <cstring>

namespace {

constexpr int band = 20; // pixels: slats, teeth and cells

enum Direction { Right = 1, Left = 2, Down = 16, Up = 32 };

} // namespace

class CDibEffect::Frame
{
public:
    Frame(QImage &screen, QPoint at, const QImage &picture) : m_screen(screen), m_picture(picture), m_at(at) {}

    // From a place of the picture to one where the picture will stand.
    void Blit(int x, int y, int width, int height, int fromX, int fromY)
    {
        // Nothing outside the picture or the screen.
        const QRect source = QRect(fromX, fromY, width, height) & m_picture.rect();
        const QRect wanted = source.translated(m_at.x() + x - fromX, m_at.y() + y - fromY);
        const QRect target = wanted & m_screen.rect();
        if (target.isEmpty())
            return;
        const QPoint from = source.topLeft() + target.topLeft() - wanted.topLeft();
        for (int row = 0; row < target.height(); ++row)
            std::memcpy(m_screen.scanLine(target.top() + row) + 4 * target.left(),
                        m_picture.constScanLine(from.y() + row) + 4 * from.x(), size_t(4 * target.width()));
    }
    void Uncover(int x, int y, int width, int height) { Blit(x, y, width, height, x, y); }
    void Uncover(const QRegion &region)
    {
        for (const QRect &r : region)
            Uncover(r.x(), r.y(), r.width(), r.height());
    }
    // Every byte of the picture by a table.
    void Map(const std::array<uchar, 256> &table)
    {
        const QRect target = m_picture.rect().translated(m_at) & m_screen.rect();
        for (int y = target.top(); y <= target.bottom(); ++y) {
            const auto *from = reinterpret_cast<const QRgb *>(m_picture.constScanLine(y - m_at.y())) - m_at.x();
            auto *to = reinterpret_cast<QRgb *>(m_screen.scanLine(y));
            for (int x = target.left(); x <= target.right(); ++x)
                to[x] = 0xFF000000u | QRgb(table[from[x] >> 16 & 0xFF]) << 16 | QRgb(table[from[x] >> 8 & 0xFF]) << 8 |
                        table[from[x] & 0xFF];
        }
    }

private:
    QImage &m_screen;
    const QImage &m_picture;
    QPoint m_at;
};

namespace {

// The picture slides in.
class CDibSlide : public CDibEffect
{
protected:
    void Reveal(Frame &frame, int tick) const override
    {
        const int w = m_flags & (Right | Left) ? GetWholePart(Width(), tick) : Width();
        const int h = m_flags & (Down | Up) ? GetWholePart(Height(), tick) : Height();
        frame.Blit(m_flags & Left ? Width() - w : 0, m_flags & Up ? Height() - h : 0, w, h,
                   m_flags & Right ? Width() - w : 0, m_flags & Down ? Height() - h : 0);
    }
};

// It is uncovered where it stands.
class CDibWipe : public CDibEffect
{
protected:
    void Reveal(Frame &frame, int tick) const override
    {
        const int w = m_flags & (Right | Left) ? GetWholePart(Width(), tick) : Width();
        const int h = m_flags & (Down | Up) ? GetWholePart(Height(), tick) : Height();
        frame.Uncover(m_flags & Left ? Width() - w : 0, m_flags & Up ? Height() - h : 0, w, h);
    }
};

// From two edges to the middle, or from the middle to them.
class CDibSplitWipe : public CDibEffect
{
protected:
    void Reveal(Frame &frame, int tick) const override
    {
        const int w = GetWholePart(Width(), tick), h = GetWholePart(Height(), tick);
        switch (m_flags) {
        case 1:
            frame.Uncover(0, 0, w / 2, Height());
            frame.Uncover(Width() - w / 2, 0, w / 2, Height());
            break;
        case 2:
            frame.Uncover((Width() - w) / 2, 0, w, Height());
            break;
        case 4:
            frame.Uncover(0, 0, Width(), h / 2);
            frame.Uncover(0, Height() - h / 2, Width(), h / 2);
            break;
        case 8:
            frame.Uncover(0, (Height() - h) / 2, Width(), h);
            break;
        default:
            break;
        }
    }
};

// A frame that closes, or a box that grows.
class CDibBoxWipe : public CDibEffect
{
protected:
    void Reveal(Frame &frame, int tick) const override
    {
        const int w = GetWholePart(Width(), tick), h = GetWholePart(Height(), tick);
        if (!(m_flags & 1))
            return frame.Uncover((Width() - w) / 2, (Height() - h) / 2, w, h);
        const int a = w / 2, b = h / 2;
        frame.Uncover(0, 0, Width(), b);
        frame.Uncover(0, Height() - b, Width(), b);
        frame.Uncover(0, b, a, Height() - 2 * b);
        frame.Uncover(Width() - a, b, a, Height() - 2 * b);
    }
};

// Stairs that move on from a corner.
class CDibStrip : public CDibEffect
{
protected:
    int GetStep(int tick) const override { return int(GetPart(Width(), tick) / band + GetPart(Height(), tick) / band); }
    void Reveal(Frame &frame, int tick) const override
    {
        const int count = GetStep(tick);
        for (int i = 0; i < count; ++i) {
            const int width = (count - i) * band;
            frame.Uncover(m_flags & Left ? Width() - width : 0, m_flags & Up ? Height() - (i + 1) * band : i * band,
                          width, band);
        }
    }
};

class CDibBlind : public CDibEffect
{
protected:
    void Reveal(Frame &frame, int tick) const override
    {
        const int open = GetWholePart(band, tick);
        if (m_flags & Down)
            for (int y = 0; y <= Height(); y += band)
                frame.Uncover(0, y, Width(), open);
        else
            for (int x = 0; x <= Width(); x += band)
                frame.Uncover(x, 0, open, Height());
    }
};

// The teeth of a comb slide in from both sides in turn.
class CDibSpit : public CDibEffect
{
protected:
    void Reveal(Frame &frame, int tick) const override
    {
        const int w = GetWholePart(Width(), tick), h = GetWholePart(Height(), tick);
        if (m_flags & 1)
            for (int y = 0; y <= Height(); y += 2 * band) {
                frame.Blit(0, y, w, band, Width() - w, y);
                frame.Blit(Width() - w, y + band, w, band, 0, y + band);
            }
        else
            for (int x = 0; x <= Width(); x += 2 * band) {
                frame.Blit(x, 0, band, h, x, Height() - h);
                frame.Blit(x + band, Height() - h, band, h, x + band, 0);
            }
    }
};

class CDibCheckerWipe : public CDibEffect
{
protected:
    void Reveal(Frame &frame, int tick) const override
    {
        const int open = GetWholePart(band, tick);
        const bool across = m_flags & Right;
        const int rows = (across ? Height() : Width()) / band, cells = (across ? Width() : Height()) / band;
        for (int row = 0; row <= rows; ++row)
            for (int cell = 0; cell <= cells; ++cell) {
                const int along = cell * band - (row % 2 ? band / 2 : 0);
                if (across)
                    frame.Uncover(along, row * band, open, band);
                else
                    frame.Uncover(row * band, along, band, open);
            }
    }
};

class CDibRhombus : public CDibEffect
{
protected:
    void Reveal(Frame &frame, int tick) const override
    {
        const int w = GetWholePart(Width(), tick), h = GetWholePart(Height(), tick);
        const QPoint m = Middle();
        frame.Uncover(QRegion(QPolygon({m - QPoint(0, h), m - QPoint(w, 0), m + QPoint(0, h), m + QPoint(w, 0)})));
    }
};

class CDibEllipse : public CDibEffect
{
protected:
    void Reveal(Frame &frame, int tick) const override
    {
        const int w = GetWholePart(Width(), tick), h = GetWholePart(Height(), tick);
        if (w > 0 && h > 0)
            frame.Uncover(QRegion(QRect(Middle() - QPoint(w, h), QSize(2 * w, 2 * h)), QRegion::Ellipse));
    }
};

// A plus that becomes thicker.
class CDibCross : public CDibEffect
{
protected:
    void Reveal(Frame &frame, int tick) const override
    {
        const int w = int(GetPart(Width(), tick) / 2), h = int(GetPart(Height(), tick) / 2);
        frame.Uncover(0, Middle().y() - h, Width(), 2 * h);
        frame.Uncover(Middle().x() - w, 0, 2 * w, Height());
    }
};

// The hands of a clock.
class CDibSpoke : public CDibEffect
{
public:
    explicit CDibSpoke(int spokes) : m_spokes(spokes) {}

protected:
    void Reveal(Frame &frame, int tick) const override
    {
        constexpr double pi = 3.14; // as ever: the last sliver comes with the whole picture
        constexpr int top = 270;
        const int radius = std::max(Width(), Height());
        const QPoint middle = Middle();
        const auto pointAt = [&](int degrees) {
            return QPoint(int(std::cos(degrees * pi / 180) * radius + middle.x()),
                          int(std::sin(degrees * pi / 180) * radius + middle.y()));
        };
        const int sweep = int(GetPart(360, tick) / m_spokes);
        QRegion swept;
        for (int spoke = 0; spoke < m_spokes; ++spoke) {
            // Quarter by quarter, so that the triangles reach the corners.
            int from = int(spoke * (360.0 / m_spokes) + top);
            const int end = from + sweep;
            while (from < end) {
                const int to = std::min(end, (from / 90 + 1) * 90);
                swept += QRegion(QPolygon({middle, pointAt(from), pointAt(to)}));
                from = to;
            }
        }
        frame.Uncover(swept);
    }

private:
    int m_spokes;
};

// Out of the dark.
class CDibFade : public CDibEffect
{
protected:
    int GetStep(int tick) const override { return int(GetPart(256, tick)); }
    void Reveal(Frame &frame, int tick) const override
    {
        const double level = std::min(GetPart(256, tick), 256.0);
        std::array<uchar, 256> table;
        for (size_t v = 0; v < table.size(); ++v)
            table[v] = uchar(std::min(int(level * double(v)) / 256, 255));
        frame.Map(table);
    }
};

template <class Effect, int... arguments>
std::unique_ptr<CDibEffect> MakeOne()
{
    return std::make_unique<Effect>(arguments...);
}

struct Transition
{
    const char16_t *name;
    std::unique_ptr<CDibEffect> (*make)();
    int flags;
};

constexpr Transition transitions[] = {
    {u"なし", nullptr, 0},
    {u"スライドイン(下へ)", MakeOne<CDibSlide>, Down},
    {u"スライドイン(左へ)", MakeOne<CDibSlide>, Left},
    {u"スライドイン(右へ)", MakeOne<CDibSlide>, Right},
    {u"スライドイン(上へ)", MakeOne<CDibSlide>, Up},
    {u"スライドイン(左下へ)", MakeOne<CDibSlide>, Left | Down},
    {u"スライドイン(左上へ)", MakeOne<CDibSlide>, Left | Up},
    {u"スライドイン(右下へ)", MakeOne<CDibSlide>, Right | Down},
    {u"スライドイン(右上へ)", MakeOne<CDibSlide>, Right | Up},
    {u"ストリップ(左下へ)", MakeOne<CDibStrip>, Left | Down},
    {u"ストリップ(左上へ)", MakeOne<CDibStrip>, Left | Up},
    {u"ストリップ(右下へ)", MakeOne<CDibStrip>, Right | Down},
    {u"ストリップ(右上へ)", MakeOne<CDibStrip>, Right | Up},
    {u"スムースシェード", MakeOne<CDibFade>, -1},
    {u"ブラインド(横)", MakeOne<CDibBlind>, Right},
    {u"ブラインド(縦)", MakeOne<CDibBlind>, Down},
    {u"ボックスワイプイン", MakeOne<CDibBoxWipe>, 1},
    {u"ボックスワイプアウト", MakeOne<CDibBoxWipe>, 2},
    {u"チェッカーワイプ(横)", MakeOne<CDibCheckerWipe>, Right},
    {u"チェッカーワイプ(縦)", MakeOne<CDibCheckerWipe>, Down},
    {u"くし型(横)", MakeOne<CDibSpit>, 1},
    {u"くし型(縦)", MakeOne<CDibSpit>, 2},
    {u"スプリットワイプイン(縦)", MakeOne<CDibSplitWipe>, 4},
    {u"スプリットワイプアウト(縦)", MakeOne<CDibSplitWipe>, 8},
    {u"スプリットワイプイン(横)", MakeOne<CDibSplitWipe>, 1},
    {u"スプリットワイプアウト(横)", MakeOne<CDibSplitWipe>, 2},
    {u"ワイプ(下)", MakeOne<CDibWipe>, Down},
    {u"ワイプ(左)", MakeOne<CDibWipe>, Left},
    {u"ワイプ(右)", MakeOne<CDibWipe>, Right},
    {u"ワイプ(上)", MakeOne<CDibWipe>, Up},
    {u"サークル", MakeOne<CDibEllipse>, 8},
    {u"ひし形", MakeOne<CDibRhombus>, 2},
    {u"プラス", MakeOne<CDibCross>, 2},
    {u"スポーク 1", MakeOne<CDibSpoke, 1>, 1},
    {u"スポーク 2", MakeOne<CDibSpoke, 2>, 1},
    {u"スポーク 3", MakeOne<CDibSpoke, 3>, 1},
    {u"スポーク 4", MakeOne<CDibSpoke, 4>, 1},
    {u"スポーク 8", MakeOne<CDibSpoke, 8>, 1},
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
    if (!IsTransition(type) || !transitions[type].make)
        return nullptr;
    std::unique_ptr<CDibEffect> effect = transitions[type].make();
    effect->m_flags = GetTransitionFlags(type);
    return effect;
}

bool CDibEffect::DrawFrame(QImage &screen, QPoint at, int tick)
{
    Q_ASSERT(screen.depth() == 32);
    Frame frame(screen, at, m_picture);
    if (m_duration <= 0 || IsOver(tick)) {
        frame.Uncover(0, 0, Width(), Height());
        return true;
    }
    const int step = GetStep(tick);
    if (step == m_lastStep)
        return false;
    Reveal(frame, tick);
    m_lastStep = step;
    return true;
}
