#pragma once

#include "editor/drawobj/ConnectInfo.h"
#include "editor/drawobj/FileContent.h"
#include "editor/drawobj/InPlaceEditing.h"
#include "editor/drawobj/MeasureInfo.h"
#include "editor/drawobj/ObjPages.h"
#include "editor/drawobj/ObjectKinds.h"
#include "editor/drawobj/ObjectStyle.h"
#include "editor/drawobj/PathDiagram.h"
#include "editor/drawobj/SerializeData.h"
#include "editor/drawobj/SlideBehaviour.h"
#include "editor/drawobj/TemplateInfo.h"
#include "editor/drawobj/UsedFile.h"
#include "platform/Archive.h"
#include "platform/Rect.h"

#include <QFlags>
#include <QHash>
#include <QPainterPath>
#include <QPoint>
#include <QTransform>

#include <array>
#include <cmath>
#include <memory>
#include <vector>

class CDrawDoc;
class CDrawObj;
class CDrawObjList;
class CDrawRect;
class CProfileInfo;
class EditHost;
struct DrawContext;
struct GroupFrame;
struct OutlineLook;
struct PROPINFO;

// What an object is. Many questions in one answer, so that a class says it in one line.
enum class ObjectClass : quint32 {
    Image = 1 << 0, // the picture family
    ImageGuideBox = 1 << 1,
    ImageBalloon = 1 << 2, // frames of pictures, texts and metafiles
    ImageGroup = 1 << 3,
    TextGuideBox = 1 << 4,
    Metafile = 1 << 5,
    Text = 1 << 6, // text boxes and art texts
    Group = 1 << 7,
    ActionButton = 1 << 8,
    Sound = 1 << 9,
    Movie = 1 << 10,
    WebVideo = 1 << 11,
    Ole = 1 << 12,
    EquipmentFrame = 1 << 13,
    MarkOnlyFrame = 1 << 14,
    ScaleImage = 1 << 15, // drawn to scale
};
Q_DECLARE_FLAGS(ObjectClasses, ObjectClass)
Q_DECLARE_OPERATORS_FOR_FLAGS(ObjectClasses)

// What can be done with an object.
enum class Ability : quint32 {
    Rotate = 1 << 0,
    Flip = 1 << 1,
    Slant = 1 << 2,
    Fill = 1 << 3,
    LineWidth = 1 << 4,
    Shadow = 1 << 5,
    Transparency = 1 << 6,
    Texture = 1 << 7,
    Connect = 1 << 8,          // its ends snap to other objects
    OfferConnections = 1 << 9, // connectors may end at it
    Default = Rotate | Flip | Slant | Fill | LineWidth | Shadow | Transparency | Texture | OfferConnections,
};
Q_DECLARE_FLAGS(Abilities, Ability)
Q_DECLARE_OPERATORS_FOR_FLAGS(Abilities)

// One thing on a page: a shape, line, picture, text, frame, group, dimension or button.
// Its page owns it and holds it in drawing order. Everything is in board units of 0.1 mm unless named otherwise.
//
// A new class gives its ClassName and what it does differently. With data of its own that is CopyAttributesTo and
// StoreExtraData with LoadExtraData; InitDefaults comes after the constructor and has the last word about the look.
// Setters change the object and nothing else; the command that calls them takes the undo step before
// and calls Invalidate afterwards. Draw and the storing half of Serialize change nothing.
class CDrawObj : public CObject, public InPlaceEditing, public FileContent, public SlideBehaviour
{
public:
    CDrawObj(); // for reading; it has no id yet
    CDrawObj(const Rect &position, CDrawDoc *document);
    ~CDrawObj() override;
    CDrawObj(const CDrawObj &) = delete;
    CDrawObj &operator=(const CDrawObj &) = delete;

    // ---- Storing
    const char *ClassName() const override { return "CDrawObj"; }
    void Serialize(CArchive &ar) override;
    // Boards below version 700 hold pixels: called once for every object after its page was read.
    virtual void ConvertOldUnits(double dpi);
    // After a whole page or list was read. True: the list changed, begin again.
    virtual bool FixUpAfterLoad() { return false; }

