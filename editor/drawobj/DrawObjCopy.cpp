/*
 * Duplicates a drawing object and carries state between an object and its duplicate. CreateShell
 * makes a bare object of the same class by its name, and the copying methods fill it. Clone gives
 * an object for a page, CloneForDocument also gives it a serial id of its own, and Snapshot keeps
 * the ids so that BringBack can restore the original later. RemapIds and TakeIdentity work on
 * objects that already exist: one translates the ids they refer to, the other lets an object stand
 * in for another.
 */
#include "editor/document/DrawDoc.h"
#include "editor/drawobj/DrawObjPrivate.h"

// Gives null when the registry makes nothing for the class name, so callers test the result before
// they copy into it.
std::unique_ptr<CDrawObj> CDrawObj::CreateShell(CDrawDoc *document) const
{
    std::unique_ptr<CObject> made = ArchiveRegistry::Make(ClassName());
    // The cast is unchecked and relies on the registry making a CDrawObj for the class name of
    // one.
    std::unique_ptr<CDrawObj> shell(static_cast<CDrawObj *>(made.release()));
    if (shell) {
        shell->m_position = m_position;
        shell->m_rotationCentre = m_position.center();
        shell->SetDocument(document);
        if (document)
            shell->m_serialId = shell->m_id = document->NewObjectId();
    }
    return shell;
}

// Leaves the position and m_id of the target alone: CreateShell has set the place, and the id must
// stay unique on its page.
void CDrawObj::CopyAttributesTo(CDrawObj &target) const
{
    target.m_needsLayout = m_needsLayout;
    target.SetLock(m_locked);
    target.SetFix(m_fixed);
    target.m_printable = m_printable;
    target.SetCanBeHit(m_canBeHit);
    target.m_kind = m_kind;
    target.m_kindWord = m_kindWord;
    target.m_style = m_style;
    target.m_angle = m_angle;
    target.m_slantX = m_slantX;
    target.m_slantY = m_slantY;
    target.m_mirrors = m_mirrors;
    target.m_rotationCentre = m_rotationCentre;
    target.m_keepRatio = m_keepRatio;
    target.m_ratio = m_ratio;
    target.m_dragMode = m_dragMode;
    target.m_lineEndStyle = m_lineEndStyle;
    target.m_polygonWord = m_polygonWord;
    target.m_lineWords = m_lineWords;
    target.m_tagText = m_tagText;
    target.m_groupId = m_groupId;
    // Overwrites the serial id that CreateShell drew, so a plain Clone shares it with its source.
    target.m_serialId = m_serialId;
    target.m_linkId = m_linkId;
    // Takes the id of the source, not its second id; Snapshot sets the second id itself
    // afterwards.
    target.m_secondId = m_id;
    target.m_scale = m_scale;
    target.m_shown = m_shown;
    target.m_fromInk = m_fromInk;
    target.m_inkWidth = m_inkWidth;
    target.m_memberRatio = m_memberRatio;
    target.m_exactPlace = m_exactPlace;
    target.m_way = m_way;
    target.m_planId = m_planId;
    target.m_frameRect = m_frameRect;
    target.m_measure = m_measure;
    target.m_connections = m_connections;
    target.m_templateInfo = m_templateInfo;
    target.m_links = m_links;
    target.m_action = m_action;
    // Comes last, since most fields above are written directly and not through setters.
    target.OutlineChanged();
}

std::unique_ptr<CDrawObj> CDrawObj::Clone(CDrawDoc *document) const
{
    std::unique_ptr<CDrawObj> copy = CreateShell(document);
    if (copy)
        CopyAttributesTo(*copy);
    return copy;
}

std::unique_ptr<CDrawObj> CDrawObj::CloneForDocument(CDrawDoc *document) const
{
    std::unique_ptr<CDrawObj> copy = Clone(document);
    if (copy)
        copy->m_serialId = copy->m_id;
    return copy;
}

std::unique_ptr<CDrawObj> CDrawObj::Snapshot() const
{
    // Without a document no new id is drawn from the page; the real page and ids are then written
    // straight into the fields.
    std::unique_ptr<CDrawObj> copy = CreateShell(nullptr);
    if (!copy)
        return copy;
    CopyAttributesKeepLinks(*copy);
    copy->m_document = m_document;
    copy->m_id = m_id;
    copy->m_secondId = m_secondId;
    copy->m_outerGroupId = m_outerGroupId;
    copy->m_position = m_position;
    copy->m_extra = m_extra;
    copy->m_shadowOn = m_shadowOn;
    return copy;
}

void CDrawObj::BringBack(const CDrawObj &snapshot)
{
    m_position = snapshot.m_position;
    snapshot.CopyAttributesKeepLinks(*this);
    m_secondId = snapshot.m_secondId;
    SetDocument(m_document); // also of what it holds
}

void CDrawObj::RemapIds(const QHash<quint16, quint16> &newIds)
{
    const auto remap = [&](auto &id) {
        if (const auto found = newIds.constFind(quint16(id)); found != newIds.cend())
            id = *found;
    };
    // -1 stands for none. Unchecked it would be looked up as 65535, which can be a key of the
    // table.
    if (m_groupId != -1)
        remap(m_groupId);
    if (m_outerGroupId != -1)
        remap(m_outerGroupId);
    if (m_linkId != -1)
        remap(m_linkId);
    if (m_planId)
        remap(*m_planId);
    for (CSideInfo &side : m_measure.sides) {
        remap(side.distanceLineId);
        remap(side.parallelLineId);
    }
}

void CDrawObj::TakeIdentity(const CDrawObj &old)
{
    // Goes through SetId, so the page hears of the change while the object still has its former
    // id.
    SetId(old.m_id);
    m_secondId = old.m_secondId;
    m_serialId = old.m_serialId;
    m_linkId = old.m_linkId;
    m_planId = old.m_planId;
    m_groupId = old.m_groupId;
    m_outerGroupId = old.m_outerGroupId;
    m_memberRatio = old.m_memberRatio;
    m_links = old.m_links;
    m_action = old.m_action;
    m_connections = old.m_connections;
    m_templateInfo = old.m_templateInfo;
    m_locked = old.m_locked;
    m_fixed = old.m_fixed;
    m_printable = old.m_printable;
    m_canBeHit = old.m_canBeHit;
    m_shown = old.m_shown;
}
