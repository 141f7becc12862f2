#pragma once

#include <QByteArray>
#include <QString>

class QColor;
class QFont;
class QPen;

// Records that make the objects of a drawing, still without the number by which it selects them.

QByteArray penObject(const QPen &pen, double width); // 0: the thinnest line of every device
QByteArray brushObject(const QColor &color);
// Width: of an average character, 0 for the face's own. Degrees: counter-clockwise.
QByteArray fontObject(const QString &face, const QFont &font, double em, double width, double degrees);

QByteArray numbered(QByteArray object, int handle);
