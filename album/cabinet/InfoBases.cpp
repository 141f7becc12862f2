/*
 * Gets the four information databases of the user ready and answers questions about names and
 * patterns from them. Open works under a lock file: it puts damaged databases aside, notes the
 * missing ones and lets OpenIn create, convert and open. When that fails, OpenIn runs again on
 * copies in the temporary folder. The lookups need a successful Open before them and give empty
 * lists when nothing can be read.
 */
#include "album/cabinet/InfoBases.h"

#include "albumdb/Convert.h"
#include "albumdb/JetReader.h"
#include "platform/CompareKey.h"
#include "platform/Each.h"
#include "platform/Folders.h"
#include "platform/Paths.h"

#include <QDir>
#include <QLockFile>
#include <QThread>

using namespace Qt::StringLiterals;

namespace album {

namespace {

constexpr int otherStartMs = 10000; // so long another program may take to make or convert them
constexpr int askAgainMs = 10;
constexpr InfoDatabase all[] = {InfoDatabase::Information, InfoDatabase::InformationPatterns, InfoDatabase::Categories,
                                InfoDatabase::CategoryPatterns};

// Of one in the older format the conversion knows.
bool isDamaged(const QString &folder, InfoDatabase which)
{
    const QString path = folder + u'/' + InfoDatabaseName(which);
    // A missing file is no damaged one, and one in the Jet format is left to the conversion in
    // OpenIn.
    if (!QFileInfo::exists(path) || IsJetFile(path))
        return false;
    constexpr int notADatabase = 17, notOneOfThem = 20010;
    CKdDatabase db;
    const Result<> read = OpenInfoDatabase(folder, which, db);
    // Other failures to open do not count as damage, so a file is not put aside because of them.
    if (!read)
        return read.error().engineCode == EngineDamaged || read.error().code == notADatabase ||
               read.error().code == notOneOfThem;
    // A database may open and still be broken further in. SQLite answers this check with "ok" or
    // with the first fault it finds.
    const Result<bool> whole = Answer([&] { return FirstValue<QString>(db, "PRAGMA quick_check(1)") == u"ok"_s; });
    return whole ? !*whole : whole.error().engineCode == EngineDamaged;
}

std::vector<PatternItem> itemsOf(CKdDatabase &patterns, const QString &name)
{
    for (const PatternRecord &pattern : LoadPatterns(patterns).value_or({})) {
        if (SameText(pattern.PatternName, name))
            return pattern.items;
    }
    return {};
}

} // namespace

Result<> InfoBases::OpenIn(const QString &folder)
{
    const auto isMissing = [&folder](InfoDatabase which) {
        return !QFileInfo::exists(folder + u'/' + InfoDatabaseName(which));
    };
    return Answer([&] {
        if (std::any_of(std::begin(all), std::end(all), isMissing))
            Need(CreateInfoDatabases(folder));
        // Conversion comes after the missing ones are made and before any is opened. The first
        // step that fails ends the rest.
        Need(DB2_ConvertInfoDB(folder));
        for (const InfoDatabase which : all)
            Need(OpenInfoDatabase(folder, which, (*this)[which]));
    });
}

Result<QString> InfoBases::Open()
{
    const QDir folder(Folders::user());
    // Programs may start together, on two computers or by two sessions.
    QLockFile alone(folder.filePath(u"InfoD.start"_s));
    // Waits at most 10000 / 10 = 1000 rounds, and only while another holds the lock; any other
    // error, such as a folder that cannot be written, ends the wait at once. After the wait it
    // goes on even without the lock.
    for (int waited = 0; !alone.tryLock(0) && alone.error() == QLockFile::LockFailedError && waited < otherStartMs;
         waited += askAgainMs)
        QThread::msleep(askAgainMs);
    (void)FinishInfoDatabases(folder.path()); // else they are made below
    QStringList told, missing;
    // FreePath keeps an earlier ".bad" file from being in the way. The message is added only once
    // the file has really been moved.
    for (const InfoDatabase which : all) {
        const QString path = folder.filePath(InfoDatabaseName(which));
        if (!QFileInfo::exists(path))
            missing += path;
        else if (const QString aside = FreePath(path + u".bad"_s);
                 isDamaged(folder.path(), which) && QFile::rename(path, aside))
            told += u"%1 が壊れているため、新しく作成しました。\n元のファイルは %2 に残してあります。"_s.arg(
                path, QFileInfo(aside).fileName());
    }
    // With 4 of 4 missing nothing is said; with 1 missing the user learns of it.
    if (missing.size() < qsizetype(std::size(all))) // else it is the first start
        for (const QString &path : missing)
            told += u"%1 が見つからないため、新しく作成しました。"_s.arg(path);
    const Result<> opened = OpenIn(folder.path());
    if (opened)
        return told.join(u"\n\n"_s);

    const QDir lent(Folders::temporary() + u"/InfoD"_s);
    lent.mkpath(u"."_s);
    for (const InfoDatabase which : all) {
        const QString name = InfoDatabaseName(which), copy = lent.filePath(name);
        // A copy takes over the permissions of its source, so one of a read-only file could not be
        // written. Damaged ones are left out.
        if (!isDamaged(folder.path(), which) && QFile::copy(folder.filePath(name), copy))
            QFile::setPermissions(copy, QFile::ReadOwner | QFile::WriteOwner);
    }
    const QString unusable = u"次の設定フォルダを使えません。\n%1"_s.arg(folder.absolutePath());
    if (!OpenIn(lent.path()))
        return Error(ErrorCode::CannotWrite, unusable);
    // A success with a warning: the program can work, but on the copies. Only when these fail as
    // well does Open give an error.
    return unusable + u"\n\n情報項目やパターンの変更は、終了すると失われます。"_s;
}

QStringList InfoBases::InfoNames()
{
    return Each<QStringList>(LoadDictionary((*this)[InfoDatabase::Information]).value_or({}),
                             &DictionaryItemRecord::name);
}

std::vector<PatternItem> InfoBases::Pattern(const QString &name)
{
    return itemsOf((*this)[InfoDatabase::InformationPatterns], name);
}

QStringList InfoBases::CategoryPattern(const QString &name)
{
    return Each<QStringList>(itemsOf((*this)[InfoDatabase::CategoryPatterns], name), &PatternItem::name);
}

} // namespace album
