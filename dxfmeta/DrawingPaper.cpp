#include "dxfmeta/DrawingPaper.h"

#include <algorithm>
#include <cmath>

namespace dxf {

namespace {

constexpr QSizeF a0(841, 1189);
constexpr int reductions[] = {100, 200, 500, 1000, 2000, 5000, 10'000, 100'000};
constexpr double largestPaper = 100'000; // mm
constexpr double smallestPaper = 1;      // mm; a single line has no height

bool isUsable(const std::optional<QRectF> &rect)
{
    constexpr double farthest = 1e12; // drawings that were never measured state 1e20
    return rect && rect->width() >= 0 && rect->height() >= 0 && rect->width() + rect->height() > 0 &&
           std::max({std::abs(rect->left()), std::abs(rect->right()), std::abs(rect->top()),
                     std::abs(rect->bottom())}) < farthest;
}

// Holds everything that is drawn, and not far more: what is gone may still be in it.
bool isUpToDate(const QRectF &stated, const QRectF &measured)
{
    constexpr double mostStated = 5, roundedOff = 0.02; // texts are only estimated, and some programs round
    const double largest = std::max(measured.width(), measured.height()), slack = roundedOff * largest;
    const bool holdsAll = stated.left() <= measured.left() + slack && stated.top() <= measured.top() + slack &&
                          stated.right() >= measured.right() - slack && stated.bottom() >= measured.bottom() - slack;
    return holdsAll && (largest == 0 || std::max(stated.width(), stated.height()) <= mostStated * largest);
}

// The paper before it is reduced, in mm.
struct Sheet
{
    QSizeF size;
    QPointF margin;       // of the extents in it
    bool isWhole = false; // a sheet of its own size, on which nothing lies at the edge
};

Sheet sheetFor(const HeaderVariables &header, const QRectF &extents, double scale)
{
    const QSizeF size = extents.size() / scale;
    // A small symbol has the limits of some empty sheet, not its own.
    constexpr double leastFilled = 0.5;
    const bool isSheet = isUsable(header.limits) && extents.width() <= header.limits->width() &&
                         extents.height() <= header.limits->height() &&
                         (extents.width() >= leastFilled * header.limits->width() ||
                          extents.height() >= leastFilled * header.limits->height());
    if (isSheet) {
        const QSizeF limits = header.limits->size() / scale;
        return {limits, {(limits.width() - size.width()) / 2, (limits.height() - size.height()) / 2}, true};
    }
    const QSizeF least = size.expandedTo({smallestPaper, smallestPaper});
    return {least, {(least.width() - size.width()) / 2, (least.height() - size.height()) / 2}, false};
}

// How many millimetres a unit of the drawing is: one, unless that makes a picture that nobody can mean.
double unitFor(const HeaderVariables &header, const QRectF &extents)
{
    constexpr double smallestPlan = 50; // many drawings only say that they are in metres
    constexpr double smallestSymbol = 10, most = 1000;
    const double size = std::max(extents.width(), extents.height()) / header.drawingScale;
    if (header.isInMetres && size < smallestPlan)
        return 1000;
    double unit = 1;
    while (size > 0 && size * unit < smallestSymbol && unit < most)
        unit *= 10;
    return unit;
}

// The usual scale, or the first beyond that brings the sheet to A0.
double reductionFor(QSizeF sheet)
{
    if (!IsLargerThanA0(sheet))
        return 1;
    const auto *fits = std::ranges::find_if(reductions, [sheet](int by) { return !IsLargerThanA0(sheet / by); });
    return fits != std::end(reductions) ? *fits : std::max(sheet.width(), sheet.height()) / a0.width();
}

} // namespace

QRectF ExtentsOf(const HeaderVariables &header, const QRectF &measured)
{
    return isUsable(header.extents) && isUpToDate(*header.extents, measured) ? *header.extents : measured;
}

bool IsLargerThanA0(QSizeF mm)
{
    return std::min(mm.width(), mm.height()) > a0.width() || std::max(mm.width(), mm.height()) > a0.height();
}

DrawingPaper SetUpPaperAndScale(const HeaderVariables &header, const QRectF &extents, double edge,
                                const DxfOptions &options)
{
    const double unit = unitFor(header, extents);
    const double drawingScale = (options.fullSize ? 1 : header.drawingScale) / unit;
    const Sheet sheet = sheetFor(header, extents, drawingScale);
    const double least = std::max(sheet.size.width(), sheet.size.height()) / largestPaper;
    const double reduction = std::max(least, options.scale > 0 ? options.scale : reductionFor(sheet.size));
    DrawingPaper paper;
    paper.unitsPerMm = drawingScale * reduction;
    paper.scale = paper.unitsPerMm * unit;
    const double room = sheet.isWhole ? 0 : edge;
    paper.size = sheet.size / reduction + QSizeF(2 * room, 2 * room);

    constexpr double usualMark = 0.0045; // of the width of the paper
    const double width = 100 * paper.size.width();
    paper.pointSize = header.pointSize > 0   ? header.pointSize * 100 / paper.unitsPerMm
                      : header.pointSize < 0 ? width * -header.pointSize / 100
                                             : width * usualMark;

    const double perUnit = 100 / paper.unitsPerMm;
    const QPointF margin = (sheet.margin / reduction + QPointF(room, room)) * 100;
    paper.toPaper = QTransform(perUnit, 0, 0, -perUnit, margin.x() - extents.left() * perUnit,
                               100 * paper.size.height() - margin.y() + extents.top() * perUnit);
    if (options.halfTurn)
        paper.toPaper *= QTransform(-1, 0, 0, -1, 100 * paper.size.width(), 100 * paper.size.height());
    if (options.part) {
        paper.toPaper *= QTransform::fromTranslate(-100 * options.part->left(), -100 * options.part->top());
        paper.size = options.part->size();
    }
    return paper;
}

} // namespace dxf
