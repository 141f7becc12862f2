/*
 * Puts the colour of a pixel into the words of the status bar. ImageMode is no format of its own:
 * GetImageColorModel first turns it into a concrete kind for the page, and that kind goes to
 * FormatColorText. Passed on unresolved, it gives an empty text, as Hidden does.
 */
#include "retouch/commands/PixelTexts.h"

#include "imaging/engine/Texts.h"

using namespace Qt::StringLiterals;
using namespace engine;

namespace retouch {

QString PixelColorInfoName(PixelColorInfo kind)
{
    // Indexed by the enum value without a check, so the order has to follow PixelColorInfo, and a
    // new kind needs an entry here.
    constexpr int texts[pixelColorInfoCount] = {240, 235, 236, 237, 238, 239};
    return NumberedText(texts[int(kind)]);
}

PixelColorInfo GetImageColorModel(const CQXImageManager &images, PageId page, bool first)
{
    const PageInfo info = images.GetPageInfo(page);
    switch (info.format.mode) {
    case ColorMode::Mono:
        return first ? PixelColorInfo::BlackLevel : PixelColorInfo::Hidden;
    case ColorMode::Gray:
    case ColorMode::GrayAlpha:
        return first ? PixelColorInfo::BlackLevel : PixelColorInfo::Transparency;
    case ColorMode::Indexed:
        return first ? PixelColorInfo::Rgb : PixelColorInfo::Transparency;
    default:
        // Only in these modes does the active layer decide: the second text is Hsb on a background
        // and Transparency on other layers.
        return first                                                   ? PixelColorInfo::Rgb
               : images.IsBackGroundLayer(images.GetActiveLayer(page)) ? PixelColorInfo::Hsb
                                                                       : PixelColorInfo::Transparency;
    }
}

QString FormatColorText(PixelColorInfo kind, const CQXImageManager::PixelValue &pixel)
{
    const QColor &color = pixel.color;
    const int alpha = color.alpha();
    const TextTable &texts = TextTable::shared();
    // Comes before the exit for alpha 0, because a fully transparent pixel still gets a text here.
    // Alpha 64 gives 191 * 100 / 255, rounded to 75, followed by the raw 64.
    if (kind == PixelColorInfo::Transparency)
        return alpha == 0 ? texts.text(831)
                          : QString::asprintf(texts.text(830).toUtf8(), int((255 - alpha) * 100 / 255.0 + 0.5), alpha);
    if (alpha == 0)
        return {}; // nothing has no colour
    switch (kind) {
    case PixelColorInfo::Rgb: {
        const QString text = u"R:%1 G:%2 B:%3"_s.arg(color.red()).arg(color.green()).arg(color.blue());
        // A negative index means that there is no palette entry to show.
        return pixel.index < 0 ? text : text + u"  I:%1"_s.arg(pixel.index);
    }
    case PixelColorInfo::BlackLevel: {
        // White gives 765 * 100 / 768 = 99.6, which rounds to 100 and leaves a black level of 0; a
        // grey of 64 gives 25 and so 75.
        const int light = int((color.red() + color.green() + color.blue()) * 100 / 768.0 + 0.5);
        return QString::asprintf(texts.text(832).toUtf8(), 100 - light);
    }
    case PixelColorInfo::Hsb:
        return u"H:%1° S:%2% B:%3%"_s
            .arg(std::max(color.hsvHue(), 0)) // greys have none
            .arg(int(color.hsvSaturationF() * 100 + 0.5))
            .arg(int(color.valueF() * 100 + 0.5));
    default:
        return {};
    }
}

} // namespace retouch
