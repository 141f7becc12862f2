/*
 * Keeps the pages of a board in one list, master pages first, then covers, then normal pages, and
 * answers every question about them from that list. Changes go through ChangePages, which restores
 * this order, counts the change and tells the listeners. Pages refer to each other by id, so
 * copying and inserting take care that those ids still lead somewhere. The copies for drawing and
 * saving are separate boards with the same page ids and no undo steps. Paths of linked files are
 * resolved here, since only the board knows its folder and its mappings.
 */
#include "editor/document/MultiDoc.h"

#include "editor/document/ObjectStates.h"
#include "editor/document/ProfileInfo.h"
#include "editor/drawobj/BoardContext.h"
#include "editor/drawobj/DrawObjList.h"
#include "editor/frames/ProductFrames.h"
#include "editor/show/SoundMng.h"
#include "editor/text/DrawEdit.h"
#include "platform/Each.h"
#include "platform/Paths.h"

#include <QFileInfo>
#include <QRegularExpression>

#include <algorithm>
#include <tuple>

using namespace Qt::StringLiterals;

CMultiDoc::CMultiDoc() : CMultiDoc(CProfileInfo()) {}

CMultiDoc::CMultiDoc(const CProfileInfo &defaults)
    : m_profile(std::make_unique<CProfileInfo>(defaults)), m_sounds(std::make_unique<CSoundMng>())
{}

CMultiDoc::~CMultiDoc()
{
    // Undo steps go first, while the board and its pages are still whole. Pages are shared and may
    // outlive the board, so none may keep a pointer to it.
    m_undo.Clear();
    for (const auto &page : m_pages) // objects may still look for their page, pages not for their board
        page->SetBoard(nullptr);
}

// The master page comes first, so that the normal page added last finds it and refers to it. The
// result is master and page, or master, cover and page.
void CMultiDoc::OnNewDocument(const BACKINFO &paper, bool withCover)
{
    SetPages({});
    AddPage(u"ページ 1"_s, &paper);
    MakeMasterPage(GetPage(0));
    if (withCover) {
        AddPage(u"ページ 1"_s, &paper);
        MakeCoverPage(GetPage(1));
    }
    AddPage(u"1ページ"_s, &paper);
    // Adding pages counted as changes. A new board starts without undo steps and unmodified.
    m_undo.Clear();
    SetModifiedFlag(false);
}

void CMultiDoc::SetDocumentPath(const QString &path)
{
    m_path = path;
    SetTitle(QFileInfo(path).fileName());
}

void CMultiDoc::SetTitle(const QString &title)
{
    m_title = title;
    emit titleChanged();
}

void CMultiDoc::SetModifiedFlag(bool modified)
{
    // A change made outside the undo steps: going back through them can no longer reach the state
    // that was saved.
    if (modified) {
        m_undo.ForgetSaved();
        return NoteChange();
    }
    m_undo.MarkSaved();
    for (const auto &page : m_pages)
        page->SetModifiedFlag(false);
    if (std::exchange(m_modified, false))
        emit modifiedChanged(false);
}

void CMultiDoc::NoteChange()
{
    // Counts each change, also when the board was modified before. The signal comes only with the
    // first one.
    ++m_changes;
    if (!std::exchange(m_modified, true))
        emit modifiedChanged(true);
}

// ---- Pages: looking

QList<CDrawDoc *> CMultiDoc::GetPages() const
{
    return Each<QList<CDrawDoc *>>(m_pages, [](const auto &page) { return page.get(); });
}

CDrawDoc *CMultiDoc::GetPage(int index) const
{
    // An index outside the list gives null, so callers may pass -1 from a search that found
    // nothing.
    return index >= 0 && index < GetPageCount() ? m_pages[size_t(index)].get() : nullptr;
}

int CMultiDoc::GetPageIndex(const CDrawDoc *page) const
{
    const auto found = std::ranges::find_if(m_pages, [&](const auto &p) { return p.get() == page; });
    return found == m_pages.end() ? -1 : int(found - m_pages.begin());
}

CDrawDoc *CMultiDoc::FindPage(PageId id) const
{
    const auto found = std::ranges::find_if(m_pages, [id](const auto &p) { return p->GetId() == id; });
    return found == m_pages.end() ? nullptr : found->get();
}

