/*
 * Keeps the state that later records draw with: mapping, modes, colours, saved states and clip
 * areas. Changes of transform, raster mode and clip are flagged in m_sink.changes. The current
 * path is held in logical units and must be recalculated when the transform changes, whereas clip
 * areas are held in target units and stay put. Comment records can also carry nested records,
 * which go back through play, or the opacity of fills.
 */
#include "platform/metafile/EmfPlayer.h"

#include <algorithm>
#include <cmath>
#include <iterator>

namespace {

constexpr size_t mostSavedStates = 256;
constexpr int mostCombinedElements = 5000; // joining areas of more elements takes too long

enum ClipMode { And = 1, Or = 2, Xor = 3, Without = 4, Replace = 5 };

QTransform matrix(const EmfRecord &r)
{
    const auto number = [&r](int index) {
        const float value = r.data.f32(8 + 4 * index);
        // An infinite or undefined number would spoil every transform built from it, so it counts
        // as 0.
        return std::isfinite(value) ? double(value) : 0.0;
    };
    return {number(0), number(1), number(2), number(3), number(4), number(5)};
}

QPointF scaled(QPointF extent, const EmfRecord &r)
{
    // A divisor of 0 leaves that extent alone. An extent of 100 with multiplier 3 and divisor 2
    // becomes 150.
    const int divideX = r.data.i32(12), divideY = r.data.i32(20);
    return {divideX ? extent.x() * r.data.i32(8) / divideX : extent.x(),
            divideY ? extent.y() * r.data.i32(16) / divideY : extent.y()};
}

} // namespace

void EmfPlayer::setMapping(const EmfRecord &r)
{
    GdiMapping &m = m_state.mapping;
    switch (r.type) {
    case Emr::SetMapMode:
        m.mode = std::clamp(r.data.i32(8), 1, 8);
        break;
    case Emr::SetWindowExt:
        m.windowExtent = r.data.point(8);
        break;
    case Emr::SetWindowOrg:
        m.windowOrigin = r.data.point(8);
        break;
    case Emr::SetViewportExt:
        m.viewportExtent = r.data.point(8);
        break;
    case Emr::SetViewportOrg:
        m.viewportOrigin = r.data.point(8);
        break;
    case Emr::ScaleViewportExt:
        m.viewportExtent = scaled(m.viewportExtent, r);
        break;
    case Emr::ScaleWindowExt:
        m.windowExtent = scaled(m.windowExtent, r);
        break;
    case Emr::SetWorldTransform:
        m.world = matrix(r);
        break;
    default:
        // The mode follows the six numbers of the matrix. Mode 2 applies the new matrix before the
        // present world transform, mode 3 after it; an unknown mode changes nothing.
        switch (r.data.u32(32)) {
        case 1:
            m.world.reset();
            break;
        case 2:
            m.world = matrix(r) * m.world;
            break;
        case 3:
            m.world = m.world * matrix(r);
            break;
        case 4:
            m.world = matrix(r);
            break;
        }
    }
    transformChanged();
}

void EmfPlayer::transformChanged()
{
    const QTransform before = m_state.toTarget;
    const QTransform page = m_state.mapping.toPage(m_header.pixel);
    // Points pass from left to right: world transform, page mapping, then device to target.
    m_state.toTarget = m_state.mapping.world * page * m_deviceToTarget;
    // Taken from the page alone, because draw turns letters back upright for a flipped page but
    // lets the world transform mirror them.
    m_state.mirrored = page.determinant() < 0;
    m_sink.changes |= MetaSink::TransformChanged;
    // Old units go to the target and back through the new inverse: when the scale goes from 2 to
    // 4, a point at 10 moves to 5. Without an inverse the numbers stay.
    if (!m_path.isEmpty() && m_state.toTarget.isInvertible()) // a path keeps its place
        m_path = (before * m_state.toTarget.inverted()).map(m_path);
}

