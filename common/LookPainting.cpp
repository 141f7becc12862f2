/*
 * Paints the application's controls in the colours of the current look. Qt calls the three draw
 * methods of LookStyle at the end; they choose by element, paint small things on the spot, give
 * larger ones to a Drawing and leave the rest to QProxyStyle. A Drawing lives for one such call
 * and asks the style where the parts of a control lie, so that the picture agrees with the places
 * the style reports. The free functions hold shapes and colour rules that controls share. The
 * painter belongs to the caller, so changes of pen, clip or font stand between save and restore.
 */
#include "common/Look.h"
#include "common/LookParts.h"
#include "common/LookStyle.h"

#include <QAbstractItemView>
#include <QAbstractSpinBox>
#include <QPainter>
#include <QPainterPath>
#include <QStyleOption>

namespace {

constexpr qreal corner = 4;

// A filled box whose one-pixel border lies inside the rectangle.
void box(QPainter *p, const QRect &rect, const QBrush &fill, const QColor &border, qreal radius = corner)
{
    p->save();
    p->setRenderHint(QPainter::Antialiasing);
    // An invalid colour, which callers write as {}, means a box without a border.
    p->setPen(border.isValid() ? QPen(border, 1) : QPen(Qt::NoPen));
    p->setBrush(fill);
    // A pen paints half its width to each side of the path. For a box 20 wide the path runs from
    // 0.5 to 19.5, so the border fills exactly the first and the last pixel.
    const qreal inset = border.isValid() ? 0.5 : 0;
    p->drawRoundedRect(QRectF(rect).adjusted(inset, inset, -inset, -inset), radius, radius);
    p->restore();
}

// The path is drawn once, pointing down around the origin, and then turned. With half = 3.5 it
// goes from -3.5,-1.75 over 0,1.75 to 3.5,-1.75.
void chevron(QPainter *p, const QRect &rect, Qt::ArrowType direction, const QColor &colour, qreal half = 3.5)
{
    QPainterPath path;
    path.moveTo(-half, -half / 2);
    path.lineTo(0, half / 2);
    path.lineTo(half, -half / 2);
    p->save();
    p->setRenderHint(QPainter::Antialiasing);
    // The centre is taken in fractions: a rectangle 20 wide from 0 gives 10, where QRect::center
    // would give 9. Moving comes before turning, so that the sign turns about this point.
    p->translate(QRectF(rect).center());
    // Positive angles turn clockwise on the screen, so 90 brings the tip from below to the left.
    p->rotate(direction == Qt::UpArrow ? 180 : direction == Qt::LeftArrow ? 90 : direction == Qt::RightArrow ? -90 : 0);
    p->setPen(QPen(colour, 1.5, Qt::SolidLine, Qt::RoundCap, Qt::RoundJoin));
    p->setBrush(Qt::NoBrush);
    p->drawPath(path);
    p->restore();
}

bool isOn(const QStyleOption *option, QStyle::StateFlag flag)
{
    return option->state.testFlag(flag);
}

// The order decides: a disabled field shows neither focus nor hover, and focus wins over the
// mouse.
QColor fieldBorder(const QStyleOption *option)
{
    const LookColours &c = lookColours();
    if (!isOn(option, QStyle::State_Enabled))
        return c.line;
    return isOn(option, QStyle::State_HasFocus)    ? c.accent
           : isOn(option, QStyle::State_MouseOver) ? mixed(c.line, c.softText, 0.6)
                                                   : mixed(c.line, c.softText, 0.25);
}

// The first state that fits wins: pressed, then checked, then hovered. A checked button therefore
// does not change its ground when the mouse comes over it.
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

// Draws boxes of dialogs and of rows in views alike. A partly checked box is filled like a checked
// one and gets a dash instead of the tick.
void checkMark(QPainter *p, const QStyleOption *option, bool partly)
{
    const LookColours &c = lookColours();
    const bool enabled = isOn(option, QStyle::State_Enabled);
    const bool on = partly || isOn(option, QStyle::State_On);
    // At most 14 pixels, less where the rectangle is smaller.
    const int side = std::min({option->rect.width(), option->rect.height(), 14});
    const QRect r = QStyle::alignedRect(option->direction, Qt::AlignCenter, {side, side}, option->rect);
    // On the accent of a selected row the colours change places.
    const auto *item = qstyleoption_cast<const QStyleOptionViewItem *>(option);
    // The cast succeeds for rows of views alone, so a check box in a dialog is not inverted.
    const bool inverted = item && isOn(option, QStyle::State_Selected);
    const QColor full = inverted ? c.panel : enabled ? c.accent : c.line;
    box(p, r, on ? full : enabled ? c.panel : c.window, on ? full : fieldBorder(option), 3);
    if (!on)
        return;
    p->save();
    p->setRenderHint(QPainter::Antialiasing);
    p->setPen(QPen(inverted  ? c.accent
                   : enabled ? c.panel
                             : c.softText,
                   1.6, Qt::SolidLine, Qt::RoundCap, Qt::RoundJoin));
    p->translate(r.topLeft());
    // The points of the mark are meant for a box of 14. In one of 10 the factor is 10/14, and the
    // middle at 7 comes to lie at 5.
    p->scale(side / 14.0, side / 14.0);
    if (partly)
        p->drawLine(QPointF(4, 7), QPointF(10, 7));
    else
        p->drawPolyline(QPolygonF({{3.6, 7.2}, {6.0, 9.6}, {10.4, 4.6}}));
    p->restore();
}

// A circle is a box whose radius is half its side: 7 for a side of 14.
void radioMark(QPainter *p, const QStyleOption *option)
{
    const LookColours &c = lookColours();
    const bool enabled = isOn(option, QStyle::State_Enabled);
    const int side = std::min({option->rect.width(), option->rect.height(), 14});
    const QRect r = QStyle::alignedRect(option->direction, Qt::AlignCenter, {side, side}, option->rect);
    const bool on = isOn(option, QStyle::State_On);
    const QColor full = enabled ? c.accent : c.line;
    box(p, r, on ? full : enabled ? c.panel : c.window, on ? full : fieldBorder(option), side / 2.0);
    // Of 14 pixels the margins leave a dot of 6. The radius is larger than the dot needs; Qt
    // limits it to half the side, so the dot stays round.
    if (on)
        box(p, r.adjusted(4, 4, -4, -4), enabled ? c.panel : c.softText, {}, side / 2.0);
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
        // The style is asked for each place, so the title bar and the menu bar can share this
        // loop.
        const QRect r = style->subControlRect(control, option, part, widget);
        // The option names the parts that the window has; a part with no room is left out as well.
        if (!(option->subControls & part) || r.isEmpty())
            continue;
        // The active part alone is not enough: the ground appears while the mouse is over it or
        // presses it.
        if (option->activeSubControls & part && option->state & (QStyle::State_MouseOver | QStyle::State_Sunken))
            box(p, r, lookColours().softAccent, {});
        style->standardIcon(picture, option, widget)
            .paint(p, QStyle::alignedRect(Qt::LeftToRight, Qt::AlignCenter, {14, 14}, r));
    }
}

