#pragma once

#include "imaging/engine/Element.h"

#include <QWidget>

class CurveBox;
class QGridLayout;
class QLabel;

// The parameters of a filter, command or tool as controls, one row a value in the order of their table. A text with an
// upper limit is a name: never empty, no longer than that, and with a lower limit of 1 one that a file could have.
// Rows of several pages stand behind tabs.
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
    bool IsValid() const; // all names are; numbers look after themselves

signals:
    void changed();

private:
    struct Field
    {
        engine::ParamSpec spec;
        std::function<QVariant()> read;
        std::function<void(const QVariant &)> write;
        std::function<bool()> valid = {};
        QWidgetList widgets = {}; // that count for nothing without the value that it needs
    };
    Field AddRow(QGridLayout &grid, const engine::ParamSpec &spec);
    Field AddChoice(QGridLayout &grid, int row, QLabel &label, const engine::ParamSpec &spec);
    Field AddNumber(QGridLayout &grid, int row, QLabel &label, const engine::ParamSpec &spec);
    const Field *FieldOf(const QString &key) const;
    void Tell();
    void KeepProportion();
    void EnableFields();

    QList<Field> m_fields;
    CurveBox *m_curves = nullptr; // all curves share one graph
    int m_curveCount = 0;
    bool m_filling = false;
    QSizeF m_loaded, m_tied; // two values that keep their proportion: as set, and as they are
};
