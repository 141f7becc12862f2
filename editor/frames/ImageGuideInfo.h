#pragma once

#include <QString>
#include <QStringList>

class CArchive;

// What a frame knows about the product that it shows: where the picture came from, and values by name.
class CImageGuideInfo
{
public:
    qint32 kind = -1; // -1 or 0 a file, 1 favourites, 2 album, 3 to 5 catalogues, 8 and 9 items
    QString albumInfo, albumPath, discInfo, label;
    qint32 attribute = 0, keyId = -1, searchType = 0;
    QStringList keys, values, extra; // value i belongs to key i

    QString GetValue(const QString &key) const { return values.value(keys.indexOf(key)); }
    void SetValue(const QString &key, const QString &value);

    void Serialize(CArchive &ar);
    bool operator==(const CImageGuideInfo &) const = default;
};
