#pragma once

#include "platform/Metafile.h"
#include "platform/Result.h"

#include <QImage>
#include <QSize>
#include <QString>

// What a file of any kind shows in lists. Needs no window and runs on any thread.

struct ThumbnailSizes
{
    int side = 300;        // the longer side of pictures at most; none is enlarged
    int textSide = 150;    // of the square that shows the beginning of a text
    int metafileDpi = 150; // pixels that a metafile counts as
    int drawingDpi = 150;  // the same of CAD drawings
};

struct FileThumbnail
{
    QImage image;
    QSize size;          // of the content in pixels; empty where it has none, as in texts
    int bits = 0;        // a pixel
    int dpi = 0;         // 0: the file gives none
    bool isIcon = false; // the image stands for the kind of file, since its content cannot be shown ...
    Error reason;        // ... for this reason; no code for kinds that have no picture, as sounds
};

// Fails only when there is no such file.
Result<FileThumbnail> MakeFileThumbnail(const QString &path, const ThumbnailSizes &sizes = {});

// CAD drawings are read by a library above this one. Whoever uses it tells so at the start of the program.
using DrawingReader = Result<Metafile> (*)(const QString &path);
void SetDrawingReader(DrawingReader reader);
