#include "editor/drawobj/EditHost.h"
#include "editor/text/DrawEdit.h"
#include "editor/text/TextStyle.h"

#include <QInputMethodEvent>
#include <QKeyEvent>
#include <QMouseEvent>
#include <QPainter>

using namespace Qt::StringLiterals;

namespace {

// What some new boxes hold so that they can be seen.
const QString placeholder(5, QChar(0x3000));

bool typesSomething(const QEvent &event)
{
    if (event.type() == QEvent::InputMethod) {
        const auto &input = static_cast<const QInputMethodEvent &>(event);
        return !input.preeditString().isEmpty() || !input.commitString().isEmpty();
    }
    if (event.type() != QEvent::KeyPress)
        return false;
    const auto &key = static_cast<const QKeyEvent &>(event);
    const bool command = key.modifiers() & (Qt::ControlModifier | Qt::AltModifier | Qt::MetaModifier);
    return !command && !key.text().isEmpty() && key.text()[0].isPrint();
}

} // namespace

void CDrawEdit::SetEditMode(bool on)
{
    if (on == IsEditing() || (on && !CanEditText()))
        return;
    if (!on) {
        m_editor->EndComposition();
        m_editor.reset();
        m_vectText.SetSelection({});
        TakeStyleFromText();
        return;
    }
    m_textBeforeEdit = GetText();
    m_editor = std::make_unique<TextEditor>(m_vectText, CharStyleOf(m_textStyle));
    m_editor->SetFrame(GetTextFrame());
    m_editor->beforeChange = [this] {
        // The first characters of a new box belong to the step that made it.
        if (m_editHost && !(m_isNew && m_vectText.IsEmpty()))
            m_editHost->PushUndo();
        SetUndoPending(false);
    };
}

bool CDrawEdit::OnEditEvent(QEvent &event, EditHost *view)
{
    const bool types = typesSomething(event);
    if (!IsEditing() && types)
        SetEditMode(true);
    if (!IsEditing())
        return false;

    const auto *key = event.type() == QEvent::KeyPress ? static_cast<QKeyEvent *>(&event) : nullptr;
    if (key && key->key() == Qt::Key_Escape) {
        EndEdit(view);
        return true;
    }
    if (types && GetText() == placeholder) {
        m_vectText.DeleteAllChars();
        m_editor->SetCaret({});
    }
    if (types && m_vectText.IsEmpty()) { // a file that had no text is not written by accident
        m_linked = false;
    }

    const quint64 before = m_vectText.Revision();
    m_editHost = view;
    bool taken = false;
    if (event.type() == QEvent::MouseButtonPress || event.type() == QEvent::MouseMove ||
        event.type() == QEvent::MouseButtonRelease) {
        const auto &mouse = static_cast<QMouseEvent &>(event);
        QMouseEvent upright(mouse.type(), GetTransform().inverted().map(mouse.position()), mouse.globalPosition(),
                            mouse.button(), mouse.buttons(), mouse.modifiers());
        if (event.type() == QEvent::MouseButtonPress && !m_vectText.IsEmpty())
            StopWidening();
        taken = m_editor->OnEvent(upright);
    } else {
        taken = m_editor->OnEvent(event);
    }
    m_editHost = nullptr;
    if (event.type() == QEvent::InputMethodQuery) {
        auto &query = static_cast<QInputMethodQueryEvent &>(event);
        for (const auto place : {Qt::ImCursorRectangle, Qt::ImAnchorRectangle})
            if (query.queries() & place)
                query.setValue(place, GetTransform().mapRect(query.value(place).toRectF()));
        return taken;
    }
    if (m_vectText.Revision() != before) {
        Invalidate(view);
        TextChanged();
        SetDocModified();
    }
    if (taken && event.type() != QEvent::ShortcutOverride)
        Invalidate(view);
    return taken;
}

// From now on the box keeps the width that its first text gave it.
void CDrawEdit::StopWidening()
{
    if (!std::exchange(m_isNew, false))
        return;
    Layout();
}

void CDrawEdit::OnMouseDownAt(EditHost *view, QPoint at)
{
    if (!IsEditing() && (m_isNew || HitTestText(at)))
        SetEditMode(true);
    Invalidate(view);
}

CDrawObj *CDrawEdit::EndEdit(EditHost *view)
{
    if (!IsEditing())
        return this;
    Invalidate(view);
    SetEditMode(false);
    const bool wasNew = m_isNew;
    StopWidening();
    if (wasNew && m_vectText.IsEmpty() && GetKind() == ObjectKind::TextBox) {
        Delete();
        return nullptr;
    }
    if (GetText() != std::exchange(m_textBeforeEdit, QString())) {
        m_isDateFrame = false;
        if (IsLinked())
            WriteBackLinkedText(view);
    }
    Invalidate(view);
    return this;
}

void CDrawEdit::DrawCaret(QPainter &painter) const
{
    if (!m_editor || m_vectText.HasSelection())
        return;
    painter.save();
    painter.setTransform(GetTransform(), true);
    // Inverted, so that it shows on every fill.
    painter.setCompositionMode(QPainter::CompositionMode_Difference);
    QPen pen(Qt::white, 2, Qt::SolidLine, Qt::FlatCap);
    pen.setCosmetic(true);
    painter.setPen(pen);
    painter.drawLine(m_editor->CaretLine());
    painter.restore();
}

bool CDrawEdit::EditCopy(EditHost *)
{
    return m_editor && m_editor->Copy();
}

bool CDrawEdit::EditDelete(EditHost *view)
{
    return m_editor && ChangeText(view, [this] { return m_editor->Cut(); });
}

bool CDrawEdit::EditPaste(EditHost *view)
{
    return m_editor && ChangeText(view, [this] { return m_editor->Paste(); });
}

bool CDrawEdit::ChangeText(EditHost *view, const std::function<bool()> &change)
{
    m_editHost = view;
    const bool changed = change();
    m_editHost = nullptr;
    if (changed) {
        Invalidate(view);
        TextChanged();
        SetDocModified();
        Invalidate(view);
    }
    return changed;
}

bool CDrawEdit::EditContent(EditHost *view, int)
{
    return IsMovable() && view && view->EditText(this);
}
