/*
 * Tries out the fields of a window as a user would, and opens the dialogs of a program one by one
 * for such tests. Making a FieldFaults does the whole work: attempts on fields get them through
 * Each and report through Expect, which gathers the lines that Text gives back. ForEveryDialog
 * runs the commands while a timer, ticking inside the event loop of the modal dialog, steps
 * through its pages, hands them to the test and closes it.
 */
#pragma once

#include "common/DialogOpening.h"
#include "common/Messages.h"
#include "common/NumEdit.h"
#include "common/commands/CommandRegistry.h"
#include "platform/Folders.h"

#include <QAbstractItemView>
#include <QAbstractSlider>
#include <QApplication>
#include <QColorDialog>
#include <QComboBox>
#include <QCompleter>
#include <QDateTimeEdit>
#include <QDialog>
#include <QFileDialog>
#include <QLabel>
#include <QMainWindow>
#include <QScopedValueRollback>
#include <QScrollBar>
#include <QTabWidget>
#include <QTest>
#include <QTimer>

#include <gtest/gtest.h>

// What a person does to the lists, numbers and sliders of a window, one after the other, and what they must not answer
// with. A line each; "" for nothing.
class FieldFaults
{
public:
    explicit FieldFaults(QWidget &window) : m_window(window)
    {
        Each<QAbstractItemView>(&FieldFaults::TryList);
        Each<QComboBox>(&FieldFaults::TryCombo);
        Each<QAbstractSpinBox>(&FieldFaults::TrySpinBox);
        Each<QAbstractSlider>(&FieldFaults::TrySlider);
        Each<CNumEdit>(&FieldFaults::TryNumber);
        Each<QLabel>(&FieldFaults::TryRoom);
        Each<QAbstractButton>(&FieldFaults::TryRoom);
        auto *dialog = qobject_cast<QDialog *>(&window);
        if (!dialog)
            return;
        TryTab(*dialog);
        PrepareDialog(*dialog, smallDesk);
        // The larger of the two counts in each direction: a hint of 300 x 500 and a minimum of 400
        // x 200 make 400 x 500, which is too high for 444.
        const QSize least = window.minimumSizeHint().expandedTo(window.minimumSize());
        Expect(
            least.width() <= smallDesk.width() && least.height() <= smallDesk.height(), window,
            qPrintable(QStringLiteral("does not fit a small laptop: %1 x %2").arg(least.width()).arg(least.height())));
    }
    std::string Text() const { return m_faults.join(u'\n').toStdString(); }

private:
    // What 1366 x 768 pixels at 150 % leave beside a task bar and the frame of a window.
    static constexpr QSize smallDesk{902, 444};

    // Finds the fields of one class, derived ones too, and tries those that can be used at that
    // moment. So a CNumEdit goes through TrySpinBox as well as TryNumber.
    template <class Field>
    void Each(void (FieldFaults::*attempt)(Field &))
    {
        // A guarded pointer turns null when its field is deleted, so the loop can skip what an
        // earlier attempt took away.
        QList<QPointer<Field>> fields;
        for (Field *field : m_window.findChildren<Field *>())
            fields += field;
        for (const QPointer<Field> &field : fields) // trying one may make others anew
            if (field && field->isVisible() && field->isEnabled())
                (this->*attempt)(*field);
    }
    void Expect(bool right, const QWidget &field, const char *fault)
    {
        if (right)
            return;
        // Class, tool tip and the label that has the field as its buddy tell which one in the
        // window is meant.
        QString name = QString::fromLatin1(field.metaObject()->className()) + u' ' + field.toolTip();
        for (const QLabel *label : field.window()->findChildren<QLabel *>())
            if (label->buddy() == &field)
                name += u' ' + label->text();
        m_faults += name + QStringLiteral(": ") + QString::fromUtf8(fault);
    }

    // Tab leads on as one reads: not up within a column, nor to the left within a row.
    void TryTab(const QDialog &dialog)
    {
        // Taken in the dialog's coordinates, for fields with different parents can't be compared
        // otherwise.
        const auto placeOf = [&dialog](const QWidget &widget) {
            return QRect(widget.mapTo(&dialog, QPoint()), widget.size());
        };
        const QWidget *before = nullptr;
        // The focus chain is a ring, so the walk ends when it is back at the dialog. Fields that
        // Tab passes over leave `before` as it is.
        for (const QWidget *next = dialog.nextInFocusChain(); next != &dialog; next = next->nextInFocusChain()) {
            if (!(next->focusPolicy() & Qt::TabFocus) || !next->isVisible() || !next->isEnabled() || next->focusProxy())
                continue;
            if (before) {
                const QRect from = placeOf(*before), to = placeOf(*next);
                // Up counts only if the next field also begins left of this one's right edge.
                // After a field at x 10 to 110, y 200, one at x 10, y 100 is a fault; one at x
                // 300, y 100 starts a new column and is right.
                const bool up = to.bottom() < from.top() && to.left() < from.right();
                // Left counts only if the two overlap in height, as the first field of the next
                // row may well lie further left.
                const bool left = to.right() < from.left() && to.top() < from.bottom() && to.bottom() > from.top();
                const QString text = before->property("text").toString();
                Expect(!up && !left, *next,
                       qPrintable(QStringLiteral("comes by Tab after ") + before->metaObject()->className() + u' ' +
                                  text));
            }
            before = next;
        }
    }

