#include "editor/document/BoardPreview.h"

#include "editor/document/MultiDoc.h"
#include "editor/drawobj/DrawObjList.h"

#include <QBuffer>

QByteArray BuildPreview(const CMultiDoc &)
{
    return {};
}

QByteArray BuildPagePreview(const CDrawDoc *)
{
    return {};
}

QByteArray CollectTemplateInfo(const CMultiDoc &board)
{
    QList<CObjTemplateInfo> fields;
    for (int i = 0; i < board.GetPageCount(); ++i)
        for (const CDrawObj *object : board.GetPage(i)->GetObjects())
            if (!object->GetTemplateInfo().values.isEmpty())
                fields.append(object->GetTemplateInfo());
    if (fields.isEmpty())
        return {};
    QBuffer buffer;
    buffer.open(QIODevice::WriteOnly);
    CArchive ar(&buffer);
    ar << quint32(fields.size());
    for (CObjTemplateInfo &field : fields)
        field.Serialize(ar);
    if (!ar.Close())
        return {};
    return buffer.data();
}
