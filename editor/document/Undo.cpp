/*
 * Keeps the undo and redo steps of a board. A CUndoData is a snapshot taken before a command;
 * CUndoDataPool opens one with Begin, lets nested commands share it, and in End keeps it, drops it
 * or reports that it must be taken back. Undo and redo are the same operation with the two lists
 * exchanged: the present state is pushed on one list before the step from the other is restored.
 * Numbered states tell whether the board is again as it was saved.
 */
#include "editor/document/Undo.h"

#include "editor/document/MultiDoc.h"
#include "editor/document/ObjectStates.h"
#include "editor/drawobj/DrawObjList.h"
#include "editor/drawobj/WallFollowers.h"
#include "editor/frames/ImageGroup.h"
#include "editor/image/PlanScale.h"
#include "platform/Each.h"

#include <algorithm>

using namespace Qt::StringLiterals;

// The settings and revision of each page are kept, but its objects only within the scope.
// Restoring a page-wide step thus leaves the objects of other pages alone.
CUndoData::CUndoData(const CMultiDoc &board, const EditPlace &place, UndoScope scope)
    : m_plan(board.m_plan), m_slides(board.m_slides.range), m_place(place), m_scope(scope)
{
    m_pages.reserve(board.m_pages.size());
    for (const auto &page : board.m_pages) {
        Page &kept = m_pages.emplace_back(Page{page, page->Settings(), page->GetRevision(), false, {}, {}});
        if (scope == UndoScope::Board || page.get() == place.page)
            KeepObjects(kept);
    }
}

void CUndoData::KeepObjects(Page &kept)
{
    kept.hasObjects = true;
    kept.objects.reserve(size_t(kept.page->GetObjects().size()));
    for (const CDrawObj *object : kept.page->GetObjects())
        kept.objects.push_back(object->Snapshot());
}

// Turns a step for one page into one for the board. This works only as long as the command has not
// touched the other pages, since their objects are copied as they are now.
void CUndoData::Widen(const CMultiDoc &board)
{
    if (std::exchange(m_scope, UndoScope::Board) == UndoScope::Board)
        return;
    for (Page &kept : m_pages) // those outside the scope are still as they were
        if (!kept.hasObjects && board.GetPageIndex(kept.page.get()) >= 0)
            KeepObjects(kept);
}

// Adds the pages that the board has but the newest step does not know, so that restoring an older
// step does not remove them. They come without objects, which Restore then leaves as they are.
bool CUndoData::KeepPages(const CMultiDoc &board, const CUndoData &next)
{
    const size_t before = m_pages.size();
    for (size_t i = 0; i < board.m_pages.size(); ++i) {
        const auto &page = board.m_pages[i];
        if (std::ranges::find(next.m_pages, page, &Page::page) != next.m_pages.end())
            continue;
        // The pages lie in descending order of kind. With the kinds 2, 1, 1 a page of kind 1 from
        // place 0 of the board has the range 1 to 3, so it is inserted at 1 and not before the
        // page of kind 2.
        const auto [first, last] = std::ranges::equal_range(m_pages, page->GetKind(), std::greater(),
                                                            [](const Page &kept) { return kept.settings.kind; });
        const auto there = m_pages.begin() + std::min(i, m_pages.size());
        m_pages.insert(std::clamp(there, first, last), {page, page->Settings(), page->GetRevision(), false, {}, {}});
    }
    return m_pages.size() > before;
}

// Compares revisions instead of objects, which is quick but misses a change that did not raise the
// revision; End looks for those with HoldsTheSameObjects.
bool CUndoData::IsUnchanged(const CMultiDoc &board) const
{
    return m_plan == board.m_plan && m_slides == board.m_slides.range &&
           std::equal(m_pages.begin(), m_pages.end(), board.m_pages.begin(), board.m_pages.end(),
                      [](const Page &kept, const auto &page) {
                          return kept.page == page && kept.revision == page->GetRevision() &&
                                 kept.settings == page->Settings();
                      });
}

CDrawObjList CUndoData::Page::GetObjects() const
{
    return CDrawObjList(objects);
}

