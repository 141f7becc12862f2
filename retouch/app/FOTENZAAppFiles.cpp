#include "common/Messages.h"
#include "common/SaveError.h"
#include "common/SessionPrinter.h"
#include "common/StatusProgress.h"
#include "common/WhenFree.h"
#include "common/commands/CommandRegistry.h"
#include "common/commands/RecentFiles.h"
#include "platform/Paths.h"
#include "platform/ProgramChannel.h"
#include "platform/RetouchAnswer.h"
#include "retouch/app/FOTENZAApp.h"
#include "retouch/app/MainFrame.h"
#include "retouch/canvas/FOTENZAView.h"
#include "retouch/commands/Cmd.h"
#include "retouch/commands/ImageCommands.h"
#include "retouch/commands/ItemNames.h"
#include "retouch/dialogs/CloseAllDocDlg.h"
#include "retouch/dialogs/FileInfoPanel.h"
#include "retouch/dialogs/NewDocDlg.h"
#include "retouch/dialogs/ParamDlg.h"
#include "retouch/dialogs/SaveImageDlg.h"
#include "retouch/dialogs/WindowsDlg.h"

#include <QFileInfo>
#include <QMdiArea>
#include <QMdiSubWindow>
#include <QMenu>
#include <QRegularExpression>
#include <QStandardPaths>

using namespace Qt::StringLiterals;
using namespace engine;

// The images of the program and their files.

