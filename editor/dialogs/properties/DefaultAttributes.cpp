/*
 * Connects the commands for default looks to their dialogs and writes the answers into a
 * CProfileInfo. When a command runs, it takes the defaults of the board in front, or the program's
 * own if there is none, and passes them on as a Target. Styles go through editStyle, which turns
 * the pointers in Attributes into properties, asks the sheet and writes the changes back through
 * the same pointers. Dialogs whose answer is one whole value go through editValue. A board is
 * flagged as modified once an answer has been taken.
 */
#include "editor/dialogs/properties/DefaultAttributes.h"

#include "common/commands/CommandRegistry.h"
#include "editor/commands/Cmd.h"
#include "editor/dialogs/properties/CaptionStyleSheet.h"
#include "editor/dialogs/properties/StyleProperties.h"
#include "editor/dialogs/text/FrameTextDialogs.h"
#include "editor/dialogs/text/TextDialog.h"
#include "editor/document/MultiDoc.h"
#include "editor/document/ProfileInfo.h"
#include "editor/text/TextStyle.h"
#include "editor/view/DrawView.h"
#include "imaging/text/VectText.h"

#include <QApplication>

using namespace Qt::StringLiterals;

namespace {

constexpr int box = ObjPage::Fill | ObjPage::Line, textBox = box | ObjPage::Text;
// Stands for "no text", so it must be tested for and not used as an index into texts.
constexpr auto noText = TextDefaultsOf::Count;

// What a command edits: the look of one kind of object and, where it has one, of its text.
struct Kind
{
    int command;
    const char16_t *caption;
    int pages;
    DefaultsOf object;
    TextDefaultsOf text = noText;
};
// A row is all that a plain kind needs: the loop in BindDefaultAttributeCommands binds its
// command. Rows without a last entry have no text, and their pages leave out ObjPage::Text.
constexpr Kind kinds[] = {
    {Cmd::LineDefaults, u"線分", ObjPage::Line | ObjPage::Arrows, DefaultsOf::Line},
    {Cmd::ShapeDefaults, u"図形", textBox | ObjPage::Shadow, DefaultsOf::Shape, TextDefaultsOf::Shape},
    {Cmd::PictureDefaults, u"画像", ObjPage::Line | ObjPage::Shadow, DefaultsOf::Image},
    {Cmd::ScalePictureDefaults, u"縮尺画像", ObjPage::Line | ObjPage::Shadow, DefaultsOf::BuildingImage},
    {Cmd::HorizontalTextDefaults, u"横書きテキストボックス", textBox, DefaultsOf::TextBox, TextDefaultsOf::General},
    {Cmd::VerticalTextDefaults, u"縦書きテキストボックス", textBox, DefaultsOf::VerticalTextBox,
     TextDefaultsOf::Vertical},
    {Cmd::ArtTextDefaults, u"アートテキスト", box, DefaultsOf::ArtText},
    {Cmd::TextFileDefaults, u"外部テキスト", textBox, DefaultsOf::ExternalText, TextDefaultsOf::External},
    {Cmd::QuickTextDefaults, u"クイックテキスト", textBox, DefaultsOf::QuickText, TextDefaultsOf::Quick},
    {Cmd::CalloutDefaults, u"吹き出し", textBox, DefaultsOf::Balloon, TextDefaultsOf::Balloon},
    {Cmd::DateDefaults, u"日付枠", textBox, DefaultsOf::Date, TextDefaultsOf::Date},
};

// The defaults that are being edited, and where they belong.
struct Target
{
    // Refers into the board or the program's settings, so what is written here takes effect there
    // at once. A Target must not outlive them.
    CProfileInfo &defaults;
    CDrawView *view; // null: the program's

