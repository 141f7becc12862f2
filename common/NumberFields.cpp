/*
 * Makes, fills and reads CNumEdit fields in which an empty text means that there is no single
 * value.
 */
#include "common/NumberFields.h"

#include "common/NumEdit.h"

using namespace Qt::StringLiterals;

CNumEdit *MakeNumber(double minimum, double maximum, const QString &unit, int decimals)
{
    const QString message = u"%1～%2の範囲の値を入力してください！"_s.arg(minimum).arg(maximum);
    auto *edit = new CNumEdit({minimum, maximum, decimals, message, true}, unit);
    edit->setMinimumWidth(96);
    return edit;
}

void ShowNumber(CNumEdit *edit, const std::optional<double> &value)
{
    if (value)
        edit->SetValueClamped(*value);
    else
        edit->Clear();
}

// Emptiness is asked first: such a field calls an empty text Good and reads it as 0, which would
// pass for a real value.
std::optional<double> ReadNumber(const CNumEdit *edit)
{
    return edit->IsEmpty() || edit->CheckWindowText() != CNumEdit::Check::Good ? std::nullopt
                                                                               : std::optional(edit->GetValue());
}