namespace retouch {

namespace {

QString text(int id)
{
    return TextTable::shared().text(id);
}

// Pictures come without names for their pages and layers.
void GiveNames(Engine &engine, ImageId image)
{
    CQXImageManager &images = engine.images;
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
    const std::pair<FoldFlag, int> lines[] = {
        {PagesCut, limits.pageLimit ? 876 : 875},      {FilmLeft, 875},  {MasksDropped, 877},
        {LayersMerged, limits.layerLimit ? 879 : 878}, {MadeWhite, 880}, {DepthReduced, 881}};
    QString told;
    if (folded & FilmLeft && pages > 1) { // no film, but a damaged file
        folded.setFlag(FilmLeft, false);
        told = InLanguage(u" -ファイルが壊れているため、%1 ページまで読み込みました。\n",
                          u" -Loaded until page %1 because the file is damaged.\n")
                   .arg(pages);
    }
    for (const auto &[flag, line] : lines)
        if (folded & flag)
            told += text(line).replace(u"%d"_s, QString::number(limits.pageLimit));
    return told.isEmpty() ? told : text(874) + told;
}

Content ContentOf(const ClipboardInfo &copied)
{
    const ColorMode mode = copied.format.mode;
    return mode == ColorMode::Gray || mode == ColorMode::GrayAlpha ? Content::Gray : Content::Color;
}

} // namespace

// "すべての形式" and each format on its own.
QString OpenFilters(Engine &engine)
{
    QStringList all;
    QString each;
    for (const FormatElement &format : engine.plugins.formats().formats()) {
        if (!format.canOpen())
            continue;
        const QString patterns = u'*' + format.extensions.join(u";*"_s);
        all += patterns;
        each += format.name.in() + u'|' + patterns + u'|';
    }
    return text(146) + u'|' + all.join(u';') + u'|' + each + InLanguage(u"すべてのファイル", u"All files") +
           u"|*.*||"_s;
}

// ---- Windows and their images

CFOTENZAView *CFOTENZAApp::ViewOf(ImageId image) const
{
    for (CFOTENZAView *view : m_frame->GetViews())
        if (view->GetImage() == image)
            return view;
    return nullptr;
}

void CFOTENZAApp::Activate(CFOTENZAView &view)
{
    if (auto *window = qobject_cast<QMdiSubWindow *>(view.parentWidget()))
        window->mdiArea()->setActiveSubWindow(window);
}

QList<ImageId> CFOTENZAApp::GetOpenImages() const
{
    QList<ImageId> images;
    for (const CFOTENZAView *view : m_frame->GetViews())
        if (!images.contains(view->GetImage()))
            images += view->GetImage();
    return images;
}

bool CFOTENZAApp::HasOtherView(const CFOTENZAView &view) const
{
    const QList<CFOTENZAView *> views = m_frame->GetViews();
    return std::any_of(views.begin(), views.end(), [&](const CFOTENZAView *other) {
        return other != &view && other->GetImage() == view.GetImage();
    });
}

bool CFOTENZAApp::OpenImageDocument(ImageId image)
{
    CFOTENZAView *view = ViewOf(image);
    if (!view)
        return ShowImage(image);
    Activate(*view);
    return true;
}

bool CFOTENZAApp::CloseImage(ImageId image)
{
    while (CFOTENZAView *view = ViewOf(image)) {
        QWidget *window = view->parentWidget();
        if (!window->close())
            return false;
        delete window;
    }
    return true;
}

QString CFOTENZAApp::TitleOf(const CFOTENZAView &view) const
{
    const ImageInfo info = m_engine.images.GetImageInfo(view.GetImage());
    return info.title.isEmpty() ? QFileInfo(info.path).fileName() : info.title;
}

CFOTENZAView *CFOTENZAApp::ShowImage(ImageId image)
{
    const ImageInfo info = m_engine.images.GetImageInfo(image);
    if (info.title.isEmpty() && info.path.isEmpty())
        m_engine.images.SetImageFile(image, {}, DefaultName(NameKind::Image, ++m_newImages));
    auto *view = new CFOTENZAView(m_engine, image);
    connect(view, &CFOTENZAView::failed, this, [this](const Error &error) { ShowError(m_frame.get(), error); });
    view->SetAids({m_options.rulers, m_options.guides, m_options.snaps});
    m_frame->AddView(view);
    return view;
}

// With its number where an image has several windows.
static QString WindowTitleOf(const CFOTENZAView &view)
{
    return view.windowTitle().section(u'\u2003', 0, 0);
}

void CFOTENZAApp::ShowWindowList()
{
    QStringList titles;
    const QList<CFOTENZAView *> views = m_frame->GetViews();
    for (const CFOTENZAView *view : views)
        titles += WindowTitleOf(*view);
    CWindowsDlg dialog(titles, int(views.indexOf(m_frame->GetActiveView())), m_frame.get());
    if (dialog.exec() != QDialog::Accepted)
        return;
    const QList<int> chosen = dialog.GetChosen();
    for (const int i : chosen) {
        switch (dialog.GetWish()) {
        case CWindowsDlg::Activate:
            return Activate(*views[i]);
        case CWindowsDlg::Save:
            if (!SaveImage(*views[i]))
                return;
            break;
        case CWindowsDlg::Close:
            if (!views[i]->parentWidget()->close())
                return;
            break;
        }
    }
}

// ---- Opening

bool CFOTENZAApp::TakeCommandLine(const QStringList &words)
{
    if (IsUserBusy()) { // another start hands files over
        m_waiting += words;
        RunWhenFree(this, [this] {
            if (!m_waiting.isEmpty())
                TakeCommandLine(m_waiting.takeFirst());
        });
        return true;
    }
    QStringList files;
    enum { Open, Print, PrintTo } order = Open;
    QString printer;
    Liaison::Kind kind = Liaison::None;
    for (const QString &word : words) {
        // Existing files win over switches. One that has gone is told.
        static const QRegularExpression isSwitch(u"^(-.*|/[^/.]*|)$"_s);
        if (QFileInfo::exists(word) || !isSwitch.match(word).hasMatch()) {
            if (order == PrintTo && !files.isEmpty() && !QFileInfo::exists(word)) { // with its driver and port
                printer = printer.isEmpty() ? word : printer;
                continue;
            }
            files += word;
            if (kind != Liaison::None && m_liaison.kind == Liaison::None)
                m_liaison = {kind, word};
        } else if (const QString name = word.mid(1); name.startsWith(u"page=")) {
            m_liaison.page = name.section(u'=', 1).toInt();
        } else if (name == u"p" || name == u"pt") {
            order = name == u"p" ? Print : PrintTo;
        }
        kind = word == u"/f" ? Liaison::Linked : word == u"/b" ? Liaison::Embedded : Liaison::None;
    }
    if (order == Open || files.isEmpty()) {
        OpenFiles(files);
        return true;
    }
    if (!printer.isEmpty() && !SessionPrinter::Select(printer)) {
        AppMessageBox(m_frame.get(),
                      InLanguage(u"プリンタがありません。 [%1]", u"There is no such printer. [%1]").arg(printer));
        return false;
    }
    for (const QString &file : files)
        if (const Result<> printed = PrintFile(file); !printed)
            ShowError(m_frame.get(), printed.error(), file);
    return false;
}

bool CFOTENZAApp::OpenFiles(const QStringList &paths)
{
    if (m_frame->Progress().IsRunning())
        return false; // dropped while something else goes on
    QStringList opened;
    for (const QString &path : paths) {
        const QList<CFOTENZAView *> views = m_frame->GetViews();
        const auto open = std::find_if(views.begin(), views.end(), [&](const CFOTENZAView *view) {
            return IsSameFile(m_engine.images.GetImageFilePath(view->GetImage()), path);
        });
        if (open != views.end()) {
            Activate(**open);
            opened += path;
            continue;
        }
        Result<ImageId> image = ImageId::None;
        const FileStamp stamp(path); // before: others may save meanwhile
        {
            StatusWork work(m_frame->Progress(), InLanguage(u"開いています", u"Opening"));
            image = m_engine.images.LoadImageA(path, {}, [&work](int percent) { return work.Set(percent); });
        }
        if (!image) {
            m_options.recentFiles.removeAll(path);
            if (QFileInfo(path).isDir())
                image = Error(ErrorCode::NoSuchFile, InLanguage(u"フォルダは開けません。中の画像を選んでください。",
                                                                u"A folder cannot be opened. Choose images in it."));
            ShowError(m_frame.get(), image.error(), path);
            continue;
        }
        const Result<FoldFlags> folded = m_engine.images.FoldImageLimit(*image);
        if (!folded) {
            (void)m_engine.images.DeleteImage(*image);
            ShowError(m_frame.get(), folded.error(), path);
            continue;
        }
        const bool ofBoard = m_liaison.kind != Liaison::None && m_liaison.path == path;
        if (ofBoard)
            (void)m_engine.images.SetActivePage(*image, m_liaison.page);
        GiveNames(m_engine, *image);
        m_stamps[*image] = stamp;
        const QString loss = TextOfLoss(*folded, m_engine.images.GetImageInfo(*image).pageCount,
                                        m_engine.images.settings());
        if (!loss.isEmpty()) // the file keeps what it has: saving asks for another one
            m_engine.images.SetImageFile(*image, {}, QFileInfo(path).completeBaseName());
        ShowImage(*image);
        if (!loss.isEmpty())
            AppMessageBox(m_frame.get(), loss.trimmed());
        opened += path;
        if (ofBoard) {
            m_liaison.image = *image;
            continue;
        }
        m_options.AddRecentFile(QFileInfo(path).absoluteFilePath());
        m_options.openFolder = QFileInfo(path).absolutePath(); // also of what was dropped: others lie beside it
    }
    if (!opened.isEmpty()) {
        ParamSet params{{}, {{u"File count"_s, ParamType::Int32, int(opened.size())}}};
        for (int i = 0; i < opened.size(); ++i)
            params.params += Param{u"File%1"_s.arg(i + 1), ParamType::Text, opened[i]};
        Record(Cmd::Open, params);
    }
    return opened.size() == paths.size();
}

void CFOTENZAApp::NewImage()
{
    const EngineSettings &settings = m_engine.images.settings();
    PageSpec first;
    first.name = DefaultName(NameKind::Image, m_newImages + 1);
    first.size = settings.newImage;
    first.pxPerMeter = settings.defaultResolution;
    first.color = settings.background;
    if (m_engine.images.IsPasteImageFromClipboardEnable()) { // it is likely to be what the image is for
        const ClipboardInfo copied = m_engine.images.GetClipboardImageInfo();
        first.size = copied.size;
        if (copied.pxPerMeter > 0)
            first.pxPerMeter = copied.pxPerMeter;
        first.content = ContentOf(copied);
    }
    CNewDocDlg dialog(first, {}, settings.largest.width(), m_frame.get());
    if (dialog.exec() != QDialog::Accepted)
        return GiveUp(ErrorCode::Cancelled);
    const PageSpec spec = dialog.GetSpec();
    if (const Result<> made = MakeImage(spec.name, spec); !made)
        return ShowError(m_frame.get(), made.error());
    Record(Cmd::New,
           {{},
            {{u"File name"_s, ParamType::Text, spec.name},
             {u"Width"_s, ParamType::Int32, spec.size.width()},
             {u"Height"_s, ParamType::Int32, spec.size.height()},
             {u"Resolution"_s, ParamType::Double, spec.pxPerMeter},
             {u"Color mode"_s, ParamType::Int32, int(spec.content)},
             {u"Bit-Depth"_s, ParamType::Int32, spec.depth},
             {u"Background color"_s, ParamType::Int32, int(spec.background)}}},
           true);
}

Result<> CFOTENZAApp::MakeImage(const QString &title, const PageSpec &first)
{
    PageSpec spec = first;
    spec.name = DefaultName(NameKind::Page);
    ImageCreation creation(m_engine.images);
    const Result<ImageId> image = m_engine.images.CreateImage();
    const Result<PageId> page = image ? m_engine.images.CreatePage(*image, spec, 1) : image.error();
    const Result<> filled = page ? FillNewPage(m_engine, *page) : page.error();
    if (!filled)
        return filled;
    m_engine.images.SetImageFile(*image, {}, title);
    m_engine.images.SetImageInfo(*image, true);
    ++m_newImages;
    creation.keep();
    ShowImage(*image);
    return {};
}

// What the clipboard holds as an image of its own, in its own size. Nothing has saved it yet.
Result<> CFOTENZAApp::PasteNewImage()
{
    const ClipboardInfo copied = m_engine.images.GetClipboardImageInfo();
    PageSpec spec{DefaultName(NameKind::Page), copied.size};
    spec.pxPerMeter = copied.pxPerMeter > 0 ? copied.pxPerMeter : m_engine.images.settings().defaultResolution;
    spec.content = ContentOf(copied);
    const bool opaque = copied.format.mode == ColorMode::Rgb || copied.format.mode == ColorMode::Gray;
    spec.background = opaque ? Background::White : Background::Transparent;
    ImageCreation creation(m_engine.images);
    const Result<ImageId> image = m_engine.images.CreateImage();
    if (!image)
        return image.error();
    const Result<PageId> page = m_engine.images.CreatePage(*image, spec, 1);
    if (!page)
        return page.error();
    if (auto filled = FillNewPage(m_engine, *page); !filled)
        return filled;
    const Result<LayerId> pasted = m_engine.images.PasteLayerImageFromClipboard(*page);
    if (!pasted)
        return pasted.error();
    (void)m_engine.images.ChangeLayerPlacement(*pasted, QRect({}, copied.size));
    if (auto merged = m_engine.images.MergeLayers(*page, {1, 2}); !merged)
        return merged.error();
    creation.keep();
    ShowImage(*image);
    return {};
}

// ---- Saving

bool CFOTENZAApp::Write(CFOTENZAView &view, const QString &path, const Format &chosen)
{
    const Result<SaveKind> saved = WriteQuietly(view.GetImage(), path, chosen);
    if (!saved)
        ShowSaveError(m_frame.get(), saved.error(), path);
    else if (*saved == SaveKind::Copy)
        AppMessageBox(m_frame.get(), text(837).replace(u"%s"_s, path));
    return bool(saved);
}

Result<SaveKind> CFOTENZAApp::WriteQuietly(ImageId image, const QString &path, const Format &chosen)
{
    (void)m_engine.events.SettleTool();
    const FormatRegistry &formats = m_engine.plugins.formats();
    const FormatElement *format = chosen.isEmpty() ? formats.forSaving(path) : formats.find(chosen);
    Result<SaveKind> saved = SaveKind::Same;
    {
        StatusWork work(m_frame->Progress(), InLanguage(u"保存しています", u"Saving"));
        saved = m_engine.images.SaveImageExtOptions(image, path, chosen,
                                                    format ? m_saveOptions.value(format->name.japanese) : SaveOptions(),
                                                    [&work](int percent) { return work.Set(percent); });
    }
    if (!saved)
        return saved;
    const bool own = IsSameFile(path, m_engine.images.GetImageFilePath(image));
    if (*saved != SaveKind::Copy || own)
        m_stamps[image] = FileStamp(path);
    if (image == m_liaison.image && IsSameFile(path, m_liaison.path))
        m_liaison.saved = true; // the board gets what this file holds
    else if (*saved == SaveKind::Copy) {
        if (own) // undo no longer leads back to what the file holds
            m_engine.undo.NotifyModifiedStateUpdate(image, false);
        return saved; // the image has more than the file: it keeps its own name and its changes
    }
    m_engine.images.SetImageFile(image, path);
    m_engine.undo.NotifyModifiedStateUpdate(image, true);
    ForgetEmptied(image);
    m_engine.images.NotifyImageUpdate(image);
    return SaveKind::Same;
}

bool CFOTENZAApp::SaveImage(CFOTENZAView &view)
{
    const ImageId image = view.GetImage();
    const QString path = m_engine.images.GetImageFilePath(image);
    const FormatElement *format = m_engine.plugins.formats().forSaving(path);
    if (format && format->singlePage && m_engine.images.GetImageInfo(image).pageCount > 1 && image != m_liaison.image)
        return SaveWhole(view); // the page in front may be another picture than the one that the file holds
    const bool usable = !path.isEmpty() && m_engine.images.IsPossibleToSaveAs(path, image);
    const auto known = m_stamps.constFind(image);
    const SavePlace place = !usable                    ? SavePlace::OtherName
                            : known == m_stamps.cend() ? SavePlace::Here
                                                       : ChooseSavePlace(m_frame.get(), path, *known);
    if (place != SavePlace::Here)
        return place == SavePlace::OtherName && SaveImageAs(view);
    if (!Write(view, path))
        return false;
    Record(Cmd::Save);
    return true;
}

// Before an image closes: what its file cannot hold, layers above all, would be gone for good. The user gets a kind
// of file that keeps everything, and sees what any other kind loses.
bool CFOTENZAApp::SaveWhole(CFOTENZAView &view)
{
    const ImageId image = view.GetImage();
    const QString path = m_engine.images.GetImageFilePath(image);
    const FormatElement *format = m_engine.plugins.formats().forSaving(path);
    const QStringList lost = path.isEmpty() || !format
                                 ? QStringList()
                                 : SaveWarnings(*format, m_engine.images.GetImageState(image),
                                                m_engine.images.GetPageNo(m_engine.images.GetActivePage(image)));
    if (lost.isEmpty())
        return SaveImage(view);
    if (image == m_liaison.image && IsSameFile(path, m_liaison.path)) // the board keeps its kind of file
        return AskBeforeLoss(m_frame.get(),
                             InLanguage(u"%1 では次の内容が失われます。\n・%2\n\n"
                                        u"残したい場合は、キャンセルして「画像の複製」を別に保存してください。",
                                        u"%1 cannot hold all of the image.\n- %2\n\n"
                                        u"To keep it, cancel, then use Duplicate Image and save that.")
                                 .arg(format->name.in(), lost.join(InLanguage(u"\n・", u"\n- ")))) &&
               SaveImage(view);
    const QFileInfo own(path);
    return SaveImageAs(view, own.path() + u'/' + own.completeBaseName() + u".kvc"_s);
}

// A title may have what a file name cannot.
QString CFOTENZAApp::NameForFile(const CFOTENZAView &view) const
{
    return TitleOf(view).section(QRegularExpression(u"[:/\\\\]"_s), 0, 0);
}

bool CFOTENZAApp::SaveImageAs(CFOTENZAView &view, const QString &wanted)
{
    const ImageId image = view.GetImage();
    if (CQXSaveFileDialog::FormatsFor(m_engine, image).isEmpty()) {
        AppMessageBox(m_frame.get(), text(307), QMessageBox::Warning);
        return false;
    }
    QString proposed = wanted.isEmpty() ? m_engine.images.GetImageFilePath(image) : wanted;
    if (proposed.isEmpty()) {
        const QString folder = QFileInfo(m_options.saveFolder).isDir()
                                   ? m_options.saveFolder
                                   : QStandardPaths::writableLocation(QStandardPaths::PicturesLocation);
        const QString suffix = QFileInfo(m_options.saveName).suffix();
        proposed = folder + u'/' + NameForFile(view) + (suffix.isEmpty() ? u".kvc"_s : u'.' + suffix);
    }
    const auto refuse = [this, &view](const QString &path) {
        const QString name = QFileInfo(path).fileName();
        if (IsWriteProtected(path))
            return text(164).replace(u"%s"_s, name);
        for (const CFOTENZAView *other : m_frame->GetViews())
            if (other->GetImage() != view.GetImage() &&
                IsSameFile(m_engine.images.GetImageFilePath(other->GetImage()), path))
                return text(165).replace(u"%s"_s, name);
        // "a.jpg" became "a.jpg.png", because no such file can hold the image: the user should know.
        const FormatElement *typed = m_engine.plugins.formats().forSaving(QFileInfo(path).completeBaseName());
        const PageSnapshot page = m_engine.images.Snapshot(view.GetPage());
        return typed && page && !CQXSaveFileDialog::FormatsFor(m_engine, view.GetImage()).contains(typed)
                   ? typed->refusal(*page)
                   : QString();
    };
    Activate(view); // the user sees which one he names
    CQXSaveFileDialog dialog(m_engine, image, proposed, refuse, m_frame.get());
    if (dialog.exec() != QDialog::Accepted)
        return false;
    const QString path = dialog.GetPathName();
    if (const FormatElement *format = m_engine.plugins.formats().find(dialog.GetFormat()); format && format->asks()) {
        SaveOptions &last = m_saveOptions[format->name.japanese];
        QList<ParamSpec> specs = format->params;
        for (ParamSpec &spec : specs)
            spec.value = last.values.value(spec.key, spec.value);
        CParamDlg options(
            InLanguage(u"%1 の保存オプション", u"%1 Options").arg(format->name.in()),
            [&specs](const ParamSet &) { return specs; }, m_frame.get());
        if (options.exec() != QDialog::Accepted)
            return false;
        for (const Param &param : options.GetValues().params)
            last.values.insert(param.name, param.value);
    }
    m_options.saveFolder = QFileInfo(path).path();
    m_options.saveName = QFileInfo(path).fileName();
    if (!Write(view, path, dialog.GetFormat()))
        return false;
    m_options.AddRecentFile(path);
    const FormatElement *format = m_engine.plugins.formats().forSaving(path);
    Record(Cmd::SaveAs, {{},
                         {{u"Destination to save"_s, ParamType::Text, m_options.saveFolder},
                          {u"File type"_s, ParamType::Text, format ? format->name.in() : QString()},
                          {u"Extension"_s, ParamType::Text, u'.' + QFileInfo(path).suffix()}}});
    return true;
}

// ---- Closing

bool CFOTENZAApp::MayClose(CFOTENZAView &view)
{
    const ImageId image = view.GetImage();
    (void)m_engine.events.SettleTool();
    if (!m_engine.undo.IsModified(image))
        return true;
    if (image == m_liaison.image && m_liaison.kind == Liaison::Embedded) {
        // The one question comes when the program ends: whether the board takes it.
        const Result<> saved = m_engine.images.SaveEmbeddedImageToKVC(image, m_liaison.path);
        if (!saved) {
            if (QFileInfo(QFileInfo(m_liaison.path).path()).isDir())
                ShowSaveError(m_frame.get(), saved.error(), m_liaison.path);
            else // it went with the editor
                KeepHere(saved.error());
            return false;
        }
        m_engine.undo.NotifyModifiedStateUpdate(image, true);
        return m_liaison.saved = true;
    }
    Activate(view);
    switch (AskToSave(m_frame.get(), TitleOf(view))) {
    case SaveAnswer::Save:
        return SaveWhole(view);
    case SaveAnswer::Discard:
        return true;
    case SaveAnswer::Cancel:
        break;
    }
    return false;
}

// Asks once about all images that have changed. That of a board has a question of its own.
bool CFOTENZAApp::MayCloseAll()
{
    (void)m_engine.events.SettleTool();
    QList<CFOTENZAView *> changed;
    QStringList titles;
    for (const ImageId image : GetOpenImages())
        if (m_engine.undo.IsModified(image) && image != m_liaison.image) {
            changed += ViewOf(image);
            titles += TitleOf(*changed.last());
        }
    if (changed.size() == 1 && !MayClose(*changed.first()))
        return false;
    if (changed.size() > 1) {
        CCloseAllDocDlg dialog(titles, m_frame.get());
        if (dialog.exec() != QDialog::Accepted)
            return false;
        for (const int i : dialog.GetSaved())
            if (!SaveWhole(*changed[i]))
                return false;
    }
    // What went into an image that nobody saved is where it was before, and asked for there.
    const QList<CFOTENZAView *> back = BringBack([](const Emptied &) { return true; });
    return std::all_of(back.begin(), back.end(), [this](CFOTENZAView *view) { return MayClose(*view); });
}

bool CFOTENZAApp::CloseAll()
{
    if (!MayCloseAll())
        return false; // nothing is closed: the user decides anew
    for (const ImageId image : GetOpenImages())
        if (image != m_liaison.image)
            m_engine.undo.NotifyModifiedStateUpdate(image, true);
    for (CFOTENZAView *view : m_frame->GetViews())
        view->parentWidget()->close();
    return m_frame->GetViews().isEmpty();
}

// The board cannot take its picture any more: it goes on as an image of this program that nothing has saved yet.
void CFOTENZAApp::KeepHere(const Error &error)
{
    const Liaison before = std::exchange(m_liaison, {});
    if (before.image != ImageId::None) {
        if (!ViewOf(before.image))
            ShowImage(before.image);
        m_engine.images.SetImageFile(before.image, {}, QFileInfo(before.path).completeBaseName());
        m_engine.undo.NotifyModifiedStateUpdate(before.image, false);
        m_engine.images.NotifyImageUpdate(before.image);
    }
    ShowError(m_frame.get(),
              Error(error.code,
                    InLanguage(u"画像をプレゼンテーションボードに反映できませんでした。\n必要な場合は、別の名前で保"
                               u"存してください。",
                               u"The presentation board could not take the image.\nSave it under another name if "
                               "you need it.")));
}

// Tells the board editor whether the board takes the picture, and which file holds it.
bool CFOTENZAApp::HandBack()
{
    if (m_liaison.kind == Liaison::None)
        return true;
    const Reply answer = m_liaison.saved ? AskYesNoCancel(m_frame.get(), text(161)) : Reply::No;
    if (answer == Reply::Cancel)
        return false;
    const bool taken = answer == Reply::Yes;
    const bool lost = !QFileInfo::exists(m_liaison.path) || RetouchAnswer::IsSenderGone(m_liaison.path);
    Result<> told = taken && lost ? Result<>(ErrorCode::NoSuchFile) : RetouchAnswer{m_liaison.path, taken}.Write();
    if (told) {
        const auto sent = ProgramChannel::Send(u"editor"_s, {ProgramOrder::RetouchDone, {m_liaison.path}});
        told = sent ? Result<>() : sent.error();
    }
    if (!told && taken) {
        KeepHere(told.error());
        return false;
    }
    m_liaison = {};
    return true;
}

// ---- Commands

void CFOTENZAApp::BindDocumentCommands()
{
    m_commands->bind(Cmd::New, [this] { NewImage(); });
    m_commands->bind(Cmd::Open, [this] {
        FileDialogRequest request;
        request.several = true;
        request.title = text(502);
        request.folder = QFileInfo(m_options.openFolder).isDir()
                             ? m_options.openFolder
                             : QStandardPaths::writableLocation(QStandardPaths::PicturesLocation);
        request.filters = OpenFilters(m_engine);
        request.preview = [this](const QString &path, QSize size) { return ThumbnailOf(path, size); };
        auto *about = new CFileInfoPanel(m_engine.images, CFileInfoPanel::Pages::Told);
        request.sidePanel = about;
        CFileDlg dialog(m_frame.get(), request);
        about->Follow(dialog);
        if (dialog.exec() != QDialog::Accepted)
            return GiveUp(ErrorCode::Cancelled);
        m_options.openFolder = QFileInfo(dialog.GetPathName()).path();
        OpenFiles(dialog.GetPathNames());
    });
    // A picture that the board holds is written when it closes, and only there.
    const auto mayName = [this](CFOTENZAView &view) {
        return m_liaison.kind != Liaison::Embedded || view.GetImage() != m_liaison.image;
    };
    const Caption onBoard = {u"ボードの画像です。終了するとボードに反映できます。"_s,
                             u"This picture belongs to a board. Exit to bring it back there."_s};
    Bind(
        Cmd::Save,
        [this](CFOTENZAView &view) {
            if (!SaveImage(view))
                GiveUp(ErrorCode::Cancelled);
        },
        mayName, onBoard);
    Bind(
        Cmd::SaveAs,
        [this](CFOTENZAView &view) {
            if (!SaveImageAs(view))
                GiveUp(ErrorCode::Cancelled);
        },
        mayName, onBoard);
    Bind(Cmd::Close, [this](CFOTENZAView &view) {
        if (view.parentWidget()->close())
            Record(Cmd::Close);
    });
    Bind(Cmd::CloseAll, [this](CFOTENZAView &) {
        if (CloseAll())
            Record(Cmd::CloseAll);
    });
    Bind(Cmd::DuplicateImage, [this](CFOTENZAView &view) {
        const Result<ImageId> copy = m_engine.images.CopyImage(view.GetImage());
        if (!copy)
            return ShowError(m_frame.get(), copy.error());
        QStringList titles;
        for (const ImageId image : GetOpenImages())
            titles += m_engine.images.GetImageDocTitle(image);
        const QString suffix = GetDefaultNameTemplate(NameKind::Copy).remove(u"%s"_s);
        m_engine.images.SetImageFile(*copy, {},
                                     CopyNameOf(QFileInfo(TitleOf(view)).completeBaseName(), titles, suffix));
        m_engine.undo.NotifyModifiedStateUpdate(*copy, false); // no file has it
        ShowImage(*copy);
    });
    m_commands->bind(
        Cmd::PasteNewImage,
        [this] {
            if (const Result<> pasted = PasteNewImage())
                Record(Cmd::PasteNewImage);
            else
                ShowError(m_frame.get(), pasted.error());
        },
        [this] {
            return ::CommandState{m_engine.images.IsPasteImageFromClipboardEnable(),
                                  {},
                                  {},
                                  InLanguage(u"画像をコピーすると使えます。", u"Copy an image first.")};
        });
    m_commands->bind(Cmd::Exit, [this] { m_frame->close(); });
    BindRecentFiles();
    BindPrinting();

    CQXUndoTranManager &undo = m_engine.undo;
    CQXEventManager &events = m_engine.events;
    Bind(
        Cmd::Undo,
        [this, &undo, &events](CFOTENZAView &view) {
            if (events.HasToolBegun(view.GetImage()))
                events.CancelTool();
            else
                (void)Travel(Cmd::Undo, view.GetImage());
        },
        [&undo, &events](CFOTENZAView &view) {
            return undo.CanUNDO(view.GetImage()) & 1 || events.HasToolBegun(view.GetImage());
        },
        {u"元に戻せる操作がありません。"_s, u"There is nothing to undo."_s});
    Bind(
        Cmd::Redo, [this](CFOTENZAView &view) { (void)Travel(Cmd::Redo, view.GetImage()); },
        [&undo](CFOTENZAView &view) { return (undo.CanUNDO(view.GetImage()) & 2) != 0; },
        {u"やり直せる操作がありません。"_s, u"There is nothing to redo."_s});
    m_commands->bind(
        Cmd::DeleteHistory,
        [this] {
            if (!AskBeforeLoss(m_frame.get(),
                               InLanguage(u"これまでの操作を元に戻せなくなります。\nUNDO履歴を消去しますか？",
                                          u"Nothing done so far can be undone afterwards.\nClear the undo history?")))
                return;
            ClearHistory();
            Record(Cmd::DeleteHistory);
        },
        [this, &undo] {
            const QList<ImageId> images = GetOpenImages();
            return ::CommandState{
                std::any_of(images.begin(), images.end(), [&](ImageId image) { return undo.CanUNDO(image) != 0; }),
                {},
                {},
                InLanguage(u"元に戻せる操作がありません。", u"There is nothing to undo.")};
        });
}

void CFOTENZAApp::ClearHistory()
{
    for (const ImageId image : GetOpenImages())
        m_engine.undo.ClearUNDO(image);
    m_commands->refresh();
}

// Each is one entry with a menu of its own.
void CFOTENZAApp::BindRecentFiles()
{
    auto *windows = new QMenu(m_frame.get());
    m_commands->action(Cmd::ActivateWindow1)->setMenu(windows);
    connect(windows, &QMenu::aboutToShow, this, [this, windows] {
        windows->clear();
        for (CFOTENZAView *view : m_frame->GetViews()) {
            QAction *entry = windows->addAction(WindowTitleOf(*view).replace(u'&', u"&&"_s), view,
                                                [view] { Activate(*view); });
            entry->setCheckable(true);
            entry->setChecked(view == m_frame->GetActiveView());
        }
    });
    m_commands->bind(
        Cmd::ActivateWindow1, [] {}, [this] { return StateWithImage(m_frame->GetActiveView()); });

    auto *menu = new QMenu(m_frame.get());
    m_commands->action(Cmd::RecentFile1)->setMenu(menu);
    connect(menu, &QMenu::aboutToShow, this, [this, menu] {
        FillRecentFiles(*menu, m_options.recentFiles, [this](const QString &path) { OpenFiles({path}); });
    });
    m_commands->bind(
        Cmd::RecentFile1, [] {},
        [this] {
            return ::CommandState{!m_options.recentFiles.isEmpty(),
                                  {},
                                  {},
                                  InLanguage(u"まだ画像を開いていません。", u"No image was opened yet.")};
        });
}

} // namespace retouch
