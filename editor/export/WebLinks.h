#pragma once

#include <QString>
#include <QUrl>

// Where a web link of a board leads, ready for other files: "www.example.jp" gets its scheme. "" for what is no address
// of the web or of mail: nothing on a board may run as a script in the visitor's browser.
inline QString WebAddress(const QString &target)
{
    QUrl url(target.trimmed(), QUrl::TolerantMode);
    static const QStringList known{QStringLiteral("http"), QStringLiteral("https"), QStringLiteral("mailto"),
                                   QStringLiteral("tel"), QStringLiteral("ftp")};
    if (!known.contains(url.scheme()))
        url = QUrl(QStringLiteral("http://") + target.trimmed(), QUrl::TolerantMode);
    return url.isValid() ? QString::fromLatin1(url.toEncoded()) : QString();
}
