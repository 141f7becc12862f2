#pragma once

#include "editor/drawobj/DrawObj.h"
#include "imaging/text/VectText.h"

class CDrawRect;

// Figures drawn point by point: closed polygons (kind 6), open lines and freehand lines (7), Bézier figures (19, an
// anchor and two control points in turn) and curves (20). The position is what the points cover.
class CDrawPoly : public CDrawObj
{
public:
    CDrawPoly();
    CDrawPoly(const Rect &position, CDrawDoc *document, ObjectKind kind = ObjectKind::FreeOutline);

    const char *ClassName() const override { return "CDrawPoly"; }
    void Serialize(CArchive &ar) override;
    void ConvertOldUnits(double dpi) override;
    void InitDefaults(const CProfileInfo &defaults) override;
    void CopyAttributesTo(CDrawObj &target) const override;

    // ---- The figure
    const CPathDiagram &GetPath() const { return m_path; }
    void SetPath(const CPathDiagram &path); // the position follows
    int GetPointCount() const { return m_path.Count(); }
    bool IsCurve() const { return GetKind() == ObjectKind::Curve; }
    bool IsOpenOutline() const override { return !m_path.IsClosedPath(); }
    void ToggleClosed(EditHost *view);
    void SetShapeKind(ObjectKind kind) { m_modes[0] = int(kind); }                // of the shape that it was made from
    std::unique_ptr<CDrawRect> ConvertToShape(CDrawDoc *document) const override; // a straight line, or a free outline

    // ---- While it is drawn
    virtual bool AddPoint(QPoint at); // false: the same as the last one
    virtual bool RemoveLastPoint();
    void MoveLastPoint(QPoint to);                           // the one that follows the pointer
    bool ClosesAt(QPoint at) const;                          // a click there closes the figure
    int ReduceFreehand();                                    // fewer points, one smooth curve; 0: too few to reduce
    void AddBezierAnchor(QPoint at);                         // with its control points
    void TrackBezier(QPoint to, bool pulls, EditHost *view); // the last anchor, or the curve at the one before

    // ---- Points of the finished figure, counted from 1
    bool IsEditingPoints() const { return m_editsPoints; } // the handles are the points; else the eight resize
    void SetEditingPoints(bool on);
    int GetCurrentPoint() const { return m_currentPoint; } // the one that was pressed last; 0: none
    void MovePoint(int number, QPoint to, EditHost *view);
    int InsertPointAt(QPoint at, EditHost *view); // on the outline; the new point's number, or 0
    bool DeletePoint(int number, EditHost *view);

    // ---- Place
    void SetPosition(const Rect &position) override;
    QRectF GetExactPlace() const override { return ExactIn(m_path.GetBounds()); }
    bool Flip(Mirror mirror, EditHost *view = nullptr) override;

    // ---- Drawing and handles
    void Draw(DrawContext &context) const override;
    bool Intersects(const Rect &area) const override;
    int GetHandleCount() const override { return m_editsPoints ? GetPointCount() : 8; }
    int GetLastHandle() const override { return GetHandleCount(); }
    QPoint GetHandle(int handle) const override;
    Qt::CursorShape GetHandleCursor(int handle) const override;
    QColor GetHandleColor(const EditHost &view, int handle) const override;
    void BeginTrack(int handle) override;
    void TrackHandle(int handle, QPoint to, EditHost *view) override;
    void OnDoubleClick(EditHost *view, QPoint at) override; // a new point on the outline, while points are edited
    void OnListMembership(bool added) override;
    void DrawSelectionFrame(QPainter &painter, const EditHost &view) const override;

    int GetPageMask() const override
    {
        return (IsOpenOutline() ? ObjPage::OfLines : ObjPage::OfAreas) | ObjPage::Shadow;
    }

protected:
    CPathDiagram BuildOutlinePath() const override { return m_path; }
    void StoreExtraData(CSerializeDataList &list) const override;
    void LoadExtraData(const CSerializeDataList &list) override;

private:
    void PointsChanged(EditHost *view);
    static bool OthersStoreText(CArchive &ar);

    CPathDiagram m_path;
    std::array<int, 2> m_modes{}; // carried; the first is the kind of the shape from which this one was made
    CVectText m_text;             // carried
    bool m_editsPoints = false;
    int m_currentPoint = 0;
    bool m_pulled = false; // the user shaped the curve at the last anchor
};
