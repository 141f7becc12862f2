/*
 * Registers the effect classes with the archive and holds their longer Serialize methods, which
 * both load and store. Since the same calls run in both directions, their order is the file
 * format: a field that is moved or dropped shifts what follows it. Storing writes the newest
 * layout. Where layouts differ, loading looks at ar.Version() and skips fields that older files
 * lack, which keep their defaults, or converts old units.
 */
#include "imaging/effects/Effects.h"

#include "platform/ColorRef.h"

namespace effects {

namespace {

template <class... Classes>
struct Registration
{
    // The fold builds one temporary ArchiveClass per class, from left to right, while static
    // objects are set up. A new effect class needs its place in the list below to be found by its
    // stored name.
    Registration() { (ArchiveClass<Classes>(Classes::className), ...); }
};
const ArchiveClass<CEffect> base("CEffect");
const Registration<CConvertColor, CGrayscale, CBrightnessContrast, CBrightness, CContrast, CHsb, CRgb, CSepia,
                   CMonotone, CDim, CUnderlay, CUnderlayOld, CRecollect, CPictorial, CNoise, CSharpen, CEdge,
                   CPhotoFrame, CComlay, CIllust, CPers, CWPers, CHandWritting, CPlan, CWPlan, CPlan2, CWPlan2>
    registration;

// Up to this version some values were stored finer than now.
constexpr int lastFineVersion = 528;

template <class... Fields>
void coarsen(CArchive &ar, int divisor, Fields &...fields)
{
    // Integer division drops the remainder towards zero: 25 from version 528 becomes 2 with a
    // divisor of 10. Only loading divides, or saving would shrink the values again.
    if (ar.IsLoading() && ar.Version() <= lastFineVersion)
        ((fields /= divisor), ...);
}

void planLines(CArchive &ar, PlanLines &lines)
{
    numbers(ar, lines.overallWobble, lines.wallWobble, lines.crossLevel, lines.crossText, lines.lineColor,
            lines.evenSides, lines.wallSwitch, lines.boldAll, lines.boldWalls);
}

} // namespace

void CBrightnessContrast::Serialize(CArchive &ar)
{
    numbers(ar, brightness, contrast);
    coarsen(ar, 10, brightness, contrast);
}

void CHsb::Serialize(CArchive &ar)
{
    numbers(ar, hue, saturation, brightness);
    coarsen(ar, 2, hue);
    coarsen(ar, 10, saturation, brightness);
}

void CDim::Serialize(CArchive &ar)
{
    numbers(ar, style, level, size);
    ar.Field(file);
}

void CUnderlay::Serialize(CArchive &ar)
{
    // A level of 1000 from version 528 loads as 100, the default here. CDim still counts in
    // thousandths and is not divided.
    numbers(ar, style, level, size);
    coarsen(ar, 10, level, size);
    ar.Field(file);
}

void CUnderlayOld::Serialize(CArchive &ar)
{
    numbers(ar, style, level, size);
    ar.Blob(texture);
}

void CUnderlayOld::ReadSized(CArchive &ar, int byteCount)
{
    numbers(ar, style, level, size);
    texture = ar.ReadBytes(byteCount);
}

void CPictorial::Serialize(CArchive &ar)
{
    numbers(ar, sharpness, level, brightness, contrast);
    // Version 499 ends after four numbers, 500 adds the place, 505 the file.
    if (ar.IsStoring() || ar.Version() >= 500)
        numbers(ar, x, y);
    if (ar.IsStoring() || ar.Version() >= 505)
        ar.Field(file);
}

void CPhotoFrame::Serialize(CArchive &ar)
{
    ar.Field(frameFile);
    numbers(ar, fillType);
    ar.Field<quint32>(fillColor).Field<qint32>(gradation.kind);
    for (QColor *color : {&gradation.color1, &gradation.color2}) {
        quint32 stored = toColorRef(*color);
        ar.Field<quint32>(stored);
        // The archive only fills the local number, so loading has to turn it back into the QColor.
        if (ar.IsLoading())
            *color = fromColorRef(stored);
    }
    numbers(ar, gradation.midPoint);
    ar.Field(patternFile).Field<quint32>(patternColor1).Field<quint32>(patternColor2).Field(textureFile);
    numbers(ar, x, y, width, height, transparency);
}

void CComlay::Serialize(CArchive &ar)
{
    ar.Field(file).Field(secondFile);
    numbers(ar, mirrored);
    for (int &value : values)
        numbers(ar, value);
    numbers(ar, red, green, blue);
}

void CIllust::Serialize(CArchive &ar)
{
    numbers(ar, distortion, lineColor, lineWidth, noise, margin, spread, posterization, transparency, saturation,
            contrast);
}

void CPers::Serialize(CArchive &ar)
{
    numbers(ar, distortion, strength, lineWidth, noise, margin, lineColor, strokeLength, strokeWidth, direction, color,
            contrast);
}

void CWPers::Serialize(CArchive &ar)
{
    numbers(ar, distortion, strength, noise, margin, lineColor, spread, posterization, transparency, saturation,
            contrast);
    if (ar.IsStoring())
        return;
    // Out of range means 0, not the nearest limit: a lineColor of 11 becomes 0, while 10 stays.
    const auto hold = [](int &value, int most) { value = value >= 0 && value <= most ? value : 0; };
    hold(distortion, 4);
    hold(strength, 4);
    hold(noise, 9);
    hold(margin, 4);
    hold(lineColor, 10);
    hold(spread, 2);
    hold(posterization, 9);
    hold(transparency, 3);
    hold(saturation, 3);
    hold(contrast, 4);
}

void CHandWritting::Serialize(CArchive &ar)
{
    const bool all = ar.IsStoring();
    int oldBold = 0, unused = 0;
    // The third number matters only up to version 528. It is still written, as 0, to keep the
    // places of those behind it.
    numbers(ar, lines.evenSides, lines.crossLevel, oldBold, blur, spread, antiAlias, lines.wallSwitch,
            lines.overallWobble, lines.wallWobble, rough);
    if (all || ar.Version() >= 506)
        numbers(ar, unused, mode, saturation);
    if (all || ar.Version() >= 509)
        numbers(ar, lines.crossText);
    if (all || ar.Version() > lastFineVersion) {
        // Newer files hold wallSwitch twice, and this later one wins on loading.
        numbers(ar, lines.lineColor, lines.wallSwitch, lines.boldAll, lines.boldWalls);
    } else {
        // The old number packs two switches: 1 is walls, 2 is all, 3 is both.
        lines.boldWalls |= oldBold == 1 || oldBold == 3;
        lines.boldAll |= oldBold == 2 || oldBold == 3;
    }
}

void CPlan2::Serialize(CArchive &ar)
{
    numbers(ar, strokeLength, accuracy, chroma, contrast, antiAlias);
    planLines(ar, lines);
}

void CWPlan2::Serialize(CArchive &ar)
{
    numbers(ar, marginWidth, marginDirection, posterization, saturation, antiAlias);
    planLines(ar, lines);
}

} // namespace effects