// Arrows and other small signs of a control.
QColor signColour(const QStyleOption *option)
{
    const LookColours &c = lookColours();
    return isOn(option, QStyle::State_Enabled) ? c.iconLine : mixed(c.softText, c.window, 0.5);
}

} // namespace

// The controls one by one.
struct LookStyle::Drawing
{
    // References and plain pointers, valid during one draw call. A Drawing must not be kept.
    const LookStyle &style;
    QPainter *painter;
    const QWidget *widget;
    // Not given where a Drawing is made, so this default takes the colours of the look at that
    // moment.
    const LookColours &c = lookColours();

    // By the options of its kind. What comes with others is no such control.
    template <class Option>
    void as(void (Drawing::*draw)(const Option *) const, const QStyleOption *option) const
    {
        // The cast compares type and version and gives null when they do not fit. Nothing is
        // painted then, not even by the base style.
        if (const auto *own = qstyleoption_cast<const Option *>(option))
            (this->*draw)(own);
    }

    void button(const QStyleOption *option) const
    {
        const bool enabled = isOn(option, State_Enabled);
        const auto *button = qstyleoption_cast<const QStyleOptionButton *>(option);
        // A flat button at rest has no box. It gets one while it is hovered, pressed or checked.
        if (button && button->features.testFlag(QStyleOptionButton::Flat) &&
            !(option->state & (State_MouseOver | State_Sunken | State_On)))
            return;
        const bool first = button && button->features.testFlag(QStyleOptionButton::DefaultButton);
        // The default button has the accent border even without focus. A disabled one loses it.
        const bool strong = enabled && (first || isOn(option, State_HasFocus) || isOn(option, State_On));
        box(painter, option->rect, buttonFill(option), strong ? c.accent : fieldBorder(option));
    }

    // Tool buttons come in two kinds: with State_AutoRaise they show a ground when something
    // happens to them, without it they look like push buttons.
    void toolButton(const QStyleOption *option) const
    {
        const bool enabled = isOn(option, State_Enabled);
        const bool raised = !(option->state & State_AutoRaise);
        // A disabled button of the first kind shows no hover, but one that is checked still shows
        // that it is.
        if (!enabled && !isOn(option, State_On) && !raised)
            return;
        // Pressed buttons of both kinds take their ground from buttonFill, which is a little
        // darker than hover. The mouse alone brings a ground without a border.
        if (raised || (option->state & (State_MouseOver | State_Sunken | State_On)))
            box(painter, option->rect, raised || isOn(option, State_Sunken) ? buttonFill(option) : QBrush(c.softAccent),
                raised                   ? fieldBorder(option)
                : isOn(option, State_On) ? mixed(c.softAccent, c.accent, 0.5)
                                         : QColor());
    }

