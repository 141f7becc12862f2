#pragma once

class CMultiDoc;

// Gives a board the cover and master pages of another one, on the board's own paper. Of a kind that the design does not
// have, the board keeps its pages. The caller takes the undo step before.
void TakeTemplateDesign(CMultiDoc &board, const CMultiDoc &design);