bool CUndoData::HoldsTheSameObjects() const
{
    return std::ranges::all_of(m_pages, [&](const Page &kept) {
        return !kept.hasObjects || StoredBytes(kept.GetObjects()) == StoredBytes(kept.page->GetObjects());
    });
}

// Runs during a transaction with finished false, and once at its end with true. Pages whose
// revision is still the kept one are skipped. movedWalls stays in the step, so that each call gets
// what the previous one left there.
void CUndoData::FollowPlans(bool finished)
{
    for (Page &kept : m_pages)
        if (kept.hasObjects && kept.revision != kept.page->GetRevision()) {
            if (finished)
                ::FollowPlans(kept.GetObjects(), *kept.page);
            ::FollowWalls(kept.GetObjects(), *kept.page, kept.movedWalls, finished);
            if (finished) {
                FitGroups(kept.GetObjects(), *kept.page);
                RememberPlans(kept.GetObjects(), *kept.page);
            }
        }
}

QList<CDrawDoc *> CUndoData::FindChangedPages(const CMultiDoc &board) const
{
    const auto isSame = [](const Page &kept, const auto &page) { return kept.page == page; };
    // If pages were added, removed or moved, the empty list means that no single page can be
    // named; PlaceToShow then uses the place of the command.
    if (!std::equal(m_pages.begin(), m_pages.end(), board.m_pages.begin(), board.m_pages.end(), isSame))
        return {};
    QList<CDrawDoc *> changed;
    for (const Page &kept : m_pages)
        if (kept.revision != kept.page->GetRevision() || kept.settings != kept.page->Settings())
            changed += kept.page.get();
    return changed;
}

// Counts objects that the new page size cuts off. Paper of 210 by 297 is taken as 2100 by 2970;
// turned to 2970 by 2100, an object from 2000 to 2500 down the page is counted. Only its part on
// the old page matters, so what already stuck out there does not count by itself.
int CUndoData::CountCutOff() const
{
    qsizetype count = 0;
    for (const Page &kept : m_pages) {
        const Rect before({}, kept.settings.back.paper * 10), now({}, kept.page->GetExtent());
        if (now.contains(before))
            continue;
        count += std::ranges::count_if(kept.page->GetObjects(), [&](const CDrawObj *object) {
            return !object->IsGrouped() && !object->HasOwner() && object->IsShown() &&
                   !now.contains(object->GetDisplayRect() & before);
        });
    }
    return int(count);
}

CUndoData::~CUndoData() = default;
CUndoData::CUndoData(CUndoData &&) noexcept = default;
CUndoData &CUndoData::operator=(CUndoData &&) noexcept = default;

// Uses the step up: the objects are moved into the pages, so it can be restored once. Whoever
// needs the way back has to take a new snapshot before.
EditPlace CUndoData::Restore(CMultiDoc &board)
{
    auto pages = Each<CMultiDoc::Pages>(m_pages, &Page::page);
    if (pages != board.m_pages)
        board.SetPages(std::move(pages));
    for (Page &kept : m_pages) {
        kept.page->SetSettings(kept.settings);
        if (kept.hasObjects)
            kept.page->SetObjects(std::move(kept.objects));
    }
    board.m_plan = m_plan;
    board.m_slides.range = m_slides;
    board.NoteChange();
    return m_place;
}

void CUndoDataPool::Changed()
{
    ++m_revision;
    emit m_board.undoChanged();
}

void CUndoDataPool::Push(const EditPlace &place, UndoScope scope)
{
    // The redo steps are set aside rather than lost, as TakeLast returns them if the new step
    // comes to nothing.
    m_redoBefore = std::exchange(m_redo, {});
    m_undo.emplace_back(m_board, place, scope);
    m_undo.back().unchanged = !m_board.IsModified();
    // The step gets the number of the state before the command, the board a new one. With state 4
    // and newest 6, the step holds 4 and the board becomes 7, so a number is not used twice after
    // an undo.
    m_undo.back().state = std::exchange(m_state, ++m_newest);
    Changed();
}

void CUndoDataPool::Begin(const EditPlace &place, UndoScope scope)
{
    // Inner transactions add no step of their own, but one that needs the whole board widens the
    // outer step before it changes anything.
    if (m_open++ == 0)
        Push(place, scope);
    else if (scope == UndoScope::Board)
        m_undo.back().Widen(m_board);
}