    // ---- Identity
    quint16 GetId() const { return m_id; }
    void SetId(quint16 id);
    quint16 GetSecondId() const { return m_secondId; } // the id it had where it was copied
    void SetSecondId(quint16 id) { m_secondId = id; }
    int GetSerialId() const { return m_serialId; } // survives copying; frames name their plan drawing by it
    void SetSerialId(int id) { m_serialId = id; }
    int GetLinkId() const { return m_linkId; }
    void SetLinkId(int id) { m_linkId = id; } // the serial id of the picture that it lies on, or belongs to
    CDrawDoc *GetDocument() const { return m_document; }
    virtual void SetDocument(CDrawDoc *document) { m_document = document; }
    void SetDocModified(); // the object was changed: tells its page

    ObjectKind GetKind() const { return m_kind; }
    virtual void SetKind(ObjectKind kind) { m_kind = kind; }
    quint16 GetKindWord() const { return m_kindWord; } // arrow direction, sub-kind of walls and fittings
    void SetKindWord(quint16 word) { m_kindWord = word; }

    virtual ObjectClasses GetClasses() const { return {}; }
    bool Is(ObjectClass what) const { return GetClasses().testFlag(what); }
    // Final, so that no class answers one of them in another way for those who know it than for all others.
    virtual bool IsImage() const final { return Is(ObjectClass::Image); }
    virtual bool IsImageGuideBox() const final { return Is(ObjectClass::ImageGuideBox); }
    virtual bool IsImageBalloon() const final { return Is(ObjectClass::ImageBalloon); }
    virtual bool IsImageGroup() const final { return Is(ObjectClass::ImageGroup); }
    virtual bool IsTextGuideBox() const final { return Is(ObjectClass::TextGuideBox); }
    virtual bool IsMetafile() const final { return Is(ObjectClass::Metafile); }
    virtual bool IsTextObject() const final { return Is(ObjectClass::Text); }
    virtual bool IsGroup() const final { return Is(ObjectClass::Group); }
    virtual bool IsActionButton() const final { return Is(ObjectClass::ActionButton); }
    virtual bool IsSoundObject() const final { return Is(ObjectClass::Sound); }
    virtual bool IsMovieObject() const final { return Is(ObjectClass::Movie); }
    virtual bool IsWebVideo() const final { return Is(ObjectClass::WebVideo); }
    virtual bool IsOleObject() const final { return Is(ObjectClass::Ole); }
    virtual bool IsEquipmentFrame() const final { return Is(ObjectClass::EquipmentFrame); }
    virtual bool IsMarkOnlyFrame() const final { return Is(ObjectClass::MarkOnlyFrame); }
    virtual bool IsScaleImage() const final { return Is(ObjectClass::ScaleImage); }
    // Drawn to scale, or a group with such a member: neither handles nor typed numbers change its size.
    virtual bool KeepsScale() const { return IsScaleImage(); }
    // Lengths of the house on one of the page, in its present size. Nothing for what is no plan, or when nobody knows.
    virtual std::optional<double> GetPlanScale() const { return {}; }
    bool KeepsForm() const { return GetPlanScale().has_value(); } // neither handles nor numbers change its proportions

    virtual Abilities GetAbilities() const
    {
        return IsOpenOutline() ? Abilities(Ability::Default) & ~(Ability::Fill | Ability::OfferConnections)
                               : Ability::Default;
    }
    bool Can(Ability what) const { return GetAbilities().testFlag(what); }
    bool CanRotate() const { return Can(Ability::Rotate); }
    bool CanFlip() const { return Can(Ability::Flip); }
    bool CanSlant() const { return Can(Ability::Slant); }
    bool CanFill() const { return Can(Ability::Fill); }
    bool HasLineWidth() const { return Can(Ability::LineWidth); }
    bool CanHaveShadow() const { return Can(Ability::Shadow); }
    bool CanBeTransparent() const { return Can(Ability::Transparency); }
    bool IsConnectable() const { return Can(Ability::Connect); }
    bool CanApplyEffect() const { return IsEditable() && IsImage() && !IsGrouped(); }

