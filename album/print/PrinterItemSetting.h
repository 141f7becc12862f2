#pragma once

#include <QColor>
#include <QFont>
#include <QString>

namespace album {

// How a catalogue is printed. Lengths are millimetres from the edge of the paper.
struct PrinterItemSetting
{
    struct Text
    {
        bool select = true;
        QString font = QStringLiteral("ＭＳ Ｐゴシック");
        int size = 9; // points
        bool bold = false, italic = false, strikeout = false, underline = false;
        QColor color = Qt::black;

        QFont ToFont() const;                                 // one unit of the painter is 0.1 mm
        double GetHeight() const { return size * 254 / 72.; } // 0.1 mm
    };
    Text header{.size = 14}, footer, filename;
    bool frame = false, layout = false; // around pictures, around cells
    QColor frameColor = Qt::black, layoutColor = Qt::red;
    int rows = 4, columns = 3, positionAlbum = 12, positionPage = 10;
    int marginTop = 20, marginBottom = 18, marginLeft = 18, marginRight = 18;
    bool selectedOnly = false; // where some items are selected
    bool thumbnails = false;   // in place of the files themselves
    bool bySize = false;       // cells as large as wanted, as many as fit
    int width = 50, height = 50;

    static constexpr int mostCells = 50; // a row or column

    void Load();
    void Save() const;
};

} // namespace album
