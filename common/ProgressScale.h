#pragma once

#include <vector>

// Puts the positions of operations that call each other onto one bar. An inner operation moves the bar over half of
// what the outer one has left; the outer one's remaining positions share the other half.
class ProgressScale
{
public:
    void Begin(int lower, int upper); // the first one gives the range of the bar
    double Set(double position);      // of the innermost operation; the bar's position
    void End();
    bool IsOpen() const { return !m_levels.empty(); }

private:
    struct Level
    {
        double lower, upper; // own positions
        double from, to;     // where position `origin` and `upper` lie on the bar
        double origin;
        double position;
    };
    std::vector<Level> m_levels;
    double m_bar = 0;
};
