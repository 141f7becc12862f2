#pragma once

#include "imaging/Picture.h"

// What a picture file says beside its pixels, and what a file that takes its place should say, too.
struct FileNotes
{
    QByteArray exif; // what the camera noted, from the byte order mark on
    int quality = 0; // of a JPEG, 1 to 100

    static FileNotes of(const picture::Source &source);
};

// The file with what the camera noted, where its kind has room for that: JPEG, PNG and TIFF.
QByteArray withCameraData(const QByteArray &file, const QByteArray &exif);
