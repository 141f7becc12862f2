#pragma once

#include <QButtonGroup>
#include <QDialog>
#include <QDialogButtonBox>
#include <QHBoxLayout>
#include <QPushButton>
#include <QRadioButton>

#include <optional>

// OK and "キャンセル" at the lower right, connected to the dialog.
inline QDialogButtonBox *MakeOkCancel(QDialog *dialog)
{
    auto *buttons = new QDialogButtonBox(QDialogButtonBox::Ok | QDialogButtonBox::Cancel, dialog);
    buttons->button(QDialogButtonBox::Ok)->setText(QStringLiteral("OK"));
    buttons->button(QDialogButtonBox::Cancel)->setText(QStringLiteral("キャンセル"));
    QObject::connect(buttons, &QDialogButtonBox::accepted, dialog, &QDialog::accept);
    QObject::connect(buttons, &QDialogButtonBox::rejected, dialog, &QDialog::reject);
    return buttons;
}

// Choices beside each other, each with its number.
inline QHBoxLayout *MakeRadioRow(QButtonGroup *group, const QList<std::pair<int, QString>> &choices)
{
    auto *row = new QHBoxLayout;
    for (const auto &[id, text] : choices) {
        auto *button = new QRadioButton(text);
        group->addButton(button, id);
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
