#include "retouch/commands/AppOptions.h"

#include "common/commands/Menus.h"
#include "platform/Settings.h"

using namespace Qt::StringLiterals;

namespace retouch {

namespace {

const QString product = u"Belcor/DRAVO_R/10.00"_s;

// Runs over every value with its name, to read or to write.
template <class Options, class Visit>
void visitValues(Options &options, const Visit &visit)
{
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
}

template <class Options, class Visit>
void visitSwitches(Options &options, const Visit &visit)
{
    visit(u"ShowFirstOperation"_s, options.firstOperation);
    visit(u"NoHistogramCache"_s, options.exactHistogram);
    visit(u"ImageViewInterpolationType"_s, options.smoothEnlarged);
    visit(u"BrowseThumbViewSizeLimit"_s, options.limitThumbnails);
}

template <class Options, class Visit>
void visitColors(Options &options, const Visit &visit)
{
    visit(u"TransparentBGForeColor"_s, options.checkerFront);
    visit(u"TransparentBGBackColor"_s, options.checkerBack);
    visit(u"MaskColor"_s, options.maskColor);
    visit(u"GuideColor"_s, options.guideColor);
}

// What the user paints with is no option: actions record its changes by themselves.
template <class Options, class Visit>
void visitPaint(Options &options, const Visit &visit)
{
    visit(u"PaintColor"_s, options.paint);
    visit(u"BackgroundColor"_s, options.background);
}

template <class Options, class Visit>
void visitTexts(Options &options, const Visit &visit)
{
    visit(u"FDLastOpenDirectory"_s, options.openFolder);
    visit(u"FDLastSaveDirectory"_s, options.saveFolder);
    visit(u"FDLastSaveFileName"_s, options.saveName);
}

} // namespace

std::pair<QColor, QColor> CheckerColors(int style)
{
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
    const int chosen = settings.value(u"UILanguage"_s).toInt(&isNumber);
    if (isNumber && (chosen == 0 || chosen == 1))
        language = chosen ? Language::English : Language::Japanese;
    visitValues(*this, [&](const QString &name, int &value, int low, int high) {
        bool fits = false;
        if (const int stored = settings.value(name).toInt(&fits); fits && stored >= low && stored <= high)
            value = stored;
    });
    visitSwitches(*this, [&](const QString &name, bool &value) { value = settings.value(name, value).toBool(); });
    const auto readColor = [&](const QString &name, QColor &value) {
        if (const QColor stored(settings.value(name).toString()); stored.isValid())
            value = stored;
    };
    visitColors(*this, readColor);
    visitPaint(*this, readColor);
    visitTexts(*this, [&](const QString &name, QString &value) { value = settings.value(name).toString(); });
    rulers = settings.value(u"RulerVisible"_s, int(rulers)).toInt() != 0;
    guides = settings.value(u"GuideVisible"_s, int(guides)).toInt() == 1;
    filePreviews = settings.value(u"ThumbnailViewEnable"_s, filePreviews).toBool();
    if (const double stored = settings.value(u"DefaultResolution"_s).toDouble(); stored >= 1 && stored < 1e8)
        defaultResolution = stored;
    recentFiles = settings.value(u"RecentFiles"_s).toStringList().mid(0, mostRecent);
}

void AppOptions::Save() const
{
    Settings settings(product);
    if (language)
        settings.setValue(u"UILanguage"_s, int(*language));
    visitValues(*this, [&](const QString &name, int value, int, int) { settings.setValue(name, value); });
    visitSwitches(*this, [&](const QString &name, bool value) { settings.setValue(name, value); });
    const auto writeColor = [&](const QString &name, const QColor &value) { settings.setValue(name, value.name()); };
    visitColors(*this, writeColor);
    visitPaint(*this, writeColor);
    visitTexts(*this, [&](const QString &name, const QString &value) { settings.setValue(name, value); });
    settings.setValue(u"RulerVisible"_s, int(rulers));
    settings.setValue(u"GuideVisible"_s, int(guides));
    settings.setValue(u"ThumbnailViewEnable"_s, filePreviews);
    settings.setValue(u"DefaultResolution"_s, defaultResolution);
    settings.setValue(u"RecentFiles"_s, recentFiles);
}

engine::ParamSet AppOptions::ChangesFrom(const AppOptions &before) const
{
    using engine::ParamType;
    QHash<QString, QVariant> old;
    const auto remember = [&](const QString &name, const auto &value, auto...) { old[name] = QVariant(value); };
    visitValues(before, remember);
    visitSwitches(before, remember);
    visitColors(before, remember);
    engine::ParamSet changes;
    const auto compare = [&](const QString &name, const auto &value, auto...) {
        if (old[name] == QVariant(value))
            return;
        const QVariant now(value);
        changes.params += now.typeId() == QMetaType::QColor
                              ? engine::Param{name, ParamType::Text, now.value<QColor>().name()}
                              : engine::Param{name, ParamType::Int32, now.toInt()};
    };
    visitValues(*this, compare);
    visitSwitches(*this, compare);
    visitColors(*this, compare);
    if (defaultResolution != before.defaultResolution)
        changes.params += engine::Param{u"DefaultResolution"_s, ParamType::Double, defaultResolution};
    return changes;
}

void AppOptions::Take(const engine::ParamSet &changes)
{
    QHash<QString, QVariant> given;
    for (const engine::Param &param : changes.params)
        given[param.name] = param.value;
    visitValues(*this, [&](const QString &name, int &value, int low, int high) {
        if (const int now = given.value(name, value).toInt(); now >= low && now <= high)
            value = now;
    });
    visitSwitches(*this, [&](const QString &name, bool &value) { value = given.value(name, value).toBool(); });
    visitColors(*this, [&](const QString &name, QColor &value) {
        if (const QColor now(given.value(name).toString()); now.isValid())
            value = now;
    });
    if (const double now = given.value(u"DefaultResolution"_s).toDouble(); now >= 1 && now < 1e8)
        defaultResolution = now;
}

void AppOptions::GiveTo(engine::EngineSettings &settings) const
{
    settings.defaultResolution = defaultResolution;
    settings.lengthUnit = lengthUnit;
    settings.guide = guideColor;
    settings.paint = paint;
    settings.background = background;
    settings.view.checkerCell = checkerStyle ? 4 << checkerSize : 0;
    settings.view.checker[0] = checkerFront;
    settings.view.checker[1] = checkerBack;
    settings.enlarged = smoothEnlarged ? engine::Interpolation::Smooth : engine::Interpolation::Pixels;
    settings.exactHistogram = exactHistogram;
    settings.view.maskColor = maskColor;
    settings.view.maskColor.setAlpha(int((100 - maskTransparency) * 255 / 100.0 + 0.5));
}

} // namespace retouch
