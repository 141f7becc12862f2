#pragma once

#include <QList>
#include <QString>
#include <QStringList>

namespace editor {

// What the words of a start ask for, in their order.
struct CommandLine
{
    enum class Order {
        NewBoard,
        ChooseTemplate,
        Open,
        Begin,         // a new board from that template
        Print,         // without a window
        SelectPrinter, // for what the line prints, else for this run
    };
    struct Item
    {
        Order order;
        QString text = {}; // a path, or the printer's name
        bool operator==(const Item &) const = default;
    };
    QList<Item> items;
    bool lacksFiles = false; // a switch that needs files came without any
    bool quits = false;      // nothing but printing is wanted: a program that was started for it ends
    QString partner;         // the line to the program that started this one

    // Existing files win over switches. A list of files may come as one word, with commas.
    static CommandLine Parse(const QStringList &words);
};

} // namespace editor
