#pragma once

// The commands of the album program by name. Settings know them by these numbers, which therefore never change.
namespace Cmd {
enum : int {
    CustomizeToolBars = 32770,
    ShowStandardBar = 59392,
    ShowStatusBar = 59393,
    LookOffice2000 = 32826, // and the eight after it

    // Cabinets
    NewCabinet = 57600,
    OpenCabinet = 57601,
    CloseCabinet = 57602,
    Save = 57603,
    SaveAs = 57604,
    PrinterSetup = 57606,
    Print = 57607,
    RecentFile1 = 57616, // and the three after it
    Exit = 57665,
    PageSetup = 32935,
    ExportCsv = 32941,
    ImportCsv = 32942,
    MakeOriginalDisc = 32943,
    ReadLumivox = 32944,
    ReadFolder = 32945,

    // Albums
    NewAlbum = 32932,
    DeleteAlbum = 32934,
    RenameAlbum = 32936,
    CopyAlbum = 32937,
    PasteAlbum = 32938,
    SaveAlbumAsCabinet = 32939,
    EmptyDustbin = 33023,
    RestoreAll = 33024,
    RestoreSelected = 33069,

    // Items
    Copy = 57634,
    Cut = 57635,
    Paste = 57637,
    CopyPicture = 32946,
    Delete = 32947,
    CopyFiles = 32948,
    RenameFiles = 32949,
    RenameInSeries = 32952,
    FileProperties = 32953,
    Relate = 32954,
    SelectAll = 32957,
    Deselect = 32958,
    InvertSelection = 32959,
    RotateRight = 32961,
    RotateLeft = 32962,
    RotateHalf = 32963,
    ChangePaths = 32964,
    Enlarge = 32967,
    Rearrange = 32969,
    Sort = 32970,
    SlideShow = 32971,
    LargeThumbnails = 32972,
    MediumThumbnails = 32973,
    SmallThumbnails = 32974,
    Launch = 33002,
    Find = 32999,

    // Registration sources
    RegisterFiles = 32975,
    RegisterLumivox = 32976,
    RegisterServer = 32978,
    RegisterDisc = 32979,
    RegisterMaterials = 32980,
    RegisterFittings = 32983,
    RegisterParts = 32984,
    ShowSources = 33100,
    Scan = 32985,

    // Information
    EditInfo = 32988,
    EditInfoOfMany = 32989,
    EditInfoItems = 32990,
    ChangePattern = 32991,
    InfoDictionary = 32992,
    MakePattern = 32993,
    ChangeCategoryPattern = 32994,
    MakeCategoryPattern = 32996,
    CategoryDictionary = 32997,

    Options = 33000,
    CascadeWindows = 57650,
    TileWindowsVertically = 57651,
    TileWindowsHorizontally = 57652,
    CloseAll = 33006,
    SystemInfo = 33007,
    About = 57664,
    Help = 57670,
};
} // namespace Cmd
