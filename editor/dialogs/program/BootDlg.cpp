/*
 * Offers four ways to begin as a grid of picture buttons, with a check box for showing the dialog
 * at the next start. A click stores its choice before accept closes the dialog; leaving it another
 * way keeps the initial None.
 */
#include "editor/dialogs/program/BootDlg.h"

#include "common/Look.h"

#include <QCheckBox>
#include <QGridLayout>
#include <QKeyEvent>
#include <QToolButton>

using namespace Qt::StringLiterals;

CBootDlg::CBootDlg(bool showAtStart, QWidget *parent) : QDialog(parent)
{
    setWindowTitle(u"処理の選択"_s);
    struct Button
    {
        Choice choice;
        const char *icon;
        QString caption;
    };
    const Button buttons[] = {{NewBoard, "new", u"新しくdadivavを作成する"_s},
                              {Open, "open", u"既存のdadivavを開く"_s},
                              {ReadTemplate, "template", u"テンプレートを読み込む"_s},
                              {EditTemplate, "template-edit", u"テンプレートを編集する"_s}};
    auto *grid = new QGridLayout(this);
    grid->setContentsMargins(Space::around, Space::around, Space::around, Space::around);
    grid->setSpacing(Space::rows);
    int place = 0;
    for (const Button &button : buttons) {
        auto *widget = new QToolButton;
        widget->setIcon(Icon(QString::fromLatin1(button.icon)));
        widget->setIconSize({40, 60}); // in the middle above its text
        widget->setText(button.caption);
        widget->setToolButtonStyle(Qt::ToolButtonTextUnderIcon);
        widget->setFixedSize(170, 104);
        // Two columns: place 1 goes to row 0, column 1, and place 2 to row 1, column 0. A fifth
        // button would land in row 2, where the check box is.
        grid->addWidget(widget, place / 2, place % 2);
        connect(widget, &QToolButton::clicked, this, [this, choice = button.choice] {
            m_choice = choice;
            accept();
        });
        // The first button gets the focus, so Enter pressed at once means a new board.
        if (place++ == 0)
            widget->setFocus();
    }
    m_show = new QCheckBox(u"起動時にこのダイアログを表示する"_s);
    m_show->setChecked(showAtStart);
    grid->addWidget(m_show, 2, 0, 1, 2);
    grid->setRowMinimumHeight(2, 28);
    layout()->setSizeConstraint(QLayout::SetFixedSize);
}

void CBootDlg::keyPressEvent(QKeyEvent *event)
{
    // With the focus on the check box the cast gives null, and the key goes to QDialog like any
    // other, Escape included.
    auto *choice = qobject_cast<QToolButton *>(focusWidget());
    if (choice && (event->key() == Qt::Key_Return || event->key() == Qt::Key_Enter))
        choice->click();
    else
        QDialog::keyPressEvent(event);
}

bool CBootDlg::ShowAtStart() const
{
    return m_show->isChecked();
}
