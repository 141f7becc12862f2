#include "editor/drawobj/DrawContext.h"
#include "editor/frames/EquipMarks.h"
#include "platform/FontSubstitution.h"

#include <QPainterPath>

#include <cmath>

using namespace Qt::StringLiterals;

namespace {

// What a mark consists of, in hundredths of its box, one letter and its numbers each:
//   c x y r  circle          r x y x y  rectangle     p x y x y ...  polygon     l x y x y  line     t text
//   h x y r start sweep      a part of a circle
// in the mark's colour; a capital letter draws in the colour of the lines, "o" and "b" are an empty circle and box.
struct Sketch
{
    const char16_t *name; // or how it begins
    const char *parts;
};
constexpr Sketch sketches[] = {
    {u"丸A", "c 50 50 48"},
    {u"丸B", "c 50 50 48 C 50 50 14"},
    {u"丸C", "c 50 50 48 l 2 50 98 50 l 50 2 50 98"},
    {u"丸D", "c 50 50 48 l 16 16 84 84 l 84 16 16 84"},
    {u"丸E", "c 50 50 48 o 50 50 30"},
    {u"四角A", "r 2 2 98 98"},
    {u"四角B", "r 2 2 98 98 C 50 50 14"},
    {u"四角C", "r 2 2 98 98 l 2 50 98 50 l 50 2 50 98"},
    {u"四角D", "r 2 2 98 98 l 2 2 98 98 l 98 2 2 98"},
    {u"四角E", "r 2 2 98 98 b 25 25 75 75"},
    {u"四角F", "r 2 2 98 98 P 2 98 98 2 98 98"},
    {u"三角", "p 50 4 98 92 2 92"},
    {u"シーリング", "o 50 50 48 t CL"},
    {u"シャンデリア", "o 50 50 48 t CH"},
    {u"ダウンライト1", "c 50 50 48 o 50 50 34"},
    {u"ダウンライト2", "c 50 50 48 o 50 50 34 C 50 50 10"},
    {u"ダウンライト3", "c 50 50 48 l 2 50 98 50 l 50 2 50 98 o 50 50 20"},
    {u"ダウンライト4", "c 50 50 48 C 50 50 22"},
    {u"ダウンライト", "o 50 50 48 t DL"},
    {u"チェーンペンダント", "o 50 50 48 t CP"},
    {u"ペンダント", "o 50 50 48 t P"},
    {u"フットライト", "o 50 50 48 t FT"},
    {u"スタンド", "o 50 50 48 t ST"},
    {u"引掛シーリング", "c 50 50 48 h 42 50 24 90 180 h 58 50 24 -90 180"},
    {u"天井灯", "c 50 50 48"},
    {u"ブラケット", "c 50 50 48 H 50 50 48 180 180"},
    {u"スポット2灯", "l 50 50 50 96 c 28 34 22 c 72 34 22 l 28 56 72 56 l 50 56 50 96"},
    {u"スポット", "c 50 64 32 l 30 38 14 6 l 70 38 86 6 l 50 32 50 4"},
    {u"ダウンスポット", "c 50 50 48 P 50 14 76 70 24 70"},
    {u"屋外灯", "c 50 50 48 o 50 50 36 C 50 50 16"},
    {u"ポール2灯", "c 24 30 20 c 76 30 20 l 24 50 24 60 l 76 50 76 60 l 24 60 76 60 l 50 60 50 98 l 34 98 66 98"},
    {u"ポール灯2灯", "c 24 30 20 c 76 30 20 l 24 50 24 60 l 76 50 76 60 l 24 60 76 60 l 50 60 50 98 l 34 98 66 98"},
    {u"ポール", "c 50 30 26 l 50 56 50 98 l 32 98 68 98"},
    {u"アウトドア1", "c 50 50 48 P 50 10 64 50 36 50 P 50 90 64 50 36 50"},
    {u"アウトドア2", "r 2 2 98 98 o 50 50 36 C 50 50 14"},
    {u"アウトドア3", "p 50 2 98 50 50 98 2 50 C 50 50 16"},
    {u"天井扇", "o 50 50 48 c 50 26 17 c 50 74 17 c 26 50 17 c 74 50 17 C 50 50 7"},
    {u"非常灯1灯矢印", "C 36 50 34 P 98 50 76 30 76 70"},
    {u"非常灯1灯", "C 50 50 48"},
    {u"非常灯2灯矢印", "C 20 50 18 C 58 50 18 P 99 50 82 32 82 68"},
    {u"非常灯2灯", "C 27 50 22 C 73 50 22 l 49 50 51 50"},
    {u"非常灯", "C 50 50 48"},
    {u"誘導灯", "c 50 50 48 H 50 50 48 -45 90 H 50 50 48 135 90"},
    {u"不滅灯（壁付）", "c 50 58 40 l 22 30 78 86 l 78 30 22 86 l 6 8 94 8"},
    {u"不滅灯", "c 50 50 48 l 16 16 84 84 l 84 16 16 84"},
    {u"その他1", "r 2 2 98 98 l 2 2 98 98"},
    {u"その他2", "r 2 26 98 74"},
    {u"その他3", "r 2 26 98 74 l 2 50 98 50"},
    {u"その他4", "c 50 50 48 r 30 30 70 70"},
    {u"その他5", "p 50 4 98 92 2 92 C 50 64 12"},
    {u"その他6", "r 2 2 98 98 c 50 50 34"},
    {u"その他7", "p 26 4 74 4 98 50 74 96 26 96 2 50"},
    {u"間接照明", "r 2 30 98 70 l 20 30 20 70 l 40 30 40 70 l 60 30 60 70 l 80 30 80 70"},
    {u"スクエア灯", "r 2 2 98 98 b 16 16 84 84"},
    {u"LED1灯", "r 2 2 98 98 c 50 50 20"},
    {u"LED2灯", "r 2 2 98 98 c 28 50 18 c 72 50 18"},
    {u"LED3灯", "r 2 2 98 98 c 50 28 17 c 28 70 17 c 72 70 17"},
    {u"LED4灯", "r 2 2 98 98 c 28 28 17 c 72 28 17 c 28 72 17 c 72 72 17"},
    {u"室外機D", "r 2 20 48 80 r 52 20 98 80 o 25 50 16 o 75 50 16"},
    {u"室外機E", "r 2 20 32 80 r 35 20 65 80 r 68 20 98 80 o 17 50 11 o 50 50 11 o 83 50 11"},
    {u"室外機B", "r 2 16 98 84 o 36 50 26 l 72 16 72 84"},
    {u"室外機C", "r 2 2 98 98 o 50 28 18 o 50 72 18"},
    {u"室外機A", "r 2 2 98 98 o 50 50 34"},
    {u"室内機A", "r 2 2 98 98 P 50 84 34 60 66 60"},
    {u"室内機B", "r 2 2 98 98 P 50 84 34 60 66 60 P 50 16 34 40 66 40"},
    {u"室内機C", "r 2 2 98 98 P 50 88 38 68 62 68 P 50 12 38 32 62 32 P 88 50 68 38 68 62 P 12 50 32 38 32 62"},
    {u"ファンA", "c 50 50 48 l 16 16 84 84 l 84 16 16 84 C 50 50 10"},
    {u"ファンB", "c 50 50 48 H 50 50 40 45 90 H 50 50 40 225 90"},
    {u"ファンC", "r 2 2 98 98 o 50 50 40 l 22 22 78 78 l 78 22 22 78"},
    {u"ファンD", "r 2 2 98 98 H 50 50 40 45 90 H 50 50 40 225 90"},
    {u"ファンE", "c 50 50 48 H 50 50 40 70 40 H 50 50 40 190 40 H 50 50 40 310 40"},
    {u"ファンF", "r 2 2 98 98 H 50 50 40 70 40 H 50 50 40 190 40 H 50 50 40 310 40"},
    {u"ファンG", "o 50 50 48 c 34 50 16 c 66 50 16"},
    {u"フードA", "p 24 10 76 10 98 90 2 90"},
    {u"フードB", "p 24 10 76 10 98 90 2 90 l 50 10 50 90"},
    {u"フードC", "r 2 20 98 80 b 20 34 80 66"},
    {u"フードD", "r 2 20 98 80 l 2 20 98 80 l 98 20 2 80"},
    {u"矢印A", "p 2 36 56 36 56 10 98 50 56 90 56 64 2 64"},
    {u"矢印B", "p 2 50 30 14 30 38 70 38 70 14 98 50 70 86 70 62 30 62 30 86"},
    {u"ひし形", "p 50 0 100 50 50 100 0 50"},
    {u"上向き三角", "p 50 0 100 86.6 0 86.6"},
    {u"下向き三角", "p 0 0 100 0 50 86.6"},
    {u"丸", "c 50 50 50"},
    {u"四角", "r 0 0 100 100"},
};

struct Inks
{
    QColor line, fill, paper;
};

class MarkPainter
{
public:
    MarkPainter(QPainter &painter, const QRectF &box, const Inks &inks, double lineWidth)
        : m_painter(painter), m_box(box), m_inks(inks),
          m_pen(lineWidth > 0 ? QPen(inks.line, lineWidth, Qt::SolidLine, Qt::FlatCap, Qt::MiterJoin) : Qt::NoPen)
    {
        // The outline of a mark lies within its box.
        m_box.adjust(lineWidth / 2, lineWidth / 2, -lineWidth / 2, -lineWidth / 2);
    }

