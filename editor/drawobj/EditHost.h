#pragma once

#include "platform/Rect.h"

#include <QColor>
#include <QPoint>
#include <QString>
#include <QStringList>

#include <optional>

class CDrawDoc;
class CDrawObj;
class CDrawObjList;
class CMMediaObj;

struct ObjectPoint
{
    QPointF at;
    int object; // its id; -1 on an imported drawing, whose lines lie on no grid
};

struct FileQuestion
{
    enum Mode { Open, Save };
    Mode mode = Open;
    QString title;
    QString folder;      // "" = the last one
    QString name;        // proposed
    QStringList filters; // "JPEG (*.jpg)", the first one is preset
};

// What a command is about to change. Pages, their order and their settings are always kept.
enum class UndoScope {
    Page,  // the objects of the page in view
    Board, // the objects of every page
};
enum class TransactionEnd { Keep, Forget, Restore };

// What an object can ask of the window in which it is edited. Operations that take one get null outside the editor
// and then do without. Everything has a neutral answer, so that tests give only what they need.
class EditHost
{
public:
    virtual ~EditHost() = default;

    virtual CDrawDoc *GetDocument() const { return nullptr; }

    // Undo, by way of a Transaction.
    virtual void BeginTransaction(UndoScope) {}
    virtual void EndTransaction(TransactionEnd) {}
    // The newest step belongs to a text that is being typed: once the text is left, all of them are one.
    virtual void MarkStepAsTyping() {}
    virtual void JoinTypingSteps(bool /*keep*/) {} // not kept: a new text went again, there was nothing to undo

    // Selection
    virtual bool IsSelected(const CDrawObj *) const { return false; }
    virtual int SelectionCount() const { return 1; }
    virtual bool IsLeading(const CDrawObj *) const { return false; } // the last of several, by which others align
    virtual void Select(CDrawObj *, bool /*add*/ = false) {}
    virtual void ClearSelection() {}
    static constexpr QColor accentColor{0x2F, 0x6F, 0x8F}; // of frames and handles
    virtual void NotifySelectionChanged() {} // the same objects are selected, but their bars must be renewed

    // Pointer and page
    virtual double UnitsPerPixel() const { return 1.0; }      // board units that one screen pixel covers
    double PickMargin() const { return 8 * UnitsPerPixel(); } // around a point, both sides together
    virtual int HandleLevel() const { return 0; } // from 2 on only the eight handles and the shadows' can be hit
    // Where a side ends, `from` is its start.
    virtual QPoint SnapPoint(QPoint at, std::optional<QPoint> /*from*/ = {}) const { return at; }
    // What can be measured there, and where a wall meets the next one. `from` is where the line comes from.
    virtual std::optional<ObjectPoint> CatchEnd(QPoint, std::optional<QPointF> /*from*/ = {}) const { return {}; }
    virtual std::optional<ObjectPoint> CatchWall(QPoint, std::optional<QPointF> /*from*/) const { return {}; }
    virtual QPoint CursorPosition() const { return {}; } // in board units
    virtual Qt::KeyboardModifiers Modifiers() const { return Qt::NoModifier; }
    virtual bool LeansLines() const { return false; } // the key A is held: a dragged bend makes its line lean

    // Redrawing. Changes that the document announces need no call.
    virtual void InvalObj(const CDrawObj *) {}
    virtual void InvalRect(const Rect &) {}

    // Questions. Without an editor nobody answers: a message is dropped, a question is declined.
    virtual void ShowMessage(const QString & /*text*/) {}
    virtual void ShowHint(const QString & /*text*/) {} // in passing: nobody has to answer it
    virtual std::optional<QString> ChooseFile(const FileQuestion &) { return {}; }

    // Dialogs and windows that belong to an object.
    virtual bool EditProperties(CDrawObj *) { return false; }
    virtual bool EditText(CDrawObj *) { return false; } // the text dialog
    // The dialog that only objects of this kind have: the figure of a registered shape, the thickness of a wall.
    virtual bool EditSpecially(CDrawObj *, QPoint /*at*/ = {}) { return false; }
    virtual void PlayMedia(CMMediaObj &) {} // or pauses it
};
