#include "editor/document/PlanInfo.h"

using namespace Qt::StringLiterals;

QString EQUIPPLANINFO::ToText() const
{
    if (IsEmpty())
        return {};
    QString text;
    for (int i = 0; i < TextCount; ++i) // a quote inside would end the field for every reader
        text += u'"' + texts.value(i).replace(u'"', u'＂') + u"\","_s;
    for (const Category &c : categories)
        text += u"\"%1\",\"%2\",\"%3\","_s.arg(c.status).arg(c.amountWithoutTax).arg(c.amountWithTax);
    return text;
}

EQUIPPLANINFO EQUIPPLANINFO::FromText(const QString &text)
{
    EQUIPPLANINFO info;
    QStringList fields;
    for (qsizetype start = 0, end; start < text.size(); start = end + 2) {
        end = text.indexOf(u"\","_s, start + 1); // the quote that opens a field ends none
        if (end < 0)
            break;
        fields.append(text.mid(start + 1, end - start - 1).replace(u'＂', u'"'));
    }
    if (fields.isEmpty())
        return info;
    info.texts = fields.mid(0, TextCount);
    while (info.texts.size() < TextCount)
        info.texts.append(QString());
    for (int i = 0; i < 7; ++i) {
        const int at = TextCount + 3 * i;
        info.categories[size_t(i)] = {fields.value(at).toInt(), fields.value(at + 1).toInt(),
                                      fields.value(at + 2).toInt()};
    }
    return info;
}

QString EQUIPPLANINFO::FormatExportFields() const
{
    QStringList fields;
    for (const int i : {0, 2, 3, 4, 11, 12, 13})
        fields.append(u'"' + texts.value(i) + u'"');
    return fields.join(u',') + u'\n';
}
