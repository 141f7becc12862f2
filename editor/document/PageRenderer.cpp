/*
 * Paints pages and parts of them for the screen, for print, for pictures and for metafiles. The
 * public functions choose size, area and options, and paintPage does the drawing: background, grid
 * and centre lines first, then the objects of the master page, then those of the page itself. What
 * lies later in an object list covers what lies earlier. Positions are in board units of a tenth
 * of a millimetre, 254 to the inch and 10000 to the metre, and the callers set up the painter's
 * scale for them before paintPage runs.
 */
#include "editor/document/PageRenderer.h"

#include "editor/document/MultiDoc.h"
#include "editor/document/ProfileInfo.h"
#include "editor/drawobj/DrawObjList.h"
#include "imaging/Picture.h"

#include <cmath>

namespace {

constexpr int largestSide = 16384;
constexpr double unitsPerInch = 254;

void drawBackgroundImage(const DrawContext &context, const CDrawDoc &page, const QRectF &area)
{
    QPainter &painter = context.painter;
    const QImage image = page.GetBackgroundImage();
    if (image.isNull())
        return;
    const auto draw = [&](const QRectF &place) {
        // Shrinking the image beforehand is done only where less fineness is asked for and the
        // image has more pixels across than the place can show.
        const QSize wanted = (place.size() * context.PicturePixelsPerUnit()).toSize();
        const bool tooFine = context.pictureFineness < 1 && wanted.width() < image.width();
        painter.drawImage(place, tooFine ? picture::resized(image, wanted) : image);
    };
    switch (page.Settings().back.imageMode) {
    case BackgroundImageMode::Stretched:
        draw(area);
        break;
    case BackgroundImageMode::Centred: {
        // With a known resolution the image gets its true size: 1000 pixels at 5000 per metre
        // cover 2000 units, which is 200 mm. Without one, a pixel counts as a unit.
        const int perMetre = image.dotsPerMeterX() > 0 ? image.dotsPerMeterX() : image.dotsPerMeterY();
        QRectF place({}, QSizeF(image.size()) * (perMetre > 0 ? 10000.0 / perMetre : 1));
        place.moveCenter(area.center());
        draw(place);
        break;
    }
    case BackgroundImageMode::Tiled: // a pixel is a board unit
        for (double y = 0; y < area.height(); y += image.height())
            for (double x = 0; x < area.width(); x += image.width())
                painter.drawImage(QPointF(x, y), image);
        break;
    }
}

// A master page lends its background, unless it has none.
void drawBackground(const DrawContext &context, const CDrawDoc &page, const CDrawDoc *master)
{
    QPainter &painter = context.painter;
    // Only colour, image and gradation come from the master page; the area is that of the page
    // being painted.
    const CDrawDoc &source = master && master->Settings().back.back.kind != PageBackground::None ? *master : page;
    const BACKINFO &back = source.Settings().back;
    const QRectF area(QPointF(), page.GetExtent());
    const PainterState state(painter);
    painter.setRenderHint(QPainter::SmoothPixmapTransform);
    painter.setClipRect(area, Qt::IntersectClip);
    // White goes underneath in all other cases, so that an image with transparent parts or one
    // smaller than the page has a ground.
    painter.fillRect(area, back.back.kind == PageBackground::Colour ? back.color : QColor(Qt::white));
    if (back.back.kind == PageBackground::Gradation)
        CGradation::Prepare(painter, area, back.back.gradation);
    else if (back.back.kind == PageBackground::Image)
        drawBackgroundImage(context, source, area);
}

// Where the grid's lines cross one side of the page.
QList<double> gridLines(double spacingMm, int offset, int length)
{
    // Spacing becomes whole units, at least 10 of them, so a tiny spacing cannot produce endless
    // lines. With 10 mm the step is 100: an offset of 250 starts at 50, while one of -30 starts at
    // -30, which is left out, and continues with 70.
    const double step = std::max(10.0, std::round(spacingMm * 10 + 0.05));
    QList<double> at;
    for (double x = std::fmod(offset, step); x < length; x += step)
        if (x >= 0)
            at.append(x);
    return at;
}

void drawLines(QPainter &painter, const QList<double> &across, const QList<double> &down, QSize page, const QPen &pen)
{
    QList<QLineF> lines;
    for (const double x : across)
        lines.append({x, 0, x, double(page.height())});
    for (const double y : down)
        lines.append({0, y, double(page.width()), y});
    painter.setPen(pen);
    painter.drawLines(lines);
}

void drawGrid(QPainter &painter, const CDrawDoc &page)
{
    const PageGrid &grid = page.Settings().back.grid;
    const QPoint offset = page.Settings().gridOffset;
    const QSize size = page.GetExtent();
    const QList<double> across = gridLines(grid.spacingX, offset.x(), size.width());
    const QList<double> down = gridLines(grid.spacingY, offset.y(), size.height());
    const PainterState state(painter);
    painter.setRenderHint(QPainter::Antialiasing, false);
    switch (grid.style) {
    case GridStyle::Points: {
        QPolygonF points;
        for (const double x : across)
            for (const double y : down)
                points.append({x, y});
        painter.setPen(QPen(grid.color, 0));
        painter.drawPoints(points);
        break;
    }
    case GridStyle::DottedLines:
        drawLines(painter, across, down, size, QPen(grid.color, 0, Qt::DotLine));
        break;
    case GridStyle::LinesWithHalves: {
        // Half a step in units is the spacing in millimetres times 5: 50 units for 10 mm. The
        // division lines are the same grid moved by this much.
        const QPoint half(qRound(grid.spacingX * 5), qRound(grid.spacingY * 5));
        drawLines(painter, gridLines(grid.spacingX, offset.x() + half.x(), size.width()),
                  gridLines(grid.spacingY, offset.y() + half.y(), size.height()), size,
                  QPen(grid.divisionColor, grid.divisionWidth * 10));
        // The main lines follow and are painted over the division lines.
        [[fallthrough]];
    }
    case GridStyle::Lines:
        drawLines(painter, across, down, size, QPen(grid.color, grid.lineWidth * 10));
        break;
    }
}

void drawCentreLines(QPainter &painter, const CDrawDoc &page)
{
    const CMultiDoc *board = page.GetBoard();
    if (!board || !board->DefaultAttributes().centreLines)
        return;
    const CProfileInfo &defaults = board->DefaultAttributes();
    const QSize size = page.GetExtent();
    const PainterState state(painter);
    // The stored number counts from 0, while 0 means no line in Qt. Adding SolidLine makes 0 to 4
    // the styles from solid to dash-dot-dot.
    const auto style = Qt::PenStyle(std::clamp(defaults.centreLineStyle, 0, 4) + int(Qt::SolidLine));
    QColor color = defaults.centreLineColor;
    painter.setRenderHint(QPainter::Antialiasing, false);
    color.setAlphaF(0.3f); // a help for the eye, not a part of the page
    // Mostly the centre lies between two pixels or in the middle of one. Whatever part is painted anew, and however
    // numbers are rounded then, it must choose the same one.
    const auto pixel = [](double place) { return std::floor(place + 0.25) + 0.5; };
    const QTransform device = painter.deviceTransform();
    const QPointF centre = device.map(QPointF(size.width(), size.height()) / 2);
    // The chosen pixel centre is mapped back to page units, because the lines are drawn under the
    // page's own transformation.
    const QPointF at = device.inverted().map(QPointF(pixel(centre.x()), pixel(centre.y())));
    drawLines(painter, {at.x()}, {at.y()}, size, QPen(color, 0, style));
}

// Figures that a group combines into one are drawn by that group.
bool drawnByGroup(const CDrawObj &object)
{
    const CDrawDoc *page = object.GetDocument();
    int parent = object.GetGroupId();
    // Climbs from group to group until one draws its members itself. A group that cannot be found
    // ends the search with false, so its members are still drawn; the limit of 100 ends it if
    // groups contain each other in a circle.
    for (int depth = 0; page && parent != -1 && depth < 100; ++depth) {
        const CDrawObj *group = page->FindObject(quint16(parent));
        if (!group || group->DrawsMembers())
            return group != nullptr;
        parent = group->GetGroupId();
    }
    return false;
}

bool isDrawn(const CDrawObj &object, const DrawContext &context)
{
    // Objects that are not meant for print appear where the context shows such objects, and empty
    // template fields where it shows those.
    const bool wanted = context.ShowsUnprinted() || object.IsPrintable() ||
                        (context.ShowsEmptyFields() && object.IsTemplatePlaceholder());
    return (object.IsShown() || object.LeavesMark()) && wanted && !drawnByGroup(object);
}

void drawObjects(DrawContext &context, const CDrawObjList &objects, const PageOptions &options)
{
    const Rect &clip = options.clip;
    for (const CDrawObj *object : objects) {
        if ((!options.oleObjects && object->Is(ObjectClass::Ole)) || !isDrawn(*object, context))
            continue;
        // The bounds are widened by a unit, so that an object that just touches the clip is not
        // left out. A null clip means that everything is drawn.
        if (clip.isNull() || clip.intersects(object->GetBoundRect().grown(1)))
            object->Draw(context);
    }
}

QImage whitePicture(QSize size)
{
    QImage image(size, QImage::Format_RGB32);
    if (!image.isNull())
        image.fill(Qt::white);
    return image;
}

// Draws an area of the page into the middle of a white picture.
Result<QImage> renderArea(const CDrawDoc &page, QSize size, const QRectF &area, const PageOptions &options)
{
    QImage image = whitePicture(size);
    if (image.isNull())
        return Error(ErrorCode::Memory);
    // The smaller scale lets the whole area fit, and the rest of the picture stays white. An area
    // of 4000 by 3000 in 800 by 800 pixels gets 0.2 and covers 800 by 600 in the middle. The area
    // must not be empty, as its sides are divisors.
    const double scale = std::min(size.width() / area.width(), size.height() / area.height());
    image.setDotsPerMeterX(qRound(scale * 10000)); // elsewhere it is as large as here
    image.setDotsPerMeterY(qRound(scale * 10000));
    QPainter painter(&image);
    painter.setRenderHints(QPainter::Antialiasing | QPainter::SmoothPixmapTransform);
    // The last step acts first on a point: the middle of the area goes to the origin, is scaled,
    // and then lands in the middle of the picture.
    painter.translate(size.width() / 2.0, size.height() / 2.0);
    painter.scale(scale, scale);
    painter.translate(-area.center());
    paintPage(painter, page, options);
    return image;
}

} // namespace

