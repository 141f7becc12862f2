#pragma once

#include "imaging/engine/ImageFile.h"
#include "imaging/engine/PageView.h"

#include <QObject>
#include <QPainterPath>
#include <QTimer>

#include <memory>

namespace engine {

struct EngineSettings
{
    QSize newImage = {1024, 768}, largest = {65000, 65000};
    double defaultResolution = 5905.511811023625; // pixels a metre
    int pageLimit = 999, layerLimit = 999;        // 0 = one page, one layer
    bool deepColor = true;                        // 16 bits a channel
    ViewSettings view;
    Interpolation enlarged = Interpolation::Pixels; // in views above 100 %
    bool exactHistogram = false;                    // counts all pixels, not those of a reduced picture
    MaskDisplay maskDisplay = MaskDisplay::Color;   // while a mask is edited
    QColor paint = Qt::black, background = Qt::white;
    int lengthUnit = 0;                  // in which lengths are shown: the application knows them
    QColor guide = QColor(255, 132, 74); // of new guides
};

struct FormatElement;
enum class PasteAs { Layer, Floating };
enum FoldFlag { PagesCut = 1, MasksDropped = 2, LayersMerged = 4, MadeWhite = 8, DepthReduced = 16, FilmLeft = 32 };
Q_DECLARE_FLAGS(FoldFlags, FoldFlag)
Q_DECLARE_OPERATORS_FOR_FLAGS(FoldFlags)

struct ConvertOptions
{
    int colors = 256;   // of an indexed page
    bool dither = true; // indexed, and two colours
    int threshold = 128;
};

struct ClipboardInfo
{
    QSize size;
    double pxPerMeter = 0;
    ColorFormat format;
};

struct FileImageInfo
{
    int pageCount = 0;
};

struct FilePageInfo
{
    QSize size;
    int bits = 0; // a pixel
    double pxPerMeter = 0;
};

class CQXImageManager;

// Images made in its life are deleted with it unless keep() was called. This is the safe way to make a new image:
// a failure in the middle leaves none behind.
class ImageCreation
{
public:
    explicit ImageCreation(CQXImageManager &images);
    ~ImageCreation();
    Q_DISABLE_COPY(ImageCreation)
    void keep() { m_keep = true; }

private:
    CQXImageManager &m_images;
    QList<ImageId> m_before;
    bool m_keep = false;
};

// All images of the retouch program: their pages, layers, masks, selections and guides, and how they look.
// Pages and layers count from 1, layers from the bottom, masks from 0 (the selection), guides from 0.
// Changes are made on the main thread, each inside a transaction of CQXUndoTranManager, and announced by whoever made
// them with a Notify call. Snapshot() gives any other thread something to read.
class CQXImageManager : public QObject
{
    Q_OBJECT

public:
    explicit CQXImageManager(QObject *parent = nullptr);
    ~CQXImageManager() override;
    void InitManager(const EngineSettings &settings) { m_settings = settings; }
    EngineSettings &settings() { return m_settings; }
    ImageStore &store() { return m_store; }
    void setFormats(FormatRegistry *formats) { m_formats = formats; }
    PageSnapshot Snapshot(PageId page) const;

    // Images
    Result<ImageId> CreateImage(ImageKind kind = ImageKind::Document) { return m_store.create(kind)->id; }
    Result<> DeleteImage(ImageId image);
    Result<ImageId> CopyImage(ImageId image, const Progress &progress = {});
    QList<ImageId> GetImages() const { return m_store.images(); }
    ImageId GetParentImage(PageId page) const { return m_store.imageOf(page); }
    PageId GetParentPage(LayerId layer) const { return m_store.pageOf(layer); }
    void SetImageInfo(ImageId image, bool ready); // finished, and as saved
    void SetImageFile(ImageId image, const QString &path, const QString &title = {});
    ImageInfo GetImageInfo(ImageId image) const;
    QString GetImageFilePath(ImageId image) const { return GetImageInfo(image).path; }
    QString GetImageDocTitle(ImageId image) const { return GetImageInfo(image).title; }
    void SetActiveImage(ImageId image); // the one in front
    ImageId GetActiveImage() const { return m_active; }

