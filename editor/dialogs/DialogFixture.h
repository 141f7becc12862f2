#pragma once

#include <QLabel>

#include <gtest/gtest.h>

// The control that stands behind a label of a dialog, as a person finds it.
template <class Control>
Control *Field(const QWidget &dialog, const QString &label)
{
    for (const QLabel *candidate : dialog.findChildren<QLabel *>()) {
        if (candidate->text() == label && qobject_cast<Control *>(candidate->buddy()))
            return static_cast<Control *>(candidate->buddy());
    }
    ADD_FAILURE() << "no field " << label.toStdString();
    return nullptr;
}