void paintPage(QPainter &painter, const CDrawDoc &page, const PageOptions &options)
{
    const CMultiDoc *board = page.GetBoard();
    // Without a board there is no master page, and options can leave it out as well.
    const CDrawDoc *master = board && options.master ? board->GetAppliedMasterPage(&page) : nullptr;
    DrawContext context(painter, options.purpose);
    context.fullQuality = options.fullQuality;
    context.pictureFineness = options.pictureFineness;
    context.ahead = options.ahead;

    const PainterState state(painter);
    // The clip narrows whatever clip the painter already has; the state object above puts the
    // painter back at the end.
    if (!options.clip.isNull())
        painter.setClipRect(options.clip.toRectF(), Qt::IntersectClip);
    if (options.background) {
        drawBackground(context, page, master);
        const PageGrid &grid = page.Settings().back.grid;
        // On the screen a shown grid is enough; elsewhere it must also be marked for print.
        if (grid.shown && (context.OnScreen() || grid.printed))
            drawGrid(painter, page);
        if (context.OnScreen())
            drawCentreLines(painter, page);
    }
    // Must be set again here, after the background and before any object is drawn.
    painter.setRenderHint(QPainter::Antialiasing);
    if (master)
        drawObjects(context, master->GetObjects(), options);
    drawObjects(context, options.objects ? *options.objects : page.GetObjects(), options);
}

