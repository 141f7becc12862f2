#pragma once

#include <QList>

class CImageGuideBox;
class CMultiDoc;

// Renews all that a board works out from other things: the ends of connectors, captions with prices, sums, tables,
// dates. What a user typed stays. It runs when a change ends, after undo, and when what came from elsewhere is there.
void RenewDerived(CMultiDoc &board);
// Only what products say and how large: before somebody looks for room for them. Answers those whose captions need more
// room than before.
QList<CImageGuideBox *> RenewCaptions(const CMultiDoc &board);
