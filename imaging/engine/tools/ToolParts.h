#pragma once

#include "imaging/engine/Engine.h"
#include "imaging/engine/ParamSpecs.h"

namespace engine {

// What several tools share.

template <class T, class... Arguments>
ToolElement toolElement(const QString &plugin, int number, const Caption &name, int group, const QString &key,
                        QList<ParamSpec> params, Arguments... arguments)
{
    ToolElement element;
    element.plugin = plugin;
    element.number = number;
    element.name = name;
    element.group = group;
    element.key = key;
    element.params = params;
    element.make = [=] { return std::make_unique<T>(name, params, arguments...); };
    return element;
}

// One undo step a press, drag and release, named after the tool. Cancelling takes it back.
class StepTool : public Tool
{
public:
    StepTool(const Caption &name, const QList<ParamSpec> &specs) : m_name(name), m_specs(specs) {}
    void cancel(ToolContext &) override { m_step.reset(); }
    bool hasBegun() const override { return open(); }

protected:
    void begin(ToolContext &context)
    {
        m_step.reset();
        auto step = std::make_unique<Transaction>(context.engine.undo, context.image, m_name.in(), true);
        Need(step->begun());
        m_step = std::move(step);
    }
    void finish()
    {
        if (const auto step = std::move(m_step))
            Need(step->commit());
    }
    // All of a step at once. A failure takes it back.
    void change(ToolContext &context, const std::function<void()> &work)
    {
        begin(context);
        const auto step = std::move(m_step);
        work();
        Need(step->commit());
    }
    bool open() const { return bool(m_step); }
    ParamValues options(const ToolContext &context) const { return ParamValues(m_specs, context.options); }

private:
    Caption m_name;
    QList<ParamSpec> m_specs;
    std::unique_ptr<Transaction> m_step;
};

// A tool whose figure comes from points: dragged, or clicked one by one until a double click.
class PointsTool : public StepTool
{
public:
    PointsTool(const Caption &name, const QList<ParamSpec> &specs, bool byClicks)
        : StepTool(name, specs), m_byClicks(byClicks)
    {}
    void press(ToolContext &context, const ToolEvent &event) override
    {
        if (m_byClicks && event.doubleClick)
            return apply(context);
        if (!m_byClicks)
            m_points.clear();
        m_points.append(event.at);
    }
    void cancel(ToolContext &context) override
    {
        m_points.clear();
        StepTool::cancel(context);
    }
    bool isBusy() const override { return !m_points.isEmpty(); }

protected:
    bool isDragged() const { return !m_byClicks && !m_points.isEmpty(); }
    QPolygonF m_points;

private:
    bool m_byClicks;
};

// Where the page is painted on, and all of it: what was pasted or moved covers only a part. A floating layer comes
// down first.
inline LayerId paintedLayer(ToolContext &context)
{
    CQXImageManager &images = context.engine.images;
    images.FixFloatLayerAutoUpdate(context.page);
    const LayerId target = images.GetPageTargetLayer(context.page).layer;
    if (target == LayerId::None)
        throw Failure{EngineError::NoLayers};
    if (!images.GetLayerInfo(target).visible)
        throw Failure{EngineError::LayerHidden};
    Need(images.GrowLayerToCanvas(target));
    return target;
}

// With Shift, lines keep to 45° and boxes have equal sides.
inline QPointF constrained(QPointF from, QPointF to, bool line)
{
    const QPointF way = to - from;
    if (line) {
        const double length = std::hypot(way.x(), way.y()),
                     angle = std::round(std::atan2(way.y(), way.x()) / (M_PI / 4)) * (M_PI / 4);
        return from + QPointF(std::cos(angle), std::sin(angle)) * length;
    }
    const double side = std::max(std::abs(way.x()), std::abs(way.y()));
    return from + QPointF(std::copysign(side, way.x()), std::copysign(side, way.y()));
}

} // namespace engine
