#pragma once

#include "album/cabinet/DropRecords.h"

namespace album {

// The files of a folder that albums can hold, with what a list beside them (*.csv, *.tsv) says about their products:
// one column names the files, the others are their data. The first line with such a column names all of them. Files
// that the list leaves out come last. Runs on any thread.
std::vector<Product> ProductsIn(const QString &folder);

} // namespace album
