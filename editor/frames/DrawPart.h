#pragma once

#include "editor/image/DrawImage.h"

#include <array>
#include <functional>

class CDrawEdit;
class CImageGuideInfo;
struct CaptionSettings;
struct CaptionStyle;
enum class CaptionLine;

// A picture of a product with its data. Its captions are text boxes of the page, known by their ids.
class CDrawPart : public CDrawImage
{
public:
    CDrawPart() : CDrawPart(Rect(), nullptr) {}
    CDrawPart(const Rect &position, CDrawDoc *document) : CDrawImage(position, document) { SetKind(ObjectKind::Part); }

    const char *ClassName() const override { return "CDrawPart"; }
    void Serialize(CArchive &ar) override;
    void CopyAttributesTo(CDrawObj &target) const override;
    void CopyAttributesKeepLinks(CDrawObj &target) const override;
    void RemapIds(const QHash<quint16, quint16> &newIds) override;

    // Texts and the caption that shows each; NoObject = no caption.
    struct PartData
    {
        QString name, spec, comment, price, partNumber, other, date, maker;
        QString secondUnit, inserted;
        std::array<QString, 5> spare;
        quint16 nameId = NoObject, specId = NoObject, commentId = NoObject, priceId = NoObject, partNumberId = NoObject,
                otherId = NoObject, dateId = NoObject, makerId = NoObject, insertedId = NoObject;
        quint16 captionPosition = 0; // 0 to 11, around the picture
        QList<quint16> relatedImages;
        // Only of the derived class, kept here so that there is one place for product data.
        QString unit, material, albumItemText;
        quint16 unitId = NoObject, materialId = NoObject;
        quint32 displayMask = 0xFFFF; // captions that are shown
    };
    const PartData &GetPartData() const { return m_part; }
    void SetPartData(const PartData &data) { m_part = data; }
    virtual void SetFromGuideInfo(const CImageGuideInfo &info); // texts as captions show them

    // ---- Captions: text boxes of the page that go wherever the picture goes
    CDrawEdit *GetCaption(CaptionLine line) const; // null when there is none
    QList<CDrawObj *> GetRelatedImages() const;
    QList<CDrawObj *> GetAttachedObjects() const; // captions and related pictures
    // Makes, fills and removes them, as texts and settings say. Those that lie elsewhere than where they were put stay
    // there, unless all return to their places.
    void LayoutCaptions(bool allToTheirPlaces = false);
    void SetDisplayMask(quint32 mask); // shows and hides them
    void HideCaption(CaptionLine line);
    Rect GetRectWithCaptions() const;                                    // of those that are shown
    virtual void TakeCaptionText(CaptionLine line, const QString &text); // somebody typed it
    std::optional<CaptionLine> FindCaption(const CDrawObj &caption) const;
    // When a change is over: where one of them looks different, the others make room. True: they reach farther around
    // the same picture than before.
    bool SettleCaptions();
    void FitSet();                                    // whose box holds the captions, too
    static void FitNames(const CDrawObjList &frames); // that stand together: in letters of one size
    // After the change that a function makes, the scale of their settings is another one. Letters that somebody chose
    // stay as much larger or smaller than the others.
    void RescaleCaptions(const std::function<void()> &change);

    const QString &GetProductName() const { return m_part.name; }
    const QString &GetPriceText() const { return m_part.price; }
    const QString &GetPartNumber() const { return m_part.partNumber; }
    const QString &GetUnit() const { return m_part.unit; }
    const QString &GetMemberName() const { return m_part.material; }

    bool AcceptDrop(const CDropInfo &drop, EditHost *view) override; // another product in the place of this one
    void MoveTo(const Rect &position, EditHost *view = nullptr) override;
    void SetAngle(double degrees) override;
    void SetLock(bool on) override;
    void SetFix(bool on) override;
    void SetPrintable(bool on) override;
    void SetShown(bool on) override;
    bool SendToBack() override;
    bool BringToFront() override;
    CDrawObjList GetBelongings() const override;

protected:
    void StoreExtraData(CSerializeDataList &list) const override;
    void LoadExtraData(const CSerializeDataList &list) override;
    void TakePlace(const Rect &place) override;
    // Products have photographs of all shapes. Each gets as large as if it had come first.
    bool TakesLongerSide() const override { return true; }
    virtual CaptionSettings GetCaptionSettings() const;
    virtual const CaptionStyle &GetCaptionStyle(CaptionLine line) const;
    virtual quint32 GetShownMask() const { return m_part.displayMask; }
    virtual QList<Rect> CalcCaptionPlaces(const Rect &picture, const QList<CaptionLine> &lines) const;
    virtual QColor GetCaptionColor(CaptionLine) const { return {}; } // none: that of the style
    virtual void TakeProduct(const CDropInfo &record);               // its texts
    // Boards from before there was one: what has a text and no caption was hidden.
    bool IsDisplayMaskStored() const;

    PartData m_part;
    bool m_followed = false; // what belongs to it is moving along, or by itself

private:
    QList<CaptionLine> GetShownCaptions() const;
    Rect GetSeenRect() const;                                                        // around the turned picture
    void FollowRectChange(const Rect &before, EditHost *view, bool inGroup = false); // that does not move itself
    QList<CaptionLine> GetPresentCaptions() const;
    QList<CaptionLine> FindMovedCaptions() const; // that do not lie where they were put
    void NoteCaptions(const QList<CaptionLine> &lines, const QList<Rect> &places);
    quint64 GetCaptionLook() const; // another number when one of them has another text or other letters
    void PutCaptions(const QList<CaptionLine> &lines, const QList<CaptionLine> &moved);
    int GetUsualSize(CaptionLine line) const; // of its letters, in points
    double GetShareOfLetters() const;         // those below small pictures are smaller than usual
    CDrawEdit *FillCaption(CaptionLine line);
    void RemoveCaption(CaptionLine line);
    // Letters of a long name get smaller before it breaks into lines. Those that somebody chose stay.
    int GetFittingNameSize(const Rect &picture, const QString &former = {}) const;
    bool IsNameFitted(const Rect &picture, const QString &former = {}) const; // with the text that it had
    void FitName(const Rect &picture) { SetNameSize(GetFittingNameSize(picture)); }
    void SetNameSize(int points);

    struct Noted // all places from the corner of the picture
    {
        QSize picture;
        QHash<CaptionLine, Rect> places; // where they were put below a picture of that size
        quint64 look = 0;                // that they had then
        QSize settledPicture;
        Rect room; // that all took when the last change was over
    };
    Noted m_noted;
};

// A product picture from the album: with unit, material and a free caption.
class CDrawMP : public CDrawPart
{
public:
    CDrawMP() : CDrawMP(Rect(), nullptr) {}
    CDrawMP(const Rect &position, CDrawDoc *document) : CDrawPart(position, document)
    {
        SetKind(ObjectKind::ProductImage);
    }

    const char *ClassName() const override { return "CDrawMP"; }
    void Serialize(CArchive &ar) override;

    QString GetAlbumItemText() const override { return m_part.albumItemText; }
    void SetAlbumItemText(const QString &text) override { m_part.albumItemText = text; }

protected:
    void StoreExtraData(CSerializeDataList &list) const override;
    void LoadExtraData(const CSerializeDataList &list) override;
};
