#pragma once

#include "platform/Result.h"

#include <QStringList>

#include <vector>

// Tables as text: what spreadsheets and other programs write and read.

using CsvTable = std::vector<QStringList>; // the titles first

// Cells separated by commas, semicolons or tabs: the first line with one of them tells, unless the caller does.
// Programs that don't double the quotes inside a cell are understood, too. An empty last cell counts as none.
CsvTable ParseCsv(const QString &text, QChar separator = {});
Result<CsvTable> ReadCsv(const QString &path);

// Spreadsheets put copied cells in quotes when these hold line breaks, tabs or quotes. Here each row is a line of text.
QString WithPlainCells(const QString &text);

QString ToCsvCell(const QString &text); // in quotes where it needs them
// Every cell in quotes, without breaks: for programs that read line by line.
QString ToCsvLine(const QStringList &cells);

// Spreadsheets run what begins like a formula, whoever typed it. An apostrophe in front makes it a text there, and goes
// again in ParseCsv.
QString KeptFromRunning(const QString &text);
QString ToSpreadsheetLine(const QStringList &cells); // as ToCsvLine; "-5,000" is a price
