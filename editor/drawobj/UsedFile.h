#pragma once

#include <QByteArray>
#include <QString>

#include <functional>

// A file that something on a board uses.
struct UsedFile
{
    enum Use {
        Content, // what an object shows or plays, linked
        Fill,    // tiles its area, or is worked into its picture
        Sound,   // of a click, or of a page
        Target,  // opened by a click
    };
    Use use;
    QString path;    // a visitor may change it: the file lies elsewhere now
    QByteArray held; // the copy that travels with the board, which does not need the file then
};
using FileVisitor = std::function<void(UsedFile &)>;
