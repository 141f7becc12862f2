/*
 * Keeps one page of a board: its objects, settings and ink, and the signals that tell others to
 * draw it again. m_objects gives the order from bottom to top, and m_owned owns the same objects
 * at the same indexes, so whatever changes one must change the other. Searches by id use an index
 * that is built when first needed and forgotten when it could be wrong. Changes go through Touch,
 * which marks the page and its board as changed and raises the revision; those of a master page
 * are also signalled for the pages that show it.
 */
#include "editor/document/DrawDoc.h"

#include "editor/document/MultiDoc.h"
#include "editor/drawobj/DrawObjList.h"
#include "editor/frames/ImageGroup.h"
#include "editor/frames/ProductFrames.h"
#include "platform/Dib.h"
#include "platform/PaperTable.h"

#include <QRandomGenerator>

#include <algorithm>
#include <atomic>
#include <mutex>

using namespace Qt::StringLiterals;

namespace {

// Boards are read on several threads.
std::mutex idsInUse;
// Leads from the id a page has in this run to the one its file holds. Use it only under the lock;
// entries are never removed.
QHash<PageId, PageId> idsInFiles;

} // namespace

PageId NewPageId()
{
    static std::atomic<quint64> last = QRandomGenerator::system()->generate64(); // no other run gives the same ones
    return PageId(++last);
}

// A page without an entry goes by its own id.
PageId IdInFiles(PageId page)
{
    const std::lock_guard lock(idsInUse);
    return idsInFiles.value(page, page);
}

void SetIdInFiles(PageId page, PageId stored)
{
    const std::lock_guard lock(idsInUse);
    idsInFiles.insert(page, stored);
}

CDrawDoc::CDrawDoc(CMultiDoc *board, PageId id, PageId origin)
    : m_id(id), m_origin(origin), m_board(board), m_objects(std::make_unique<CDrawObjList>())
{}

CDrawDoc::~CDrawDoc() = default;

// ---- Objects

const CDrawObjList &CDrawDoc::GetObjects() const
{
    return *m_objects;
}

// The master page's objects come first and so lie below the page's own. The list is a copy, but
// the objects still belong to their pages.
CDrawObjList CDrawDoc::GetSeenObjects() const
{
    const CDrawDoc *master = m_board ? m_board->GetAppliedMasterPage(this) : nullptr;
    CDrawObjList objects = master ? master->GetObjects() : CDrawObjList();
    objects.append(GetObjects());
    return objects;
}

// Finds the part of the page that the master page's objects leave free, after margins at the sides
// and at top and bottom. Each object in the way cuts the area down to the largest of the four
// strips around it.
Rect CDrawDoc::GetRoom(int besides, int above) const
{
    constexpr int gap = 50;
    Rect area = Rect({}, GetExtent()).adjusted(besides, above, -besides, -above);
    const auto extentOf = [](const Rect &part) { return part.isEmpty() ? 0 : double(part.width()) * part.height(); };
    // Measured once from the full area, so several cuts together never take more than a third. On
    // 2000 by 3000 the limit is 4,000,000: a header ending at 250 leaves 2000 by 2700 below its
    // gap and is respected, while a band across the middle leaves too little and is ignored.
    const double least = extentOf(area) * 2 / 3; // what leaves less lies behind everything
    for (const CDrawObj *object : GetSeenObjects()) {
        const Rect place = object->GetBoundRect().grown(gap);
        if (object->GetDocument() == this || !object->IsShown() || !place.intersects(area))
            continue;
        const Rect beside[] = {{area.left, place.bottom, area.right, area.bottom},
                               {area.left, area.top, area.right, place.top},
                               {place.right, area.top, area.right, area.bottom},
                               {area.left, area.top, place.left, area.bottom}};
        if (const Rect best = std::ranges::max(beside, {}, extentOf); extentOf(best) >= least)
            area = best;
    }
    return area;
}

// True for what covers the page up to 200 from each edge: on 2970 by 2100 it must reach from 200
// to 2770 and from 200 to 1900.
bool CDrawDoc::IsGround(const Rect &place) const
{
    constexpr int edge = 200;
    return place.contains(Rect({}, GetExtent()).grown(-edge));
}

CDrawObj *CDrawDoc::FindObject(quint16 id) const
{
    if (id == NoObject)
        return nullptr;
    const auto known = m_byId.constFind(id);
    // The id is compared again, as the object may have got another since it was entered.
    if (known != m_byId.cend() && (*known)->GetId() == id)
        return *known;
    // If the index was already complete, a miss is final; otherwise it is built now, once.
    if (std::exchange(m_knowsAllIds, true))
        return nullptr;
    m_byId.clear();
    for (auto object = m_objects->crbegin(); object != m_objects->crend(); ++object) // the first one of an id wins
        m_byId.insert((*object)->GetId(), *object);
    return m_byId.value(id);
}

