#include "editor/drawobj/HousingObj.h"

#include "editor/drawobj/DrawContext.h"
#include "editor/drawobj/EditHost.h"
#include "editor/drawobj/StoredTags.h"
#include "editor/drawobj/StoredValues.h"
#include "editor/drawobj/StyledPen.h"
#include "editor/drawobj/Transaction.h"
#include "platform/Folders.h"
#include "platform/Metafile.h"

#include <QBuffer>
#include <QMutex>
#include <QPainterPathStroker>

using namespace Qt::StringLiterals;

namespace {
const ArchiveClass<CHousingObj> registration("CHousingObj");

constexpr std::array symbolFiles{u"片開き", u"片開き", u"両開き", u"親子", u"引き違い", u"フィックス"};

// The symbol of a door or window, read once. A missing file is looked for again.
Metafile fittingSymbol(quint16 kind)
{
    static QMutex mutex;
    static std::array<Metafile, symbolFiles.size()> symbols;
    if (kind >= symbols.size())
        return {};
    const QMutexLocker lock(&mutex);
    Metafile &symbol = symbols[kind];
    if (symbol.isNull())
        symbol =
            Metafile::load(Folders::data(u"建具/"_s + QString::fromUtf16(symbolFiles[kind]) + u".emf"_s)).value_or({});
    return symbol;
}

// Continues a path along the circle through its end and two points.
void addArc(QPainterPath &path, QPointF via, QPointF to)
{
    const QPointF from = path.currentPosition(), a = via - from, b = to - from;
    const double cross = 2 * (a.x() * b.y() - a.y() * b.x());
    if (std::abs(cross) < 1) { // on one line
        path.lineTo(to);
        return;
    }
    const double aa = QPointF::dotProduct(a, a), bb = QPointF::dotProduct(b, b);
    const QPointF toCentre((b.y() * aa - a.y() * bb) / cross, (a.x() * bb - b.x() * aa) / cross);
    const QPointF centre = from + toCentre;
    const double radius = std::hypot(toCentre.x(), toCentre.y());
    const double start = QLineF(centre, from).angle();
    double sweep = std::fmod(QLineF(centre, to).angle() - start + 720, 360);
    if (std::fmod(QLineF(centre, via).angle() - start + 720, 360) > sweep)
        sweep -= 360;
    path.arcTo(QRectF(centre - QPointF(radius, radius), centre + QPointF(radius, radius)), start, sweep);
}
} // namespace

CHousingObj::CHousingObj() : CHousingObj(Rect(), nullptr) {}

CHousingObj::CHousingObj(const Rect &position, CDrawDoc *document, ObjectKind kind)
    : CDrawRect(position, document, kind)
{
    SetKindWord(0);
}

bool CHousingObj::CopyAttributesTo(CDrawObj &target, AttachedObjects *attached) const
{
    if (!CDrawRect::CopyAttributesTo(target, attached))
        return false;
    if (auto *housing = dynamic_cast<CHousingObj *>(&target)) {
        housing->m_wallThickness = m_wallThickness;
        housing->m_points = m_points;
        housing->m_fitting = m_fitting;
    }
    return true;
}

// ---- Walls

void CHousingObj::SetWallPoints(const QList<QPoint> &points)
{
    m_points = points;
    CDrawObj::SetPosition(Rect::fromRectF(GetWallLine().boundingRect()));
    OutlineChanged();
}

void CHousingObj::SetWallThickness(double mm)
{
    m_wallThickness = mm;
    OutlineChanged();
}

bool CHousingObj::SetScaleDenominator(double scale)
{
    OutlineChanged();
    return CDrawRect::SetScaleDenominator(scale);
}

bool CHousingObj::IsClosedWall() const
{
    return GetKindWord() == AroundRoom || (m_points.size() > 3 && m_points.first() == m_points.last());
}

QPainterPath CHousingObj::GetWallLine() const
{
    QPainterPath line(m_points.first());
    if (GetKindWord() == AroundRoom) {
        line = {};
        line.addRect(QRectF(m_points.first(), m_points.last()).normalized());
    } else if (GetKindWord() == Curved && m_points.size() == 3) {
        addArc(line, m_points[2], m_points[1]);
    } else {
        for (const QPoint &point : m_points.mid(1))
            line.lineTo(point);
        if (IsClosedWall())
            line.closeSubpath();
    }
    return line;
}

CPathDiagram CHousingObj::BuildOutlinePath() const
{
    if (!IsWall())
        return CDrawRect::BuildOutlinePath();
    const QPainterPath line = GetWallLine();
    const double width = GetScaleDenominator() > 0 ? m_wallThickness / GetScaleDenominator() * 10 : 0;
    if (width <= 0)
        return CPathDiagram::FromPainterPath(line);
    QPainterPathStroker body;
    body.setWidth(width);
    body.setCapStyle(Qt::FlatCap);
    body.setJoinStyle(Qt::MiterJoin);
    return CPathDiagram::FromPainterPath(body.createStroke(line).simplified());
}

void CHousingObj::SetPosition(const Rect &position)
{
    if (!m_points.isEmpty()) {
        std::vector<CPathDiagram::Point> places;
        for (const QPoint &p : std::as_const(m_points))
            places.push_back({double(p.x()), double(p.y())});
        CPathDiagram line(std::move(places));
        line.MoveWithRect(GetPositionRef(), position);
        for (qsizetype i = 0; i < m_points.size(); ++i)
            m_points[i] = ToPlace(line.GetPoint(int(i)));
        OutlineChanged();
    }
    CDrawRect::SetPosition(position);
}

