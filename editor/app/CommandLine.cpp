/*
 * Turns the words of a start into ordered items and a few flags. Comma lists are split first, then
 * one pass walks the words, remembering which order the next files get and whether a switch still
 * waits for one.
 */
#include "editor/app/CommandLine.h"

#include "platform/Paths.h"

#include <QFileInfo>

namespace editor {

CommandLine CommandLine::Parse(const QStringList &words)
{
    QStringList arguments;
    // An existing "a,b.dmt" stays whole, while "x.dmt,,y.dmt" gives two words. Empty words
    // survive, as the end of -il and -ie needs them.
    for (const QString &word : words)
        arguments += QFileInfo::exists(word) || !word.contains(u',') ? QStringList(word)
                                                                     : word.split(u',', Qt::SkipEmptyParts);
    CommandLine line;
    Order files = Order::Open;
    bool awaits = false;
    for (qsizetype i = 0; i < arguments.size(); ++i) {
        const QString &argument = arguments[i];
        if (QFileInfo::exists(argument)) {
            // The order holds for all files up to the next switch that sets it, so "/p a.dmt
            // b.dmt" prints both.
            line.items += {files == Order::Begin && !IsTemplateFileExt(argument) ? Order::Open : files, argument};
            awaits = false;
            continue;
        }
        const QString word = argument.toLower();
        const auto awaitFiles = [&](Order order) {
            files = order;
            awaits = true;
        };
        if (word == u"/n") {
            line.items += {Order::NewBoard};
        } else if (word == u"/t") {
            line.items += {Order::ChooseTemplate};
        } else if (word == u"/o") {
            awaitFiles(Order::Begin);
        } else if (word == u"/p" || word == u"/q") {
            awaitFiles(Order::Print);
            line.quits |= word == u"/q";
        } else if (word == u"/d") {
            // Takes the next word unseen, even an existing file; at the end of the line value()
            // gives an empty text.
            line.items += {Order::SelectPrinter, arguments.value(++i)};
        } else if (word == u"-h") {
            line.partner = arguments.value(++i);
        } else if (word == u"-p" || word == u"-d") {
            ++i; // a text that nobody asks for
        } else if (word == u"-il" || word == u"-ie") {
            while (i + 1 < arguments.size() && !arguments[i + 1].isEmpty())
                ++i; // items up to an empty word
        } else if (word != u"/r" && word != u"/pamphlet" && word != u"-2" && word != u"-#" && !word.isEmpty()) {
            line.items += {Order::Open, argument}; // which says that there is no such file
            awaits = false;
        }
    }
    line.lacksFiles = awaits;
    return line;
}

} // namespace editor
