#include "editor/dialogs/properties/ObjShadowPage.h"

#include "common/ColorButton.h"
#include "common/DialogParts.h"
#include "common/Look.h"
#include "common/NumEdit.h"
#include "common/PictureBox.h"
#include "editor/dialogs/properties/PictureChoices.h"
#include "editor/drawobj/DrawContext.h"
#include "editor/drawobj/DrawRect.h"

#include <QFormLayout>
#include <QGroupBox>
#include <QLabel>
#include <QLineEdit>
#include <QSlider>

using namespace Qt::StringLiterals;

namespace {

constexpr int boxSize = 300; // of the example, board units

// The box takes a part of the height.
void drawExample(QPainter &painter, QSize size, const CShadowData &shadow, double part = 1 / 3.0)
{
    painter.setRenderHint(QPainter::Antialiasing);
    painter.translate(size.width() / 2.0, size.height() / 2.0);
    const double scale = size.height() * part / boxSize;
    painter.scale(scale, scale);
    CDrawRect box({-boxSize / 2, -boxSize / 2, boxSize / 2, boxSize / 2}, nullptr);
    box.SetKind(ObjectKind::Rectangle);
    ObjectStyle style;
    style.brush.color = 0xFFFFFF;
    style.pen.color = 0x808080;
    style.lineWidth = 1.2 / scale / UnitsPerPoint; // a little more than a pixel
    style.shadow = shadow;
    box.SetStyle(style);
    DrawContext context(painter);
    box.Draw(context);
}

QImage picture(ShadowKind kind)
{
    QImage image(128, 88, QImage::Format_RGB32);
    image.fill(Qt::white);
    QPainter painter(&image);
    CShadowData shadow;
    shadow.style = kind;
    drawExample(painter, image.size(), shadow, 0.5);
    return image;
}

QLineEdit *textOf(const CNumEdit *edit)
{
    return edit->findChild<QLineEdit *>();
}

// A number with a slider beside it.
QLayout *withSlider(CNumEdit *edit)
{
    auto *slider = new QSlider(Qt::Horizontal);
    slider->setRange(0, 100);
    slider->setPageStep(10);
    slider->setMinimumWidth(120);
    QObject::connect(slider, &QSlider::valueChanged, edit, [edit](int value) {
        if (edit->IsEmpty() || edit->GetInt() != value) {
            edit->SetValue(value);
            emit edit->valueCommitted(value);
        }
    });
    QObject::connect(textOf(edit), &QLineEdit::textChanged, slider, [edit, slider] {
        const QSignalBlocker block(slider);
        slider->setValue(edit->GetInt());
    });
    return InRow({{slider, 1}, edit});
}

} // namespace

// An example box with the shadow as the page shows it.
class ShadowPreview : public QWidget
{
public:
    ShadowPreview() { setFixedSize(200, 150); }
    void SetShadow(const CShadowData &shadow)
    {
        m_shadow = shadow;
        update();
    }

protected:
    void paintEvent(QPaintEvent *) override
    {
        QPainter painter(this);
        painter.setPen(lookColours().line);
        painter.setBrush(Qt::white);
        painter.drawRect(rect().adjusted(0, 0, -1, -1));
        painter.setClipRect(rect().adjusted(1, 1, -1, -1));
        drawExample(painter, size(), m_shadow);
    }

private:
    CShadowData m_shadow;
};

