#pragma once

// Which pages the sheet of properties shows for an object: CDrawObj::GetPageMask answers such a mask.
namespace ObjPage {
enum : int {
    Fill = 0x1,
    Line = 0x2,
    Arrows = 0x4,
    Size = 0x8,
    Fold = 0x10,
    Polygon = 0x20,
    Slant = 0x40,
    Shadow = 0x100,
    Leader = 0x200,
    Colors = 0x1000,
    MarkColor = 0x4000,
    GroupFrame = 0x8000,
    Text = 0x10000,
    MeasureLine = 0x20000,
    Mark = 0x40000,
    GroupFill = 0x80000,
    OfAreas = Fill | Line | Size,
    OfLines = Line | Arrows | Size,
};
}

// Which context menu an object has: CDrawObj::GetContextMenuIndex answers its number.
namespace ObjMenu {
enum : int {
    Shape = 0,
    TextBox = 2,
    Box = 4,
    Drawing = 5,
    ArtText = 6,
    RegisteredShape = 7,
    Picture = 12,
    Plan = 13,
    OleObject = 15,
    Table = 19,
    Frame = 22,
    HiddenFrame = 27,
    EmptyFrame = 28,
    GroupWithTexts = 29,
    Movie = 31,
    Sound = 32,
    TextFrame = 33,
    Group = 35,
    MeasuredShape = 39,
    PictureButton = 41,
    EquipmentGroup = 43,
    EquipmentMark = 44,
};
}
