#pragma once

#include "platform/Progress.h"

#include <QImage>

#include <functional>

// Gaussian blur; the edge pixels go on outside. The progress callback answers false to stop: the result is null then.
QImage blurred(const QImage &image, double sigma, const Progress &progress = {});

// How far away a pixel still counts.
int blurReach(double sigma);
