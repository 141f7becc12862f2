#pragma once

#include "editor/drawobj/LogFont.h"

#include <QPainterPath>

#include <vector>

// The characters of an art text as outlines in 0.1 mm, each by itself. Blanks leave a gap and have none.
std::vector<QPainterPath> BuildCharacterPaths(const QString &text, const ShortTextStyle &style);

// Bends a row of characters into one of the styles: 0 straight, 1 and 2 arches, 4 and 5 shrinking and growing,
// 6 to 9 slanting, 10 to 15 higher or lower towards the middle. 3 is straight too.
void LayoutCharacterPaths(std::vector<QPainterPath> &characters, int shape);
constexpr int LastLayoutShape = 15;
