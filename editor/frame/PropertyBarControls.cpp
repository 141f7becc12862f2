/*
 * Makes the controls that a bar's entries call for and connects them to what carries out a change.
 * BindCommands runs once, from the constructor, and ties command ids to whatever control is on the
 * bar when the command runs. MakeControl runs while a kind of bar is built; the fields, combos and
 * colour buttons it makes are entered in m_controls, where the commands find them. Hovering leads
 * to a preview or its cancelling, choosing to a commit. Colour and gradation of the page
 * background go through m_background, attributes of objects through m_session.
 */
#include "common/Combos.h"
#include "common/Look.h"
#include "common/NumEdit.h"
#include "common/commands/CommandRegistry.h"
#include "editor/commands/Cmd.h"
#include "editor/dialogs/page/PaperCombo.h"
#include "editor/dialogs/text/FontSizeCombo.h"
#include "editor/document/MultiDoc.h"
#include "editor/frame/BackgroundSession.h"
#include "editor/frame/ColorMenuButton.h"
#include "editor/frame/PaletteBar.h"
#include "editor/frame/PropertyBar.h"
#include "editor/text/DrawGlyph.h"
#include "editor/view/DrawView.h"
#include "editor/view/EditSession.h"
#include "editor/view/UsedColors.h"

#include <QLabel>
#include <QToolButton>

// What stands on the property bar between the commands, and what it does.

using namespace Qt::StringLiterals;

namespace {

struct Label
{
    int id;
    const char16_t *text;
};
constexpr Label labels[] = {{Cmd::PositionXLabel, u"X"},    {Cmd::PositionYLabel, u"Y"},
                            {Cmd::ObjectWidthLabel, u"幅"}, {Cmd::ObjectHeightLabel, u"高"},
                            {Cmd::PaperWidthLabel, u"幅"},  {Cmd::PaperHeightLabel, u"高"}};

// A row serves both BindCommands, which binds the id, and MakeColor, which makes the button, so
// the two agree on the target.
struct ColorControl
{
    int id;
    ColourTarget target;
    const char *icon;
    const char16_t *tip;
};
constexpr ColorControl colorControls[] = {
    {Cmd::FillColor, ColourTarget::Fill, "fill-color", u"塗りつぶし色"},
    {Cmd::LineColor, ColourTarget::Line, "line-color", u"線色"},
    {Cmd::ShadowColor, ColourTarget::Shadow, "shadow-color", u"影色"},
    {Cmd::TextColor, ColourTarget::Text, "text-color", u"テキスト色"},
    {Cmd::BackgroundColor, ColourTarget::PageBackground, "background-color", u"背景色"},
};

// One object that is editable and also has a line width suffices; an empty selection gives false.
bool HasEditableLine(const CDrawObjList &objects)
{
    return std::ranges::any_of(objects,
                               [](const CDrawObj *object) { return object->IsEditable() && object->HasLineWidth(); });
}

BackgroundSession::Change BackgroundColor(const QColor &color)
{
    // The kind is switched too, since a new colour alone would leave a gradation page marked as
    // one.
    return [color](BACKINFO &back) {
        back.color = color;
        back.back.kind = PageBackground::Colour;
    };
}

void LeaveMaster(CDrawView &view)
{
    Transaction change(view);
    view.GetDocument()->SetMaster(nullptr);
    change.commit();
}

} // namespace

