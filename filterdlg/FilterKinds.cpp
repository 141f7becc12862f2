/*
 * Builds the table of effects that the dialogs work from: the captions, the engine filter and the
 * parameters of each. makeKinds joins fixed rows with the engine's parameter lists, or with a list
 * made here where the row names one. The table is built once, at the first call of FilterKinds,
 * and the other functions look things up in it or turn values into text. A new effect needs a row
 * here, and if it uses a picture, also entries in LibraryOf and PictureKeyOf.
 */
#include "filterdlg/FilterKinds.h"

#include "imaging/PictureLibrary.h"
#include "imaging/engine/ParamSpecs.h"
#include "imaging/engine/filters/Filters.h"

using namespace Qt::StringLiterals;
using engine::ParamSpec;

namespace {

// Sets the words at both ends of a slider; the same word serves for both texts of a Caption.
ParamSpec between(ParamSpec row, const QString &low, const QString &high)
{
    row.ends = {Caption{low, low}, Caption{high, high}};
    return row;
}

QList<ParamSpec> cartoon()
{
    using namespace engine::spec;
    return {between(whole(u"sl_distortion", u"歪み(&M)", u"Distortion", 2, 0, 4), u"弱"_s, u"強"_s),
            between(whole(u"sl_threshold", u"しきい値(&T)", u"Threshold", 127, 0, 255), u"白"_s, u"黒"_s),
            between(whole(u"sl_noise", u"ノイズ除去(&N)", u"Remove specks", 1, 0, 4), u"1"_s, u"5"_s),
            between(whole(u"sl_width", u"余白幅(&W)", u"Margin", 2, 1, 5), u"1"_s, u"5"_s),
            between(whole(u"sl_direction", u"余白方向(&D)", u"Side", 3, 0, 6), u"左"_s, u"右"_s),
            flag(u"sl_flat", u"平滑化(&S)", u"Smooth", true)};
}

QList<ParamSpec> oil()
{
    using namespace engine::spec;
    return {between(whole(u"sl_number", u"数(&N)", u"Number", 1, 0, 4), u"少"_s, u"多"_s),
            between(whole(u"sl_size", u"大きさ(&S)", u"Size", 2, 0, 2), u"小"_s, u"大"_s),
            between(whole(u"sl_sharp", u"シャープさ(&H)", u"Sharpness", 1, 0, 2), u"+0"_s, u"+2"_s)};
}

QList<ParamSpec> exterior()
{
    using namespace engine::spec;
    // The place is counted in thousandths of the photograph, as ExteriorPage writes it. Left may
    // be negative, for a picture that begins outside the photograph. Three zeros mean the whole
    // width at the lower edge.
    return {text(u"FrontStyleName", u"前景画像", u"Picture"), flag(u"FrontChek", u"反転(&M)", u"Mirrored", false),
            whole(u"FrontLeft", u"左", u"Left", 0, -10000, 10000), whole(u"FrontBottom", u"下", u"Bottom", 0, 0, 10000),
            whole(u"FrontWidth", u"幅", u"Width", 0, 0, 10000)};
}

QList<FilterKind> makeKinds()
{
    struct Row
    {
        FilterType type;
        const char16_t *caption, *stem, *failure;
        const char16_t *plugin;
        // Tells apart the filters that share one plugin name; rows that leave it out mean the
        // first.
        int number = 1;
        QList<ParamSpec> (*own)() = nullptr; // where there is none
    };
    // Plain UTF-16 pointers let the table be constant; the strings are made in the loop below.
    constexpr Row rows[] = {
        {FilterType::CPers, u"色鉛筆 - パース", u"kvCPers", u"色鉛筆-パースに失敗しました！", u"qxEColoredPencil", 1},
        {FilterType::CPlan, u"色鉛筆 - 平面図", u"kvCPlan", u"色鉛筆-平面図に失敗しました！", u"qxEColoredPencil", 2},
        {FilterType::SPers, u"水彩 - パース", u"kvSPers", u"水彩-パースに失敗しました！", u"qxEWaterColor", 1},
        {FilterType::Illust, u"イラスト", u"kvIllust", u"イラスト化に失敗しました！", u"qxEIllust"},
        {FilterType::Monotn, u"モノトーン", u"kvMonotn", u"モノトーン化に失敗しました！", u"qxEMonotone"},
        {FilterType::CPlan2, u"色鉛筆 - 平面図２", u"kvCPlan2", u"色鉛筆-平面図２に失敗しました！", u"qxEColoredPencil",
         3},
        {FilterType::Sepia, u"セピア", u"kvSepia", u"セピア色変換に失敗しました！", u"qxESepia"},
        {FilterType::SPlan, u"水彩 - 平面図", u"kvSPlan", u"水彩-平面図に失敗しました！", u"qxEWaterColor", 2},
        {FilterType::SPlan2, u"水彩 - 平面図２", u"kvSPlan2", u"水彩-平面図２に失敗しました！", u"qxEWaterColor", 3},
        {FilterType::HSB, u"色相・彩度・輝度", u"kvHSB", u"HSV調整に失敗しました！", u"qxEHSB"},
        {FilterType::Recoll, u"回想", u"kvRecoll", u"回想変換に失敗しました！", u"qxERecollect"},
        {FilterType::Crton, u"マンガタッチ", u"kvCrton", u"", u"", 0, cartoon},
        {FilterType::BrtCnt, u"明るさ・コントラスト", u"kvBrtCnt", u"明るさ・コントラスト調整に失敗しました！",
         u"qxEBrightnessContrast"},
        {FilterType::ClrBlc, u"カラーバランス", u"kvClrBlc", u"RGB調整に失敗しました！", u"qxEColorBalance"},
        {FilterType::Oilify, u"油彩", u"kvOilify", u"", u"", 0, oil},
        {FilterType::Tex, u"テクスチャ", u"kvTex", u"アンダーレイに失敗しました！", u"qxETexture"},
        {FilterType::Pict, u"絵画調", u"kvPict", u"絵画調変換に失敗しました！", u"qxEPainting"},
        {FilterType::PhtFrm, u"フォトフレーム", u"kvPhtFrm", u"フォトフレーム処理に失敗しました！", u"qxEPhotoFrame"},
        {FilterType::ComClr, u"外構合成", u"kvComClr", u"外構合成に失敗しました！", u"", 0, exterior},
        {FilterType::Sharp, u"シャープ", u"kvSharp", u"シャープ化に失敗しました！", u"qxESharpen"},
        {FilterType::SoftFrame, u"ぼかし枠の挿入", u"kvSoftFrame", u"アンダーレイに失敗しました！", u"qxETexture"},
    };
    // Kept in a local list, because the iterators found in the loop point into it.
    const QList<engine::FilterElement> elements = engine::colorFilters() + engine::detailFilters() +
                                                  engine::artFilters();
    QList<FilterKind> kinds;
    for (const Row &row : rows) {
        FilterKind kind{row.type,
                        QString::fromUtf16(row.caption),
                        QString::fromUtf16(row.stem),
                        QString::fromUtf16(row.failure),
                        QString::fromUtf16(row.plugin),
                        row.number,
                        {}};
        // Name and number must both match: the coloured pencil alone has the numbers 1, 2 and 3.
        const auto element = std::ranges::find_if(elements, [&](const engine::FilterElement &one) {
            return one.plugin == kind.plugin && one.number == kind.number;
        });
        // A list made here goes first. With neither list nor filter the parameters stay empty, and
        // the effect has nothing to set.
        if (row.own)
            kind.params = row.own();
        else if (element != elements.end())
            kind.params = element->params;
        // The same engine filter as Tex, but with other starting values. They are set by position,
        // so the filter must have at least these four parameters in this order. The list is a
        // copy, and Tex keeps its own values.
        if (row.type == FilterType::SoftFrame) { // over the whole picture, up to white
            const QVariantList values = {1, 100, 100, u"四角.kvc"_s};
            for (int i = 0; i < values.size(); ++i)
                kind.params[i].value = values[i];
        }
        kinds += kind;
    }
    return kinds;
}

QString plain(QString label)
{
    // Cuts off the access key: 歪み(&M) becomes 歪み. A label without a bracket stays whole but for
    // the ampersands.
    label = label.section(u'(', 0, 0);
    return label.remove(u'&').trimmed();
}

} // namespace

