#pragma once

#include "editor/drawobj/DrawPoly.h"

// A polygon that shows the lengths of its sides. Its kind says what its handles are: the points (40 and 20), or the
// middles of its sides: to move these (41), for nothing (42), or for parallel lines beside them (43).
class CMeasurePoly : public CDrawPoly
{
public:
    CMeasurePoly() : CMeasurePoly(Rect(), nullptr) {}
    CMeasurePoly(const Rect &position, CDrawDoc *document) : CDrawPoly(position, document, ObjectKind::MeasurePolygon)
    {}
    const char *ClassName() const override { return "CMeasurePoly"; }
    void InitDefaults(const CProfileInfo &defaults) override;
    int GetPageMask() const override;
    void GetPropData(PROPINFO &info) const override;
    void SetPropData(const PROPINFO &info) override;

    // Each side has its record.
    bool AddPoint(QPoint at) override;
    bool RemoveLastPoint() override;
    void SetGivenLength(int side, double mm); // on paper, as it was typed; sides count from 0

    bool HasSideHandles() const;
    int SideAt(QPoint at, const EditHost *view) const; // by the handle in its middle; -1 for none
    bool MoveSide(int side, QPoint through);           // parallel to itself; false when a neighbour would turn over
    // A line beside a side, outside the polygon, and one with marked ends between both.
    void AddParallelLine(int side, double distance); // mm on paper

    int GetHandleCount() const override { return HasSideHandles() ? GetPointCount() : CDrawPoly::GetHandleCount(); }
    QPoint GetHandle(int handle) const override;
    Qt::CursorShape GetHandleCursor(int handle) const override;
    void TrackHandle(int handle, QPoint to, EditHost *view) override;
    void OnDoubleClick(EditHost *view, QPoint at) override;
    int GetContextMenuIndex() const override { return ObjMenu::MeasuredShape; }

private:
    QLineF GetSide(int side) const;
};
