#pragma once

#include "editor/drawobj/DrawGroup.h"

// A group that shows the outlines of its first two members as one figure, in its own style.
class CDrawCombine : public CDrawGroup
{
public:
    // How outlines become one. None: the members are drawn one by one.
    enum class Mode { None = -1, Intersection = 1, Union = 2, ExclusiveOr = 3, Difference = 4, Copy = 5 };

    using CDrawGroup::CDrawGroup;
    const char *ClassName() const override { return "CDrawCombine"; }
    void CopyAttributesTo(CDrawObj &target) const override;

    Mode GetCombineMode() const { return m_mode; }
    void SetCombineMode(Mode mode);
    void SetShown(bool on) override; // the members stay hidden behind the figure, but for lines in a union
    void Draw(DrawContext &context) const override;
    bool Intersects(const Rect &area) const override;
    // Both figures joined; the one that there is; the frame when there is none.
    QPainterPath GetRegion() const;

protected:
    void StoreExtraData(CSerializeDataList &list) const override;
    void LoadExtraData(const CSerializeDataList &list) override;

private:
    Mode m_mode = Mode::Union;
};

QPainterPath CombineOutlines(const QPainterPath &first, const QPainterPath &second, CDrawCombine::Mode mode);
