#pragma once

#include "editor/document/MultiDoc.h"

// Work on the files that the objects of a board refer to.

// Leads them to where the table says that they lie here. Answers how many changed their place.
int MapLinkedFiles(CMultiDoc &board, const CUnitMap &map);

// Writes a copy that needs no other file: pictures, texts, sounds and films lie in it. Answers the files that are
// missing; these stay links.
Result<QStringList> SavePack(const CMultiDoc &board, const QString &path, const BoardProgress &progress = {});
