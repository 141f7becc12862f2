#pragma once

#include <QImage>
#include <QString>

#include <functional>
#include <vector>

// What the program draws, group by group. Names are the titles that users read in the lists.
struct Asset
{
    QString name;                 // "テクスチャ/レンガ"
    std::function<QImage()> draw; // may run on any thread
};
using Assets = std::vector<Asset>;

Assets textures();                    // seamless materials for fills
Assets patterns();                    // small tiles of two colours
Assets surfaces();                    // greys that give a wall, paper or cloth to a picture
Assets reliefs();                     // greys that give it brush strokes
Assets frames();                      // soft edges, picture frames, windows cut out of a sheet
bool fittings(const QString &folder); // door and window symbols as metafiles
