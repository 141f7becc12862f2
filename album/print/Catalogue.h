#pragma once

#include "albumdb/Types.h"

#include <QColor>
#include <QFont>
#include <QImage>
#include <QPainter>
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

// What a catalogue shows: albums with their items, in their order.
struct CatalogueItem
{
    ItemId item{};
    QString path, caption;
    QSizeF largest = {}; // on paper, 0.1 mm, at which it is still sharp; empty: as the pixels of its picture allow
};
struct CatalogueAlbum
{
    QString name;
    std::vector<CatalogueItem> items;
};

// The album with all below it, albums without items left out; or only some items of it.
Result<std::vector<CatalogueAlbum>> CollectItems(CKdDatabase &db, FolderId album, const ItemIds &only,
                                                 const QString &captionItem);

struct CataloguePaper
{
    QSizeF size{2100, 2970}; // 0.1 mm
    QMarginsF unprintable{};

    // Millimetres from an edge that margins and lines can have: within the printer's reach, and at most a third of the
    // paper.
    struct Range
    {
        int least, most;
    };
    Range RangeAcross() const { return RangeOf(unprintable.left(), size.width()); }
    Range RangeDown() const { return RangeOf(unprintable.top(), size.height()); }

private:
    static Range RangeOf(double edge, double length);
};

// The pages of a catalogue. Paper, preview and PDF are painted by the one DrawPage.
class Catalogue
{
public:
    Catalogue(std::vector<CatalogueAlbum> albums, const PrinterItemSetting &setting, const CataloguePaper &paper);

    // A small number of items fills the page again and again.
    void SetRepeat(bool repeat);
    void SetSetting(const PrinterItemSetting &setting);
    const PrinterItemSetting &GetSetting() const { return m_setting; }
    void SetPaper(const CataloguePaper &paper);
    const CataloguePaper &GetPaper() const { return m_paper; }
    int GetPageCount() const { return int(m_pages.size()); }

    // What stands on a page, in the order in which it is drawn: the room of an item, and in it that of its picture.
    struct Spot
    {
        const CatalogueItem *item;
        QRectF cell, place;
    };
    std::vector<Spot> GetSpots(int page) const;

    // Gives the picture of an item, at most so large in units of the painter; null for one that cannot be read, which
    // leaves a cross.
    using Picture = std::function<QImage(const CatalogueItem &item, QSizeF size)>;
    // One unit of the painter is 0.1 mm, its origin the corner of the paper. False stops between two items.
    void DrawPage(QPainter &painter, int page, const Picture &picture, const std::function<bool()> &goOn = {}) const;

    struct Grid
    {
        int rows, columns;
        QRectF first;        // cell
        double across, down; // from one cell to the next
    };
    Grid GetGrid() const;
    QSize GetLargestSize() const; // millimetres that a picture can be given

private:
    struct Page
    {
        size_t album, first;
        int count;
    };
    void Paginate();
    void DrawLine(QPainter &painter, const PrinterItemSetting::Text &how, const QRectF &place,
                  const QString &text) const;
    QRectF Inside() const; // the margins

    std::vector<CatalogueAlbum> m_albums;
    PrinterItemSetting m_setting;
    CataloguePaper m_paper;
    std::vector<Page> m_pages;
    bool m_repeat = false;
};

} // namespace album