const QList<FilterKind> &FilterKinds()
{
    // Lives until the program ends, so references that KindOf gives out stay valid.
    static const QList<FilterKind> kinds = makeKinds();
    return kinds;
}

QString LibraryOf(FilterType type)
{
    // Photo frames fall through to the empty string here, though they do have a picture key.
    return type == FilterType::Tex         ? u"アンダーレイ"_s
           : type == FilterType::SoftFrame ? u"ぼかし枠"_s
           : type == FilterType::Pict      ? u"picture"_s
           : type == FilterType::ComClr    ? u"ext/front"_s
                                           : QString();
}

QString PictureKeyOf(FilterType type)
{
    // Frames are asked for first, since they have no library above and would otherwise get no key.
    // The others with a library share one key, except the exterior.
    return type == FilterType::PhtFrm   ? u"style_name"_s
           : type == FilterType::ComClr ? u"FrontStyleName"_s
           : LibraryOf(type).isEmpty()  ? QString()
                                        : u"st_bifilename"_s;
}

const FilterKind &KindOf(FilterType type)
{
    const QList<FilterKind> &kinds = FilterKinds();
    // The result of the search is not checked, so each FilterType passed in needs its row in the
    // table.
    return *std::ranges::find(kinds, type, &FilterKind::type);
}

QVariantMap DefaultValues(const FilterKind &kind)
{
    return defaultsOf(kind.params).values();
}

QString SummaryOf(const FilterKind &kind, const QVariantMap &values)
{
    QStringList words;
    for (const ParamSpec &spec : kind.params) {
        // A key that is missing counts as unchanged.
        const QVariant value = values.value(spec.key, spec.value);
        if (spec.type == engine::ParamType::Text) {
            // The title goes to the front wherever its parameter stands, so the cut to three words
            // below never drops it. Other texts are left out.
            if (const QString file = value.toString(); !file.isEmpty() && spec.key == PictureKeyOf(kind.type))
                words.prepend(library::titleOf(file));
            continue;
        }
        // Up to three parameters are all named, changed or not. The cartoon has six: with only the
        // margin set to 4 it reads 余白幅 4, and with nothing changed 標準.
        if (value.toInt() == spec.value.toInt() && kind.params.size() > 3)
            continue; // what nobody has changed says nothing
        // For these two the picture's title says enough; the numbers of the place would tell the
        // user little.
        if (kind.type == FilterType::PhtFrm || kind.type == FilterType::ComClr)
            continue;
        if (spec.isSwitch)
            words += value.toInt() ? plain(spec.label.in()) : plain(spec.label.in()) + u" なし"_s;
        else if (!spec.choices.isEmpty())
            words += plain(spec.choices.value(value.toInt() - int(spec.low)).in());
        else
            words += plain(spec.label.in()) + u' ' + value.toString();
    }
    return words.isEmpty() ? u"標準"_s : words.mid(0, 3).join(u"　"_s);
}
