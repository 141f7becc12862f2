#pragma once

#include "editor/text/DrawEdit.h"

// A text box with a tail: the base of all callouts.
class CDrawBalloon : public CDrawEdit
{
public:
    CDrawBalloon() { SetKind(ObjectKind::Callout); }

    const char *ClassName() const override { return "CDrawBalloon"; }
    void Serialize(CArchive &ar) override;
    void ConvertOldUnits(double dpi) override;
    bool CopyAttributesTo(CDrawObj &target, AttachedObjects *attached = nullptr) const override;

    struct TailData
    {
        QList<QPoint> points;                // their meaning depends on the shape
        double gap = 50, landingLength = 50; // 0.1 mm
        bool follows = true;                 // the end of the tail moves with the body
        qint32 side = 8;                     // 1 to 8, clockwise from "left, upper half"
    };
    const TailData &GetTail() const { return m_tail; }

protected:
    void StoreExtraData(CSerializeDataList &list) const override;
    void LoadExtraData(const CSerializeDataList &list) override;

    TailData m_tail;
};

// The callouts that users draw: rounded box, cloud, three with lines, ellipse.
class CDrawGuideBox : public CDrawBalloon
{
public:
    const char *ClassName() const override { return "CDrawGuideBox"; }
    void Serialize(CArchive &ar) override;
};

class CDrawGuideBox2 : public CDrawGuideBox
{
public:
    const char *ClassName() const override { return "CDrawGuideBox2"; }
};

class CDrawGuideBox3 : public CDrawGuideBox
{
public:
    const char *ClassName() const override { return "CDrawGuideBox3"; }
    void Serialize(CArchive &ar) override;
};

class CDrawGuideBox4 : public CDrawGuideBox
{
public:
    const char *ClassName() const override { return "CDrawGuideBox4"; }
};

class CDrawGuideBox5 : public CDrawGuideBox
{
public:
    const char *ClassName() const override { return "CDrawGuideBox5"; }
};

class CDrawGuideBox6 : public CDrawGuideBox
{
public:
    const char *ClassName() const override { return "CDrawGuideBox6"; }
};
