#pragma once

#include "editor/drawobj/BoardContext.h"

#include <QList>

class CDrawDoc;
struct EQUIPPLANINFO;

// What a page needs to know about the file in which it is read or written.
struct PageFileContext : BoardContext
{
    bool planInfo = true;       // boards hold the equipment plan in every page, other files never
    bool slidePictures = false; // slide files bring the pictures of their pages
    bool headOnly = false;      // stop behind the plan information
};

// Groups of buttons of which one at a time is pressed, by the ids of the buttons.
QByteArray PackButtons(const QList<QList<quint16>> &groups);
QList<QList<quint16>> UnpackButtons(const QByteArray &bytes);

// Whether an object of a class that boards hold begins somewhere in the bytes.
bool NamesAClass(QByteArrayView bytes);

// The body of a page in a board file: its settings, then its objects. Of a damaged body the page keeps the objects
// that could be read; false: not even the settings. The archive tells the fault.
bool ReadPage(CArchive &ar, CDrawDoc &page, EQUIPPLANINFO &plan);
void WritePage(CArchive &ar, const CDrawDoc &page, const EQUIPPLANINFO &plan); // changes nothing
