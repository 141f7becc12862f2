#include "editor/view/InsertObjects.h"

#include "editor/view/DrawView.h"

void InsertFiles(CDrawView &, const QStringList &, QPoint) {}

CDrawObj *InsertPicture(CDrawView &, const QImage &, QPoint)
{
    return nullptr;
}

CDrawObj *InsertText(CDrawView &, const QString &, QPoint)
{
    return nullptr;
}
