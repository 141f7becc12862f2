/*
 * Runs the dialog for one effect: a page holds the values, a preview shows them at once, and the
 * page of the document follows after a short pause. Values enter through SetParams, whether from
 * the request, a preset or Reset, and each change comes back through OnChanged. m_loaded holds
 * what the page gave out after the last load or store, and Reset is enabled while the values
 * differ from it. The signals must be connected before the first SetParams, or the preview would
 * miss the opening values.
 */
#include "filterdlg/FilterDlg.h"

#include "common/DialogParts.h"
#include "common/Look.h"
#include "common/Messages.h"
#include "common/ParamPage.h"
#include "filterdlg/SectionPage.h"

#include <QCheckBox>
#include <QFrame>

using namespace Qt::StringLiterals;

namespace {

constexpr int usualWidth = 684, exteriorWidth = 1008, valuesWidth = 284, pageDelay = 150;

QFrame *separator()
{
    // The line is the frame's own background, one pixel high; without the automatic fill the
    // palette colour would not be painted.
    auto *line = new QFrame;
    line->setFixedHeight(1);
    line->setAutoFillBackground(true);
    QPalette colors = line->palette();
    colors.setColor(QPalette::Window, lookColours().line);
    line->setPalette(colors);
    return line;
}

} // namespace

// The page is released from its owner here and gets the dialog as its parent once the layouts take
// it in.
CFilterDlg::CFilterDlg(const FilterRequest &request, QWidget *owner)
    : CDialog2(owner), m_request(request), m_page(MakeFilterPage(request.type, request.picture).release()),
      m_onPage(new QCheckBox(u"プレビュー(&P)"_s))
{
    const FilterKind &kind = KindOf(request.type);
    const bool around = request.type == FilterType::ComClr;
    const bool compares = !around && request.type != FilterType::PhtFrm;
    setWindowTitle(kind.caption);
    m_preview = new PreviewPane(request.picture, compares ? PreviewPane::Compare::Beside : PreviewPane::Compare::No);
    m_presets = new CSectionPage(kind, around, [this] { return m_page->GetValues(); });
    m_onPage->setChecked(true);

    QDialogButtonBox *buttons = MakeOkCancel(this);
    m_reset = MakeButton(u"リセット(&R)"_s);
    auto *row = InRow({m_onPage}, Space::rows);
    // The exterior page stands beside the preview at full height, so its switch and the presets
    // move down into the row of buttons.
    if (around) {
        row->addSpacing(Space::rows);
        row->addWidget(m_page->GetSwitch());
        row->addSpacing(Space::around);
        row->addWidget(m_presets);
    }
    row->addStretch();
    row->addWidget(m_reset);
    row->addWidget(buttons);
    QVBoxLayout *layout = MakeColumn(this);
    if (around)
        BuildAround(*layout);
    else
        BuildBeside(*layout);
    layout->addLayout(row);
    Place(around);

    m_pageTimer.setSingleShot(true);
    m_pageTimer.setInterval(pageDelay);
    connect(&m_pageTimer, &QTimer::timeout, this, &CFilterDlg::ShowOnPage);
    connect(m_page, &FilterPage::changed, this, &CFilterDlg::OnChanged);
    connect(m_page, &FilterPage::boxChanged, this, &CFilterDlg::FollowBox);
    connect(m_preview, &PreviewPane::boxMoved, m_page, &FilterPage::MoveBox);
    connect(m_presets, &CSectionPage::chosen, this, [this](const QVariantMap &values) {
        // The last values are those that the picture has.
        const bool last = m_request.values && m_presets->GetCurrentSection() == PresetFile::last;
        SetParams(last ? *m_request.values : values);
    });
    connect(m_presets, &CSectionPage::stored, this, [this] {
        // What has just been stored is the new starting point, so there is nothing to reset.
        m_loaded = m_page->GetValues();
        m_reset->setEnabled(false);
    });
    connect(m_reset, &QPushButton::clicked, this, &CFilterDlg::OnReset);
    connect(m_onPage, &QCheckBox::toggled, this, &CFilterDlg::ShowOnPage);

    // An effect that the picture has already opens with its own values, a new one with the preset
    // that the user has put first.
    const QString section = request.values ? PresetFile::last : m_presets->File().GetFirst();
    m_presets->SelectSection(section);
    SetParams(request.values ? *request.values : m_presets->File().Load(section));
    if (auto *rows = m_page->findChild<ParamPage *>())
        rows->SelectFirst();
}