bool CHousingObj::TransformPoints(const QTransform &transform)
{
    if (!HasPointHandles())
        return false;
    QList<QPoint> points;
    for (const QPoint &point : std::as_const(m_points))
        points.append(transform.map(point));
    SetWallPoints(points);
    return true;
}

bool CHousingObj::Flip(Mirror mirror, EditHost *view)
{
    return CDrawObj::Flip(mirror, view);
}

bool CHousingObj::IsOpenOutline() const
{
    return IsWall() ? m_wallThickness <= 0 && !IsClosedWall() : CDrawRect::IsOpenOutline();
}

ObjectKind CHousingObj::GetShapeKind() const
{
    return ObjectKind::Rectangle;
}

Abilities CHousingObj::GetAbilities() const
{
    Abilities abilities = CDrawRect::GetAbilities();
    if (HasPointHandles())
        abilities &= ~(Ability::Rotate | Ability::Slant | Ability::OfferConnections);
    return abilities;
}

// ---- Drawing

void CHousingObj::Draw(DrawContext &context) const
{
    const Metafile symbol = GetKind() == ObjectKind::Fitting ? fittingSymbol(GetKindWord()) : Metafile();
    if (symbol.isNull()) {
        CDrawRect::Draw(context);
        return;
    }
    if (!IsShown())
        return;
    const PainterState state(context.painter);
    const QRectF box = GetPositionRef().normalized().toRectF();
    const QPointF centre = box.center();
    context.painter.setTransform(GetTransform(), true);
    context.painter.translate(centre);
    context.painter.scale(GetMirrors() & Mirror::Horizontal ? -1 : 1, GetMirrors() & Mirror::Vertical ? -1 : 1);
    context.painter.translate(-centre);
    symbol.paint(context.painter, box);
}

// ---- Handles

int CHousingObj::GetHandleCount() const
{
    return HasPointHandles() ? int(m_points.size()) - IsClosedWall() : CDrawRect::GetHandleCount();
}

QPoint CHousingObj::GetHandle(int handle) const
{
    return HasPointHandles() && handle >= 1 && handle <= m_points.size() ? m_points[handle - 1]
                                                                         : CDrawRect::GetHandle(handle);
}

PointerShape CHousingObj::GetHandleCursor(int handle) const
{
    return HasPointHandles() ? PointerShape::Adjust : CDrawRect::GetHandleCursor(handle);
}

void CHousingObj::TrackHandle(int handle, QPoint to, EditHost *view)
{
    if (!HasPointHandles() || handle < 1 || handle > m_points.size()) {
        CDrawRect::TrackHandle(handle, to, view);
        return;
    }
    QList<QPoint> points = m_points;
    if (view && view->Modifiers() & Qt::ShiftModifier)
        to = SnapPointToAngleStep(to, points[handle == 1 ? 1 : handle - 2]);
    if (handle == 1 && IsClosedWall())
        points.last() = to;
    points[handle - 1] = to;
    Invalidate(view);
    SetWallPoints(points);
    Invalidate(view);
    SetDocModified();
}

void CHousingObj::DrawSelectionFrame(QPainter &painter, const EditHost &view) const
{
    if (HasPointHandles())
        DrawHandles(painter, view);
    else
        CDrawRect::DrawSelectionFrame(painter, view);
}

void CHousingObj::OnDoubleClick(EditHost *view, QPoint at)
{
    if (IsWall()) {
        if (view)
            view->EditSpecially(this, at);
        return;
    }
    if (GetKind() != ObjectKind::Fitting) {
        CDrawRect::OnDoubleClick(view, at);
        return;
    }
    Transaction change(view);
    SetKindWord(quint16((GetKindWord() + 1) % symbolFiles.size()));
    Invalidate(view);
    SetDocModified();
    change.commit();
}

void CHousingObj::StoreExtraData(CSerializeDataList &list) const
{
    CDrawRect::StoreExtraData(list);
    QBuffer buffer;
    if (m_wallThickness != 0 || !m_points.isEmpty() || !m_fitting.isEmpty()) {
        buffer.open(QIODevice::WriteOnly);
        CArchive ar(&buffer);
        ar << m_wallThickness << quint32(m_points.size());
        for (const QPoint &p : m_points)
            ar << qint32(p.x()) << qint32(p.y());
        ar.WriteBlob(m_fitting);
        (void)ar.Close();
    }
    list.SetSerializeData(StoredTag::WallAndFitting, buffer.data());
}

void CHousingObj::LoadExtraData(const CSerializeDataList &list)
{
    CDrawRect::LoadExtraData(list);
    const QByteArray *block = list.FindSerializeData(StoredTag::WallAndFitting);
    if (!block)
        return;
    CArchive ar(*block);
    ar >> m_wallThickness;
    const quint32 count = ar.Get<quint32>();
    m_points.clear();
    if (!ar.CanHold(count, 8))
        return;
    for (quint32 i = 0; i < count; ++i) {
        QPoint at;
        SerializePlace(ar, at);
        m_points.append(at);
    }
    m_fitting = ar.ReadBlob();
    OutlineChanged();
}
