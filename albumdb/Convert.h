#pragma once

#include "albumdb/Types.h"

// Cabinets and side databases of earlier versions, and those in the older file format.

enum class PriceKind { Unknown, WithTax, WithoutTax };

struct CabinetConvertOptions
{
    std::function<PriceKind()> askPrice;   // whether old single prices include tax; asked once at most, Unknown cancels
    PriceKind preset = PriceKind::Unknown; // when nobody is asked; Unknown converts no price
    bool keepFormer = true;                // a file of the former engine, beside the new one under the path + "_bak"
    std::function<void(int items)> tellLost = {}; // a damaged file lacks some rows, so many of them items
};

// Brings a cabinet to the present layout; true when it changed. Works on a copy that takes the file's place in the end.
Result<bool> DB2_ConvertCabinet(const QString &path, const CabinetConvertOptions &options = {},
                                const Progress &progress = {});
// Where to read a cabinet that nobody has saved since the former program: in a converted copy, which is kept until the
// file changes. Every other one is read where it is.
Result<QString> ReadableCabinet(const QString &path);

// One entry "<category>id,order" of the relation lists that items had before version 4.
struct OldRelation
{
    QString category;
    ItemId related{};
    int order = 0;
};
Result<OldRelation> DB2_RelationsSepa(const QString &entry);

Result<bool> DB2_ConvertInfoDB(const QString &folder, const Progress &progress = {}); // the four side databases
