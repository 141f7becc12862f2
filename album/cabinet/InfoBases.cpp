#include "album/cabinet/InfoBases.h"

#include "albumdb/Convert.h"
#include "common/ProgramTitle.h"
#include "platform/CompareKey.h"
#include "platform/Folders.h"

#include <QGuiApplication>
#include <QLockFile>
#include <QThread>

using namespace Qt::StringLiterals;

namespace album {

namespace {

constexpr int otherStartMs = 10000; // so long another program may take to make or convert them
constexpr int askAgainMs = 10;

std::vector<PatternItem> itemsOf(CKdDatabase &patterns, const QString &name)
{
    const Result<std::vector<PatternRecord>> all = LoadPatterns(patterns);
    if (all) {
        for (const PatternRecord &pattern : *all) {
            if (CompareKey(pattern.PatternName) == CompareKey(name))
                return pattern.items;
        }
    }
    return {};
}

} // namespace

Result<> InfoBases::Open()
{
    const QString folder = Folders::user();
    QDir().mkpath(folder);
    QLockFile alone(folder + u"/InfoD.start"_s); // programs may start together, on two computers or by two sessions
    for (int waited = 0; !alone.tryLock(0) && alone.error() == QLockFile::LockFailedError && waited < otherStartMs;
         waited += askAgainMs)
        QThread::msleep(askAgainMs);
    if (const Result<> finished = FinishInfoDatabases(folder); !finished)
        return finished;
    constexpr InfoDatabase all[] = {InfoDatabase::Information, InfoDatabase::InformationPatterns,
                                    InfoDatabase::Categories, InfoDatabase::CategoryPatterns};
    const auto exists = [&folder](InfoDatabase which) {
        return QFileInfo::exists(folder + u'/' + InfoDatabaseName(which));
    };
    // All four missing is a first start. Only some missing is a loss that the user should hear of.
    const auto missing = std::find_if_not(std::begin(all), std::end(all), exists);
    if (missing != std::end(all) && std::any_of(std::begin(all), std::end(all), exists))
        return Error(ErrorCode::CannotOpen,
                     u"%1が存在しないため、\n%2を起動できません。"_s.arg(InfoDatabaseName(*missing), ProgramName()));
    const Result<> opened = Answer([&] {
        if (missing != std::end(all))
            Need(CreateInfoDatabases(folder));
        Need(DB2_ConvertInfoDB(folder));
        for (const InfoDatabase which : all)
            Need(OpenInfoDatabase(folder, which, (*this)[which]));
    });
    if (opened || opened.error().source.isEmpty())
        return opened;
    return Error(opened.error().code,
                 u"%1を開けないため、\n%2を起動できません。\n%3"_s.arg(QFileInfo(opened.error().source).fileName(),
                                                                       ProgramName(), opened.error().text));
}

QStringList InfoBases::InfoNames()
{
    QStringList names;
    const Result<std::vector<DictionaryItemRecord>> items = LoadDictionary((*this)[InfoDatabase::Information]);
    if (items) {
        for (const DictionaryItemRecord &item : *items)
            names += item.name;
    }
    return names;
}

std::vector<PatternItem> InfoBases::Pattern(const QString &name)
{
    return itemsOf((*this)[InfoDatabase::InformationPatterns], name);
}

QStringList InfoBases::CategoryPattern(const QString &name)
{
    QStringList names;
    for (const PatternItem &item : itemsOf((*this)[InfoDatabase::CategoryPatterns], name))
        names += item.name;
    return names;
}

} // namespace album
