#pragma once

#include "editor/document/DrawDoc.h"
#include "editor/drawobj/DrawObj.h"

#include <QPointer>

// All that a board keeps of objects, to compare them.
QByteArray StoredBytes(const CDrawObjList &objects);

// How objects were before something is tried out on them, to take it back. Members of groups go with their group.
class ObjectStates
{
public:
    void Keep(const CDrawObj &object); // it lies on a page
    bool IsEmpty() const { return m_states.empty(); }
    bool AreStillSo() const; // what a board stores of them
    // Objects that are gone meanwhile stay gone. Afterwards nothing is kept.
    void Restore();
    void Forget() { m_states.clear(); }

private:
    struct State
    {
        QPointer<CDrawDoc> page;
        quint16 id;
        std::unique_ptr<CDrawObj> object;
    };
    std::vector<State> m_states;
};
