#pragma once

#include "imaging/engine/Element.h"
#include "imaging/engine/PageView.h"

#include <QObject>

namespace engine {

struct FilterSource
{
    const Tiles &pixels; // the whole layer or mask
    QRect area;          // the part that will change
    QColor paint = Qt::black, background = Qt::white;
    Progress progress = {};
};

// A filter with its parameters, ready to run. It makes a part of the layer from that part with `reach` more pixels at
// each side, as far as the layer goes; around's first pixel lies at `at` on the layer. Runs on several cores at once.
struct FilterJob
{
    static constexpr int Everywhere = -1; // needs the whole layer
    int reach = 0;
    std::function<QImage(QImage around, QPoint at)> run;
    // Set when every pixel depends on itself alone and keeps its opacity: the same work on the spot.
    std::function<void(QImage &pixels)> inPlace = {};
};

enum class FilterDepth { Any, ColorOf8Bits };

struct FilterElement : Element
{
    std::function<Result<FilterJob>(const ParamValues &values, const FilterSource &source)> prepare;
    FilterDepth works = FilterDepth::Any;
};

// Whether a filter can work on a layer: 2100, 2101, 2107 or 2110 if not.
Result<> canFilter(const FilterElement &filter, const Page &page, const Layer &layer);
// The part of a layer that a filter changes.
QRect filteredArea(const Page &page, const Layer &layer);
// The new pixels of a part.
QImage filteredPart(const FilterJob &job, const Tiles &pixels, const QRect &part);

class CQXImageManager;
// Runs a filter on a layer, a mask, or where the selection lies on it. Nothing has changed when it fails.
Result<> applyFilter(CQXImageManager &images, const FilterElement &filter, const ParamSet &params, LayerId target,
                     const Progress &progress = {});

// A filter shown before it is applied: blocks are made on workers when a view asks for them; the layer stays as it is.
class FilterPreview : public QObject
{
    Q_OBJECT

public:
    static Result<FilterPreview *> begin(CQXImageManager &images, const FilterElement &filter, const ParamSet &params,
                                         LayerId target, QObject *parent = nullptr);
    ~FilterPreview() override;

    const Preview *overlay() const { return &m_overlay; } // for ViewRequest
    void request(const QRect &onPage);                    // makes what is missing of a visible area
    bool IsBlockPreviewed(int column, int row) const { return m_done.contains({column, row}); }
    QRect GetViewLayerBlockArea(const QRect &onPage) const; // blocks as columns and rows
    bool isBusy() const { return m_running > 0; }

signals:
    void blockReady(const QRect &onPage);

private:
    FilterPreview() = default;
    void finished(const QRect &part, const QImage &pixels);
    PageSnapshot m_page;
    LayerId m_layer = LayerId::None;
    FilterJob m_job;
    QRect m_area;
    Preview m_overlay;
    QSet<std::pair<int, int>> m_done, m_asked;
    std::shared_ptr<std::atomic<bool>> m_stopped = std::make_shared<std::atomic<bool>>(false);
    int m_running = 0;
};

} // namespace engine
