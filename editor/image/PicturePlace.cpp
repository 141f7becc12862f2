#include "editor/image/PicturePlace.h"

#include "editor/document/ProfileInfo.h"
#include "editor/drawobj/GroupLayout.h"
#include "editor/drawobj/StoredValues.h"
#include "editor/frames/ProductFrames.h"
#include "editor/image/DrawImage.h"
#include "imaging/effects/Effects.h"

#include <cmath>

namespace {

bool isNear(double a, double b)
{
    constexpr double noticeable = 0.005;
    return std::abs(a - b) <= noticeable * std::max(a, b);
}

// Boards tell the size of a picture by places in whole units.
bool isNear(QSize a, QSize b)
{
    const auto near = [](int x, int y) { return std::abs(x - y) <= 1 + std::max(x, y) / 200; };
    return near(a.width(), b.width()) && near(a.height(), b.height());
}

// What effects lay somewhere on the part of a picture that is seen lies there on the one that takes its place, in its
// own proportions and as large beside the shorter side, unless it has no room then.
void fitEffects(const effects::CEffectList &list, const Rect &seen, const Rect &seenNow)
{
    const double across = double(seenNow.width()) / seen.width(), down = double(seenNow.height()) / seen.height();
    const auto shorter = [](const Rect &r) { return double(std::min(r.width(), r.height())); };
    const double factor = shorter(seenNow) / shorter(seen);
    for (const auto &effect : list) {
        if (auto *frame = dynamic_cast<effects::CPhotoFrame *>(effect.get()); frame && frame->width > 0) {
            const QRectF old(frame->x, frame->y, frame->width, frame->height);
            QRectF place = seenNow.toRectF(); // again around all of it
            if (old != seen.toRectF()) {
                const QSizeF size = old.size() * factor;
                const bool hasRoom = size.width() <= seenNow.width() && size.height() <= seenNow.height();
                place.setSize(hasRoom ? size : old.size() * std::min(across, down));
                place.moveCenter({seenNow.left + (old.center().x() - seen.left) * across,
                                  seenNow.top + (old.center().y() - seen.top) * down});
            }
            frame->x = ToWhole(place.x());
            frame->y = ToWhole(place.y());
            frame->width = ToWhole(place.width());
            frame->height = ToWhole(place.height());
        } else if (auto *painting = dynamic_cast<effects::CPictorial *>(effect.get())) {
            painting->x = ToWhole(painting->x * factor);
            painting->y = ToWhole(painting->y * factor);
        }
    }
}

// The part of a rectangle that a part of another one is.
QRectF partOf(const QRectF &whole, const QRectF &part, const QRectF &of)
{
    const double x = whole.width() / of.width(), y = whole.height() / of.height();
    return {whole.left() + (part.left() - of.left()) * x, whole.top() + (part.top() - of.top()) * y, part.width() * x,
            part.height() * y};
}

// What a cropped place shows of a picture: what somebody chose, or the middle where that has another shape.
Rect partInShape(const Rect &chosen, QSize pixels, QSize shape)
{
    if (isNear(shape.scaled(chosen.size(), Qt::KeepAspectRatio), chosen.size()))
        return chosen;
    const QSize size = shape.scaled(pixels, Qt::KeepAspectRatio).expandedTo({1, 1});
    return Rect(QPoint(pixels.width() - size.width(), pixels.height() - size.height()) / 2, size);
}

// How far away the lines of a drawing lie in its next version: nowhere, when some of them stayed, or where many of them
// lie together.
std::optional<QPointF> wayOf(const QList<QLineF> &lines, const QList<QLineF> &next, double unit)
{
    constexpr double reach = 0.5; // 0.1 mm
    constexpr int hatched = 50;   // so many alike tell nothing
    const auto isNear = [](QPointF a, QPointF b) { return (a - b).manhattanLength() <= reach; };
    QList<QList<QPointF>> ways; // of each line, to all that are like it
    for (const QLineF &line : lines) {
        QList<QPointF> found;
        for (const QLineF &other : next)
            for (const QLineF &like : {other, QLineF(other.p2(), other.p1())})
                if (isNear((like.p2() - like.p1()) * unit, line.p2() - line.p1()))
                    found += like.p1() * unit - line.p1();
        if (found.size() <= hatched)
            ways += found;
    }
    const auto shareOf = [&](QPointF way) {
        const auto goesThere = [&](QPointF other) { return isNear(other, way); };
        const auto count = std::ranges::count_if(
            ways, [&](const QList<QPointF> &found) { return std::ranges::any_of(found, goesThere); });
        return double(count) / std::max<qsizetype>(1, ways.size());
    };
    constexpr double some = 0.25, many = 0.35;
    if (shareOf({}) > some)
        return QPointF();
    std::optional<QPointF> best;
    double share = many;
    for (const QList<QPointF> &found : std::as_const(ways))
        for (const QPointF &way : found)
            if (const double going = shareOf(way); going > share) {
                share = going;
                best = way;
            }
    return best;
}

} // namespace

