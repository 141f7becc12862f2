#pragma once

#include <vector>

namespace album {

// The scales at which a picture can be seen: fixed steps, and the one at which all of it fits. Each stands once, the
// smallest first.
class ZoomLadder
{
public:
    void SetRects(QSizeF client, QSizeF content); // keeps the scale

    double GetScale() const { return m_scale; }
    double GetFitScale() const { return m_fit; }
    int GetCount() const { return int(m_scales.size()); }
    int GetIndex() const { return std::max(0, Find(m_scale)); } // 0 when the scale is none of these
    int FindFitIndex() const { return Find(m_fit); }
    double GetScaleAt(int index) const; // 0 outside

    // Each tells whether the scale changed.
    bool ZoomIn();
    bool ZoomOut();
    bool SetScale(double scale);

private:
    int Find(double scale) const;

    std::vector<double> m_scales;
    double m_scale = 1, m_fit = 1;
};

} // namespace album
