#pragma once

#include <QStringList>

class CArchive;

// What a template says about an object: entry 2 its slot, entry 3 the caption of the empty frame.
struct CObjTemplateInfo
{
    QStringList values;

    QString GetValueAt(int i) const { return i >= 0 && i < values.size() ? values[i] : QString(); }
    int GetSlot() const; // -1: the object fills no slot
    QString GetCaption() const { return GetValueAt(3); }
    void Serialize(CArchive &ar);
    bool operator==(const CObjTemplateInfo &) const = default;
};
