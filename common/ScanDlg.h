#pragma once

#include "platform/Result.h"

#include <QStringList>

#include <functional>
#include <optional>
#include <vector>

class QWidget;
class StatusProgress;

// Scanners, by the system's own program for them. Everything here may take minutes: not on the main thread. A device
// that does not answer is given up when goOn says no.
using GoOn = std::function<bool()>;
struct ScannerDevice
{
    QString id, name;
};
// What a device can be asked for, in its own words; the first of each list is what it uses by itself.
struct ScannerOptions
{
    QStringList modes, sources;
    int resolution = 300;
};
struct ScanRequest
{
    QString device, mode, source;
    int resolution = 300;
    QString folder, format; // "kvc", "tif", ...
    bool onePage = false;   // also from a feeder
};

bool HasScannerProgram();
QString NoScannerProgram(); // the reason why nothing can be scanned
Result<std::vector<ScannerDevice>> FindScanners(const GoOn &goOn);
Result<ScannerOptions> AskScanner(const QString &device, const GoOn &goOn);
// One page, from a feeder all that lie in it, as Img000000.kvc and so on: the first free number and those after it.
// Nothing is replaced. What was scanned before a failure or a stop is kept.
Result<QStringList> ScanPages(const ScanRequest &request, const GoOn &goOn, QString *failure = nullptr);

// "新規スキャン": asks which scanner, and how it reads; without folder and format. The window lives on while scanners
// are looked for. Nothing: none is there, which is told, or nothing is wanted.
std::optional<ScanRequest> AskForScan(QWidget *owner, StatusProgress &progress, const QString &lastDevice);
Result<QStringList> ScanBeside(StatusProgress &progress, const ScanRequest &request, QString *failure = nullptr);
