#pragma once

#include "platform/Result.h"

#include <QByteArray>
#include <QSize>

class QIODevice;

// What stands before the pixels of a JPEG file.
struct JpegHeader
{
    QSize size; // as stored, not turned
    int components = 0, bitsPerComponent = 0;
    double perMetre = 0;
    int orientation = 1;
    int quality = 0; // 1 to 100, as encoders count; 0: unknown
    QByteArray exif; // from its byte order mark on
    QByteArray iccProfile;
    bool adobe = false; // four colours are stored inverted

    static Result<JpegHeader> read(QIODevice &file);
    static Result<JpegHeader> read(const QByteArray &bytes);
};

// The file with another density and another EXIF block.
QByteArray withJpegDensity(const QByteArray &jpeg, double perMetre);
QByteArray withExif(const QByteArray &jpeg, const QByteArray &exif);
// jpeg, made anew from the picture in original, with what that says beside its pixels: camera, profile, comments.
QByteArray withNotesOf(const QByteArray &jpeg, const QByteArray &original);
