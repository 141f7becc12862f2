#pragma once

#include "editor/drawobj/ObjectStyle.h"

#include <QImage>

// The picture files with which areas are tiled. A stored name may be a path or the name of an installed picture.

// The file to read: the stored one where it exists, else the installed one of that name. "" for no name.
QString GetTexturePath(const QString &stored);
QString GetPatternPath(const QString &stored);
// Whether it is no installed one, which every computer has.
bool IsOwnTexture(const QString &stored);
bool IsOwnPattern(const QString &stored);
QByteArray ReadOwnPicture(const QString &stored); // empty for installed and missing ones

struct FillTile
{
    QImage image;
    double unitsPerPixel = 1; // board units
};

// Null when the file is missing or no picture. Any thread may ask; pictures are kept for the next time.
FillTile LoadTextureTile(const CTextureInfo &texture);
// Black becomes colour 1, white colour 2.
FillTile LoadPatternTile(const CPatternInfo &pattern);
QImage MakeFillPicture(QSize size, const FillTile &tile); // to choose it by