    // Pages
    PageId GetPage(ImageId image, int number) const;
    int GetPageNo(PageId page) const;
    PageId GetActivePage(ImageId image) const;
    Result<> SetActivePage(ImageId image, int number);
    Result<PageId> CreatePage(ImageId image, const PageSpec &spec, int position);
    Result<> DeletePage(ImageId image, int number);
    Result<> MovePage(ImageId from, int number, ImageId to, int position);
    Result<PageId> CopyPage(ImageId from, int number, ImageId to, int position, const Progress &progress = {});
    Result<> SetPageName(PageId page, const QString &name);
    Result<> SetPageCanvasSize(PageId page, QSize size, Anchor anchor = Anchor::Center, const Progress &progress = {});
    Result<> CropPage(PageId page, const QRect &area, const Progress &progress = {});
    Result<> ResizePage(PageId page, QSize size, double pxPerMeter, Sampling sampling, const Progress &progress = {});
    Result<> RotatePage(PageId page, double degrees, const QColor &fill, const Progress &progress = {}); // clockwise
    // Horizontal: left becomes right.
    Result<> MirrorPage(PageId page, Qt::Orientation direction, const Progress &progress = {});
    PageInfo GetPageInfo(PageId page) const;
    bool IsNullPage(PageId page) const;
    Result<> LoadPageBody(PageId page, const Progress &progress = {});
    struct PixelValue
    {
        QColor color;
        int index = -1; // in the palette
    };
    std::optional<PixelValue> GetPagePixel(PageId page, QPoint at) const;
    QList<int> GetMPPSelectPages(ImageId image) const; // pages marked for a run over several
    Result<> SetMPPSelectPages(ImageId image, const QList<int> &numbers, MarkMode mode);
    void SetPageMPPSelectState(PageId page, bool marked);
    bool IsPageMPPSelect(PageId page) const;

    // Colour modes and depth
    Result<PageId> ChangePageColorFormat(ImageId image, int page, ColorFormat format,
                                         const ConvertOptions &options = {}, const Progress &progress = {});
    Result<PageId> ChangePageChannelBitDepth(ImageId image, int page, int depth, const Progress &progress = {});
    QList<QColor> GetPagePalette(PageId page) const;
    Result<int> SetPagePalette(PageId page, const QList<QColor> &colors);
    static QList<QColor> GetInitialPalette(const QColor &background);
    bool IsPageMultiLayerEnable(PageId page) const;
    bool IsPageLayerDelete(PageId page) const;

    // Layers
    LayerId GetLayer(PageId page, int number) const;
    int GetLayerNo(LayerId layer) const; // of a mask: its mask number
    LayerId GetActiveLayer(PageId page) const;
    Result<> SetActiveLayer(PageId page, int number);
    LayerInfo GetLayerInfo(LayerId layer) const;
    Result<LayerId> CreateLayer(PageId page, int position, const LayerInfo &info);
    Result<> DeleteLayer(PageId page, int number);
    Result<LayerId> CopyLayer(PageId from, int number, PageId to, int position);
    Result<LayerId> MoveLayer(PageId from, int number, PageId to, int position);
    Result<int> MergeLayers(PageId page, QList<int> numbers, const Progress &progress = {});
    Result<int> FlattenLayers(PageId page, const Progress &progress = {});
    Result<int> FlattenLayersST(PageId page, const Progress &progress = {}); // transparency stays
    Result<LayerRef> CopyFlattenLayers(PageId page) const;
    Result<LayerId> InsertBGLayer(PageId page, const LayerInfo &info, const QColor &color);
    Result<> BGLayerToNormalLayer(LayerId layer);
    bool IsBackGroundLayer(LayerId layer) const;
    Result<> RasterizeTextLayer(LayerId layer);
    std::optional<TextLayer> GetTextLayer(LayerId layer) const;
    Result<> SetTextLayer(LayerId layer, const TextLayer &text);
    Result<> SetLayerName(LayerId layer, const QString &name);
    Result<> SetLayerOpacity(LayerId layer, quint8 opacity);
    Result<> SetLayerOverlapMethod(LayerId layer, Blend blend);
    Result<> SetLayerLocked(LayerId layer, bool locked);
    Result<> SetLayerVisible(LayerId layer, bool visible); // no undo step
    Result<quint16> SetLayerLink(LayerId layer);           // joins the active layer's group
    Result<> DeleteLayerLink(LayerId layer);
    Result<> ChangeLayerPlacement(LayerId layer, const QRect &placement);
    Result<> SetLayerOffset(LayerId layer, QPoint offset); // linked layers and masks go along
    Result<> GrowLayerToCanvas(LayerId layer); // loses nothing beyond the page; a mask covers its layer there, too
    QList<int> PickupLayerAtPoint(PageId page, QPoint at) const; // top first

