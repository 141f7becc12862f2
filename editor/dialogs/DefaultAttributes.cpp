/*
 * Lets the user edit the attributes that new objects start with: those of the board in front or,
 * with no board open, those of the program. Each command asks for the front view when it runs and
 * packs the chosen defaults and that view into a Target. The edit function fills a dialog from the
 * defaults, runs it and writes back what was changed, without an undo step. A change marks the
 * board as modified. The kinds in the table share one function, while frames, fonts and captions
 * have their own.
 */
#include "editor/dialogs/DefaultAttributes.h"

#include "editor/dialogs/CaptionStyleSheet.h"
#include "editor/dialogs/StyleProperties.h"
#include "editor/dialogs/TextDialog.h"
#include "editor/document/MultiDoc.h"
#include "editor/document/ProfileInfo.h"
#include "editor/frame/CommandRegistry.h"
#include "editor/text/TextStyle.h"
#include "editor/view/DrawView.h"
#include "imaging/text/VectText.h"

using namespace Qt::StringLiterals;

namespace {

constexpr int box = ObjPage::Fill | ObjPage::Line, textBox = box | ObjPage::Text;
// Count is no real entry, so it can mark a kind without text; it must not be used as an index into
// texts.
constexpr auto noText = TextDefaultsOf::Count;

// What a command edits: the look of one kind of object and, where it has one, of its text.
struct Kind
{
    int command;
    const char16_t *caption;
    // ObjPage flags joined with |; they decide which pages the dialog gets.
    int pages;
    DefaultsOf object;
    TextDefaultsOf text = noText;
};
// A further line here is enough to bind another command, as BindDefaultAttributeCommands walks the
// whole table.
constexpr Kind kinds[] = {
    {33205, u"線分", ObjPage::Line | ObjPage::Arrows, DefaultsOf::Line},
    {33206, u"図形", textBox | ObjPage::Shadow, DefaultsOf::Shape, TextDefaultsOf::Shape},
    {33207, u"画像", ObjPage::Line | ObjPage::Shadow, DefaultsOf::Image},
    {33208, u"縮尺画像", ObjPage::Line | ObjPage::Shadow, DefaultsOf::BuildingImage},
    {33209, u"横書きテキストボックス", textBox, DefaultsOf::TextBox, TextDefaultsOf::General},
    {36426, u"縦書きテキストボックス", textBox, DefaultsOf::VerticalTextBox, TextDefaultsOf::Vertical},
    {33210, u"アートテキスト", box, DefaultsOf::ArtText},
    {33218, u"外部テキスト", textBox, DefaultsOf::ExternalText, TextDefaultsOf::External},
    {33219, u"クイックテキスト", textBox, DefaultsOf::QuickText, TextDefaultsOf::Quick},
    {33313, u"吹き出し", textBox, DefaultsOf::Balloon, TextDefaultsOf::Balloon},
    {33391, u"日付枠", textBox, DefaultsOf::Date, TextDefaultsOf::Date},
};

// The defaults that are being edited, and where they belong.
struct Target
{
    CProfileInfo &defaults;
    CDrawView *view; // null: the program's

