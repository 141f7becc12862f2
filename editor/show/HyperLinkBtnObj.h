#pragma once

#include "editor/drawobj/DrawObj.h"
#include "editor/show/ButtonShapes.h"
#include "editor/show/HyperLink.h"

#include <array>

class CDrawEdit;
class CDrawImage;

// A button of the slide show: a raised form with the sign of what it does. Boards hold it as CHyperLinkImgBtn; this one
// is read and then replaced by it.
class CHyperLinkBtnObj : public CDrawObj
{
public:
    CHyperLinkBtnObj() : CHyperLinkBtnObj(Rect(), nullptr) {}
    CHyperLinkBtnObj(const Rect &position, CDrawDoc *document);

    const char *ClassName() const override { return "CHyperLinkBtnObj"; }
    void Serialize(CArchive &ar) override;
    void InitDefaults(const CProfileInfo &defaults) override;
    bool CopyAttributesTo(CDrawObj &target) const override;
    ObjectClasses GetClasses() const override { return ObjectClass::ActionButton; }
    Abilities GetAbilities() const override;
    int GetPageMask() const override { return ObjPage::Fill | ObjPage::Size | ObjPage::Shadow; }
    int GetContextMenuIndex(bool) const override { return ObjMenu::Button; }
    FillKinds GetFillKinds() const override { return FillKind::Solid; }
    ShadowKind GetShadowStyle() const override;

    struct ButtonData
    {
        quint32 action = PageTarget::Next;
        quint32 shape = ButtonShape::Rectangle;
        double bevel = 20, corner = 20; // percent
        double arrowHeadWidth = 50, arrowShaft = 50;
    };
    virtual bool IsImageButton() const { return false; }
    const ButtonData &GetButtonData() const { return m_button; }

    // ---- What it does. Its link follows.
    void SetAction(int action);
    // Help, information, document, sound and video ask for the file that they open. Without one the button stays.
    void OnPlaced(EditHost *view, QPoint at) override;

    // ---- Form
    static constexpr int LastShape = ButtonShape::Arrow;
    bool IsValidShape(int kind) const { return kind >= 0 && kind <= LastShape; }
    int GetShape() const { return int(m_button.shape); }
    bool SetShape(int kind); // with the rim and the corners that belong to it
    void SetBevel(double percent);
    void SetCorner(double percent);

    // ---- Drawing and handles
    void Draw(DrawContext &context) const override;
    int HitTest(QPoint at, const EditHost *view = nullptr, bool selected = false) const override;
    int GetLastHandle() const override;
    QPoint GetHandle(int handle) const override;
    void DrawHandles(QPainter &painter, const EditHost &view) const override;
    void TrackHandle(int handle, QPoint to, EditHost *view) override;

    // ---- Slide show: it looks pressed while the pointer holds it
    void OnShowPress(EditHost *view, QPoint at) override;
    void OnShowRelease(EditHost *view, QPoint at) override;
    void OnSlideShowChange(EditHost *view) override;
    virtual bool IsSwitch() const { return false; } // a click turns it on or off

protected:
    virtual void FormChanged() { OutlineChanged(); }
    CPathDiagram BuildOutlinePath() const override;
    void DrawFace(DrawContext &context) const; // with its shadow
    void DrawSign(DrawContext &context) const;
    ButtonForm GetForm() const;
    QRectF GetSignArea() const;

    ButtonData m_button;
    bool m_pressed = false;

private:
    std::vector<int> GetOwnHandles() const;
};

// Buttons of old boards become those of today, each in its place.
void ReplaceOldButtons(std::vector<std::unique_ptr<CDrawObj>> &objects);

// A button that shows a picture, a drawing, a text or a group instead of a sign.
class CHyperLinkImgBtn : public CHyperLinkBtnObj
{
public:
    CHyperLinkImgBtn();
    CHyperLinkImgBtn(const Rect &position, CDrawDoc *document); // a new one: to be pressed, no switch
    static std::unique_ptr<CHyperLinkImgBtn> CreateFromButton(const CHyperLinkBtnObj &button);

    const char *ClassName() const override { return "CHyperLinkImgBtn"; }
    void Serialize(CArchive &ar) override;
    bool FixUpAfterLoad() override;
    void ConvertOldUnits(double dpi) override;
    bool CopyAttributesTo(CDrawObj &target) const override;
    void SetDocument(CDrawDoc *document) override;
    int GetContextMenuIndex(bool) const override { return ObjMenu::PictureButton; }
    bool IsImageButton() const override { return true; }
    void Draw(DrawContext &context) const override;
    QString GetAlbumItemText() const override { return m_name; }
    void SetAlbumItemText(const QString &text) override { m_name = text; }

    // ---- What it shows in place of the sign. Pictures and texts can be dropped on it.
    enum class Content { None, Drawing, Picture, Text };
    Content GetContentKind() const;
    void ClearContent();
    bool IsAcceptedFile(const QString &path) const override;
    bool AcceptDrop(const CDropInfo &drop, EditHost *view) override;
    bool EditContent(EditHost *view, int mode = 0) override; // mode 3: its text
    void OnDoubleClick(EditHost *view, QPoint at) override;  // changes what it shows
    void SetPosition(const Rect &position) override;
    const CDrawObj *GetContentObject() const { return FindContent(); } // null for a button with a sign
    void SetContentProperties(const PROPINFO &info);
    CDrawImage *GetPicture(); // null when it shows something else

    // ---- Slide show. What is on stands in the board's log.
    bool IsSwitch() const override { return m_switch; }
    void SetSwitch(bool on) { m_switch = on; }
    void OnShowPress(EditHost *view, QPoint at) override;
    void OnShowRelease(EditHost *view, QPoint at) override;
    bool Refresh(); // it looks as the log says; false: it did before

protected:
    void FormChanged() override;

private:
    CDrawImage &Picture() const;
    CDrawEdit &Text() const;
    CDrawObj *FindContent() const;
    QRectF GetContentArea() const;
    void DrawSwitch(DrawContext &context) const;
    void DrawContent(DrawContext &context, const CDrawObj &content) const;
    std::unique_ptr<CDrawObj> MakeReadableText(const QColor &ground) const;
    void PlaceContent();
    void InitTextStyle();
    Result<std::unique_ptr<CDrawObj>> MakeContent(const QString &path) const;
    std::unique_ptr<CDrawObj> DrawObjects(const CDrawDoc &page, const CDrawObjList &objects) const;
    Result<std::unique_ptr<CDrawObj>> DrawObjectFile(const QString &path) const;

    QString m_name;
    bool m_switch = true; // a click turns it on or off; else it is pressed like any other button
    // A picture, a drawing, a text and a group, whole objects of which at most one has content.
    std::array<std::unique_ptr<CDrawObj>, 4> m_parts;
};
