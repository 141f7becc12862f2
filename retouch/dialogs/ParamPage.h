#pragma once

#include "imaging/engine/Element.h"

#include <QWidget>

namespace retouch {

// A text that names something: never empty, of NameLength characters at most, and without those that files cannot have
// in their names when asFile is set.
inline constexpr int NameLength = 127;
inline engine::ParamSpec nameSpec(const char16_t *key, const Caption &label, const QString &value, bool asFile = true)
{
    return {QString::fromUtf16(key), label, engine::ParamType::Text, value, double(asFile), double(NameLength)};
}

// The parameters of a filter, command or tool as controls, one row a value in the order of their table.
class ParamPage : public QWidget
{
    Q_OBJECT
public:
    explicit ParamPage(const QList<engine::ParamSpec> &specs, const engine::ParamSet &values = {},
                       QWidget *parent = nullptr);

    engine::ParamSet GetValues() const;
    void SetValues(const engine::ParamSet &values); // what is missing gets its default
    bool IsDefault() const;
    bool IsValid() const; // all names and numbers are

signals:
    void changed();

private:
    struct Field
    {
        engine::ParamSpec spec;
        std::function<QVariant()> read;
        std::function<void(const QVariant &)> write;
        std::function<bool()> valid = {};
    };
    QList<Field> m_fields;
    bool m_filling = false;
};

} // namespace retouch
