/*
 * Tunes how the process keeps and maps memory and tells how much is available; where a platform
 * lacks a setting, the tuning does nothing.
 */
#include "platform/Memory.h"

#include <QFile>

#ifdef Q_OS_WIN
#include <windows.h>
#elif defined(Q_OS_UNIX)
#include <sys/mman.h>
#include <unistd.h>
#endif

#if defined(__GLIBC__) || defined(__linux__)
#include <malloc.h>
#endif

void KeepFreedMemory()
{
#if defined(M_MMAP_THRESHOLD) && defined(M_TRIM_THRESHOLD) && defined(M_TOP_PAD)
    // Blocks below 32 MiB come from the heap, which returns memory only when more than 128 MiB lie
    // free at its top.
    mallopt(M_MMAP_THRESHOLD, 32 << 20);
    mallopt(M_TRIM_THRESHOLD, 128 << 20);
    mallopt(M_TOP_PAD, 16 << 20);
#endif
}

void TakeInLargePieces([[maybe_unused]] const void *memory, [[maybe_unused]] qsizetype size)
{
#ifdef MADV_HUGEPAGE
    constexpr quintptr piece = 2 << 20;
    const auto begin = reinterpret_cast<quintptr>(memory), end = begin + quintptr(size);
    // Rounds inwards to whole pieces: 3 to 9 MiB gives 4 to 8, and a range without a whole piece
    // is skipped.
    if (const quintptr first = (begin + piece - 1) / piece * piece, last = end / piece * piece; first < last)
        madvise(reinterpret_cast<void *>(first), last - first, MADV_HUGEPAGE);
#endif
}

qint64 AvailableMemory()
{
#ifdef Q_OS_WIN
    MEMORYSTATUSEX status{};
    status.dwLength = sizeof status;
    return GlobalMemoryStatusEx(&status) ? qint64(status.ullAvailPhys) : 0;
#else
    if (QFile info(QStringLiteral("/proc/meminfo")); info.open(QIODevice::ReadOnly))
        for (const QByteArray &line : info.readAll().split('\n'))
            if (line.startsWith("MemAvailable:"))
                return line.simplified().split(' ').value(1).toLongLong() << 10;
    // Without that line, all physical memory is reported.
    return qint64(sysconf(_SC_PHYS_PAGES)) * sysconf(_SC_PAGESIZE);
#endif
}
