#include "common/DialogOpening.h"

#include "common/DialogParts.h"

#include <QTabBar>
#include <QTabWidget>

namespace {

// A widget and all in it, in the order of their layouts.
class ReadingOrder
{
public:
    explicit ReadingOrder(QWidget &widget) { Add(widget); }
    QWidgetList found;

private:
    void Add(QWidget &widget)
    {
        if (found.contains(&widget))
            return;
        found += &widget;
        if (const auto *tabs = qobject_cast<QTabWidget *>(&widget))
            Add(*tabs->tabBar());
        if (QLayout *layout = widget.layout())
            Add(*layout);
        for (QObject *child : widget.children())
            if (auto *part = qobject_cast<QWidget *>(child); part && !part->isWindow())
                Add(*part);
    }
    void Add(QLayout &layout)
    {
        const auto *form = qobject_cast<QFormLayout *>(&layout); // it counts its parts as they came
        for (int row = 0; form && row < form->rowCount(); ++row)
            for (const auto role : {QFormLayout::LabelRole, QFormLayout::FieldRole, QFormLayout::SpanningRole})
                Add(form->itemAt(row, role));
        for (int i = 0; i < layout.count(); ++i)
            Add(layout.itemAt(i));
    }
    void Add(QLayoutItem *item)
    {
        if (item && item->layout())
            Add(*item->layout());
        else if (item && item->widget())
            Add(*item->widget());
    }
};

// The order is a ring for the toolkit. It begins at the dialog, which only has a place there while it takes the
// keyboard.
void OrderTabs(QDialog &dialog)
{
    const Qt::FocusPolicy policy = dialog.focusPolicy();
    dialog.setFocusPolicy(Qt::TabFocus);
    QWidget *before = &dialog;
    for (QWidget *widget : ReadingOrder(dialog).found) {
        if (!(widget->focusPolicy() & Qt::TabFocus) || widget->focusProxy())
            continue;
        QWidget::setTabOrder(before, widget);
        before = widget;
    }
    dialog.setFocusPolicy(policy);
}

// Its last part is the buttons.
void LetScroll(QDialog &dialog, QBoxLayout &parts)
{
    QWidget *typed = dialog.focusWidget();
    QLayoutItem *buttons = parts.takeAt(parts.count() - 1);
    parts.setSizeConstraint(QLayout::SetDefaultConstraint);
    auto *page = new QWidget(&dialog);
    page->setLayout(&parts);
    auto *scrolled = new ScrolledPage(page, &dialog);
    scrolled->show(); // the dialog has shown its other parts already
    QVBoxLayout *column = InColumn(&dialog, {{scrolled, 1}}, parts.spacing());
    if (buttons->layout())
        column->addLayout(buttons->layout());
    else
        column->addItem(buttons);
    dialog.setMinimumSize(0, 0);
    dialog.setMaximumSize(QWIDGETSIZE_MAX, QWIDGETSIZE_MAX);
    if (typed)
        typed->setFocus();
}

// A dialog does not know which button was made the default one before it had them, and takes another for Enter.
void KeepDefault(QDialog &dialog)
{
    for (QPushButton *button : dialog.findChildren<QPushButton *>()) {
        if (!button->isDefault())
            continue;
        button->setDefault(false); // what a button is already, it does not tell
        button->setDefault(true);
    }
}

} // namespace

void PrepareDialog(QDialog &dialog, QSize room)
{
    auto *parts = qobject_cast<QVBoxLayout *>(dialog.layout());
    if (parts && parts->count() > 1 && parts->minimumSize().boundedTo(room) != parts->minimumSize()) {
        LetScroll(dialog, *parts);
        dialog.resize(dialog.sizeHint().boundedTo(room));
    }
    OrderTabs(dialog);
    KeepDefault(dialog);
}
