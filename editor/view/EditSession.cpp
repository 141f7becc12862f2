/*
 * Tries changes out on the selected objects and then takes them back or keeps them in one
 * transaction. Preview saves the states of the selection before it applies a change, and the next
 * Preview, Cancel or Commit puts them back first, so tried changes do not pile up. Attributes are
 * wrapped into such a change and take the same path, except at a bare caret, where a format goes
 * to the edited text.
 */
#include "editor/view/EditSession.h"

#include "editor/document/MultiDoc.h"
#include "editor/view/DrawView.h"

EditSession::EditSession(CDrawView &view) : m_view(view) {}

EditSession::~EditSession() = default;

void EditSession::Apply(const Change &change)
{
    for (CDrawObj *object : m_view.GetSelection()) {
        if (object->IsProtected())
            continue;
        object->Invalidate(&m_view);
        change(*object);
        object->Layout();
        object->Invalidate(&m_view);
    }
}

void EditSession::Restore()
{
    if (m_saved.IsEmpty())
        return;
    m_saved.Restore();
    m_view.viewport()->update(); // with the handles
}

void EditSession::Preview(const Change &change)
{
    Restore();
    // Saved only after Restore, so what is kept is the original look and not that of the last
    // preview.
    for (const CDrawObj *object : m_view.GetSelection())
        m_saved.Keep(*object);
    Apply(change);
}

void EditSession::Commit(const Change &change, bool goesOn)
{
    Restore();
    const CDrawObjList &selection = m_view.GetSelection();
    if (selection.isEmpty() || selection.All(&CDrawObj::IsProtected))
        return;
    const quint64 before = m_view.GetBoard().Undo().Revision();
    ObjectStates former;
    // Wider than what Preview keeps: a change that only reached something belonging to the
    // selection must count as a change too.
    for (const CDrawObj *object : WithAllThatBelongs(selection))
        former.Keep(*object);
    Transaction step(m_view);
    Apply(change);
    if (former.AreStillSo()) // the user chose what was there
        return step.forget();
    step.commit();
    // An unchanged revision means that the commit added no step; JoinLast would then join steps
    // that have nothing to do with this change.
    if (goesOn && m_view.GetBoard().Undo().Revision() != before)
        m_view.GetBoard().Undo().JoinLast();
}

bool EditSession::IsForCaret(const PROPINFO &attributes) const
{
    const QWidget &view = m_view;
    return m_view.GetEditedObject() && attributes.GetCharAttributes().changesChars() &&
           view.inputMethodQuery(Qt::ImCurrentSelection).toString().isEmpty();
}

void EditSession::Preview(const PROPINFO &attributes)
{
    // A bare caret has nothing to show, and what is typed next must not take a look that was only passed over.
    if (!IsForCaret(attributes))
        Preview([&attributes](CDrawObj &object) { SetAttributes(object, attributes); });
}

void EditSession::Commit(const PROPINFO &attributes)
{
    // What is typed next takes it along; until then the board is as it was.
    if (IsForCaret(attributes) && !attributes.GetCharAttributes().changesLines() &&
        m_view.GetEditedObject()->ApplyTextFormat(attributes, nullptr))
        return m_view.NotifySelectionChanged(); // the bars show it
    Commit([&attributes](CDrawObj &object) { SetAttributes(object, attributes); });
}

void EditSession::SetAttributes(CDrawObj &object, const PROPINFO &attributes)
{
    const bool characters = object.IsEditing() && attributes.GetCharAttributes().changesChars();
    // Formatting the characters is tried first while the object is edited. If that is refused, or
    // nothing is edited, the attributes go to the object as a whole.
    if (!characters || !object.ApplyTextFormat(attributes, nullptr))
        object.SetPropData(attributes);
}

std::optional<PROPINFO> SelectionProperties(const CDrawView &view)
{
    std::optional<PROPINFO> all;
    for (const CDrawObj *object : view.GetSelection()) {
        PROPINFO info;
        object->GetPropData(info);
        if (all)
            all->MergeMixed(info);
        else
            all = info;
    }
    return all;
}

std::optional<PROPINFO> PropertiesAtCaret(const CDrawView &view)
{
    std::optional<PROPINFO> all = SelectionProperties(view);
    if (const CDrawObj *edited = view.GetEditedObject(); all && edited)
        edited->GetTypingFormat(*all);
    return all;
}
