/*
 * Reads boards from files and writes them. BoardReader checks the version, gathers head and pages
 * in a Content and moves them into the board in Finish; damage gives a report with a warning and
 * what could be read, while cancelling puts the board back. BoardWriter writes the same fields in
 * the same order into a file beside the target, which takes the target's place at the very end.
 * CMultiDoc's methods wrap both and keep path, file stamp and modified flag in step with the file.
 */
#include "editor/document/BoardFile.h"

#include "editor/document/BoardPreview.h"
#include "editor/document/LinkedFiles.h"
#include "editor/document/ProfileInfo.h"
#include "editor/drawobj/DrawObjList.h"
#include "editor/frames/ImageGuideBox.h"
#include "editor/show/SoundMng.h"
#include "editor/text/DrawEdit.h"
#include "platform/Each.h"
#include "platform/Paths.h"
#include "platform/WriteFile.h"

#include <QDateTime>
#include <QDir>
#include <QFile>
#include <QFileInfo>
#include <QRandomGenerator>
#include <QScopeGuard>

using namespace Qt::StringLiterals;

namespace {

constexpr QByteArrayView signature = "Serialize Version Exist";
// Written into new files and the highest that is read. A change of the layout needs a higher
// number and a version check in the reader.
constexpr int newestVersion = 1000;
constexpr int lastVersionOf16Bits = 210;
// Upper limit for the page numbers of the slide range as they are read.
constexpr int mostPages = 0xFFFF;
// Skipped on reading and written as zeros, so the fields behind it keep their place.
constexpr int imageLayoutSize = 44; // settings of the automatic layout of pictures, which boards do not share

// The master is kept as a number until Finish has put the pages into the board and can look it up.
struct ReadBoardPage
{
    std::shared_ptr<CDrawDoc> page;
    int master; // its number in the file; -1 = none
};

// Boards up to that version told cover pages by their names alone.
void fixOldCoverPages(std::vector<ReadBoardPage> &pages)
{
    const auto makeCover = [](ReadBoardPage &read) {
        read.page->ChangeSettings([](PageSettings &settings) { settings.kind = PageKind::Cover; });
        read.master = -1;
    };
    bool named = false;
    for (ReadBoardPage &read : pages) {
        if (read.page->IsMasterPage())
            continue;
        // Covers stand in front: the first other page without the word ends the search, even if a
        // later name has it.
        if (!read.page->GetName().contains(u"表紙"_s))
            break;
        makeCover(read);
        named = true;
    }
    if (named)
        return;
    // With no name to go by, the leading pages without a master are covers. For masters -1, 0, -1
    // this is the first page alone, because the second ends the loop.
    for (ReadBoardPage &read : pages) {
        if (read.page->IsMasterPage())
            continue;
        if (read.master >= 0)
            break;
        makeCover(read);
    }
}

} // namespace

// ---- Reading

struct BoardReader::Content
{
    // What is read waits here until Finish, so a cancelled read can drop it without touching the
    // board's pages.
    CSlideSettingInfo slides;
    CSoundMng sounds;
    CProfileInfo profile;
    EQUIPPLANINFO plan;
    std::vector<ReadBoardPage> pages;
    std::array<int, 2> slideRange{-1, -1}; // counted from 1 without the master pages; -1 = all
    // Files before version 500 store no count and hold one page.
    quint32 pageCount = 1;
    QByteArray preview;
};

BoardReader::BoardReader(CMultiDoc &board, const QString &path, ReadDepth depth, const Progress &progress)
    : m_board(board), m_path(path), m_depth(depth), m_progress(progress)
{
    m_context.planInfo = path.endsWith(".dmt"_L1, Qt::CaseInsensitive);
    m_context.headOnly = depth == ReadDepth::Head;
}

