#include "imaging/Picture.h"
#include "imaging/engine/ActionManager.h"
#include "imaging/engine/Engine.h"
#include "platform/CompareKey.h"
#include "platform/FileStamp.h"
#include "platform/Paths.h"

#include <QDateTime>
#include <QDir>
#include <QDirIterator>
#include <QFile>

#include <algorithm>

using namespace Qt::StringLiterals;

// One action over many pictures.

namespace engine {

namespace {

class BatchRun
{
public:
    BatchRun(Engine &engine, const BatchOptions &options, ActionId action, bool needsWindows)
        : m_engine(engine), m_images(engine.images), m_options(options), m_action(action), m_needsWindows(needsWindows),
          m_serial(std::max(1, options.serialStart.toInt()))
    {}
    Result<BatchReport> Run(const Progress &progress);

private:
    struct Job
    {
        QString file;
        ImageId image = ImageId::None; // one that the user has open
    };
    Result<> FindJobs();
    Result<> Process(const Job &job, const Progress &progress);
    Result<> Play(ImageId image, const Progress &progress);
    Result<SaveKind> Save(const Job &job, ImageId image, const Progress &progress);
    QString PathFor(const Job &job, ImageId image, const QString &ending, const QString &page);
    void Close(ImageId image);
    QString LostInPlace(const QString &file, ImageId image) const;
    void Tell(QList<BatchReport::Failure> &list, const QString &file, const Error &error);
    Error CannotOpen(const QString &path) const
    {
        const int code = int(ErrorCode::CannotOpen);
        return Error(code, m_engine.app().GetErrorText(code) + u'\n' + path);
    }