    // The floating layer
    LayerId GetFloatLayer(PageId page) const;
    bool IsFloatEnable(PageId page) const { return GetFloatLayer(page) != LayerId::None; }
    Target GetFloatOwnerLayer(PageId page) const;
    Result<LayerId> CreateEmptyFloatLayer(PageId page);
    // What tools take in hand: while nothing is selected, the layer of the linked mask that is edited.
    Target GetMovedLayer(PageId page) const;
    QRect GetLiftedRect(PageId page) const; // of what that would take
    // Where a layer is seen through its linked mask, if all of that is selected or floats: a piece that was cut out
    QRect GetSelectedPiece(PageId page) const;
    Result<LayerId> LiftSelection(PageId page, bool keepOriginal = false); // what is selected floats
    Result<> DeleteFloatLayer(PageId page);
    void FixFloatLayer(PageId page, QPoint offset = {});
    void FixFloatLayerAutoUpdate(PageId page, QPoint offset = {});
    Result<> BlendFloatLayerAutoUpdate(PageId page);
    Result<> TransformFloat(PageId page, const QTransform &transform, Sampling sampling = Sampling::Linear,
                            const Progress &progress = {});
    // A whole layer comes without what its mask hides only when asked to.
    Result<LayerRef> CopyClipLayerToTemp(PageId page, bool asSeen = false) const;
    Result<> ReplaceTempLayer(LayerId layer, const LayerRef &loose);

    // Where edits go
    Target GetPageTargetLayer(PageId page) const;
    Result<> SetTargetLayer(PageId page, TargetKind kind, int number);

    // Masks and selection. A sample of 0 is selected or shown, 255 is not.
    LayerId GetMask(PageId page, int number) const;
    MaskInfo GetMaskInfo(LayerId mask) const;
    int GetMaskCount(PageId page) const;
    int GetAlphaMaskCount(PageId page) const;
    bool IsAlphaMask(PageId page, int number) const { return isMaskOf(page, number, MaskKind::Alpha); }
    bool IsQuickMask(PageId page, int number) const { return isMaskOf(page, number, MaskKind::Quick); }
    bool IsLayerMask(PageId page, int number) const { return isMaskOf(page, number, MaskKind::Layer); }
    Target GetPageMask(PageId page) const;
    Target GetMaskLinkLayer(LayerId layerOrMask, bool onlyLinked = false) const;
    Result<LayerId> AddMask(PageId page, MaskKind kind, int layer = 0);
    Result<> UpdateMaskInfo(PageId page, int number, const MaskInfo &info);
    Result<> CopyMask(PageId from, int number, PageId to, int toNumber);
    Result<> MoveMask(PageId from, int number, PageId to, int toNumber);
    Result<> DeleteMask(PageId page, int number);
    Result<> LoadMaskFromMask(PageId to, int toNumber, PageId from, int fromNumber, MaskOp op, bool invert = false);
    Result<> SaveMaskToMaskFile(PageId page, int number, const QString &path) const;
    Result<> LoadMaskFromMaskFile(PageId page, int number, const QString &path, MaskOp op, bool invert = false);
    Result<int> BeginQuickMaskMode(PageId page);
    Result<> EndQuickMaskMode(PageId page);
    bool IsQuickMaskModeEnable(PageId page) const;
    bool IsSelectionEnable(PageId page) const;
    Result<> EnableSelection(PageId page, bool on); // off forgets what was selected
    Result<> SelectAll(PageId page);
    // Puts a shape into the selection: white is selected.
    Result<> SetSelection(PageId page, QPoint at, const QImage &selected, MaskOp op);
    Result<> InvertSelection(PageId page);
    Result<> ExpandMask(PageId page, int pixels); // negative shrinks
    QRect GetSelectionRect(PageId page, Zoom zoom = FullSize) const;
    QPainterPath GetViewSelectionRgn(PageId page, Zoom zoom, const QRect &area) const;

