#pragma once

#include "editor/document/PageSettings.h"
#include "editor/document/PlanInfo.h"

#include <deque>
#include <memory>
#include <optional>
#include <vector>

class CDrawDoc;
class CDrawObj;
class CMultiDoc;

// Where the user works: the page in view and what is selected there.
struct EditPlace
{
    CDrawDoc *page = nullptr;
    QList<quint16> selection; // object ids
};

// What a command is about to change. Pages, their order and their settings are always kept.
enum class UndoScope {
    Page,  // the objects of the page in view
    Board, // the objects of every page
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

private:
    struct Page
    {
        std::shared_ptr<CDrawDoc> page;
        PageSettings settings;
        bool hasObjects = false;
        std::vector<std::unique_ptr<CDrawObj>> objects;
    };
    std::vector<Page> m_pages; // in their order; keeps deleted pages alive
    EQUIPPLANINFO m_plan;
    EditPlace m_place;
    UndoScope m_scope;
};

// The undo and redo steps of one board.
class CUndoDataPool
{
public:
    explicit CUndoDataPool(CMultiDoc &board) : m_board(board) {}

    // Before a change: one call for each command of the user. depth is how many steps are kept.
    void Push(const EditPlace &place, UndoScope scope = UndoScope::Page, int depth = 20);
    // Steps back or forward. The answer says which page to show and what to select; none: no step is left.
    std::optional<EditPlace> UndoRedo(const EditPlace &now, bool redo);
    // The command that pushed the last step changed nothing after all: as if it had never been called.
    bool DropLast();
    // The last step is given up halfway: the board is again as it was before, and nothing of it can be redone.
    std::optional<EditPlace> TakeBackLast();
    void Clear();

    bool CanUndo() const { return !m_undo.empty(); }
    bool CanRedo() const { return !m_redo.empty(); }
    quint64 Revision() const { return m_revision; } // grows with every step taken, undone or dropped

private:
    std::optional<CUndoData> TakeLast();
    void Changed();

    CMultiDoc &m_board;
    std::deque<CUndoData> m_undo, m_redo; // the newest last
    // What the last step put aside, for the case that it is dropped.
    std::deque<CUndoData> m_redoBefore;
    bool m_modifiedBefore = true;
    quint64 m_revision = 0;
};
