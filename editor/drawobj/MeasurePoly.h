#pragma once

#include "editor/drawobj/DrawPoly.h"

// A polygon that shows the lengths of its sides.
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
    bool AddPoint(QPoint at) override
    {
        const bool added = CDrawPoly::AddPoint(at);
        GetMeasureInfo().sides.resize(GetPointCount());
        return added;
    }
    bool RemoveLastPoint() override
    {
        const bool removed = CDrawPoly::RemoveLastPoint();
        GetMeasureInfo().sides.resize(GetPointCount());
        return removed;
    }
};
