/*
 * Gives a new CProfileInfo its values: the constructor sets the look of objects, captions, frames
 * and arrows in code, with plainStyle() as the base for styles, then runs the normal reading over
 * an empty profile so that derived values are worked out. Load() starts from this state, so a key
 * that a settings text lacks ends up with the value from here. Colours come in two byte orders:
 * quint32 values are 0x00BBGGRR, the lists for colorsFrom() 0xRRGGBB.
 */
#include "editor/document/ProfileInfo.h"
#include "editor/frames/Captions.h"

// What new objects look like before anybody has chosen something.

using namespace Qt::StringLiterals;

namespace {

// Line widths are held in points, at 0.3514 mm to a point: 0.5 / 0.3514 = 1.42288.
constexpr double halfMillimetre = 1.4228799089356858; // points
constexpr double quarterMillimetre = 0.7114399544678429;
constexpr double oneMillimetre = 2.8457598178713717;
constexpr quint32 grey = 0xBFBFBF;

QList<QColor> colorsFrom(std::initializer_list<QRgb> known)
{
    QList<QColor> colors;
    for (const QRgb color : known)
        colors.append(QColor(color));
    // Both lists get 20 entries this way, a length that colorList() keeps but doesn't make: 7
    // given colours are followed by 13 greys, 18 by two.
    while (colors.size() < 20)
        colors.append(QColor(192, 192, 192));
    return colors;
}

// Sets the fill's switch and its kind together, as fillFromSwitch() does after reading.
ObjectStyle plainStyle(bool line, bool fill, quint32 fillColor = grey)
{
    ObjectStyle s;
    s.lineOn = line;
    s.lineWidth = halfMillimetre;
    s.fillOn = fill;
    s.brush.color = fillColor;
    s.fillKind = fill ? FillKind::Solid : FillKind::None;
    return s;
}

// The name and the quantity stand out, the part number steps back.
CaptionStyle captionStyle(CaptionLine line)
{
    // Red is the lowest byte here: 0x2B82D9 is the orange that equipmentColors writes as 0xD9822B.
    constexpr quint32 soft = 0x75665A, accent = 0x2B82D9;
    const bool quantity = line == CaptionLine::Other, name = line == CaptionLine::Name;
    CaptionStyle caption;
    caption.box = plainStyle(false, false);
    TextStyleSet &text = caption.text;
    text.style.font.face = u"ＭＳ Ｐゴシック"_s;
    // Only the size in points is set; the font's height follows when the constructor calls Read().
    text.style.pointSize = name ? 13 : quantity ? 12 : 11;
    text.style.font.weight = name || quantity ? 700 : 0;
    text.style.color = quantity ? accent : line == CaptionLine::PartNumber ? soft : 0;
    // No margins, where a TextStyleSet starts with 2.5 mm on each side.
    text.margins = {};
    return caption;
}

} // namespace

