#pragma once

#include <QStringList>

class QMimeData;

// The files among what was dropped or lies on the clipboard.
QStringList FilesOf(const QMimeData &data);
