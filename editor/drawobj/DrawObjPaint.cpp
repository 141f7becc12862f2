#include "editor/drawobj/DrawContext.h"
#include "editor/drawobj/DrawObjPrivate.h"
#include "editor/drawobj/EditHost.h"

const QPainterPath &CDrawObj::GetOutline() const
{
    if (!m_outline || m_outline->position != m_position || m_outline->angle != m_angle ||
        m_outline->slantX != m_slantX || m_outline->slantY != m_slantY || m_outline->mirrors != m_mirrors ||
        m_outline->kind != m_kind) {
        QPainterPath path = GetTransform().map(BuildOutlinePath());
        const QRectF bounds = path.boundingRect();
        m_outline = std::make_shared<const Outline>(
            Outline{m_position, m_angle, m_slantX, m_slantY, m_mirrors, m_kind, std::move(path), bounds});
    }
    return m_outline->path;
}

QPainterPath CDrawObj::BuildOutlinePath() const
{
    QPainterPath path;
    path.addRect(m_position.normalized().toRectF());
    return path;
}

CPathDiagram CDrawObj::GetPathDiagram() const
{
    return CPathDiagram::FromPainterPath(GetOutline());
}

Rect CDrawObj::GetBoundRect(const EditHost *) const
{
    const double half = IsLineOn() ? GetLineWidth() * UnitsPerPoint / 2 : 0;
    GetOutline();
    return Rect::around(m_outline->bounds.adjusted(-half, -half, half, half));
}

void CDrawObj::Draw(DrawContext &) const {}

void CDrawObj::PaintOutline(DrawContext &context, const QPainterPath &outline) const
{
    const PainterState state(context.painter);
    context.painter.setOpacity(1 - GetTransparency() / 100.0);
    context.painter.setPen(IsLineOn() ? QPen(GetLineColor(), GetLineWidth() * UnitsPerPoint) : QPen(Qt::NoPen));
    context.painter.setBrush(IsFillOn() && !IsOpenOutline() ? QBrush(GetFillColor()) : QBrush());
    context.painter.drawPath(outline);
}

void CDrawObj::DrawNamedFrame(DrawContext &context, const QString &name) const
{
    const PainterState state(context.painter);
    context.painter.setPen(QPen(QColor(128, 128, 128), 3));
    context.painter.setBrush(Qt::NoBrush);
    context.painter.drawPath(GetOutline());
    QFont font;
    font.setPixelSize(40);
    context.painter.setFont(font);
    context.painter.drawText(m_position.normalized().toRectF(), Qt::AlignCenter | Qt::TextWordWrap, name);
}

void CDrawObj::DrawPlaceholder(DrawContext &context) const
{
    DrawNamedFrame(context, GetTemplateInfo().GetCaption());
}

void CDrawObj::DrawDragOutline(QPainter &painter, const EditHost &) const
{
    painter.setPen(QPen(QColor(48, 48, 48), 0, Qt::DotLine));
    painter.setBrush(Qt::NoBrush);
    painter.drawPath(GetOutline());
}

void CDrawObj::DrawSelectionFrame(QPainter &painter, const EditHost &) const
{
    painter.setPen(QPen(QColor(0, 120, 215), 0));
    painter.setBrush(Qt::NoBrush);
    painter.drawPolygon(GetTransform().map(QPolygonF(m_position.normalized().toRectF())));
}

void CDrawObj::DrawHandleMarker(QPainter &painter, const EditHost &view, int handle) const
{
    const double half = 3.5 * view.UnitsPerPixel();
    const QPointF at = GetHandle(handle);
    painter.setPen(QPen(Qt::black, 0));
    painter.setBrush(GetHandleColor(view, handle));
    painter.drawRect(QRectF(at - QPointF(half, half), at + QPointF(half, half)));
}

QColor CDrawObj::GetHandleColor(const EditHost &, int) const
{
    return Qt::yellow;
}
