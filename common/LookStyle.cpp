#include "common/LookStyle.h"

#include "common/Look.h"

#include <QAbstractItemView>
#include <QAbstractSpinBox>
#include <QComboBox>
#include <QDialogButtonBox>
#include <QDockWidget>
#include <QGroupBox>
#include <QKeyEvent>
#include <QLabel>
#include <QMainWindow>
#include <QPainter>
#include <QPainterPath>
#include <QPushButton>
#include <QStatusBar>
#include <QStyleOption>
#include <QTabWidget>
#include <QToolBar>
#include <QWheelEvent>

namespace {

constexpr qreal corner = 4;
constexpr int fieldHeight = 26;

// A filled box whose one-pixel border lies inside the rectangle.
void box(QPainter *p, const QRect &rect, const QBrush &fill, const QColor &border, qreal radius = corner)
{
    p->save();
    p->setRenderHint(QPainter::Antialiasing);
    p->setPen(border.isValid() ? QPen(border, 1) : QPen(Qt::NoPen));
    p->setBrush(fill);
    const qreal inset = border.isValid() ? 0.5 : 0;
    p->drawRoundedRect(QRectF(rect).adjusted(inset, inset, -inset, -inset), radius, radius);
    p->restore();
}

void chevron(QPainter *p, const QRect &rect, Qt::ArrowType direction, const QColor &colour, qreal half = 3.5)
{
    QPainterPath path;
    path.moveTo(-half, -half / 2);
    path.lineTo(0, half / 2);
    path.lineTo(half, -half / 2);
    p->save();
    p->setRenderHint(QPainter::Antialiasing);
    p->translate(QRectF(rect).center());
    p->rotate(direction == Qt::UpArrow ? 180 : direction == Qt::LeftArrow ? 90 : direction == Qt::RightArrow ? -90 : 0);
    p->setPen(QPen(colour, 1.5, Qt::SolidLine, Qt::RoundCap, Qt::RoundJoin));
    p->setBrush(Qt::NoBrush);
    p->drawPath(path);
    p->restore();
}

QColor mixed(const QColor &a, const QColor &b, double part)
{
    const auto one = [part](int x, int y) { return int(x + (y - x) * part + 0.5); };
    return QColor(one(a.red(), b.red()), one(a.green(), b.green()), one(a.blue(), b.blue()));
}

bool isOn(const QStyleOption *option, QStyle::StateFlag flag)
{
    return option->state.testFlag(flag);
}

QColor fieldBorder(const QStyleOption *option)
{
    const LookColours &c = lookColours();
    if (!isOn(option, QStyle::State_Enabled))
        return c.line;
    return isOn(option, QStyle::State_HasFocus)    ? c.accent
           : isOn(option, QStyle::State_MouseOver) ? mixed(c.line, c.softText, 0.6)
                                                   : mixed(c.line, c.softText, 0.25);
}

QBrush buttonFill(const QStyleOption *option)
{
    const LookColours &c = lookColours();
    if (!isOn(option, QStyle::State_Enabled))
        return c.window;
    if (isOn(option, QStyle::State_Sunken))
        return mixed(c.softAccent, c.accent, 0.15);
    if (isOn(option, QStyle::State_On))
        return c.softAccent;
    return isOn(option, QStyle::State_MouseOver) ? mixed(c.panel, c.softAccent, 0.6) : c.panel;
}

void checkMark(QPainter *p, const QStyleOption *option, bool partly)
{
    const LookColours &c = lookColours();
    const bool enabled = isOn(option, QStyle::State_Enabled);
    const bool on = partly || isOn(option, QStyle::State_On);
    const int side = std::min({option->rect.width(), option->rect.height(), 14});
    const QRect r = QStyle::alignedRect(option->direction, Qt::AlignCenter, {side, side}, option->rect);
    // On the accent of a selected row the colours change places.
    const auto *item = qstyleoption_cast<const QStyleOptionViewItem *>(option);
    const bool inverted = item && isOn(option, QStyle::State_Selected);
    const QColor full = inverted ? QColor(Qt::white) : enabled ? c.accent : c.line;
    box(p, r, on ? full : enabled ? c.panel : c.window, on ? full : fieldBorder(option), 3);
    if (!on)
        return;
    p->save();
    p->setRenderHint(QPainter::Antialiasing);
    p->setPen(QPen(inverted  ? c.accent
                   : enabled ? QColor(Qt::white)
                             : c.softText,
                   1.6, Qt::SolidLine, Qt::RoundCap, Qt::RoundJoin));
    p->translate(r.topLeft());
    p->scale(side / 14.0, side / 14.0);
    if (partly)
        p->drawLine(QPointF(4, 7), QPointF(10, 7));
    else
        p->drawPolyline(QPolygonF({{3.6, 7.2}, {6.0, 9.6}, {10.4, 4.6}}));
    p->restore();
}

void radioMark(QPainter *p, const QStyleOption *option)
{
    const LookColours &c = lookColours();
    const bool enabled = isOn(option, QStyle::State_Enabled);
    const int side = std::min({option->rect.width(), option->rect.height(), 14});
    const QRect r = QStyle::alignedRect(option->direction, Qt::AlignCenter, {side, side}, option->rect);
    const bool on = isOn(option, QStyle::State_On);
    const QColor full = enabled ? c.accent : c.line;
    box(p, r, on ? full : enabled ? c.panel : c.window, on ? full : fieldBorder(option), side / 2.0);
    if (on)
        box(p, r.adjusted(4, 4, -4, -4), enabled ? QColor(Qt::white) : c.softText, {}, side / 2.0);
}

// The buttons of windows inside a window, for their own title and for the menu bar that takes them over.
struct WindowButton
{
    QStyle::SubControl part;
    QStyle::StandardPixmap picture;
};

void windowButtons(QPainter *p, const QStyle *style, QStyle::ComplexControl control, const QStyleOptionComplex *option,
                   const QWidget *widget, const std::vector<WindowButton> &buttons)
{
    for (const auto &[part, picture] : buttons) {
        const QRect r = style->subControlRect(control, option, part, widget);
        if (!(option->subControls & part) || r.isEmpty())
            continue;
        if (option->activeSubControls & part && option->state & (QStyle::State_MouseOver | QStyle::State_Sunken))
            box(p, r, lookColours().softAccent, {});
        style->standardIcon(picture, option, widget)
            .paint(p, QStyle::alignedRect(Qt::LeftToRight, Qt::AlignCenter, {14, 14}, r));
    }
}

// The suite's own drawings in place of the toolkit's.
QIcon ownIcon(QStyle::StandardPixmap picture)
{
    static const QHash<int, const char16_t *> names = {
        {QStyle::SP_MessageBoxInformation, u"message-information"},
        {QStyle::SP_MessageBoxWarning, u"message-warning"},
        {QStyle::SP_MessageBoxCritical, u"message-error"},
        {QStyle::SP_MessageBoxQuestion, u"message-question"},
        {QStyle::SP_DirIcon, u"folder"},
        {QStyle::SP_DirClosedIcon, u"folder"},
        {QStyle::SP_DirOpenIcon, u"open"},
        {QStyle::SP_DirLinkIcon, u"folder"},
        {QStyle::SP_DirHomeIcon, u"home"},
        {QStyle::SP_DesktopIcon, u"computer"},
        {QStyle::SP_ComputerIcon, u"computer"},
        {QStyle::SP_DriveHDIcon, u"drive"},
        {QStyle::SP_DriveCDIcon, u"disc-catalog"},
        {QStyle::SP_DriveNetIcon, u"server-catalog"},
        {QStyle::SP_FileIcon, u"file"},
        {QStyle::SP_FileLinkIcon, u"file"},
        {QStyle::SP_FileDialogNewFolder, u"folder-new"},
        {QStyle::SP_FileDialogToParent, u"go-up"},
        {QStyle::SP_FileDialogBack, u"go-back"},
        {QStyle::SP_ArrowBack, u"go-back"},
        {QStyle::SP_ArrowForward, u"go-forward"},
        {QStyle::SP_ArrowUp, u"go-up"},
        {QStyle::SP_ArrowDown, u"go-down"},
        {QStyle::SP_ArrowLeft, u"go-back"},
        {QStyle::SP_ArrowRight, u"go-forward"},
        {QStyle::SP_FileDialogListView, u"view-list"},
        {QStyle::SP_FileDialogDetailedView, u"view-details"},
        {QStyle::SP_TrashIcon, u"dustbin"},
        {QStyle::SP_TitleBarCloseButton, u"close"},
        {QStyle::SP_DockWidgetCloseButton, u"close"},
        {QStyle::SP_TitleBarNormalButton, u"float"},
        {QStyle::SP_TitleBarMinButton, u"minimize"},
        {QStyle::SP_TitleBarMaxButton, u"maximize"},
        {QStyle::SP_LineEditClearButton, u"close"},
        {QStyle::SP_MediaPlay, u"play"},
        {QStyle::SP_MediaPause, u"pause"},
        {QStyle::SP_MediaStop, u"stop"},
        {QStyle::SP_MediaSkipForward, u"last-page"},
        {QStyle::SP_MediaSkipBackward, u"first-page"},
        {QStyle::SP_MediaVolume, u"sound"},
        {QStyle::SP_BrowserReload, u"refresh"},
    };
    const char16_t *name = names.value(picture);
    return name ? Icon(QString::fromUtf16(name)) : QIcon();
}

// The tabs of panels at the edge of a window are the panels' titles.
bool isPanelTitle(const QWidget *tabs)
{
    const QWidget *above = tabs ? tabs->parentWidget() : nullptr;
    return qobject_cast<const QMainWindow *>(above) || qobject_cast<const QDockWidget *>(above) ||
           (tabs && tabs->property("plain").toBool()); // pages of values inside a dialog
}

// What stands in a tab behind a wide space says something about the thing that the tab names, in soft text.
constexpr QChar partsSpace(0x2003);

std::pair<QString, QString> partsOf(const QString &tab)
{
    return {tab.section(partsSpace, 0, 0), tab.section(partsSpace, 1)};
}

} // namespace

