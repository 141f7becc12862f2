#pragma once

#include "platform/Rect.h"

#include <QMarginsF>
#include <QPageSize>
#include <QRectF>
#include <QWidget>

#include <functional>
#include <memory>
#include <optional>

class QPrinter;

// What a program adds to the print dialog, on a page of its own there.
class PrintOptions : public QWidget
{
    Q_OBJECT
public:
    using QWidget::QWidget;

signals:
    void changed(); // the size in which pages come out, too
};

// The printer and paper that the user chose for this session: print dialogs, previews and printing without a question
// all begin with them. Sizes are 0.1 mm.
namespace SessionPrinter {

// What is to be printed, as far as printer and paper depend on it.
struct Job
{
    QSize page;           // the one in front
    QString printer = {}; // that the document asks for
    bool hasPaper = true; // false: a photograph, which comes on whatever paper the printer proposes
};

bool HasPrinter();
bool Select(const QString &name);   // as if chosen in the dialog. False: there is no such printer
void Choose(QWidget *parent);       // asks for printer and paper
std::shared_ptr<void> KeepChoice(); // when it goes, what is chosen now is chosen again
QPageSize ChosenPaper();            // invalid: none

// The paper of each sheet: the one that the user chose, else that of its page, else the smallest one on which the page
// comes out largest.
class Papers
{
public:
    explicit Papers(const QPrinter &printer, const QPageSize &chosen = ChosenPaper());
    QPageSize For(const Job &job) const;

private:
    QPageSize m_chosen, m_usual;
    QList<QPageSize> m_supported;
    QSizeF m_largest; // mm, where the printer takes sheets of any size
};

struct Sheet
{
    QSizeF size;
    QMarginsF edges; // that the printer leaves white

    QRectF Printable() const { return QRectF(QPointF(), size).marginsRemoved(edges); }
};
Sheet SheetOf(const QPrinter &printer);
Sheet SetSheet(QPrinter &printer, const QPageSize &paper, bool landscape);
QString Describe(const QPageSize &paper, double scale, int pagesTogether = 1); // "A3, 100 %"

// The chosen printer, else the wanted one, else the system's, with the paper for that page; without any printer a PDF.
void Prepare(QPrinter &printer, const Job &job);

// What the user wants of this print. Pages have the numbers that the program shows.
struct Choice
{
    enum Pages { All, Odd, Even };

    QPageSize paper; // invalid: each page has its own
    bool presentPage = false;
    int first = 1, last = 1;
    Pages pages = All;
    int pagesTogether = 1; // on a sheet, where the printer makes them smaller

    bool Takes(int page) const
    {
        return page >= first && page <= last && (pages == All || (page % 2 == 1) == (pages == Odd));
    }
};
struct Question
{
    QString title, document; // the name of the job; the file that a PDF is proposed beside
    int pages = 1;           // to choose from
    bool presentPage = false;
    PrintOptions *options = nullptr;
    std::function<QString(QPrinter &printer, const Choice &choice)> describe; // paper and scale, before it prints
};
// The one way to a print dialog. Nothing when the user cancelled. The printer is ready for the page in front.
std::optional<Choice> Ask(QPrinter &printer, const Job &job, const Question &question, QWidget *parent);

// The part of a page that the printer reaches; all of it without a printer.
Rect PrintableArea(QSize page, const QString &wantedPrinter = {});

} // namespace SessionPrinter
