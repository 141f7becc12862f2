/*
 * Gives each test an image manager with an undo history, and helpers to fill and compare
 * documents. picture makes pixels that depend only on size, seed and format, and makePage adds a
 * page with one layer to an image. To check undo or a file, take content before and after and
 * compare the two; shown gives the page as composed from its visible layers.
 */
#pragma once

// What the engine's tests share: managers with a small document.
#include "imaging/engine/Compose.h"
#include "imaging/engine/UndoTranManager.h"

#include <QRandomGenerator>

#include <gtest/gtest.h>

namespace engine {

struct EngineFixture : testing::Test
{
    CQXImageManager images;
    // Built from images, so it has to be declared after it.
    CQXUndoTranManager undo{images};

    // Smooth colours with some detail: every pixel differs from its neighbours.
    static QImage picture(QSize size, int seed = 1, QImage::Format format = QImage::Format_RGBA8888)
    {
        QImage image(size, QImage::Format_RGBA8888);
        // The mask of 255 keeps each channel in the range QColor accepts. With seed 1, pixel (0,
        // 0) is 40, 0, 9 and pixel (1, 0) is 43, 1, 10.
        for (int y = 0; y < size.height(); ++y)
            for (int x = 0; x < size.width(); ++x)
                image.setPixelColor(
                    x, y, QColor((x * 3 + seed * 40) & 255, (y * 2 + x * seed) & 255, ((x ^ y) + seed * 9) & 255));
        return image.convertToFormat(format);
    }

    PageId makePage(ImageId image, QSize size, Content content = Content::Color, int depth = 8,
                    Background ground = Background::White)
    {
        PageSpec spec{QString::fromUtf8("ページ"), size};
        spec.content = content;
        spec.depth = depth;
        spec.background = ground;
        // Page numbers start at 1, so this appends: page 1 in an empty image, page 3 after two
        // others.
        const PageId page = *images.CreatePage(image, spec, images.GetImageInfo(image).pageCount + 1);
        EXPECT_TRUE(images.CreateLayer(page, 1, {}));
        return page;
    }

    QImage shown(PageId page) const
    {
        // A page without layers has no pixel type to ask for, so it is composed as Rgba8.
        const PageSnapshot now = images.Snapshot(page);
        return composeImage(visibleStack(*now), now->rect(), now->hasLayers() ? now->pixelType() : PixelType::Rgba8);
    }

    // Everything of an image that undo and files must bring back.
    struct Everything
    {
        // Both lists keep the order of pages and layers, so two swapped layers make a difference
        // even when nothing else changed.
        QList<QImage> pixels;
        QStringList words;
        bool operator==(const Everything &) const = default;
    };
    Everything content(ImageId image) const
    {
        Everything all;
        // Numbers run from 1 until GetPage answers None, so pages without a gap are assumed.
        for (int no = 1; images.GetPage(image, no) != PageId::None; ++no) {
            const PageSnapshot page = images.Snapshot(images.GetPage(image, no));
            all.words << QStringLiteral("%1 %2x%3 %4 %5 %6")
                             .arg(page->name)
                             .arg(page->size.width())
                             .arg(page->size.height())
                             .arg(int(page->content))
                             .arg(page->depth)
                             .arg(page->selected);
            // Masks are recorded with the same fields as layers, after them. A new property of a
            // layer has to be added here, or a test won't notice that undo loses it.
            for (const auto *list : {&page->layers, &page->masks}) {
                for (const LayerRef &layer : *list) {
                    all.pixels << layer->pixels.image();
                    all.words << QStringLiteral("%1 %2,%3 %4 %5 %6 %7")
                                     .arg(layer->name)
                                     .arg(layer->offset.x())
                                     .arg(layer->offset.y())
                                     .arg(int(layer->blend))
                                     .arg(layer->opacity)
                                     .arg(layer->background)
                                     .arg(int(layer->mask));
                }
            }
            for (const Guide &guide : page->guides)
                all.words << QStringLiteral("guide %1 %2").arg(int(guide.orientation)).arg(guide.position);
        }
        return all;
    }
};

} // namespace engine
