#pragma once

#include "editor/drawobj/DrawLayout.h"
#include "editor/drawobj/LogFont.h"
#include "editor/text/TimeSetting.h"
#include "editor/text/TypingSession.h"
#include "imaging/text/TextBox.h"

struct TextStyleSet;
enum class TextDefaultsOf;

// A text box: a text of several looks in a box that can follow it, typed on the page, read from a linked text file or
// made from today's date. The callouts and the text frames build on it.
class CDrawEdit : public TypedObject<CDrawLayout>
{
public:
    CDrawEdit();
    CDrawEdit(const Rect &position, CDrawDoc *document); // without an area: as large as one character
    ~CDrawEdit() override;

    const char *ClassName() const override { return "CDrawEdit"; }
    void Serialize(CArchive &ar) override;
    void ConvertOldUnits(double dpi) override;
    ObjectClasses GetClasses() const override { return ObjectClass::Text; }
    Abilities GetAbilities() const override;
    void CopyAttributesTo(CDrawObj &target) const override;
    void CopyAttributesKeepLinks(CDrawObj &target) const override; // also the frame that it belongs to
    void GetPropData(PROPINFO &info) const override;
    void SetPropData(const PROPINFO &info) override;
    int GetPageMask() const override { return ObjPage::OfAreas | ObjPage::Shadow | ObjPage::Text; }
    int GetContextMenuIndex() const override { return ObjMenu::TextBox; }
    QString GetInfoText() const override;

    // ---- Text and its look
    const CVectText &GetVectText() const { return m_vectText; }
    QString GetText() const override { return m_vectText.GetString(); }
    void SetText(const QString &text); // in the box's style
    bool SetTextAndStyle(const QString &text, const TEXTSTYLEINFO &style);
    void SetVectText(const CVectText &text);                 // the box is aligned as its lines are, if they agree
    void ReplaceText(const CVectText &text, EditHost *view); // as typing does: a linked file is written
    const TEXTSTYLEINFO &GetTextStyle() const { return m_textStyle; }
    void SetTextStyle(const TEXTSTYLEINFO &style) { m_textStyle = style; }
    void InitDefaults(const CProfileInfo &defaults) override; // by the direction of writing
    void ApplyDefaultTextStyle(TextDefaultsOf kind, const CProfileInfo &defaults);
    void ApplyProfileStyle(const TextStyleSet &text, const ObjectStyle &box);
    // While the user edits the box these are about the selection or the caret, else about the whole text.
    LogFont GetLogFont() const override { return m_textStyle.font; }
    double GetFontSize() const override;
    std::optional<int> GetCommonSize() const; // nothing when sizes differ
    QString GetFontFaceName() const override;
    QColor GetTextColor() const override;
    void SetLogFont(const LogFont &font) override;
    void SetFontSize(double points) override;
    void ScaleLook(double factor) override;
    int GetPadding(int usual) const { return int(usual * m_padding); } // as small as the text got with its group
    void SetTextColor(const QColor &color) override { SetCharAttributes({.color = color}); }
    bool ApplyTextFormat(const PROPINFO &format, EditHost *view) override;
    void GetTypingFormat(PROPINFO &info) const override;

    // ---- How the text lies in the box
    TextDirection GetDirection() const { return m_direction; }
    void SetDirection(TextDirection direction) { m_direction = direction; }
    void SetHorizontalAlignment(HAlign align);
    VAlign GetVerticalAlignment() const { return m_vAlign; }
    void SetVerticalAlignment(VAlign align) { m_vAlign = align; }
    const QMarginsF &GetMargins() const { return m_margins; } // mm
    void SetMargins(const QMarginsF &margins) { m_margins = margins; }
    void SetWrapped(bool on) { m_wrap = on; }
    TextFit GetFitMode() const { return m_fitMode; }
    void SetFitMode(TextFit mode) { m_fitMode = mode; }
    bool IsHalfWidthUpright() const { return m_verticalOptions & 1; }
    void SetHalfWidthUpright(bool on) { m_verticalOptions = quint16((m_verticalOptions & ~1) | int(on)); }

    // ---- Place and drawing
    void InitRectFromFont();   // one character large; the box becomes as long as its text
    void Layout() override;    // fits box and text to each other
    QSize CalcFitSize() const; // of the box that just holds the text, its lines as long as they are now
    void GrowToText();
    void Draw(DrawContext &context) const override;
    void DrawText(DrawContext &context) const; // without the box
    void MoveTo(const Rect &position, EditHost *view = nullptr) override;
    void TakeShare(const QRectF &share, double letters, EditHost *view) override;
    void ScaleBy(double factor) override;
    bool Flip(Mirror mirror, EditHost *view = nullptr) override;
    void TrackHandle(int handle, QPoint to, EditHost *view) override;
    void TrackFinished(int handle) override;
    bool Intersects(const Rect &area) const override;
    bool HitTestText(QPoint at) const override;

