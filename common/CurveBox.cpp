/*
 * Edits tone curves, one per channel, by dragging points in a square graph or typing a point's two
 * numbers. The graph works on a copy of the shown channel's points, kept in order of x with no x
 * used twice, while the box keeps the curves of its channels. The graph's chosen signal refreshes
 * the number fields; its changed signal makes the box store the points and report the edit. Curves
 * also go in and out as text.
 */
#include "common/CurveBox.h"

#include "common/DialogParts.h"
#include "common/Look.h"
#include "common/NumEdit.h"
#include "imaging/filters/Adjust.h"
#include "platform/Each.h"
#include "platform/Language.h"

#include <QComboBox>
#include <QGridLayout>
#include <QLabel>
#include <QLineEdit>
#include <QMouseEvent>
#include <QPainter>
#include <QPainterPath>

using namespace Qt::StringLiterals;

namespace {

constexpr int top = 255; // the highest value
constexpr int scale = 12, gap = 4, reach = 8, outside = 24;
constexpr int side = 256, knob = 5; // the frame, and half a point outside it

} // namespace

// ---- The graph

CurveView::CurveView()
{
    // 256 + 12 + 4 + 5 makes 277 each way. The scales lie left of and below the frame; the 5 on
    // the other two sides keep points on the edge from being cut off.
    setFixedSize(side + scale + gap + knob, side + scale + gap + knob);
    setFocusPolicy(Qt::StrongFocus);
    setCursor(Qt::CrossCursor);
}

QRect CurveView::Frame() const
{
    return {scale + gap, knob, side, side};
}

// The frame is 256 pixels wide for the values 0 to 255, so one step is one pixel. Widget y grows
// downwards and values grow upwards: (128, 0) lands at (144, 260).
QPointF CurveView::ToWidget(QPointF value) const
{
    const QRect frame = Frame();
    return {frame.left() + value.x() * (side - 1) / top, frame.bottom() - value.y() * (side - 1) / top};
}

// The reverse of ToWidget. Positions outside the frame give values outside 0 to 255, so callers
// must clamp them or check the frame.
QPointF CurveView::ToValue(QPointF at) const
{
    const QRect frame = Frame();
    return {(at.x() - frame.left()) * top / (side - 1), (frame.bottom() - at.y()) * top / (side - 1)};
}

// Emits chosen but not changed: loading a curve is no edit. The current point may have been beyond
// the end of a shorter list, so it is pulled back.
void CurveView::SetPoints(const QList<QPoint> &points)
{
    m_points = points;
    m_current = std::min(m_current, int(points.size()) - 1);
    update();
    emit chosen();
}

void CurveView::SetLevels(const QList<quint64> &levels)
{
    m_levels = levels;
    update();
}

void CurveView::MoveCurrent(QPoint value)
{
    // A point stays at least one step from its neighbours: between points at 100 and 140 it can go
    // from 101 to 139. This keeps the x values distinct and in order, on which inserting and this
    // clamp itself rely. The first and last points are free on their outer side.
    const int low = m_current ? m_points[m_current - 1].x() + 1 : 0;
    const int high = m_current + 1 < m_points.size() ? m_points[m_current + 1].x() - 1 : top;
    const QPoint now(std::clamp(value.x(), low, high), std::clamp(value.y(), 0, top));
    if (now == m_points[m_current])
        return;
    m_points[m_current] = now;
    update();
    emit chosen();
    emit changed();
}

void CurveView::Remove(int point)
{
    // A curve needs two points.
    if (m_points.size() <= 2)
        return;
    m_points.removeAt(point);
    // The following point becomes current, or the new last one if there is none.
    m_current = std::min(point, int(m_points.size()) - 1);
    update();
    emit chosen();
    emit changed();
}

