#pragma once

#include <QString>

// How a mark is drawn, as a short text: its ground, then at most a few figures that lie on it. Lengths are hundredths
// of the mark's shorter side, so that the box of a lamp of two sides ends at 200. Angles are degrees from the right,
// counter-clockwise.
//
//   Grounds:  d a disc   q the box, with round corners   v a rhombus   D x y r, Q points: a disc, a polygon of its own
//             L x1 y1 x2 y2: a line beside the ground, in the colour of the mark
//   Figures:  c x y r dot   r x y r ring   l x1 y1 x2 y2 line   a x y r start sweep arc   w x y r start sweep wedge
//             p points: polygon   t letters
//   Inks:     k the following is black, as emergency lamps are   g in the colour of the ground   f of the figures
QString GetMarkSketch(int mark); // empty for a number without a mark
