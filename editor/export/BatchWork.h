#pragma once

#include "platform/Result.h"
#include "platform/UnitMap.h"

#include <QStringList>

#include <functional>

class QWidget;

// Work on all boards of a folder, one file after the other. What fails is told at the end and stops nothing.
struct BatchReport
{
    int done = 0;
    QStringList failed;  // path and reason
    QStringList notices; // path and what to know of a file that is done
    bool cancelled = false;
};
using BatchStep = std::function<Result<QString>(const QString &path)>; // answers what to know of it, or nothing
BatchReport RunBatch(QWidget *parent, const QString &title, const QStringList &files, const BatchStep &step);
QString ReasonOf(const Error &error); // in one line
void ShowBatchReport(QWidget *parent, const QString &title, const BatchReport &report);

// All files of a folder with one of the extensions, such as ".dmt"; sorted.
QStringList FindBoards(const QString &folder, const QStringList &extensions, bool subFolders);

// ---- The steps. None changes a damaged file, and a failure leaves the old one.

// Leads the linked files of a board to where the table says that they are.
Result<> UpdateMapping(const QString &path, const CUnitMap &map);
// A file of a folder of plans in another folder, which may be the same one: boards and templates become boards there,
// with their links beside them. Other files are copied when they are missing.
Result<> CopyPlanFile(const QString &path, const QString &source, const QString &destination);
// The first page as a 24-bit bitmap. At 100 percent a pixel is 0.1 mm.
struct BitmapSize
{
    int percent = 25;
    bool thumbnail = false; // 320 pixels wide and high instead
};
Result<QString> SaveBitmap(const QString &board, const QString &bitmap, const BitmapSize &size);
// Into the folder when one is given. The answer names linked files that are missing on the paper; "" for none.
Result<QString> PrintFile(const QString &path, const QString &pdfFolder);
