#pragma once

#include <QImage>
#include <QMenu>

#include <functional>

// One picture in a palette.
struct PaletteEntry
{
    QVariant value;
    QString name;
    std::function<QImage(QSize)> picture; // drawn when it is first shown
};

// A grid of pictures that drops down: gradations, patterns, textures, shapes. Pointing at one previews it.
class PaletteMenu : public QMenu
{
    Q_OBJECT
public:
    PaletteMenu(const QString &title, QList<PaletteEntry> entries, QSize cell, QWidget *parent = nullptr);
    static int ColumnsFor(int entries); // as square as it gets

signals:
    void chosen(const QVariant &value);
    void hovered(const QVariant &value); // invalid when the pointer leaves

private:
    class Grid;
};

// The palettes of the fills.
QList<PaletteEntry> GradationEntries(const QColor &color1, const QColor &color2);
QList<PaletteEntry> PictureEntries(const QString &folder); // every file of a folder of the installed data
