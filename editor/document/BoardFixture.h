#pragma once

#include "editor/document/MultiDoc.h"
#include "platform/WriteFile.h"

// What tests about boards begin with.

struct NewBoard : CMultiDoc
{
    NewBoard() { OnNewDocument(); }
};

inline QByteArray BytesOf(const QString &path) // none when there is no such file
{
    return ReadFile(path).value_or(QByteArray());
}

// A new object on a page.
template <class Object, class... Args>
Object *AddTo(CDrawDoc &page, const Rect &place = {}, const Args &...args)
{
    return static_cast<Object *>(page.Add(std::make_unique<Object>(place, &page, args...)));
}
