/*
 * Finds the files that boards link to, though they may come from another system with other drives
 * and other case. ResolveLinkedPath sends a path through up to two maps, and MapPath swaps a
 * source prefix for destinations in the order given by mode. Both ask the disk through
 * FindLinkedFile, which remembers its answers while a LinkedFileAnswers lives on the thread. The
 * settings and the archive store the pairs as one flat row of entries, which entry() lays over
 * them.
 */
#include "platform/UnitMap.h"

#include "platform/Archive.h"
#include "platform/Paths.h"
#include "platform/Profile.h"

#include <QDir>
#include <QFileInfo>

using namespace Qt::StringLiterals;

namespace {

constexpr int entryCount = 10; // sources and destinations by turns
const QString settingsSection = u"System_Mapping"_s;

QString &entry(CUnitMap &map, int index)
{
    // Even numbers are sources and odd ones destinations: entry 5 is the destinations of pair 2.
    CUnitMap::Pair &pair = map.pairs[size_t(index / 2)];
    return index % 2 ? pair.destinations : pair.source;
}

QStringView withoutLeadingBlanks(QStringView text)
{
    // U+3000 is the full-width blank that Japanese input yields.
    while (text.startsWith(u' ') || text.startsWith(u'\u3000'))
        text = text.mid(1);
    return text;
}

// What follows the source prefix in the path; none when it does not begin with it.
std::optional<QString> restOf(const QString &path, QStringView source)
{
    // A star stands for any drive: D:\a.jpg leaves \a.jpg. A path without a drive is kept whole,
    // so a star fits every path.
    if (source.startsWith(u'*'))
        return path.size() > 1 && path[1] == u':' ? path.mid(2) : path;
    if (path.startsWith(source, Qt::CaseInsensitive))
        return path.mid(source.size());
    return {};
}

// The separators follow the system of the destination.
QString joined(QStringView destination, QString rest)
{
    if (destination.startsWith(u'/'))
        rest.replace(u'\\', u'/');
    // No separator is added between the two: /mnt/p and \a.jpg make /mnt/p/a.jpg, as the rest
    // brings its own.
    return destination.toString() + rest;
}

// The name in a folder that differs at most in case.
QString nameIn(const QString &folder, const QString &wanted)
{
    // The exact name wins, which also saves reading the folder in the usual case.
    if (QFileInfo::exists(folder + wanted))
        return wanted;
    for (const QString &name : QDir(folder).entryList(QDir::AllEntries | QDir::NoDotAndDotDot)) {
        if (name.compare(wanted, Qt::CaseInsensitive) == 0)
            return name;
    }
    return {};
}

// Points into the outermost LinkedFileAnswers of this thread, and is null when there is none. Such
// an object must therefore end on the thread that made it.
thread_local QHash<QString, QString> *answers = nullptr;

QString lookFor(const QString &path)
{
    if (QFileInfo(path).isFile())
        return path;
    // Only paths from the root are searched part by part; others must fit as they are.
    if (!path.startsWith(u'/'))
        return {};
    QString found;
    // Goes down from the root and takes the real spelling of each part: /Pics/A.jpg may be found
    // as /pics/a.jpg. The first part that is missing ends the search.
    for (const QString &part : QString(path).replace(u'\\', u'/').split(u'/', Qt::SkipEmptyParts)) {
        const QString name = nameIn(found + u'/', part);
        if (name.isEmpty())
            return {};
        found += u'/' + name;
    }
    // The last part may have turned out to be a folder, which is no answer.
    return QFileInfo(found).isFile() ? found : QString();
}

} // namespace

QString FindLinkedFile(const QString &path)
{
    if (!answers)
        return lookFor(path);
    if (const auto known = answers->constFind(path); known != answers->cend())
        return *known;
    // Misses are stored too, as empty strings, so a missing file costs one search. A file that
    // appears later goes unnoticed until the outermost LinkedFileAnswers ends.
    return *answers->insert(path, lookFor(path));
}

// Inner objects use the answers of the outer one and leave the pointer alone when they end, so a
// function may make its own without asking whether its caller has one.
LinkedFileAnswers::LinkedFileAnswers() : m_outermost(!answers)
{
    if (m_outermost)
        answers = &m_found;
}

LinkedFileAnswers::~LinkedFileAnswers()
{
    if (m_outermost)
        answers = nullptr;
}

