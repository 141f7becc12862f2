#pragma once

#include <QString>

#include <optional>

// The numbers that a field may hold, how it writes them, and what it says about other texts. Every field asks the same
// way, whatever control it is. Full-width digits, points, commas and signs are read as what they mean.
struct NumberRule
{
    double minimum = 0, maximum = 0;
    int decimals = 0;        // 0: whole numbers only
    QString message = {};    // "": the common words, with the limits
    bool mayBeEmpty = false; // then the field shows nothing for several objects that differ
    bool trimZeros = false;  // 2.5 and 3 instead of 2.50 and 3.00

    enum class Check { Good, OutOfRange, NoNumber };
    Check Test(const QString &text) const;
    std::optional<double> Read(const QString &text) const; // none when it is no number, whatever the limits
    QString Write(double value) const;
    // As it would be written, within the limits.
    double Nearest(double value) const { return std::clamp(Write(value).toDouble(), minimum, maximum); }
    QString Explain(Check fault) const;
};
