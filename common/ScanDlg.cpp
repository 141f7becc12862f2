/*
 * Finds scanners through the scanimage program, lets the user pick one and its settings, and turns
 * the scanned pages into numbered picture files. AskForScan looks for devices, shows the dialog
 * and returns a request; once folder and format are filled in, ScanBeside hands it to ScanPages.
 * Each question to a device goes through run, which waits for the program and keeps asking goOn.
 * In the dialog and its helpers goOn reads a LongWork, so a stop by the user reaches the program.
 */
#include "common/ScanDlg.h"

#include "common/Dialog2.h"
#include "common/DialogParts.h"
#include "common/LongWork.h"
#include "common/Look.h"
#include "common/Messages.h"
#include "common/NumEdit.h"
#include "common/StatusProgress.h"
#include "imaging/Picture.h"
#include "platform/Folders.h"
#include "platform/Language.h"

#include <QComboBox>
#include <QDir>
#include <QFormLayout>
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

// A stop is not an error here: what the program had printed by then comes back like a finished
// answer, and callers who need to know ask goOn again. Only a program that does not start gives an
// Error.
Result<Answered> run(const QStringList &arguments, const GoOn &goOn)
{
    QProcess process;
    process.start(program, arguments);
    if (!process.waitForStarted())
        return Error(ErrorCode::NotInThisBuild, NoScannerProgram());
    while (!process.waitForFinished(betweenQuestionsMs) && process.state() != QProcess::NotRunning) {
        if (goOn())
            continue;
        process.terminate(); // lets the device go
        constexpr int patienceMs = 2000;
        if (!process.waitForFinished(patienceMs)) {
            process.kill();
            process.waitForFinished();
        }
        break;
    }
    // Without trimmed, the last line that ScanPages takes from the errors could be the empty one
    // after the final line break.
    return Answered{process.exitCode(), QString::fromUtf8(process.readAllStandardOutput()),
                    QString::fromUtf8(process.readAllStandardError()).trimmed()};
}

// "--mode Gray|Color [Gray]": the present one first.
QStringList choices(const QString &text, const QString &option)
{
    // "--mode Lineart|Gray|Color [Gray]" is captured as "Lineart|Gray|Color" and "Gray", which
    // makes Gray, Lineart, Color. A present value that is not among the choices changes nothing,
    // and a missing option gives an empty list.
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
    QStringList arguments = {u"-d"_s, request.device, u"--format=png"_s, u"--batch="_s + pages.filePath(u"%06d.png"_s)};
    if (!request.mode.isEmpty())
        arguments << u"--mode"_s << request.mode;
    if (!request.source.isEmpty())
        arguments << u"--source"_s << request.source;
    // Without a count the batch goes on until the feeder is empty. "Flatbed" or no source at all
    // means one page, "Automatic Document Feeder" all of them, unless onePage is set.
    if (request.onePage ||
        (!request.source.contains(u"feeder"_s, Qt::CaseInsensitive) && !request.source.contains(u"ADF"_s)))
        arguments << u"--batch-count=1"_s;
    arguments << u"--resolution"_s << QString::number(request.resolution);
    const Result<Answered> answer = run(arguments, goOn);
    if (!answer)
        return answer.error();
    const QStringList scanned = QDir(pages.path()).entryList({u"*.png"_s}, QDir::Files, QDir::Name);
    // run does not tell a stop from a failure, so goOn is asked again, and only when no page came
    // out.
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
        // The number only grows: with Img000000 and Img000002 taken, two pages become 1 and 3. A
        // page just saved occupies its own number, which moves the next one on.
        while (QFileInfo::exists(pathOf(number)))
            ++number;
        const Result<QImage> image = picture::decode(pages.filePath(page));
        const Result<> saved = image ? picture::save(*image, pathOf(number), {.perMetre = picture::perMetre(*image)})
                                     : image.error();
        if (saved) {
            files += pathOf(number);
        } else {
            // Pages saved before outweigh the error: they are returned as a success and only
            // failure tells of the rest, so callers have to look at it as well.
            if (files.isEmpty())
                return saved.error();
            if (failure)
                *failure = saved.error().text;
            break;
        }
    }
    return files;
}

namespace {

constexpr int fieldWidth = 260;

// Devices speak English.
QString shown(const QString &text)
{
    static const std::pair<QString, QString> words[] = {
        {u"Color"_s, u"カラー"_s},         {u"Gray"_s, u"グレースケール"_s},
        {u"Lineart"_s, u"白黒"_s},         {u"Flatbed"_s, u"原稿台"_s},
        {u"ADF"_s, u"自動原稿送り装置"_s}, {u"Automatic Document Feeder"_s, u"自動原稿送り装置"_s},
    };
    for (const auto &[foreign, own] : words)
        if (GetLanguage() == Language::Japanese && text.compare(foreign, Qt::CaseInsensitive) == 0)
            return own;
    return text;
}

// An item shows the translated word but carries the device's own, since that is what scanimage has
// to get back. A list with fewer than two values is disabled, as there is nothing to choose.
void fill(QComboBox &list, const QStringList &values)
{
    list.clear();
    for (const QString &value : values)
        list.addItem(shown(value), value);
    list.setEnabled(list.count() > 1);
}

// Asks the device for its modes and sources whenever another scanner is chosen; GetRequest reads
// the fields once the dialog is accepted.
class CTwainScan : public CDialog2
{
public:
    CTwainScan(const std::vector<ScannerDevice> &devices, const QString &chosen, QWidget *parent);