    void branch(const QStyleOption *option) const
    {
        // Rows without children get no sign, and no lines are drawn between the rows of a tree.
        if (isOn(option, State_Children))
            chevron(painter, option->rect, isOn(option, State_Open) ? Qt::DownArrow : Qt::RightArrow,
                    isOn(option, State_Selected)    ? c.panel
                    : isOn(option, State_MouseOver) ? c.accent
                                                    : c.softText,
                    3);
    }

    void tabClose(const QStyleOption *option) const
    {
        if (isOn(option, State_MouseOver))
            box(painter, option->rect, c.softAccent, {}, 3);
        const QRect cross = QStyle::alignedRect(option->direction, Qt::AlignCenter, {12, 12}, option->rect);
        const bool strong = isOn(option, State_MouseOver) || isOn(option, State_Selected);
        // Disabled stands here for a paler picture, not for a button that cannot be pressed: tabs
        // in the background show it so until the mouse comes.
        Icon(QStringLiteral("close")).paint(painter, cross, Qt::AlignCenter, strong ? QIcon::Normal : QIcon::Disabled);
    }

    void toolBarHandle(const QStyleOption *option) const
    {
        const QPoint m = option->rect.center();
        const bool across = isOn(option, State_Horizontal);
        // Five dots of two pixels, four apart. In a horizontal bar with its middle at y = 20 they
        // begin at 12, 16, 20, 24 and 28.
        for (int i = -2; i <= 2; ++i)
            box(painter, QRect(across ? m.x() - 1 : m.x() + 4 * i, across ? m.y() + 4 * i : m.y() - 1, 2, 2),
                mixed(c.line, c.softText, 0.35), {}, 1);
    }

    void panelGap(const QStyleOption *option) const
    {
        const QRect r = option->rect;
        // The shape tells the direction: a gap of 4 x 300 is upright and gets its line at the left
        // edge. Others have it in the middle.
        const bool upright = r.width() < r.height();
        painter->fillRect(r, c.bar);
        painter->fillRect(
            upright ? QRect(r.left(), r.top(), 1, r.height()) : QRect(r.left(), r.center().y(), r.width(), 1), c.line);
    }

    // Layers from below: the item's own background, then the selection or the hover. The selection
    // covers a background of its own, and a selected row shows no hover.
    void row(const QStyleOption *option) const
    {
        const bool enabled = isOn(option, State_Enabled);
        const auto *item = qstyleoption_cast<const QStyleOptionViewItem *>(option);
        if (item && item->backgroundBrush.style() != Qt::NoBrush)
            painter->fillRect(option->rect, item->backgroundBrush);
        // In a window that is not active the selection is toned down. A disabled row is not mixed
        // again, since its palette has a quieter highlight already.
        if (isOn(option, State_Selected))
            painter->fillRect(option->rect, isOn(option, State_Active) || !enabled
                                                ? option->palette.highlight().color()
                                                : mixed(option->palette.highlight().color(), c.softText, 0.25));
        else if (isOn(option, State_MouseOver) && enabled)
            painter->fillRect(option->rect, mixed(c.panel, c.softAccent, 0.7));
    }

    void menuBarItem(const QStyleOptionMenuItem *item) const
    {
        painter->fillRect(item->rect, c.bar);
        if (isOn(item, State_Enabled) && (item->state & (State_Selected | State_Sunken)))
            box(painter, item->rect.adjusted(1, 2, -1, -2), c.softAccent, {});
        // Whether the letters of shortcuts are underlined is the style's answer to a hint. The &
        // sign itself is taken out in both cases.
        const int keys = style.styleHint(SH_UnderlineShortcut, item, widget, nullptr) ? Qt::TextShowMnemonic
                                                                                      : Qt::TextHideMnemonic;
        style.drawItemText(painter, item->rect, Qt::AlignCenter | Qt::TextSingleLine | keys, item->palette,
                           isOn(item, State_Enabled), item->text, QPalette::ButtonText);
    }

    // The base style paints check marks, shortcuts and arrows. It takes the colours of the chosen
    // entry from the palette, so a copy of the option with two roles changed is enough.
    void menuItem(const QStyleOptionMenuItem *item) const
    {
        QStyleOptionMenuItem soft(*item);
        soft.palette.setColor(QPalette::Highlight, c.softAccent);
        soft.palette.setColor(QPalette::HighlightedText, c.text);
        // The base is named outright. A plain style.drawControl would come back through LookStyle
        // to this method without end. The same holds for the other calls of QProxyStyle below.
        style.QProxyStyle::drawControl(CE_MenuItem, &soft, painter, widget);
    }

