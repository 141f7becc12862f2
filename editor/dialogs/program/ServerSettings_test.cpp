/*
 * Drives the dialog for a new server through six sets of texts. Each case clicks the button that
 * opens it; a timer callback fills the fields from inside the dialog's own event loop and accepts,
 * after which the server list and the number of messages are compared with what the case expects.
 */
#include "common/Messages.h"
#include "editor/dialogs/program/ServerSettings.h"

#include <QApplication>
#include <QDialog>
#include <QLineEdit>
#include <QPushButton>
#include <QTimer>

#include <gtest/gtest.h>

using namespace Qt::StringLiterals;

TEST(ServerSettings, ANewServerHasAllTextsAndANameOfItsOwn)
{
    const QList<CEBServerInfo> known{{u"Main"_s, u"http://a/i"_s, u"http://a/p"_s}};
    struct Case
    {
        QStringList texts;
        int refusedField; // where the user goes on; -1: taken
    };
    // The last case is accepted: its name differs from the known one by case, and the third text
    // may hold a #.
    for (const Case &c : {Case{{u""_s, u"i"_s, u"p"_s}, 0}, Case{{u"B"_s, u"i"_s, u""_s}, 2},
                          Case{{u"Main"_s, u"i"_s, u"p"_s}, 0}, Case{{u"B#1"_s, u"i"_s, u"p"_s}, 0},
                          Case{{u"B"_s, u"i#1"_s, u"p"_s}, 1}, Case{{u"main"_s, u"i"_s, u"p#1"_s}, -1}}) {
        ServerSettings settings(known, u"Main"_s);
        const MessageAnswers answers;
        // The click below blocks until the dialog closes, so the callback has to be queued before
        // it.
        QTimer::singleShot(0, [&c] {
            auto *dialog = qobject_cast<QDialog *>(QApplication::activeModalWidget());
            ASSERT_TRUE(dialog);
            const QList<QLineEdit *> fields = dialog->findChildren<QLineEdit *>();
            ASSERT_EQ(fields.size(), 3);
            for (int i = 0; i < 3; ++i)
                fields[i]->setText(c.texts[i]);
            dialog->accept();
            if (c.refusedField >= 0) {
                EXPECT_EQ(dialog->focusWidget(), fields[c.refusedField]) << qPrintable(c.texts.join(u' '));
                // A refused dialog stays open, and the click would not return without this.
                dialog->reject();
            }
        });
        for (QPushButton *button : settings.findChildren<QPushButton *>())
            if (button->text().contains(u"新規"_s))
                button->click();
        EXPECT_EQ(settings.GetServers().size(), c.refusedField < 0 ? 2 : 1);
        EXPECT_EQ(answers.texts.size(), c.refusedField < 0 ? 0 : 1);
    }
}
