/*
 * Runs the application: it owns the commands, the main frame, the options and the shared bases,
 * and opens, shows, saves and closes cabinets. Recovered, opened, new and found cabinets all pass
 * through ShowCabinet, which connects their signals before the frame takes them in. Files from the
 * command line, other programs and drops arrive in OpenFiles or Register, many of them by way of
 * RunWhenFree so that they do not cut into an open dialog. Closing asks MayClose for the cabinets,
 * and the options are written on the way out as well as shortly after commands.
 */
#include "album/app/KORDIAApp.h"

#include "album/app/Commands.h"
#include "album/app/MainFrame.h"
#include "album/app/StatusBar.h"
#include "album/browse/ChildFrame.h"
#include "album/cabinet/DropRecords.h"
#include "album/cabinet/FileKinds.h"
#include "album/cabinet/PictureFiller.h"
#include "album/cabinet/SampleCatalogue.h"
#include "album/cabinet/TaskProgress.h"
#include "album/commands/Cmd.h"
#include "album/commands/CommandTable.h"
#include "album/dialogs/Notice.h"
#include "album/dialogs/PatternDialogs.h"
#include "album/sources/WorkSpaceBar.h"
#include "albumdb/Information.h"
#include "albumdb/Items.h"
#include "albumdb/JetReader.h"
#include "albumdb/Thumbnails.h"
#include "common/FileDialog.h"
#include "common/FirstOperationDlg.h"
#include "common/Messages.h"
#include "common/SaveError.h"
#include "common/WhenFree.h"
#include "common/commands/CommandRegistry.h"
#include "common/commands/Menus.h"
#include "platform/FileLocation.h"
#include "platform/Paths.h"
#include "platform/ProgramChannel.h"

using namespace Qt::StringLiterals;

