#pragma once

#include "platform/Progress.h"
#include "platform/Result.h"

#include <QList>
#include <QString>
#include <QTemporaryDir>

#include <functional>
#include <memory>

class CDrawDoc;
class CMultiDoc;
class QWidget;
struct CEnviron;

struct ExportOptions
{
    double dpi = 150;
    int quality = 93;      // of JPEG
    bool lossless = false; // pictures in a PDF
};

// All pages as one vector PDF; resolution and quality are those of the pictures in it.
Result<> ExportPdf(const QList<const CDrawDoc *> &pages, const QString &path, const ExportOptions &options,
                   const Progress &progress = {});
// One page, by the extension: bmp, jpg, png, tif, kvc, emf.
Result<> ExportImage(const CDrawDoc &page, const QString &path, const ExportOptions &options,
                     const Progress &progress = {});
// Each page to a file of its own, which carries its name. All or none: on a full disk, or when the user stops, the
// pictures that were there stay.
Result<> ExportPagesAsImages(const QList<const CDrawDoc *> &pages, const QString &path, const ExportOptions &options,
                             const Progress &progress = {});
// Work on several pages at once, each on a copy that belongs to the worker. The first failure ends it.
using PageCopy = std::shared_ptr<const CDrawDoc>;
using PageWork = std::function<Result<>(const PageCopy &page, int index)>;
Result<> OnAllCores(const QList<const CDrawDoc *> &pages, const PageWork &work, const Progress &progress = {});
// Where several files are made that belong together, beside the place that they will have. Also clears away what
// exports that were cut off have left there.
class UnfinishedFolder : public QTemporaryDir
{
public:
    explicit UnfinishedFolder(const QString &place);
};
// The pages' names as parts of file names, each only once.
QStringList PageTitles(const QList<const CDrawDoc *> &pages);
// The files that such an export writes. Numbers keep them in the order of the pages where their names do not.
QStringList PageFileNames(const QList<const CDrawDoc *> &pages, const QString &path);

// Asks for the file, the resolution and the pages. The dialog starts with what was chosen last and remembers it.
// Answers what was done, for the status bar; "" for nothing.
QString ExportWithDialog(const CMultiDoc &board, const CDrawDoc *current, bool pdfOnly, CEnviron &remembered,
                         QWidget *parent);
