/*
 * Turns SVG files into icons that are drawn at the size asked for, in the colours of the current
 * look. Icon() keeps one icon for each name; its engine holds the bytes as they were read and
 * colours a copy for each new drawing. Finished pixmaps go to QPixmapCache under a key that
 * includes the look, so icons made earlier follow a change of look.
 */
#include "common/Look.h"
#include "platform/Folders.h"
#include "platform/WriteFile.h"

#include <QHash>
#include <QIconEngine>
#include <QPainter>
#include <QPixmapCache>
#include <QSvgRenderer>

using namespace Qt::StringLiterals;

namespace {

// The files are drawn in the colours of the default look; other looks put theirs in place of them. In a selected row
// an icon is as white as the text beside it.
QByteArray inColoursOfLook(QByteArray svg, bool selected)
{
    const LookColours &c = lookColours();
    const QColor fill = selected ? c.accent.lighter(130) : c.iconFill;
    // The replacement compares bytes: a drawing follows the look only where it spells these
    // colours exactly so, in small letters.
    svg.replace("#3d4654", selected ? "#ffffff" : c.iconLine.name().toLatin1());
    svg.replace("#cfe3ec", fill.name().toLatin1());
    svg.replace("#d9822b", c.mark.name().toLatin1());
    return svg;
}

class SvgIconEngine final : public QIconEngine
{
public:
    SvgIconEngine(QString name, QByteArray svg) : m_name(std::move(name)), m_svg(std::move(svg)) {}

    void paint(QPainter *painter, const QRect &rect, QIcon::Mode mode, QIcon::State state) override
    {
        // At a ratio of 2, a place of 16 x 16 asks for 32 x 32 pixels, which keeps the icon sharp
        // there.
        const qreal ratio = painter->device() ? painter->device()->devicePixelRatio() : 1;
        painter->drawPixmap(rect, scaledPixmap(rect.size() * ratio, mode, state, ratio));
    }
    QPixmap pixmap(const QSize &size, QIcon::Mode mode, QIcon::State state) override
    {
        return scaledPixmap(size, mode, state, 1);
    }
    QPixmap scaledPixmap(const QSize &size, QIcon::Mode mode, QIcon::State, qreal) override
    {
        const bool faint = mode == QIcon::Disabled, selected = mode == QIcon::Selected;
        // The mode is part of the key because disabled icons are fainter and selected ones have
        // other colours.
        const QString key =
            u"icon %1 %2 %3 %4 %5"_s.arg(m_name).arg(size.width()).arg(size.height()).arg(mode).arg(int(currentLook()));
        QPixmap pixmap;
        if (QPixmapCache::find(key, &pixmap))
            return pixmap;
        pixmap = QPixmap(size);
        // A new pixmap has undefined contents until it is filled.
        pixmap.fill(Qt::transparent);
        QPainter painter(&pixmap);
        painter.setOpacity(faint ? 0.35 : 1);
        QSvgRenderer drawing(inColoursOfLook(m_svg, selected));
        // The drawing stays square and centred: in 40 x 60 its side is 40 and it begins (60 - 40)
        // / 2 = 10 below the top.
        const int side = std::min(size.width(), size.height());
        drawing.render(&painter, QRectF((size.width() - side) / 2.0, (size.height() - side) / 2.0, side, side));
        // The painter has to let go of the pixmap before the cache takes a copy.
        painter.end();
        QPixmapCache::insert(key, pixmap);
        return pixmap;
    }
    QIconEngine *clone() const override { return new SvgIconEngine(m_name, m_svg); }
    QString key() const override { return u"suite-svg"_s; }

private:
    QString m_name;
    QByteArray m_svg;
};

} // namespace

QIcon Icon(const QString &name)
{
    static QHash<QString, QIcon> known;
    if (const auto found = known.constFind(name); found != known.cend())
        return *found;
    const Result<QByteArray> drawing = ReadFile(Folders::data(u"icons/"_s + name + u".svg"_s));
    // A file that cannot be read gives a null icon, which is remembered as well, so the disk is
    // not asked again.
    const QIcon icon = drawing ? QIcon(new SvgIconEngine(name, *drawing)) : QIcon();
    known.insert(name, icon);
    return icon;
}
