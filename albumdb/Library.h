#pragma once

#include "albumdb/Types.h"

#include <array>

// The library as a whole. Every function of it gives its result or an Error, whose code is the number of the
// message for the user; databases are used from the thread that opened them.

Result<> kvDBase2Startup(); // a second call does nothing
void kvDBase2Shutdown();

// 0 when the call succeeded.
template <class T>
int DB2_GetLastError(const Result<T> &result)
{
    return result ? 0 : result.error().code;
}

struct tagDBErrorInfo
{
    int code = 0; // EngineCode
    QString description;
    QString source;
};
template <class T>
tagDBErrorInfo DB2_GetDBExceptionStatus(const Result<T> &result)
{
    return result ? tagDBErrorInfo()
                  : tagDBErrorInfo{result.error().engineCode, result.error().text, result.error().source};
}

void DB2_SetCloseDB(CKdDatabase &db); // gives up the lock, as the destructor does

// While on, item lists of this cabinet hold only items whose CustomerFlag is set.
void DB2_SetFlgCustomer(CKdDatabase &db, bool on);
bool DB2_GetFlgCustomer(const CKdDatabase &db);

// The library's version: its first, second and fourth number.
QString DB2_GetDB2Version(std::array<int, 4> *numbers = nullptr);
