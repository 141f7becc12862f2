/*
 * Keeps the user's choices as plain fields and moves them between the stored settings, recorded
 * actions and the engine. Two visiting templates tie names to fields, and loading, saving,
 * comparing and taking over send their own lambda through them, so names and limits stand in one
 * place. Incoming values pass through the take overloads, which leave a field alone when the value
 * does not fit. Language, rulers, guides and recent files are handled by hand in Load and Save and
 * stay out of recorded actions.
 */
#include "retouch/commands/AppOptions.h"

#include "common/commands/Menus.h"
#include "platform/Settings.h"

using namespace Qt::StringLiterals;

namespace retouch {

namespace {

// Load and Save open the settings with this same text; with another one, Load would no longer look
// where earlier values were saved.
const QString product = u"Belcor/DRAVO_R/10.00"_s;

// Runs over every option with its name, to read or to write. Numbers come with their limits.
template <class Options, class Visit>
void visitOptions(Options &options, const Visit &visit)
{
    // The names are keys in the settings and parameter names in recorded actions, so a changed
    // spelling, even a corrected one, loses what was kept under the old one.
    visit(u"InterpolationMethod"_s, options.interpolation, 0, 2);
    visit(u"LengthUnit"_s, options.lengthUnit, 0, lengthUnitCount - 1);
    visit(u"PixelColorInfoType1"_s, options.colorInfo[0], 0, pixelColorInfoCount - 1);
    visit(u"PixelColorInfoType2"_s, options.colorInfo[1], 0, pixelColorInfoCount - 1);
    visit(u"TransparentBGStyle"_s, options.checkerStyle, 0, 1);
    visit(u"TransparentBGGridSize"_s, options.checkerSize, 0, 2);
    visit(u"TransparentBGColorStyle"_s, options.checkerColors, 0, 3);
    visit(u"MaskTransparency"_s, options.maskTransparency, 0, 100);
    visit(u"MaxThumbnailSize"_s, options.largestThumbnail, 1024, 5000);
    visit(u"PhisicalMemoryUsageRate"_s, options.memoryShare, 5, 100);
    visit(u"ReduceCacheLevel"_s, options.cacheLevels, 1, 10);
    visit(u"LastPageInsertPosition"_s, options.insertPosition, 0, 3);
    visit(u"GUILook"_s, options.look, 0, 8);
    visit(u"MouseCoordSnapState"_s, options.snaps, 0, 255);
    visit(u"ShowFirstOperation"_s, options.firstOperation);
    visit(u"NoHistogramCache"_s, options.exactHistogram);
    visit(u"ImageViewInterpolationType"_s, options.smoothEnlarged);
    visit(u"BrowseThumbViewSizeLimit"_s, options.limitThumbnails);
    visit(u"TransparentBGForeColor"_s, options.checkerFront);
    visit(u"TransparentBGBackColor"_s, options.checkerBack);
    visit(u"MaskColor"_s, options.maskColor);
    visit(u"GuideColor"_s, options.guideColor);
    visit(u"DefaultResolution"_s, options.defaultResolution, 1, 1e8);
}

// What was used last is no option: actions do not record it, or, as with colours, in their own way.
template <class Options, class Visit>
void visitLastUsed(Options &options, const Visit &visit)
{
    visit(u"PaintColor"_s, options.paint);
    visit(u"BackgroundColor"_s, options.background);
    visit(u"FDLastOpenDirectory"_s, options.openFolder);
    visit(u"FDLastSaveDirectory"_s, options.saveFolder);
    visit(u"FDLastSaveFileName"_s, options.saveName);
    visit(u"ThumbnailViewEnable"_s, options.filePreviews);
}

template <class T>
QVariant stored(const T &value)
{
    // A colour goes out as text such as #ff844a, without its alpha, and the colour overload of
    // take parses it back.
    if constexpr (std::is_same_v<T, QColor>)
        return value.name();
    else
        return value;
}

// A value stays as it is where nothing that fits is stored.
void take(const QVariant &stored, QColor &value)
{
    if (const QColor color(stored.toString()); color.isValid())
        value = color;
}
template <class T>
void take(const QVariant &stored, T &value)
{
    if (stored.isValid())
        value = stored.value<T>();
}
template <class Number>
void take(const QVariant &stored, Number &value, double low, double high)
{
    bool isNumber = false;
    // A number outside the limits is dropped, not clamped: a stored MaskTransparency of 120 leaves
    // a fresh object at 50. The check runs on the double before the cast, so a huge number cannot
    // overflow an int.
    if (const double number = stored.toDouble(&isNumber); isNumber && number >= low && number <= high)
        value = Number(number);
}

QList<engine::Param> paramsOf(const AppOptions &options)
{
    using engine::ParamType;
    QList<engine::Param> params;
    visitOptions(options, [&](const QString &name, const auto &option, auto...) {
        const QVariant value = stored(option);
        // Colours arrive here as strings. Ints and bools share the last branch, so true is
        // recorded as 1.
        if (value.typeId() == QMetaType::QString)
            params.append({name, ParamType::Text, value});
        else if (value.typeId() == QMetaType::Double)
            params.append({name, ParamType::Double, value});
        else
            params.append({name, ParamType::Int32, value.toInt()});
    });
    return params;
}

} // namespace

std::pair<QColor, QColor> CheckerColors(int style)
{
    // The clamp keeps the index inside the table. Style 3, the user's own, would get the pair of
    // style 2, so its colours must come from checkerFront and checkerBack instead.
    constexpr QRgb colors[][2] = {{0xffffff, 0xcccccc}, {0x999999, 0x666666}, {0x666666, 0x333333}};
    return {QColor(colors[std::clamp(style, 0, 2)][0]), QColor(colors[std::clamp(style, 0, 2)][1])};
}

void AppOptions::AddRecentFile(const QString &path)
{
    RememberFile(recentFiles, path, mostRecent);
}

void AppOptions::Load()
{
    const Settings settings(product);
    bool isNumber = false;
    // Without a stored 0 or 1 the language stays as it was, which in a fresh object means that the
    // user was not asked yet.
    const int chosen = settings.value(u"UILanguage"_s).toInt(&isNumber);
    if (isNumber && (chosen == 0 || chosen == 1))
        language = chosen ? Language::English : Language::Japanese;
    // The number of limits picks the overload of take: two for numbers, none for colours, texts
    // and switches.
    const auto read = [&](const QString &name, auto &value, auto... limits) {
        take(settings.value(name), value, limits...);
    };
    visitOptions(*this, read);
    visitLastUsed(*this, read);
    // A number other than 0 turns the rulers on, while the guides need exactly 1.
    rulers = settings.value(u"RulerVisible"_s, int(rulers)).toInt() != 0;
    guides = settings.value(u"GuideVisible"_s, int(guides)).toInt() == 1;
    recentFiles = settings.value(u"RecentFiles"_s).toStringList().mid(0, mostRecent);
}

void AppOptions::Save() const
{
    Settings settings(product);
    // An unset language is not written, so saving does not make it look as if the user had chosen
    // one.
    if (language)
        settings.setValue(u"UILanguage"_s, int(*language));
    const auto write = [&](const QString &name, const auto &value, auto...) { settings.setValue(name, stored(value)); };
    visitOptions(*this, write);
    visitLastUsed(*this, write);
    settings.setValue(u"RulerVisible"_s, int(rulers));
    settings.setValue(u"GuideVisible"_s, int(guides));
    settings.setValue(u"RecentFiles"_s, recentFiles);
}

engine::ParamSet AppOptions::ChangesFrom(const AppOptions &before) const
{
    engine::ParamSet changes{{}, paramsOf(*this)};
    // The earlier list is built once, in the capture. If look went from 5 to 7 and nothing else
    // changed, GUILook with 7 is what remains.
    changes.params.removeIf([old = paramsOf(before)](const engine::Param &param) { return old.contains(param); });
    return changes;
}

void AppOptions::Take(const engine::ParamSet &changes)
{
    // The same limits as in Load apply, so a recorded number out of range changes nothing.
    visitOptions(
        *this, [&](const QString &name, auto &value, auto... limits) { take(changes.value(name), value, limits...); });
}

void AppOptions::GiveTo(engine::EngineSettings &settings) const
{
    settings.defaultResolution = defaultResolution;
    settings.lengthUnit = lengthUnit;
    settings.guide = guideColor;
    settings.paint = paint;
    settings.background = background;
    // A plain background is a cell of 0; otherwise sizes 0, 1 and 2 give cells of 4, 8 and 16.
    settings.view.checkerCell = checkerStyle ? 4 << checkerSize : 0;
    settings.view.checker[0] = checkerFront;
    settings.view.checker[1] = checkerBack;
    settings.enlarged = smoothEnlarged ? engine::Interpolation::Smooth : engine::Interpolation::Pixels;
    settings.exactHistogram = exactHistogram;
    settings.view.maskColor = maskColor;
    // Transparency is turned into opacity and rounded: 0 gives 255, 50 gives 128, 100 gives 0.
    // This has to follow the line above, which replaces the whole colour with its alpha.
    settings.view.maskColor.setAlpha(int((100 - maskTransparency) * 255 / 100.0 + 0.5));
}

} // namespace retouch
