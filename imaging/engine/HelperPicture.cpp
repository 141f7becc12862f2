/*
 * Finds and decodes a picture that a path names. If there is no file at the path, its bare file
 * name is looked up in the given folder below the data folder, without regard to case.
 */
#include "imaging/engine/HelperPicture.h"

#include "imaging/Picture.h"
#include "platform/Folders.h"

#include <QDir>
#include <QFileInfo>

namespace engine {

// The entry of a folder whose name differs in case only.
static QString entryOf(const QString &folder, const QString &name)
{
    for (const QString &entry : QDir(folder).entryList(QDir::AllEntries | QDir::NoDotAndDotDot))
        if (entry.compare(name, Qt::CaseInsensitive) == 0)
            return folder + u'/' + entry;
    return {};
}

Result<QImage> helperPicture(const QString &path, const QString &folder)
{
    QString found = QFileInfo(path).isFile() ? path : QString();
    if (found.isEmpty()) {
        // Paths may use either slash: "maps\Wave.png" gives "Wave.png".
        const QString name = QString(path).replace(u'\\', u'/').section(u'/', -1);
        QString place = Folders::data();
        // Once a part is not found, place stays empty and the search ends in NoSuchFile.
        for (const QString &part : folder.split(u'/'))
            place = place.isEmpty() ? place : entryOf(place, part);
        if (!place.isEmpty() && !name.isEmpty())
            found = entryOf(place, name);
    }
    if (found.isEmpty())
        return ErrorCode::NoSuchFile;
    return picture::decode(found);
}

} // namespace engine
