#pragma once

#include "editor/drawobj/DrawLayout.h"
#include "editor/drawobj/DrawObjList.h"
#include "editor/drawobj/FileStatusEx.h"
#include "editor/image/ImageFile.h"
#include "editor/image/PicturePlace.h"
#include "imaging/effects/Effect.h"

#include <QMutex>

#include <array>

class CProfileInfo;

// What the catalogue knows about a picture.
struct CAMInfo
{
    struct Attribute
    {
        QString name;
        qint32 first = 0, second = 0;
        bool operator==(const Attribute &) const = default;
    };
    qint32 kind = 0, firstCode = -1, secondCode = -1, itemNumber = 0;
    QString name;
    QList<Attribute> attributes;

    void Serialize(CArchive &ar);
    bool operator==(const CAMInfo &) const = default;
};

// What is seen of a picture on its page, for small views beside it. On any thread.
struct PictureView
{
    CImageFile file;
    std::optional<KeyColour> key;
    QSize pixels;               // of the whole picture
    QRectF visible{0, 0, 1, 1}; // the crop, in shares of it
    double mmPerPixel = 0.1;

    // With other effects, as large as it fits into the size.
    QImage Look(QSize size, const effects::CEffectList &effects) const;

private:
    struct Plain
    {
        QMutex mutex;
        QImage image;
    };
    std::shared_ptr<Plain> m_plain = std::make_shared<Plain>(); // the last one: only effects change while one is chosen
};

// Objects that lie on a plan and go with it.
enum class BoundObjects { Images = 1, Texts = 2, All = 3 };

// What the user chose of the layouts that a plan brings along.
struct LayoutChoice
{
    int kind, layout, sides;
};

// Where a picture and what lies on it are to be found.
struct PictureSpots
{
    Rect place;
    QRectF whole; // with what the crop hides
};

// A picture on a page: a linked file, or one that the board holds. It shows a crop of the picture, turned, slanted
// and mirrored by the painter; the picture itself never changes.
class CDrawImage : public CDrawLayout
{
public:
    CDrawImage() : CDrawImage(Rect(), nullptr) {}
    CDrawImage(const Rect &position, CDrawDoc *document) : CDrawLayout(position, document)
    {
        SetKind(ObjectKind::Image);
        SetKeepRatio(true);
    }

    // ---- As every object
    const char *ClassName() const override { return "CDrawImage"; }
    void Serialize(CArchive &ar) override;
    void ConvertOldUnits(double dpi) override;
    bool FixUpAfterLoad() override; // a linked file may have changed
    void CopyAttributesTo(CDrawObj &target) const override;
    ObjectClasses GetClasses() const override
    {
        return m_data.scaleImage ? ObjectClass::Image | ObjectClass::ScaleImage : ObjectClass::Image;
    }
    void InitDefaults(const CProfileInfo &defaults) override;
    void Draw(DrawContext &context) const override;
    void DrawPlaceholder(DrawContext &context) const override;
    Rect GetBoundRect(const EditHost *view = nullptr) const override;
    PropertyBarKind GetPropertyBarKind() const override { return PropertyBarKind::Image; }
    int GetPageMask() const override { return ObjPage::Line | ObjPage::Size | ObjPage::Shadow; }
    int GetContextMenuIndex() const override { return IsScaleImage() ? ObjMenu::Plan : ObjMenu::Picture; }
    QString GetInfoText() const override;
    Abilities GetAbilities() const override;

    // ---- The picture
    bool IsLinked() const override { return m_data.linked; }
    void SetLinked(bool on) override { m_data.linked = on; }
    bool IsLoaded() const override { return !m_data.file.IsEmpty(); }
    bool IsEmpty() const override { return !IsLoaded(); }
    // It names a file that is not there.
    bool IsLinkMissing() const { return IsLinked() && (!IsLoaded() || m_data.gone) && !GetTagText().isEmpty(); }
    bool HasGone() const { return m_data.gone; }
    bool HasFailed() const { return m_data.file.HasFailed(GetLook()); } // to be shown: it is damaged or half written
    const CImageFile &GetImageFile() const { return m_data.file; }
    QString GetWorkingFilePath() const override;
    virtual CDrawImage *GetPictureObject() { return this; } // frames answer with the picture they hold
    const CDrawImage *GetPictureObject() const { return const_cast<CDrawImage *>(this)->GetPictureObject(); }

