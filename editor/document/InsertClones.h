#pragma once

#include "editor/drawobj/DrawObjList.h"

#include <QPoint>

#include <optional>

class CDrawDoc;

// Where copies go.
struct ClonePlacement
{
    bool samePage = false;              // references to objects outside the copies stay good
    std::optional<QPoint> topLeft = {}; // of all copies together; none: beside the originals, and inside the page
    std::optional<QPoint> offset = {};  // from where the originals lie
    int step = 50;                      // 0.1 mm, by which copies move away from what they would cover exactly
    QList<QList<quint16>> exclusiveButtons = {}; // of the page that the originals lie on
};

// The one way into a page for copies: paste, drag with Ctrl, object files, templates. Gives new ids and lets
// everything that refers to an id follow, adds the copies in their order and answers those to select: the outermost,
// and of locked and unlocked ones together only the unlocked. The caller takes the undo step before.
CDrawObjList InsertClones(CDrawDoc &page, std::vector<std::unique_ptr<CDrawObj>> clones,
                          const ClonePlacement &placement);

// Copies for the clipboard or a file, in the order of the page, with all that belongs to the objects.
std::vector<std::unique_ptr<CDrawObj>> CloneObjects(const CDrawObjList &objects);
