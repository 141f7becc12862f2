#include "platform/Metafile.h"
#include "tools/make_assets/Assets.h"

#include <QFile>
#include <QPainter>

using namespace Qt::StringLiterals;

namespace {

// Plan symbols as architects draw them, one tenth of their real size: the wall runs along the lower edge.
constexpr double jamb = 0.5; // mm, the posts at both sides of an opening

struct Symbol
{
    const char16_t *name;
    QSizeF size; // mm
    void (*draw)(QPainter &p, QSizeF size);
};

void posts(QPainter &p, QSizeF size, double depth)
{
    for (const double x : {0.0, size.width() - jamb})
        p.drawRect(QRectF(x, size.height() - depth, jamb, depth));
}

// A leaf that opens upwards from a hinge, and the way of its free edge. side: 1 when it closes to the right.
void swing(QPainter &p, double hinge, double foot, double width, int side)
{
    constexpr double thick = 0.35;
    p.drawRect(QRectF(side > 0 ? hinge : hinge - thick, foot - width, thick, width));
    const QRectF circle(hinge - width, foot - width, 2 * width, 2 * width);
    p.drawArc(circle, side > 0 ? 0 : 90 * 16, 90 * 16);
}

void single(QPainter &p, QSizeF s)
{
    posts(p, s, 1);
    swing(p, jamb, s.height() - 0.5, s.width() - 2 * jamb, 1);
}

void twin(QPainter &p, QSizeF s)
{
    posts(p, s, 1);
    const double leaf = (s.width() - 2 * jamb) / 2;
    swing(p, jamb, s.height() - 0.5, leaf, 1);
    swing(p, s.width() - jamb, s.height() - 0.5, leaf, -1);
}

void unequal(QPainter &p, QSizeF s)
{
    posts(p, s, 1);
    const double opening = s.width() - 2 * jamb;
    swing(p, jamb, s.height() - 0.5, opening * 2 / 3, 1);
    swing(p, s.width() - jamb, s.height() - 0.5, opening / 3, -1);
}

void sliding(QPainter &p, QSizeF s)
{
    posts(p, s, s.height());
    const double opening = s.width() - 2 * jamb, panel = opening / 2 + 0.4, thick = s.height() / 2 - 0.15;
    p.drawRect(QRectF(jamb, s.height() / 2, panel, thick));
    p.drawRect(QRectF(s.width() - jamb - panel, s.height() / 2 - thick, panel, thick));
}

void fixed(QPainter &p, QSizeF s)
{
    posts(p, s, s.height());
    p.drawRect(QRectF(jamb, 0.1, s.width() - 2 * jamb, s.height() - 0.2));
    p.drawLine(QPointF(jamb, s.height() / 2), QPointF(s.width() - jamb, s.height() / 2));
}

} // namespace

bool fittings(const QString &folder)
{
    const Symbol symbols[] = {{u"片開き", {8, 7.5}, single},
                              {u"両開き", {16, 8}, twin},
                              {u"親子", {12, 7.8}, unequal},
                              {u"引き違い", {17, 1.5}, sliding},
                              {u"フィックス", {9, 1.5}, fixed}};
    for (const auto &[name, size, draw] : symbols) {
        constexpr double edge = 0.1; // half a line stays inside the frame
        MetafileRecorder recorder(size + QSizeF(2 * edge, 2 * edge));
        QPainter p(&recorder);
        p.scale(100, 100);
        p.translate(edge, edge);
        p.setPen(QPen(Qt::black, 0.13, Qt::SolidLine, Qt::FlatCap, Qt::MiterJoin));
        p.setBrush(Qt::NoBrush);
        draw(p, size);
        p.end();
        const QByteArray bytes = recorder.finish().emf();
        QFile file(folder + u'/' + QString::fromUtf16(name) + u".emf"_s);
        if (!file.open(QFile::WriteOnly) || file.write(bytes) != bytes.size())
            return false;
    }
    return true;
}
