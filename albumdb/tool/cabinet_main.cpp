// cabinet: works with album cabinets from the command line.
#include "albumdb/FileInfo.h"
#include "albumdb/JetReader.h"
#include "albumdb/Repair.h"
#include "albumdb/kvDBase2.h"
#include "imaging/Picture.h"
#include "platform/Each.h"
#include "platform/Paths.h"

#include <QDir>
#include <QFileInfo>
#include <QGuiApplication>
#include <QTextStream>
#include <QtConcurrent>

using namespace Qt::StringLiterals;

namespace {

// Results go to out and complaints to err, so that a list can be redirected by itself. Both buffer
// until they are flushed, at the latest at the end of the program, so lines of the two may not
// appear in the order of writing.
QTextStream out(stdout), err(stderr);

// Returns the exit code, so that a command can end with it. 0 means done, 1 an error or something
// found wrong, 2 a wrong call.
int fail(const Error &error)
{
    err << "cabinet: " << (error.text.isEmpty() ? u"error"_s : error.text) << " (" << error.code << ")\n";
    return 1;
}

// Need() throws the error of a failed step and Answer() turns it into the Result, so the first
// failure skips the rest. The other commands work the same way.
int create(const QString &path, const QStringList &)
{
    const Result<> done = Answer([&] {
        CKdDatabase db;
        Need(DB2_DBCreate(path));
        Need(DB2_DBOpenExclude(path, db));
        Need(DB2_InVersion(db, u"cabinet"_s, u"10.0.0000"_s));
        // The root album is named after the file without its last extension: shop.2.mms gives
        // shop.2 to AlbumNameOf(). The add command puts its albums below it.
        Need(DB2_DBRegisterFO(db, AlbumNameOf(QFileInfo(path).completeBaseName())));
    });
    return done ? 0 : fail(done.error());
}

// Registers a folder tree: each folder becomes an album below the root. The pictures are read on all cores.
int add(const QString &path, const QStringList &folders)
{
    int added = 0, refused = 0;
    const Result<> done = Answer([&] {
        CKdDatabase db;
        Need(DB2_DBOpenExclude(path, db));
        const QString root = Need(RootAlbum(db)).FolderName;
        for (const QString &folder : folders) {
            const QDir top(QFileInfo(folder).absoluteFilePath());
            QStringList files = ListFilesRecursive(top.path());
            files.removeIf([](const QString &file) { return !IsImageFileExt(file); });
            // The results come in the order of files, so infos[i] belongs to files[i]. A file that
            // cannot be read leaves its error in its place and does not stop the others. All
            // reading is over before the Change() below begins.
            const auto infos = QtConcurrent::blockingMapped<QList<Result<RegistFileInfo>>>(
                files, [](const QString &file) { return FillRegistFileInfo(file); });
            // One Change() for each folder: if the third fails, the first two stay registered.
            Need(Change(db, [&] {
                for (qsizetype i = 0; i < files.size(); ++i) {
                    if (!infos[i]) {
                        err << files[i] << ": cannot be read (" << infos[i].error().code << ")\n";
                        ++refused;
                        continue;
                    }
                    QString albumPath = root + AlbumNameOf(top.dirName());
                    // For the folder /home/photos and the file /home/photos/2020/may/a.jpg this is
                    // 2020/may, and the album becomes photos\2020\may below the root. Files
                    // directly in the folder give a dot and go into photos. The root's name
                    // already ends with a backslash, so none is put before photos.
                    const QString below = top.relativeFilePath(QFileInfo(files[i]).path());
                    if (below != "."_L1) {
                        for (const QString &name : below.split(u'/'))
                            albumPath += u'\\' + AlbumNameOf(name);
                    }
                    // Asked for each file, so for all but the first of an album it has to give the
                    // id of the album that is there.
                    const FolderId album = Need(DB2_DBRegisterFO(db, albumPath));
                    // A file that this check finds is passed over and appears in neither number.
                    if (Need(DB2_CheckRegisterFile(db, *infos[i], album)))
                        continue;
                    Need(DB2_DBRegisterFI(db, album, *infos[i]));
                    ++added;
                }
            }));
        }
    });
    if (!done)
        return fail(done.error());
    out << added << " files added, " << refused << " could not be read\n";
    // The other files are registered all the same; the code only lets a script notice the refused
    // ones.
    return refused ? 1 : 0;
}

int list(const QString &path, const QStringList &albums)
{
    const Result<> done = Answer([&] {
        CKdDatabase db;
        Need(DB2_DBOpen(path, db));
        if (albums.isEmpty()) {
            for (const AlbumRecord &album : Need(DB2_TreeFromDB(db)))
                out << album.FolderName << "\t" << Need(DB2_GetThumbOrderMax(db, album.vFolderID)) << "\n";
        }
        for (const QString &album : albums) {
            const std::optional<FolderId> id = Need(DB2_getvFolderID(db, album));
            // An unknown name ends the command with an error, after the albums named before it
            // have been written out.
            if (!id)
                throw CKdException{{ErrorCode::BadArgument, album}};
            for (const ItemRecord &item : Need(DB2_GetRsobj(db, *id)))
                out << item.ThumbOrder << "\t" << DB2_getFilenameFromitemID(item) << "\t" << item.FileSize << "\n";
        }
    });
    return done ? 0 : fail(done.error());
}

int search(const QString &path, const QStringList &words)
{
    const Result<> done = Answer([&] {
        CKdDatabase db;
        Need(DB2_DBOpen(path, db));
        auto albums = Each<FolderIds>(Need(DB2_GetFolderPartALL(db, {}, AlbumScope::Live)), &AlbumRecord::vFolderID);
        // The same text is looked for in three fixed fields and in each information item: a
        // cabinet with two such items gives five conditions.
        std::vector<tagCONDITION> conditions = {{FieldKind::Filename}, {FieldKind::Spec}, {FieldKind::Comment}};
        for (const InfoItemRecord &item : Need(DB2_GetInfoItemAttr(db)))
            conditions.push_back({FieldKind::InfoText, item.InfoName});
        for (tagCONDITION &condition : conditions) {
            // The words form one value: red and chair become "red chair" in each condition.
            condition.value1 = words.join(u' ');
            condition.connector = 1;
        }
        for (const ItemId item : Need(SearchItems(db, albums, conditions)))
            out << Need(DB2_GetFolderName(db, item)) << "\t" << Need(DB2_getFilenameFromitemIDDbobj(db, item)) << "\n";
    });
    return done ? 0 : fail(done.error());
}

int check(const QString &path, const QStringList &)
{
    int faults = 0;
    // Counts while it writes, so that the end of the command knows whether anything was found.
    const auto tell = [&](const QString &fault) {
        out << fault << "\n";
        ++faults;
    };
    const Result<> done = Answer([&] {
        CKdDatabase db;
        Need(DB2_DBOpen(path, db));
        if (Need(IsCabinetDamaged(path)))
            tell(u"damaged"_s);
        for (const AlbumRecord &album : Need(DB2_GetFolderPartALL(db, {}, AlbumScope::All))) {
            int place = 0;
            for (const ItemRecord &item : Need(DB2_GetRsobj(db, album.vFolderID))) {
                // Places have to run from 1 without a gap. With 1, 2, 4, 5 the third item is told,
                // and the fourth too, since place goes on counting by one.
                if (item.ThumbOrder != ++place)
                    tell(album.FolderName + u": order"_s);
                // Files with any other drive are not looked for, so a cabinet can be called whole
                // without them having been tested.
                if (item.drive == "/"_L1 && !QFileInfo::exists(item.toText()))
                    tell(item.toText() + u": missing"_s);
            }
        }
    });
    // An error on the way must not end in this word, even if no fault was found before it.
    if (done && !faults)
        out << "whole\n";
    return done ? (faults ? 1 : 0) : fail(done.error());
}

int compact(const QString &path, const QStringList &)
{
    const Result<> done = DB2_DBCompact(path);
    return done ? 0 : fail(done.error());
}

int convert(const QString &path, const QStringList &)
{
    // Stays empty unless tellLost is called, so being told at all makes the exit code 1, whatever
    // the number.
    std::optional<int> lost;
    CabinetConvertOptions options;
    // Refers to the local variable above, so it may be called only while the conversion runs.
    options.tellLost = [&lost](int items) { lost = items; };
    const Result<bool> done = DB2_ConvertCabinet(path, options);
    if (!done)
        return fail(done.error());
    out << (*done ? "converted\n" : "nothing to convert\n");
    if (lost)
        err << "cabinet: the file is damaged, " << *lost << " items are missing\n";
    return lost ? 1 : 0;
}

int tables(const QString &path, const QStringList &target)
{
    // value(0) gives an empty string when no target was named, where at(0) would be out of range.
    const Result<> done = CopyJetTables(path, target.value(0));
    return done ? 0 : fail(done.error());
}

// The run function gets the first argument after the name as path and the others as rest, and
// returns the exit code of the program.
struct Command
{
    const char *name, *arguments, *help;
    int (*run)(const QString &path, const QStringList &rest);
};
// main() finds commands and writes the usage from this table, so a new command needs only its
// function and a row here.
constexpr Command commands[] = {
    {"create", "CABINET", "creates an empty cabinet", create},
    {"add", "CABINET FOLDER...", "registers the pictures of folders with all below them", add},
    {"list", "CABINET [ALBUM...]", "lists the albums, or the files of albums", list},
    {"search", "CABINET WORD...", "finds files by their names, texts and information", search},
    {"check", "CABINET", "tests whether the cabinet is whole and its files are there", check},
    {"compact", "CABINET", "gives back unused room", compact},
    {"convert", "CABINET", "brings a cabinet of an earlier version to the present layout", convert},
    {"tables", "FILE TARGET", "copies the tables of a file in the older format into a new database", tables},
};

} // namespace

int main(int argc, char **argv)
{
    // Has to be set before the application object exists, which chooses its platform when it is
    // made. The default needs no display, and a value that the user has set is kept.
    if (!qEnvironmentVariableIsSet("QT_QPA_PLATFORM"))
        qputenv("QT_QPA_PLATFORM", "offscreen");
    QGuiApplication app(argc, argv);
    QStringList arguments = app.arguments().mid(1);
    const QString name = arguments.isEmpty() ? QString() : arguments.takeFirst();
    for (const Command &command : commands) {
        // A known name without a path ends in the usage below, just as an unknown name does.
        if (name == QLatin1StringView(command.name) && !arguments.isEmpty()) {
            const QString path = arguments.takeFirst();
            // The library is started only once a command is sure to run, and before that command
            // opens a cabinet.
            const Result<> started = kvDBase2Startup();
            return started ? command.run(path, arguments) : fail(started.error());
        }
    }
    err << "Usage:\n";
    for (const Command &command : commands)
        err << "  cabinet " << command.name << " " << command.arguments << "\n      " << command.help << "\n";
    return 2;
}
