#pragma once

#include <QCursor>
#include <QPixmap>

// A pointer with a picture of its own, which acts at its tip: a place in the picture, in units of the window.
QCursor MakePointer(const QPixmap &picture, QPointF tip);
