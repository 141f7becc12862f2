#include "editor/frame/ColorMenuButton.h"

#include "common/ColorButton.h"
#include "common/Look.h"
#include "editor/frame/PaletteMenu.h"

#include <QPainter>

using namespace Qt::StringLiterals;

namespace {

constexpr double lineWidths[] = {0.05, 0.1, 0.25, 0.5, 0.75, 1.0, 2.0, 4.0, 8.0, 10.0, 12.0, 16.0, 24.0};
constexpr QSize paletteCell(49, 49), lineCell(120, 20);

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

QIcon linePicture(double width, Qt::PenStyle style)
{
    QPixmap pixmap(lineCell * 2);
    pixmap.setDevicePixelRatio(2);
    pixmap.fill(Qt::transparent);
    QPainter painter(&pixmap);
    painter.setPen(QPen(lookColours().text, std::clamp(width, 1.0, 12.0), style, Qt::FlatCap));
    painter.drawLine(QPointF(4, lineCell.height() / 2.0), QPointF(lineCell.width() - 4, lineCell.height() / 2.0));
    return pixmap;
}

} // namespace

CBCGPColorMenuButtonEx::CBCGPColorMenuButtonEx(ColourTarget target, const QIcon &icon, QWidget *parent)
    : QToolButton(parent), m_target(target)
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

void CBCGPColorMenuButtonEx::AddFillRows(CColorPopupEx &popup)
{
    auto *gradations = new PaletteMenu(
        u"グラデーション"_s, GradationEntries(m_color.isValid() ? m_color : Qt::white, Qt::white), paletteCell, &popup);
    connect(gradations, &PaletteMenu::chosen, this, [this](const QVariant &v) { emit gradationChosen(v.toInt()); });
    connect(gradations, &PaletteMenu::hovered, this,
            [this](const QVariant &v) { emit gradationHovered(v.isValid() ? v.toInt() : -1); });
    gradations->addAction(u"その他のグラデーション"_s, this, &CBCGPColorMenuButtonEx::moreWanted);
    popup.AddEntryMenu(gradations);
    struct Files
    {
        const char16_t *title, *folder, *more;
        FillKind kind;
    };
    for (const Files &files : {Files{u"パターン", u"パターン", u"その他のパターン", FillKind::Pattern},
                               Files{u"テクスチャ", u"テクスチャ", u"その他のテクスチャ", FillKind::Texture}}) {
        auto *menu = new PaletteMenu(QString::fromUtf16(files.title), PictureEntries(QString::fromUtf16(files.folder)),
                                     paletteCell, &popup);
        connect(menu, &PaletteMenu::chosen, this,
                [this, kind = files.kind](const QVariant &v) { emit fileFillChosen(kind, v.toString()); });
        connect(menu, &PaletteMenu::hovered, this,
                [this, kind = files.kind](const QVariant &v) { emit fileFillHovered(kind, v.toString()); });
        menu->addAction(QString::fromUtf16(files.more), this, &CBCGPColorMenuButtonEx::moreWanted);
        popup.AddEntryMenu(menu);
    }
}

void CBCGPColorMenuButtonEx::AddLineRows(CColorPopupEx &popup)
{
    auto *dashes = new QMenu(u"実線/点線(&S)"_s, &popup);
    for (int i = 0; i < 5; ++i)
        dashes->addAction(linePicture(2, Qt::PenStyle(Qt::SolidLine + i)), {}, this, [this, i] { emit dashChosen(i); });
    dashes->addAction(u"その他の線..."_s, this, &CBCGPColorMenuButtonEx::moreWanted);
    popup.AddEntryMenu(dashes);
    auto *widths = new QMenu(u"太さ(&W)"_s, &popup);
    for (const double width : lineWidths)
        widths->addAction(linePicture(width * 96 / 25.4, Qt::SolidLine), u"%1 mm"_s.arg(width), this,
                          [this, width] { emit widthChosen(width); });
    widths->addAction(u"その他の線..."_s, this, &CBCGPColorMenuButtonEx::moreWanted);
    popup.AddEntryMenu(widths);
    auto *arrows = new QMenu(u"矢印(&R)"_s, &popup);
    static const QStringList names{u"矢印なし"_s, u"終点 1"_s, u"終点 2"_s, u"終点 3"_s, u"終点 4"_s, u"終点 5"_s,
                                   u"両端 1"_s,   u"両端 2"_s, u"両端 3"_s, u"両端 4"_s, u"両端 5"_s};
    for (int i = 0; i < names.size(); ++i)
        arrows->addAction(names[i], this, [this, i] { emit arrowChosen(i); });
    arrows->addAction(u"その他の矢印..."_s, this, &CBCGPColorMenuButtonEx::moreWanted);
    popup.AddEntryMenu(arrows);
}

void CBCGPColorMenuButtonEx::OpenPopup()
{
    CColorPopupEx popup(this);
    popup.SetColor(m_color);
    if (const char16_t *none = noneCaption(m_target))
        connect(popup.AddEntry(QString::fromUtf16(none)), &QAction::triggered, this,
                &CBCGPColorMenuButtonEx::noneChosen);
    if (m_target == ColourTarget::Fill)
        AddFillRows(popup);
    if (m_target == ColourTarget::Line)
        AddLineRows(popup);
    if (m_target == ColourTarget::Shadow) {
        for (const auto &[caption, kind] : {std::pair{u"投射"_s, ShadowKind::Cast}, {u"投影"_s, ShadowKind::Drop}})
            connect(popup.AddEntry(caption), &QAction::triggered, this,
                    [this, kind = kind] { emit shadowChosen(kind); });
    }
    connect(&popup, &CColorPopupEx::colorHovered, this, &CBCGPColorMenuButtonEx::colorHovered);
    connect(&popup, &CColorPopupEx::colorChosen, this, [this](const QColor &color) {
        SetColor(color);
        emit colorChosen(color);
    });
    popup.exec(mapToGlobal(QPoint(0, height())));
    emit colorHovered({}); // whatever was only tried goes
}
