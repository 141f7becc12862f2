/*
 * Draws one sheet of sample objects to a PDF and, on request, to a picture, through the same
 * function. makeSheet fills a Sheet, which owns the objects and hands out the grid cells they lie
 * in; paint scales a device to board units and lets the objects draw themselves in the order they
 * were added. The test fails when the PDF holds a raster image.
 */
#include "editor/drawobj/ConnectObj.h"
#include "editor/drawobj/DrawContext.h"
#include "editor/drawobj/DrawPoly.h"
#include "editor/drawobj/DrawRect.h"

#include <QBuffer>
#include <QDir>
#include <QFile>
#include <QPdfWriter>

#include <gtest/gtest.h>

// A sheet of all shapes, fills, lines and shadows. With SHEET_DIR set it is saved there, to be looked at.

using namespace Qt::StringLiterals;

namespace {

constexpr int CellWidth = 420, CellHeight = 380, Columns = 10;

class Sheet
{
public:
    template <class T>
    T &add(std::unique_ptr<T> object)
    {
        // Taken before the move empties the pointer. The reference outlives growth of the vector,
        // since only the pointers in it move.
        T &added = *object;
        objects.push_back(std::move(object));
        return added;
    }
    Rect nextCell()
    {
        const int n = m_cells++;
        // Cells fill row by row: n = 12 is column 2 of row 1, at 60 + 2 * 420 = 900 across and 60
        // + 380 = 440 down.
        return Rect(QPoint(60 + n % Columns * CellWidth, 60 + n / Columns * CellHeight), {300, 220});
    }
    CDrawRect &shape(ObjectKind kind)
    {
        CDrawRect &added = add(std::make_unique<CDrawRect>(nextCell(), nullptr, kind));
        if (added.CanFill())
            added.SetFillColor(QColor(0xC0, 0xE0, 0xFF));
        added.SetLineColor(QColor(0x20, 0x40, 0x70));
        added.SetLineWidth(1.42);
        return added;
    }
    // Rounds up to a full row: 18 used cells become 20, while 20 stay 20, so no row is left empty.
    void newRow() { m_cells = (m_cells + Columns - 1) / Columns * Columns; }

