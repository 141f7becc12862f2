/*
 * Plays one effect on its own copy of the screen: RunTransition sets it up and starts the timer,
 * Step draws the frame that is due, and Finish drops the effect and the copy.
 */
#include "editor/view/SlideAnim.h"

CSlideAnim::CSlideAnim(QObject *parent) : QObject(parent)
{
    m_timer.setTimerType(Qt::PreciseTimer);
    connect(&m_timer, &QTimer::timeout, this, &CSlideAnim::Step);
}

bool CSlideAnim::RunTransition(const QImage &screen, QPoint at, int type, int milliseconds, const QImage &picture)
{
    m_effect = milliseconds > 0 && !picture.isNull() ? CDibEffect::Make(type) : nullptr;
    if (!m_effect)
        return false;
    m_screen = screen.convertToFormat(QImage::Format_RGB32);
    m_at = at;
    m_effect->AttachImage(picture);
    m_effect->SetDuration(milliseconds);
    m_since.start();
    m_timer.start(CDibEffect::tickMs);
    return true;
}

void CSlideAnim::Step()
{
    // Taken from the clock, not counted: if the timer comes late, frames are left out and the end
    // stays on time.
    const int tick = int(m_since.elapsed() / CDibEffect::tickMs);
    if (m_effect->IsOver(tick))
        Finish();
    else if (m_effect->DrawFrame(m_screen, m_at, tick))
        emit framed();
}

void CSlideAnim::Finish()
{
    if (!m_effect)
        return;
    m_timer.stop();
    m_effect.reset();
    m_screen = {};
    emit finished();
}
