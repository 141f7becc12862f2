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
    if (ar.IsStoring()) {
        ar << quint32(values.size());
        for (const QString &value : std::as_const(values))
            ar << value;
        return;
    }
    values.clear();
    const quint32 count = ar.Get<quint32>();
    if (!ar.CanHold(count, 1))
        return;
    for (quint32 i = 0; i < count && ar.ok(); ++i)
        ar >> values.emplaceBack();
}
