#pragma once

#include <QStringList>

class QMimeData;

// The files among what was dropped or lies on the clipboard.
QStringList FilesOf(const QMimeData &data);
// Its text. Some programs give it as HTML only.
QString TextOf(const QMimeData &data);
