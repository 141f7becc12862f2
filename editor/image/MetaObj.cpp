#include "editor/image/MetaObj.h"

#include "editor/drawobj/ObjPages.h"
#include "editor/drawobj/OutlinePainter.h"
#include "editor/drawobj/PropInfo.h"
#include "editor/drawobj/StoredTags.h"

using namespace Qt::StringLiterals;

namespace {
const ArchiveClass<CMetaObj> registration("CMetaObj");
} // namespace

void CMetaObj::Serialize(CArchive &ar)
{
    CImageBalloon::Serialize(ar);
    MetaData &m = m_meta;
    if (!IsLinked()) {
        ar.Field<double>(m.widthMm).Field<double>(m.heightMm);
        ar.Blob(m.emf);
        if (ar.IsLoading())
            m_drawing = m.emf.isEmpty() ? Metafile() : Metafile::fromEmf(m.emf).value_or(Metafile());
    }
    if (ar.IsLoading() && ar.Version() < 521)
        return;
    quint32 count = quint32(m.colors.entries.size());
    ar.Field<quint32>(count);
    if (ar.IsLoading()) {
        if (!ar.CanHold(count, 16))
            return;
        m.colors.entries.resize(count);
        m.colorFlags.resize(count);
    }
    for (qsizetype i = 0; i < m.colors.entries.size(); ++i) {
        ColorMap::Entry &entry = m.colors.entries[i];
        ar.Field<qint32>(m.colorFlags[i]).Field<quint32>(entry.source).Field<quint32>(entry.replacement);
        ar.Field<qint32>(entry.recordType);
    }
}

void CMetaObj::StoreExtraData(CSerializeDataList &list) const
{
    CImageBalloon::StoreExtraData(list);
    list.SetValue<qint32>(StoredTag::CaptionMigrated, m_meta.captionMigrated);
}

void CMetaObj::LoadExtraData(const CSerializeDataList &list)
{
    CImageBalloon::LoadExtraData(list);
    m_meta.captionMigrated = list.Value<qint32>(StoredTag::CaptionMigrated).value_or(0);
}

bool CMetaObj::CopyAttributesTo(CDrawObj &target, AttachedObjects *attached) const
{
    if (!CImageBalloon::CopyAttributesTo(target, attached))
        return false;
    if (auto *meta = dynamic_cast<CMetaObj *>(&target)) {
        meta->m_meta = m_meta;
        meta->m_drawing = m_drawing;
    }
    return true;
}

int CMetaObj::GetPageMask() const
{
    const int colors = m_drawing.isNull() ? 0 : int(ObjPage::Colors);
    return ObjPage::Fill | ObjPage::Line | ObjPage::Size | ObjPage::Shadow | colors;
}

void CMetaObj::GetPropData(PROPINFO &info) const
{
    CImageBalloon::GetPropData(info);
    info.drawingColors.emplace();
    for (const ColorMap::Entry &entry : m_meta.colors.entries)
        if (entry.replacement != entry.source)
            info.drawingColors->insert(entry.source, entry.replacement);
}

void CMetaObj::SetPropData(const PROPINFO &info)
{
    CImageBalloon::SetPropData(info);
    if (!info.drawingColors)
        return;
    m_meta.colors.entries.clear();
    for (const MetaColor &used : m_drawing.usedColors())
        m_meta.colors.entries.append({used.color, info.drawingColors->value(used.color, used.color), used.recordType});
    m_meta.colorFlags.fill(1, m_meta.colors.entries.size());
}

void CMetaObj::Draw(DrawContext &context) const
{
    if (m_drawing.isNull()) {
        DrawNamed(context, u"図面"_s);
        return;
    }
    PaintOutline(context, GetOutlineLook());
    const PainterState state(context.painter);
    context.painter.setOpacity(1 - GetTransparency() / 100.0);
    context.painter.setTransform(GetTransform(), true);
    m_drawing.paint(context.painter, GetPositionRef().normalized().toRectF(), &m_meta.colors);
}
