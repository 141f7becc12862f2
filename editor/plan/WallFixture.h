/*
 * Puts walls and openings on the page of a drawing test, each given its kind before its points are
 * set or it is joined.
 */
#pragma once

#include "editor/drawobj/HousingObj.h"
#include "editor/view/ViewFixture.h"

// A page with walls, doors and windows that lie there at once.
struct WallTest : DrawViewTest
{
    CHousingObj *PutWall(CHousingObj::WallForm form, const QList<QPointF> &points)
    {
        auto *wall = Put<CHousingObj>();
        wall->SetKindWord(form);
        wall->SetWallThickness(150);
        wall->SetWallPoints(points);
        return wall;
    }
    CHousingObj *PutOpening(const Rect &place, int kind = 0)
    {
        // The place is passed at creation, so the opening already has it when JoinWall runs.
        auto *opening = Put<CHousingObj>(place, ObjectKind::Fitting);
        opening->SetKindWord(quint16(kind));
        opening->JoinWall(CHousingObj::Joining::New);
        return opening;
    }
};