LookStyle::LookStyle() : QProxyStyle(QStringLiteral("fusion")) {}

void LookStyle::polish(QWidget *widget)
{
    QProxyStyle::polish(widget);
    if (auto *label = qobject_cast<QLabel *>(widget); label && label->foregroundRole() == QPalette::WindowText)
        for (const QWidget *above = widget->parentWidget(); above; above = above->parentWidget())
            if (qobject_cast<const QToolBar *>(above)) {
                label->setForegroundRole(QPalette::Shadow); // soft text
                break;
            }
    if (qobject_cast<QAbstractSpinBox *>(widget) || qobject_cast<QComboBox *>(widget)) {
        if (widget->focusPolicy() == Qt::WheelFocus)
            widget->setFocusPolicy(Qt::StrongFocus);
        widget->installEventFilter(this);
    }
    if (qobject_cast<QPushButton *>(widget))
        widget->installEventFilter(this);
}

// A wheel that scrolls past a field changes it only when the user works there. Enter presses the button that has the
// keyboard, and not "OK".
bool LookStyle::eventFilter(QObject *object, QEvent *event)
{
    if (auto *button = qobject_cast<QPushButton *>(object); button && event->type() == QEvent::KeyPress) {
        const int key = static_cast<QKeyEvent *>(event)->key();
        if (key == Qt::Key_Return || key == Qt::Key_Enter) {
            button->click();
            return true;
        }
    }
    const QWidget *field = event->type() == QEvent::Wheel ? qobject_cast<QWidget *>(object) : nullptr;
    if (!field || field->hasFocus())
        return QProxyStyle::eventFilter(object, event);
    event->ignore(); // for what lies behind the field
    return true;
}

