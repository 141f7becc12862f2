#pragma once

// The numbers of the tagged blocks in stored objects and pages. A class may keep anything in a block of its own, and
// programs that do not know it carry it along. Classes that derive from each other share one list, so every number
// stands for one thing everywhere; those that fell out of use are never given again. New ones follow the last.
namespace StoredTag {
enum : int {
    TextStyle = 0, // of texts in shapes
    TextVerticalAlign = 1,
    TextHorizontalAlign = 2,
    TextMargins = 3,
    TextWrap = 4,
    PictureDisplay = 5,     // the picture with its effects, finished, or a copy for programs that cannot read it
    PictureDisplayInfo = 6, // and what its picture's headers say
    InsertedCaption = 7,
    InsertedText = 8,
    CaptionPosition = 9,
    TextFitMode = 10,
    Ink = 11,
    ShadowBlur = 12,
    TextShrinkSteps = 13,
    Equipment = 15,
    TextResized = 16,
    MirrorState = 17,
    RelatedImages = 18,
    GroupingFlag = 19,
    TextVerticalOptions = 20,
    FrameKind = 21,
    CaptionMaskConverted = 22,
    PictureLayer = 23,
    PageGuides = 24,
    FrameRect = 25,
    CaptionMigrated = 42,
    WallAndFitting = 101,
    CombineMode = 102,
    MeasureLineOptions = 103,
    TableCells = 104,
    CalloutGap = 105,
    PageExclusiveButtons = 106,
    UnicodeTexts = 107, // what fields in code page 932 cannot hold
    LeaderGap = 108,
    DisplayMask = 109,
    PolygonText = 110,
    LabelFlags = 111,
    DrawingOptions = 112, // what is shown of a CAD drawing, and how large
    MovieStill = 120,
    ProductSums = 121,         // what a text or a table shows of the board's products
    EffectSwitches = 122,      // one byte for each effect of a picture: 0 = not shown
    PlacedAutomatically = 123, // a frame lies where the program put it, beside its plan
    ClickSounds = 124,         // of the objects in an object file
    JoinedObjects = 125,       // for each end of a connector: the object's id, then which of its points
    TaxRate = 126,             // of the board that an object file comes from
    PlanText = 127,            // a text with names in braces that the board's plan fills in
    ExactPlaces = 128,         // of walls and dimensions, where they lie between whole ones
    BackgroundPhoto = 129,     // check sum of the DIB that stands in its place, then the JPEG file
    PictureRoom = 130,         // the place that somebody gave a picture, what it takes of that; the crop of a plan
    Plan = 131,                // on which something was drawn
    PaperSize = 132,           // of the page that an object file comes from: width and height in mm, 16 bits each
    GroupStretch = 133,        // how much more the width of a group has grown than its height
    ExactSizes = 134,          // of a text's characters, in points, where they lie between whole ones
    CaptionScale = 135,        // of a product that got another size with its group
    PageIds = 136,             // in files: of a page, and of the one on another board of which it is a copy
    TextPadding = 137,         // how much of the usual room lies around a text
    TableZoom = 138,           // in which size a table is drawn
    OwnNumber = 139,           // of a product in a set, for when it leaves
    MeasuredSpots = 140,       // how far beside its points lies what a dimension measures
};
}
