#pragma once

#include <QPoint>

class CDrawObj;
class EditHost;
class QEvent;
class QPainter;

// Work on an object's content where it lies on the page: typing into texts and shapes. Objects without such content
// take the answers from here.
class InPlaceEditing
{
public:
    virtual ~InPlaceEditing() = default;

    virtual bool EditContent(EditHost *, int /*mode*/ = 0) { return true; } // replaces the file, opens the text
    virtual bool StartInPlaceEdit(EditHost *, int /*mode*/ = 0) { return true; }
    virtual bool AcceptNewContent(EditHost *, int /*code*/ = 0) { return true; } // false: an empty new object goes
    virtual bool TakesTyping() const { return false; }                           // what is typed while it is selected
    virtual bool IsEditing() const { return false; }
    virtual bool IsNewText() const { return false; }
    virtual void ContinueNewText() {} // an undo step brought it back while it was typed
    virtual void SetEditMode(bool) {}
    virtual CDrawObj *EndEdit(EditHost *) = 0; // the object that remains
    virtual bool HitTestText(QPoint) const { return false; }
    virtual void DrawCaret(QPainter &) const {}
    virtual bool OnEditEvent(QEvent &, EditHost *) { return false; } // keys, input method and pointer, in board units
    virtual bool EditCopy(EditHost *) { return false; }
    virtual bool EditDelete(EditHost *) { return false; } // cuts
    virtual bool EditPaste(EditHost *) { return false; }
};
