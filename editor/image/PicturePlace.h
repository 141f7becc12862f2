#pragma once

#include "platform/Rect.h"

#include <QLineF>
#include <QList>
#include <QRectF>
#include <QSize>

#include <optional>

class CDrawImage;

// A whole picture in its natural size, as whoever drew it sees it.
struct PictureSheet
{
    QSizeF size;                        // 0.1 mm
    std::optional<QPointF> corner = {}; // the upper left one, from a point that every version of the drawing has
    double scale = 0;                   // of a CAD drawing: lengths of the house on one of the sheet
    QList<QLineF> lines = {};           // of a drawing, from that point; of a former version, some long ones

    bool IsDrawnLike(const PictureSheet &former) const; // the same part, whatever its resolution
    // Where it lies on the sheet of a former version, in the lengths of that one and from its corner: its lines lie
    // where they did, also when the house was moved in its file.
    QRectF LaidOver(const PictureSheet &former) const;
};

QList<QLineF> LongestOf(QList<QLineF> lines); // by which another version of a drawing is known

// What an object shows of its picture, and where.
struct PicturePlace
{
    QRectF place; // as it would lie between whole ones
    QSize pixels; // of the whole picture; none: there was none
    Rect crop;
    Rect chosen;         // what somebody cropped it to, also where it has nothing
    bool isWhole = true; // nobody has cropped it
    PictureSheet sheet;
};

// How a plan lies on its page.
struct PlanGround
{
    Rect outline;
    QSize paper;   // 0.1 mm
    QPoint corner; // in which one of the outline its first one is seen: -1 or 1, across and down
    bool operator==(const PlanGround &) const = default;
};

// Who gives an object another picture, or another version of its own, does so while one of these exists. At its end the
// new picture lies in the place of the old one and shows the same part. A cropped one of other proportions fills the
// place with its middle. A plan keeps its scale instead: it lies over the old one, so that every mark on it stays in
// its room, and may reach further. What stood beside it makes room.
class PictureKeepsPlace
{
public:
    explicit PictureKeepsPlace(CDrawImage &picture);
    ~PictureKeepsPlace();
    Q_DISABLE_COPY_MOVE(PictureKeepsPlace)

private:
    CDrawImage &m_picture;
    std::optional<PicturePlace> m_before; // none: another one around it does the work
};
