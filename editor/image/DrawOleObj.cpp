#include "editor/image/DrawOleObj.h"

#include "editor/drawobj/OldUnits.h"
#include "editor/drawobj/OutlinePainter.h"
#include "editor/drawobj/StoredValues.h"

using namespace Qt::StringLiterals;

namespace {

const ArchiveClass<CDrawOleObj> objectRegistration("CDrawOleObj");
const ArchiveClass<CDrawItem> itemRegistration("CDrawItem");

constexpr QByteArrayView compoundDocument("\xD0\xCF\x11\xE0\xA1\xB1\x1A\xE1", 8);
constexpr int longestItemHead = 64;

} // namespace

// What stands before the document differs between programs; its length always stands right before it.
void CDrawItem::Serialize(CArchive &ar)
{
    if (ar.IsStoring()) {
        ar.WriteBytes(bytes);
        return;
    }
    const QByteArrayView head = ar.Peek(longestItemHead + compoundDocument.size());
    const qsizetype at = QByteArray::fromRawData(head.data(), head.size()).indexOf(compoundDocument);
    if (at < 4) {
        ar.FailDamaged();
        return;
    }
    quint32 length;
    std::memcpy(&length, head.data() + at - 4, 4);
    bytes = ar.ReadBytes(at + qsizetype(length));
}

void CDrawOleObj::Serialize(CArchive &ar)
{
    CDrawObj::Serialize(ar);
    SerializePlace(ar, m_extent);
    if (ar.IsStoring())
        ar.WriteObject(m_item.get());
    else
        m_item = ar.ReadObjectAs<CDrawItem>();
    if (ar.IsStoring() || ar.Version() >= 491)
        SerializePlace(ar, m_fullRect);
    else
        m_fullRect = GetPositionRef();
}

void CDrawOleObj::ConvertOldUnits(double dpi)
{
    CDrawObj::ConvertOldUnits(dpi);
    m_fullRect = OldUnits(dpi)(m_fullRect);
}

bool CDrawOleObj::CopyAttributesTo(CDrawObj &target, AttachedObjects *attached) const
{
    if (!CDrawObj::CopyAttributesTo(target, attached))
        return false;
    if (auto *ole = dynamic_cast<CDrawOleObj *>(&target)) {
        ole->m_extent = m_extent;
        ole->m_fullRect = m_fullRect;
        ole->m_item = m_item;
    }
    return true;
}

void CDrawOleObj::Draw(DrawContext &context) const
{
    PaintOutline(context, GetOutlineLook());
    DrawNamedFrame(context, u"OLE オブジェクト"_s);
}