    // Channels
    ChannelFlags GetChannelShowState(PageId page) const;
    Result<> SetChannelShowState(PageId page, ChannelFlags shown);
    ChannelFlags GetChannelActiveState(PageId page) const;
    Result<> SetChannelActiveState(PageId page, ChannelFlags active);
    Result<std::array<ImageId, 3>> SeparatePageChannel(PageId page);
    Result<ImageId> IntegratePageChannel(const std::array<PageId, 3> &pages);

    // Guides
    int GetGuideCount(PageId page) const;
    Guide GetGuideInfo(PageId page, int number) const;
    Result<int> AddGuide(PageId page, const Guide &guide);
    Result<> UpdateGuide(PageId page, int number, const Guide &guide);
    Result<> DeleteGuide(PageId page, int number);

    // Pixels, in the layer's own coordinates. Colours are RGBA, 8 or 16 bits a channel; masks one byte.
    BlockInfo GetLayerBlockInfo(LayerId layer) const;
    QImage GetLayerBitmap(LayerId layer, const QRect &area) const;
    QImage GetLayerBitmapRepeated(LayerId layer, const QRect &area) const;
    Result<> SetLayerBitmap(LayerId layer, QPoint at, const QImage &bitmap); // blends over what is there
    Result<> OverwriteLayerBitmap(LayerId layer, QPoint at, const QImage &bitmap);

    // Views
    QSize GetZoomedSize(PageId page, Zoom zoom) const;
    Result<QImage> GetViewImage3(PageId page, const ViewRequest &request) const;
    Result<> DrawViewImage3(QPainter &painter, QPoint at, PageId page, const ViewRequest &request) const;
    QImage GetPageThumbNail(PageId page, QSize box, ChannelFlags shown = AllChannels) const
    {
        return PageThumbnail(Snapshot(page), box, shown);
    }
    QImage GetLayerThumbNail(LayerId layer, QSize box) const;
    QImage GetImageThumbNail(ImageId image, QSize box) const { return GetPageThumbNail(GetPage(image, 1), box); }
    QImage PageThumbnail(const PageSnapshot &page, QSize box, ChannelFlags shown = AllChannels) const; // any thread
    ViewCache &viewCache() const { return m_cache; }

    // Clipboard
    bool IsPasteImageFromClipboardEnable() const;
    ClipboardInfo GetClipboardImageInfo() const;
    Result<> CopyLayerImageToClipboard(PageId page, bool cut);
    Result<LayerId> PasteLayerImageFromClipboard(PageId page, PasteAs as = PasteAs::Layer);

    // Files. readImage and writeImage do the same on any thread, with these two for what is open.
    ImageId AdoptImage(ImageState image, const QString &path = {}, ImageKind kind = ImageKind::Document);
    ImageState GetImageState(ImageId image) const; // as it is now, whatever happens next
    Result<ImageId> LoadImageA(const QString &path, const Format &format = {}, const Progress &progress = {},
                               const SaveOptions &options = {});
    Result<ImageId> LoadImageExec(const QString &path); // as pages for another image
    Result<FileImageInfo> GetImageInfoFromFile(const QString &path) const;
    Result<FilePageInfo> GetPageInfoFromFile(const QString &path, int page) const;
    QImage GetImageThumbNailFromFile(const QString &path, int page, QSize box) const;
    Result<SaveKind> SaveImage(ImageId image, const QString &path, const Format &format = {},
                               const Progress &progress = {});
    Result<SaveKind> SaveImageExtOptions(ImageId image, const QString &path, const Format &format,
                                         const SaveOptions &options, const Progress &progress = {});
    Result<> SaveEmbeddedImageToKVC(ImageId image, const QString &path);
    bool IsPossibleToSaveAs(const QString &name, ImageId image) const;
    QStringList GetLosses(const FormatElement *format, ImageId image) const; // one sentence each
    bool IsPossibleToSaveColorMode(ImageId image, const Format &format) const;
    qint64 GetSaveDataSize(ImageId image, int page, const Format &format) const; // uncompressed; page 0 = all
    Result<FoldFlags> FoldImageLimit(ImageId image);

