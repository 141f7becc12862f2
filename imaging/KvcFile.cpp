/*
 * Reads layered picture files page by page and builds new ones, both on top of a kvc::Document
 * that the object owns. Page numbers go through at(), which turns a wrong number into a null
 * pointer: the reader then answers with something empty, the writer with BadArgument. The writer
 * only notes which pages need a new merged picture. That picture is made when bytes() or save()
 * calls finish().
 */
#include "imaging/KvcFile.h"

Result<KvcFile> KvcFile::open(const picture::Source &source)
{
    Result<kvc::Document> document = kvc::read(source);
    if (!document)
        return document.error();
    KvcFile file;
    file.m_document = *std::move(document);
    return file;
}

const kvc::Page *KvcFile::at(int page) const
{
    return page >= 0 && page < pageCount() ? &m_document.pages[page] : nullptr;
}

picture::PageInfo KvcFile::page(int number) const
{
    picture::PageInfo info;
    const kvc::Page *page = at(number);
    if (!page)
        return info;
    info.size = page->size;
    info.bits = kvc::bitsPerPixel(page->colorType);
    info.perMetre = page->perMetre;
    info.alpha = page->transparentPixels;
    info.name = page->name;
    info.anchor = page->anchor;
    info.trim = page->trim;
    // The position in this list is the number that layer() takes, with the whole page at 0. A page
    // with three layers gets four names; one with a single layer gets only this one, as both would
    // look the same.
    info.layers.append(QStringLiteral("（全体）"));
    if (page->layers.size() > 1)
        for (const kvc::Layer &layer : page->layers)
            info.layers.append(layer.name);
    return info;
}

// Damage met while reading is noted in m_damaged, which nothing here sets back, so isDamaged()
// speaks for all calls so far.
QImage KvcFile::merged(int page, QSize size) const
{
    return at(page) ? at(page)->image(size, &m_damaged) : QImage();
}

// Layer numbers start at 1, so 0 gives a null image and not the merged page.
QImage KvcFile::layer(int page, int number) const
{
    const kvc::Page *owner = at(page);
    const bool exists = owner && number >= 1 && number <= owner->layers.size();
    return exists ? kvc::placed(owner->layers[number - 1], *owner, &m_damaged) : QImage();
}

QStringList KvcFile::layouts(int page, kvc::LayoutKind kind) const
{
    QStringList names;
    if (const kvc::Page *owner = at(page))
        for (const kvc::Layout &layout : owner->layouts)
            if (layout.kind == kind)
                names.append(layout.name);
    return names;
}

QString KvcFile::layoutCsv(int page, kvc::LayoutKind kind, int index) const
{
    if (const kvc::Page *owner = at(page))
        for (const kvc::Layout &layout : owner->layouts)
            if (layout.kind == kind && index-- == 0)
                return QString::fromUtf8(layout.csv.bytes());
    return {};
}

kvc::Page *KvcWriter::at(int page)
{
    return page >= 0 && page < m_document.pages.size() ? &m_document.pages[page] : nullptr;
}

Result<int> KvcWriter::addPage(const picture::PageInfo &info, const QImage &image)
{
    kvc::Page page;
    if (!image.isNull()) {
        Result<kvc::Page> made = kvc::pageOf(image, m_packing);
        if (!made)
            return made.error();
        page = *std::move(made);
    } else if (info.size.isEmpty()) {
        return ErrorCode::BadArgument;
    } else {
        page.size = info.size;
        page.colorType = kvc::ColorType::Rgba;
        // The page is not in the list yet, so the present size is the number it will get.
        m_unfinished.append(int(m_document.pages.size()));
    }
    // Without a resolution in info, the page keeps the one it already has.
    if (info.perMetre > 0)
        page.perMetre = info.perMetre;
    page.name = info.name;
    page.anchor = info.anchor;
    page.trim = info.trim;
    m_document.pages.append(page);
    return int(m_document.pages.size()) - 1;
}

Result<> KvcWriter::addLayer(int page, kvc::Layer layer, const QImage &image)
{
    kvc::Page *owner = at(page);
    if (!owner || image.isNull())
        return ErrorCode::BadArgument;
    Result<kvc::PlanePair> picture = kvc::PlanePair::fromImage(image, m_packing);
    if (!picture)
        return picture.error();
    layer.size = image.size();
    layer.picture = *std::move(picture);
    owner->layers.append(layer);
    // A page is noted once, however many layers it gets, so finish() composes it once.
    if (!m_unfinished.contains(page))
        m_unfinished.append(page);
    return {};
}

Result<> KvcWriter::addLayout(int page, kvc::LayoutKind kind, const QString &name, const QString &csv)
{
    kvc::Page *owner = at(page);
    if (!owner)
        return ErrorCode::BadArgument;
    owner->layouts.append({kind, name, kvc::Stream(csv.toUtf8())});
    return {};
}

Result<> KvcWriter::setAnchor(int page, QPoint anchor)
{
    if (!at(page))
        return ErrorCode::BadArgument;
    at(page)->anchor = anchor;
    return {};
}

Result<> KvcWriter::setTrim(int page, const QRect &trim)
{
    // QRect::contains is false for a null rectangle, so a trim cannot be removed this way.
    if (!at(page) || !QRect({}, at(page)->size).contains(trim))
        return ErrorCode::BadArgument;
    at(page)->trim = trim;
    return {};
}

// The list is emptied only after every page succeeded, so a failed call is repeated in full by the
// next one. After success, a second bytes() or save() composes nothing again.
Result<> KvcWriter::finish()
{
    for (int page : std::as_const(m_unfinished))
        if (const Result<> done = kvc::finishPage(*at(page), kvc::composed(*at(page)), m_packing); !done)
            return done;
    m_unfinished.clear();
    return {};
}

Result<QByteArray> KvcWriter::bytes()
{
    if (const Result<> done = finish(); !done)
        return done.error();
    return kvc::toBytes(m_document);
}

Result<> KvcWriter::save(const QString &path)
{
    if (const Result<> done = finish(); !done)
        return done;
    return kvc::save(m_document, path);
}