QList<PageId> CMultiDoc::GetPageIds() const
{
    return Each<QList<PageId>>(m_pages, &CDrawDoc::GetId);
}

int CMultiDoc::CountPages(PageKind kind) const
{
    return int(std::ranges::count_if(m_pages, [&](const auto &p) { return p->GetKind() == kind; }));
}

// The index behind the last page of a kind, which holds because the list is sorted. With 1 master,
// 1 cover and 3 normal pages the answers are 1, 2 and 5.
int CMultiDoc::GetEndOf(PageKind kind) const
{
    return kind == PageKind::Master  ? GetMasterPageCount()
           : kind == PageKind::Cover ? GetMasterPageCount() + GetCoverPageCount()
                                     : GetPageCount();
}

// n counts from 0 and only among pages of this kind, since found is not raised for others.
CDrawDoc *CMultiDoc::FindPageOfKind(PageKind kind, int n) const
{
    int found = 0;
    for (const auto &page : m_pages)
        if (page->GetKind() == kind && found++ == n)
            return page.get();
    return nullptr;
}

int CMultiDoc::FindNormalPage(int from) const
{
    for (int i = std::max(from, 0); i < GetPageCount(); ++i)
        if (GetPage(i)->IsPageShown())
            return i;
    return -1;
}

CDrawDoc *CMultiDoc::GetFirstShownPage() const
{
    for (const int index : {FindNormalPage(0), GetMasterPageCount(), 0}) // when all are hidden, the first of them
        if (CDrawDoc *page = GetPage(index))
            return page;
    return nullptr;
}

// The id may belong to a page that was deleted or is no longer a master. Both count as having
// none, as does a master page itself.
CDrawDoc *CMultiDoc::GetAppliedMasterPage(const CDrawDoc *page) const
{
    CDrawDoc *master = page->IsMasterPage() ? nullptr : FindPage(page->Settings().masterPage);
    return master && master->IsMasterPage() ? master : nullptr;
}

// For a page that comes from another board: looks among the masters here for one with the same
// background and the same stored objects, and leads the page to the first that fits. Also true
// when the foreign master is empty, as nothing to be seen gets lost then.
bool CMultiDoc::KeepsMasterPage(CDrawDoc &page, const CDrawDoc &master) const
{
    const auto background = [](const CDrawDoc &source) {
        const BACKINFO &back = source.Settings().back;
        return std::tie(back.back, back.color, back.image, back.imageMode);
    };
    const bool empty = master.GetObjects().isEmpty() && master.Settings().back.back.kind == PageBackground::None;
    for (int i = 0; !GetAppliedMasterPage(&page) && i < GetMasterPageCount(); ++i)
        if (const CDrawDoc &own = *GetMasterPage(i);
            background(own) == background(master) && StoredBytes(own.GetObjects()) == StoredBytes(master.GetObjects()))
            page.LeadTo(master.GetId(), own.GetId());
    return empty || GetAppliedMasterPage(&page);
}

BACKINFO CMultiDoc::GetTemplateBackInfo() const
{
    const CDrawDoc *page = GetFirstShownPage();
    return page ? page->GetBackInfo() : BACKINFO();
}

QString CMultiDoc::GetNewPageName() const
{
    // Starts behind the number of normal pages and goes up until no name begins with it. With two
    // normal pages it tries 3ページ, and a page named 3ページ with something after it is enough to go on
    // to 4.
    for (int number = GetNormalPageCount() + 1;; ++number) {
        const QString name = u"%1ページ"_s.arg(number);
        if (std::ranges::none_of(m_pages, [&](const auto &p) { return p->GetName().startsWith(name); }))
            return name;
    }
}

void CMultiDoc::RenumberPageNames()
{
    // Only names that consist of nothing but a number and this word are renewed, so names that
    // somebody typed stay.
    static const QRegularExpression numbered(u"^\\d+ページ$"_s);
    for (int i = 0; i < GetPageCount(); ++i) {
        CDrawDoc &page = *GetPage(i);
        const QString name = u"%1ページ"_s.arg(GetPageNumber(i));
        if (page.GetKind() == PageKind::Normal && page.GetName() != name && numbered.match(page.GetName()).hasMatch())
            page.SetName(name);
    }
}

