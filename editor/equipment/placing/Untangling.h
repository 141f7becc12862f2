#pragma once

#include "editor/equipment/placing/LeaderRoutes.h"

#include <limits>

inline constexpr int crossingEffort = 4000;                // that it is worth to avoid one
inline constexpr int shortLineEffort = 9 * crossingEffort; // and a row or column of frames that ends early

// A product with the places that it can take, and the ways of its line to each of them.
struct RouteChoice
{
    struct Option
    {
        int place; // -1: where it is
        LeaderRoute route;
    };
    QList<Option> options;
    int chosen = 0;

    int Place() const { return options[chosen].place; }
    const LeaderRoute &Route() const { return options[chosen].route; }
};

// Short lines may still cross. Products take other places, or those of others, while that makes all lines together
// calmer. The effort of all; 0: there are too many to tell. It ends early where there is much more than wanted.
int Untangle(QList<RouteChoice> &products, int wanted = std::numeric_limits<int>::max());

// For each mark the number of its place, so that all efforts together are as small as they can be. They are given for
// each mark and place; there are at least as many places as marks.
QList<int> AssignPlaces(const QList<QList<int>> &efforts);