void LookStyle::drawPrimitive(PrimitiveElement element, const QStyleOption *option, QPainter *painter,
                              const QWidget *widget) const
{
    const LookColours &c = lookColours();
    const bool enabled = isOn(option, State_Enabled);
    const QColor signColour = enabled ? c.iconLine : mixed(c.softText, c.window, 0.5);
    switch (element) {
    case PE_PanelButtonCommand: {
        const auto *button = qstyleoption_cast<const QStyleOptionButton *>(option);
        if (button && button->features.testFlag(QStyleOptionButton::Flat) &&
            !(option->state & (State_MouseOver | State_Sunken | State_On)))
            return;
        const bool first = button && button->features.testFlag(QStyleOptionButton::DefaultButton);
        const bool strong = enabled && (first || isOn(option, State_HasFocus) || isOn(option, State_On));
        box(painter, option->rect, buttonFill(option), strong ? c.accent : fieldBorder(option));
        return;
    }
    case PE_PanelStatusBar:
        painter->fillRect(option->rect, c.bar);
        painter->fillRect(QRect(option->rect.left(), option->rect.top(), option->rect.width(), 1), c.line);
        return;
    case PE_FrameDefaultButton:
    case PE_FrameStatusBarItem:
    case PE_FrameButtonTool:
        return;
    case PE_PanelButtonTool: {
        const bool raised = !(option->state & State_AutoRaise);
        if (!enabled && !isOn(option, State_On) && !raised)
            return;
        if (raised || (option->state & (State_MouseOver | State_Sunken | State_On)))
            box(painter, option->rect, raised || isOn(option, State_Sunken) ? buttonFill(option) : QBrush(c.softAccent),
                raised                   ? fieldBorder(option)
                : isOn(option, State_On) ? mixed(c.softAccent, c.accent, 0.5)
                                         : QColor());
        return;
    }
    case PE_PanelLineEdit: {
        const auto *frame = qstyleoption_cast<const QStyleOptionFrame *>(option);
        if (frame && frame->lineWidth > 0)
            box(painter, option->rect, option->palette.brush(QPalette::Base), fieldBorder(option));
        return;
    }
    case PE_FrameLineEdit:
        return;
    case PE_Frame:
        painter->save();
        painter->setPen(c.line);
        painter->setBrush(Qt::NoBrush);
        painter->drawRect(option->rect.adjusted(0, 0, -1, -1));
        painter->restore();
        return;
    case PE_FrameGroupBox:
        box(painter, option->rect, mixed(c.window, c.panel, 0.45), c.line);
        return;
    case PE_FrameFocusRect:
        if (qobject_cast<const QAbstractItemView *>(widget) || !isOn(option, State_KeyboardFocusChange))
            return;
        box(painter, option->rect, Qt::NoBrush, mixed(c.accent, c.window, 0.4), 2);
        return;
    case PE_IndicatorCheckBox:
    case PE_IndicatorItemViewItemCheck:
        checkMark(painter, option, isOn(option, State_NoChange));
        return;
    case PE_IndicatorRadioButton:
        radioMark(painter, option);
        return;
    case PE_IndicatorArrowDown:
    case PE_IndicatorSpinDown:
        return chevron(painter, option->rect, Qt::DownArrow, signColour, 3);
    case PE_IndicatorArrowUp:
    case PE_IndicatorSpinUp:
        return chevron(painter, option->rect, Qt::UpArrow, signColour, 3);
    case PE_IndicatorArrowLeft:
        return chevron(painter, option->rect, Qt::LeftArrow, signColour, 3);
    case PE_IndicatorArrowRight:
        return chevron(painter, option->rect, Qt::RightArrow, signColour, 3);
    case PE_IndicatorHeaderArrow: {
        const auto *header = qstyleoption_cast<const QStyleOptionHeader *>(option);
        if (header && header->sortIndicator != QStyleOptionHeader::None)
            chevron(painter, option->rect,
                    header->sortIndicator == QStyleOptionHeader::SortUp ? Qt::UpArrow : Qt::DownArrow, c.softText, 3);
        return;
    }
    case PE_IndicatorBranch:
        if (isOn(option, State_Children))
            chevron(painter, option->rect, isOn(option, State_Open) ? Qt::DownArrow : Qt::RightArrow,
                    isOn(option, State_Selected)    ? QColor(Qt::white)
                    : isOn(option, State_MouseOver) ? c.accent
                                                    : c.softText,
                    3);
        return;
    case PE_IndicatorTabClose: {
        if (isOn(option, State_MouseOver))
            box(painter, option->rect, c.softAccent, {}, 3);
        const QRect cross = QStyle::alignedRect(option->direction, Qt::AlignCenter, {12, 12}, option->rect);
        const bool strong = isOn(option, State_MouseOver) || isOn(option, State_Selected);
        Icon(QStringLiteral("close")).paint(painter, cross, Qt::AlignCenter, strong ? QIcon::Normal : QIcon::Disabled);
        return;
    }
    case PE_IndicatorToolBarSeparator: {
        const QRect r = option->rect;
        const bool across = isOn(option, State_Horizontal);
        painter->fillRect(across ? QRect(r.center().x(), r.top() + 5, 1, r.height() - 10)
                                 : QRect(r.left() + 5, r.center().y(), r.width() - 10, 1),
                          c.line);
        return;
    }
    case PE_IndicatorToolBarHandle: {
        const QPoint m = option->rect.center();
        const bool across = isOn(option, State_Horizontal);
        for (int i = -2; i <= 2; ++i)
            box(painter, QRect(across ? m.x() - 1 : m.x() + 4 * i, across ? m.y() + 4 * i : m.y() - 1, 2, 2),
                mixed(c.line, c.softText, 0.35), {}, 1);
        return;
    }
    case PE_FrameWindow:
        box(painter, option->rect, Qt::NoBrush, mixed(c.line, c.softText, 0.5), 0);
        return;
    case PE_PanelMenu:
        painter->fillRect(option->rect, c.panel);
        return;
    case PE_FrameMenu:
        painter->save();
        painter->setPen(mixed(c.line, c.softText, 0.35));
        painter->setBrush(Qt::NoBrush);
        painter->drawRect(option->rect.adjusted(0, 0, -1, -1));
        painter->restore();
        return;
    case PE_PanelMenuBar:
        painter->fillRect(option->rect, c.bar);
        return;
    case PE_FrameTabWidget:
        box(painter, option->rect, c.panel, c.line, 0);
        return;
    case PE_IndicatorDockWidgetResizeHandle: { // the rest of the gap belongs to the panels
        const QRect r = option->rect;
        const bool upright = r.width() < r.height();
        painter->fillRect(r, c.bar);
        painter->fillRect(
            upright ? QRect(r.left(), r.top(), 1, r.height()) : QRect(r.left(), r.center().y(), r.width(), 1), c.line);
        return;
    }
    case PE_FrameTabBarBase:
        painter->fillRect(QRect(option->rect.left(), option->rect.bottom(), option->rect.width(), 1), c.line);
        return;
    case PE_PanelItemViewItem: {
        const auto *item = qstyleoption_cast<const QStyleOptionViewItem *>(option);
        if (item && item->backgroundBrush.style() != Qt::NoBrush)
            painter->fillRect(option->rect, item->backgroundBrush);
        if (isOn(option, State_Selected))
            painter->fillRect(option->rect, isOn(option, State_Active) || !enabled
                                                ? option->palette.highlight().color()
                                                : mixed(option->palette.highlight().color(), c.softText, 0.25));
        else if (isOn(option, State_MouseOver) && enabled)
            painter->fillRect(option->rect, mixed(c.panel, c.softAccent, 0.7));
        return;
    }
    default:
        QProxyStyle::drawPrimitive(element, option, painter, widget);
    }
}

