#include "platform/metafile/ColoredMetafile.h"

#include "platform/Archive.h"

#include <QPainter>

void CMetaFile::Attach(const Metafile &metafile)
{
    Clear();
    m_metafile = metafile;
    m_sizeMm = metafile.sizeMm();
}

bool CMetaFile::CollectColors()
{
    if (!HasPicture())
        return false;
    m_colors.DeleteAll();
    for (const MetaColor &color : m_metafile.usedColors())
        m_colors.AddColor(color.color, color.recordType);
    return !m_colors.isEmpty();
}

void CMetaFile::Render(QPainter &painter, const QRectF &rect, double thinnestLine) const
{
    if (!HasPicture())
        return;
    const ColorMap colors = m_colors.toColorMap();
    m_metafile.paint(painter, rect, &colors, thinnestLine);
}

void CMetaFile::Serialize(CArchive &ar)
{
    if (ar.IsStoring()) {
        ar << m_sizeMm.width() << m_sizeMm.height();
        ar.WriteBlob(HasPicture() ? m_metafile.emf() : m_unreadable);
        return;
    }
    Clear();
    const double width = ar.Get<double>(), height = ar.Get<double>();
    m_sizeMm = QSizeF(width, height);
    const QByteArray bytes = ar.ReadBlob();
    if (bytes.isEmpty())
        return;
    if (const Result<Metafile> metafile = Metafile::fromEmf(bytes))
        m_metafile = *metafile;
    else
        m_unreadable = bytes;
}
