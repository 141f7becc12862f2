#pragma once

#include "editor/drawobj/DrawObj.h"
#include "editor/show/ButtonShapes.h"
#include "editor/show/HyperLink.h"

#include <array>

class CDrawEdit;
class CDrawImage;

// A button of the slide show: a raised form with the sign of what it does, or with a picture, a drawing, a text or a
// group in place of the sign.
class CHyperLinkImgBtn : public CDrawObj
{
public:
    CHyperLinkImgBtn();
    CHyperLinkImgBtn(const Rect &position, CDrawDoc *document); // a new one: to be pressed, no switch

    const char *ClassName() const override { return "CHyperLinkImgBtn"; }
    void Serialize(CArchive &ar) override;
    bool FixUpAfterLoad() override;
    void ConvertOldUnits(double dpi) override;
    void InitDefaults(const CProfileInfo &defaults) override;
    void CopyAttributesTo(CDrawObj &target) const override;
    void SetDocument(CDrawDoc *document) override;
    void SetPosition(const Rect &position) override;
    ObjectClasses GetClasses() const override { return ObjectClass::ActionButton; }
    Abilities GetAbilities() const override;
    int GetPageMask() const override { return ObjPage::Fill | ObjPage::Size | ObjPage::Shadow; }
    int GetContextMenuIndex() const override { return ObjMenu::PictureButton; }
    FillKinds GetFillKinds() const override { return FillKind::Solid; }
    ShadowKind GetShadowStyle() const override;
    QString GetAlbumItemText() const override { return m_name; }
    void SetAlbumItemText(const QString &text) override { m_name = text; }

    struct ButtonData
    {
        quint32 action = PageTarget::Next;
        quint32 shape = ButtonShape::Rectangle;
        double bevel = 20, corner = 20; // percent
        double arrowHeadWidth = 50, arrowShaft = 50;
    };
    const ButtonData &GetButtonData() const { return m_button; }

    // ---- What it does. Its link follows.
    void SetAction(int action);
    // Help, information, document, sound and video ask for the file that they open. Without one the button stays.
    void OnPlaced(EditHost *view, QPoint at) override;

    // ---- Form
    static constexpr int LastShape = ButtonShape::Arrow;
    int GetShape() const { return int(m_button.shape); }
    bool SetShape(int kind); // with the rim and the corners that belong to it
    void SetBevel(double percent);
    void SetCorner(double percent);

    // ---- Drawing and handles
    void Draw(DrawContext &context) const override;
    int HitTest(QPoint at, const EditHost *view = nullptr, bool selected = false) const override;
    int GetLastHandle() const override { return GetOwnHandles().back(); }
    QPoint GetHandle(int handle) const override;
    void DrawHandles(QPainter &painter, const EditHost &view) const override;
    void TrackHandle(int handle, QPoint to, EditHost *view) override;

    // ---- What it shows in place of the sign. Pictures and texts can be dropped on it.
    enum class Content { None, Drawing, Picture, Text };
    Content GetContentKind() const;
    void ClearContent();
    bool IsAcceptedFile(const QString &path) const override;
    bool AcceptDrop(const CDropInfo &drop, EditHost *view) override;
    bool EditContent(EditHost *view, int mode = 0) override;           // mode 3: its text
    void OnDoubleClick(EditHost *view, QPoint at) override;            // changes what it shows
    const CDrawObj *GetContentObject() const { return FindContent(); } // null for a button with a sign
    void SetContentProperties(const PROPINFO &info);
    // Null when it shows something else.
    CDrawImage *GetPicture() { return GetContentKind() == Content::Picture ? &Picture() : nullptr; }

    // ---- Slide show. It looks pressed while the pointer holds it, or it is a switch: what is on stands in the board's
    // log.
    bool IsSwitch() const { return m_switch; }
    void SetSwitch(bool on) { m_switch = on; }
    void OnShowPress(EditHost *view, QPoint at) override;
    void OnShowRelease(EditHost *view, QPoint at) override;
    void OnSlideShowChange(EditHost *view) override;
    bool Refresh(); // it looks as the log says; false: it did before

protected:
    CPathDiagram BuildOutlinePath() const override;
    void SerializeForm(CArchive &ar);

private:
    void FormChanged();
    std::vector<int> GetOwnHandles() const;
    ButtonForm GetForm() const;
    QRectF GetSignArea() const;
    void DrawFace(DrawContext &context) const; // with its shadow
    void DrawSign(DrawContext &context) const;
    void DrawSwitch(DrawContext &context) const;
    void DrawContent(DrawContext &context, const CDrawObj &content) const;
    std::unique_ptr<CDrawObj> MakeReadableText(const QColor &ground) const;
    CDrawImage &Picture() const;
    CDrawEdit &Text() const;
    CDrawObj *FindContent() const;
    QRectF GetContentArea() const;
    void PlaceContent();
    void InitTextStyle();
    Result<std::unique_ptr<CDrawObj>> MakeContent(const QString &path) const;
    std::unique_ptr<CDrawObj> DrawObjects(const CDrawDoc &page, const CDrawObjList &objects) const;
    Result<std::unique_ptr<CDrawObj>> DrawObjectFile(const QString &path) const;

    ButtonData m_button;
    bool m_pressed = false;
    bool m_switch = true; // a click turns it on or off; else it is pressed like any other button
    QString m_name;
    // A picture, a drawing, a text and a group, whole objects of which at most one has content.
    std::array<std::unique_ptr<CDrawObj>, 4> m_parts;
};