QList<QLineF> LongestOf(QList<QLineF> lines)
{
    constexpr double least = 20; // 0.1 mm: shorter ones are like too many others
    lines.removeIf([](const QLineF &line) { return line.length() < least; });
    const auto count = std::min<qsizetype>(lines.size(), 50);
    std::ranges::partial_sort(lines, lines.begin() + count, std::greater(), &QLineF::length);
    return lines.first(count);
}

bool PictureSheet::IsDrawnLike(const PictureSheet &former) const
{
    const double across = size.width() / former.size.width(), down = size.height() / former.size.height();
    constexpr double otherUnit = 4; // of length: the smallest step between usual ones is larger
    const bool knowsLengths = scale > 0 && former.scale > 0;
    const double grown = knowsLengths ? across * scale / former.scale : otherUnit;
    return isNear(across, down) && (grown >= otherUnit || grown <= 1 / otherUnit);
}

QRectF PictureSheet::LaidOver(const PictureSheet &former) const
{
    const double unit = scale > 0 && former.scale > 0 ? scale / former.scale : 1;
    const QRectF area(QPointF(), size * unit), old(QPointF(), former.size);
    if (!corner || !former.corner || (scale > 0) != (former.scale > 0))
        return area;
    const QRectF placed = area.translated(*corner * unit - *former.corner), both = placed & old;
    if (const auto way = wayOf(former.lines, lines, unit))
        return placed.translated(-*way);
    const auto extent = [](const QRectF &r) { return r.width() * r.height(); };
    // Versions that have hardly anything in common were drawn at different places.
    return extent(both) * 2 >= std::min(extent(old), extent(placed)) ? placed : area;
}

PictureKeepsPlace::PictureKeepsPlace(CDrawImage &picture) : m_picture(picture)
{
    if (std::exchange(picture.m_isExchanged, true))
        return;
    m_before = picture.GetPicturePlace();
    m_before->sheet.lines = LongestOf(picture.GetLines());
}

PictureKeepsPlace::~PictureKeepsPlace()
{
    if (!m_before)
        return;
    m_picture.m_isExchanged = false;
    m_picture.KeepPlace(*m_before);
}

// Boards know how large the whole would be of which they show a part.
QSize CDrawImage::GetStoredPixels() const
{
    const Rect &crop = m_data.cropPixels;
    const QSizeF place = GetExactPlace().normalized().size();
    if (crop.isEmpty() || place.isEmpty())
        return {};
    const QSize whole = QSize(ToWhole(m_data.fullFrame.width() * crop.width() / place.width()),
                              ToWhole(m_data.fullFrame.height() * crop.height() / place.height()))
                            .expandedTo({crop.right, crop.bottom});
    return crop.topLeft().isNull() && isNear(crop.size(), whole) ? crop.size() : whole;
}

PicturePlace CDrawImage::GetPicturePlace() const
{
    const Rect all({}, GetPictureSize());
    PicturePlace now{GetExactPlace().normalized(), all.size(), GetCrop(), m_data.chosenCrop, true, GetSheet()};
    now.isWhole = now.crop == all || (HasTrimRect() && now.crop == m_data.file.GetInfo().layerRect);
    if (now.chosen.isEmpty())
        now.chosen = now.crop;
    else
        now.isWhole = false;
    return now;
}

bool CDrawImage::ServesAsPlan() const
{
    return GetPlanScale() || (IsPlan(this) && CountBoundObjects(BoundObjects::All) > 0);
}

