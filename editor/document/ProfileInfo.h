#pragma once

#include "editor/document/PageSettings.h"
#include "editor/drawobj/LogFont.h"
#include "editor/drawobj/ObjectStyle.h"
#include "editor/frames/EquipMarks.h"
#include "platform/Profile.h"

#include <array>

class CArchive;

// A text's font, spacing, alignments and margins.
struct TextStyleSet
{
    TEXTSTYLEINFO style;
    bool wrap = true;
    int vAlign = 0, hAlign = 0;                        // 0 top or left, 1 centre, 2 bottom or right
    std::array<double, 4> margins{2.5, 2.5, 2.5, 2.5}; // left, top, right, bottom, mm
    int fitMode = 0;                                   // 0 none, 1 the box follows the text, 2 the font shrinks
    int flags = 0;

    bool operator==(const TextStyleSet &) const = default;
};

// A caption below a picture: its text and the box around it.
struct CaptionStyle
{
    TextStyleSet text;
    ObjectStyle box;
    bool operator==(const CaptionStyle &) const = default;
};

// A line from a frame to the thing that it tells about.
struct LeaderDefaults
{
    bool on = true;
    LogPen pen;
    double width = 2.1343198634035287; // points
    bool startFixed = false;
    double gap = 0;          // mm
    int angle = 0;           // degrees
    int kind = 0;            // 0 to 2; others: any of them for each new frame
    double cornerRadius = 0; // mm
    int attachment = 50;     // percent of the frame's side
    bool operator==(const LeaderDefaults &) const = default;
};

// A frame with a leader line.
struct FrameDefaults
{
    ObjectStyle style;
    LeaderDefaults leader;
    double width = 30, height = 30; // mm
    double margin = 5;              // of groups, mm
    bool operator==(const FrameDefaults &) const = default;
};

struct WindArrowDefaults
{
    int width = 0, height = 0; // mm
    ObjectStyle style;
    int gradation = 0, midPoint = 50;
    quint32 color1 = 0xFFFFFF, color2 = 0xBFBFBF; // 0x00BBGGRR
    bool operator==(const WindArrowDefaults &) const = default;
};

// What new objects of one kind look like.
enum class DefaultsOf {
    Line,
    Shape,
    Image,
    BuildingImage,
    TextBox,
    VerticalTextBox,
    ArtText,
    Balloon,
    ExternalText,
    QuickText,
    Date,
    Count
};

// The captions of a picture, as boards store their settings.
enum class CaptionLine { Maker, PartNumber, Name, Price, Other, Unit, Material, Spec, Comment, Inserted, Count };

// Fonts of texts by the command that makes them.
enum class TextDefaultsOf { General, Vertical, Quick, External, Date, Frame, Shape, Balloon, Count };

enum class WindArrowSize { Largest, Large, Medium, Small, Void, Count };

template <class Key, class Value>
struct EnumArray : std::array<Value, size_t(Key::Count)>
{
    using Base = std::array<Value, size_t(Key::Count)>;
    Value &operator[](Key key) { return Base::operator[](size_t(key)); }
    const Value &operator[](Key key) const { return Base::operator[](size_t(key)); }
};

// What concerns the user and not the board. Only the program's own count, whatever a board brings along.
struct UserOptions
{
    bool startDialog = true;
    bool coverPage = false; // new boards get one
    bool autoBackup = false;
    int backupMinutes = 5;
    int wheelZoom = 1;
    bool wheelZoomAtObject = true;
    int undoDepth = 100;
    int favouritesView = 0;
    bool favouritesLimited = true;
    int favouritesLimit = 100;
    bool draftDrawing = true;                                 // frames follow the pointer, not the objects themselves
    QString webVideoPictures = QStringLiteral("i.ytimg.com"); // the host that has pictures of web videos; "" = none
    bool operator==(const UserOptions &) const = default;
};

// What points and boxes catch on.
struct SnapSettings
{
    bool snapToGrid = true, snapToGuides = true, snapToPaper = true, snapToObjects = false;
    bool operator==(const SnapSettings &) const = default;
};

