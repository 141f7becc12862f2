/*
 * Paints a tool button with a strip of its current colour, and on a click builds a popup of
 * colours with the extra rows that suit its target. The popup is made afresh each time from
 * m_color, m_documentColors and m_present, which the owner sets beforehand. Choices and hovering
 * leave as signals, while further dialogs are started through the command registry.
 */
#include "editor/frame/ColorMenuButton.h"

#include "common/ColorButton.h"
#include "common/Look.h"
#include "common/commands/CommandRegistry.h"
#include "editor/commands/Cmd.h"
#include "editor/frame/PaletteBar.h"

#include <QPainter>

using namespace Qt::StringLiterals;

namespace {

// What the "more" entry below a palette opens: one for objects, one for the page.
constexpr int propertySheet = Cmd::Properties, backgroundDialog = Cmd::PageBackground;

} // namespace

CBCGPColorMenuButtonEx::CBCGPColorMenuButtonEx(ColourTarget target, const QIcon &icon, CommandRegistry &commands,
                                               QWidget *parent)
    : QToolButton(parent), m_target(target), m_commands(commands)
{
    setIcon(icon);
    setAutoRaise(true);
    setFocusPolicy(Qt::NoFocus);
    connect(this, &QAbstractButton::clicked, this, &CBCGPColorMenuButtonEx::OpenPopup);
}

void CBCGPColorMenuButtonEx::SetColor(const QColor &color)
{
    m_color = color;
    update();
}

void CBCGPColorMenuButtonEx::paintEvent(QPaintEvent *event)
{
    QToolButton::paintEvent(event);
    QPainter painter(this);
    // Centred near the lower edge: a button of 40 by 40 gets its strip at x 11 to 28 and y 34 to
    // 37.
    const QRect strip(width() / 2 - 9, height() - 6, 18, 4);
    painter.setOpacity(isEnabled() ? 1 : 0.35);
    // An invalid colour, when the objects differ, leaves the strip in the panel's colour.
    painter.fillRect(strip, m_color.isValid() ? m_color : lookColours().panel);
    painter.setPen(lookColours().line);
    // One less each way, as a one-pixel pen draws the right and lower edge just outside the
    // rectangle's size.
    painter.drawRect(strip.adjusted(0, 0, -1, -1));
}

void CBCGPColorMenuButtonEx::AddPalette(CColorPopupEx &popup, PaletteKind kind, int moreCommand)
{
    const PaletteContent content = MakePalette(kind, m_commands, m_present);
    auto *menu = new PaletteMenu(content.title, content.entries, content.cell, &popup);
    if (menu->Grid())
        menu->Grid()->SetCurrent(PresentChoice(kind, m_present));
    // The palette knows its choices but not its kind, so the kind is added as the signal is passed
    // on.
    connect(menu, &PaletteMenu::chosen, this, [this, kind](const QVariant &v) { emit paletteChosen(kind, v); });
    connect(menu, &PaletteMenu::hovered, this, [this, kind](const QVariant &v) { emit paletteHovered(kind, v); });
    if (m_target != ColourTarget::PageBackground)
        AddTearOff(*menu, [this, kind] { emit paletteTornOff(kind); });
    menu->addSeparator();
    // Captured by value, as the action runs long after this method has returned.
    menu->addAction(u"その他の%1..."_s.arg(content.title), this, [=, this] { m_commands.execute(moreCommand); });
    popup.AddEntryMenu(menu);
}

// Passes on hovering alone; a choice is not connected here, because the menu is made with the
// command registry. An invalid value, when the pointer leaves, becomes 0 through toInt.
void CBCGPColorMenuButtonEx::AddLineRows(CColorPopupEx &popup)
{
    for (const auto &[title, kind] : {std::pair{u"実線/点線(&S)"_s, LineCommand::Dash},
                                      {u"太さ(&W)"_s, LineCommand::Width},
                                      {u"矢印(&R)"_s, LineCommand::Arrow}}) {
        PaletteMenu *menu = MakeLineMenu(title, kind, m_commands, &popup);
        // 0 means that no single command stands for the present line, and then nothing is framed.
        if (const int present = PresentLineCommand(kind, m_present))
            menu->Grid()->SetCurrent(present);
        connect(menu, &PaletteMenu::hovered, this, [this](const QVariant &v) { emit lineHovered(v.toInt()); });
        popup.AddEntryMenu(menu);
    }
}

void CBCGPColorMenuButtonEx::OpenPopup()
{
    // Listeners answer through the reference, so they must be connected directly: a queued slot
    // would run after the test below.
    bool refuse = false;
    emit aboutToOpen(refuse);
    if (refuse)
        return;
    // Lives on the stack: exec returns when the popup is closed, and its menus go with it as its
    // children.
    CColorPopupEx popup(this);
    popup.SetDocumentColors(m_documentColors);
    popup.SetColor(m_color);
    // A target without a caption for "none" gets no such entry.
    if (const QString none = NoColorCaption(m_target); !none.isEmpty())
        connect(popup.AddEntry(none), &QAction::triggered, this, &CBCGPColorMenuButtonEx::noneChosen);
    switch (m_target) {
    case ColourTarget::Fill:
        for (const PaletteKind kind : {PaletteKind::Gradation, PaletteKind::Pattern, PaletteKind::Texture})
            AddPalette(popup, kind, propertySheet);
        break;
    case ColourTarget::Line:
        AddLineRows(popup);
        break;
    case ColourTarget::Shadow:
        for (const auto &[caption, kind] : {std::pair{u"投射"_s, ShadowKind::Cast}, {u"投影"_s, ShadowKind::Drop}})
            connect(popup.AddEntry(caption), &QAction::triggered, this,
                    [this, kind = kind] { emit shadowChosen(kind); });
        break;
    case ColourTarget::PageBackground:
        AddPalette(popup, PaletteKind::Gradation, backgroundDialog);
        connect(popup.AddEntry(u"画像..."_s), &QAction::triggered, this,
                [this] { m_commands.execute(backgroundDialog); });
        break;
    case ColourTarget::Text:
        break;
    }
    // The popup itself can be torn off too, as the palette whose colours belong to this target.
    for (const PaletteKind kind : allPalettes)
        if (ColoursOf(kind) == m_target)
            AddTearOff(popup, [this, kind] { emit paletteTornOff(kind); });
    connect(&popup, &CColorPopupEx::colorHovered, this, &CBCGPColorMenuButtonEx::colorHovered);
    connect(&popup, &CColorPopupEx::colorChosen, this, [this](const QColor &color) {
        // The strip shows the new colour before any listener acts on the choice.
        SetColor(color);
        emit colorChosen(color);
    });
    popup.exec(mapToGlobal(QPoint(0, height())));
    emit colorHovered({}); // whatever was only tried goes
}
