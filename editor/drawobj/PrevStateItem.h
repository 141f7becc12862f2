#pragma once

#include "editor/drawobj/DrawObj.h"

// How one object looked before the bars previewed a change on it, to take the preview back.
class CPrevStateItem
{
public:
    explicit CPrevStateItem(const CDrawObj &object) : m_id(object.GetId()), m_state(object.Snapshot()) {}

    quint16 GetId() const { return m_id; }
    // False: another object.
    bool Restore(CDrawObj &object) const;

private:
    quint16 m_id;
    std::unique_ptr<CDrawObj> m_state;
};

using PrevStateList = std::vector<CPrevStateItem>;

// The state of the object with that id; false when the list has none.
bool RestorePrevState(CDrawObj &object, const PrevStateList &list);
