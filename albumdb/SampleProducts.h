#pragma once

#include "albumdb/Types.h"

// The photographs of products that come with the programs, and what is known about each.
struct SampleProduct
{
    QString file;       // its whole path
    QString room, kind; // kind: "照明器具", "家具" ...
    std::vector<InfoContent> contents;
};
Result<std::vector<SampleProduct>> ReadSampleProducts();
