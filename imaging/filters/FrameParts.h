#pragma once

#include <QImage>

// A frame picture at another size, in nine parts: corners keep their shape, all sides their width. Only the middle of
// each side gets longer; what repeats there, such as the holes of a film, goes on repeating.
QImage frameAt(const QImage &frame, QSize size);

// What is darker or less opaque than that, in an image of one byte a pixel: the smallest rectangle around it.
QRect areaBelow(const QImage &image, int value);
