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

protected:
    CPathDiagram BuildOutlinePath() const override;

private:
    QPoint GetCornerSize() const { return m_tailPoints.value(0, {200, 200}); }
};

// A cloud with three bubbles towards the tip. It casts no shadow.
class CDrawGuideBox2 : public CDrawBalloon
{
public:
    CDrawGuideBox2() = default;
    CDrawGuideBox2(const Rect &position, CDrawDoc *document);

    const char *ClassName() const override { return "CDrawGuideBox2"; }
    CalloutKind GetCalloutKind() const override { return CalloutKind::Cloud; }
    Abilities GetAbilities() const override;
    ShadowKind GetShadowStyle() const override { return ShadowKind::None; }
    Rect GetBodyRect() const override;

protected:
    CPathDiagram BuildOutlinePath() const override;
    void DrawCallout(DrawContext &context) const override;
    QPainterPath GetHitPath() const override;
};

// An ellipse with a pointed tail. It casts no shadow either.
class CDrawGuideBox6 : public CDrawBalloon
{
public:
    CDrawGuideBox6() = default;
    CDrawGuideBox6(const Rect &position, CDrawDoc *document);

    const char *ClassName() const override { return "CDrawGuideBox6"; }
    CalloutKind GetCalloutKind() const override { return CalloutKind::Ellipse; }
    Abilities GetAbilities() const override;
    ShadowKind GetShadowStyle() const override { return ShadowKind::None; }
    Rect GetBodyRect() const override;

protected:
    CPathDiagram BuildOutlinePath() const override;
    void DrawCallout(DrawContext &context) const override;
    QPainterPath GetHitPath() const override;
};
