/*
 * Feeds word lists to CommandLine::Parse and compares the items and flags it returns with a table
 * of expected ones. Both dash and slash introduce a switch, and letter case does not matter, as /Q
 * and /q show.
 */
#include "editor/app/CommandLine.h"
#include "editor/document/BoardFixture.h"

#include <QTemporaryDir>

#include <gtest/gtest.h>

using namespace Qt::StringLiterals;
using editor::CommandLine;

TEST(CommandLine, MakesOrdersOfWords)
{
    QTemporaryDir folder;
    // Creates the file and closes it again when the lambda returns; only the full name is kept.
    const auto file = [&](const QString &name) {
        QFile made(folder.filePath(name));
        EXPECT_TRUE(made.open(QIODevice::WriteOnly));
        return made.fileName();
    };
    // The second name holds a comma and a blank. In the first case it stays one word, while the
    // word after /p in the second case is split at its comma into two print orders.
    const QString board = file(u"a.dmt"_s), other = file(u"b, c.dmt"_s), design = file(u"house.tmt"_s);
    using enum CommandLine::Order;
    struct Case
    {
        QStringList words;
        QList<CommandLine::Item> items;
        // Both default to false, so a row names them only where it expects true.
        bool quits = false, lacksFiles = false;
    };
    for (const Case &c : {
             Case{{board, other}, {{Open, board}, {Open, other}}},
             Case{{u"/p"_s, board + u',' + design}, {{Print, board}, {Print, design}}},
             Case{{u"/Q"_s, board}, {{Print, board}}, true},
             Case{{u"/q"_s}, {}, true, true},
             Case{{u"/o"_s, design, board}, {{Begin, design}, {Open, board}}},
             Case{{u"/n"_s, u"/d"_s, u"Laser"_s, u"/t"_s}, {{NewBoard}, {SelectPrinter, u"Laser"_s}, {ChooseTemplate}}},
             Case{{u"-IL"_s, u"x"_s, u"y"_s, u""_s, board}, {{Open, board}}},
             Case{{u"-P"_s, u"text"_s, u"-2"_s, u"/PAMPHLET"_s, board}, {{Open, board}}},
             Case{{u"gone.dmt"_s}, {{Open, u"gone.dmt"_s}}},
         }) {
        // The last row names a file that was not created, and still becomes an Open order.
        const CommandLine line = CommandLine::Parse(c.words);
        EXPECT_EQ(line.items, c.items) << qPrintable(c.words.join(u'|'));
        EXPECT_EQ(line.quits, c.quits) << qPrintable(c.words.join(u'|'));
        EXPECT_EQ(line.lacksFiles, c.lacksFiles) << qPrintable(c.words.join(u'|'));
    }
    EXPECT_EQ(CommandLine::Parse({u"-H"_s, u"4711"_s}).partner, u"4711"_s);
}
