#include "dxfmeta/DrawingPaper.h"

#include <QHash>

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

constexpr double metre = 1000; // mm

// A unit that drawings name, and how long they are when it is really theirs.
struct Unit
{
    double mm = 0, shortest = 10, longest = 150 * metre; // mm
};

constexpr int millimetres = 4;

Unit unitOf(int number)
{
    static const QHash<int, Unit> units{{1, {25.4, 500, 40 * metre}}, // inches: many templates say so
                                        {2, {304.8}},
                                        {millimetres, {1, 10, qInf()}},
                                        {5, {10}},
                                        {6, {metre}},
                                        {10, {914.4}},
                                        {14, {100}}};
    return units.value(number);
}

// Nearly all drawings without a unit are in millimetres. What is left is a house in metres, or a symbol, which is
// enlarged until one sees it.
double unitBySize(double length, bool isLegible, double drawingScale)
{
    constexpr double smallestHouse = 3, usualHouse = 20, largestSite = 200; // m
    if (length >= smallestHouse && length < (isLegible ? usualHouse : largestSite))
        return metre;
    constexpr double smallestSymbol = 10; // mm
    double unit = 1;
    while (length > 0 && length * unit < smallestSymbol * drawingScale && unit < metre)
        unit *= 10;
    return unit;
}

// How many millimetres a unit of the drawing is: what the file says, unless that makes a size that nobody can mean.
// Then an older version tells it, or the size alone.
double unitFor(const HeaderVariables &header, const DrawnContent &content, double formerLength)
{
    const double length = std::max(content.extents.width(), content.extents.height());
    const Unit named = unitOf(content.isPaperSpace ? millimetres : header.unit);
    const auto isLegible = [&](double unit) { return content.largestText == 0 || content.largestText * unit >= 1; };
    const bool isMeant = length * named.mm >= named.shortest && length * named.mm <= named.longest &&
                         isLegible(named.mm);

    // An older version that was about as large in millimetres, or just as large in another unit, proves the file wrong.
    constexpr double revised = 2, same = 1.03;
    for (const double unit : {named.mm, 1.0, 10.0, metre}) {
        const double most = isMeant && unit > 1 && unit != named.mm ? same : revised;
        if (length * unit < formerLength * most && length * unit * most > formerLength)
            return unit;
    }
    return isMeant ? named.mm : unitBySize(length, isLegible(1), header.drawingScale);
}

bool isLargerThanA0(QSizeF mm)
{
    return std::min(mm.width(), mm.height()) > a0.width() || std::max(mm.width(), mm.height()) > a0.height();
}

// The usual scale, or the first beyond that brings the sheet to A0.
double reductionFor(QSizeF sheet)
{
    if (!isLargerThanA0(sheet))
        return 1;
    const auto *fits = std::ranges::find_if(reductions, [sheet](int by) { return !isLargerThanA0(sheet / by); });
    return fits != std::end(reductions) ? *fits : std::max(sheet.width(), sheet.height()) / a0.width();
}

} // namespace

QRectF ExtentsOf(const HeaderVariables &header, const QRectF &measured)
{
    return isUsable(header.extents) && isUpToDate(*header.extents, measured) ? *header.extents : measured;
}

DrawingPaper SetUpPaperAndScale(const HeaderVariables &header, const DrawnContent &content, const DxfOptions &options)
{
    const QRectF &extents = content.extents;
    const double unit = unitFor(header, content, options.formerLength);
    // In other units than millimetres nobody knows which lengths the drawing's scale compares.
    const double drawingScale = options.fullSize || unit != 1 ? 1 / unit : header.drawingScale;
    const Sheet sheet = sheetFor(header, extents, drawingScale);
    const double least = std::max(sheet.size.width(), sheet.size.height()) / largestPaper;
    const double reduction = std::max(least, options.scale > 0 ? options.scale : reductionFor(sheet.size));
    DrawingPaper paper;
    paper.unitsPerMm = drawingScale * reduction;
    paper.scale = paper.unitsPerMm * unit;
    const double room = sheet.isWhole ? 0 : content.edge;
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
