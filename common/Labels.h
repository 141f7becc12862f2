#pragma once

#include "common/Look.h"

#include <QLabel>

// For units, hints and names of values, which stand back behind the values.
inline QLabel *MakeSoft(QLabel *label)
{
    QPalette palette = label->palette();
    palette.setColor(QPalette::WindowText, lookColours().softText);
    label->setPalette(palette);
    return label;
}

inline QLabel *MakeBold(QLabel *label)
{
    QFont font = label->font();
    font.setBold(true);
    label->setFont(font);
    return label;
}
