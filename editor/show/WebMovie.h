#pragma once

#include <QSize>
#include <QString>

#include <optional>

// A movie of a web service, as the service gives it to those who want to show it.
struct WebMovie
{
    QString address;
    QSize size; // 0 where the code does not say it

    static std::optional<WebMovie> FromEmbedCode(const QString &code); // nothing for other code
    // Where the service keeps a picture of the movie; the host is a setting.
    static QString GetThumbnailAddress(const QString &address, const QString &host);
};
