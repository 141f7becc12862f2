#pragma once

#include <QString>

#include <optional>

class CNumEdit;

// Number fields that may be empty: several objects can differ in a value.
CNumEdit *MakeNumber(double minimum, double maximum, const QString &unit, int decimals = 1);
void ShowNumber(CNumEdit *edit, const std::optional<double> &value);
std::optional<double> ReadNumber(const CNumEdit *edit); // none for an empty field or a wrong text
