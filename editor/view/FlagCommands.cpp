#include "common/Messages.h"
#include "editor/commands/Cmd.h"
#include "editor/document/DrawDoc.h"
#include "editor/frames/ImageGuideBox.h"
#include "editor/view/CommandBinder.h"

using namespace Qt::StringLiterals;

namespace {

const QString nothingThere = u"このページには当てはまるオブジェクトがありません。"_s;

CommandState Free(CDrawView &view) // nothing selected is protected or in a group
{
    return {FreeSelection(view).enabled && !view.GetSelection().Any(&CDrawObj::IsGroupMember)};
}

CommandBinder::ViewRule SomeSelected(bool (CDrawObj::*question)() const)
{
    return [question](CDrawView &view) { return CommandState{view.GetSelection().Any(question)}; };
}

CommandBinder::ViewRule SomeOnPage(bool (CDrawObj::*question)() const)
{
    return
        [question](CDrawView &view) { return EnabledIf(view.GetDocument()->GetObjects().Any(question), nothingThere); };
}

bool AnyNot(const CDrawObjList &objects, bool (CDrawObj::*question)() const)
{
    return std::any_of(objects.begin(), objects.end(), [question](const CDrawObj *o) { return !(o->*question)(); });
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
        object->SetDocModified();
    }
}

// Frames with a leader line may leave its start point on the page, or the mark that stands there.
bool HideObjects(CDrawView &view, const CDrawObjList &objects)
{
    const auto frameOf = [](CDrawObj *object) { return dynamic_cast<CImageGuideBox *>(object); };
    const CImageGuideBox *first = objects.isEmpty() ? nullptr : frameOf(objects.first());
    Reply keep = Reply::No;
    if (first && first->IsAnchorMarkerShown() && first->HasAnchor())
        keep = AskYesNoCancel(&view, first->HasMark() ? u"マークを残しますか？"_s : u"始点を残しますか？"_s);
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
    if (HideObjects(view, view.GetSelection()))
        view.ClearSelection();
}

CDrawObjList VisibleFrames(const CDrawView &view)
{
    CDrawObjList frames = view.GetSelection();
    frames.removeIf([](const CDrawObj *object) { return !object->IsImageGuideBox() || !object->IsShown(); });
    return frames;
}

} // namespace

void BindFlagCommands(const CommandBinder &binder)
{
    binder.BindChange(
        Cmd::Lock, [](CDrawView &view) { Change(view.GetSelection(), [](CDrawObj &o) { o.SetLock(true); }); }, Free);
    binder.BindChange(
        Cmd::Unlock, [](CDrawView &view) { Change(view.GetSelection(), [](CDrawObj &o) { o.SetLock(false); }); },
        SomeSelected(&CDrawObj::IsLocked));
    binder.BindChange(
        Cmd::UnlockAll,
        [](CDrawView &view) { Change(view.GetDocument()->GetObjects(), [](CDrawObj &o) { o.SetLock(false); }); },
        SomeOnPage(&CDrawObj::IsLocked));
    binder.BindChange(
        Cmd::Fix, [](CDrawView &view) { Change(view.GetSelection(), [](CDrawObj &o) { o.SetFix(true); }); }, Free);
    binder.BindChange(
        Cmd::Unfix, [](CDrawView &view) { Change(view.GetSelection(), [](CDrawObj &o) { o.SetFix(false); }); },
        SomeSelected(&CDrawObj::IsFixed));
    binder.BindChange(
        Cmd::UnfixAll,
        [](CDrawView &view) { Change(view.GetDocument()->GetObjects(), [](CDrawObj &o) { o.SetFix(false); }); },
        SomeOnPage(&CDrawObj::IsFixed));
    binder.BindChange(
        Cmd::ToggleLock,
        [](CDrawView &view) { Change(view.GetSelection(), [](CDrawObj &o) { o.SetLock(!o.IsLocked()); }); },
        [](CDrawView &view) {
            const CDrawObjList &selection = view.GetSelection();
            const bool possible = !selection.isEmpty() && !selection.AnyFixed() &&
                                  !selection.Any(&CDrawObj::IsGroupMember);
            return CommandState{possible, !selection.isEmpty() && selection.first()->IsLocked()};
        });

    binder.BindChange(Cmd::Hide, Hide, FreeSelection);
    binder.BindChange(
        Cmd::HidePictureFrames, [](CDrawView &view) { HideObjects(view, VisibleFrames(view)); },
        [](CDrawView &view) { return CommandState{!VisibleFrames(view).isEmpty()}; });
    binder.BindChange(
        Cmd::ShowHidden, [](CDrawView &view) { Change(view.GetSelection(), [](CDrawObj &o) { o.SetShown(true); }); },
        [](CDrawView &view) { return SomeHidden(view.GetSelection()); });
    binder.BindChange(
        Cmd::ShowAllHidden,
        [](CDrawView &view) { Change(view.GetDocument()->GetObjects(), [](CDrawObj &o) { o.SetShown(true); }); },
        [](CDrawView &view) { return SomeHidden(view.GetDocument()->GetObjects()); });

    binder.BindChange(
        Cmd::ExcludeFromPrint,
        [](CDrawView &view) { Change(view.GetSelection(), [](CDrawObj &o) { o.SetPrintable(false); }); },
        [](CDrawView &view) {
            return CommandState{FreeSelection(view).enabled && view.GetSelection().Any(&CDrawObj::IsPrintable)};
        });
    binder.BindChange(
        Cmd::IncludeInPrint,
        [](CDrawView &view) { Change(view.GetSelection(), [](CDrawObj &o) { o.SetPrintable(true); }); },
        [](CDrawView &view) {
            return CommandState{FreeSelection(view).enabled && AnyNot(view.GetSelection(), &CDrawObj::IsPrintable)};
        });
    binder.BindChange(
        Cmd::IncludeAllInPrint,
        [](CDrawView &view) { Change(view.GetDocument()->GetObjects(), [](CDrawObj &o) { o.SetPrintable(true); }); },
        [](CDrawView &view) {
            const CDrawObjList &objects = view.GetDocument()->GetObjects();
            return EnabledIf(AnyNot(objects, &CDrawObj::IsPrintable) && !objects.AnyProtected(), nothingThere);
        });
}
