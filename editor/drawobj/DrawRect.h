#pragma once

#include "editor/drawobj/DrawObj.h"
#include "editor/drawobj/ShapeAdjust.h"
#include "editor/drawobj/ShapeText.h"
#include "editor/text/TypingSession.h"

// Every figure that its rectangle defines: rectangles, ellipses, straight lines, sectors, arrows, stars and so on, by
// kind, and free outlines. It may hold a text.
class CDrawRect : public TypedObject<CDrawObj>
{
public:
    CDrawRect();
    ~CDrawRect() override;
    CDrawRect(const Rect &position, CDrawDoc *document, ObjectKind kind = ObjectKind::Rectangle);

    const char *ClassName() const override { return "CDrawRect"; }
    void Serialize(CArchive &ar) override;
    void ConvertOldUnits(double dpi) override;
    void InitDefaults(const CProfileInfo &defaults) override;
    void CopyAttributesTo(CDrawObj &target) const override;

    // ---- Shape
    void SetKind(ObjectKind kind) override; // with what belongs to the kind: lines have no fill
    const ShapeValues &GetShapeValues() const { return m_values; }
    void SetShapeValues(const ShapeValues &values);
    QSize GetCornerSize() const { return m_values.corner; }
    bool HasFreeOutline() const;
    const CPathDiagram &GetFreeOutline() const { return m_free; }
    void SetFreeOutline(const CPathDiagram &outline); // the object lies where its outline lies
    bool IsLine() const;                              // two ends and nothing else
    bool IsOpenOutline() const override;

    // ---- Place
    void SetPosition(const Rect &position) override;
    bool Flip(Mirror mirror, EditHost *view = nullptr) override;
    void CycleDragMode() override;

    // ---- Drawing and hitting
    void Layout() override; // fits text and shape to each other
    void Draw(DrawContext &context) const override;
    Rect GetBoundRect(const EditHost *view = nullptr) const override;
    bool Intersects(const Rect &area) const override;
    int HitTest(QPoint at, const EditHost *view = nullptr, bool selected = false) const override;
    int GetLastHandle() const override { return IsLine() ? 2 : CShapeAdjust::GetLastHandle(GetShapeKind()); }
    void DrawSelectionFrame(QPainter &painter, const EditHost &view) const override;
    void DrawHandles(QPainter &painter, const EditHost &view) const override;
    int GetHandleCount() const override { return IsLine() ? 2 : 8; }
    QPoint GetHandle(int handle) const override;
    Qt::CursorShape GetHandleCursor(int handle) const override;
    void TrackHandle(int handle, QPoint to, EditHost *view) override;
    void OnDoubleClick(EditHost *view, QPoint at) override;

    // ---- Typing into it
    bool StartInPlaceEdit(EditHost *view, int mode = 0) override;
    bool TakesTyping() const override { return !IsFixed() && !IsOpenOutline(); }
    void SetEditMode(bool on) override;
    CDrawObj *EndEdit(EditHost *view) override;
    bool OnEditEvent(QEvent &event, EditHost *view) override;

    // ---- Text
    const ShapeText &GetShapeText() const { return m_text; }
    void SetShapeText(const ShapeText &text);
    QString GetText() const override { return m_text.text.GetString(); }
    LogFont GetLogFont() const override { return m_text.style.font; }
    double GetFontSize() const override { return m_text.style.pointSize; }
    QColor GetTextColor() const override { return fromColorRef(m_text.style.color); }
    void SetLogFont(const LogFont &font) override;
    void SetFontSize(double points) override;
    void ScaleLook(double factor) override;
    void SetTextColor(const QColor &color) override;
    bool ApplyTextFormat(const PROPINFO &format, EditHost *view) override;
    bool HitTestText(QPoint at) const override;

    void GetPropData(PROPINFO &info) const override;
    void SetPropData(const PROPINFO &info) override;
    int GetPageMask() const override;
    int GetContextMenuIndex() const override
    {
        return GetKind() == ObjectKind::MeasurePolygon ? ObjMenu::MeasuredShape : ObjMenu::Shape;
    }

protected:
    CPathDiagram BuildOutlinePath() const override;
    void StoreExtraData(CSerializeDataList &list) const override;
    void LoadExtraData(const CSerializeDataList &list) override;
    // The kind by which the outline is built. Walls and fittings have numbers of their own.
    virtual ObjectKind GetShapeKind() const { return GetKind(); }
    void DrawText(DrawContext &context) const;

private:
    CShapeAdjust Adjust() const;
    // Where the text is set, and how that is turned. An arrow that stands upright has its text across.
    struct TextPlace
    {
        Rect box;
        QTransform turn;
    };
    TextPlace GetTextPlace() const;
    void PlaceTyping();
    void TextChanged(EditHost *view);
    bool Typed(const Work &work, EditHost *view) override;
    void MoveLineEnd(bool first, QPoint to, EditHost *view);

    ShapeValues m_values;
    CPathDiagram m_free; // of free outlines
    ShapeText m_text;
};
