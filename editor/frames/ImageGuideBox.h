#pragma once

#include "editor/frames/EquipInfo.h"
#include "editor/frames/ImageBalloon.h"

class CImageGuideBox;
struct FrameDefaults;

enum class FrameKind : quint8 { Plain = 1, Equipment = 2 };

// A frame that joined another one: it shows as a further mark of that frame.
class CImageGuideBoxObj : public CObject
{
public:
    CImageGuideBoxObj();
    CImageGuideBoxObj(const CImageGuideBoxObj &other);
    ~CImageGuideBoxObj() override;

    const char *ClassName() const override { return "CImageGuideBoxObj"; }
    void Serialize(CArchive &ar) override;

    std::unique_ptr<CImageGuideBox> frame; // null for the entry of the owner
    bool shownBefore = true;               // before it joined
    quint8 flags = 0;                      // MarkFlag; not stored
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
    std::vector<std::unique_ptr<CImageGuideBoxObj>> members; // each with its frame
};

// The frame that boards use: a picture or a piece of equipment with its mark, whose leader finds its own way.
class CImageGuideBox : public CImageBalloon
{
public:
    using CImageBalloon::CImageBalloon;

    const char *ClassName() const override { return "CImageGuideBox"; }
    void Serialize(CArchive &ar) override;
    void ConvertOldUnits(double dpi) override;
    void CopyAttributesTo(CDrawObj &target) const override;
    void SetDocument(CDrawDoc *document) override;
    ObjectClasses GetClasses() const override;

    const CDrawObj *FindPlan() const; // on which its marks stand
    FrameKind GetFrameKind() const { return m_frame.kind; }
    const CEquipInfo &GetEquipInfo() const { return m_frame.equipment; }

    // ---- The product, as a piece of equipment
    void SetFrameKind(FrameKind kind) { m_frame.kind = kind; }
    void SetEquipInfo(const CEquipInfo &info); // with another colour of the mark, line and quantity take it, too
    int GetMarkNumber() const { return m_frame.equipment.markNumber; } // -1: none
    const QString &GetRoomName() const { return m_frame.equipment.roomName; }
    void SetRoomName(const QString &name) { m_frame.equipment.roomName = name; }
    int GetQuantity() const;                      // pieces on the plan; without marks, what came with the product
    void SetQuantity(int pieces);                 // of a frame without marks
    void SetProduct(const CImageGuideInfo &info); // its texts follow
    void MakeEquipment(const CEquipInfo &look);   // of a plain frame
    void SetFromGuideInfo(const CImageGuideInfo &info) override;
    void TakeCaptionText(CaptionLine line, const QString &text) override;
    bool AcceptDrop(const CDropInfo &drop, EditHost *view) override; // another product in the place of this one
    // Quantity, prices and room follow the product into their captions. Words that somebody typed there stay while
    // their number is the right one.
    void UpdateEquipTexts(EditHost *view = nullptr);
    void FollowBoard();  // its tax rate, and beside a plan the paper, when they are others now
    void KeepCaptions(); // on other paper: they are as large as their picture wants them
    void SetFormerBoard(std::optional<double> taxRate, std::optional<QSize> paper)
    {
        m_frame.taxRate = taxRate;
        m_frame.paper = paper;
    }