    // Perspective data of a page, for material layers
    Result<int> PERS_GetPersType(PageId page) const; // 1 to 3 vanishing points
    Result<> PERS_SetPersType(PageId page, int type);
    Result<QPointF> PERS_GetVanishingPoint(PageId page, int number) const;
    Result<> PERS_SetVanishingPoint(PageId page, int number, QPointF point);
    Result<int> PERS_GetActiveVanishingPoint(PageId page) const;
    Result<> PERS_SetActiveVanishingPoint(PageId page, int number);
    struct MaterialParams
    {
        QString path;
        double horizontalAngle = 0, verticalAngle = 0, scale = 1, perspectiveScale = 1;
        bool operator==(const MaterialParams &) const = default;
    };
    Result<LayerId> PERS_CreateMaterialLayer(PageId page, const MaterialParams &params);
    Result<> PERS_ConvertMaterialToImage(LayerId layer);
    Result<MaterialParams> PERS_GetMatrialParams(LayerId layer) const;
    Result<> PERS_SetMatrialParams(LayerId layer, const MaterialParams &params);
    Result<> PERS_PurgePersImageInfo(PageId page);

    // Notices of changes to pixels, names and places, by whoever made them. What is told inside one event turn
    // arrives once.
    void NotifyImageUpdate(ImageId image);
    void NotifyPageUpdate(PageId page);
    void NotifyLayerUpdate(LayerId layer, const QRect &area = {}); // on the page; empty = all of it
    void NotifyMaskUpdate(PageId page, int number);
    void NotifyLayerInfoUpdate(LayerId layer);
    void NotifyLayerUpdateRT(LayerId layer, const QRect &area = {}); // during a stroke: views only
    void flushNotices();

signals:
    void imageUpdated(ImageId image);
    void pageUpdated(PageId page);
    void layerUpdated(LayerId layer, const QRect &area, bool duringStroke);
    void layerInfoUpdated(LayerId layer);
    void maskUpdated(PageId page, int number);
    // These come by themselves, whatever caused them.
    void channelUpdated(PageId page); // shown or active
    void activePageChanged(ImageId image);
    void targetChanged(PageId page); // where edits go, with the active layer
    void pageMarksChanged(ImageId image);
    void activeImageChanged(ImageId image);
    void documentClosing(ImageId image); // it is still there

private:
    friend class PixelWriter;
    bool isMaskOf(PageId page, int number, MaskKind kind) const;
    Result<LayerRef> clip(const PageSnapshot &page, LayerId from) const;
    LayerRef newMask(MaskKind kind, const Page &page, quint8 value);
    LayerRef newLayer(const Page &page, const LayerInfo &info, quint64 fill);
    LayerRef asLayerOf(const Page &page, const LayerRef &layer);
    PageRef withNewIds(const PageRef &page);
    void renewIds(Page &page); // of layers and masks; what refers to them follows
    Result<int> flatten(PageId page, bool keepTransparency, const Progress &progress);
    // Changes a copy of a page on another thread and takes it over at the end: progress hears of it all the time, and
    // stopping leaves the page as it was. The work must own all that it uses.
    Result<> rework(PageId page, const Progress &progress,
                    std::function<Result<>(Page &page, const Progress &progress)> work);
    using Sheet = std::function<Result<>(Layer &layer, const Progress &progress)>;
    Result<> transformPage(PageId id, QSize size, Sheet sheet, std::function<QPointF(QPointF)> point,
                           const Progress &progress, int rim = 0); // of old pixels that new ones mix in
    Result<Page *> editable(PageId page, ImageStore::Change what = ImageStore::Picture); // with its body loaded
    void later();

    ImageStore m_store;
    EngineSettings m_settings;
    FormatRegistry *m_formats = nullptr;
    ImageId m_active = ImageId::None;
    mutable ViewCache m_cache;

    struct Notices
    {
        QList<ImageId> images;
        QList<PageId> pages;
        QHash<LayerId, std::pair<QRect, bool>> layers;
        QList<LayerId> infos;
        QList<std::pair<PageId, int>> masks;
    } m_notices;
    QTimer m_later;

    // What panels know of an image, as it was told last.
    struct Told
    {
        struct OfPage
        {
            LayerId target = LayerId::None;
            ChannelFlags shown = AllChannels, active = AllChannels;
            bool marked = false;
        };
        PageId activePage = PageId::None;
        QHash<PageId, OfPage> pages;
    };
    void tellFocus();
    QHash<ImageId, Told> m_told;
};

} // namespace engine