    Engine &m_engine;
    CQXImageManager &m_images;
    const BatchOptions &m_options;
    const ActionId m_action;
    const bool m_needsWindows; // for commands that work on what stands in front
    int m_serial;
    QString m_source;
    QList<Job> m_jobs;
    QFile m_log;
    BatchReport m_report;
};

Result<> BatchRun::FindJobs()
{
    if (m_options.sourceKind == BatchOptions::OpenImages) {
        for (const ImageId image : m_engine.app().GetOpenImages())
            m_jobs.append({m_images.GetImageFilePath(image), image});
        return {};
    }
    m_source = QDir(m_options.sourceFolder).canonicalPath();
    if (m_source.isEmpty())
        return ErrorCode::NoSuchFile;
    const QString target = QDir(m_options.destFolder).canonicalPath();
    QStringList files;
    QDirIterator folder(m_source, QDir::Files,
                        m_options.includeSubfolders ? QDirIterator::Subdirectories : QDirIterator::NoIteratorFlags);
    while (folder.hasNext()) {
        const QString file = folder.next();
        // What the batch writes below its own source is not read again.
        const bool output = m_options.afterProcessing == BatchOptions::SaveElsewhere && !target.isEmpty() &&
                            target != m_source && file.startsWith(target + u'/');
        const PictureKind kind = picture::kindByExtension(file);
        if (!output && (picture::kindByContent(file) != PictureKind::Unknown || kind != PictureKind::Unknown))
            files.append(file);
    }
    std::ranges::sort(files, ComesBefore);
    for (const QString &file : std::as_const(files))
        m_jobs.append({file});
    return {};
}

Result<BatchReport> BatchRun::Run(const Progress &progress)
{
    if (auto found = FindJobs(); !found)
        return found.error();
    if (m_options.afterProcessing == BatchOptions::SaveElsewhere &&
        (m_options.destFolder.isEmpty() || !QDir().mkpath(m_options.destFolder)))
        return CannotOpen(m_options.destFolder);
    if (m_options.errorMode == BatchOptions::Log) {
        m_log.setFileName(m_options.logFile);
        if (!m_log.open(QIODevice::WriteOnly)) // the user was asked whether to replace it
            return CannotOpen(m_options.logFile);
    }
    for (int i = 0; i < m_jobs.size(); ++i) {
        if (!progress(int(100 * i / m_jobs.size())))
            return ErrorCode::Cancelled;
        if (auto done = Process(m_jobs[i], partOf(progress, i, int(m_jobs.size()))); done)
            ++m_report.done;
        else if (done.error().is(ErrorCode::Cancelled))
            return done.error();
        else
            Tell(m_report.failures, m_jobs.at(i).file, done.error());
        if (!m_report.failures.isEmpty() && m_options.errorMode == BatchOptions::Stop)
            break;
    }
    return m_report;
}

// What a file has and no picture that is saved in its place.
QString BatchRun::LostInPlace(const QString &file, ImageId image) const
{
    const FormatElement *format = m_engine.plugins.formats().forSaving(file);
    QStringList lost = format ? lossesOf(*format, m_images.GetImageState(image)) : QStringList();
    if (const QString inks = lossOfInks(file); !inks.isEmpty())
        lost += inks;
    return lost.join(u' ');
}

void BatchRun::Tell(QList<BatchReport::Failure> &list, const QString &file, const Error &error)
{
    list.append({file, error});
    if (!m_log.isOpen())
        return;
    m_log.write(u"%1, %2, %3, %4\n"_s.arg(QDateTime::currentDateTime().toString(Qt::ISODate), file)
                    .arg(error.code)
                    .arg(error.text.isEmpty() ? m_engine.app().GetErrorText(error.code) : error.text)
                    .toUtf8());
    m_log.flush(); // it tells how far the batch came, whatever happens next
}

Result<> BatchRun::Process(const Job &job, const Progress &progress)
{
    const bool own = job.image == ImageId::None;
    ImageId image = job.image;
    if (own) {
        auto loaded = m_images.LoadImageA(job.file, {}, partOf(progress, 0, 3));
        if (!loaded)
            return loaded.error();
        image = *loaded;
    }
    const QString lost = LostInPlace(job.file, image);
    const FileStamp before = lost.isEmpty() ? FileStamp() : FileStamp(job.file);
    const auto tellLoss = qScopeGuard([&] {
        if (!lost.isEmpty() && before.Compare(job.file) == FileStamp::Now::Changed)
            Tell(m_report.losses, job.file, Error(ErrorCode::NotSupported, lost));
    });
    if (m_needsWindows)
        m_engine.app().OpenImageDocument(image);
    const bool wasModified = m_engine.undo.IsModified(image);
    m_images.SetActiveImage(image);
    Result<> done = Play(image, partOf(progress, 1, 3));
    bool part = m_engine.actions.TakePartSaved();
    bool whole = false; // whether its own file has all of it
    if (done && m_options.afterProcessing != BatchOptions::Nothing) {
        const auto saved = Save(job, image, partOf(progress, 2, 3));
        whole = saved && *saved == SaveKind::Same && m_options.afterProcessing == BatchOptions::SaveInPlace;
        done = saved ? Result<>() : saved.error();
        part |= saved && m_images.GetImageState(image).partly;
    }
    if (part)
        Tell(m_report.losses, job.file,
             Error(ErrorCode::NotSupported,
                   InLanguage(u"画像の一部だけを別のファイルに保存しました。元のファイルは変わりません。",
                              u"Only a part of its pictures is in the new file.")));
    if (own) {
        if (!done || m_options.closeAfterProcessing) {
            Close(image);
            return done;
        }
        if (m_images.GetImageState(image).partly) // its file has more: saving asks for another one
            m_images.SetImageFile(image, {}, QFileInfo(job.file).completeBaseName());
        if (!m_needsWindows)
            m_engine.app().OpenImageDocument(image);
        return done;
    }
    if (!done || m_options.afterProcessing == BatchOptions::Nothing)
        return done;
    // What the user had not saved before, layers above all, is not taken for saved now, unless its own file holds it.
    if (!wasModified || whole)
        m_engine.undo.NotifyModifiedStateUpdate(image, true);
    if (m_options.closeAfterProcessing)
        m_engine.app().CloseImage(image);
    return done;
}

void BatchRun::Close(ImageId image)
{
    if (m_needsWindows) {
        m_engine.undo.NotifyModifiedStateUpdate(image, true);
        if (m_engine.app().CloseImage(image))
            return;
    }
    (void)m_images.DeleteImage(image);
}

Result<> BatchRun::Play(ImageId image, const Progress &progress)
{
    const int count = m_images.GetImageInfo(image).pageCount;
    const bool several = m_options.allPages && count > 1; // a marked page takes no commands for layers and selections
    if (several) {
        QList<int> pages;
        for (int i = 1; i <= count; ++i)
            pages.append(i);
        (void)m_images.SetMPPSelectPages(image, pages, MarkMode::Set);
    }
    auto played = m_engine.actions.PlayOn(m_action, image, progress);
    if (several)
        (void)m_images.SetMPPSelectPages(image, {}, MarkMode::Set);
    return played;
}

QString BatchRun::PathFor(const Job &job, ImageId image, const QString &ending, const QString &page)
{
    const QFileInfo info(job.file);
    const QString number = QString::number(m_serial).rightJustified(m_options.serialStart.size(), u'0');
    QString name = m_options.namingMode == BatchOptions::NameAndNumber   ? m_options.fixedName + number
                   : m_options.namingMode == BatchOptions::NumberAndName ? number + m_options.fixedName
                                                                         : info.completeBaseName();
    if (name.isEmpty())
        name = m_images.GetImageDocTitle(image);
    name += page;
    const bool elsewhere = m_options.afterProcessing == BatchOptions::SaveElsewhere;
    QString folder = elsewhere ? m_options.destFolder : info.path();
    if (elsewhere && m_options.keepFolderHierarchy && !m_source.isEmpty())
        folder += u'/' + QDir(m_source).relativeFilePath(info.path());
    const auto pathOf = [&](const QString &free) { return QDir::cleanPath(folder + u'/' + free + ending); };
    if (!elsewhere && pathOf(name) == QDir::cleanPath(job.file))
        return pathOf(name); // that is what saving in place means
    const auto isTaken = [&](const QString &free) {
        const QString file = pathOf(free);
        return m_report.written.contains(file) || (!(elsewhere && m_options.overwrite) && QFile::exists(file));
    };
    const QString free = FreeName(name, isTaken, {u"%1 (%2)"_s});
    if (free != name)
        m_report.renamed += free + ending;
    return pathOf(free);
}

Result<SaveKind> BatchRun::Save(const Job &job, ImageId image, const Progress &progress)
{
    if (job.file.isEmpty() && m_options.afterProcessing == BatchOptions::SaveInPlace)
        return ErrorCode::NoSuchFile; // an open image that was never saved
    const FormatRegistry &formats = m_engine.plugins.formats();
    const FormatElement *chosen = m_options.changeFileType ? formats.find(m_options.format) : nullptr;
    const QString suffix = QFileInfo(job.file).suffix();
    const QString ending = chosen && !chosen->extensions.contains(u'.' + suffix, Qt::CaseInsensitive)
                               ? chosen->extensions.first()
                           : suffix.isEmpty() ? u".kvc"_s
                                              : u'.' + suffix;
    const FormatElement *element = chosen               ? chosen
                                   : job.file.isEmpty() ? formats.forSaving(u"a"_s + ending)
                                                        : formats.forSaving(job.file);
    const Format format = element ? formats.idOf(*element) : Format();
    // A format of a single page gets a file for each.
    const int pages = element && element->singlePage ? m_images.GetImageInfo(image).pageCount : 1;
    const ImageState state = m_images.GetImageState(image);
    if (state.pages.isEmpty())
        return Error(EngineError::NoPages); // the action has moved them to another image
    SaveKind kind = SaveKind::Same;
    for (int page = 1; page <= pages; ++page) {
        const QString path = PathFor(job, image, ending, pages > 1 ? u"_%1"_s.arg(page) : QString());
        if (state.partly && path == QDir::cleanPath(job.file))
            return onlyPartOfFile();
        if (!QDir().mkpath(QFileInfo(path).path()))
            return ErrorCode::CannotOpen;
        const auto saved = writeImage(formats, state, page, path, format, {{}, job.file},
                                      partOf(progress, page - 1, pages));
        if (!saved)
            return saved.error();
        if (*saved == SaveKind::Copy)
            kind = SaveKind::Copy;
        m_report.written.append(path);
    }
    ++m_serial;
    return kind;
}

} // namespace

// ---- What an action does with images, by hand and in a batch

QList<ActionItem> CQXActionManager::allItems(const Action &action, QStringList &seen)
{
    QList<ActionItem> items;
    if (seen.contains(action.name))
        return items;
    seen += action.name;
    for (const ActionItem &item : action.items) {
        const auto other = item.enabled && item.kind == ActionItem::PlayAction ? LoadAction(item.keyword)
                                                                               : Result<ActionId>(ActionId::None);
        if (const Action *played = other ? find(*other) : nullptr)
            items += allItems(Action(*played), seen);
        else if (item.enabled)
            items += item;
    }
    return items;
}

QString CQXActionManager::wordOf(const ActionItem &item) const
{
    return item.kind == ActionItem::MenuCommand ? m_engine.app().GetCommandKeyword(item.commandId)
           : item.kind == ActionItem::Command   ? item.keyword
                                                : QString();
}

// Whether the last step is for the image of the batch, as images come to the front and go.
bool CQXActionManager::endsOnItsImage(const QList<ActionItem> &items, bool opensItself, bool copiesItself) const
{
    QStringList open = {u"*"_s}; // "*" is that of the batch
    QString front = open.first(), last = front;
    const auto bring = [&](const QString &name) {
        if (!open.contains(name))
            open += name;
        front = name;
    };
    for (int i = 0; i < items.size(); ++i) {
        const ActionItem &item = items.at(i);
        const QString word = wordOf(item);
        if (word == u"OpenImage") {
            const QStringList files = FilesOf(item.params);
            if (!(opensItself && i == 0))
                std::ranges::for_each(files.isEmpty() ? QStringList(QString()) : files,
                                      bring); // "": whatever is chosen
        } else if (word == u"DuplicateImage" && copiesItself && front == u"*") {
            continue;
        } else if (word == u"DuplicateImage" || word == u"CreateNewImage" || word == u"PasteNewImage") {
            bring(u"new %1"_s.arg(i));
        } else if (word == u"CloseImage") {
            open.removeOne(front);
            front = open.isEmpty() ? QString() : open.last();
        } else if (word == u"CloseAll") {
            open.clear();
            front.clear();
        } else if (word == u"ChangeActiveImage") {
            if (const int count = int(open.size()); count > 0) {
                const int to = int(open.indexOf(front)) + item.params.value(u"Position"_s).toInt() % count;
                front = open.at((to % count + count) % count);
            }
        } else if (word != u"SaveAsImage" || !m_batch->ignoreSaveAsCommand) {
            last = front;
        }
    }
    return last == u"*";
}

Result<> CQXActionManager::planJob(const Action &action, ImageId image)
{
    QStringList seen;
    const QList<ActionItem> items = allItems(Action(action), seen);
    m_job = {{image}, m_engine.images.GetImages()};
    const bool mayOpen = m_batch->ignoreOpenCommand && !items.isEmpty() && wordOf(items.first()) == u"OpenImage";
    const bool mayCopy = m_batch->sourceKind == BatchOptions::Folder; // those are copies already
    for (const bool opens : {mayOpen, false})
        for (const bool copies : {mayCopy, false})
            if (endsOnItsImage(items, opens, copies)) {
                m_job.opensItself = opens;
                m_job.copiesItself = copies;
                return {};
            }
    return m_batch->afterProcessing == BatchOptions::Nothing // the action saves what it makes
               ? Result<>()
               : Error(ErrorCode::NotSupported,
                       InLanguage(u"アクションの最後の操作が、処理する画像ではなく別の画像に行われます。",
                                  u"The last step of the action is not for this picture, but for another image."));
}

void CQXActionManager::closeInBatch(ImageId image)
{
    if (m_job.images.removeAll(image) && !m_job.before.contains(image)) { // nobody else has it open
        m_engine.undo.NotifyModifiedStateUpdate(image, true);
        (void)m_engine.app().CloseImage(image);
        if (m_engine.images.GetImages().contains(image)) // it had no window
            (void)m_engine.images.DeleteImage(image);
    }
}

std::optional<Result<>> CQXActionManager::playForBatch(const ActionItem &item, bool first)
{
    const ImageId front = m_engine.images.GetActiveImage();
    NotifyBatchUses(front); // the step before may have opened it
    const QString word = wordOf(item);
    if ((word == u"OpenImage" && first && m_job.opensItself) ||
        (word == u"SaveAsImage" && m_batch->ignoreSaveAsCommand) ||
        (word == u"DuplicateImage" && m_job.copiesItself && front == m_job.images.first()))
        return Result<>();
    if (word != u"CloseImage" && word != u"CloseAll")
        return std::nullopt;
    const ImageId own = m_job.images.first(); // it closes when it is saved
    for (const ImageId image : QList(m_job.images))
        if (image != own && (image == front || word == u"CloseAll"))
            closeInBatch(image);
    m_engine.app().OpenImageDocument(m_job.images.last());
    m_engine.images.SetActiveImage(m_job.images.last());
    return Result<>();
}

void CQXActionManager::endJob()
{
    if (const BatchJob job = m_job; m_batch && m_batch->closeAfterProcessing)
        for (const ImageId image : job.images.mid(1))
            closeInBatch(image);
    m_job = {};
}

Result<BatchReport> CQXActionManager::ExecuteBatchProcess(const BatchOptions &options, const Progress &progress)
{
    const auto action = LoadAction(options.actionName);
    if (!action)
        return action.error();
    if (m_batch)
        return Error(EngineError::Busy);
    m_batch = &options;
    const auto over = qScopeGuard([this] { m_batch = nullptr; });
    QStringList seen;
    const ImageId front = m_engine.images.GetActiveImage();
    const QList<ActionItem> items = allItems(Action(*find(*action)), seen);
    // Commands of menus work on the image in front, and dialogs show it, so that the images have to come there.
    const bool needsWindows = std::ranges::any_of(items, [&](const ActionItem &item) {
        return (item.showDialog && item.hasDialog && !options.hideSettingDialogs) || m_engine.app().NeedsWindow(item);
    });
    auto report = BatchRun(m_engine, options, *action, needsWindows).Run(progress);
    if (!m_engine.images.GetImageInfo(front).pageCount)
        return report;
    m_engine.images.SetActiveImage(front);
    return report;
}

} // namespace engine
