/*
 * Copies a straight line to its sides at signed right-angled distances in board units. Both ways
 * end in copyLine: CreateParallelLines takes count and interval from a dialog, while CParallelTool
 * collects clicked points and turns each into its distance from the line. The sign has the same
 * meaning throughout, as the side comes from across() for the dialog's names, the dashed preview
 * and the copies alike. The tool remembers its line by id and looks it up each time it is needed.
 */
#include "editor/plan/ParallelLines.h"

#include "common/Look.h"
#include "editor/drawobj/DrawRect.h"
#include "editor/plan/PlanDialogs.h"
#include "editor/view/DrawView.h"

#include <QKeyEvent>
#include <QPainter>

using namespace Qt::StringLiterals;

namespace {

constexpr double markRadius = 3; // pixels

QLineF endsOf(const CDrawRect &line)
{
    return {line.GetHandle(Handle::TopLeft), line.GetHandle(Handle::BottomRight)};
}

// To the right of the line, seen from its start.
QPointF across(const QLineF &line)
{
    // Turns the direction by a quarter and makes it one unit long: a line from (0, 0) to (10, 0)
    // gives (0, 1), which is below it, since y runs downwards. The length must not be 0, which the
    // callers check first.
    return QPointF(-line.dy(), line.dx()) / line.length();
}

double distanceOf(const QLineF &line, QPointF point)
{
    // The sign tells the side: for a line from (0, 0) to (10, 0), the point (4, 7) gives 7 and (4,
    // -7) gives -7. How far along the line the point lies makes no difference.
    return line.length() > 0 ? QPointF::dotProduct(point - line.p1(), across(line)) : 0;
}

// Distances are board units; those on the line itself make nothing.
void copyLine(CDrawView &view, const CDrawRect &line, const QList<double> &distances)
{
    const QLineF ends = endsOf(line);
    std::vector<std::unique_ptr<CDrawObj>> copies;
    for (const double distance : distances) {
        const QPointF by = ends.length() > 0 ? across(ends) * distance : QPointF();
        // Shifts that round to no whole unit would lie on the original; lines without length end
        // here too.
        if (by.toPoint().isNull())
            continue;
        const QPoint from = (ends.p1() + by).toPoint(), to = (ends.p2() + by).toPoint();
        std::unique_ptr<CDrawObj> copy = line.CloneForDocument(view.GetDocument());
        copy->SetGroupId(-1);
        copy->SetAngle(0); // the ends say it all
        copy->SetSlantX(0);
        copy->SetSlantY(0);
        copy->SetPosition(Rect(from.x(), from.y(), to.x(), to.y()));
        copies.push_back(std::move(copy));
    }
    if (copies.empty())
        return;
    // The copies are gathered beforehand, so no transaction is opened when there is nothing to
    // add.
    Transaction change(view);
    for (auto &copy : copies)
        view.GetDocument()->Add(std::move(copy));
    change.commit();
}

} // namespace

// Only the first selected object counts. The cast alone is not enough, because the kind has to be
// a line as well.
CDrawRect *LineToCopy(const CDrawView &view)
{
    auto *line = view.GetSelection().isEmpty() ? nullptr : dynamic_cast<CDrawRect *>(view.GetSelection().first());
    return line && line->GetKind() == ObjectKind::Line ? line : nullptr;
}

void CreateParallelLines(CDrawView &view)
{
    const CDrawRect *line = LineToCopy(view);
    if (!line || endsOf(*line).length() == 0)
        return;
    const QPointF side = across(endsOf(*line));
    // The names follow the larger part of the perpendicular. A level line drawn to the right has
    // side (0, 1), so "below" comes first; drawn to the left it has (0, -1) and the names are
    // swapped. The first name must be that of positive distances, as GetInterval counts on it.
    const bool upright = std::abs(side.x()) > std::abs(side.y());
    QStringList sides = upright ? QStringList{u"右側"_s, u"左側"_s} : QStringList{u"下側"_s, u"上側"_s};
    if ((upright ? side.x() : side.y()) < 0)
        std::swap(sides[0], sides[1]);
    CCreateParallelObjDlg dialog(sides, &view);
    if (dialog.exec() != QDialog::Accepted)
        return;
    QList<double> distances;
    // Ten board units make a millimetre: three copies at 5 mm lie at 50, 100 and 150, and at -50,
    // -100 and -150 for the other side.
    for (int i = 1; i <= dialog.GetCount(); ++i)
        distances.append(i * dialog.GetInterval() * 10);
    copyLine(view, *line, distances);
}

void CParallelTool::OnLButtonDown(CDrawView &view, const ToolEvent &event)
{
    m_points.append(view.SnapPoint(event.at));
    view.viewport()->update();
}

bool CParallelTool::OnKeyDown(CDrawView &view, QKeyEvent &event)
{
    if (event.key() != Qt::Key_Return && event.key() != Qt::Key_Enter)
        return false;
    Finish(view);
    return true;
}

void CParallelTool::Finish(CDrawView &view)
{
    // Emptied before the tool changes, so that IsBusy is already false by then.
    const QList<QPoint> points = std::exchange(m_points, {});
    if (const auto *line = dynamic_cast<const CDrawRect *>(view.GetDocument()->FindObject(m_line))) {
        QList<double> distances;
        for (const QPoint &point : points)
            distances.append(distanceOf(endsOf(*line), point));
        copyLine(view, *line, distances);
    }
    view.ClearSelection();
    view.Tools().SetCurrent(ToolId::Select);
}

void CParallelTool::OnCancel(CDrawView &view)
{
    m_points.clear();
    view.viewport()->update();
}

QString CParallelTool::GetPrompt() const
{
    return u"平行線が通る点をクリックし、右クリックで作成します"_s;
}

void CParallelTool::Paint(QPainter &painter, const CDrawView &view) const
{
    const auto *line = m_points.isEmpty() ? nullptr
                                          : dynamic_cast<const CDrawRect *>(view.GetDocument()->FindObject(m_line));
    if (!line)
        return;
    const QLineF ends = endsOf(*line);
    for (const QPoint &point : m_points) {
        if (ends.length() > 0) {
            // The same shift as in copyLine, but not rounded to whole units.
            const QLineF copy = ends.translated(across(ends) * distanceOf(ends, point));
            painter.setPen(QPen(lookColours().accent, 1, Qt::DashLine));
            painter.drawLine(view.DocToClient(copy.p1()), view.DocToClient(copy.p2()));
        }
        painter.setPen(lookColours().accent);
        painter.setBrush(lookColours().accent);
        painter.drawEllipse(view.DocToClient(point), markRadius, markRadius);
    }
}
