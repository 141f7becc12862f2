#pragma once

#include "editor/frames/Price.h"
#include "editor/frames/ProductKeys.h"

#include <QString>
#include <QStringList>

class CArchive;
class CDropInfo;

// What a frame knows about the product that it shows: where the picture came from, and values by name.
class CImageGuideInfo
{
public:
    CImageGuideInfo() = default;
    CImageGuideInfo(const QString &keyText, const QString &valueText); // both separated by commas

    qint32 kind = -1; // -1 or 0 a file, 1 favourites, 2 album, 3 to 5 catalogues, 8 and 9 items
    QString albumInfo, albumPath, discInfo, label;
    QString number; // of the record that was dropped; not stored
    qint32 attribute = 0, keyId = -1, searchType = 0;
    QStringList keys, values, extra; // value i belongs to key i

    // Names are the same in any case and width, in hiragana and katakana.
    int FindKey(QStringView key) const;
    QString GetValue(QStringView key) const { return values.value(FindKey(key)); }
    int GetIntValue(QStringView key) const; // -1 without a value
    void SetValue(QStringView key, const QString &value);
    bool SetKeys(const QString &text);
    bool SetValues(const QString &text); // as many as there are keys

    Price GetPrice() const; // of one piece
    void SetPrice(const Price &price);
    QString GetText() const; // the room's name, with its line breaks
    int GetAttribute() const;

    void SetFromDropItem(const CDropInfo &drop); // over what is there

    void Serialize(CArchive &ar);
    bool operator==(const CImageGuideInfo &) const = default;
};
