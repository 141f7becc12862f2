#include "retouch/dialogs/ElementDlg.h"

#include "common/CurveBox.h"
#include "common/DialogParts.h"
#include "common/Look.h"
#include "common/ParamPage.h"
#include "filterdlg/FilterPage.h"
#include "imaging/engine/Element.h"
#include "imaging/engine/Histogram.h"
#include "retouch/canvas/FOTENZAView.h"

#include <QApplication>
#include <QCheckBox>
#include <QMouseEvent>
#include <QWindow>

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
    : CDialog2(view.window()), m_engine(engine), m_params(element.params), m_filter(filter), m_view(view)
{
    setWindowTitle(element.name.in());
    QWidget *page = MakePage(values);
    auto *layout = MakeColumn(this, {page});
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
    if (m_filter || element.plugin == u"qxCPageRotate") {
        for (CFOTENZAView *shown : view.window()->findChildren<CFOTENZAView *>())
            if (shown == &view || (shown->isVisible() && shown->GetPage() == view.GetPage()))
                m_shown.emplace_back(shown, nullptr);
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
    if (!m_shown.empty())
        LetViewsMove();
}

CElementDlg::~CElementDlg()
{
    for (const auto &[view, preview] : m_shown) {
        view->ShowPreview(nullptr);
        view->ShowTurned(0);
    }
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
        m_page->SetValues(values);
    else
        m_pictures->SetValues(values.values());
}

ParamSet CElementDlg::GetValues() const
{
    return m_page ? m_page->GetValues() : paramsFrom(m_params, m_pictures->GetValues());
}

void CElementDlg::Preview()
{
    if (!m_previews)
        return;
    const bool on = m_previews->isChecked();
    for (auto &[view, preview] : m_shown) {
        if (!m_filter) {
            view->ShowTurned(on ? GetValues().value(u"angle"_s, 0).toDouble() : 0);
            continue;
        }
        if (!on) {
            view->ShowPreview(nullptr);
            preview.reset();
            continue;
        }
        if (preview) {
            (void)preview->setParams(GetValues());
        } else {
            auto begun = FilterPreview::begin(m_engine.images, *m_filter, GetValues(),
                                              m_engine.images.GetPageTargetLayer(m_view.GetPage()).layer);
            if (!begun)
                return; // OK tells why
            preview = std::move(*begun);
        }
        view->ShowPreview(preview.get());
    }
}

// A modal dialog that belongs to no window blocks none. The filter then holds back all but the wheel and drags over the
// image.
void CElementDlg::LetViewsMove()
{
    setWindowModality(Qt::WindowModal);
    winId(); // makes the window
    windowHandle()->setTransientParent(nullptr);
    qApp->installEventFilter(this);
}

void CElementDlg::ComeBack()
{
    raise();
    activateWindow();
}

CFOTENZAView *CElementDlg::ViewAt(QPoint global) const
{
    for (const auto &[view, preview] : m_shown) {
        const QWidget *there = view->window()->childAt(view->window()->mapFromGlobal(global));
        if (there == view->viewport())
            return view;
    }
    return nullptr;
}

bool CElementDlg::eventFilter(QObject *watched, QEvent *event)
{
    if (event->type() == QEvent::Shortcut)
        return !isActiveWindow() && QApplication::activeModalWidget() == this;
    const auto *window = qobject_cast<QWindow *>(watched);
    if (!window || !isVisible() || window->modality() != Qt::NonModal || window->type() == Qt::Popup ||
        windowHandle()->isAncestorOf(window, QWindow::IncludeTransients))
        return CDialog2::eventFilter(watched, event);
    switch (event->type()) {
    case QEvent::FocusIn: // by the task bar: the dialog would lie behind the window that waits for it
        QMetaObject::invokeMethod(this, &CElementDlg::ComeBack, Qt::QueuedConnection);
        return false;
    case QEvent::Wheel:
        return !ViewAt(static_cast<QWheelEvent *>(event)->globalPosition().toPoint());
    case QEvent::MouseButtonPress:
    case QEvent::MouseButtonDblClick:
        m_dragFrom = static_cast<QMouseEvent *>(event)->globalPosition().toPoint();
        m_dragged = ViewAt(m_dragFrom);
        ComeBack();
        return true;
    case QEvent::MouseMove:
        if (const QPoint at = static_cast<QMouseEvent *>(event)->globalPosition().toPoint(); m_dragged)
            m_dragged->ScrollBy(std::exchange(m_dragFrom, at) - at);
        return true;
    case QEvent::MouseButtonRelease:
        m_dragged = nullptr;
        return true;
    case QEvent::Close:
    case QEvent::DragEnter:
    case QEvent::DragMove:
    case QEvent::Drop:
        event->ignore();
        return true;
    case QEvent::KeyPress:
    case QEvent::KeyRelease:
    case QEvent::ContextMenu:
    case QEvent::TabletPress:
    case QEvent::TabletMove:
    case QEvent::TabletRelease:
    case QEvent::TouchBegin:
    case QEvent::TouchUpdate:
    case QEvent::TouchEnd:
        return true;
    default:
        return false;
    }
}

} // namespace retouch
