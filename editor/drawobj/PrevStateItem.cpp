/*
 * Takes a preview back by copying the saved state onto the object with the same id.
 */
#include "editor/drawobj/PrevStateItem.h"

#include <algorithm>

bool CPrevStateItem::Restore(CDrawObj &object) const
{
    if (object.GetId() != m_id || !m_state)
        return false;
    // Put back after the copying, so the object keeps the second id it has now.
    const quint16 secondId = object.GetSecondId();
    object.SetPosition(m_state->GetPositionRef());
    if (object.GetText() == m_state->GetText())
        m_state->CopyAttributesTo(object);
    else // what was typed meanwhile stays
        m_state->CDrawObj::CopyAttributesTo(object);
    object.SetSecondId(secondId);
    // Once more, so the saved box holds whatever the copying did to it.
    object.SetPosition(m_state->GetPositionRef());
    return true;
}

bool RestorePrevState(CDrawObj &object, const PrevStateList &list)
{
    return std::any_of(list.begin(), list.end(), [&](const CPrevStateItem &item) { return item.Restore(object); });
}