    // Nothing is cut off.
    template <class Field>
    void TryRoom(Field &field)
    {
        // The width is held against what the field asks for, the height only against one line of
        // its font.
        const bool fits = field.minimumSizeHint().width() <= field.width() &&
                          field.fontMetrics().height() <= field.height();
        Expect(field.text().isEmpty() || fits, field, qPrintable(QStringLiteral("cuts off \"%1\"").arg(field.text())));
    }

    // Lists are asked for rows that they don't have.
    void TryList(QAbstractItemView &list)
    {
        if (!list.model())
            return;
        // An index that is not valid must give an invalid value in all four roles.
        for (const int role : {Qt::DisplayRole, Qt::EditRole, Qt::DecorationRole, Qt::ToolTipRole})
            Expect(!list.model()->data(QModelIndex(), role).isValid(), list, "has data for a row that is not there");
        const QModelIndex before = list.currentIndex();
        // Holds back what the list itself emits, so that the keys set off nothing that hangs on
        // its signals. Those of its selection model still go out.
        const QSignalBlocker quiet(&list);
        // This takes away the current row too, so the keys below meet a list without one.
        list.selectionModel()->clear();
        for (const auto &[key, modifiers] : {std::pair<Qt::Key, Qt::KeyboardModifiers>{Qt::Key_C, Qt::ControlModifier},
                                             {Qt::Key_Return, {}},
                                             {Qt::Key_Down, {}}}) {
            QKeyEvent press(QEvent::KeyPress, key, modifiers);
            // The cast is needed because event() is protected in the view and public in QObject.
            static_cast<QObject &>(list).event(&press); // what it ignores would reach the window
        }
        list.setCurrentIndex(before);
    }

    static void Wheel(QWidget &field)
    {
        const QPointF at = field.rect().center();
        // -360 is three notches of 120 towards the user.
        QWheelEvent turn(at, field.mapToGlobal(at), {}, {0, -360}, Qt::NoButton, {}, Qt::NoScrollPhase, false);
        QCoreApplication::sendEvent(&field, &turn);
    }
    void TryCombo(QComboBox &combo)
    {
        Expect(!combo.isEditable() || !combo.completer(), combo, "completes what is typed");
        // With the focus a wheel may change the field, so there is nothing to try.
        if (combo.hasFocus())
            return;
        const int before = combo.currentIndex();
        Wheel(combo);
        Expect(combo.currentIndex() == before, combo, "changes by a wheel that scrolls past");
        // The rest is about combo boxes of a main window that lie outside its central widget, such
        // as in a tool bar.
        const auto *frame = qobject_cast<QMainWindow *>(&m_window);
        if (!frame || frame->centralWidget()->isAncestorOf(&combo))
            return;
        combo.setFocus();
        combo.showPopup();
        if (!combo.view()->isVisible()) // it is empty
            return;
        combo.hidePopup();
        // Events that wait after the list has closed are handled before the focus is asked for.
        QCoreApplication::processEvents();
        Expect(frame->centralWidget()->isAncestorOf(frame->focusWidget()), combo, "keeps the keyboard after a choice");
    }
    void TrySlider(QAbstractSlider &slider)
    {
        // Scroll bars are QAbstractSliders too, but they are there to follow the wheel.
        if (slider.hasFocus() || qobject_cast<QScrollBar *>(&slider))
            return;
        const int before = slider.value();
        Wheel(slider);
        Expect(slider.value() == before, slider, "changes by a wheel that scrolls past");
    }
    void TrySpinBox(QAbstractSpinBox &field)
    {
        // The colour dialog brings spin boxes of the toolkit, which can't be of the program's own
        // class.
        const bool isToolkits = qobject_cast<QColorDialog *>(field.window());
        Expect(isToolkits || qobject_cast<CNumEdit *>(&field) || qobject_cast<QDateTimeEdit *>(&field), field,
               "is no CNumEdit");
        QInputMethodQueryEvent words(Qt::ImEnabled);
        QCoreApplication::sendEvent(&field, &words);
        Expect(!words.value(Qt::ImEnabled).toBool(), field, "takes words of an input method");
    }