    // ---- Place
    const Rect &GetPositionRef() const { return m_position; }
    // What keeps its width on both sides together while all within is made larger or smaller, as margins of groups do.
    virtual QSize GetRim() const { return {0, 0}; }
    virtual Rect GetDisplayRect() const; // where it is seen: of a turned object, the box around its outline
    virtual Rect GetSnapRect() const { return GetDisplayRect(); } // what catches on the grid and on lines
    virtual void SetPosition(const Rect &position);
    // Moves and resizes, with all that hangs on the rectangle: points, members, captions.
    virtual void MoveTo(const Rect &position, EditHost *view = nullptr);
    void Offset(int dx, int dy, EditHost *view = nullptr) { MoveTo(m_position.translated(dx, dy), view); }
    // The same between whole places, where everything comes to lie that is resized while it is turned.
    void MoveExactly(const QRectF &place, EditHost *view = nullptr);
    // What fields of numbers show and take: where it is seen, and its own width and height. Another size changes the
    // sides that lie further to the right and down on the page.
    Rect GetShownPlace() const { return Rect(GetDisplayRect().topLeft(), m_position.size()); }
    void ResizeTo(QSize size, EditHost *view = nullptr);
    // As a part of something that gets another size, it looks the same, only smaller or larger: its letters change by a
    // factor, and with them all that has a size beside that of the object, as lines, corners and margins do.
    virtual void ScaleLook(double factor);
    virtual void TakeShare(const QRectF &share, double letters, EditHost *view);
    void TakeShownPlace(const PROPINFO &info, EditHost *view = nullptr);
    virtual void ScaleBy(double factor); // about the page's origin
    // The picture that it lies on, or beside which it stands, has moved or changed its size. What stands beside it only
    // moves along: it makes room when all is done.
    virtual void FollowPicture(const Rect &before, const Rect &after);
    void StepAside(const Rect &before, const Rect &after); // for a picture that reaches further now
    // The plan to which it belongs gets another size: lengths keep their measures and count in a new scale. Texts
    // and tables keep their size, a group changes without its members.
    void ResizeWithPlan(const QTransform &change, EditHost *view = nullptr);
    virtual bool HasExactPoints() const { return false; } // which take every change of its group
    // How it was moved and resized as a plan since it was copied, say for an undo step. Not by crops and new pictures.
    QTransform GetWaySince(const CDrawObj &copy) const { return copy.m_way.inverted() * m_way; }
    // The plan on which it was drawn, and with which it gets another size, or NoObject. Nothing: nobody has looked yet.
    std::optional<quint16> GetPlanId() const { return m_planId; }
    void SetPlanId(quint16 id) { m_planId = id; }
    // While a handle is dragged.
    virtual void SetRectTracked(const QRectF &position, EditHost *view) { MoveExactly(position, view); }
    // What the object covers on paper, lines, shadow and turned corners included; with a view also its handles.
    virtual Rect GetBoundRect(const EditHost *view = nullptr) const;

    double GetAngle() const { return m_angle; } // degrees, clockwise on the page
    virtual void SetAngle(double degrees) { m_angle = degrees; }
    bool IsRotated() const { return std::fmod(std::trunc(m_angle), 360) != 0; }
    double GetSlantX() const { return m_slantX; } // factors, not degrees
    double GetSlantY() const { return m_slantY; }
    virtual void SetSlantX(double factor) { m_slantX = factor; }
    virtual void SetSlantY(double factor) { m_slantY = factor; }
    bool IsSlanted() const { return m_slantX != 0 || m_slantY != 0; }
    Mirrors GetMirrors() const { return m_mirrors; }
    virtual bool Flip(Mirror mirror, EditHost *view = nullptr);
    // Lines that consist of points take a turn or a mirroring into these. False: the object keeps it beside its place.
    virtual bool TransformPoints(const QTransform &) { return false; }
    bool RotateStep(int step, EditHost *view = nullptr); // 1: -90 degrees, 2: +90, 3: 180

    double GetScaleDenominator() const { return m_scale; } // 200 halves a drawing
    virtual bool SetScaleDenominator(double scale);
    int GetBoardDpi() const; // 150 without a document

