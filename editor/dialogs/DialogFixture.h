#pragma once

#include <QApplication>
#include <QDialog>
#include <QLabel>
#include <QTimer>

#include <gtest/gtest.h>

// The control that stands behind a label of a dialog, as a person finds it.
template <class Control>
Control *Field(const QWidget &dialog, const QString &label)
{
    for (const QLabel *candidate : dialog.findChildren<QLabel *>())
        if (candidate->text() == label && qobject_cast<Control *>(candidate->buddy()))
            return static_cast<Control *>(candidate->buddy());
    ADD_FAILURE() << "no field " << label.toStdString();
    return nullptr;
}

// Does something with the dialog that opens next, then presses OK.
inline void AnswerNextDialog(const std::function<void(QDialog &)> &edit)
{
    QTimer::singleShot(0, qApp, [edit] {
        auto *dialog = qobject_cast<QDialog *>(QApplication::activeModalWidget());
        ASSERT_TRUE(dialog);
        edit(*dialog);
        dialog->accept();
        if (dialog->isVisible()) {
            ADD_FAILURE() << "the dialog refuses to close";
            dialog->reject();
        }
    });
}
