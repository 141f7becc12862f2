/*
 * Lays out and draws a printed catalogue of albums. CollectItems reads albums and captions from
 * the database; Catalogue clamps the setting to the paper, divides the albums into pages and draws
 * one page at a time. Setting, paper and repetition all influence the pages, so changing one of
 * them ends in Paginate. Lengths in the layout are in 0.1 mm, whereas margins, positions and
 * picture sizes in the setting are whole millimetres, hence the many factors of 10. The painter
 * has to be scaled to 0.1 mm before DrawPage.
 */
#include "album/print/Catalogue.h"

#include "album/cabinet/AlbumOptions.h"
#include "album/cabinet/FileKinds.h"
#include "albumdb/Albums.h"
#include "albumdb/Information.h"
#include "albumdb/Items.h"
#include "common/Caption.h"
#include "platform/FontSubstitution.h"
#include "platform/Settings.h"

using namespace Qt::StringLiterals;

namespace album {

namespace {

const QString section = u"PRINTER ITEM SETTING/"_s;

// Calls visit(key, field) for each field. Settings may be const.
template <class Setting, class Visit>
void eachField(Setting &s, Visit visit)
{
    // The block may be const or not, so that this one list of keys serves both Load and Save and
    // the two can't drift apart. Stored values are found by these keys; changing one loses touch
    // with what was saved under it.
    const auto text = [&visit](const QString &name, auto &block) {
        visit(name + " select"_L1, block.select);
        visit(name + " font"_L1, block.font);
        visit(name + " size"_L1, block.size);
        visit(name + " bold"_L1, block.bold);
        visit(name + " italic"_L1, block.italic);
        visit(name + " strikeout"_L1, block.strikeout);
        visit(name + " underline"_L1, block.underline);
        visit(name + " color"_L1, block.color);
    };
    visit(u"select"_s, s.selectedOnly);
    text(u"header"_s, s.header);
    text(u"footer"_s, s.footer);
    text(u"filename"_s, s.filename);
    visit(u"frame"_s, s.frame);
    visit(u"frame color"_s, s.frameColor);
    visit(u"layout"_s, s.layout);
    visit(u"layout color"_s, s.layoutColor);
    visit(u"layout Row"_s, s.rows);
    visit(u"layout Column"_s, s.columns);
    visit(u"position album"_s, s.positionAlbum);
    visit(u"position page"_s, s.positionPage);
    visit(u"margin top"_s, s.marginTop);
    visit(u"margin bottom"_s, s.marginBottom);
    visit(u"margin right"_s, s.marginRight);
    visit(u"margin left"_s, s.marginLeft);
    visit(u"picture"_s, s.thumbnails);
    visit(u"type"_s, s.bySize);
    visit(u"size W"_s, s.width);
    visit(u"size H"_s, s.height);
}

} // namespace

QFont PrinterItemSetting::Text::ToFont() const
{
    // The height is in 0.1 mm like the layout. It is kept at 1 or more, as rounding could make it
    // zero.
    QFont made = substitutedFont(font, std::max(1, qRound(GetHeight())));
    made.setBold(bold);
    made.setItalic(italic);
    made.setStrikeOut(strikeout);
    made.setUnderline(underline);
    return made;
}

void PrinterItemSetting::Load()
{
    const Settings settings(u"Belcor/DRAVO_A/10.00"_s);
    eachField(*this, [&settings](const QString &key, auto &field) { settings.Get(section + key, field); });
    // GetGrid divides by rows and columns, so stored values below 1 mustn't get through. The upper
    // limit for width and height depends on the paper and is set in SetSetting.
    rows = std::clamp(rows, 1, mostCells);
    columns = std::clamp(columns, 1, mostCells);
    width = std::max(1, width);
    height = std::max(1, height);
}

void PrinterItemSetting::Save() const
{
    Settings settings(u"Belcor/DRAVO_A/10.00"_s);
    eachField(*this, [&settings](const QString &key, const auto &field) { settings.Set(section + key, field); });
}

namespace {

constexpr double gap = 10, rim = 2, air = 18; // 0.1 mm
constexpr double unitsPerInch = 254;
constexpr int leastDpi = 100; // a picture fills its cell as long as it keeps that

// How large a picture may be printed, in 0.1 mm: 1000 pixels at 100 dpi make 1000 * 254 / 100 =
// 2540, or 254 mm. For the two sharp kinds the limit is so high that the cell decides instead.
QSizeF largestSize(const ItemRecord &item)
{
    const std::optional<FileKind> kind = KindOf(item.fileName());
    if (kind == FileKind::Metafile || kind == FileKind::Drawing) // sharp in any size
        return {1e6, 1e6};
    return QSizeF(item.ImgSizeW, item.ImgSizeH) * unitsPerInch / leastDpi;
}

// The smaller of two sizes: what fits the place and what the resolution allows. Both have the
// shape of the image, so comparing widths is enough. An empty largest means that the image's own
// pixels count: 500 x 250 pixels allow 1270 x 635, so a place of 800 x 800 gives 800 x 400, but
// one of 2000 x 2000 gives 1270 x 635.
QSizeF shownSize(const QImage &image, const QSizeF &largest, const QSizeF &place)
{
    const QSizeF pixels = image.size();
    const QSizeF most = pixels.scaled(largest.isEmpty() ? pixels * unitsPerInch / leastDpi : largest,
                                      Qt::KeepAspectRatio);
    const QSizeF fitted = pixels.scaled(place, Qt::KeepAspectRatio);
    return fitted.width() < most.width() ? fitted : most;
}

} // namespace

// With an empty only, the albums found for the given one are taken with all their items. Otherwise
// just the given album counts, reduced to the listed items, which keep the order of the database
// and not that of the list.
Result<std::vector<CatalogueAlbum>> CollectItems(CKdDatabase &db, FolderId album, const ItemIds &only,
                                                 const QString &captionItem)
{
    return Answer([&] {
        std::vector<CatalogueAlbum> albums;
        for (const AlbumRecord &each : Need(DB2_GetFolderPartALL(db, album, AlbumScope::Live))) {
            if (!only.empty() && each.vFolderID != album)
                continue;
            CatalogueAlbum made{LastAlbumName(each.FolderName), {}};
            ItemIds ids;
            for (const ItemRecord &item : Need(DB2_GetRsobj(db, each.vFolderID))) {
                if (!only.empty() && std::ranges::find(only, item.itemID) == only.end())
                    continue;
                // The file name serves as caption until a value of the chosen information item
                // replaces it below.
                made.items.push_back(
                    {item.itemID, DB2_getFilenameFromitemID(item), item.fileName(), largestSize(item)});
                ids.push_back(item.itemID);
            }
            if (captionItem != fileNameCaption) {
                const std::map<ItemId, QString> captions = Need(DB2_GetInfoItemConS(db, ids, captionItem));
                for (CatalogueItem &item :
                     made.items) { // as on the screen, where a file without a value shows its name
                    const auto found = captions.find(item.item);
                    if (found != captions.end() && !found->second.isEmpty())
                        item.caption = found->second;
                }
            }
            // Empty albums are dropped, which GetSpots relies on: it divides by the number of
            // items.
            if (!made.items.empty())
                albums.push_back(std::move(made));
        }
        return albums;
    });
}

Catalogue::Catalogue(std::vector<CatalogueAlbum> albums, const PrinterItemSetting &setting, const CataloguePaper &paper)
    : m_albums(std::move(albums)), m_paper(paper)
{
    // The paper has to be in place already, because the setting is clamped to it.
    SetSetting(setting);
}

void Catalogue::SetRepeat(bool repeat)
{
    m_repeat = repeat;
    Paginate();
}

void Catalogue::SetPaper(const CataloguePaper &paper)
{
    m_paper = paper;
    // A copy is passed, as SetSetting takes a reference and overwrites m_setting while using it.
    // The copy holds values that were clamped to the former paper.
    SetSetting(PrinterItemSetting(m_setting));
}

// Limits in whole millimetres for a margin or position, from lengths in 0.1 mm. The most is a
// third of the paper: 2970 gives 99. The least is twice the edge, rounded down before doubling: 42
// gives 8. It is capped by the most, since std::clamp needs least <= most.
CataloguePaper::Range CataloguePaper::RangeOf(double edge, double length)
{
    const int most = int(length / 30);
    return {std::min(2 * int(edge / 10), most), most};
}

// The order matters: margins and positions are clamped first, because GetLargestSize measures the
// room they leave, and the pages are counted last, from the final values.
void Catalogue::SetSetting(const PrinterItemSetting &setting)
{
    m_setting = setting;
    const CataloguePaper::Range across = m_paper.RangeAcross(), down = m_paper.RangeDown();
    for (int *value :
         {&m_setting.positionAlbum, &m_setting.marginTop, &m_setting.positionPage, &m_setting.marginBottom})
        *value = std::clamp(*value, down.least, down.most);
    for (int *value : {&m_setting.marginLeft, &m_setting.marginRight})
        *value = std::clamp(*value, across.least, across.most);
    const QSize largest = GetLargestSize();
    m_setting.width = std::clamp(m_setting.width, 1, largest.width());
    m_setting.height = std::clamp(m_setting.height, 1, largest.height());
    Paginate();
}

// Header and footer take their room even when the margins leave less.
QRectF Catalogue::Inside() const
{
    const PrinterItemSetting &s = m_setting;
    // With a top margin of 10 mm and a header 50 units high at 8 mm, the top is max(100, 80 + 50)
    // = 130.
    double top = s.marginTop * 10, bottom = s.marginBottom * 10;
    if (s.header.select)
        top = std::max(top, s.positionAlbum * 10 + s.header.GetHeight());
    if (s.footer.select)
        bottom = std::max(bottom, s.positionPage * 10 + s.footer.GetHeight());
    return QRectF({}, m_paper.size).adjusted(s.marginLeft * 10, top, -s.marginRight * 10, -bottom);
}

// The largest picture, in whole millimetres, that leaves room for the rims and the caption of a
// single cell. It is at least 1 x 1, so that the clamping in SetSetting has a valid range on tight
// paper too. The caption takes 1.3 times its text height; GetGrid, GetSpots and DrawPage use the
// same factor and must agree with it.
QSize Catalogue::GetLargestSize() const
{
    const QRectF inside = Inside();
    const double caption = m_setting.filename.select ? m_setting.filename.GetHeight() * 1.3 : 0;
    return QSize(int((inside.width() - 2 * rim) / 10), int((inside.height() - 2 * rim - caption) / 10))
        .expandedTo({1, 1});
}

// Gives the first cell and the steps from one cell to the next. Either the numbers of rows and
// columns are set and the cell follows from them, or the picture size is set and the numbers
// follow.
Catalogue::Grid Catalogue::GetGrid() const
{
    const PrinterItemSetting &s = m_setting;
    const QRectF inside = Inside();
    if (!s.bySize) {
        // Three columns have two gaps: a width of 1900 gives (1900 - 20) / 3, about 626.7, for a
        // cell.
        const QSizeF cell((inside.width() - (s.columns - 1) * gap) / s.columns,
                          (inside.height() - (s.rows - 1) * gap) / s.rows);
        return {s.rows, s.columns, {inside.topLeft(), cell}, cell.width() + gap, cell.height() + gap};
    }
    const double caption = s.filename.select ? s.filename.GetHeight() * 1.3 : 0;
    const QSizeF cell(s.width * 10 + 2 * rim, s.height * 10 + 2 * rim + caption);
    // n cells need n - 1 gaps, so one gap is added to the room before dividing. Pictures 50 mm
    // wide make cells of 504: (1900 + 10) / 514 gives 3 columns. The step is then (1900 - 504) / 2
    // = 698, and the last cell ends exactly at 1900.
    const int columns = std::max(1, int((inside.width() + gap) / (cell.width() + gap)));
    const int rows = std::max(1, int((inside.height() + gap) / (cell.height() + gap)));
    // What is left is spread between the cells.
    const double across = columns > 1 ? (inside.width() - cell.width()) / (columns - 1) : 0;
    // A single row has no step, which also avoids dividing by zero.
    const double down = rows > 1 ? (inside.height() - cell.height()) / (rows - 1) : 0;
    return {rows, columns, {inside.topLeft(), cell}, across, down};
}

// Each album starts on a new page: 30 items at 12 to a page make pages of 12, 12 and 6. With
// repetition an album gets exactly one full page, whatever the number of its items.
void Catalogue::Paginate()
{
    const Grid grid = GetGrid();
    const size_t most = size_t(grid.rows) * size_t(grid.columns);
    m_pages.clear();
    for (size_t album = 0; album < m_albums.size(); ++album) {
        const size_t count = m_repeat ? most : m_albums[album].items.size();
        for (size_t first = 0; first < count; first += most)
            m_pages.push_back({album, first, int(std::min(most, count - first))});
    }
}

void Catalogue::DrawLine(QPainter &painter, const PrinterItemSetting::Text &how, const QRectF &place,
                         const QString &text) const
{
    const QFont font = how.ToFont();
    painter.setFont(font);
    painter.setPen(how.color);
    // Measured for the painter's own device, so that the shortened text fits at the resolution it
    // is drawn in.
    const QFontMetricsF metrics(font, painter.device());
    painter.drawText(place, Qt::AlignHCenter | Qt::AlignTop | Qt::TextDontClip,
                     FitTextWithEllipsis(metrics, text, place.width(), true));
}

// Places the items of a page, row by row. The number counts from 0 and must be below the page
// count; it isn't checked. The spots point into m_albums and are valid as long as that stays
// unchanged.
std::vector<Catalogue::Spot> Catalogue::GetSpots(int number) const
{
    const Page &page = m_pages[size_t(number)];
    const std::vector<CatalogueItem> &items = m_albums[page.album].items;
    const Grid grid = GetGrid();
    const double captionHeight = m_setting.filename.select ? m_setting.filename.GetHeight() * 1.3 : 0;
    std::vector<Spot> spots;
    for (int i = 0; i < page.count; ++i) {
        // With 3 columns, i = 4 lands in the second column of the second row.
        const QRectF cell = grid.first.translated(i % grid.columns * grid.across, i / grid.columns * grid.down);
        QRectF place = cell.adjusted(rim, rim, -rim, -rim - captionHeight);
        if (!m_setting.bySize) { // square, so that pictures of all shapes look alike
            // The side stays at 1 or more, even if the cell is smaller than the air around the
            // picture.
            const double side = std::max(1.0, std::min(place.width(), place.height()) - air);
            place = {place.center() - QPointF(side / 2, side / 2), QSizeF(side, side)};
        }
        // The remainder matters for repeated pages: 5 items on 12 places run through twice, and
        // the first two come a third time.
        spots.push_back({&items[(page.first + size_t(i)) % items.size()], cell, place});
    }
    return spots;
}

// Draws cell by cell, asking goOn before each one if it is given. Once it says no, the page stays
// unfinished, without header and footer.
void Catalogue::DrawPage(QPainter &painter, int number, const Picture &picture, const std::function<bool()> &goOn) const
{
    const PrinterItemSetting &s = m_setting;
    painter.setRenderHints(QPainter::Antialiasing | QPainter::TextAntialiasing | QPainter::SmoothPixmapTransform);
    painter.setBrush(Qt::NoBrush);
    for (const auto &[item, cell, place] : GetSpots(number)) {
        if (goOn && !goOn())
            return;
        const QImage image = picture(*item, place.size());
        // Thumbnails are limited by the pixels of the image supplied, hence the empty size;
        // otherwise the limit is the one CollectItems took from the item's record. Without an
        // image the whole place is used for a cross.
        const QSizeF size = image.isNull() ? place.size()
                                           : shownSize(image, s.thumbnails ? QSizeF() : item->largest, place.size());
        const QRectF shown(place.center() - QPointF(size.width() / 2, size.height() / 2), size);
        if (image.isNull()) {
            painter.setPen(QPen(Qt::lightGray, 3));
            painter.drawLine(shown.topLeft(), shown.bottomRight());
            painter.drawLine(shown.topRight(), shown.bottomLeft());
        } else {
            painter.drawImage(shown, image);
        }
        if (s.frame) {
            painter.setPen(QPen(s.frameColor, 2));
            painter.drawRect(shown);
        }
        if (s.filename.select)
            DrawLine(painter, s.filename,
                     {cell.left(), place.bottom() + 3 * rim, cell.width(), s.filename.GetHeight() * 1.3},
                     item->caption);
        if (s.layout) {
            painter.setPen(QPen(s.layoutColor, 2));
            painter.drawRect(cell);
        }
    }
    const QRectF inside = Inside();
    // The position counts from the upper edge of the paper, not from the margin.
    if (s.header.select)
        DrawLine(painter, s.header, {inside.left(), s.positionAlbum * 10., inside.width(), s.header.GetHeight()},
                 m_albums[m_pages[size_t(number)].album].name);
    if (s.footer.select) {
        // Measured from the lower edge of the paper to the bottom of the text: a height of 2970, a
        // position of 10 mm and text 40 high give 2970 - 100 - 40 = 2830.
        const double top = m_paper.size.height() - s.positionPage * 10 - s.footer.GetHeight();
        DrawLine(painter, s.footer, {inside.left(), top, inside.width(), s.footer.GetHeight()},
                 u"%1/%2ページ"_s.arg(number + 1).arg(GetPageCount()));
    }
}

} // namespace album
