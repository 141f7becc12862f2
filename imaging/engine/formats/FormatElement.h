#pragma once

#include "imaging/engine/Element.h"
#include "imaging/engine/ImageFile.h"

namespace engine {

enum class FormatAccess : quint8 { Both, Open, Save };

// A kind of file that the engine reads or writes, and what such a file can hold.
struct FormatElement : Element
{
    QStringList extensions; // with their points, the usual one first
    FormatAccess access = FormatAccess::Both;
    quint32 colorMask = 0; // bits of modes and depths that it can hold; 0 = any
    bool singleLayer = false, singlePage = false, keepsMasks = false, keepsTransparency = false;
    QSize largest = {};   // empty = no limit
    qint64 mostBytes = 0; // 0 = no limit

    // Pages may leave their body for later. Layers are referred to by number, from 1. Both run on any thread.
    std::function<Result<ImageState>(const QString &path, const ParamValues &options, const Progress &progress)> load;
    std::function<Result<>(const ImageState &image, QIODevice &file, const ParamValues &options,
                           const Progress &progress)>
        save;

    bool canSave() const { return access != FormatAccess::Open && usable; }
    bool canOpen() const { return access != FormatAccess::Save && usable; }
    bool accepts(const Page &page) const; // its colours, depth and size
    // What to tell where it does not: that fewer bits would do, else the text of the given number.
    QString refusal(const Page &page, int text = 175) const;
};

// The bit of FormatElement::colorMask for a page.
constexpr quint32 colorMaskBit(ColorMode mode, int depth = 8)
{
    constexpr int bits[6][2] = {{0, 0}, {2, 2}, {3, 11}, {4, 12}, {7, 8}, {9, 10}};
    return 1u << bits[int(mode)][depth == 16];
}
ColorMode modeOf(const Page &page);

// What a file of that format would not hold of an image, one sentence each. Of a single page, the given one is kept.
QStringList lossesOf(const FormatElement &format, const ImageState &image, int page = 1);
// What no picture has that is saved in the place of that file; "" for nothing.
QString lossOfInks(const QString &file);
bool needsLayers(const Page &page); // a flat file loses some: there are several, or the only one is hidden

class FormatRegistry
{
public:
    static FormatRegistry builtIn();
    const QList<FormatElement> &formats() const { return m_formats; }
    const FormatElement *find(const Format &format) const;
    const FormatElement *forSaving(const QString &path) const;  // a file stays what it is; by extension
    const FormatElement *forOpening(const QString &path) const; // by content
    Format idOf(const FormatElement &format) const { return {format.plugin, format.number}; }

private:
    QList<FormatElement> m_formats;
};

FormatElement layeredFormat();
QList<FormatElement> rasterFormats();
FormatElement metafileFormat();

// A page as one picture in its own colours and depth; opaque when the page is, or on white where it must be.
QImage flatPicture(const Page &page, bool transparency);
// A picture as a page with one layer.
void fillPage(Page &page, QImage picture); // move a large one here, else it is in memory three times

} // namespace engine
