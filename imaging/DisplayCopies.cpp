/*
 * Keeps reduced copies of pictures for display and makes them on its own threads. A call to copy
 * answers at once with the best image at hand and, if that does not fit, starts a job; finish
 * takes the result and tells those who wait, who can then ask again. The entries are used on this
 * object's thread, to which results are passed back, so they need no lock. Each use advances a
 * clock, which tells makeRoom what is oldest.
 */
#include "imaging/DisplayCopies.h"

#include <QCoreApplication>
#include <QThread>

#include <cmath>

namespace {

constexpr qsizetype mostBytes = 256 << 20;

// The whole picture at its own size, or halved in area until it is just large enough. Steps keep a picture from being
// made anew at every turn of the zoom.
QSize stepFor(QSize whole, QSize shown)
{
    // A picture of 4000 by 3000 shown at 1200 by 900 goes to about 2828, 2000 and 1414 wide; the
    // next step, 1000, would be too small, so 1415 by 1061 is made. One smaller than its place
    // keeps factor 1.
    double factor = 1;
    constexpr double step = M_SQRT1_2;
    while (whole.width() * factor * step >= shown.width() && whole.height() * factor * step >= shown.height() &&
           std::min(whole.width(), whole.height()) * factor > 16)
        factor *= step;
    return {std::max(1, int(std::ceil(whole.width() * factor))), std::max(1, int(std::ceil(whole.height() * factor)))};
}

} // namespace

DisplayCopies &DisplayCopies::instance()
{
    static const QPointer<DisplayCopies> copies = new DisplayCopies(QCoreApplication::instance());
    // Its threads use those of the application, which end before its children do.
    static const bool ends = (qAddPostRoutine([] { delete copies; }), true);
    Q_UNUSED(ends);
    return *copies;
}

DisplayCopies::DisplayCopies(QObject *parent) : QObject(parent)
{
    m_pool.setMaxThreadCount(QThread::idealThreadCount());
}

DisplayCopies::~DisplayCopies()
{
    // Drops jobs not yet begun, then waits for the running ones, which still use this object.
    m_pool.clear();
    m_pool.waitForDone();
}

QImage DisplayCopies::copy(const Picture &picture, QSize shown, QObject *receiver, std::function<void()> whenReady)
{
    Entry &entry = m_entries[picture.id];
    entry.lastUse = ++m_clock;
    // A failure is final for this id: no further job is started.
    if (entry.failure || picture.size.isEmpty())
        return entry.image;
    const QSize wanted = stepFor(picture.size, shown);
    constexpr int tooLarge = 3; // times the side; then memory is given back
    // With 500 wanted, widths from 500 to 1499 serve as they are.
    if (!entry.outdated && entry.image.width() >= wanted.width() && entry.image.width() < wanted.width() * tooLarge)
        return entry.image;
    // Also done while a job for another size runs. The receiver hears of that one's end and can
    // ask again for its own size.
    if (receiver && whenReady)
        entry.waiting.append({receiver, std::move(whenReady)});
    entry.family = picture.family;
    const QImage before = entry.image;
    if (entry.inWork.isEmpty())
        start(picture, wanted);
    // Something to show meanwhile: the picture's older copy, or else the last finished one of its
    // family.
    return before.isNull() && !picture.family.isEmpty() ? m_entries.value(m_lastOf.value(picture.family)).image
                                                        : before;
}

void DisplayCopies::keep(const QByteArray &id, const QImage &image)
{
    Entry &entry = m_entries[id];
    entry.lastUse = ++m_clock;
    // A narrower image does not replace a better one already held.
    if (image.width() > entry.image.width())
        entry.image = image;
    makeRoom();
}

// The old image stays on show until the next copy has a new one made. An unknown id gets no entry.
void DisplayCopies::renew(const QByteArray &id)
{
    if (const auto entry = m_entries.find(id); entry != m_entries.end())
        entry->outdated = true;
}

const Error *DisplayCopies::failure(const QByteArray &id) const
{
    const auto entry = m_entries.constFind(id);
    return entry != m_entries.cend() && entry->failure ? &*entry->failure : nullptr;
}

bool DisplayCopies::isBusy() const
{
    return std::ranges::any_of(m_entries, [](const Entry &entry) { return !entry.inWork.isEmpty(); });
}

qsizetype DisplayCopies::bytes() const
{
    qsizetype sum = 0;
    for (const Entry &entry : m_entries)
        sum += entry.image.sizeInBytes();
    return sum;
}

void DisplayCopies::start(const Picture &picture, QSize size)
{
    Entry &entry = m_entries[picture.id];
    entry.inWork = size;
    // Cleared at the start and not at the end, so that a renew during the work still counts and
    // leads to another job.
    entry.outdated = false;
    // The newest first: that is what the user looks at.
    m_pool.start(
        [this, id = picture.id, make = picture.make, size] {
            const Result<QImage> image = make(size);
            QMetaObject::invokeMethod(this, [this, id, image] { finish(id, image); });
        },
        int(m_clock & 0x7fffffff));
}

void DisplayCopies::finish(const QByteArray &id, const Result<QImage> &image)
{
    const auto entry = m_entries.find(id);
    if (entry == m_entries.end())
        return;
    entry->inWork = {};
    if (image) {
        entry->image = *image;
        if (!entry->family.isEmpty())
            m_lastOf[entry->family] = id;
    } else {
        entry->failure = image.error();
    }
    // Taken out before makeRoom, which may erase this entry, and before the callbacks, which may
    // call copy and change the entries.
    const QList<Waiting> waiting = std::exchange(entry->waiting, {});
    makeRoom();
    for (const Waiting &one : waiting)
        if (one.receiver)
            one.tell();
}

// Drops the longest unused images until the limit is kept. Entries in work are spared, and the
// limit may stay exceeded when the oldest candidate was used within the last 64 uses.
void DisplayCopies::makeRoom()
{
    qsizetype left = bytes();
    while (left > mostBytes) {
        auto oldest = m_entries.end();
        for (auto i = m_entries.begin(); i != m_entries.end(); ++i)
            if (!i->image.isNull() && i->inWork.isEmpty() &&
                (oldest == m_entries.end() || i->lastUse < oldest->lastUse))
                oldest = i;
        // What was asked for since the last painting began is on the screen.
        if (oldest == m_entries.end() || m_clock - oldest->lastUse < 64)
            return;
        left -= oldest->image.sizeInBytes();
        // Otherwise the family would still point to the erased entry.
        if (m_lastOf.value(oldest->family) == oldest.key())
            m_lastOf.remove(oldest->family);
        m_entries.erase(oldest);
    }
}