void CUndoDataPool::FollowPlans()
{
    if (IsOpen())
        m_undo.back().FollowPlans(false);
}

CUndoDataPool::Outcome CUndoDataPool::End(TransactionEnd how, int depth)
{
    // Remembered until the outermost end, so that one failed inner transaction takes back the
    // whole command.
    m_abandoned |= how == TransactionEnd::Restore;
    if (--m_open > 0)
        return Outcome::Inner;
    const bool takeBack = std::exchange(m_abandoned, false);
    // Done before the step is closed, so that what follows the plans is undone together with the
    // command.
    if (how == TransactionEnd::Keep && !takeBack)
        m_undo.back().FollowPlans(true);
    if (how == TransactionEnd::Forget || m_undo.back().IsUnchanged(m_board)) {
        if (onSilentChange && !m_undo.back().HoldsTheSameObjects())
            onSilentChange();
        DropLast();
        return Outcome::Nothing;
    }
    // The step stays in m_undo, where TakeBackLast finds it.
    if (takeBack)
        return Outcome::TakeBack;
    // For a step of one page the list stays empty, and the place of the command is shown.
    if (m_undo.back().Scope() == UndoScope::Board)
        m_undo.back().changedPages = m_undo.back().FindChangedPages(m_board);
    // The oldest steps go first. A depth of 0 or less removes even the step just made.
    while (int(m_undo.size()) > std::max(depth, 0))
        m_undo.pop_front();
    Changed();
    return Outcome::Step;
}

void CUndoDataPool::KeepWithLast(const FormerFile &file)
{
    if (!m_undo.empty())
        m_undo.back().file = file;
}

void CUndoDataPool::TakeTogether(CUndoDataPool &other)
{
    // Shared by all pools and raised before use, so 0 is never given out and GetCommon can return
    // it for an empty list.
    static quint64 last = 0;
    ++last;
    for (CUndoDataPool *pool : {this, &other})
        if (!pool->m_undo.empty())
            pool->m_undo.back().common = last;
}

quint64 CUndoDataPool::GetCommon(bool redo) const
{
    const std::deque<CUndoData> &steps = redo ? m_redo : m_undo;
    return steps.empty() ? 0 : steps.back().common;
}

bool CUndoDataPool::KeepPages(bool redo)
{
    std::deque<CUndoData> &steps = redo ? m_redo : m_undo;
    bool kept = false;
    for (CUndoData &step : steps) {
        // The newest step comes last in the loop. Until then it still lacks the new pages, so each
        // older step gets them too and the result is the same for each.
        kept = step.KeepPages(m_board, steps.back());
        if (kept && step.state == m_saved) // the file lacks them
            ForgetSaved();
    }
    return kept;
}

void CUndoDataPool::JoinLast()
{
    if (m_undo.size() > 1)
        m_undo.pop_back(); // the older one knows how all of it began
}

void CUndoDataPool::KeepAllPages()
{
    if (m_undo.empty() || m_undo.back().Scope() == UndoScope::Board)
        return;
    m_undo.back().Widen(m_board);
    m_undo.back().changedPages = {m_undo.back().Place().page}; // by the command itself: it is shown again
}

void CUndoDataPool::MarkLastAsTyping()
{
    if (!m_undo.empty())
        m_undo.back().typing = true;
}

void CUndoDataPool::JoinTyping()
{
    // Three typing steps in a row shrink to the first, which undoes the whole text at once. Its
    // mark is then cleared, so that later typing starts a step of its own.
    while (m_undo.size() > 1 && m_undo.back().typing && m_undo[m_undo.size() - 2].typing)
        JoinLast();
    if (!m_undo.empty())
        m_undo.back().typing = false;
    // UndoRedo carries the mark along; a redone step would otherwise join with new typing.
    for (CUndoData &step : m_redo)
        step.typing = false;
}

