#pragma once

#include "editor/drawobj/DrawObj.h"

class CDrawRect;

// A line that joins two objects at their connection points and follows them.
class CConnectObj : public CDrawObj
{
public:
    enum class Style { Leader = 0, Straight = 1, Hook = 2 };

    CConnectObj();
    CConnectObj(const Rect &position, CDrawDoc *document, Style style = Style::Straight);

    const char *ClassName() const override { return "CConnectObj"; }
    void Serialize(CArchive &ar) override;
    bool CopyAttributesTo(CDrawObj &target) const override;

    QPoint GetStart() const { return m_start.at; }
    QPoint GetEnd() const { return m_end.at; }
    // Moves the ends; the bends between them follow.
    void SetEnds(QPoint start, QPoint end);

    void SetPosition(const Rect &position) override;
    Abilities GetAbilities() const override;
    bool IsOpenOutline() const override { return true; }
    void Draw(DrawContext &context) const override;
    bool Intersects(const Rect &area) const override;
    int GetHandleCount() const override { return m_connector == Style::Straight ? 2 : 3; }
    int GetLastHandle() const override { return GetHandleCount(); }
    QPoint GetHandle(int handle) const override;
    PointerShape GetHandleCursor(int) const override { return PointerShape::Adjust; }
    void DrawSelectionFrame(QPainter &painter, const EditHost &view) const override { DrawHandles(painter, view); }
    void TrackHandle(int handle, QPoint to, EditHost *view) override;
    void TrackFinished(int handle) override; // an end that was dropped on an object follows it
    bool TransformPoints(const QTransform &transform) override;
    std::unique_ptr<CDrawRect> ConvertToShape(CDrawDoc *document) const; // a free outline

    int GetPageMask() const override { return ObjPage::OfLines | ObjPage::Shadow; }

protected:
    CPathDiagram BuildOutlinePath() const override;

private:
    struct Point
    {
        QPoint at;
        int third = 0; // carried
        void Serialize(CArchive &ar);
    };
    void SetMidFraction(QPoint to); // the bend passes there
    void Route();
    void TakePoints(const CPathDiagram &line);
    QPoint GetWayOut(QPoint end, QRectF &object) const; // of the object at that end
    void EndsChanged();

    Style m_connector = Style::Straight;
    Point m_start, m_end;
    std::vector<Point> m_middle;
    MovedPath m_moved;
    double m_fraction = 0, m_axis = 0; // where the bend lies between the ends; 0: measured from the start
    std::array<quint8, 64> m_rest{};   // carried
};
