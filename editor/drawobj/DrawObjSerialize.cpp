#include "editor/drawobj/DrawObjPrivate.h"

void CDrawObj::Serialize(CArchive &) {}
void CDrawObj::ConvertOldUnits(double) {}