    static void Press(QWidget &field, Qt::Key key)
    {
        QKeyEvent press(QEvent::KeyPress, key, {});
        QCoreApplication::sendEvent(&field, &press);
    }
    void Type(CNumEdit &number, const QString &text)
    {
        // Typing goes to the line edit inside. Its insert() heeds the validator and the greatest
        // length, so a text may not arrive whole.
        auto *line = number.findChild<QLineEdit *>();
        number.setFocus();
        line->selectAll();
        line->del();
        line->insert(text);
    }
    void TryLongest(CNumEdit &number, double limit)
    {
        constexpr int aroundText = 4;
        const auto *line = number.findChild<QLineEdit *>();
        // Limits from 1e9 on are not measured, nor those that the field doesn't take.
        if (std::abs(limit) >= 1e9 || !number.SetValue(limit))
            return;
        const QMargins margins = line->textMargins();
        const int room = line->width() - margins.left() - margins.right() - aroundText;
        Expect(line->fontMetrics().horizontalAdvance(line->text()) <= room, number,
               qPrintable(QStringLiteral("cuts off %1").arg(line->text())));
    }
    void TryNumber(CNumEdit &number)
    {
        if (number.isReadOnly())
            return;
        double least = 0, most = 0;
        number.GetRange(least, most);
        const double before = number.GetValue();
        const bool wasEmpty = number.IsEmpty();
        // Return may close the window and delete the field, so this is asked before the reference
        // is used again.
        const QPointer<CNumEdit> alive(&number);
        // Has to live through both wrong entries, for its texts are counted after the second.
        const MessageAnswers answers;
        Type(number, QStringLiteral("x"));
        Press(number, Qt::Key_Return);
        if (!alive || !Expected(number.isVisible(), number, "a wrong number closes the window"))
            return;
        Expect(wasEmpty || number.GetValue() == before, number, "a text that is no number changes it");
        // One above the greatest and without decimals: "101" for a limit of 100.
        Type(number, QString::number(most + 1, 'f', 0));
        if (number.CheckWindowText() == CNumEdit::Check::OutOfRange) { // else there is no room for so long a number
            Press(number, Qt::Key_Return);
            if (!alive || !Expected(number.isVisible(), number, "a number outside closes the window"))
                return;
            // One text for the "x" and one for the number outside.
            Expect(answers.texts.size() == 2, number, "nobody says that a number is outside");
            Expect(number.GetValue() <= most, number, "a number outside counts");
        }
        TryLongest(number, least);
        TryLongest(number, most);
        // The field gets back what it had before. The cast to void gives both branches the same
        // type.
        wasEmpty ? number.Clear() : void(number.SetValueClamped(before));
    }
    // Reports as Expect does, but gives the condition back so that the caller can stop.
    bool Expected(bool right, const QWidget &field, const char *fault)
    {
        Expect(right, field, fault);
        return right;
    }

    QWidget &m_window;
    QStringList m_faults;
};

inline std::string FaultsOf(QWidget &window)
{
    return FieldFaults(window).Text();
}

// Runs every command that opens a dialog, but those left out, and hands each page of what opens to a test. Esc closes
// it. Gives how many pages there were.
inline int ForEveryDialog(CommandRegistry &commands, const std::function<bool(int)> &isLeftOut,
                          const std::function<void(QDialog &dialog, const std::string &name)> &look)
{
    int seen = 0;
    QString command;
    QPointer<QDialog> busy;
    QTimer reader;
    // `busy` is the dialog that is being looked at: a tick that finds the same one leaves at once.
    // Another dialog on top of it is handled, and then `busy` goes back to the first.
    QObject::connect(&reader, &QTimer::timeout, [&] {
        auto *dialog = qobject_cast<QDialog *>(QApplication::activeModalWidget());
        if (!dialog || dialog == busy)
            return;
        const QScopedValueRollback looking(busy, QPointer(dialog));
        const QPointer alive(dialog);
        const auto nameOf = [&](int tab) {
            return QStringLiteral("%1, %2 %3").arg(command, dialog->windowTitle()).arg(tab).toStdString();
        };
        // A file dialog is neither counted nor handed to the test; just its folder is checked.
        if (const auto *files = qobject_cast<QFileDialog *>(dialog)) {
            EXPECT_FALSE(files->directory().path().startsWith(Folders::temporary()))
                << nameOf(0) << "its files go soon";
        } else {
            auto *tabs = dialog->findChild<QTabWidget *>();
            // The test may delete the dialog, so `alive` is asked before each page. Without tabs
            // there is one round, with number 0.
            for (int tab = 0; alive && tab < (tabs ? tabs->count() : 1); ++tab) {
                ++seen;
                if (tabs)
                    tabs->setCurrentIndex(tab);
                QCoreApplication::processEvents(); // the window may still get its size
                if (const QString to = qEnvironmentVariable("DIALOG_PICTURES"); !to.isEmpty())
                    dialog->grab().save(to + QLatin1Char('/') +
                                        QString::fromStdString(nameOf(tab)).remove(QLatin1Char('/')) +
                                        QStringLiteral(".png"));
                look(*dialog, nameOf(tab));
            }
        }
        if (alive)
            QTest::keyClick(dialog, Qt::Key_Escape);
        // A dialog that stays open on Esc would keep its command from returning.
        if (alive && dialog->isVisible())
            dialog->reject();
    });
    reader.start(10);
    for (const QAction *action : commands.actions()) {
        const int id = action->data().toInt();
        // Set before the command runs, for the timer names the pages by it.
        command = QString::number(id) + u' ' + action->text();
        // Dots at the end of its text are the sign by which a command counts as one that opens a
        // dialog.
        if (!isLeftOut(id) && commands.isEnabled(id) && action->text().endsWith(QStringLiteral("..."))) {
            commands.execute(id);
            QCoreApplication::processEvents();
        }
    }
    return seen;
}
