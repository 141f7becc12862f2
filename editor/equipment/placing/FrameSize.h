#pragma once

#include "editor/drawobj/DrawObjList.h"

class CDrawDoc;
class CImageGuideBox;

// Its pictures beside their usual size.
double GetFrameSize(const CImageGuideBox &frame);
int GetGapBeside(const CImageGuideBox &frame); // small ones stand closer together
QSize GetUsualFrameSize(const CDrawDoc &page, double size = 1);
void PutPictures(CImageGuideBox &frame, const QList<QRectF> &places); // with captions that fit
void ResizeFrame(CImageGuideBox &frame, double size); // so large beside the usual size, a set with its pictures
// What shares a line below the picture finds room there below a small one, too: in smaller letters.
void FitCaptionType(CImageGuideBox &frame);
// So many side by side, or fewer where the paper is not wide enough; 0: all of them, smaller if they need it.
void LayOutInRows(const CDrawObjList &frames, int paper, int gap, int inRow = 0);
// A set whose products stand apart, on two sides of a plan for example, takes another place with them side by side.
void BringTogether(CImageGuideBox &frame);
