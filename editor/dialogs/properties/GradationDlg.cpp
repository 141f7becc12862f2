/*
 * Edits a gradation with one clickable sample for each style, two colour buttons and a slider for
 * the mid-point. The style lives in m_info, while the colours and the mid-point live in their
 * controls; GetGradation joins the two. An edit by the user runs through one lambda, which updates
 * the samples and then emits changed, whereas SetGradation loads values and updates the samples
 * itself. The dialog wraps the panel with OK and Cancel.
 */
#include "editor/dialogs/properties/GradationDlg.h"

#include "common/ColorButton.h"
#include "common/DialogParts.h"
#include "common/Look.h"

#include <QGridLayout>
#include <QLabel>
#include <QPainter>
#include <QSlider>

using namespace Qt::StringLiterals;

namespace {

struct Style
{
    GradationKind kind;
    const char16_t *name;
};
constexpr Style styles[] = {{GradationKind::LeftToRight, u"線形 縦(&V):"},
                            {GradationKind::TopToBottom, u"線形 横(&H):"},
                            {GradationKind::SquareRings, u"四角形(&Q):"},
                            {GradationKind::Circle, u"放射状(&R):"},
                            {GradationKind::Fan, u"円錐状(&O):"}};

} // namespace

GradationSample::GradationSample(GradationKind kind, QWidget *parent) : QAbstractButton(parent)
{
    m_info.kind = kind;
    setCheckable(true);
}

void GradationSample::SetColors(const QColor &color1, const QColor &color2, int midPoint)
{
    m_info.color1 = color1;
    m_info.color2 = color2;
    m_info.midPoint = midPoint;
    update();
}

void GradationSample::paintEvent(QPaintEvent *)
{
    QPainter painter(this);
    painter.setOpacity(isEnabled() ? 1 : 0.4);
    // The fill keeps 3 pixels from the edge to stay clear of the frame: in a sample 64 wide, the
    // thick pen covers 0 to 2 and the fill begins at 3.
    CGradation::Prepare(painter, QRectF(rect()).adjusted(3, 3, -3, -3), m_info);
    painter.setPen(isChecked() ? QPen(lookColours().accent, 2) : QPen(lookColours().line));
    painter.drawRect(rect().adjusted(1, 1, -2, -2));
}

GradationPanel::GradationPanel(QWidget *parent) : QWidget(parent)
{
    auto *grid = new QGridLayout(this);
    grid->setContentsMargins(0, 0, 0, 0);
    const auto tell = [this] {
        UpdateSamples();
        emit changed();
    };
    int column = 0;
    for (const Style &style : styles) {
        auto *sample = new GradationSample(style.kind);
        grid->addWidget(MakeLabel(QString::fromUtf16(style.name), sample), 0, column);
        grid->addWidget(sample, 1, column++);
        m_samples += sample;
        connect(sample, &QAbstractButton::clicked, this, [this, sample, tell] {
            // The style has to be recorded before tell(), because UpdateSamples derives the
            // checked sample from it.
            m_info.kind = sample->GetKind();
            tell();
        });
    }
    m_start = new CColorItemButton;
    m_end = new CColorItemButton;
    m_midPoint = new QSlider(Qt::Horizontal);
    m_midPoint->setRange(0, 100);
    m_midPoint->setPageStep(10);
    m_midPoint->setTickInterval(10);
    m_midPoint->setTickPosition(QSlider::TicksBelow);
    auto *colors = new QHBoxLayout;
    for (const auto &[caption, button] : {std::pair{u"開始色(&F):"_s, m_start}, {u"終了色(&G):"_s, m_end}}) {
        colors->addWidget(MakeLabel(caption, button));
        colors->addWidget(button);
        colors->addSpacing(Space::around);
        connect(button, &CColorItemButton::colorChosen, this, tell);
    }
    colors->addStretch();
    grid->addLayout(colors, 2, 0, 1, column);
    grid->addLayout(InRow({MakeLabel(u"グラデーション中間点(&M):"_s, m_midPoint),
                           new QLabel(u"0"_s),
                           {m_midPoint, 1},
                           new QLabel(u"100"_s)}),
                    3, 0, 1, column);
    connect(m_midPoint, &QSlider::valueChanged, this, tell);
}

void GradationPanel::SetGradation(const CGradationInfo &info)
{
    m_info = info;
    // setValue would otherwise emit changed for a change that the user did not make.
    const QSignalBlocker block(m_midPoint);
    m_start->SetColor(info.color1);
    m_end->SetColor(info.color2);
    m_midPoint->setValue(info.midPoint);
    UpdateSamples();
}

CGradationInfo GradationPanel::GetGradation() const
{
    // The colours and mid-point in m_info date from the last SetGradation, so the values of the
    // controls replace them.
    CGradationInfo info = m_info;
    info.color1 = m_start->GetColor();
    info.color2 = m_end->GetColor();
    info.midPoint = m_midPoint->value();
    return info;
}

void GradationPanel::UpdateSamples()
{
    for (GradationSample *sample : m_samples) {
        sample->SetColors(m_start->GetColor(), m_end->GetColor(), m_midPoint->value());
        // A click toggles a checkable button, so clicking the current style would uncheck it.
        // Setting each sample from m_info.kind checks it again and unchecks the previous one.
        sample->setChecked(sample->GetKind() == m_info.kind);
    }
}

CGradationDlg::CGradationDlg(const CGradationInfo &info, QWidget *parent) : QDialog(parent), m_panel(new GradationPanel)
{
    setWindowTitle(u"グラデーション"_s);
    m_panel->SetGradation(info);
    MakeColumn(this, {m_panel, MakeOkCancel(this)});
}