CFilterDlg::~CFilterDlg()
{
    // Takes the trial values off the page after OK as well as Cancel; after OK the caller still
    // gets the values as the result.
    if (m_request.showOnPage)
        m_request.showOnPage({});
}

void CFilterDlg::BuildBeside(QVBoxLayout &layout)
{
    m_page->setFixedWidth(valuesWidth);
    layout.addLayout(
        InRow({{m_preview, 1}, InColumn({{m_page, 1}, separator(), m_presets}, Space::rows)}, Space::around), 1);
    if (QWidget *strip = m_page->GetStrip())
        layout.addWidget(strip);
}

void CFilterDlg::BuildAround(QVBoxLayout &layout)
{
    layout.addLayout(InRow({m_page, {m_preview, 1}}, Space::around), 1);
    m_preview->SetHint(u"ドラッグで動かし、角で大きさを変えます。"_s);
}

// In the lower right corner of its window, so that most of the page stays in sight.
void CFilterDlg::Place(bool around)
{
    const int height = m_request.type == FilterType::PhtFrm || m_page->GetStrip() ? 500 : 390;
    // The size is set first, because the move below reckons with the width and height that the
    // screen allowed.
    ResizeWithinScreen(*this,
                       around ? QSize(exteriorWidth, 620) : QSize(usualWidth, height).expandedTo(minimumSizeHint()));
    if (const QWidget *owner = parentWidget()) {
        const QPoint corner = owner->mapToGlobal(QPoint(owner->width(), owner->height()));
        // The local height hides the method of that name, hence this->.
        move(corner - QPoint(width() + 2 * Space::around, this->height() + 4 * Space::around));
    }
}

void CFilterDlg::SetParams(const QVariantMap &values)
{
    m_page->SetValues(values);
    // Read back from the page, not copied from the argument: a page may complete or adjust values,
    // and Reset would then be enabled with nothing changed.
    m_loaded = m_page->GetValues();
    // After SetValues, since its changed signal runs OnChanged, which compares with the old
    // m_loaded and may enable the button.
    m_reset->setEnabled(false);
}

void CFilterDlg::OnChanged()
{
    const QVariantMap values = m_page->GetValues();
    m_reset->setEnabled(values != m_loaded);
    m_preview->ShowValues(values);
    // Each change starts the 150 ms anew, so the document's page is drawn once after a drag and
    // not at every step of it.
    m_pageTimer.start();
}

void CFilterDlg::ShowOnPage()
{
    // No values means that the page shows the picture without the trial: the box is off, or the
    // page is not ready, for instance without a picture.
    if (m_request.showOnPage)
        m_request.showOnPage(m_onPage->isChecked() && m_page->WhyNotReady().isEmpty()
                                 ? std::optional(m_page->GetValues())
                                 : std::nullopt);
}

void CFilterDlg::accept()
{
    // Returning before the base call keeps the dialog open with its values.
    if (const QString reason = m_page->WhyNotReady(); !reason.isEmpty()) {
        AppMessageBox(this, reason, QMessageBox::Warning);
        return;
    }
    CDialog2::accept();
    if (result() == Accepted) // for the next time; that they cannot be kept must not cost the effect
        (void)m_presets->File().Store(PresetFile::last, m_page->GetValues());
}

std::optional<QVariantMap> DoModalFilterDialog(QWidget *owner, const FilterRequest &request)
{
    CFilterDlg dialog(request, owner);
    if (dialog.exec() != QDialog::Accepted)
        return {};
    // The values are copied out before the dialog is destroyed.
    return dialog.GetParams();
}
