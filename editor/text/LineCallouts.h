#pragma once

#include "editor/text/DrawBalloon.h"

// The callouts that point with a line: a box with text, a gap, and a leader line with heads at its ends.
class CLineCallout : public CDrawBalloon
{
public:
    int GetPageMask() const override { return CDrawBalloon::GetPageMask() | ObjPage::Arrows; }
    bool HasLeaderOptions() const override { return true; }
    void SetGap(double gap) override;
    void MoveTo(const Rect &position, EditHost *view = nullptr) override;
    Rect GetBoundRect(const EditHost *view = nullptr) const override;

protected:
    CLineCallout() = default;
    CLineCallout(const Rect &position, CDrawDoc *document); // 5 cm wide and high

    // From the tip to the box.
    virtual QList<QPoint> GetLeader() const { return {GetLeaderPoint(1), GetLeaderPoint(2)}; }
    virtual void FitTailToBox() = 0; // after the box has changed
    void DrawCallout(DrawContext &context) const override;
    void TrackCreation(QPoint to) override { MoveTailPoint(2, to); }
    void SetRectTracked(const QRectF &position, EditHost *view) override;
    void AimAt(QPoint tip) override; // the box goes beside it
    void KeepAttachPoint();          // boards hold it, though it follows from the box

private:
    QPainterPath GetLeaderPath() const;
};

// The line runs along an edge of the box, to which the tip is bound.
class CDrawGuideBox3 : public CLineCallout
{
public:
    CDrawGuideBox3() = default;
    CDrawGuideBox3(const Rect &position, CDrawDoc *document) : CLineCallout(position, document) {}

    const char *ClassName() const override { return "CDrawGuideBox3"; }
    CalloutKind GetCalloutKind() const override { return CalloutKind::Line1; }
    void Serialize(CArchive &ar) override;
    void CopyAttributesTo(CDrawObj &target) const override;
    QPoint GetLeaderPoint(int n) const override;
    void MoveTailPoint(int n, QPoint to) override;
    void MoveTo(const Rect &position, EditHost *view = nullptr) override;
    bool Flip(Mirror mirror, EditHost *view = nullptr) override;
    void TrackHandle(int handle, QPoint to, EditHost *view) override;

protected:
    Rect GetPlaceBesideTip(const Rect &box) const override;
    void FitTailToBox() override;
    void AimAt(QPoint tip) override;

private:
    bool RunsUpright() const { return m_side == 2 || m_side == 3 || m_side == 6 || m_side == 7; }

    qint32 m_side = 8; // where the tip lies, as CalcSideCode tells
};

// The line leaves the side that faces the tip, and goes straight there.
class CDrawGuideBox4 : public CLineCallout
{
public:
    CDrawGuideBox4() = default;
    CDrawGuideBox4(const Rect &position, CDrawDoc *document) : CLineCallout(position, document) {}

    const char *ClassName() const override { return "CDrawGuideBox4"; }
    CalloutKind GetCalloutKind() const override { return CalloutKind::Line2; }
    QPoint GetLeaderPoint(int n) const override;
    void MoveTailPoint(int n, QPoint to) override;

protected:
    Rect GetPlaceBesideTip(const Rect &box) const override;
    void FitTailToBox() override { KeepAttachPoint(); }
    void SetRectTracked(const QRectF &position, EditHost *view) override;

private:
    QPoint GetAttachPoint(const Rect &box) const;
};

// The same with a bend: first level, then to the tip. The x of the third tail point says where, in percent of the way.
class CDrawGuideBox5 : public CDrawGuideBox4
{
public:
    CDrawGuideBox5() = default;
    CDrawGuideBox5(const Rect &position, CDrawDoc *document);

    const char *ClassName() const override { return "CDrawGuideBox5"; }
    CalloutKind GetCalloutKind() const override { return CalloutKind::Line3; }
    void ConvertOldUnits(double dpi) override;
    void ScaleBy(double factor) override;
    QPoint GetLeaderPoint(int n) const override;
    void MoveTailPoint(int n, QPoint to) override;

protected:
    QList<QPoint> GetLeader() const override { return {GetLeaderPoint(1), GetLeaderPoint(3), GetLeaderPoint(2)}; }

private:
    void MoveBend(QPoint to);
};