    // What fails in these leaves the old picture and answers why. None takes an undo step: the command does.
    // Whatever comes in another one's place goes where PictureKeepsPlace says.
    virtual Result<> LoadPictureFile(const QString &path, bool linked);
    Result<> PlacePictureFile(const QString &path, QPoint at, bool linked, int page = 0); // in its natural size
    virtual Result<> ReplacePicture(const QString &path);                                 // by the first page of a file
    Result<> ImportDib(const QImage &image, bool resetAttributes = false); // from the clipboard or a screen shot
    Result<> RelinkPicture(const QString &path) { return LoadPictureFile(path, true); } // found elsewhere
    bool SelectPage(int page, int layer);
    int GetPage() const { return m_data.file.GetPage(); }
    int GetLayer() const { return m_data.file.GetLayer(); }
    // Asks for a picture file, or for the place of a missing one, and takes it in one undo step.
    bool EditContent(EditHost *view, int mode = 0) override;
    bool ReloadPicture();
    // A linked file that changed on disk, or came back, is read again. True: it was.
    bool CheckLinkUpdate() override { return HasNewerFile() && ReloadPicture(); }
    bool HasNewerFile(); // or none any more, which is noted
    void MoveLink(const QString &path) override;
    bool EmbedFile() override;
    bool IsAcceptedFile(const QString &path) const override;
    bool AcceptDrop(const CDropInfo &drop, EditHost *view) override;

    // ---- Giving it away. The kind decides about the extension.
    Result<QString> ExportPictureAs(const QString &path, PictureKind kind) const;
    bool CanCollectFile() const override { return IsLoaded(); }
    Result<> CopyFileToFolder(const QString &folder) override;

    // ---- Size. A scale of 200 halves the picture.
    void SetPosition(const Rect &position) override;
    void MoveTo(const Rect &position, EditHost *view = nullptr) override; // a plan to scale keeps its size
    void MoveHandleTo(int handle, QPoint to, EditHost *view) override;
    double GetImageDpi() const;
    double GetEffectiveDpi(double dpi) const;
    double GetEffectiveDpi() const { return GetEffectiveDpi(GetImageDpi()); }
    bool FitToNativeSize();
    bool SetScaleDenominator(double scale) override; // a plan's anchor stays where it is, and what lies on it follows
    static Rect CalcReplacementRect(const Rect &old, QSizeF picture, bool longerSide);

    // ---- Crop, in pixels of the picture; right and bottom lie outside
    Rect GetCrop() const; // the whole picture when there is none
    void SetCrop(const Rect &pixels);
    bool CropToShape(QSize shape); // by as little as does; false for what is no photograph
    bool IsCropped() const { return GetCrop() != Rect({}, GetPictureSize()); }
    // Where the whole picture lies, whose crop is the object.
    QRectF GetWholeRect() const;
    // The pixels that paper shows: how many, and the work that makes them, for any thread.
    QSize GetOutputSize(double pixelsPerUnit) const;
    std::function<QImage()> PrepareOutput(QSize size) const;
    virtual std::optional<QPoint> GetPixelAt(QPoint at) const; // of the picture, that is shown there
    bool IsUnrotated() const { return IsLoaded() && !IsRotated() && !IsSlanted(); }
    void BeginTrack(int handle) override;
    void TrackCropHandle(int handle, QPoint to, EditHost *view) override;
    void CropByHandle(int handle, QPoint to, Mirrors shown); // as the picture is seen
    void TrackFinished(int handle) override;

    // ---- Colour that is seen through
    bool IsTransparent() const { return m_data.transparent; }
    QColor GetKeyColor() const { return fromColorRef(m_data.keyColour); }
    void SetKeyColor(bool on, const QColor &color);

