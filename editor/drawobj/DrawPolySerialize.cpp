/*
 * Stores and loads figures drawn point by point. The base record comes first, then the points, and
 * last a text that only some files have. Points go out as plain whole-number pairs when the kind
 * alone tells how they are joined, and otherwise through SerializePath; pathOf rebuilds the joins
 * of plain points and also decides, while storing, whether that form is enough. The unrounded path
 * and the carried text travel in the extra data.
 */
#include "editor/drawobj/BoardContext.h"
#include "editor/drawobj/DrawPoly.h"
#include "editor/drawobj/MeasurePoly.h"
#include "editor/drawobj/OldUnits.h"
#include "editor/drawobj/PathRecord.h"
#include "editor/drawobj/StoredTags.h"
#include "editor/drawobj/StoredValues.h"

#include <QtEndian>

using namespace Qt::StringLiterals;

namespace {

const ArchiveClass<CDrawPoly> polyClass("CDrawPoly");
const ArchiveClass<CMeasurePoly> measurePolyClass("CMeasurePoly");

// The plain points of a figure that is no curve, with the types that its kind gives them.
CPathDiagram pathOf(std::vector<CPathDiagram::Point> points, ObjectKind kind)
{
    for (size_t i = 0; i < points.size(); ++i)
        points[i].type = i ? CPathDiagram::LineTo : CPathDiagram::MoveTo;
    // Two points enclose nothing, so a polygon of two stays open. With three, the last point
    // becomes LineTo with Close added.
    const bool closed = kind != ObjectKind::OpenPolyline && kind != ObjectKind::Bezier && points.size() > 2;
    if (closed)
        points.back().type |= CPathDiagram::Close;
    CPathDiagram path(std::move(points));
    if (kind == ObjectKind::Bezier)
        path.MakeBezierTypes();
    // Serialize compares this result with m_path to choose the stored form, so a change to the
    // joins here also changes how plain records already stored are read.
    return path;
}

} // namespace

void CDrawPoly::Serialize(CArchive &ar)
{
    CDrawObj::Serialize(ar);
    if (ar.IsStoring()) {
        // The count is stored in 16 bits: 65536 points would be written as 0.
        if (m_path.Count() > 0xFFFF) {
            ar.Fail({ErrorCode::CannotWrite, u"図形の頂点が多すぎるため、保存できません。"_s});
            return;
        }
        // The points alone would lose how they are joined: whatever its kind does not tell is stored as a curve.
        const bool plain = !IsCurve() && pathOf(m_path.Points(), GetKind()) == m_path;
        // This word tells the reader only which form the points have; loading does not set the
        // object's kind from it. The count goes out twice because the reader expects a capacity
        // behind it.
        ar << quint16(plain ? GetKind() : ObjectKind::Curve) << quint16(m_path.Count()) << quint16(m_path.Count());
        if (!plain)
            SerializePath(ar, m_path);
        else
            for (const CPathDiagram::Point &p : m_path.Points())
                ar << qint32(qRound(p.x)) << qint32(qRound(p.y));
        // No text is written behind the record; StoreExtraData carries it instead.
        return;
    }

    const auto kind = ObjectKind(ar.Get<quint16>());
    const int count = ar.Get<quint16>();
    (void)ar.Get<quint16>(); // capacity
    if (kind == ObjectKind::Curve) {
        SerializePath(ar, m_path);
    } else {
        std::vector<CPathDiagram::Point> points;
        // The count comes from the file, so room is reserved only if the archive can hold that
        // many points of 8 bytes, two qint32 each. Otherwise the loop lets the vector grow and
        // stops when the archive fails.
        if (ar.CanHold(quint64(count), 8))
            points.reserve(size_t(count));
        for (int i = 0; i < count && ar.ok(); ++i) {
            QPoint at;
            SerializePlace(ar, at);
            points.push_back({double(at.x()), double(at.y())});
        }
        m_path = pathOf(std::move(points), kind);
    }
    LoadExactPath(ExtraData(), m_path);
    if (OthersStoreText(ar))
        m_text.Serialize(ar);
    OutlineChanged();
}

// Some programs store the text of a figure behind it, others do not. Behind this record stands another object, and no
// text begins like one: a first look decides for the whole file.
bool CDrawPoly::OthersStoreText(CArchive &ar)
{
    BoardContext *context = BoardContext::Of(ar);
    if (!context || ar.Version() < 801 || !ar.ok())
        return false;
    // The answer is kept in the context that the figures share, so only the first figure with an
    // object behind it looks ahead. With no object left, the question stays open and the result is
    // false.
    if (!context->polygonsHoldText && context->objectsLeft > 0) {
        const QByteArrayView next = ar.Peek(2);
        if (next.size() < 2)
            return false;
        const auto word = qFromLittleEndian<quint16>(next.data());
        // A word such as 0x0005 means a text follows; 0x8003 or 0x7FFF means that the next object
        // begins.
        context->polygonsHoldText = word < 0x8000 && word != 0x7FFF;
    }
    return context->polygonsHoldText.value_or(false);
}

void CDrawPoly::StoreExtraData(CSerializeDataList &list) const
{
    CDrawObj::StoreExtraData(list);
    StoreExactPath(list, m_path);
    QByteArray text;
    if (m_modes[0] || m_modes[1] || !m_text.IsEmpty()) {
        text = Archived([this](CArchive &ar) {
            ar << qint32(m_modes[0]) << qint32(m_modes[1]);
            // A copy is serialized because this method is const and Serialize can change its
            // object.
            CVectText(m_text).Serialize(ar);
        });
    }
    list.SetSerializeData(StoredTag::PolygonText, text);
}

void CDrawPoly::LoadExtraData(const CSerializeDataList &list)
{
    CDrawObj::LoadExtraData(list);
    if (const QByteArray *block = list.FindSerializeData(StoredTag::PolygonText)) {
        CArchive ar(*block);
        ar.Field<qint32>(m_modes[0]).Field<qint32>(m_modes[1]);
        m_text.Serialize(ar);
    }
}

void CDrawPoly::ConvertOldUnits(double dpi)
{
    CDrawObj::ConvertOldUnits(dpi);
    ConvertPath(m_path, OldUnits(dpi));
    OutlineChanged();
}
