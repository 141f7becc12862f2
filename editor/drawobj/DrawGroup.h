/*
 * Declares the group object, which combines the shared group behaviour of GroupOf with a rectangle
 * as its base. Its look is answered from the first picture among its members and otherwise from
 * its own style, so the getters can differ from what is set in m_style. Outline and stored extra
 * data come directly from CDrawObj.
 */
#pragma once

#include "editor/drawobj/DrawRect.h"
#include "editor/drawobj/GroupOf.h"

// Keeps including files from instantiating the template themselves; DrawGroup.cpp does it once for
// all.
extern template class GroupOf<CDrawRect>;

// A group as old boards hold it.
class CDrawGroup : public GroupOf<CDrawRect>
{
public:
    CDrawGroup() : CDrawGroup(Rect(), nullptr) {}
    CDrawGroup(const Rect &position, CDrawDoc *document);

    const char *ClassName() const override { return "CDrawGroup"; }
    void Serialize(CArchive &ar) override;
    // Null when the group holds no picture.
    CDrawObj *FindFirstImageMember() const;

    // Those of the first picture in it, when there is one.
    QColor GetLineColor() const override { return fromColorRef(GetSeenStyle().pen.color); }
    QColor GetFillColor() const override { return fromColorRef(GetSeenStyle().brush.color); }
    FillKind GetFillType() const override { return GetSeenStyle().fillKind; }
    ShadowKind GetShadowStyle() const override { return GetSeenStyle().shadow.style; }
    QColor GetShadowColor() const override { return fromColorRef(GetSeenStyle().shadow.color); }
    int GetPageMask() const override { return ObjPage::OfAreas | ObjPage::Shadow; }

protected:
    // This and the two below name CDrawObj explicitly, which passes over the versions of the
    // classes between.
    CPathDiagram BuildOutlinePath() const override { return CDrawObj::BuildOutlinePath(); }
    void StoreExtraData(CSerializeDataList &list) const override { CDrawObj::StoreExtraData(list); }
    void LoadExtraData(const CSerializeDataList &list) override { CDrawObj::LoadExtraData(list); }

private:
    const ObjectStyle &GetSeenStyle() const;
};
