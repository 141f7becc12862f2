#pragma once

#include "common/Combos.h"
#include "common/NumberRule.h"

// Sizes of characters in points, to choose or to type.
class FontSizeCombo : public CComboBox2
{
    Q_OBJECT
public:
    explicit FontSizeCombo(QWidget *parent = nullptr);
    static NumberRule Rule();

    void SetPoints(std::optional<int> points);
    // Of a text in several sizes: its smallest one with a "+".
    void SetSmallest(int points) { Show(QString::number(points) + u'+'); }
    std::optional<int> GetPoints() const; // none for "12+", an empty field and what is no size

signals:
    void pointsChosen(int points); // from the list, or typed and confirmed

private:
    void Show(const QString &text);
    QString m_shown;
};
