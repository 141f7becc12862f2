/*
 * Builds a dimension line click by click: two ends of the measured line, the side for its
 * dimension lines, then further points until Enter or the dialog ends it. Mouse events become
 * points; settled ones collect in m_points, and Show copies them, with the one under the cursor,
 * into the line that the view holds under construction. GoTo changes step, dialog mode and status
 * text together. That line and m_dialog belong to the time between the first click and Finish or
 * OnCancel, which both call Forget, so nothing may reach for them in Step::Start.
 */
#include "editor/plan/MeasureLineTool.h"

#include "common/Look.h"
#include "editor/document/MultiDoc.h"
#include "editor/drawobj/StoredValues.h"
#include "editor/drawobj/StyledPen.h"
#include "editor/image/PlanScale.h"
#include "editor/plan/PlanDialogs.h"
#include "editor/view/DrawView.h"

#include <QKeyEvent>
#include <QPainter>

using namespace Qt::StringLiterals;

namespace {

constexpr double dragPixels = 3, markRadius = 4;

CMeasureLine *lineOf(const CDrawView &view)
{
    // The cast is unchecked: it relies on the view holding the line that the first click put
    // there.
    return static_cast<CMeasureLine *>(view.GetUnderConstruction());
}

} // namespace

CMeasureLineTool::~CMeasureLineTool()
{
    delete m_dialog;
}

// On a corner or end of an object the point belongs to that object.
CMeasureLine::Point CMeasureLineTool::PointFor(const CDrawView &view, const ToolEvent &event) const
{
    CMeasureLine::Point point;
    if (const auto corner = view.CatchEnd(event.at,
                                          m_step == Step::End ? std::optional(m_points.front().at) : std::nullopt)) {
        constexpr double level = 3; // pixels by which a hand is off
        const bool isSpot = corner->object == -1 && m_step == Step::End;
        // A spot without an object is straightened against the first point. The tolerance is in
        // pixels, so at 4 units per pixel it is 12 units. Corners of objects are taken exactly.
        point.at = isSpot ? StraightFrom(m_points.front().at, corner->at, level * view.UnitsPerPixel()) : corner->at;
        point.objectId = corner->object;
        return point;
    }
    const QPoint at = view.SnapPoint(event.at);
    const bool byAngle = m_step == Step::End && event.modifiers & Qt::ShiftModifier;
    point.at = byAngle ? SnapPointToAngleStep(at, ToPlace(m_points.front().at)) : at;
    return point;
}

// A spot on a wall is level with what is measured from there.
void CMeasureLineTool::LevelFirst(const CDrawView &view, const CMeasureLine::Point &end)
{
    // Caught anew from m_start, the raw first click, so that shifts do not add up while the mouse
    // moves. Only the place changes; the point keeps its objectId.
    if (const auto caught = m_step == Step::End ? view.CatchEnd(m_start, end.at) : std::nullopt)
        m_points.front().at = caught->at;
}

void CMeasureLineTool::OnLButtonDown(CDrawView &view, const ToolEvent &event)
{
    m_down = event.client;
    if (m_step == Step::Start)
        view.ClearSelection(); // it may be what is measured
    const CMeasureLine::Point point = PointFor(view, event);
    switch (m_step) {
    case Step::Start: {
        auto line = std::make_unique<CMeasureLine>(Rect(ToPlace(point.at), {0, 0}), view.GetDocument());
        line->InitDefaults(view.GetBoard().DefaultAttributes());
        line->SetScaleDenominator(PlanScaleAt(*view.GetDocument(), ToPlace(point.at)));
        m_dialog = CMeasurePolyDlg::OpenBeside(view, CMeasurePolyDlg::Mode::BaseLine, line->GetScaleDenominator());
        QObject::connect(m_dialog, &QDialog::finished, &view, [this, &view](int result) {
            if (result == QDialog::Accepted) {
                Finish(view);
            } else {
                OnCancel(view);
                view.Tools().SetCurrent(ToolId::Select);
            }
        });
        // Line, dialog and first point must all be set before GoTo, which uses the dialog and
        // shows the points in the line.
        view.SetUnderConstruction(std::move(line));
        m_points = {point};
        m_start = event.at;
        GoTo(view, Step::End);
        break;
    }
    case Step::End:
        // Two ends on one spot give no length, so the click is dropped and the step stays.
        if (point.at == m_points.front().at)
            break;
        LevelFirst(view, point);
        m_points.push_back(point);
        GoTo(view, Step::Side);
        break;
    case Step::Side:
        // This click adds no point; the side was already set by PlaceLines as the mouse moved.
        GoTo(view, Step::Points);
        break;
    case Step::Points:
        m_points.push_back(point);
        Show(view);
        break;
    }
}

