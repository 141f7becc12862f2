/*
 * Takes an object's slot from entry 2 of its template texts, -1 when that is no number, and
 * archives the list in order.
 */
#include "editor/drawobj/TemplateInfo.h"

#include "platform/Archive.h"

int CObjTemplateInfo::GetSlot() const
{
    bool isNumber = false;
    const int slot = GetValueAt(2).toInt(&isNumber);
    return isNumber ? slot : -1;
}

void CObjTemplateInfo::Serialize(CArchive &ar)
{
    ar.Length(values, 1);
    for (QString &value : values)
        ar.Field(value);
}
