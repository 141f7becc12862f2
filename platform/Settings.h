#pragma once

#include <QSettings>

// Settings that belong to a program and not to a document. What the user never set is read from the settings for
// the whole machine; writing reaches the user's own only.
//     Settings settings("Belcor/DRAVO_A/10.00");
//     settings.value("GUISettings/ThumbnailSize", 96).toInt();
class Settings : public QSettings
{
public:
    explicit Settings(const QString &product);
};
