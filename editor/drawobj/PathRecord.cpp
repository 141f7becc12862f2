/*
 * Writes outlines to an archive in whole numbers and reads them back, keeps the exact places in a
 * separate list, and converts old units. The exact places are laid over points that are already
 * there, so the path must be read before them.
 */
#include "editor/drawobj/PathRecord.h"

#include "editor/drawobj/ExactPlaces.h"
#include "editor/drawobj/OldUnits.h"
#include "editor/drawobj/StoredValues.h"

using namespace Qt::StringLiterals;

void SerializePath(CArchive &ar, CPathDiagram &path)
{
    if (ar.IsStoring()) {
        // Checked before the first write, so that a refused path puts nothing of itself into the
        // archive; 65535 points still fit.
        if (path.Count() > 0xFFFF) {
            ar.Fail({ErrorCode::CannotWrite, u"図形の頂点が多すぎるため、保存できません。"_s});
            return;
        }
        ar << quint16(path.Count());
        for (const CPathDiagram::Point &p : path.Points())
            ar << qint32(qRound(p.x)) << qint32(qRound(p.y)) << p.type;
        return;
    }
    const int count = ar.Get<quint16>();
    std::vector<CPathDiagram::Point> points;
    // A point takes nine bytes: two numbers of 32 bits and the type. The count alone doesn't
    // decide how much is reserved.
    if (ar.CanHold(quint64(count), 9))
        points.reserve(size_t(count));
    for (int i = 0; i < count && ar.ok(); ++i) {
        QPoint at;
        SerializePlace(ar, at);
        points.push_back({double(at.x()), double(at.y()), ar.Get<quint8>()});
    }
    path = CPathDiagram(std::move(points));
}

static QList<QPointF> placesOf(const CPathDiagram &path)
{
    QList<QPointF> places;
    for (const CPathDiagram::Point &p : path.Points())
        places += p.at();
    return places;
}

void StoreExactPath(CSerializeDataList &list, const CPathDiagram &path)
{
    StoreExactPlaces(list, placesOf(path));
}

void LoadExactPath(const CSerializeDataList &list, CPathDiagram &path)
{
    // The loop needs an entry for each point, in the same order.
    const QList<QPointF> exact = LoadExactPlaces(list, placesOf(path));
    for (int i = 0; i < path.Count(); ++i)
        path.SetPoint(i, exact[i]);
}

void ConvertPath(CPathDiagram &path, const OldUnits &units)
{
    for (int i = 0; i < path.Count(); ++i) {
        const QPointF p = path.GetPoint(i);
        path.SetPoint(i, {double(units(int(p.x()))), double(units(int(p.y())))});
    }
}