// Forgets the index only if it holds this object under its present id, or if ids are shared. An
// object that Insert is about to add is not in it yet, so giving it an id costs no rebuilding.
void CDrawDoc::OnIdChange(const CDrawObj &object)
{
    // The index has one entry for each id: three objects with the ids 4, 4 and 7 make two entries.
    const bool shared = m_byId.size() != m_objects->size(); // by objects of damaged boards
    if (m_knowsAllIds && (shared || m_byId.value(object.GetId()) == &object))
        ForgetIds();
}

void CDrawDoc::ForgetIds()
{
    m_byId.clear();
    m_knowsAllIds = false;
}

CDrawObj *CDrawDoc::ObjectAt(QPoint point, const EditHost *view) const
{
    // Searched from the end, because later objects lie on top.
    const auto hit = std::find_if(m_objects->crbegin(), m_objects->crend(), [&](const CDrawObj *object) {
        return object->CanBeHit() && object->IsShown() && object->HitInside(point, view);
    });
    if (hit == m_objects->crend())
        return nullptr;
    // A hit on an object with an owner counts for the owner, if that can be found.
    CDrawObj *owner = (*hit)->HasOwner() ? (*hit)->GetRelatedObject() : nullptr;
    return owner ? owner : *hit;
}

// Counts on from the last id instead of filling gaps, so the id of a removed object does not come
// back at once. NoObject means that no free id was found.
quint16 CDrawDoc::NewObjectId()
{
    for (int tries = 0; tries < NoObject; ++tries) {
        ++m_lastId;
        if (m_lastId != 0 && m_lastId != NoObject && !FindObject(m_lastId))
            return m_lastId;
    }
    return NoObject;
}

CDrawObj *CDrawDoc::Insert(qsizetype index, std::unique_ptr<CDrawObj> object)
{
    if (!object)
        return nullptr;
    CDrawObj *added = object.get();
    added->SetDocument(this);
    // An object keeps its id if that is free here; otherwise it gets a new one, and its serial id
    // follows.
    if (added->GetId() == 0 || FindObject(added->GetId())) {
        added->SetId(NewObjectId());
        added->SetSerialId(added->GetId());
    }
    m_objects->insert(index, added);
    m_owned.insert(m_owned.begin() + index, std::move(object));
    if (m_knowsAllIds && !m_byId.contains(added->GetId()))
        m_byId.insert(added->GetId(), added);
    added->OnListMembership(true);
    Touch();
    emit objectsChanged();
    InvalidateArea(added->GetBoundRect());
    return added;
}

CDrawObj *CDrawDoc::Add(std::unique_ptr<CDrawObj> object)
{
    return Insert(m_objects->size(), std::move(object));
}

CDrawObj *CDrawDoc::AddHead(std::unique_ptr<CDrawObj> object)
{
    return Insert(0, std::move(object));
}

// If the reference is not on this page, the answer is null and the new object is destroyed.
CDrawObj *CDrawDoc::InsertAfter(const CDrawObj *reference, std::unique_ptr<CDrawObj> object)
{
    const qsizetype index = m_objects->lastIndexOf(reference); // mostly one that has just come
    return index < 0 ? nullptr : Insert(index + 1, std::move(object));
}

// Hands the object to the caller; whoever drops the result destroys it. Listeners are told while
// it is still in its place.
std::unique_ptr<CDrawObj> CDrawDoc::Remove(CDrawObj *object)
{
    const qsizetype index = m_objects->indexOf(object);
    if (index < 0)
        return nullptr;
    emit objectAboutToBeRemoved(object);
    const Rect area = object->GetBoundRect();
    object->OnListMembership(false);
    std::unique_ptr<CDrawObj> removed = std::move(m_owned[size_t(index)]);
    m_owned.erase(m_owned.begin() + index);
    // Taken before the object leaves the list, which would change the count. With shared ids the
    // index must go as a whole, so that the next object of the same id can be found.
    const bool shared = m_byId.size() != m_objects->size(); // by objects of damaged boards
    m_objects->removeAt(index);
    if (shared)
        ForgetIds();
    else
        m_byId.remove(removed->GetId());
    Touch();
    emit objectsChanged();
    InvalidateArea(area);
    return removed;
}

