#pragma once

#include "platform/Result.h"

#include <QByteArray>
#include <QString>

// The preview that a board, template or slide file carries at its head: a layered picture with the first page, and
// the others when the user wanted that. Reads no page. Boards before version 470 have none.
Result<QByteArray> ReadDocumentThumbnail(const QString &path);
