#pragma once

#include "editor/drawobj/DrawObj.h"

#include <QList>

// Drawing objects in their order, the front-most last. The list owns nothing: pages own their objects.
class CDrawObjList : public QList<CDrawObj *>
{
public:
    using QList::QList;
    explicit CDrawObjList(const std::vector<std::unique_ptr<CDrawObj>> &objects)
    {
        for (const auto &object : objects)
            append(object.get());
    }

    // The front-most shown object at a point.
    CDrawObj *ObjectAt(QPoint at, const EditHost *view = nullptr) const;
    Rect GetUnionRect() const; // with the lines

    bool Any(bool (CDrawObj::*question)() const) const;
    bool All(bool (CDrawObj::*question)() const) const; // false for an empty list
    bool AnyHasText() const;
    bool AnyLocked() const { return Any(&CDrawObj::IsLocked); }
    bool AnyFixed() const { return Any(&CDrawObj::IsFixed); }
    bool AnyProtected() const { return Any(&CDrawObj::IsProtected); }

    bool ApplyTextFormat(const PROPINFO &format, EditHost *view) const; // false: none of them has a text
};

// The objects with all that belongs to them, and to that in turn, in the order of their page: what is copied, cut,
// deleted or saved together.
CDrawObjList WithAllThatBelongs(CDrawObjList objects);

// Stored lists of objects: a count, then each object with its class. What was read whole stays when the file breaks
// off.
void WriteObjects(CArchive &ar, const CDrawObjList &objects);
std::vector<std::unique_ptr<CDrawObj>> ReadObjects(CArchive &ar);
