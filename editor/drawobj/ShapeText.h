#pragma once

#include "editor/drawobj/LogFont.h"
#include "editor/drawobj/ObjectKinds.h"
#include "imaging/text/TextBox.h"
#include "platform/Rect.h"

#include <array>

class CSerializeDataList;
class QPainter;

// The text inside a shape, with the way in which it lies there.
struct ShapeText
{
    CVectText text;
    TEXTSTYLEINFO style; // of what is typed next
    VAlign vAlign = VAlign::Top;
    HAlign hAlign = HAlign::Left;
    std::array<double, 4> margins{2.5, 2.5, 2.5, 2.5}; // left, top, right, bottom, mm
    bool wordWrap = true;                              // off: lines end only where the text says so
    TextFit fitMode = TextFit::None;
    double betweenPoints = 0; // what its size has beside whole points
    double shrinkSteps = 0;   // points taken off to fit the text into the shape
    Rect fittedBox;           // for which they were taken off

    bool IsEmpty() const { return text.IsEmpty(); }
    void SetHAlign(HAlign align);

    // In a shape whose box is not turned.
    void Draw(QPainter &painter, const Rect &box) const;
    Rect GetTextRect(const Rect &box) const;          // what the characters cover; empty without any
    TextFrame GetShiftedFrame(const Rect &box) const; // where typing finds them
    // Shrinks the text, or answers the box that holds all of it.
    Rect FitTo(const Rect &box);

    // All but the text itself, in the extension list of the shape.
    void StoreExtraData(CSerializeDataList &list) const;
    void LoadExtraData(const CSerializeDataList &list);
    void Scale(double factor);
    void TakeSizeFromText(); // after reading

private:
    TextBoxFormat GetFormat() const;
    TextFrame GetFrame(const Rect &box) const;
    int GetShift(const TextFrame &frame) const; // down from the frame's top, by the vertical alignment
};