    std::vector<std::unique_ptr<CDrawObj>> objects;

private:
    int m_cells = 0;
};

Sheet makeSheet()
{
    Sheet sheet;
    using K = ObjectKind;
    for (K kind : {K::Rectangle, K::RoundRect, K::Ellipse, K::Line, K::Sector, K::Arc, K::CornerLine, K::RegularPolygon,
                   K::Arrow, K::Star, K::Parallelogram, K::Trapezoid, K::Diamond, K::Triangle, K::RightTriangle,
                   K::Callout, K::ImageCallout1, K::ImageCallout2}) {
        CDrawRect &shape = sheet.shape(kind);
        // By default both ends of a sector are the same point, so these two kinds need different
        // ones here.
        if (kind == K::Sector || kind == K::Arc) {
            ShapeValues values = shape.GetShapeValues();
            values.sectorEnd = {500, -50};
            values.sectorStart = {900, 880};
            shape.SetShapeValues(values);
        }
    }
    sheet.newRow();
    for (int kind = 0; kind < 12; ++kind) {
        CDrawRect &shape = sheet.shape(kind % 2 ? K::Ellipse : K::Rectangle);
        CGradationInfo gradation;
        gradation.kind = GradationKind(kind);
        gradation.color1 = QColor(0x20, 0x60, 0xB0);
        gradation.color2 = QColor(0xFF, 0xF0, 0xC0);
        shape.SetGradation(gradation);
        shape.SetFillType(FillKind::Gradation);
        if (kind == 11)
            shape.SetAngle(30);
    }
    sheet.newRow();
    for (int dash = 0; dash < 5; ++dash) {
        CDrawRect &line = sheet.shape(K::Line);
        line.SetLineWidth(1 + dash);
        line.SetFlatEnds(dash == 3);
        line.SetDash(dash);
    }
    static constexpr int heads[5][4] = {
        {1, 500, 1000, 0}, {1, 500, 1000, 50}, {1, 500, 1000, 100}, {1, 500, 500, 200}, {2, 1000, 0, 0}};
    for (const auto &[kind, width, length, centre] : heads) {
        CDrawRect &line = sheet.shape(K::Line);
        line.SetLineWidth(3);
        const LineEnd end{{}, width, length, centre, kind, 0, 0, 0, 0};
        // The rows of kind 1 put a default LineEnd on the first side; the row of kind 2 has the
        // same end on both.
        line.SetLineEnds(kind == 1 ? LineEnd() : end, end);
    }
    // Five shapes pass twice, first with a dropped shadow, then with a cast one. In each round the
    // star's shadow is half transparent, the ellipse itself is, and the arrow and the triangle
    // have blurred shadows.
    for (int i = 0; i < 10; ++i) {
        CDrawRect &shape = sheet.shape(std::array{K::Rectangle, K::Star, K::Ellipse, K::Arrow, K::Triangle}[i % 5]);
        CShadowData shadow;
        shadow.style = i < 5 ? ShadowKind::Drop : ShadowKind::Cast;
        shadow.offsetX = shadow.offsetY = 30;
        shadow.blur = i % 5 >= 3 ? 40 : 0;
        shadow.transparency = i % 5 == 1 ? 50 : 0;
        shape.SetShadow(shadow);
        if (i % 5 == 2)
            shape.SetTransparency(50);
    }
    for (int i = 0; i < 5; ++i) {
        CDrawRect &shape = sheet.shape(std::array{K::Rectangle, K::Arrow, K::RightTriangle, K::Callout, K::Arrow}[i]);
        shape.SetAngle(i == 4 ? 270 : 25);
        shape.SetSlantX(i == 0 ? 0.4 : 0);
        if (i == 2)
            shape.Flip(Mirror::Horizontal);
        if (i == 4)
            shape.SetKindWord(quint16(ArrowDirection::Up));
        ShapeText text;
        text.text.AppendString(i == 4 ? u"上へ"_s : u"リビング 12.5帖"_s, {});
        text.SetHAlign(HAlign::Centre);
        text.vAlign = VAlign::Centre;
        shape.SetShapeText(text);
    }
    const auto poly = [&](K kind, std::vector<CPathDiagram::Point> points) {
        CDrawPoly &added = sheet.add(std::make_unique<CDrawPoly>(Rect(), nullptr, kind));
        added.SetPath(CPathDiagram(std::move(points)));
        // The points run from 0 to 100 whatever the cell, so the outline comes to its place only
        // here, once it has a path.
        added.MoveTo(sheet.nextCell());
        if (!added.IsOpenOutline())
            added.SetFillColor(QColor(0xFF, 0xE0, 0xB0));
    };
    poly(K::FreeOutline, {{0, 0, 6}, {90, 20, 2}, {60, 90, 2}, {10, 60, 3}});
    poly(K::OpenPolyline, {{0, 50, 15}, {20, 0, 15}, {50, 90, 15}, {80, 10, 15}, {100, 60, 15}});
    poly(K::Curve, {{0, 50, 6}, {0, 0, 4}, {100, 0, 4}, {100, 50, 4}, {100, 100, 4}, {0, 100, 4}, {0, 50, 5}});
    for (auto style : {CConnectObj::Style::Leader, CConnectObj::Style::Hook})
        sheet.add(std::make_unique<CConnectObj>(sheet.nextCell(), nullptr, style));
    return sheet;
}

void paint(const Sheet &sheet, QPaintDevice &device, double unitsToPixels, DrawContext::Purpose purpose)
{
    QPainter painter(&device);
    painter.setRenderHint(QPainter::Antialiasing);
    painter.scale(unitsToPixels, unitsToPixels);
    DrawContext context(painter, purpose);
    for (const auto &object : sheet.objects)
        object->Draw(context);
}

TEST(ShapeSheet, IsAllVectorsInPdf)
{
    const Sheet sheet = makeSheet();
    QBuffer pdf;
    pdf.open(QIODevice::WriteOnly);
    {
        // The inner block ends the writer before the buffer is read, so the checks see a finished
        // file.
        QPdfWriter writer(&pdf);
        writer.setPageSize(QPageSize(QPageSize::A3));
        writer.setPageOrientation(QPageLayout::Landscape);
        // Without margins the origin is the corner of the paper. Seven rows fit its 4200 by 2970
        // units: the last cells end at 60 + 9 * 420 + 300 = 4140 and 60 + 6 * 380 + 220 = 2560.
        writer.setPageMargins({});
        writer.setResolution(1200);
        paint(sheet, writer, 1200 / 254.0, DrawContext::Purpose::Export);
    }
    // Qt marks each embedded picture with these words, so a single object painted as pixels, a
    // blurred shadow for instance, is enough to fail.
    EXPECT_FALSE(pdf.data().contains("/Subtype /Image"));
    // A sheet that drew nothing would pass the check above; the size rules that out.
    EXPECT_GT(pdf.size(), 10000);

    const QString folder = qEnvironmentVariable("SHEET_DIR");
    if (folder.isEmpty())
        return;
    QFile file(QDir(folder).filePath(u"shapes.pdf"_s));
    ASSERT_TRUE(file.open(QIODevice::WriteOnly));
    file.write(pdf.data());
    // The same A3 sheet at half a pixel for each unit: 4200 by 2970 becomes 2100 by 1485.
    QImage image(2100, 1485, QImage::Format_RGB32);
    image.fill(Qt::white);
    paint(sheet, image, 0.5, DrawContext::Purpose::Screen);
    image.save(QDir(folder).filePath(u"shapes.png"_s));
}

} // namespace
