#pragma once

#include "editor/frames/EquipInfo.h"
#include "editor/frames/ImageBalloon.h"

class CImageGuideBox;

enum class FrameKind : quint8 { Plain = 1, Equipment = 2 };

// A frame that joined another one: it shows as a further mark of that frame.
class CImageGuideBoxObj : public CObject
{
public:
    CImageGuideBoxObj();
    ~CImageGuideBoxObj() override;

    const char *ClassName() const override { return "CImageGuideBoxObj"; }
    void Serialize(CArchive &ar) override;
    std::unique_ptr<CImageGuideBoxObj> Clone() const;

    std::unique_ptr<CImageGuideBox> frame; // null for the entry of the owner
    bool shownBefore = true;               // before it joined
    LineEnd startEnd, endEnd;              // its own, from before
};

// The frames that joined one frame.
class CImageGuideBoxCombine
{
public:
    CImageGuideBoxCombine() = default;
    CImageGuideBoxCombine(const CImageGuideBoxCombine &other);

    void Serialize(CArchive &ar);

    CImageGuideBoxObj owner; // without a frame
    qint32 word = 255;
    std::vector<std::unique_ptr<CImageGuideBoxObj>> members;
};

// The frame that boards use: a picture or a piece of equipment with its mark, whose leader finds its own way.
class CImageGuideBox : public CImageBalloon
{
public:
    using CImageBalloon::CImageBalloon;

    const char *ClassName() const override { return "CImageGuideBox"; }
    void Serialize(CArchive &ar) override;
    void ConvertOldUnits(double dpi) override;
    bool CopyAttributesTo(CDrawObj &target, AttachedObjects *attached = nullptr) const override;
    void SetDocument(CDrawDoc *document) override;
    ObjectClasses GetClasses() const override;

    FrameKind GetFrameKind() const { return m_frame.kind; }
    const CEquipInfo &GetEquipInfo() const { return m_frame.equipment; }
    const CImageGuideBoxCombine *GetCombination() const { return m_combination.get(); }

protected:
    struct FrameData
    {
        FrameKind kind = FrameKind::Plain;
        CEquipInfo equipment;
        bool captionMaskConverted = true;
        qint32 hitHandle = 0, legacyLeaderEnd = 0;
        qint32 leaderKind = 0;
        Side leaderSide = Side::Left;
        std::array<double, 2> leaderPosition{}; // percent
        double leaderAngle = 0, leaderTangent = 0, leaderLength = 0;
        double cornerRadius = 0; // mm
        qint32 attachment = 50;  // percent
    };
    FrameData m_frame;
    std::unique_ptr<CImageGuideBoxCombine> m_combination;

    void StoreExtraData(CSerializeDataList &list) const override;
    void LoadExtraData(const CSerializeDataList &list) override;
};
