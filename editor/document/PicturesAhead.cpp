/*
 * Add queues a picture once for each size in which a page or its master shows it, and Take hands
 * it out when the page is painted. Decoding starts only from Take, in the background and for
 * waiting pictures too. An entry lives until it was taken as often as it was added.
 */
#include "editor/document/PicturesAhead.h"

#include "editor/document/MultiDoc.h"
#include "editor/document/PageRenderer.h"
#include "editor/drawobj/DrawObjList.h"
#include "editor/image/DrawImage.h"

#include <QtConcurrentRun>

void PicturesAhead::Add(const CDrawDoc &page, double pixelsPerUnit)
{
    const CMultiDoc *board = page.GetBoard();
    const CDrawDoc *master = board ? board->GetAppliedMasterPage(&page) : nullptr;
    for (const CDrawDoc *part : {master, &page}) {
        for (const CDrawObj *object : part ? GetShownObjects(*part, DrawContext::Purpose::Print) : CDrawObjList()) {
            const auto *picture = dynamic_cast<const CDrawImage *>(object);
            const QSize size = picture ? picture->GetOutputSize(pixelsPerUnit) : QSize();
            if (size.isEmpty())
                continue;
            const Key key{picture, size.width(), size.height()};
            Work &work = m_works[key];
            if (work.uses++)
                continue;
            work.make = picture->PrepareOutput(size);
            m_waiting.push_back(key);
        }
    }
}

void PicturesAhead::BeginNext()
{
    // This refers into the queue itself, so pop_front() has to come last.
    const Key &key = m_waiting.front();
    Work &work = m_works[key];
    work.made = QtConcurrent::run(std::move(work.make));
    m_pixels += qint64(key.width) * key.height;
    m_waiting.pop_front();
}

std::optional<QImage> PicturesAhead::Take(const CDrawImage &picture, QSize size)
{
    constexpr qint64 mostPixels = 64'000'000;
    const auto found = m_works.find({&picture, size.width(), size.height()});
    if (found == m_works.end())
        return {};
    Work &work = found->second;
    // A work without a future still waits in the queue, so its turn comes whatever the limit says.
    // Further works begin only while fewer than 64 million pixels are held.
    while (!work.made || (!m_waiting.empty() && m_pixels < mostPixels))
        BeginNext();
    QImage image = work.made->result();
    if (--work.uses == 0) {
        m_pixels -= qint64(size.width()) * size.height();
        m_works.erase(found);
    }
    return image;
}