// What somebody else has written meanwhile stays, and the step lets go of the file.
Result<> CUndoDataPool::ExchangeFile(CUndoData &step)
{
    if (!step.file)
        return {};
    // A copy, as step.file is reset or overwritten below while the path is still needed.
    const FormerFile file = *step.file;
    if (!file.IsAsLeft() || m_board.Files().IsKeptForOthers(file.Path())) {
        step.file.reset();
        return Error(ErrorCode::Other,
                     u"リンク先の画像ファイルは、その後ほかで変更または保存されたため、そのまま残しました。\n%1"_s.arg(
                         file.Path()));
    }
    const Result<FormerFile> now = m_board.Files().Exchange(file);
    if (now)
        step.file = *now;
    // On failure the step keeps its file, by which UndoRedo tells this case from a file that was
    // let go.
    return now ? Result<>() : now.error();
}

namespace {

// Where something changes: on the page in view, on that of the command, or else on the first that does.
EditPlace PlaceToShow(const EditPlace &ofCommand, const EditPlace &now, const QList<CDrawDoc *> &changed)
{
    if (changed.contains(now.page))
        return now.page == ofCommand.page ? ofCommand : EditPlace{now.page, {}};
    return changed.isEmpty() || changed.contains(ofCommand.page) ? ofCommand : EditPlace{changed.first(), {}};
}

} // namespace

std::optional<EditPlace> CUndoDataPool::UndoRedo(const EditPlace &now, bool redo, Result<> *file)
{
    std::deque<CUndoData> &source = redo ? m_redo : m_undo, &target = redo ? m_undo : m_redo;
    if (source.empty() || IsOpen())
        return {};
    // The file goes first, while nothing else has changed. If the exchange fails, the step stays
    // where it is and can be tried again; if the step has let go of the file, the board is still
    // restored and the caller only gets the message.
    if (const Result<> exchanged = ExchangeFile(source.back()); !exchanged) {
        if (file)
            *file = exchanged;
        if (source.back().file)
            return {};
    }
    CUndoData step = std::move(source.back());
    source.pop_back();
    m_redoBefore.clear();
    // What the step brings back is what has to be kept now, whichever page is in view meanwhile.
    EditPlace kept = now;
    if (step.Scope() == UndoScope::Page && step.Place().page != now.page)
        kept = {step.Place().page, {}};
    // Must come before Restore, which overwrites the state that the opposite step has to keep.
    target.emplace_back(m_board, kept, step.Scope());
    target.back().typing = step.typing;
    target.back().file = step.file;
    target.back().common = step.common;
    // The two numbers change places. If the file was saved at 0 and a command led to 1, undo
    // leaves 1 in the redo step and 0 on the board, which equals m_saved and clears the modified
    // flag.
    target.back().state = std::exchange(m_state, step.state);
    target.back().changedPages = step.changedPages;
    const EditPlace place = PlaceToShow(step.Restore(m_board), now, step.changedPages);
    if (m_state == m_saved)
        m_board.SetModifiedFlag(false);
    Changed();
    return place;
}

// Removes the step as if Push had not happened, with the former state number and redo steps. The
// content of the board is left to the caller: DropLast keeps it, TakeBackLast restores it.
std::optional<CUndoData> CUndoDataPool::TakeLast()
{
    if (m_undo.empty())
        return {};
    CUndoData step = std::move(m_undo.back());
    m_undo.pop_back();
    m_state = step.state;
    m_redo = std::exchange(m_redoBefore, {});
    return step;
}

void CUndoDataPool::ForgetStep(const CUndoData &step)
{
    // The flag is cleared only if the board was unmodified when the step began and the saved state
    // is still that one.
    if (step.unchanged && m_state == m_saved)
        m_board.SetModifiedFlag(false);
    Changed();
}

bool CUndoDataPool::DropLast()
{
    const std::optional<CUndoData> step = TakeLast();
    if (step)
        ForgetStep(*step);
    return step.has_value();
}

std::optional<EditPlace> CUndoDataPool::TakeBackLast()
{
    std::optional<CUndoData> step = TakeLast();
    if (!step)
        return {};
    const EditPlace place = step->Restore(m_board);
    ForgetStep(*step);
    return place;
}

// The state number stays, so the board can still be compared with what was saved.
void CUndoDataPool::Clear()
{
    m_undo.clear();
    m_redo.clear();
    m_redoBefore.clear();
    Changed();
}
