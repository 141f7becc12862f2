#pragma once

#include "dxfmeta/kvDxtoMe.h"

#include <QImage>
#include <QPainter>

// Small drawings for tests: groups as "code value", one behind the other with "|" between.

inline QByteArray groups(const QByteArray &text)
{
    QByteArray lines;
    for (const QByteArray &group : text.split('|')) {
        if (const qsizetype gap = group.indexOf(' '); gap > 0)
            lines += group.left(gap) + '\n' + group.mid(gap + 1) + '\n';
    }
    return lines;
}

struct DxfParts
{
    QByteArray entities = {};
    QByteArray tables = {}, blocks = {}, header = {};
};

// A paper of 100 × 100 mm with the drawing's corner (0, 0) below left, unless the header says otherwise.
inline QByteArray dxf(const DxfParts &parts)
{
    const auto section = [](const QByteArray &name, const QByteArray &text) {
        return text.isEmpty() ? QByteArray() : groups("0 SECTION|2 " + name + '|' + text + "|0 ENDSEC");
    };
    const QByteArray square = "9 $EXTMIN|10 0|20 0|9 $EXTMAX|10 100|20 100";
    return section("HEADER", parts.header.isEmpty() ? square : parts.header) + section("TABLES", parts.tables) +
           section("BLOCKS", parts.blocks) + section("ENTITIES", parts.entities) + groups("0 EOF");
}

constexpr int pixelsPerMm = 10;

inline QImage painted(const Metafile &metafile)
{
    QImage image((metafile.sizeMm() * pixelsPerMm).toSize(), QImage::Format_RGB32);
    image.fill(Qt::white);
    QPainter painter(&image);
    metafile.paint(painter, image.rect());
    return image;
}

inline QImage painted(const QByteArray &drawing, const DxfOptions &options = {})
{
    const Result<DxfDrawing> read = DxfDrawing::fromBytes(drawing);
    return read ? painted(read->draw(options).value_or({})) : QImage();
}

// The colour drawn at a place of the paper, counted from below left in mm: white for nothing. Thin lines are paler on
// a screen than they are meant.
inline QColor inkAt(const QImage &image, double x, double y, int around = 2)
{
    const QPoint center(int(x * pixelsPerMm), image.height() - 1 - int(y * pixelsPerMm));
    int least[] = {255, 255, 255};
    for (int dy = -around; dy <= around; ++dy) {
        for (int dx = -around; dx <= around; ++dx) {
            const QPoint at = center + QPoint(dx, dy);
            const QRgb pixel = image.valid(at) ? image.pixel(at) : qRgb(255, 255, 255);
            least[0] = std::min(least[0], qRed(pixel));
            least[1] = std::min(least[1], qGreen(pixel));
            least[2] = std::min(least[2], qBlue(pixel));
        }
    }
    const int darkest = std::min({least[0], least[1], least[2]});
    const auto full = [&](int part) { return darkest > 200 || part > (darkest + 255) / 2 ? 255 : 0; };
    return QColor(full(least[0]), full(least[1]), full(least[2]));
}
