/*
 * Turns the selected drawings that are loaded into board objects, after a yes/no question and
 * within one transaction. SelectedDrawings picks what is converted and also decides whether the
 * command is enabled, so the two cannot disagree. A fault is carried out of the loop and shown
 * only when all drawings have been tried.
 */
#include "editor/view/DrawingCommands.h"

#include "common/LongWork.h"
#include "common/Messages.h"
#include "editor/commands/Cmd.h"
#include "editor/drawobj/Transaction.h"
#include "editor/image/MetaObj.h"
#include "editor/view/CommandBinder.h"

using namespace Qt::StringLiterals;

namespace {

QList<CMetaObj *> SelectedDrawings(const CDrawView &view)
{
    QList<CMetaObj *> drawings = AllSelectedAs<CMetaObj>(view);
    drawings.removeIf([](const CMetaObj *drawing) { return !drawing->IsLoaded(); });
    return drawings;
}

// The fault, when one of them stays a drawing.
QString convertAll(CDrawView &view)
{
    const LongWork work(false); // large ones take seconds
    Transaction change(view);
    CDrawObjList made;
    QString fault;
    for (CMetaObj *drawing : SelectedDrawings(view)) {
        if (const Result<CDrawObj *> object = drawing->ConvertToShapes(&view))
            made.append(*object);
        else
            fault = object.error().text;
    }
    // If one of three drawings fails, the two results are still selected and committed, and the
    // fault is returned as well.
    if (made.isEmpty()) {
        change.forget();
    } else {
        view.Select(made);
        change.commit();
    }
    return fault;
}

} // namespace

void ConvertDrawings(CDrawView &view)
{
    if (AskYesNo(&view, u"dadivav描画オブジェクトに変換しますか？"_s) != Reply::Yes)
        return;
    if (const QString fault = convertAll(view); !fault.isEmpty())
        view.ShowMessage(fault);
}

void BindDrawingCommands(const CommandBinder &binder)
{
    binder.Bind(Cmd::ConvertToObjects, ConvertDrawings, Needs(SelectedDrawings, u"図面を選択すると使えます。"_s));
}
