/*
 * Draws pages in worker threads and keeps each result under the address of its page until it is
 * forgotten. Draw gives the worker a copy of the page, Get waits for the picture if it must, and
 * Prepare fills the map beforehand. Workers never touch the map.
 */
#include "editor/view/SlidePictures.h"

#include "editor/document/MultiDoc.h"
#include "editor/document/PageRenderer.h"

#include <QtConcurrent>

SlidePictures::~SlidePictures() = default;

SlidePictures::Page::~Page()
{
    // The worker reads from copy, which goes right after this body, so it has to be done by then.
    // Dropping an entry may therefore wait.
    picture.waitForFinished();
}

void SlidePictures::SetScreen(QSize pixels)
{
    if (m_screen != pixels)
        m_pages.clear();
    m_screen = pixels;
}

QSize SlidePictures::GetSize(const CDrawDoc &page) const
{
    // A very long, flat page would otherwise shrink to a height of 0 pixels.
    return page.GetExtent().scaled(m_screen, Qt::KeepAspectRatio).expandedTo({1, 1});
}

void SlidePictures::Draw(CDrawDoc &page)
{
    auto drawn = std::make_unique<Page>();
    drawn->copy = page.GetBoard()->CopyForDrawing(page);
    // The page to draw is the last one in the copy.
    const CDrawDoc *copy = drawn->copy->GetPage(drawn->copy->GetPageCount() - 1);
    drawn->picture = QtConcurrent::run([copy, size = GetSize(page)] {
        return renderPageInto(*copy, size, DrawContext::Purpose::Show).value_or(QImage());
    });
    m_pages[&page] = std::move(drawn);
}

QImage SlidePictures::Get(CDrawDoc &page)
{
    if (!m_pages.contains(&page))
        Draw(page);
    return m_pages[&page]->picture.result();
}

void SlidePictures::Forget(const CDrawDoc &page)
{
    if (page.IsMasterPage())
        m_pages.clear(); // it lies behind others
    else
        m_pages.erase(&page);
}

void SlidePictures::Prepare(const QList<CDrawDoc *> &pages)
{
    std::erase_if(m_pages, [&](const auto &known) {
        return std::ranges::none_of(pages, [&](const CDrawDoc *page) { return page == known.first; });
    });
    for (CDrawDoc *page : pages)
        if (page && !m_pages.contains(page))
            Draw(*page);
}
