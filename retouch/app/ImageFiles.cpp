/*
 * Opens, saves and closes images, and keeps a stamp of each image's file so that a later save can
 * notice a change made from outside. Opening loads the file, folds it to the limits, fills in
 * missing names, notes the stamp and shows the image. Save and SaveAs write through Write, which
 * reports the outcome, and Write goes through WriteQuietly, which updates path, stamp and undo
 * state after a successful write. SaveAgain replays a recorded save and, for a batch, may call
 * WriteQuietly directly to hand back its error. Closing asks first and uses Save, so a cancelled
 * save also stops the closing.
 */
#include "retouch/app/ImageFiles.h"

#include "common/Messages.h"
#include "common/SaveError.h"
#include "common/StatusProgress.h"
#include "imaging/FileNotes.h"
#include "platform/Folders.h"
#include "platform/Paths.h"
#include "retouch/app/FOTENZAApp.h"
#include "retouch/app/MainFrame.h"
#include "retouch/canvas/FOTENZAView.h"
#include "retouch/commands/Cmd.h"
#include "retouch/dialogs/ImageListDialogs.h"
#include "retouch/dialogs/ParamDlg.h"
#include "retouch/dialogs/SaveImageDlg.h"

#include <QDir>
#include <QRegularExpression>

using namespace Qt::StringLiterals;
using namespace engine;

