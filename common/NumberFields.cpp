#include "common/NumberFields.h"

#include "common/NumEdit.h"

CNumEdit *MakeNumber(double minimum, double maximum, const QString &unit, int decimals)
{
    auto *edit = new CNumEdit;
    edit->SetDecimals(decimals);
    edit->SetStep(decimals ? 0.1 : 1);
    edit->SetRange(minimum, maximum);
    edit->SetUnit(unit);
    edit->SetAllowEmpty(true);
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

std::optional<double> ReadNumber(const CNumEdit *edit)
{
    return edit->IsEmpty() || edit->CheckWindowText() != CNumEdit::Check::Good ? std::nullopt
                                                                               : std::optional(edit->GetValue());
}

bool ValidateNumbers(const QWidget &window)
{
    for (CNumEdit *edit : window.findChildren<CNumEdit *>()) {
        const bool mayBeEmpty = edit->IsEmpty() && edit->CheckWindowText() != CNumEdit::Check::NoNumber;
        if (edit->isEnabled() && edit->isVisibleTo(&window) && !mayBeEmpty && !edit->Validate()) {
            edit->setFocus();
            return false;
        }
    }
    return true;
}
