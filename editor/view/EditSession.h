#pragma once

#include "editor/document/ObjectStates.h"
#include "editor/drawobj/PropInfo.h"

#include <functional>

class CDrawObj;
class CDrawView;

// A change of the selected objects that the user tries out first: pointing at a choice shows it, choosing it keeps it
// as one undo step, and leaving the list brings back what was there.
class EditSession
{
public:
    using Change = std::function<void(CDrawObj &)>;

    explicit EditSession(CDrawView &view);
    ~EditSession();

    void Preview(const Change &change);
    void Commit(const Change &change, bool goesOn = false); // goesOn: in the undo step of the last change
    void Cancel() { Restore(); }

    // The same for attributes: only those that are set, and only on objects that have them.
    void Preview(const PROPINFO &attributes);
    void Commit(const PROPINFO &attributes);
    // While a text is edited, what formats characters means the selected ones.
    static void SetAttributes(CDrawObj &object, const PROPINFO &attributes);

    bool IsPreviewing() const { return !m_saved.IsEmpty(); }

private:
    bool IsForCaret(const PROPINFO &attributes) const; // characters that are not typed yet
    void Restore();
    void Apply(const Change &change);

    CDrawView &m_view;
    ObjectStates m_saved;
};

// The attributes of the selection, with those missing in which its objects differ. None without a selection.
std::optional<PROPINFO> SelectionProperties(const CDrawView &view);
// The same for the bars: while a text is edited they tell how it goes on at the caret.
std::optional<PROPINFO> PropertiesAtCaret(const CDrawView &view);
