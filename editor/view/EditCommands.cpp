/*
 * Binds the editing commands, each with a handler and a condition that enables it. Copy, cut,
 * paste, delete and select all first offer themselves to a text that is being edited, and go on to
 * the objects only when there is none. Cut hands the deletion to the clipboard as a callback.
 * Products that go along are counted before a deletion, because Delete clears the selection on
 * which the count rests.
 */
#include "editor/commands/Cmd.h"
#include "editor/document/DrawDoc.h"
#include "editor/document/ProfileInfo.h"
#include "editor/drawobj/Transaction.h"
#include "editor/frames/ProductFrames.h"
#include "editor/text/DrawEdit.h"
#include "editor/view/CommandBinder.h"
#include "editor/view/ObjectClipboard.h"
#include "editor/view/SaveObjects.h"

#include <QKeyEvent>

namespace {

// While a text is edited, copy, cut, paste, delete and "all" mean its text, even if nothing of it is selected.
bool GiveToText(CDrawView &view, bool (InPlaceEditing::*operation)(EditHost *))
{
    CDrawObj *edited = view.GetEditedObject();
    if (edited)
        (edited->*operation)(&view);
    // True whenever a text is being edited, whatever the operation itself returned, so the callers
    // stop there and leave the objects alone.
    return edited;
}

bool GiveToText(CDrawView &view, int key, Qt::KeyboardModifiers modifiers = {})
{
    CDrawObj *edited = view.GetEditedObject();
    if (edited) {
        // The key goes straight to the edited object and not through the event queue, so its
        // effect is there when this returns.
        QKeyEvent press(QEvent::KeyPress, key, modifiers);
        edited->OnEditEvent(press, &view);
    }
    return edited;
}

// Plans take their products along, which nobody selected.
int ProductsAlong(const CDrawView &view)
{
    const CDrawObjList &selection = view.GetSelection();
    const auto isAlong = [&](const CDrawObj *object) {
        // Selected frames and members of selected groups are no surprise to the user and do not
        // count: with a plan and one of its three products selected, the result is 2.
        return IsEquipImageFrame(object) && !selection.contains(object) && !selection.contains(object->GetTopGroup());
    };
    return int(std::ranges::count_if(WithAllThatBelongs(selection), isAlong));
}

void TellProducts(CDrawView &view, int products, const QString &what)
{
    if (products > 0)
        emit view.statusText(QStringLiteral("図面の上の商品 %1 点も一緒に%2。").arg(products).arg(what));
}

// A price that is only taken off the page counts further on.
bool HidesPrice(const CDrawView &view)
{
    return std::ranges::any_of(view.GetSelection(), [&](const CDrawObj *object) {
        // A caption has the frame as its related object. If that frame is selected too, it goes
        // away itself, and its price is not merely hidden.
        const auto *frame = object->HasOwner() ? dynamic_cast<const CDrawPart *>(object->GetRelatedObject()) : nullptr;
        const std::optional<CaptionLine> line = frame ? frame->FindCaption(*object) : std::nullopt;
        return (line == CaptionLine::Price || line == CaptionLine::Unit) && !view.IsSelected(frame);
    });
}

bool IsLabel(const CDrawObj *object)
{
    const auto *text = dynamic_cast<const CDrawEdit *>(object);
    return text && text->IsLabel();
}

bool Delete(CDrawView &view)
{
    // Has to be asked before the selection is cleared, as it looks at the selected objects.
    const bool hidesPrice = HidesPrice(view);
    // Some objects take others with them: groups their members, frames their captions.
    QList<quint16> ids;
    // Ids are kept instead of pointers, as an object may already have gone along with an earlier
    // one; it is then not found and skipped. Prepending turns the order round: 3, 5, 8 are deleted
    // as 8, 5, 3.
    for (const CDrawObj *object : view.GetSelection())
        ids.prepend(object->GetId());
    Transaction change(view);
    view.ClearSelection();
    for (const quint16 id : ids) {
        CDrawObj *object = view.GetDocument()->FindObject(id);
        if (object && !object->DeleteGuarded(&view))
            return false; // one that has to stay keeps the others
    }
    change.commit();
    emit view.statusText(hidesPrice ? QStringLiteral("価格をページから隠しました。合計には含まれます。")
                                    : view.Tools().Current().GetPrompt()); // what lay under the pointer is gone
    return true;
}

void SelectAll(CDrawView &view)
{
    if (GiveToText(view, Qt::Key_A, Qt::ControlModifier))
        return;
    CDrawObjList objects;
    // Members are left to their group and captions to their owner, so that nothing is selected
    // twice over.
    for (CDrawObj *object : view.GetDocument()->GetObjects())
        if (object->IsShown() && !object->IsProtected() && !object->IsGrouped() && !object->HasOwner())
            objects.append(object);
    view.Select(objects);
}

// From one object to the next nearest, and round again.
void SelectNext(CDrawView &view)
{
    const CDrawObj *current = view.GetSingleSelection();
    CDrawObjList objects;
    // Unlike SelectAll this keeps protected and owned objects, so they can be reached one at a
    // time.
    for (CDrawObj *object : view.GetDocument()->GetObjects())
        if (object->IsShown() && !object->IsGrouped())
            objects.append(object);
    if (!current || objects.size() < 2)
        return;
    view.Select(view.NextNearest(objects));
}

} // namespace