CProfileInfo::CProfileInfo()
{
    for (size_t i = 0; i < objects.size(); ++i) {
        const auto kind = DefaultsOf(i);
        // Shapes, art texts and balloons get line and fill, a line its line only, the other kinds
        // neither.
        const bool solid = kind == DefaultsOf::Shape || kind == DefaultsOf::ArtText || kind == DefaultsOf::Balloon;
        objects[kind] = plainStyle(solid || kind == DefaultsOf::Line, solid, kind == DefaultsOf::ArtText ? 0 : grey);
    }
    texts[TextDefaultsOf::Balloon].fitMode = 1;
    texts[TextDefaultsOf::Vertical].hAlign = texts[TextDefaultsOf::Vertical].style.hAlign = 2; // reading begins there
    artText.pointSize = 20;
    for (size_t i = 0; i < captions.size(); ++i)
        captions.at(i) = equipmentCaptions.at(i) = captionStyle(CaptionLine(i));
    ole = plainStyle(false, false);

    favouriteFrame.style = plainStyle(false, true);
    equipmentFrame.style = plainStyle(false, true, 0x4080FF);
    equipmentFrame.style.pen.color = 0x4080FF;
    equipmentFrame.leader.angle = 90;
    textFrame.style = plainStyle(false, false);
    textFrame.style.pen.color = 0x7F7F7F;
    textFrame.style.startEnd.width = 500;
    textFrame.style.startEnd.kind = LineEnd::Round;
    textFrame.width = 70;
    textFrame.height = 79;
    textFrame.leader.angle = 90;
    textFrame.leader.kind = 1;
    groupFrame.style = plainStyle(false, false);
    groupFrame.style.pen.color = 0x7F7F7F;
    groupFrame.style.lineWidth = oneMillimetre;
    groupFrame.leader.angle = 90;
    groupFrame.leader.kind = 1;
    groupFrame.leader.cornerRadius = 5;
    for (FrameDefaults *f : {&favouriteFrame, &equipmentFrame, &textFrame, &groupFrame})
        f->style.shadow.blur = 50;
    for (FrameDefaults *f : {&favouriteFrame, &equipmentFrame}) {
        f->width = f->height = 60;
        // 0.45 mm in points, about 1.28.
        f->leader.width = 0.45 / 0.3514;
        f->leader.pen.color = 0x2B82D9;
        f->leader.angle = 90;
        f->leader.kind = 2;
        f->leader.cornerRadius = 3;
    }
    constexpr quint32 nameNumberPriceAndQuantity = 0x27;
    favouriteDisplay = nameNumberPriceAndQuantity | relatedPicturesBit;
    equipmentDisplay = 0x80000000 | favouriteDisplay;
    partCaptionPosition = equipmentCaptionPosition = 0;
    pictureGap = equipmentPictureGap = 2.2;
    favouriteCaption = plainStyle(false, false);
    frameColors = colorsFrom({0x00FF00, 0xFF0000, 0x0000FF, 0x00FFFF, 0x000000, 0xFF00FF, 0xFF7F00});
    markId = EquipMark::GetMarkIndex(5, 0); // numbers
    equipmentColors = colorsFrom({0xD9822B, 0xE70020, 0xB81B22, 0xF29700, 0xFCC601, 0xBE8917, 0x8FC320, 0x40B160,
                                  0x315B35, 0x1A466F, 0x00A1E9, 0x73819E, 0xFADBD9, 0xD4E5EF, 0xFEE9A6, 0xFCD7A2,
                                  0xFCE5D7, 0xD6D8A7});

    measureStyle = plainStyle(true, false);
    measureStyle.lineWidth = quarterMillimetre;
    flowLine = plainStyle(true, false);
    flowLine.pen.color = 0xFF7F7F;
    // 0.75 mm in points.
    flowLine.lineWidth = 2.1343198634035287;
    flowLine.transparency = 50;
    airVolume.style.pointSize = 8;
    airVolume.margins = {};
    const struct
    {
        int width, height;
        quint32 color;
    } winds[] = {{10, 5, 0xFF7F7F}, {8, 4, 0xFF7F7F}, {6, 3, 0xFF7F7F}, {4, 2, 0xFF7F7F}, {6, 6, 0x007F00}};
    // The table follows the order of WindArrowSize, the square one being Void.
    for (size_t i = 0; i < windArrows.size(); ++i) {
        WindArrowDefaults &wind = windArrows.at(i);
        wind.width = winds[i].width;
        wind.height = winds[i].height;
        wind.style = plainStyle(true, true, winds[i].color);
        wind.style.lineWidth = quarterMillimetre;
        // plainStyle() has just set Solid, so the gradation has to come after it. color1 stays
        // white, color2 takes the arrow's colour.
        wind.style.fillKind = FillKind::Gradation;
        wind.color2 = winds[i].color;
    }

    // What follows from these values, as the heights of fonts, follows as after reading a file without any key.
    Read(CProfile());
    // Reading an empty profile has just switched this off, as the key for the grid on all pages
    // was missing. So it has to be set after Read().
    gridPageFlag = true;
}