    // ---- Flags
    bool IsLocked() const { return m_locked; }
    virtual void SetLock(bool on) { m_locked = on; }
    bool IsFixed() const { return m_fixed; }
    virtual void SetFix(bool on) { m_fixed = on; }
    bool IsProtected() const { return m_locked || m_fixed; }
    virtual bool IsEditable() const; // neither it nor the group that it is in is protected
    bool IsMovable() const { return !m_fixed; }
    virtual bool IsPrintable() const { return m_printable && !IsTemplatePlaceholder(); }
    virtual void SetPrintable(bool on) { m_printable = on; }
    bool CanBeHit() const { return m_canBeHit; }
    virtual void SetCanBeHit(bool on) { m_canBeHit = on; }
    virtual bool IsShown() const;
    virtual void SetShown(bool on) { m_shown = on; }
    virtual bool LeavesMark() const { return false; } // part of it is drawn while it is hidden
    bool IsFromInk() const { return m_fromInk; }      // drawn during a slide show
    void SetFromInk(bool on, int inkWidth = 3);
    // The content must be laid out again before the next drawing.
    bool NeedsMemberLayout() const { return m_needsLayout; }
    void SetNeedsMemberLayout(bool on) { m_needsLayout = on; }

    // ---- Look
    const ObjectStyle &GetStyle() const { return m_style; }
    void SetStyle(const ObjectStyle &style) { m_style = style; }
    virtual void InitDefaults(const CProfileInfo &defaults); // a new object takes the user's default attributes

    bool IsLineOn() const { return m_style.lineOn; }
    virtual void SetLineOn(bool on) { m_style.lineOn = on; }
    virtual QColor GetLineColor() const { return fromColorRef(m_style.pen.color); }
    virtual void SetLineColor(const QColor &color);           // and the line on
    double GetLineWidth() const { return m_style.lineWidth; } // points
    virtual void SetLineWidth(double points) { m_style.lineWidth = points; }
    virtual void SetDash(int dash) { m_style.pen.SetDash(dash); }
    virtual void SetFlatEnds(bool flat) { m_style.pen.SetFlatEnds(flat); }
    void SetLineEnds(const LineEnd &start, const LineEnd &end);

    bool IsFillOn() const { return m_style.fillOn; }
    virtual void SetFillOn(bool on); // off also forgets texture and pattern
    virtual FillKind GetFillType() const { return m_style.fillKind; }
    void SetFillType(FillKind kind) { m_style.fillKind = kind; }
    virtual QColor GetFillColor() const { return fromColorRef(m_style.brush.color); }
    virtual void SetFillColor(const QColor &color); // and a solid fill
    bool IsTextureFill() const
    {
        return m_style.fillKind == FillKind::Pattern || m_style.fillKind == FillKind::Texture;
    }
    bool IsGradationFill() const { return m_style.fillKind == FillKind::Gradation; }
    bool IsSolidFill() const { return m_style.fillOn && !IsTextureFill() && !IsGradationFill(); }
    const CGradationInfo &GetGradation() const { return m_style.gradation; } // the one that the fill shows
    void SetGradation(const CGradationInfo &gradation) { m_style.gradation = gradation; }
    virtual void SetGradationFill(GradationKind kind); // in the colours that it has
    void SetTextureFile(const QString &file);
    void HoldTexture(const QByteArray &content) { m_style.texture.content = content; }
    void SetPatternFile(const QString &file) { m_style.pattern.file = file; }
    void SetPatternColors(const QColor &color1, const QColor &color2);

    virtual ShadowKind GetShadowStyle() const { return m_style.shadow.style; }
    virtual void SetShadowStyle(ShadowKind style) { m_style.shadow.style = style; }
    virtual QColor GetShadowColor() const { return fromColorRef(m_style.shadow.color); }
    virtual void SetShadowColor(const QColor &color) { m_style.shadow.color = toColorRef(color); }
    virtual void SetShadow(const CShadowData &shadow) { m_style.shadow = shadow; }
    bool HasShadow() const { return GetShadowStyle() != ShadowKind::None; }
    int GetTransparency() const { return m_style.transparency; } // percent
    void SetTransparency(int percent) { m_style.transparency = percent; }

    virtual FillKinds GetFillKinds() const;

    // ---- Texts, for the objects that have them
    virtual QString GetText() const { return {}; }
    virtual LogFont GetLogFont() const { return {}; }
    virtual double GetFontSize() const { return 0; } // points
    virtual QString GetFontFaceName() const { return GetLogFont().face; }
    virtual QColor GetTextColor() const { return {}; }
    virtual void SetLogFont(const LogFont &) {}
    virtual void SetFontSize(double /*points*/) {}
    virtual void SetTextColor(const QColor &) {}
    // What the text commands do: only the given text fields, in the text being edited only for its selection or caret.
    virtual bool ApplyTextFormat(const PROPINFO & /*format*/, EditHost *) { return false; }
    // While a caret stands in the text: how the next characters will look.
    virtual void GetTypingFormat(PROPINFO &) const {}

