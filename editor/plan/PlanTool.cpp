/*
 * Draws walls and measured polygons point by point. The first press creates the object under
 * construction and opens the length window; after that, moves shift the last point, and presses, a
 * drag or typed lengths fix it. While drawing, m_points holds the fixed points and one that
 * follows the pointer, and m_given holds a length for each side between them, so both lists must
 * change together. Finish drops the moving point, lets the subclass exchange the object and places
 * it. Points are in board units, typed lengths in millimetres on paper, ten units each.
 */
#include "editor/plan/PlanTool.h"

#include "common/Look.h"
#include "editor/document/MultiDoc.h"
#include "editor/drawobj/DrawRect.h"
#include "editor/drawobj/HousingObj.h"
#include "editor/drawobj/LengthText.h"
#include "editor/drawobj/MeasurePoly.h"
#include "editor/drawobj/StoredValues.h"
#include "editor/drawobj/StyledPen.h"
#include "editor/image/PlanScale.h"
#include "editor/plan/PlanDialogs.h"
#include "editor/view/DrawView.h"

#include <QKeyEvent>
#include <QPainter>

#include <cmath>

using namespace Qt::StringLiterals;

namespace {
constexpr double dragPixels = 3;  // a shorter drag is a click
constexpr double closePixels = 8; // around the first point
} // namespace

CPlanTool::~CPlanTool()
{
    // Deleted at once and not later, because the window's connections call back into this tool.
    delete m_dialog;
}

// ---- Points

void CPlanTool::Begin(CDrawView &view, QPointF at)
{
    std::unique_ptr<CDrawObj> object = MakeObject(view, ToPlace(at));
    object->SetScaleDenominator(PlanScaleAt(*view.GetDocument(), ToPlace(at)));
    // The first is fixed, the second follows the pointer. The 0 below stands for a side whose
    // length was not typed.
    m_points = {at, at};
    m_given = {0};
    // Must come before OpenDialog, which reads the scale from the object under construction.
    view.SetUnderConstruction(std::move(object));
    OpenDialog(view);
    Show(view);
}

double CPlanTool::TypedLength() const
{
    return m_dialog ? m_dialog->GetLength() : 0;
}

// A typed length lies in the direction of the point that the pointer catches on, from the last point on; Shift keeps
// to steps of 15 degrees.
QPointF CPlanTool::PointFor(const CDrawView &view, const ToolEvent &event) const
{
    // From millimetres on paper to board units: 3640 typed at 1:100 is 36.4 mm and so 364 units.
    // Before the first point there is no side to measure.
    const double length = m_points.size() < 2 ? 0 : TypedLength() * 10;
    // The last point is the moving one, so the side starts at the one before it. With no points
    // yet, value() gives (0, 0), which is not used.
    const QPointF from = m_points.value(m_points.size() - 2);
    QPoint caught = m_points.isEmpty() || IsBox() ? view.SnapPoint(event.at) : view.SnapPoint(event.at, ToPlace(from));
    const bool byAngle = event.modifiers & Qt::ShiftModifier;
    // Other walls come before the grid, on which typed lengths seldom end.
    if (length == 0)
        if (const auto wall = view.CatchWall(event.at,
                                             m_points.size() < 2 || IsBox() ? std::nullopt : std::optional(from)))
            return wall->at;
    if (m_points.isEmpty())
        return caught;
    // Caught on its own start, the side would have no direction for the typed length, so the bare
    // pointer position gives it.
    if (length > 0 && caught == ToPlace(from))
        caught = event.at; // too near to catch on anything else
    if (IsBox()) {
        // The number gives the size and the pointer the direction: 364 typed with -20 drawn
        // becomes -364. Without a number the drawn size stays.
        const auto typed = [](double size, double drawn) { return size > 0 ? std::copysign(size, drawn) : drawn; };
        const QPointF by = caught - from;
        // Width comes first, then depth. Until m_width is fixed, the number sets x and y follows
        // the pointer; afterwards x stays at m_width and the number sets y.
        return from + QPointF(typed(m_width > 0 ? m_width : length, by.x()), typed(m_width > 0 ? length : 0, by.y()));
    }
    if (byAngle)
        caught = SnapPointToAngleStep(caught, ToPlace(from));
    constexpr int unsteady = 3; // pixels that a hand is off, which would show in a long wall
    QLineF side(from,
                length > 0 ? StraightFrom(from, caught, unsteady * view.UnitsPerPixel()) : StraightFrom(from, caught));
    // Moves only the far end along the same direction. A side without length has no direction to
    // keep.
    if (length > 0 && side.length() > 0)
        side.setLength(length);
    return side.p2();
}

