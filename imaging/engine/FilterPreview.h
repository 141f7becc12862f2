#pragma once

#include "imaging/engine/FilterElement.h"
#include "imaging/engine/PageView.h"
#include "imaging/engine/State.h"

#include <QObject>
#include <QSet>

#include <map>

namespace engine {

class CQXImageManager;

// A filter shown before it is applied. Workers make it at the size that the view shows, block by block as views ask.
// Filters whose details need the full size, or that need the whole picture, show a coarse form at once and the right
// one after it. The layer stays as it is.
class FilterPreview : public QObject
{
    Q_OBJECT

public:
    static Result<std::unique_ptr<FilterPreview>> begin(CQXImageManager &images, const FilterElement &filter,
                                                        const ParamSet &params, LayerId target);
    ~FilterPreview() override;

    Result<> setParams(const ParamSet &params);              // what is shown stays until the new blocks come
    void request(const QRect &onPage, Zoom zoom = FullSize); // makes what is missing of a visible area
    const Preview *overlay() const { return m_shown; }       // for ViewRequest; null until there is something to show
    bool isBusy() const { return m_running > 0; }

signals:
    void blockReady(const QRect &onPage);

private:
    // The page at one of its reduced sizes. Level 1 is full size, each further one half of that before.
    struct Level
    {
        PageRef page; // without the filter
        Preview made; // with what is ready of it
        std::shared_ptr<const FilterJob> job;
        QRect area;      // on the layer, that the filter changes
        QRect wanted;    // on the page, that a view asked for last
        QSet<int> asked; // blocks
        int missing = 0; // asked for and not there yet
        bool preparing = false;
    };

    FilterPreview() = default;
    // Runs work on a worker, and what it answers here, unless the preview is gone by then.
    void onWorker(std::function<std::function<void()>()> work);
    void prepare(int number);
    void makeVisible();
    void makeBlocks(int number);
    void makeWhole();
    void show(const Level &level, const QRect &onLayer);

    FilterElement m_filter;
    ParamSet m_params;
    LayerId m_target = LayerId::None;
    QColor m_paint;
    std::map<int, Level> m_levels;
    const Preview *m_shown = nullptr;
    std::shared_ptr<std::atomic<bool>> m_outdated; // one for each set of parameters
    std::shared_ptr<bool> m_alive = std::make_shared<bool>(true);
    int m_running = 0;
    int m_finest = 0;     // the level that views show in the end
    int m_first = 0;      // the one that they show until it is there, of filters that work in blocks
    bool m_right = false; // the finest was shown with these parameters

    // Of filters that need the whole picture.
    bool m_whole = false, m_making = false;
    int m_ready = 0; // the finest that is there with these parameters, 0 = none
};

} // namespace engine
