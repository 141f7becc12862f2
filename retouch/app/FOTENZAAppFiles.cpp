/*
 * Images are created, opened, shown, printed and closed here, and the document commands are bound
 * to that work. Which images are open is not stored separately but read from the views of the main
 * frame, where one image may have several. New images pass through BeginImage, which shows a
 * window after the page is filled and the caller's finishing step has succeeded. The counter
 * m_newImages numbers the untitled ones, and m_options carries the folder, recent files and view
 * aids from one use to the next. Start words are sorted into files, a print order and the kind of
 * board trip, and they wait in m_waiting while the user is busy.
 */
#include "common/FileDialog.h"
#include "common/Messages.h"
#include "common/SessionPrinter.h"
#include "common/WhenFree.h"
#include "common/commands/CommandRegistry.h"
#include "common/commands/Menus.h"
#include "retouch/app/FOTENZAApp.h"
#include "retouch/app/MainFrame.h"
#include "retouch/canvas/FOTENZAView.h"
#include "retouch/commands/Cmd.h"
#include "retouch/commands/ImageCommands.h"
#include "retouch/commands/ItemNames.h"
#include "retouch/dialogs/FileInfoPanel.h"
#include "retouch/dialogs/ImageListDialogs.h"
#include "retouch/dialogs/NewDocDlg.h"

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

// Gray with alpha counts as gray too; other modes become colour.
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
        // Formats that can be saved but not opened are left out of both the joint entry and the
        // single ones.
        if (!format.canOpen())
            continue;
        // The star goes before each extension: .jpg and .jpeg give "*.jpg;*.jpeg". Names and
        // patterns alternate between bars, and a double bar ends the whole text.
        const QString patterns = u'*' + format.extensions.join(u";*"_s);
        all += patterns;
        each += format.name.in() + u'|' + patterns + u'|';
    }
    return NumberedText(146) + u'|' + all.join(u';') + u'|' + each + InLanguage(u"すべてのファイル", u"All files") +
           u"|*.*||"_s;
}

// ---- Windows and their images

CFOTENZAView *CFOTENZAApp::ViewOf(ImageId image) const
{
    // With several windows on one image the first in the frame's order is found.
    for (CFOTENZAView *view : m_frame->GetViews())
        if (view->GetImage() == image)
            return view;
    return nullptr;
}

void CFOTENZAApp::Activate(CFOTENZAView &view)
{
    // Does nothing for a view that does not sit directly in an MDI subwindow.
    if (auto *window = qobject_cast<QMdiSubWindow *>(view.parentWidget()))
        window->mdiArea()->setActiveSubWindow(window);
}

QList<ImageId> CFOTENZAApp::GetOpenImages() const
{
    QList<ImageId> images;
    // An image with two windows is listed once, so callers do not handle it twice.
    for (const CFOTENZAView *view : m_frame->GetViews())
        if (!images.contains(view->GetImage()))
            images += view->GetImage();
    return images;
}

bool CFOTENZAApp::HasOtherView(const CFOTENZAView &view) const
{
    const QList<CFOTENZAView *> views = m_frame->GetViews();
    return std::ranges::any_of(
        views, [&](const CFOTENZAView *other) { return other != &view && other->GetImage() == view.GetImage(); });
}

bool CFOTENZAApp::OpenImageDocument(ImageId image)
{
    CFOTENZAView *view = ViewOf(image);
    // An image that is already shown gets its window brought forward instead of a second one.
    if (!view)
        return ShowImage(image);
    Activate(*view);
    return true;
}

bool CFOTENZAApp::CloseImage(ImageId image)
{
    // Goes on until no window shows the image. If one refuses to close, the result is false, and
    // those closed before it stay closed.
    while (CFOTENZAView *view = ViewOf(image)) {
        QWidget *window = view->parentWidget();
        if (!window->close())
            return false;
        // Deleted at once, so that the next ViewOf does not find the same view again.
        delete window;
    }
    return true;
}

CFOTENZAView *CFOTENZAApp::ShowImage(ImageId image)
{
    const ImageInfo info = m_engine.images.GetImageInfo(image);
    // An image that has a title or a path keeps it. MakeImage sets the title and counts by itself;
    // a pasted image comes here without a name and takes its number now.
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
    // Keeps the part before the first em space, or the whole title if it has none.
    return view.windowTitle().section(u'\u2003', 0, 0);
}

