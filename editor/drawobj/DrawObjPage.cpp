#include "editor/drawobj/DrawObj.h"

// What objects ask of the page that owns them.

void CDrawObj::SetDocModified() {}

int CDrawObj::GetBoardDpi() const
{
    return 150;
}

CDrawObj *CDrawObj::GetTopGroup() const
{
    return nullptr;
}

CDrawObj *CDrawObj::GetRelatedObject() const
{
    return nullptr;
}

QString CDrawObj::ResolvePath(const QString &path) const
{
    return path;
}

QString CDrawObj::MakeRelativePath(const QString &path) const
{
    return path;
}

bool CDrawObj::SendToBack()
{
    return false;
}

bool CDrawObj::BringToFront()
{
    return false;
}

bool CDrawObj::SendBackward()
{
    return false;
}

bool CDrawObj::BringForward()
{
    return false;
}

bool CDrawObj::Delete()
{
    return false;
}
