#pragma once

#include <QFuture>
#include <QImage>

#include <deque>
#include <functional>
#include <map>
#include <optional>

class CDrawDoc;
class CDrawImage;

// Pages for paper are written one after the other. All cores decode the pictures of the next ones meanwhile, each once,
// however many pages show it.
class PicturesAhead
{
public:
    void Add(const CDrawDoc &page, double pixelsPerUnit);              // in the order in which they are painted
    std::optional<QImage> Take(const CDrawImage &picture, QSize size); // nothing for one that was not expected

private:
    struct Key
    {
        const CDrawImage *picture;
        int width, height;
        auto operator<=>(const Key &) const = default;
    };
    struct Work
    {
        std::function<QImage()> make;
        std::optional<QFuture<QImage>> made;
        int uses = 0;
    };
    void BeginNext();

    std::map<Key, Work> m_works;
    std::deque<Key> m_waiting;
    qint64 m_pixels = 0; // in memory
};