void CMeasureLineTool::OnMouseMove(CDrawView &view, const ToolEvent &event)
{
    const CMeasureLine::Point point = PointFor(view, event);
    m_caught = point.objectId != -1 && m_step != Step::Side ? std::optional(point.at) : std::nullopt;
    if (m_step == Step::Side)
        lineOf(view)->PlaceLines(event.at, true);
    else if (m_step != Step::Start) {
        LevelFirst(view, point);
        Show(view, &point);
    }
    view.viewport()->update();
}

// The measured line may also be drawn in one drag.
void CMeasureLineTool::OnLButtonUp(CDrawView &view, const ToolEvent &event)
{
    // The press has already led from Start to End, so a release more than 3 pixels away, say 2
    // across and 2 down, acts as the second click. After a plain click the tool waits for another.
    if (m_step == Step::End && (event.client - m_down).manhattanLength() > dragPixels)
        OnLButtonDown(view, event);
}

void CMeasureLineTool::GoTo(CDrawView &view, Step step)
{
    // Indexed by the value of Step, so the entries must keep its order.
    constexpr CMeasurePolyDlg::Mode modes[] = {CMeasurePolyDlg::Mode::BaseLine, CMeasurePolyDlg::Mode::BaseLine,
                                               CMeasurePolyDlg::Mode::LineSide, CMeasurePolyDlg::Mode::MeasuredPoints};
    m_step = step;
    m_dialog->SetMode(modes[int(step)]);
    emit view.statusText(GetPrompt());
    Show(view);
}

void CMeasureLineTool::Show(CDrawView &view, const CMeasureLine::Point *moving)
{
    std::vector<CMeasureLine::Point> points = m_points;
    if (moving)
        points.push_back(*moving);
    lineOf(view)->SetPoints(std::move(points));
    view.viewport()->update();
}

// Undoes one stage per call. With four points in Step::Points, two calls leave two points, the
// third returns to Side, the fourth drops the second end, and the fifth gives up the line.
bool CMeasureLineTool::TakePointBack(CDrawView &view)
{
    if (m_step == Step::Start)
        return false;
    if (m_step == Step::Points && m_points.size() > 2) {
        m_points.pop_back();
        Show(view);
    } else if (m_step == Step::Points) {
        GoTo(view, Step::Side);
    } else if (m_step == Step::Side) {
        m_points.pop_back();
        GoTo(view, Step::End);
    } else {
        OnCancel(view);
        view.Tools().SetCurrent(ToolId::Select);
    }
    return true;
}

bool CMeasureLineTool::OnKeyDown(CDrawView &view, QKeyEvent &event)
{
    if (event.key() != Qt::Key_Return && event.key() != Qt::Key_Enter)
        return false;
    Finish(view);
    return true;
}

void CMeasureLineTool::Finish(CDrawView &view)
{
    if (m_points.size() < 2)
        return;
    // Shown once more without the point under the cursor, which the last mouse move may have left
    // in the line.
    Show(view);
    // Read before Forget empties m_points.
    const QPoint at = ToPlace(m_points.back().at);
    Forget();
    view.PlaceUnderConstruction(at);
    view.Tools().SetCurrent(ToolId::Select);
}

void CMeasureLineTool::OnCancel(CDrawView &view)
{
    Forget();
    view.SetUnderConstruction(nullptr);
}

void CMeasureLineTool::Forget()
{
    m_step = Step::Start;
    m_points.clear();
    m_caught.reset();
    if (m_dialog)
        m_dialog->deleteLater();
    m_dialog = nullptr;
}

QString CMeasureLineTool::GetPrompt() const
{
    return m_step == Step::Side     ? u"寸法線の描画方向を指定してください"_s
           : m_step == Step::Points ? u"寸法ポイントを指定してください"_s
                                    : u"基準線となる２点を入力してください"_s;
}

void CMeasureLineTool::Paint(QPainter &painter, const CDrawView &view) const
{
    if (!m_caught)
        return;
    painter.setPen(lookColours().accent);
    painter.setBrush(lookColours().accent);
    painter.drawEllipse(view.DocToClient(ToPlace(*m_caught)), markRadius, markRadius);
}
