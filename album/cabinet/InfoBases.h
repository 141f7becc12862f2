#pragma once

#include "albumdb/InfoDatabases.h"

namespace album {

// The user's dictionaries and patterns, open as long as the program runs.
class InfoBases
{
public:
    // Makes those that are missing, and new ones in place of damaged ones. Where the folder takes nothing, this run
    // works on copies. What the user should know of it; "" after most starts.
    Result<QString> Open();

    CKdDatabase &operator[](InfoDatabase which) { return m_databases[size_t(which)]; }

    QStringList InfoNames();                               // of the dictionary, in its order
    std::vector<PatternItem> Pattern(const QString &name); // the information items of a pattern, empty without one
    QStringList CategoryPattern(const QString &name);

private:
    Result<> OpenIn(const QString &folder);

    std::array<CKdDatabase, 4> m_databases;
};

} // namespace album