Result<QImage> renderPage(const CDrawDoc &page, double dpi, DrawContext::Purpose purpose)
{
    const QSizeF extent = page.GetExtent();
    // The resolution is lowered if the longer side would pass 16384 pixels. A page 4000 units long
    // reaches that at about 1040 dpi; at 300 dpi it is 4724 pixels long.
    dpi = std::min(dpi, largestSide * unitsPerInch / std::max(extent.width(), extent.height()));
    const QSize size(qRound(extent.width() / unitsPerInch * dpi), qRound(extent.height() / unitsPerInch * dpi));
    if (size.isEmpty())
        return Error(ErrorCode::BadArgument);
    QImage image = whitePicture(size);
    if (image.isNull())
        return Error(ErrorCode::Memory);
    image.setDotsPerMeterX(qRound(dpi / 0.0254));
    image.setDotsPerMeterY(qRound(dpi / 0.0254));
    QPainter painter(&image);
    painter.setRenderHints(QPainter::Antialiasing | QPainter::SmoothPixmapTransform);
    // Each direction has its own scale, because rounding to whole pixels changes the proportions
    // slightly and the page should reach all edges.
    painter.scale(size.width() / extent.width(), size.height() / extent.height());
    PageOptions options;
    options.purpose = purpose;
    paintPage(painter, page, options);
    painter.end();
    return image;
}

