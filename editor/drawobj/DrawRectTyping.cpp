/*
 * Lets text be typed inside a shape by way of a typing session, which is made when editing starts
 * and dropped when it ends. Events go through OnEditEvent into the session, and Typed turns the
 * session's answer into a new layout, a repaint or nothing. Changes by key and by format both end
 * in TextChanged, which lays out the text and then places the session over it.
 */
#include "editor/drawobj/DrawRect.h"
#include "editor/drawobj/EditHost.h"
#include "editor/drawobj/PropInfo.h"
#include "editor/text/TextStyle.h"

#include <QKeyEvent>
#include <QMouseEvent>

// Typing into a shape.

bool CDrawRect::StartInPlaceEdit(EditHost *, int)
{
    SetEditMode(true);
    return IsEditing();
}

void CDrawRect::SetEditMode(bool on)
{
    // Fixed shapes and open outlines refuse to start, but nothing bars the end. StartInPlaceEdit
    // therefore asks IsEditing afterwards.
    if (on == IsEditing() || (on && (IsFixed() || IsOpenOutline())))
        return;
    if (on) {
        m_typing = std::make_unique<TypingSession>(m_text.text, CharStyleOf(m_text.style));
        PlaceTyping();
        return;
    }
    // The composition has to end while the editor still exists, so before the reset.
    m_typing->Editor().EndComposition();
    m_typing.reset();
    m_text.text.SetSelection({});
    m_text.TakeSizeFromText();
}

CDrawObj *CDrawRect::EndEdit(EditHost *view)
{
    SetEditMode(false);
    Invalidate(view);
    return this;
}

void CDrawRect::PlaceTyping()
{
    const TextPlace place = GetTextPlace();
    if (m_typing)
        m_typing->Place(m_text.GetShiftedFrame(place.box), place.turn);
}

void CDrawRect::TextChanged(EditHost *view)
{
    m_text.fittedBox = {};
    // PlaceTyping takes its box from the text's place, so the layout comes first.
    Layout();
    PlaceTyping();
    SetDocModified();
    Invalidate(view);
}

bool CDrawRect::OnEditEvent(QEvent &event, EditHost *view)
{
    if (!IsEditing() && TakesTyping() && TypingSession::Starts(event))
        SetEditMode(true);
    if (!IsEditing())
        return false;
    if (event.type() == QEvent::KeyPress && static_cast<QKeyEvent &>(event).key() == Qt::Key_Escape) {
        EndEdit(view);
        if (view)
            view->JoinTypingSteps(true);
        return true;
    }
    if (event.type() == QEvent::MouseButtonPress &&
        !HitInside(static_cast<QMouseEvent &>(event).position().toPoint(), view))
        return false; // beside the shape: the typing ends
    return Typed([&] { return m_typing->OnEvent(event, view); },
                 event.type() != QEvent::ShortcutOverride ? view : nullptr);
}

bool CDrawRect::Typed(const Work &work, EditHost *view)
{
    const TypingSession::Outcome outcome = work();
    if (outcome == TypingSession::Outcome::TextChanged)
        TextChanged(view);
    else if (outcome == TypingSession::Outcome::Taken && view)
        Invalidate(view);
    // This runs after ignored events too, so the work must not end the session itself.
    m_typing->EndStep();
    return outcome != TypingSession::Outcome::Ignored;
}

bool CDrawRect::ApplyTextFormat(const PROPINFO &format, EditHost *view)
{
    if (IsOpenOutline())
        return false;
    // During typing the editor decides which letters change; otherwise the whole text and its
    // style do.
    if (m_typing) {
        m_typing->Editor().SetCharAttributes(format.GetCharAttributes());
    } else {
        format.GetTextStyle(m_text.style);
        m_text.text.SetCharAttributes(format.GetCharAttributes());
    }
    if (format.hAlign)
        m_text.SetHAlign(*format.hAlign);
    m_text.vAlign = format.vAlign.value_or(m_text.vAlign);
    TextChanged(view);
    return true;
}
