#pragma once

#include "platform/FileStamp.h"
#include "platform/Result.h"

class QWidget;

// Why a file could not be written, as far as the system tells: write-protected, full, or only that it failed.
void ShowSaveError(QWidget *owner, const Error &error, const QString &path);
// The same for what may have gone well. True: it has not.
template <class T>
bool ShowSaveFailure(QWidget *owner, const Result<T> &result, const QString &path)
{
    if (!result)
        ShowSaveError(owner, result.error(), path);
    return !result;
}

// By the rules of the file system: PLAN.dmt and plan.dmt may be two files or one.
bool IsSameFile(const QString &a, const QString &b);

// Before a document goes into the file that it came from, which known describes as it was then. Asks when that file
// is no longer the same, and says when it cannot be written; the safe answer is another name.
enum class SavePlace { Here, OtherName, Nowhere };
SavePlace ChooseSavePlace(QWidget *owner, const QString &path, const FileStamp &known);
