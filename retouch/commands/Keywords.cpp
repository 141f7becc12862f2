/*
 * Connects recorded actions with the running program: it finds commands by keyword, converts their
 * parameters for keeping and for playing, and puts them into words for lists of steps. ForAction
 * and FromAction are a pair: the first replaces an image's place in a list by its name, the second
 * looks that name up among the choices there are when the action is played. ShownValue reads a
 * parameter through the command's own rows first, then through the table of rowsWithoutDialog, and
 * at last shows it under its key.
 */
#include "retouch/commands/Keywords.h"

#include "common/commands/CommandRegistry.h"
#include "imaging/engine/ParamSpecs.h"
#include "retouch/commands/CommandTable.h"
#include "retouch/commands/LengthUnits.h"
#include "retouch/commands/PixelTexts.h"

#include <QColor>
#include <QRegularExpression>

#include <algorithm>

using namespace Qt::StringLiterals;
using namespace engine;

namespace retouch {

QString KeywordOf(int command)
{
    // The result is empty both for an unknown command and for one that is not recorded.
    for (const CommandRow &row : OwnCommands())
        if (row.id == command)
            return QString::fromLatin1(row.keyword);
    return {};
}

static const CommandRow *rowOf(const QString &keyword)
{
    // Commands that are not recorded have an empty keyword. Without the first test an empty one
    // would find the first of them.
    for (const CommandRow &row : OwnCommands())
        if (!keyword.isEmpty() && keyword == QLatin1String(row.keyword))
            return &row;
    return nullptr;
}

QString ActionNameOf(const QString &keyword)
{
    const CommandRow *row = rowOf(keyword);
    return row ? NumberedText(row->name) : QString();
}

const ImageCommand *CommandOf(const QString &keyword)
{
    // Null means that the keyword is unknown or that its command is not one that works on an
    // image.
    const CommandRow *row = rowOf(keyword);
    for (const ImageCommand &command : imageCommands())
        if (row && command.id == row->id)
            return &command;
    return nullptr;
}

static bool namesAnImage(const ParamSpec &row)
{
    // Only lists under these keys are kept by name; in other lists the number of the choice is
    // what is kept.
    return row.isList &&
           (row.key == u"Image"_s || row.key == u"Red"_s || row.key == u"Green"_s || row.key == u"Blue"_s);
}

ParamSet ForAction(const ImageCommand &command, const ImageContext &context)
{
    ParamSet kept = context.params;
    if (!command.ask)
        return kept;
    // The rows come from the parameters as they were given, while only the copy is changed, so
    // that dropping one cannot alter the rows that follow.
    for (const ParamSpec &row : command.ask(context, context.params)) {
        if (!row.isList)
            continue;
        // What was proposed will be again, but another image than the one in front is meant by its name.
        const bool another = row.key == u"Image"_s && row.choices.value(row.value.toInt()).in() !=
                                                          context.images().GetImageDocTitle(context.image);
        // With "b" in front, a proposed "Image" of "b" is dropped and will be proposed again when
        // played, but a proposed "a" stays and is kept by its name.
        kept.params.removeIf(
            [&](const Param &param) { return param.name == row.key && param.value == row.value && !another; });
        // This has to follow the removal, which compares numbers. The type becomes Text, and by
        // that FromAction knows what it has to look up.
        for (Param &param : kept.params)
            if (param.name == row.key && namesAnImage(row))
                param = {row.key, ParamType::Text, row.choices.value(param.value.toInt()).in()};
    }
    return kept;
}

Result<ParamSet> FromAction(const ImageCommand &command, const ImageContext &context)
{
    ParamSet params = context.params;
    for (Param &param : params.params) {
        // Numbers are passed on as they are; only a text can be the name of an image.
        if (param.type != ParamType::Text || !command.ask)
            continue;
        // The rows are asked for again for each text, with the parameters translated so far, since
        // earlier choices may decide later rows.
        for (const ParamSpec &row : command.ask(context, params)) {
            if (row.key != param.name || !namesAnImage(row))
                continue;
            const QString name = param.value.toString();
            const Caption aNewOne = TextTable::shared().caption(117);
            qsizetype place = 0;
            while (place < row.choices.size() && row.choices[place].in().compare(name, Qt::CaseInsensitive) != 0)
                ++place;
            // A name that is not found is an error unless the list ends with the entry of text
            // 117, which then takes its place. With three choices, place is 3 and the line below
            // brings it down to 2, the last.
            if (place == row.choices.size() && (row.choices.isEmpty() || row.choices.last() != aNewOne))
                return Error(EngineError::NoSuchObject); // it is not open
            param = {row.key, ParamType::Int32, int(std::min(place, row.choices.size() - 1))};
            break;
        }
    }
    return params;
}

namespace {

constexpr auto dots = "ppi"_L1; // kept as pixels per metre

ParamSpec row(const char16_t *key, int text, const QList<Caption> &choices = {})
{
    // The label comes from the table of texts by its number, so the captions given here are left
    // empty.
    ParamSpec made = spec::choice(key, u"", u"", 0, choices);
    made.label = TextTable::shared().caption(text);
    return made;
}

ParamSpec onOff(const char16_t *key, int text)
{
    ParamSpec made = row(key, text);
    made.isSwitch = true;
    return made;
}

ParamSpec color(const char16_t *key, int text)
{
    ParamSpec made = row(key, text);
    made.isColor = true;
    return made;
}

ParamSpec resolution(const char16_t *key, int text)
{
    ParamSpec made = row(key, text);
    made.unit = dots;
    return made;
}

QList<Caption> named(int count, const std::function<QString(int)> &name)
{
    QList<Caption> names;
    // Both languages get the same string, so the name appears as the function gave it.
    for (int i = 0; i < count; ++i)
        names += Caption{name(i), name(i)};
    return names;
}

// What steps keep that ask in a dialog of their own, or never.
QList<ParamSpec> rowsWithoutDialog()
{
    const Caption none = {u"なし"_s, u"None"_s}, medium = {u"中"_s, u"Medium"_s};
    const QList<Caption> modes = {{u"フルカラー"_s, u"Full color"_s},
                                  {u"グレースケール"_s, u"Grayscale"_s},
                                  {u"インデックス"_s, u"Index"_s},
                                  {u"モノクロ"_s, u"Monochrome"_s}};
    const auto pixelInfo = named(pixelColorInfoCount, [](int i) { return PixelColorInfoName(PixelColorInfo(i)); });
    ParamSpec cache = spec::flag(u"NoHistogramCache", u"縮小キャッシュを使用しない", u"Do not use reduced image cache",
                                 false);
    ParamSpec background = row(
        u"Background color", 379,
        {{u"白"_s, u"White"_s}, {u"背景色"_s, u"Background color"_s}, {u"透明"_s, u"Transparency"_s}});
    // The keys must be those of the recorded parameters. A value is a place in the list of
    // choices, so their order must not change: 1 in "Color mode" is shown as "Grayscale". A row
    // without choices shows its bare number.
    return {row(u"Color mode", 443, modes), row(u"Color format", 443, modes), background,
            resolution(u"Resolution", 160),
            row(u"Orientation", 462, {{u"横"_s, u"Horizontal"_s}, {u"縦"_s, u"Vertical"_s}}), color(u"Color", 461),
            onOff(u"Use", 409), onOff(u"View", 484), onOff(u"Select", 335), onOff(u"Link State", 603),
            onOff(u"Enabled", 419),
            // Options
            row(u"InterpolationMethod", 674,
                {{u"ニアレストネイバー"_s, u"Nearest neighbor"_s},
                 {u"バイリニア"_s, u"Bilinear"_s},
                 {u"バイキュービック"_s, u"Bicubic"_s}}),
            resolution(u"DefaultResolution", 675), onOff(u"ShowFirstOperation", 676), cache,
            row(u"LengthUnit", 678, named(lengthUnitCount, [](int i) { return GetUnitName(LengthUnit(i)); })),
            row(u"PixelColorInfoType1", 679, pixelInfo), row(u"PixelColorInfoType2", 680, pixelInfo),
            row(u"TransparentBGStyle", 681, {{u"塗り"_s, u"Fill"_s}, {u"チェック"_s, u"Check"_s}}),
            row(u"TransparentBGGridSize", 682, {{u"小"_s, u"Small"_s}, medium, {u"大"_s, u"Large"_s}}),
            row(u"TransparentBGColorStyle", 683,
                {{u"明"_s, u"Bright"_s}, medium, {u"暗"_s, u"Dark"_s}, {u"カスタム"_s, u"Custom"_s}}),
            color(u"TransparentBGForeColor", 684), color(u"TransparentBGBackColor", 685), color(u"MaskColor", 686),
            row(u"MaskTransparency", 687),
            row(u"ImageViewInterpolationType", 688, {none, {u"バイリニア"_s, u"Bilinear"_s}}),
            color(u"GuideColor", 693), onOff(u"BrowseThumbViewSizeLimit", 694), row(u"MaxThumbnailSize", 695),
            row(u"PhisicalMemoryUsageRate", 700), row(u"ReduceCacheLevel", 701)};
}

const ParamSpec *find(const QList<ParamSpec> &rows, const QString &key)
{
    const auto found = std::ranges::find(rows, key, &ParamSpec::key);
    // A row with an empty label counts as not found, which lets the caller try elsewhere. The
    // result points into rows, so the list has to outlive it.
    return found == rows.end() || found->label.in().isEmpty() ? nullptr : &*found;
}

// "File2" is one of a row that the table names once.
QString nameOf(const QString &key)
{
    // The part before the digits must end in something else, so "File12" splits into "File" and
    // "12", and "File%d" is looked up. A key that is not in the table in either form is shown as
    // it is.
    static const QRegularExpression counted(u"^(.*\\D)(\\d+)$"_s);
    const TextTable &texts = TextTable::shared();
    const QString name = texts.translated(key, Language::English, GetLanguage());
    const QRegularExpressionMatch parts = counted.match(key);
    if (name != key || !parts.hasMatch())
        return name;
    const QString row = parts.captured(1) + u"%d"_s, shown = texts.translated(row, Language::English, GetLanguage());
    return shown == row ? key : QString(shown).replace(u"%d"_s, parts.captured(2));
}

} // namespace

std::pair<QString, QString> ShownValue(const Param &param, const QList<ParamSpec> &rows)
{
    const TextTable &texts = TextTable::shared();
    if (param.type == ParamType::Block || param.type == ParamType::Pointer)
        return {param.name, texts.text(304)};
    // The list is held here because row may point into it until the end.
    const QList<ParamSpec> others = rowsWithoutDialog();
    const ParamSpec *row = find(rows, param.name);
    const bool own = !row;
    if (own)
        row = find(others, param.name);
    if (!row)
        return {nameOf(param.name), param.value.toString()};
    const QString label = CommandRegistry::PlainCaption(row->label.in());
    if (row->isColor) {
        // A colour may be kept as a text or as a number, so the type decides how it is read.
        const QColor color = param.type == ParamType::Text ? QColor(param.value.toString())
                                                           : QColor(QRgb(param.value.toInt()));
        return {label, InLanguage(u"赤:%1, 緑:%2, 青:%3", u"Red:%1, Green:%2, Blue:%3")
                           .arg(color.red())
                           .arg(color.green())
                           .arg(color.blue())};
    }
    // This comes before the choices, because a text such as an image's name would read as the
    // number 0 and could show the first choice.
    if (param.type == ParamType::Text)
        return {label, param.value.toString()};
    if (row->isSwitch)
        return {label, param.value.toBool() ? InLanguage(u"オン", u"On") : InLanguage(u"オフ", u"Off")};
    // Only the rows of this table keep pixels per metre: 11811 * 0.0254 rounds to 300. A value
    // from a dialog's row already is in the unit it names and is not converted.
    if (row->unit == dots && own)
        return {label, u"%1 %2"_s.arg(qRound(param.value.toDouble() * 0.0254)).arg(row->unit)};
    // Choices count from the lowest value of the row: with a low of 1, value 3 is the choice at
    // place 2. What lies outside the list is shown as a number with its unit.
    if (const int at = param.value.toInt() - int(row->low); at >= 0 && at < row->choices.size())
        return {label, row->choices[at].in()};
    return {label, param.value.toString() + (row->unit.isEmpty() ? QString() : u' ' + row->unit)};
}

} // namespace retouch
