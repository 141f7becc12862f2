/*
 * Loads or stores a click action in one call chain, flag before file.
 */
#include "editor/show/ObjAction.h"

#include "platform/Archive.h"

void CObjAction::Serialize(CArchive &ar)
{
    ar.Field<quint32>(enabled).Field(soundFile);
}
