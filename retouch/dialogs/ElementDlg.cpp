#include "retouch/dialogs/ElementDlg.h"

#include "common/CurveBox.h"
#include "common/DialogParts.h"
#include "common/Look.h"
#include "common/ParamPage.h"
#include "filterdlg/FilterPage.h"
#include "imaging/engine/ImageProcessor.h"
#include "imaging/engine/ParamManager.h"
#include "retouch/canvas/FOTENZAView.h"

#include <QCheckBox>

using namespace Qt::StringLiterals;
using namespace engine;

namespace retouch {

namespace {
constexpr int wide = 560;
constexpr QSize sample(300, 300);

// Of filters whose values are chosen among pictures.
std::optional<FilterType> WithPictures(const FilterElement *filter)
{
    if (!filter)
        return {};
    return filter->plugin == u"qxETexture"      ? std::optional(FilterType::Tex)
           : filter->plugin == u"qxEPainting"   ? std::optional(FilterType::Pict)
           : filter->plugin == u"qxEPhotoFrame" ? std::optional(FilterType::PhtFrm)
                                                : std::nullopt;
}
} // namespace

CElementDlg::CElementDlg(Engine &engine, const Element &element, const ParamSet &values, CFOTENZAView &view,
                         const FilterElement *filter)
    : CDialog2(&view), m_engine(engine), m_params(element.params), m_filter(filter), m_view(view)
{
    setWindowTitle(element.name.in());
    auto *layout = new QVBoxLayout(this);
    layout->setSpacing(Space::around);
    QWidget *page = MakePage(values);
    layout->addWidget(page);
    if (m_pictures && m_pictures->GetStrip())
        layout->addWidget(m_pictures->GetStrip());
    if (auto *curves = page->findChild<CurveBox *>()) {
        const PageSnapshot page = engine.images.Snapshot(view.GetPage());
        if (const auto counted = pageHistogram(engine.images.viewCache(), *page, true)) {
            std::array<QList<quint64>, 4> levels;
            for (int i = 0; i < counted->channels; ++i)
                levels[i] = QList<quint64>(counted->levels[i].begin(), counted->levels[i].end());
            curves->SetLevels(levels);
        }
    }
    if (m_page)
        layout->addStretch();
    auto *reset = new QPushButton(InLanguage(u"リセット(&R)", u"&Reset"));
    auto *last = new QHBoxLayout;
    connect(reset, &QPushButton::clicked, this, [this] { SetValues(m_loaded); });
    const auto show = [this, reset] {
        reset->setEnabled(m_page ? !m_page->IsDefault() : GetValues() != m_loaded);
        Preview();
    };
    if (m_page)
        connect(m_page, &ParamPage::changed, this, show);
    else
        connect(m_pictures, &FilterPage::changed, this, show);
    if (m_filter) {
        m_previews = new QCheckBox(InLanguage(u"プレビュー(&P)", u"&Preview"));
        m_previews->setChecked(true);
        connect(m_previews, &QCheckBox::toggled, this, [this] { Preview(); });
        last->addWidget(m_previews);
    }
    last->addStretch();
    last->addWidget(reset);
    last->addWidget(MakeOkCancel(this));
    layout->addLayout(last);
    resize(wide, sizeHint().height());
    // At the lower right of the image, so that most of it stays in sight.
    const QPoint corner = view.mapToGlobal(QPoint(view.width(), view.height()));
    move(corner - QPoint(this->width() + Space::around, height() + 3 * Space::around));
    show();
}

CElementDlg::~CElementDlg()
{
    m_view.ShowPreview(nullptr);
}

QWidget *CElementDlg::MakePage(const ParamSet &values)
{
    const std::optional<FilterType> type = WithPictures(m_filter);
    if (!type) {
        m_page = new ParamPage(m_params, values);
        m_page->SelectFirst();
        return m_page;
    }
    const PageInfo info = m_engine.images.GetPageInfo(m_view.GetPage());
    FilterPicture picture;
    picture.pixels = info.size;
    picture.mmPerPixel = 1000.0 / std::max(1.0, info.pxPerMeter);
    picture.before = [small = m_engine.images.GetPageThumbNail(m_view.GetPage(), sample)](QSize size) {
        return small.scaled(size, Qt::KeepAspectRatio, Qt::SmoothTransformation);
    };
    picture.after = [before = picture.before](QSize size, const QVariantMap &) { return before(size); };
    m_pictures = MakeFilterPage(*type, picture).release();
    SetValues(values);
    m_loaded = GetValues();
    return m_pictures;
}

void CElementDlg::SetValues(const ParamSet &values)
{
    if (m_page)
        return m_page->SetValues(values);
    QVariantMap map;
    for (const Param &param : values.params)
        map[param.name] = param.value;
    m_pictures->SetValues(map);
}

ParamSet CElementDlg::GetValues() const
{
    if (m_page)
        return m_page->GetValues();
    const QVariantMap values = m_pictures->GetValues();
    ParamSet set;
    for (const ParamSpec &spec : m_params)
        if (const auto value = asType(spec.type, values.value(spec.key, spec.value)))
            set.params += Param{spec.key, spec.type, *value};
    return set;
}

void CElementDlg::Preview()
{
    if (!m_filter)
        return;
    if (!m_previews->isChecked()) {
        m_view.ShowPreview(nullptr);
        m_preview.reset();
        return;
    }
    if (m_preview) {
        (void)m_preview->setParams(GetValues());
        m_view.ShowPreview(m_preview.get());
        return;
    }
    auto begun = FilterPreview::begin(m_engine.images, *m_filter, GetValues(),
                                      m_engine.images.GetPageTargetLayer(m_view.GetPage()).layer);
    if (!begun)
        return; // OK tells why
    m_preview = std::move(*begun);
    m_view.ShowPreview(m_preview.get());
}

} // namespace retouch