void CurveView::paintEvent(QPaintEvent *)
{
    const LookColours &colours = lookColours();
    const QRect frame = Frame();
    QPainter painter(this);
    QLinearGradient across(frame.topLeft(), frame.topRight()), up(frame.bottomLeft(), frame.topLeft());
    for (QLinearGradient *shade : {&across, &up}) {
        shade->setColorAt(0, Qt::black);
        shade->setColorAt(1, Qt::white);
    }
    painter.setPen(colours.line);
    painter.setBrush(across);
    painter.drawRect(frame.left(), frame.bottom() + gap, side - 1, scale - 2);
    painter.setBrush(up);
    painter.drawRect(0, frame.top(), scale - 2, side - 1);
    painter.setBrush(colours.panel);
    painter.drawRect(frame.adjusted(0, 0, -1, -1));

    if (!m_levels.isEmpty()) {
        // At least 1, so that counts of nothing but zeros do not divide by zero.
        const quint64 peak = std::max<quint64>(1, *std::ranges::max_element(m_levels));
        QColor bars = colours.softText;
        bars.setAlpha(60);
        for (int i = 0; i < m_levels.size() && i < side; ++i) {
            // The highest count gets 254 pixels, and half of it gets 127.
            const int height = int(double(m_levels[i]) * (side - 2) / double(peak));
            painter.fillRect(frame.left() + i, frame.bottom() - height, 1, height, bars);
        }
    }
    painter.setPen(colours.line);
    for (int i = 1; i < 4; ++i) {
        painter.drawLine(frame.left() + side * i / 4, frame.top(), frame.left() + side * i / 4, frame.bottom());
        painter.drawLine(frame.left(), frame.top() + side * i / 4, frame.right(), frame.top() + side * i / 4);
    }
    painter.setRenderHint(QPainter::Antialiasing);
    painter.setPen(QPen(colours.softText, 1, Qt::DashLine));
    painter.drawLine(ToWidget({0, 0}), ToWidget({double(top), double(top)}));

    const adjust::Curve curve = adjust::smooth(Each<std::vector<std::pair<double, double>>>(
        m_points, [](const QPoint &point) { return std::pair(point.x(), point.y()); }));
    // Clamped, so the line stays in the frame whatever the smoothed curve gives between the
    // points.
    QPainterPath path(ToWidget({0, std::clamp(curve(0), 0.0, double(top))}));
    for (int x = 1; x <= top; ++x)
        path.lineTo(ToWidget({double(x), std::clamp(curve(x), 0.0, double(top))}));
    painter.setBrush(Qt::NoBrush);
    painter.setPen(QPen(colours.accent, 2));
    painter.drawPath(path);
    for (int i = 0; i < m_points.size(); ++i) {
        painter.setPen(QPen(colours.accent, 1.5));
        painter.setBrush(i == m_current ? colours.accent : QColor(Qt::white));
        painter.drawEllipse(ToWidget(m_points[i]), 4, 4);
    }
}

// Takes hold of a point close to the press or, failing that, adds one there; either way the drag
// goes on with that point.
void CurveView::mousePressEvent(QMouseEvent *event)
{
    if (event->button() != Qt::LeftButton)
        return;
    const QPointF at = event->position();
    // The distances across and down are added: 5 right and 3 down is still a hit, 5 and 4 is not.
    const auto near = std::ranges::find_if(
        m_points, [&](const QPoint &point) { return (ToWidget(point) - at).manhattanLength() <= reach; });
    m_dragging = true;
    if (near != m_points.end()) {
        m_current = int(near - m_points.begin());
        update();
        return emit chosen();
    }
    const QPoint value = ToValue(at).toPoint();
    const auto next = std::ranges::find_if(m_points, [&](const QPoint &point) { return point.x() >= value.x(); });
    // A second point at the same x would break the order, so a press in a point's column, but out
    // of its reach, adds nothing.
    if (!Frame().contains(at.toPoint()) || (next != m_points.end() && next->x() == value.x())) {
        m_dragging = false;
        return;
    }
    // Inserted before the first point further right: with points at 0 and 255, a press at 100
    // becomes number 1. The index is taken first, because inserting invalidates the iterator.
    m_current = int(next - m_points.begin());
    m_points.insert(m_current, value);
    update();
    emit chosen();
    emit changed();
}

void CurveView::mouseMoveEvent(QMouseEvent *event)
{
    if (!m_dragging)
        return;
    // The two end points cannot be dragged away; MoveCurrent holds them at the frame instead.
    const bool inner = m_current > 0 && m_current + 1 < m_points.size();
    if (inner && !Frame().adjusted(-outside, -outside, outside, outside).contains(event->pos())) {
        // Ends the drag before the removal, or the next move would pull along the neighbour that
        // becomes current.
        m_dragging = false;
        return Remove(m_current);
    }
    MoveCurrent(ToValue(event->position()).toPoint());
}

void CurveView::keyPressEvent(QKeyEvent *event)
{
    const QPoint at = m_points[m_current];
    switch (event->key()) {
    case Qt::Key_Left:
        return MoveCurrent(at - QPoint(1, 0));
    case Qt::Key_Right:
        return MoveCurrent(at + QPoint(1, 0));
    case Qt::Key_Up:
        return MoveCurrent(at + QPoint(0, 1));
    case Qt::Key_Down:
        return MoveCurrent(at - QPoint(0, 1));
    case Qt::Key_Delete:
    case Qt::Key_Backspace:
        // The end points stay here too, as when dragging.
        if (m_current > 0 && m_current + 1 < m_points.size())
            Remove(m_current);
        return;
    default:
        QWidget::keyPressEvent(event);
    }
}

// ---- With its channels and numbers