void CPlanTool::OnLButtonDown(CDrawView &view, const ToolEvent &event)
{
    // m_down lets OnLButtonUp tell a drag from a click. m_pointer is kept for typed input, which
    // brings no pointer position of its own.
    m_down = event.client;
    m_pointer = event;
    if (!m_points.isEmpty())
        return Fix(view, event);
    view.ClearSelection(); // it may be what is caught
    Begin(view, PointFor(view, event));
}

void CPlanTool::Fix(CDrawView &view, const ToolEvent &event)
{
    // The first point is hit within 8 pixels or when snapping leads to it, so closing also works
    // from further off on a coarse grid.
    const bool onFirst = QLineF(event.client, view.DocToClient(ToPlace(m_points.first()))).length() <= closePixels ||
                         view.SnapPoint(event.at) == ToPlace(m_points.first());
    // More than 3 entries means at least three fixed corners beside the moving point.
    if (CanClose() && m_points.size() > 3 && onFirst) {
        Finish(view, true);
        return;
    }
    const QPointF at = PointFor(view, event);
    // A side without extent is ignored silently, as CheckLength, which shows the message, is asked
    // only afterwards.
    if (!IsSide(m_points[m_points.size() - 2], at) || !m_dialog->CheckLength())
        return;
    // The moving point becomes fixed with its length, and a new one starts at the same place with
    // nothing given.
    m_points.last() = at;
    m_given.last() = TypedLength();
    m_points.append(at);
    m_given.append(0);
    // After a click the number stays and also counts for the next side, until it is typed over.
    // FixTyped clears it instead.
    m_dialog->SelectLength();
    m_pointer = event;
    // The moving point is counted too: with a limit of 2, the drawing ends once the list has 3
    // entries.
    if (m_points.size() > MostPoints())
        Finish(view, false);
    else
        Show(view);
}

void CPlanTool::OnMouseMove(CDrawView &view, const ToolEvent &event)
{
    if (m_points.isEmpty())
        return;
    m_pointer = event;
    m_points.last() = PointFor(view, event);
    m_given.last() = TypedLength();
    Show(view);
}

// The side lies where the pointer shows it. The next length is a new one.
void CPlanTool::FixTyped(CDrawView &view)
{
    const qsizetype before = m_points.size();
    // The first Return on a room only stores the width and empties the field for the depth; no
    // point is fixed yet. Moving to the stored pointer position redraws the room with it.
    if (IsBox() && m_width == 0) {
        if (!m_dialog->CheckLength())
            return;
        m_width = TypedLength() * 10;
        m_dialog->ClearLength();
        return OnMouseMove(view, m_pointer);
    }
    Fix(view, m_pointer);
    // Fix may have refused the side or finished the drawing, which clears the points and the
    // window. Only an added point means that the number is used up and the drawing goes on.
    if (m_dialog && m_points.size() > before) {
        m_dialog->ClearLength();
        OnMouseMove(view, m_pointer);
    }
}

void CPlanTool::OnLButtonUp(CDrawView &view, const ToolEvent &event)
{
    // Two entries mean that only the first point is fixed, so press, drag and release draw the
    // first side in one go. A movement of (2, 1) adds up to 3 pixels and is still a click; (2, 2)
    // is a drag.
    if (m_points.size() == 2 && (event.client - m_down).manhattanLength() > dragPixels)
        Fix(view, event);
}

void CPlanTool::RemoveLast(CDrawView &view)
{
    // Only the first point is fixed, so taking it back leaves nothing to draw.
    if (m_points.size() <= 2) {
        OnCancel(view);
        view.Tools().SetCurrent(ToolId::Select);
        return;
    }
    m_points.remove(m_points.size() - 2); // the last one follows the pointer
    // With points A, B and the moving M, B goes and so does the length of A to B; what remains
    // belongs to A to M.
    m_given.remove(m_given.size() - 2);
    Show(view);
}

void CPlanTool::Show(CDrawView &view)
{
    if (CDrawObj *object = view.GetUnderConstruction())
        ShowPoints(*object);
    view.viewport()->update();
}

// ---- The end

void CPlanTool::OnLButtonDblClk(CDrawView &view, const ToolEvent &)
{
    if (!m_points.isEmpty())
        Finish(view, false);
}

