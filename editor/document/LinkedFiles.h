#pragma once

#include "editor/document/MultiDoc.h"
#include "editor/document/ObjectStates.h"

// Work on the files that a board uses.

// Every one of them: of a page, and of the whole board. The object is null for what a page itself plays.
using BoardFileVisitor = std::function<void(UsedFile &, CDrawObj *)>;
void VisitFiles(CDrawDoc &page, const BoardFileVisitor &visit);
void VisitFiles(const CMultiDoc &board, const BoardFileVisitor &visit);

// Leads them to where the table says that they lie here. Answers how many changed their place.
int MapLinkedFiles(CMultiDoc &board, const CUnitMap &map);

// Linked pictures whose files changed, or came back, are shown as they are now.
struct LinkedFilesState
{
    QStringList renewed, missing; // paths
    QStringList missingAtClick;   // nobody sees these on paper
};
LinkedFilesState RenewLinkedFiles(const CMultiDoc &board);

// The board was saved, and shows what they hold now: the others take none of that back.
void KeepLinkedFiles(const CMultiDoc &saved, const QList<CMultiDoc *> &others);

// The names of films and sounds that the board only refers to.
QStringList GetLinkedMedia(const CMultiDoc &board);

// Files that others, who can open a board there, may not read: those that a click opens, or those that it could hold.
QStringList FindHiddenFromOthers(const CMultiDoc &board, bool opened);

// Those that do not lie beside the board. Whoever made it may have named any file.
QStringList FilesFromElsewhere(const CMultiDoc &board, const QStringList &files);

// The board takes all linked files in. Answers the missing ones, which stay links; before keeps how the objects were.
QStringList EmbedLinkedFiles(const CMultiDoc &board, ObjectStates &before);

// Writes a copy that needs no other file: pictures, texts, sounds and films lie in it. Answers what stays links: files
// that are missing, and documents that a click opens.
Result<QStringList> SavePack(const CMultiDoc &board, const QString &path, const Progress &progress = {});