// The commands of the bar's controls carry out what stands in them, whoever sends them.
void CPropertyBar::BindCommands()
{
    constexpr int propertySheet = Cmd::Properties, slantDialog = Cmd::EnterSlant;
    // An executed command ends a run of number steps, so the next step is not joined to one from
    // before that command.
    connect(&m_commands, &CommandRegistry::executed, this, [this] { m_steppedNumber = 0; });
    // Controls change with the kind of bar, so find looks the control up when the state is asked
    // for instead of keeping a pointer from now. Without such a control on the bar the command
    // counts as disabled.
    const auto whileEnabled = [](const auto &find) {
        return [find] {
            const QWidget *control = find();
            return CommandState{control && control->isEnabled()};
        };
    };
    for (const int id : {Cmd::PositionX, Cmd::PositionY, Cmd::ObjectWidth, Cmd::ObjectHeight, Cmd::ObjectAngle,
                         Cmd::PaperWidth, Cmd::PaperHeight}) {
        const auto find = [this, id] { return m_controls.numbers.value(id); };
        m_commands.bind(
            id, [this, id, find] { ApplyNumber(id, find()->GetValue()); }, whileEnabled(find));
    }
    for (const ColorControl &row : colorControls) {
        const auto find = [this, id = row.id] { return m_controls.colors.value(id); };
        m_commands.bind(
            row.id, [this, find, target = row.target] { ApplyColor(target, find()->GetColor()); }, whileEnabled(find));
    }
    m_commands.bind(
        Cmd::FontName, [this] { ApplyFont(m_controls.font->GetFontName()); },
        whileEnabled([this] { return m_controls.font; }));
    m_commands.bind(
        Cmd::FontSize, [this] { ApplyFontSize(); }, whileEnabled([this] { return m_controls.size; }));
    m_commands.bind(
        Cmd::PaperSize, [this] { ApplyPaper(); }, whileEnabled([this] { return m_controls.paper; }));

    const auto withLines = [this] { return CommandState{m_view && HasEditableLine(m_view->GetSelection())}; };
    for (const LineCommand kind : {LineCommand::Dash, LineCommand::Width, LineCommand::Arrow}) {
        // The value of a LineCommand is also the id of its first choice. With a value of 100 and
        // three choices, 100 to 102 change the line and 103 opens the property sheet.
        const int first = int(kind), more = first + LineChoices(kind);
        for (int id = first; id < more; ++id)
            m_commands.bind(
                id, [this, id] { m_session->Commit(LineChange(id)); }, withLines);
        m_commands.bind(
            more, [this] { m_commands.execute(propertySheet); }, withLines);
    }
    // Without a control of their own they drop down their choices, on bars of the user too.
    for (const auto &[id, kind] : {std::pair{Cmd::LineStyle, LineCommand::Dash},
                                   {Cmd::LineWidth, LineCommand::Width},
                                   {Cmd::ArrowMenu, LineCommand::Arrow}}) {
        QAction *action = m_commands.action(id);
        action->setMenu(MakeLineMenu(action->text(), kind, m_commands, this));
        m_commands.bind(
            id, [action] { action->menu()->popup(QCursor::pos()); }, withLines);
    }
    for (const int slant : {Cmd::HorizontalSlant, Cmd::VerticalSlant}) {
        // Both slants open the same dialog, so they are available when the dialog's own command
        // is.
        m_commands.bind(
            slant, [this] { m_commands.execute(slantDialog); },
            [this] { return CommandState{m_commands.action(slantDialog)->isEnabled()}; });
    }
}

// Returns null for an id that needs no control; Build then takes the plain action of the command.
// Captions are tried first, then fields and combos, and what is left goes to MakeColor, which
// knows just the ids in its table.
QWidget *CPropertyBar::MakeControl(int id)
{
    for (const Label &label : labels) {
        if (label.id == id) {
            auto *widget = new QLabel(QString::fromUtf16(label.text));
            widget->setForegroundRole(QPalette::PlaceholderText);
            widget->setContentsMargins(Space::inside, 0, Space::inside, 0);
            return widget;
        }
    }
    switch (id) {
    case Cmd::PositionX:
    case Cmd::PositionY:
    case Cmd::ObjectWidth:
    case Cmd::ObjectHeight:
    case Cmd::ObjectAngle:
    case Cmd::PaperWidth:
    case Cmd::PaperHeight:
        return MakeNumber(id);
    case Cmd::FontName: {
        m_controls.font = new CFontCombo;
        m_controls.font->setFixedWidth(132);
        m_controls.font->setToolTip(u"フォント選択"_s);
        connect(m_controls.font, &CFontCombo::fontChosen, this, &CPropertyBar::ApplyFont);
        // An empty name cancels the preview instead of trying a font without a name.
        connect(m_controls.font, &CFontCombo::fontHovered, this, [this](const QString &name) {
            PROPINFO info;
            info.face = name;
            Try(!name.isEmpty(), info);
        });
        return m_controls.font;
    }
    case Cmd::FontSize: {
        m_controls.size = new FontSizeCombo;
        m_controls.size->setFixedWidth(58);
        m_controls.size->setToolTip(u"フォントサイズ"_s);
        connect(m_controls.size, &FontSizeCombo::valueCommitted, this, &CPropertyBar::ApplyFontSize);
        connect(m_controls.size, &CComboBox2::itemHovered, this, [this](int index) {
            PROPINFO info;
            // An index of -1 gives an empty text and so 0 points, but Try then cancels and does
            // not look at the attributes.
            info.pointSize = m_controls.size->itemText(index).toInt();
            Try(index >= 0, info);
        });
        connect(m_controls.size, &CComboBox2::hoverEnded, this, [this] { Try(false, {}); });
        return m_controls.size;
    }
    case Cmd::PaperSize:
        return MakePaperCombo();
    case Cmd::ArtTextStyle:
        return MakeStylePalette();
    default:
        return MakeColor(id);
    }
}

