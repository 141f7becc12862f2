#pragma once

#include "platform/Result.h"

#include <QString>
#include <QStringList>

#include <array>

class CMultiDoc;

// The sales plan of a board: what its sheet says, and how the talks about each kind of product stand.
struct EQUIPPLANINFO
{
    struct Category
    {
        int status = 0;
        qint64 amountWithoutTax = 0, amountWithTax = 0; // yen
        bool operator==(const Category &) const = default;
    };
    static constexpr int TextCount = 19;

    // Which text is which; the dates are "2027/1/15".
    enum Text {
        Date,
        ChangeDate,
        ManagementNumber,
        Subject,
        Customer1,
        Branch1,
        Person1,
        Customer2,
        Branch2,
        Person2,
        Contractor,
        OwnCompany,
        OwnBranch,
        Salesperson,
        Planner,
        Property, // index of a choice, as the next two
        PlanClass,
        Route,
        Owner,
    };
    QStringList texts;                    // 19, or none while nobody has filled in the plan
    std::array<Category, 7> categories{}; // the first is all of them together

    const Category *GetCategory(int index) const
    {
        return index >= 0 && index < 7 ? &categories[size_t(index)] : nullptr;
    }
    bool IsEmpty() const { return *this == EQUIPPLANINFO(); }

    // A text of a page with names in braces, such as "{得意先} 様". Nobody can mistake what stands there while the plan
    // does not know it.
    QString FillIn(QString form) const;
    // One of these names. "{得意先} 様" gives no second title to who has one: "北町ホーム 御中".
    static void FillField(QString &form, const QString &name, const QString &value);
    // whom an estimate is for
    QString GetCustomer() const { return texts.value(texts.value(Customer1).isEmpty() ? Owner : Customer1); }

    // The form in which boards hold it: texts in quotes, each followed by a comma.
    QString ToText() const;
    static EQUIPPLANINFO FromText(const QString &text);
    // The amounts of all categories anew, from the products on the board.
    void ComputeTotals(const CMultiDoc &board);
    // Seven of the texts that the partner's program knows: a line of its lists, and the file in which it hands them
    // over.
    QString FormatExportFields() const;
    Result<> ReadPartnerHandOver(const QString &path);

    bool operator==(const EQUIPPLANINFO &) const = default;
};
