#pragma once

#include "albumdb/Types.h"

namespace album {

class CKORDIADoc;

// What a disc takes along: all files but those in the dustbin.
struct DiscContent
{
    std::vector<ItemRecord> items;
    std::map<QString, int> albums; // files in each of the cabinet's own albums and those below it
    bool sharesFiles = false;      // some stand in several albums
};
Result<DiscContent> ContentOfDisc(CKdDatabase &db);

// Makes a folder of the cabinet's name that is to be burnt to a disc: the cabinet, and its files in a folder for each
// album. The cabinet in it finds them wherever it lies.
struct OriginalDisc
{
    QString folder;      // in which the folder is made
    bool gather = false; // files that stand in several albums once, in "ComFolder"
    // Files that came from a disc need it again. False: go on without it.
    std::function<bool(const QString &volume)> askForDisc = {};
};
QString DiscFolder(const CKORDIADoc &cabinet, const QString &folder);
struct MadeDisc
{
    QStringList failed = {}; // to be copied; the cabinet keeps their former places
    QStringList others = {}; // in the folder that are not the cabinet's: left of an earlier disc, for instance
};
Result<MadeDisc> MakeOriginalDisc(CKORDIADoc &cabinet, const OriginalDisc &disc, const Progress &progress = {});

} // namespace album
