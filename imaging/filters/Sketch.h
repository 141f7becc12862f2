#pragma once

#include "platform/Progress.h"

#include <QImage>

#include <functional>

// Photographs and plans as if drawn by hand. The pictures are 8-bit colour; the steps count as in the dialogs.
// All lengths follow the picture's size, so that a small copy and the full picture look alike, and everything random
// comes from the place alone: the same picture every time.
namespace sketch {

// Of the steps of a line's colour, from light to black.
int lineGray(int step);

enum class PhotoLook { Pencil, Water, Illustration };

struct Photo
{
    PhotoLook look = PhotoLook::Pencil;
    int distortion = 0;                                                  // 0 to 4
    int strength = 0;                                                    // 0 to 4, how readily lines appear
    int lineWidth = 0;                                                   // 0 to 2
    int noise = 0;                                                       // 0 to 9: smaller parts of lines vanish
    int margin = 0;                                                      // 0 to 4: white beside the lines
    int lineColor = 0;                                                   // 0 to 10
    int contrast = 0;                                                    // 0 to 5
    int strokeLength = 0, strokeWidth = 0, direction = 0, color = 0;     // pencil
    int spread = 0, posterization = 0, transparency = 0, saturation = 0; // the others; 9 = no steps
};

enum class PlanLook { Pencil, PencilStrokes, Water, WaterGap };

struct Plan
{
    PlanLook look = PlanLook::Pencil;
    int blur = 0, saturation = 2; // 0 to 3
    bool colorsRun = false, rough = true, smooth = true;
    int strokeLength = 1, accuracy = 3, contrast = 2;      // PencilStrokes
    int transparency = 3;                                  // Water
    int gapWidth = 2, gapDirection = 0, posterization = 1; // WaterGap
    int wobble = 15, wallWobble = 80;                      // 1 to 1000
    int crossing = 10, text = 5, lineColor = 10;           // 0 to 10
    bool evenSides = true, wallsApart = true, bold = false, boldWalls = false;
};

// Null when stopped. Pictures that are handed over for good leave their room.
QImage drawn(QImage image, const Photo &look, const Progress &progress = {});
QImage drawn(QImage image, const Plan &look, const Progress &progress = {});

} // namespace sketch
