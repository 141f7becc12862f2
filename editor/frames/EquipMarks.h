#pragma once

#include <QMap>
#include <QRectF>
#include <QSize>
#include <QString>

class QColor;
class QPainter;

// The symbols that stand for equipment on a plan: lamps, letters, numbers and plain figures. Frames name them by
// numbers from 0, no symbol, to 671; the lower ones are only in old boards.
namespace EquipMark {
inline constexpr int count = 672;
inline constexpr int categoryCount = 8; // the last one, "マークなし", is empty
inline constexpr int openSpots = 35;    // two lamps without a ground: the line to the frame begins beside them

QString GetMarkCategoryName(int category);
int GetMarkCategoryCount(int category);
int GetMarkIndex(int category, int place); // the mark at a place of a category
int GetCategoryOf(int mark);               // -1 for marks of old boards
QString GetMarkName(int mark);
QString GetMarkText(int mark);     // the number or letter in it, which can be called out; empty for other marks
QSize GetMarkSymbolSize(int mark); // 0.1 mm; empty when there is no such mark
bool IsFillOnlyMark(int mark);
bool IsOutlineMark(int mark); // white, with figures in its colour
int GetOutlineTwin(int mark); // the same one as outline; itself when there is none

// Fills the box. Widths are in the painter's units, the angle in degrees to the left. On a plan a white rim parts the
// mark from what lies below it.
void DrawMarkSymbol(QPainter &painter, const QRectF &box, int mark, const QColor &color, double lineWidth,
                    double angle = 0, double whiteRim = 0);
inline constexpr double planRim = 5;  // 0.1 mm
double GetUsualLineWidth(QSizeF box); // the strokes that a mark is sketched with
// Where a mark lies in a square cell, so that all marks of a category show in one scale.
QRectF FitIntoCell(int mark, const QRectF &cell);
} // namespace EquipMark

// How large a mark is made.
struct CMarkInfo
{
    int width = 0, height = 0; // 0.1 mm
    int lineWidth = 30;        // 0.01 mm
    bool operator==(const CMarkInfo &) const = default;
};

// The sizes for new marks. Only what the user changed is kept.
class CMarkInfoTbl
{
public:
    CMarkInfo Find(int mark) const;
    void Set(int mark, const CMarkInfo &info);
    bool operator==(const CMarkInfoTbl &) const = default;

    // "width,height,line width,1", as settings hold it; texts with three numbers have line widths of 0.1 mm.
    QString ToText(int mark) const; // empty for a mark of the usual size
    void FromText(int mark, const QString &text);

private:
    QMap<int, CMarkInfo> m_changed;
};
