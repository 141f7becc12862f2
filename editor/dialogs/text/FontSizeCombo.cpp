/*
 * A number field for point sizes from 1 to 4000, with sizes from 5 to 96 to choose from; GetPoints
 * passes on an absent value and otherwise cuts the number to an int.
 */
#include "editor/dialogs/text/FontSizeCombo.h"

using namespace Qt::StringLiterals;

static QStringList Sizes()
{
    QStringList sizes;
    for (const int size :
         {5, 6, 7, 8, 9, 10, 12, 14, 16, 18, 20, 24, 28, 32, 36, 40, 44, 48, 54, 60, 66, 72, 80, 88, 96})
        sizes += QString::number(size);
    return sizes;
}

FontSizeCombo::FontSizeCombo(QWidget *parent)
    : CNumberCombo(
          {.minimum = 1, .maximum = 4000, .message = u"1から4000までの整数を入力してください!"_s, .unit = u"pt"_s},
          Sizes(), parent)
{}

std::optional<int> FontSizeCombo::GetPoints() const
{
    const std::optional<double> points = GetValue();
    return points ? std::optional(int(*points)) : std::nullopt;
}
