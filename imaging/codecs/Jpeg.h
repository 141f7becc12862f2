#pragma once

#include "platform/Result.h"

#include <QByteArray>

// The file turned without decoding its pixels; an error where its sides are no whole blocks.
Result<QByteArray> turnJpegLossless(const QByteArray &jpeg, int orientation, int quarterTurnsClockwise);
