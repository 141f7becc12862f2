#pragma once

#include "editor/drawobj/DrawRect.h"

// Parts of a floor plan: walls along clicked points (kind 48), rectangles (49), doors and windows (50).
class CHousingObj : public CDrawRect
{
public:
    CHousingObj();
    CHousingObj(const Rect &position, CDrawDoc *document, ObjectKind kind = ObjectKind::Wall);

    const char *ClassName() const override { return "CHousingObj"; }
    bool CopyAttributesTo(CDrawObj &target, AttachedObjects *attached = nullptr) const override;
    void SetPosition(const Rect &position) override;
    bool IsOpenOutline() const override;
    void Draw(DrawContext &context) const override;
    void OnDoubleClick(EditHost *view, QPoint at) override; // the next kind of door or window

    const QList<QPoint> &GetWallPoints() const { return m_points; }
    void SetWallPoints(const QList<QPoint> &points);
    double GetWallThickness() const { return m_wallThickness; } // real millimetres
    void SetWallThickness(double mm) { m_wallThickness = mm; }

protected:
    CPathDiagram BuildOutlinePath() const override;
    ObjectKind GetShapeKind() const override;
    void StoreExtraData(CSerializeDataList &list) const override;
    void LoadExtraData(const CSerializeDataList &list) override;

private:
    QPainterPath GetWallBody() const;
    bool IsWall() const { return GetKind() == ObjectKind::Wall && !m_points.isEmpty(); }

    double m_wallThickness = 0;
    QList<QPoint> m_points;
    QByteArray m_fitting; // 108 bytes or none, carried
};
