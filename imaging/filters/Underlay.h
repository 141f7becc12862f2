#pragma once

#include <QImage>

// The picture painted with brush strokes that carry its colours: long ones first, finer ones along edges.
QImage brushed(const QImage &image);

// A grey picture that gives another one a surface: 128 leaves a pixel as it is, more lightens, less darkens.
struct Underlay
{
    QImage surface;
    bool stretched = false; // else it is repeated from the top left
    double level = 1;       // how much of it, 0 to 1
    double size = 1;
    QPoint offset = {}; // of the surface, in pixels of the picture
};

QImage underlaid(QImage image, const Underlay &underlay);

// The pale look of an old print. `brush` and `wall` are the surfaces for it; either may be missing.
QImage recollected(QImage image, const QImage &brush, const QImage &wall, double level);

// A painting: sharpened, on a surface, then lightened.
struct Painting
{
    Underlay underlay;
    double sharpness = 0.4, brightness = 0.2, contrast = 0;
};
QImage painted(QImage image, const Painting &painting);