    // ---- Marks. Number 0 is the frame's own; the others are those of frames that joined it.
    enum MarkFlag : quint8 { MarkSelected = 1, FrameSelected = 2, LeadingMark = 4 };
    virtual int GetMarkCount() const { return 1 + (m_combination ? int(m_combination->members.size()) : 0); }
    virtual CImageGuideBox *GetMarkObject(int mark);                   // null when there is none
    void ChangeMarks(const std::function<void(CEquipInfo &)> &change); // how all of them look
    const CImageGuideBox *GetMarkObject(int mark) const
    {
        return const_cast<CImageGuideBox *>(this)->GetMarkObject(mark);
    }
    QPoint GetMarkPosition(int mark) const;
    virtual void MoveMark(int mark, QPoint to);
    void MoveSelectedMarks(QPoint by);                    // unless the start of the line is fixed
    virtual quint8 GetMarkSelected(int mark) const;       // flags; -1: those of the first that has any
    virtual void SetMarkSelected(int mark, quint8 flags); // -1: of all
    // What is nothing but a mark is chosen with it.
    bool IsMarkChosen(int mark) const { return IsMarkOnlyFrame() || GetMarkSelected(mark); }
    bool SelectMarksIn(const Rect &area); // false: there are none
    // One more mark at each place, which look as said, or like the frame's own.
    bool AddMarks(const QList<QPoint> &places, const CEquipInfo *look = nullptr);
    // In rows of at most ten beside the first one, or from the row below it on. They stay on the plan.
    bool AddMarksBeside(int count, bool below = false);
    virtual void RemoveMark(int mark); // without its own, the next one takes its place
    void RemoveSelectedMarks();
    void ResetMarkLayout();            // all below the first one
    void RotateMarks(bool up = false); // each takes the look and the place of the next one
    int MarkAt(QPoint at) const;       // -1: none
    QRectF GetMarkBox() const;         // of its own one
    int GetMarkOfHandle(int handle) const;
    int GetHandleOfMark(int mark) const { return mark > 0 ? FirstMarkHandle + mark - 1 : FirstLeaderHandle; }
    // A mark as a product of its own, for the same page.
    std::unique_ptr<CImageGuideBox> CopyMark(int mark) const;
    // The selected marks become those of another frame; without any left, this one goes. Back: where they were before
    // somebody dragged them there.
    void GiveMarksTo(CImageGuideBox &other, QPoint back);
    // The marks of other frames become marks of this one, and those frames go.
    void CombineFrames(const CDrawObjList &frames);
    // Each further mark gets a frame of its own again. Answers all of them.
    CDrawObjList DissolveCombination();
    int GetLooseHandleAt(QPoint at) const override;
    void OnMouseDownAt(EditHost *view, QPoint at) override; // selects the mark that is there
    void OnListMembership(bool added) override;
    bool DeleteGuarded(EditHost *view) override; // only the selected marks, if there are some

    // ---- The leader line. It runs from the anchor to the frame, wherever that is moved.
    bool HasMark() const;   // of a piece of equipment
    bool HasAnchor() const; // somebody has said what the frame tells about
    QPoint GetAnchor() const { return m_leader.points.value(0); }
    void SetAnchor(QPoint at); // the line comes from the side that faces it, and is shown
    void KeepLeaderOutside();  // that of a former member may suit another place, and run across the picture
    void SetLeaderShown(bool on) { m_leader.shown = m_leader.anchorMarkerShown = on; }
    void SetAnchorMarkerShown(bool on) { m_leader.anchorMarkerShown = on; } // the mark, or the head of the line
    // Hidden, the start point of the leader line, or the mark that stands there, may stay.
    void Hide(bool keepAnchor);
    void SetShown(bool on) override;
    bool IsShown() const override; // a bare mark is when it can be seen
    bool Intersects(const Rect &area) const override;
    bool LeavesMark() const override;
    std::optional<LeaderLine> GetLeaderLine() const; // as it is drawn, if it is
    LeaderShape GetLeaderShape() const { return m_leader.shape; }
    void SetLeaderShape(LeaderShape shape);
    bool IsLeaderHandle(int handle) const; // of the line alone: no mark stands there
    void ChangeLeaderKind();               // straight, then one bend, then two
    void EnsureLeaderLength();             // the frame makes room for the line to be seen
    void ApplyFrameProfile(const FrameDefaults &defaults);
    // The program has put it where it is, and may find it another place. It stays where a user puts it, in a view.
    virtual void SetPlacedAutomatically(bool automatic = true) { m_frame.isPlacedAutomatically = automatic; }
    bool IsPlacedAutomatically() const { return m_frame.isPlacedAutomatically; }
    bool IsLineBent() const { return m_frame.isLineBent; } // by a user
    void LeadLine(const LeaderShape &shape);               // it is the program's again
    // How it stood while its plan lay so. It goes back with the plan unless somebody has moved it since.
    struct Stand
    {
        PlanGround plan;
        QHash<quint16, QRectF> pictures; // by their ids
        LeaderShape line;
        bool isPlacedAutomatically;
    };
    std::optional<Stand> FindStand(const PlanGround &plan) const;
    void NoteStand(const PlanGround &plan); // which is about to change
    void KeepStand() { m_stood = GetPositionRef(); }
    QPoint GetWayFromStand() const { return GetPositionRef().topLeft() - m_stood.topLeft(); }
    virtual CDrawObjList GetPictures() { return {this}; }
    bool IsBoxDrawn() const { return IsLineOn() || IsFillOn(); }
    // Where its line ends when it stands there.
    virtual Rect LineBoxAt(const Rect &place) const { return place.normalized(); }
    Rect GetLineBox() const { return LineBoxAt(GetPositionRef()); }