    void toolBar(const QStyleOption *option) const
    {
        painter->fillRect(option->rect, c.bar);
        const auto *bar = qstyleoption_cast<const QStyleOptionToolBar *>(option);
        const QRect r = option->rect;
        // A bar that comes without its own options is treated as one at the top.
        const Qt::ToolBarArea area = bar ? bar->toolBarArea : Qt::TopToolBarArea;
        // The line lies on the side that faces the content: at the right of a left bar, at the
        // bottom of a top one. right() and bottom() name the last pixel inside, so it stays within
        // the bar.
        const QRect edge = area == Qt::LeftToolBarArea     ? QRect(r.right(), r.top(), 1, r.height())
                           : area == Qt::RightToolBarArea  ? QRect(r.left(), r.top(), 1, r.height())
                           : area == Qt::BottomToolBarArea ? QRect(r.left(), r.top(), r.width(), 1)
                                                           : QRect(r.left(), r.bottom(), r.width(), 1);
        painter->fillRect(edge, c.line);
    }

    void headerSection(const QStyleOption *option) const
    {
        const QRect r = option->rect;
        painter->fillRect(r, isOn(option, State_Sunken)      ? c.softAccent
                             : isOn(option, State_MouseOver) ? mixed(c.bar, c.softAccent, 0.5)
                                                             : c.bar);
        painter->fillRect(QRect(r.left(), r.bottom(), r.width(), 1), c.line);
        // The divider stops four pixels short of each end: 16 high in a header of 24.
        painter->fillRect(QRect(r.right(), r.top() + 4, 1, r.height() - 8), c.line);
    }

    void headerLabel(const QStyleOptionHeader *header) const
    {
        QStyleOptionHeaderV2 plain;
        // Only the base part is assigned, so the fields that V2 adds keep their defaults.
        static_cast<QStyleOptionHeader &>(plain) = *header;
        plain.state &= ~State_On; // the current column's title stays in normal weight
        plain.palette.setColor(QPalette::ButtonText, c.softText);
        style.QProxyStyle::drawControl(CE_HeaderLabel, &plain, painter, widget);
    }

    // Three kinds: titles of panels are flat with a line under the current one, tabs at the side
    // are plain boxes, and those above or below a page have rounded corners away from it.
    void tab(const QStyleOptionTab *tab) const
    {
        const bool current = isOn(tab, State_Selected);
        const QRect r = tab->rect;
        if (isPanelTitle(widget)) {
            painter->fillRect(r, widget->property("plain").toBool() ? c.window : c.bar);
            // Two pixels high in the last two rows, and six short at each end: 68 wide for a tab
            // of 80.
            if (current)
                painter->fillRect(QRect(r.left() + 6, r.bottom() - 1, r.width() - 12, 2), c.accent);
            return;
        }
        const bool across = tab->shape == QTabBar::RoundedNorth || tab->shape == QTabBar::TriangularNorth ||
                            tab->shape == QTabBar::RoundedSouth || tab->shape == QTabBar::TriangularSouth;
        const bool below = tab->shape == QTabBar::RoundedSouth || tab->shape == QTabBar::TriangularSouth;
        const QColor fill = current                      ? c.panel
                            : isOn(tab, State_MouseOver) ? c.softAccent
                                                         : mixed(c.window, c.line, 0.35);
        if (!across) {
            painter->fillRect(r, fill);
            box(painter, r, Qt::NoBrush, c.line, 0);
            return;
        }
        painter->save();
        painter->setClipRect(r);
        // The box reaches six pixels past the tab on the side of the page, where the clip cuts it
        // off together with its round corners and border. A tab 28 high gets a box of 34. The two
        // pixels missing on the right are the gap to the next tab.
        box(painter, below ? r.adjusted(0, -6, -2, 0) : r.adjusted(0, 0, -2, 6), fill, c.line);
        // The current tab has no such line, so its ground runs on into the page, which has the
        // same colour.
        if (!current)
            painter->fillRect(QRect(r.left(), below ? r.top() : r.bottom(), r.width(), 1), c.line);
        painter->restore();
    }

