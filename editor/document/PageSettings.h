#pragma once

#include "editor/drawobj/PageId.h"
#include "editor/drawobj/SerializeData.h"
#include "editor/drawobj/UsedFile.h"
#include "editor/image/ImageLayout.h"
#include "editor/show/SlideShowInfo.h"
#include "imaging/Gradation.h"

#include <QByteArray>
#include <QColor>
#include <QList>
#include <QSize>
#include <QString>
#include <QStringList>

#include <array>

class CArchive;

constexpr int LargestPaperSide = 10'000; // mm
constexpr bool IsPaperSize(QSize mm)
{
    return !mm.isEmpty() && mm.width() <= LargestPaperSide && mm.height() <= LargestPaperSide;
}

enum class PageBackground { Colour = 0, Image = 1, None = 2, Gradation = 3 };
enum class BackgroundImageMode { Tiled = 0, Stretched = 1, Centred = 2 };
enum class GridStyle { Points = 0, DottedLines = 1, Lines = 2, LinesWithHalves = 3 };
enum class PageKind { Normal, Cover, Master };

// The grid of a page. Spacings and widths are mm.
struct PageGrid
{
    bool shown = true;
    bool printed = false;
    GridStyle style = GridStyle::Points;
    QColor color = QColor(191, 191, 191);
    QColor divisionColor = QColor(191, 191, 191);
    double spacingX = 9.1, spacingY = 9.1;
    double divisionWidth = 0.1, lineWidth = 0.5;

    void Serialize(CArchive &ar);
    bool operator==(const PageGrid &) const = default;
};

// What lies behind a page's objects.
struct BACKPROPEX
{
    PageBackground kind = PageBackground::None;
    bool gradationOn = false;
    CGradationInfo gradation{GradationKind::LeftToRight, Qt::white, Qt::white};

    bool operator==(const BACKPROPEX &) const = default;
};

// Paper and background of a page: what new pages take over from others.
struct BACKINFO
{
    int paperKind = 8;        // A3
    int orientation = 1;      // 0 upright, 1 landscape
    QSize paper = {420, 297}; // mm, as the page lies
    QString paperName = QStringLiteral("A3");
    int resolution = 300; // dpi of the board's pictures
    QString printerName, secondPrinterText;
    QColor color = Qt::white;
    PageGrid grid;
    QByteArray image; // packed DIB, or the JPEG file of a photograph; empty = none
    BackgroundImageMode imageMode = BackgroundImageMode::Stretched;
    int imageWord = 0; // carried
    BACKPROPEX back;

    // The size tells how the paper lies, whatever the flag beside it says.
    bool IsLandscape() const
    {
        return paper.width() == paper.height() ? orientation == 1 : paper.width() > paper.height();
    }
    void Turn(bool landscape)
    {
        if (landscape != IsLandscape())
            paper.transpose();
        orientation = landscape ? 1 : 0;
    }
    bool operator==(const BACKINFO &) const = default;
};

// A guide line that the user pulled out of a ruler.
struct GuideLine
{
    bool vertical = false;
    QPoint position; // 0.1 mm; only the co-ordinate across the line counts
    bool locked = false;

    bool operator==(const GuideLine &) const = default;
};

// Everything about a page except its objects: a value, cheap to copy, so that pages can be
// copied, compared and undone by assignment.
struct PageSettings
{
    QString name;
    BACKINFO back;
    PageKind kind = PageKind::Normal;
    PageId masterPage = PageId::None; // lies behind this one
    bool printed = true;              // takes part in printing; with slidePage also in the show
    CSlideShowInfo slide;
    QList<GuideLine> guides;
    bool rulersShown = true, guidesShown = true;
    QPoint gridOffset;                      // 0.1 mm
    quint32 productDisplay = 0;             // which caption items the page's equipment frames show
    QList<int> frameOrder;                  // object ids of the products, as the user sorted them
    QList<QList<quint16>> exclusiveButtons; // groups of buttons of which one at a time is pressed
    std::array<QString, 9> folders;         // image, parts, CAD, drawing, automatic, unused, database, building, text
    ImageLayoutSettings imageLayout;        // of linked plans
    QByteArray imageOrder;                  // text that orders pictures from the partner service
    CSerializeDataList extra;               // blocks of the stored page that nothing here knows
    std::array<QPoint, 2> carriedPairs{QPoint(10, 15), QPoint(10, 15)};
    quint16 carriedWord = 1;

    void VisitFiles(const FileVisitor &visit);
    bool operator==(const PageSettings &) const = default;
};

// The pages that the slide show runs through, from this one to that one; None: from the first, to the last.
struct SlideRange
{
    PageId first = PageId::None, last = PageId::None;

    bool operator==(const SlideRange &) const = default;
};
