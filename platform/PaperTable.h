#pragma once

#include <QList>
#include <QSize>
#include <QString>

// A paper, its size in 0.1 mm and its number among the papers of the printing system.
struct Paper
{
    QString name;
    QSize size;
    int id = -1;
};

// The papers that pages can have. Two sizes are the same paper when no side differs by more than a millimetre, either
// way round: printers and standards round differently.
class CPaperTable
{
public:
    static const QList<Paper> &BuiltIn();     // A1 to B6, then the user-defined one with id -1
    static int GetBuiltInPaperId(QSize size); // -1 when there is none
    static bool IsUserDefinedPaper(const QString &name);

    // The papers of a printer, the standard ones that it lacks, and last the user's own size.
    static QList<Paper> WithStandard(QList<Paper> printer);
    // The paper of a page in such a list. The size tells; the name chooses among equal ones, or says that the size is
    // the user's own.
    static int Find(const QList<Paper> &papers, const QString &name, QSize size);
    // What a page of that size may be called: the name that it has, unless that belongs to another size.
    static QString NameFor(const QString &name, QSize size);
};
