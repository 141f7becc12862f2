#pragma once

#include "editor/text/DrawBalloon.h"

// The callouts whose tail is a part of their outline.

// A rounded box. The first tail point is the size of its corners, the second the tip.
class CDrawGuideBox : public CDrawBalloon
{
public:
    CDrawGuideBox() = default;
    CDrawGuideBox(const Rect &position, CDrawDoc *document);

    const char *ClassName() const override { return "CDrawGuideBox"; }
    CalloutKind GetCalloutKind() const override { return CalloutKind::Rounded; }
    QPoint GetLeaderPoint(int n) const override;
    void MoveTailPoint(int n, QPoint to) override;
    int GetTipNumber() const override { return 2; }
    Rect GetBodyRect() const override;
    void ScaleLook(double factor) override;

protected:
    CPathDiagram BuildOutlinePath() const override;

private:
    QPoint GetCornerSize() const { return m_tailPoints.value(0, {GetPadding(200), GetPadding(200)}); }
};

// What cloud and ellipse share: they cast no shadow and are hit as ellipses.
class CRoundCallout : public CDrawBalloon
{
public:
    CRoundCallout() = default;
    CRoundCallout(const Rect &position, CDrawDoc *document);

    Abilities GetAbilities() const override;
    ShadowKind GetShadowStyle() const override { return ShadowKind::None; }

protected:
    QPainterPath GetHitPath() const override;
};

// A cloud with three bubbles towards the tip.
class CDrawGuideBox2 : public CRoundCallout
{
public:
    using CRoundCallout::CRoundCallout;

    const char *ClassName() const override { return "CDrawGuideBox2"; }
    CalloutKind GetCalloutKind() const override { return CalloutKind::Cloud; }
    Abilities GetAbilities() const override;
    Rect GetBodyRect() const override;

protected:
    CPathDiagram BuildOutlinePath() const override;
    void DrawCallout(DrawContext &context) const override;
};

// An ellipse with a pointed tail.
class CDrawGuideBox6 : public CRoundCallout
{
public:
    using CRoundCallout::CRoundCallout;

    const char *ClassName() const override { return "CDrawGuideBox6"; }
    CalloutKind GetCalloutKind() const override { return CalloutKind::Ellipse; }
    Rect GetBodyRect() const override;

protected:
    CPathDiagram BuildOutlinePath() const override;
    void DrawCallout(DrawContext &context) const override;
};
