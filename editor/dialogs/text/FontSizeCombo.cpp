#include "editor/dialogs/text/FontSizeCombo.h"

#include <QLineEdit>

using namespace Qt::StringLiterals;

FontSizeCombo::FontSizeCombo(QWidget *parent) : CComboBox2(parent)
{
    setEditable(true);
    setInsertPolicy(NoInsert);
    setCompleter(nullptr);
    for (const int size :
         {5, 6, 7, 8, 9, 10, 12, 14, 16, 18, 20, 24, 28, 32, 36, 40, 44, 48, 54, 60, 66, 72, 80, 88, 96})
        addItem(QString::number(size));
    lineEdit()->setAttribute(Qt::WA_InputMethodEnabled, false);
    setAttribute(Qt::WA_InputMethodEnabled, false);
    const auto tell = [this] {
        m_shown = currentText();
        if (const std::optional<int> points = GetPoints())
            emit pointsChosen(*points);
    };
    connect(this, &QComboBox::activated, this, tell);
    connect(lineEdit(), &QLineEdit::editingFinished, this, [this, tell] {
        if (currentText() != m_shown) // passing through changes nothing
            tell();
    });
}

NumberRule FontSizeCombo::Rule()
{
    return {.minimum = 1, .maximum = 4000, .message = u"1から4000までの整数を入力してください!"_s};
}

void FontSizeCombo::SetPoints(std::optional<int> points)
{
    Show(points ? QString::number(*points) : QString());
}

void FontSizeCombo::Show(const QString &text)
{
    m_shown = text;
    setEditText(text);
}

std::optional<int> FontSizeCombo::GetPoints() const
{
    const QString text = currentText();
    return Rule().Test(text) == NumberRule::Check::Good ? std::optional(int(*Rule().Read(text))) : std::nullopt;
}
