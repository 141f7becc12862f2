#include "editor/text/DrawGlyph.h"

#include "editor/drawobj/UnicodeTexts.h"

namespace {
const ArchiveClass<CDrawGlyph> registration("CDrawGlyph");
}

void CDrawGlyph::Serialize(CArchive &ar)
{
    CDrawObj::Serialize(ar);
    GlyphData &g = m_glyph;
    quint16 kind = quint16(GetKind());
    ar.Field<quint16>(kind);
    g.font.font.Serialize(ar);
    ar.Field<qint32>(g.font.pointSize);
    if (ar.IsStoring() || ar.Version() >= 500)
        ar.Field<qint32>(g.font.charSpacing);
    ar.Field<quint32>(g.font.color).Field<quint32>(g.font.background);
    for (qint32 &value : g.style)
        ar.Field<qint32>(value);
    ar.Field(g.text);
    ar.Field<qint32>(g.naturalRect.left).Field<qint32>(g.naturalRect.top);
    ar.Field<qint32>(g.naturalRect.right).Field<qint32>(g.naturalRect.bottom);
    ar.Field<qint32>(g.layoutShape).Field<qint32>(g.carried);
    if (ar.IsLoading())
        g.font.font.face = LoadFixedText(ExtraData(), FixedText::GlyphFace, g.font.font.face);
}

void CDrawGlyph::StoreExtraData(CSerializeDataList &list) const
{
    CDrawObj::StoreExtraData(list);
    StoreFixedText(list, FixedText::GlyphFace, m_glyph.font.font.face);
}

bool CDrawGlyph::CopyAttributesTo(CDrawObj &target, AttachedObjects *attached) const
{
    if (!CDrawObj::CopyAttributesTo(target, attached))
        return false;
    if (auto *glyph = dynamic_cast<CDrawGlyph *>(&target)) {
        glyph->m_glyph = m_glyph;
    }
    return true;
}

void CDrawGlyph::Draw(DrawContext &context) const
{
    DrawNamedFrame(context, m_glyph.text);
}
