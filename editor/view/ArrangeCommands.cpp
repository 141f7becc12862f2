#include "editor/document/DrawDoc.h"
#include "editor/view/Arrangement.h"
#include "editor/view/CommandBinder.h"

namespace {

using Edge = Arrangement::Edge;

struct EdgeCommand
{
    int command;
    Edge edge;
};
constexpr EdgeCommand alignCommands[] = {{32856, Edge::Left}, {32860, Edge::CentreX}, {32857, Edge::Right},
                                         {32858, Edge::Top},  {32861, Edge::CentreY}, {32859, Edge::Bottom}};
constexpr EdgeCommand distributeCommands[] = {{33141, Edge::Left}, {32863, Edge::CentreX}, {33142, Edge::Right},
                                              {33143, Edge::Top},  {32864, Edge::CentreY}, {33144, Edge::Bottom}};

CommandBinder::ViewRule Items(int least)
{
    return [least](CDrawView &view) {
        return CommandState{FreeSelection(view).enabled && Arrangement(view).ItemCount() >= least};
    };
}

CommandState Orderable(CDrawView &view)
{
    const CDrawObjList &selection = view.GetSelection();
    const auto media = std::count_if(selection.begin(), selection.end(),
                                     [](const CDrawObj *o) { return o->IsMovieObject() || o->IsSoundObject(); });
    return {!selection.isEmpty() && !selection.first()->IsProtected() && media < 2};
}

// The selected objects as they lie on the page, rearmost first.
CDrawObjList InPageOrder(const CDrawView &view)
{
    CDrawObjList ordered;
    for (CDrawObj *object : view.GetDocument()->GetObjects()) {
        if (view.IsSelected(object))
            ordered.append(object);
    }
    return ordered;
}

} // namespace

void BindArrangeCommands(const CommandBinder &binder)
{
    // One step at a time begins with the object that leads the way, or neighbours would only change places.
    binder.BindChange(
        32779,
        [](CDrawView &view) {
            const CDrawObjList objects = InPageOrder(view);
            std::for_each(objects.crbegin(), objects.crend(), [](CDrawObj *o) { o->BringForward(); });
        },
        Orderable);
    binder.BindChange(
        32780,
        [](CDrawView &view) {
            for (CDrawObj *object : InPageOrder(view))
                object->SendBackward();
        },
        Orderable);
    // The last selected ends frontmost, the first selected rearmost.
    binder.BindChange(
        32777,
        [](CDrawView &view) {
            for (CDrawObj *object : view.GetSelection())
                object->BringToFront();
        },
        Orderable);
    binder.BindChange(
        32778,
        [](CDrawView &view) {
            const CDrawObjList &selection = view.GetSelection();
            std::for_each(selection.crbegin(), selection.crend(), [](CDrawObj *o) { o->SendToBack(); });
        },
        Orderable);

    for (const EdgeCommand &row : alignCommands)
        binder.BindChange(
            row.command, [row](CDrawView &view) { Arrangement(view).Align(row.edge); }, Items(2));
    for (const auto &[command, line] : {std::pair{33063, Qt::Horizontal}, {33064, Qt::Vertical}})
        binder.BindChange(
            command, [line = line](CDrawView &view) { Arrangement(view).AlignPoints(line); }, Items(2));
    for (const EdgeCommand &row : distributeCommands)
        binder.BindChange(
            row.command, [row](CDrawView &view) { Arrangement(view).Distribute(row.edge); }, Items(3));
    using Size = Arrangement::Size;
    for (const auto &[command, size] : {std::pair{32865, Size::Width}, {32866, Size::Height}, {32867, Size::Both}})
        binder.BindChange(
            command, [size = size](CDrawView &view) { Arrangement(view).MakeSameSize(size); }, Items(2));
}
