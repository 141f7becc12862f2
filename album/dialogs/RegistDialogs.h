#pragma once

#include "albumdb/Types.h"

class QWidget;

namespace album {

class CKORDIADoc;

// What becomes of a file whose product data is that of other items already, such as their product number.
struct SameInformation
{
    enum Choice { Register, Replace, Cancel } choice = Register;
    ItemId replaced{}; // its place is the file's
};
SameInformation AskAboutSameInformation(CKORDIADoc &cabinet, const QString &file, const ItemIds &others,
                                        QWidget *owner);

// Registered products came again, with other prices or names: are those to be taken?
bool AskAboutNewContents(QWidget *owner, int items);

} // namespace album