    void Draw(const char *parts)
    {
        const QStringList words = QString::fromLatin1(parts).split(u' ');
        for (qsizetype i = 0; i < words.size();) {
            const char letter = words[i++][0].toLatin1();
            if (letter == 't') {
                Text(words[i++], 0.55, m_inks.line);
                continue;
            }
            QList<double> numbers;
            for (bool number = true; i < words.size(); ++i) {
                const double value = words[i].toDouble(&number);
                if (!number)
                    break;
                numbers += value;
            }
            Part(letter, numbers);
        }
    }

    void Text(const QString &text, double height, const QColor &color)
    {
        const QFont font = substitutedFont(u"MS UI Gothic"_s, 100);
        QPainterPath path;
        path.addText({}, font, text);
        const QRectF bounds = path.boundingRect();
        const double side = std::min(m_box.width(), m_box.height()) * height;
        const double width = QFontMetricsF(font).horizontalAdvance(text);
        const double scale = std::min(side / 74, side * 1.2 / std::max(width, 1.0)); // 74: a capital letter
        m_painter.save();
        m_painter.translate(m_box.center());
        m_painter.scale(scale, scale);
        m_painter.translate(-bounds.center());
        m_painter.fillPath(path, color);
        m_painter.restore();
    }

    void Star()
    {
        QPolygonF points;
        for (int i = 0; i < 5; ++i) {
            const double angle = i * 4 * M_PI / 5;
            points += Point(50 + 50 * std::sin(angle), 50 - 50 * std::cos(angle));
        }
        QPainterPath path;
        path.addPolygon(points);
        path.closeSubpath();
        path.setFillRule(Qt::WindingFill);
        Use(m_inks.fill);
        m_painter.drawPath(path.simplified());
    }