void EmfPlayer::setMode(const EmfRecord &r)
{
    const int mode = r.data.i32(8);
    switch (r.type) {
    case Emr::SetBkMode:
        m_state.opaqueBackground = mode == 2;
        break;
    case Emr::SetPolyFillMode:
        m_state.fillRule = mode == 2 ? Qt::WindingFill : Qt::OddEvenFill;
        break;
    case Emr::SetRop2:
        m_state.rasterMode = mode;
        leaveGradient();
        m_sink.changes |= MetaSink::PenChanged | MetaSink::BrushChanged;
        break;
    case Emr::SetTextAlign:
        m_state.textAlign = quint32(mode);
        break;
    default:
        m_state.arcsClockwise = mode == 2;
    }
}

void EmfPlayer::setColor(const EmfRecord &r)
{
    (r.type == Emr::SetTextColor ? m_state.textColor : m_state.backColor) = mapped(r.data.u32(8));
}

void EmfPlayer::saveDc(const EmfRecord &)
{
    // Saves beyond the limit are ignored, which bounds the memory a file can claim.
    if (m_saved.size() < mostSavedStates)
        m_saved.push_back(m_state);
}

void EmfPlayer::restoreDc(const EmfRecord &r)
{
    // Below 0 it counts levels back, above 0 it names one.
    const qint64 level = r.data.size() >= 12 ? r.data.i32(8) : -1, depth = qint64(m_saved.size());
    // With three saved states, -1 gives index 2 and 1 gives index 0. Level 0 gives -1 and is
    // ignored, as is any level out of range.
    const qint64 index = level < 0 ? depth + level : level - 1;
    if (index < 0 || index >= depth)
        return;
    const QTransform before = m_state.toTarget;
    const int mode = m_state.rasterMode;
    m_state = std::move(m_saved[size_t(index)]);
    // Drops the restored state together with those saved after it.
    m_saved.resize(size_t(index));
    if (m_state.rasterMode != mode)
        leaveGradient();
    // The path is not part of the saved state, so it outlives the restore and needs converting to
    // the restored units.
    if (!m_path.isEmpty() && m_state.toTarget != before && m_state.toTarget.isInvertible())
        m_path = (before * m_state.toTarget.inverted()).map(m_path);
    m_sink.changes = MetaSink::EverythingChanged;
}

void EmfPlayer::clip(const QPainterPath &area, int mode)
{
    // The visible area is what all entries have in common; an empty list means no clipping. That
    // is why And only appends, without any costly joining of paths.
    QList<QPainterPath> &clips = m_state.clips;
    m_sink.changes |= MetaSink::ClipChanged;
    if (mode == And) {
        clips << area;
        return;
    }
    if (mode == Replace) {
        clips = {area};
        return;
    }
    // The other ways to join areas need the present one in one piece.
    QPainterPath present;
    // The margin on each side is the width plus the height of the target.
    const double margin = std::abs(m_target.width()) + std::abs(m_target.height());
    if (clips.isEmpty()) // all there is, with what may stand out of the frame
        present.addRect(m_target.normalized().marginsAdded({margin, margin, margin, margin}));
    else
        present = clips.first();
    for (int i = 1; i < clips.size(); ++i)
        present = present.intersected(clips[i]);
    // The clip then stays as it was.
    if (present.elementCount() + area.elementCount() > mostCombinedElements)
        return;
    switch (mode) {
    case Or:
        clips = {present.united(area)};
        break;
    case Xor:
        // The union without the overlap.
        clips = {present.united(area).subtracted(present.intersected(area))};
        break;
    case Without:
        clips = {present.subtracted(area)};
        break;
    }
}

void EmfPlayer::clipRect(const EmfRecord &r)
{
    QPainterPath area;
    area.addRect(r.data.rect(8).normalized());
    // Mapped as a path, since under rotation the result is no longer an upright rectangle.
    clip(m_state.toTarget.map(area), r.type == Emr::IntersectClipRect ? And : Without);
}

