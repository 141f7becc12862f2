#pragma once

#include "imaging/engine/Element.h"

#include <QWidget>

namespace retouch {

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

signals:
    void changed();

private:
    struct Field
    {
        engine::ParamSpec spec;
        std::function<QVariant()> read;
        std::function<void(const QVariant &)> write;
    };
    QList<Field> m_fields;
    bool m_filling = false;
};

} // namespace retouch