Result<OpenReport> BoardReader::Read()
{
    QFile file(m_path);
    if (!OpenToRead(file))
        return Error(QFileInfo::exists(m_path) ? ErrorCode::CannotOpen : ErrorCode::NoSuchFile, file.errorString());
    CArchive ar(file);
    // Up to here the board is untouched, so a file of a wrong kind or version leaves it as it was.
    if (const Result<> known = ReadVersion(ar); !known)
        return known.error();

    // Linked files are looked for while the objects are read.
    const LinkedFileAnswers once;
    m_context.folder = QFileInfo(m_path).absolutePath();
    // Path and unit map are the two things changed in the board during reading, the map by
    // ReadHead. Both are kept for a cancel.
    const QString formerPath = std::exchange(m_board.m_path, m_path);
    const CUnitMap formerMap = m_board.m_unitMap;
    Content content;
    ReadHead(ar, content);
    ReadPages(ar, content);
    // Cancelling alone ends as an error. Other failures go on below with the pages read so far.
    if (ar.error().is(ErrorCode::Cancelled)) {
        m_board.m_path = formerPath;
        m_board.m_unitMap = formerMap;
        return ar.error();
    }

    OpenReport report;
    if (!ar.ok() || m_context.repaired) {
        report.warning = u"読み込んだファイルが壊れています！\n"_s;
        if (content.pages.empty())
            report.warning += u"読み込めたページはありません。\n"_s;
        else if (!ar.ok())
            report.warning += u"%1ページのうち、%2ページ目の途中までを読み込みました。\n"_s.arg(content.pageCount)
                                  .arg(content.pages.size());
        report.warning += u"元のファイルは変更されません。"_s;
    }
    Finish(content);
    // A damaged file gives the board no path, so a plain save does not write over the original.
    m_board.SetDocumentPath(report.warning.isEmpty() ? m_path : QString());
    if (!report.warning.isEmpty()) { // what could be read gets a file of its own
        const QFileInfo file(m_path);
        // "a.b.dmt" becomes "a.b(修復).dmt": the name is split at its last dot.
        m_board.SetTitle(u"%1(修復).%2"_s.arg(file.completeBaseName(), file.suffix()));
    }
    m_board.SetModifiedFlag(!report.warning.isEmpty());
    // Comes last, so that the change count is that of the finished board. MakePreview reuses these
    // bytes as long as the count stays the same.
    m_board.m_preview = {m_path, content.preview, m_board.m_changes};
    return report;
}

Result<> BoardReader::ReadVersion(CArchive &ar)
{
    // The version is kept in the context, and later reads ask the archive for it, so the context
    // has to be set first.
    ar.SetContext(&m_context);
    if (ar.Peek(signature.size()) != signature)
        return Error(ErrorCode::NotSupported, u"ファイルの形式が正しくありません。"_s);
    ar.ReadBytes(signature.size());
    m_context.version = ar.Get<quint16>();
    if (m_context.version > newestVersion)
        return Error(ErrorCode::NotSupported,
                     u"現在のものより新しいバージョンで作成されたファイルのため、読み込めません!"_s);
    // If the file ends within the version number, it is not called a 16-bit file but goes on and
    // is reported as damaged.
    if (ar.ok() && m_context.version <= lastVersionOf16Bits)
        return Error(ErrorCode::NotSupported, u"16Bitファイルの読み込みに失敗しました [%1]"_s.arg(m_path));
    return {};
}

// The checks follow the order of the fields in the file, not that of the versions. Version 550,
// for example, has the preview, one more blob, the grid, the slide range and the sounds, but
// neither the two blobs nor the layout settings of 601. Unused fields are read all the same,
// because the next one starts where they end.
void BoardReader::ReadHead(CArchive &ar, Content &content)
{
    const int version = ar.Version();
    m_board.m_unitMap.Serialize(ar);
    PageGrid grid;
    if (version >= 470) {
        content.preview = ar.ReadBlob();
        ar.ReadBlob(); // picture orders: the pages have their own
        if (version >= 604)
            ar.ReadBlob(); // what template fields there are: made anew as well
        grid.Serialize(ar);
    }
    if (version >= 601) {
        ar.ReadBlob();
        ar.ReadBlob();
    }
    if (version >= 543)
        for (int &page : content.slideRange)
            page = std::clamp(ar.Get<int>(), -1, mostPages);
    if (version >= 546)
        for (auto &sound : ReadObjects(ar))
            content.slides.sounds.push_back(std::move(sound));
    if (version >= 601)
        ar.ReadBytes(imageLayoutSize);
    if (version >= 606) {
        content.sounds.Read(ar);
        content.profile.Serialize(ar);
    }
}

