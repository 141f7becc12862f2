#pragma once

#include <QString>

class CArchive;

// What a click on an object plays during a slide show.
struct CObjAction
{
    bool enabled = false;
    QString soundFile;

    void Serialize(CArchive &ar);
    bool operator==(const CObjAction &) const = default;
};
