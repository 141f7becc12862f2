/*
 * Writes objects to bytes and reads them back through an archive whose context carries the board
 * version, so that tests can compare both.
 */
#pragma once

#include "editor/document/ObjectStates.h"
#include "editor/drawobj/BoardContext.h"
#include "editor/drawobj/DrawObjList.h"

// Storing and reading objects in tests.
inline QByteArray stored(const CDrawObjList &objects)
{
    return StoredBytes(objects);
}

struct ReadBack
{
    std::vector<std::unique_ptr<CDrawObj>> objects;
    bool ok = false;
    qsizetype left = 0;
};

inline ReadBack readBack(const QByteArray &bytes, int version = 1000)
{
    CArchive ar(bytes);
    BoardContext context;
    context.version = version;
    ar.SetContext(&context);
    ReadBack result;
    result.objects = ReadObjects(ar);
    result.ok = ar.ok();
    // Anything but 0 means that reading ended before the stored data did.
    result.left = ar.BytesLeft();
    return result;
}