void BoardReader::ReadPages(CArchive &ar, Content &content)
{
    const int version = ar.Version();
    if (version >= 500)
        content.pageCount = ar.Get<quint32>();
    // Refuses a count that the rest of the file cannot hold, before ids are made for it: 3 pages
    // need at least 1500 bytes.
    if (!ar.CanHold(content.pageCount, 500)) // no page is shorter
        return;
    // The context gets ids for the whole board, also for pages that are not read yet or not
    // wanted.
    for (quint32 i = 0; i < content.pageCount; ++i)
        m_context.pages += NewPageId();
    // Any depth other than All reads one page at most.
    const quint32 wanted = m_depth == ReadDepth::All ? content.pageCount : std::min(content.pageCount, 1u);
    const bool design = IsTemplateDesignFileExt(m_path);
    for (quint32 i = 0; i < wanted && ar.ok(); ++i) {
        if (m_progress && !m_progress(int(i), int(wanted))) {
            ar.Fail(Error(ErrorCode::Cancelled));
            return;
        }
        auto page = std::make_shared<CDrawDoc>(&m_board, m_context.pages[i]);
        EQUIPPLANINFO plan;
        const bool whole = ReadPage(ar, *page, plan);
        // The plan is that of the board; the writer passes the same one to each page, so the first
        // is enough.
        if (i == 0)
            content.plan = plan;
        if (version < 500)
            page->SetName(u"1ページ"_s);
        // The context holds the master number of the page just read, so it is taken before the
        // next page replaces it. A template design leaves out normal pages, and a page that was
        // not read whole is dropped.
        if (whole && (!design || page->GetKind() != PageKind::Normal))
            content.pages.push_back({std::move(page), m_context.masterPage});
    }
    // Programs may add bytes of their own, but no objects. Up to version 499 items of other programs stand there, which
    // objects of the page show: an empty one has only their count.
    const bool empty = !content.pages.empty() && content.pages.back().page->GetObjects().isEmpty();
    // From version 500 on, a class name in the remaining bytes means that objects were left
    // unread. Before that, an empty page followed by 2 bytes is in order, one followed by 40 is
    // damaged.
    const bool lost = version >= 500 ? NamesAClass(ar.Peek(ar.BytesLeft())) : empty && ar.BytesLeft() > 2;
    // After a partial read the other pages are still ahead, so the check would mean nothing.
    if (m_depth == ReadDepth::All && lost)
        ar.FailDamaged();
}

void BoardReader::Finish(Content &content)
{
    // Before the masters are assigned below, because covers lose theirs.
    if (m_context.version <= 600)
        fixOldCoverPages(content.pages);
    if (!content.profile.gridPageFlag)
        for (const ReadBoardPage &read : content.pages)
            read.page->ChangeSettings(
                [&](PageSettings &settings) { settings.back.grid.shown = content.profile.grid.shown; });
    // The old steps belong to the pages that are about to be replaced.
    m_board.m_undo.Clear();
    *m_board.m_profile = content.profile;
    *m_board.m_sounds = content.sounds;
    m_board.m_slides = std::move(content.slides);
    m_board.m_plan = content.plan;
    // The new list shares the pages, so content.pages still pairs each with its master number in
    // the loop below.
    auto pages = Each<CMultiDoc::Pages>(content.pages, &ReadBoardPage::page);
    m_board.SetPages(std::move(pages));
    m_board.ChangePages([] {}); // into the order of their kinds
    for (const auto &page : m_board.m_pages)
        for (CDrawObj *object : page->GetObjects())
            if (auto *frame = dynamic_cast<CImageGuideBox *>(object))
                frame->FollowBoard();
    // A fully opened board needs a master page. The paper is asked for before the new page goes
    // in, then given to it.
    if (m_depth != ReadDepth::Head && m_board.GetMasterPageCount() == 0) {
        const BACKINFO paper = m_board.GetTemplateBackInfo();
        m_board.MakeMasterPage(m_board.InsertPage(0, u"マスターページ 1"_s));
        m_board.GetPage(0)->SetBackInfo(paper, true);
    }
    // Runs after the pages are in order and a missing master is made, since masters are looked up
    // by their place in the board.
    for (const ReadBoardPage &read : content.pages) {
        const CDrawDoc *master = m_board.GetMasterPage(read.master);
        read.page->SetMaster(master);
        for (CDrawObj *object : read.page->GetObjects()) {
            HandOutHeldFiles(*object, content.sounds);
            // Slides are for others, and hold no plan: whom an estimate is for stays as it was when they were saved.
            if (auto *text = dynamic_cast<CDrawEdit *>(object); text && IsSlideFileExt(m_path))
                text->FollowPlan({});
        }
    }
    // Master pages stand first: with 2 of them, page 3 has the index 2 + 3 - 1 = 4. The values -1
    // and 0 give no page. The range is then held by ids instead of numbers.
    const auto pageOf = [&](int number) {
        const bool exists = number >= 1 && number <= m_board.GetPageCount();
        const CDrawDoc *page = exists ? m_board.GetPage(m_board.GetMasterPageCount() + number - 1) : nullptr;
        return page ? page->GetId() : PageId::None;
    };
    m_board.m_slides.range = {pageOf(content.slideRange[0]), pageOf(content.slideRange[1])};
}

