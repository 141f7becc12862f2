#pragma once

#include <QFont>
#include <QString>

// Documents name the faces of the machine they were made on and keep those names. Only drawing takes
// another face where one is missing; boards, metafiles, CAD drawings and text layers all ask here.
// Every function may run on any thread.

// The installed face that draws text of this face: itself or its stand-in. A leading "@" (vertical writing) is dropped.
QString installedFace(const QString &face);

// A font for drawing, unhinted so that widths do not depend on the size. A Japanese face stands behind
// the first one for characters that it lacks.
QFont substitutedFont(const QString &face, int pixelSize);

// Fonts of boards and metafiles are measured by the height of a whole cell, from the highest ascent to
// the lowest descent. This is the em size that goes with it.
double emSizeOfCell(const QString &face, double cellHeight);

// The name under which other programs know a face: "ＭＳ ゴシック" for its stand-in, else the face itself.
QString documentFace(const QString &face);