    // ---- Drawing
    // Brings the content into its final places: texts into boxes, members into groups. Runs after changes, before Draw.
    virtual void Layout() {}
    virtual void Draw(DrawContext &context) const;
    virtual void DrawPlaceholder(DrawContext &context) const; // the frame of an empty template field, with its name
    void DrawDragOutline(QPainter &painter) const;
    virtual void DrawSelectionFrame(QPainter &painter, const EditHost &view) const;
    virtual void DrawHandles(QPainter &painter, const EditHost &view) const; // part of the frame
    virtual void DrawHandleMarker(QPainter &painter, const EditHost &view, int handle) const;
    virtual QColor GetHandleColor(const EditHost &view, int handle) const;
    QColor GetSelectionFrameColor(const EditHost &view) const; // says what the object is: locked, leading ...
    // The outline as it lies on the page, turned and slanted; kept until the object changes.
    const QPainterPath &GetOutline() const;
    QRectF GetOutlineBounds() const;
    CPathDiagram GetPathDiagram() const; // the same as points
    virtual bool IsOpenOutline() const { return false; }
    // From the unturned position to the page: slant and angle, about the middle.
    QTransform GetTransform() const;
    virtual QRectF GetExactPlace() const { return ExactIn(m_exactPlace); } // where it would lie between whole places
    void SetExactPlace(const QRectF &place);

    // ---- Hitting and handles
    // Not selected: 1 on the object, else 0. Selected: the handle at the point, else 0.
    virtual int HitTest(QPoint at, const EditHost *view = nullptr, bool selected = false) const;
    bool HitInside(QPoint at, const EditHost *view = nullptr) const { return HitTest(at, view) > 0; }
    virtual bool Intersects(const Rect &area) const;
    bool IsInRect(const Rect &area) const; // wholly, for the rubber band
    virtual int GetHandleCount() const { return 8; }
    virtual int GetLastHandle() const { return 10; } // the highest number
    virtual QPoint GetHandle(int handle) const;
    // Points have the numbers of handles, too.
    bool IsOnFrame(int handle) const { return GetHandle(handle) == CDrawObj::GetHandle(handle); }
    virtual bool IsHandleShown(int /*handle*/) const { return true; }
    // A handle that can be dragged without selecting the object first; 0 for none.
    virtual int GetLooseHandleAt(QPoint) const { return 0; }
    Rect GetHandleRect(int handle, const EditHost *view) const;
    virtual Qt::CursorShape GetHandleCursor(int handle) const;
    // Neither grid nor guide lines draw it: where the pointer is counts.
    virtual bool IsFreeHandle(int handle) const { return IsShadowHandle(handle); }
    static bool IsShadowHandle(int handle) { return handle == Handle::DropShadow || handle == Handle::CastShadow; }

    DragMode GetDragMode() const { return m_dragMode; }
    void SetDragMode(DragMode mode) { m_dragMode = mode; }
    virtual void CycleDragMode();
    bool IsScaled() const { return KeepsForm() || (m_keepRatio && m_ratio > 0); } // corners keep the proportions
    QSize InProportion(QSize wanted) const;                                       // the side that changes more counts
    void SetKeepRatio(bool on) { m_keepRatio = on; }
    void UpdateAspectRatio(int handle); // before a drag; -1 always stores the present ratio
    // A drag is BeginTrack, TrackHandle for each move of the pointer, TrackFinished. Every move works from the state
    // at the beginning, so that nothing drifts.
    virtual void BeginTrack(int handle);
    virtual void TrackHandle(int handle, QPoint to, EditHost *view); // by the drag mode; shadow handles first
    virtual void TrackCropHandle(int /*handle*/, QPoint /*to*/, EditHost *) {}
    virtual void MoveHandleTo(int handle, QPoint to, EditHost *view); // resizes
    // What the drag of another object's handle does to this one: its sides change by the same factors.
    void ResizeBy(int handle, double wide, double high, EditHost *view);
    void TurnTo(double angle, EditHost *view);
    virtual void TrackFinished(int handle);
    const QRectF &GetMemberRatio() const { return m_memberRatio; } // its place in 1/10000 of the group's frame
    void SetMemberRatio(const QRectF &r) { m_memberRatio = r; }