QWidget *CPropertyBar::MakeNumber(int id)
{
    auto *edit = new CNumEdit;
    edit->SetUnit(id == Cmd::ObjectAngle ? u"°"_s : u"mm"_s);
    edit->setFixedWidth(id == Cmd::ObjectAngle ? 66 : 82);
    // Angles reach 359 both ways, so -90 can be typed. Positions may be negative, paper starts at
    // 1, and object sides start at LeastSide until ShowSelection allows 0 for a flat object.
    if (id == Cmd::ObjectAngle)
        edit->SetRange(-359, 359);
    else if (id == Cmd::PositionX || id == Cmd::PositionY)
        edit->SetRange(-100000, 100000);
    else
        edit->SetRange(id == Cmd::PaperWidth || id == Cmd::PaperHeight ? 1 : LeastSide, LongestSide);
    edit->setToolTip(m_commands.action(id) ? m_commands.action(id)->toolTip() : QString());
    connect(edit, &CNumEdit::valueCommitted, this, [=, this](double value) { ApplyNumber(id, value); });
    m_controls.numbers.insert(id, edit);
    return edit;
}

QWidget *CPropertyBar::MakeColor(int id)
{
    const auto row = std::find_if(std::begin(colorControls), std::end(colorControls),
                                  [id](const ColorControl &c) { return c.id == id; });
    if (row == std::end(colorControls))
        return nullptr;
    const ColourTarget target = row->target;
    auto *button = new CBCGPColorMenuButtonEx(target, Icon(QString::fromLatin1(row->icon)), m_commands);
    button->setToolTip(QString::fromUtf16(row->tip));
    using Button = CBCGPColorMenuButtonEx;
    // The colours in use are gathered when the button is about to open, so they match the board at
    // that moment.
    connect(button, &Button::aboutToOpen, this,
            [=, this] { button->SetDocumentColors(UsedColors(m_view->GetBoard())); });
    connect(button, &Button::colorChosen, this, [=, this](const QColor &color) { ApplyColor(target, color); });
    // The background has its own session and takes palette choices in its own way, so the
    // connections of the other branch are not made for it.
    if (target == ColourTarget::PageBackground) {
        ConnectBackground(*button);
    } else {
        // A hover that ends arrives as an invalid colour or as command 0, and both cancel. The
        // slots below hold copies of this lambda, as they outlive the call to MakeColor.
        const auto hover = [this](bool on, const EditSession::Change &change) {
            on ? m_session->Preview(change) : m_session->Cancel();
        };
        connect(button, &Button::colorHovered, this,
                [=](const QColor &color) { hover(color.isValid(), ColorChange(target, color)); });
        connect(button, &Button::noneChosen, this, [=, this] { m_session->Commit(NoColorChange(target)); });
        connect(button, &Button::shadowChosen, this, [this](ShadowKind kind) {
            PROPINFO info;
            info.shadowStyle = kind;
            Commit(info);
        });
        connect(button, &Button::paletteChosen, this, &CPropertyBar::ChooseFromPalette);
        connect(button, &Button::paletteHovered, this, &CPropertyBar::TryFromPalette);
        connect(button, &Button::paletteTornOff, this, &CPropertyBar::paletteTornOff);
        connect(button, &Button::lineHovered, this, [=](int command) { hover(command != 0, LineChange(command)); });
    }
    m_controls.colors.insert(id, button);
    return button;
}