// ---- Writing

BoardWriter::BoardWriter(const CMultiDoc &board, const QString &path, const Progress &progress)
    : m_board(board), m_path(path), m_progress(progress)
{
    m_context.folder = QFileInfo(path).absolutePath();
    m_context.planInfo = m_context.keepsLostLinks = path.endsWith(".dmt"_L1, Qt::CaseInsensitive);
    m_context.slidePictures = IsSlideFileExt(path);
    m_context.optimisePictures = board.DefaultAttributes().optimisePictures;
    const bool design = IsTemplateDesignFileExt(path);
    // The page list is settled here once; the count in the head and the pages written after it
    // both come from it.
    for (int i = 0; i < board.GetPageCount(); ++i)
        if (const CDrawDoc *page = board.GetPage(i); !design || page->GetKind() != PageKind::Normal)
            m_pages.append(page);
}

namespace {

// A save writes beside the board, into a file with this name and a number. Disks take 255 bytes.
QString unfinishedName(const QFileInfo &board)
{
    // 230 bytes, 8 for the ending and up to 10 digits of a 32-bit number make 248, which stays
    // under the limit.
    constexpr int longest = 230;
    return CutToBytes(board.fileName(), longest) + u".saving-"_s;
}

// What a save left that was killed: nobody has written to it for a while.
void removeLeftovers(const QFileInfo &board)
{
    constexpr int seconds = 600;
    // A younger file may belong to a save that is still running. Hidden files are listed too, as a
    // board's own name may start with a dot.
    for (const QFileInfo &file : board.dir().entryInfoList(QDir::Files | QDir::Hidden))
        if (file.fileName().startsWith(unfinishedName(board)) &&
            file.lastModified().secsTo(QDateTime::currentDateTime()) > seconds)
            QFile::remove(file.filePath());
}

} // namespace

// Until ReplaceFile at the end the old board is not written to, so a full disk, a cancel or
// another failure leaves it as it was.
Result<> BoardWriter::Write()
{
    QFileInfo target(m_path);
    if (target.exists()) {
        // The new file is then made beside the real board and replaces that, not the link.
        target.setFile(target.canonicalFilePath()); // a link to a board stays one
        if (IsWriteProtected(target.filePath()))
            return Error(ErrorCode::CannotWrite, u"ファイルは読み取り専用です。"_s);
    }
    removeLeftovers(target);
    QFile file(target.dir().filePath(unfinishedName(target) + QString::number(QRandomGenerator::global()->generate())));
    const auto remove = qScopeGuard([&] { // unless it has taken the board's place
        file.close();                     // an open file stays if its last piece finds no room
        file.remove();
    });
    // NewOnly fails if the name is taken, so the file of another save is not overwritten.
    if (!file.open(QIODevice::WriteOnly | QIODevice::NewOnly))
        return WriteFailure(file);
    CArchive ar(&file);
    ar.SetContext(&m_context);
    WriteHead(ar);
    // A copy, because the totals are computed for the file while the board stays const.
    EQUIPPLANINFO plan = m_board.PlanInfo();
    if (!plan.IsEmpty()) // the table of all boards reads the sums here
        plan.ComputeTotals(m_board);
    for (qsizetype i = 0; i < m_pages.size() && ar.ok(); ++i) {
        if (m_progress && !m_progress(int(i), int(m_pages.size())))
            return Error(ErrorCode::Cancelled);
        WritePage(ar, *m_pages[i], plan);
    }
    // The archive is closed before the file is flushed, so that what it still holds reaches the
    // file and its errors are seen.
    if (const Result<> written = ar.Close(); !written)
        return written;
    if (file.flush()) // closing forgets why the last piece found no room
        file.close();
    if (file.error() != QFile::NoError)
        return WriteFailure(file);
    return ReplaceFile(file.fileName(), target.filePath());
}