bool CDrawDoc::MoveObject(CDrawObj *object, qsizetype index)
{
    const qsizetype from = m_objects->indexOf(object);
    index = std::clamp<qsizetype>(index, 0, m_objects->size() - 1);
    if (from < 0 || from == index)
        return false;
    m_objects->move(from, index);
    const auto first = m_owned.begin();
    // Repeats in m_owned what move did to the list: taking B from 1 to 3 in A B C D gives A C D B
    // in both.
    if (from < index)
        std::rotate(first + from, first + from + 1, first + index + 1);
    else
        std::rotate(first + index, first + from, first + from + 1);
    Touch();
    emit objectsChanged();
    InvalidateArea(object->GetBoundRect());
    return true;
}

// Does not emit objectsChanged; SetObjects does so once the new objects are in.
std::vector<std::unique_ptr<CDrawObj>> CDrawDoc::TakeObjects()
{
    for (CDrawObj *object : std::as_const(*m_objects))
        emit objectAboutToBeRemoved(object);
    m_objects->clear();
    ForgetIds();
    Touch();
    return std::exchange(m_owned, {});
}

// Takes the objects with the ids they have, even if some are 0 or occur twice, unlike Insert. None
// may be null.
void CDrawDoc::SetObjects(std::vector<std::unique_ptr<CDrawObj>> objects)
{
    // The former objects live until all know that they are gone.
    const std::vector<std::unique_ptr<CDrawObj>> former = TakeObjects();
    m_owned = std::move(objects);
    m_objects->reserve(qsizetype(m_owned.size()));
    for (const auto &object : m_owned) {
        object->SetDocument(this);
        m_objects->append(object.get());
    }
    emit objectsChanged();
    InvalidateArea(Rect({}, GetExtent()));
}

// Strokes that give no object stay as ink; true means that none is left, also when there was none.
bool CDrawDoc::ConvertInkToObjects()
{
    CInkPenStrokeList left;
    for (const CInkPenStroke &stroke : std::exchange(m_ink, {})) {
        if (std::unique_ptr<CDrawObj> object = stroke.MakeObject(*this))
            Add(std::move(object));
        else
            left.push_back(stroke);
    }
    m_ink = std::move(left);
    return m_ink.empty();
}

// ---- Settings

void PageSettings::VisitFiles(const FileVisitor &visit)
{
    if (back.back.kind == PageBackground::Image && !back.image.isEmpty()) {
        // JPEG data begin with these two bytes; anything else is handed out under the PNG name.
        const bool photo = back.image.startsWith("\xFF\xD8");
        UsedFile ground{UsedFile::Fill, photo ? u"背景.jpg"_s : u"背景.png"_s, back.image};
        visit(ground);
    }
    if (slide.soundFile.isEmpty())
        return;
    UsedFile file{UsedFile::Sound, slide.soundFile, {}};
    visit(file);
    // The visitor may change the path of the sound, and the page keeps what it answers. The
    // background picture is only handed out.
    slide.soundFile = file.path;
}

void CDrawDoc::SetSettings(const PageSettings &wanted)
{
    PageSettings settings = wanted;
    // The name is settled before the comparison, so that a mere difference in naming is no change.
    // Paper is in mm and the table takes tenths: 210 becomes 2100.
    settings.back.paperName = CPaperTable::NameFor(settings.back.paperName, settings.back.paper * 10);
    if (settings == m_settings)
        return;
    // Only another paper size makes plans leave the ground, and they do so while m_settings still
    // holds the former size.
    for (CDrawObj *object : settings.back.paper == m_settings.back.paper ? CDrawObjList() : GetObjects())
        if (IsPlan(object))
            static_cast<CDrawImage *>(object)->LeaveGround();
    m_settings = std::move(settings);
    Touch();
    emit settingsChanged();
}

void CDrawDoc::SetBackInfo(const BACKINFO &info, bool paperOnly)
{
    PageSettings settings = m_settings;
    BACKINFO &back = settings.back;
    if (paperOnly) {
        back.paperKind = info.paperKind;
        back.orientation = info.orientation;
        back.paper = info.paper;
        back.paperName = info.paperName;
        back.printerName = info.printerName;
        back.resolution = info.resolution;
    } else {
        back = info;
    }
    SetSettings(settings);
}

