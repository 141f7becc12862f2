/*
 * Turns pointer events into picking a colour, measuring, scrolling and zooming, and joins the
 * built-in tools into one list. Positions arrive in page units, so distances meant for the screen
 * are converted with the event's zoom. Picking writes the shared paint or background colour and
 * announces it, measuring stores its points as parameters of the page, and the other two ask the
 * app to change the view. What a gesture has gathered stays in the tool between calls, so a press
 * has to come before its moves and release.
 */
#include "imaging/engine/Compose.h"
#include "imaging/engine/tools/ToolParts.h"

using namespace Qt::StringLiterals;

namespace engine {

namespace {

// Takes a colour from the page: left the paint colour, right the background colour.
class PipetteTool : public StepTool
{
public:
    bool takesRightButton() const override { return true; }
    using StepTool::StepTool;
    void press(ToolContext &context, const ToolEvent &event) override
    {
        const PageSnapshot page = context.engine.images.Snapshot(context.page);
        // Rounded down, so the square has an odd side with the pointer's pixel in the middle: area
        // 5 gives reach 2 and 5 × 5 pixels, area 4 the same, area 1 a single pixel.
        const int reach = options(context).whole(u"area"_s) / 2;
        const QPoint at(int(std::floor(event.at.x())), int(std::floor(event.at.y())));
        const QRect area = QRect(at - QPoint(reach, reach), QSize(2 * reach + 1, 2 * reach + 1)) & page->rect();
        if (!page->rect().contains(at))
            return;
        const QImage picture = composeImage(visibleStack(*page), area,
                                            page->hasLayers() ? page->pixelType() : PixelType::Rgba8);
        double sum[4] = {};
        for (int y = 0; y < picture.height(); ++y)
            for (int x = 0; x < picture.width(); ++x) {
                const QRgba64 p = picture.pixelColor(x, y).rgba64();
                // Colours count by their opacity, so clear pixels do not pull the mean: an opaque
                // red of 65535 beside a fully transparent pixel still gives 65535, not half.
                sum[0] += double(p.red()) * p.alpha(), sum[1] += double(p.green()) * p.alpha(),
                    sum[2] += double(p.blue()) * p.alpha(), sum[3] += p.alpha();
            }
        // With nothing but clear pixels there is no colour to take, and the mean would divide by
        // zero.
        if (sum[3] == 0)
            return;
        const auto channel = [&](int c) { return quint16(std::lround(sum[c] / sum[3])); };
        EngineSettings &settings = context.engine.images.settings();
        (event.button == Qt::RightButton ? settings.background
                                         : settings.paint) = QColor::fromRgba64(channel(0), channel(1), channel(2));
        context.engine.events.NotifyUpdate(Update::PaintColors, context.image, context.page);
    }
    void move(ToolContext &context, const ToolEvent &event) override { press(context, event); }
};

// Up to three points on the page; guides snap to them.
class MeasureTool : public StepTool
{
public:
    using StepTool::StepTool;
    enum Mode { Nothing, Distance, Angle };