// The styles of art texts.
QWidget *CPropertyBar::MakeStylePalette()
{
    constexpr PaletteKind kind = PaletteKind::ArtText;
    const PaletteContent styles = MakePalette(kind, m_commands);
    auto *button = new QToolButton;
    button->setDefaultAction(m_commands.action(Cmd::ArtTextStyle));
    auto *menu = new PaletteMenu({}, styles.entries, styles.cell, button);
    QAction *none = new QAction(styles.none, menu);
    menu->insertAction(menu->actions().first(), none);
    AddTearOff(*menu, [this] { emit paletteTornOff(kind); });
    // 0 is a valid choice that stands for no style, unlike an invalid QVariant, which
    // TryFromPalette takes as the end of a preview.
    connect(none, &QAction::triggered, this, [this] { ChooseFromPalette(kind, 0); });
    connect(menu, &PaletteMenu::chosen, this, [this](const QVariant &style) { ChooseFromPalette(kind, style); });
    connect(menu, &PaletteMenu::hovered, this, [this](const QVariant &style) { TryFromPalette(kind, style); });
    // The frame is set at each opening, because the button is kept while the selection changes.
    // The cast gives null for no single selection as well as for other objects, and the grid then
    // keeps its earlier frame.
    connect(menu, &QMenu::aboutToShow, this, [this, menu] {
        if (const auto *text = dynamic_cast<CDrawGlyph *>(m_view->GetSingleSelection()))
            menu->Grid()->SetCurrent(text->GetLayoutShape());
    });
    button->setMenu(menu);
    // A press on the button opens the menu and does not trigger the default action.
    button->setPopupMode(QToolButton::InstantPopup);
    return button;
}

QWidget *CPropertyBar::MakePaperCombo()
{
    m_controls.paper = new CPaperCombo;
    m_controls.paper->setFixedWidth(180);
    m_controls.paper->setToolTip(u"用紙サイズ"_s);
    // activated comes from choices of the user, not from code that sets the index, so ShowPage
    // does not set off ApplyPaper through it.
    connect(m_controls.paper, &QComboBox::activated, this, &CPropertyBar::ApplyPaper);
    return m_controls.paper;
}

void CPropertyBar::ConnectBackground(CBCGPColorMenuButtonEx &button)
{
    using Button = CBCGPColorMenuButtonEx;
    // Returns a change that switches the page to a gradation of the given kind and leaves the
    // other settings alone. The number is read when the change runs, so the invalid kind of a
    // hover that ends is not converted.
    const auto gradation = [](const QVariant &kind) {
        return [kind](BACKINFO &back) {
            back.back.kind = PageBackground::Gradation;
            back.back.gradationOn = true;
            back.back.gradation.kind = GradationKind(kind.toInt());
        };
    };
    const auto hover = [this](bool on, const BackgroundSession::Change &change) {
        on ? m_background->Preview(change) : m_background->Cancel();
    };
    // Under a master page's background the choice ends with the question whether to leave that.
    connect(&button, &Button::aboutToOpen, this, [this](bool &refuse) {
        // refuse keeps the answer from before the question, so this opening is refused even when
        // the user agrees and LeaveMaster has run.
        refuse = IsUnderMasterBackground(*m_view);
        if (refuse && AskToLeaveMaster(this))
            LeaveMaster(*m_view);
    });
    // Colour and gradation stay stored; just the kind changes.
    connect(&button, &Button::noneChosen, this,
            [this] { m_background->Commit([](BACKINFO &back) { back.back.kind = PageBackground::None; }); });
    connect(&button, &Button::colorHovered, this,
            [=](const QColor &color) { hover(color.isValid(), BackgroundColor(color)); });
    // The kind of palette is ignored, since a choice here is taken as a gradation whatever it
    // says.
    connect(&button, &Button::paletteChosen, this,
            [=, this](PaletteKind, const QVariant &kind) { m_background->Commit(gradation(kind)); });
    connect(&button, &Button::paletteHovered, this,
            [=](PaletteKind, const QVariant &kind) { hover(kind.isValid(), gradation(kind)); });
}

void CPropertyBar::ApplyColor(ColourTarget target, const QColor &color)
{
    // Both the colour button and the bound command end here. The command can bring the invalid
    // colour that ShowSelection sets when it has no value to show, and that changes nothing.
    // m_session stands for both sessions, as SetView makes and drops them together.
    if (!m_session || !color.isValid())
        return;
    if (target == ColourTarget::PageBackground)
        m_background->Commit(BackgroundColor(color));
    else
        m_session->Commit(ColorChange(target, color));
}