void LookStyle::drawControl(ControlElement element, const QStyleOption *option, QPainter *painter,
                            const QWidget *widget) const
{
    const LookColours &c = lookColours();
    switch (element) {
    case CE_MenuBarEmptyArea:
        painter->fillRect(option->rect, c.bar);
        return;
    case CE_MenuBarItem:
        if (const auto *item = qstyleoption_cast<const QStyleOptionMenuItem *>(option)) {
            painter->fillRect(option->rect, c.bar);
            if (isOn(option, State_Enabled) && (option->state & (State_Selected | State_Sunken)))
                box(painter, option->rect.adjusted(1, 2, -1, -2), c.softAccent, {});
            const int keys = styleHint(SH_UnderlineShortcut, option, widget, nullptr) ? Qt::TextShowMnemonic
                                                                                      : Qt::TextHideMnemonic;
            drawItemText(painter, option->rect, Qt::AlignCenter | Qt::TextSingleLine | keys, option->palette,
                         isOn(option, State_Enabled), item->text, QPalette::ButtonText);
        }
        return;
    case CE_MenuItem:
        if (const auto *item = qstyleoption_cast<const QStyleOptionMenuItem *>(option)) {
            QStyleOptionMenuItem soft(*item);
            soft.palette.setColor(QPalette::Highlight, c.softAccent);
            soft.palette.setColor(QPalette::HighlightedText, c.text);
            QProxyStyle::drawControl(element, &soft, painter, widget);
        }
        return;
    case CE_ToolBar: {
        painter->fillRect(option->rect, c.bar);
        const auto *bar = qstyleoption_cast<const QStyleOptionToolBar *>(option);
        const QRect r = option->rect;
        const Qt::ToolBarArea area = bar ? bar->toolBarArea : Qt::TopToolBarArea;
        const QRect edge = area == Qt::LeftToolBarArea     ? QRect(r.right(), r.top(), 1, r.height())
                           : area == Qt::RightToolBarArea  ? QRect(r.left(), r.top(), 1, r.height())
                           : area == Qt::BottomToolBarArea ? QRect(r.left(), r.top(), r.width(), 1)
                                                           : QRect(r.left(), r.bottom(), r.width(), 1);
        painter->fillRect(edge, c.line);
        return;
    }
    case CE_HeaderSection: {
        const QRect r = option->rect;
        painter->fillRect(r, isOn(option, State_Sunken)      ? c.softAccent
                             : isOn(option, State_MouseOver) ? mixed(c.bar, c.softAccent, 0.5)
                                                             : c.bar);
        painter->fillRect(QRect(r.left(), r.bottom(), r.width(), 1), c.line);
        painter->fillRect(QRect(r.right(), r.top() + 4, 1, r.height() - 8), c.line);
        return;
    }
    case CE_HeaderLabel:
        if (const auto *header = qstyleoption_cast<const QStyleOptionHeader *>(option)) {
            QStyleOptionHeaderV2 plain;
            static_cast<QStyleOptionHeader &>(plain) = *header;
            plain.state &= ~State_On; // the current column's title stays in normal weight
            plain.palette.setColor(QPalette::ButtonText, c.softText);
            QProxyStyle::drawControl(element, &plain, painter, widget);
        }
        return;
    case CE_HeaderEmptyArea:
        painter->fillRect(option->rect, c.bar);
        painter->fillRect(QRect(option->rect.left(), option->rect.bottom(), option->rect.width(), 1), c.line);
        return;
    case CE_TabBarTabShape:
        if (const auto *tab = qstyleoption_cast<const QStyleOptionTab *>(option)) {
            const bool current = isOn(option, State_Selected);
            const QRect r = option->rect;
            if (isPanelTitle(widget)) {
                painter->fillRect(r, widget->property("plain").toBool() ? c.window : c.bar);
                if (current)
                    painter->fillRect(QRect(r.left() + 6, r.bottom() - 1, r.width() - 12, 2), c.accent);
                return;
            }
            const bool across = tab->shape == QTabBar::RoundedNorth || tab->shape == QTabBar::TriangularNorth ||
                                tab->shape == QTabBar::RoundedSouth || tab->shape == QTabBar::TriangularSouth;
            const bool below = tab->shape == QTabBar::RoundedSouth || tab->shape == QTabBar::TriangularSouth;
            const QColor fill = current                         ? c.panel
                                : isOn(option, State_MouseOver) ? c.softAccent
                                                                : mixed(c.window, c.line, 0.35);
            if (!across) {
                painter->fillRect(r, fill);
                box(painter, r, Qt::NoBrush, c.line, 0);
                return;
            }
            painter->save();
            painter->setClipRect(r);
            box(painter, below ? r.adjusted(0, -6, -2, 0) : r.adjusted(0, 0, -2, 6), fill, c.line);
            if (!current)
                painter->fillRect(QRect(r.left(), below ? r.top() : r.bottom(), r.width(), 1), c.line);
            painter->restore();
        }
        return;
    case CE_TabBarTabLabel:
        if (const auto *tab = qstyleoption_cast<const QStyleOptionTab *>(option)) {
            QStyleOptionTab own(*tab);
            own.state &= ~State_HasFocus;
            painter->save();
            const bool current = isOn(option, State_Selected), title = isPanelTitle(widget);
            const auto [name, about] = partsOf(tab->text);
            if (current) {
                own.palette.setColor(QPalette::WindowText, title ? c.text : c.accent);
                QFont font = painter->font();
                font.setBold(true);
                painter->setFont(font);
            } else if (title) {
                own.palette.setColor(QPalette::WindowText, c.softText);
            }
            if (title || !about.isEmpty()) {
                const QRect place = option->rect.adjusted(title ? 0 : 12, 0, 0, 0);
                drawItemText(painter, place, Qt::AlignVCenter | (title ? Qt::AlignHCenter : Qt::AlignLeft), own.palette,
                             true, name, QPalette::WindowText);
                const int wide = painter->fontMetrics().horizontalAdvance(name) + 12;
                painter->setFont(widget->font());
                painter->setPen(c.softText);
                painter->drawText(place.adjusted(wide, 0, 0, 0), Qt::AlignVCenter | Qt::AlignLeft, about);
                painter->restore();
                return;
            }
            QProxyStyle::drawControl(element, &own, painter, widget);
            painter->restore();
        }
        return;
    case CE_ProgressBarGroove:
        box(painter, option->rect, mixed(c.window, c.line, 0.6), {}, corner);
        return;
    case CE_ProgressBarContents:
        if (const auto *bar = qstyleoption_cast<const QStyleOptionProgressBar *>(option)) {
            const QRect r = option->rect;
            const qint64 whole = qint64(bar->maximum) - bar->minimum;
            if (whole <= 0) { // no end known: a quiet half-filled bar
                box(painter, r, mixed(c.softAccent, c.accent, 0.35), {}, corner);
                return;
            }
            const qint64 done = std::clamp<qint64>(qint64(bar->progress) - bar->minimum, 0, whole);
            const bool across = isOn(option, State_Horizontal);
            const int length = int((across ? r.width() : r.height()) * done / whole);
            if (length <= 0)
                return;
            painter->save();
            painter->setClipRect(across ? QRect(r.left(), r.top(), length, r.height())
                                        : QRect(r.left(), r.bottom() - length + 1, r.width(), length));
            box(painter, r, c.accent, {}, corner);
            painter->restore();
        }
        return;
    case CE_DockWidgetTitle:
        if (const auto *dock = qstyleoption_cast<const QStyleOptionDockWidget *>(option)) {
            const QRect r = option->rect;
            painter->fillRect(r, c.bar);
            painter->fillRect(QRect(r.left(), r.bottom(), r.width(), 1), c.line);
            QFont font = painter->font();
            font.setBold(true);
            painter->save();
            painter->setFont(font);
            const QRect place = subElementRect(SE_DockWidgetTitleBarText, option, widget).adjusted(4, 0, 0, 0);
            drawItemText(painter, place, Qt::AlignVCenter | Qt::AlignLeft | Qt::TextShowMnemonic, option->palette,
                         isOn(option, State_Enabled),
                         QFontMetrics(font).elidedText(dock->title, Qt::ElideRight, place.width()),
                         QPalette::WindowText);
            painter->restore();
        }
        return;
    case CE_Splitter:
        painter->fillRect(option->rect, isOn(option, State_MouseOver) ? c.softAccent : c.window);
        return;
    case CE_RubberBand: {
        QColor fill = c.accent;
        fill.setAlpha(40);
        box(painter, option->rect, fill, c.accent, 0);
        return;
    }
    default:
        QProxyStyle::drawControl(element, option, painter, widget);
    }
}