    // Does nothing for the program's defaults, as there is no board to mark.
    void SetModified() const
    {
        if (view)
            view->GetBoard().SetModifiedFlag();
    }
};

// Edits the style and, where text is not null, the text attributes in the same dialog. Both are
// loaded into one PROPINFO, and the changes that come back are applied to both.
void editStyle(const QString &caption, int pages, ObjectStyle &style, TextStyleSet *text, const Target &target)
{
    PROPINFO info;
    info.SetStyle(style);
    ObjPageOptions options;
    if (text) {
        LoadTextStyle(info, *text);
        // Objects with text are offered either no fill or a solid one.
        options.fillKinds = FillKind::None | FillKind::Solid;
    }
    CObjPropertySheet sheet(caption, target.view);
    sheet.AddPages(pages, info, options);
    if (sheet.exec() != QDialog::Accepted)
        return;
    // Without changes nothing is written and the board is not marked.
    if (const std::optional<PROPINFO> changes = sheet.GetChanges()) {
        ApplyChanges(style, *changes);
        if (text)
            ApplyChanges(*text, *changes);
        target.SetModified();
    }
}

// The font alone, in the text dialog with an example.
std::optional<PROPINFO> askFont(const QString &caption, const PROPINFO &format, const Target &target)
{
    TEXTSTYLEINFO style;
    format.GetTextStyle(style);
    CVectText example;
    example.AppendString(u"テキスト Text 123", CharStyleOf(style));
    CTextDialog dialog(caption, target.view);
    dialog.SetFormat(format);
    dialog.SetSample(example, CharStyleOf(style));
    // Cancelling and changing nothing both return an empty optional, so callers need a single
    // test.
    if (dialog.exec() != QDialog::Accepted)
        return std::nullopt;
    const std::optional<PROPINFO> changes = dialog.GetFormatChanges();
    // Only the flag is set here; the caller still has to store the returned changes.
    if (changes)
        target.SetModified();
    return changes;
}

void editOle(const Target &target)
{
    editStyle(u"OLEオブジェクト"_s, box, target.defaults.ole, nullptr, target);
}

void editGroupFrame(const Target &target)
{
    editStyle(u"グループ枠"_s, box, target.defaults.groupFrame.style, nullptr, target);
}

void editTextFrame(const Target &target)
{
    CProfileInfo &defaults = target.defaults;
    editStyle(u"テキスト枠"_s, textBox, defaults.textFrame.style, &defaults.texts[TextDefaultsOf::Frame], target);
}

void editEquipmentCaptions(const Target &target)
{
    auto &captions = target.defaults.equipmentCaptions;
    // The sheet edits its own copy of the styles, so captions keeps the old values until OK and
    // can be compared with the result.
    CGuideTextPropSheet sheet(u"設備画像枠 - テキスト"_s, CGuideTextPropSheet::Mode::EquipmentFrames, captions,
                              target.view);
    if (sheet.exec() == QDialog::Accepted && sheet.GetStyles() != captions) {
        captions = sheet.GetStyles();
        target.SetModified();
    }
}

void editFrameFont(const Target &target)
{
    TextStyleSet &text = target.defaults.texts[TextDefaultsOf::Frame];
    PROPINFO format;
    LoadTextStyle(format, text);
    if (const std::optional<PROPINFO> changes = askFont(u"テキスト枠フォント"_s, format, target))
        ApplyChanges(text, *changes);
}

void editArtTextFont(const Target &target)
{
    ShortTextStyle &font = target.defaults.artText;
    // The four values are copied into a TEXTSTYLEINFO for the dialog and copied back one by one
    // afterwards.
    TEXTSTYLEINFO style;
    style.font = font.font;
    style.pointSize = font.pointSize;
    style.charSpacing = font.charSpacing;
    style.color = font.color;
    PROPINFO format;
    format.SetTextStyle(style);
    if (const std::optional<PROPINFO> changes = askFont(u"アートテキストフォント"_s, format, target)) {
        // style still holds the old values when the changes are read into it.
        changes->GetTextStyle(style);
        font.font = style.font;
        font.pointSize = style.pointSize;
        font.charSpacing = style.charSpacing;
        font.color = style.color;
    }
}

} // namespace

void BindDefaultAttributeCommands(CommandRegistry &commands, const ActiveView &view, CProfileInfo *program)
{
    const auto bind = [&](int command, const std::function<void(const Target &)> &edit) {
        commands.bind(
            command,
            [view, program, edit] {
                // The view is asked once per run, so the defaults that are edited and the board
                // that is marked belong together. *program is reached only without a view, and the
                // state function below disables the command when program is null as well.
                CDrawView *front = view();
                edit({front ? front->GetBoard().DefaultAttributes() : *program, front});
            },
            [view, program] { return CommandState{view() || program}; });
    };
    for (const Kind &kind : kinds) {
        // The reference to kind outlives the loop because the table exists as long as the program;
        // a local table would leave it dangling.
        bind(kind.command, [&kind](const Target &target) {
            editStyle(QString::fromUtf16(kind.caption), kind.pages, target.defaults.objects[kind.object],
                      kind.text == noText ? nullptr : &target.defaults.texts[kind.text], target);
        });
    }
    bind(33221, editArtTextFont);
    bind(33493, editOle);
    bind(33509, editGroupFrame);
    bind(33512, editTextFrame);
    bind(33513, editFrameFont);
    bind(36481, editEquipmentCaptions);
}
