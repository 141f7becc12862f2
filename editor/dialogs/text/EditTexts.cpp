/*
 * Picks the text dialog that fits what was clicked or selected and writes the result back to the
 * objects. EditTexts tries a clicked art text first, then a figure that shows dimensions, then
 * text boxes; editText handles one box with its characters, editFormat several with their shared
 * format. Both report whether something changed, and only then is the selection laid out again and
 * the view told of it.
 */
#include "editor/dialogs/text/EditTexts.h"

#include "editor/dialogs/text/ArtTextCommands.h"
#include "editor/dialogs/text/DimensionFont.h"
#include "editor/dialogs/text/TextDialog.h"
#include "editor/drawobj/GroupOf.h"
#include "editor/frames/TextGuideBox.h"
#include "editor/text/DrawGlyph.h"
#include "editor/text/TextStyle.h"
#include "editor/view/CommandBinder.h"

namespace {

// Looks into groups through WithMembers, and leaves out texts that take no typing or whose object
// is protected.
QList<CDrawEdit *> editableTexts(const CDrawObjList &objects)
{
    QList<CDrawEdit *> texts;
    for (CDrawObj *selected : objects)
        for (CDrawObj *object : WithMembers(selected))
            if (CDrawEdit *text = TextIn(object); text && text->TakesTyping() && !object->IsProtected())
                texts += text;
    return texts;
}

bool editText(CDrawEdit &box, CDrawView &view)
{
    PROPINFO format;
    box.GetPropData(format);
    CGlyphDlg dialog(&view);
    dialog.SetFormat(format);
    dialog.EnableMargins(box.GetKind() != ObjectKind::Callout);
    dialog.LoadFromText(box.GetVectText(), CharStyleOf(box.GetTextStyle()));
    // Both versions pass through the dialog, one before and one after exec(), so what the dialog
    // itself alters in storing a text does not count as an edit.
    CVectText before = box.GetVectText(), after = before;
    dialog.StoreToText(before);
    if (dialog.exec() != QDialog::Accepted)
        return false;
    dialog.StoreToText(after);
    const std::optional<PROPINFO> margins = dialog.GetMarginChanges();
    if (after == before && !margins)
        return false;
    ChangeObject(view, box, [&] {
        if (margins)
            box.SetPropData(*margins);
        if (!(after == before))
            box.ReplaceText(after, &view);
        box.Layout();
    });
    return true;
}

// Needs at least one text. The first box's format is the base, each further one is merged into it,
// and what is written to the boxes is the dialog's changes rather than this merged format.
bool editFormat(const QList<CDrawEdit *> &texts, CDrawView &view)
{
    PROPINFO format;
    texts.first()->GetPropData(format);
    for (const CDrawEdit *text : texts.mid(1)) {
        PROPINFO other;
        text->GetPropData(other);
        format.MergeMixed(other);
    }
    CTextDialog dialog(QStringLiteral("テキストボックス"), &view);
    dialog.SetFormat(format);
    dialog.SetSample(texts.first()->GetVectText(), CharStyleOf(texts.first()->GetTextStyle()));
    if (dialog.exec() != QDialog::Accepted)
        return false;
    const std::optional<PROPINFO> changes = dialog.GetFormatChanges();
    if (!changes)
        return false;
    Transaction change(view);
    for (CDrawEdit *text : texts)
        ChangeObject(view, *text, [&] {
            text->SetPropData(*changes);
            text->Layout();
        });
    change.commit();
    return true;
}

} // namespace

bool HasEditableText(const CDrawView &view)
{
    return !editableTexts(view.GetSelection()).isEmpty() || ShowsDimensions(view.GetSingleSelection());
}

bool EditTexts(CDrawView &view, CDrawObj *clicked)
{
    if (auto *artText = dynamic_cast<CDrawGlyph *>(clicked))
        return EditArtText(view, *artText);
    if (CDrawObj *figure = clicked ? clicked : view.GetSingleSelection(); ShowsDimensions(figure))
        return EditDimensionFont(view, *figure);
    QList<CDrawEdit *> texts = editableTexts(view.GetSelection());
    // A clicked box missing from the list is edited alone. One already in it leaves the list
    // whole: with three boxes selected, a click on one of them opens the format dialog for all
    // three.
    if (auto *box = dynamic_cast<CDrawEdit *>(clicked); box && !texts.contains(box))
        texts = {box};
    if (texts.isEmpty())
        return false;
    const bool changed = texts.size() == 1 ? editText(*texts.first(), view) : editFormat(texts, view);
    if (!changed)
        return false;
    for (CDrawObj *object : view.GetSelection())
        object->Layout(); // frames take the size of their texts
    view.NotifySelectionChanged();
    return true;
}