void LookStyle::drawComplexControl(ComplexControl control, const QStyleOptionComplex *option, QPainter *painter,
                                   const QWidget *widget) const
{
    const LookColours &c = lookColours();
    const bool enabled = isOn(option, State_Enabled);
    const QColor signColour = enabled ? c.iconLine : mixed(c.softText, c.window, 0.5);
    switch (control) {
    case CC_ComboBox:
        if (const auto *combo = qstyleoption_cast<const QStyleOptionComboBox *>(option)) {
            const QRect arrow = subControlRect(CC_ComboBox, option, SC_ComboBoxArrow, widget);
            if (combo->frame)
                box(painter, option->rect, combo->editable ? option->palette.brush(QPalette::Base) : buttonFill(option),
                    fieldBorder(option));
            chevron(painter, arrow, Qt::DownArrow, signColour);
        }
        return;
    case CC_SpinBox:
        if (const auto *spin = qstyleoption_cast<const QStyleOptionSpinBox *>(option)) {
            if (spin->frame)
                box(painter, option->rect, option->palette.brush(QPalette::Base), fieldBorder(option));
            if (spin->buttonSymbols == QAbstractSpinBox::NoButtons)
                return;
            for (const SubControl part : {SC_SpinBoxUp, SC_SpinBoxDown}) {
                const bool up = part == SC_SpinBoxUp;
                const QRect r = subControlRect(CC_SpinBox, option, part, widget);
                const bool can = enabled && spin->stepEnabled.testFlag(up ? QAbstractSpinBox::StepUpEnabled
                                                                          : QAbstractSpinBox::StepDownEnabled);
                if (can && spin->activeSubControls == part)
                    box(painter, r.adjusted(0, up ? 1 : 0, -1, up ? 0 : -1),
                        isOn(option, State_Sunken) ? mixed(c.softAccent, c.accent, 0.2) : c.softAccent, {}, 2);
                chevron(painter, r, up ? Qt::UpArrow : Qt::DownArrow,
                        can ? c.iconLine : mixed(c.softText, c.panel, 0.5), 2.5);
            }
        }
        return;
    case CC_ScrollBar:
        if (const auto *bar = qstyleoption_cast<const QStyleOptionSlider *>(option)) {
            if (bar->maximum <= bar->minimum) { // it keeps its place, and belongs to what is beside it
                painter->fillRect(option->rect, widget ? widget->palette().color(widget->backgroundRole()) : c.window);
                return;
            }
            painter->fillRect(option->rect, c.window);
            const QRect handle = subControlRect(CC_ScrollBar, option, SC_ScrollBarSlider, widget);
            const bool held = bar->activeSubControls == SC_ScrollBarSlider && isOn(option, State_Sunken);
            const bool over = bar->activeSubControls == SC_ScrollBarSlider && isOn(option, State_MouseOver);
            const QRect r = bar->orientation == Qt::Horizontal ? handle.adjusted(1, 3, -1, -3)
                                                               : handle.adjusted(3, 1, -3, -1);
            box(painter, r,
                mixed(c.line, c.softText,
                      held   ? 0.8
                      : over ? 0.55
                             : 0.3),
                {}, std::min(r.width(), r.height()) / 2.0);
        }
        return;
    case CC_Slider:
        if (const auto *slider = qstyleoption_cast<const QStyleOptionSlider *>(option)) {
            const QRect groove = subControlRect(CC_Slider, option, SC_SliderGroove, widget);
            const QRect handle = subControlRect(CC_Slider, option, SC_SliderHandle, widget);
            const bool across = slider->orientation == Qt::Horizontal;
            const QRect line = across ? QRect(groove.left() + 2, groove.center().y() - 1, groove.width() - 4, 4)
                                      : QRect(groove.center().x() - 1, groove.top() + 2, 4, groove.height() - 4);
            box(painter, line, c.line, {}, 2);
            QRect done = line;
            if (across && slider->minimum < 0 && slider->maximum > 0) { // it fills from zero
                const int from = groove.left() + handle.width() / 2 +
                                 sliderPositionFromValue(slider->minimum, slider->maximum, 0,
                                                         groove.width() - handle.width(), slider->upsideDown);
                done.setLeft(std::min(from, handle.center().x()));
                done.setRight(std::max(from, handle.center().x()));
                painter->fillRect(QRect(from, line.center().y() - 5, 1, 12), mixed(c.line, c.softText, 0.6));
            } else if (across)
                slider->upsideDown ? done.setLeft(handle.center().x()) : done.setRight(handle.center().x());
            else
                slider->upsideDown ? done.setTop(handle.center().y()) : done.setBottom(handle.center().y());
            if (enabled)
                box(painter, done, mixed(c.accent, c.panel, 0.25), {}, 2);
            if (slider->tickPosition != QSlider::NoTicks) {
                QStyleOptionSlider ticks(*slider);
                ticks.subControls = SC_SliderTickmarks;
                QProxyStyle::drawComplexControl(control, &ticks, painter, widget);
            }
            const QRect knob = alignedRect(Qt::LeftToRight, Qt::AlignCenter, {14, 14}, handle);
            box(painter, knob, enabled ? c.panel : c.window,
                enabled && (option->state & (State_HasFocus | State_MouseOver | State_Sunken))
                    ? c.accent
                    : mixed(c.line, c.softText, 0.6),
                7);
        }
        return;
    case CC_MdiControls:
        windowButtons(painter, this, control, option, widget,
                      {{SC_MdiMinButton, SP_TitleBarMinButton},
                       {SC_MdiNormalButton, SP_TitleBarNormalButton},
                       {SC_MdiCloseButton, SP_TitleBarCloseButton}});
        return;
    case CC_TitleBar:
        if (const auto *bar = qstyleoption_cast<const QStyleOptionTitleBar *>(option)) {
            const bool active = bar->titleBarState & Qt::WindowActive;
            painter->fillRect(bar->rect, active ? c.softAccent : c.bar);
            painter->fillRect(QRect(bar->rect.left(), bar->rect.bottom(), bar->rect.width(), 1), c.line);
            const QRect place = subControlRect(CC_TitleBar, bar, SC_TitleBarLabel, widget).adjusted(6, 0, -6, 0);
            painter->save();
            QFont font = painter->font();
            font.setBold(active);
            painter->setFont(font);
            painter->setPen(active ? c.text : c.softText);
            painter->drawText(place, Qt::AlignVCenter | Qt::AlignLeft,
                              QFontMetrics(font).elidedText(bar->text, Qt::ElideMiddle, place.width()));
            painter->restore();
            windowButtons(painter, this, control, option, widget,
                          {{SC_TitleBarMinButton, SP_TitleBarMinButton},
                           {SC_TitleBarMaxButton, SP_TitleBarMaxButton},
                           {SC_TitleBarNormalButton, SP_TitleBarNormalButton},
                           {SC_TitleBarCloseButton, SP_TitleBarCloseButton}});
            if (!bar->icon.isNull())
                bar->icon.paint(painter, subControlRect(CC_TitleBar, bar, SC_TitleBarSysMenu, widget));
        }
        return;
    default:
        QProxyStyle::drawComplexControl(control, option, painter, widget);
    }
}

