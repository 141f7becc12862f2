#include "editor/frame/ColorMenuButton.h"

#include "common/ColorButton.h"
#include "common/Look.h"
#include "editor/frame/CommandRegistry.h"
#include "editor/frame/PaletteMenu.h"
#include "editor/frame/PropertyChanges.h"

#include <QPainter>

using namespace Qt::StringLiterals;

namespace {

constexpr QSize paletteCell(49, 49);
constexpr int propertySheet = 33485, backgroundDialog = 36455;

const char16_t *noneCaption(ColourTarget target)
{
    switch (target) {
    case ColourTarget::Fill:
        return u"塗りつぶしなし";
    case ColourTarget::Line:
        return u"線なし";
    case ColourTarget::Shadow:
        return u"影なし";
    case ColourTarget::PageBackground:
        return u"背景なし";
    case ColourTarget::Text:
        return nullptr;
    }
    return nullptr;
}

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
    const QRect strip(width() / 2 - 9, height() - 6, 18, 4);
    painter.setOpacity(isEnabled() ? 1 : 0.35);
    painter.fillRect(strip, m_color.isValid() ? m_color : lookColours().panel);
    painter.setPen(lookColours().line);
    painter.drawRect(strip.adjusted(0, 0, -1, -1));
}

void CBCGPColorMenuButtonEx::AddGradations(CColorPopupEx &popup, int moreCommand)
{
    const CGradationInfo present = m_present.gradation.value_or(CGradationInfo());
    auto *menu = new PaletteMenu(u"グラデーション"_s, GradationEntries(present.color1, present.color2), paletteCell,
                                 &popup);
    if (m_present.fillKind == FillKind::Gradation)
        menu->Grid()->SetCurrent(int(present.kind));
    connect(menu, &PaletteMenu::chosen, this, [this](const QVariant &v) { emit gradationChosen(v.toInt()); });
    connect(menu, &PaletteMenu::hovered, this,
            [this](const QVariant &v) { emit gradationHovered(v.isValid() ? v.toInt() : -1); });
    menu->addSeparator();
    menu->addAction(u"その他のグラデーション..."_s, this, [=, this] { m_commands.execute(moreCommand); });
    popup.AddEntryMenu(menu);
}

void CBCGPColorMenuButtonEx::AddFiles(CColorPopupEx &popup, FillKind kind)
{
    const QString name = kind == FillKind::Pattern ? u"パターン"_s : u"テクスチャ"_s;
    auto *menu = new PaletteMenu(name, PictureEntries(name), paletteCell, &popup);
    if (menu->Grid() && m_present.fillKind == kind)
        menu->Grid()->SetCurrent(
            (kind == FillKind::Pattern ? m_present.patternFile : m_present.textureFile).value_or(QString()));
    connect(menu, &PaletteMenu::chosen, this,
            [this, kind](const QVariant &v) { emit fileFillChosen(kind, v.toString()); });
    connect(menu, &PaletteMenu::hovered, this,
            [this, kind](const QVariant &v) { emit fileFillHovered(kind, v.toString()); });
    menu->addSeparator();
    menu->addAction(u"その他の%1..."_s.arg(name), this, [this] { m_commands.execute(propertySheet); });
    popup.AddEntryMenu(menu);
}

void CBCGPColorMenuButtonEx::AddLineRows(CColorPopupEx &popup)
{
    for (const auto &[title, kind] : {std::pair{u"実線/点線(&S)"_s, LineCommand::Dash},
                                      {u"太さ(&W)"_s, LineCommand::Width},
                                      {u"矢印(&R)"_s, LineCommand::Arrow}}) {
        PaletteMenu *menu = MakeLineMenu(title, kind, m_commands, &popup);
        if (const int present = PresentLineCommand(kind, m_present))
            menu->Grid()->SetCurrent(present);
        connect(menu, &PaletteMenu::hovered, this, [this](const QVariant &v) { emit lineHovered(v.toInt()); });
        popup.AddEntryMenu(menu);
    }
}

void CBCGPColorMenuButtonEx::OpenPopup()
{
    bool refuse = false;
    emit aboutToOpen(refuse);
    if (refuse)
        return;
    CColorPopupEx popup(this);
    popup.SetColor(m_color);
    if (const char16_t *none = noneCaption(m_target))
        connect(popup.AddEntry(QString::fromUtf16(none)), &QAction::triggered, this,
                &CBCGPColorMenuButtonEx::noneChosen);
    switch (m_target) {
    case ColourTarget::Fill:
        AddGradations(popup, propertySheet);
        AddFiles(popup, FillKind::Pattern);
        AddFiles(popup, FillKind::Texture);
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
        AddGradations(popup, backgroundDialog);
        connect(popup.AddEntry(u"画像..."_s), &QAction::triggered, this,
                [this] { m_commands.execute(backgroundDialog); });
        break;
    case ColourTarget::Text:
        break;
    }
    connect(&popup, &CColorPopupEx::colorHovered, this, &CBCGPColorMenuButtonEx::colorHovered);
    connect(&popup, &CColorPopupEx::colorChosen, this, [this](const QColor &color) {
        SetColor(color);
        emit colorChosen(color);
    });
    popup.exec(mapToGlobal(QPoint(0, height())));
    emit colorHovered({}); // whatever was only tried goes
}
