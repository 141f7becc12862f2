#pragma once

#include "platform/Result.h"

#include <QImage>

namespace picture {

// Puts a picture together while its rows are read. Where much less is wanted, only means of squares of pixels are kept,
// at least twice as many as wanted each way.
class PictureOfBands
{
public:
    PictureOfBands(QSize stored, QSize wanted);
    Result<> add(const QImage &rows); // the next ones, in one format for all
    Result<QImage> take();

private:
    Result<> keep(const QImage &rows);
    QSize reducedSize(QSize size) const { return {m_stored.width() / m_side, (size.height() + m_side - 1) / m_side}; }
    QSize m_stored;
    int m_side = 1;   // of a square
    QImage m_waiting; // rows that do not fill their squares yet
    int m_waitingRows = 0;
    QImage m_picture;
    int m_rows = 0;
};

} // namespace picture