int LookStyle::pixelMetric(PixelMetric metric, const QStyleOption *option, const QWidget *widget) const
{
    switch (metric) {
    case PM_LayoutHorizontalSpacing:
    case PM_LayoutVerticalSpacing:
        return Space::rows;
    case PM_LayoutLeftMargin:
    case PM_LayoutTopMargin:
    case PM_LayoutRightMargin:
    case PM_LayoutBottomMargin: {
        if (!widget || widget->isWindow())
            return Space::around;
        if (qobject_cast<const QGroupBox *>(widget))
            return 12;
        const QWidget *above = widget->parentWidget();
        if (qobject_cast<const QDockWidget *>(above))
            return Space::rows;
        const bool page = above && qobject_cast<const QTabWidget *>(above->parentWidget());
        return page ? Space::around : 0;
    }
    case PM_TabCloseIndicatorWidth:
    case PM_TabCloseIndicatorHeight:
        return 16;
    case PM_ScrollBarExtent:
        return 12;
    case PM_ScrollBarSliderMin:
        return 28;
    case PM_ToolBarIconSize:
        return 20;
    case PM_SmallIconSize:
    case PM_ButtonIconSize:
    case PM_TitleBarButtonIconSize:
    case PM_ListViewIconSize:
    case PM_TabBarIconSize:
        return 16;
    case PM_ToolBarFrameWidth:
        return 0;
    case PM_ToolBarItemMargin:
        return 4;
    case PM_ToolBarItemSpacing:
        return 4;
    case PM_ToolBarSeparatorExtent:
        return 9;
    case PM_ToolBarHandleExtent:
        return 10;
    case PM_MenuBarPanelWidth:
        return 0;
    case PM_MenuPanelWidth:
        return 1;
    case PM_MenuVMargin:
        return 3;
    case PM_MenuBarVMargin:
        return 2;
    case PM_MenuBarHMargin:
        return 4;
    case PM_MenuBarItemSpacing:
        return 0;
    case PM_TabBarTabHSpace:
        return 28;
    case PM_TabBarTabVSpace:
        return 10;
    case PM_TabBarTabShiftHorizontal:
    case PM_TabBarTabShiftVertical:
    case PM_TabBarTabOverlap:
    case PM_ButtonShiftHorizontal:
    case PM_ButtonShiftVertical:
        return 0;
    case PM_IndicatorWidth:
    case PM_IndicatorHeight:
    case PM_ExclusiveIndicatorWidth:
    case PM_ExclusiveIndicatorHeight:
        return 14;
    case PM_MessageBoxIconSize:
        return 32;
    case PM_SplitterWidth:
        return 5;
    case PM_DockWidgetSeparatorExtent:
        return 5;
    case PM_DockWidgetTitleMargin:
        return 5;
    case PM_SliderThickness:
    case PM_SliderControlThickness:
    case PM_SliderLength:
        return 16;
    default:
        return QProxyStyle::pixelMetric(metric, option, widget);
    }
}

