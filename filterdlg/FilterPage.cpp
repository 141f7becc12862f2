/*
 * Turns the parameters of an effect kind into a page of controls, and picks the page for a kind.
 * Most kinds get a ParamFilterPage, which joins a ParamPage with a strip of library pictures if
 * the kind has a surface among its parameters. Values go in through SetValues and come out through
 * GetValues, with those that have no control kept in between. The helpers here also serve other
 * dialogs: a shared small sample for previews, softer selection colours, and the conversion of
 * values from one picture to another.
 */
#include "filterdlg/FilterPage.h"

#include "common/DialogParts.h"
#include "common/Look.h"
#include "common/ParamPage.h"
#include "filterdlg/OwnPages.h"
#include "filterdlg/PictureStrip.h"
#include "imaging/engine/Element.h"
#include "platform/Language.h"

#include <mutex>

using namespace Qt::StringLiterals;
using namespace engine;

static const QString surfaceKey = u"st_bifilename"_s;

void SoftenSelection(QWidget &list)
{
    QPalette colors = list.palette();
    colors.setColor(QPalette::Highlight, lookColours().softAccent);
    colors.setColor(QPalette::HighlightedText, lookColours().text);
    list.setPalette(colors);
}

// Copies of the returned function share one Sample. The first call draws it, and calls from other
// threads wait in call_once until it is there.
std::function<QImage()> SampleOf(const FilterPicture &picture, QSize size)
{
    struct Sample
    {
        std::once_flag once;
        QImage image;
    };
    return [sample = std::make_shared<Sample>(), look = picture.after, size] {
        std::call_once(sample->once, [&] { sample->image = look(size, {}).convertToFormat(QImage::Format_RGBA8888); });
        return sample->image;
    };
}

// Photo frames and foregrounds have places that depend on the picture; other values pass
// unchanged. The same ground returns early, which also spares the places a round of conversion and
// rounding.
QVariantMap ValuesFor(FilterType type, const QVariantMap &values, const PictureGround &from, const PictureGround &to)
{
    if (from == to)
        return values;
    return type == FilterType::PhtFrm   ? FrameValuesFor(values, from, to)
           : type == FilterType::ComClr ? ForegroundValuesFor(values, from, to)
                                        : values;
}

std::unique_ptr<FilterPage> MakeFilterPage(FilterType type, const FilterPicture &picture)
{
    const FilterKind &kind = KindOf(type);
    if (type == FilterType::PhtFrm)
        return std::make_unique<PhotoFramePage>(kind, picture);
    if (type == FilterType::ComClr)
        return std::make_unique<ExteriorPage>(kind, picture);
    return std::make_unique<ParamFilterPage>(kind, picture);
}

ParamFilterPage::ParamFilterPage(const FilterKind &kind, const FilterPicture &picture) : FilterPage(kind)
{
    QList<ParamSpec> shown;
    // A copy of each spec, as the limits are changed for this picture while the kind itself is
    // shared.
    for (ParamSpec spec : kind.params) {
        if (spec.key == surfaceKey)
            continue;
        // A painting's surface can be moved until it only just covers the picture.
        if (spec.key == u"ed_positionx" || spec.key == u"ed_positiony") {
            // A picture 800 pixels wide allows -799 to 799, so one column still overlaps. Without
            // a size the range is 0 to 0.
            const int side = spec.key.endsWith(u'x') ? picture.pixels.width() : picture.pixels.height();
            spec.high = std::max(1, side) - 1;
            spec.low = -spec.high;
        }
        shown += spec;
    }
    m_page = new ParamPage(shown);
    auto *layout = InColumn(this, {m_page}, 0, QMargins());
    // Specs of one page get no tabs, and the stretch keeps their rows at the top. At least one
    // spec must be left to show here.
    if (shown.first().page == shown.last().page)
        layout->addStretch(); // tabs take all of the height
    // A spec was left out above, so this kind takes a picture and needs the strip.
    if (shown.size() != kind.params.size())
        MakeStrip(picture);
    connect(m_page, &ParamPage::changed, this, &FilterPage::changed);
}

void ParamFilterPage::MakeStrip(const FilterPicture &picture)
{
    const bool texture = m_kind.type == FilterType::Tex, soft = m_kind.type == FilterType::SoftFrame;
    PictureStrip::Options options;
    options.keep = soft ? library::Keep::Colors : library::Keep::Grays; // white stays white
    options.inRow = true;
    options.caption = m_kind.caption;
    if (soft)
        options.none = InLanguage(u"枠なし", u"No frame");
    options.look = [type = m_kind.type, sample = SampleOf(picture, {300, 300}), texture, soft](const QString &path,
                                                                                               int side) {
        QImage image = sample();
        const int part = std::min(image.width(), image.height());
        // Cuts the square from the middle: of 300 x 200 the part from x = 50 with 200 x 200
        // remains.
        if (!soft) // frames show the whole picture
            image = image.copy((image.width() - part) / 2, (image.height() - part) / 2, part, part);
        image = image.scaled(side, side, Qt::KeepAspectRatio, Qt::SmoothTransformation);
        // Scaling down to a single pixel gives the mean colour.
        if (texture) // a surface shows best on one colour, the picture's own
            image.fill(image.scaled(1, 1, Qt::IgnoreAspectRatio, Qt::SmoothTransformation).pixelColor(0, 0));
        // One set of values serves every kind with a strip. If the effect fails, the preview is an
        // empty image.
        const auto effect = effects::makeEffect(type,
                                                {{surfaceKey, path},
                                                 {u"ed_level"_s, 100},
                                                 {u"ed_size"_s, 100},
                                                 {u"ra_stale"_s, 1},
                                                 {u"ed_sharp"_s, 40},
                                                 {u"ed_bright"_s, 10}},
                                                image.size());
        return effect->Apply(image, {}).value_or(QImage());
    };
    m_strip = new PictureStrip(options, this);
    m_strip->SetFolder(LibraryOf(m_kind.type));
    connect(m_strip, &PictureStrip::chosen, this, &FilterPage::changed);
}

QWidget *ParamFilterPage::GetStrip()
{
    return m_strip;
}

// Later layers win: the values that were set, then the controls, then the path of the strip. So
// values without a control survive a trip through the page.
QVariantMap ParamFilterPage::GetValues() const
{
    QVariantMap values = m_values;
    values.insert(m_page->GetValues().values());
    if (m_strip)
        values[surfaceKey] = m_strip->GetPath();
    return values;
}

void ParamFilterPage::SetValues(const QVariantMap &values)
{
    m_values = values;
    if (m_strip)
        m_strip->SetPath(values.value(surfaceKey).toString());
    m_page->SetValues(paramsFrom(m_kind.params, values));
}

// A soft frame may go without a picture, but one that was chosen must be there; other kinds with a
// strip need one.
QString ParamFilterPage::WhyNotReady() const
{
    const bool needed = m_strip && (m_kind.type != FilterType::SoftFrame || !m_strip->GetPath().isEmpty());
    return needed && !m_strip->HasPicture() ? InLanguage(u"背景画像が見つかりません。", u"The picture was not found.")
                                            : QString();
}
