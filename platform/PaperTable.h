#pragma once

#include <QList>
#include <QSize>
#include <QString>
#include <QStringList>

// A paper, its size in 0.1 mm and its number among the papers of the printing system.
struct Paper
{
    QString name;
    QSize size;
    int id = -1;
};

// Standard papers, and look-ups in them and in the papers that a printer offers.
class CPaperTable
{
public:
    static const QList<Paper> &BuiltIn();     // A1 to B6, then the user-defined one with id -1
    static int GetBuiltInPaperId(QSize size); // either way round; -1 when there is none
    static bool IsUserDefinedPaper(const QString &name);
    static QSize ToMillimetres(QSize size, bool swap = false);

    // In any list of papers. Sizes are equal when their whole millimetres are.
    static const Paper *FindById(const QList<Paper> &papers, int id);
    static const Paper *FindByName(const QList<Paper> &papers, const QString &name);
    static const Paper *FindBySize(const QList<Paper> &papers, QSize size, bool bothWays = true);
    // Its number there, else in the built-in table, else 256.
    static int IdOrBuiltIn(const QList<Paper> &papers, QSize size);
    // Its name there; else the name of the user-defined paper.
    static QString NameOfSize(const QList<Paper> &papers, QSize size);
};
