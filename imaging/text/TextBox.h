#pragma once

#include "imaging/text/VectText.h"

#include <QMarginsF>

// How a text lies in a box that has it: a text box, a callout or a shape.
struct TextBoxFormat
{
    QMarginsF margins = {};       // mm
    int inset = 0;                // 0.1 mm more on every side
    int allowance = 0;            // by which lines may be longer than the room
    int emptyHeight = 0;          // of the line in a text without characters
    HAlign hAlign = HAlign::Left; // of the whole text; its lines have their own, which the owner keeps equal
    VAlign vAlign = VAlign::Top;
    TextDirection direction = TextDirection::Horizontal;
    bool uprightHalfWidth = false;
    bool wrap = true; // off: only line breaks end a line
};

// The room for text in a box.
Rect innerRect(const Rect &box, const TextBoxFormat &format);

// Where the text is set so that it lies in the box as its format says. Text that needs more room begins at the edge
// where reading begins.
TextFrame frameInBox(const CVectText &text, const Rect &box, const TextBoxFormat &format);

// By how many points every character must change so that the text just fits into its frame: less than 0 when it is too
// large, up to takenOff when it was made smaller before and has room again.
int sizeDeltaToFit(const CVectText &text, const TextFrame &frame, int takenOff);