// ---- Pages: changing

CDrawDoc *CMultiDoc::AddPage(const QString &name, const BACKINFO *info)
{
    return InsertPage(GetPageCount(), name, info);
}

CDrawDoc *CMultiDoc::InsertPage(int index, const QString &name, const BACKINFO *info)
{
    if (index < 0 || index > GetPageCount())
        return nullptr;
    // Without a given paper the page follows the first shown one.
    auto page = std::make_shared<CDrawDoc>();
    if (info)
        page->SetBackInfo(*info);
    else
        page->SetBackInfo(GetTemplateBackInfo(), true);
    // Read after SetBackInfo, so that the background is in it. Grid, rulers and guides then come
    // from the profile, also when the background was taken from another page.
    PageSettings settings = page->Settings();
    settings.name = name;
    if (const CDrawDoc *master = GetMasterPage(0))
        settings.masterPage = master->GetId();
    settings.slide.transition = m_profile->slideTransition;
    settings.back.grid = m_profile->grid;
    settings.rulersShown = m_profile->rulersShown;
    settings.guidesShown = m_profile->guidesShown;
    page->SetSettings(settings);
    return InsertPageObject(index, std::move(page));
}

void CMultiDoc::ChangePages(const std::function<void()> &change)
{
    change();
    // Gives masters the lowest value and normal pages the highest. The sort is stable, so pages of
    // one kind keep the order that the change gave them. A page may therefore end up at another
    // index than the one asked for.
    const auto order = [](const auto &page) { return 2 - int(page->GetKind()); };
    std::ranges::stable_sort(m_pages, [&](const auto &a, const auto &b) { return order(a) < order(b); });
    NoteChange();
    emit pagesChanged();
}

CDrawDoc *CMultiDoc::InsertPageObject(int index, std::shared_ptr<CDrawDoc> page)
{
    if (!page || index < 0 || index > GetPageCount())
        return nullptr;
    // Before the page is inserted, as the listeners of pagesChanged may already ask it for its
    // board.
    page->SetBoard(this);
    ChangePages([&] { m_pages.insert(m_pages.begin() + index, page); });
    // Pages 7 and 8 lead to each other and come as 21 and 22. When 21 arrives, its link to 8 has
    // to wait. When 22 arrives, its link to 7 becomes 21, and the link of 21 becomes 22. If the
    // original is on this board, links to it stay.
    for (const auto &copy : m_pages) { // of pages on another board, which may come one by one and lead to each other
        if (copy->GetOrigin() == PageId::None || FindPage(copy->GetOrigin()))
            continue;
        page->LeadTo(copy->GetOrigin(), copy->GetId());
        for (size_t i = 0; copy == page && i < m_pages.size(); ++i)
            m_pages[i]->LeadTo(copy->GetOrigin(), copy->GetId());
    }
    return page.get();
}

bool CMultiDoc::DeletePage(CDrawDoc *page)
{
    const int index = GetPageIndex(page);
    if (index < 0)
        return false;
    // Listeners hear of it while the page is still in its place. The slide range must be adjusted
    // before the page goes, too, because it looks for the neighbours. After the erase the page may
    // no longer exist.
    emit pageAboutToBeRemoved(page);
    LeaveSlideRange(*page);
    ChangePages([&] { m_pages.erase(m_pages.begin() + index); });
    return true;
}

bool CMultiDoc::HasLostLinks() const
{
    // A link without a page is not lost, only one whose page is gone.
    const auto isLost = [this](const CDrawObj *object) {
        const auto *link = dynamic_cast<const CPageLink *>(object->GetHyperLink());
        return link && link->GetPage() != PageId::None && !FindPage(link->GetPage());
    };
    return std::ranges::any_of(m_pages,
                               [&](const auto &page) { return std::ranges::any_of(page->GetObjects(), isLost); });
}