bool CPlanTool::TakePointBack(CDrawView &view)
{
    if (m_points.isEmpty())
        return false;
    RemoveLast(view);
    return true;
}

bool CPlanTool::OnKeyDown(CDrawView &view, QKeyEvent &event)
{
    if (m_points.isEmpty())
        return false;
    // Return fixes a side while a length is typed or a room's width is set, otherwise it ends the
    // drawing. The window is asked before Backspace is handled, so digits are removed first and
    // points only when the field is empty.
    if (event.key() == Qt::Key_Return || event.key() == Qt::Key_Enter)
        TypedLength() > 0 || m_width > 0 ? FixTyped(view) : Finish(view, false);
    else if (m_dialog && m_dialog->TakeKey(event))
        OnMouseMove(view, m_pointer); // the side grows with the number
    else if (event.key() == Qt::Key_Backspace)
        RemoveLast(view);
    else
        return false;
    return true;
}

void CPlanTool::Finish(CDrawView &view, bool close)
{
    // The moving point does not count.
    if (m_points.size() - 1 < LeastPoints())
        return; // the drawing goes on
    m_points.removeLast();
    m_given.removeLast();
    // The first corner is repeated at the end to mark the closed form. No length is added for that
    // last side.
    if (close)
        m_points.append(m_points.first());
    CDrawObj *object = view.GetUnderConstruction();
    // Taken now, because Forget empties the points.
    const QPoint at = ToPlace(m_points.last());
    if (object) {
        ShowPoints(*object);
        // A null result keeps the object as it was drawn.
        if (std::unique_ptr<CDrawObj> other = Finished(*object))
            view.SetUnderConstruction(std::move(other));
    }
    // Comes before placing and changing the tool, so that OnEndEditing would find no points and
    // not finish a second time.
    Forget();
    view.PlaceUnderConstruction(at);
    view.Tools().SetCurrent(ToolId::Select);
}

void CPlanTool::OnEndEditing(CDrawView &view)
{
    if (!m_points.isEmpty())
        Finish(view, false);
}

void CPlanTool::OnCancel(CDrawView &view)
{
    Forget();
    view.SetUnderConstruction(nullptr);
}

void CPlanTool::Forget()
{
    m_points.clear();
    m_given.clear();
    m_width = 0;
    if (m_dialog)
        m_dialog->deleteLater();
    m_dialog = nullptr;
}

void CPlanTool::OpenDialog(CDrawView &view)
{
    const CDrawObj *object = view.GetUnderConstruction();
    m_dialog = CMeasurePolyDlg::OpenBeside(view, CMeasurePolyDlg::Mode::SideLength, object->GetScaleDenominator());
    QObject::connect(m_dialog, &CMeasurePolyDlg::lengthEntered, &view, [this, &view] { FixTyped(view); });
    // Accepting hides the window, so with too few points it is shown again and the drawing goes
    // on. Any other result gives up the drawing.
    QObject::connect(m_dialog, &QDialog::finished, &view, [this, &view](int result) {
        if (result == QDialog::Accepted && m_points.size() - 1 >= LeastPoints()) {
            Finish(view, false);
        } else if (result == QDialog::Accepted) {
            m_dialog->show(); // too early
        } else {
            view.Tools().Cancel();
            view.Tools().SetCurrent(ToolId::Select);
        }
    });
}

QString CPlanTool::GetPrompt() const
{
    return u"クリックで点を追加、数字とEnterで長さを指定、ダブルクリックで終了"_s;
}

// ---- Polygons with the lengths of their sides

std::unique_ptr<CDrawObj> CMeasurePolyTool::MakeObject(CDrawView &view, QPoint at) const
{
    auto figure = std::make_unique<CMeasurePoly>(Rect(at, {0, 0}), view.GetDocument());
    figure->InitDefaults(view.GetBoard().DefaultAttributes());
    return figure;
}

void CMeasurePolyTool::ShowPoints(CDrawObj &object) const
{
    auto &figure = static_cast<CMeasurePoly &>(object);
    QList<QPointF> corners = Points();
    // A repeated first corner only says that the figure is closed; the Close flag below draws that
    // side.
    if (corners.size() > 3 && corners.first() == corners.last())
        corners.removeLast();
    std::vector<CPathDiagram::Point> path;
    for (const QPointF &corner : std::as_const(corners)) {
        const QPointF at = ToPlace(corner); // its sides keep what was typed
        path.push_back({at.x(), at.y(), path.empty() ? CPathDiagram::MoveTo : CPathDiagram::LineTo});
    }
    // From three corners on the figure is shown closed, even while the last one still moves.
    if (path.size() > 2)
        path.back().type |= CPathDiagram::Close;
    figure.SetPath(CPathDiagram(std::move(path)));
    // The list is made anew on each call, so all the given lengths are set again. A closed figure
    // of four corners has 4 sides but only 3 given lengths.
    figure.GetMeasureInfo().sides = QList<CSideInfo>(corners.size());
    for (int side = 0; side < GivenLengths().size(); ++side)
        figure.SetGivenLength(side, GivenLengths()[side]);
}

