/*
 * Keeps the print settings of a catalogue between sessions and makes fonts from them. Load and
 * Save both walk the one field list in eachField, so a field is read and written under the same
 * key. Load then forces the grid and the cell size into range, whatever was stored.
 */
#include "album/print/PrinterItemSetting.h"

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
    // Gives a text block its keys, as "header font" or "footer size". A key renamed here leaves
    // the value stored under the old one unread.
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
    // Points become tenths of a millimetre: 9 points give 9 * 254 / 72 = 31.75, rounded to 32. A
    // size of 0 still gives 1.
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
    // Stored numbers may be out of range: 0 rows become 1, 80 become 50. A cell is at least 1 mm
    // wide and high.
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

} // namespace album
