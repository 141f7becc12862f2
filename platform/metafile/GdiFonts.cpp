#include "platform/metafile/GdiFonts.h"

#include "platform/FontSubstitution.h"

#include <QFontMetricsF>

double averageWidthOf(const QString &face)
{
    constexpr int size = 100;
    const QString installed = installedFace(face), original = documentFace(installed);
    if (original != installed)
        return original.contains(u'Ｐ') ? 0.42 : 0.5;
    return QFontMetricsF(substitutedFont(face, size)).averageCharWidth() / size;
}