// Keeps the ends of the slide range on pages that stay. If pages 4 to 8 are shown and 4 goes, the
// range begins at the page after it; if 8 goes, it ends at the one before. A range of this page
// alone is cleared, and an end without a neighbour other than a master becomes open.
void CMultiDoc::LeaveSlideRange(const CDrawDoc &page)
{
    SlideRange &range = m_slides.range;
    const auto replace = [&](PageId &end, int by) {
        const CDrawDoc *next = GetPage(GetPageIndex(&page) + by);
        end = next && !next->IsMasterPage() ? next->GetId() : PageId::None;
    };
    if (range == SlideRange{page.GetId(), page.GetId()})
        range = {};
    else if (range.first == page.GetId())
        replace(range.first, 1);
    else if (range.last == page.GetId())
        replace(range.last, -1);
}

bool CMultiDoc::MovePage(CDrawDoc *page, int index)
{
    const int from = GetPageIndex(page);
    if (from < 0)
        return false;
    // Kept for comparison: sorting by kind may bring the page back to where it was, and the answer
    // is then false.
    const Pages former = m_pages;
    const SlideRange &range = m_slides.range;
    // A range of a single page moves along with it.
    if (range.first != range.last && index != from)
        LeaveSlideRange(*page);
    ChangePages([&] {
        // Holds the page while it is in no list. The index counts without it and is limited to the
        // shorter list.
        const std::shared_ptr<CDrawDoc> moved = m_pages[size_t(from)];
        m_pages.erase(m_pages.begin() + from);
        m_pages.insert(m_pages.begin() + std::clamp(index, 0, GetPageCount()), moved);
    });
    return m_pages != former;
}

void CMultiDoc::SetPageKind(CDrawDoc *page, PageKind kind)
{
    if (!page || page->GetKind() == kind)
        return;
    // Within ChangePages, because the new kind gives the page another place in the order. The
    // reference to a master is dropped with the change.
    ChangePages([&] {
        page->ChangeSettings([kind](PageSettings &settings) {
            settings.kind = kind;
            settings.masterPage = PageId::None;
        });
    });
}

// Takes the list as it is, without sorting or counting a change, so the caller passes it in the
// right order. Only pages that are not in the new list are announced as removed.
void CMultiDoc::SetPages(Pages pages)
{
    for (const auto &page : m_pages)
        if (std::ranges::find(pages, page) == pages.end())
            emit pageAboutToBeRemoved(page.get());
    for (const auto &page : pages)
        page->SetBoard(this);
    // The former pages live on in the parameter until the function ends, and thus while listeners
    // react.
    std::swap(m_pages, pages);
    emit pagesChanged();
}

std::shared_ptr<CDrawDoc> CMultiDoc::CopyPage(const CDrawDoc &source, PageId id)
{
    // Belongs to no board yet. The id of the source becomes the origin, by which InsertPageObject
    // later leads links to the copy.
    auto copy = std::make_shared<CDrawDoc>(nullptr, id, source.GetId());
    copy->SetSettings(source.Settings());
    std::vector<std::unique_ptr<CDrawObj>> objects;
    for (const CDrawObj *object : source.GetObjects()) // ids are unique within a page: they can stay
        objects.push_back(object->Snapshot());
    copy->SetObjects(std::move(objects));
    return copy;
}

std::unique_ptr<CMultiDoc> CMultiDoc::CopyWithoutPages() const
{
    auto copy = std::make_unique<CMultiDoc>(*m_profile);
    copy->m_path = m_path;
    copy->m_unitMap = m_unitMap;
    // Takes the mapping by value and points to its own copy, so that later changes to the
    // program's mapping don't reach it.
    if (m_programMap) {
        copy->m_programMapThen = *m_programMap;
        copy->m_programMap = &copy->m_programMapThen;
    }
    return copy;
}

// Unlike a copy for inserting, this keeps the id and the origin, so links, masters and the slide
// range stay valid. It neither sorts nor signals, so pages must come in the order of the board.
void CMultiDoc::AddCopyOf(const CDrawDoc &page)
{
    m_pages.push_back(CopyPage(page, page.GetId()));
    m_pages.back()->SetBoard(this);
    m_pages.back()->SetOrigin(page.GetOrigin());
}

