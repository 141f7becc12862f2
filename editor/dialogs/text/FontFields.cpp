/*
 * Moves character attributes between values that may be absent and the dialog's fields. Show
 * leaves a field empty, or marks the color as mixed, where a value is missing, and Take skips such
 * fields, so differing texts keep what was not set.
 */
#include "editor/dialogs/text/FontFields.h"

#include "editor/dialogs/properties/ObjPropPage.h"

void FontFields::Show(const CharAttributes &values)
{
    // Spacings arrive as shares and are shown in percent: 1.2 becomes 120, and an absent share
    // stays absent.
    const auto percent = [](const std::optional<double> &share) {
        return share ? std::optional(*share * 100) : std::nullopt;
    };
    face->SetFontName(values.face.value_or(QString()));
    if (!values.face)
        face->setEditText({});
    size->SetValue(values.size);
    bold->SetValue(values.bold);
    italic->SetValue(values.italic);
    underline->SetValue(values.underline);
    // Black is only a placeholder for an absent color: while the button is mixed, Take does not
    // read it.
    color->SetColor(values.color.value_or(Qt::black));
    color->SetMixed(!values.color);
    ShowNumber(charSpacing, percent(values.spacing));
    ShowNumber(lineSpacing, percent(values.lineSpacing));
}

void FontFields::Take(PROPINFO &format) const
{
    const auto take = [](auto &attribute, const auto &value) {
        if (value)
            attribute = *value;
    };
    if (const QString name = face->GetFontName(); !name.isEmpty())
        format.face = name;
    take(format.pointSize, size->GetPoints());
    take(format.bold, bold->GetValue());
    take(format.italic, italic->GetValue());
    take(format.underline, underline->GetValue());
    if (!color->IsMixed())
        format.textColor = color->GetColor();
    TakeNumber(charSpacing, format.charSpacing);
    TakeNumber(lineSpacing, format.lineSpacing);
}
