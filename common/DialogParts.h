#pragma once

#include "common/Look.h"
#include "platform/Language.h"

#include <QButtonGroup>
#include <QDialog>
#include <QDialogButtonBox>
#include <QFormLayout>
#include <QGroupBox>
#include <QLabel>
#include <QPushButton>
#include <QRadioButton>
#include <QScrollArea>
#include <QScrollBar>
#include <QToolButton>
#include <QVBoxLayout>

#include <functional>
#include <optional>

// OK and "キャンセル" at the lower right, connected to the dialog.
inline QDialogButtonBox *MakeOkCancel(QDialog *dialog)
{
    auto *buttons = new QDialogButtonBox(QDialogButtonBox::Ok | QDialogButtonBox::Cancel, dialog);
    buttons->button(QDialogButtonBox::Ok)->setText(QStringLiteral("OK"));
    buttons->button(QDialogButtonBox::Cancel)->setText(InLanguage(u"キャンセル", u"Cancel"));
    QObject::connect(buttons, &QDialogButtonBox::accepted, dialog, &QDialog::accept);
    QObject::connect(buttons, &QDialogButtonBox::rejected, dialog, &QDialog::reject);
    return buttons;
}

// OK alone, below what is only read.
inline QDialogButtonBox *MakeOk(QDialog *dialog)
{
    auto *buttons = new QDialogButtonBox(QDialogButtonBox::Ok, dialog);
    QObject::connect(buttons, &QDialogButtonBox::accepted, dialog, &QDialog::accept);
    return buttons;
}

// What stands in a row or column: a widget or a layout, with its share of the room that is left, a gap, or {}, which
// takes that room.
struct LayoutPart
{
    LayoutPart() : add([](QBoxLayout &box) { box.addStretch(); }) {}
    LayoutPart(int gap) : add([=](QBoxLayout &box) { box.addSpacing(gap); }) {}
    LayoutPart(QLayout *layout, int share = 0) : add([=](QBoxLayout &box) { box.addLayout(layout, share); }) {}
    LayoutPart(QWidget *widget, int share = 0, Qt::Alignment place = {})
        : add([=](QBoxLayout &box) { box.addWidget(widget, share, place); })
    {}

    std::function<void(QBoxLayout &)> add;
};

// Parts beside or below each other, as the layout of their owner or as a part of another layout:
//     InColumn(this, {{m_list, 1}, InRow({m_add, m_remove, {}}), MakeOkCancel(this)});
template <class Box>
Box *FillBox(Box *box, std::initializer_list<LayoutPart> parts, int spacing,
             const std::optional<QMargins> &margins = {})
{
    if (spacing >= 0)
        box->setSpacing(spacing);
    if (margins)
        box->setContentsMargins(*margins);
    for (const LayoutPart &part : parts)
        part.add(*box);
    return box;
}

inline QHBoxLayout *InRow(QWidget *owner, std::initializer_list<LayoutPart> parts, int spacing = -1,
                          const std::optional<QMargins> &margins = {})
{
    return FillBox(new QHBoxLayout(owner), parts, spacing, margins);
}

inline QHBoxLayout *InRow(std::initializer_list<LayoutPart> parts, int spacing = -1)
{
    return FillBox(new QHBoxLayout, parts, spacing);
}

inline QVBoxLayout *InColumn(QWidget *owner, std::initializer_list<LayoutPart> parts, int spacing = -1,
                             const std::optional<QMargins> &margins = {})
{
    return FillBox(new QVBoxLayout(owner), parts, spacing, margins);
}

inline QVBoxLayout *InColumn(std::initializer_list<LayoutPart> parts, int spacing = -1)
{
    return FillBox(new QVBoxLayout, parts, spacing);
}

// The parts of a dialog below each other.
inline QVBoxLayout *MakeColumn(QWidget *dialog, std::initializer_list<LayoutPart> parts = {})
{
    return InColumn(dialog, parts, Space::around);
}

// Fields with their labels, and OK and cancel below them.
inline QFormLayout *MakeForm(QDialog *dialog)
{
    auto *form = new QFormLayout;
    form->setSpacing(Space::rows);
    QVBoxLayout *column = MakeColumn(dialog);
    column->addLayout(form);
    column->addWidget(MakeOkCancel(dialog));
    return form;
}

// What does not fit on a small screen scrolls, and the buttons below it stay in sight.
class ScrolledPage : public QScrollArea
{
public:
    explicit ScrolledPage(QWidget *page, QWidget *parent = nullptr) : QScrollArea(parent)
    {
        setWidget(page);
        setWidgetResizable(true);
        setFrameShape(NoFrame);
        setFocusPolicy(Qt::NoFocus);
        for (QWidget *ground : {page, viewport()})
            ground->setAutoFillBackground(false);
    }
    QSize sizeHint() const override
    {
        const QSize all =
            widget()->sizeHint().expandedTo(widget()->minimumSizeHint()).expandedTo(widget()->minimumSize());
        return all + QSize(all.height() > lowest.height() ? verticalScrollBar()->sizeHint().width() : 0, 0);
    }
    QSize minimumSizeHint() const override { return sizeHint().boundedTo(lowest); }

private:
    static constexpr QSize lowest{400, 200};
};

// A titled group of fields with their labels.
inline QGroupBox *MakeFieldGroup(const QString &title, const QList<std::pair<QString, QWidget *>> &fields)
{
    auto *group = new QGroupBox(title);
    auto *form = new QFormLayout(group);
    for (const auto &[label, field] : fields)
        form->addRow(label, field);
    return group;
}

// Its access key leads to the field.
inline QLabel *MakeLabel(const QString &text, QWidget *field)
{
    auto *label = new QLabel(text);
    label->setBuddy(field);
    return label;
}

// A button beside what it is for: Enter stays the dialog's.
inline QPushButton *MakeButton(const QString &text)
{
    auto *button = new QPushButton(text);
    button->setAutoDefault(false);
    return button;
}

// A picture to click; its hint says what it does.
inline QToolButton *MakeToolButton(const QString &icon, const QString &hint)
{
    auto *button = new QToolButton;
    button->setIcon(Icon(icon));
    button->setToolTip(hint);
    button->setAutoRaise(true);
    return button;
}

// Choices beside each other, each with its number, and the one that is chosen at first.
inline QHBoxLayout *MakeRadioRow(QButtonGroup *group, const QList<std::pair<int, QString>> &choices,
                                 std::optional<int> chosen = {})
{
    auto *row = new QHBoxLayout;
    for (const auto &[id, text] : choices) {
        auto *button = new QRadioButton(text);
        group->addButton(button, id);
        button->setChecked(id == chosen);
        row->addWidget(button);
    }
    row->addStretch();
    return row;
}

// Chooses one; none while several objects differ.
inline void SelectButton(QButtonGroup &group, std::optional<int> id)
{
    group.setExclusive(false);
    for (QAbstractButton *button : group.buttons())
        button->setChecked(id == group.id(button));
    group.setExclusive(true);
}