CShadowDlg::CShadowDlg(const ObjPageOptions &options, QWidget *parent)
    : CObjPropPage(parent), m_options(options), m_style(new PictureChoices), m_color(new CColorItemButton),
      m_transparency(MakeNumber(0, 100, u"％"_s, 0)), m_blur(MakeNumber(0, 100, u"％"_s, 0)),
      m_offsetX(MakeNumber(-1000, 1000, u"mm"_s)), m_offsetY(MakeNumber(-1000, 1000, u"mm"_s)),
      m_angle(MakeNumber(-90, 90, u"度"_s, 0)), m_height(MakeNumber(-1000, 1000, u"％"_s, 0)),
      m_common(MakeCommonGroup()),
      m_drop(MakeFieldGroup(u"投影"_s, {{u"距離X方向(&X):"_s, m_offsetX}, {u"距離Y方向(&Y):"_s, m_offsetY}})),
      m_cast(MakeFieldGroup(u"投射"_s, {{u"角度(&G):"_s, m_angle}, {u"高さ(&H):"_s, m_height}})),
      m_preview(new ShadowPreview)
{
    for (const auto &[kind, caption] : {std::pair{ShadowKind::None, u"影なし(&N):"_s},
                                        {ShadowKind::Drop, u"投影(&P):"_s},
                                        {ShadowKind::Cast, u"投射(&S):"_s}})
        m_style->AddChoice(int(kind), caption)->SetBitmap(picture(kind));
    connect(m_style, &PictureChoices::chosen, this, &CShadowDlg::ShowStyle);
    connect(m_color, &CColorItemButton::colorChosen, this, &CShadowDlg::UpdatePreview);

    auto *layout = new QGridLayout(this);
    layout->setSpacing(Space::around);
    layout->addWidget(m_style, 0, 0, 1, 2);
    layout->addWidget(m_common, 1, 0);
    layout->addWidget(m_drop, 2, 0);
    layout->addWidget(m_cast, 3, 0);
    layout->addWidget(m_preview, 1, 1, 3, 1, Qt::AlignTop);
    layout->setRowStretch(4, 1);
    layout->setColumnStretch(0, 1);
    for (CNumEdit *edit : findChildren<CNumEdit *>())
        connect(textOf(edit), &QLineEdit::textChanged, this, &CShadowDlg::UpdatePreview);
}

QWidget *CShadowDlg::MakeCommonGroup()
{
    auto *group = new QGroupBox(u"影"_s);
    auto *form = new QFormLayout(group);
    m_color->SetDocumentColors(m_options.documentColors);
    form->addRow(u"カラー(&C):"_s, m_color);
    for (const auto &[caption, edit] : {std::pair{u"透過度(&T):"_s, m_transparency}, {u"ぼかし(&B):"_s, m_blur}})
        form->addRow(MakeLabel(caption, edit), withSlider(edit));
    return group;
}

void CShadowDlg::LoadProperties(const PROPINFO &info)
{
    m_style->Select(info.shadowStyle ? std::optional(int(*info.shadowStyle)) : std::nullopt);
    m_color->SetColor(info.shadowColor.value_or(Qt::gray));
    m_color->SetMixed(!info.shadowColor);
    ShowNumber(m_transparency, info.shadowTransparency);
    ShowNumber(m_blur, info.shadowBlur);
    // The page counts upwards, the board downwards.
    ShowNumber(m_offsetX, info.shadowOffsetX ? std::optional(*info.shadowOffsetX / 10.0) : std::nullopt);
    ShowNumber(m_offsetY, info.shadowOffsetY ? std::optional(-*info.shadowOffsetY / 10.0) : std::nullopt);
    ShowNumber(m_angle, info.shadowAngle);
    ShowNumber(m_height, info.shadowHeight);
    setEnabled(info.shadowAllowed);
    ShowStyle();
}

void CShadowDlg::StoreProperties(PROPINFO &info) const
{
    const std::optional<int> style = m_style->GetSelected();
    if (style)
        info.shadowStyle = ShadowKind(*style);
    if (!m_color->IsMixed())
        info.shadowColor = m_color->GetColor();
    TakeNumber(m_transparency, info.shadowTransparency);
    TakeNumber(m_blur, info.shadowBlur);
    TakeNumber(m_offsetX, info.shadowOffsetX, 10);
    TakeNumber(m_offsetY, info.shadowOffsetY, -10);
    TakeNumber(m_angle, info.shadowAngle);
    TakeNumber(m_height, info.shadowHeight);
}

void CShadowDlg::ShowStyle()
{
    const int style = m_style->GetSelected().value_or(int(ShadowKind::None));
    m_common->setVisible(style != int(ShadowKind::None));
    m_drop->setVisible(style == int(ShadowKind::Drop));
    m_cast->setVisible(style == int(ShadowKind::Cast));
    m_preview->setVisible(style != int(ShadowKind::None));
    UpdatePreview();
}

void CShadowDlg::UpdatePreview()
{
    PROPINFO info;
    StoreProperties(info);
    CShadowData shadow;
    shadow.style = info.shadowStyle.value_or(ShadowKind::None);
    shadow.color = toColorRef(info.shadowColor.value_or(Qt::gray));
    shadow.transparency = info.shadowTransparency.value_or(0);
    shadow.blur = info.shadowBlur.value_or(0);
    shadow.offsetX = info.shadowOffsetX.value_or(0);
    shadow.offsetY = info.shadowOffsetY.value_or(0);
    shadow.angle = info.shadowAngle.value_or(0);
    shadow.height = info.shadowHeight.value_or(0);
    m_preview->SetShadow(shadow);
}
