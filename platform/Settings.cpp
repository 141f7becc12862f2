#include "platform/Settings.h"

#include "platform/Folders.h"

namespace {

// The format's folders are set before the first object looks for its file.
QSettings::Format inUserFolder()
{
    QSettings::setPath(QSettings::IniFormat, QSettings::UserScope, Folders::user());
    return QSettings::IniFormat;
}

} // namespace

Settings::Settings(const QString &product)
    : QSettings(inUserFolder(), QSettings::UserScope, product.section(u'/', 0, 0), product.section(u'/', 1))
{}
