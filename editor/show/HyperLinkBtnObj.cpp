#include "editor/show/HyperLinkBtnObj.h"

#include "editor/drawobj/OutlinePainter.h"
#include "editor/frames/ImageGroup.h"
#include "editor/image/MetaObj.h"
#include "editor/text/DrawEdit.h"

using namespace Qt::StringLiterals;

namespace {
const ArchiveClass<CHyperLinkBtnObj> oldRegistration("CHyperLinkBtnObj");
const ArchiveClass<CHyperLinkImgBtn> registration("CHyperLinkImgBtn");
} // namespace

void CHyperLinkBtnObj::Serialize(CArchive &ar)
{
    CDrawObj::Serialize(ar);
    const auto since = [&](int first) { return ar.IsStoring() || ar.Version() >= first; };
    ButtonData &b = m_button;
    ar.Field<quint32>(b.action).Field<double>(b.bevel);
    if (since(539))
        ar.Field<quint32>(b.shape).Field<double>(b.corner);
    if (since(541))
        ar.Field<double>(b.arrowHeadWidth).Field<double>(b.arrowShaft);
}

bool CHyperLinkBtnObj::CopyAttributesTo(CDrawObj &target, AttachedObjects *attached) const
{
    if (!CDrawObj::CopyAttributesTo(target, attached))
        return false;
    if (auto *button = dynamic_cast<CHyperLinkBtnObj *>(&target)) {
        button->m_button = m_button;
    }
    return true;
}

void CHyperLinkBtnObj::Draw(DrawContext &context) const
{
    PaintOutline(context, GetOutlineLook());
    DrawNamedFrame(context, u"ボタン"_s);
}

CHyperLinkImgBtn::CHyperLinkImgBtn()
    : m_parts{std::make_unique<CDrawImage>(), std::make_unique<CMetaObj>(), std::make_unique<CDrawEdit>(),
              std::make_unique<CImageGroup>()}
{}

std::unique_ptr<CHyperLinkImgBtn> CHyperLinkImgBtn::CreateFromButton(const CHyperLinkBtnObj &button)
{
    auto made = std::make_unique<CHyperLinkImgBtn>();
    made->SetPosition(button.GetPositionRef());
    made->m_button = button.GetButtonData();
    button.CDrawObj::CopyAttributesTo(*made);
    made->Action() = button.Action();
    made->SetId(button.GetId());
    made->SetSerialId(button.GetSerialId());
    return made;
}

void ReplaceOldButtons(std::vector<std::unique_ptr<CDrawObj>> &objects)
{
    for (auto &object : objects)
        if (auto *button = dynamic_cast<CHyperLinkBtnObj *>(object.get()); button && !button->IsImageButton())
            object = CHyperLinkImgBtn::CreateFromButton(*button);
}

void CHyperLinkImgBtn::Serialize(CArchive &ar)
{
    CHyperLinkBtnObj::Serialize(ar);
    const auto since = [&](int first) { return ar.IsStoring() || ar.Version() >= first; };
    if (since(545))
        ar.Field(m_name);
    if (since(606))
        ar.Field<quint32>(m_switch);
    const auto &[image, metafile, text, group] = m_parts;
    image->Serialize(ar);
    metafile->Serialize(ar);
    if (since(606))
        text->Serialize(ar);
    if (since(608))
        group->Serialize(ar);
    else if (ar.Version() >= 544)
        group->CDrawObj::Serialize(ar); // an older group, which had nothing of its own
}

void CHyperLinkImgBtn::ConvertOldUnits(double dpi)
{
    CHyperLinkBtnObj::ConvertOldUnits(dpi);
    for (const auto &part : m_parts)
        part->ConvertOldUnits(dpi);
}

bool CHyperLinkImgBtn::CopyAttributesTo(CDrawObj &target, AttachedObjects *attached) const
{
    if (!CHyperLinkBtnObj::CopyAttributesTo(target, attached))
        return false;
    if (auto *button = dynamic_cast<CHyperLinkImgBtn *>(&target)) {
        button->m_name = m_name;
        button->m_switch = m_switch;
        for (size_t i = 0; i < m_parts.size(); ++i)
            button->m_parts[i] = m_parts[i]->Snapshot();
    }
    return true;
}

void CHyperLinkImgBtn::SetDocument(CDrawDoc *document)
{
    CHyperLinkBtnObj::SetDocument(document);
    for (const auto &part : m_parts)
        part->SetDocument(document);
}