    void tabText(const QStyleOptionTab *tab) const
    {
        QStyleOptionTab own(*tab);
        // Without this state the base style has no cause to draw a focus frame around the label.
        own.state &= ~State_HasFocus;
        painter->save();
        const bool current = isOn(tab, State_Selected), title = isPanelTitle(widget);
        const auto [name, about] = partsOf(tab->text);
        if (current) {
            own.palette.setColor(QPalette::WindowText, title ? c.text : c.accent);
            QFont font = painter->font();
            font.setBold(true);
            painter->setFont(font);
        } else if (title) {
            own.palette.setColor(QPalette::WindowText, c.softText);
        }
        // A title or a text in two parts is painted here, since its parts differ in font and
        // colour. A plain name goes to the base style.
        if (title || !about.isEmpty()) {
            const QRect place = tab->rect.adjusted(title ? 0 : 12, 0, 0, 0);
            style.drawItemText(painter, place, Qt::AlignVCenter | (title ? Qt::AlignHCenter : Qt::AlignLeft),
                               own.palette, true, name, QPalette::WindowText);
            // Must be measured before the font changes below: the name of a current tab is bold
            // and therefore wider, and the second part starts 12 pixels after it.
            const int wide = painter->fontMetrics().horizontalAdvance(name) + 12;
            painter->setFont(widget->font());
            painter->setPen(c.softText);
            painter->drawText(place.adjusted(wide, 0, 0, 0), Qt::AlignVCenter | Qt::AlignLeft, about);
            painter->restore();
            return;
        }
        style.QProxyStyle::drawControl(CE_TabBarTabLabel, &own, painter, widget);
        painter->restore();
    }

    void progress(const QStyleOptionProgressBar *bar) const
    {
        const QRect r = bar->rect;
        // In 64 bits, as the distance from a very low minimum to a high maximum does not fit into
        // an int.
        const qint64 whole = qint64(bar->maximum) - bar->minimum;
        if (whole <= 0) { // no end known: a quiet half-filled bar
            box(painter, r, mixed(c.softAccent, c.accent, 0.35), {}, corner);
            return;
        }
        // Progress below the minimum counts as nothing, progress above the maximum as full.
        const qint64 done = std::clamp<qint64>(qint64(bar->progress) - bar->minimum, 0, whole);
        const bool across = isOn(bar, State_Horizontal);
        // For a bar 200 wide with 30 of 120 done: 200 * 30 / 120 = 50. done is a qint64, so the
        // product is one too, and multiplying first keeps the fraction from being lost.
        const int length = int((across ? r.width() : r.height()) * done / whole);
        if (length <= 0)
            return;
        painter->save();
        // The full bar is painted and cut to length. A short piece thus keeps the curve of the
        // bar's end, where a box of its own would bulge. An upright bar fills from below: with 100
        // high and 30 done, rows 70 to 99 show.
        painter->setClipRect(across ? QRect(r.left(), r.top(), length, r.height())
                                    : QRect(r.left(), r.bottom() - length + 1, r.width(), length));
        box(painter, r, c.accent, {}, corner);
        painter->restore();
    }

    void panelTitle(const QStyleOptionDockWidget *dock) const
    {
        const QRect r = dock->rect;
        painter->fillRect(r, c.bar);
        painter->fillRect(QRect(r.left(), r.bottom(), r.width(), 1), c.line);
        // Used twice: the painter writes with it and QFontMetrics measures with it. Measured in
        // the normal font, a long bold title would run over its place.
        QFont font = painter->font();
        font.setBold(true);
        painter->save();
        painter->setFont(font);
        const QRect place = style.subElementRect(SE_DockWidgetTitleBarText, dock, widget).adjusted(4, 0, 0, 0);
        style.drawItemText(painter, place, Qt::AlignVCenter | Qt::AlignLeft | Qt::TextShowMnemonic, dock->palette,
                           isOn(dock, State_Enabled),
                           QFontMetrics(font).elidedText(dock->title, Qt::ElideRight, place.width()),
                           QPalette::WindowText);
        painter->restore();
    }

    void comboBox(const QStyleOptionComboBox *combo) const
    {
        const QRect arrow = style.subControlRect(CC_ComboBox, combo, SC_ComboBoxArrow, widget);
        // An editable box has the ground of a field, others that of a button. Without a frame the
        // arrow alone is left. The text is no part of this; Qt asks for it as a control element.
        if (combo->frame)
            box(painter, combo->rect, combo->editable ? combo->palette.brush(QPalette::Base) : buttonFill(combo),
                fieldBorder(combo));
        chevron(painter, arrow, Qt::DownArrow, signColour(combo));
    }

