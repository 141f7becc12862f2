/*
 * Connects an object with the page that owns it: reports changes, follows ids to groups and
 * owners, offers the files it uses to a visitor, and changes its place in the page's order. The
 * page may be null, and the methods that need it then fall back to a plain answer, such as an
 * empty list, false or the path as given. GetGroups is the base for the questions about
 * surrounding groups, and Delete relies on WithAllThatBelongs to take dependent objects along.
 */
#include "editor/document/MultiDoc.h"
#include "editor/drawobj/DrawObjList.h"
#include "editor/drawobj/FillImages.h"
#include "editor/image/DrawImage.h"
#include "imaging/PictureLibrary.h"
#include "platform/Paths.h"

using namespace Qt::StringLiterals;

// What objects ask of the page that owns them.

void CDrawObj::SetDocModified()
{
    if (m_document)
        m_document->NotifyObjectChanged(this);
}

void CDrawObj::SetId(quint16 id)
{
    // The page is told before the id changes, while it can still see the old one; setting the same
    // id again tells it nothing.
    if (m_document && id != m_id)
        m_document->OnIdChange(*this);
    m_id = id;
}

int CDrawObj::GetBoardDpi() const
{
    return m_document ? m_document->Settings().back.resolution : 150;
}

CDrawObjList CDrawObj::GetGroups() const
{
    CDrawObjList groups;
    // Climbs from the innermost group outwards, so the last entry is the outermost.
    for (int parent = GetParentId(); m_document && parent != -1; parent = groups.last()->GetParentId()) {
        CDrawObj *group = m_document->FindObject(quint16(parent));
        if (!group || group == this || groups.contains(group)) // damaged boards may hold groups that contain each other
            break;
        groups.append(group);
    }
    return groups;
}

CDrawObj *CDrawObj::GetTopGroup() const
{
    const CDrawObjList groups = GetGroups();
    return groups.isEmpty() ? nullptr : groups.last();
}

bool CDrawObj::IsEditable() const
{
    // One protected group at any level around the object is enough to make it uneditable.
    return !IsProtected() && !GetGroups().Any(&CDrawObj::IsProtected);
}

CDrawObj *CDrawObj::GetRelatedObject() const
{
    return m_document && HasOwner() ? m_document->FindObject(quint16(GetOwnerId())) : nullptr;
}

CDrawObjList CDrawObj::GetBelongings() const
{
    // WithAllThatBelongs follows this answer, so with an empty list an object is copied or deleted
    // without company.
    return {};
}

QString CDrawObj::GetInfoText() const
{
    const CHyperLink *link = GetHyperLink();
    if (!link)
        return {};
    const QString target = link->GetTarget();
    if (link->GetKind() == CHyperLink::File)
        return u"ハイパーリンクファイル名 / "_s + target;
    if (link->GetKind() == CHyperLink::Web)
        return u"Webページ名 / "_s + target;
    const auto *to = dynamic_cast<const CPageLink *>(link);
    // Each step may come to nothing: no page link, no board, or a page that is not found. A text
    // for the link's action then takes the place of the page name.
    const CMultiDoc *board = to && m_document ? m_document->GetBoard() : nullptr;
    const CDrawDoc *page = board ? board->FindPage(to->GetPage()) : nullptr;
    return u"ハイパーリンクページ名 / "_s + (page ? page->GetName() : GetPageTargetName(to ? to->GetAction() : 0));
}

void CDrawObj::VisitFiles(const FileVisitor &visit)
{
    // Hands one file to the visitor, which may put another path into it; only a changed path is
    // written back through move. Empty paths and web addresses are not offered.
    const auto offer = [&](UsedFile::Use use, const QString &path, const auto &move, const QByteArray &held = {}) {
        if (path.isEmpty() || IsHttpUrl(path))
            return;
        UsedFile file{use, path, held};
        visit(file);
        if (file.path != path)
            move(file.path);
    };
    // When the object is a frame around a picture, the linked file is the picture's, while fill,
    // link and sound below are still the frame's own.
    CDrawImage *picture = PictureIn(this); // in a frame
    CDrawObj &content = picture ? *picture : *this;
    if (content.IsLinked())
        offer(UsedFile::Content, QString(content.GetTagText()), [&](const QString &path) {
            content.MoveLink(path);
            if (&content != this)
                Layout(); // the frame is as large as before
        });
    const CTextureInfo &texture = m_style.texture;
    const CPatternInfo &pattern = m_style.pattern;
    // A texture is offered if the object holds its content or the file is an own one; the content
    // goes along for the visitor.
    if (m_style.fillKind == FillKind::Texture && (!texture.content.isEmpty() || IsOwnTexture(texture.file)))
        offer(
            UsedFile::Fill, QString(texture.file), [this](const QString &path) { SetTextureFile(path); },
            texture.content);
    if (m_style.fillKind == FillKind::Pattern && IsOwnPattern(pattern.file))
        offer(UsedFile::Fill, QString(pattern.file), [this](const QString &path) { SetPatternFile(path); });
    for (const effects::EffectPicture &used : EffectPicturesIn(this))
        if (const QString here = library::find(*used.file, used.library); !library::isInstalled(here))
            offer(
                UsedFile::Fill, QString(*used.file), [&](const QString &path) { *used.file = path; },
                ReadOwnPicture(here));
    if (CHyperLink *link = GetHyperLink(); link && link->GetKind() == CHyperLink::File)
        offer(UsedFile::Target, link->GetTarget(), [link](const QString &path) { link->SetTarget(path); });
    offer(UsedFile::Sound, QString(m_action.soundFile), [this](const QString &path) { m_action.soundFile = path; });
}

QString CDrawObj::ResolvePath(const QString &path) const
{
    return m_document ? m_document->ResolvePath(path) : path;
}

bool CDrawObj::SendToBack()
{
    // Place 0 is the back and the last place the front. Without a page the answer is false.
    return m_document && m_document->MoveObject(this, 0);
}

bool CDrawObj::BringToFront()
{
    return m_document && m_document->MoveObject(this, m_document->GetObjects().size() - 1);
}

bool CDrawObj::Delete()
{
    // Kept in a local because the loop also removes this object, and others may follow it.
    CDrawDoc *page = m_document;
    if (!page || !page->GetObjects().contains(this))
        return false;
    // The list is complete before the first removal, so taking one object away cannot hide what
    // belongs to it.
    for (CDrawObj *object : WithAllThatBelongs({this}))
        page->Remove(object);
    return true;
}
