#pragma once

#include <QImage>

class CDrawDoc;

// For developers: the objects of a page, cut out with all their outlines together. Where two overlap it stays white.
QImage DrawOutlines(const CDrawDoc &page);
