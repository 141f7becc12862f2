/*
 * Shows a CAD drawing on a board. The archive holds the name of the file and the conversion values
 * but not the picture, which is made anew from the file on loading; without it, Draw shows only a
 * named frame.
 */
#include "editor/image/DrawDxf.h"

#include "editor/document/DrawDoc.h"
#include "editor/drawobj/BoardContext.h"
#include "editor/drawobj/DrawContext.h"
#include "editor/image/CadDrawings.h"
#include "platform/Paths.h"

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
    // Storing ends here. When loading, a tag that names no CAD file leaves the drawing null.
    if (ar.IsStoring() || !IsCadFileExt(GetTagText()))
        return;
    const BoardContext *context = BoardContext::Of(ar);
    const CDrawDoc *document = context ? context->document : nullptr;
    // The stored values do not enter here, as the conversion runs with default options. A failure
    // gives a null Metafile, not an error, so the board still loads.
    m_drawing = ReadCadDrawing(document ? document->ResolvePath(GetTagText()) : GetTagText(), {}).value_or(Metafile());
}

void CDrawDxf::CopyAttributesTo(CDrawObj &target) const
{
    CDrawImage::CopyAttributesTo(target);
    if (auto *drawing = dynamic_cast<CDrawDxf *>(&target)) {
        drawing->m_conversion = m_conversion;
        drawing->m_drawing = m_drawing;
    }
}

void CDrawDxf::Draw(DrawContext &context) const
{
    if (!IsShown())
        return;
    if (m_drawing.isNull())
        return DrawNamed(context, u"CAD図面"_s);
    CDrawLayout::Draw(context);
    const PainterState state(context.painter);
    // The drawing is painted into the unturned rectangle, and this transform turns it.
    context.painter.setTransform(GetTransform(), true);
    m_drawing.paint(context.painter, GetPositionRef().normalized().toRectF());
}
