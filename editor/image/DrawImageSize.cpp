/*
 * Ties together three measures of a picture: its place on the page in board units, its crop in
 * pixels, and the rectangle the whole picture would cover, which GetWholeRect derives from the
 * other two. Changes of size go through SetPosition and changes of crop through SetCrop, and both
 * renew the frames that boards store. Scaling keeps the anchor of a plan, or the staying corner of
 * other pictures, where it was. Dragging a crop handle runs from BeginTrack through
 * TrackCropHandle to TrackFinished, and each step is calculated from the state at the start.
 */
#include "editor/document/ProfileInfo.h"
#include "editor/drawobj/EditHost.h"
#include "editor/drawobj/GroupLayout.h"
#include "editor/drawobj/StoredValues.h"
#include "editor/image/DrawImage.h"
#include "editor/image/PlanScale.h"
#include "imaging/effects/EffectValues.h"
#include "imaging/effects/Effects.h"

// How large a picture lies on the page, and which part of it shows.

namespace {

// With 254 units to the inch, a board unit is a tenth of a millimetre.
constexpr double unitsPerInch = 254, assumedDpi = 150;
constexpr int leastSide = 10; // that a crop leaves, in board units

int nearest(double value)
{
    // Halves go up for negative values too: -2.5 becomes -2, where std::round would give -3.
    // Coordinates left and right of zero are thus rounded alike.
    return ToWhole(std::floor(value + 0.5));
}

// A photo frame that lay around all that was seen does so again. One around a detail stays there.
void followCrop(effects::CPhotoFrame &frame, const QRectF &before, const QRectF &after)
{
    // A frame without width or height counts as lying around the whole former crop.
    const QRectF place = frame.width > 0 && frame.height > 0 ? QRectF(frame.x, frame.y, frame.width, frame.height)
                                                             : before;
    const auto near = [](QPointF a, QPointF b) { return (a - b).manhattanLength() <= 3; };
    if (!near(place.center(), before.center()))
        return;
    QRectF now = after;
    if (!near(place.topLeft(), before.topLeft())) { // a shape in the middle
        const auto shorter = [](const QRectF &area) { return std::min(area.width(), area.height()); };
        // The shape keeps its proportions and follows the shorter side: 200 x 200 in a crop of 400
        // x 300 becomes 160 x 160 when the crop shrinks to 400 x 240.
        now.setSize(place.size() * shorter(after) / shorter(before));
        now.moveCenter(after.center());
    }
    frame.x = nearest(now.x());
    frame.y = nearest(now.y());
    frame.width = nearest(now.width());
    frame.height = nearest(now.height());
}

} // namespace

double CDrawImage::GetImageDpi() const
{
    // The factor turns dots per metre into dots per inch: 11811 gives about 300. A result of 1 or
    // less counts as no resolution, and 150 is assumed.
    const double dpi = m_data.file.GetInfo().resolution * 0.0254;
    return (dpi <= 1 ? assumedDpi : dpi) * GetScaleDenominator() / 100;
}

PictureSheet CDrawImage::GetSheet() const
{
    const SrcImageInfo info = m_data.file.GetInfo();
    // The scale cancels out, as GetImageDpi already contains it: without a resolution a pixel is
    // 254 / 150, about 1.69 units, at any scale.
    const double perPixel = unitsPerInch / GetImageDpi() * GetScaleDenominator() / 100;
    PictureSheet sheet{QSizeF(info.size()) * perPixel};
    // An anchor with a zero in either coordinate counts as none, as in CalcNativeSize. Otherwise
    // the corner is moved so that the anchor comes to lie at the origin.
    if (info.anchor.x() && info.anchor.y())
        sheet.corner = QPointF(info.anchor) * -perPixel;
    return sheet;
}

std::optional<double> CDrawImage::GetPlanScale() const
{
    return IsScaleImage() ? std::optional(GetScaleDenominator()) : std::nullopt;
}

bool CDrawImage::TakesLongerSide() const
{
    return Options().replaceMode != 0;
}