void CFOTENZAApp::ShowWindowList()
{
    QStringList titles;
    // The chosen numbers index this copy of the list, so they still fit after some of the windows
    // have closed.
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
            // Just one window can be active, so the first chosen one ends the loop.
            return Activate(*views[i]);
        case CWindowsDlg::Save:
            // A save that does not go through stops the rest, as a refused close does below.
            if (!m_files.Save(*views[i]))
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
    // True means that the files were opened or are queued. False follows a print order, carried
    // out or not. The queue holds one list of words per call and one waiting call for each, so
    // they are taken in the order they came. If the user is busy again by then, the list goes back
    // to the end.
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
    BoardTrip::Kind kind = BoardTrip::Kind::None;
    for (const QString &word : words) {
        // Existing files win over switches. One that has gone is told.
        static const QRegularExpression isSwitch(u"^(-.*|/[^/.]*|)$"_s);
        // A switch starts with a minus, or with a slash followed by neither dot nor slash; an
        // empty word counts as one too and is skipped. So "/p" is a switch unless such a file
        // exists, while "/home/a.png" is a file even when it is gone, and opening it reports that.
        if (QFileInfo::exists(word) || !isSwitch.match(word).hasMatch()) {
            // After pt and a file, words that are not files name the printer, its driver and its
            // port. The first is kept: a.png, Laser, drv, port gives the printer Laser.
            if (order == PrintTo && !files.isEmpty() && !QFileInfo::exists(word)) { // with its driver and port
                printer = printer.isEmpty() ? word : printer;
                continue;
            }
            files += word;
            if (kind != BoardTrip::Kind::None)
                m_trip.Begin(kind, word);
        } else if (const QString name = word.mid(1); name.startsWith(u"page=")) {
            m_trip.SetPage(name.section(u'=', 1).toInt());
        } else if (name == u"p" || name == u"pt") {
            order = name == u"p" ? Print : PrintTo;
        }
        // Holds for the very next word: in "/f a.png b.png" the trip begins with a.png, and b.png
        // is an ordinary file.
        kind = word == u"/f"   ? BoardTrip::Kind::Linked
               : word == u"/b" ? BoardTrip::Kind::Embedded
                               : BoardTrip::Kind::None;
    }
    // A print order without files is treated like a plain start.
    if (order == Open || files.isEmpty()) {
        (void)m_files.Open(files);
        return true;
    }
    // Not read again; it is held for its lifetime, which must span the selection and the printing.
    const std::shared_ptr<void> ofUser = SessionPrinter::KeepChoice();
    if (!printer.isEmpty() && !SessionPrinter::Select(printer)) {
        AppMessageBox(m_frame.get(),
                      InLanguage(u"プリンタがありません。 [%1]", u"There is no such printer. [%1]").arg(printer));
        return false;
    }
    // A failure is shown with its file, and the next file is still printed.
    for (const QString &file : files)
        ShowFailure(m_frame.get(), PrintFile(file), file);
    return false;
}

