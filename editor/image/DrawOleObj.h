#pragma once

#include "editor/drawobj/DrawObj.h"
#include "editor/drawobj/ObjPages.h"

// A document of another program inside an OLE object: its bytes are kept and written back.
class CDrawItem : public CObject
{
public:
    const char *ClassName() const override { return "CDrawItem"; }
    void Serialize(CArchive &ar) override;

    QByteArray bytes; // the whole record, with the compound document at its end
};

// A part of another program's document on a page.
class CDrawOleObj : public CDrawObj
{
public:
    CDrawOleObj()
    {
        SetKind(ObjectKind::Ole);
        SetKeepRatio(true);
    }

    const char *ClassName() const override { return "CDrawOleObj"; }
    void Serialize(CArchive &ar) override;
    void ConvertOldUnits(double dpi) override;
    bool CopyAttributesTo(CDrawObj &target, AttachedObjects *attached = nullptr) const override;
    ObjectClasses GetClasses() const override { return ObjectClass::Ole; }
    void Draw(DrawContext &context) const override;
    int GetPageMask() const override { return ObjPage::Fill | ObjPage::Line | ObjPage::Size; }
    int GetContextMenuIndex(bool) const override { return ObjMenu::OleObject; }

private:
    QSize m_extent;
    Rect m_fullRect;
    std::shared_ptr<CDrawItem> m_item; // never changes: copies share it
};
