#pragma once

#include "editor/drawobj/DrawObj.h"

#include <QString>
#include <QUrl>

// Where a web link of a board leads, ready for other files: "www.example.jp" gets its scheme. "" for what is no address
// of the web or of mail: nothing on a board may run as a script in the visitor's browser.
inline QString WebAddress(const QString &target)
{
    if (target.trimmed().isEmpty())
        return {};
    QUrl url(target.trimmed(), QUrl::TolerantMode);
    static const QStringList known{QStringLiteral("http"), QStringLiteral("https"), QStringLiteral("mailto"),
                                   QStringLiteral("tel"), QStringLiteral("ftp")};
    if (!known.contains(url.scheme()))
        url = QUrl(QStringLiteral("http://") + target.trimmed(), QUrl::TolerantMode);
    return url.isValid() ? QString::fromLatin1(url.toEncoded()) : QString();
}

// Where a click on the object leads. As in a show, the link of a whole group comes first, and its members take the
// clicks: between them lies what others show there.
inline const CHyperLink *LinkOnClick(const CDrawObj &object)
{
    if (object.IsGroup() && !object.DrawsMembers())
        return nullptr;
    const CDrawObj *group = object.GetTopGroup();
    return (group && group->HasHyperLinks() ? *group : object).GetHyperLink();
}
