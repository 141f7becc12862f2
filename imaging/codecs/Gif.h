#pragma once

#include <QByteArray>

// Whether a second picture follows the first.
bool isAnimatedGif(const QByteArray &bytes);
