#pragma once

#include "albumdb/Convert.h"
#include "albumdb/Types.h"

#include <QStringList>

class QWidget;

namespace album {

class CKORDIADoc;

// Tells that something went well, in the middle of the window, and goes by itself. The first line may say what it is
// about.
void ShowNotice(QWidget *owner, const QString &text, const QString &about = {});

// "次のファイルは...": what happened to these files.
void TellOfFiles(QWidget *owner, const QString &what, const QStringList &files);
void TellFilesAreMissing(QWidget *owner);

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

// Cabinets of former versions know one price: whether it includes the tax. Unknown: the user closed the question.
PriceKind AskPriceKind(QWidget *owner, const QString &cabinet);

} // namespace album
