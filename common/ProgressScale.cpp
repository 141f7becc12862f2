/*
 * Keeps a stack of nested ranges and maps the innermost position linearly into its share of the
 * bar; each Begin needs its End.
 */
#include "common/ProgressScale.h"

#include <algorithm>

void ProgressScale::Begin(int length)
{
    const double whole = std::max(1, length);
    if (m_levels.empty()) {
        m_levels.push_back({whole, 0, whole});
        m_bar = 0;
        return;
    }
    Level &outer = m_levels.back();
    const double half = m_bar + (outer.to - m_bar) / 2;
    // With a bar of 100 at 40, the inner level gets 40 to 70, and the outer positions 40 to 100
    // now cover 70 to 100.
    outer.origin = outer.position;
    outer.from = half;
    m_levels.push_back({whole, m_bar, half});
}

double ProgressScale::Set(double position)
{
    if (m_levels.empty())
        return 0;
    Level &level = m_levels.back();
    level.position = std::clamp(position, 0.0, level.length);
    const double left = level.length - level.origin;
    const double part = left > 0 ? (level.position - level.origin) / left : 1;
    m_bar = level.from + std::clamp(part, 0.0, 1.0) * (level.to - level.from);
    return m_bar;
}

void ProgressScale::End()
{
    if (!m_levels.empty())
        m_levels.pop_back();
}
