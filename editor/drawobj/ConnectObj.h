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
    void CopyAttributesTo(CDrawObj &target) const override;

    QPoint GetStart() const { return m_start.at; }
    QPoint GetEnd() const { return m_end.at; }
    // Moves the ends; the bends between them follow.
    void SetEnds(QPoint start, QPoint end);
    // Each end holds on to the object on whose connection point it lies.
    void JoinObjects();
    // Objects that moved, turned or changed their size take their end along. A line that was moved alone lets go.
    void FollowObjects();

    bool FixUpAfterLoad() override;
    void RemapIds(const QHash<quint16, quint16> &newIds) override;
    void OnPlaced(EditHost *, QPoint) override { JoinObjects(); }

    void SetPosition(const Rect &position) override;
    Abilities GetAbilities() const override;
    bool IsOpenOutline() const override { return true; }
    void Draw(DrawContext &context) const override;
    bool Intersects(const Rect &area) const override;
    int GetHandleCount() const override { return m_connector == Style::Straight ? 2 : 3; }
    int GetLastHandle() const override { return GetHandleCount(); }
    QPoint GetHandle(int handle) const override;
    Qt::CursorShape GetHandleCursor(int) const override { return Qt::CrossCursor; }
    void DrawSelectionFrame(QPainter &painter, const EditHost &view) const override { DrawHandles(painter, view); }
    void TrackHandle(int handle, QPoint to, EditHost *view) override;
    void TrackFinished(int handle) override;
    bool TransformPoints(const QTransform &transform) override;
    std::unique_ptr<CDrawRect> ConvertToShape(CDrawDoc *document) const override;

    int GetPageMask() const override { return ObjPage::OfLines | ObjPage::Shadow; }

protected:
    CPathDiagram BuildOutlinePath() const override;
    void StoreExtraData(CSerializeDataList &list) const override;
    void LoadExtraData(const CSerializeDataList &list) override;

private:
    struct Point
    {
        QPoint at;
        int third = 0; // carried
        void Serialize(CArchive &ar);
    };
    // The object at an end, and where its point lay when the end was led there.
    struct Joined
    {
        quint16 object = NoObject, point = 0;
        QPoint at;
    };
    std::optional<QPoint> GetPoint(const Joined &end) const; // now
    void SetMidFraction(QPoint to);                          // the bend passes there
    void Route();
    void TakePoints(const CPathDiagram &line);
    QPoint GetWayOut(QPoint end, QRectF &object) const; // of the object at that end
    void EndsChanged();

    Style m_connector = Style::Straight;
    Point m_start, m_end;
    std::array<Joined, 2> m_joined;
    bool m_knowsObjects = true; // boards of former versions and other programs tell them by place alone
    std::vector<Point> m_middle;
    MovedPath m_moved;
    double m_fraction = 0, m_axis = 0; // where the bend lies between the ends; 0: measured from the start
    std::array<quint8, 64> m_rest{};   // carried
};
