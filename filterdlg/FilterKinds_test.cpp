/*
 * Runs each effect kind that has an engine filter with the same plugin and number through both
 * ways of making it: applyFilter on a layer of an engine image, and the effect object on the plain
 * picture. Both get the same photo and the same slider values, and the two pictures must match
 * pixel by pixel. Kinds without such a filter are passed over.
 */
#include "filterdlg/FilterKinds.h"
#include "imaging/engine/Engine.h"
#include "imaging/engine/FilterElement.h"
#include "imaging/engine/filters/Filters.h"

#include <gtest/gtest.h>

using namespace engine;

// What is chosen on a board and what is chosen in the retouch program is one look.
TEST(FilterKinds, APictureOnABoardLooksAsTheFilterMakesIt)
{
    QImage photo(1600, 1100, QImage::Format_RGBA8888); // large enough for several blocks, and for wider neighbours
    // The last colour jumps at every 40th column, so filters that look at neighbours meet hard
    // edges as well as smooth runs.
    for (int y = 0; y < photo.height(); ++y)
        for (int x = 0; x < photo.width(); ++x)
            photo.setPixel(x, y, qRgb((x * x / 64 + y) % 256, (x / 3 + y * 2) % 256, x / 40 % 2 ? 230 : y % 200));
    const QList<FilterElement> filters = colorFilters() + detailFilters() + artFilters();
    int compared = 0;
    for (const FilterKind &kind : FilterKinds()) {
        const auto filter = std::find_if(filters.begin(), filters.end(), [&](const FilterElement &one) {
            return one.plugin == kind.plugin && one.number == kind.number;
        });
        if (filter == filters.end() || kind.type == FilterType::SoftFrame) // it shares the filter of textures
            continue;
        QVariantMap values = DefaultValues(kind);
        ParamSet params = defaultsOf(filter->params);
        // Sliders go to three quarters of their range on both sides: -100 to 100 gives 50, 0 to
        // 100 gives 75.
        for (Param &param : params.params)
            if (param.name.startsWith(u"sl_"))
                for (const ParamSpec &spec : kind.params)
                    if (spec.key == param.name)
                        values[param.name] = param.value = int(spec.low + (spec.high - spec.low) * 3 / 4);

        Engine engine;
        const PageId page = *engine.images.CreatePage(*engine.images.CreateImage(), {{}, photo.size()}, 1);
        const LayerId layer = *engine.images.CreateLayer(page, 1, {});
        ASSERT_TRUE(engine.images.OverwriteLayerBitmap(layer, {}, photo));
        ASSERT_TRUE(applyFilter(engine.images, *filter, params, layer)) << kind.caption.toStdString();
        const Result<QImage> effect =
            effects::makeEffect(kind.type, values, photo.size())->Apply(photo, {photo.size()});
        ASSERT_TRUE(effect) << kind.caption.toStdString();
        // Two filters that both did nothing would agree, too.
        EXPECT_NE(*effect, photo) << kind.caption.toStdString();
        EXPECT_TRUE(engine.images.GetLayerBitmap(layer, photo.rect()) == *effect) << kind.caption.toStdString();
        ++compared;
    }
    // Without this the test would pass if no kind found its filter.
    EXPECT_GT(compared, 10);
}
