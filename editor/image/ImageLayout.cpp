/*
 * Arranges the linked scale pictures of a page inside a given area. RunImageLayout sorts them by
 * their anchor points, then alternates between raising the scale denominators and arranging, until
 * their common rectangle fits, and finally centres the group. Pictures are lined up by anchor
 * points and spaced by their edges, both in page units of a tenth of a millimetre. Moves go
 * through moveBy, which reads the current place afresh, so each step builds on the one before.
 */
#include "editor/image/ImageLayout.h"

#include "editor/document/DrawDoc.h"
#include "editor/image/DrawImage.h"
#include "platform/Archive.h"

#include <algorithm>

namespace {

using Images = QList<CDrawImage *>;

// Ends the search in RunImageLayout when no scale below it makes the pictures fit.
constexpr double largestScale = 10'000;

// Parts of a unit are dropped, not rounded: 12.39 mm gives 123.
int unitsOf(double mm)
{
    return int(std::trunc(mm * 10) + 0.05);
}

Rect areaOf(const ImageLayoutSettings &settings)
{
    return {unitsOf(settings.left), unitsOf(settings.top), unitsOf(settings.right), unitsOf(settings.bottom)};
}

// Normalized, so that left and top are the smaller sides in all comparisons and distances here.
Rect placeOf(const CDrawImage *image)
{
    return image->GetPositionRef().normalized();
}

void moveBy(CDrawImage *image, QPoint by)
{
    if (!by.isNull())
        image->MoveTo(placeOf(image).translated(by));
}

// Needs at least one image; suits sees to that before RunImageLayout gets here.
Rect unionOf(const Images &images)
{
    Rect all = placeOf(images.first());
    for (const CDrawImage *image : images)
        all = all | placeOf(image);
    return all;
}

void sortBy(Images &images, qsizetype from, qsizetype to, bool across)
{
    // Stable, so pictures with equal anchor coordinates keep their order on the page.
    std::stable_sort(images.begin() + from, images.begin() + to, [across](const CDrawImage *a, const CDrawImage *b) {
        return across ? a->GetAnchorPoint().x() < b->GetAnchorPoint().x()
                      : a->GetAnchorPoint().y() < b->GetAnchorPoint().y();
    });
}

// Each behind the one before it.
void chain(const Images &images, int gap, bool across)
{
    for (int i = 1; i < images.size(); ++i) {
        // Read in each round, because the picture before has just been moved. With its right side
        // at 1000, a gap of 50 and this one starting at 1200, the move is -150.
        const Rect before = placeOf(images[i - 1]), place = placeOf(images[i]);
        moveBy(images[i],
               across ? QPoint(before.right + gap - place.left, 0) : QPoint(0, before.bottom + gap - place.top));
    }
}

// Brings the anchor points to one height, that of the first picture; the upper edges may still
// differ.
void alignTops(const Images &images)
{
    for (CDrawImage *image : images)
        moveBy(image, {0, images.first()->GetAnchorPoint().y() - image->GetAnchorPoint().y()});
}

void alignLeft(CDrawImage *image, const CDrawImage *with)
{
    moveBy(image, {with->GetAnchorPoint().x() - image->GetAnchorPoint().x(), 0});
}

// Two elevations above two others, corners of the house below each other.
void arrangeElevations(const Images &images, int gapX, int gapY)
{
    const Images upper = images.mid(0, 2), lower = images.mid(2, 2);
    // The distance between the two anchors if the pair stood edge to edge. With 100 units right of
    // the first anchor and 40 left of the second it is 140.
    const auto span = [](const Images &pair) {
        return placeOf(pair[0]).right - pair[0]->GetAnchorPoint().x() + pair[1]->GetAnchorPoint().x() -
               placeOf(pair[1]).left;
    };
    // The pair that needs more room sets the distance for both. With spans of 140 above and 200
    // below, the lower pair leads and the upper one is drawn 60 further apart; the other way round
    // the lower pictures would be pushed together by 60.
    const bool lowerLeads = span(upper) < span(lower);
    const Images &leading = lowerLeads ? lower : upper, &following = lowerLeads ? upper : lower;
    chain(leading, gapX, true);
    alignTops(leading);
    alignLeft(following[0], leading[0]);
    alignLeft(following[1], leading[1]);
    alignTops(following);
    // Anchors at one height leave different upper edges, so the higher picture decides how far the
    // pair moves. Both move by the same amount, which keeps their anchors level.
    CDrawImage *higher = placeOf(lower[0]).top < placeOf(lower[1]).top ? lower[0] : lower[1];
    const int top = std::max(placeOf(upper[0]).bottom, placeOf(upper[1]).bottom) + gapY;
    const int by = top - placeOf(higher).top;
    for (CDrawImage *image : lower)
        moveBy(image, {0, by});
}

void arrange(const Images &images, const ImageLayoutSettings &settings)
{
    const int gapX = settings.gapX * 10, gapY = settings.gapY * 10;
    switch (settings.style) {
    case ImageLayoutStyle::TwoFloors:
    case ImageLayoutStyle::ThreeFloorsBeside:
        chain(images, gapX, true);
        alignTops(images);
        break;
    case ImageLayoutStyle::ThreeFloorsBelow:
        chain(images, gapY, false);
        for (CDrawImage *image : images)
            alignLeft(image, images.first());
        break;
    case ImageLayoutStyle::Elevations:
        arrangeElevations(images, gapX, gapY);
        break;
    // A single floor has no order to establish; its pictures are only scaled and centred.
    default:
        break;
    }
}

bool suits(ImageLayoutStyle style, qsizetype count)
{
    switch (style) {
    case ImageLayoutStyle::OneFloor:
        return count >= 1;
    case ImageLayoutStyle::TwoFloors:
        return count >= 2;
    case ImageLayoutStyle::ThreeFloorsBeside:
    case ImageLayoutStyle::ThreeFloorsBelow:
        return count >= 3;
    // Exactly four, since the sorting and arrangeElevations address two fixed pairs.
    case ImageLayoutStyle::Elevations:
        return count == 4;
    default:
        return false;
    }
}

} // namespace

