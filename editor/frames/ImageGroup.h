#pragma once

#include "editor/drawobj/DrawCombine.h"
#include "editor/drawobj/GroupOf.h"
#include "editor/drawobj/ObjPages.h"
#include "editor/frames/ImageGuideBox.h"

extern template class GroupOf<CImageGuideBox>;

// The group that users make: its box follows the members at a distance and can be drawn around them. While it is open
// its members are selected and edited one by one.
class CImageGroup : public GroupOf<CImageGuideBox>
{
public:
    CImageGroup() = default;
    CImageGroup(const Rect &position, CDrawDoc *document);

    const char *ClassName() const override { return "CImageGroup"; }
    void Serialize(CArchive &ar) override;
    void ConvertOldUnits(double dpi) override;
    void CopyAttributesTo(CDrawObj &target) const override;
    void InitDefaults(const CProfileInfo &defaults) override;
    PropertyBarKind GetPropertyBarKind() const override { return PropertyBarKind::Group; }
    Abilities GetAbilities() const override;
    QString GetInfoText() const override { return CDrawObj::GetInfoText(); }
    bool IsEmpty() const override { return !IsLoaded(); }
    ObjectClasses GetClasses() const override;
    int GetContextMenuIndex() const override;

    // ---- Members
    CDrawObjList GetBelongings() const override; // also while it is open
    CDrawObjList GetVisibleMembers() const;      // the boxes of closed inner groups are not
    bool AcceptDrop(const CDropInfo &drop, EditHost *view) override;
    double GetMargin() const { return m_group.margin; } // mm
    void SetMargin(double mm);
    int GetGap() const { return std::max(10, int(m_group.margin * 10)); } // between products, 0.1 mm
    void FitToMembers(); // after they took other sizes than the box gave them, as captions do

    // ---- A set of products: its marks are those of its members, first that at which its line begins.
    int GetMarkCount() const override;
    using CImageGuideBox::GetMarkObject;
    CImageGuideBox *GetMarkObject(int mark) override;
    void MoveMark(int mark, QPoint to) override;
    quint8 GetMarkSelected(int mark) const override;
    void SetMarkSelected(int mark, quint8 flags) override;
    void RemoveMark(int mark) override;
    bool DeleteGuarded(EditHost *view) override; // of selected marks only whole sets
    // What it holds now is one set from here on, unless that was settled before.
    void StoreSetCounts();
    bool HasSetCounts() const;
    void Insert(CImageGuideBox &frame);           // where it stands
    void ShareMark(CImageGuideBox &member) const; // a set is called out by one number
    CDrawObjList GetPictures() override { return GetVisibleMembers(); }
    Rect LineBoxAt(const Rect &place) const override;         // at the pictures, when the box around them is not drawn
    QList<const CImageGuideBox *> FindMarkedProducts() const; // those to which the set's line belongs
    bool StandsTogether() const; // what lies between its products is no part of it otherwise

    // ---- Combining: the members show as one figure, cut and framed by what their outlines make together.
    using CombineMode = CDrawCombine::Mode;
    CombineMode GetCombineMode() const { return CombineMode(m_group.combineMode); }
    void SetCombineMode(CombineMode mode) { m_group.combineMode = qint32(mode); }
    bool DrawsMembers() const override { return GetCombineMode() != CombineMode::None; }
    QPainterPath GetRegion() const;

    // ---- Open for editing: the members belong to it again when it closes.
    bool IsOpen() const { return !GetOpenMembers().isEmpty(); }
    void BindMembers(bool open);
    CDrawObj *EndEdit(EditHost *view) override;

    // ---- Place, drawing, order
    void Layout() override;
    void MoveTo(const Rect &position, EditHost *view = nullptr) override;
    void TakeShare(const QRectF &share, double letters, EditHost *view) override;
    void FollowPicture(const Rect &before, const Rect &after) override;
    bool SetScaleDenominator(double scale) override;             // its products keep their size beside the plan
    void SetPlacedAutomatically(bool automatic = true) override; // with its members, which may leave it
    void TrackFinished(int handle) override;
    void Draw(DrawContext &context) const override;
    bool Intersects(const Rect &area) const override;
    Rect GetBoundRect(const EditHost *view = nullptr) const override
    {
        return GroupOf::GetBoundRect(view) | GetLeaderBounds(view);
    }
    void OnDoubleClick(EditHost *view, QPoint at) override; // opens it, or the picture or text under the pointer
    void PlaceBelowFirstMember();                           // so that its box lies behind them
    int GetPageMask() const override;
    void GetPropData(PROPINFO &info) const override;
    void SetPropData(const PROPINFO &info) override;

protected:
    struct GroupData
    {
        double margin = 0; // mm between the members and the box
        qint32 carried = 0;
        qint32 combineMode = -1; // how the outlines of the members make one; -1: not at all
        quint8 groupingFlag = 1; // its members don't know yet how many of them make one set
    };
    GroupData m_group;

    quint32 GetShownMask() const override { return 0; } // its members have captions
    Rect CalcGroupRect() const override;
    std::optional<Rect> GetPlaceBesideMark() const override;
    // Its line ends at what can be seen: the members, unless the box is drawn around them.
    QPoint GetLeaderEnd(const LeaderLine &line) const override;
    int GetInset() const override { return int(m_group.margin * 10); }
    void StoreExtraData(CSerializeDataList &list) const override;
    void LoadExtraData(const CSerializeDataList &list) override;

private:
    struct Mark
    {
        CImageGuideBox *frame;
        int number; // there
    };
    QList<Mark> GetMarks() const;
    QList<CImageGuideBox *> GetProducts() const; // sets as a whole
    CDrawObjList GetOpenMembers() const;
    void DrawCombined(DrawContext &context) const;
};

// A new group around objects of a page, at the place of its first member in the drawing order; null for fewer than two.
CImageGroup *GroupObjects(CDrawDoc &page, const CDrawObjList &objects, const CProfileInfo &defaults);
// An object is broken up: its parts, which are on the page already, take its place as a group without a look of its
// own. A single part stays by itself. The object is gone afterwards.
CDrawObj *ReplaceWithParts(CDrawObj &object, const CDrawObjList &parts);
// Groups close around members that came, went or were moved by themselves since then.
void FitGroups(const CDrawObjList &before, const CDrawDoc &page);
// How many marks of a member belong to one set.
int PiecesOfOneSet(const CImageGuideBox &member);
// Dissolves a group by one level. Answers the members, which now belong to the group around it, if any.
CDrawObjList UngroupObject(CDrawObj &group);
