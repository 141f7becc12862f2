#pragma once

#include "albumdb/Types.h"

#include <array>

// The library as a whole. Every function of it gives its result or an Error, whose code is the number of the
// message for the user; databases are used from the thread that opened them.

Result<> kvDBase2Startup(); // a second call does nothing

// The library's version: its first, second and fourth number.
QString DB2_GetDB2Version(std::array<int, 4> *numbers = nullptr);
