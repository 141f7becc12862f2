/*
 * Gives the program one look on top of Qt's Fusion style, and corrects how some controls behave.
 * Qt calls polish for a widget before it is shown; that is where labels are adjusted and where the
 * style installs itself as event filter on the controls whose keys, wheel or pointer state it
 * handles. The filter then sees their events first and either swallows them or passes them on. The
 * remaining methods answer Qt's questions about sizes, places, hints and icons, and hand over to
 * the base style what they don't decide themselves. The sizes asked for in sizeFromContents and
 * the places given out in subElementRect and subControlRect belong together, so a change to one
 * usually needs a change to the other.
 */
#include "common/LookStyle.h"

#include "common/DialogOpening.h"
#include "common/Look.h"
#include "common/LookParts.h"

#include <QAbstractItemView>
#include <QAbstractSlider>
#include <QAbstractSpinBox>
#include <QClipboard>
#include <QComboBox>
#include <QDialog>
#include <QDialogButtonBox>
#include <QDockWidget>
#include <QGroupBox>
#include <QGuiApplication>
#include <QKeyEvent>
#include <QLabel>
#include <QMainWindow>
#include <QMenu>
#include <QMimeData>
#include <QPlainTextEdit>
#include <QPushButton>
#include <QScopedValueRollback>
#include <QScrollArea>
#include <QScrollBar>
#include <QStyleOption>
#include <QTabWidget>
#include <QTextEdit>
#include <QThread>
#include <QToolBar>
#include <QToolButton>
#include <QWheelEvent>

namespace {

// The least height shared by push buttons, line edits, combo boxes, spin boxes and menu entries,
// so that fields next to each other in a row line up.
constexpr int fieldHeight = 26;

// The suite's own drawings in place of the toolkit's.
QIcon ownIcon(QStyle::StandardPixmap picture)
{
    // Built once, at the first call. Several pictures may share a name. One that is not listed
    // makes the callers fall back to the base style.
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
    // For a missing key, value() gives a null pointer, which becomes a null icon below.
    const char16_t *name = names.value(picture);
    return name ? Icon(QString::fromUtf16(name)) : QIcon();
}

} // namespace

// The one that a combo box drops down.
static bool isOpenList(const QWidget *widget)
{
    // The container is a private class of Qt without a public header, so it can be recognised by
    // its class name but not by a cast.
    return qobject_cast<const QAbstractItemView *>(widget) && widget->parentWidget() &&
           widget->parentWidget()->inherits("QComboBoxPrivateContainer");
}

// A part of 0 gives a and 1 gives b; parts outside that range could leave 0 to 255. The result is
// opaque, as the alpha of both colours is dropped.
QColor mixed(const QColor &a, const QColor &b, double part)
{
    // Adding 0.5 before the cut to int rounds to the nearest value: from 100 to 200 with a part of
    // 0.4 gives 140.5, cut to 140.
    const auto one = [part](int x, int y) { return int(x + (y - x) * part + 0.5); };
    return QColor(one(a.red(), b.red()), one(a.green(), b.green()), one(a.blue(), b.blue()));
}

// Tells by the parent, or by the property "plain" set on the tabs themselves. Null gives false, so
// the style may ask without a widget at hand.
bool isPanelTitle(const QWidget *tabs)
{
    const QWidget *above = tabs ? tabs->parentWidget() : nullptr;
    return qobject_cast<const QMainWindow *>(above) || qobject_cast<const QDockWidget *>(above) ||
           (tabs && tabs->property("plain").toBool()); // pages of values inside a dialog
}

std::pair<QString, QString> partsOf(const QString &tab)
{
    // Splits at the first em space: "Name", em space, "note" gives "Name" and "note". Further em
    // spaces stay in the second part, which is empty if there is none.
    return {tab.section(QChar(0x2003), 0, 0), tab.section(QChar(0x2003), 1)};
}

LookStyle::LookStyle() : QProxyStyle(QStringLiteral("fusion")) {}

// The two classes don't derive from each other, so both have to be asked.
static bool isTextBox(const QObject *object)
{
    return qobject_cast<const QPlainTextEdit *>(object) || qobject_cast<const QTextEdit *>(object);
}

