#pragma once

#include "editor/frames/ImageGuideBox.h"

class CDrawDoc;
class CDrawImage;

// How the lines of products run from their marks on a plan to the frames beside it.

// The effort of a line through the mark of another product: longer than any way round.
inline constexpr int throughMark = 10000;

struct StandingMark
{
    const CDrawObj *product;
    QRectF box;
};
QList<StandingMark> GetStandingMarks(const CDrawDoc &page);
// How many marks of other products the line of one runs through.
int CountMarksOnLine(const LeaderLine &line, const CDrawObj *product, const QList<StandingMark> &marks);

// What a line must know about its frame: the picture, and how far the captions reach below it.
struct FrameBox
{
    Rect picture;
    int captions = 0;

    Rect whole() const { return {picture.left, picture.top, picture.right, picture.bottom + captions}; }
    LeaderLine RouteTo(QPoint mark, const LeaderShape &shape) const;
};
FrameBox GetFrameBox(const CImageGuideBox &frame);

// The shape that suits the place. Through the marks of other products it runs only when there is no way round them.
std::pair<LeaderShape, int> LeadAroundMarks(const FrameBox &box, QPoint mark, const CDrawObj *product,
                                            const LeaderShape &own, const Rect &plan, const QList<StandingMark> &marks);
void LeadAroundMarks(CImageGuideBox &frame, const Rect &plan, const QList<StandingMark> &marks);
// Lines that run along the same stretch could not be told apart.
void PartLines(const CDrawImage &plan);