    QWidget *Parent() const { return view ? view : QApplication::activeWindow(); }
    void SetModified() const
    {
        // The program's own defaults have no flag to set here.
        if (view)
            view->GetBoard().SetModifiedFlag();
    }
};

// The attributes that one sheet edits. What a kind of object does not have is null.
struct Attributes
{
    // Must be set; propertiesOf and change use it without a test.
    ObjectStyle *style;
    TextStyleSet *text = nullptr;
    ShortTextStyle *shortText = nullptr;
    FrameDefaults *frame = nullptr;
    int *mark = nullptr;
};

// Angles outside 1 to 90 are shown at the nearer end, 0 as 1 and 120 as 90; the stored angle is
// left alone until a change comes back.
PROPINFO::LeaderFields leaderFields(const LeaderDefaults &leader)
{
    return {.on = leader.on,
            .startFixed = leader.startFixed,
            .color = fromColorRef(leader.pen.color),
            .width = leader.width,
            .gap = leader.gap,
            .cornerRadius = leader.cornerRadius,
            .angle = std::clamp(leader.angle, 1, 90),
            .pen = PropFields::Pen::Of(leader.pen),
            .kind = leader.kind,
            .position = leader.attachment};
}

void changeLeader(LeaderDefaults &leader, const PROPINFO::LeaderFields &changes)
{
    leader.on = changes.on.value_or(leader.on);
    leader.startFixed = changes.startFixed.value_or(leader.startFixed);
    if (changes.color)
        leader.pen.color = toColorRef(*changes.color);
    leader.width = changes.width.value_or(leader.width);
    leader.gap = changes.gap.value_or(leader.gap);
    leader.cornerRadius = changes.cornerRadius.value_or(leader.cornerRadius);
    leader.angle = changes.angle ? qRound(*changes.angle) : leader.angle;
    changes.pen.ApplyTo(leader.pen);
    leader.kind = changes.kind.value_or(leader.kind);
    leader.attachment = changes.position.value_or(leader.attachment);
}

PROPINFO propertiesOf(const Attributes &what)
{
    PROPINFO info;
    info.SetStyle(*what.style);
    // The style is loaded as the group box too, so that a sheet with the group pages starts from
    // the same look.
    info.SetGroupBox(info);
    if (what.text)
        LoadTextStyle(info, *what.text);
    if (what.shortText)
        info.SetTextStyle(*what.shortText);
    if (what.frame) {
        // Frame sizes go to the pages as whole tenths, so 12.34 is shown as 123.
        info.width = qRound(what.frame->width * 10);
        info.height = qRound(what.frame->height * 10);
        info.groupBox.margin = what.frame->margin;
        info.parts |= PROPINFO::Leader;
        info.leader = leaderFields(what.frame->leader);
    }
    if (what.mark)
        info.mark.number = *what.mark;
    return info;
}

void change(const Attributes &what, const PROPINFO &changes)
{
    ApplyChanges(*what.style, changes);
    // Changes may come in the properties themselves or in their group box. Both go to the one
    // style, the group box last, so it wins where both set a value.
    ApplyChanges(*what.style, changes.GetGroupBox());
    if (what.text)
        ApplyChanges(*what.text, changes);
    if (what.shortText)
        changes.GetTextStyle(*what.shortText);
    if (what.frame) {
        // Only a changed size is written. An untouched 12.34 would otherwise come back as 12.3.
        what.frame->width = changes.width ? *changes.width / 10.0 : what.frame->width;
        what.frame->height = changes.height ? *changes.height / 10.0 : what.frame->height;
        what.frame->margin = changes.groupBox.margin.value_or(what.frame->margin);
        changeLeader(what.frame->leader, changes.leader);
    }
    if (what.mark)
        *what.mark = changes.mark.number.value_or(*what.mark);
}

// The pointers in what lead into the defaults of target, so nothing is written before Ask has
// given an answer. Without one, the defaults and the flag stay as they were.
void editStyle(const QString &caption, int pages, const Attributes &what, const Target &target)
{
    ObjPageOptions options;
    options.positionEditable = options.angleEditable = false;
    options.textStyleEditable = !what.shortText;
    // Offered only for kinds without a fill page, such as lines and pictures.
    options.lineTransparency = !(pages & ObjPage::Fill);
    options.marks = ObjPageOptions::Marks::Choice;
    if (what.text || what.shortText)
        options.fillKinds = FillKind::None | FillKind::Solid;
    CObjPropertySheet sheet(caption, target.Parent());
    sheet.AddPages(pages, propertiesOf(what), options);
    if (const std::optional<PROPINFO> changes = sheet.Ask()) {
        change(what, *changes);
        target.SetModified();
    }
}

// The font alone, in the text dialog with an example.
std::optional<PROPINFO> askFont(const QString &caption, const PROPINFO &format, bool paragraphs, const Target &target)
{
    TEXTSTYLEINFO style;
    format.GetTextStyle(style);
    CVectText example;
    example.AppendString(u"テキスト Text 123", CharStyleOf(style));
    CTextDialog dialog(caption, target.Parent());
    dialog.SetFormat(format);
    dialog.SetSample(example, CharStyleOf(style));
    dialog.EnableParagraphs(paragraphs);
    if (dialog.exec() != QDialog::Accepted)
        return std::nullopt;
    // An accepted dialog can still give no changes, and the board is then not flagged. The caller
    // applies the changes itself, after the flag has been set.
    const std::optional<PROPINFO> changes = dialog.GetFormatChanges();
    if (changes)
        target.SetModified();
    return changes;
}

// Runs a dialog whose answer becomes the value.
template <class Dialog, class Value, class Answer>
void editValue(Dialog &&dialog, Value &value, Answer answer, const Target &target)
{
    // std::invoke lets the answer be a member function such as &Captions::GetStyles. An answer
    // equal to the value counts as no edit, so OK on an unchanged dialog does not flag the board.
    if (dialog.exec() != QDialog::Accepted || std::invoke(answer, dialog) == value)
        return;
    value = std::invoke(answer, dialog);
    target.SetModified();
}

// ---- Picture frames, and the texts below them

void editFrame(const QString &kind, FrameDefaults &frame, int *mark, const Target &target)
{
    // A null mark leaves out the mark page here, and the mark number in propertiesOf and change.
    const int pages = box | ObjPage::Arrows | ObjPage::Size | ObjPage::Leader | (mark ? ObjPage::Mark : 0);
    editStyle(kind + u" - 画像"_s, pages, {.style = &frame.style, .frame = &frame, .mark = mark}, target);
}

using Captions = CGuideTextPropSheet;
void editCaptions(const QString &kind, Captions::Mode mode, Captions::Styles &captions, const Target &target)
{
    editValue(Captions(kind + u" - テキスト"_s, mode, captions, target.Parent()), captions, &Captions::GetStyles,
              target);
}

void editShownCaptions(const QString &kind, quint32 &shown, const Target &target)
{
    editValue(CMPOptionDlg(kind + u" - 情報"_s, shown, target.Parent()), shown, &CMPOptionDlg::GetShown, target);
}

void editCaptionPlaces(const QString &kind, CEquipTextPosDlg::Gaps &gaps, const Target &target)
{
    editValue(CEquipTextPosDlg(kind + u" - テキスト位置"_s, gaps, target.Parent()), gaps, &CEquipTextPosDlg::GetGaps,
              target);
}

void editMarks(const Target &target)
{
    // The sizes and colours of the marks are whole tables that have no place in Attributes, so
    // they are loaded and stored here and not through editStyle.
    CProfileInfo &defaults = target.defaults;
    PROPINFO info;
    info.markSizes = defaults.markSizes;
    info.markColors = defaults.equipmentColors;
    ObjPageOptions options;
    options.marks = ObjPageOptions::Marks::Sizes;
    options.markColors = defaults.equipmentColors;
    CObjPropertySheet sheet(u"設備画像枠 - マーク"_s, target.Parent());
    sheet.AddPages(ObjPage::Mark | ObjPage::MarkColor, info, options);
    if (const std::optional<PROPINFO> changes = sheet.Ask()) {
        defaults.markSizes = changes->markSizes.value_or(defaults.markSizes);
        defaults.equipmentColors = changes->markColors.value_or(defaults.equipmentColors);
        target.SetModified();
    }
}

void editFrameFont(const Target &target)
{
    // The sheet under Cmd::TextFrameDefaults edits the same entry of texts, together with the
    // frame's fill and line.
    TextStyleSet &text = target.defaults.texts[TextDefaultsOf::Frame];
    PROPINFO format;
    LoadTextStyle(format, text);
    if (const std::optional<PROPINFO> changes = askFont(u"テキスト枠フォント"_s, format, true, target))
        ApplyChanges(text, *changes);
}

void editArtTextFont(const Target &target)
{
    ObjectStyle &look = target.defaults.objects[DefaultsOf::ArtText];
    quint32 &fill = look.brush.color; // art text has no other text colour
    PROPINFO format;
    format.SetTextStyle(target.defaults.artText);
    format.textColor = fromColorRef(fill);
    if (const std::optional<PROPINFO> changes = askFont(u"アートテキストフォント"_s, format, false, target)) {
        changes->GetTextStyle(target.defaults.artText);
        if (changes->textColor) {
            const quint32 color = toColorRef(*changes->textColor);
            // Has to run before fill is overwritten, as it compares with the old fill. An outline
            // in the colour of the fill follows it: red around red turns blue with it, while a
            // black outline stays black.
            look.pen.color = look.pen.color == fill ? color : look.pen.color;
            fill = color;
        }
    }
}

} // namespace

