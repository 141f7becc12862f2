#pragma once

#include "platform/Result.h"

#include <QByteArray>
#include <QImage>
#include <QString>

// What stands at the head of a board, template or slide file for those who only want to look at it. Reads no page.

// The preview: a layered picture with the first page, and the others when the user wanted that. Boards before
// version 470 have none.
Result<QByteArray> ReadDocumentThumbnail(const QString &path);
// The preview's first picture, at most side pixels long. For thumbnail loaders: runs on any thread.
Result<QImage> ReadBoardPicture(const QString &path, int side);

// The preview of an object file; it has one or is of no use for this.
Result<QImage> ReadObjectFilePicture(const QString &path);