void CFOTENZAApp::NewImage()
{
    const EngineSettings &settings = m_engine.images.settings();
    PageSpec first;
    // Shows the coming number without using it up. MakeImage counts when the image exists, so
    // cancelling leaves no gap.
    first.name = DefaultName(NameKind::Image, m_newImages + 1);
    first.size = settings.newImage;
    first.pxPerMeter = settings.defaultResolution;
    first.color = settings.background;
    if (m_engine.images.IsPasteImageFromClipboardEnable()) { // it is likely to be what the image is for
        const ClipboardInfo copied = m_engine.images.GetClipboardImageInfo();
        first.size = copied.size;
        // Without a resolution in the clipboard the default set above stays.
        if (copied.pxPerMeter > 0)
            first.pxPerMeter = copied.pxPerMeter;
        first.content = ContentOf(copied);
    }
    CNewDocDlg dialog(first, {}, settings.largest.width(), m_frame.get());
    if (dialog.exec() != QDialog::Accepted)
        return GiveUp(ErrorCode::Cancelled);
    const PageSpec spec = dialog.GetSpec();
    // ShowFailure is true when there was an error to show, so a failed image is not recorded.
    if (ShowFailure(m_frame.get(), MakeImage(spec.name, spec)))
        return;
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

// An image with one page, which finish works on before anybody sees it.
Result<> CFOTENZAApp::BeginImage(PageSpec spec, const std::function<Result<>(ImageId, PageId)> &finish)
{
    // The name in spec may be the title of the image, as it is from NewImage; the page gets its
    // own default name.
    spec.name = DefaultName(NameKind::Page);
    ImageCreation creation(m_engine.images);
    const Result<ImageId> image = m_engine.images.CreateImage();
    // Each step runs if the one before it succeeded, and otherwise its error is passed on. When
    // done holds, both image and page have values, so they can be dereferenced.
    const Result<PageId> page = image ? m_engine.images.CreatePage(*image, spec, 1) : image.error();
    Result<> done = page ? FillNewPage(m_engine, *page) : page.error();
    if (done)
        done = finish(*image, *page);
    if (!done)
        return done;
    // Reached after every step has succeeded; failures return before it and show no window.
    creation.keep();
    ShowImage(*image);
    return {};
}

Result<> CFOTENZAApp::MakeImage(const QString &title, const PageSpec &first)
{
    // The title is set before ShowImage looks at it, which keeps that function from naming and
    // counting the image again.
    return BeginImage(first, [&](ImageId image, PageId) {
        m_engine.images.SetImageFile(image, {}, title);
        m_engine.images.SetImageInfo(image, true);
        ++m_newImages;
        return Result<>();
    });
}

// What the clipboard holds as an image of its own, in its own size. Nothing has saved it yet.
Result<> CFOTENZAApp::PasteNewImage()
{
    CQXImageManager &images = m_engine.images;
    const ClipboardInfo copied = images.GetClipboardImageInfo();
    PageSpec spec;
    spec.size = copied.size;
    // A resolution of 0 or less means that the clipboard told none.
    spec.pxPerMeter = copied.pxPerMeter > 0 ? copied.pxPerMeter : images.settings().defaultResolution;
    spec.content = ContentOf(copied);
    // Colour and gray without alpha get a white page; other modes get a transparent one, so that
    // their alpha survives the merge.
    const bool opaque = copied.format.mode == ColorMode::Rgb || copied.format.mode == ColorMode::Gray;
    spec.background = opaque ? Background::White : Background::Transparent;
    return BeginImage(spec, [&](ImageId, PageId page) -> Result<> {
        const Result<LayerId> pasted = images.PasteLayerImageFromClipboard(page);
        if (!pasted)
            return pasted.error();
        (void)images.ChangeLayerPlacement(*pasted, QRect({}, copied.size));
        // Joins the page's first layer with the pasted one, so that the image begins with a single
        // layer. The numbers presuppose that the filled page had one layer before the paste.
        const Result<int> merged = images.MergeLayers(page, {1, 2});
        return merged ? Result<>() : merged.error();
    });
}

// ---- Closing

bool CFOTENZAApp::CloseAll()
{
    if (!m_files.MayCloseAll())
        return false; // nothing is closed: the user decides anew
    // The user has answered for all images by now. Marking them as unmodified keeps the closing
    // windows from asking again; images held by the trip are left as they are.
    for (const ImageId image : GetOpenImages())
        if (!m_trip.Holds(image))
            m_engine.undo.NotifyModifiedStateUpdate(image, true);
    for (CFOTENZAView *view : m_frame->GetViews())
        view->parentWidget()->close();
    // A window that still refuses to close makes this false.
    return m_frame->GetViews().isEmpty();
}

// ---- Commands

void CFOTENZAApp::BindDocumentCommands()
{
    m_commands->bind(Cmd::New, [this] { NewImage(); });
    m_commands->bind(Cmd::Open, [this] {
        FileDialogRequest request{.several = true, .title = NumberedText(502)};
        // The remembered folder may be empty or gone; the pictures folder of the user stands in
        // for it.
        request.folder = QFileInfo(m_options.openFolder).isDir()
                             ? m_options.openFolder
                             : QStandardPaths::writableLocation(QStandardPaths::PicturesLocation);
        request.filters = OpenFilters(m_engine);
        request.preview = [this](const QString &path, QSize size) { return ThumbnailOf(path, size); };
        request.showsPreview = &m_options.filePreviews;
        auto *about = new CFileInfoPanel(m_engine.images, CFileInfoPanel::Pages::Told);
        request.sidePanel = about;
        CFileDlg dialog(m_frame.get(), request);
        about->Follow(dialog);
        if (dialog.exec() != QDialog::Accepted)
            return GiveUp(ErrorCode::Cancelled);
        m_options.openFolder = QFileInfo(dialog.GetPathName()).path();
        (void)m_files.Open(dialog.GetPathNames());
    });
    // Commands bound through Bind are handed a view. Those bound on m_commands directly, such as
    // New or Exit, take none.
    Bind(Cmd::Save, [this](CFOTENZAView &view) {
        if (!m_files.Save(view))
            GiveUp(ErrorCode::Cancelled);
    });
    Bind(Cmd::SaveAs, [this](CFOTENZAView &view) {
        if (!m_files.SaveAs(view))
            GiveUp(ErrorCode::Cancelled);
    });
    Bind(Cmd::Close, [this](CFOTENZAView &view) {
        // Recorded after the window has really closed; the view is not touched again from here on.
        if (view.parentWidget()->close())
            Record(Cmd::Close);
    });
    Bind(Cmd::CloseAll, [this](CFOTENZAView &) {
        if (CloseAll())
            Record(Cmd::CloseAll);
    });
    Bind(Cmd::DuplicateImage, [this](CFOTENZAView &view) {
        const Result<ImageId> copy = m_engine.images.CopyImage(view.GetImage());
        if (ShowFailure(m_frame.get(), copy))
            return;
        QStringList titles;
        // The copy has no window yet, so its own title is not among those its new name is compared
        // with.
        for (const ImageId image : GetOpenImages())
            titles += m_engine.images.GetImageDocTitle(image);
        // The template without its placeholder leaves the bare suffix: "%s copy" gives " copy".
        const QString suffix = GetDefaultNameTemplate(NameKind::Copy).remove(u"%s"_s);
        m_engine.images.SetImageFile(
            *copy, {},
            CopyNameOf(QFileInfo(m_engine.images.GetImageInfo(view.GetImage()).title).completeBaseName(), titles,
                       suffix));
        m_engine.undo.NotifyModifiedStateUpdate(*copy, false); // no file has it
        ShowImage(*copy);
    });
    m_commands->bind(
        Cmd::PasteNewImage,
        [this] {
            if (!ShowFailure(m_frame.get(), PasteNewImage()))
                Record(Cmd::PasteNewImage);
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
            // While a tool is at work, undo takes back its last step and leaves the history of the
            // image alone.
            if (events.HasToolBegun(view.GetImage()))
                events.StepToolBack();
            else
                (void)Travel(Cmd::Undo, view.GetImage());
        },
        [&undo, &events](CFOTENZAView &view) {
            // CanUNDO answers in bits: 1 for undo, 2 for redo. A value of 2 means that there is
            // just something to redo, so Undo stays off unless a tool has begun.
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
            // Something to redo counts as well, since clearing removes both.
            return ::CommandState{std::ranges::any_of(images, [&](ImageId image) { return undo.CanUNDO(image) != 0; }),
                                  {},
                                  {},
                                  InLanguage(u"元に戻せる操作がありません。", u"There is nothing to undo.")};
        });
}

void CFOTENZAApp::ClearHistory()
{
    for (const ImageId image : GetOpenImages())
        m_engine.undo.ClearUNDO(image);
    // Undo, Redo and this command take their state from the history that has just gone, so the
    // states must be asked for again.
    m_commands->refresh();
}

// Each is one entry with a menu of its own.
void CFOTENZAApp::BindRecentFiles()
{
    auto *windows = new QMenu(m_frame.get());
    m_commands->action(Cmd::ActivateWindow1)->setMenu(windows);
    // Filled each time it opens, so titles, windows and the check mark are current.
    connect(windows, &QMenu::aboutToShow, this, [this, windows] {
        windows->clear();
        for (CFOTENZAView *view : m_frame->GetViews()) {
            // Qt reads a single ampersand in a menu text as a shortcut mark, so "A&B" is written
            // "A&&B". The view is the context of the connection, so the entry does nothing once
            // its view is gone.
            QAction *entry = windows->addAction(WindowTitleOf(*view).replace(u'&', u"&&"_s), view,
                                                [view] { Activate(*view); });
            entry->setCheckable(true);
            entry->setChecked(view == m_frame->GetActiveView());
        }
    });
    // The submenu does the work, so the action itself is empty; the binding is there for the
    // enabled state.
    m_commands->bind(
        Cmd::ActivateWindow1, [] {}, [this] { return StateWithImage(m_frame->GetActiveView()); });

    auto *menu = new QMenu(m_frame.get());
    m_commands->action(Cmd::RecentFile1)->setMenu(menu);
    // Rebuilt from the options at each opening, so files opened since the last time appear.
    connect(menu, &QMenu::aboutToShow, this, [this, menu] {
        FillRecentFiles(*menu, m_options.recentFiles, [this](const QString &path) { (void)m_files.Open({path}); });
    });
    m_commands->bind(
        Cmd::RecentFile1, [] {},
        [this] {
            return ::CommandState{!m_options.recentFiles.isEmpty(),
                                  {},
                                  {},
                                  InLanguage(u"まだ画像を開いていません。", u"No image has been opened yet.")};
        });
}

} // namespace retouch