// Gives an empty string when nothing fits, which ResolveLinkedPath takes as a sign to keep the
// path it has.
QString CUnitMap::MapPath(const QString &path) const
{
    if (mode == Off)
        return path;
    if (mode == ExistingPathFirst) {
        const QString existing = FindLinkedFile(path);
        if (!existing.isEmpty())
            return existing;
    }
    for (const Pair &pair : pairs) {
        const QStringView source = withoutLeadingBlanks(pair.source);
        // An empty source is skipped, because every path begins with an empty prefix.
        const std::optional<QString> rest = source.isEmpty() ? std::nullopt : restOf(path, source);
        if (!rest)
            continue;
        for (QStringView destination : QStringView(pair.destinations).split(u';')) {
            destination = withoutLeadingBlanks(destination);
            if (destination.isEmpty())
                continue;
            const QString candidate = joined(destination, *rest);
            // Taken without a look at the disk, so in this mode only the first filled destination
            // of a fitting pair counts.
            if (mode == Always)
                return candidate;
            const QString existing = FindLinkedFile(candidate);
            if (!existing.isEmpty())
                return existing;
        }
    }
    // ExistingPathFirst has already tried the path itself above, so only MappedFirst still has to.
    return mode == MappedFirst ? FindLinkedFile(path) : QString();
}

QString CUnitMap::ResolveLinkedPath(const QString &path, const QString &boardPath, const CUnitMap *program) const
{
    if (path.isEmpty())
        return path;
    QString result = path;
#ifdef Q_OS_WIN
    // Boards name the drive of the system that made them.
    if (!QFileInfo::exists(path) &&
        (path.startsWith("c:"_L1, Qt::CaseInsensitive) || path.startsWith("a:"_L1, Qt::CaseInsensitive)))
        result.replace(0, 2, qEnvironmentVariable("SystemDrive", u"C:"_s));
#endif
    // The program's map, which may be null, works on what this one has made of the path and not on
    // the original.
    for (const CUnitMap *map : {this, program}) {
        const QString mapped = map ? map->MapPath(result) : QString();
        if (!mapped.isEmpty())
            result = mapped;
    }
    const QString existing = FindLinkedFile(result);
    if (!existing.isEmpty())
        return existing;

    // Links into the common work folder also hold below the folder of the board.
    const auto workFolder = "\\morrel\\work\\"_L1;
    // Swapping one separator for the other keeps the length, so the place found in the copy also
    // holds in result.
    const qsizetype at = QString(result).replace(u'/', u'\\').indexOf(workFolder, 0, Qt::CaseInsensitive);
    // What follows the work folder, such as a\b.jpg, is looked for below the board's folder, as
    // /home/u/a/b.jpg for a board in /home/u.
    if (at >= 0 && !boardPath.isEmpty()) {
        const QString besideBoard = FindLinkedFile(
            joined(GetFolderPathWithSlash(boardPath), result.mid(at + workFolder.size())));
        if (!besideBoard.isEmpty())
            return besideBoard;
    }
    // Nothing was found, so the caller gets the mapped path, which may not exist.
    return result;
}

void CUnitMap::LoadSettings(const CProfile &profile)
{
    // Bounded before the cast, so that a damaged setting still gives a mode. A mode numbered above
    // ExistingPathFirst would be read back as that one, here and in Serialize.
    mode = Mode(qBound(0, profile.GetInt(settingsSection, u"Mode"_s), int(ExistingPathFirst)));
    multi = profile.GetInt(settingsSection, u"Multi"_s);
    for (int i = 0; i < entryCount; ++i)
        entry(*this, i) = profile.GetString(settingsSection, u'#' + QString::number(i));
}

void CUnitMap::SaveSettings(CProfile &profile) const
{
    profile.SetInt(settingsSection, u"Mode"_s, mode);
    profile.SetInt(settingsSection, u"Multi"_s, multi);
    profile.SetInt(settingsSection, u"#Entries"_s, entryCount);
    // entry() needs a map that it may change, and this method is const.
    CUnitMap copy = *this;
    for (int i = 0; i < entryCount; ++i)
        profile.SetString(settingsSection, u'#' + QString::number(i), entry(copy, i));
}

void CUnitMap::Serialize(CArchive &ar)
{
    constexpr int firstVersionWithMulti = 210;
    if (ar.IsStoring()) {
        // Reading below must keep this order: multi, mode, the number of entries, then the
        // entries.
        ar << quint16(multi) << quint16(mode) << quint16(entryCount);
        for (int i = 0; i < entryCount; ++i)
            ar << entry(*this, i);
        return;
    }
    *this = {};
    // Older archives lack this number, and reading it anyway would shift all that follows; multi
    // then keeps its default.
    if (ar.Version() >= firstVersionWithMulti)
        multi = ar.Get<quint16>();
    mode = Mode(std::min<int>(ar.Get<quint16>(), ExistingPathFirst));
    const int count = ar.Get<quint16>();
    // More entries than this would reach beyond the pairs. Fewer are fine: the others stay empty
    // from the reset above.
    if (count > entryCount)
        return ar.FailDamaged();
    for (int i = 0; i < count; ++i)
        ar >> entry(*this, i);
}
