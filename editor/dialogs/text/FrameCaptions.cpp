/*
 * Binds commands that edit one caption of a selected picture frame or reset the layout of its
 * marks. The rules built on singleFrame decide when a command is available, and the actions rely
 * on this and use the frame directly. editCaption asks for the text, then turns the caption on and
 * stores it in one transaction.
 */
#include "editor/dialogs/text/FrameCaptions.h"

#include "common/Dialog2.h"
#include "common/DialogParts.h"
#include "common/Look.h"
#include "editor/commands/Cmd.h"
#include "editor/frames/Captions.h"
#include "editor/frames/ImageGuideBox.h"
#include "editor/view/CommandBinder.h"

#include <QInputDialog>
#include <QPlainTextEdit>

using namespace Qt::StringLiterals;

namespace {

// Null for a group or a text guide box, even when it is the only selected object.
CImageGuideBox *singleFrame(CDrawView &view)
{
    auto *frame = SelectedAs<CImageGuideBox>(view);
    return frame && !frame->IsGroup() && !frame->IsTextGuideBox() ? frame : nullptr;
}

// No value means cancelled. A text that the user cleared comes back as an empty string, which
// editCaption stores like any other change.
std::optional<QString> askForLines(QWidget *owner, const QString &name, const QString &before)
{
    CDialog2 dialog(owner);
    dialog.setWindowTitle(name);
    auto *text = new QPlainTextEdit(before);
    text->setTabChangesFocus(true);
    MakeColumn(&dialog, {text, MakeOkCancel(&dialog)});
    return dialog.exec() == QDialog::Accepted ? std::optional(text->toPlainText()) : std::nullopt;
}

std::optional<QString> askForLine(QWidget *owner, const QString &name, const QString &before)
{
    bool accepted = false;
    const QString text = QInputDialog::getText(owner, name, name + u':', QLineEdit::Normal, before, &accepted);
    return accepted ? std::optional(text) : std::nullopt;
}

QString netPriceOf(int pieces)
{
    return pieces > 1 ? u"税抜価格（%1個の合計）"_s.arg(pieces) : u"税抜価格"_s;
}

void editCaption(CDrawView &view, CaptionLine line, const QString &name)
{
    CImageGuideBox *frame = singleFrame(view);
    // KindOf(line).text is a pointer to member, so the same code reads whichever string belongs to
    // the caption.
    const QString before = frame->GetPartData().*KindOf(line).text;
    const auto ask = line == CaptionLine::Unit ? askForLine : askForLines;
    const std::optional<QString> text = ask(&view, name, before);
    if (!text || *text == before)
        return;
    Transaction change(view);
    // Adds the caption's bit, so a hidden caption appears once its text is edited; the other bits
    // stay. An unchanged text has returned above and leaves the mask alone.
    frame->SetDisplayMask(frame->GetPartData().displayMask | KindOf(line).bit);
    frame->TakeCaptionText(line, *text);
    change.commit();
}

} // namespace

void BindFrameCommands(const CommandBinder &binder)
{
    const CommandBinder::Rule oneFrame = Needs(singleFrame, u"画像枠を1つ選択すると使えます。"_s);
    binder.Bind(
        Cmd::EditUnit,
        [](CDrawView &view) { editCaption(view, CaptionLine::Unit, netPriceOf(singleFrame(view)->GetQuantity())); },
        oneFrame);
    binder.Bind(
        Cmd::EditPartName, [](CDrawView &view) { editCaption(view, CaptionLine::Material, u"部材名"_s); }, oneFrame);
    binder.BindChange(
        Cmd::ArrangeMarks, [](CDrawView &view) { singleFrame(view)->ResetMarkLayout(); },
        [](CDrawView &view) {
            const CImageGuideBox *frame = singleFrame(view);
            return EnabledIf(frame && frame->HasMark() && frame->GetMarkCount() > 1,
                             u"マークが2つ以上ある画像枠を選択すると使えます。"_s);
        });
}
