#include "editor/drawobj/HousingObj.h"

#include "editor/drawobj/DrawContext.h"
#include "editor/drawobj/EditHost.h"
#include "editor/drawobj/OutlinePainter.h"
#include "platform/Folders.h"
#include "platform/Metafile.h"

#include <QBuffer>
#include <QMutex>
#include <QPainterPathStroker>

using namespace Qt::StringLiterals;

namespace {
const ArchiveClass<CHousingObj> registration("CHousingObj");
constexpr int WallAndFitting = 101;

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

void CHousingObj::SetWallPoints(const QList<QPoint> &points)
{
    m_points = points;
    CDrawObj::SetPosition(Rect::fromRectF(BuildOutlinePath().GetBounds()));
    OutlineChanged();
}

void CHousingObj::SetPosition(const Rect &position)
{
    const QPoint by = position.normalized().topLeft() - GetPositionRef().normalized().topLeft();
    for (QPoint &point : m_points)
        point += by;
    CDrawRect::SetPosition(position);
}

bool CHousingObj::IsOpenOutline() const
{
    return IsWall() || CDrawRect::IsOpenOutline();
}

ObjectKind CHousingObj::GetShapeKind() const
{
    return ObjectKind::Rectangle;
}

CPathDiagram CHousingObj::BuildOutlinePath() const
{
    if (!IsWall())
        return CDrawRect::BuildOutlinePath();
    std::vector<CPathDiagram::Point> points;
    for (const QPoint &p : m_points)
        points.push_back({double(p.x()), double(p.y()), points.empty() ? CPathDiagram::MoveTo : CPathDiagram::LineTo});
    return CPathDiagram(std::move(points));
}

// The body of a wall, as thick as it is at the object's scale.
QPainterPath CHousingObj::GetWallBody() const
{
    QPainterPathStroker body;
    body.setWidth(m_wallThickness / GetScaleDenominator() * 10);
    body.setCapStyle(Qt::FlatCap);
    body.setJoinStyle(Qt::MiterJoin);
    QPainterPath axis = GetOutline();
    if (GetKindWord() == 0) { // around a room
        axis = {};
        axis.addRect(GetOutlineBounds());
    }
    return body.createStroke(axis).simplified();
}

void CHousingObj::Draw(DrawContext &context) const
{
    if (!IsShown())
        return;
    if (GetKind() == ObjectKind::Fitting) {
        const Metafile symbol = fittingSymbol(GetKindWord());
        if (symbol.isNull()) {
            CDrawRect::Draw(context);
            return;
        }
        const PainterState state(context.painter);
        context.painter.setTransform(GetTransform(), true);
        symbol.paint(context.painter, GetPositionRef().normalized().toRectF());
    } else if (IsWall() && m_wallThickness > 0 && GetScaleDenominator() > 0) {
        const QPainterPath body = GetWallBody();
        PaintOutline(context, {m_style, body, Rect::around(body.boundingRect()), {}, false, false});
    } else {
        CDrawRect::Draw(context);
    }
}

void CHousingObj::OnDoubleClick(EditHost *view, QPoint at)
{
    if (GetKind() != ObjectKind::Fitting) {
        CDrawRect::OnDoubleClick(view, at);
        return;
    }
    if (view)
        view->PushUndo();
    SetKindWord(quint16((GetKindWord() + 1) % symbolFiles.size()));
    SetDocModified();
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
    list.SetSerializeData(WallAndFitting, buffer.data());
}

void CHousingObj::LoadExtraData(const CSerializeDataList &list)
{
    CDrawRect::LoadExtraData(list);
    const QByteArray *block = list.FindSerializeData(WallAndFitting);
    if (!block)
        return;
    CArchive ar(*block);
    ar >> m_wallThickness;
    const quint32 count = ar.Get<quint32>();
    m_points.clear();
    if (!ar.CanHold(count, 8))
        return;
    for (quint32 i = 0; i < count; ++i) {
        const int x = ar.Get<qint32>(), y = ar.Get<qint32>();
        m_points.append({x, y});
    }
    m_fitting = ar.ReadBlob();
}
