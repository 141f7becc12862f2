#pragma once

#include "platform/Result.h"

class QWidget;

// Why a file could not be written, as far as its disk tells: write-protected, full, or only that it failed.
void ShowSaveError(QWidget *owner, const Error &error, const QString &path);
