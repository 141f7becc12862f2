#include "editor/commands/Cmd.h"
#include "editor/document/MultiDoc.h"
#include "editor/document/ProfileInfo.h"
#include "editor/drawobj/Transaction.h"
#include "editor/view/CommandBinder.h"
#include "editor/view/DisplaySwitches.h"
#include "editor/view/Snapping.h"

using namespace Qt::StringLiterals;

namespace {

const QString selectGuide = u"ガイドラインを選択すると使えます。"_s, noFormerZoom = u"戻すズーム率がありません。"_s;

// Page settings that a command switches: the page keeps them, so they belong to undo like everything else.
template <class Change>
void ChangeSettings(CDrawView &view, const Change &change)
{
    PageSettings settings = view.GetDocument()->Settings();
    change(settings);
    Transaction step(view);
    view.GetDocument()->SetSettings(settings);
    step.commit();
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
    BindSwitch(binder, Cmd::FastDisplay, &DisplaySwitches::fast);
    BindSwitch(binder, Cmd::CleanDisplay, &DisplaySwitches::cleanCopy);
    BindSwitch(binder, Cmd::ShowOleObjects, &DisplaySwitches::oleObjects);
    binder.Bind(
        Cmd::ShowInk,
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
        Cmd::ShowGrid,
        [](CDrawView &view) { ChangeSettings(view, [](PageSettings &s) { s.back.grid.shown = !s.back.grid.shown; }); },
        [](CDrawView &view) {
            return CommandState{true, view.GetDocument()->Settings().back.grid.shown};
        });
    binder.Bind(
        Cmd::ShowRulers,
        [](CDrawView &view) { ChangeSettings(view, [](PageSettings &s) { s.rulersShown = !s.rulersShown; }); },
        [](CDrawView &view) {
            return CommandState{true, view.GetDocument()->Settings().rulersShown};
        });
    binder.Bind(
        Cmd::ShowGuides,
        [](CDrawView &view) { ChangeSettings(view, [](PageSettings &s) { s.guidesShown = !s.guidesShown; }); },
        [](CDrawView &view) {
            return CommandState{true, view.GetDocument()->Settings().guidesShown};
        });
    binder.Bind(
        Cmd::ShowPrintableArea, [](CDrawView &view) { view.ShowPrintableArea(!view.IsPrintableAreaShown()); },
        [](CDrawView &view) {
            return CommandState{true, view.IsPrintableAreaShown()};
        });
    binder.Bind(
        Cmd::ToggleGuideLock,
        [](CDrawView &view) { view.GuideLines().SetLocked(view.GuideLines().HasLocked(false, false), false); },
        [](CDrawView &view) {
            CommandState state = EnabledIf(!view.GuideLines().Selected().isEmpty(), selectGuide);
            state.checked = view.GuideLines().HasLocked(true, false);
            return state;
        });
    struct LockCommand
    {
        int id;
        bool lock, all;
    };
    for (const LockCommand &row : {LockCommand{Cmd::LockGuides, true, false},
                                   {Cmd::UnlockGuides, false, false},
                                   {Cmd::LockAllGuides, true, true},
                                   {Cmd::UnlockAllGuides, false, true}}) {
        binder.Bind(
            row.id, [row](CDrawView &view) { view.GuideLines().SetLocked(row.lock, row.all); },
            [row](CDrawView &view) {
                return EnabledIf(view.GuideLines().HasLocked(!row.lock, row.all),
                                 row.all ? u"当てはまるガイドラインがありません。"_s : selectGuide);
            });
    }
    BindSnap(binder, Cmd::SnapToGrid, &SnapSettings::toGrid);
    BindSnap(binder, Cmd::SnapToGuides, &SnapSettings::toGuides);
    BindSnap(binder, Cmd::SnapToObjects, &SnapSettings::toObjects);
    for (const auto &[command, kind] : {std::pair{Cmd::SnapToCentres, Snapping::Centres},
                                        {Cmd::SnapToMiddles, Snapping::Middles},
                                        {Cmd::SnapToEnds, Snapping::Ends},
                                        {Cmd::SnapToCrossings, Snapping::Crossings}})
        binder.Bind(
            command, [kind = kind](CDrawView &view) { view.GetBoard().DefaultAttributes().snapPosition ^= kind; },
            [kind = kind](CDrawView &view) {
                return CommandState{true, (view.GetBoard().DefaultAttributes().snapPosition & kind) != 0};
            });

    binder.Bind(Cmd::FitPage, [](CDrawView &view) { view.FitPage(); });
    binder.Bind(
        Cmd::ZoomIn, [](CDrawView &view) { view.ZoomIn(); },
        [](CDrawView &view) { return EnabledIf(view.CanZoomIn(), u"これ以上拡大できません。"_s); });
    binder.Bind(
        Cmd::ZoomOut, [](CDrawView &view) { view.ZoomOut(); },
        [](CDrawView &view) { return EnabledIf(view.CanZoomOut(), u"これ以上縮小できません。"_s); });
    binder.Bind(
        Cmd::ZoomBack, [](CDrawView &view) { view.ZoomBack(); },
        [](CDrawView &view) { return EnabledIf(view.CanZoomBack(), noFormerZoom); });
    binder.Bind(
        Cmd::ZoomAgain, [](CDrawView &view) { view.ZoomAgain(); },
        [](CDrawView &view) { return EnabledIf(view.CanZoomAgain(), noFormerZoom); });
}
