#pragma once

#include "editor/drawobj/DrawObj.h"
#include "editor/drawobj/LengthText.h"

// A line with the distances between measured points written along it.
class CMeasureLine : public CDrawObj
{
public:
    // A measured point. Its text and length belong to the span that ends there.
    struct Point
    {
        QPointF at; // typed lengths seldom end in whole places
        QPoint textShift;
        double givenLength = 0; // 0.1 mm; 0: as measured
        qint32 objectId = -1;   // of the object that it lies on
        QPointF aside = {};     // from here to the spot on that, where the line stays level beside it
        QPointF GetSpot() const { return at + aside; }
        void Serialize(CArchive &ar);
        bool operator==(const Point &) const = default;
    };
    // Lengths are millimetres.
    struct Measures
    {
        double overallLine = 5, extension = 5, lineDistance = 10, textGap = 0;
        qint32 side = 0;
        bool showDots = true, showExtensionLines = true, fillDots = false;
        bool operator==(const Measures &) const = default;
    };

    CMeasureLine() : CMeasureLine(Rect(), nullptr) {}
    CMeasureLine(const Rect &position, CDrawDoc *document);

    const char *ClassName() const override { return "CMeasureLine"; }
    void Serialize(CArchive &ar) override;
    void InitDefaults(const CProfileInfo &defaults) override;
    int GetPageMask() const override;
    void GetPropData(PROPINFO &info) const override;
    void SetPropData(const PROPINFO &info) override;
    void CopyAttributesTo(CDrawObj &target) const override;
    void RemapIds(const QHash<quint16, quint16> &newIds) override;

    const Measures &GetMeasures() const { return m_measures; }
    void SetMeasures(const Measures &measures) { m_measures = measures; }
    const std::vector<Point> &GetPoints() const { return m_points; }
    void SetPoints(std::vector<Point> points);

    // Which side the dimension lines lie on, and how far away, so that the first of them passes a point.
    void PlaceLines(QPoint through, bool sideOnly = false);

    void SetPosition(const Rect &position) override;
    QRectF GetExactPlace() const override { return ExactIn(BuildOutlinePath().GetBounds()); }
    bool TransformPoints(const QTransform &transform) override;
    bool HasExactPoints() const override { return true; }
    Abilities GetAbilities() const override { return Ability::Flip | Ability::LineWidth; }
    bool IsOpenOutline() const override { return true; }
    // The measured points, then the place of the dimension lines.
    int GetHandleCount() const override { return m_points.size() < 2 ? 0 : int(m_points.size()) + 1; }
    int GetLastHandle() const override { return GetHandleCount(); }
    QPoint GetHandle(int handle) const override;
    Qt::CursorShape GetHandleCursor(int) const override { return Qt::CrossCursor; }
    QColor GetHandleColor(const EditHost &view, int handle) const override;
    bool IsFreeHandle(int handle) const override { return handle <= int(m_points.size()); } // it catches by itself
    void TrackHandle(int handle, QPoint to, EditHost *view) override;
    void DrawSelectionFrame(QPainter &painter, const EditHost &view) const override { DrawHandles(painter, view); }
    void Draw(DrawContext &context) const override;
    Rect GetBoundRect(const EditHost *view = nullptr) const override;
    bool Intersects(const Rect &area) const override;

protected:
    CPathDiagram BuildOutlinePath() const override; // through the points
    void StoreExtraData(CSerializeDataList &list) const override;
    void LoadExtraData(const CSerializeDataList &list) override;

private:
    // What is drawn beside the measured points.
    struct Span
    {
        QLineF line;
        const Point *end; // null: the whole length
    };
    struct Lines
    {
        QList<QLineF> extensions;
        QList<Span> spans;
        QList<QPointF> dots;
    };
    struct Text
    {
        QLineF line; // beside which it stands
        QString text;
        LengthText how;
    };
    QList<QPointF> GetPlaces() const;
    void TakePlaces(const QList<QPointF> &places);
    Lines GetLines() const;
    QList<Text> GetTexts(const Lines &lines) const;
    QPointF GetAlong() const;  // a unit from the first measured point towards the second
    QPointF GetAcross() const; // a unit from the measured points towards the dimension lines
    QRectF GetDrawnArea() const;

    Measures m_measures;
    std::vector<Point> m_points;
};
