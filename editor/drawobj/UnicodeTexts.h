#pragma once

#include "editor/drawobj/SerializeData.h"

#include <QString>

// Fixed fields of stored objects hold their texts in code page 932. What has no code there stands once more, whole, in
// one block of the extension list.
enum class FixedText : quint16 {
    TextStyleFace = 1,
    SecondTextStyleFace = 2,
    MeasureFace = 3,
    GlyphFace = 4,
    GridFace = 5,
    SecondGridFace = 6,
    LinkName = 7,
    LinkComment = 8,
    InsertedText = 9,
    RoomName = 10,
};

// Before storing: keeps the text only when its field loses something.
void StoreFixedText(CSerializeDataList &list, FixedText field, const QString &text);
// After reading: the whole text, or what the field held when another program has changed that since.
QString LoadFixedText(const CSerializeDataList &list, FixedText field, const QString &fromField);