    void press(ToolContext &, const ToolEvent &event) override
    {
        // Six screen pixels in page units: at zoom 2 a point is caught within 3 page pixels.
        const double reach = 6 / event.zoom;
        m_grip = 0;
        while (m_grip < m_points.size() && QLineF(m_points[m_grip], event.at).length() > reach)
            ++m_grip;
        if (m_grip < m_points.size()) {
            if (event.modifiers & Qt::AltModifier && m_points.size() == 2) { // a second leg makes an angle
                // Point 1 is the corner of an angle, so a leg taken at point 0 is turned round
                // before the third point is added.
                if (m_grip == 0)
                    std::swap(m_points[0], m_points[1]);
                m_points.append(event.at);
                m_grip = 2;
            }
            return;
        }
        // Both ends start at the same place, and the second is the one dragged.
        m_points = {event.at, event.at};
        m_grip = 1;
    }
    void move(ToolContext &context, const ToolEvent &event) override
    {
        // The case after cancel() has emptied the points during a drag.
        if (m_grip >= m_points.size())
            return;
        // With Shift an end is held against the corner, and point 1 against point 0.
        const QPointF other = m_points[m_grip == 1 ? 0 : 1];
        m_points[m_grip] = event.modifiers & Qt::ShiftModifier ? constrained(other, event.at, true) : event.at;
        store(context);
    }
    void release(ToolContext &context, const ToolEvent &event) override
    {
        move(context, event);
        // A click without a drag leaves no measure; store() then writes the mode Nothing.
        if (m_points.size() == 2 && QLineF(m_points[0], m_points[1]).length() < 1)
            m_points.clear();
        store(context);
    }
    void cancel(ToolContext &context) override
    {
        m_points.clear();
        (void)Answer([&] { store(context); }); // its page may have gone
    }
    bool isBusy() const override { return !m_points.isEmpty(); } // Esc and other pages clear them
    bool snaps() const override { return true; }
    QPainterPath overlay() const override
    {
        QPainterPath path;
        path.addPolygon(m_points);
        return path;
    }
    QList<QPointF> handles() const override { return m_points; }
    QString status() const override
    {
        if (m_points.size() < 2)
            return {};
        // Runs from the corner outwards, as the second leg does below, so that angleTo() gives the
        // angle between the legs.
        const QLineF first(m_points[1], m_points[0]);
        if (m_points.size() == 2) // turning the page by this angle makes the line level
            return u"%1 px, %2°"_s.arg(first.length(), 0, 'f', 1).arg(std::remainder(first.angle(), 180), 0, 'f', 1);
        const double angle = first.angleTo(QLineF(m_points[1], m_points[2]));
        // The smaller of the two angles at the corner: 270° shows as 90°.
        return u"%1°"_s.arg(std::min(angle, 360 - angle), 0, 'f', 1);
    }

private:
    void store(ToolContext &context)
    {
        CQXParamManager &params = context.engine.params;
        const auto set = Need(params.CreateParamSet(ParamScope::Page, quint32(context.page), u"qxTMeasure"_s));
        // Tells how many coordinate pairs belong to the measure, since pairs that are no longer
        // used are not overwritten below.
        const Mode mode = m_points.size() < 2 ? Nothing : m_points.size() == 2 ? Distance : Angle;
        Need(params.CreateParam(set, u"MeasureMode"_s, ParamType::UInt8, int(mode)));
        for (int i = 0; i < m_points.size(); ++i) {
            Need(params.CreateParam(set, u"Coord%1X"_s.arg(i + 1), ParamType::Double, m_points[i].x()));
            Need(params.CreateParam(set, u"Coord%1Y"_s.arg(i + 1), ParamType::Double, m_points[i].y()));
        }
    }
    QPolygonF m_points;
    // The point being dragged; there is none when this is not below the number of points.
    qsizetype m_grip = 0;
};

class HandTool : public StepTool
{
public:
    using StepTool::StepTool;
    void press(ToolContext &, const ToolEvent &event) override { m_held = event.at; }
    void move(ToolContext &context, const ToolEvent &event) override
    {
        // The page follows the pointer, so the place under it stays the one that was taken.
        if (event.at != m_held)
            context.engine.app().Obey({ViewWish::ScrollBy, m_held - event.at});
    }
    Qt::CursorShape cursor() const override { return Qt::OpenHandCursor; }

private:
    // Stays fixed for the whole drag: with 100 held and the pointer over 110, the view scrolls by
    // −10.
    QPointF m_held;
};

class ZoomTool : public StepTool
{
public:
    bool takesRightButton() const override { return true; }
    using StepTool::StepTool;
    void press(ToolContext &, const ToolEvent &event) override { m_area = QRectF(event.at, event.at); }
    void move(ToolContext &, const ToolEvent &event) override { m_area.setBottomRight(event.at); }
    void release(ToolContext &context, const ToolEvent &event) override
    {
        // Emptied before the wish is sent, so overlay() has no frame left by then; normalized()
        // allows for drags up or to the left.
        const QRectF area = std::exchange(m_area, {}).normalized();
        // Both sides must exceed 4 screen pixels, so a shaky click still counts as a click. At
        // zoom 0.5 a side of 10 page pixels measures 5 and passes.
        if (area.width() * event.zoom > 4 && area.height() * event.zoom > 4)
            context.engine.app().Obey({ViewWish::ShowArea, {}, {}, area});
        else
            context.engine.app().Obey({event.button == Qt::RightButton || event.modifiers & Qt::AltModifier
                                           ? ViewWish::ZoomOut
                                           : ViewWish::ZoomIn,
                                       {},
                                       event.at});
    }
    void cancel(ToolContext &) override { m_area = {}; }
    QPainterPath overlay() const override
    {
        QPainterPath path;
        if (!m_area.isNull())
            path.addRect(m_area.normalized());
        return path;
    }

private:
    QRectF m_area;
};

} // namespace

QList<ToolElement> viewTools()
{
    using namespace spec;
    return {
        toolElement<PipetteTool>(u"qxTPipette"_s, 1, {u"スポイト"_s, u"Eyedropper"_s}, 13, u"I"_s,
                                 {whole(u"area", u"範囲", u"Area", 1, 1, 5, u"px")}),
        toolElement<MeasureTool>(u"qxTMeasure"_s, 1, {u"ものさし"_s, u"Measure"_s}, 14, u"K"_s, {}),
        toolElement<HandTool>(u"qxTHand"_s, 1, {u"手のひら"_s, u"Hand"_s}, 15, u"H"_s, {}),
        toolElement<ZoomTool>(u"qxTHand"_s, 2, {u"拡大・縮小"_s, u"Zoom"_s}, 15, u"Z"_s, {}),
    };
}

QList<ToolElement> builtInTools()
{
    QList<ToolElement> tools = selectionTools() + paintTools() + shapeTools() + viewTools();
    // Stable, so tools of the same group keep the order in which the lists are joined above.
    std::ranges::stable_sort(tools, {}, &ToolElement::group);
    return tools;
}

} // namespace engine
