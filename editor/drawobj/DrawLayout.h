#pragma once

#include "editor/drawobj/DrawObj.h"

// A box with line and fill: what pictures and text boxes are built on.
class CDrawLayout : public CDrawObj
{
public:
    CDrawLayout();
    CDrawLayout(const Rect &position, CDrawDoc *document);

    const char *ClassName() const override { return "CDrawLayout"; }
    void Serialize(CArchive &ar) override;
    void CopyAttributesTo(CDrawObj &target) const override;

    void SetFillOn(bool on) override;
    // Shadow, fill and line of the box.
    void Draw(DrawContext &context) const override;

    int GetContextMenuIndex() const override { return ObjMenu::Box; }
    int GetPageMask() const override { return ObjPage::OfAreas; }

private:
    // The box stores line and fill a second time, in a block of its own. That one counts.
    void SerializeBlock(CArchive &ar);

    int m_layoutMode = 2;
    quint16 m_blockWord = 0; // carried, as the bytes at the block's end
    std::array<quint8, 24> m_blockRest{};
};
