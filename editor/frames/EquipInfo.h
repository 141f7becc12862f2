#pragma once

#include <QByteArray>
#include <QColor>
#include <QString>

#include <array>

// What a frame knows as a piece of equipment: its mark on the plan, its room and how its captions are ordered.
struct CEquipInfo
{
    static constexpr quint8 NotCounted = 255; // a picture that no list of products names, without captions
    quint8 kind = 0;
    qint32 markNumber = -1, ownNumber = -1; // the one before its set gave it that of all
    quint32 markColour = 0;                 // 0x00BBGGRR
    qint32 markWidth = 50, markHeight = 50; // 0.1 mm
    double markAngle = 0;                   // degrees, counter-clockwise
    enum ColourLink : quint8 { Leader = 1, FrameLine = 2, Fill = 8 };
    quint8 colourLinks = 0;    // what takes the colour of the mark
    quint8 fillLightness = 50; // percent
    std::array<quint8, 10> captionOrder{4, 10, 9, 5, 1, 2, 3, 255, 255, 255};
    QString roomName;
    qint32 count = 1;
    enum Flag : quint8 {
        PartOfSet = 1,   // sold in it, a fixed number for each
        FitsSize = 2,    // marks shrink until neighbours do not touch
        CurrentScale = 4 // of the line width; older boards have another one
    };
    quint8 flags = 0;
    qint32 markLineWidth = 30; // 0.01 mm
    std::array<double, 5> planRelative{};

    QColor GetFillColor() const; // of a frame that follows its mark

    // The block that stored frames carry. It may end after any field: the rest keeps its value.
    QByteArray ToBytes() const;
    bool FromBytes(const QByteArray &bytes); // false: too short to be one

    bool operator==(const CEquipInfo &) const = default;
};
