#pragma once

#include "common/Combos.h"

// Sizes of characters in points, to choose or to type.
class FontSizeCombo : public CNumberCombo
{
    Q_OBJECT
public:
    explicit FontSizeCombo(QWidget *parent = nullptr);

    // Of a text in several sizes: its smallest one with a "+".
    void SetSmallest(int points) { SetText(QString::number(points) + u'+'); }
    std::optional<int> GetPoints() const; // none for "12+" and an empty field
};
