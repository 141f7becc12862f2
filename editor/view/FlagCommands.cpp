/*
 * Binds commands that set flags of drawing objects, such as locked, fixed, hidden or printable, to
 * a view. A table pairs a command with a setter and with a rule that tells whether the command is
 * possible, and one loop turns the rows into bindings. Their actions run through Change, on the
 * selection or on all objects of the page. Hiding is bound apart from the table, because it may
 * ask a question first and can be cancelled.
 */
#include "common/Messages.h"
#include "editor/commands/Cmd.h"
#include "editor/document/DrawDoc.h"
#include "editor/frames/ImageGuideBox.h"
#include "editor/view/CommandBinder.h"

using namespace Qt::StringLiterals;

namespace {

const QString nothingThere = u"このページには当てはまるオブジェクトがありません。"_s;

bool Free(const CDrawView &view) // nothing selected is protected or in a group
{
    return FreeSelection(view) && !view.GetSelection().Any(&CDrawObj::IsGroupMember);
}

// The member pointer is captured by value, so the rule can outlive this call. An empty selection
// gives false.
CommandBinder::Rule SomeSelected(bool (CDrawObj::*question)() const)
{
    return [question](const CDrawView &view) { return view.GetSelection().Any(question); };
}

CommandBinder::Rule SomeOnPage(bool (CDrawObj::*question)() const)
{
    return
        [question](CDrawView &view) { return EnabledIf(view.GetDocument()->GetObjects().Any(question), nothingThere); };
}

// Asks for one object that lacks the property, so an empty list gives false and leaves the command
// disabled.
bool AnyNot(const CDrawObjList &objects, bool (CDrawObj::*question)() const)
{
    return std::ranges::any_of(objects, [question](const CDrawObj *o) { return !(o->*question)(); });
}

CommandState SomeHidden(const CDrawObjList &objects)
{
    return EnabledIf(AnyNot(objects, &CDrawObj::IsShown), QStringLiteral("非表示のオブジェクトはありません。"));
}

// Flags are set in silence: reading a board sets them too.
void Change(const CDrawObjList &objects, const std::function<void(CDrawObj &)> &change)
{
    for (CDrawObj *object : objects) {
        change(*object);
        // Marked after the setter has run, for each object, so the setters in the table below need
        // not do it themselves.
        object->SetDocModified();
    }
}

// Frames with a leader line may leave its start point on the page, or the mark that stands there.
bool HideObjects(CDrawView &view, const CDrawObjList &objects)
{
    const auto frameOf = [](CDrawObj *object) { return dynamic_cast<CImageGuideBox *>(object); };
    // Only the first object decides whether there is a question; the answer then holds for all
    // frames in the list.
    const CImageGuideBox *first = objects.isEmpty() ? nullptr : frameOf(objects.first());
    // Without a question the answer stays No, and frames are hidden along with their start point
    // or mark.
    Reply keep = Reply::No;
    if (first && first->IsAnchorMarkerShown() && first->HasAnchor())
        keep = AskYesNoCancel(&view, first->HasMark() ? u"マークを残しますか？"_s : u"始点を残しますか？"_s);
    // Leaves before the first change, so a cancelled command has altered nothing.
    if (keep == Reply::Cancel)
        return false;
    Change(objects, [&](CDrawObj &object) {
        if (CImageGuideBox *frame = frameOf(&object))
            frame->Hide(keep == Reply::Yes);
        else
            object.SetShown(false);
    });
    return true;
}

void Hide(CDrawView &view)
{
    // After a cancel the selection stays, so that the user can go on with it.
    if (HideObjects(view, view.GetSelection()))
        view.ClearSelection();
}

CDrawObjList VisibleFrames(const CDrawView &view)
{
    // A copy, so that the removal below does not touch the selection. The function serves both as
    // the rule of HidePictureFrames and as the source of what it hides, so the two cannot
    // disagree.
    CDrawObjList frames = view.GetSelection();
    frames.removeIf([](const CDrawObj *object) { return !object->IsImageGuideBox() || !object->IsShown(); });
    return frames;
}

} // namespace