    void spinBox(const QStyleOptionSpinBox *spin) const
    {
        const bool enabled = isOn(spin, State_Enabled);
        if (spin->frame)
            box(painter, spin->rect, spin->palette.brush(QPalette::Base), fieldBorder(spin));
        // Here the field is finished, and there are no places of buttons to ask for.
        if (spin->buttonSymbols == QAbstractSpinBox::NoButtons)
            return;
        for (const SubControl part : {SC_SpinBoxUp, SC_SpinBoxDown}) {
            const bool up = part == SC_SpinBoxUp;
            const QRect r = style.subControlRect(CC_SpinBox, spin, part, widget);
            // Each arrow has its own answer: at the highest value the upper one turns pale while
            // the lower one still works.
            const bool can = enabled && spin->stepEnabled.testFlag(up ? QAbstractSpinBox::StepUpEnabled
                                                                      : QAbstractSpinBox::StepDownEnabled);
            if (can && spin->activeSubControls == part)
                box(painter, r.adjusted(0, up ? 1 : 0, -1, up ? 0 : -1),
                    isOn(spin, State_Sunken) ? mixed(c.softAccent, c.accent, 0.2) : c.softAccent, {}, 2);
            chevron(painter, r, up ? Qt::UpArrow : Qt::DownArrow, can ? c.iconLine : mixed(c.softText, c.panel, 0.5),
                    2.5);
        }
    }

    void scrollBar(const QStyleOptionSlider *bar) const
    {
        // There is nothing to scroll. The bar takes the background of its widget and shows no
        // handle.
        if (bar->maximum <= bar->minimum) { // it keeps its place, and belongs to what is beside it
            painter->fillRect(bar->rect, widget ? widget->palette().color(widget->backgroundRole()) : c.window);
            return;
        }
        painter->fillRect(bar->rect, c.window);
        const QRect handle = style.subControlRect(CC_ScrollBar, bar, SC_ScrollBarSlider, widget);
        // Held is asked before hovered below, so a handle that is being dragged keeps its darkest
        // tone.
        const bool held = bar->activeSubControls == SC_ScrollBarSlider && isOn(bar, State_Sunken);
        const bool over = bar->activeSubControls == SC_ScrollBarSlider && isOn(bar, State_MouseOver);
        // Thinner than the place that can be gripped: of 14 pixels across, 8 are painted, with a
        // radius of 4.
        const QRect r = bar->orientation == Qt::Horizontal ? handle.adjusted(1, 3, -1, -3)
                                                           : handle.adjusted(3, 1, -3, -1);
        box(painter, r,
            mixed(c.line, c.softText,
                  held   ? 0.8
                  : over ? 0.55
                         : 0.3),
            {}, std::min(r.width(), r.height()) / 2.0);
    }

    // Painted from below: groove, filled part, ticks, knob. The knob comes last, as it must cover
    // the ends of the others.
    void slider(const QStyleOptionSlider *slider) const
    {
        const bool enabled = isOn(slider, State_Enabled);
        const QRect groove = style.subControlRect(CC_Slider, slider, SC_SliderGroove, widget);
        const QRect handle = style.subControlRect(CC_Slider, slider, SC_SliderHandle, widget);
        const bool across = slider->orientation == Qt::Horizontal;
        const QRect line = across ? QRect(groove.left() + 2, groove.center().y() - 1, groove.width() - 4, 4)
                                  : QRect(groove.center().x() - 1, groove.top() + 2, 4, groove.height() - 4);
        box(painter, line, c.line, {}, 2);
        QRect done = line;
        if (across && slider->minimum < 0 && slider->maximum > 0) { // it fills from zero
            // The pixel where the knob's middle stands at zero. From -50 to 150, with a groove of
            // 216 from 0 and a handle of 16, the span is 200: zero lies at 50, and half the handle
            // makes it 58.
            const int from = groove.left() + handle.width() / 2 +
                             sliderPositionFromValue(slider->minimum, slider->maximum, 0,
                                                     groove.width() - handle.width(), slider->upsideDown);
            // The knob may be on either side of zero. With its middle at 30 the part from 30 to 58
            // is filled.
            done.setLeft(std::min(from, handle.center().x()));
            done.setRight(std::max(from, handle.center().x()));
            painter->fillRect(QRect(from, line.center().y() - 5, 1, 12), mixed(c.line, c.softText, 0.6));
        } else if (across)
            slider->upsideDown ? done.setLeft(handle.center().x()) : done.setRight(handle.center().x());
        else
            slider->upsideDown ? done.setTop(handle.center().y()) : done.setBottom(handle.center().y());
        // A disabled slider shows its groove without a filled part.
        if (enabled)
            box(painter, done, mixed(c.accent, c.panel, 0.25), {}, 2);
        if (slider->tickPosition != QSlider::NoTicks) {
            // With the ticks as the one part asked for, the base style adds no groove or handle of
            // its own.
            QStyleOptionSlider ticks(*slider);
            ticks.subControls = SC_SliderTickmarks;
            style.QProxyStyle::drawComplexControl(CC_Slider, &ticks, painter, widget);
        }
        // Always 14 pixels and round, whatever the size of the handle that the mouse can grip.
        const QRect knob = alignedRect(Qt::LeftToRight, Qt::AlignCenter, {14, 14}, handle);
        box(painter, knob, enabled ? c.panel : c.window,
            enabled && (slider->state & (State_HasFocus | State_MouseOver | State_Sunken))
                ? c.accent
                : mixed(c.line, c.softText, 0.6),
            7);
    }

