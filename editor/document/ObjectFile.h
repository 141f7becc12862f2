#pragma once

#include "editor/drawobj/DrawObjList.h"
#include "editor/show/SoundMng.h"
#include "platform/Result.h"

#include <QImage>

class CDrawDoc;

// Object files (.pof): objects with a small preview, to be placed on any board.

struct ObjectFile
{
    std::vector<std::unique_ptr<CDrawObj>> objects; // in the units of the page that reads them
    QImage preview;
    QList<QList<quint16>> exclusiveButtons; // of the page that they came from
    CSoundMng sounds;                       // that a click on them plays
};

bool IsObjectFile(const QString &path);
// The objects with all that belongs to them. An older file stays when this fails.
Result<> SaveObjectFile(const CDrawDoc &page, const CDrawObjList &objects, const QString &path);
// page: whose resolution old files are scaled to.
Result<ObjectFile> LoadObjectFile(const QString &path, CDrawDoc &page);
// Reads a file and inserts its objects with their corner, or their middle, at a point. Answers those to select.
Result<CDrawObjList> ImportObjectFile(const QString &path, CDrawDoc &page, QPoint at, bool centred = false);
