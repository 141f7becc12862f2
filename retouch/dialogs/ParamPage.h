#pragma once

#include "imaging/engine/Element.h"

#include <QWidget>

namespace retouch {

// The parameters of a filter, command or tool as controls, one row a value in the order of their table. A text with an
// upper limit is a name: never empty, no longer than that, and with a lower limit of 1 one that a file could have.
class ParamPage : public QWidget
{
    Q_OBJECT
public:
    explicit ParamPage(const QList<engine::ParamSpec> &specs, const engine::ParamSet &values = {},
                       QWidget *parent = nullptr);

    engine::ParamSet GetValues() const;
    void SetValues(const engine::ParamSet &values); // what is missing gets its default
    bool IsDefault() const;
    void SelectFirst();   // so that typing replaces what a dialog proposes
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
