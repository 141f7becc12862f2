#pragma once

#include <QImage>

#include <functional>

// Pictures of metafiles, decoded and reduced, for the next time that the same drawing is painted. Any thread.
namespace PictureCache {

struct Key
{
    quint64 drawing = 0; // of the metafile, or of the picture that was reduced
    quint64 part = 0, variant = 0;
    QSize size; // of a reduced one
    bool operator==(const Key &) const = default;
};

QImage get(const Key &key, const std::function<QImage()> &make);

} // namespace PictureCache