namespace retouch {

namespace {

// Pictures come without names for their pages and layers.
void GiveNames(Engine &engine, ImageId image)
{
    CQXImageManager &images = engine.images;
    // Pages count from 1, and a name that the file brought stays. A nameless third page gets the
    // default name for number 3.
    for (int i = 1; i <= images.GetImageInfo(image).pageCount; ++i)
        if (const PageId page = images.GetPage(image, i); images.GetPageInfo(page).name.isEmpty())
            (void)images.SetPageName(page, engine.app().DefaultName(CqxWinApp::NameKind::Page, i));
    const LayerId first = images.GetLayer(images.GetActivePage(image), 1);
    if (images.GetLayerInfo(first).name.isEmpty())
        (void)images.SetLayerName(first, engine.app().DefaultName(images.IsBackGroundLayer(first)
                                                                      ? CqxWinApp::NameKind::Background
                                                                      : CqxWinApp::NameKind::Layer));
    images.SetImageInfo(image, true);
}

// What stays behind in a file that has more than an image may hold; "" for nothing.
QString TextOfLoss(FoldFlags folded, int pages, const EngineSettings &limits)
{
    // A limit of 0 picks the other text: PagesCut takes 876 when there is a page limit and 875
    // when there is none.
    const std::pair<FoldFlag, int> lines[] = {
        {PagesCut, limits.pageLimit ? 876 : 875},      {FilmLeft, 875},  {MasksDropped, 877},
        {LayersMerged, limits.layerLimit ? 879 : 878}, {MadeWhite, 880}, {DepthReduced, 881}};
    QString told;
    // The flag is cleared in the local copy, so the loop below does not add the FilmLeft text to
    // this one. With 3 pages loaded the user reads "until page 3".
    if (folded & FilmLeft && pages > 1) { // no film, but a damaged file
        folded.setFlag(FilmLeft, false);
        told = InLanguage(u" -ファイルが壊れているため、%1 ページまで読み込みました。\n",
                          u" -Loaded until page %1 because the file is damaged.\n")
                   .arg(pages);
    }
    for (const auto &[flag, line] : lines)
        if (folded & flag)
            told += NumberedText(line).replace(u"%d"_s, QString::number(limits.pageLimit));
    // The heading goes in front only when there is something to tell, so callers can take an empty
    // text as "nothing lost".
    return told.isEmpty() ? told : NumberedText(874) + told;
}

} // namespace

ImageFiles::ImageFiles(CFOTENZAApp &app) : m_app(app), m_engine(app.GetEngine()) {}

// ---- Opening

Result<> ImageFiles::OpenFile(const QString &path)
{
    for (CFOTENZAView *view : m_app.MainFrame().GetViews())
        if (IsSameFile(m_engine.images.GetImageFilePath(view->GetImage()), path)) {
            const CQXActionManager::AllOrNothing recorded(m_engine.actions); // actions open it by its name
            CFOTENZAApp::Activate(*view);
            return {};
        }
    Result<ImageId> image = ImageId::None;
    const FileStamp stamp(path); // before: others may save meanwhile
    {
        // The block ends the progress display before a message box or the new window can come up.
        StatusWork work(m_app.MainFrame().Progress(), InLanguage(u"開いています", u"Opening"));
        image = m_engine.images.LoadImageA(path, {}, [&work](int percent) { return work.Set(percent); });
    }
    // The path is checked for a folder only after loading has failed; the loader's own error would
    // not tell the user to pick a file inside.
    if (!image)
        return QFileInfo(path).isDir()
                   ? Error(ErrorCode::NoSuchFile, InLanguage(u"フォルダは開けません。中の画像を選んでください。",
                                                             u"A folder cannot be opened. Choose images in it."))
                   : image.error();
    const Result<FoldFlags> folded = m_engine.images.FoldImageLimit(*image);
    // No window shows the image yet, so it has to be deleted here when folding fails.
    if (!folded) {
        (void)m_engine.images.DeleteImage(*image);
        return folded.error();
    }
    GiveNames(m_engine, *image);
    // The stamp is entered only now, so a failed load or fold leaves no entry behind.
    m_stamps[*image] = stamp;
    // The page count is read after folding, so the text names the pages that are really there.
    const QString loss = TextOfLoss(*folded, m_engine.images.GetImageInfo(*image).pageCount,
                                    m_engine.images.settings());
    // With an empty path, Save turns to SaveAs instead of writing over the fuller file. Only the
    // last suffix is dropped: "a.old.kvc" gives "a.old".
    if (!loss.isEmpty()) // the file keeps what it has: saving asks for another one
        m_engine.images.SetImageFile(*image, {}, QFileInfo(path).completeBaseName());
    else if (m_app.Trip().Brings(path))
        m_app.Trip().Take(*image);
    m_app.ShowImage(*image);
    if (!loss.isEmpty() && !m_engine.actions.IsBatchRunning())
        AppMessageBox(&m_app.MainFrame(), loss.trimmed());
    return {};
}

Result<> ImageFiles::Open(const QStringList &paths)
{
    const bool batch = m_engine.actions.IsBatchRunning();
    if (!batch && m_app.MainFrame().Progress().IsRunning())
        return ErrorCode::Cancelled; // dropped while something else goes on
    AppOptions &options = m_app.GetOptions();
    QStringList opened;
    Result<> all;
    for (const QString &path : paths) {
        // A batch stops at the first failure and gets the error with the path in front of its
        // text. Otherwise the user sees a message for each file that fails, the rest are still
        // opened, and the result is Cancelled even if only one failed.
        if (const Result<> open = OpenFile(path); !open && batch) {
            return Error(open.error().code,
                         path + u'\n' +
                             (open.error().text.isEmpty() ? m_app.GetErrorText(open.error().code) : open.error().text));
        } else if (!open) {
            options.recentFiles.removeAll(path);
            ShowError(&m_app.MainFrame(), open.error(), path);
            all = ErrorCode::Cancelled;
        } else if (!batch && !m_app.Trip().Brings(path)) { // nothing may lead to a file that goes away with its trip
            opened += path;
            options.AddRecentFile(QFileInfo(path).absoluteFilePath());
            options.openFolder = QFileInfo(path).absolutePath(); // also of what was dropped: others lie beside it
        }
    }
    if (!opened.isEmpty()) {
        // Only files that opened are recorded: two of three give a count of 2 with File1 and
        // File2. In a batch the list stays empty, so replaying an action does not record it again.
        ParamSet params{{}, {{u"File count"_s, ParamType::Int32, int(opened.size())}}};
        for (int i = 0; i < opened.size(); ++i)
            params.params += Param{u"File%1"_s.arg(i + 1), ParamType::Text, opened[i]};
        m_app.Record(Cmd::Open, params);
    }
    return all;
}

// ---- Saving

QString ImageFiles::TitleOf(const CFOTENZAView &view) const
{
    return m_engine.images.GetImageDocTitle(view.GetImage());
}

QString ImageFiles::Proposal(const CFOTENZAView &view) const
{
    // If the image has a file that can hold all of it, that file is proposed. Otherwise the suffix
    // changes, so "a.jpg" becomes "a.kvc" in the same folder.
    if (const QString own = m_engine.images.GetImageFilePath(view.GetImage()); !own.isEmpty())
        return Holds(own, view.GetImage()) ? own : ChangeFileExtension(own, u".kvc"_s);
    const AppOptions &options = m_app.GetOptions();
    const QString folder = QFileInfo(options.saveFolder).isDir() ? options.saveFolder : Folders::pictures();
    // The suffix of the last saved name is tried first. After saving "x.png", an image titled
    // "cat" gets "cat.png" if that format loses nothing, else "cat.kvc".
    const QString place = folder + u'/' + NameFor(view) + u'.', last = place + QFileInfo(options.saveName).suffix();
    return Holds(last, view.GetImage()) ? last : place + u"kvc"_s;
}

bool ImageFiles::Holds(const QString &path, ImageId image) const
{
    // False as well when no format is found for the path.
    const FormatElement *format = m_engine.plugins.formats().forSaving(path);
    return format && m_engine.images.GetLosses(format, image).isEmpty();
}

// A title may have what a file name cannot.
QString ImageFiles::NameFor(const CFOTENZAView &view) const
{
    // Cuts at the first colon, slash or backslash: "Tokyo: night" gives "Tokyo".
    return m_engine.images.GetImageInfo(view.GetImage()).title.section(QRegularExpression(u"[:/\\\\]"_s), 0, 0);
}

bool ImageFiles::Write(CFOTENZAView &view, const QString &path, const Format &chosen, bool asChosen)
{
    const Result<SaveKind> saved = WriteQuietly(view.GetImage(), path, chosen, asChosen);
    // The failure is handled first because *saved may be read only after a success. A Copy counts
    // as success too, but the user gets a message about it.
    if (!ShowSaveFailure(&m_app.MainFrame(), saved, path) && *saved == SaveKind::Copy)
        AppMessageBox(&m_app.MainFrame(), NumberedText(837).replace(u"%s"_s, path));
    return bool(saved);
}

Result<SaveKind> ImageFiles::WriteQuietly(ImageId image, const QString &path, const Format &chosen, bool asChosen)
{
    (void)m_engine.events.SettleTool();
    const FormatRegistry &formats = m_engine.plugins.formats();
    // A format chosen in the dialog wins over the one that the path suggests.
    const FormatElement *format = chosen.isEmpty() ? formats.forSaving(path) : formats.find(chosen);
    // The key is the Japanese name in either interface language, the same one under which
    // AskOptions stores the values. Without a stored entry the default options apply.
    SaveOptions options = format ? m_saveOptions.value(format->name.japanese) : SaveOptions();
    if (!asChosen)
        options.original = m_engine.images.GetImageFilePath(image);
    Result<SaveKind> saved = SaveKind::Same;
    {
        StatusWork work(m_app.MainFrame().Progress(), InLanguage(u"保存しています", u"Saving"));
        saved = m_engine.images.SaveImageExtOptions(image, path, chosen, options,
                                                    [&work](int percent) { return work.Set(percent); });
    }
    if (!saved)
        return saved;
    // Must be found out before SetImageFile below, which gives the image this path.
    const bool own = IsSameFile(path, m_engine.images.GetImageFilePath(image));
    // A copy written elsewhere leaves the image's own file untouched, so the old stamp still
    // describes it.
    if (*saved != SaveKind::Copy || own)
        NoteWritten(image, path);
    if (*saved == SaveKind::Copy) {
        if (own) // undo no longer leads back to what the file holds
            m_engine.undo.NotifyModifiedStateUpdate(image, false);
        return saved; // the image has more than the file: it keeps its own name and its changes
    }
    m_engine.images.SetImageFile(image, path);
    m_engine.undo.NotifyModifiedStateUpdate(image, true);
    m_app.Moved().Forget(image);
    m_engine.images.NotifyImageUpdate(image);
    return SaveKind::Same;
}

void ImageFiles::NoteWritten(ImageId image, const QString &path)
{
    // Reads the state of the file now, so call it only after the writing has finished.
    m_stamps[image] = FileStamp(path);
}

bool ImageFiles::Save(CFOTENZAView &view)
{
    const ImageId image = view.GetImage();
    const QString path = m_engine.images.GetImageFilePath(image);
    if (path.isEmpty())
        return m_app.Trip().Holds(image) ? m_app.Trip().Save() : SaveAs(view);
    // From here on each check can end the save or turn it to another name before anything is
    // written. SaveAs then proposes a name under which nothing is lost, if there is one.
    if (!Holds(path, image))
        return SaveAs(view);
    if (const QString inks = lossOfInks(path); !inks.isEmpty() && !AskBeforeLoss(&m_app.MainFrame(), inks))
        return false;
    const auto known = m_stamps.constFind(image);
    // Without a stamp there is nothing to compare, so the file is written in place without a
    // question.
    const SavePlace place = known == m_stamps.cend() ? SavePlace::Here
                                                     : ChooseSavePlace(&m_app.MainFrame(), path, *known);
    if (place != SavePlace::Here)
        return place == SavePlace::OtherName && SaveAs(view);
    if (!Write(view, path))
        return false;
    // SaveAs records itself, so the earlier returns must not record a second command.
    m_app.Record(Cmd::Save);
    return true;
}

// False: cancelled.
bool ImageFiles::AskOptions(const FormatElement &format, const QString &original)
{
    // The first use creates an empty entry. A cancelled dialog leaves the values in it as they
    // were.
    SaveOptions &last = m_saveOptions[format.name.japanese];
    QList<ParamSpec> specs = format.params;
    for (ParamSpec &spec : specs) {
        const int before = spec.key == u"quality" ? FileNotes::of(original).quality : 0;
        // A value chosen earlier wins. Otherwise quality starts at the higher of the default and
        // that of the original: 80 and 92 give 92, 90 and 75 give 90.
        spec.value = last.values.value(spec.key, std::max(spec.value.toInt(), before));
    }
    CParamDlg dialog(
        InLanguage(u"%1 の保存オプション", u"%1 Options").arg(format.name.in()),
        [&specs](const ParamSet &) { return specs; }, &m_app.MainFrame());
    if (dialog.exec() != QDialog::Accepted)
        return false;
    last.values.insert(dialog.GetValues().values());
    return true;
}

bool ImageFiles::SaveAs(CFOTENZAView &view, const QString &wanted)
{
    const ImageId image = view.GetImage();
    if (CQXSaveFileDialog::FormatsFor(m_engine, image).isEmpty()) {
        AppMessageBox(&m_app.MainFrame(), NumberedText(307), QMessageBox::Warning);
        return false;
    }
    const QString own = m_engine.images.GetImageFilePath(image);
    // The dialog calls this for a path; a text is the reason to refuse it, an empty one lets it
    // pass.
    const auto refuse = [this, &view](const QString &path) {
        const QString name = QFileInfo(path).fileName();
        if (IsWriteProtected(path))
            return NumberedText(164).replace(u"%s"_s, name);
        // Images are compared, not windows, because several windows may show the image that is
        // being saved.
        for (const CFOTENZAView *other : m_app.MainFrame().GetViews())
            if (other->GetImage() != view.GetImage() &&
                IsSameFile(m_engine.images.GetImageFilePath(other->GetImage()), path))
                return NumberedText(165).replace(u"%s"_s, name);
        // "a.jpg" became "a.jpg.png", because no such file can hold the image: the user should know.
        const FormatElement *typed = m_engine.plugins.formats().forSaving(QFileInfo(path).completeBaseName());
        const PageSnapshot page = m_engine.images.Snapshot(view.GetPage());
        return typed && page && !CQXSaveFileDialog::FormatsFor(m_engine, view.GetImage()).contains(typed)
                   ? typed->refusal(*page)
                   : QString();
    };
    CFOTENZAApp::Activate(view); // the user sees which one he names
    CQXSaveFileDialog dialog(m_engine, image, wanted.isEmpty() ? Proposal(view) : wanted, refuse, &m_app.MainFrame());
    if (dialog.exec() != QDialog::Accepted)
        return false;
    const QString path = dialog.GetPathName();
    const FormatElement *format = m_engine.plugins.formats().find(dialog.GetFormat());
    // Asked before anything is written or remembered, so cancelling here changes nothing on disk
    // or in the program's options.
    if (format && format->asks() && !AskOptions(*format, m_app.Trip().Holds(image) ? m_app.Trip().File() : own))
        return false;
    AppOptions &options = m_app.GetOptions();
    options.saveFolder = QFileInfo(path).path();
    options.saveName = QFileInfo(path).fileName();
    if (!Write(view, path, dialog.GetFormat(), true))
        return false;
    options.AddRecentFile(path);
    // The folder, format and extension are recorded, but not the file name: SaveAgain puts in the
    // name of the image it is replayed on.
    m_app.Record(Cmd::SaveAs,
                 {{},
                  {{u"Destination to save"_s, ParamType::Text, options.saveFolder},
                   {u"File type"_s, ParamType::Text, format ? format->name.in() : QString()},
                   {u"Extension"_s, ParamType::Text, u'.' + QFileInfo(path).suffix()}}},
                 true);
    return true;
}

Result<> ImageFiles::SaveAgain(const ParamSet &params, ImageId image, bool ask)
{
    CFOTENZAView *view = m_app.ViewOf(image);
    if (!view)
        return Error(EngineError::NoSuchObject);
    const QString folder = params.value(u"Destination to save"_s).toString(),
                  suffix = params.value(u"Extension"_s).toString();
    const QFileInfo own(m_engine.images.GetImageFilePath(image));
    const QString name = own.fileName().isEmpty() ? NameFor(*view) : own.completeBaseName();
    const bool batch = m_engine.actions.IsBatchRunning();
    const auto pathOf = [&](const QString &free) { return folder + u'/' + free + suffix; };
    // Only a batch looks for a free name, and a taken "a" then becomes "a" with a number in
    // brackets. Otherwise the name stays and the question of replacing is left to the dialog.
    const auto exists = [&](const QString &free) { return batch && QFileInfo::exists(pathOf(free)); };
    const QString path = folder.isEmpty() ? own.filePath() : pathOf(FreeName(name, exists, {u"%1 (%2)"_s}));
    if (!folder.isEmpty() && !QDir().mkpath(folder))
        return Error(ErrorCode::CannotOpen, InLanguage(u"保存先のフォルダを作成できませんでした。\n%1",
                                                       u"The folder for the file could not be made.\n%1")
                                                .arg(QDir::toNativeSeparators(folder)));
    if (ask)
        return SaveAs(*view, path) ? Result<>() : Result<>(ErrorCode::Cancelled);
    const FormatElement *format = m_engine.plugins.formats().forSaving(path);
    // The page in front may be another picture than the one that the file holds.
    const ImageState state = m_engine.images.GetImageState(image);
    // Writing back would drop the rest of the file: the image is only a part of it, or the format
    // holds one page and the image has, say, three. A batch fails here, as there is nobody to ask.
    const bool partOfOwn = QFileInfo(path) == own && format &&
                           (state.partly || (format->singlePage && state.pages.size() > 1));
    if (partOfOwn && batch)
        return onlyPartOfFile();
    // Writing without a dialog needs a format that takes the image, and a path that is either free
    // or the image's own.
    const bool unasked = !path.isEmpty() && m_engine.images.IsPossibleToSaveAs(path, image) && !partOfOwn &&
                         (!QFileInfo::exists(path) || QFileInfo(path) == own);
    const auto known = m_stamps.constFind(image);
    const bool asOpened = known == m_stamps.cend() || known->Compare(path) == FileStamp::Now::Same;
    // A batch that saves in place but finds the file changed meanwhile does not write here. It
    // goes on to Save, which asks the user.
    if (batch && (asOpened || !folder.isEmpty())) {
        const auto done = WriteQuietly(image, path); // the batch tells what failed
        if (done && state.partly)
            m_engine.actions.NotifyPartSaved();
        return done ? Result<>() : Result<>(done.error());
    }
    const bool saved = folder.isEmpty() ? Save(*view) : unasked ? Write(*view, path) : SaveAs(*view, path);
    return saved ? Result<>() : Result<>(ErrorCode::Cancelled);
}

// ---- Closing

bool ImageFiles::MayClose(CFOTENZAView &view)
{
    const ImageId image = view.GetImage();
    (void)m_engine.events.SettleTool();
    if (!IsUnsaved(image))
        return true;
    CFOTENZAApp::Activate(view);
    const Reply save = AskToSave(&m_app.MainFrame(), TitleOf(view));
    // Yes closes only if the save succeeds, No closes without saving, and any other reply keeps
    // the window.
    return save == Reply::Yes ? Save(view) : save == Reply::No;
}

// That of a board has a question of its own when the program ends.
bool ImageFiles::IsUnsaved(ImageId image) const
{
    const bool ofBoard = m_app.Trip().Holds(image) && m_engine.images.GetImageFilePath(image).isEmpty();
    return m_engine.undo.IsModified(image) && !ofBoard;
}

// Asks once about all images that have changed.
bool ImageFiles::MayCloseAll()
{
    (void)m_engine.events.SettleTool();
    // Both lists are filled in step, because the dialog answers with positions that index the
    // changed views.
    QList<CFOTENZAView *> changed;
    QStringList titles;
    for (const ImageId image : m_app.GetOpenImages())
        if (IsUnsaved(image)) {
            changed += m_app.ViewOf(image);
            titles += TitleOf(*changed.last());
        }
    if (changed.size() == 1 && !MayClose(*changed.first()))
        return false;
    if (changed.size() > 1) {
        CCloseAllDocDlg dialog(titles, &m_app.MainFrame());
        if (dialog.exec() != QDialog::Accepted)
            return false;
        // The first save that fails or is cancelled stops the closing; images saved before it stay
        // saved.
        for (const int i : dialog.GetSaved())
            if (!Save(*changed[i]))
                return false;
    }
    // What went into an image that nobody saved is where it was before, and asked for there.
    const QList<CFOTENZAView *> back = m_app.Moved().BringBack();
    return std::ranges::all_of(back, [this](CFOTENZAView *view) { return MayClose(*view); });
}

} // namespace retouch
