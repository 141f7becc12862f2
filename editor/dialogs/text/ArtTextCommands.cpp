/*
 * Carries out the commands for art texts: inserting, editing text and font, choosing style and
 * options, and converting to shapes. A new text is built and shown in its dialog before it enters
 * the page, so cancelling leaves the page as it was. Changes to an existing one are made on copied
 * data or collected by the dialog, and are committed when there is something to change. The
 * handlers for existing art texts use the selection unchecked and count on the conditions given at
 * binding.
 */
#include "editor/dialogs/text/ArtTextCommands.h"

#include "editor/commands/Cmd.h"
#include "editor/dialogs/text/ArtTextDlg.h"
#include "editor/dialogs/text/GlyphLayout.h"
#include "editor/dialogs/text/GlyphOption.h"
#include "editor/document/MultiDoc.h"
#include "editor/drawobj/ConvertObject.h"
#include "editor/drawobj/Transaction.h"
#include "editor/text/DrawEdit.h"
#include "editor/text/DrawGlyph.h"
#include "editor/view/CommandBinder.h"
#include "editor/view/DrawingCommands.h"
#include "editor/view/EditSession.h"

using namespace Qt::StringLiterals;

namespace {

constexpr auto SelectedArtText = SelectedAs<CDrawGlyph>;

// A text box that can become an art text: no caption of a frame, no callout.
CDrawEdit *SelectedTextBox(const CDrawView &view)
{
    auto *box = SelectedAs<CDrawEdit>(view);
    // A box of another kind or with an owner counts as no box; InsertArtText then makes a new text
    // instead of replacing it.
    return box && box->GetKind() == ObjectKind::TextBox && !box->HasOwner() ? box : nullptr;
}

// The look of the box's first character, the text in one line. Vertical texts keep their direction: their characters
// lie on their side in a text that is turned.
void TakeText(CDrawGlyph &text, const CDrawEdit &box)
{
    const TEXTSTYLEINFO &style = box.GetTextStyle();
    CDrawGlyph::GlyphData data = text.GetGlyphData();
    data.text = box.GetText().replace(u'\n', u' ');
    data.font.font = style.font;
    data.font.pointSize = style.pointSize;
    data.font.charSpacing = style.charSpacing;
    text.SetFillColor(fromColorRef(style.color));
    data.font.color = style.color;
    const bool vertical = box.GetDirection() != TextDirection::Horizontal;
    // A face name that begins with @ selects the font for vertical writing, whose characters lie
    // on their side. The quarter turn below sets them upright again.
    if (vertical)
        data.font.font.face.prepend(u'@');
    text.SetGlyphData(data);
    // Kept below a full turn: a vertical box at 300 degrees gives 390, which becomes 30.
    text.SetAngle(std::fmod(box.GetAngle() + (vertical ? 90 : 0), 360));
    if (vertical) {
        // The turned text no longer fits the corner of the box, so it is laid over its middle
        // instead.
        const Rect place = text.GetPositionRef();
        text.SetPosition(place.translated(box.GetPositionRef().center() - place.center()));
    }
}

// The dialog for a text that is not in the page yet. False when it was cancelled or left empty.
bool AskForText(CDrawGlyph &text, CDrawView &view)
{
    CArtTextDlg dialog(text, &view);
    if (dialog.exec() != QDialog::Accepted)
        return false;
    // No changes is fine here, as the text may have been taken over from a box. What decides is
    // whether anything but blanks is in it.
    if (const std::optional<PROPINFO> changes = dialog.GetChanges())
        text.SetPropData(*changes);
    text.UpdateAspectRatio(-1);
    return !text.GetText().trimmed().isEmpty();
}

void InsertArtText(CDrawView &view)
{
    view.Tools().SetCurrent(ToolId::Select);
    CDrawEdit *box = SelectedTextBox(view);
    // For a box this is the corner where the text starts; without one it is the point on which the
    // text is centred once its final size is known.
    const QPoint at = box ? box->GetPositionRef().normalized().topLeft() : view.FreeMiddle();
    auto text = std::make_unique<CDrawGlyph>(Rect(at, QSize(1000, 10)), view.GetDocument());
    text->InitDefaults(view.GetBoard().DefaultAttributes());
    if (box)
        TakeText(*text, *box);
    if (!AskForText(*text, view))
        return;
    if (box) {
        // The box is exchanged for the text within one transaction.
        Transaction change(view);
        ReplaceObject(*box, std::move(text), &view);
        change.commit();
        return;
    }
    const Rect place = text->GetPositionRef();
    text->SetPosition(place.translated(at - place.center()));
    view.PutIntoPage(std::move(text), at);
}

void ChooseStyle(CDrawView &view)
{
    CGlyphLayout dialog(SelectedArtText(view)->GetLayoutShape(), &view);
    // Choosing the style that the text already has makes no undo step.
    if (dialog.exec() == QDialog::Accepted && dialog.GetStyle() != SelectedArtText(view)->GetLayoutShape())
        EditSession(view).Commit([style = dialog.GetStyle()](CDrawObj &object) {
            static_cast<CDrawGlyph &>(object).SetLayoutShape(style);
            object.UpdateAspectRatio(-1);
        });
}

void ChooseOptions(CDrawView &view)
{
    const CDrawGlyph &text = *SelectedArtText(view);
    // A copy, which takes the values of the dialog and is then compared with the data of the text.
    // OK without a change thus commits nothing.
    CDrawGlyph::GlyphData data = text.GetGlyphData();
    CGlyphOption dialog(data.style, data.font.charSpacing, text.GetShownPointSize(), &view);
    if (dialog.exec() != QDialog::Accepted)
        return;
    data.style = dialog.GetStyle();
    data.font.charSpacing = dialog.GetCharSpacing();
    if (data == text.GetGlyphData())
        return;
    EditSession(view).Commit([data](CDrawObj &object) {
        static_cast<CDrawGlyph &>(object).SetGlyphData(data);
        object.UpdateAspectRatio(-1);
    });
}

void ConvertToFigures(CDrawView &view)
{
    CDrawGlyph *text = SelectedArtText(view);
    // The command is also bound for editable metafiles, which are not art texts and take this way.
    if (!text)
        return ConvertDrawings(view);
    Transaction change(view);
    if (text->ConvertToShapes(&view))
        return change.commit();
    // A conversion that failed must not leave a step behind, so the transaction is dropped before
    // the message appears.
    change.forget();
    view.ShowMessage(u"未サポートです。"_s);
}

} // namespace