    // ---- Plans: sized by their own scale, never turned, with an anchor point
    void SetScaleImage(bool on) { m_data.scaleImage = on; }
    std::optional<double> GetPlanScale() const override;
    bool ServesAsPlan() const; // to scale, or with products on it
    void SetAngle(double degrees) override;
    bool Flip(Mirror mirror, EditHost *view = nullptr) override;
    QPoint GetAnchorPoint() const { return GetPositionRef().topLeft() + m_data.anchorOffset; }
    bool HasTrimRect() const;
    bool HasLayouts(int kind) const;
    // The one that the user took last for this plan, until the board is closed.
    const std::optional<LayoutChoice> &GetLastLayout() const { return m_data.lastLayout; }
    void SetLastLayout(const LayoutChoice &choice) { m_data.lastLayout = choice; }

    // ---- Objects that lie on this picture
    CDrawObjList GetBoundObjects(BoundObjects kind) const;
    int CountBoundObjects(BoundObjects kind) const { return int(GetBoundObjects(kind).size()); }
    void DeleteBoundObjects(BoundObjects kind);
    // Marks on a plan stay on their spots when all of it lay elsewhere before. What stands beside it stays there.
    PictureSpots GetSpots() const { return {GetPositionRef().normalized(), GetPictureObject()->GetWholeRect()}; }
    void KeepSpots(const PictureSpots &before);
    // How it lay before it or its paper changed, until those that stand beside it have made room.
    PlanGround GetGround() const;
    void LeaveGround() { LeavePlace(GetGround().outline); } // which is about to change
    std::optional<PlanGround> TakeFormerGround() { return std::exchange(m_former, {}); }
    CDrawObjList GetBelongings() const override { return GetBoundObjects(BoundObjects::All); } // what lies on a plan

    // ---- Effects, in the order in which they are applied
    bool CanTakeEffects() const { return CanApplyEffect() && (IsLoaded() || IsTemplatePlaceholder()); }
    virtual CImageFile GetEffectSource() const { return m_data.file; } // the pixels that effects work on
    PictureView GetPictureView() const;
    const effects::CEffectList &GetEffectList() const { return m_data.effects; }
    bool HasEffects() const { return !m_data.effects.IsEmpty(); }
    void SetEffects(const effects::CEffectList &list);
    // Keeps no more pixels than the page shows. Effects become part of the picture, and what the crop hides goes, where
    // that is wanted. False: there was nothing to do.
    bool CanOptimise() const;
    Result<bool> Optimise(bool withEffects, bool trim);
    // Works the picture out for the board in the background, so that saving need not wait.
    void PrepareFinishedPicture() const;

    // The attributes, crop, scale and effects of a picture that was just placed.
    virtual void ResetToDefaults();
    const CProfileInfo &Options() const; // of the board

protected:
    // Everything that the stored picture has, copied as one value. The file is shared.
    struct ImageData
    {
        bool linked = false;
        bool gone = false; // the linked file went, or is being written anew
        QSize missing;     // pixels of one that nobody has read yet, as far as the board knows
        CImageFile file;
        bool keepsStoredDisplay = false; // the copy that the board held still shows this picture
        qint32 dataSize = 0;
        Rect cropPixels, cropFrame, fullFrame; // the last two follow from the first, the picture and the position
        Rect chosenCrop; // what somebody cropped it to, where the present picture does not fill it
        bool transparent = false;
        quint32 keyColour = 0xFF0000;
        bool scaleImage = false, placed = true, adjusted = false;
        QPoint anchorOffset;
        Rect room, fitted; // the place that somebody gave it, and what it takes of that
        effects::CEffectList effects;
        QByteArray linkRecord = QByteArray(412, '\0');
        double rotatedAt = 0;
        QSize movedSize{-1, -1};
        bool fitPaperDpi = false;
        CFileStatusEx fileStatus;
        CAMInfo amInfo;
        CSerializeData extraData;
        std::optional<LayoutChoice> lastLayout;
    };
    ImageData m_data;

    void StoreExtraData(CSerializeDataList &list) const override;
    void LoadExtraData(const CSerializeDataList &list) override;
    void DrawNamed(DrawContext &context, const QString &kind) const; // for contents that cannot be drawn

    virtual void DrawPicture(DrawContext &context) const;
    void PlacePicture(QPainter &painter) const; // what is painted in the unturned position