// The menus of this edition leave out the frames that are linked to albums, curtains, dimensions and air flow; their
// commands stand ready for editions that have them.
void BindDefaultAttributeCommands(CommandRegistry &commands, const ActiveView &view, CProfileInfo *program)
{
    // Binds one command. The inner functions hold copies of view, program and edit, because they
    // run after this function has returned. program is a bare pointer, so what it points to must
    // live as long as the commands.
    const auto bind = [&](int command, const std::function<void(const Target &)> &edit) {
        commands.bind(
            command,
            [view, program, edit] {
                // Asked at each run, as another board may be in front by then. Without a view,
                // program is used untested; the state function below gives false when both are
                // missing.
                CDrawView *front = view();
                edit({front ? front->GetBoard().DefaultAttributes() : *program, front});
            },
            [view, program] { return CommandState{view() || program}; });
    };
    for (const Kind &kind : kinds) {
        // kind refers to an element of the constant table, not to a copy in the loop, so the
        // reference stays valid afterwards.
        bind(kind.command, [&kind](const Target &target) {
            TextStyleSet *text = kind.text == noText ? nullptr : &target.defaults.texts[kind.text];
            editStyle(QString::fromUtf16(kind.caption), kind.pages, {&target.defaults.objects[kind.object], text},
                      target);
        });
    }
    bind(Cmd::ArtTextFontDefaults, editArtTextFont);
    bind(Cmd::OleObjectDefaults,
         [](const Target &target) { editStyle(u"OLEオブジェクト"_s, box, {&target.defaults.ole}, target); });
    bind(Cmd::GroupFrameDefaults, [](const Target &target) {
        FrameDefaults &group = target.defaults.groupFrame;
        editStyle(u"グループ枠"_s, ObjPage::GroupFrame | ObjPage::GroupFill | ObjPage::Arrows | ObjPage::Leader,
                  {.style = &group.style, .frame = &group}, target);
    });
    bind(Cmd::TextFrameDefaults, [](const Target &target) {
        FrameDefaults &frame = target.defaults.textFrame;
        editStyle(u"テキスト枠"_s, textBox | ObjPage::Arrows | ObjPage::Leader,
                  {.style = &frame.style, .text = &target.defaults.texts[TextDefaultsOf::Frame], .frame = &frame},
                  target);
    });
    bind(Cmd::TextFrameFontDefaults, editFrameFont);

    // Captured by copy below, since these strings end with this function and the commands do not.
    const QString equipment = u"設備画像枠"_s, linked = u"画像枠"_s, curtains = u"カーテン"_s;
    using Mode = Captions::Mode;
    bind(Cmd::EquipmentFrameDefaults,
         [=](const Target &t) { editFrame(equipment, t.defaults.equipmentFrame, &t.defaults.markId, t); });
    bind(Cmd::EquipmentFrameCaptionFonts,
         [=](const Target &t) { editCaptions(equipment, Mode::EquipmentFrames, t.defaults.equipmentCaptions, t); });
    bind(Cmd::EquipmentFrameCaptions,
         [=](const Target &t) { editShownCaptions(equipment, t.defaults.equipmentDisplay, t); });
    bind(Cmd::EquipmentFrameCaptionPlaces,
         [=](const Target &t) { editCaptionPlaces(equipment, t.defaults.equipmentCaptionGaps, t); });

    // Curtains have frames like others; only their commands have a name of their own.
    bind(Cmd::LinkedFrameDefaults, [=](const Target &t) { editFrame(linked, t.defaults.favouriteFrame, nullptr, t); });
    // Both rows edit the same captions, favouriteDisplay and captionGaps, so a change made for
    // curtains shows up for linked frames too; only the titles differ.
    for (const auto &[kind, fonts, shown, places] :
         {std::tuple{linked, Cmd::LinkedFrameCaptionFonts, Cmd::LinkedFrameCaptions, Cmd::LinkedFrameCaptionPlaces},
          {curtains, Cmd::CurtainFrameCaptionFonts, Cmd::CurtainFrameCaptions, Cmd::CurtainFrameCaptionPlaces}}) {
        bind(fonts, [kind = kind](const Target &t) { editCaptions(kind, Mode::Frames, t.defaults.captions, t); });
        bind(shown, [kind = kind](const Target &t) { editShownCaptions(kind, t.defaults.favouriteDisplay, t); });
        bind(places, [kind = kind](const Target &t) { editCaptionPlaces(kind, t.defaults.captionGaps, t); });
    }

    bind(Cmd::EquipmentMarkDefaults, editMarks);

    // ---- Dimensions and air flow
    bind(Cmd::DimensionPolygonDefaults, [](const Target &target) {
        // The dimension lines below use measureText as well, so a font changed here changes there
        // too.
        editStyle(u"寸法入力多角形"_s, textBox,
                  {.style = &target.defaults.measureStyle, .shortText = &target.defaults.measureText}, target);
    });
    bind(Cmd::DimensionLineDefaults, [](const Target &target) {
        // The line style is the one that Cmd::LineDefaults edits: a new look for dimension lines
        // is also the new look for plain lines.
        editStyle(u"寸法線 - プロパティ"_s, ObjPage::Line | ObjPage::Text,
                  {.style = &target.defaults.objects[DefaultsOf::Line], .shortText = &target.defaults.measureText},
                  target);
    });
    bind(Cmd::AirVolumeDefaults, [](const Target &target) {
        editStyle(u"風の流れ - 風量"_s, ObjPage::Line | ObjPage::Text,
                  {.style = &target.defaults.flowLine, .text = &target.defaults.airVolume}, target);
    });
    bind(Cmd::AirFlowArrowDefaults, [](const Target &target) {
        CWindflowsPropSheet::Styles &arrows = target.defaults.windArrows;
        editValue(CWindflowsPropSheet(u"風の流れ - 矢印"_s, arrows, target.Parent()), arrows,
                  &CWindflowsPropSheet::GetStyles, target);
    });
}
