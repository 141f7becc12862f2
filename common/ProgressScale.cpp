#include "common/ProgressScale.h"

#include <algorithm>

void ProgressScale::Begin(int lower, int upper)
{
    const double last = std::max(lower + 1, upper); // no length counts as one step
    if (m_levels.empty()) {
        m_levels.push_back({double(lower), last, double(lower), last, double(lower), double(lower)});
        m_bar = lower;
        return;
    }
    Level &outer = m_levels.back();
    const double half = m_bar + (outer.to - m_bar) / 2;
    outer.origin = outer.position;
    outer.from = half;
    m_levels.push_back({double(lower), last, m_bar, half, double(lower), double(lower)});
}

double ProgressScale::Set(double position)
{
    if (m_levels.empty())
        return 0;
    Level &level = m_levels.back();
    level.position = std::clamp(position, level.lower, level.upper);
    const double length = level.upper - level.origin;
    const double part = length > 0 ? (level.position - level.origin) / length : 1;
    m_bar = level.from + std::clamp(part, 0.0, 1.0) * (level.to - level.from);
    return m_bar;
}

void ProgressScale::End()
{
    if (!m_levels.empty())
        m_levels.pop_back();
}
