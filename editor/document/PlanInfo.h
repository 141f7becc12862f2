#pragma once

#include <QString>
#include <QStringList>

#include <array>

// The equipment plan of a board: what its cover sheet says, and the totals by category.
struct EQUIPPLANINFO
{
    struct Category
    {
        int status = 0;
        int amountWithoutTax = 0, amountWithTax = 0;
        bool operator==(const Category &) const = default;
    };
    static constexpr int TextCount = 19;

    QStringList texts; // 19, or none while nobody has filled in the plan
    std::array<Category, 7> categories{};

    const Category *GetCategory(int index) const
    {
        return index >= 0 && index < 7 ? &categories[size_t(index)] : nullptr;
    }
    bool IsEmpty() const { return *this == EQUIPPLANINFO(); }

    // The form in which boards hold it: texts in quotes, each followed by a comma.
    QString ToText() const;
    static EQUIPPLANINFO FromText(const QString &text);
    // Seven of the texts as one line for the partner's list.
    QString FormatExportFields() const;

    bool operator==(const EQUIPPLANINFO &) const = default;
};
