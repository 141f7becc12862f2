#pragma once

#include "imaging/Picture.h"

class QMediaPlayer;

// A picture from within a movie: at a time, else a tenth into it. Runs on any thread; takes some seconds at most.
Result<QImage> MovieStill(const picture::Source &movie, qint64 milliseconds = -1);

// What plays: a file, or its bytes, whose name tells the format. The player keeps the bytes.
void SetMediaSource(QMediaPlayer &player, const picture::Source &media, const QString &name = {});
