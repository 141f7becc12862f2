/*
 * Implements the box with line and fill: its stored form, copying and drawing. One Serialize
 * serves both loading and saving, so the order and width of the fields are the file format.
 */
#include "editor/drawobj/DrawLayout.h"

#include "editor/drawobj/DrawContext.h"
#include "editor/drawobj/OutlinePainter.h"

namespace {
const ArchiveClass<CDrawLayout> registration("CDrawLayout");
}

CDrawLayout::CDrawLayout() : CDrawLayout(Rect(), nullptr) {}

CDrawLayout::CDrawLayout(const Rect &position, CDrawDoc *document) : CDrawObj(position, document)
{
    SetKind(ObjectKind::LayoutBox);
}

void CDrawLayout::Serialize(CArchive &ar)
{
    CDrawObj::Serialize(ar);
    ar.Field<quint16>(m_layoutMode);
    // Follows the base data, so that on loading the block's line and fill overwrite those read
    // before.
    SerializeBlock(ar);
}

void CDrawLayout::SerializeBlock(CArchive &ar)
{
    ar.Field<qint32>(m_style.lineOn).Field<quint16>(m_blockWord);
    m_style.pen.Serialize(ar);
    ar.Field<double>(m_style.lineWidth).Field<qint32>(m_style.fillOn);
    m_style.brush.Serialize(ar);
    for (quint8 &byte : m_blockRest)
        ar.Field<quint8>(byte);
}

void CDrawLayout::CopyAttributesTo(CDrawObj &target) const
{
    CDrawObj::CopyAttributesTo(target);
    // The target may be of another kind; it then gets the common attributes alone.
    if (auto *box = dynamic_cast<CDrawLayout *>(&target)) {
        box->m_layoutMode = m_layoutMode;
        box->m_blockWord = m_blockWord;
        box->m_blockRest = m_blockRest;
    }
}

void CDrawLayout::SetFillOn(bool on)
{
    // For an object that cannot be filled, a request to switch on becomes one to switch off, which
    // also clears the fill kind, texture and pattern file.
    CDrawObj::SetFillOn(on && CanFill());
}

void CDrawLayout::Draw(DrawContext &context) const
{
    if (IsShown())
        PaintOutline(context, GetOutlineLook());
}
