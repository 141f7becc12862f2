/*
 * Turns file paths that a board stores relative to its folder into whole paths on reading, and
 * back on writing, with backslashes in the stored form.
 */
#include "editor/drawobj/BoardContext.h"

#include "platform/Paths.h"
#include "platform/UnitMap.h"

using namespace Qt::StringLiterals;

namespace {

bool isAbsolute(const QString &path)
{
    return path.startsWith(u'/') || path.startsWith("\\\\"_L1) || (path.size() > 1 && path[1] == u':');
}

QString withForwardSlashes(QString path)
{
    return path.replace(u'\\', u'/');
}

QString inFolder(const QString &folder)
{
    return folder.endsWith(u'/') ? folder : folder + u'/';
}

} // namespace

QString PathFromFolder(const QString &stored, const QString &folder)
{
    if (stored.isEmpty() || folder.isEmpty() || IsHttpUrl(stored) || isAbsolute(stored))
        return stored;
    return inFolder(folder) + withForwardSlashes(stored);
}

QString BoardContext::ReadPath(CArchive &ar, const QString &stored)
{
    const BoardContext *context = Of(ar);
    if (!context)
        return stored;
    const QString path = PathFromFolder(stored, context->folder);
    const QString other = PathFromFolder(stored, context->secondFolder);
    // The second folder wins only when the file is missing beside the board and found there; if
    // neither has it, the path beside the board stays.
    return other != stored && FindLinkedFile(path).isEmpty() && !FindLinkedFile(other).isEmpty() ? other : path;
}

QString BoardContext::StoredPath(CArchive &ar, const QString &path)
{
    const BoardContext *context = Of(ar);
    // The folder is compared with its closing slash, so C:/a does not match C:/ab/x.png.
    if (!context || context->folder.isEmpty() || !withForwardSlashes(path).startsWith(inFolder(context->folder)))
        return path;
    return path.mid(inFolder(context->folder).size()).replace(u'/', u'\\'); // as boards store folders everywhere
}