void ImageLayoutSettings::Serialize(CArchive &ar)
{
    ar.Field<qint32>(style).Field<double>(left).Field<double>(top).Field<double>(right).Field<double>(bottom);
    ar.Field<qint32>(gapX).Field<qint32>(gapY);
    if (!ar.IsLoading())
        return;
    constexpr double farthest = 5000;
    // Clamped as a number before it becomes a style, so an unknown value turns into the nearest
    // known one.
    style = ImageLayoutStyle(std::clamp(int(style), 0, int(ImageLayoutStyle::Elevations)));
    for (double *side : {&left, &top, &right, &bottom})
        *side = std::isfinite(*side) ? std::clamp(*side, -farthest, farthest) : 0;
    for (int *gap : {&gapX, &gapY})
        *gap = std::clamp(*gap, 0, int(farthest));
}

// Keeps the order of the page, which still owns the objects.
QList<CDrawImage *> CollectLayoutImages(const CDrawDoc &page)
{
    Images images;
    for (CDrawObj *object : page.GetObjects())
        if (auto *image = dynamic_cast<CDrawImage *>(object); image && image->IsScaleImage() && image->IsLinked())
            images += image;
    return images;
}

bool NeedsImageLayout(const ImageLayoutSettings &settings, const CDrawDoc &page)
{
    const Images images = CollectLayoutImages(page);
    const Rect area = areaOf(settings);
    for (int i = 0; i < images.size(); ++i) {
        const Rect place = placeOf(images[i]);
        // A picture may start on the left or upper border but has to end before the right and
        // lower ones: with area.right at 2000, 1999 is inside and 2000 is not.
        if (place.left < area.left || place.top < area.top || place.right >= area.right || place.bottom >= area.bottom)
            return true;
        for (int j = 0; j < i; ++j)
            if (!(place & placeOf(images[j])).isEmpty())
                return true;
    }
    return false;
}

ImageLayoutResult RunImageLayout(const ImageLayoutSettings &settings, CDrawDoc &page)
{
    if (!NeedsImageLayout(settings, page))
        return ImageLayoutResult::NothingToDo;
    Images images = CollectLayoutImages(page);
    if (!suits(settings.style, images.size()))
        return ImageLayoutResult::WrongCount;
    if (settings.style == ImageLayoutStyle::Elevations) {
        // First by height to part the upper two from the lower two, then each pair from left to
        // right.
        sortBy(images, 0, 4, false);
        sortBy(images, 0, 2, true);
        sortBy(images, 2, 4, true);
    } else if (settings.style != ImageLayoutStyle::OneFloor) {
        sortBy(images, 0, images.size(), settings.style != ImageLayoutStyle::ThreeFloorsBelow);
    }

    const Rect area = areaOf(settings);
    for (int pass = 0;; ++pass) {
        const Rect all = unionOf(images);
        // The first pass skips this test, since the pictures have not been arranged yet.
        if (pass > 0 && area.width() >= all.width() && area.height() >= all.height())
            break;
        for (CDrawImage *image : images) {
            // The step grows with each pass: 100 becomes 100, 101, 103, 106. All denominators rise
            // by the same amount, and the new sizes make another arrange necessary.
            const double scale = image->GetScaleDenominator() + pass;
            if (scale >= largestScale || !image->SetScaleDenominator(scale))
                return ImageLayoutResult::NeverFits;
        }
        arrange(images, settings);
    }
    const Rect all = unionOf(images);
    // Half the room left over, measured from the area's corner: widths of 2000 and 1600 with left
    // sides at 100 and 250 give 200 + 100 - 250 = 50.
    const QPoint by((area.width() - all.width()) / 2 + area.left - all.left,
                    (area.height() - all.height()) / 2 + area.top - all.top);
    for (CDrawImage *image : images)
        moveBy(image, by);
    return ImageLayoutResult::Done;
}
