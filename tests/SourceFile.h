#pragma once

#include <QString>

// A file of the source tree, by its path from the top. No test is compiled with the folder that the tree lies in, so
// that all checkouts share what one of them has compiled.
QString SourceFile(const char *path);