    // With its effects, as fine as the page shows it. Null on the screen: not yet.
    QImage GetShownPixels(DrawContext &context, const CImageFile &file) const;

    // What a crop is measured in: pixels, or the parts into which a drawing is divided.
    virtual QString GetSourceName() const
    {
        return IsScaleImage() ? QStringLiteral("縮尺画像") : QStringLiteral("画像");
    }
    virtual QSize GetPictureSize() const { return IsLoaded() ? m_data.file.GetInfo().size() : m_data.missing; }
    virtual QSize NativeSize(QSize crop) const;                       // board units
    virtual PictureSheet GetSheet() const;                            // without its lines
    virtual QList<QLineF> GetLines() const { return {}; }             // those
    QSizeF GetShownSheet() const;                                     // without what is cropped
    virtual void TakePlace(const Rect &place) { SetPosition(place); } // of a picture that it shows now
    virtual bool TakesLongerSide() const;                             // of the place, however far the other one reaches
    virtual QStringList GetFileFilters() const;                       // of what can take the picture's place
    void TakePicture(const QString &path, CImageFile file, bool linked);
    PicturePlace GetPicturePlace() const;
    std::optional<PicturePlace> m_stored; // of a linked file that was another one when the board was saved

private:
    friend PictureKeepsPlace;
    void KeepPlace(PicturePlace before);
    void FitInto(const Rect &place);
    void ShowWithin(const QRectF &whole, const QRectF &former); // its crop, where all of it lies about its former place

    std::optional<KeyColour> GetKey() const;
    PictureLook GetLook() const;
    QRectF GetVisiblePart() const; // the crop, in shares of the picture; while it is changed, the one before
    QSize GetFinishedSize() const;
    // No finer than it shows at that resolution, finished and cut as wanted. Nothing when that changes nothing.
    Result<std::optional<ImageData>> Reduced(double dpi, bool withEffects, bool trim) const;
    std::optional<ImageData> ReducedForSmallBoard() const; // nothing when this saves nothing
    void TakeReduced(ImageData reduced);
    void SerializeRecord(CArchive &ar);
    bool ShowsPicture() const { return IsLoaded() && !IsMetafile(); }

    void SerializePicture(CArchive &ar);
    void ReadOldEffects(CArchive &ar);
    void OpenLink(CArchive &ar);
    QSize GetStoredPixels() const;
    void FinishPicture();
    void ForgetStoredDisplay();                            // it shows the picture as it was
    static QByteArray MakeLinkRecord(const QString &path); // the file's name and path, as boards hold them

    void ShowWholePicture(); // or the part that the file itself names
    // Boards hold the crop of a drawing where those of pictures have it in board units.
    Rect &Crop() { return IsMetafile() ? m_data.cropFrame : m_data.cropPixels; }
    void ApplyScale(double scale);
    void UpdateCropFrames();
    void CalcNativeSize(); // places the anchor
    void TurnWithMarks(const std::function<void()> &turn);
    Rect OutlineAt(const Rect &place) const; // turned as it is now
    void FollowBoundObjects(const Rect &former, const EditHost *view);
    void LeavePlace(const Rect &outline);
    void NoteWayFrom(const QRectF &before) override;

    void DrawNotice(DrawContext &context, const QString &text) const;
    void DrawAnchorCross(DrawContext &context) const;

    struct CropStart
    {
        Rect position, crop;
        QRectF whole;
    };
    std::optional<CropStart> m_cropStart;
    std::optional<PlanGround> m_former;
    bool m_followed = false;                                    // what lies on it is moving along
    bool m_isExchanged = false;                                 // a PictureKeepsPlace will put it right
    QByteArray m_storedDisplay, m_storedInfo, m_effectSwitches; // between the two halves of reading
};

// From the unturned position of a picture or drawing to the page: GetTransform and its mirrors.
QTransform TransformOfPicture(const CDrawObj &object);
// The picture that an object shows: itself, or the one in its frame. Null for others.
CDrawImage *PictureIn(CDrawObj *object);
// Those that its effects work with.
QList<effects::EffectPicture> EffectPicturesIn(CDrawObj *object);
