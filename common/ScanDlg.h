#pragma once

#include "common/Scanner.h"

#include <optional>

class QWidget;
class StatusProgress;

// "新規スキャン": asks which scanner, and how it reads; without folder and format. The window lives on while scanners
// are looked for. Nothing: none is there, which is told, or nothing is wanted.
std::optional<ScanRequest> AskForScan(QWidget *owner, StatusProgress &progress, const QString &lastDevice);
Result<QStringList> ScanBeside(StatusProgress &progress, const ScanRequest &request, QString *failure = nullptr);
