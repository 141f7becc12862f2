/*
 * Paints sheets into PDF files in a temporary folder and then hands these to the printer, or puts
 * the one file in the place of the target. The constructor settles the jobs, which are lists of
 * sheet numbers; Print paints one file for each, in the same order, so that a file and its job
 * share an index. While it paints, the printer's output file name is a temporary one. Send goes
 * through the finished files and repeats them where the printer can't make the copies itself.
 */
#include "common/PrintRun.h"

#include "platform/Folders.h"
#include "platform/Language.h"
#include "platform/Paths.h"
#include "platform/WriteFile.h"

#include <QFile>
#include <QLibrary>
#include <QPainter>
#include <QPrintEngine>
#include <QPrinter>
#include <QTemporaryDir>

using namespace Qt::StringLiterals;

namespace {

// Asked for after a PDF came out incomplete: with less room than this the disk counts as full,
// otherwise as not writable.
constexpr qint64 leastRoom = 1 << 16; // bytes

// What the print dialog has chosen for the printer alone: names, each with its value.
QStringList optionsOf(const QPrinter &printer)
{
    constexpr auto cupsOptions = QPrintEngine::PrintEnginePropertyKey(0xfe00); // as the toolkit's dialog keeps them
    return printer.printEngine()->property(cupsOptions).toStringList();
}

QString sidesOf(const QPrinter &printer)
{
    switch (printer.duplex()) {
    case QPrinter::DuplexNone:
        return u"one-sided"_s;
    case QPrinter::DuplexShortSide:
        return u"two-sided-short-edge"_s;
    default:
        return u"two-sided-long-edge"_s;
    }
}

// How many sheets the printer brings onto one piece of paper.
qsizetype sheetsTogether(const QPrinter &printer)
{
    const QStringList options = optionsOf(printer);
    // Names and values alternate, so the value stands one behind its name. Without the option
    // indexOf gives -1, and the text read at 0 is a name, or empty, which counts as 0 and becomes
    // 1 below. With 4 on a side and two sides, 8 sheets go together.
    const int onSide = options.value(options.indexOf(u"number-up"_s) + 1).toInt();
    return std::max(onSide, 1) * (printer.duplex() == QPrinter::DuplexNone ? 1 : 2);
}

// What comes onto one piece of paper stays in its order. The last piece, which may not be full, is a job of its own.
QList<QList<int>> backwards(const QList<int> &job, qsizetype together)
{
    // Sheets 0 to 6, two together: the rest is 1, so the jobs are {6} and {4, 5, 2, 3, 0, 1}. The
    // odd sheet in a job of its own keeps the pairs behind it from shifting.
    const qsizetype rest = job.size() % together;
    QList<QList<int>> jobs = {job.last(rest), {}};
    for (qsizetype end = job.size() - rest; end > 0; end -= together)
        jobs.last() += job.sliced(end - together, together);
    // One of the two is empty when the sheets fill their pieces exactly, or when they are fewer
    // than one piece takes.
    jobs.removeAll(QList<int>());
    return jobs;
}

// Cover sheets lie around the whole print, not around each of its jobs.
QStringList withCovers(QStringList options, bool first, bool last)
{
    // 0 means that there is no such option. From "a,b" three jobs get "a,none", "none,none" and
    // "none,b"; a single value serves as both first and last.
    const qsizetype at = options.indexOf(u"job-sheets"_s) + 1;
    if (at > 0) {
        const QStringList covers = options[at].split(u',');
        options[at] = (first ? covers.first() : u"none"_s) + u',' + (last ? covers.last() : u"none"_s);
    }
    return options;
}

// The toolkit does the same, but does not tell whether the printer took the job.
bool give(const QPrinter &printer, const QString &file, QStringList options)
{
    struct Option
    {
        const char *name, *value;
    };
    using PrintFile = int (*)(const char *printer, const char *file, const char *title, int count, const Option *);
    const auto print = reinterpret_cast<PrintFile>(QLibrary::resolve(u"cups"_s, 2, "cupsPrintFile"));
    options += {u"media"_s, printer.pageLayout().pageSize().key(), u"sides"_s, sidesOf(printer)};
    if (printer.pageLayout().orientation() == QPageLayout::Landscape)
        options += {u"landscape"_s, QString()};
    // Option merely points into these texts, so they have to live until the call below is over.
    QByteArrayList texts;
    for (const QString &text : std::as_const(options))
        texts += text.toLocal8Bit();
    QList<Option> given;
    for (qsizetype i = 0; i + 1 < texts.size(); i += 2)
        given += Option{texts[i].constData(), texts[i + 1].constData()};
    const QString name = printer.printerName().section(u'/', 0, 0); // without the user's variant of it
    // Without the library, or without this function in it, print is null and the job counts as
    // refused.
    return print && print(name.toLocal8Bit(), QFile::encodeName(file), printer.docName().toLocal8Bit(),
                          int(given.size()), given.constData());
}

QString refusedText()
{
    return InLanguage(u"印刷できませんでした。\nプリンタの電源と接続を確かめて、もう一度印刷してください。",
                      u"Printing failed.\nCheck that the printer is on and connected, then print again.");
}

bool isWhole(const QString &pdf)
{
    // A PDF ends with this mark, so one that was cut off lacks it. The end of the file is enough
    // to read.
    constexpr qint64 tail = 64;
    QFile file(pdf);
    return file.open(QIODevice::ReadOnly) && file.seek(std::max<qint64>(0, file.size() - tail)) &&
           file.readAll().contains("%%EOF");
}

} // namespace

