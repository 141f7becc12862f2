#pragma once

#include "editor/drawobj/DrawContext.h"
#include "editor/drawobj/ShadowData.h"
#include "imaging/text/VectText.h"

#include <QImage>
#include <QPaintDevice>
#include <QPainterPath>

#include <memory>
#include <optional>
#include <variant>
#include <vector>

class CDrawObj;

// What an object consists of as it lies on the page, for files that keep figures, texts and pictures as such.
// Lengths are 0.1 mm.
struct DrawnPart
{
    struct Figure
    {
        QPainterPath path = {};
        QPen pen = Qt::NoPen;
        QBrush brush = Qt::NoBrush;
    };
    struct Text
    {
        CVectText text;
        TextFrame frame;
        QTransform place; // of the frame
    };
    struct Label
    { // a few characters in one look
        QString text;
        QFont font; // its pixels are page units
        QColor color;
        QRectF box;
        QTransform place;
    };
    struct Picture
    {
        const CDrawImage *image = nullptr; // the whole file, of which a crop shows
        std::optional<QPen> frame;
    };
    struct Pixels
    {
        QImage image;
        QRectF box;
        QTransform place;
    };
    std::variant<Figure, Text, Label, Picture, Pixels> what = Figure();
    double opacity = 1;
    std::optional<CShadowData> shadow = {};
};

// The whole file with no more pixels than its place can show; null where it has no more than these.
QImage PhotographForPlace(const CDrawImage &picture);

// Lets an object draw itself, and keeps the parts instead of pixels.
class PartRecorder : public QPaintDevice, private ContentTarget
{
public:
    PartRecorder();
    ~PartRecorder() override;

    std::vector<DrawnPart> Record(const CDrawObj &object);

    QPaintEngine *paintEngine() const override;

protected:
    int metric(PaintDeviceMetric metric) const override;

private:
    class Engine;
    bool TakeText(const QPainter &painter, const CVectText &text, const TextFrame &frame) override;
    bool TakePicture(const QPainter &painter, const CDrawImage &picture) override;
    bool TakeShadow(const CShadowData &shadow) override;
    void Add(DrawnPart part);

    std::unique_ptr<Engine> m_engine;
    std::vector<DrawnPart> m_parts;
    std::optional<CShadowData> m_shadow;                 // of the part that comes next
    std::shared_ptr<const LineCrossManager> m_crossings; // of the page, worked out for its first object
    std::shared_ptr<const FloorPlan> m_walls;
};