void EmfPlayer::offsetClip(const EmfRecord &r)
{
    // Subtracting the mapped origin removes the translation and leaves the pure offset in target
    // units.
    const QPointF by = m_state.toTarget.map(r.data.point(8)) - m_state.toTarget.map(QPointF());
    for (QPainterPath &area : m_state.clips)
        area.translate(by);
    m_sink.changes |= MetaSink::ClipChanged;
}

void EmfPlayer::selectClipPath(const EmfRecord &r)
{
    // The rule has to be set before mapping, as the mapped copy takes it along. The path is used
    // up afterwards.
    m_path.setFillRule(m_state.fillRule);
    clip(m_state.toTarget.map(m_path), r.data.i32(8));
    m_path.clear();
    m_inPath = false;
}

void EmfPlayer::selectClipRegion(const EmfRecord &r)
{
    const quint32 size = r.data.u32(8);
    const int mode = r.data.i32(12);
    // An empty region with Replace lifts all clipping; with other modes it has no effect.
    if (size == 0) {
        if (mode == Replace) {
            m_state.clips.clear();
            m_sink.changes |= MetaSink::ClipChanged;
        }
        return;
    }
    const Bytes region = r.data.part(16, size);
    const quint32 count = region.u32(8);
    // The rectangles, 16 bytes each, start at 32. Checking the count first keeps a false one from
    // driving the loop.
    if (!region.holds(32, count, 16))
        return;
    QPainterPath area;
    // Overlapping rectangles stay filled; the odd-even rule would cut holes there.
    area.setFillRule(Qt::WindingFill);
    for (quint32 i = 0; i < count; ++i)
        area.addRect(region.rect(32 + 16 * quint64(i)));
    // Regions are in device units, so the world and page mapping must not be applied.
    clip(m_deviceToTarget.map(area), mode);
}

void EmfPlayer::comment(const EmfRecord &r)
{
    const Bytes data = r.data.part(12, r.data.u32(8));
    if (data.view().startsWith(vectorComment) && data.size() >= 12) {
        m_sink.opacity = std::clamp(double(data.f32(4)), 0.0, 1.0);
        EmfRecords records(data.from(12).view());
        for (EmfRecord inner; records.next(inner);) {
            // Skipping nested comments keeps this method from calling itself without end.
            if (inner.type != Emr::Comment)
                play(inner);
        }
        // Before the opacity returns to 1, so that what this still draws gets the comment's
        // opacity.
        flushLine();
        m_sink.opacity = 1;
        m_skip = data.u32(8);
    } else if (data.view().startsWith(emfPlusComment)) {
        // In files that hold the drawing in both languages, only the other one knows how transparent a fill is.
        constexpr quint16 fills[] = {0x400A, 0x400C, 0x400E, 0x4010, 0x4013, 0x4014};
        constexpr quint16 firstDrawing = 0x400A, lastDrawing = 0x401C, plainRecordsFollow = 0x4004, hasColor = 0x8000;
        // Records follow the 4-byte signature, each with a 12-byte header: type, flags, then its
        // size at 4.
        for (quint64 at = 4; data.holds(at, 12);) {
            const quint16 type = data.u16(at);
            const quint32 size = data.u32(at + 4);
            // With the flag set, the data begins with a colour whose fourth byte is alpha: 128
            // gives an opacity of about 0.5. Other drawing records set it back to 1.
            if (std::ranges::find(fills, type) != std::end(fills) && (data.u16(at + 2) & hasColor))
                m_fillOpacity = data.u8(at + 15) / 255.0;
            else if (type == plainRecordsFollow || (type >= firstDrawing && type <= lastDrawing))
                m_fillOpacity = 1;
            // A size below the header's own is invalid, and 0 would repeat the same record
            // forever.
            if (size < 12)
                break;
            at += size;
        }
    }
}
