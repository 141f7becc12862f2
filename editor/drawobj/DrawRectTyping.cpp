#include "editor/drawobj/DrawRect.h"
#include "editor/drawobj/EditHost.h"
#include "editor/drawobj/PropInfo.h"
#include "imaging/text/TextEditor.h"

#include <QInputMethodEvent>
#include <QKeyEvent>
#include <QMouseEvent>
#include <QPainter>

// Typing into a shape.

bool CDrawRect::StartInPlaceEdit(EditHost *, int)
{
    SetEditMode(true);
    return IsEditing();
}

void CDrawRect::SetEditMode(bool on)
{
    if (on == IsEditing() || (on && (IsFixed() || IsOpenOutline())))
        return;
    if (!on) {
        m_editor->EndComposition();
        m_editor.reset();
        m_text.text.SetSelection({});
        m_text.TakeSizeFromText();
        return;
    }
    m_editor = std::make_unique<TextEditor>(m_text.text, m_text.GetTypingStyle());
    m_editor->SetFrame(m_text.GetShiftedFrame(GetTextPlace().box));
    m_editor->beforeChange = [this] {
        if (m_editHost)
            m_editHost->PushUndo();
    };
}

CDrawObj *CDrawRect::EndEdit(EditHost *view)
{
    SetEditMode(false);
    Invalidate(view);
    return this;
}

void CDrawRect::TextChanged(EditHost *view)
{
    Layout();
    if (m_editor)
        m_editor->SetFrame(m_text.GetShiftedFrame(GetTextPlace().box));
    SetDocModified();
    Invalidate(view);
}

bool CDrawRect::OnEditEvent(QEvent &event, EditHost *view)
{
    if (!IsEditing())
        return false;
    if (event.type() == QEvent::KeyPress && static_cast<QKeyEvent &>(event).key() == Qt::Key_Escape) {
        EndEdit(view);
        return true;
    }
    const QTransform turn = GetTextPlace().turn;
    const quint64 before = m_text.text.Revision();
    m_editHost = view;
    bool taken = false;
    if (event.type() == QEvent::MouseButtonPress || event.type() == QEvent::MouseMove ||
        event.type() == QEvent::MouseButtonRelease) {
        const auto &mouse = static_cast<QMouseEvent &>(event);
        if (event.type() == QEvent::MouseButtonPress && !HitInside(mouse.position().toPoint(), view))
            return false; // beside the shape: the typing ends
        QMouseEvent upright(mouse.type(), turn.inverted().map(mouse.position()), mouse.globalPosition(), mouse.button(),
                            mouse.buttons(), mouse.modifiers());
        taken = m_editor->OnEvent(upright);
    } else {
        taken = m_editor->OnEvent(event);
    }
    m_editHost = nullptr;
    if (event.type() == QEvent::InputMethodQuery) {
        auto &query = static_cast<QInputMethodQueryEvent &>(event);
        for (const auto place : {Qt::ImCursorRectangle, Qt::ImAnchorRectangle})
            if (query.queries() & place)
                query.setValue(place, turn.mapRect(query.value(place).toRectF()));
    } else if (m_text.text.Revision() != before) {
        TextChanged(view);
    } else if (taken && event.type() != QEvent::ShortcutOverride) {
        Invalidate(view);
    }
    return taken;
}

bool CDrawRect::ApplyTextFormat(const PROPINFO &format, EditHost *view)
{
    if (IsOpenOutline())
        return false;
    if (m_editor) {
        m_editor->SetCharAttributes(format.GetCharAttributes());
    } else {
        format.GetTextStyle(m_text.style);
        m_text.text.SetCharAttributes(format.GetCharAttributes());
    }
    if (format.hAlign)
        m_text.SetHAlign(*format.hAlign);
    m_text.vAlign = format.vAlign.value_or(m_text.vAlign);
    m_text.fittedBox = {};
    TextChanged(view);
    return true;
}

void CDrawRect::DrawCaret(QPainter &painter) const
{
    if (!m_editor || m_text.text.HasSelection())
        return;
    painter.save();
    painter.setTransform(GetTextPlace().turn, true);
    painter.setCompositionMode(QPainter::CompositionMode_Difference); // shows on every fill
    QPen pen(Qt::white, 2, Qt::SolidLine, Qt::FlatCap);
    pen.setCosmetic(true);
    painter.setPen(pen);
    painter.drawLine(m_editor->CaretLine());
    painter.restore();
}

bool CDrawRect::EditCopy(EditHost *)
{
    return m_editor && m_editor->Copy();
}

bool CDrawRect::EditDelete(EditHost *view)
{
    m_editHost = view;
    const bool changed = m_editor && m_editor->Cut();
    m_editHost = nullptr;
    if (changed)
        TextChanged(view);
    return changed;
}

bool CDrawRect::EditPaste(EditHost *view)
{
    m_editHost = view;
    const bool changed = m_editor && m_editor->Paste();
    m_editHost = nullptr;
    if (changed)
        TextChanged(view);
    return changed;
}