    void titleBar(const QStyleOptionTitleBar *bar) const
    {
        // titleBarState holds several window states at once, so the one bit is taken out.
        const bool active = bar->titleBarState & Qt::WindowActive;
        painter->fillRect(bar->rect, active ? c.softAccent : c.bar);
        painter->fillRect(QRect(bar->rect.left(), bar->rect.bottom(), bar->rect.width(), 1), c.line);
        const QRect place = style.subControlRect(CC_TitleBar, bar, SC_TitleBarLabel, widget).adjusted(6, 0, -6, 0);
        painter->save();
        QFont font = painter->font();
        font.setBold(active);
        painter->setFont(font);
        painter->setPen(active ? c.text : c.softText);
        // Shortened in the middle, so that the beginning and the end of a long title both stay
        // readable.
        painter->drawText(place, Qt::AlignVCenter | Qt::AlignLeft,
                          QFontMetrics(font).elidedText(bar->text, Qt::ElideMiddle, place.width()));
        painter->restore();
        // Four are listed, but the option's parts and their places decide which appear.
        windowButtons(painter, &style, CC_TitleBar, bar, widget,
                      {{SC_TitleBarMinButton, SP_TitleBarMinButton},
                       {SC_TitleBarMaxButton, SP_TitleBarMaxButton},
                       {SC_TitleBarNormalButton, SP_TitleBarNormalButton},
                       {SC_TitleBarCloseButton, SP_TitleBarCloseButton}});
        if (!bar->icon.isNull())
            bar->icon.paint(painter, style.subControlRect(CC_TitleBar, bar, SC_TitleBarSysMenu, widget));
    }
};

void LookStyle::drawPrimitive(PrimitiveElement element, const QStyleOption *option, QPainter *painter,
                              const QWidget *widget) const
{
    // Cheap to make for each call: two references and two pointers, with nothing copied.
    const Drawing d{*this, painter, widget};
    const LookColours &c = d.c;
    const QColor sign = signColour(option);
    switch (element) {
    case PE_PanelButtonCommand:
        return d.button(option);
    case PE_PanelStatusBar:
        painter->fillRect(option->rect, c.bar);
        painter->fillRect(QRect(option->rect.left(), option->rect.top(), option->rect.width(), 1), c.line);
        return;
    // Left empty on purpose, or the base style would add frames of its own. The default button is
    // marked by its border in Drawing::button.
    case PE_FrameDefaultButton:
    case PE_FrameStatusBarItem:
    case PE_FrameButtonTool:
        return;
    case PE_PanelButtonTool:
        return d.toolButton(option);
    case PE_PanelLineEdit: {
        const auto *frame = qstyleoption_cast<const QStyleOptionFrame *>(option);
        // A field without a line width sits inside another control, such as a spin box, which
        // paints ground and border itself.
        if (frame && frame->lineWidth > 0)
            box(painter, option->rect, option->palette.brush(QPalette::Base), fieldBorder(option));
        return;
    }
    // The border has come with PE_PanelLineEdit already.
    case PE_FrameLineEdit:
        return;
    case PE_Frame:
        painter->save();
        painter->setPen(c.line);
        painter->setBrush(Qt::NoBrush);
        // drawRect with a pen covers one pixel more than its width, so one is taken off: a frame
        // of 100 then fills 0 to 99.
        painter->drawRect(option->rect.adjusted(0, 0, -1, -1));
        painter->restore();
        return;
    case PE_FrameGroupBox:
        box(painter, option->rect, mixed(c.window, c.panel, 0.45), c.line);
        return;
    case PE_FrameFocusRect:
        // Views mark their current row in other ways. Elsewhere the frame appears once the focus
        // has been moved by keyboard, not after a click.
        if (qobject_cast<const QAbstractItemView *>(widget) || !isOn(option, State_KeyboardFocusChange))
            return;
        box(painter, option->rect, Qt::NoBrush, mixed(c.accent, c.window, 0.4), 2);
        return;
    case PE_IndicatorCheckBox:
    case PE_IndicatorItemViewItemCheck:
        // State_NoChange is how Qt reports a partly checked box.
        checkMark(painter, option, isOn(option, State_NoChange));
        return;
    case PE_IndicatorRadioButton:
        radioMark(painter, option);
        return;
    case PE_IndicatorArrowDown:
    case PE_IndicatorSpinDown:
        return chevron(painter, option->rect, Qt::DownArrow, sign, 3);
    case PE_IndicatorArrowUp:
    case PE_IndicatorSpinUp:
        return chevron(painter, option->rect, Qt::UpArrow, sign, 3);
    case PE_IndicatorArrowLeft:
        return chevron(painter, option->rect, Qt::LeftArrow, sign, 3);
    case PE_IndicatorArrowRight:
        return chevron(painter, option->rect, Qt::RightArrow, sign, 3);
    case PE_IndicatorHeaderArrow: {
        const auto *header = qstyleoption_cast<const QStyleOptionHeader *>(option);
        if (header && header->sortIndicator != QStyleOptionHeader::None)
            chevron(painter, option->rect,
                    header->sortIndicator == QStyleOptionHeader::SortUp ? Qt::UpArrow : Qt::DownArrow, c.softText, 3);
        return;
    }
    case PE_IndicatorBranch:
        return d.branch(option);
    case PE_IndicatorTabClose:
        return d.tabClose(option);
    case PE_IndicatorToolBarSeparator: {
        const QRect r = option->rect;
        // The state speaks of the bar, not of the line: in a horizontal bar the separator is
        // upright, five pixels short at each end.
        const bool across = isOn(option, State_Horizontal);
        painter->fillRect(across ? QRect(r.center().x(), r.top() + 5, 1, r.height() - 10)
                                 : QRect(r.left() + 5, r.center().y(), r.width() - 10, 1),
                          c.line);
        return;
    }
    case PE_IndicatorToolBarHandle:
        return d.toolBarHandle(option);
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
    case PE_IndicatorDockWidgetResizeHandle: // the rest of the gap belongs to the panels
        return d.panelGap(option);
    case PE_FrameTabBarBase:
        painter->fillRect(QRect(option->rect.left(), option->rect.bottom(), option->rect.width(), 1), c.line);
        return;
    case PE_PanelItemViewItem:
        return d.row(option);
    // Elements not named above keep the look of the base style, which still uses the palette.
    default:
        QProxyStyle::drawPrimitive(element, option, painter, widget);
    }
}

