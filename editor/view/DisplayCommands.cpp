/*
 * Binds the commands for what is displayed and how large. Their state lives in four places:
 * switches shared by the whole program, the settings of a page, the attributes of a board, and the
 * options for new boards when none is open. Each handler changes the state where it lives and,
 * where nothing else does so here, repaints the views. The guide and zoom commands pass on to the
 * view, with rules that say why they are disabled.
 */
#include "editor/commands/Cmd.h"
#include "editor/document/MultiDoc.h"
#include "editor/document/ProfileInfo.h"
#include "editor/drawobj/Transaction.h"
#include "editor/view/CommandBinder.h"
#include "editor/view/DisplaySwitches.h"

using namespace Qt::StringLiterals;

namespace {

const QString selectGuide = u"ガイドラインを選択すると使えます。"_s, noFormerZoom = u"戻すズーム率がありません。"_s;

// What a page shows: the page keeps it, so it belongs to undo like everything else. Without a board it is what the
// pages of new ones show.
using OfPage = bool &(*)(PageSettings &settings);
using OfNew = bool &(*)(CProfileInfo &options);
// The two accessors return references to the same switch in either place, so one handler can flip
// it and one rule can read it.
void BindPageSwitch(const CommandBinder &binder, int command, OfPage ofPage, OfNew ofNew)
{
    // Goes to the registry directly, because Bind of the binder disables a command while no view
    // is in front, and this one has to work then as well.
    binder.Commands().bind(
        command,
        [view = binder.View(), program = binder.Program(), ofPage, ofNew] {
            if (!view()) {
                // The rule below disables the command when there are no program options, so the
                // pointer is set here. No transaction is opened, as there is no page to undo on.
                ofNew(*program) ^= true;
                return;
            }
            Transaction step(*view());
            view()->GetDocument()->ChangeSettings([&](PageSettings &settings) { ofPage(settings) ^= true; });
            step.commit();
        },
        [view = binder.View(), program = binder.Program(), ofPage, ofNew] {
            if (!view())
                return CommandState{program != nullptr, program && ofNew(*program)};
            // A copy, since the accessor wants settings that can be changed; the page itself is
            // only read.
            PageSettings settings = view()->GetDocument()->Settings();
            return CommandState{true, ofPage(settings)};
        });
}

// For switches that belong to neither a page nor a board. They are flipped without an undo step
// and mark nothing as modified.
void BindSwitch(const CommandBinder &binder, int command, bool DisplaySwitches::*which)
{
    binder.Bind(
        command,
        [which](CDrawView &view) {
            bool &on = DisplaySwitches::Get().*which;
            on = !on;
            // The switch holds for the other views too, so each view in the window is repainted
            // and not just the one in front.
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
    // Made at the first call and shared from then on, so handlers and rules see the same switches.
    static DisplaySwitches switches;
    return switches;
}

void BindDisplayCommands(const CommandBinder &binder)
{
    BindSwitch(binder, Cmd::FastDisplay, &DisplaySwitches::fast);
    BindSwitch(binder, Cmd::CleanDisplay, &DisplaySwitches::cleanCopy);
    BindSwitch(binder, Cmd::ShowOleObjects, &DisplaySwitches::oleObjects);
    BindSwitch(binder, Cmd::ShowPrintableArea, &DisplaySwitches::printableArea);
    binder.Bind(
        Cmd::ShowInk,
        [](CDrawView &view) {
            bool &shown = view.GetBoard().DefaultAttributes().inkShown;
            shown = !shown;
            // The switch is among the attributes of the board, which therefore counts as changed.
            view.GetBoard().SetModifiedFlag();
            // Runs over a copy of the selection, because Deselect changes the original. What is no
            // longer shown must not stay selected, or later commands would work on objects the
            // user cannot see.
            for (CDrawObj *object : CDrawObjList(view.GetSelection()))
                if (!object->IsShown())
                    view.Deselect(object);
            view.viewport()->update();
        },
        [](CDrawView &view) {
            return CommandState{true, view.GetBoard().DefaultAttributes().inkShown};
        });
    BindPageSwitch(
        binder, Cmd::ShowGrid, [](PageSettings &s) -> bool & { return s.back.grid.shown; },
        [](CProfileInfo &o) -> bool & { return o.grid.shown; });
    BindPageSwitch(
        binder, Cmd::ShowRulers, [](PageSettings &s) -> bool & { return s.rulersShown; },
        [](CProfileInfo &o) -> bool & { return o.rulersShown; });
    BindPageSwitch(
        binder, Cmd::ShowGuides, [](PageSettings &s) -> bool & { return s.guidesShown; },
        [](CProfileInfo &o) -> bool & { return o.guidesShown; });
    // While one of the selected guides is free, this locks them; otherwise it unlocks them. With
    // one locked and one free, the first use locks both and the next frees both.
    binder.Bind(
        Cmd::ToggleGuideLock,
        [](CDrawView &view) { view.GuideLines().SetLocked(view.GuideLines().HasLocked(false, false), false); },
        [](CDrawView &view) {
            CommandState state = EnabledIf(!view.GuideLines().Selected().isEmpty(), selectGuide);
            // The check mark appears as soon as one selected guide is locked, even if others are
            // free.
            state.checked = view.GuideLines().HasLocked(true, false);
            return state;
        });
    struct LockCommand
    {
        int id;
        bool lock, all;
    };
    // One row for each command: the state it sets, and whether it does so for all guides or the
    // selected ones. The handlers copy their row, as the list is gone after the loop.
    for (const LockCommand &row : {LockCommand{Cmd::LockGuides, true, false},
                                   {Cmd::UnlockGuides, false, false},
                                   {Cmd::LockAllGuides, true, true},
                                   {Cmd::UnlockAllGuides, false, true}}) {
        binder.Bind(
            row.id, [row](CDrawView &view) { view.GuideLines().SetLocked(row.lock, row.all); },
            [row](CDrawView &view) {
                // Enabled if some guide is still in the opposite state: LockAllGuides asks for an
                // unlocked one among all guides.
                return EnabledIf(view.GuideLines().HasLocked(!row.lock, row.all),
                                 row.all ? u"当てはまるガイドラインがありません。"_s : selectGuide);
            });
    }
    // Without a rule, it is enabled whenever a view is in front.
    binder.Bind(Cmd::FitPage, &CDrawView::FitPage);
    // Each zoom rule gives its own reason, which keeps Bind from putting in its hint about the
    // selection.
    binder.Bind(Cmd::ZoomIn, &CDrawView::ZoomIn, Needs(&CDrawView::CanZoomIn, u"これ以上拡大できません。"_s));
    binder.Bind(Cmd::ZoomOut, &CDrawView::ZoomOut, Needs(&CDrawView::CanZoomOut, u"これ以上縮小できません。"_s));
    binder.Bind(Cmd::ZoomBack, &CDrawView::ZoomBack, Needs(&CDrawView::CanZoomBack, noFormerZoom));
    binder.Bind(Cmd::ZoomAgain, &CDrawView::ZoomAgain, Needs(&CDrawView::CanZoomAgain, noFormerZoom));
}
