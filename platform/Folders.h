#pragma once

#include <QString>

// Where the suite keeps its files. Nothing else decides about folders.
namespace Folders {

// Read-only data that came with the installation; name may be a path below it: data("textures/木目.png").
// TAVLO_DATA_DIR overrides the place.
QString data(const QString &name = {});

// The user's own settings, presets, recovery copies and logs; the folder exists afterwards.
// TAVLO_USER_DIR overrides the place, as every test does.
QString user(const QString &name = {});

// What may vanish at any time: thumbnails and previews.
QString cache(const QString &name = {});

// A folder for this run's temporary files, closed to others. It goes when the program ends; runs that crashed leave
// theirs, and the next one removes those whose program is gone. Where no disk takes it, writing there fails.
QString temporary();

// Where users keep their documents, and their photographs.
QString documents();
QString pictures();

} // namespace Folders

// With all that is in it. Of a link to a folder, only the link goes: others may have put it there.
void RemoveFolder(const QString &path);
