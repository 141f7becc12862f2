#include "editor/frames/TextGuideBox.h"

#include "editor/drawobj/OutlinePainter.h"

namespace {
const ArchiveClass<CTextGuideBox> registration("CTextGuideBox");
}

void CTextGuideBox::Serialize(CArchive &ar)
{
    CImageGuideBox::Serialize(ar);
    m_box->Serialize(ar);
}

void CTextGuideBox::ConvertOldUnits(double dpi)
{
    CImageGuideBox::ConvertOldUnits(dpi);
    m_box->ConvertOldUnits(dpi);
}

bool CTextGuideBox::CopyAttributesTo(CDrawObj &target, AttachedObjects *attached) const
{
    if (!CImageGuideBox::CopyAttributesTo(target, attached))
        return false;
    if (auto *frame = dynamic_cast<CTextGuideBox *>(&target)) {
        frame->m_box = m_box->Snapshot();
    }
    return true;
}

void CTextGuideBox::SetDocument(CDrawDoc *document)
{
    CImageGuideBox::SetDocument(document);
    m_box->SetDocument(document);
}

void CTextGuideBox::Draw(DrawContext &context) const
{
    PaintOutline(context, GetOutlineLook());
    DrawNamedFrame(context, GetText());
}