CurveBox::CurveBox()
    : m_view(new CurveView), m_channels(new QComboBox), m_in(new CNumEdit({0, top})), m_out(new CNumEdit({0, top}))
{
    auto *grid = new QGridLayout;
    grid->setHorizontalSpacing(Space::rows);
    grid->setVerticalSpacing(Space::rows);
    const std::pair<QString, QWidget *> rows[] = {{InLanguage(u"チャンネル(&C):", u"&Channel:"), m_channels},
                                                  {InLanguage(u"入力(&N):", u"I&nput:"), m_in},
                                                  {InLanguage(u"出力(&U):", u"O&utput:"), m_out}};
    for (const auto &[text, field] : rows) {
        // The label opens a new row, so its field belongs in rowCount() - 1.
        grid->addWidget(MakeLabel(text, field), grid->rowCount(), 0);
        grid->addWidget(field, grid->rowCount() - 1, 1, field == m_channels ? Qt::Alignment() : Qt::AlignLeft);
    }
    for (CNumEdit *field : {m_in, m_out}) {
        connect(field->findChild<QLineEdit *>(), &QLineEdit::textChanged, this, [this] {
            // While a field is empty or out of range the point stays where it is; it moves once
            // both numbers are good.
            if (!m_filling && m_in->CheckWindowText() == CNumEdit::Check::Good &&
                m_out->CheckWindowText() == CNumEdit::Check::Good)
                m_view->MoveCurrent({m_in->GetInt(), m_out->GetInt()});
        });
    }
    auto *hint = new QLabel(
        InLanguage(u"線をドラッグすると、点を追加できます。\n点を枠の外へドラッグすると、削除できます。",
                   u"Drag the line to add a point.\nDrag a point out to remove it."));
    hint->setForegroundRole(QPalette::PlaceholderText);
    grid->addWidget(hint, grid->rowCount(), 0, 1, 2);
    grid->setRowStretch(grid->rowCount(), 1);
    InRow(this, {{m_view, 0, Qt::AlignTop}, {grid, 1}}, Space::around);
    connect(m_channels, &QComboBox::currentIndexChanged, this, &CurveBox::ShowCurve);
    connect(m_view, &CurveView::chosen, this, [this] {
        const QPoint at = m_view->GetPoints()[m_view->GetCurrent()];
        // Filling a field fires textChanged. Without the flag, the new input would be sent back
        // together with the old output and move the point.
        m_filling = true;
        m_in->SetValue(at.x());
        m_out->SetValue(at.y());
        m_filling = false;
    });
    connect(m_view, &CurveView::changed, this, [this] {
        m_curves[m_channels->currentIndex()] = m_view->GetPoints();
        emit changed();
    });
}

void CurveBox::AddCurve(const QString &name)
{
    // Must come before addItem: the first item becomes current at once, and ShowCurve then looks
    // for its curve.
    m_curves.append(QList<QPoint>{{0, 0}, {top, top}});
    m_channels->addItem(name);
}

void CurveBox::ShowCurve()
{
    const int curve = m_channels->currentIndex();
    // There are four sets of levels, so an index of -1 uses the first and one past the end the
    // last.
    m_view->SetLevels(m_levels[std::clamp(curve, 0, 3)]);
    // With no such curve, the graph keeps the points it has.
    m_view->SetPoints(m_curves.value(curve, m_view->GetPoints()));
}

// Gives "x,y" pairs parted by semicolons; an untouched curve is "0,0;255,255". The index must
// belong to an added curve.
QString CurveBox::GetText(int curve) const
{
    auto points = Each<QStringList>(m_curves[curve],
                                    [&](const QPoint &point) { return u"%1,%2"_s.arg(point.x()).arg(point.y()); });
    return points.join(u';');
}

void CurveBox::SetText(int curve, const QString &text)
{
    // The map sorts by x and lets the last of equal ones win: "200,50;0,0;200,90" becomes (0, 0),
    // (200, 90). Anything that is no number reads as 0.
    QMap<int, int> points;
    for (const QString &pair : text.split(u';', Qt::SkipEmptyParts))
        points[std::clamp(pair.section(u',', 0, 0).toInt(), 0, top)] = std::clamp(pair.section(u',', 1, 1).toInt(), 0,
                                                                                  top);
    QList<QPoint> &values = m_curves[curve];
    values.clear();
    for (const auto &[x, y] : points.asKeyValueRange())
        values += QPoint(x, y);
    // Too few points, as from an empty text, give the straight line that changes nothing.
    if (values.size() < 2)
        values = {{0, 0}, {top, top}};
    // The graph has its own copy, which must follow when this curve is the one on show.
    if (curve == m_channels->currentIndex())
        m_view->SetPoints(values);
    emit changed();
}

void CurveBox::SetLevels(const std::array<QList<quint64>, 4> &levels)
{
    m_levels = levels;
    ShowCurve();
}