int LookStyle::styleHint(StyleHint hint, const QStyleOption *option, const QWidget *widget,
                         QStyleHintReturn *more) const
{
    switch (hint) {
    case SH_DialogButtonLayout:
        return QDialogButtonBox::WinLayout;
    case SH_DialogButtonBox_ButtonsHaveIcons:
    case SH_ComboBox_Popup:
    case SH_EtchDisabledText:
    case SH_DitherDisabledText:
    case SH_ItemView_ArrowKeysNavigateIntoChildren:
        return 0;
    case SH_UnderlineShortcut:
    case SH_ComboBox_ListMouseTracking:
    case SH_Menu_AllowActiveAndDisabled: // greyed entries tell why in the status bar
        return 1;
    case SH_Table_GridLineColor:
        return int(mixed(lookColours().line, lookColours().panel, 0.4).rgba());
    case SH_ToolButton_PopupDelay:
        return 500;
    default:
        return QProxyStyle::styleHint(hint, option, widget, more);
    }
}

QSize LookStyle::sizeFromContents(ContentsType type, const QStyleOption *option, const QSize &size,
                                  const QWidget *widget) const
{
    QSize result = QProxyStyle::sizeFromContents(type, option, size, widget);
    switch (type) {
    case CT_PushButton: {
        const auto *button = qstyleoption_cast<const QStyleOptionButton *>(option);
        const bool wide = button && !button->text.isEmpty();
        return {std::max(size.width() + 24, wide ? 80 : 0), std::max(size.height() + 6, fieldHeight)};
    }
    case CT_LineEdit:
        return {result.width() + 4, std::max(result.height(), fieldHeight)};
    case CT_ComboBox:
        return {size.width() + 34, std::max(size.height() + 6, fieldHeight)};
    case CT_SpinBox:
        return {size.width() + 26, std::max(size.height(), fieldHeight)};
    case CT_ProgressBar:
        return {result.width(), 18};
    case CT_ItemViewItem:
        return {result.width(), std::max(result.height(), 22)};
    case CT_MenuItem:
        if (const auto *item = qstyleoption_cast<const QStyleOptionMenuItem *>(option);
            item && item->menuItemType != QStyleOptionMenuItem::Separator)
            return {result.width() + 8, std::max(result.height(), fieldHeight)};
        return result;
    case CT_MenuBarItem:
        return {size.width() + 16, size.height() + 8};
    case CT_TabBarTab:
        if (const auto *tab = qstyleoption_cast<const QStyleOptionTab *>(option); tab && widget) {
            QFont bold = widget->font();
            bold.setBold(true);
            if (isPanelTitle(widget))
                return {QFontMetrics(bold).horizontalAdvance(tab->text) + 20, 32};
            const QString name = partsOf(tab->text).first;
            const int more = QFontMetrics(bold).horizontalAdvance(name) - widget->fontMetrics().horizontalAdvance(name);
            return {result.width() + std::max(0, more), result.height()};
        }
        return result;
    case CT_HeaderSection:
        return {result.width() + 8, std::max(result.height(), 24)};
    default:
        return result;
    }
}

