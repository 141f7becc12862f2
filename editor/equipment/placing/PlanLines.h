#pragma once

#include "editor/drawobj/DrawObjList.h"

class CDrawImage;
class CImageGuideBox;

// The lines of all products of a plan, so that each can be followed from its mark to its picture. Those of these frames
// take the best ways. Others leave theirs only where lines would cross or run behind pictures or marks, and those that
// a user has bent only behind pictures.
void LeadLines(const CDrawImage &plan, const QList<CImageGuideBox *> &anew);
bool RunsLineBehind(const CImageGuideBox &frame, const CDrawImage &plan); // other pictures, or its own one
// How often they cross, also where nobody can help it. One that runs behind pictures counts as several.
int CountTangles(const CDrawImage &plan, const CDrawObjList &leaving = {});
void LeadLinesAnew(const QList<CImageGuideBox *> &frames); // each on its plan
