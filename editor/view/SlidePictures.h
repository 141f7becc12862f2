#pragma once

#include <QFuture>
#include <QImage>

#include <map>
#include <memory>

class CDrawDoc;
class CMultiDoc;

// The pages of a slide show as they fill the screen. Those that come next are drawn in the background.
class SlidePictures
{
public:
    SlidePictures() = default;
    ~SlidePictures();
    Q_DISABLE_COPY(SlidePictures)

    void SetScreen(QSize pixels);
    QSize GetSize(const CDrawDoc &page) const; // on the screen
    QImage Get(CDrawDoc &page);
    // Draws these beforehand and forgets all others.
    void Prepare(const QList<CDrawDoc *> &pages);
    void Forget(const CDrawDoc &page); // it looks different now

private:
    struct Page
    {
        std::unique_ptr<CMultiDoc> copy; // the worker's own
        QFuture<QImage> picture;
        ~Page();
    };
    void Draw(CDrawDoc &page);

    QSize m_screen;
    std::map<const CDrawDoc *, std::unique_ptr<Page>> m_pages;
};
