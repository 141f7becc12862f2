/*
 * Reads and writes the parts of an object's style as fields of fixed width. The order and width of
 * the fields are the stored format: changing either makes existing boards unreadable.
 */
#include "editor/drawobj/ObjectStyle.h"

#include "platform/Archive.h"

void LogPen::Serialize(CArchive &ar)
{
    ar.Field<quint32>(style).Field<qint32>(widthX).Field<qint32>(widthY).Field<quint32>(color);
}

void LogBrush::Serialize(CArchive &ar)
{
    ar.Field<quint32>(style).Field<quint32>(color).Field<quint32>(hatch);
}

void LineEnd::Serialize(CArchive &ar)
{
    // The two carried words come before the named fields and must keep their place.
    for (qint32 &word : carried)
        ar.Field<qint32>(word);
    ar.Field<qint32>(width).Field<qint32>(length).Field<qint32>(centre).Field<qint32>(kind);
    ar.Field<quint32>(lineColor).Field<quint32>(fillColor);
    ar.Field<qint32>(fillColorChanged).Field<qint32>(lineColorChanged);
}

void CShadowData::Serialize(CArchive &ar)
{
    ar.Field<quint16>(style);
    ar.Field<quint32>(brushStyle).Field<quint32>(color).Field<quint32>(hatch);
    ar.Field<qint32>(transparency).Field<qint32>(offsetX).Field<qint32>(offsetY);
    ar.Field<double>(angle).Field<double>(height);
}
