#pragma once

#include "imaging/engine/State.h"

namespace engine {

class FormatRegistry;

// A format that reads or writes files: a plug-in and its element, or nothing for "by extension".
struct Format
{
    QString plugin;
    int element = 0;
    bool isEmpty() const { return plugin.isEmpty(); }
    bool operator==(const Format &) const = default;
};

enum class SaveKind { Same = 0, Copy = 2 }; // whether the file now is the document

struct SaveOptions
{
    QVariantMap values;    // the format's own parameters: "quality", "compression"
    QString original = {}; // whose quality a JPEG keeps, if it was higher
};

// Pictures as files, without a document: for backups, batches and thumbnails beside the user's work. Both run on any
// thread; while they work, progress is asked about every 30 ms.

// What a file shows, the first page ready and the others as far as their heads. CQXImageManager::AdoptImage opens it.
Result<ImageState> readImage(const FormatRegistry &formats, const QString &path, const Format &format = {},
                             const Progress &progress = {}, const SaveOptions &options = {});
// The image is what CQXImageManager::GetImageState gives. Formats of a single page take that of the given number.
Result<SaveKind> writeImage(const FormatRegistry &formats, const ImageState &image, int page, const QString &path,
                            const Format &format = {}, const SaveOptions &options = {}, const Progress &progress = {});
// Why a batch does not replace a file: it has pictures that were not read, or cannot hold pages that were added.
Error onlyPartOfFile();

// Reads the rest of a page whose head alone is known. Its layers and masks are numbered until a manager names them.
Result<> loadBody(Page &page, const Progress &progress);

} // namespace engine
