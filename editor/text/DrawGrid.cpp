#include "editor/text/DrawGrid.h"

#include "editor/drawobj/OutlinePainter.h"
#include "editor/drawobj/UnicodeTexts.h"

#include <QBuffer>

using namespace Qt::StringLiterals;

namespace {

const ArchiveClass<CDrawGrid> gridRegistration("CDrawGrid");
const ArchiveClass<CTotalTable> totalRegistration("CTotalTable");
const ArchiveClass<CListTable> listRegistration("CListTable");

constexpr int cellTag = 104;
enum CellField { Text = 0x1, Background = 0x10, TextColor = 0x20, Format = 0x40, Font = 0x80 };

void serializeSizes(CArchive &ar, QList<quint32> &sizes)
{
    qint32 count = qint32(sizes.size());
    ar.Field<qint32>(count);
    if (ar.IsLoading()) {
        sizes.clear();
        if (count > 0 && ar.CanHold(quint64(count), 4))
            sizes.resize(count);
    }
    for (quint32 &size : sizes)
        ar.Field<quint32>(size);
}

} // namespace

void CGridCell::Serialize(CArchive &ar)
{
    quint32 mask = (text ? Text : 0) | (background ? Background : 0) | (textColor ? TextColor : 0) |
                   (format ? Format : 0) | (font ? Font : 0);
    ar.Field<quint32>(mask);
    if (mask & Text) {
        QByteArray utf8 = text.value_or(QString()).toUtf8();
        ar.Blob(utf8);
        text = QString::fromUtf8(utf8);
    }
    for (const auto &[bit, field] : {std::pair(Background, &background), {TextColor, &textColor}, {Format, &format}})
        if (mask & bit) {
            quint32 value = field->value_or(0);
            ar.Field<quint32>(value);
            *field = value;
        }
    if (mask & Font) {
        if (!font)
            font.emplace();
        font->Serialize(ar);
    }
}

void CDrawGrid::Serialize(CArchive &ar)
{
    CDrawRect::Serialize(ar);
    GridData &g = m_grid;
    ar.Field<qint32>(g.fixedColumns).Field<qint32>(g.fixedRows).Field<qint32>(g.columns).Field<qint32>(g.rows);
    serializeSizes(ar, g.columnWidths);
    serializeSizes(ar, g.rowHeights);
    ar.Field<qint32>(g.defaultColumnWidth).Field<qint32>(g.defaultRowHeight);
    ar.Field<qint32>(g.horizontalMargin).Field<qint32>(g.verticalMargin);
    ar.Field<qint32>(g.lineMode).Field<qint32>(g.flag);
    for (quint32 &color : g.colors)
        ar.Field<quint32>(color);
    g.font.Serialize(ar);
    g.secondFont.Serialize(ar);
    if (ar.IsLoading()) {
        g.font.face = LoadFixedText(ExtraData(), FixedText::GridFace, g.font.face);
        g.secondFont.face = LoadFixedText(ExtraData(), FixedText::SecondGridFace, g.secondFont.face);
    }
}

void CDrawGrid::StoreExtraData(CSerializeDataList &list) const
{
    CDrawRect::StoreExtraData(list);
    StoreFixedText(list, FixedText::GridFace, m_grid.font.face);
    StoreFixedText(list, FixedText::SecondGridFace, m_grid.secondFont.face);
    QBuffer buffer;
    buffer.open(QIODevice::WriteOnly);
    CArchive ar(&buffer);
    ar << quint32(m_grid.cells.size());
    for (auto [place, cell] : m_grid.cells) {
        ar << place.first << place.second;
        cell.Serialize(ar);
    }
    const bool written = !m_grid.cells.empty() && ar.Close();
    list.SetSerializeData(cellTag, written ? buffer.data() : QByteArray());
}

void CDrawGrid::LoadExtraData(const CSerializeDataList &list)
{
    CDrawRect::LoadExtraData(list);
    m_grid.cells.clear();
    const QByteArray *bytes = list.FindSerializeData(cellTag);
    if (!bytes)
        return;
    CArchive ar(*bytes);
    for (auto count = ar.Get<quint32>(); count > 0 && ar.ok(); --count) {
        const auto row = ar.Get<quint16>();
        const auto column = ar.Get<quint16>();
        m_grid.cells[{row, column}].Serialize(ar);
    }
}

bool CDrawGrid::CopyAttributesTo(CDrawObj &target, AttachedObjects *attached) const
{
    if (!CDrawRect::CopyAttributesTo(target, attached))
        return false;
    if (auto *grid = dynamic_cast<CDrawGrid *>(&target)) {
        grid->m_grid = m_grid;
    }
    return true;
}

void CDrawGrid::Draw(DrawContext &context) const
{
    PaintOutline(context, GetOutlineLook());
    DrawNamedFrame(context, u"表"_s);
}
