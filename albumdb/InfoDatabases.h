#pragma once

#include "albumdb/Types.h"

// The user's dictionaries and patterns, four databases in one folder: InfoD.mdb (information items with the texts
// offered for them), InfoP.mdb (named sets of information items), InfoDC.mdb and InfoPC.mdb (the same of categories).
// Names come and go without the "\" that the files hold at their end.

struct DictionaryItemRecord
{
    qint64 ID = 0; // 0: new
    QString name;
    int attribute = InfoText, ItemOrder = 0;
    bool fix = false, itemUnique = false;
    QStringList contents = {};
    bool operator==(const DictionaryItemRecord &) const = default;
};

struct PatternItem
{
    QString name;
    int attribute = InfoText;
    bool fix = false;
    bool operator==(const PatternItem &) const = default;
};

struct PatternRecord
{
    qint64 ID = 0;
    QString PatternName;
    std::vector<PatternItem> items;
    bool operator==(const PatternRecord &) const = default;
};

enum class InfoDatabase { Information, InformationPatterns, Categories, CategoryPatterns };
QString InfoDatabaseName(InfoDatabase which); // "InfoD.mdb", ...

Result<> CreateInfoDatabases(const QString &folder); // with their first content; files that exist stay
Result<> FinishInfoDatabases(const QString &folder); // what a run that was cut off has made, if there is something
Result<> OpenInfoDatabase(const QString &folder, InfoDatabase which, CKdDatabase &db); // 20010: not one of them

Result<std::vector<DictionaryItemRecord>> LoadDictionary(CKdDatabase &dictionary);
Result<> SaveDictionary(CKdDatabase &dictionary, const std::vector<DictionaryItemRecord> &entries);
Result<std::vector<PatternRecord>> LoadPatterns(CKdDatabase &patterns);
Result<> SavePatterns(CKdDatabase &patterns, const std::vector<PatternRecord> &all);
Result<bool> DB2_IsInfoItemUnique(CKdDatabase &dictionary, const QString &infoName);