// The options of the editor and the default attributes of new objects: the options file as a value. The program
// holds one. Each board has its own, made from the program's, and stores it, so that it keeps its defaults wherever
// it is opened.
class CProfileInfo : public UserOptions, public SnapSettings
{
public:
    CProfileInfo();

    // ---- How pictures and texts are inserted and shown
    bool alignPoints = true, autoTrimming = true, fitToPaperResolution = false;
    int printMode = 0;
    bool usePrinterFonts = true;
    bool embedAll = false, optimisePictures = false, previewAllPages = false;
    int replaceMode = 0, replaceBase = 0; // when a picture takes another's place
    bool originalSize = false;            // on inserting
    bool fitToPaperResolutionFrames = false;
    int autoLayoutRange = 0;                        // 0 around, 1 above and below, 2 an area
    bool chooseLayers = false, blackToLine = false; // of drawings
    bool inkShown = true;
    int transparentRange = 1; // 1: exactly the key colour is seen through
    int interpolation = 3;

    // ---- Bars
    bool favouritesInfo = true;
    bool hideLargeThumbnails = false;
    int largePicture = 1024;
    bool chooseDrives = false, showCdRom = true, showNetwork = true, showRemovable = true;
    bool albumInfo = true;
    int albumView = 5, albumMaterialKind = 0, albumPartKind = 1, albumFittingKind = 1;
    bool cabinetShown = true;

    // ---- Grid, guide lines and moving
    PageGrid grid;
    bool gridForAllPages = false;
    bool gridPageFlag = true; // off: a board from before that option, which shows its grid as the options say
    int snapPosition = 0;
    bool rulersShown = true, guidesShown = false;
    bool centreLines = true;
    int centreLineStyle = 0;
    QColor centreLineColor = Qt::black;
    double moveX = 1, moveY = 1, moveFactor = 10; // arrow keys, mm
    QList<GuideLine> guides;

    // ---- Program
    bool slideRepeat = false;
    int slideTransition = 0;
    bool linkObjects = true;
    int selectionMode = 1;

    // ---- New objects
    EnumArray<DefaultsOf, ObjectStyle> objects;
    EnumArray<TextDefaultsOf, TextStyleSet> texts;
    ShortTextStyle artText;
    EnumArray<CaptionLine, CaptionStyle> captions, equipmentCaptions; // equipment: the inserted text is the room
    ObjectStyle ole;

    // ---- Frames of products and equipment
    FrameDefaults favouriteFrame, equipmentFrame, textFrame, groupFrame;
    quint32 favouriteDisplay = 65535, equipmentDisplay = 0x8000FFFF; // which captions are shown
    ObjectStyle favouriteCaption;
    int partCaptionPosition = 1, equipmentCaptionPosition = 1;
    double pictureGap = 0, equipmentPictureGap = 0; // mm, as all gaps
    double taxRate = 10;                            // percent, of products that know only one price
    EnumArray<CaptionLine, double> captionGaps{}, equipmentCaptionGaps{};
    int markId = 0, fillLightness = 40, sameColorFlags = 15;
    bool sameColorChange = true, equipmentOptionsShown = false;
    std::array<int, 10> captionOrder{4, 10, 9, 5, 1, 2, 3, 255, 255, 255}, captionAlign{};
    QList<QColor> frameColors, equipmentColors; // always 20
    CMarkInfoTbl markSizes;

    // ---- Dimensions, air flow
    ObjectStyle measureStyle;
    ShortTextStyle measureText;
    int measureEndKind = 1;
    quint32 measureEndColor = 0x00007F;
    bool measureShown = true;
    double measureDistance = 0;
    ObjectStyle flowLine;
    EnumArray<WindArrowSize, WindArrowDefaults> windArrows;
    TextStyleSet airVolume;

    // As a settings text: the options file, and the block that boards hold.
    void Load(const CProfile &image);
    void Store(CProfile &image) const;
    void Serialize(CArchive &ar); // an empty or damaged block leaves everything as it is

    bool operator==(const CProfileInfo &) const = default;

private:
    template <class Exchange>
    void Transfer(Exchange &x);
    void Read(const CProfile &image); // over what is there

    QByteArray m_block; // as the board held it: keys that nothing here knows stay in it
};
