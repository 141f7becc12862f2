#include "editor/document/MultiDoc.h"
#include "editor/document/ProfileInfo.h"
#include "editor/view/CommandBinder.h"
#include "editor/view/DisplaySwitches.h"
#include "editor/view/Snapping.h"

namespace {

// Page settings that a command switches: the page keeps them, so they belong to undo like everything else.
template <class Change>
void ChangeSettings(CDrawView &view, const Change &change)
{
    PageSettings settings = view.GetDocument()->Settings();
    change(settings);
    view.PushUndo();
    view.GetDocument()->SetSettings(settings);
}

void BindSnap(const CommandBinder &binder, int command, bool SnapSettings::*which)
{
    binder.Bind(
        command,
        [which](CDrawView &view) {
            SnapSettings snap = view.GetSnapSettings();
            snap.*which = !(snap.*which);
            view.SetSnapSettings(snap);
        },
        [which](CDrawView &view) {
            return CommandState{true, view.GetSnapSettings().*which};
        });
}

void BindSwitch(const CommandBinder &binder, int command, bool DisplaySwitches::*which)
{
    binder.Bind(
        command,
        [which](CDrawView &view) {
            bool &on = DisplaySwitches::Get().*which;
            on = !on;
            for (const CDrawView *each : view.window()->findChildren<CDrawView *>()) // boards may lie side by side
                each->viewport()->update();
        },
        [which](CDrawView &) {
            return CommandState{true, DisplaySwitches::Get().*which};
        });
}

} // namespace

DisplaySwitches &DisplaySwitches::Get()
{
    static DisplaySwitches switches;
    return switches;
}

void BindDisplayCommands(const CommandBinder &binder)
{
    BindSwitch(binder, 32791, &DisplaySwitches::fast);
    BindSwitch(binder, 32850, &DisplaySwitches::cleanCopy);
    BindSwitch(binder, 32784, &DisplaySwitches::oleObjects);
    binder.Bind(
        36466,
        [](CDrawView &view) {
            bool &shown = view.GetBoard().DefaultAttributes().inkShown;
            shown = !shown;
            view.GetBoard().SetModifiedFlag();
            for (CDrawObj *object : CDrawObjList(view.GetSelection())) {
                if (!object->IsShown())
                    view.Deselect(object);
            }
            view.viewport()->update();
        },
        [](CDrawView &view) {
            return CommandState{true, view.GetBoard().DefaultAttributes().inkShown};
        });
    binder.Bind(
        32769,
        [](CDrawView &view) { ChangeSettings(view, [](PageSettings &s) { s.back.grid.shown = !s.back.grid.shown; }); },
        [](CDrawView &view) {
            return CommandState{true, view.GetDocument()->Settings().back.grid.shown};
        });
    binder.Bind(
        32796, [](CDrawView &view) { ChangeSettings(view, [](PageSettings &s) { s.rulersShown = !s.rulersShown; }); },
        [](CDrawView &view) {
            return CommandState{true, view.GetDocument()->Settings().rulersShown};
        });
    binder.Bind(
        33284, [](CDrawView &view) { ChangeSettings(view, [](PageSettings &s) { s.guidesShown = !s.guidesShown; }); },
        [](CDrawView &view) {
            return CommandState{true, view.GetDocument()->Settings().guidesShown};
        });
    binder.Bind(
        33084, [](CDrawView &view) { view.ShowPrintableArea(!view.IsPrintableAreaShown()); },
        [](CDrawView &view) {
            return CommandState{true, view.IsPrintableAreaShown()};
        });
    binder.Bind(
        33570, [](CDrawView &view) { view.GuideLines().SetLocked(view.GuideLines().HasLocked(false, false), false); },
        [](CDrawView &view) {
            return CommandState{!view.GuideLines().Selected().isEmpty(), view.GuideLines().HasLocked(true, false)};
        });
    struct LockCommand
    {
        int id;
        bool lock, all;
    };
    for (const LockCommand &row :
         {LockCommand{33571, true, false}, {33572, false, false}, {33573, true, true}, {33574, false, true}}) {
        binder.Bind(
            row.id, [row](CDrawView &view) { view.GuideLines().SetLocked(row.lock, row.all); },
            [row](CDrawView &view) { return CommandState{view.GuideLines().HasLocked(!row.lock, row.all)}; });
    }
    BindSnap(binder, 33085, &SnapSettings::toGrid);
    BindSnap(binder, 33309, &SnapSettings::toGuides);
    BindSnap(binder, 33286, &SnapSettings::toObjects);
    for (const auto &[command, kind] : {std::pair{36337, Snapping::Centres},
                                        {36338, Snapping::Middles},
                                        {36339, Snapping::Ends},
                                        {36340, Snapping::Crossings}})
        binder.Bind(
            command, [kind = kind](CDrawView &view) { view.GetBoard().DefaultAttributes().snapPosition ^= kind; },
            [kind = kind](CDrawView &view) {
                return CommandState{true, (view.GetBoard().DefaultAttributes().snapPosition & kind) != 0};
            });

    binder.Bind(32789, [](CDrawView &view) { view.FitPage(); });
    binder.Bind(
        33199, [](CDrawView &view) { view.ZoomIn(); }, [](CDrawView &view) { return CommandState{view.CanZoomIn()}; });
    binder.Bind(
        33198, [](CDrawView &view) { view.ZoomOut(); },
        [](CDrawView &view) { return CommandState{view.CanZoomOut()}; });
    binder.Bind(
        33204, [](CDrawView &view) { view.ZoomBack(); },
        [](CDrawView &view) { return CommandState{view.CanZoomBack()}; });
    binder.Bind(
        33322, [](CDrawView &view) { view.ZoomAgain(); },
        [](CDrawView &view) { return CommandState{view.CanZoomAgain()}; });
}