void LookStyle::drawControl(ControlElement element, const QStyleOption *option, QPainter *painter,
                            const QWidget *widget) const
{
    const Drawing d{*this, painter, widget};
    const LookColours &c = d.c;
    switch (element) {
    case CE_MenuBarEmptyArea:
        painter->fillRect(option->rect, c.bar);
        return;
    case CE_MenuBarItem:
        return d.as(&Drawing::menuBarItem, option);
    case CE_MenuItem:
        return d.as(&Drawing::menuItem, option);
    case CE_ToolBar:
        return d.toolBar(option);
    case CE_HeaderSection:
        return d.headerSection(option);
    case CE_HeaderLabel:
        return d.as(&Drawing::headerLabel, option);
    case CE_HeaderEmptyArea:
        painter->fillRect(option->rect, c.bar);
        painter->fillRect(QRect(option->rect.left(), option->rect.bottom(), option->rect.width(), 1), c.line);
        return;
    case CE_TabBarTabShape:
        return d.as(&Drawing::tab, option);
    case CE_TabBarTabLabel:
        return d.as(&Drawing::tabText, option);
    // Qt asks for the groove before the contents, so this ground shows where nothing is done yet.
    case CE_ProgressBarGroove:
        box(painter, option->rect, mixed(c.window, c.line, 0.6), {}, corner);
        return;
    case CE_ProgressBarContents:
        return d.as(&Drawing::progress, option);
    case CE_DockWidgetTitle:
        return d.as(&Drawing::panelTitle, option);
    case CE_Splitter:
        painter->fillRect(option->rect, isOn(option, State_MouseOver) ? c.softAccent : c.window);
        return;
    case CE_RubberBand: {
        QColor fill = c.accent;
        // 40 of 255, about 16 percent: what lies under the band stays visible, while its border is
        // opaque.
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
    const Drawing d{*this, painter, widget};
    switch (control) {
    case CC_ComboBox:
        return d.as(&Drawing::comboBox, option);
    case CC_SpinBox:
        return d.as(&Drawing::spinBox, option);
    case CC_ScrollBar:
        return d.as(&Drawing::scrollBar, option);
    case CC_Slider:
        return d.as(&Drawing::slider, option);
    case CC_MdiControls:
        // No button to maximise: the menu bar shows these while the inner window is maximised
        // already.
        windowButtons(painter, this, control, option, widget,
                      {{SC_MdiMinButton, SP_TitleBarMinButton},
                       {SC_MdiNormalButton, SP_TitleBarNormalButton},
                       {SC_MdiCloseButton, SP_TitleBarCloseButton}});
        return;
    case CC_TitleBar:
        return d.as(&Drawing::titleBar, option);
    // Others, such as tool buttons with a menu, are put together by the base style, whose calls
    // for single elements come back to the methods above.
    default:
        QProxyStyle::drawComplexControl(control, option, painter, widget);
    }
}
