/*
 * Tells whether a format can take a page, what an image would lose in it, and which format belongs
 * to a path. Questions of colour go through modeOf, whose answer picks the bit to look for in the
 * format's colorMask. The registry is a list in a fixed order, and its searches return the first
 * match as a pointer into that list, so the pointer must not outlive the registry.
 */
#include "imaging/Picture.h"
#include "imaging/engine/formats/FormatElement.h"

using namespace Qt::StringLiterals;

namespace engine {

ColorMode modeOf(const Page &page)
{
    // A page whose body is not loaded yet has no layers to ask, so the alpha of its background
    // answers for it.
    const bool opaque = page.layers.isEmpty() ? page.background.alpha() == 255 : page.opaque();
    switch (page.content) {
    case Content::Mono:
        return ColorMode::Mono;
    case Content::Indexed:
        return ColorMode::Indexed;
    case Content::Gray:
        return opaque ? ColorMode::Gray : ColorMode::GrayAlpha;
    default:
        return opaque ? ColorMode::Rgb : ColorMode::Rgba;
    }
}

bool FormatElement::accepts(const Page &page) const
{
    if (!largest.isEmpty() && (page.size.width() > largest.width() || page.size.height() > largest.height()))
        return false;
    // Depth only counts as 16 or not 16, so a page of 1 bit is looked up like one of 8.
    return colorMask == 0 || (colorMask & colorMaskBit(modeOf(page), page.depth));
}

QString FormatElement::refusal(const Page &page, int text) const
{
    const ColorMode mode = modeOf(page);
    // True when the bit for this depth is missing but the one for 8 bits is there, so changing the
    // depth alone would help. A format with mask 0 never gets here as too deep, and a page refused
    // for its size gets the numbered text.
    const bool tooDeep = !(colorMask & colorMaskBit(mode, page.depth)) && colorMask & colorMaskBit(mode, 8);
    return tooDeep
               ? InLanguage(u"%1 形式で保存するには、[画像]-[カラーモード]-[8ビット/チャンネル] で変更してください。",
                            u"To save it as %1, change the image by [Image]-[Color Mode]-[8 Bits/Channel].")
                     .arg(name.in())
               : NumberedText(text);
}

bool needsLayers(const Page &page)
{
    return page.layers.size() > 1 || (page.hasLayers() && !page.layers.isEmpty() && !page.layers.first()->visible);
}

// Losses are gathered as numbers, once each however many pages have them, and sorted, so the
// sentences come in the order of their numbers and not of the pages.
QStringList lossesOf(const FormatElement &format, const ImageState &image, int page)
{
    enum Sentence { // its number in the table of texts
        OnePageOnly = 169,
        LayersMerged = 170,
        NoBackground = 171,
        MasksApplied = 172,
        TransparentIndex = 173,
        MasksDropped = 174,
        NoSuchColours = 175,
    };
    QList<int> lost;
    const auto add = [&lost](bool happens, Sentence sentence) {
        if (happens && !lost.contains(sentence))
            lost += sentence;
    };
    add(format.singlePage && image.pages.size() > 1, OnePageOnly);
    // Pages count from 1: page 3 becomes mid(2, 1). The number of pages was checked before this
    // narrowing, which would hide the others.
    const QList<PageRef> pages = format.singlePage ? image.pages.mid(page - 1, 1) : image.pages;
    bool madeWhite = false;
    for (const PageRef &each : pages) {
        // A page that is both merged and see-through gets no sentence about its background, but it
        // still sets madeWhite and so the closing sentence.
        const bool merged = needsLayers(*each),
                   clear = !format.keepsTransparency && each->hasLayers() && !each->opaque();
        madeWhite |= clear;
        add(format.singleLayer && merged, LayersMerged);
        add(clear && !merged, NoBackground);
        add(!format.keepsTransparency && !each->hasLayers() && each->transparentIndex >= 0, TransparentIndex);
        for (const LayerRef &mask : each->masks) {
            // Masks of the page or of a layer are worked into a flat picture, while alpha masks
            // are left out where the format has no place for them. Selections and quick masks are
            // not reported.
            add(format.singleLayer && (mask->mask == MaskKind::Page || mask->mask == MaskKind::Layer), MasksApplied);
            add(!format.keepsMasks && mask->mask == MaskKind::Alpha, MasksDropped);
        }
        add(!format.accepts(*each), NoSuchColours);
    }
    QStringList sentences;
    std::ranges::sort(lost);
    for (const int sentence : lost)
        sentences += NumberedText(sentence);
    // This sentence has no number, so it is added after the sorted ones.
    if (madeWhite)
        sentences += InLanguage(u"透明な部分は白になります。", u"Transparent parts become white.");
    return sentences;
}

QString lossOfInks(const QString &file)
{
    const auto info = picture::probe(file);
    const bool prints = info && (info->kind == PictureKind::Jpeg || info->kind == PictureKind::Tiff);
    const auto hasInks = [](const picture::PageInfo &page) {
        // Four inks make 32 bits per pixel at 8 bits each and 64 at 16. RGB has 24 or 48 and fails
        // the division; RGBA has 32 too, but is ruled out by its alpha.
        return page.bits >= 32 && page.bits % 32 == 0 && !page.alpha;
    };
    return prints && std::ranges::any_of(info->pages, hasInks)
               ? InLanguage(u"CMYKの色はRGBに変換して保存されます。", u"Its CMYK colors are saved as RGB.")
               : QString();
}

FormatRegistry FormatRegistry::builtIn()
{
    FormatRegistry registry;
    // The order matters: where several formats match, the searches below return the earliest.
    registry.m_formats = QList<FormatElement>{layeredFormat()} + rasterFormats() +
                         QList<FormatElement>{metafileFormat()};
    return registry;
}

const FormatElement *FormatRegistry::find(const Format &wanted) const
{
    for (const FormatElement &format : m_formats)
        if (idOf(format) == wanted)
            return &format;
    return nullptr;
}

const FormatElement *FormatRegistry::forSaving(const QString &path) const
{
    // The content of the file at the path goes before its name: a JPEG called "a.png" is matched
    // with the JPEG format if that can save.
    const PictureKind own = picture::kindByContent(path);
    const FormatElement *named = nullptr;
    for (const FormatElement &format : m_formats)
        for (const QString &extension : format.extensions) {
            if (!format.canSave())
                continue;
            // kindByExtension is given a file name, so the extension gets a stem: ".png" is asked
            // as "x.png".
            if (own != PictureKind::Unknown && picture::kindByExtension(u"x"_s + extension) == own)
                return &format;
            // Only remembered, not returned, because a later format may still match the content.
            if (!named && path.endsWith(extension, Qt::CaseInsensitive))
                named = &format;
        }
    return named;
}

const FormatElement *FormatRegistry::forOpening(const QString &path) const
{
    // The extension only serves to name the kind that the content shows.
    const PictureKind kind = picture::kindByContent(path);
    for (const FormatElement &format : m_formats)
        for (const QString &extension : format.extensions)
            if (format.canOpen() && kind != PictureKind::Unknown &&
                picture::kindByExtension(u"x"_s + extension) == kind)
                return &format;
    // Reached when the content led to no format. The name counts only if the content is unknown
    // and the format can do nothing but open, so an unreadable ".png" is not taken for a PNG by
    // its name.
    for (const FormatElement &format : m_formats) // metafiles are told by name
        for (const QString &extension : format.extensions)
            if (format.canOpen() && kind == PictureKind::Unknown && format.access == FormatAccess::Open &&
                path.endsWith(extension, Qt::CaseInsensitive))
                return &format;
    return nullptr;
}

} // namespace engine
