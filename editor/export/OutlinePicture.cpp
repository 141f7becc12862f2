/*
 * Paints the objects of a page through a clip made of their own outlines, one page unit to a
 * pixel, so what lies beyond 2500 units is missing.
 */
#include "editor/export/OutlinePicture.h"

#include "editor/document/DrawDoc.h"
#include "editor/drawobj/DrawContext.h"
#include "editor/drawobj/DrawObjList.h"
#include "editor/drawobj/StyledPen.h"

QImage DrawOutlines(const CDrawDoc &page)
{
    constexpr int side = 2500;
    QImage image(side, side, QImage::Format_RGB32);
    image.fill(Qt::white);
    QPainterPath all;
    all.setFillRule(Qt::OddEvenFill);
    for (const CDrawObj *object : page.GetObjects())
        all.addPath(object->GetOutline());
    QPainter painter(&image);
    painter.setClipPath(all);
    DrawContext context(painter, DrawContext::Purpose::Export);
    for (const CDrawObj *object : page.GetObjects())
        object->Draw(context);
    // The clip still holds here, so of each line only the part within it shows.
    for (const CDrawObj *object : page.GetObjects())
        painter.strokePath(object->GetOutline(), CreateStyledPen(object->GetStyle()));
    return image;
}
