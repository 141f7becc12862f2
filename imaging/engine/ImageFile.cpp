/*
 * Reads picture files into an ImageState and writes them back, with a FormatElement doing the work
 * for the format. Both directions first choose the element by path or by name, then run it under
 * attended, which passes it an Attendance for progress and cancelling. Reading completes the first
 * page and leaves a loader on others that need one; loadBody later uses up that loader. Writing
 * works on a copy of the state, which is fitted to the format before a QSaveFile replaces the
 * target.
 */
#include "imaging/engine/ImageFile.h"

#include "imaging/FileNotes.h"
#include "imaging/engine/Attended.h"
#include "imaging/engine/PagePixels.h"
#include "imaging/engine/formats/FormatElement.h"
#include "platform/WriteFile.h"

#include <QDir>
#include <QSaveFile>

namespace engine {

Result<> loadBody(Page &page, const Progress &progress)
{
    if (!page.loader)
        return {};
    // The loader is taken off before it runs, and is gone even if it fails. A page for which an
    // error came back therefore looks complete and must be dropped, not kept.
    const auto loader = std::exchange(page.loader, nullptr);
    Need(loader->load(page, progress));
    // A page without any masks gets a selection that is 255 everywhere, so all of it is selected.
    if (page.masks.isEmpty()) {
        LayerRef selection(new Layer);
        selection->kind = LayerKind::Mask;
        selection->mask = MaskKind::Selection;
        selection->pixels = Tiles(page.size, PixelType::Byte, 255);
        page.masks.append(selection);
    }
    // Layers and masks share one count: with two layers the first mask gets 3.
    quint32 number = 0; // as formats refer to layers: from 1, the lowest first
    for (QList<LayerRef> *list : {&page.layers, &page.masks})
        for (LayerRef &layer : *list) {
            layer->id = LayerId(++number);
            if (std::as_const(layer)->kind == LayerKind::QuickMask) // its mode lasts, and strokes are for it
                page.target = std::as_const(layer)->id;
        }
    return {};
}

// Strings are passed on as text and values of any other type as Int32.
static ParamValues valuesOf(const QList<ParamSpec> &params, const SaveOptions &options)
{
    ParamSet given;
    for (auto value = options.values.begin(); value != options.values.end(); ++value)
        given.params.append(
            {value.key(), value->typeId() == QMetaType::QString ? ParamType::Text : ParamType::Int32, value.value()});
    return ParamValues(params, given);
}

// Raises the quality to that of the original file if that is higher. Asked for 80 with an original
// of 92, it gives 92; asked for 95, it stays 95. Where the caller gave none, the parameter's own
// default is compared.
static SaveOptions keepingQuality(const QList<ParamSpec> &params, SaveOptions options)
{
    for (const ParamSpec &param : params)
        if (param.key == u"quality" && !options.original.isEmpty()) {
            QVariant &quality = options.values[param.key];
            quality = std::max(quality.isValid() ? quality.toInt() : param.value.toInt(),
                               FileNotes::of(options.original).quality);
        }
    return options;
}

static Error foreignKind(const FormatRegistry &formats)
{
    QStringList known;
    for (const FormatElement &format : formats.formats())
        if (format.canOpen())
            known += format.name.in();
    return Error(ErrorCode::NotSupported, InLanguage(u"対応していないファイル形式です。\n開ける形式： %1",
                                                     u"This kind of file is not supported.\nThese can be opened: %1")
                                              .arg(known.join(InLanguage(u"、", u", "))));
}

Result<ImageState> readImage(const FormatRegistry &formats, const QString &path, const Format &format,
                             const Progress &progress, const SaveOptions &options)
{
    if (!QFileInfo(path).isFile())
        return ErrorCode::NoSuchFile;
    const FormatElement *reader = format.isEmpty() ? formats.forOpening(path) : formats.find(format);
    // An unknown extension gets the list of kinds that can be opened. A known one without a usable
    // reader is reported as a picture that cannot be decoded.
    if (!reader || !reader->canOpen())
        return picture::kindByExtension(path) == PictureKind::Unknown ? foreignKind(formats) : ErrorCode::CannotDecode;
    return attended(progress,
                    [load = reader->load, path,
                     values = valuesOf(reader->params, options)](const Attendance &attendance) -> Result<ImageState> {
                        auto image = Need(load(path, values, attendance));
                        if (image.pages.isEmpty())
                            return Error(EngineError::NoPages);
                        // A picture that cannot be shown is not opened.
                        Need(loadBody(*image.pages.first(), attendance));
                        return image;
                    });
}

Error onlyPartOfFile()
{
    return Error(ErrorCode::NotSupported,
                 InLanguage(u"画像の一部しか残らなくなるため、元のファイルに上書きできません。",
                            u"The original file is not replaced: it would keep only a part of its pictures."));
}

Result<SaveKind> writeImage(const FormatRegistry &formats, const ImageState &image, int page, const QString &path,
                            const Format &format, const SaveOptions &options, const Progress &progress)
{
    const FormatElement *writer = format.isEmpty() ? formats.forSaving(path) : formats.find(format);
    if (!writer || !writer->canSave())
        return ErrorCode::NotSupported;
    if (image.pages.isEmpty())
        return Error(EngineError::NoPages);
    // The page number counts from 1 and is checked even for formats that store all pages and do
    // not use it.
    if (page < 1 || page > image.pages.size())
        return ErrorCode::BadArgument;
    const auto saved = attended(progress,
                                [writer = *writer, image = ImageState(image), page, path,
                                 values = valuesOf(writer->params, keepingQuality(writer->params, options))](
                                    const Attendance &attendance) mutable -> Result<SaveKind> {
                                    // What the file cannot hold is put together here; the open image stays as it is.
                                    const bool leavesPages = writer.singlePage && image.pages.size() > 1;
                                    // The other pages go before the bodies are loaded, so that no
                                    // time is spent on pages that are not written.
                                    if (leavesPages)
                                        image.pages = {image.pages.at(page - 1)};
                                    for (PageRef &each : image.pages)
                                        if (std::as_const(each)->loader)
                                            Need(loadBody(*each, attendance));
                                    // Judged while the floating part is still separate, and only
                                    // after all bodies are there.
                                    const bool loses = !lossesOf(writer, image).isEmpty();
                                    for (PageRef &each : image.pages) {
                                        if (!writer.accepts(*std::as_const(each)))
                                            return Error(ErrorCode::NotSupported, writer.refusal(*std::as_const(each)));
                                        if (std::as_const(each)->floating) // in the file, what floats lies on its layer
                                            settleFloating(*each);
                                    }
                                    // QSaveFile writes beside the target and replaces it on
                                    // commit. Every return before CommitFile thus leaves an
                                    // existing file as it was.
                                    QSaveFile file(path);
                                    if (!file.open(QIODevice::WriteOnly))
                                        return WriteFailure(file);
                                    Need(writer.save(image, file, values, attendance));
                                    // The last chance to cancel; after this the file is replaced.
                                    if (!attendance.finish())
                                        return ErrorCode::Cancelled;
                                    Need(CommitFile(file));
                                    // A three-page image saved in a single-page format is a Copy:
                                    // the file cannot stand for the whole document.
                                    return leavesPages || loses ? SaveKind::Copy : SaveKind::Same;
                                });
    // Other errors pass unchanged; this one gets the path, so that the user knows which file is
    // meant.
    if (!saved && saved.error().is(ErrorCode::CannotWrite)) // the system only says "permission denied"
        return Error(ErrorCode::CannotWrite, InLanguage(u"%1に保存できません。%2", u"%1 cannot be written. %2")
                                                 .arg(QDir::toNativeSeparators(path), saved.error().text));
    return saved;
}

} // namespace engine
