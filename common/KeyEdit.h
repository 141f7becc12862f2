#pragma once

#include "common/NoInputMethod.h"

#include <QKeySequenceEdit>

// One stroke for a command. Return, Esc and Tab alone are for the dialog around it.
class KeyEdit : public NoInputMethod<QKeySequenceEdit>
{
public:
    using NoInputMethod::NoInputMethod;

protected:
    void keyPressEvent(QKeyEvent *event) override;
};
