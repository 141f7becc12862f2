#pragma once

#include <QString>

// The picture files that boards take, for the filters of file dialogs.
inline QString PicturePatterns(QLatin1StringView between = QLatin1StringView(" "))
{
    return QStringLiteral("*.jpg *.jpeg *.png *.kvc *.bmp *.tif *.tiff *.gif *.pdf").replace(u' ', between);
}
