#pragma once

#include <QPainter>

#include <cmath>
#include <memory>

class CDrawImage;
class CVectText;
class FloorPlan;
class LineCrossManager;
class PicturesAhead;
struct CShadowData;
struct TextFrame;

// Takes over what a file keeps as more than lines and areas. What it refuses is drawn.
class ContentTarget
{
public:
    virtual ~ContentTarget() = default;
    virtual bool TakeText(const QPainter &painter, const CVectText &text, const TextFrame &frame) = 0;
    virtual bool TakePicture(const QPainter &painter, const CDrawImage &picture) = 0;
    virtual bool TakeShadow(const CShadowData &shadow) = 0; // of the next figure or picture
};

// Where and how a page is being painted. The painter's logical unit is 0.1 mm.
struct DrawContext
{
    // Slides: pages that other programs show. They have all that is there in a show, but nobody can turn a switch on.
    enum class Purpose { Screen, Show, Slides, Print, Export, Thumbnail };

    QPainter &painter;
    Purpose purpose = Purpose::Screen;
    bool fullQuality = true;    // off while the user scrolls or drags: pictures may be coarser
    double pictureFineness = 1; // pixels of a picture for one of the device, where that keeps pictures as they are

    ContentTarget *content = nullptr; // for exports to files with texts and pictures of their own
    PicturesAhead *ahead = nullptr;   // for many pages on paper

    std::shared_ptr<const LineCrossManager> crossings; // of the page's leader lines, once one was drawn
    std::shared_ptr<const FloorPlan> walls;            // of the page, once one was drawn

    explicit DrawContext(QPainter &target, Purpose why = Purpose::Screen) : painter(target), purpose(why) {}

    bool OnScreen() const { return purpose == Purpose::Screen; }
    bool Printing() const { return purpose == Purpose::Print; }
    bool InShow() const { return purpose == Purpose::Show; }
    bool ShowsUnprinted() const { return OnScreen() || InShow() || purpose == Purpose::Slides; }
    // Whether things are shown that only help while editing.
    bool ShowsAids() const { return purpose == Purpose::Screen; }
    // Empty fields are what a template is about: its small pictures show them, paper does not.
    bool ShowsEmptyFields() const { return purpose == Purpose::Screen || purpose == Purpose::Thumbnail; }
    // Device pixels along one board unit.
    double PixelsPerUnit() const { return std::sqrt(std::abs(painter.deviceTransform().determinant())); }
    double ThinnestLine() const { return OnScreen() ? 1 : 0; } // device pixels: finer ones would be pale
    double PicturePixelsPerUnit() const { return PixelsPerUnit() * pictureFineness; }
};

// Restores pen, brush, clip and transform when a drawing step ends.
class PainterState
{
public:
    explicit PainterState(QPainter &painter) : m_painter(painter) { painter.save(); }
    ~PainterState() { m_painter.restore(); }
    PainterState(const PainterState &) = delete;
    PainterState &operator=(const PainterState &) = delete;

private:
    QPainter &m_painter;
};
