#include "retouch/dialogs/ElementDlg.h"

#include "common/CurveBox.h"
#include "common/DialogParts.h"
#include "common/Look.h"
#include "common/ParamPage.h"
#include "imaging/engine/ImageProcessor.h"
#include "retouch/canvas/FOTENZAView.h"

#include <QCheckBox>

using namespace engine;

namespace retouch {

namespace {
constexpr int wide = 560;
} // namespace

CElementDlg::CElementDlg(Engine &engine, const Element &element, const ParamSet &values, CFOTENZAView &view,
                         const FilterElement *filter)
    : QDialog(&view), m_engine(engine), m_filter(filter), m_view(view), m_page(new ParamPage(element.params, values))
{
    setWindowTitle(element.name.in());
    auto *layout = new QVBoxLayout(this);
    layout->setSpacing(Space::around);
    layout->addWidget(m_page);
    m_page->SelectFirst();
    if (auto *curves = m_page->findChild<CurveBox *>()) {
        const PageSnapshot page = engine.images.Snapshot(view.GetPage());
        if (const auto counted = pageHistogram(engine.images.viewCache(), *page, true)) {
            std::array<QList<quint64>, 4> levels;
            for (int i = 0; i < counted->channels; ++i)
                levels[i] = QList<quint64>(counted->levels[i].begin(), counted->levels[i].end());
            curves->SetLevels(levels);
        }
    }
    layout->addStretch();
    QDialogButtonBox *buttons = MakeOkCancel(this);
    auto *reset = buttons->addButton(InLanguage(u"リセット(&R)", u"&Reset"), QDialogButtonBox::ResetRole);
    connect(reset, &QPushButton::clicked, this, [this] { m_page->SetValues({}); });
    const auto show = [this, reset] {
        reset->setEnabled(!m_page->IsDefault());
        Preview();
    };
    connect(m_page, &ParamPage::changed, this, show);
    if (m_filter) {
        m_previews = new QCheckBox(InLanguage(u"プレビュー(&P)", u"&Preview"));
        m_previews->setChecked(true);
        connect(m_previews, &QCheckBox::toggled, this, [this] { Preview(); });
        layout->addWidget(m_previews);
    }
    layout->addWidget(buttons);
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

ParamSet CElementDlg::GetValues() const
{
    return m_page->GetValues();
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