    // Tubes, the lamp in their middle, and what it is for.
    void Tubes(const QString &name)
    {
        const bool upright = m_box.height() > m_box.width();
        const int tubes = name.contains(u"×4"_s) || name.contains(u"4灯"_s)   ? 4
                          : name.contains(u"3灯"_s)                           ? 3
                          : name.contains(u"その他"_s)                        ? 0
                          : name.contains(u"×2"_s) || name.contains(u"2灯"_s) ? 2
                                                                              : 1;
        const auto line = [&](double along1, double across1, double along2, double across2) {
            Line(upright ? QLineF(across1, along1, across2, along2) : QLineF(along1, across1, along2, across2));
        };
        const bool boxed = !name.contains(u"ボックス無"_s);
        if (boxed)
            Part('r', {2, 2, 98, 98});
        for (int i = 1; i <= tubes; ++i) {
            const double across = i * 100.0 / (tubes + 1);
            line(boxed ? 8 : 2, across, boxed ? 92 : 98, across);
        }
        if (name.contains(u"線有"_s))
            line(50, 2, 50, 98);
        if (name.contains(u"壁付"_s) || name.contains(u"ブラケット"_s)) {
            line(2, 4, 98, 4);
            line(2, 8, 98, 8);
        }
        if (name.contains(u"灯3灯"_s) || name.contains(u"灯4灯"_s))
            return;

        const double side = std::min(m_box.width(), m_box.height()) * 0.7;
        QRectF lamp(0, 0, side, side);
        lamp.moveCenter(m_box.center());
        MarkPainter middle(m_painter, lamp, m_inks, 0);
        middle.m_pen = m_pen;
        middle.Draw(name.contains(u"兼非常灯"_s) ? "C 50 50 50 c 50 50 24"
                    : name.contains(u"非常灯"_s) ? "C 50 50 50"
                    : name.contains(u"誘導灯"_s) ? "c 50 50 50 H 50 50 50 -45 90 H 50 50 50 135 90"
                    : name.contains(u"不滅灯"_s) ? "c 50 50 50 l 15 15 85 85 l 85 15 15 85"
                                                 : "c 50 50 50");
        const bool both = name.contains(u"矢印C"_s) || name.contains(u"両矢印"_s);
        if (both || name.contains(u"矢印A"_s) || name.contains(u"右矢印"_s))
            Part('P', {98, 50, 84, 22, 84, 78});
        if (both || name.contains(u"矢印B"_s) || name.contains(u"左矢印"_s))
            Part('P', {2, 50, 16, 22, 16, 78});
    }

private:
    QPointF Point(double x, double y) const
    {
        return m_box.topLeft() + QPointF(x * m_box.width(), y * m_box.height()) / 100;
    }
    void Line(const QLineF &line)
    {
        m_painter.setPen(m_pen);
        m_painter.drawLine(Point(line.x1(), line.y1()), Point(line.x2(), line.y2()));
    }
    void Use(const QBrush &brush)
    {
        m_painter.setPen(m_pen);
        m_painter.setBrush(brush);
    }

