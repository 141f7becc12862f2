#pragma once

#include <QString>

// The average width of a character, as a part of the em size: fonts of metafiles that are narrowed or widened
// state it. Stand-ins answer for the face that they replace.
double averageWidthOf(const QString &face);