void CDrawImage::KeepPlace(PicturePlace before)
{
    const QSize pixels = GetPictureSize();
    PictureSheet sheet = GetSheet();
    const Rect place = Rect::fromRectF(before.place);
    if (pixels.isEmpty() || sheet.size.isEmpty())
        return;
    if (before.pixels.isEmpty() || place.isEmpty()) { // the first one
        ShowWholePicture();
        if (place.isEmpty())
            FitToNativeSize();
        else
            FitInto(place);
        return CalcNativeSize();
    }
    if (isNear(before.pixels, pixels))
        before.pixels = pixels;

    // Where all of it lies on the page, old and new.
    const QRectF former({}, before.pixels), old = partOf(before.place, former, before.crop.toRectF());
    if (before.sheet.size.isEmpty()) { // stored: in the resolution of the one that is there now
        const QPointF anchor = GetAnchorPoint() - old.topLeft();
        const double x = sheet.size.width() / pixels.width(), y = sheet.size.height() / pixels.height();
        before.sheet.size = {before.pixels.width() * x, before.pixels.height() * y};
        if (IsScaleImage() && sheet.corner)
            before.sheet.corner = {-anchor.x() / old.width() * before.sheet.size.width(),
                                   -anchor.y() / old.height() * before.sheet.size.height()};
    }
    const bool isPlan = ServesAsPlan(), alike = sheet.IsDrawnLike(before.sheet);
    if (isPlan && !alike && sheet.corner != before.sheet.corner)
        sheet.lines = GetLines();
    const QRectF whole = isPlan && !alike ? partOf(old, sheet.LaidOver(before.sheet), {{}, before.sheet.size}) : old;
    const QRectF all({}, pixels);
    const auto same = [&](const Rect &part) {
        return Rect::fromRectF(partOf(all, partOf(old, part.toRectF(), former), whole));
    };
    const Rect chosen = same(before.chosen);
    const Rect wanted = isPlan ? chosen : alike ? same(before.crop) : partInShape(chosen, pixels, place.size());
    const Rect crop = wanted & Rect({}, pixels);
    if (before.isWhole || crop.isEmpty())
        ShowWholePicture();
    else
        SetCrop(crop);
    if (!before.isWhole && crop != chosen)
        m_data.chosenCrop = chosen;
    if (before.pixels != pixels) {
        ForgetStoredDisplay();
        fitEffects(m_data.effects, before.crop, GetCrop());
    }

    const QPoint anchor = GetAnchorPoint();
    if (!isPlan && !alike) {
        if (before.isWhole)
            FitInto(place);
    } else if (before.isWhole || !alike) {
        ShowWithin(whole, before.place);
    }
    m_data.anchorOffset = anchor - GetPositionRef().topLeft();
    LeavePlace(OutlineAt(place));
}

// Turned and mirrored pictures are so about their own middle.
void CDrawImage::ShowWithin(const QRectF &whole, const QRectF &former)
{
    QRectF now = partOf(whole, GetCrop().toRectF(), {{}, GetPictureSize()});
    const QPointF across = former.center() * 2 - now.center();
    const QTransform turn = GroupFrame{former, GetAngle(), GetSlantX(), GetSlantY()}.GetTransform();
    now.moveCenter(turn.map(QPointF(GetMirrors() & Mirror::Horizontal ? across.x() : now.center().x(),
                                    GetMirrors() & Mirror::Vertical ? across.y() : now.center().y())));
    if (std::max(now.width(), now.height()) < FarthestPlace) { // a damaged board may name any size
        TakePlace(Rect::fromRectF(now));
        SetExactPlace(now);
    }
}

QSizeF CDrawImage::GetShownSheet() const
{
    return partOf({{}, GetSheet().size}, GetCrop().toRectF(), {{}, GetPictureSize()}).size();
}

// One of other proportions leaves some of the place free. The next one gets all of it again, unless somebody has given
// this one another size.
void CDrawImage::FitInto(const Rect &place)
{
    const bool isAsLeft = !m_data.fitted.isEmpty() && m_data.fitted.size() == place.size();
    m_data.room = isAsLeft ? m_data.room.translated(place.topLeft() - m_data.fitted.topLeft()) : place;
    const QSize fitted = CalcReplacementRect(m_data.room, GetShownSheet(), TakesLongerSide()).size();
    const GroupFrame room{m_data.room.toRectF(), GetAngle(), GetSlantX(), GetSlantY()};
    TakePlace(Rect::fromRectF(room.Resized(fitted, Options().replaceBase == 1 ? QPoint() : room.GetFirstCorner())));
    m_data.fitted = GetPositionRef().normalized();
}
