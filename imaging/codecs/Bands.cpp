/*
 * Collects the rows of a picture band by band, reducing them on the way if a much smaller one is
 * wanted. add() passes rows straight to keep() or gathers them in m_waiting until whole squares
 * can be averaged; take() reduces the remainder and has to come last.
 */
#include "imaging/codecs/Bands.h"

#include "imaging/codecs/Codec.h"

namespace picture {

namespace {

// In the formats that callers meet, so that nobody has to convert the whole picture.
QImage::Format keptFormat(const QImage &rows)
{
    if (rows.format() == QImage::Format_RGB888 || rows.format() == QImage::Format_BGR888)
        return QImage::Format_RGB32;
    return rows.format() == QImage::Format_RGBA8888 ? QImage::Format_ARGB32 : rows.format();
}

} // namespace

PictureOfBands::PictureOfBands(QSize stored, QSize wanted) : m_stored(stored)
{
    // For 4000 by 3000 stored and 300 by 225 wanted, 13 halved gives squares of 6 and a picture of
    // 666 by 500. An empty wanted size keeps all pixels.
    if (!wanted.isEmpty())
        m_side = std::max(1, std::min(stored.width() / wanted.width(), stored.height() / wanted.height()) / 2);
}

Result<> PictureOfBands::keep(const QImage &rows)
{
    const QImage converted = rows.convertToFormat(keptFormat(rows));
    if (m_picture.isNull()) {
        // The height is rounded up, since a last incomplete row of squares gives a row too.
        Result<QImage> made = newImage({converted.width(), (m_stored.height() + m_side - 1) / m_side},
                                       converted.format());
        if (!made)
            return made.error();
        m_picture = *std::move(made);
        m_picture.setColorTable(converted.colorTable());
    }
    if (converted.isNull())
        return ErrorCode::Memory;
    // Lines may be padded differently in the two images, so only the shorter length is copied.
    // Rows beyond the picture's height are dropped.
    const qsizetype length = std::min(m_picture.bytesPerLine(), converted.bytesPerLine());
    for (int y = 0; y < converted.height() && m_rows < m_picture.height(); ++y, ++m_rows)
        std::copy_n(converted.constScanLine(y), length, m_picture.scanLine(m_rows));
    return {};
}

Result<> PictureOfBands::add(const QImage &rows)
{
    if (m_side == 1)
        return keep(rows);
    for (int y = 0; y < rows.height();) {
        if (m_waiting.isNull()) {
            // A multiple of the square's side, so that no square is split between bands: 60 rows
            // for a side of 6, 100 for a side of 100.
            m_waiting = QImage(rows.width(), m_side * std::max(1, 64 / m_side), rows.format());
            if (m_waiting.isNull())
                return ErrorCode::Memory;
            m_waiting.setColorTable(rows.colorTable());
        }
        const qsizetype length = std::min(m_waiting.bytesPerLine(), rows.bytesPerLine());
        for (; y < rows.height() && m_waitingRows < m_waiting.height(); ++y, ++m_waitingRows)
            std::copy_n(rows.constScanLine(y), length, m_waiting.scanLine(m_waitingRows));
        // The rows given are used up; the unfinished band waits for the next add() or for take().
        if (m_waitingRows < m_waiting.height())
            break;
        m_waitingRows = 0;
        if (const Result<> kept = keep(resized(m_waiting, reducedSize(m_waiting.size()))); !kept)
            return kept;
    }
    return {};
}

Result<QImage> PictureOfBands::take()
{
    if (m_waitingRows) {
        // Only the filled rows, as those below still hold an earlier band. With 3001 rows and
        // squares of 6, one row is left and becomes row 501.
        const QImage last = m_waiting.copy(0, 0, m_waiting.width(), m_waitingRows);
        if (const Result<> kept = keep(resized(last, reducedSize(last.size()))); !kept)
            return kept.error();
    }
    return m_picture;
}

} // namespace picture
