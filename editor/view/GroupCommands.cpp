/*
 * Decides when the selection can be grouped, opened or combined, and ties those actions to their
 * commands. BindGroupCommands is the way in: it hands the binder an action and a state for each
 * command. Grouping and ungrouping read the view's selection, change the document and then select
 * the outcome, so a following command acts on it. Ungrouping and its states share FreeGroups, and
 * the combine modes share WithCombinable, so action and state judge the selection by the same
 * test.
 */
#include "editor/commands/Cmd.h"
#include "editor/document/MultiDoc.h"
#include "editor/frames/ImageGroup.h"
#include "editor/view/CommandBinder.h"

using namespace Qt::StringLiterals;

namespace {

CommandState Groupable(CDrawView &view)
{
    const CDrawObjList &selection = view.GetSelection();
    if (selection.Any(&CDrawObj::IsMarkOnlyFrame))
        return EnabledIf(false, u"マークはグループにできません。マークの選択を外すと使えます。"_s);
    // An empty selection passes this test and is refused by the size check in the last line,
    // without the hint about the number needed.
    if (selection.size() == 1)
        return NeedsItems(2);
    return {selection.size() > 1 && !selection.AnyProtected() && !selection.Any(&CDrawObj::IsGroupMember)};
}

void Group(CDrawView &view)
{
    // A copy, because openings are appended while the loop walks the selection, and because the
    // selection is cleared before grouping. An opening that is itself selected is not added twice.
    CDrawObjList members = view.GetSelection();
    for (const CDrawObj *wall : view.GetSelection()) // with its doors and windows
        for (CDrawObj *opening : wall->GetKind() == ObjectKind::Wall ? wall->GetBelongings() : CDrawObjList())
            if (!members.contains(opening) && !opening->IsGrouped() && !opening->IsProtected())
                members += opening;
    view.ClearSelection();
    if (CImageGroup *group = GroupObjects(*view.GetDocument(), members, view.GetBoard().DefaultAttributes()))
        view.Select(group);
}

CDrawObjList FreeGroups(const CDrawView &view)
{
    CDrawObjList groups;
    for (CDrawObj *object : view.GetSelection())
        if (object->IsGroup() && !object->IsProtected())
            groups.append(object);
    return groups;
}

// Opens the selected groups by one level, or through all levels. The members keep their places.
void Ungroup(CDrawView &view, bool allLevels)
{
    // Each pass puts the released members into the selection in place of their groups, and the
    // next pass searches that selection. If group A holds a line and group B, the first pass
    // selects the line and B, and the second opens B. Protected groups stay closed and selected,
    // and do not keep the loop going.
    for (CDrawObjList groups = FreeGroups(view); !groups.isEmpty(); groups = FreeGroups(view)) {
        CDrawObjList released = view.GetSelection();
        view.ClearSelection();
        for (CDrawObj *group : groups) {
            released.removeAll(group);
            released += UngroupObject(*group);
        }
        view.Select(released);
        if (!allLevels)
            return;
    }
}

// Testing direct children is enough, as a group nested deeper needs a group at this level to hold
// it.
bool HoldsGroup(const CDrawView &view, const CDrawObj &group)
{
    const CDrawObjList &objects = view.GetDocument()->GetObjects();
    return std::ranges::any_of(
        objects, [&](const CDrawObj *object) { return object->IsGroup() && object->GetParentId() == group.GetId(); });
}

bool HoldsGroups(const CDrawView &view)
{
    return std::ranges::any_of(FreeGroups(view), [&](const CDrawObj *group) { return HoldsGroup(view, *group); });
}

// The one selected group whose outlines can be combined, of either kind; null when it is none.
template <class Use>
bool WithCombinable(const CDrawView &view, const Use &use)
{
    CDrawObj *object = view.GetSingleSelection();
    if (!object || object->IsProtected())
        return false;
    if (auto *group = dynamic_cast<CImageGroup *>(object))
        return use(*group);
    auto *combine = dynamic_cast<CDrawCombine *>(object);
    return combine && use(*combine);
}

} // namespace

void BindGroupCommands(const CommandBinder &binder)
{
    binder.BindChange(Cmd::Group, Group, Groupable);
    binder.BindChange(
        Cmd::Ungroup, [](CDrawView &view) { Ungroup(view, false); }, FreeGroups);
    binder.BindChange(
        Cmd::UngroupAll, [](CDrawView &view) { Ungroup(view, true); }, HoldsGroups);
    using Mode = CDrawCombine::Mode;
    // The lambdas copy the mode into their own capture, since they can run after the loop variable
    // is gone.
    for (const auto &[command, mode] : {std::pair{Cmd::CombineNone, Mode::None},
                                        {Cmd::CombineUnion, Mode::Union},
                                        {Cmd::CombineIntersection, Mode::Intersection},
                                        {Cmd::CombineDifference, Mode::Difference},
                                        {Cmd::CombineExclusive, Mode::ExclusiveOr}})
        binder.BindChange(
            command,
            [mode = mode](CDrawView &view) {
                WithCombinable(view, [mode](auto &group) {
                    group.SetCombineMode(mode);
                    group.SetDocModified();
                    return true;
                });
            },
            [mode = mode](CDrawView &view) {
                // Stays false when nothing combinable is selected, as the lambda below is then not
                // called.
                bool checked = false;
                const bool possible = WithCombinable(view, [&](const auto &group) {
                    checked = group.GetCombineMode() == mode;
                    return true;
                });
                return CommandState{possible, checked, {}, QStringLiteral("グループ化した図形に使えます。")};
            });
}