double CDrawImage::GetEffectiveDpi(double dpi) const
{
    return m_data.fitPaperDpi && !IsScaleImage() ? GetBoardDpi() : dpi;
}

QSize CDrawImage::NativeSize(QSize pixels) const
{
    const double perPixel = unitsPerInch / GetEffectiveDpi();
    // At an effective 300 dpi, 600 pixels become 508 units. Neither side falls below 1, so a tiny
    // picture keeps a size.
    return {std::max(1, nearest(pixels.width() * perPixel)), std::max(1, nearest(pixels.height() * perPixel))};
}

bool CDrawImage::FitToNativeSize()
{
    if (GetSheet().size.isEmpty())
        return false;
    SetPosition(Rect(GetPositionRef().topLeft(), NativeSize(GetCrop().size())));
    return true;
}

void CDrawImage::ApplyScale(double scale)
{
    // Both points are taken before anything changes, since they are what the last step puts the
    // picture back to.
    const QPoint anchor = GetAnchorPoint(), staying = StayingCorner(GetDisplayRect());
    // Going from 100 to 200 gives 0.5: a larger denominator makes the picture smaller.
    const double factor = GetScaleDenominator() / scale;
    const QPoint corner = staying + (GetDisplayRect().topLeft() - staying) * factor;
    const Rect before = GetPositionRef().normalized();
    // In proportion to its present size, which somebody may have chosen. Rounded sizes would add up over many steps.
    QSize size = (GetExactPlace().size() * factor).toSize().expandedTo({1, 1});
    CDrawLayout::SetScaleDenominator(scale);
    const QSize native = NativeSize(GetCrop().size()), off = size - native;
    constexpr int rounded = 2;
    // A size within two units of the native one is taken to be the native one, so rounding does
    // not pull the picture away from it.
    if (std::abs(off.width()) <= rounded && std::abs(off.height()) <= rounded)
        size = native;
    SetPosition(Rect(before.topLeft(), size));
    if (IsScaleImage())
        CalcNativeSize();
    // The resizing above kept the top left corner, and this shifts the result. The anchor offset
    // of a plan must be renewed first, or the shift would be measured from the old one.
    SetPosition(
        GetPositionRef().translated(IsScaleImage() ? anchor - GetAnchorPoint() : corner - GetDisplayRect().topLeft()));
}

bool CDrawImage::SetScaleDenominator(double scale)
{
    if (scale <= 0)
        return false;
    if (GetPictureSize().isEmpty())
        return CDrawLayout::SetScaleDenominator(scale);
    // The old place is kept for the objects bound to this one and for NoteWayFrom, which both
    // compare it with the new.
    const Rect before = GetPositionRef();
    const QRectF exact = GetExactPlace();
    Invalidate();
    ApplyScale(scale);
    FollowBoundObjects(before, nullptr);
    NoteWayFrom(exact);
    Invalidate();
    SetDocModified();
    return true;
}

// A new picture in an old one's place: inside it, or with the longer sides equal.
Rect CDrawImage::CalcReplacementRect(const Rect &old, QSizeF picture, bool longerSide)
{
    const Rect place = old.normalized();
    if (picture.isEmpty() || place.isEmpty())
        return old;
    // A picture of 100 x 200 for a place of 400 x 300 becomes 150 x 300 when it has to fit inside.
    // With the longer sides equal it becomes 200 x 400 and reaches beyond the old place.
    const double wide = place.width() / picture.width(), high = place.height() / picture.height();
    const double factor = longerSide ? double(std::max(place.width(), place.height())) /
                                           std::max(picture.width(), picture.height())
                                     : std::min(wide, high);
    return Rect(place.topLeft(),
                QSize(std::max(1, nearest(picture.width() * factor)), std::max(1, nearest(picture.height() * factor))));
}

// ---- Moving

void CDrawImage::SetPosition(const Rect &position)
{
    const QSize before = GetPositionRef().size();
    CDrawLayout::SetPosition(position);
    // Moving alone does not alter the frames of a pixel picture, which are offsets and sizes. The
    // full frame of a metafile holds page coordinates, so it is renewed on every move.
    if (position.size() != before || IsMetafile())
        UpdateCropFrames();
}