void BindEditCommands(const CommandBinder &binder)
{
    binder.Bind(
        Cmd::Copy,
        [](CDrawView &view) {
            if (GiveToText(view, &CDrawObj::EditCopy))
                return;
            ObjectClipboard::Copy(view);
            TellProducts(view, ProductsAlong(view), QStringLiteral("コピーしました"));
        },
        SomethingSelected);
    binder.Bind(
        Cmd::Cut,
        [](CDrawView &view) {
            if (GiveToText(view, &CDrawObj::EditDelete))
                return;
            // A single label among the selected objects refuses the whole cut, before anything is
            // copied.
            if (std::ranges::any_of(view.GetSelection(), IsLabel))
                return view.ShowMessage(QStringLiteral("このテキストは切り取りできません！"));
            // Counted out here, because in the callback the selection is already cleared by the
            // time the message is due.
            const int products = ProductsAlong(view);
            ObjectClipboard::Copy(view, [&] {
                const bool gone = Delete(view);
                if (gone)
                    TellProducts(view, products, QStringLiteral("切り取りました"));
                return gone;
            });
        },
        [](CDrawView &view) { return view.GetEditedObject() || FreeSelection(view); });
    binder.Bind(
        Cmd::Paste,
        [](CDrawView &view) {
            if (!GiveToText(view, &CDrawObj::EditPaste))
                ObjectClipboard::Paste(view);
        },
        [](CDrawView &view) {
            return EnabledIf(view.GetEditedObject() || ObjectClipboard::CanPaste(),
                             QStringLiteral("コピーまたは切り取りをすると使えます。"));
        });
    binder.Bind(
        Cmd::Delete,
        [](CDrawView &view) {
            if (GiveToText(view, Qt::Key_Delete))
                return;
            // Selected guide lines come first, then the current point of a figure, and objects
            // only when there is neither. The count stands in the initialiser so that it is taken
            // before Delete runs.
            if (!view.GuideLines().Selected().isEmpty())
                view.GuideLines().DeleteSelected();
            else if (view.Points().Figure())
                view.Points().DeleteCurrentPoint();
            else if (const int products = ProductsAlong(view); Delete(view))
                TellProducts(view, products, QStringLiteral("削除しました"));
        },
        [](CDrawView &view) { return !view.GuideLines().Selected().isEmpty() || FreeSelection(view); });
    binder.Bind(Cmd::SaveAsObjectFile, SaveSelectionAsFile, SomethingSelected);
    binder.Bind(
        Cmd::Duplicate,
        [](CDrawView &view) {
            // Does not ask for an edited text, so this copies the selected objects even then.
            ObjectClipboard::Copy(view);
            ObjectClipboard::Paste(view);
        },
        SomethingSelected);
    binder.Bind(Cmd::SelectAll, SelectAll, [](CDrawView &view) {
        return EnabledIf(!view.GetDocument()->GetObjects().isEmpty(),
                         QStringLiteral("このページにはオブジェクトがありません。"));
    });
    binder.Bind(Cmd::SelectNext, SelectNext, [](CDrawView &view) {
        return EnabledIf(view.GetSelection().size() == 1, QStringLiteral("オブジェクトを1つ選択すると使えます。"));
    });
}
