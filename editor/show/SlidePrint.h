#pragma once

#include <QString>

#include <memory>

class CDrawObjList;
class CMultiDoc;

// The buttons that are switched on and show something, in the order of the pages.
CDrawObjList CollectLoggedButtons(const CMultiDoc &board);

// What the customer chose, if anything, as a board of its own to be printed: up to eight a sheet, under the name of the
// page on which they stand. The sheets lie on the master page of the background board, if there is one.
std::unique_ptr<CMultiDoc> BuildSlidePrintPages(const CMultiDoc &board, const QString &backgroundBoard);