PrintRun::PrintRun(QPrinter &printer, const QList<SheetForm> &sheets) : m_printer(printer), m_sheets(sheets)
{
    for (int i = 0; i < sheets.size(); ++i) {
        // Papers A4, A4, A3 give the jobs {0, 1} and {2}. A file stays one job whatever its papers
        // are. The test for 0 comes first, as there is no sheet before it and no job yet to add
        // to.
        if (i == 0 || (!GoesIntoFile() && sheets[i].paper != sheets[i - 1].paper))
            m_jobs += QList<int>();
        m_jobs.last() += i;
    }
    if (printer.pageOrder() == QPrinter::LastPageFirst) {
        const QList<QList<int>> jobs = std::exchange(m_jobs, {});
        // Putting later jobs in front turns their order round as well: {0, 1} and {2}, one-sided,
        // become {2} and {1, 0}. For a file 1 goes together, which leaves no rest and so still one
        // job, as the code below expects.
        for (const QList<int> &job : jobs)
            m_jobs = backwards(job, GoesIntoFile() ? 1 : sheetsTogether(printer)) + m_jobs;
    }
    if (!GoesIntoFile() || m_jobs.isEmpty())
        return;
    const QList<int> once = m_jobs.takeFirst();
    const int copies = printer.copyCount();
    QList<int> all;
    // Two copies of sheets 0 and 1 are 0, 1, 0, 1 when collated and 0, 0, 1, 1 otherwise.
    for (qsizetype i = 0; i < once.size() * copies; ++i)
        all += once[printer.collateCopies() ? i % once.size() : i / copies];
    m_jobs += all;
}

PrintRun::PrintRun(QPrinter &printer, qsizetype sheets)
    : PrintRun(printer, QList<SheetForm>(sheets, {printer.pageLayout().pageSize(),
                                                  printer.pageLayout().orientation() == QPageLayout::Landscape}))
{}

bool PrintRun::GoesIntoFile() const
{
    return !m_printer.outputFileName().isEmpty();
}

QList<int> PrintRun::GetOrder() const
{
    QList<int> order;
    for (const QList<int> &job : m_jobs)
        order += job;
    return order;
}

Result<> PrintRun::Print(const Paint &paint, const Progress &progress)
{
    const QTemporaryDir folder(Folders::temporary() + u"/XXXXXX"_s);
    if (!folder.isValid())
        return ErrorCode::CannotWrite;
    // Taken before the loop sets other names; until it is put back, GoesIntoFile would say yes for
    // a printer too.
    const QString target = m_printer.outputFileName();
    const int all = int(GetOrder().size());
    QStringList made;
    Result<> painted;
    for (int done = 0; painted && made.size() < m_jobs.size();) {
        const QList<int> &job = m_jobs[made.size()];
        made += folder.filePath(QString::number(made.size())); // without an ending, which would choose another format
        m_printer.setOutputFileName(made.last());
        painted = PaintJob(job, paint, [&] { return progress(done++, all); });
        // The file itself is looked at, even though the painter reported success.
        if (painted && !isWhole(made.last()))
            painted = HasRoomFor(folder.path(), leastRoom) ? ErrorCode::CannotWrite : ErrorCode::DiskFull;
    }
    // Also after a failure or a cancel, so that the caller gets the printer back with its own
    // target.
    m_printer.setOutputFileName(target);
    // The folder goes with its files when Print returns, so they must be handed over or copied by
    // then.
    const Result<> printed = !painted           ? painted
                             : target.isEmpty() ? Send(made)
                                                : WriteFile(target, ReadFile(made.value(0)));
    // Cancelled and DiskFull pass unchanged, and so does an error with a target file.
    const bool refused = target.isEmpty() && !printed && printed.error().is(ErrorCode::CannotWrite);
    return refused ? Error(ErrorCode::CannotWrite, refusedText()) : printed;
}

void PrintRun::SetForm(int sheet)
{
    m_printer.setPageSize(m_sheets[sheet].paper);
    m_printer.setPageOrientation(m_sheets[sheet].landscape ? QPageLayout::Landscape : QPageLayout::Portrait);
}

Result<> PrintRun::PaintJob(const QList<int> &job, const Paint &paint, const std::function<bool()> &goOn)
{
    QPainter painter;
    for (const int sheet : job) {
        if (!goOn())
            return ErrorCode::Cancelled;
        // The form has to be set before the page begins, as it holds from the next page on.
        SetForm(sheet);
        if (painter.isActive() ? !m_printer.newPage() : !painter.begin(&m_printer))
            return ErrorCode::CannotWrite;
        // Keeps pens, transforms and clips of one sheet away from the next, which uses the same
        // painter.
        painter.save();
        const Result<> painted = paint(painter, sheet);
        painter.restore();
        if (!painted)
            return painted;
    }
    return painter.end() ? Result<>() : ErrorCode::CannotWrite;
}

Result<> PrintRun::Send(const QStringList &files)
{
    const int copies = m_printer.copyCount();
    // Two files in three collated copies go out as 0, 1, 0, 1, 0, 1. Left to the printer, they
    // would come out as three of the first, then three of the second.
    const bool inSets = m_printer.collateCopies() && files.size() > 1; // else the printer repeats each job
    QStringList options = optionsOf(m_printer);
    if (copies > 1 && !inSets)
        options += {u"copies"_s, QString::number(copies), u"Collate"_s,
                    m_printer.collateCopies() ? u"True"_s : u"False"_s};
    const qsizetype jobs = files.size() * (inSets ? copies : 1);
    for (qsizetype i = 0; i < jobs; ++i) {
        const qsizetype job = i % files.size();
        // The printer still has the form of the sheet painted last, and give reads paper and
        // orientation from it.
        SetForm(m_jobs[job].last());
        if (!give(m_printer, files[job], withCovers(options, i == 0, i == jobs - 1)))
            return ErrorCode::CannotWrite;
    }
    return {};
}