    int GetPageMask() const override;
    int GetContextMenuIndex() const override;
    int HitTest(QPoint at, const EditHost *view = nullptr, bool selected = false) const override;
    void GetPropData(PROPINFO &info) const override;
    void SetPropData(const PROPINFO &info) override;
    void Draw(DrawContext &context) const override;
    Rect GetBoundRect(const EditHost *view = nullptr) const override;
    void MoveTo(const Rect &position, EditHost *view = nullptr) override;
    void ScaleBy(double factor) override;
    void ScaleLook(double factor) override;
    void TakeShare(const QRectF &share, double letters, EditHost *view) override;
    void FollowPicture(const Rect &before, const Rect &after) override; // with its marks
    void KeepMarksOn(const Rect &before, const Rect &after);            // they alone follow their plan
    Abilities GetAbilities() const override;
    int GetHandleCount() const override;
    int GetLastHandle() const override;
    bool IsHandleShown(int handle) const override;
    void BeginTrack(int handle) override;
    void DrawHandleMarker(QPainter &painter, const EditHost &view, int handle) const override;
    QPoint GetHandle(int handle) const override;
    QColor GetHandleColor(const EditHost &view, int handle) const override;
    void TrackHandle(int handle, QPoint to, EditHost *view) override;

protected:
    // Of a product in a set whose mark lies within the set's unseen box: the line is that product's own then.
    virtual std::optional<Rect> GetPlaceBesideMark() const { return std::nullopt; }
    virtual QPoint GetLeaderEnd(const LeaderLine &line) const { return line.attachment; } // what it reaches in the box
    void MoveLeaderEnd(const Rect &from, const Rect &to);                                 // before the frame moves
    void DrawLeader(DrawContext &context) const;
    void DrawAnchor(DrawContext &context) const;
    Rect GetLeaderBounds(const EditHost *view) const; // with a view also its handles; empty without a line
    QRectF GetMarkBounds() const;
    bool ShowsMarks() const { return HasMark() && HasAnchor() && m_leader.anchorMarkerShown && !IsGrouped(); }
    void DrawMarks(DrawContext &context) const;
    void DrawAnchorMark(DrawContext &context) const;
    QPoint LeaveMark(QPoint towards) const; // where a line from its middle crosses its box
    void GetMarkFields(PROPINFO &info) const;
    void SetMarkFields(const PROPINFO &info);
    void GetLeaderFields(PROPINFO &info) const;
    void SetLeaderFields(const PROPINFO &info);
    struct FrameData
    {
        FrameKind kind = FrameKind::Plain;
        CEquipInfo equipment;
        bool captionMaskConverted = true;
        qint32 hitHandle = 0, legacyLeaderEnd = 0;
        double leaderAngle = 0; // the slope of its line once more, in degrees
        bool isPlacedAutomatically = false;
        bool isLineBent = false;
        double captionScale = 1; // on top of that of the paper
        // What its captions were made for; none: what holds now.
        std::optional<double> taxRate;
        std::optional<QSize> paper;
    };
    FrameData m_frame;
    std::unique_ptr<CImageGuideBoxCombine> m_combination;
    quint8 m_markFlags = 0;
    QList<Stand> m_stands;
    Rect m_stood; // when its plan had changed last

    void SetAnchorPoint(QPoint at); // the line follows

    CaptionSettings GetCaptionSettings() const override;
    const CaptionStyle &GetCaptionStyle(CaptionLine line) const override;
    QColor GetCaptionColor(CaptionLine line) const override;
    quint32 GetShownMask() const override;
    void TakeProduct(const CDropInfo &record) override;
    void StoreExtraData(CSerializeDataList &list) const override;
    void LoadExtraData(const CSerializeDataList &list) override;

private:
    enum : int { FirstLeaderHandle = 9, FirstMarkHandle = 14 };
    void MoveLeaderPoint(int n, QPoint to, EditHost *view);
    CEquipInfo GetEquipInfoOnPlan() const; // with its place and size as parts of the plan
    QList<QPoint> FindPlacesBeside(int count, int firstRow) const;
};