void CDrawImage::MoveHandleTo(int handle, QPoint to, EditHost *view)
{
    // The handles up to Left would change the size, which for a plan follows from its scale. The
    // others work as usual.
    if (!IsScaleImage() || handle > Handle::Left)
        CDrawLayout::MoveHandleTo(handle, to, view);
    else if (view)
        view->ShowMessage(QStringLiteral("縮尺のある図面です。大きさは「イメージ > 縮尺」で変えてください。"));
}

void CDrawImage::MoveTo(const Rect &wanted, EditHost *view)
{
    const Rect before = GetPositionRef();
    const QRectF exact = GetExactPlace();
    CDrawLayout::MoveTo(GetPictureSize().isEmpty() ? wanted : GetAllowedPlace(wanted), view);
    m_data.movedSize = GetPositionRef().size();
    FollowBoundObjects(before, view);
    NoteWayFrom(exact);
}

void CDrawImage::NoteWayFrom(const QRectF &before)
{
    const auto frame = [this](const QRectF &place) { return GroupFrame{place, GetAngle(), GetSlantX(), GetSlantY()}; };
    if (!before.isEmpty() && !GetPositionRef().isEmpty())
        NoteWay(ResizingOf(frame(before), frame(GetExactPlace())));
}

// ---- Crop

Rect CDrawImage::GetCrop() const
{
    const QSize size = GetPictureSize();
    // Whatever is stored, the result lies within the picture, and an empty crop means all of it.
    // It is empty just when the picture has no size, which the callers test for.
    const Rect crop = (IsMetafile() ? m_data.cropFrame : m_data.cropPixels) & Rect({}, size);
    return crop.isEmpty() ? Rect({}, size) : crop;
}

void CDrawImage::SetCrop(const Rect &pixels)
{
    Crop() = pixels;
    // A chosen crop does not outlast a new one, so code that wants to keep it has to set it after
    // this call.
    m_data.chosenCrop = {};
    UpdateCropFrames();
}

bool CDrawImage::CropToShape(QSize shape)
{
    if (!IsLoaded() || IsMetafile() || ServesAsPlan() || GetPictureObject() != this || shape.isEmpty())
        return false;
    const Rect crop = GetCrop();
    // The largest part of the present crop with the wanted proportions, around its centre: 1000 x
    // 800 cropped to a square leaves 800 x 800. A difference of one pixel is let be, and the call
    // still succeeds.
    const QSize size = shape.scaled(crop.size(), Qt::KeepAspectRatio).expandedTo({1, 1});
    if (crop.width() - size.width() > 1 || crop.height() - size.height() > 1) { // more than what rounding makes
        SetCrop(Rect(crop.center() - QPoint(size.width() / 2, size.height() / 2), size));
        Invalidate();
        SetDocModified();
    }
    return true;
}

bool CDrawImage::HasTrimRect() const
{
    return !m_data.file.GetInfo().layerRect.isEmpty() && (IsScaleImage() || Options().autoTrimming);
}

void CDrawImage::ShowWholePicture()
{
    const SrcImageInfo info = m_data.file.GetInfo();
    SetCrop(HasTrimRect() ? info.layerRect : Rect({}, GetPictureSize()));
}

QRectF CDrawImage::GetWholeRect() const
{
    const QRectF place = GetExactPlace().normalized();
    const Rect crop = GetCrop();
    if (crop.isEmpty())
        return place;
    // The scale of the visible part is carried on to the rest. With 1000 pixels from 200 on shown
    // at left 100 and 500 wide, a pixel is 0.5 units, so a picture 2000 pixels wide starts at 0
    // and measures 1000.
    const double perPixelX = place.width() / crop.width(), perPixelY = place.height() / crop.height();
    const QSize size = GetPictureSize();
    return {place.left() - crop.left * perPixelX, place.top() - crop.top * perPixelY, size.width() * perPixelX,
            size.height() * perPixelY};
}

