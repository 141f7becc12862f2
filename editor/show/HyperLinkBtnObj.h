#pragma once

#include "editor/drawobj/DrawObj.h"

#include <array>

// A button of the slide show. Boards of today hold CHyperLinkImgBtn; this one is read and then replaced by it.
class CHyperLinkBtnObj : public CDrawObj
{
public:
    CHyperLinkBtnObj() { SetKind(ObjectKind::LinkButton); }

    const char *ClassName() const override { return "CHyperLinkBtnObj"; }
    void Serialize(CArchive &ar) override;
    bool CopyAttributesTo(CDrawObj &target, AttachedObjects *attached = nullptr) const override;
    ObjectClasses GetClasses() const override { return ObjectClass::ActionButton; }
    void Draw(DrawContext &context) const override;

    struct ButtonData
    {
        quint32 action = 10000;         // 10000 to 10011: next page, previous page and so on
        quint32 shape = 0;              // 0 rectangle, rounded, ellipse, triangle, house, bean, 6 arrow
        double bevel = 20, corner = 20; // percent
        double arrowHeadWidth = 50, arrowShaft = 50;
    };
    virtual bool IsImageButton() const { return false; }
    const ButtonData &GetButtonData() const { return m_button; }

protected:
    ButtonData m_button;
};

// Buttons of old boards become those of today, each in its place.
void ReplaceOldButtons(std::vector<std::unique_ptr<CDrawObj>> &objects);

// A button that shows a picture, a drawing, a text or a group instead of a sign.
class CHyperLinkImgBtn : public CHyperLinkBtnObj
{
public:
    CHyperLinkImgBtn();
    static std::unique_ptr<CHyperLinkImgBtn> CreateFromButton(const CHyperLinkBtnObj &button);

    const char *ClassName() const override { return "CHyperLinkImgBtn"; }
    void Serialize(CArchive &ar) override;
    void ConvertOldUnits(double dpi) override;
    bool CopyAttributesTo(CDrawObj &target, AttachedObjects *attached = nullptr) const override;
    void SetDocument(CDrawDoc *document) override;
    bool IsImageButton() const override { return true; }
    QString GetAlbumItemText() const override { return m_name; }
    void SetAlbumItemText(const QString &text) override { m_name = text; }

private:
    QString m_name;
    bool m_switch = true;
    // A picture, a drawing, a text and a group, whole objects of which at most one has content.
    std::array<std::unique_ptr<CDrawObj>, 4> m_parts;
};
