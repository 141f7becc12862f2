/*
 * Drives the scanimage program to list scanners, ask one for its modes and sources, and scan pages
 * into numbered files. The public functions build arguments, let run start the program and wait,
 * and read its text or the pages it left in a temporary folder. They block until the program ends
 * or goOn says no, and they share no state, so each call starts a process of its own.
 */
#include "common/Scanner.h"

#include "imaging/Picture.h"
#include "platform/Folders.h"
#include "platform/Language.h"

#include <QDir>
#include <QProcess>
#include <QRegularExpression>
#include <QStandardPaths>
#include <QTemporaryDir>

using namespace Qt::StringLiterals;

namespace {

const QString program = u"scanimage"_s;
constexpr int betweenQuestionsMs = 50;

struct Answered
{
    int code;
    QString output, errors;
};

Result<Answered> run(const QStringList &arguments, const GoOn &goOn)
{
    QProcess process;
    process.start(program, arguments);
    if (!process.waitForStarted())
        return Error(ErrorCode::NotInThisBuild, NoScannerProgram());
    // waitForFinished also says false for a process that has already ended, so without the state
    // the loop might not end.
    while (!process.waitForFinished(betweenQuestionsMs) && process.state() != QProcess::NotRunning) {
        if (goOn())
            continue;
        process.terminate(); // lets the device go
        constexpr int patienceMs = 2000;
        // The program gets two seconds to end by itself before it is killed, so that a hanging
        // device cannot hold the caller for good.
        if (!process.waitForFinished(patienceMs)) {
            process.kill();
            process.waitForFinished();
        }
        break;
    }
    return Answered{process.exitCode(), QString::fromUtf8(process.readAllStandardOutput()),
                    QString::fromUtf8(process.readAllStandardError()).trimmed()};
}

// "--mode Gray|Color [Gray]": the present one first.
QStringList choices(const QString &text, const QString &option)
{
    // "--source Flatbed|ADF [ADF]" gives ADF, Flatbed. Without a match both captures are empty,
    // and so is the list.
    const QRegularExpression line(u"--%1 ([^\\[\\n]+) \\[([^\\]]+)\\]"_s.arg(option));
    const QRegularExpressionMatch found = line.match(text);
    QStringList all = found.captured(1).split(u'|', Qt::SkipEmptyParts);
    if (all.removeAll(found.captured(2)))
        all.prepend(found.captured(2));
    return all;
}

} // namespace

bool HasScannerProgram()
{
    // Looked up once per run, so a program installed meanwhile counts after the next start.
    static const bool isThere = !QStandardPaths::findExecutable(program).isEmpty();
    return isThere;
}

QString NoScannerProgram()
{
    return InLanguage(u"スキャナを使うためのプログラム（%1）がインストールされていません。",
                      u"The program for scanners (%1) is not installed.")
        .arg(program);
}

Result<std::vector<ScannerDevice>> FindScanners(const GoOn &goOn)
{
    // One line per device: its id before the first bar, maker and model after it. A further bar
    // stays in the name.
    const Result<Answered> answer = run({u"-f"_s, u"%d|%v %m%n"_s}, goOn);
    if (!answer)
        return answer.error();
    std::vector<ScannerDevice> devices;
    for (const QString &line : answer->output.split(u'\n', Qt::SkipEmptyParts))
        devices.push_back({line.section(u'|', 0, 0), line.section(u'|', 1)});
    return devices;
}

Result<ScannerOptions> AskScanner(const QString &device, const GoOn &goOn)
{
    const Result<Answered> answer = run({u"-d"_s, device, u"-A"_s}, goOn);
    if (!answer)
        return answer.error();
    if (answer->code)
        return Error(ErrorCode::Other, answer->errors);
    return ScannerOptions{choices(answer->output, u"mode"_s), choices(answer->output, u"source"_s)};
}

Result<QStringList> ScanPages(const ScanRequest &request, const GoOn &goOn, QString *failure)
{
    const QTemporaryDir pages(Folders::temporary() + u"/XXXXXX"_s); // nobody else sees them, also after a crash
    // The page numbers have leading zeros, so that sorting by name below gives the order of
    // scanning.
    QStringList arguments = {u"-d"_s, request.device, u"--format=png"_s, u"--batch="_s + pages.filePath(u"%06d.png"_s)};
    if (!request.mode.isEmpty())
        arguments << u"--mode"_s << request.mode;
    if (!request.source.isEmpty())
        arguments << u"--source"_s << request.source;
    if (request.onePage ||
        (!request.source.contains(u"feeder"_s, Qt::CaseInsensitive) && !request.source.contains(u"ADF"_s)))
        arguments << u"--batch-count=1"_s;
    arguments << u"--resolution"_s << QString::number(request.resolution);
    const Result<Answered> answer = run(arguments, goOn);
    if (!answer)
        return answer.error();
    const QStringList scanned = QDir(pages.path()).entryList({u"*.png"_s}, QDir::Files, QDir::Name);
    // Asked only when there are no pages: a stop after the first page still goes on to save what
    // is there.
    if (scanned.isEmpty() && !goOn())
        return ErrorCode::Cancelled;
    if (scanned.isEmpty())
        return Error(ErrorCode::Other, InLanguage(u"読み取りに失敗しました。\n", u"Scanning failed.\n") +
                                           answer->errors.section(u'\n', -1));

    const auto pathOf = [&request](int number) {
        return QDir(request.folder).filePath(u"Img%1.%2"_s.arg(number, 6, 10, QChar(u'0')).arg(request.format));
    };
    int number = 0;
    QStringList files;
    for (const QString &page : scanned) {
        // Taken numbers are skipped, also those between free ones, so the pages of one scan need
        // not be numbered without gaps.
        while (QFileInfo::exists(pathOf(number)))
            ++number;
        const Result<QImage> image = picture::decode(pages.filePath(page));
        const Result<> saved = image ? picture::save(*image, pathOf(number), {.perMetre = picture::perMetre(*image)})
                                     : image.error();
        if (saved) {
            files += pathOf(number);
        } else {
            if (files.isEmpty())
                return saved.error();
            // The result is still a success with the pages saved so far; the remaining ones go
            // with the temporary folder.
            if (failure)
                *failure = saved.error().text;
            break;
        }
    }
    return files;
}