// The clipboard is empty once the program that copied has ended. The toolkit's text boxes look at the first thing in
// it, which would end this program.
static bool pastesNothing(const QObject *object, const QEvent *event)
{
    // True means that the event would paste from a clipboard without content, and eventFilter then
    // swallows it. Which of the two clipboards is looked at depends on the keys or the mouse
    // button.
    QClipboard::Mode mode = QClipboard::Clipboard;
    if (event->type() == QEvent::KeyPress && isTextBox(object)) {
        const auto *key = static_cast<const QKeyEvent *>(event);
        if (!key->matches(QKeySequence::Paste))
            return false;
        if (key->modifiers() == (Qt::ControlModifier | Qt::ShiftModifier))
            mode = QClipboard::Selection;
    } else if (event->type() == QEvent::MouseButtonRelease && isTextBox(object->parent()) &&
               static_cast<const QMouseEvent *>(event)->button() == Qt::MiddleButton) {
        // Mouse events go to the viewport of a text box, not to the box, hence the look at the
        // parent above. The middle button pastes the selection.
        mode = QClipboard::Selection;
    } else {
        return false;
    }
    const QMimeData *data = QGuiApplication::clipboard()->mimeData(mode);
    return !data || data->formats().isEmpty();
}

void LookStyle::polish(QWidget *widget)
{
    // The base style goes first, so that what follows has the last word. Qt may polish a widget
    // more than once; installing the same filter again just moves it and does not make it run
    // twice.
    QProxyStyle::polish(widget);
    auto *label = qobject_cast<QLabel *>(widget);
    // Names of files and in them may look like markup, which can have any file read. Labels that hold markup say so; no
    // hint does, which are labels, too.
    if (label && label->textFormat() == Qt::AutoText)
        label->setTextFormat(Qt::PlainText);
    // A label that was given another colour role keeps it. The whole chain of parents is searched,
    // since a label may sit in a container inside the tool bar.
    if (label && label->foregroundRole() == QPalette::WindowText)
        for (const QWidget *above = widget->parentWidget(); above; above = above->parentWidget())
            if (qobject_cast<const QToolBar *>(above)) {
                label->setForegroundRole(QPalette::Shadow); // soft text
                break;
            }
    // Scroll bars are sliders by class, too, but have to follow the wheel without having the
    // keyboard.
    const bool slides = qobject_cast<QAbstractSlider *>(widget) && !qobject_cast<QScrollBar *>(widget);
    if (slides || qobject_cast<QAbstractSpinBox *>(widget) || qobject_cast<QComboBox *>(widget)) {
        // With WheelFocus, Qt would give the field the keyboard before the wheel event arrives.
        // The test for focus in eventFilter would then let every turn of the wheel through.
        if (widget->focusPolicy() == Qt::WheelFocus)
            widget->setFocusPolicy(Qt::StrongFocus);
        widget->installEventFilter(this);
    }
    // The viewport of a text box needs the filter as well as the box: keys arrive at the box, but
    // clicks of the middle button at the viewport.
    if (qobject_cast<QDialog *>(widget) || qobject_cast<QPushButton *>(widget) || qobject_cast<QToolButton *>(widget) ||
        qobject_cast<QMenu *>(widget) || qobject_cast<QAbstractItemView *>(widget) || isTextBox(widget) ||
        isTextBox(widget->parent()))
        widget->installEventFilter(this);
}

// A list in which nothing is chosen yet begins with the entry that the keyboard has reached. The toolkit would go on to
// the one behind it.
static bool choosesFirst(QAbstractItemView *list, const QKeyEvent &key)
{
    // The codes of the four arrow keys follow one another from Left to Down. The keypad modifier
    // is let through because some platforms set it for arrow keys; with Shift or Ctrl the key
    // keeps its usual meaning.
    const bool moves = key.key() >= Qt::Key_Left && key.key() <= Qt::Key_Down &&
                       !(key.modifiers() & ~Qt::KeypadModifier);
    if (!list || !moves || !list->currentIndex().isValid() || list->selectionModel()->hasSelection())
        return false;
    // Setting the same current entry again selects it, as far as the list allows selecting. If it
    // doesn't, nothing is selected, the result is false and the key goes on to the list as usual.
    list->setCurrentIndex(list->currentIndex());
    return list->selectionModel()->hasSelection();
}

