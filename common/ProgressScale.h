#pragma once

#include <vector>

// Puts the positions of operations that call each other onto one bar. An inner operation moves the bar over half of
// what the outer one has left; the outer one's remaining positions share the other half.
class ProgressScale
{
public:
    void Begin(int length);      // the first one gives that of the bar
    double Set(double position); // of the innermost operation; the bar's position
    void End();

private:
    struct Level
    {
        double length;
        double from, to; // where the positions `origin` and `length` lie on the bar
        double origin = 0, position = 0;
    };
    std::vector<Level> m_levels;
    double m_bar = 0;
};
