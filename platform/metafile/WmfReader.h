#pragma once

#include "platform/Bytes.h"
#include "platform/Result.h"

#include <QByteArray>
#include <QSizeF>

// Translates a Windows metafile, plain or placeable, into the bytes of an enhanced one. A plain one has no
// size: it gets the given frame, else 100 mm for its longer side.
Result<QByteArray> emfFromWmf(QByteArrayView wmf, QSizeF frameMm);

// Office programs hide the same drawing, with better texts, in comments: an enhanced metafile in pieces.
QByteArray emfHiddenInWmf(QByteArrayView wmf);
