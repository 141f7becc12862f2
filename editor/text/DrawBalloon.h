#pragma once

#include "editor/text/DrawEdit.h"

enum class CalloutKind { Plain, Rounded, Cloud, Line1, Line2, Line3, Ellipse };

// A text box with a tail, or with a leader line, whose end the user drags to what it tells about: the base of all
// callouts. The tail is a list of points; what each means is the shape's affair.
class CDrawBalloon : public CDrawEdit
{
public:
    CDrawBalloon() { SetKind(ObjectKind::Callout); }

    const char *ClassName() const override { return "CDrawBalloon"; }
    virtual CalloutKind GetCalloutKind() const { return CalloutKind::Plain; }
    void Serialize(CArchive &ar) override;
    void ConvertOldUnits(double dpi) override;
    void CopyAttributesTo(CDrawObj &target) const override;
    void CopyAttributesKeepLinks(CDrawObj &target) const override;
    void InitDefaults(const CProfileInfo &defaults) override;
    void GetPropData(PROPINFO &info) const override;
    void SetPropData(const PROPINFO &info) override;
    Abilities GetAbilities() const override;
    int GetPageMask() const override
    {
        return ObjPage::OfAreas | ObjPage::Text | (CanHaveShadow() ? int(ObjPage::Shadow) : 0);
    }

    // ---- The tail
    const QList<QPoint> &GetTailPoints() const { return m_tailPoints; }
    void AddTailPoint(QPoint at) { m_tailPoints.append(at); }
    // The place of its handles, from 1; (0, 0) for others.
    virtual QPoint GetLeaderPoint(int n) const { return m_tailPoints.value(n - 1); }
    virtual void MoveTailPoint(int n, QPoint to);
    virtual int GetTipNumber() const { return 1; } // of the handle at the end that points
    virtual bool HasLeaderOptions() const { return false; }
    double GetGap() const { return m_gap; } // between leader line and box, 0.1 mm
    virtual void SetGap(double gap) { m_gap = gap; }
    virtual Rect GetBodyRect() const; // for the text

    // ---- Place, drawing and hitting
    void Draw(DrawContext &context) const override;
    void MoveTo(const Rect &position, EditHost *view = nullptr) override;
    void ScaleBy(double factor) override;
    void TakeShare(const QRectF &share, double letters, EditHost *view) override;
    void ScaleLook(double factor) override;
    bool TransformPoints(const QTransform &transform) override;
    bool Flip(Mirror mirror, EditHost *view = nullptr) override;
    bool Intersects(const Rect &area) const override;
    int HitTest(QPoint at, const EditHost *view = nullptr, bool selected = false) const override;
    bool HitTestText(QPoint at) const override;
    int GetHandleCount() const override;
    QPoint GetHandle(int handle) const override;
    void DrawHandleMarker(QPainter &painter, const EditHost &view, int handle) const override;
    void CycleDragMode() override {}
    void BeginTrack(int handle) override;
    void TrackHandle(int handle, QPoint to, EditHost *view) override;
    void TrackFinished(int handle) override;
    void OnMouseDownAt(EditHost *view, QPoint at) override;
    void OnDoubleClick(EditHost *view, QPoint at) override;
    void OnPlaced(EditHost *view, QPoint at) override;

protected:
    CDrawBalloon(const Rect &position, CDrawDoc *document);

    void StoreExtraData(CSerializeDataList &list) const override;
    void LoadExtraData(const CSerializeDataList &list) override;
    Rect GetTextBox() const override { return GetBodyRect(); }
    void FitToText(bool onlyGrow) override;
    bool HugsText() const override { return false; }
    virtual void DrawCallout(DrawContext &context) const; // everything but the text
    virtual QPainterPath GetHitPath() const { return GetOutline(); }
    virtual void TrackCreation(QPoint to); // the first drag: from the press to here
    // Where a box of that size has to lie so that it fits to the tip.
    virtual Rect GetPlaceBesideTip(const Rect &box) const { return box; }
    bool CarriesTail() const { return m_tailFollows || IsGrouped(); }
    void MoveBox(const Rect &position, EditHost *view); // and nothing else
    virtual void AimAt(QPoint tip) { AimTail(tip); }
    void AimTail(QPoint tip); // and nothing else
    QPoint GetTip() const { return m_tailPoints.value(GetTipNumber() - 1); }
    int CalcLandingLength() const { return int(m_landingLength); }

    QList<QPoint> m_tailPoints;
    double m_gap = 50, m_landingLength = 50; // 0.1 mm
    bool m_tailFollows = true;               // a move of the body takes the end of the tail along
    bool m_creating = false;                 // the drag that makes it goes on

private:
    QPoint GetFirstTip() const; // where the tail of a new callout ends
    bool IsAimed() const;       // the user has moved it
    void PutFirstTip() { MoveTailPoint(GetTipNumber(), GetFirstTip()); }
};

// A callout of the kind, as a tool begins it at a point.
std::unique_ptr<CDrawBalloon> MakeCallout(CalloutKind kind, QPoint at, CDrawDoc *document);