QRect LookStyle::subElementRect(SubElement element, const QStyleOption *option, const QWidget *widget) const
{
    const QRect rect = QProxyStyle::subElementRect(element, option, widget);
    if (element == SE_TabBarTabText && isPanelTitle(widget))
        return option->rect;
    if (element == SE_LineEditContents) {
        const auto *frame = qstyleoption_cast<const QStyleOptionFrame *>(option);
        return frame && frame->lineWidth > 0 ? rect.adjusted(2, 0, -2, 0) : rect;
    }
    if (element == SE_ProgressBarGroove || element == SE_ProgressBarContents)
        return option->rect;
    return rect;
}

QIcon LookStyle::standardIcon(StandardPixmap picture, const QStyleOption *option, const QWidget *widget) const
{
    const QIcon own = ownIcon(picture);
    return own.isNull() ? QProxyStyle::standardIcon(picture, option, widget) : own;
}

QPixmap LookStyle::standardPixmap(StandardPixmap picture, const QStyleOption *option, const QWidget *widget) const
{
    const QIcon own = ownIcon(picture);
    return own.isNull() ? QProxyStyle::standardPixmap(picture, option, widget)
                        : own.pixmap(QSize(16, 16), widget ? widget->devicePixelRatioF() : qApp->devicePixelRatio());
}

QRect LookStyle::subControlRect(ComplexControl control, const QStyleOptionComplex *option, SubControl part,
                                const QWidget *widget) const
{
    const QRect all = option->rect;
    if (control == CC_ComboBox && part == SC_ComboBoxArrow)
        return {all.right() - 21, all.top(), 20, all.height()};
    if (control == CC_ComboBox && part == SC_ComboBoxEditField)
        return all.adjusted(6, 2, -22, -2);
    if (control == CC_GroupBox) {
        const auto *group = qstyleoption_cast<const QStyleOptionGroupBox *>(option);
        const bool mark = group && (group->subControls & SC_GroupBoxCheckBox);
        const int head = group && (mark || !group->text.isEmpty()) ? std::max(option->fontMetrics.height(), 14) + 4 : 0;
        const int indent = mark ? 20 : 0;
        switch (part) {
        case SC_GroupBoxFrame:
            return all.adjusted(0, head, 0, 0);
        case SC_GroupBoxContents:
            return all.adjusted(1, head + 1, -1, -1);
        case SC_GroupBoxCheckBox:
            return {all.left(), all.top() + (head - 4 - 14) / 2, 14, 14};
        case SC_GroupBoxLabel:
            return {
                all.left() + indent, all.top(),
                std::min(all.width() - indent, option->fontMetrics.size(Qt::TextShowMnemonic, group->text).width() + 4),
                head - 4};
        default:
            break;
        }
    }
    if (control == CC_SpinBox) {
        const auto *spin = qstyleoption_cast<const QStyleOptionSpinBox *>(option);
        const bool buttons = spin && spin->buttonSymbols != QAbstractSpinBox::NoButtons;
        const int half = all.height() / 2;
        switch (part) {
        case SC_SpinBoxUp:
            return buttons ? QRect(all.right() - 17, all.top() + 1, 16, half - 1) : QRect();
        case SC_SpinBoxDown:
            return buttons ? QRect(all.right() - 17, all.top() + half, 16, all.height() - half - 1) : QRect();
        case SC_SpinBoxEditField:
            return all.adjusted(3, 2, buttons ? -18 : -3, -2);
        default:
            break;
        }
    }
    if (control == CC_ScrollBar) {
        const auto *bar = qstyleoption_cast<const QStyleOptionSlider *>(option);
        if (!bar)
            return {};
        // No arrow buttons: the groove is the whole bar.
        const bool across = bar->orientation == Qt::Horizontal;
        const int whole = across ? all.width() : all.height();
        const qint64 range = qint64(bar->maximum) - bar->minimum;
        const int length = range <= 0
                               ? whole
                               : std::clamp(int(qint64(whole) * bar->pageStep / (range + std::max(1, bar->pageStep))),
                                            std::min(28, whole), whole);
        const int start = sliderPositionFromValue(bar->minimum, bar->maximum, bar->sliderPosition, whole - length,
                                                  bar->upsideDown);
        const auto along = [&](int from, int size) {
            return across ? QRect(all.left() + from, all.top(), size, all.height())
                          : QRect(all.left(), all.top() + from, all.width(), size);
        };
        switch (part) {
        case SC_ScrollBarSlider:
            return along(start, length);
        case SC_ScrollBarSubPage:
            return along(0, start);
        case SC_ScrollBarAddPage:
            return along(start + length, whole - start - length);
        case SC_ScrollBarGroove:
            return all;
        default:
            return {};
        }
    }
    return QProxyStyle::subControlRect(control, option, part, widget);
}
