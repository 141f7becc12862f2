#pragma once

#include "albumdb/InfoDatabases.h"

namespace album {

// The user's dictionaries and patterns, open as long as the program runs.
class InfoBases
{
public:
    Result<> Open(); // makes those that a first start lacks

    CKdDatabase &operator[](InfoDatabase which) { return m_databases[size_t(which)]; }

    QStringList InfoNames();                               // of the dictionary, in its order
    std::vector<PatternItem> Pattern(const QString &name); // the information items of a pattern, empty without one
    QStringList CategoryPattern(const QString &name);

private:
    std::array<CKdDatabase, 4> m_databases;
};

} // namespace album
