#pragma once

#include "albumdb/SampleProducts.h"
#include "editor/document/MultiDoc.h"
#include "editor/drawobj/DrawRect.h"
#include "editor/frames/ImageGuideBox.h"
#include "editor/text/DrawEdit.h"

#include <QImage>

// The colours of the templates.
namespace Ink {
inline const QColor text(0x23, 0x27, 0x2f), soft(0x6b, 0x72, 0x80), line(0xd5, 0xd9, 0xe0), accent(0x2f, 0x6f, 0x8f),
    mark(0xd9, 0x82, 0x2b), paper(0xff, 0xff, 0xff);
}

struct Type
{
    int points = 11;
    bool bold = false;
    QColor color = Ink::text;
    HAlign align = HAlign::Left;
};

// A page that is being laid out. All places are in millimetres.
class Sheet
{
public:
    explicit Sheet(CDrawDoc &page) : m_page(page) {}
    CDrawDoc &Page() const { return m_page; }

    // Names in braces are filled in by the plan of the board.
    CDrawEdit &Text(const QRectF &box, const QString &text, const Type &type = {});
    CDrawRect &Area(const QRectF &box, const QColor &fill);
    CDrawRect &Line(QPointF from, QPointF to, const QColor &color, double width = 0.2);
    // Cut to the proportions of the box, about a height of the picture.
    CDrawImage &Picture(const QRectF &box, const QString &file, double middle = 0.5);
    CDrawImage &Picture(const QRectF &box, const QImage &drawing);

    // One of the photographs that come with the programs, with its captions. On a plan it points at its marks.
    CImageGuideBox &Product(const QString &number, QPointF corner, double side);
    struct Place
    {
        QString room;
        QList<QPointF> marks;
    };
    CImageGuideBox &Product(const QString &number, QPointF corner, double side, int mark, const Place &place,
                            const CDrawImage &plan);

    // In a show, a click chooses the product.
    void Switch(const QString &number, const QRectF &box);

private:
    CDrawImage &Whole(const QRectF &box, const QString &file);
    CImageGuideBox &Frame(const QString &number, QPointF corner, double side, FrameKind kind,
                          const std::function<void(CImageGuideBox &)> &prepare);
    CDrawDoc &m_page;
};

// A board with one page, without grid and rulers: the templates are to be looked at first.
std::unique_ptr<CMultiDoc> NewBoard(const QString &page, QSize paper);
CDrawDoc &AddPage(CMultiDoc &board, const QString &name);

QImage DrawFloorPlan(); // 207 x 158 mm