namespace album {

// The frame is built with a reference to the registry. Members are initialised in the order of
// their declaration, so m_commands has to be declared ahead of m_frame.
CKORDIAApp::CKORDIAApp()
    : m_commands(std::make_unique<CommandRegistry>(AlbumCommands())), m_frame(std::make_unique<CMainFrame>(*m_commands))
{
    m_options.Load();
    connect(m_frame.get(), &CMainFrame::closing, this, [this](bool &refuse) {
        // The first cabinet that the user wants to keep open stops the whole closing. Cabinets
        // asked before it stay open as well, with whatever was saved.
        for (CChildFrame *cabinet : m_frame->GetCabinets()) {
            if (!MayClose(*cabinet)) {
                refuse = true;
                return;
            }
        }
        // Set only when all have agreed. From then on the closing handler in ShowCabinet no longer
        // asks, which spares the user the same questions twice.
        m_ending = true;
        // The frame writes its state into the options first, otherwise Save would store the old
        // one.
        m_frame->Remember(m_options);
        ShowFailure(m_frame.get(), m_options.Save());
    });
    // Each command starts the timer again, so a quick series of commands leads to one KeepOptions,
    // half a second after the last of them.
    constexpr int soonMs = 500;
    m_keepOptions.setSingleShot(true);
    m_keepOptions.setInterval(soonMs);
    connect(&m_keepOptions, &QTimer::timeout, this, &CKORDIAApp::KeepOptions);
    connect(m_commands.get(), &CommandRegistry::executed, &m_keepOptions, qOverload<>(&QTimer::start));
    connect(m_frame.get(), &CMainFrame::filesDropped, this, [this](const QStringList &files) { TakeFiles(files); });
    connect(&m_frame->Sources(), &CWorkSpaceBar::productsChosen, this, [this](const QMimeData &data) {
        CChildFrame *cabinet = m_frame->GetActiveCabinet();
        // Products can only go into an album. Other places, such as the dustbin, and read-only
        // cabinets ignore the choice.
        if (cabinet && cabinet->GetView().GetPlace().kind == ShownPlace::Album && !cabinet->GetCabinet().IsReadOnly())
            Register(*cabinet, cabinet->GetView().GetPlace().album, ReadFiles(data));
    });
    connect(m_frame.get(), &CMainFrame::cabinetActivated, this, &CKORDIAApp::ShowStatus);
    // Handlers are bound at the end, when the options are loaded and the frame exists.
    BindDocumentCommands();
    BindDisplayCommands();
    BindItemCommands(*this);
    BindAlbumCommands(*this);
    BindInfoCommands(*this);
    BindPrintCommands(*this);
    BindFileCommands(*this);
    BindCabinetCommands(*this);
}

CKORDIAApp::~CKORDIAApp() = default;

Result<QString> CKORDIAApp::OpenBases()
{
    const Result<QString> opened = m_bases.Open();
    // The caption names come from the bases, so they can be set only after these have opened. The
    // result is passed on for the caller to judge.
    if (opened)
        m_frame->StatusBar().SetCaptionItems(m_bases.InfoNames());
    return opened;
}

// ---- Start

void CKORDIAApp::Show()
{
    m_frame->Restore(m_options);
    m_frame->StatusBar().SetThumbnailSize(m_options.thumbnailSize);
    m_frame->StatusBar().SetCaptionItem(m_options.caption);
}

void CKORDIAApp::Start(const QStringList &files)
{
    const QStringList last = std::exchange(m_options.openCabinets, {}); // options are written while questions are open
    // Copies left behind come first, so that their questions are settled before other cabinets
    // open.
    RecoverLeftBehind();
    // With files given, those are opened instead of the cabinets of the last run. OpenFiles does
    // nothing for an empty list.
    if (files.isEmpty())
        OpenLastCabinets(last);
    OpenFiles(files);
}

// The work goes on where it ended. Should a cabinet bring the program down, the next start does without.
void CKORDIAApp::OpenLastCabinets(const QStringList &last)
{
    // The save below writes the list that Start has already emptied. If opening one of these
    // cabinets ends the program, the next start finds no list and does not try it again.
    if (last.isEmpty())
        return;
    (void)m_options.Save(); // told when the program ends
    // Messages of all cabinets are gathered here and shown in one box instead of one after the
    // other.
    QStringList messages;
    for (const QString &path : last) {
        // A cabinet that has been moved or deleted since is passed over without a message.
        if (QFileInfo::exists(path))
            OpenDocumentFile(path, &messages);
    }
    if (!messages.isEmpty())
        AppMessageBox(m_frame.get(), messages.join(u"\n\n"_s));
    // Has the options kept again once the cabinets are open, in place of the emptied list.
    m_keepOptions.start();
}

void CKORDIAApp::OfferFirstSteps()
{
    // The offer is for a user with nothing in front of him; a cabinet that was recovered or opened
    // at the start makes it needless.
    if (!m_options.showFirstOperation || !m_frame->GetCabinets().isEmpty())
        return;
    // The number shares its range with the command numbers and must differ from those used here. 0
    // stands for no choice.
    constexpr int sample = 1; // no command shows it
    CFirstOperationDlg dialog({{Cmd::NewCabinet, u"new"_s, u"新しくキャビネットを\n作成する(&N)"_s},
                               {Cmd::OpenCabinet, u"open"_s, u"既存のキャビネットを\n開く(&O)"_s},
                               {sample, u"cabinet"_s, u"見本カタログを見る(&S)"_s}},
                              m_options.recentFiles, m_frame.get());
    // Lets TakeFiles close the dialog while exec is running.
    m_firstSteps = &dialog;
    dialog.exec();
    // Kept however the dialog was left, so the user can switch it off without choosing anything.
    m_options.showFirstOperation = dialog.ShowAtStart();
    // Three outcomes: the sample, a command, or recent files. A dialog closed without a choice
    // ends in the last case with an empty list, and nothing is opened.
    if (dialog.GetChoice() == sample)
        OpenSampleCatalogue();
    else if (dialog.GetChoice())
        m_commands->execute(dialog.GetChoice());
    else
        OpenFiles(dialog.GetFiles());
}

void CKORDIAApp::TakeFiles(const QStringList &paths, const std::function<void(bool)> &done)
{
    // The first dialog would keep the program busy and the files waiting, so it gives way to them.
    if (m_firstSteps && !paths.isEmpty())
        m_firstSteps->reject();
    // The whole list is noted as one entry. The work below takes exactly this entry out again when
    // its turn comes.
    if (!paths.isEmpty())
        m_waiting += paths;
    RunWhenFree(this, [this, paths, done] {
        if (!paths.isEmpty() && !m_waiting.removeOne(paths))
            return; // the program ends, and a new start takes them
        // An empty list still gets here and counts as opened, since there was nothing that could
        // fail. done is called only after the attempt, possibly long after TakeFiles has returned.
        const bool opened = OpenFiles(paths);
        if (done)
            done(opened);
    });
}

void CKORDIAApp::TakeOrder(const ProgramMessage &message)
{
    // The reply repeats the order and says 1 for success and 0 for failure. The message is copied
    // into the lambda, because the answer is given only when the work is done.
    const auto answer = [message](bool done) { message.reply({message.order, {done ? u"1"_s : u"0"_s}}); };
    if (message.order == ProgramOrder::OpenFiles) {
        // The window comes forward at once, even if the files still have to wait for an open
        // dialog.
        m_frame->ComeToFront();
        TakeFiles(message.arguments, answer);
    } else if (message.order == ProgramOrder::ImportPictures && message.arguments.size() == 2) {
        // This order needs exactly two arguments, which is tested above, so both indices exist. An
        // order that matches neither branch gets no answer here.
        RunWhenFree(this, [this, answer, files = message.arguments] {
            answer(ImportPictures(*this, files[0], files[1]) != nullptr);
        });
    }
}

// Work is held back while m_choosing is set or the user is busy, and runs afterwards. The call
// inside goes to the global function of the same name; without the leading colons it would find
// this method.
void CKORDIAApp::RunWhenFree(QObject *owner, std::function<void()> run)
{
    ::RunWhenFree(owner, std::move(run), [this] { return m_choosing || IsUserBusy(); });
}

void CKORDIAApp::RecoverLeftBehind()
{
    for (const CKORDIADoc::LeftBehind &copy : CKORDIADoc::FindLeftBehind()) {
        // Any answer other than opening or removing leaves the copy where it is.
        const RecoveryAnswer answer = AskToRecover(m_frame.get(), copy.title);
        if (answer == RecoveryAnswer::Open)
            Recover(copy);
        else if (answer == RecoveryAnswer::Remove)
            CKORDIADoc::Remove(copy);
    }
}

void CKORDIAApp::Recover(const CKORDIADoc::LeftBehind &copy)
{
    auto cabinet = std::make_unique<CKORDIADoc>(m_bases);
    Result<bool> opened = false;
    {
        // The block ends the progress display before a message or the new window appears. The same
        // pattern returns in the other methods that load or save.
        TaskProgress progress(m_frame->Progress(), u"キャビネットを開いています..."_s);
        opened = cabinet->Recover(copy, progress);
    }
    if (ShowFailure(m_frame.get(), opened, copy.title))
        return;
    ShowCabinet(std::move(cabinet));
    // The value tells whether the cabinet turned out to be damaged. It is shown all the same, and
    // the message follows once it can be seen.
    if (*opened)
        AppMessageBox(m_frame.get(), damagedText);
}

bool CKORDIAApp::OpenFiles(const QStringList &words)
{
    QStringList others, paths = words;
    // The switch is taken out of the list first, and the second test then looks at what remains.
    // The switch alone therefore prints nothing.
    const bool prints = paths.removeAll(printSwitch) && !paths.isEmpty();
    // True from the start if there is nothing to open. Otherwise one success is enough: of two
    // cabinets where the second fails, the result is still true.
    bool opened = paths.isEmpty();
    for (const QString &path : paths) {
        // Cabinets are opened; all other files are gathered and registered together further down.
        // The call stands left of the "or" on purpose: the other way round, cabinets after the
        // first success would not be opened.
        if (MatchFileExtension(path, u"*.mms;*.mmb"))
            opened = OpenDocumentFile(path) || opened;
        else
            others += path;
    }
    // Usually the cabinet opened last above; if none was given, the one the user was working in.
    CChildFrame *cabinet = m_frame->GetActiveCabinet();
    // Printing has to wait until the view has loaded its items. The connection is used once, so
    // later loading does not print again.
    if (prints && cabinet)
        connect(
            &cabinet->GetView(), &CKORDIAView::loaded, this, [this] { m_commands->execute(Cmd::Print); },
            Qt::ConnectionType(Qt::QueuedConnection | Qt::SingleShotConnection));
    if (others.isEmpty())
        return opened;
    // Other files need a cabinet that can be changed. NewCabinet returns null if the user cancels,
    // which the next test catches.
    if (!cabinet || cabinet->GetCabinet().IsReadOnly())
        cabinet = NewCabinet();
    if (cabinet && cabinet->GetView().GetPlace().kind == ShownPlace::Album)
        opened = Register(*cabinet, cabinet->GetView().GetPlace().album, AsProducts(others)) || opened;
    return opened;
}

// ---- Cabinets

CChildFrame *CKORDIAApp::ShowCabinet(std::unique_ptr<CKORDIADoc> made)
{
    // Set before the frame exists, so that the first pictures drawn already have these
    // resolutions.
    made->Work().SetDrawingSizes(m_options.metafileDpi, m_options.drawingDpi);
    // The document moves into the frame; from here on it is reached through cabinet->GetCabinet()
    // and made is empty.
    auto *cabinet = new CChildFrame(std::move(made), *m_commands, m_options);
    // When the program is ending, the user has already been asked.
    connect(cabinet, &CChildFrame::closing, this,
            [this, cabinet](bool &refuse) { refuse = !m_ending && !MayClose(*cabinet); });
    // Commands are refreshed for any cabinet, but the status bar belongs to the active one.
    connect(cabinet, &CChildFrame::stateChanged, this, [this, cabinet] {
        m_commands->refresh();
        if (cabinet == m_frame->GetActiveCabinet())
            ShowStatus();
    });
    connect(cabinet, &CChildFrame::contextMenuWanted, this, [this](int menu, QPoint global) {
        if (const auto popup = makeContextMenu(menu, *m_commands))
            popup->exec(global);
    });
    // Turns a command number into a slot, so that gestures in the view and tree take the same way
    // as the menus.
    const auto execute = [this](int command) { return [this, command] { m_commands->execute(command); }; };
    connect(&cabinet->GetView(), &CKORDIAView::enlargeWanted, this, execute(Cmd::Enlarge));
    connect(&cabinet->GetView(), &CKORDIAView::renameWanted, this, execute(Cmd::RenameFiles));
    connect(&cabinet->GetView(), &CKORDIAView::sizeWanted, &m_frame->StatusBar(),
            &CKdRibbonStatusBar::SetThumbnailSize);
    connect(&cabinet->GetTree(), &CKdAlbumTreeView::deleteWanted, this, execute(Cmd::DeleteAlbum));
    // As with dragged items, the data are read at the drop, and the registering waits until the
    // user is free. The cabinet is the owner of the waiting work.
    connect(&cabinet->GetView(), &CKORDIAView::filesDropped, this,
            [this, cabinet](const QMimeData &data, FolderId album, std::optional<ItemId> before) {
                RunWhenFree(cabinet,
                            [=, this, dropped = ReadFiles(data)] { Register(*cabinet, album, dropped, before); });
            });
    connect(&cabinet->GetTree(), &CKdAlbumTreeView::filesDropped, this,
            [this, cabinet](const QMimeData &data, FolderId album) {
                RunWhenFree(cabinet, [=, this, dropped = ReadFiles(data)] { Register(*cabinet, album, dropped); });
            });
    // The document does not know the other windows, so it asks for them here. It is left out of
    // the list itself.
    connect(&cabinet->GetCabinet(), &CKORDIADoc::othersWanted, this,
            [this, cabinet](std::vector<CKORDIADoc *> &others) {
                for (CChildFrame *other : m_frame->GetCabinets()) {
                    if (other != cabinet)
                        others.push_back(&other->GetCabinet());
                }
            });
    connect(&cabinet->GetCabinet(), &CKORDIADoc::changed, cabinet, [this, cabinet](const CabinetChange &change) {
        // The names are looked up now, while the change is at hand; only the message waits.
        QStringList names;
        for (const ItemId item : change.shortened)
            names += GetFileName(DB2_getFilenameFromitemIDDbobj(cabinet->GetCabinet().Db(), item).value_or({}));
        if (!names.isEmpty())
            RunWhenFree(cabinet, [this, names] {
                TellOfFiles(m_frame.get(), u"255文字を超える情報は、先頭の255文字だけを登録しました。"_s, names);
            });
    });
    connect(&cabinet->GetCabinet(), &CKORDIADoc::unreadable, this, [this, cabinet](const Error &error) {
        ShowError(m_frame.get(), error, cabinet->GetCabinet().GetPathName());
    });
    connect(&cabinet->GetCabinet().Work(), &WorkCabinet::picturesUnkept, cabinet, [this](const Error &error) {
        ShowError(m_frame.get(), Error(ErrorCode::CannotWrite, u"サムネイルを保存できませんでした。\n"_s + error.text));
    });
    connect(&cabinet->GetCabinet(), &CKORDIADoc::damaged, cabinet, [this, cabinet] {
        RunWhenFree(cabinet, [this, cabinet] {
            // Release has to come before closing, as the document goes away with its window. What
            // it returns is enough for Recover to open the contents in a new window.
            const CKORDIADoc::LeftBehind rest = cabinet->GetCabinet().Release();
            m_frame->CloseCabinet(cabinet);
            Recover(rest);
        });
    });
    ConnectTransfers(*this, *cabinet);
    PictureFiller &pictures = cabinet->GetCabinet().Pictures();
    connect(&pictures, &PictureFiller::progressed, this, &CKORDIAApp::ShowStatus);
    connect(&pictures, &PictureFiller::finished, cabinet, [this, cabinet](const ItemIds &without) {
        ShowStatus();
        QStringList broken;
        for (const ItemId item : without) {
            const QString path = DB2_getFilenameFromitemIDDbobj(cabinet->GetCabinet().Db(), item).value_or({});
            const std::optional<FileKind> kind = KindOf(path);
            // Only kinds that ought to have a picture are reported as broken.
            const bool alwaysHasOne = kind == FileKind::Picture || kind == FileKind::Metafile ||
                                      kind == FileKind::Drawing; // boards may have none
            if (alwaysHasOne && QFileInfo::exists(path))         // a mark tells of missing files
                broken += QFileInfo(path).fileName();
        }
        if (!broken.isEmpty()) // the user may be typing
            RunWhenFree(cabinet, [this, broken] {
                TellOfFiles(m_frame.get(), u"次のファイルは登録しましたが、画像を読み込めませんでした。"_s, broken);
            });
    });
    // The frame gets the cabinet after the signals are connected, so that nothing sent while it
    // appears is missed.
    m_frame->AddCabinet(cabinet);
    ShowInfoNames(); // it may have brought new ones
    // Asked for last, when finished and progressed have their receivers. If the list cannot be
    // read, the cabinet is simply shown without new pictures being made.
    pictures.Add(ItemsWithoutPicture(cabinet->GetCabinet().Db()).value_or({}));
    ShowStatus();
    return cabinet;
}

// Recovered cabinets still have the titles of their run.
QString CKORDIAApp::FreeTitle(const QString &title, int &number) const
{
    // number is the caller's counter and goes on from where it was, so titles are not used again
    // after a cabinet is closed. With the counter at 0 and a recovered cabinet called 1 open, the
    // first round rejects 1, the second returns 2, and the counter stays at 2.
    const QList<CChildFrame *> open = m_frame->GetCabinets();
    for (;;) {
        const QString free = title.arg(++number);
        if (std::ranges::none_of(open,
                                 [&](const CChildFrame *cabinet) { return cabinet->GetCabinet().GetTitle() == free; }))
            return free;
    }
}

CChildFrame *CKORDIAApp::NewCabinet()
{
    // The pattern from the options is the proposal; the dialog, if wanted, may replace it for this
    // cabinet.
    QString pattern = m_options.pattern;
    if (m_options.askPattern) {
        CInfoPatternSelectDlg dialog(m_bases, PatternKind::Information, pattern, true, m_frame.get());
        if (dialog.exec() != QDialog::Accepted)
            return nullptr;
        pattern = dialog.GetPattern();
    }
    auto cabinet = std::make_unique<CKORDIADoc>(m_bases);
    // The number is used up even if making the cabinet fails. Null tells the caller of a failure
    // as well as of a cancelled dialog.
    const Result<> made = cabinet->OnNewDocument(FreeTitle(u"新しいキャビネット%1"_s, m_untitled), pattern);
    if (ShowFailure(m_frame.get(), made))
        return nullptr;
    return ShowCabinet(std::move(cabinet));
}

CChildFrame *CKORDIAApp::OpenSampleCatalogue()
{
    auto cabinet = std::make_unique<CKORDIADoc>(m_bases);
    const Result<> made = Answer([&] {
        Need(cabinet->OnNewDocument(u"見本カタログ"_s, m_options.pattern));
        Need(FillSampleCatalogue(*cabinet));
    });
    if (ShowFailure(m_frame.get(), made))
        return nullptr;
    // The changes from filling are announced before the flag is cleared, so that the catalogue
    // does not count as modified and closes without a question.
    cabinet->Work().TellNow();
    cabinet->SetModifiedFlag(false);            // it can be had again at any time
    // Only the default caption is replaced; one that the user has chosen stays.
    if (m_options.caption == fileNameCaption) { // its names say more
        SetCaptionItem(u"品名"_s);
        m_frame->StatusBar().SetCaptionItem(m_options.caption);
    }
    return ShowCabinet(std::move(cabinet));
}

void CKORDIAApp::ShowFound(CChildFrame &source, const ItemIds &items)
{
    auto cabinet = std::make_unique<CKORDIADoc>(m_bases);
    // The result cabinet gets copies from the source, so it stays usable when the source is
    // closed.
    Result<> made;
    {
        TaskProgress progress(m_frame->Progress(), u"検索結果をコピー中..."_s);
        made = cabinet->OnSearchResult(source.GetCabinet(), items, FreeTitle(u"検索%1"_s, m_searches), progress);
    }
    if (!ShowFailure(m_frame.get(), made))
        ShowCabinet(std::move(cabinet))->GetTree().expandAll(); // what was found may lie deep
}

CChildFrame *CKORDIAApp::FindOpenCabinet(const QString &fileName) const
{
    for (CChildFrame *cabinet : m_frame->GetCabinets()) {
        // Compares files and not mere spelling, which is why callers can pass a path as they have
        // it.
        if (IsSameFile(cabinet->GetCabinet().GetFileName(), fileName))
            return cabinet;
    }
    return nullptr;
}

CChildFrame *CKORDIAApp::OpenDocumentFile(const QString &path, QStringList *messages)
{
    const QString full = QFileInfo(path).absoluteFilePath();
    // A cabinet that is open already is brought forward and not read a second time. This keeps two
    // windows from writing to one file.
    if (CChildFrame *open = FindOpenCabinet(full)) {
        m_frame->ActivateCabinet(open);
        return open;
    }
    auto cabinet = std::make_unique<CKORDIADoc>(m_bases);
    Result<QString> opened = QString();
    {
        TaskProgress progress(m_frame->Progress(), u"キャビネットを開いています..."_s);
        // The question about prices is handed over as a function, so opening can ask it at the
        // point where the answer is needed.
        opened = cabinet->OnOpenDocument(full, progress,
                                         [&] { return AskPriceKind(m_frame.get(), QFileInfo(full).fileName()); });
    }
    // Only a file that is gone leaves the list of recent ones. After other errors the entry stays,
    // as a second try may succeed.
    if (!opened && opened.error().is(ErrorCode::NoSuchFile))
        m_options.RemoveRecentFile(full);
    if (ShowFailure(m_frame.get(), opened, full))
        return nullptr;
    // Folder and recent files are updated only after a success.
    m_options.cabinetFolder = QFileInfo(full).path();
    RememberFile(full);
    CChildFrame *shown = ShowCabinet(std::move(cabinet));
    // The text holds what the user should know about a cabinet that did open; empty means nothing
    // to tell. OpenLastCabinets passes a list to gather these texts, other callers get a box at
    // once.
    if (opened->isEmpty())
        return shown;
    if (messages)
        *messages += *opened;
    else
        AppMessageBox(m_frame.get(), *opened);
    return shown;
}

void CKORDIAApp::RememberFile(const QString &path)
{
    m_options.AddRecentFile(path);
    (void)m_options.Save(); // told when the program ends
}

bool CKORDIAApp::Write(CChildFrame &frame, const QString &path)
{
    CKORDIADoc &cabinet = frame.GetCabinet();
    // Nobody loses anything for good by pressing Enter.
    Reply emptyDustbin = Reply::No;
    if (cabinet.AsksForDustbin())
        emptyDustbin = AskYesNoCancel(m_frame.get(), u"ゴミ箱にデータが存在します。削除してから保存しますか？"_s,
                                      Reply::No);
    if (emptyDustbin == Reply::Cancel)
        return false;
    // Also reached when there was no question, because No is the starting value. Cancel has
    // already left, and Yes is passed on to DoSave.
    if (emptyDustbin == Reply::No)
        cabinet.KeepDustbin();
    // Has to be found out before saving, because the save puts the new format in place of the old
    // file, and afterwards the test would no longer recognise it.
    const QString former = IsJetFile(path) ? KeptJetPath(path) : QString();
    Result<> saved;
    {
        TaskProgress progress(m_frame->Progress(), u"キャビネットを保存中..."_s);
        saved = cabinet.DoSave(path, emptyDustbin == Reply::Yes, progress);
    }
    if (ShowSaveFailure(m_frame.get(), saved, path))
        return false;
    if (!former.isEmpty())
        AppMessageBox(m_frame.get(), u"キャビネットを新しい形式で保存しました。以前のプログラムでは開けません。\n"
                                     u"以前の形式のファイルは、次の名前で残してあります。\n\n%1"_s.arg(
                                         QDir::toNativeSeparators(former)));
    // Asked of the cabinet after the save, when it knows its new path.
    RememberFile(cabinet.GetPathName());
    return true;
}

bool CKORDIAApp::SaveCabinet(CChildFrame &frame)
{
    const CKORDIADoc &cabinet = frame.GetCabinet();
    // A read-only cabinet is turned away here; MayClose sends such a cabinet to SaveCabinetAs
    // instead.
    if (cabinet.IsReadOnly()) {
        AppMessageBox(m_frame.get(), u"'%1' は読み取り専用のため、保存することはできません。"_s.arg(cabinet.GetTitle()),
                      QMessageBox::Warning);
        return false;
    }
    const QString path = cabinet.GetPathName();
    // A cabinet that has never been saved has no path and needs a name first. Otherwise the path
    // and the stamp of its file decide, with the user if need be.
    const SavePlace place = path.isEmpty() ? SavePlace::OtherName
                                           : ChooseSavePlace(m_frame.get(), path, cabinet.GetFileStamp());
    // If the place is neither here nor another name, nothing is saved and the result is false.
    return place == SavePlace::Here ? Write(frame, path) : place == SavePlace::OtherName && SaveCabinetAs(frame);
}

bool CKORDIAApp::SaveCabinetAs(CChildFrame &frame)
{
    const CKORDIADoc &cabinet = frame.GetCabinet();
    FileDialogRequest request{.save = true, .title = u"名前を付けて保存"_s};
    // The first folder that is known wins: that of the cabinet's own file, then the one last saved
    // to, then the one last opened from.
    request.folder = !cabinet.GetPathName().isEmpty() ? QFileInfo(cabinet.GetPathName()).path()
                     : m_options.saveFolder.isEmpty() ? m_options.cabinetFolder
                                                      : m_options.saveFolder;
    request.name = cabinet.GetTitle() + u".mms"_s;
    request.filters = cabinetFilter;
    // Returns the reason why a path cannot be taken, or an empty text if it can. The cabinet's own
    // file is allowed, while one that is open in another window is not.
    request.refuse = [&](const QString &path) {
        if (const CChildFrame *open = FindOpenCabinet(path); open && open != &frame)
            return u"同名のキャビネットが開かれているため、このファイル名では保存できません。"_s;
        return IsWriteProtected(path) ? u"%1 は読み取り専用です。"_s.arg(QFileInfo(path).fileName()) : QString();
    };
    const QString path = PromptFileName(m_frame.get(), request);
    if (path.isEmpty())
        return false;
    m_options.saveFolder = QFileInfo(path).path();
    return Write(frame, path);
}

// True means that the window may go. The caller must close it only then, since a false also covers
// a save that failed or was cancelled.
bool CKORDIAApp::MayClose(CChildFrame &frame)
{
    CKORDIADoc &cabinet = frame.GetCabinet();
    // Sorting in progress would still work on the cabinet, so it has to be stopped first, and the
    // user may refuse.
    if (m_choosing && m_choosing->isVisible()) {
        if (AskYesNo(m_frame.get(), u"並べ替えを中断しますか？"_s) != Reply::Yes)
            return false;
        m_choosing->close();
    }
    if (cabinet.IsModified()) {
        // Brought forward so that the user sees which cabinet the question is about.
        m_frame->ActivateCabinet(&frame);
        const Reply answer = AskToSave(m_frame.get(), cabinet.GetShownTitle());
        // A read-only cabinet can only be saved under another name. If that is cancelled, the
        // false keeps the window open and the changes with it.
        if (answer == Reply::Yes)
            return cabinet.IsReadOnly() ? SaveCabinetAs(frame) : SaveCabinet(frame);
        if (answer == Reply::Cancel)
            return false;
    }
    // Reached by unmodified cabinets too, and after the user has declined to save.
    cabinet.CompleteFile(TaskProgress(m_frame->Progress(), u"キャビネットを保存中..."_s, false));
    return true;
}

bool CKORDIAApp::Register(CChildFrame &cabinet, FolderId album, const std::vector<Product> &dropped,
                          std::optional<ItemId> before)
{
    CKdDatabase &db = cabinet.GetCabinet().Db();
    std::vector<Product> arriving;
    std::vector<std::pair<ItemId, Product>> replacing;
    // All questions about products that are known already come before the first change, so Cancel
    // leaves the cabinet untouched, whatever was answered for earlier products.
    for (const Product &product : dropped) {
        const Result<ItemIds> others = ItemsWithSameInformation(db, m_bases[InfoDatabase::Information], album,
                                                                product.file, product.contents);
        // A failed search counts as nothing found. The product then takes the default answer and
        // is not held up.
        const SameInformation answer = others && !others->empty()
                                           ? AskAboutSameInformation(cabinet.GetCabinet(), product.file, *others,
                                                                     m_frame.get())
                                           : SameInformation();
        if (answer.choice == SameInformation::Cancel)
            return false;
        // Replaced products keep their item, so they go a separate way; those with any other
        // answer are registered as new.
        if (answer.choice == SameInformation::Replace)
            replacing.emplace_back(answer.replaced, product);
        else
            arriving.push_back(product);
    }
    const std::optional<FoundFiles> found = CollectBeside(arriving);
    if (!found)
        return false;
    // Called from inside RegisterFiles when files are in this album already.
    const auto ask = [this](const QStringList &same) { return AskAboutSameFiles(m_frame.get(), same); };
    Result<Registered> done = Registered();
    {
        TaskProgress progress(m_frame->Progress(), u"ファイルを登録中..."_s);
        // New files and replacements share one Change, so they succeed or fail as one result.
        done = Change(db, [&] {
            Registered entered = Need(RegisterFiles(db, album, *found, before, ask, progress));
            for (const auto &[item, product] : replacing) {
                // A replacement may bring contents that also concern other items. They join those
                // from registering, and the user is asked about all of them once, below.
                std::ranges::move(Need(ReplaceProduct(db, item, product)), std::back_inserter(entered.others));
                // Listed here so that the replaced item gets a new picture as well.
                entered.items.push_back(item);
            }
            return entered;
        });
    }
    if (ShowFailure(m_frame.get(), done))
        return false;
    cabinet.GetCabinet().Work().TellNow();
    if (done->album)
        cabinet.GetTree().Unfold(album);
    const ShownPlace place = cabinet.GetView().GetPlace();
    // The user may have dropped onto an album in the tree while another is on show. The grid's
    // selection is touched only if the shown album is the one that received the files.
    if (place.kind == ShownPlace::Album && place.album == album && !done->first.empty()) {
        // With 5, 8 and 9 to be selected and 5 in the grid already, the order becomes 8, 9, 5, and
        // the grid goes to 8. The order within each group is kept.
        const ItemIds shown = cabinet.GetView().GetAllItemIDs(); // the grid goes to the first of what is new
        std::stable_partition(
            done->first.begin(), done->first.end(),
            [known = std::set<ItemId>(shown.begin(), shown.end())](ItemId item) { return !known.contains(item); });
        cabinet.GetView().SelectItems(done->first);
    } else if (done->first.empty() && done->album)
        cabinet.GetTree().SelectAlbum(*done->album); // where the user sees what has come
    cabinet.GetCabinet().Pictures().Add(done->items);
    if (!found->refused.isEmpty())
        TellOfFiles(m_frame.get(), u"以下のファイル、フォルダは、登録することができません。"_s, found->refused);
    // Runs only if the user agrees, and in a Change of its own: a failure here is told but does
    // not undo the registering, which is why the method still returns true.
    if (!done->others.empty() && AskAboutNewContents(m_frame.get(), int(done->others.size()))) {
        const Result<> told = Change(db, [&] {
            for (const NewContents &other : done->others)
                Need(DB2_SetInfoItemConAllQD(db, other.item, other.contents));
        });
        ShowFailure(m_frame.get(), told);
    }
    // Registered files may bring information names that are new to the dictionary; the display
    // follows when something was matched.
    if (cabinet.GetCabinet().MatchDictionary())
        ShowInfoNames();
    return true;
}

} // namespace album
