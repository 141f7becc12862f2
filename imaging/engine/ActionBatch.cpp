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
    QStringList lost;
    const FormatElement *format = m_engine.plugins.formats().forSaving(file);
    if (format && lossOf(*format, m_images.GetImageState(image)).transparency)
        lost += InLanguage(u"透明な部分は白になりました。", u"What was transparent is white now.");
    const auto info = picture::probe(file);
    const bool prints = info && (info->kind == PictureKind::Jpeg || info->kind == PictureKind::Tiff);
    const auto hasInks = [](const picture::PageInfo &page) {
        return page.bits >= 32 && page.bits % 32 == 0 && !page.alpha;
    };
    if (prints && std::any_of(info->pages.begin(), info->pages.end(), hasInks))
        lost += InLanguage(u"CMYKの色はRGBになりました。", u"Its CMYK colors are RGB now.");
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
             Error(ErrorCode::NotSupported, InLanguage(u"画像の一部だけが別のファイルに保存されました。",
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
    return pathOf(FreeName(name, isTaken, {u"%1 (%2)"_s}));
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

// Commands of menus work on the image in front, and dialogs show it, so that the images of a batch have to come there.
bool CQXActionManager::needsWindows(const Action &action, QStringList &seen)
{
    if (seen.contains(action.name))
        return false;
    seen += action.name;
    for (const ActionItem &item : action.items) {
        if (!item.enabled)
            continue;
        const bool asks = item.showDialog && item.hasDialog && !m_batch->hideSettingDialogs;
        if (asks || m_engine.app().NeedsWindow(item))
            return true;
        if (item.kind != ActionItem::PlayAction)
            continue;
        const auto other = LoadAction(item.keyword);
        if (other && needsWindows(Action(*find(*other)), seen))
            return true;
    }
    return false;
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
    auto report = BatchRun(m_engine, options, *action, needsWindows(Action(*find(*action)), seen)).Run(progress);
    if (!m_engine.images.GetImageInfo(front).pageCount)
        return report;
    m_engine.images.SetActiveImage(front);
    return report;
}

} // namespace engine
