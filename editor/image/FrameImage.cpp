#include "editor/image/FrameImage.h"

using namespace Qt::StringLiterals;

namespace {
const ArchiveClass<CFrameImage> registration("CFrameImage");
}

void CFrameImage::Serialize(CArchive &ar)
{
    CDrawImage::Serialize(ar);
    if (ar.IsStoring())
        ar.WriteObject(m_inner.get());
    else
        m_inner = ar.ReadObjectAs<CDrawObj>();
}

void CFrameImage::ConvertOldUnits(double dpi)
{
    CDrawImage::ConvertOldUnits(dpi);
    if (m_inner)
        m_inner->ConvertOldUnits(dpi);
}

bool CFrameImage::CopyAttributesTo(CDrawObj &target, AttachedObjects *attached) const
{
    if (!CDrawImage::CopyAttributesTo(target, attached))
        return false;
    if (auto *frame = dynamic_cast<CFrameImage *>(&target))
        frame->m_inner = m_inner ? m_inner->Snapshot() : nullptr;
    return true;
}

void CFrameImage::SetDocument(CDrawDoc *document)
{
    CDrawImage::SetDocument(document);
    if (m_inner)
        m_inner->SetDocument(document);
}

void CFrameImage::Draw(DrawContext &context) const
{
    if (!IsShown())
        return;
    if (m_inner)
        m_inner->Draw(context);
    DrawNamed(context, u"額縁"_s);
}