    // ---- Sources of the text
    bool IsLinked() const override { return m_linked && !GetTagText().isEmpty(); }
    void SetLinked(bool on) override { m_linked = on; }
    bool CheckLinkUpdate() override;
    bool EmbedFile() override;
    Result<> LinkTextFile(const QString &path) override;
    bool RefreshText();                   // from the linked file or the date; true when the text changed
    bool FollowText(const QString &text); // in the looks that it has
    bool WriteBackLinkedText(const QStringList &shown, EditHost *view = nullptr); // of the file, until now
    bool IsAcceptedFile(const QString &path) const override;
    bool AcceptDrop(const CDropInfo &drop, EditHost *view) override;
    bool HasLinkedText() const { return !GetTagText().isEmpty() && !m_vectText.IsEmpty(); }
    bool CanCollectFile() const override { return HasLinkedText(); }
    Result<> CopyFileToFolder(const QString &folder) override;
    bool IsDateFrame() const { return m_isDateFrame; }
    const CTimeSetting &GetDateFormat() const { return m_dateFormat; }
    void MakeDateFrame(const CTimeSetting &format);
    // The numbers in the text are sums of the products, in this order, and follow them until somebody types another.
    enum ProductSum : quint8 { SumOfPieces = 1, SumWithoutTax = 2, SumOfTax = 4, SumWithTax = 8, OfWholeBoard = 128 };
    void FollowProducts(quint8 sums);
    bool FollowsProducts() const { return m_productSums != 0; }
    // The text is what the board's plan makes of a form (EQUIPPLANINFO::FillIn), until somebody types another. However
    // long such texts get, they fit into their box.
    void FollowPlan(const QString &form);
    bool HasFields() const { return m_isDateFrame || m_productSums || !m_planForm.isEmpty(); }
    void ForgetFields(); // the text stands for itself

    // ---- Typing on the page
    bool TakesTyping() const override { return !IsFixed() && !(m_labelFlags & QuantityLabel); }
    bool IsNewText() const override { return m_isNew; }
    void ContinueNewText() override { m_isNew = true; }
    void SetNewText(bool on) { m_isNew = on; } // just made: without text it goes again
    void SetEditMode(bool on) override;
    void SelectAll(); // while it is edited
    CDrawObj *EndEdit(EditHost *view) override;
    bool OnEditEvent(QEvent &event, EditHost *view) override;
    bool StartInPlaceEdit(EditHost *view, int mode = 0) override;
    bool EditContent(EditHost *view, int mode = 0) override; // mode 3: the text dialog
    void OnPlaced(EditHost *view, QPoint at) override;
    bool AcceptNewContent(EditHost *view, int code = 0) override;

    // ---- Labels of frames
    enum LabelFlag : quint8 { Label = 1, QuantityLabel = 2 }; // a label cannot be deleted, that of a quantity not typed
    int GetOwnerId() const override { return m_ownerId; }
    void SetOwnerId(int id) { m_ownerId = qint16(id); }
    bool HasOwner() const override { return m_ownerId != -1; }
    void RemapIds(const QHash<quint16, quint16> &newIds) override;
    void SetLabelFlags(quint8 flags) { m_labelFlags = flags; }
    bool IsLabel() const { return m_labelFlags & Label; }
    bool DeleteGuarded(EditHost *view) override;

protected:
    void StoreExtraData(CSerializeDataList &list) const override;
    void LoadExtraData(const CSerializeDataList &list) override;
    TextBoxFormat GetBoxFormat() const;
    TextFrame GetTextFrame() const; // where the text is set now, in the box before it is turned
    // The part of the object that holds the text with its margins.
    virtual Rect GetTextBox() const { return GetPositionRef(); }
    virtual void FitToText(bool onlyGrow);
    // Whether the box is only as long as its lines, none of which wraps: the text made it so, nobody gave it a width.
    virtual bool HugsText() const;

private:
    void ChangeText(const std::function<void()> &change); // a title that becomes longer stays one line
    void TextChanged(bool hugged);                        // the box follows
    void TextWasEdited(const QString &before, EditHost *view);
    bool Typed(const Work &work, EditHost *view) override;
    bool HasWrappedLines() const;
    void FitFont();
    void SetFittedSize(QSize size);
    QSize RoomAroundText() const; // margins and insets together
    void HugText(int room);
    QSize EmptySize() const;
    bool IsUnsized() const { return m_vectText.IsEmpty() && GetPositionRef().size() == EmptySize(); }
    QString GetTextWithSums() const;
    int GetRoomOnPage() const;
    void TakeStyleFromText();
    bool SetCharAttributes(const CharAttributes &values);
    void SetTextFormat(const PROPINFO &info); // everything but the characters' looks
    int FindTimeSettingSize(CArchive &ar, const QString &text) const;
    void FinishLoading(int version, const QString &text);

    TEXTSTYLEINFO m_textStyle;
    CVectText m_vectText;
    TextDirection m_direction = TextDirection::Horizontal;
    VAlign m_vAlign = VAlign::Top;
    HAlign m_hAlign = HAlign::Left;
    QMarginsF m_margins{2.5, 2.5, 2.5, 2.5}; // mm
    bool m_wrap = true;
    TextFit m_fitMode = TextFit::None;
    double m_fontShrink = 0;       // points that fitting has taken off every character
    quint16 m_verticalOptions = 0; // bit 0: half-width characters stand upright
    double m_padding = 1;
    bool m_resized = true; // off in old boards until the box is resized: it wraps without insets

    bool m_linked = false;
    bool m_isDateFrame = false;
    CTimeSetting m_dateFormat;
    quint8 m_productSums = 0;
    QString m_planForm;
    qint16 m_ownerId = -1;
    quint8 m_labelFlags = 0;

    bool m_isNew = false;
    QSize m_typedSize; // while it is edited: the one that its lines gave it
    int m_dragHandle = 0;
    QPoint m_movedSides; // while it gets another size: -1 the right or lower one, 1 the left or upper one, 0 either
    QString m_textBeforeEdit;
};

// Dates and sums of products on a page and on the master page behind it show what holds now. Before a page is shown or
// printed, and after each change.
void RenewFields(const CDrawDoc &page);