// While a list is open, keys are for it and not for the commands of the program. Enter and F4 choose. The toolkit does
// that before the key is pressed, which then would press "OK".
bool LookStyle::filterListKey(QObject *list, QEvent *event)
{
    // The event sent below comes back through this filter. It must pass untouched to reach the
    // toolkit's own handling, and would otherwise be swallowed by the next step.
    if (m_choosing)
        return false;
    // An accepted override tells Qt to deliver the key as an ordinary key press instead of running
    // a shortcut. The same key then comes here again as KeyPress.
    if (event->type() == QEvent::ShortcutOverride) {
        event->accept();
        return true;
    }
    const auto *key = static_cast<QKeyEvent *>(event);
    // Alt with Up or Down closes the list like F4. Without Alt these keys move through the entries
    // and are left to the list, as are letters and Escape.
    const bool closes = (key->key() == Qt::Key_Up || key->key() == Qt::Key_Down) && key->modifiers() & Qt::AltModifier;
    if (!closes && key->key() != Qt::Key_Return && key->key() != Qt::Key_Enter && key->key() != Qt::Key_F4)
        return false;
    // Resets the flag on every way out, so that the next key is filtered again.
    const QScopedValueRollback choosing(m_choosing, true);
    // Whichever key closed the list, the toolkit is shown a plain Return. The real key press ends
    // here with true, so nothing behind the list gets it.
    QKeyEvent choose(QEvent::ShortcutOverride, Qt::Key_Return, Qt::NoModifier);
    QCoreApplication::sendEvent(list, &choose);
    return true;
}

// Nobody tells a button that the pointer has left it for a menu or a dialog: it would look chosen. Nor one that the
// pointer enters while a dialog closes that a menu has opened: the toolkit remembers the menu as its last place.
static void forgetPointer(QObject *object, const QEvent *event)
{
    // When a menu hides, the button concerned is the menu's parent; for other events it is the
    // object itself. Anything but a tool button ends here.
    auto *menu = event->type() == QEvent::Hide ? qobject_cast<QMenu *>(object) : nullptr;
    auto *left = qobject_cast<QToolButton *>(menu ? menu->parentWidget() : object);
    if (!left)
        return;
    // The main event loop counts as level 1, so a higher level means that a nested one is running,
    // as for a dialog run with exec(). A button outside the active modal window then lies behind
    // that dialog.
    const bool behindDialog = event->type() == QEvent::Enter && left->thread()->loopLevel() > 1 &&
                              left->window() != QApplication::activeModalWidget();
    if (!menu && event->type() != QEvent::WindowBlocked && !behindDialog)
        return;
    // Style options take their "mouse over" state from this attribute. Clearing it does not
    // repaint, so the update has to follow.
    left->setAttribute(Qt::WA_UnderMouse, false);
    left->update();
}

// A wheel that scrolls past a field changes it only when the user works there. Enter presses the button that has the
// keyboard, and not "OK".
bool LookStyle::eventFilter(QObject *object, QEvent *event)
{
    // Comes before all else, so that keys in an open list reach neither the arrow handling for
    // ordinary lists nor the base filter.
    if (event->type() == QEvent::ShortcutOverride || event->type() == QEvent::KeyPress)
        if (isOpenList(qobject_cast<QWidget *>(object)))
            return filterListKey(object, event);
    if (pastesNothing(object, event))
        return true;
    if (event->type() == QEvent::KeyPress &&
        choosesFirst(qobject_cast<QAbstractItemView *>(object), *static_cast<QKeyEvent *>(event)))
        return true;
    // The filter runs before the dialog handles its own Show event. The size is read after
    // PrepareDialog has run, so that changes made there count.
    if (auto *dialog = event->type() == QEvent::Show ? qobject_cast<QDialog *>(object) : nullptr) {
        PrepareDialog(*dialog, RoomFor(*dialog));
        ResizeWithinScreen(*dialog, dialog->size());
    }
    forgetPointer(object, event);
    auto *button = qobject_cast<QPushButton *>(object);
    if (button && event->type() == QEvent::KeyPress) {
        const int key = static_cast<QKeyEvent *>(event)->key();
        if (key == Qt::Key_Return || key == Qt::Key_Enter) {
            // Returning true keeps the key from the dialog, which would press its default button
            // in addition. A disabled button ignores click().
            button->click();
            return true;
        }
    }
    // Numbers and dates are typed without an input method. One that is left on makes full-width digits of them.
    if (event->type() == QEvent::InputMethodQuery && qobject_cast<QAbstractSpinBox *>(object)) {
        // Returning true means the spin box does not answer the query itself, which would
        // overwrite this value.
        static_cast<QInputMethodQueryEvent *>(event)->setValue(Qt::ImEnabled, false);
        return true;
    }
    // From here on, only a wheel over a field without the keyboard is held back; everything else
    // goes to the base filter. Other filtered widgets, such as lists, are meant by "field" here,
    // too.
    const QWidget *field = event->type() == QEvent::Wheel ? qobject_cast<QWidget *>(object) : nullptr;
    if (!field || field->hasFocus())
        return QProxyStyle::eventFilter(object, event);
    // Both steps are needed: true stops the field from changing its value, and the ignored event
    // makes Qt offer the wheel to the parent, so that the page scrolls on.
    event->ignore(); // for what lies behind the field
    return true;
}