    ScanRequest GetRequest() const;

private:
    void ShowOptions();

    QComboBox *m_devices, *m_modes, *m_sources;
    CNumEdit *m_resolution;
};

// False: stopped.
bool beside(StatusProgress &progress, const QString &text, const std::function<void(const GoOn &)> &work)
{
    const StatusWork shown(progress, text, 1);
    LongWork waiting(true);
    waiting.RunBeside([&] { work([&waiting] { return !waiting.IsCancelled(); }); });
    return !waiting.IsCancelled();
}

CTwainScan::CTwainScan(const std::vector<ScannerDevice> &devices, const QString &chosen, QWidget *parent)
    : CDialog2(parent), m_devices(new QComboBox), m_modes(new QComboBox), m_sources(new QComboBox),
      m_resolution(new CNumEdit({50, 1200}, u"dpi"_s))
{
    setWindowTitle(InLanguage(u"スキャナから取り込み", u"Scan"));
    for (const ScannerDevice &device : devices)
        m_devices->addItem(device.name, device.id);
    // findData gives -1 for a scanner that is no longer there; the first one is taken then.
    m_devices->setCurrentIndex(std::max(0, m_devices->findData(chosen)));
    m_devices->setMinimumWidth(fieldWidth);
    m_resolution->SetStep(50);
    m_resolution->SetValue(300);
    auto *fields = new QFormLayout;
    fields->setHorizontalSpacing(Space::around);
    fields->addRow(InLanguage(u"スキャナ(&S):", u"&Scanner:"), m_devices);
    fields->addRow(InLanguage(u"読み取り元(&F):", u"S&ource:"), m_sources);
    fields->addRow(InLanguage(u"色(&C):", u"&Color:"), m_modes);
    fields->addRow(InLanguage(u"解像度(&D):", u"&Resolution:"), m_resolution);
    QDialogButtonBox *buttons = MakeOkCancel(this);
    buttons->button(QDialogButtonBox::Ok)->setText(InLanguage(u"読み取り", u"Scan"));
    InColumn(this, {fields, buttons});
    // Connected only after the list is filled and set, or the device would be asked while the
    // constructor still chooses. The call below asks once.
    connect(m_devices, &QComboBox::currentIndexChanged, this, &CTwainScan::ShowOptions);
    ShowOptions();
}

void CTwainScan::ShowOptions()
{
    Result<ScannerOptions> options = ScannerOptions();
    const QString device = m_devices->currentData().toString();
    LongWork work(true);
    work.RunBeside([&] { options = AskScanner(device, [&work] { return !work.IsCancelled(); }); });
    if (!options && !work.IsCancelled())
        ShowError(this, options.error());
    // After an error both lists end up empty and disabled. GetRequest then gives empty words for
    // them and ScanPages leaves these options out, so the device uses its own.
    const ScannerOptions known = options.value_or({});
    fill(*m_sources, known.sources);
    fill(*m_modes, known.modes);
    // Color goes before the device's own preference; the search is for the device's word, not the
    // translated one.
    if (const int colour = m_modes->findData(u"Color"_s); colour >= 0)
        m_modes->setCurrentIndex(colour);
}

ScanRequest CTwainScan::GetRequest() const
{
    // The order is that of ScanRequest, mode before source, though the dialog shows them the other
    // way round.
    return {m_devices->currentData().toString(),
            m_modes->currentData().toString(),
            m_sources->currentData().toString(),
            m_resolution->GetInt(),
            {},
            {}};
}

} // namespace

std::optional<ScanRequest> AskForScan(QWidget *owner, StatusProgress &progress, const QString &lastDevice)
{
    Result<std::vector<ScannerDevice>> devices = std::vector<ScannerDevice>();
    // A stop by the user ends this without a message; an error and an empty list are both told
    // below.
    if (!beside(progress, InLanguage(u"スキャナを探しています...", u"Looking for scanners..."),
                [&](const GoOn &goOn) { devices = FindScanners(goOn); }))
        return {};
    if (!devices || devices->empty()) {
        AppMessageBox(owner,
                      devices ? InLanguage(u"スキャナが見つかりません。\n電源と接続を確かめてください。",
                                           u"No scanner was found.\nCheck its power and its cable.")
                              : devices.error().text,
                      QMessageBox::Warning);
        return {};
    }
    CTwainScan dialog(*devices, lastDevice, owner);
    return dialog.exec() == QDialog::Accepted ? std::optional(dialog.GetRequest()) : std::nullopt;
}

// What was read before it was stopped is kept.
Result<QStringList> ScanBeside(StatusProgress &progress, const ScanRequest &request, QString *failure)
{
    Result<QStringList> pages = QStringList();
    // The result of beside is not needed: ScanPages says Cancelled when a stop left no page, and
    // otherwise returns the pages it has.
    beside(progress, InLanguage(u"スキャナから読み取り中...", u"Scanning..."),
           [&](const GoOn &goOn) { pages = ScanPages(request, goOn, failure); });
    return pages;
}
