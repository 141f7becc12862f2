#pragma once

#include "editor/drawobj/DrawObj.h"

#include <QList>

// Drawing objects in their order, the front-most last. The list owns nothing: pages own their objects.
class CDrawObjList : public QList<CDrawObj *>
{
public:
    using QList::QList;

    CDrawObj *FindById(int id) const;
    CDrawObj *FindBySecondId(int id) const;              // the id it had before a paste
    CDrawObj *FindImageByTag(const QString &text) const; // whose file's path holds the text
    // The front-most shown object at a point.
    CDrawObj *ObjectAt(QPoint at, const EditHost *view = nullptr) const;
    Rect GetUnionRect() const; // with the lines

    bool Any(bool (CDrawObj::*question)() const) const;
    bool All(bool (CDrawObj::*question)() const) const; // false for an empty list
    bool AnyPrintable() const { return Any(&CDrawObj::IsPrintable); }
    bool AnyActionButton() const { return Any(&CDrawObj::IsActionButton); }
    bool AnyHidden() const; // not shown
    bool AnyHasText() const;
    bool HasSound() const { return Any(&CDrawObj::IsSoundObject); }
    bool HasMovie(bool web) const; // films from the web count only when asked for
    int CountEffectTargets() const;
    bool CanGroupSelection() const;
    bool AnyLocked() const { return Any(&CDrawObj::IsLocked); }
    bool AnyFixed() const { return Any(&CDrawObj::IsFixed); }
    bool AnyProtected() const { return Any(&CDrawObj::IsProtected); }

    void ScaleObjects(double factor) const;                             // locked ones too
    bool ApplyTextFormat(const PROPINFO &format, EditHost *view) const; // false: none of them has a text
};

// Stored lists of objects: a count, then each object with its class. What was read whole stays when the file breaks
// off.
void WriteObjects(CArchive &ar, const CDrawObjList &objects);
std::vector<std::unique_ptr<CDrawObj>> ReadObjects(CArchive &ar);
