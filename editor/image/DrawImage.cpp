#include "editor/image/DrawImage.h"

#include "editor/document/MultiDoc.h"
#include "editor/document/ProfileInfo.h"
#include "editor/drawobj/DrawObjList.h"
#include "editor/drawobj/EditHost.h"
#include "editor/drawobj/OldUnits.h"
#include "imaging/effects/Effects.h"
#include "platform/Paths.h"

#include <QScopedValueRollback>

using namespace Qt::StringLiterals;

namespace {
const ArchiveClass<CDrawImage> registration("CDrawImage");
}

const CProfileInfo &CDrawImage::Options() const
{
    static const CProfileInfo standard;
    const CMultiDoc *board = GetDocument() ? GetDocument()->GetBoard() : nullptr;
    return board ? board->DefaultAttributes() : standard;
}

void CDrawImage::InitDefaults(const CProfileInfo &defaults)
{
    SetStyle(defaults.objects[IsScaleImage() ? DefaultsOf::BuildingImage : DefaultsOf::Image]);
    m_data.linked = defaults.linkObjects;
    m_data.fitPaperDpi = defaults.fitToPaperResolution;
}

void CDrawImage::ResetToDefaults()
{
    SetStyle(Options().objects[IsScaleImage() ? DefaultsOf::BuildingImage : DefaultsOf::Image]);
    if (IsLoaded())
        SetFillOn(false);
    m_data.transparent = false;
    m_data.effects.RemoveAll();
    SetAngle(0);
    SetSlantX(0);
    SetSlantY(0);
    ShowWholePicture();
    ApplyScale(100);
    m_data.placed = true;
    m_data.adjusted = false;
}

Abilities CDrawImage::GetAbilities() const
{
    Abilities abilities = CDrawLayout::GetAbilities();
    if (IsScaleImage())
        abilities &= ~(Abilities(Ability::Rotate) | Ability::Slant);
    abilities.setFlag(Ability::Fill, !ShowsPicture()); // a colour would hide it
    return abilities;
}

void CDrawImage::ConvertOldUnits(double dpi)
{
    CDrawLayout::ConvertOldUnits(dpi);
    const OldUnits units(dpi);
    m_data.anchorOffset = units(m_data.anchorOffset);
    m_data.cropFrame = units(m_data.cropFrame);
    m_data.fullFrame = units(m_data.fullFrame);
}

bool CDrawImage::CopyAttributesTo(CDrawObj &target, AttachedObjects *attached) const
{
    if (!CDrawLayout::CopyAttributesTo(target, attached))
        return false;
    if (auto *image = dynamic_cast<CDrawImage *>(&target))
        image->m_data = m_data;
    return true;
}

QString CDrawImage::GetInfoText() const
{
    const bool empty = IsTemplatePlaceholder();
    const QString state = empty ? u" テンプレート枠 / "_s : IsLinked() ? u" リンク / "_s : u" 埋め込み / "_s;
    const QString path = ResolvePath(GetTagText());
    const QString name = empty                               ? GetTemplateInfo().GetCaption()
                         : IsLinked() || QFile::exists(path) ? path
                                                             : GetFileName(path);
    const QString info = state + GetSourceName() + u" / "_s + name;
    const QString more = CDrawLayout::GetInfoText(); // where its link leads
    return more.isEmpty() ? info : info + u'\t' + more;
}

void CDrawImage::SetKeyColor(bool on, const QColor &color)
{
    m_data.transparent = on;
    if (on)
        m_data.keyColour = toColorRef(color);
    m_data.adjusted = true;
}

std::optional<KeyColour> CDrawImage::GetKey() const
{
    if (!m_data.transparent)
        return {};
    return KeyColour{GetKeyColor().rgb(), Options().transparentRange};
}

// ---- Effects

void CDrawImage::ForgetStoredDisplay()
{
    if (std::exchange(m_data.keepsStoredDisplay, false))
        m_data.file.SetStoredDisplay({}, {}, false);
}

void CDrawImage::ApplyEffect(std::unique_ptr<effects::CEffect> effect)
{
    ForgetStoredDisplay();
    if (dynamic_cast<effects::CComlay *>(effect.get()))
        m_data.effects.AddHead(std::move(effect));
    else
        m_data.effects.AddTail(std::move(effect));
}

void CDrawImage::RemoveEffects(const QList<int> &indexes)
{
    ForgetStoredDisplay();
    for (int i = m_data.effects.GetCount() - 1; i >= 0; --i)
        if (indexes.contains(i))
            m_data.effects.RemoveAt(i);
}

// ---- Objects that lie on this picture

CDrawObjList CDrawImage::GetBoundObjects(BoundObjects kind) const
{
    CDrawObjList bound;
    if (!GetDocument() || GetSerialId() == -1)
        return bound;
    for (CDrawObj *object : GetDocument()->GetObjects()) {
        const bool wanted = kind == BoundObjects::All ||
                            (kind == BoundObjects::Texts ? object->IsTextObject() : object->IsImage());
        if (object != this && wanted && object->GetLinkId() == GetSerialId())
            bound.append(object);
    }
    return bound;
}

void CDrawImage::DeleteBoundObjects(BoundObjects kind)
{
    for (CDrawObj *object : GetBoundObjects(kind)) {
        if (!GetDocument()->GetObjects().contains(object))
            continue; // went with one of the others
        if (auto *image = dynamic_cast<CDrawImage *>(object))
            image->DeleteBoundObjects(BoundObjects::All);
        object->Delete();
    }
}

void CDrawImage::OnRemoved()
{
    CDrawLayout::OnRemoved();
    if (IsScaleImage())
        DeleteBoundObjects(BoundObjects::All);
}

void CDrawImage::FollowBoundObjects(const Rect &before, const EditHost *view)
{
    const Rect &after = GetPositionRef();
    if (m_followed || before == after || before.isEmpty() || (view && view->Modifiers() & Qt::ControlModifier))
        return;
    const QScopedValueRollback guard(m_followed, true); // damaged boards may hold pictures that lie on each other
    for (CDrawObj *object : GetBoundObjects(BoundObjects::All)) {
        if (object->IsGroupMember() || (view && view->IsSelected(object)))
            continue; // its group or the same command moves it
        object->FollowPicture(before, after);
    }
}
