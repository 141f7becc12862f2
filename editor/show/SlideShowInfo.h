#pragma once

#include <QByteArray>
#include <QColor>
#include <QString>

class CArchive;

// How a page takes part in the slide show.
struct CSlideShowInfo
{
    bool slidePage = true; // off: the show leaves the page out
    int transition = 0;    // 0 to 37
    int transitionSeconds = 1;
    QColor surround = Qt::black;
    QString soundFile;
    bool repeatSound = false;
    bool stopPreviousSound = false;
    bool advanceOnClick = true;
    bool advanceAutomatically = false;
    int secondsUntilAdvance = 1;
    QByteArray slidePicture; // PNG or JPEG as a slide file brought it; empty: draw the page

    static constexpr int longestWait = 1000; // seconds
    bool operator==(const CSlideShowInfo &) const = default;
    void Serialize(CArchive &ar, bool withPicture);
};