Result<QImage> renderPageInto(const CDrawDoc &page, QSize size, DrawContext::Purpose purpose)
{
    PageOptions options;
    options.purpose = purpose;
    return renderArea(page, size, QRectF(QPointF(), page.GetExtent()), options);
}

Result<QImage> CreatePageBitmap(const CDrawDoc &page, const CDrawObjList &objects, QSize size)
{
    QRectF area = objects.GetUnionRect().toRectF();
    if (area.isEmpty())
        return whitePicture(size);
    // The margin is 2 percent of the longer side, on all sides: 20 units for objects that cover
    // 1000 by 500. It keeps lines at the border from being cut.
    const double margin = 0.02 * std::max(area.width(), area.height());
    area.adjust(-margin, -margin, margin, margin);
    PageOptions options;
    options.purpose = DrawContext::Purpose::Thumbnail;
    options.background = options.master = false;
    options.objects = &objects;
    return renderArea(page, size, area, options);
}

Result<QImage> RenderUnder(const CDrawObj &object, QSize size)
{
    // The object must lie on a page, since its document is used without a check.
    const CDrawDoc &page = *object.GetDocument();
    CDrawObjList below;
    for (CDrawObj *other : page.GetObjects()) {
        // The list runs from the bottom to the top, so everything before the object lies below it.
        // Background and master page are painted too.
        if (other == &object)
            break;
        below.append(other);
    }
    const QRectF area = object.GetOutlineBounds();
    PageOptions options;
    options.purpose = DrawContext::Purpose::Thumbnail;
    options.objects = &below;
    options.clip = Rect::around(area);
    return area.isEmpty() ? whitePicture(size) : renderArea(page, size, area, options);
}

CDrawObjList GetShownObjects(const CDrawDoc &page, DrawContext::Purpose purpose)
{
    // A context needs a painter, but nothing is painted here. Asking isDrawn gives the same choice
    // that drawObjects makes, apart from its clip and OLE options.
    QImage nothing(1, 1, QImage::Format_RGB32);
    QPainter painter(&nothing);
    const DrawContext context(painter, purpose);
    CDrawObjList drawn;
    for (CDrawObj *object : page.GetObjects())
        if (isDrawn(*object, context))
            drawn += object;
    return drawn;
}

Metafile RecordObjects(const CDrawDoc &page, const CDrawObjList &objects)
{
    const QRectF area = objects.GetUnionRect().normalized().toRectF();
    // The size is given in millimetres, hence a tenth of the units; the scale of 10 below turns
    // units into the recorder's hundredths of a millimetre. An object 500 units wide is 50 mm, or
    // 5000 in the record.
    MetafileRecorder recorder(area.size() / 10);
    QPainter painter(&recorder);
    painter.scale(10, 10); // the recorder counts in 0.01 mm
    painter.translate(-area.topLeft());
    PageOptions options;
    options.purpose = DrawContext::Purpose::Export;
    options.background = options.master = false;
    options.objects = &objects;
    paintPage(painter, page, options);
    // Painting has to end before the recorder can finish the metafile.
    painter.end();
    return recorder.finish();
}