bool EditArtText(CDrawView &view, CDrawGlyph &text, bool fontFirst)
{
    CArtTextDlg dialog(text, &view);
    if (fontFirst)
        dialog.FocusFont();
    if (dialog.exec() != QDialog::Accepted)
        return false;
    // No changes means that OK was pressed with everything as before. The result is false then
    // too, as after Cancel.
    const std::optional<PROPINFO> changes = dialog.GetChanges();
    if (!changes)
        return false;
    ChangeObject(view, text, [&] {
        text.SetPropData(*changes);
        text.UpdateAspectRatio(-1);
    });
    return true;
}

void BindArtTextCommands(const CommandBinder &binder)
{
    binder.Bind(Cmd::ArtText, InsertArtText);
    binder.Bind(
        Cmd::ArtTextFont, [](CDrawView &view) { EditArtText(view, *SelectedArtText(view), true); }, SelectedArtText);
    binder.Bind(
        Cmd::EditArtText, [](CDrawView &view) { EditArtText(view, *SelectedArtText(view)); }, SelectedArtText);
    binder.Bind(Cmd::ArtTextStyle, ChooseStyle, SelectedArtText);
    binder.Bind(Cmd::ArtTextOptions, ChooseOptions, SelectedArtText);
    // Must allow both cases that ConvertToFigures tells apart: an art text, or a single metafile
    // that can be edited.
    binder.Bind(Cmd::ConvertToShapes, ConvertToFigures, [](CDrawView &view) {
        const CDrawObj *object = view.GetSingleSelection();
        return SelectedArtText(view) || (object && object->IsMetafile() && object->IsEditable());
    });
}