std::unique_ptr<CDrawObj> CMeasurePolyTool::Finished(const CDrawObj &drawn) const
{
    return static_cast<const CMeasurePoly &>(drawn).ConvertToShape(drawn.GetDocument());
}

// ---- Walls

std::unique_ptr<CDrawObj> CHousingTool::MakeObject(CDrawView &view, QPoint at) const
{
    auto wall = std::make_unique<CHousingObj>(Rect(at, {0, 0}), view.GetDocument());
    wall->SetKindWord(quint16(m_form));
    wall->InitDefaults(view.GetBoard().DefaultAttributes());
    // Set after the defaults, so that the tool's own thickness is the last one set.
    wall->SetWallThickness(m_thickness);
    return wall;
}

void CHousingTool::ShowPoints(CDrawObj &object) const
{
    static_cast<CHousingObj &>(object).SetWallPoints(Points());
}

QString CHousingTool::GetPrompt() const
{
    return m_form == CHousingObj::Continuous ? CPlanTool::GetPrompt()
           : m_form == CHousingObj::Curved   ? u"始点、終点、通過点の順にクリック"_s
           : m_form == CHousingObj::AroundRoom
               ? u"部屋の角から向かいの角までドラッグ、数字とEnterで幅、奥行の順に指定"_s
               : u"始点から終点までドラッグ、数字とEnterで長さを指定"_s;
}

int CHousingTool::MostPoints() const
{
    // A curve takes start, end and a point between; a room takes two opposite corners, like the
    // two ends of a single wall.
    return m_form == CHousingObj::Continuous ? 1000 : m_form == CHousingObj::Curved ? 3 : 2;
}

bool CHousingTool::CanClose() const
{
    return m_form == CHousingObj::Continuous;
}

bool CHousingTool::IsBox() const
{
    return m_form == CHousingObj::AroundRoom;
}

void CHousingTool::Paint(QPainter &painter, const CDrawView &view) const
{
    const CDrawObj *wall = view.GetUnderConstruction();
    if (Points().size() < 2 || !wall)
        return;
    // Only the side being drawn gets a label, from the last fixed point to the moving one.
    const QPointF from = Points()[Points().size() - 2], to = Points().last();
    QList<QLineF> sides{{from, to}};
    if (IsBox())
        sides = {{from, QPointF(to.x(), from.y())}, {from, QPointF(from.x(), to.y())}};
    QFont font = painter.font();
    font.setBold(true);
    painter.setFont(font);
    const QFontMetricsF metrics(font);
    for (const QLineF &side : std::as_const(sides)) {
        if (side.length() == 0)
            continue;
        const QString text = FormatLength(side.length(), wall->GetScaleDenominator()) + u" mm"_s;
        const QPointF middle = view.DocToClient(side.center().toPoint());
        const QSizeF size(metrics.horizontalAdvance(text) + 12, metrics.height() + 4);
        constexpr double away = 18; // pixels from the wall
        const bool upright = std::abs(side.dy()) > std::abs(side.dx());
        // Labels stand to the left of upright sides and above level ones. For upright sides half
        // the width is added, so that a long text does not reach over the wall.
        const QPointF centre = middle - (upright ? QPointF(away + size.width() / 2, 0) : QPointF(0, away));
        const QRectF box(centre - QPointF(size.width() / 2, size.height() / 2), size);
        painter.setPen(Qt::NoPen);
        painter.setBrush(lookColours().accent);
        painter.drawRoundedRect(box, 3, 3);
        painter.setPen(Qt::white);
        painter.drawText(box, Qt::AlignCenter, text);
    }
}

// A room has two directions.
bool CHousingTool::IsSide(QPointF from, QPointF to) const
{
    // Both extents are needed there: from (0, 0) to (100, 0) is a side for other walls but no
    // room.
    return m_form == CHousingObj::AroundRoom ? from.x() != to.x() && from.y() != to.y() : from != to;
}