// A page, also one that scrolls there.
static bool isBehindTab(const QWidget *page)
{
    // A tab widget keeps its pages in a stack, so the way up is page, stack, tab widget. A page
    // that scrolls has two more steps, viewport and scroll area, which are skipped first.
    const QWidget *above = page->parentWidget();
    if (above && qobject_cast<const QScrollArea *>(above->parentWidget()))
        above = above->parentWidget()->parentWidget();
    return above && qobject_cast<const QTabWidget *>(above->parentWidget());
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
        // Windows, and questions without a widget, get the outer margin. Group boxes, contents of
        // docks and pages behind tabs follow; any other nested widget gets 0, so that margins
        // don't add up with each level.
        if (!widget || widget->isWindow())
            return Space::around;
        if (qobject_cast<const QGroupBox *>(widget))
            return 12;
        const QWidget *above = widget->parentWidget();
        if (qobject_cast<const QDockWidget *>(above))
            return Space::rows;
        return isBehindTab(widget) ? Space::around : 0;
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
        // Neither a chosen tab nor a pressed button moves its contents.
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
        return 0;
    case SH_ItemView_ArrowKeysNavigateIntoChildren: // and back to the folder above
    case SH_UnderlineShortcut:
    case SH_ComboBox_ListMouseTracking:
    case SH_Menu_AllowActiveAndDisabled: // greyed entries tell why in the status bar
        return 1;
    case SH_Table_GridLineColor:
        // A hint is an int, so the colour travels as its packed RGBA value. It lies 40 percent of
        // the way from the line colour to that of the panel.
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
    // Some cases below build on this result, others start again from the bare contents in size.
    // Mixing them up would count the base style's margins twice or lose them.
    QSize result = QProxyStyle::sizeFromContents(type, option, size, widget);
    switch (type) {
    case CT_PushButton: {
        const auto *button = qstyleoption_cast<const QStyleOptionButton *>(option);
        const bool wide = button && !button->text.isEmpty();
        // A text of 40 by 16 asks for 64 by 22 and gets 80 by 26. A button without text has no
        // least width, so a 16 pixel icon gives 40.
        return {std::max(size.width() + 24, wide ? 80 : 0), std::max(size.height() + 6, fieldHeight)};
    }
    case CT_LineEdit:
        return {result.width() + 4, std::max(result.height(), fieldHeight)};
    case CT_ComboBox:
        // The edit field in subControlRect loses 6 pixels on the left and 22 on the right. Of the
        // 34 added here, 6 are left over: contents of 100 give a box of 134 and a field of 106.
        return {size.width() + 34, std::max(size.height() + 6, fieldHeight)};
    case CT_SpinBox:
        // The edit field gives up 3 pixels on the left and 18 on the right when there are buttons,
        // which leaves 5 of these 26 to spare.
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
            // Widths are measured in bold whatever the tab's present font, so that bold text fits
            // without the tab changing its size.
            QFont bold = widget->font();
            bold.setBold(true);
            if (isPanelTitle(widget))
                return {QFontMetrics(bold).horizontalAdvance(tab->text) + 20, 32};
            const QString name = partsOf(tab->text).first;
            // Just the name in front of the em space is allowed for in bold. If it is 50 wide and
            // 55 in bold, the tab grows by 5; a bold font that runs narrower does not shrink it.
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
    // The title of a panel may use the whole tab, since its size was worked out from the text and
    // not from the base style's parts.
    if (element == SE_TabBarTabText && isPanelTitle(widget))
        return option->rect;
    if (element == SE_LineEditContents) {
        const auto *frame = qstyleoption_cast<const QStyleOptionFrame *>(option);
        // Takes up the 4 pixels that CT_LineEdit adds, 2 on each side. Line edits without a frame
        // keep the base style's rectangle.
        return frame && frame->lineWidth > 0 ? rect.adjusted(2, 0, -2, 0) : rect;
    }
    const auto *cell = qstyleoption_cast<const QStyleOptionViewItem *>(option);
    if (element == SE_ItemViewItemText && cell && cell->displayAlignment & Qt::AlignRight)
        return rect.adjusted(0, 0, -6, 0); // room between a number and the next column
    // Groove and contents both cover the whole bar.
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
    // The size is in logical pixels: at a ratio of 2 the icon is asked for 32 by 32 real ones.
    // Without a widget the ratio of the application counts.
    return own.isNull() ? QProxyStyle::standardPixmap(picture, option, widget)
                        : own.pixmap(QSize(16, 16), widget ? widget->devicePixelRatioF() : qApp->devicePixelRatio());
}

QRect LookStyle::subControlRect(ComplexControl control, const QStyleOptionComplex *option, SubControl part,
                                const QWidget *widget) const
{
    const QRect all = option->rect;
    // QRect's right() is the last pixel inside. In a box from 0 to 99 the arrow covers 78 to 97
    // and the edit field ends at 77, so the two touch without overlapping.
    if (control == CC_ComboBox && part == SC_ComboBoxArrow)
        return {all.right() - 21, all.top(), 20, all.height()};
    if (control == CC_ComboBox && part == SC_ComboBoxEditField)
        return all.adjusted(6, 2, -22, -2);
    if (control == CC_GroupBox) {
        const auto *group = qstyleoption_cast<const QStyleOptionGroupBox *>(option);
        const bool mark = group && (group->subControls & SC_GroupBoxCheckBox);
        // The strip above the frame, with 4 pixels of gap in it: a font 16 high gives 20. It is at
        // least as high as the check mark of 14, and 0 with neither title nor mark.
        const int head = group && (mark || !group->text.isEmpty()) ? std::max(option->fontMetrics.height(), 14) + 4 : 0;
        const int indent = mark ? 20 : 0;
        switch (part) {
        case SC_GroupBoxFrame:
            return all.adjusted(0, head, 0, 0);
        case SC_GroupBoxContents:
            return all.adjusted(1, head + 1, -1, -1);
        case SC_GroupBoxCheckBox:
            // Centres the mark in the strip without its gap: for a head of 20 it starts (20 - 4 -
            // 14) / 2 = 1 pixel down. The label begins 20 pixels in, 6 behind the mark.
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
        // At a height of 26 the half is 13: the upper button takes rows 1 to 12, the lower one 13
        // to 24. With an odd height the lower one gets the extra row.
        const int half = all.height() / 2;
        switch (part) {
        case SC_SpinBoxUp:
            return buttons ? QRect(all.right() - 17, all.top() + 1, 16, half - 1) : QRect();
        case SC_SpinBoxDown:
            return buttons ? QRect(all.right() - 17, all.top() + half, 16, all.height() - half - 1) : QRect();
        case SC_SpinBoxEditField:
            // Ends right before the buttons, or reaches nearly to the edge when there are none.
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
        // Counted in 64 bits, as the distance between two ints may not fit into one.
        const qint64 range = qint64(bar->maximum) - bar->minimum;
        // The slider's share is the page against the whole contents. A bar of 200 with a range of
        // 300 and a page of 100 gives 200 * 100 / 400 = 50. A range of 900 gives 20, raised to 28.
        // The lower bound is capped at the bar's own length because std::clamp needs bounds in
        // order, and without a range the slider fills the bar.
        const int length = range <= 0
                               ? whole
                               : std::clamp(int(qint64(whole) * bar->pageStep / (range + std::max(1, bar->pageStep))),
                                            std::min(28, whole), whole);
        // The slider can travel what its length leaves free. With 50 of 200 taken, position 150 in
        // 0 to 300 starts at 75; the pages before and behind then have 75 each, and the three
        // parts fill the bar without gaps.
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
    // Also reached by parts of combo, group and spin boxes that were not placed above. Scroll bars
    // never get here.
    return QProxyStyle::subControlRect(control, option, part, widget);
}
