/*
 * Lets a text box be typed into where it stands. OnEditEvent opens a TypingSession when an event
 * calls for it and sends events through Typed, which fits and redraws the box. EndEdit closes the
 * session and gives the text from before to TextWasEdited, which drops the fields, writes a linked
 * file and informs the frame of a caption. SetEditMode(false) alone skips these consequences.
 */
#include "editor/drawobj/EditHost.h"
#include "editor/frames/DrawPart.h"
#include "editor/text/DrawEdit.h"
#include "editor/text/TextStyle.h"

#include <QKeyEvent>
#include <QMouseEvent>

namespace {

// What some new boxes hold so that they can be seen.
const QString placeholder(5, QChar(0x3000));

} // namespace

// May decline without a message, so callers ask IsEditing() afterwards.
void CDrawEdit::SetEditMode(bool on)
{
    if (on == IsEditing() || (on && !TakesTyping()))
        return;
    if (!on) {
        // An unfinished composition must end while the editor still exists.
        m_typing->Editor().EndComposition();
        m_typing.reset();
        m_vectText.SetSelection({});
        TakeStyleFromText();
        return;
    }
    m_textBeforeEdit = GetText();
    m_typedSize = HugsText() ? GetPositionRef().size() : QSize();
    m_typing = std::make_unique<TypingSession>(m_vectText, CharStyleOf(m_textStyle));
    m_typing->Place(GetTextFrame(), GetTransform());
}

void CDrawEdit::SelectAll()
{
    if (!m_typing)
        return;
    // The first call drops the selection and goes to the start, the second extends it to the end.
    m_typing->Editor().SetCaret({});
    m_typing->Editor().SetCaret({m_vectText.Count()}, true);
}

bool CDrawEdit::OnEditEvent(QEvent &event, EditHost *view)
{
    const bool types = TypingSession::Starts(event);
    if (!IsEditing() && types)
        SetEditMode(true);
    if (!IsEditing())
        return false;
    if (event.type() == QEvent::KeyPress && static_cast<QKeyEvent &>(event).key() == Qt::Key_Escape) {
        EndEdit(view);
        // An emptied box is deleted if it is new; one that was there before stays.
        const bool keep = !m_isNew || AcceptNewContent(view, -1);
        if (!keep)
            Delete();
        if (view)
            view->JoinTypingSteps(keep);
        return true;
    }
    if (event.type() == QEvent::MouseButtonPress) {
        // The box is stored unturned, so the press is turned back before the comparison.
        const QPointF at = GetTransform().inverted().map(static_cast<QMouseEvent &>(event).position());
        if (!GetPositionRef().normalized().toRectF().contains(at))
            return false; // typing ends with a press elsewhere
    }
    // The spaces go before the event is handled, and the caret with them, as its place no longer
    // exists.
    if (types && GetText() == placeholder) {
        m_vectText.DeleteAllChars();
        m_typing->Editor().SetCaret({});
    }
    // With the link cut, TextWasEdited leaves the file alone.
    if (types && m_vectText.IsEmpty()) // it says something of its own now
        m_linked = false;
    return Typed([&] { return m_typing->OnEvent(event, view); }, view);
}

bool CDrawEdit::Typed(const Work &work, EditHost *view)
{
    // Asked before the work, since afterwards the text no longer matches the size of the box.
    const bool hugged = HugsText();
    const TypingSession::Outcome outcome = work();
    if (outcome == TypingSession::Outcome::TextChanged) {
        // Marks the old area before TextChanged may resize the box; the call further down covers
        // the new one.
        Invalidate(view);
        TextChanged(hugged);
        SetDocModified();
    }
    if (outcome != TypingSession::Outcome::Ignored) {
        Invalidate(view);
        m_typing->EndStep();
    }
    return outcome != TypingSession::Outcome::Ignored;
}

bool CDrawEdit::StartInPlaceEdit(EditHost *view, int)
{
    SetEditMode(true);
    Invalidate(view);
    return IsEditing();
}

void CDrawEdit::OnPlaced(EditHost *view, QPoint)
{
    if (m_isNew)
        StartInPlaceEdit(view);
}

// What the editor asks when typing into a new object has ended.
bool CDrawEdit::AcceptNewContent(EditHost *, int)
{
    m_isNew = false;
    // An empty text box is refused; other kinds of object stay even without text.
    return !m_vectText.IsEmpty() || GetKind() != ObjectKind::TextBox;
}

CDrawObj *CDrawEdit::EndEdit(EditHost *view)
{
    if (!IsEditing())
        return this;
    Invalidate(view);
    SetEditMode(false);
    // Compares after the session has closed, so characters from a last composition count.
    TextWasEdited(std::exchange(m_textBeforeEdit, QString()), view);
    Invalidate(view);
    return this;
}

void CDrawEdit::TextWasEdited(const QString &before, EditHost *view)
{
    // Opening a box and leaving it unchanged keeps its fields and its link.
    if (GetText() == before)
        return;
    ForgetFields();
    if (IsLinked())
        WriteBackLinkedText({before}, view);
    if (auto *part = dynamic_cast<CDrawPart *>(GetRelatedObject()))
        if (const std::optional<CaptionLine> line = part->FindCaption(*this))
            part->TakeCaptionText(*line, GetText());
}

// Has the same consequences as typing, including the writing of a linked file.
void CDrawEdit::ReplaceText(const CVectText &text, EditHost *view)
{
    const QString before = GetText();
    SetVectText(text);
    TextWasEdited(before, view);
}

bool CDrawEdit::EditContent(EditHost *view, int mode)
{
    // Mode 3 hands the text to the view and needs a view and a movable box; other modes type in
    // place.
    return mode == 3 ? IsMovable() && view && view->EditText(this) : StartInPlaceEdit(view);
}
