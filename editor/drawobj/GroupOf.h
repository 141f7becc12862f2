#pragma once

#include "editor/drawobj/DrawObjList.h"
#include "editor/drawobj/GroupLayout.h"

// The members of a group of any kind, in the order of the page; and with those of inner groups, each before its group.
CDrawObjList MembersOf(const CDrawObj &group);
CDrawObjList AllMembersOf(const CDrawObj &group);
CDrawObjList WithMembers(CDrawObj *object); // of any kind: a group comes last

// What every group does, whichever box it is built on. Its members are ordinary objects of the page that carry the
// group's id; they may be groups themselves. Changing the group changes them.
template <class Base>
class GroupOf : public Base
{
public:
    using Base::Base;
    using Base::GetAngle;
    using Base::GetDocument;
    using Base::GetId;
    using Base::GetKind;
    using Base::GetPositionRef;
    using Base::GetSlantX;
    using Base::GetSlantY;
    using Base::Invalidate;
    using Base::IsLocked;
    using Base::IsProtected;
    using Base::KeepsForm;
    using Base::NeedsMemberLayout;
    using Base::SetDocModified;
    using Base::SetLock;
    using Base::SetNeedsMemberLayout;
    using Base::SetPosition;

    ObjectClasses GetClasses() const override { return ObjectClass::Group; }

    // ---- Members
    bool OwnsGroupId(int id) const override { return id != -1 && quint16(id) == GetId(); }
    CDrawObjList GetMembers() const { return MembersOf(*this); }
    CDrawObjList GetBelongings() const override;
    CDrawObjList CollectMembers() const { return AllMembersOf(*this); }
    bool IsLoaded() const override { return !GetMembers().isEmpty(); }
    bool KeepsScale() const override;
    std::optional<double> GetPlanScale() const override; // of the plan in it
    bool SetScaleDenominator(double scale) override;     // a drawn plan gets the size in which it has that scale
    void ConvertToPolygon(EditHost *view);               // each member by itself; the new ones are selected
    void RecalcBounds();                                 // the frame follows the members; a turned one only grows
    // The objects of a dropped object file take the members' place.
    bool IsAcceptedFile(const QString &path) const override;
    bool AcceptDrop(const CDropInfo &drop, EditHost *view) override;

    // ---- Place
    QSize GetRim() const override;
    Rect GetSnapRect() const override; // of a flat, its walls and drawings
    void MoveTo(const Rect &position, EditHost *view = nullptr) override;
    void TakeShare(const QRectF &share, double letters, EditHost *view) override;
    void BeginTrack(int handle) override;
    void MoveHandleTo(int handle, QPoint to, EditHost *view) override;
    void TrackFinished(int handle) override;
    void SetAngle(double degrees) override;
    void SetSlantX(double factor) override;
    void SetSlantY(double factor) override;
    bool Flip(Mirror mirror, EditHost *view = nullptr) override;
    void SetShadow(const CShadowData &shadow) override;

    // ---- Attributes of all members
    bool IsPrintable() const override; // not as soon as one member is left out
    void SetPrintable(bool on) override
    {
        Base::SetPrintable(on);
        ToMembers(&CDrawObj::SetPrintable, on);
    }
    void SetCanBeHit(bool on) override
    {
        Base::SetCanBeHit(on);
        ToMembers(&CDrawObj::SetCanBeHit, on);
    }
    void SetShown(bool on) override
    {
        Base::SetShown(on);
        ToMembers(&CDrawObj::SetShown, on);
    }
    bool IsEditable() const override;
    void SetLineOn(bool on) override { ToMembers(&CDrawObj::SetLineOn, on); }
    void SetLineColor(const QColor &color) override;
    void SetLineWidth(double points) override;
    void SetDash(int dash) override { ToMembers(&CDrawObj::SetDash, dash); }
    void SetFlatEnds(bool flat) override { ToMembers(&CDrawObj::SetFlatEnds, flat); }
    void SetFillOn(bool on) override;
    void SetFillColor(const QColor &color) override;
    void SetGradationFill(GradationKind kind) override { ToMembers(&CDrawObj::SetGradationFill, kind); }
    void SetShadowStyle(ShadowKind style) override
    {
        Base::SetShadowStyle(style);
        ToMembers(&CDrawObj::SetShadowStyle, style);
    }
    void SetShadowColor(const QColor &color) override
    {
        Base::SetShadowColor(color);
        ToMembers(&CDrawObj::SetShadowColor, color);
    }

    void GetPropData(PROPINFO &info) const override;
    void SetPropData(const PROPINFO &info) override;
    int GetContextMenuIndex() const override;

    // ---- Drawing, hitting, order
    void Draw(DrawContext &) const override {} // the members draw themselves
    Rect GetBoundRect(const EditHost *view = nullptr) const override;
    bool Intersects(const Rect &area) const override;
    void OnDoubleClick(EditHost *view, QPoint at) override;
    bool SendToBack() override;
    bool BringToFront() override;

protected:
    using Base::m_style;
    double m_stretch = 1; // how much more its width has grown than its height: letters follow the smaller side

    virtual Rect CalcGroupRect() const;        // around the members with their lines
    virtual int GetInset() const { return 0; } // of the members, 0.1 mm
    GroupFrame GetFrame() const { return {GetPositionRef().toRectF(), GetAngle(), GetSlantX(), GetSlantY()}; }
    Rect CalcRim() const;
    void StoreStart();
    GroupFrame GetMembersFrame() const;
    void TakeMembersAlong(const auto &turn); // of the group
    template <class Value>
    void ToMembers(void (CDrawObj::*set)(Value), std::type_identity_t<Value> value) const
    {
        ForMembers([&](CDrawObj &member) { (member.*set)(value); });
    }
    void ForMembers(const auto &change) const
    {
        for (CDrawObj *member : GetMembers())
            change(*member);
    }

private:
    void Resize(const Rect &position, EditHost *view);
    void ShareOut(double letters, EditHost *view);
    void ResizePlan(const QTransform &change, EditHost *view);
    CDrawObjList GetSharers() const; // what gets another size with it: all members, and captions that are none

    Rect m_rim; // on each side around its members: what keeps its width
    struct Start
    {
        std::vector<std::pair<CDrawObj *, std::unique_ptr<const CDrawObj>>> objects; // all that go along, as they were
        double letters = 1;                                                          // have grown as much since then
        QTransform change;                                                           // of a plan since then
    };
    Start m_start; // of the resize that goes on
};
