#pragma once

#include "editor/frames/DrawPart.h"
#include "editor/frames/GuideLeader.h"
#include "editor/frames/ImageGuideInfo.h"

// A product picture in a frame, with a leader line to the spot that it tells about.
class CImageBalloon : public CDrawMP
{
public:
    CImageBalloon() : CImageBalloon(Rect(), nullptr) {}
    CImageBalloon(const Rect &position, CDrawDoc *document);

    const char *ClassName() const override { return "CImageBalloon"; }
    void Serialize(CArchive &ar) override;
    void ConvertOldUnits(double dpi) override;
    void CopyAttributesTo(CDrawObj &target) const override;
    ObjectClasses GetClasses() const override { return CDrawMP::GetClasses() | ObjectClass::ImageBalloon; }

    struct LeaderData
    {
        QList<QPoint> points; // the first is the anchor
        bool shown = true;
        double width = 2.1343198634035287; // points
        qint32 penStyle = 0;
        quint32 color = 0; // 0x00BBGGRR
        bool anchorMarkerShown = true;
        bool anchorLocked = false;
        LeaderShape shape{.slope = 0};
    };
    const LeaderData &GetLeader() const { return m_leader; }
    bool IsLeaderShown() const { return m_leader.shown; }
    bool IsAnchorMarkerShown() const { return m_leader.anchorMarkerShown; }
    const CImageGuideInfo &GetGuideInfo() const { return m_info; }
    void SetGuideInfo(const CImageGuideInfo &info) { m_info = info; }
    // The record of its product. Boards from elsewhere may tell more in captions.
    CImageGuideInfo GetProduct() const;

protected:
    QString GetSourceName() const override; // where the picture came from
    void StoreExtraData(CSerializeDataList &list) const override;
    void LoadExtraData(const CSerializeDataList &list) override;

    LeaderData m_leader;
    CImageGuideInfo m_info;
};