// The size is meant for the present orientation: 210 by 297 becomes 297 by 210 if the orientation
// changes. A paperKind of 0 or less keeps the former one; a size that is refused changes nothing.
bool CDrawDoc::SetPaper(QSize mm, int orientation, int paperKind)
{
    if (!IsPaperSize(mm))
        return false;
    PageSettings settings = m_settings;
    BACKINFO &back = settings.back;
    back.paper = orientation == back.orientation ? mm : mm.transposed();
    back.orientation = orientation;
    if (paperKind > 0)
        back.paperKind = paperKind;
    SetSettings(settings);
    return true;
}

QImage CDrawDoc::GetBackgroundImage() const
{
    // Decodes only when the bytes have changed. Bytes that cannot be decoded are remembered too,
    // with an empty picture, so they are not tried again at each drawing.
    if (m_settings.back.image != m_decodedFrom) {
        m_decodedFrom = m_settings.back.image;
        m_backgroundImage = fromDib(m_decodedFrom).value_or(QImage());
    }
    return m_backgroundImage;
}

// ---- Open groups

CDrawObj *CDrawDoc::GetOpenGroup() const
{
    const auto isOpen = [](const CDrawObj *object) {
        const auto *group = dynamic_cast<const CImageGroup *>(object);
        return group && group->IsOpen() && group->GetOuterGroupId() == -1;
    };
    const auto found = std::ranges::find_if(*m_objects, isOpen);
    return found == m_objects->end() ? nullptr : *found;
}

QList<quint16> CDrawDoc::CloseOpenGroup()
{
    QList<quint16> closed;
    // Ends only because BindMembers closes the group; one that stayed open would be found again
    // for ever.
    while (CDrawObj *group = GetOpenGroup()) {
        static_cast<CImageGroup *>(group)->BindMembers(false);
        closed.append(group->GetId());
    }
    return closed;
}

// ---- Files

QString CDrawDoc::ResolvePath(const QString &path) const
{
    return m_board ? m_board->ResolvePath(path) : path;
}

// Turns what led to the former page towards the new one: the choice of master page, and links
// whose page the board no longer has. Links that still find their page stay.
void CDrawDoc::LeadTo(PageId former, PageId now)
{
    if (m_settings.masterPage == former)
        ChangeSettings([now](PageSettings &settings) { settings.masterPage = now; });
    for (CDrawObj *object : std::as_const(*m_objects)) {
        const auto *link = dynamic_cast<const CPageLink *>(object->GetHyperLink());
        const bool isLost = link && !(m_board && m_board->FindPage(link->GetPage()));
        // Compared by the ids in files, since one stored page can have different ids in memory.
        if (!isLost || IdInFiles(link->GetPage()) != IdInFiles(former))
            continue;
        object->SetHyperLink(std::make_unique<CPageLink>(now));
        object->SetDocModified();
    }
}

// ---- Changes

void CDrawDoc::Touch()
{
    SetModifiedFlag();
    RenewPicture();
}

// Renews the revision without marking the page as changed, so it also serves for mere redrawing.
void CDrawDoc::RenewPicture()
{
    static std::atomic<quint64> changes = 0; // of all pages: a page that gets another master page grows as well
    m_revision = ++changes;
    for (CDrawDoc *page : PagesShowingThis())
        emit page->pictureChanged();
}

QList<CDrawDoc *> CDrawDoc::PagesShowingThis()
{
    QList<CDrawDoc *> pages{this};
    for (int i = 0; m_board && IsMasterPage() && i < m_board->GetPageCount(); ++i)
        if (CDrawDoc *page = m_board->GetPage(i); m_board->GetAppliedMasterPage(page) == this)
            pages += page;
    return pages;
}

void CDrawDoc::SetModifiedFlag(bool modified)
{
    m_modified = modified;
    // Falls with the modified flag, but setting that flag does not raise it.
    m_onlyHere &= modified;
    if (modified && m_board)
        m_board->NoteChange();
}

// The newer of the page and its master page: 12 and 15 give 15, and the next change to either
// gives at least 16.
quint64 CDrawDoc::GetRevision() const
{
    const CDrawDoc *master = m_board ? m_board->GetAppliedMasterPage(this) : nullptr;
    return master ? std::max(m_revision, master->m_revision) : m_revision;
}

void CDrawDoc::InvalidateArea(const Rect &area, CDrawObj *object)
{
    RenewPicture();
    for (CDrawDoc *page : PagesShowingThis())
        emit page->areaChanged(area, object);
}

// The bounds are taken after objectChanged, so they include what its direct listeners did to the
// object.
void CDrawDoc::NotifyObjectChanged(CDrawObj *object)
{
    Touch();
    emit objectChanged(object);
    InvalidateArea(object->GetBoundRect(), object);
}