std::unique_ptr<CMultiDoc> CMultiDoc::CopyForDrawing(const CDrawDoc &page) const
{
    RenewFields(page); // nobody may have looked at it since the board was opened
    std::unique_ptr<CMultiDoc> copy = CopyWithoutPages();
    // The page needs its master to be drawn. If it is a master itself, it is left out here and
    // comes once, below.
    for (const auto &master : m_pages)
        if (master->IsMasterPage() && master.get() != &page)
            copy->AddCopyOf(*master);
    copy->AddCopyOf(page);
    return copy;
}

// A full picture of the board at this moment, with objects and sounds of its own, so that work on
// the open board does not change what is being saved.
std::unique_ptr<CMultiDoc> CMultiDoc::CopyForSaving() const
{
    std::unique_ptr<CMultiDoc> copy = CopyWithoutPages();
    copy->m_title = m_title;
    copy->m_stamp = m_stamp;
    copy->m_plan = m_plan;
    *copy->m_sounds = *m_sounds;
    copy->m_slides.range = m_slides.range;
    for (const auto &sound : m_slides.sounds)
        copy->m_slides.sounds.push_back(sound->Snapshot());
    for (const auto &page : m_pages)
        copy->AddCopyOf(*page);
    return copy;
}

CDrawObjList CMultiDoc::CollectProductObjects() const
{
    CDrawObjList products;
    // The colons call the free function for one page, not this method again.
    for (const auto &page : m_pages)
        products.append(::CollectProductObjects(*page));
    return products;
}

// ---- Slide show

int CMultiDoc::GetLastSlidePage() const
{
    // An open end, or one whose page is gone, means the last page of the board. From there it goes
    // back over hidden pages.
    const CDrawDoc *last = FindPage(m_slides.range.last);
    for (int i = last ? GetPageIndex(last) : GetPageCount() - 1; i >= 0; --i)
        if (GetPage(i)->IsPageShown())
            return i;
    return -1;
}

// With no page shown between the ends of the range, the first comes after the last, and there is
// nothing to play.
bool CMultiDoc::HasSlidePage() const
{
    const int first = GetFirstSlidePage();
    return first >= 0 && first <= GetLastSlidePage();
}

CDrawObjList CMultiDoc::ReleaseExclusiveGroup(const CDrawObj &button)
{
    CDrawObjList released;
    const CDrawDoc *page = button.GetDocument();
    const QList<QList<quint16>> groups = page ? page->Settings().exclusiveButtons : QList<QList<quint16>>();
    const auto group = std::ranges::find_if(groups,
                                            [&](const QList<quint16> &ids) { return ids.contains(button.GetId()); });
    for (const quint16 id : group == groups.end() ? QList<quint16>() : *group) {
        CDrawObj *member = page->FindObject(id);
        // The entry of the button itself is removed as well, but only the other members that had
        // one are answered.
        if (member && RemoveLogEntry(*member) && member != &button)
            released.append(member);
    }
    return released;
}

bool CMultiDoc::HasInk() const
{
    return std::ranges::any_of(m_pages, [](const auto &page) { return !page->GetInkStrokes().empty(); });
}

bool CMultiDoc::ConvertInkToObjects()
{
    bool all = true;
    // Without a shortcut, so the ink of the other pages is converted even when one page fails.
    for (const auto &page : m_pages)
        all &= page->ConvertInkToObjects();
    return all;
}

void CMultiDoc::ClearAllInk()
{
    for (const auto &page : m_pages)
        page->GetInkStrokes().clear();
}

// ---- Linked files

QString CMultiDoc::ResolvePath(const QString &path) const
{
    // Web addresses stay as they are. Others are completed from the folder of the board, then led
    // through its own mapping and that of the program, and last looked up on the disk. If nothing
    // is found, the path where it should be comes back, so that callers can name the missing file.
    if (path.isEmpty() || IsHttpUrl(path))
        return path;
    const QString folder = m_path.isEmpty() ? QString() : QFileInfo(m_path).path();
    const QString resolved = m_unitMap.ResolveLinkedPath(PathFromFolder(path, folder), m_path, m_programMap);
    const QString found = FindLinkedFile(resolved);
    return found.isEmpty() ? resolved : found;
}
