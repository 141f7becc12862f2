#pragma once

#include "platform/Progress.h"
#include "platform/Result.h"

#include <QList>
#include <QPageSize>

class QPainter;
class QPrinter;

struct SheetForm
{
    QPageSize paper;
    bool landscape = false;
};

// Sheets on their way to the printer, or into its PDF file. A printer sees jobs, each of sheets on one paper, and knows
// nothing of the whole. So order and copies are settled here, and nothing leaves before all of it is made.
class PrintRun
{
public:
    PrintRun(QPrinter &printer, const QList<SheetForm> &sheets);
    PrintRun(QPrinter &printer, qsizetype sheets); // all as the printer is set up

    QList<int> GetOrder() const; // in which sheets are painted; a file has each copy of them
    using Paint = std::function<Result<>(QPainter &painter, int sheet)>;
    Result<> Print(const Paint &paint, const Progress &progress = {}); // a file is replaced as a whole, or stays

private:
    bool GoesIntoFile() const;
    void SetForm(int sheet);
    Result<> PaintJob(const QList<int> &job, const Paint &paint, const std::function<bool()> &goOn);
    Result<> Send(const QStringList &files);

    QPrinter &m_printer;
    const QList<SheetForm> m_sheets;
    QList<QList<int>> m_jobs;
};