void BindFlagCommands(const CommandBinder &binder)
{
    struct Flag
    {
        int command;
        bool ofPage; // of all objects there, not of those that are selected
        void (*set)(CDrawObj &object);
        CommandBinder::Rule rule;
    };
    const Flag flags[] = {
        {Cmd::Lock, false, [](CDrawObj &o) { o.SetLock(true); }, Free},
        {Cmd::Unlock, false, [](CDrawObj &o) { o.SetLock(false); }, SomeSelected(&CDrawObj::IsLocked)},
        {Cmd::UnlockAll, true, [](CDrawObj &o) { o.SetLock(false); }, SomeOnPage(&CDrawObj::IsLocked)},
        {Cmd::Fix, false, [](CDrawObj &o) { o.SetFix(true); }, Free},
        {Cmd::Unfix, false, [](CDrawObj &o) { o.SetFix(false); }, SomeSelected(&CDrawObj::IsFixed)},
        {Cmd::UnfixAll, true, [](CDrawObj &o) { o.SetFix(false); }, SomeOnPage(&CDrawObj::IsFixed)},
        {Cmd::ToggleLock, false, [](CDrawObj &o) { o.SetLock(!o.IsLocked()); },
         [](CDrawView &view) {
             const CDrawObjList &selection = view.GetSelection();
             const bool possible = !selection.isEmpty() && !selection.AnyFixed() &&
                                   !selection.Any(&CDrawObj::IsGroupMember);
             // The second value follows the first object alone, while the setter flips each object
             // by its own state.
             return CommandState{possible, !selection.isEmpty() && selection.first()->IsLocked()};
         }},
        {Cmd::ShowHidden, false, [](CDrawObj &o) { o.SetShown(true); },
         [](CDrawView &view) { return SomeHidden(view.GetSelection()); }},
        {Cmd::ShowAllHidden, true, [](CDrawObj &o) { o.SetShown(true); },
         [](CDrawView &view) { return SomeHidden(view.GetDocument()->GetObjects()); }},
        {Cmd::ExcludeFromPrint, false, [](CDrawObj &o) { o.SetPrintable(false); },
         [](CDrawView &view) { return FreeSelection(view) && view.GetSelection().Any(&CDrawObj::IsPrintable); }},
        {Cmd::IncludeInPrint, false, [](CDrawObj &o) { o.SetPrintable(true); },
         [](CDrawView &view) { return FreeSelection(view) && AnyNot(view.GetSelection(), &CDrawObj::IsPrintable); }},
        {Cmd::IncludeAllInPrint, true, [](CDrawObj &o) { o.SetPrintable(true); },
         [](CDrawView &view) {
             const CDrawObjList &objects = view.GetDocument()->GetObjects();
             // One protected object on the page is enough to disable this command, even if others
             // are excluded from print.
             return EnabledIf(AnyNot(objects, &CDrawObj::IsPrintable) && !objects.AnyProtected(), nothingThere);
         }},
    };
    for (const Flag &flag : flags)
        binder.BindChange(
            flag.command,
            [ofPage = flag.ofPage, set = flag.set](CDrawView &view) {
                // Both values are copied into the lambda, because the table is gone when this
                // function returns.
                Change(ofPage ? view.GetDocument()->GetObjects() : view.GetSelection(), set);
            },
            flag.rule);
    binder.BindChange(Cmd::Hide, Hide, FreeSelection);
    // Unlike Hide, this leaves the selection as it is, since it may hold objects that are not
    // hidden here.
    binder.BindChange(
        Cmd::HidePictureFrames, [](CDrawView &view) { HideObjects(view, VisibleFrames(view)); }, VisibleFrames);
}
