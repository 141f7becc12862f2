#include "editor/image/DrawDxf.h"

using namespace Qt::StringLiterals;

namespace {
const ArchiveClass<CDrawDxf> registration("CDrawDxf");
}

void CDrawDxf::Serialize(CArchive &ar)
{
    CDrawImage::Serialize(ar);
    Conversion &c = m_conversion;
    ar.Field<qint32>(c.first).Field<qint32>(c.second).Field<double>(c.scale);
    for (double &value : c.values)
        ar.Field<double>(value);
    ar.Field<quint32>(c.color);
}

bool CDrawDxf::CopyAttributesTo(CDrawObj &target, AttachedObjects *attached) const
{
    if (!CDrawImage::CopyAttributesTo(target, attached))
        return false;
    if (auto *drawing = dynamic_cast<CDrawDxf *>(&target))
        drawing->m_conversion = m_conversion;
    return true;
}

void CDrawDxf::Draw(DrawContext &context) const
{
    if (IsShown())
        DrawNamed(context, u"CAD図面"_s);
}