    // ---- Groups and related objects
    int GetGroupId() const { return m_groupId; } // -1: in no group
    void SetGroupId(int id) { m_groupId = id; }
    int GetOuterGroupId() const { return m_outerGroupId; } // the group's id while that group is open for editing
    void SetOuterGroupId(int id) { m_outerGroupId = id; }
    int GetParentId() const { return m_outerGroupId != -1 ? m_outerGroupId : m_groupId; }
    bool IsGrouped() const { return m_groupId != -1; }
    bool IsGroupMember() const { return IsGrouped() || m_outerGroupId != -1; }
    virtual bool OwnsGroupId(int /*id*/) const { return false; }
    virtual bool DrawsMembers() const { return false; } // a group that shows them as one figure
    CDrawObjList GetGroups() const;                     // all that it is in, the innermost first
    CDrawObj *GetTopGroup() const;
    virtual int GetOwnerId() const { return -1; }
    virtual bool HasOwner() const { return false; } // captions and others that belong to a frame
    CDrawObj *GetRelatedObject() const;             // the one whose id is GetOwnerId
    // What goes with this one wherever it goes: members, captions, products of a plan. WithAllThatBelongs asks on.
    virtual CDrawObjList GetBelongings() const;
    virtual void OnListMembership(bool /*added*/) {}
    // Ids changed, as after a paste: references to an id of the table take the new one.
    virtual void RemapIds(const QHash<quint16, quint16> &newIds);
    // It stands for another object from now on: all that others know that one by, and what it does when it is clicked.
    void TakeIdentity(const CDrawObj &old);

    // ---- Copies
    // An empty object of the same class at the same place, with an id of the document.
    std::unique_ptr<CDrawObj> CreateShell(CDrawDoc *document) const;
    // Everything but identity, place and document. Classes call their base first. False: another class.
    virtual void CopyAttributesTo(CDrawObj &target) const;
    virtual void CopyAttributesKeepLinks(CDrawObj &target) const { CopyAttributesTo(target); }
    std::unique_ptr<CDrawObj> Clone(CDrawDoc *document) const;
    std::unique_ptr<CDrawObj> CloneForDocument(CDrawDoc *document) const;
    // Everything, identity included: what an undo step keeps.
    std::unique_ptr<CDrawObj> Snapshot() const;
    void BringBack(const CDrawObj &snapshot); // its place and attributes
    // The same line or outline as a shape. Null for what is one already, and for all that is more.
    virtual std::unique_ptr<CDrawRect> ConvertToShape(CDrawDoc *document) const;

    virtual void GetPropData(PROPINFO &info) const;
    virtual void SetPropData(const PROPINFO &info);
    virtual int GetPageMask() const { return 0; } // pages of the property sheet
    virtual int GetContextMenuIndex() const { return ObjMenu::Shape; }
    virtual PropertyBarKind GetPropertyBarKind() const;
    virtual QString GetInfoText() const; // for the status bar: where the object's link leads

    // ---- Order and removal. The page does the work.
    virtual bool SendToBack();
    virtual bool BringToFront();
    bool Delete();                                              // with all that belongs to it; it is gone afterwards
    virtual bool DeleteGuarded(EditHost *) { return Delete(); } // as the user's command: it may refuse and say why
    // The object looks different or lies elsewhere: whoever shows the page redraws it.
    void Invalidate(EditHost *view = nullptr);

    // ---- Content
    void VisitFiles(const FileVisitor &visit);     // every one that it uses
    virtual bool IsLoaded() const { return true; } // the content is there: picture, members, media
    virtual bool IsEmpty() const { return false; }
    QString GetWorkingFilePath() const override { return ResolvePath(m_tagText); }
    QString ResolvePath(const QString &path) const;
    CDrawObj *EndEdit(EditHost *) override { return this; }
    const CObjTemplateInfo &GetTemplateInfo() const { return m_templateInfo; }
    void SetTemplateInfo(const CObjTemplateInfo &info) { m_templateInfo = info; }
    bool IsTemplatePlaceholder() const; // an empty field of a template: shown, never printed

    // ---- The pointer over the object
    virtual void OnMouseDownAt(EditHost *, QPoint) {}
    virtual void OnDoubleClick(EditHost *view, QPoint at);
    virtual void OnPlaced(EditHost *, QPoint) {} // after it was drawn by a tool, or dropped