    void Part(char letter, const QList<double> &n)
    {
        Use(letter == 'o'                    ? QBrush(m_inks.paper)
            : letter == 'b'                  ? QBrush(Qt::NoBrush)
            : letter >= 'A' && letter <= 'Z' ? QBrush(m_inks.line)
                                             : QBrush(m_inks.fill));
        const auto circle = [&] { return QRectF(Point(n[0] - n[2], n[1] - n[2]), Point(n[0] + n[2], n[1] + n[2])); };
        switch (letter | 0x20) {
        case 'c':
        case 'o':
            m_painter.drawEllipse(circle());
            break;
        case 'r':
        case 'b':
            m_painter.drawRect(QRectF(Point(n[0], n[1]), Point(n[2], n[3])));
            break;
        case 'h':
            m_painter.drawPie(circle(), qRound(n[3] * 16), qRound(n[4] * 16));
            break;
        case 'l':
            Line({n[0], n[1], n[2], n[3]});
            break;
        case 'p': {
            QPolygonF points;
            for (qsizetype i = 0; i + 1 < n.size(); i += 2)
                points += Point(n[i], n[i + 1]);
            m_painter.drawPolygon(points);
            break;
        }
        }
    }

    QPainter &m_painter;
    QRectF m_box;
    Inks m_inks;
    QPen m_pen;
};

bool within(int mark, int first, int last)
{
    return first <= mark && mark <= last;
}

} // namespace

void EquipMark::DrawMarkSymbol(QPainter &painter, const QRectF &box, int mark, const QColor &color, double lineWidth,
                               double angle)
{
    if (mark <= 0 || mark >= count || box.isEmpty())
        return;
    const PainterState state(painter);
    painter.setRenderHint(QPainter::Antialiasing);
    painter.translate(box.center());
    painter.rotate(-angle);
    painter.translate(-box.center());

    // Marks come filled with black lines, and as outlines in their colour.
    const bool outline = within(mark, 427, 549) || within(mark, 666, 671);
    const Inks inks = outline ? Inks{color, Qt::white, Qt::white} : Inks{Qt::black, color, Qt::white};
    MarkPainter drawing(painter, box, inks, IsFillOnlyMark(mark) ? 0 : lineWidth);
    const QString name = GetMarkName(mark);
    if (name.endsWith(u')') && (name.startsWith(u"数字記号"_s) || name.startsWith(u"英字記号"_s))) {
        const bool filled = within(mark, 254, 303) || within(mark, 550, 601);
        MarkPainter label(painter, box, {color, filled ? color : QColor(Qt::white), Qt::white}, lineWidth);
        label.Draw("c 50 50 50");
        label.Text(name.mid(5).chopped(1), 0.6, !filled ? color : qGray(color.rgb()) > 150 ? Qt::black : Qt::white);
        return;
    }
    if (name.startsWith(u'星')) {
        drawing.Star();
        return;
    }
    if (name.contains(u"蛍光灯"_s)) {
        drawing.Tubes(name);
        return;
    }
    for (const Sketch &sketch : sketches) {
        if (name.startsWith(QStringView(sketch.name))) {
            drawing.Draw(sketch.parts);
            return;
        }
    }
}
