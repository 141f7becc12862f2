/*
 * Turns the points of the single selected figure into something one can edit, and turns a shape
 * into a polygon for that time. Begin converts the shape if need be and hands the figure to
 * Resume, which switches its point mode on; End switches it off and makes a shape of it again.
 * Whether points are edited is kept in the figure itself, so Figure() finds it through the
 * selection.
 */
#include "editor/view/PointEditing.h"

#include "editor/document/MultiDoc.h"
#include "editor/drawobj/ConvertObject.h"
#include "editor/drawobj/DrawPoly.h"
#include "editor/drawobj/DrawRect.h"
#include "editor/view/DrawView.h"

CDrawPoly *PointEditing::Figure() const
{
    auto *figure = dynamic_cast<CDrawPoly *>(m_view.GetSingleSelection());
    return figure && figure->IsEditingPoints() ? figure : nullptr;
}

bool PointEditing::CanBegin() const
{
    const CDrawObj *object = m_view.GetSingleSelection();
    if (!object || !object->IsEditable())
        return false;
    const auto *shape = dynamic_cast<const CDrawRect *>(object);
    // With a null document the conversion only serves to find out whether this shape can become a
    // polygon.
    return shape ? shape->GetClasses() == ObjectClasses() && ConvertToPolygon(*shape, nullptr)
                 : dynamic_cast<const CDrawPoly *>(object) != nullptr;
}

void PointEditing::Begin()
{
    if (!CanBegin())
        return;
    CDrawObj *object = m_view.GetSingleSelection();
    const auto *shape = dynamic_cast<const CDrawRect *>(object);
    m_converted = shape;
    if (shape) {
        Transaction change(m_view);
        object = ReplaceObject(*object, ConvertToPolygon(*shape, m_view.GetDocument()), &m_view);
        change.commit();
    }
    if (auto *figure = dynamic_cast<CDrawPoly *>(object))
        Resume(*figure);
    // Taken after the conversion was committed, so that End doesn't count the conversion itself as
    // an edit.
    m_since = m_view.GetBoard().Undo().Revision();
}

void PointEditing::Resume(CDrawPoly &figure)
{
    if (m_view.GetSingleSelection() != &figure)
        m_view.Select(&figure);
    figure.SetEditingPoints(true);
    m_view.viewport()->update();
    m_view.NotifySelectionChanged();
}

void PointEditing::End()
{
    // Needs the figure to be still selected: after a change of selection End finds nothing to
    // convert.
    CDrawPoly *figure = Figure();
    if (!figure)
        return;
    figure->SetEditingPoints(false);
    const bool changed = m_view.GetBoard().Undo().Revision() != m_since;
    if (changed) {
        Transaction change(m_view);
        ReplaceObject(*figure, figure->ConvertToShape(m_view.GetDocument()), &m_view);
        change.commit();
        // The way back to a shape is no undo step of its own but part of the one before it.
        m_view.GetBoard().Undo().JoinLast();
    } else if (m_converted) {
        m_view.TakeBackUndo(); // it stays the shape that it was
    }
    m_view.viewport()->update();
    m_view.NotifySelectionChanged();
}

QString PointEditing::GetPrompt() const
{
    return Figure() ? QStringLiteral("点をドラッグで移動、線をダブルクリックで追加、Deleteで削除します") : QString();
}

void PointEditing::DeleteCurrentPoint()
{
    CDrawPoly *figure = Figure();
    if (!figure || !figure->GetCurrentPoint())
        return;
    Transaction change(m_view);
    if (figure->DeletePoint(figure->GetCurrentPoint(), &m_view))
        change.commit();
    else
        change.forget();
}