    // ---- Dimensions and connectors
    const CMeasureInfo &GetMeasureInfo() const { return m_measure; }
    CMeasureInfo &GetMeasureInfo() { return m_measure; }
    const CConnectInfo &GetConnectInfo() const { return m_connections; }
    CConnectInfo &GetConnectInfo() { return m_connections; }
    QList<QPoint> GetConnectionPoints() const; // where connectors may end: the middles of the sides

    // Everything that other classes keep in the stored object without a field of their own.
    const CSerializeDataList &ExtraData() const { return m_extra; }

protected:
    GroupFrame GetExactFrame() const;
    // As large as its content. What stays on the page is told as in a GroupFrame: mostly the corner where texts begin.
    void FitSize(QSize size, QPoint staying = {-1, -1});
    GroupFrame GetTrackStart() const; // where the drag of a handle began; the present place outside a drag
    Rect GetAllowedPlace(const Rect &wanted) const; // for what keeps its scale or its form
    void NoteWay(const QTransform &change) { m_way *= change; }
    virtual void NoteWayFrom(const QRectF & /*before*/) {} // of a plan
    QRectF ExactIn(const QRectF &place) const
    {
        return Rect::fromRectF(place) == m_position ? place : m_position.toRectF();
    }
    int ShadowHandleAt(QPoint at, const EditHost *view) const;
    void DragShadowHandle(int handle, QPoint to, EditHost *view);
    QRectF GetPulled(int handle, QSizeF size, Qt::KeyboardModifiers keys) const;
    void RotateByHandle(int handle, QPoint to, EditHost *view);
    void SlantByHandle(int handle, QPoint to, EditHost *view);
    void MirrorTurn(); // turn and slant as a mirror shows them

    // The figure in the position's rectangle, neither turned nor slanted.
    virtual CPathDiagram BuildOutlinePath() const;
    void OutlineChanged() { m_outline.reset(); } // for what the position, kind, angle, slants and mirrors do not tell
    // What paints the outline in this object's style.
    OutlineLook GetOutlineLook() const;
    void DrawSideLengths(DrawContext &context) const;       // of figures that show their dimensions
    double GetLengthOf(int side, const QLineF &line) const; // 0.1 mm
    // For classes that cannot draw their content: the position's frame with a name in it.
    void DrawNamedFrame(DrawContext &context, const QString &name) const;

    // What a class keeps in the tagged blocks of the stored object: put in before it is written, taken out after it was
    // read. Classes call their base first.
    virtual void StoreExtraData(CSerializeDataList &list) const;
    virtual void LoadExtraData(const CSerializeDataList &list);

    Rect m_position;
    ObjectStyle m_style;
    double m_angle = 0, m_slantX = 0, m_slantY = 0;
    Mirrors m_mirrors;
    int m_lineEndStyle = -1; // the fold of a corner line
    quint16 m_polygonWord = 0;

private:
    void FinishLoading(int version);

    struct Outline;
    const Outline &CachedOutline() const;
    mutable std::shared_ptr<const Outline> m_outline;
    std::unique_ptr<const GroupFrame> m_trackStart;

    CDrawDoc *m_document = nullptr;
    ObjectKind m_kind = ObjectKind::None;
    quint16 m_kindWord = 255;
    quint16 m_id = 0, m_secondId = 0;
    int m_serialId = 0, m_linkId = -1;
    int m_groupId = -1, m_outerGroupId = -1;
    double m_scale = 100.0;

    bool m_locked = false, m_fixed = false, m_printable = true, m_canBeHit = true, m_shown = true;
    bool m_fromInk = false, m_needsLayout = true;
    quint8 m_inkWidth = 3;
    int m_shadowOn = 0;
    std::array<int, 4> m_lineWords{1, 0, 0, 0}; // carried

    QPoint m_rotationCentre;
    DragMode m_dragMode = DragMode::Resize;
    bool m_keepRatio = false;
    double m_ratio = 1.0;
    QTransform m_way;
    std::optional<quint16> m_planId;
    QRectF m_memberRatio;
    QRectF m_exactPlace; // what whole places have taken off, so that many sizes of a plan don't add it up
    Rect m_frameRect;

    CObjTemplateInfo m_templateInfo;
    CMeasureInfo m_measure;
    CConnectInfo m_connections;
    CSerializeDataList m_extra;
};
