#pragma once

#include "editor/frames/ImageGuideBox.h"
#include "editor/text/DrawEdit.h"

// A frame with a leader that holds a text instead of a picture. The text box inside has the frame's place; whatever
// concerns the text is passed on to it.
class CTextGuideBox : public CImageGuideBox
{
public:
    CTextGuideBox() : CTextGuideBox(Rect(), nullptr) {}
    CTextGuideBox(const Rect &position, CDrawDoc *document);

    const char *ClassName() const override { return "CTextGuideBox"; }
    void Serialize(CArchive &ar) override;
    void ConvertOldUnits(double dpi) override;
    void CopyAttributesTo(CDrawObj &target) const override;
    void InitDefaults(const CProfileInfo &defaults) override; // with a text that asks for one
    ObjectClasses GetClasses() const override
    {
        return ObjectClass::ImageGuideBox | ObjectClass::ImageBalloon | ObjectClass::TextGuideBox | ObjectClass::Text;
    }
    Abilities GetAbilities() const override;
    PropertyBarKind GetPropertyBarKind() const override { return PropertyBarKind::Shape; }
    int GetPageMask() const override
    {
        return ObjPage::OfAreas | ObjPage::Arrows | ObjPage::Shadow | ObjPage::Leader | ObjPage::Text;
    }
    int GetContextMenuIndex() const override { return ObjMenu::TextFrame; }
    QString GetInfoText() const override { return Box().GetInfoText(); }
    void GetPropData(PROPINFO &info) const override;
    void SetPropData(const PROPINFO &info) override;

    // ---- Place and drawing
    void SetDocument(CDrawDoc *document) override;
    void SetPosition(const Rect &position) override;
    void SetAngle(double degrees) override;
    void SetSlantX(double factor) override;
    void SetSlantY(double factor) override;
    void ScaleBy(double factor) override;
    void TakeShare(const QRectF &share, double letters, EditHost *view) override;
    void Layout() override;
    void TrackFinished(int handle) override;
    bool Flip(Mirror mirror, EditHost *view = nullptr) override;
    void Draw(DrawContext &context) const override;
    bool IsEmpty() const override { return false; }

    // ---- Text
    const CDrawEdit &GetTextBox() const { return Box(); }
    CDrawEdit &GetTextBox() { return Box(); } // Layout follows a change of it
    QString GetText() const override { return Box().GetText(); }
    LogFont GetLogFont() const override { return Box().GetLogFont(); }
    double GetFontSize() const override { return Box().GetFontSize(); }
    QString GetFontFaceName() const override { return Box().GetFontFaceName(); }
    QColor GetTextColor() const override { return Box().GetTextColor(); }
    void SetLogFont(const LogFont &font) override;
    void SetFontSize(double points) override;
    void SetTextColor(const QColor &color) override { Box().SetTextColor(color); }
    bool ApplyTextFormat(const PROPINFO &format, EditHost *view) override;
    Result<> LinkTextFile(const QString &path) override;
    bool IsAcceptedFile(const QString &path) const override { return Box().IsAcceptedFile(path); }
    bool AcceptDrop(const CDropInfo &drop, EditHost *view) override;

    // ---- Typing
    void BeginTextEdit(EditHost *view); // into a new frame: the first character takes the place of its text
    bool HitTestText(QPoint at) const override { return Box().HitTestText(at); }
    bool TakesTyping() const override { return Box().TakesTyping(); }
    bool IsEditing() const override { return Box().IsEditing(); }
    void SetEditMode(bool on) override { Box().SetEditMode(on); }
    CDrawObj *EndEdit(EditHost *view) override;
    bool OnEditEvent(QEvent &event, EditHost *view) override;
    void DrawCaret(QPainter &painter) const override { Box().DrawCaret(painter); }
    bool EditCopy(EditHost *view) override { return Box().EditCopy(view); }
    bool EditDelete(EditHost *view) override;
    bool EditPaste(EditHost *view) override;
    bool StartInPlaceEdit(EditHost *view, int mode = 0) override;
    bool EditContent(EditHost *view, int mode = 0) override;
    void OnDoubleClick(EditHost *view, QPoint) override { StartInPlaceEdit(view); }

private:
    CDrawEdit &Box() { return static_cast<CDrawEdit &>(*m_box); }
    const CDrawEdit &Box() const { return static_cast<const CDrawEdit &>(*m_box); }
    void PlaceBox();  // where the frame lies
    void FollowBox(); // when its text has made it larger
    template <class Change>
    auto ChangeText(Change change);

    std::unique_ptr<CDrawObj> m_box; // a text box
};

// The object itself, or what a frame shows; null when that is no text.
CDrawEdit *TextIn(CDrawObj *object);
