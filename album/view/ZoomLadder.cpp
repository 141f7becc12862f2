/*
 * Holds the current scale of a picture, the scale that fits it to its window, and a sorted list of
 * the fixed steps with the fitting one among them. SetRects rebuilds that list and has to run
 * before it holds anything. Zooming walks the fixed steps alone, so it passes over a fitting scale
 * that lies between two of them.
 */
#include "album/view/ZoomLadder.h"

#include <algorithm>
#include <cmath>
#include <iterator>
#include <utility>

namespace album {

namespace {

constexpr double kZoomSteps[] = {1 / 100., 1 / 50., 3 / 100., 1 / 25., 1 / 20., 1 / 16., 1 / 12., 1 / 8., 1 / 7.,
                                 1 / 6.,   1 / 5.,  1 / 4.,   1 / 3.,  1 / 2.,  2 / 3.,  3 / 4.,  1,      2,
                                 3,        4,       5,        6,       7,       8,       12,      16};

// The tolerance is far below the smallest gap between two steps, 0.01, so neighbours are never
// taken for one another.
bool same(double a, double b)
{
    return std::abs(a - b) < 5e-7;
}

} // namespace

void ZoomLadder::SetRects(QSizeF client, QSizeF content)
{
    // Must be asked before m_fit changes: only a picture that fitted so far follows the window.
    // Both scales start at 1, so the first call counts as fitting.
    const bool fits = same(m_scale, m_fit);
    m_fit = content.isEmpty() ? 1 : std::min(client.width() / content.width(), client.height() / content.height());
    m_scales.assign(std::begin(kZoomSteps), std::end(kZoomSteps));
    if (Find(m_fit) < 0)
        m_scales.insert(std::ranges::lower_bound(m_scales, m_fit), m_fit);
    if (fits) // a larger window shows a larger picture, but a small one only where the user has enlarged it
        m_scale = m_scale > 1 ? m_fit : std::min(1.0, m_fit);
}

int ZoomLadder::Find(double scale) const
{
    const auto found = std::ranges::find_if(m_scales, [scale](double s) { return same(s, scale); });
    return found == m_scales.end() ? -1 : int(found - m_scales.begin());
}

double ZoomLadder::GetScaleAt(int index) const
{
    return index < 0 || index >= GetCount() ? 0 : m_scales[size_t(index)];
}

bool ZoomLadder::SetScale(double scale)
{
    return !same(std::exchange(m_scale, scale), scale);
}

bool ZoomLadder::ZoomIn()
{
    const auto next = std::find_if(std::begin(kZoomSteps), std::end(kZoomSteps),
                                   [this](double step) { return step > m_scale && !same(step, m_scale); });
    // At 16 there is no further step; setting 16 again makes SetScale return false.
    return SetScale(next == std::end(kZoomSteps) ? *std::rbegin(kZoomSteps) : *next);
}

bool ZoomLadder::ZoomOut()
{
    const auto next = std::find_if(std::rbegin(kZoomSteps), std::rend(kZoomSteps),
                                   [this](double step) { return step < m_scale && !same(step, m_scale); });
    return SetScale(next == std::rend(kZoomSteps) ? kZoomSteps[0] : *next);
}

} // namespace album
