#pragma once

#include "editor/drawobj/DrawRect.h"

#include <QLineF>

#include <functional>
#include <optional>

// Parts of a floor plan: walls (kind 48), pillars (49), doors and windows (50).
class CHousingObj : public CDrawRect
{
public:
    // The sub-kinds of walls and what their points are.
    enum WallForm : quint16 {
        AroundRoom = 0, // two corners
        Continuous = 1, // a line; closed when the last point repeats the first
        Single = 2,     // both ends
        Curved = 3,     // both ends and a point between them
    };

    CHousingObj();
    CHousingObj(const Rect &position, CDrawDoc *document, ObjectKind kind = ObjectKind::Wall);

    const char *ClassName() const override { return "CHousingObj"; }
    void CopyAttributesTo(CDrawObj &target) const override;
    void SetPosition(const Rect &position) override;
    QRectF GetExactPlace() const override;
    Rect GetDisplayRect() const override; // the thickness of a wall never counts
    bool TransformPoints(const QTransform &transform) override;
    bool HasExactPoints() const override { return true; }
    void SetAngle(double degrees) override;
    bool Flip(Mirror mirror, EditHost *view = nullptr) override;
    bool SetScaleDenominator(double scale) override;
    bool IsOpenOutline() const override;
    QString GetInfoText() const override; // how long and thick a wall really is
    Abilities GetAbilities() const override;
    int GetPageMask() const override;
    void Draw(DrawContext &context) const override;
    // Another kind of door or window; the thickness of a wall.
    void OnDoubleClick(EditHost *view, QPoint at) override;

    // The handles of a wall are its points, but for one around a room.
    int GetHandleCount() const override;
    int GetLastHandle() const override { return GetHandleCount(); }
    QPoint GetHandle(int handle) const override;
    bool IsHandleShown(int handle) const override;
    Qt::CursorShape GetHandleCursor(int handle) const override;
    bool IsFreeHandle(int handle) const override; // ends of walls catch by themselves
    void TrackHandle(int handle, QPoint to, EditHost *view) override;
    void DrawSelectionFrame(QPainter &painter, const EditHost &view) const override;
    bool TakesTyping() const override;

    const QList<QPointF> &GetWallPoints() const { return m_points; }
    void SetWallPoints(const QList<QPointF> &points);
    // Lengths that were typed seldom end in whole places. A place that names a corner of the wall means this one.
    std::optional<QPointF> GetCornerAt(QPointF at, double near = 1.5) const;
    double GetWallThickness() const { return m_wallThickness; } // real millimetres
    void SetWallThickness(double mm);
    double GetPaperThickness() const; // 0 for what is no wall

    // ---- What walls, doors and windows make of each other
    // The body as it lies on the page. Ends that make a corner with another wall reach as far as its outer side.
    QPainterPath MakeBody(double thickness, const std::function<bool(QPointF)> &isCorner) const;
    QPainterPath GetMiddleLine() const { return GetTransform().map(GetWallLine()); }
    bool EndsAt(QPointF at) const;
    QLineF GetOpening() const;                   // of a door or window: from post to post in the middle of the wall
    CDrawObjList GetBelongings() const override; // of a wall: its doors and windows
    QList<QLineF> GetSides() const;              // of a wall; those of a round one are short
    void PutOpeningAt(QPointF middle);           // nothing happens to walls
    // A door or window that touches a wall takes its direction and its place in it.
    enum class Joining { Moved, Resized, New };
    void JoinWall(Joining how = Joining::Moved);
    bool StandsAs(const CHousingObj &former) const;
    // A door turns with the side of its wall.
    void TurnWithWall(const CHousingObj &former, const QLineF &was, const QLineF &is, bool mirrored);
    bool IsMirrored() const { return m_mirrored; } // compared with what it was before
    quint16 GetWallId() const { return m_wallId; } // in which it stood last
    void SetWallId(quint16 id) { m_wallId = id; }
    bool AcceptNewContent(EditHost *view, int code = 0) override;
    void TrackFinished(int handle) override;
    Rect GetBoundRect(const EditHost *view = nullptr) const override;

protected:
    CPathDiagram BuildOutlinePath() const override; // the body of a wall, or its line without a thickness
    ObjectKind GetShapeKind() const override;
    void StoreExtraData(CSerializeDataList &list) const override;
    void LoadExtraData(const CSerializeDataList &list) override;

private:
    QPointF LevelWithNeighbours(qsizetype corner, QPointF pointer, QPointF end, const EditHost &view) const;
    QPainterPath GetWallLine() const;
    void DrawWall(DrawContext &context) const;
    bool IsWall() const { return GetKind() == ObjectKind::Wall && !m_points.isEmpty(); }
    bool HasPointHandles() const { return IsWall() && GetKindWord() != AroundRoom; }
    bool IsClosedWall() const;

    quint16 m_wallId = NoObject;
    bool m_mirrored = false;
    double m_wallThickness = 0;
    QList<QPointF> m_points;
    QByteArray m_fitting; // 108 bytes or none, carried
};
