#pragma once

#include "editor/export/PageExport.h"
#include "platform/Progress.h"

#include <QStringList>

struct HtmlOptions
{
    bool iPad = false;         // smaller pictures, and films of a size that it plays
    bool otherFormats = false; // sounds and films also as Ogg and WebM
    bool originalSize = true;  // of films
    bool KeepsOriginalSize() const { return !iPad && originalSize; }
};

// The folder beside the chosen name, in which everything lies; "index.html" begins it. A page of an earlier export
// stands for the whole of that one.
QString HtmlFolder(const QString &path);

// Files that go online with the pages because an object links to them.
QStringList FilesBehindLinks(const CMultiDoc &board);

// The board as web pages with a viewer of their own, for any browser and without a server. Hidden pages are left out.
// Answers the sounds and films that no browser plays and nothing here could convert, or only without their sound.
Result<QStringList> ExportHtml(const CMultiDoc &board, const QString &path, const HtmlOptions &options,
                               const Progress &progress = {});