QByteArray BoardWriter::MakePreview() const
{
    CMultiDoc::Preview &last = m_board.m_preview;
    const bool allPages = IsTemplateFileExt(m_path); // for who looks for a template
    // The stored preview serves again if it is of the same kind, with all pages for a template,
    // and the board has not changed since. A board that is saved twice without a change builds it
    // once.
    if (IsTemplateFileExt(last.path) != allPages || last.change != m_board.m_changes || last.bytes.isEmpty())
        last = {m_path, BuildPreview(m_board, allPages), m_board.m_changes};
    return last.bytes;
}

// The order has to match ReadHead for the newest version, where each of its version checks is
// true; a field added here needs its counterpart there. The page count comes last, where ReadPages
// starts.
void BoardWriter::WriteHead(CArchive &ar)
{
    const bool design = IsTemplateDesignFileExt(m_path);
    ar.Write(signature.data(), signature.size());
    ar << quint16(newestVersion);
    // Serialize reads or writes as the archive demands and may change its object, so it gets a
    // copy.
    CUnitMap(m_board.m_unitMap).Serialize(ar);
    ar.WriteBlob(MakePreview());
    // Stands in the place of the picture orders, which the reader skips.
    ar.WriteBlob({});
    ar.WriteBlob(CollectTemplateInfo(m_board));
    PageGrid(m_board.DefaultAttributes().grid).Serialize(ar);
    ar.WriteBlob(design ? BuildPagePreview(m_board.GetCoverPage(0)) : QByteArray());
    ar.WriteBlob(design ? BuildPagePreview(m_board.GetMasterPage(0)) : QByteArray());

    for (const PageId end : {m_board.m_slides.range.first, m_board.m_slides.range.last}) {
        const CDrawDoc *page = m_board.FindPage(end);
        // An end without a page becomes -1, which the reader turns into no page again.
        ar << (page ? m_board.GetPageNumber(m_board.GetPageIndex(page)) : -1);
    }
    auto sounds = Each<CDrawObjList>(m_board.m_slides.sounds, [](const auto &sound) { return sound.get(); });
    WriteObjects(ar, sounds);
    ar.WriteBytes(QByteArray(imageLayoutSize, '\0'));

    // Gathering may add files to the collection, so it works on a copy, and only those used on the
    // written pages go into the file.
    CSoundMng held = m_board.Sounds();
    QSet<QString> used;
    for (const CDrawDoc *page : m_pages) {
        used += page->Settings().slide.soundFile;
        used += GatherHeldFiles(page->GetObjects(), held);
    }
    held.Write(ar, used);
    CProfileInfo(m_board.DefaultAttributes()).Serialize(ar);
    // The number of pages written, which for a template design is smaller than the board's if it
    // has normal pages.
    ar << quint32(m_pages.size());
}

// ---- The board's side

Result<OpenReport> CMultiDoc::OnOpenDocument(const QString &path, ReadDepth depth, const Progress &progress)
{
    const FileStamp stamp = depth == ReadDepth::All ? FileStamp(path)
                                                    : FileStamp(); // before: others may save meanwhile
    Result<OpenReport> report = BoardReader(*this, path, depth, progress).Read();
    // A read that failed or was cancelled keeps the old stamp, along with the old board.
    if (report)
        m_stamp = stamp;
    return report;
}

Result<> CMultiDoc::SaveCopy(const QString &path, const Progress &progress) const
{
    // Leaves the board's path, stamp and modified flag alone; OnSaveDocument sets them.
    return BoardWriter(*this, path, progress).Write();
}

Result<> CMultiDoc::OnSaveDocument(const QString &path, const Progress &progress, QStringList *missing)
{
    const LinkedFileAnswers once;
    (void)RenewLinkedFiles(*this);
    ObjectStates links;
    // Templates and boards set to embed must work without their linked files, so these are taken
    // in before writing. The former state goes into links.
    const bool alone = m_profile->embedAll || IsTemplateFileExt(path) || IsTemplateDesignFileExt(path);
    const QStringList notThere = alone ? EmbedLinkedFiles(*this, links) : QStringList();
    if (missing)
        *missing = notThere;
    const Result<> written = SaveCopy(path, progress);
    // The objects were changed for this save alone, so a failed one turns them back into links.
    if (!written)
        links.Restore();
    // A template design holds only some of the pages: a board that gave them to it stays what it was.
    if (written && (!IsTemplateDesignFileExt(path) || path == m_path)) {
        SetDocumentPath(path);
        // Taken after the write, so that the board's own save is not mistaken for a change by
        // others.
        m_stamp = FileStamp(path);
        m_files.TakeAsSaved();
        SetModifiedFlag(false);
    }
    return written;
}