std::optional<QPoint> CDrawImage::GetPixelAt(QPoint at) const
{
    const QRectF place = GetPositionRef().normalized().toRectF();
    // Undoes the turn first, so that the point can be compared with the upright place.
    QPointF spot = GetTransform().inverted().map(QPointF(at));
    if (!ShowsPicture() || !place.contains(spot) || place.isEmpty())
        return {};
    spot = QPointF((spot.x() - place.left()) / place.width(), (spot.y() - place.top()) / place.height());
    const Rect crop = GetCrop();
    const double x = GetMirrors() & Mirror::Horizontal ? 1 - spot.x() : spot.x(),
                 y = GetMirrors() & Mirror::Vertical ? 1 - spot.y() : spot.y();
    // A point right on the far edge has the fraction 1 and would land one pixel outside the crop,
    // hence the limit.
    return QPoint(std::min(crop.left + int(x * crop.width()), crop.right - 1),
                  std::min(crop.top + int(y * crop.height()), crop.bottom - 1));
}

// What boards store beside the crop: the same in board units, and the size of the whole picture.
void CDrawImage::UpdateCropFrames()
{
    if (GetCrop().isEmpty())
        return;
    const QRectF whole = GetWholeRect();
    if (IsMetafile()) {
        m_data.fullFrame = Rect::fromRectF(whole);
        return;
    }
    const Rect place = GetPositionRef().normalized();
    const QPoint corner(nearest(place.left - whole.left()), nearest(place.top - whole.top()));
    m_data.fullFrame = {0, 0, nearest(whole.width()), nearest(whole.height())};
    // Right and bottom are the last unit inside: a part that starts at 100 and is 500 wide ends at
    // 599.
    m_data.cropFrame = {corner.x(), corner.y(), corner.x() + place.width() - 1, corner.y() + place.height() - 1};
}

void CDrawImage::BeginTrack(int handle)
{
    CDrawLayout::BeginTrack(handle);
    // Every step of the drag is worked out from this, so rounding does not add up on the way.
    m_cropStart = CropStart{GetPositionRef().normalized(), GetCrop(), GetWholeRect()};
}

void CDrawImage::TrackFinished(int handle)
{
    CDrawLayout::TrackFinished(handle);
    const std::optional<CropStart> start = std::exchange(m_cropStart, {});
    // A drag that leaves the crop as it was does not touch frames or the finished picture.
    if (!start || start->crop == GetCrop())
        return;
    LeavePlace(start->position);
    bool framed = false;
    for (const auto &effect : m_data.effects) {
        auto *frame = dynamic_cast<effects::CPhotoFrame *>(effect.get());
        if (frame)
            followCrop(*frame, start->crop.toRectF(), GetCrop().toRectF());
        framed = framed || frame || effects::replaces(effects::FilterType::SoftFrame, *effect);
    }
    if (!framed)
        return;
    // The stored display shows the frame at its old place, so it is dropped before a new one is
    // prepared.
    ForgetStoredDisplay();
    PrepareFinishedPicture();
    Invalidate();
}

void CDrawImage::TrackCropHandle(int handle, QPoint to, EditHost *view)
{
    if (!IsUnrotated())
        return;
    Invalidate(view);
    CropByHandle(handle, to, GetMirrors());
    Invalidate(view);
}

