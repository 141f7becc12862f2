#pragma once

#include <QImage>
#include <QString>

#include <memory>

constexpr int transitionCount = 38; // with 0, which is none

QString GetTransitionName(int type); // "" out of range
// Which way it runs: a bit for each direction, or the variant. -1 for the smooth shade and out of range.
int GetTransitionFlags(int type);

// One way in which the picture of a page comes onto the screen. Its frames count in ticks of 16 ms from the start;
// each is drawn over what the screen shows and holds all of the frames before it, so that any may be left out.
class CDibEffect
{
public:
    static constexpr int tickMs = 16;

    static std::unique_ptr<CDibEffect> Make(int type); // null for none and out of range

    // 32 bits a pixel without transparency, like the screen that it is drawn on.
    void AttachImage(const QImage &picture) { m_picture = picture.convertToFormat(QImage::Format_RGB32); }
    const QImage &GetImage() const { return m_picture; }
    void SetDuration(int ms) { m_duration = ms; }

    bool IsOver(int tick) const { return tick * tickMs > m_duration; }
    // False when nothing changed since the frame before. After its time the whole picture is there.
    bool DrawFrame(QImage &screen, QPoint at, int tick);

private:
    explicit CDibEffect(int type) : m_type(type) {}

    int m_type;
    QImage m_picture;
    int m_duration = 0;
    int m_lastStep = 0;
};
