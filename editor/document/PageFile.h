#pragma once

#include "editor/drawobj/BoardContext.h"

#include <QList>
#include <QSet>

class CDrawDoc;
class CDrawObj;
class CDrawObjList;
class CSoundMng;
struct EQUIPPLANINFO;

// What a page needs to know about the file in which it is read or written.
struct PageFileContext : BoardContext
{
    bool planInfo = true;       // boards hold the equipment plan in every page, other files never
    bool slidePictures = false; // slide files bring the pictures of their pages
    bool headOnly = false;      // stop behind the plan information
    int masterPage = -1;        // reading: which master page of the file lies behind the page; -1 = none
};

// Groups of buttons of which one at a time is pressed, by the ids of the buttons.
QByteArray PackButtons(const QList<QList<quint16>> &groups);
QList<QList<quint16>> UnpackButtons(const QByteArray &bytes);

// Whether an object of a class that boards hold begins somewhere in the bytes.
bool NamesAClass(QByteArrayView bytes);

// Sounds and textures that objects use travel beside them in a file. Answers their names, and adds the textures.
QSet<QString> GatherHeldFiles(const CDrawObjList &objects, CSoundMng &files);
void HandOutHeldFiles(CDrawObj &object, const CSoundMng &files); // when it was read

// The body of a page in a board file: its settings, then its objects. Of a damaged body the page keeps the objects
// that could be read; false: not even the settings. The archive tells the fault.
bool ReadPage(CArchive &ar, CDrawDoc &page, EQUIPPLANINFO &plan);
void WritePage(CArchive &ar, const CDrawDoc &page, const EQUIPPLANINFO &plan); // changes nothing