void CDrawImage::CropByHandle(int handle, QPoint to, Mirrors shown)
{
    const CropStart start = m_cropStart.value_or(CropStart{GetPositionRef().normalized(), GetCrop(), GetWholeRect()});
    if (start.position.width() < 1 || start.position.height() < 1 || start.crop.isEmpty())
        return;
    const auto moves = [handle](std::initializer_list<int> handles) {
        return std::ranges::find(handles, handle) != handles.end();
    };
    // Handles run clockwise from the top left: 1, 3, 5 and 7 are corners and move two edges, the
    // even ones move one.
    bool left = moves({1, 7, 8}), right = moves({3, 4, 5}), top = moves({1, 2, 3}), bottom = moves({5, 6, 7});
    // What is mirrored is cropped where the picture itself lies, and mirrored back.
    const auto mirrorX = [&](int x) { return start.position.left + start.position.right - x; };
    const auto mirrorY = [&](int y) { return start.position.top + start.position.bottom - y; };
    // With a place from 100 to 500, an x of 150 becomes 450, and the edge seen on the left is the
    // right edge of the picture.
    if (shown & Mirror::Horizontal) {
        to.setX(mirrorX(to.x()));
        std::swap(left, right);
    }
    if (shown & Mirror::Vertical) {
        to.setY(mirrorY(to.y()));
        std::swap(top, bottom);
    }
    const Rect whole = Rect::fromRectF(start.whole);
    const QSize size = GetPictureSize();
    // Taken from the unrounded rectangle, as the rounded one would shift the crop in large
    // pictures.
    const double pixelsX = size.width() / start.whole.width(), pixelsY = size.height() / start.whole.height();
    Rect place = start.position, crop = start.crop;
    if (left) {
        // The edge stays within the whole picture and leaves at least leastSide. The inner max
        // keeps the upper limit from falling below the lower one, which std::clamp does not allow.
        place.left = std::clamp(to.x(), whole.left, std::max(whole.left, place.right - leastSide));
        // Limited once more in pixels, so that at least one column remains when a pixel covers
        // many units.
        crop.left = std::clamp(int((place.left - start.whole.left()) * pixelsX), 0, crop.right - 1);
    }
    if (right) {
        place.right = std::clamp(to.x(), std::min(whole.right, place.left + leastSide), whole.right);
        crop.right = std::clamp(nearest((place.right - start.whole.left()) * pixelsX), crop.left + 1, size.width());
    }
    if (top) {
        place.top = std::clamp(to.y(), whole.top, std::max(whole.top, place.bottom - leastSide));
        crop.top = std::clamp(int((place.top - start.whole.top()) * pixelsY), 0, crop.bottom - 1);
    }
    if (bottom) {
        place.bottom = std::clamp(to.y(), std::min(whole.bottom, place.top + leastSide), whole.bottom);
        crop.bottom = std::clamp(nearest((place.bottom - start.whole.top()) * pixelsY), crop.top + 1, size.height());
    }
    // The mirrored right edge becomes the left one, so the rectangle keeps its edges in order.
    if (shown & Mirror::Horizontal)
        place = {mirrorX(place.right), place.top, mirrorX(place.left), place.bottom};
    if (shown & Mirror::Vertical)
        place = {place.left, mirrorY(place.bottom), place.right, mirrorY(place.top)};
    const QPoint anchor = GetAnchorPoint();
    // The base is called directly, because SetPosition of this class would derive the frames from
    // the new place and the old crop. SetCrop does it once both fit together.
    CDrawLayout::SetPosition(place);
    SetCrop(crop);
    // The anchor keeps its point on the page: if it lies at 400 and the left edge goes from 100 to
    // 150, the offset falls from 300 to 250.
    m_data.anchorOffset = anchor - place.topLeft();
    m_data.adjusted = true;
}

// ---- Anchor of a plan

void CDrawImage::CalcNativeSize()
{
    const SrcImageInfo info = m_data.file.GetInfo();
    const bool named = info.anchor.x() && info.anchor.y();
    // Sets the anchor offset, not a size. The anchor is a fraction of the whole picture, its
    // middle if the file names none, and may lie outside the crop.
    const double x = named ? double(info.anchor.x()) / info.width : 0.5,
                 y = named ? double(info.anchor.y()) / info.height : 0.5;
    const QRectF whole = GetWholeRect();
    const Rect &place = GetPositionRef();
    const QPoint offset(nearest(whole.left() + x * whole.width() - place.left),
                        nearest(whole.top() + y * whole.height() - place.top));
    constexpr int noticeable = 3;
    const QPoint change = offset - m_data.anchorOffset;
    // Differences below three units in both directions come from rounding and are ignored, so that
    // the anchor does not creep: (2, -2) changes nothing, (3, 0) does.
    if (std::abs(change.x()) >= noticeable || std::abs(change.y()) >= noticeable)
        m_data.anchorOffset = offset;
}
