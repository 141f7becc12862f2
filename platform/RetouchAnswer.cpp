/*
 * Hands the answer over through an ini file in the user's folder, whose section and keys Write and
 * Read must keep alike.
 */
#include "platform/RetouchAnswer.h"

#include "platform/Folders.h"
#include "platform/Profile.h"
#include "platform/WriteFile.h"

#include <QFileInfo>
#include <QLockFile>

using namespace Qt::StringLiterals;

namespace {

QString place()
{
    return Folders::user(u"kvApp.ini"_s);
}

} // namespace

Result<> RetouchAnswer::Write() const
{
    const QString text = u"\ufeff[retouch]\r\nrenewal=%1\r\nname=%2\r\n"_s;
    return WriteFile(place(), text.arg(int(taken)).arg(file).toUtf8());
}

bool RetouchAnswer::IsSenderGone(const QString &file)
{
    const QString held = QFileInfo(file).path() + u".lock"_s; // by the run whose folder it is
    QLockFile lock(held);
    // 0 means that age alone never makes a lock stale, only the death of its process.
    lock.setStaleLockTime(0);
    // tryLock creates the file, so its existence is asked first; without a lock file the sender
    // doesn't count as gone.
    return QFileInfo::exists(held) && lock.tryLock(0);
}

std::optional<RetouchAnswer> RetouchAnswer::Read()
{
    CProfile answer;
    if (!answer.Load(place()))
        return {};
    return RetouchAnswer{answer.GetString(u"retouch"_s, u"name"_s), answer.GetInt(u"retouch"_s, u"renewal"_s) != 0};
}
