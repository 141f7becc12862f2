#pragma once

#include "editor/document/FilesBeside.h"
#include "editor/document/PageSettings.h"
#include "editor/document/PlanInfo.h"
#include "editor/drawobj/EditHost.h"

#include <QSet>

#include <deque>
#include <memory>
#include <optional>
#include <vector>

class CDrawDoc;
class CDrawObj;
class CDrawObjList;
class CMultiDoc;

// Where the user works: the page in view and what is selected there.
struct EditPlace
{
    CDrawDoc *page = nullptr;
    QList<quint16> selection; // object ids
};

// The board as it was before a command. Pictures and other large data are shared, never copied.
class CUndoData
{
public:
    CUndoData(const CMultiDoc &board, const EditPlace &place, UndoScope scope);
    ~CUndoData();
    CUndoData(CUndoData &&) noexcept;
    CUndoData &operator=(CUndoData &&) noexcept;

    UndoScope Scope() const { return m_scope; }
    const EditPlace &Place() const { return m_place; }
    EditPlace Restore(CMultiDoc &board); // once
    void Widen(const CMultiDoc &board);  // keeps the objects of every page from now on
    // It does not take away what the next step would. False: that takes none.
    bool KeepPages(const CMultiDoc &board, const CUndoData &next);
    bool IsUnchanged(const CMultiDoc &board) const;
    bool HoldsTheSameObjects() const; // as the pages do now: slow
    void FollowPlans(bool finished);
    // Pages that its command changed, as long as it neither added nor moved any.
    QList<CDrawDoc *> FindChangedPages(const CMultiDoc &board) const;
    int CountCutOff() const; // things that the paper shows less of since then

    quint64 state = 0;              // the number of the state that it brings back
    bool unchanged = false;         // the board was as it was saved
    bool typing = false;            // taken while a text was typed that is not left yet
    std::optional<FormerFile> file; // that its command has replaced: goes back and forth with the step
    quint64 common = 0;             // the number of a step that several boards took together
    QList<CDrawDoc *> changedPages; // of a step of the whole board

private:
    struct Page
    {
        std::shared_ptr<CDrawDoc> page;
        PageSettings settings;
        quint64 revision = 0;
        bool hasObjects = false;
        std::vector<std::unique_ptr<CDrawObj>> objects;
        QSet<quint16> movedWalls; // and doors, while the change goes on
        CDrawObjList GetObjects() const;
    };
    static void KeepObjects(Page &kept);

    std::vector<Page> m_pages; // in their order; keeps deleted pages alive
    EQUIPPLANINFO m_plan;
    SlideRange m_slides;
    EditPlace m_place;
    UndoScope m_scope;
};

// The undo and redo steps of one board.
class CUndoDataPool
{
public:
    explicit CUndoDataPool(CMultiDoc &board) : m_board(board) {}

    // Called when a change ends that told nobody of itself, so that it would be lost. Only tests set it, as it compares
    // all that a page stores.
    inline static void (*onSilentChange)() = nullptr;

    // Around a change. A pair inside another belongs to that.
    void Begin(const EditPlace &place, UndoScope scope);
    enum class Outcome {
        Inner,    // the change goes on
        Nothing,  // nothing was changed: no step
        Step,     // depth is how many are kept
        TakeBack, // the caller lets go of all objects and calls TakeBackLast
    };
    Outcome End(TransactionEnd how, int depth);
    bool IsOpen() const { return m_open > 0; }
    void FollowPlans(); // while a change goes on: what stands in walls or measures them is seen as it will be

    void KeepWithLast(const FormerFile &file); // the newest step has replaced it
    void TakeTogether(CUndoDataPool &other);   // the newest steps of both are one of the user
    quint64 GetCommon(bool redo) const;        // of the step that comes next; 0: no other board took it
    bool KeepPages(bool redo);                 // that the next step would take away; false: it takes none
    void JoinLast();                           // the newest step belongs to the one before
    void KeepAllPages();                       // what follows from the newest step changes others than its own
    // Steps of a text that was typed become one.
    void MarkLastAsTyping();
    void JoinTyping();

    // Steps back or forward. The answer says which page to show and what to select; none: no step is left, or its
    // file cannot be written and the step stays. file: what is to be said about that.
    std::optional<EditPlace> UndoRedo(const EditPlace &now, bool redo, Result<> *file = nullptr);
    // The command that pushed the last step changed nothing after all: as if it had never been called.
    bool DropLast();
    // The last step is given up halfway: the board is again as it was before, and nothing of it can be redone.
    std::optional<EditPlace> TakeBackLast();
    void Clear();
    // The board is now what its file holds; going back or forward to here makes it unchanged again.
    void MarkSaved() { m_saved = m_state; }
    void ForgetSaved() { m_saved = 0; } // no step leads back to what the file holds

    int CountCutOff() const { return m_undo.empty() ? 0 : m_undo.back().CountCutOff(); } // by the newest step
    bool CanUndo() const { return !m_undo.empty(); }
    bool CanRedo() const { return !m_redo.empty(); }
    quint64 Revision() const { return m_revision; } // grows with every step taken, undone or dropped

private:
    void Push(const EditPlace &place, UndoScope scope);
    std::optional<CUndoData> TakeLast();
    void Changed();
    void ForgetStep(const CUndoData &step);
    Result<> ExchangeFile(CUndoData &step);

    CMultiDoc &m_board;
    std::deque<CUndoData> m_undo, m_redo; // the newest last
    // What the last step put aside, for the case that it is dropped.
    std::deque<CUndoData> m_redoBefore;
    quint64 m_revision = 0;
    quint64 m_state = 1, m_newest = 1, m_saved = 1; // states have numbers: the present one, the last given, the saved
    int m_open = 0;                                 // how many changes are under way inside each other
    bool m_abandoned = false;
};
