#pragma once

#include "platform/ColorRef.h"

#include <QSettings>

// Settings that belong to a program and not to a document. What the user never set is read from the settings for
// the whole machine; writing reaches the user's own only.
//     Settings settings("Belcor/DRAVO_A/10.00");
//     settings.value("GUISettings/ThumbnailSize", 96).toInt();
class Settings : public QSettings
{
public:
    explicit Settings(const QString &product);

    // For fields that have their key. One stays as it is when nothing that fits is stored. Colours are 0x00BBGGRR.
    template <class T>
    void Get(const QString &key, T &field) const
    {
        const QVariant stored = value(key);
        if constexpr (std::is_same_v<T, QColor>) {
            bool isNumber = false;
            const quint32 color = stored.toUInt(&isNumber);
            if (isNumber)
                field = fromColorRef(color);
        } else if (stored.isValid() && stored.canConvert<T>()) {
            field = stored.value<T>();
        }
    }
    template <class T>
    void Set(const QString &key, const T &field)
    {
        if constexpr (std::is_same_v<T, QColor>)
            setValue(key, toColorRef(field));
        else
            setValue(key, QVariant::fromValue(field));
    }
};
