#pragma once

#include <QKeySequenceEdit>

// One stroke for a command. Return, Esc and Tab alone are for the dialog around it.
class KeyEdit : public QKeySequenceEdit
{
public:
    using QKeySequenceEdit::QKeySequenceEdit;

protected:
    void keyPressEvent(QKeyEvent *event) override;
};
