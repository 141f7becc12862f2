#pragma once

#include "editor/equipment/placing/LeaderRoutes.h"

inline constexpr int crossingEffort = 1500; // that it is worth to avoid one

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
// calmer.
void Untangle(QList<RouteChoice> &products);
