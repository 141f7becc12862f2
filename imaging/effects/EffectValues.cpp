/*
 * Translates between effects and the named values of dialogs and presets, and decides which
 * effects a new one replaces. The overloads of each list a class's fields under their keys, and
 * Reader and Writer run over the same list in opposite directions. The table rows ties a
 * FilterType to these functions; valuesOf, makeEffect, typeOf and replaces search it. Photo frames
 * go through frameValues and makeFrame instead, because their fills and sizes need converting. put
 * then sets a finished effect into a picture's list.
 */
#include "imaging/effects/EffectValues.h"

#include "imaging/effects/Effects.h"
#include "platform/ColorRef.h"

#include <algorithm>
#include <climits>

using namespace Qt::StringLiterals;

namespace effects {

namespace {

// What a dialog calls each field. Some effects keep their values finer than dialogs show them.
struct Reader
{
    QVariantMap &values;
    void operator()(const char16_t *key, const int &field, int finer = 1) const
    {
        // Division drops the remainder: a stored 255 with finer 10 shows as 25, and writing that
        // back stores 250.
        values[QString::fromUtf16(key)] = field / finer;
    }
    void operator()(const char16_t *key, const QString &field) const { values[QString::fromUtf16(key)] = field; }
};
struct Writer
{
    const QVariantMap &values;
    void operator()(const char16_t *key, int &field, int finer = 1) const
    {
        // A key that is absent leaves the field alone. The value is clamped before it is
        // multiplied, so that the product fits an int: with finer 10 it ends at 214748364.
        if (const auto value = values.constFind(QString::fromUtf16(key)); value != values.cend())
            field = std::clamp(value->toInt(), INT_MIN / finer, INT_MAX / finer) * finer;
    }
    void operator()(const char16_t *key, QString &field) const
    {
        if (const auto value = values.constFind(QString::fromUtf16(key)); value != values.cend())
            field = value->toString();
    }
};

// These lists tie a field to its key for both directions, so a field added here is read and
// written alike. The effect is not const because Writer assigns to it.
void each(CBrightnessContrast &e, const auto &v)
{
    v(u"sl_brightness", e.brightness);
    v(u"sl_contrast", e.contrast);
}
void each(CHsb &e, const auto &v)
{
    v(u"sl_h", e.hue);
    v(u"sl_s", e.saturation);
    v(u"sl_b", e.brightness);
}
void each(CRgb &e, const auto &v)
{
    v(u"sl_r", e.red);
    v(u"sl_g", e.green);
    v(u"sl_b", e.blue);
}
void each(CSepia &e, const auto &v)
{
    v(u"sl_color", e.color);
}
void each(CMonotone &e, const auto &v)
{
    v(u"rd_color", e.hueChoice);
    v(u"sl_color", e.color);
}
void each(CSharpen &e, const auto &v)
{
    v(u"sl_Sharp", e.amount);
}
void each(CRecollect &e, const auto &v)
{
    // The dialog shows a tenth of what is stored: 35 there is 350 here, which CRecollect::Apply
    // turns into 0.35.
    v(u"sl_level", e.level, 10);
}
void each(CUnderlay &e, const auto &v)
{
    v(u"ra_stale", e.style);
    // No factor: what a dialog gives is in hundredths, which is how CUnderlay::Apply reads values
    // up to 100. Larger ones on a soft frame are thousandths and are shown as they are stored.
    v(u"ed_size", e.size);
    v(u"ed_level", e.level);
    v(u"st_bifilename", e.file);
}
void each(CPictorial &e, const auto &v)
{
    v(u"ed_positionx", e.x);
    v(u"ed_positiony", e.y);
    v(u"ed_sharp", e.sharpness, 10);
    v(u"ed_level", e.level, 10);
    v(u"ed_bright", e.brightness, 10);
    v(u"ed_contrast", e.contrast, 10);
    v(u"st_bifilename", e.file);
}
void each(CComlay &e, const auto &v)
{
    v(u"FrontStyleName", e.file);
    v(u"FrontChek", e.mirrored);
    // Thousandths of the photograph; all 0 is the place that a picture takes by itself.
    v(u"FrontWidth", e.values[0]);
    v(u"FrontFloderIndex", e.values[1]);
    v(u"FrontThumbIndex", e.values[2]);
    v(u"FrontBottom", e.values[3]);
    v(u"FrontLeft", e.values[4]);
}
void each(CIllust &e, const auto &v)
{
    v(u"sl_distortion", e.distortion);
    v(u"sl_line_color", e.lineColor);
    v(u"sl_line_width", e.lineWidth);
    v(u"sl_noize", e.noise);
    v(u"sl_margin_width", e.margin);
    v(u"ch_spread", e.spread);
    v(u"sl_postarization", e.posterization);
    v(u"sl_opacity", e.transparency);
    v(u"sl_saturation", e.saturation);
    v(u"sl_contrast", e.contrast);
}
void each(CPers &e, const auto &v)
{
    v(u"sl_distortion", e.distortion);
    v(u"sl_strength", e.strength);
    v(u"sl_width", e.lineWidth);
    v(u"sl_noize", e.noise);
    v(u"sl_margin_width", e.margin);
    v(u"sl_line_color", e.lineColor);
    v(u"sl_stroke_length", e.strokeLength);
    v(u"sl_stroke_width", e.strokeWidth);
    v(u"sl_stroke_direction", e.direction);
    v(u"sl_color", e.color);
    v(u"sl_contrast", e.contrast);
}
void each(CWPers &e, const auto &v)
{
    v(u"sl_distortion", e.distortion);
    v(u"sl_strength", e.strength);
    v(u"sl_noize", e.noise);
    v(u"sl_margin_width", e.margin);
    v(u"ch_spread", e.spread);
    v(u"sl_postarization", e.posterization);
    v(u"sl_opacity", e.transparency);
    v(u"sl_saturation", e.saturation);
    v(u"sl_contrast", e.contrast);
}
// Shared by the plan effects below, which use the same map, so their own keys must differ from
// these: sl_blur in CHandWritting is not sl_blur_all.
void each(PlanLines &lines, const auto &v)
{
    v(u"sl_blur_all", lines.overallWobble);
    v(u"sl_blur_wall", lines.wallWobble);
    v(u"sl_cross_level", lines.crossLevel);
    v(u"sl_cross_text", lines.crossText);
    v(u"sl_line_color", lines.lineColor);
    v(u"ch_blur_ave", lines.evenSides);
    v(u"ch_blur_wall", lines.wallSwitch);
    v(u"ch_bold_all", lines.boldAll);
    v(u"ch_bold_wall", lines.boldWalls);
}
void each(CHandWritting &e, const auto &v)
{
    v(u"sl_blur", e.blur);
    v(u"sl_saturation", e.saturation);
    v(u"ch_spread", e.spread);
    v(u"ch_antialias", e.antiAlias);
    v(u"ch_rough", e.rough);
    each(e.lines, v);
}
void each(CWPlan &e, const auto &v)
{
    v(u"sl_opacity", e.mode);
    v(u"sl_saturation", e.saturation);
    v(u"ch_antialias", e.antiAlias);
    each(e.lines, v);
}
void each(CPlan2 &e, const auto &v)
{
    v(u"sl_stroke_length", e.strokeLength);
    v(u"sl_stroke_accuracy", e.accuracy);
    v(u"sl_chroma", e.chroma);
    v(u"sl_contrast", e.contrast);
    v(u"ch_antialias", e.antiAlias);
    each(e.lines, v);
}
void each(CWPlan2 &e, const auto &v)
{
    v(u"sl_margin_width", e.marginWidth);
    v(u"sl_margin_direction", e.marginDirection);
    v(u"sl_postarization", e.posterization);
    v(u"sl_saturation", e.saturation);
    v(u"ch_antialias", e.antiAlias);
    each(e.lines, v);
}

// ---- Photo frames. Their files hold the kinds of fills as bits and the place in pixels.
constexpr int fillBits[] = {2, 4, 8, 16};

int styleTypeOf(const QString &file)
{
    // The numbers index the folders in makeFrame; the list in CPhotoFrame::Pictures has design and
    // solid the other way round.
    const QStringList folders = QString(file).replace(u'\\', u'/').toLower().split(u'/');
    return folders.contains(u"solid"_s) ? 2 : folders.contains(u"design"_s) ? 3 : 1;
}

QVariantMap frameValues(const CPhotoFrame &frame, QSize source)
{
    // The position of the bit in fillBits is the dialog's number: fillType 8 gives 2. A fillType
    // of 1 is not among them and is reported as 0 with white; makeFrame turns that into 2 with
    // white, which paints the same colour.
    const int *const fill = std::find(std::begin(fillBits), std::end(fillBits), frame.fillType);
    const bool white = fill == std::end(fillBits);
    const bool all = frame.width <= 0 || frame.height <= 0;
    // Thousandths of the source: 500 of 2000 pixels is 250. If either side of the frame has no
    // size it covers everything, so both are 1000.
    const auto share = [all](int part, int whole) { return all || whole <= 0 ? 1000 : qRound(part * 1000.0 / whole); };
    return {
        {u"style_type"_s, styleTypeOf(frame.frameFile)},
        {u"style_name"_s, frame.frameFile},
        {u"fill_type"_s, white ? 0 : int(fill - fillBits)},
        {u"fill_color"_s, white ? 0xffffff : int(frame.fillColor)},
        {u"fill_gradation_style"_s, int(frame.gradation.kind)},
        {u"fill_gradation_color_begin"_s, int(toColorRef(frame.gradation.color1))},
        {u"fill_gradation_color_end"_s, int(toColorRef(frame.gradation.color2))},
        {u"fill_gradation_middle"_s, frame.gradation.midPoint},
        {u"fill_pattern_file_name"_s, frame.patternFile},
        {u"fill_pattern_color_fore"_s, int(frame.patternColor1)},
        {u"fill_pattern_color_back"_s, int(frame.patternColor2)},
        {u"fill_texture_file_name"_s, frame.textureFile},
        {u"ed_SizePositionX"_s, frame.x},
        {u"ed_SizePositionY"_s, frame.y},
        {u"ed_SizeImageW"_s, share(frame.width, source.width())},
        {u"ed_SizeImageH"_s, share(frame.height, source.height())},
        {u"sl_SizeTrasnsparent"_s, frame.transparency},
    };
}

std::unique_ptr<CEffect> makeFrame(const QVariantMap &values, QSize source)
{
    auto frame = std::make_unique<CPhotoFrame>();
    const auto number = [&](const QString &key, int otherwise) { return values.value(key, otherwise).toInt(); };
    // A name alone stands for a picture of its library.
    static const QString folders[] = {u""_s, u"photo/shape/"_s, u"photo/solid/"_s, u"photo/design/"_s};
    // Style 0 means no frame: the name is cleared below, and CPhotoFrame::Apply returns the
    // picture unchanged when there is no name.
    const int style = std::clamp(number(u"style_type"_s, 1), 0, 3);
    const QString file = values.value(u"style_name"_s).toString();
    // A bare name gets its folder, so style 3 and the name a give photo/design/a. The folder
    // matters later, since the style is read from the path.
    frame->frameFile = !style || file.isEmpty() || file.contains(u'/') || file.contains(u'\\') ? file
                                                                                               : folders[style] + file;
    if (!style)
        frame->frameFile.clear();
    frame->fillType = fillBits[std::clamp(number(u"fill_type"_s, 0), 0, 3)];
    frame->fillColor = quint32(number(u"fill_color"_s, 0xffffff));
    frame->gradation.kind = GradationKind(std::clamp(number(u"fill_gradation_style"_s, 0), 0, 11));
    frame->gradation.color1 = fromColorRef(quint32(number(u"fill_gradation_color_begin"_s, 0xffffff)));
    frame->gradation.color2 = fromColorRef(quint32(number(u"fill_gradation_color_end"_s, 0)));
    frame->gradation.midPoint = number(u"fill_gradation_middle"_s, 50);
    frame->patternFile = values.value(u"fill_pattern_file_name"_s).toString();
    frame->patternColor1 = quint32(number(u"fill_pattern_color_fore"_s, 0));
    frame->patternColor2 = quint32(number(u"fill_pattern_color_back"_s, 0xffffff));
    frame->textureFile = values.value(u"fill_texture_file_name"_s).toString();
    frame->x = number(u"ed_SizePositionX"_s, 0);
    frame->y = number(u"ed_SizePositionY"_s, 0);
    // The reverse of share in frameValues: 250 with a whole of 2000 is 500 pixels. The limit is
    // applied while the number is still a double, because qRound could not fit a larger one into
    // an int. With an empty source the size is not above 0, which CPhotoFrame::Apply takes as no
    // fixed place.
    const auto part = [&](const QString &key, int whole) { // of the picture, whatever a damaged preset says
        return qRound(std::clamp(whole * (number(key, 1000) / 1000.0), -1e9, 1e9));
    };
    frame->width = part(u"ed_SizeImageW"_s, source.width());
    frame->height = part(u"ed_SizeImageH"_s, source.height());
    frame->transparency = number(u"sl_SizeTrasnsparent"_s, 0);
    return frame;
}

bool isSoftFrame(const CEffect &effect)
{
    // CDim is a soft frame by its class, CUnderlay by the folder in its path. That folder has to
    // be the one that CUnderlay tests for in Apply.cpp, or the two would disagree.
    const auto *underlay = dynamic_cast<const CUnderlay *>(&effect);
    return dynamic_cast<const CDim *>(&effect) ||
           (underlay && QString(underlay->file).replace(u'\\', u'/').split(u'/').contains(u"ぼかし枠"_s));
}

template <class Class>
struct Kind
{
    static std::unique_ptr<CEffect> make(const QVariantMap &values)
    {
        // Made with its defaults first, since Writer skips the keys that values lacks.
        auto effect = std::make_unique<Class>();
        each(*effect, Writer{values});
        return effect;
    }
    static bool read(const CEffect &effect, QVariantMap &values)
    {
        // Only to read: one list of fields serves both ways.
        if (typeid(effect) != typeid(Class))
            return false;
        each(const_cast<Class &>(static_cast<const Class &>(effect)), Reader{values});
        return true;
    }
    // Derived classes count too, unlike in read, which wants the exact class.
    static bool isSame(const CEffect &effect) { return dynamic_cast<const Class *>(&effect); }
};

struct Row
{
    FilterType type;
    std::unique_ptr<CEffect> (*make)(const QVariantMap &values);
    bool (*read)(const CEffect &effect, QVariantMap &values);
    bool (*isSame)(const CEffect &effect);
};
template <class Class>
constexpr Row row(FilterType type)
{
    return {type, Kind<Class>::make, Kind<Class>::read, Kind<Class>::isSame};
}
// The order matters, as makeEffect and typeOf stop at the first match. FilterType::CPlan makes a
// CPlan, because CHandWritting with the same type stands last and serves for reading old ones.
// CUnderlay is listed twice, and a search by class finds Tex; typeOf deals with soft frames before
// it gets that far.
constexpr Row rows[] = {
    row<CPers>(FilterType::CPers),         row<CPlan>(FilterType::CPlan),
    row<CWPers>(FilterType::SPers),        row<CIllust>(FilterType::Illust),
    row<CMonotone>(FilterType::Monotn),    row<CPlan2>(FilterType::CPlan2),
    row<CSepia>(FilterType::Sepia),        row<CWPlan>(FilterType::SPlan),
    row<CWPlan2>(FilterType::SPlan2),      row<CHsb>(FilterType::HSB),
    row<CRecollect>(FilterType::Recoll),   row<CBrightnessContrast>(FilterType::BrtCnt),
    row<CRgb>(FilterType::ClrBlc),         row<CUnderlay>(FilterType::Tex),
    row<CPictorial>(FilterType::Pict),     row<CComlay>(FilterType::ComClr),
    row<CSharpen>(FilterType::Sharp),      row<CUnderlay>(FilterType::SoftFrame),
    row<CHandWritting>(FilterType::CPlan), // of old boards
};

} // namespace

QVariantMap valuesOf(const CEffect &effect, QSize source)
{
    if (const auto *frame = dynamic_cast<const CPhotoFrame *>(&effect))
        return frameValues(*frame, source);
    QVariantMap values;
    // A class without a row, such as CDim, leaves the map empty.
    for (const Row &row : rows)
        if (row.read(effect, values))
            break;
    return values;
}

std::unique_ptr<CEffect> makeEffect(FilterType type, const QVariantMap &values, QSize source)
{
    if (type == FilterType::PhtFrm)
        return makeFrame(values, source);
    for (const Row &row : rows)
        if (row.type == type)
            return row.make(values);
    return nullptr;
}

std::optional<FilterType> typeOf(const CEffect &effect)
{
    if (dynamic_cast<const CPhotoFrame *>(&effect))
        return FilterType::PhtFrm;
    // Before the rows, which would call it Tex. CDim has no row and so no type to give.
    if (isSoftFrame(effect))
        return dynamic_cast<const CUnderlay *>(&effect) ? std::optional(FilterType::SoftFrame) : std::nullopt;
    QVariantMap unused;
    for (const Row &row : rows)
        if (row.read(effect, unused))
            return row.type;
    return {};
}

bool replaces(FilterType type, const CEffect &other)
{
    if (type == FilterType::PhtFrm)
        return dynamic_cast<const CPhotoFrame *>(&other);
    // Soft frames and surfaces live side by side: a new soft frame replaces an old one of either
    // class, but no surface, and a new surface leaves soft frames alone.
    if (type == FilterType::SoftFrame || (type == FilterType::Tex && isSoftFrame(other)))
        return type == FilterType::SoftFrame && isSoftFrame(other);
    if (type == FilterType::CPlan || type == FilterType::SPlan)
        return dynamic_cast<const CHandWritting *>(&other); // one drawn look of plans takes the other's place
    return std::any_of(std::begin(rows), std::end(rows),
                       [&](const Row &row) { return row.type == type && row.isSame(other); });
}

void put(CEffectList &list, FilterType type, std::unique_ptr<CEffect> effect)
{
    // A ComClr goes to the front when it replaces nothing, other effects to the end.
    int place = type == FilterType::ComClr ? 0 : -1;
    // Backwards, so that a removal does not move the entries still to be looked at. The place ends
    // up as the lowest one removed: if 0 and 2 of three entries go, the new effect comes at 0,
    // before the one that is left.
    for (int i = list.GetCount() - 1; i >= 0; --i)
        if (replaces(type, *list.GetAt(i))) {
            list.RemoveAt(i);
            place = i;
        }
    // With a null effect, such as makeEffect gives for a type without a row, the old ones are just
    // removed.
    if (effect)
        list.Insert(place < 0 ? list.GetCount() : place, std::move(effect));
}

} // namespace effects
