/*
 * Makes the look of the next mark and shrinks marks that stand too close. MakeMark takes a free
 * number first, because both the size and the colour depend on it; PickMarkColor then avoids
 * colours that the same number already has. FitMarkSize works on a finished mark and the points
 * where it is to stand.
 */
#include "editor/equipment/placing/ProductMarks.h"

#include "editor/document/DrawDoc.h"
#include "editor/document/ProfileInfo.h"
#include "editor/equipment/placing/FrameRoom.h"
#include "editor/frames/ProductFrames.h"
#include "editor/image/DrawImage.h"

#include <QSet>
#include <QtMath>

static QColor PickMarkColor(const CDrawDoc &page, const CDrawImage *plan, int mark)
{
    const CProfileInfo &options = OptionsOf(page);
    if (options.equipmentColors.isEmpty())
        return Qt::black;
    if (!options.sameColorChange)
        return options.equipmentColors.first();
    QSet<QRgb> used;
    for (const CDrawObj *object : page.GetObjects()) {
        // With a plan only its own products count, without one those of the whole page.
        if (!IsEquipImageFrame(object) || (plan && object->GetLinkId() != plan->GetSerialId()))
            continue;
        const CEquipInfo &other = static_cast<const CImageGuideBox *>(object)->GetEquipInfo();
        // Only products with the same number block a colour. If red and blue are set and a 7 on
        // this plan is red, the next 7 becomes blue, while an 8 may be red again.
        if (other.markNumber == mark)
            used.insert(fromColorRef(other.markColour).rgb());
    }
    for (const QColor &color : options.equipmentColors)
        if (!used.contains(color.rgb()))
            return color;
    return options.equipmentColors.first(); // all of them are in use
}

CEquipInfo MakeMark(const CDrawDoc &page, const CDrawImage *plan)
{
    const CProfileInfo &options = OptionsOf(page);
    CEquipInfo mark;
    mark.markNumber = FindFreeMark(page, options.markId);
    const CMarkInfo size = options.markSizes.Find(mark.markNumber);
    const double scale = GetFrameScale(page);
    mark.markWidth = qRound(size.width * scale);
    mark.markHeight = qRound(size.height * scale);
    mark.markLineWidth = qRound(size.lineWidth * scale);
    mark.markColour = toColorRef(PickMarkColor(page, plan, mark.markNumber));
    mark.colourLinks = quint8(options.sameColorFlags);
    mark.fillLightness = quint8(options.fillLightness);
    return mark;
}

// May leave marks touching when they would otherwise become too small to see.
void FitMarkSize(CEquipInfo &mark, const QList<QPoint> &points)
{
    constexpr int least = 10; // 0.1 mm: a mark that can still be seen
    // At least 1, as both serve as divisors below.
    const double width = std::max(mark.markWidth, 1), height = std::max(mark.markHeight, 1);
    const double angle = qDegreesToRadians(mark.markAngle), c = std::abs(std::cos(angle)),
                 s = std::abs(std::sin(angle));
    // The upright box around the turned mark: 100 by 40 at 90 degrees needs 40 by 100.
    const double boxWidth = width * c + height * s, boxHeight = width * s + height * c;
    double factor = 1;
    for (qsizetype i = 0; i < points.size(); ++i) {
        for (qsizetype j = 0; j < i; ++j) {
            const QPoint apart = points[i] - points[j];
            if (!apart.isNull())
                factor = std::min(factor, std::max(std::abs(apart.x()) / boxWidth, std::abs(apart.y()) / boxHeight));
        }
    }
    // Stops where the shorter side reaches 10: a mark of 50 by 20 shrinks to half at most. One
    // that is already thinner keeps its size.
    factor = std::max(factor, std::min(1.0, least / std::min(width, height)));
    if (factor >= 1)
        return;
    // Cut off rather than rounded, so that the mark doesn't grow beyond the factor.
    mark.markWidth = std::max(1, int(width * factor));
    mark.markHeight = std::max(1, int(height * factor));
    mark.markLineWidth = std::max(1, int(mark.markLineWidth * factor + 0.5));
}
